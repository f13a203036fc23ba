import type { Texts } from '../texts/texts';

export type Language = 'fa' | 'en';

/** Texts by message key, for each language. They grow from the login page to the frame to an open business. */
export const languagePacks: Record<Language, Record<string, string>> = {
  fa: Object.create(null), // without a prototype, or the key "constructor" would find a function
  en: Object.create(null),
};

/** Makes texts known. Areas don't call it: `all-texts.ts` does when a business or a page for outsiders opens. */
export function registerTexts(texts: Texts): void {
  for (const key in texts) [languagePacks.fa[key], languagePacks.en[key]] = texts[key];
}
