import { currencyPrecision } from './currency-precision';
import { convertDigits, parseNumber, toLatinDigits } from './digits';
import { persianLetter } from './grouped-figures';
import type { MadeText, NoLiteral } from './message';
import { languagePacks, type Language } from './texts';

export type CalendarName = 'Persian' | 'Gregorian';

export interface Currency {
  /** The code, such as "IRR". */
  symbol: string;
  displayName: string;
  precision: number;
}

/** A pattern such as "#,##0.##", or an amount of a currency. Without a precision, an amount has its currency's. */
export type NumberFormat = string | { type?: 'currency'; currency?: string; precision?: number };

/** What the translator needs for numbers, amounts and dates. `locale.ts` has it and plugs itself in. */
export interface LocaleFormats {
  readonly currencies: readonly Currency[];
  readonly symbols: { decimal: string; group: string; minus: string };
  number(value: number, pattern: string): string;
  date(value: Date, format: string): string;
  parseDate(text: string, format: string): Date | null;
}

/** "{0}", or the word for as many as it is: "{0} {0|day|days}". */
const placeholder = /\{(\d+)(?:\|([^|}]+)\|([^}]+))?\}/g;

type MakeFormats = (language: Language, calendar: CalendarName) => LocaleFormats;
let makeFormats: MakeFormats | null = null;

/** Sign-in pages show texts and digits only, so what formats numbers and dates is loaded after them. */
export function plugFormats(make: MakeFormats): void {
  makeFormats = make;
}

/** Texts, numbers and dates in one language and calendar. The server makes one for each language it writes. */
export class Translator {
  readonly map: Record<string, string>;
  private made: LocaleFormats | null = null;

  constructor(
    readonly language: Language,
    readonly calendar: CalendarName = 'Persian',
    readonly currency = 'IRR',
  ) {
    this.map = languagePacks[language];
  }

  get formats(): LocaleFormats {
    if (!makeFormats) throw Error('Numbers and dates need an import of common/localization/locale');
    return (this.made ??= makeFormats(this.language, this.calendar));
  }

  /** The text of a message key, with {0}, {1}, … filled in. Any other text comes back with local digits. */
  translate(key: Message | null | undefined, ...args: unknown[]): MadeText;
  translate<T extends string>(text: NoLiteral<T> | null | undefined, ...args: unknown[]): MadeText;
  translate(key: string | null | undefined, ...args: unknown[]): string {
    if (!key) return '';
    const text = this.map[key];
    if (text === undefined) return convertDigits(key, this.language);
    const filled = text.replace(placeholder, (whole, n, one, many) => {
      if (many) return String(args[n]) === '1' ? one : many;
      const value = args[n];
      if (typeof value === 'number' && this.language === 'fa') return String(value).replace('.', '٫');
      return value === undefined ? whole : String(value ?? '');
    });
    // A placeholder that is filled later keeps its number in Latin digits, for the next call looks for these.
    return convertDigits(filled, this.language).replace(/\{[۰-۹]+\}/g, toLatinDigits);
  }

  convertDigits<T extends string | null | undefined>(text: T, toLatin = false): T {
    if (!text) return text;
    return (toLatin ? toLatinDigits(text) : convertDigits(text, this.language)) as T;
  }

  /** Some names in a sentence; of very many the first ones. */
  listed(names: readonly string[], most = 10): string {
    const left = names.length - most;
    const shown = left > 0 ? [...names.slice(0, most), this.translate('And-x-More', left)] : names;
    const [comma, mark, other] =
      this.language === 'en' ? [', ', '\u200e', persianLetter] : ['، ', '\u200f', /\p{Script=Latin}/u];
    // Without a mark of the sentence's direction, a name in the other script would take the next one's code to itself.
    return shown.join((shown.some((name) => other.test(name)) ? mark : '') + comma);
  }

  /** At most four decimals unless a format says otherwise. A missing value shows nothing. */
  formatNumber(value: number | null | undefined, format?: NumberFormat | null): string {
    if (value == null) return '';
    if (!format || typeof format === 'string') return this.formats.number(value, format || '#,##0.####');
    if (format.type === 'currency') return this.formatCurrency(value, format);
    return this.formats.number(value, `#,##0.${'#'.repeat(format.precision ?? 4)}`);
  }

  /** An amount with the decimals of its currency. The currency's name stands beside it, not in it. */
  formatCurrency(value: number | null | undefined, options?: Exclude<NumberFormat, string> | null): string {
    if (value == null) return '';
    const precision = options?.precision ?? currencyPrecision(options?.currency ?? this.currency);
    return this.formats.number(value, `#,##0.${'0'.repeat(precision)}`);
  }

  /** A named format such as "longDate", or a pattern such as "MMMM yyyy". */
  formatDate(value: Date | null | undefined, format?: string | null): string {
    return value ? this.formats.date(value, format || 'shortDate') : '';
  }

  /** Null for a text that is no number. */
  parseNumber(text: string): number | null {
    return parseNumber(text);
  }

  /** Null for a text that is no date. */
  parseDate(text: string, format?: string | null): Date | null {
    return this.formats.parseDate(text, format || 'shortDate');
  }
}

let current = new Translator('fa');

/** The translator of this window. The server has no such thing: it serves both languages at once. */
export const translator = () => current;

export function useTranslator(next: Translator): void {
  current = next;
}
