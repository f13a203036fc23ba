import { type NumberFormat, translator } from '@common/localization/translator';
import { numberShape } from '@kit/editors/number-format';

export type KeypadKey = `${number}` | 'minus' | 'decimal' | 'backspace' | 'clear';

const longestWhole = 14;

/** A number while it is typed on the keypad: digits with at most one point, and a sign. */
export class KeypadNumber {
  readonly decimals: number;
  /** Whether the sign can be changed. Amounts of money say by their place on which side they stand. */
  readonly signed: boolean;
  /** The digits without zeros in front: "0.5" is held as ".5". */
  private text = '';
  private negative: boolean;
  /** Whether no digit stands there, not even a 0. */
  blank: boolean;
  /** Whether the number is selected: as in any field, the first figure that is typed takes its place. */
  selected: boolean;

  constructor(value: number | null | undefined, format?: NumberFormat | null, allowNegative = true) {
    this.decimals = format ? numberShape(format).maxDecimals : 0;
    this.signed = allowNegative && !(typeof format === 'object' && format?.currency);
    this.negative = !!value && value < 0;
    this.blank = value === null || value === undefined;
    const plain = { useGrouping: false, maximumFractionDigits: 20 }; // The number must never be written as "1e-7".
    this.selected = !!value;
    if (value) this.set(Math.abs(value).toLocaleString('en-US', plain), Infinity);
  }

  press(key: KeypadKey): void {
    const begins = key === 'decimal' ? this.decimals : /\d/.test(key);
    if (this.selected && begins) [this.text, this.negative] = ['', false];
    this.selected = false;
    const { text } = this;
    const [whole] = text.split('.');
    if (key === 'minus') this.negative = this.signed ? !this.negative : this.negative;
    else if (key === 'clear') [this.text, this.negative] = ['', false];
    else if (key === 'backspace') this.set(text.slice(0, -1), Infinity);
    else if (key !== 'decimal') this.set(text + key, Math.max(longestWhole, whole.length));
    else if (this.decimals && !text.includes('.')) this.text += '.';
    if (key !== 'minus') this.blank = key === 'clear' || (key === 'backspace' && !this.text);
  }

  get value(): number {
    const value = Number(`0${this.text}`);
    return value && this.negative ? -value : value;
  }

  /** The typed number in the signs of the language. */
  get shown(): string {
    const [whole, fraction] = this.text.split('.');
    const figure = translator().formatNumber(Number(whole) * (whole && this.negative ? -1 : 1), '#,##0');
    if (fraction === undefined) return figure;
    return figure + translator().formats.symbols.decimal + translator().convertDigits(fraction);
  }

  private set(text: string, room: number): void {
    const [whole, fraction] = text.replace(/^0+/, '').split('.');
    this.text = whole.slice(0, room);
    if (fraction !== undefined && this.decimals) this.text += `.${fraction.slice(0, this.decimals)}`;
  }
}
