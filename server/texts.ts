import '../common/localization/locale';
import { registerTexts, type Language } from '../common/localization/texts';
import { Translator } from '../common/localization/translator';
import { general } from '../common/texts/general';
import { masterdata } from '../common/texts/masterdata';
import { messages } from '../common/texts/messages';
import { start } from '../common/texts/start';

for (const texts of [general, masterdata, messages, start]) registerTexts(texts);

/** For what the server says in whole sentences: mails, and refusals that name something. */
export const translators: Record<Language, Translator> = { fa: new Translator('fa'), en: new Translator('en') };
