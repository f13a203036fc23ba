import { ChangeDetectorRef, Directive, ElementRef, EventEmitter, inject, Output } from '@angular/core';
import { enterField } from '@kit/editors/type-on';
import { isPhone } from '@kit/phone';

/** Lets Enter lead through the fields of an element that must be filled in, and tells when it has led through them all. */
@Directive({
  selector: '[appEntered]',
  host: { '(keydown.enter)': 'goOn($event)', '(lg-entered)': 'goOn($event)' },
})
export class EnteredDirective {
  @Output() readonly appEntered = new EventEmitter<void>();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changes = inject(ChangeDetectorRef);

  protected goOn(event: Event): void {
    const field = event.target as HTMLElement;
    if (isPhone() || event.defaultPrevented || field.matches('button, a')) return;
    event.preventDefault();
    // The account just chosen may have brought a field for its contact.
    this.changes.detectChanges();
    const inputs = [...this.element.querySelectorAll('input')];
    const place = inputs.findIndex((input) => field.contains(input));
    const next = inputs.slice(place + 1).find((input) => input.matches('[aria-required=true]:read-write'));
    if (next) enterField(next);
    else this.appEntered.emit();
  }
}
