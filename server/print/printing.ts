import '../../common/localization/locale';
import { printSetting } from '../kinds/settings';
import { clock } from '../store/clock';
import '../texts';
import type { SKRSContext2D } from '@napi-rs/canvas';
import { currencyName } from '../../common/localization/currency-name';
import { groupedNumber, isolate, keepGroups, persianLetter } from '../../common/localization/grouped-figures';
import { Translator } from '../../common/localization/translator';
import { fromWireDate } from '../../common/wire-date';
import type { BusinessContext } from '../http/calls';
import { canvasLibrary, cssFont, fontFeatures } from './libraries';
import { type Logo, printedLogo } from './logo';
import { type Font, point } from './marks';
import type { Value } from './values';

/** The part of a call's context that prints need; the pages that are open to all have no member. */
export type PrintScope = Pick<BusinessContext, 'db' | 'business' | 'year' | 'language'>;

/** Texts, numbers and dates as the business writes them, in the language of the call. */
export const translatorOf = ({ language, business }: Pick<PrintScope, 'language' | 'business'>) =>
  new Translator(language, business.calendar, business.currency);

/**
 * The amount of a line in its own currency, with that one's name; nothing for the business's own, or where only the worth of
 * a foreign one has changed.
 */
export const foreignAmount = (t: Translator, { currency, currencyAmount }: Foreign): string =>
  currency && currencyAmount && currency !== t.currency
    ? `${t.formatCurrency(currencyAmount, { currency })} ${currencyName(t, currency)}`
    : '';
interface Foreign {
  currency?: string;
  currencyAmount?: number;
}

export const dateOf = (date: string | Date | null | undefined) =>
  typeof date === 'string' ? fromWireDate(date) : (date ?? null);

/** A value in words and local digits. */
export function show(t: Translator, value: Value): string {
  if (typeof value !== 'object' || value === null) return t.convertDigits(value ?? '');
  if ('amount' in value) return t.formatCurrency(value.amount, { currency: value.currency });
  if ('date' in value) return t.formatDate(dateOf(value.date), value.format);
  if ('code' in value) return t.convertDigits(String(value.code ?? ''));
  if ('number' in value) return t.formatNumber(value.number);
  if ('flag' in value) return t.translate(value.flag ? 'Yes' : 'No');
  return t.translate(value.message);
}

const firstLetter = /\p{L}/u;
const figures = /^[\d۰-۹٫٬,./()\-−\u200e: ]+$/;
/** An isolate's sign, which `split` keeps. */
const isolates = new RegExp(`([${Object.values(isolate).join('')}])`);
const lastLetter = /([\p{L}\u200e])[^\p{L}\u200e]*$/u;
const measuredSize = 100;
let ruler: SKRSContext2D | undefined;

/** One print while it is laid out: its language, the business's settings, and the widths of its words. */
export class Printing {
  readonly t: Translator;
  readonly rtl: boolean;
  readonly setting: ReturnType<typeof printSetting.read>;
  readonly now = clock.now();
  private readonly widths = new Map<Font, Map<string, number>>();
  private logoRead?: Logo | null;

  constructor(readonly scope: PrintScope) {
    this.t = translatorOf(scope);
    this.rtl = scope.language === 'fa';
    this.setting = printSetting.read(scope);
  }

  get logo(): Logo | null {
    if (this.logoRead === undefined) this.logoRead = printedLogo(this.scope.db);
    return this.logoRead;
  }

  /** The year's name, unless the business leaves it off its prints. */
  get yearName(): string {
    const name = (this.setting.showFinancialYear && this.scope.year?.name) || '';
    return this.t.translate(/^\d+$/.test(name) ? 'Fiscal-Year-x' : name, name);
  }

  /**
   * Whether a text runs from right to left. On a Persian page it does with any Persian letter: "Ltd." alone would lose
   * its dot to the front. On others its first letter decides, or a Persian text with a Latin word would lose its order.
   */
  runsRightToLeft(text: string): boolean {
    return persianLetter.test(this.rtl ? text : (firstLetter.exec(text)?.[0] ?? ''));
  }

