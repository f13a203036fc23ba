import { groupBy } from './group-by';
import { exact } from './quantities';

/** Stands for a count that was not made: it must never become a counted 0. */
export const notCounted = -1;

const counts = ['quantity1', 'quantity2', 'quantity3', 'finalQuantity'] as const;

interface CountLine extends Record<(typeof counts)[number] | 'initialQuantity' | 'unitPrice', number> {
  product: { id: number } | null;
}

const total = (quantities: Iterable<number>) => exact([...quantities].reduce((sum, quantity) => sum + quantity, 0));

/**
 * One line for each product: what lies on several shelves is counted on several lines, and compared once. A quantity
 * that more than one of them expects is that of the same goods.
 */
export function oneLineEach<L extends CountLine>(lines: L[]): L[] {
  return [...groupBy(lines, ({ product }) => product!.id).values()].map((own) => {
    const [line] = own;
    if (own.length === 1) return line;
    const added = counts.map((field) => {
      const made = own.map((one) => one[field]).filter((quantity) => quantity >= 0);
      return [field, made.length ? total(made) : notCounted];
    });
    return Object.assign(line, Object.fromEntries(added), {
      initialQuantity: total(new Set(own.map(({ initialQuantity }) => initialQuantity))),
      unitPrice: own.find(({ unitPrice }) => unitPrice > 0)?.unitPrice ?? 0,
    });
  });
}
