import { currencyPrecision } from '../../../common/localization/currency-precision';
import { rateBetween, round, spread, sum } from '../../../common/money';
import type { DeclaredLine } from '../../outside/tax-office';
import type { Invoice } from '../invoices/invoice';

const figures = ['amount', 'discount', 'tax'] as const;

/** What the goods of some lines come to. */
export function sumsOf(lines: DeclaredLine[], precision: number) {
  const sumOf = (figure: (typeof figures)[number]) =>
    sum(
      lines.filter(({ product }) => product).map((line) => line[figure]),
      precision,
    );
  return { amount: sumOf('amount'), discount: sumOf('discount'), tax: sumOf('tax') };
}

/** What some lines come to altogether. */
export const totalOf = (lines: DeclaredLine[], precision: number): number =>
  sum(
    lines.flatMap(({ amount, discount, tax }) => [amount, -discount, tax]),
    precision,
  );

/**
 * What is left of a sale after its returns, line by line and in the given currency; nothing once all has come back. What
 * belongs to no goods that are left, such as freight, stands in a line of its own, so that the lines make up the sale's
 * total less those of the returns.
 */
export function linesLeft(
  sale: Invoice,
  returns: Invoice[],
  { currency, currencyRate }: Pick<Invoice, 'currency' | 'currencyRate'>,
): DeclaredLine[] {
  const precision = currencyPrecision(currency);
  const converted = (from: Invoice, amount: number) =>
    round(amount * rateBetween(from.currency, from.currencyRate, currency, currencyRate), precision);
  const priceOf = ({ unitPrice, unitFactor }: Invoice['items'][number]) => unitPrice * unitFactor;

  const sold = sale.items.map((line) => ({
    line,
    mainQuantity: line.mainQuantity,
    amount: converted(sale, line.amount),
    discount: converted(sale, line.discount),
    tax: converted(sale, line.tax),
  }));
  for (const back of returns) {
    for (const item of back.items) {
      // Of the same goods at several prices, those come back that cost the same.
      const distance = ({ line }: (typeof sold)[number]) => Math.abs(priceOf(line) - priceOf(item));
      const same = sold
        .filter(({ line }) => line.product!.id === item.product!.id)
        .sort((one, other) => distance(one) - distance(other));
      let rest = item.mainQuantity;
      const parts = same.map(({ mainQuantity }, place) => {
        const part = place === same.length - 1 ? rest : Math.min(rest, Math.max(mainQuantity, 0));
        rest -= part;
        return part;
      });
      same.forEach((one, place) => (one.mainQuantity -= parts[place]));
      for (const figure of figures) {
        const shares = spread(converted(back, item[figure]), parts, precision);
        same.forEach((one, place) => (one[figure] = sum([one[figure], -shares[place]], precision)));
      }
    }
  }

  const goods = sold
    .filter(({ mainQuantity }) => mainQuantity > 0.00005)
    .map(({ line, mainQuantity, amount, discount, tax }) => ({
      product: line.product!.id,
      unit: line.unit,
      quantity: round(mainQuantity * line.unitFactor, 4),
      amount,
      discount,
      tax,
    }));
  const taken = returns.map((back) => -converted(back, back.totalAmount));
  const total = sum([converted(sale, sale.totalAmount), ...taken], precision);
  const other = sum([total, -totalOf(goods, precision)], precision);
  // Discounts and taxes of returns in parts were rounded each by itself.
  const roundedOff = returns.reduce((all, { items }) => all + items.length, 0) / 10 ** precision;
  if (total < 0 || (!goods.length && other <= roundedOff)) return [];
  return other ? [...goods, { product: 0, unit: '', quantity: 1, amount: other, discount: 0, tax: 0 }] : goods;
}