  /** The width of a text in millimetres. */
  widthOf(text: string, font: Font, size: number): number {
    let widths = this.widths.get(font);
    if (!widths) this.widths.set(font, (widths = new Map()));
    // Figures are measured digit by digit: no two amounts are alike, but their digits are.
    let sum = 0;
    for (const part of figures.test(text) ? text : text.split(/( )/)) {
      let width = widths.get(part);
      if (width === undefined) widths.set(part, (width = measure(part, font)));
      sum += width;
    }
    return (sum * size * point) / measuredSize;
  }

  /**
   * Breaks a text into lines at its blanks, and inside a word only when that is wider than the line. A card number or the
   * like counts as one word where a line has room for it. Each line is drawn by itself, from right to left with `rtl`, and
   * keeps the order that it has in the whole text.
   */
  wrap(text: string, font: Font, size: number, width: number, rtl = this.runsRightToLeft(text)): string[] {
    const fits = (part: string) => this.widthOf(part, font, size) <= width + 1e-6;
    const blank = this.widthOf(' ', font, size);
    const plain = text.replace(/[^\P{Cc}\n]/gu, ' ');
    const kept = rtl || persianLetter.test(text) ? keepGroups(plain) : plain;
    const joined = kept.replace(groupedNumber, (number) => (fits(number) ? number.replaceAll(' ', '\u00a0') : number));
    return joined.split('\n').flatMap((paragraph) => {
      const lines: string[] = [];
      let [line, used]: [string | null, number] = [null, 0];
      for (let word of paragraph.trimEnd().split(' ')) {
        const wordWidth = this.widthOf(word, font, size);
        if (line !== null && used + blank + wordWidth <= width + 1e-6) {
          [line, used] = [`${line} ${word}`, used + blank + wordWidth];
          continue;
        }
        if (line !== null) lines.push(line);
        for (let length; wordWidth > width && (length = longestStart(word, fits)) < word.length;) {
          lines.push(word.slice(0, length));
          word = word.slice(length);
        }
        [line, used] = [word, this.widthOf(word, font, size)];
      }
      lines.push(line ?? '');
      // Who searches a paper for a number types plain blanks.
      const plainLines = lines.map((one) => one.replaceAll('\u00a0', ' '));
      return lines.length > 1 ? inOrder(plainLines, rtl) : plainLines;
    });
  }
}

/**
 * Gives each line of a paragraph what its order needs from its neighbours. An isolate that goes on in the next line is
 * closed and opened there again. Figures and signs run with the letters around them, as "2*3" does in "NYAF 2*3 m": where
 * such letters run against the text and stand beyond the break, a sign of their direction takes their place.
 */
function inOrder(lines: string[], rtl: boolean): string[] {
  // The text itself and the isolates that are open in it; `turn` is the sign of the last letter if that runs against them.
  const open = [{ sign: '', rtl, turn: '' }];
  const turnOf = (letter: string) => {
    const isPersian = persianLetter.test(letter);
    return isPersian === open.at(-1)!.rtl ? '' : isPersian ? '\u200f' : '\u200e';
  };
  return lines.map((line, place) => {
    const before = open.map(({ sign, turn }) => sign + turn).join('');
    for (const part of line.split(isolates)) {
      const letter = lastLetter.exec(part)?.[1];
      if (part === isolate.end) open.splice(Math.max(1, open.length - 1));
      else if (isolates.test(part)) open.push({ sign: part, rtl: part === isolate.rightToLeft, turn: '' });
      else if (letter) open.at(-1)!.turn = turnOf(letter);
    }
    const { turn } = open.at(-1)!;
    const next = /[\p{L}\p{N}\u200e]/u.exec(lines[place + 1] ?? '')?.[0];
    const after = next && (/\p{N}/u.test(next) || turnOf(next) === turn) ? turn : '';
    return before + line + (line.endsWith(after) ? '' : after) + isolate.end.repeat(open.length - 1);
  });
}

/** The longest start of a word that fits; one letter at least. */
function longestStart(word: string, fits: (part: string) => boolean): number {
  let length = 0;
  for (const letter of word) {
    if (length > 0 && !fits(word.slice(0, length + letter.length))) break;
    length += letter.length;
  }
  return length;
}

function measure(text: string, font: Font): number {
  if (!text) return 0;
  if (!ruler) {
    ruler = canvasLibrary().createCanvas(1, 1).getContext('2d');
    ruler.fontFeatureSettings = fontFeatures;
  }
  ruler.font = cssFont(font, measuredSize);
  return ruler.measureText(text).width;
}
