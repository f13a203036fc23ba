import '../common/localization/all-texts';
import { registerTexts, type Language } from '../common/localization/texts';
import { Translator } from '../common/localization/translator';
import { messages } from '../common/texts/messages';

registerTexts(messages);

/** For what the server says in whole sentences: mails, and refusals that name something. */
export const translators: Record<Language, Translator> = { fa: new Translator('fa'), en: new Translator('en') };

/** Some names in a sentence; of very many the first ones. */
export const listed = (language: Language, names: string[], most?: number): string =>
  translators[language].listed(names, most);
