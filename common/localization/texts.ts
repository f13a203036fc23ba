import type { Texts } from '../texts/texts';

export type Language = 'fa' | 'en';

/** Texts by message key, for each language. They grow as areas are opened. */
export const languagePacks: Record<Language, Record<string, string>> = {
  fa: Object.create(null), // without a prototype, or the key "constructor" would find a function
  en: Object.create(null),
};

/** Makes an area's texts known. Called at module level by the file that loads the area. */
export function registerTexts(texts: Texts): void {
  for (const key in texts) [languagePacks.fa[key], languagePacks.en[key]] = texts[key];
}
