import { general } from '../../common/texts/general';
import type { Language } from '../http/calls';
import { Refusal } from '../http/refusal';

const texts: Record<string, readonly [fa: string, en: string]> = general;

/** A refusal that names a field: "Display name is required." in the user's language. */
export function fieldFault(language: Language, key: keyof typeof general, label: string, ...values: number[]): Refusal {
  const place = language === 'fa' ? 0 : 1;
  const words = [texts[label]?.[place] ?? label, ...values.map(String)];
  return new Refusal(texts[key][place].replace(/\{(\d)\}/g, (_, index) => words[Number(index)] ?? ''));
}
