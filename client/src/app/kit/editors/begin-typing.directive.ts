import { afterNextRender, Directive, ElementRef, inject, Injector, Input, type OnChanges } from '@angular/core';
import { isPhone } from '../phone';
import { enterField, isUnfilled, typedFields } from './type-on';

/**
 * Begins the typing in a part of the page that takes the place of another, with which the focus has gone: in the first empty
 * field or, where there is nothing to type, with the first button. On phones the keyboard would come up over the part.
 */
@Directive({ selector: '[lgBeginTyping]' })
export class BeginTypingDirective implements OnChanges {
  /** What the part is about, if that can change: the typing then begins anew. */
  @Input() lgBeginTyping: unknown;
  private readonly part = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  ngOnChanges() {
    if (!isPhone()) afterNextRender(() => this.begin(), { injector: this.injector });
  }

  private begin() {
    const fields = [...this.part.querySelectorAll<HTMLInputElement>(typedFields)];
    const first = fields.find(isUnfilled) ?? fields.at(0) ?? this.part.querySelector('button');
    if (first) enterField(first);
  }
}
