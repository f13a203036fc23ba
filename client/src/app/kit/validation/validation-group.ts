import { ApplicationRef, Directive, ElementRef, inject, OnDestroy, type Provider } from '@angular/core';
import type { Validator } from './validator';

export interface BrokenRule {
  /** The sentence that stands below the field. */
  message: string;
  /** The name of the field, translated. */
  title: string;
  focus(): void;
  /** The field itself, for callers that treat some kinds of it differently. */
  editor: unknown;
}

export interface ValidationResult {
  isValid: boolean;
  /** The broken rules, one for each field that is not right, in the order of the screen. */
  brokenRules: BrokenRule[];
}

/**
 * Fields that are checked together: all below this element, embedded components included, except those that lie in a
 * group of their own. On a form it also holds back a submit while a field is not right.
 */
// The attribute marks the group on the page, also where a component brings the group along.
@Directive({ selector: '[lgValidationGroup]', exportAs: 'lgValidationGroup', host: { lgValidationGroup: '' } })
export class ValidationGroupDirective implements OnDestroy {
  /** Whether the fields can only be read and copied: set by a form whose record the user may only look at. */
  set readOnly(readOnly: boolean) {
    this.held = readOnly;
  }
  get readOnly(): boolean {
    return this.held || !!this.around?.readOnly;
  }
  private held = false;
  private readonly around = inject(ValidationGroupDirective, { optional: true, skipSelf: true });
  private readonly app = inject(ApplicationRef);
  private readonly validators = new Set<Validator>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly onSubmit = (event: Event) => {
    event.preventDefault(); // The page stays where it is.
    if (event.target === this.host && !this.validate().isValid) event.stopImmediatePropagation();
  };

  constructor() {
    // The event is caught on its way down, so that the form's own (submit) never hears of a refused one.
    this.host.addEventListener('submit', this.onSubmit, true);
  }

  ngOnDestroy() {
    this.host.removeEventListener('submit', this.onSubmit, true);
  }

  add(validator: Validator) {
    this.validators.add(validator);
  }

  remove(validator: Validator) {
    this.validators.delete(validator);
  }

  /** Checks every field, marks those that are not right and moves the focus to the first of them. */
  validate(): ValidationResult {
    // What was typed last may have filled another field, which has yet to hear of it.
    this.app.tick();
    const inOrder = [...this.validators].sort((a, b) =>
      a.element.compareDocumentPosition(b.element) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
    );
    const brokenRules = inOrder.map((validator) => validator.validate()).filter((broken) => broken !== null);
    brokenRules[0]?.focus();
    return { isValid: !brokenRules.length, brokenRules };
  }

  /** Takes all marks away, as on a form that has just been filled anew. */
  reset() {
    this.validators.forEach((validator) => validator.reset());
  }
}

/**
 * For the `providers` of what stands on a form without being part of what it edits, such as a search, a note or the
 * settings of a print: the form neither checks nor holds it.
 */
export const apartFromForm: Provider = { provide: ValidationGroupDirective, useValue: null };
