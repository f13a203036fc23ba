/*
 * Switches the client to a language, calendar and currency, and answers which ones are in force.
 * `load` puts a new translator in place for the whole client and then marks the page with its
 * language and direction. The getters keep no copy: they ask the current translator at each call,
 * so they follow the latest `load`, and nothing has to be told of a change.
 */
import { currencyPrecision } from '@common/localization/currency-precision';
import { languagePacks, type Language } from '@common/localization/texts';
import {
  Translator,
  translator,
  useTranslator,
  type CalendarName,
  type Currency,
} from '@common/localization/translator';

export interface LanguageEntry {
  locale: Language;
  name: string;
  translated: string;
}

/** The language, calendar and currency in which the client speaks now. */
export class LocalizationManager {
  static readonly languages: readonly LanguageEntry[] = [
    { locale: 'fa', name: 'Farsi', translated: 'فارسی' },
    { locale: 'en', name: 'English', translated: 'English' },
  ];
  static readonly calendars: readonly CalendarName[] = ['Gregorian', 'Persian'];
  static readonly instance = new LocalizationManager();

  /** The currencies are known once the signed-in frame has brought the locale data. */
  static get currencies(): readonly Currency[] {
    return translator().formats.currencies;
  }

  /** Screens built from now on speak this language; those already open keep theirs. */
  static load(language: Language, currency: string, calendar: CalendarName): void {
    useTranslator(new Translator(language, calendar, currency));
    const { documentElement: root, body } = document;
    root.lang = language;
    // `rtl` reads the language from the translator in force, so this has to come after
    // `useTranslator`; before it, the page would get the direction of the language just left.
    root.dir = this.instance.rtl ? 'rtl' : 'ltr';
    // Takes away the class of the former language and leaves the others on the body alone. Going
    // from "fa" to "en", `lang-fa` would otherwise stand beside `lang-en`, and the styles of both
    // would apply.
    body.classList.remove(...[...body.classList].filter((name) => name.startsWith('lang-')));
    body.classList.add(`lang-${language}`);
  }

  readonly languagePacks = languagePacks;

  get translator(): Translator {
    return translator();
  }

  get language(): Language {
    return translator().language;
  }

  get calendar(): CalendarName {
    return translator().calendar;
  }

  get currency(): string {
    return translator().currency;
  }

  get rtl(): boolean {
    return this.language === 'fa';
  }

  getCurrencyPrecision(currency: string): number {
    return currencyPrecision(currency);
  }

  getDecimalSymbol(): string {
    return this.translator.formats.symbols.decimal;
  }

  getDigitGroupingSymbol(): string {
    return this.translator.formats.symbols.group;
  }

  getDigitMinusSign(): string {
    return this.translator.formats.symbols.minus;
  }
}
