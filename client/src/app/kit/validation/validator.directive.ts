import { Directive, inject, Input } from '@angular/core';
import { Editor } from '@kit/editors/editor';
import type { ValidationRule } from '@kit/types';

/** The types of rules in the order in which a field is checked; the first broken one speaks. */
const types = [
  'required',
  'range',
  'stringLength',
  'pattern',
  'numeric',
  'compare',
  'email',
  'custom',
  'password',
  'date',
] as const satisfies ValidationRule['type'][];

/** The rules for a field, in one object. */
export interface ValidationSettings {
  /** The name of the field in every message. */
  title?: Message;
  /** A message in place of every rule's own. */
  errorMessage?: Message;
  /** Whether an empty value breaks only `required`; off, it may break other rules too. */
  ignoreEmptyValue?: boolean;
  required?: boolean;
  range?: Pick<ValidationRule, 'min' | 'max'>;
  stringLength?: Pick<ValidationRule, 'min' | 'max'>;
  pattern?: RegExp;
  numeric?: boolean;
  compare?: Pick<ValidationRule, 'comparisonTarget' | 'comparisonType'>;
  email?: boolean;
  custom?: Pick<ValidationRule, 'validationCallback'>;
  password?: boolean;
  date?: boolean;
}

function rulesOf(settings: ValidationSettings): ValidationRule[] {
  const { errorMessage: message, ignoreEmptyValue, pattern } = settings;
  return types
    .filter((type) => settings[type])
    .map((type) => {
      const details = settings[type];
      const more = typeof details === 'object' && !(details instanceof RegExp) ? details : {};
      return { type, message, ignoreEmptyValue, pattern, ...more };
    });
}

/** Gives any editor its rules from one object of settings. */
@Directive({ selector: '[appValidator]' })
export class ValidatorDirective {
  private readonly editor = inject(Editor, { self: true });

  @Input('appValidator') set settings(settings: ValidationSettings) {
    this.editor.title = settings.title ?? this.editor.title;
    this.editor.required = !!settings.required;
    this.editor.rules = rulesOf(settings);
  }
}
