import type { Language } from '../http/calls';
import { Refusal } from '../http/refusal';
import { translators } from '../texts';

/** A text that the server itself puts together; an unknown key stands for itself. */
export function textOf(language: Language, key: string, ...values: (string | number)[]): string {
  return translators[language].translate(key, ...values);
}

/** A refusal that names a field: "Display name is required." in the user's language. */
export function fieldFault(
  language: Language,
  key: `Validation-${string}`,
  label: string,
  ...values: number[]
): Refusal {
  return new Refusal(textOf(language, key, textOf(language, label), ...values));
}
