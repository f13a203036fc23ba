import { Utils } from '@core/utils';

export interface BarcodeParseResult {
  /** The product's code, with its leading zeros. */
  code: string;
  quantity: number | null;
  price: number | null;
  /** The unit: "1" for the main one, "2" for the second; empty where the template has none. */
  unit: string;
}

const letters = ['C', 'Q', 'q', 'P', 'p', 'U'];

/**
 * Reads and writes barcodes that carry a quantity, a price and a unit beside the product's code. Each character of a
 * template stands for one of the code: C the product's code, Q and q the quantity's whole part and decimals, P and p
 * the price's, U the unit, * anything; every other character for itself.
 */
export class BarcodeTemplateCodec {
  static charCount(text: string, character: string): number {
    return text.split(character).length - 1;
  }

  /** The last characters of a value, with zeros before a short one. */
  static fix(value: string | number, width: number): string {
    return width ? String(value).slice(-width).padStart(width, '0') : '';
  }

  static create(template: string, code: string, quantity: number, price: number, unit: number): string {
    const [[Q, q], [P, p]] = [digitsOf(quantity), digitsOf(price)];
    const fields = new Map<string, string[]>();
    for (const [letter, value] of Object.entries({ C: code, Q, q, P, p, U: String(unit) })) {
      const width = this.charCount(template, letter);
      const isDecimals = letter === 'q' || letter === 'p';
      fields.set(letter, [...(isDecimals ? value.padEnd(width, '0') : this.fix(value, width))]);
    }
    return [...template].map((place) => fields.get(place)?.shift() ?? (place === '*' ? '0' : place)).join('');
  }

  /** Reads a code by the first template that fits; null when none does. */
  static parse(templates: readonly string[] | null | undefined, scanned: string): BarcodeParseResult | null {
    const fits = (place: string, index: number) => place === '*' || letters.includes(place) || place === scanned[index];
    const template = templates?.find((text) => text.length === scanned.length && [...text].every(fits));
    if (template === undefined) return null;
    const read = (letter: string) => [...scanned].filter((_, index) => template[index] === letter).join('');
    const number = (whole: string, decimals: string) =>
      whole || decimals ? Utils.toNumber(decimals ? `${whole || 0}.${decimals}` : whole, 0) : null;
    return {
      code: read('C'),
      quantity: number(read('Q'), read('q')),
      price: number(read('P'), read('p')),
      unit: read('U'),
    };
  }
}

/** The digits before and behind the decimal sign, as they are written: multiplying would make 2.3 a little less. */
function digitsOf(value: number): [whole: string, decimals: string] {
  const [whole, decimals = ''] = value
    .toLocaleString('en', { useGrouping: false, maximumSignificantDigits: 15 })
    .split('.');
  return [whole, decimals];
}
