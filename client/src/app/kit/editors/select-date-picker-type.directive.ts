import { Directive, ElementRef, inject } from '@angular/core';
import { isPhone } from '../phone';
import { DateBoxComponent } from './date-box.component';

/** Puts "Today" into a date box, where there is room for it. */
@Directive({ selector: '[appSelectDatePickerType]' })
export class SelectDatePickerTypeDirective {
  constructor() {
    const box = inject(DateBoxComponent);
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const needed = isPhone() ? 200 : 140;
    setTimeout(() => (box.todayButton = host.offsetWidth >= needed));
  }
}
