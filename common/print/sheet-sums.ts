import { exact } from '../quantities';
import { moneyInCell } from './excel-file';

const all = String.raw`(?!\p{L})(\s*(کل|amount)(?!\p{L}))?`;
const toPay = String.raw`\s+(قابل\s+پرداخت|due|payable)(?!\p{L})`;
/** What is to be paid, without a word for a sum. */
const payable = String.raw`((مبلغ|خالص|نهایی|کل)\s+)*قابل\s+پرداخت(?!\p{L})|((amount|balance|net|final|total)\s+)+(due|payable)(?!\p{L})`;
const sumBegins = new RegExp(
  String.raw`^[^\p{L}\d]*((جمع|مجموع|sums?|((sub|grand)[ -]?)?totals?)${all}(${toPay})?|${payable})`,
  'iu',
);
const plain = (text: unknown) => String(text ?? '').replaceAll('\u0640', '');

/** Whether a text begins as people begin the names of sums. */
export const namesSum = (text: unknown): boolean => sumBegins.test(plain(text));

/** Whether it names the sum that is to be paid in the end. */
export const namesPayable = (text: unknown): boolean => /قابل\s+پرداخت|payable|\bdue\b/i.test(plain(text));

/** Whether a text names a sum and nothing else. "Total Quartz" is an oil. */
export const namesSumAlone = (text: unknown): boolean =>
  namesSum(text) && !/[\p{L}\d]/u.test(plain(text).replace(sumBegins, ''));

/**
 * How many of the last figures above it each figure of a row is the sum of, 0 for none; undefined where one is no sum. So
 * the sums of a page are known as well as those of the whole list.
 */
export function addedUp(above: readonly unknown[][], row: readonly unknown[], currency?: string): number[] | undefined {
  const figureIn = (cell: unknown) => moneyInCell(cell, currency) || 0;
  const counts = row.flatMap((cell, place) => {
    const figure = figureIn(cell);
    if (!figure) return [];
    let sum = 0;
    const figures = above.map((other) => figureIn(other[place])).filter((one) => one !== 0);
    return figures.reverse().findIndex((one) => (sum = exact(sum + one)) === figure) + 1;
  });
  return counts.every((count) => count > 0) ? counts : undefined;
}
