import { currencyPrecision } from '@common/localization/currency-precision';
import { languagePacks, type Language } from '@common/localization/texts';
import { Translator, useTranslator, type CalendarName, type Currency } from '@common/localization/translator';

export interface LanguageEntry {
  locale: Language;
  name: string;
  icon: string;
  translated: string;
}

/** The language, calendar and currency in which the client speaks now. */
export class LocalizationManager {
  static readonly languages: readonly LanguageEntry[] = [
    { locale: 'fa', name: 'Farsi', icon: 'assets/images/ir.svg', translated: 'فارسی' },
    { locale: 'en', name: 'English', icon: 'assets/images/us.svg', translated: 'English' },
  ];
  static readonly calendars: readonly CalendarName[] = ['Gregorian', 'Persian'];
  static instance = new LocalizationManager('fa', 'IRR', 'Persian');

  /** Known once the signed-in frame has brought the locale data. */
  static get currencies(): readonly Currency[] {
    return this.instance.translator.formats.currencies;
  }

  readonly rtl: boolean;
  readonly languagePacks = languagePacks;
  readonly translator: Translator;

  private constructor(
    readonly language: Language,
    readonly currency: string,
    readonly calendar: CalendarName,
  ) {
    this.rtl = language === 'fa';
    this.translator = new Translator(language, calendar, currency);
  }

  /** Screens built from now on speak this language; those already open keep theirs. */
  static load(language: Language, currency: string, calendar: CalendarName): void {
    this.instance = new LocalizationManager(language, currency, calendar);
    const { documentElement: root, body } = document;
    root.lang = language;
    root.dir = this.instance.rtl ? 'rtl' : 'ltr';
    body.classList.remove(...[...body.classList].filter((name) => name.startsWith('lang-')));
    body.classList.add(`lang-${language}`);
    useTranslator(this.instance.translator);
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
