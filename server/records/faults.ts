import { type MadeText, madeText } from '../../common/localization/message';
import type { Language } from '../http/calls';
import { Refusal } from '../http/refusal';
import { translators } from '../texts';

/** A text that the server itself puts together, in the user's language; an unknown key stands for itself. */
export function textOf(language: Language, key: Message, ...values: (string | number)[]): MadeText {
  return madeText(translators[language].translate(key, ...values));
}

/** A refusal that names a field: "Display name is required." in the user's language. */
export function fieldFault(
  language: Language,
  key: MessageKey & `Validation-${string}`,
  label: Message,
  ...values: number[]
): Refusal {
  return new Refusal(textOf(language, key, textOf(language, label), ...values));
}
