import { currencyPrecision } from '../../../common/localization/currency-precision';
import { rateBetween, round, spread, sum } from '../../../common/money';
import type { DeclaredLine } from '../../outside/tax-office';
import type { Invoice } from '../invoices/invoice';

const figures = ['amount', 'discount', 'tax'] as const;
type Money = Pick<Invoice, 'currency' | 'currencyRate'>;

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
export const totalOf = (lines: Pick<DeclaredLine, (typeof figures)[number]>[], precision: number): number =>
  sum(
    lines.flatMap(({ amount, discount, tax }) => [amount, -discount, tax]),
    precision,
  );

/** An invoice's lines in the given currency. The last one, without a product, is freight and the like. */
function linesOf(invoice: Invoice, { currency, currencyRate }: Money) {
  const precision = currencyPrecision(currency);
  const rate = rateBetween(invoice.currency, invoice.currencyRate, currency, currencyRate);
  const [amounts, discounts, taxes] = figures.map((figure) => {
    const ofLines = invoice.items.map((line) => line[figure]);
    return spread(invoice[figure] * rate, ofLines, precision);
  });
  const goods = invoice.items.map(({ product, unit, unitFactor, unitPrice, mainQuantity }, place) => ({
    product: product!.id,
    unit,
    unitFactor,
    price: unitPrice * unitFactor,
    mainQuantity,
    amount: amounts[place],
    discount: discounts[place],
    tax: taxes[place],
  }));
  const other = sum([invoice.totalAmount * rate, -totalOf(goods, precision)], precision);
  const none = { product: 0, unit: '', unitFactor: 1, price: 0, mainQuantity: 0, discount: 0, tax: 0 };
  return [...goods, { ...none, amount: other }];
}

/**
 * What is left of a sale after its returns, line by line and in the given currency; nothing once all has come back. A line
 * stays while goods or money of it are left, so all lines make up what the books have of the sale: its amount, discount, tax
 * and total less those of the returns. Money without goods, such as freight or a fee that was kept, counts as one piece.
 */
export function linesLeft(sale: Invoice, returns: Invoice[], money: Money): DeclaredLine[] {
  const precision = currencyPrecision(money.currency);
  const left = linesOf(sale, money);
  for (const back of returns.flatMap((one) => linesOf(one, money))) {
    if (!left.some(({ product }) => product === back.product)) {
      left.push({ ...back, mainQuantity: 0, amount: 0, discount: 0, tax: 0 });
    }
    // Of the same goods at several prices, those come back that cost the same.
    const distance = ({ price }: typeof back) => Math.abs(price - back.price);
    const same = left
      .filter(({ product }) => product === back.product)
      .sort((one, other) => distance(one) - distance(other));
    let rest = back.mainQuantity;
    const parts = same.map(({ mainQuantity }, place) => {
      const part = place === same.length - 1 ? rest : Math.min(rest, Math.max(mainQuantity, 0));
      rest -= part;
      return part;
    });
    same.forEach((one, place) => (one.mainQuantity -= parts[place]));
    for (const figure of figures) {
      const shares = spread(back[figure], parts, precision);
      same.forEach((one, place) => (one[figure] = sum([one[figure], -shares[place]], precision)));
    }
  }

  const hasGoods = ({ mainQuantity }: { mainQuantity: number }) => mainQuantity > 0.00005;
  const total = totalOf(left, precision);
  // Discounts and taxes of returns in parts were rounded each by itself.
  const roundedOff = returns.reduce((all, { items }) => all + items.length, 0) / 10 ** precision;
  if (total < 0 || (total <= roundedOff && !left.some(hasGoods))) return [];
  return left
    .filter((line) => hasGoods(line) || figures.some((figure) => line[figure]))
    .map(({ product, unit, unitFactor, mainQuantity, amount, discount, tax }) => {
      const pieces = hasGoods({ mainQuantity })
        ? { unit, quantity: round(mainQuantity * unitFactor, 4) }
        : { unit: '', quantity: 1 };
      return { product, ...pieces, amount, discount, tax };
    });
}
