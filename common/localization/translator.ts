import { convertDigits, toLatinDigits } from './digits';
import { languagePacks, type Language } from './texts';

export type CalendarName = 'Persian' | 'Gregorian';

export interface Currency {
  /** The code, such as "IRR". */
  symbol: string;
  displayName: string;
  precision: number;
}

/** A pattern such as "#,##0.##", or options. */
export type NumberFormat = string | (Intl.NumberFormatOptions & { type?: string; precision?: number });

/** What the translator needs for numbers, amounts and dates. `locale.ts` has it and plugs itself in. */
export interface LocaleFormats {
  readonly currencies: readonly Currency[];
  readonly symbols: { decimal: string; group: string; minus: string };
  number(value: number, format?: NumberFormat | null): string;
  currency(value: number, currency: string, format?: NumberFormat | null): string;
  date(value: Date, format?: string | null): string;
  parseNumber(text: string): number | null;
  parseDate(text: string, format?: string | null): Date | null;
}

const placeholder = /\{(\d+)\}/g;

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
  translate(key: string | null | undefined, ...args: unknown[]): string {
    if (!key) return '';
    const text = this.map[key];
    if (text === undefined) return convertDigits(key, this.language);
    const filled = text.replace(placeholder, (whole, n) => (args[n] === undefined ? whole : String(args[n] ?? '')));
    // One that is still to be filled keeps its number readable.
    return convertDigits(filled, this.language).replace(/\{[۰-۹]+\}/g, toLatinDigits);
  }

  convertDigits<T extends string | null | undefined>(text: T, toLatin = false): T {
    if (!text) return text;
    return (toLatin ? toLatinDigits(text) : convertDigits(text, this.language)) as T;
  }

  formatNumber(value: number, format?: NumberFormat | null): string {
    return this.formats.number(value, format);
  }

  /** An amount with the decimals of its currency. The currency's name stands beside it, not in it. */
  formatCurrency(value: number, options?: ({ currency?: string } & Exclude<NumberFormat, string>) | null): string {
    return this.formats.currency(value, options?.currency ?? this.currency, options);
  }

  formatDate(value: Date, format?: string | null): string {
    return this.formats.date(value, format);
  }

  /** Null for a text that is no number. */
  parseNumber(text: string): number | null {
    return this.formats.parseNumber(text);
  }

  /** Null for a text that is no date. */
  parseDate(text: string, format?: string | null): Date | null {
    return this.formats.parseDate(text, format);
  }
}

let current = new Translator('fa');

/** The translator of this window. The server has no such thing: it serves both languages at once. */
export const translator = () => current;

export function useTranslator(next: Translator): void {
  current = next;
}
