import { languagePacks, registerTexts } from '../../common/localization/texts';
import { general } from '../../common/texts/general';
import { start } from '../../common/texts/start';
import type { Language } from '../http/calls';
import { Refusal } from '../http/refusal';

registerTexts(general);
registerTexts(start);

/** A text that the server itself puts together; an unknown key stands for itself. */
export function textOf(language: Language, key: string, ...values: (string | number)[]): string {
  const text = languagePacks[language][key] ?? key;
  return text.replace(/\{(\d)\}/g, (_, index) => String(values[Number(index)] ?? ''));
}

/** A refusal that names a field: "Display name is required." in the user's language. */
export function fieldFault(language: Language, key: keyof typeof general, label: string, ...values: number[]): Refusal {
  return new Refusal(textOf(language, key, textOf(language, label), ...values));
}
