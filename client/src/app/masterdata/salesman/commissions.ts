import { anyFilter, type Filter, type FilterOperation, filterTest } from '@common/filter';
import { SalesmanItem } from '@core/models/salesman';

export type PercentField = 'salesPercent' | 'salesReturnPercent';
export const percentFields: PercentField[] = ['salesPercent', 'salesReturnPercent'];
/** The two percentages; null where the salesman's own holds. */
export type Percents = Record<PercentField, number | null>;

/** The most products that are named in one filter. */
const mostNamed = 2000;

/** A salesman's percentages for single products, or for categories. They stand in the given list. */
export class Commissions {
  private readonly byId: Map<number, SalesmanItem>;

  constructor(
    private readonly items: SalesmanItem[],
    private readonly key: 'productId' | 'categoryId',
  ) {
    this.byId = new Map(items.filter((item) => item[key]).map((item) => [item[key], item]));
  }

  /** Sets percentages; one below zero, or none, is not set. */
  set(id: number, percents: Partial<Percents>): void {
    let item = this.byId.get(id);
    if (!item) {
      this.byId.set(id, (item = new SalesmanItem({ [this.key]: id })));
      this.items.push(item);
    }
    for (const field of percentFields) {
      const percent = percents[field];
      if (percent !== undefined) item[field] = percent === null || percent < 0 ? -1 : percent;
    }
    if (!item.isEmpty) return;
    this.byId.delete(id);
    this.items.splice(this.items.indexOf(item), 1);
  }

  /** Makes a grid's row of a product or category: what is typed into its two percentages is taken over at once. */
  row<T extends { id: number }>(record: T): T & Percents {
    for (const field of percentFields) {
      Object.defineProperty(record, field, {
        enumerable: true,
        get: () => ((this.byId.get(record.id)?.[field] ?? -1) < 0 ? null : this.byId.get(record.id)![field]),
        set: (percent) => this.set(record.id, { [field]: percent }),
      });
    }
    return record as T & Percents;
  }

  /** The different percentages above zero, rising. */
  values(field: PercentField): number[] {
    const all = new Set([...this.byId.values()].map((item) => item[field]));
    return [...all].filter((percent) => percent > 0).sort((a, b) => a - b);
  }

  /**
   * The filter for a condition on a percentage. It names the products that meet it, for the server knows nothing of
   * what is being edited.
   */
  filter(field: PercentField, operation: FilterOperation, value: any): Filter | null {
    if (value === 0) return null;
    const [from, to] = operation === 'between' ? value : [];
    const meets = filterTest(
      operation === 'between' ? [[field, '>=', from ?? 0], 'and', [field, '<=', to ?? 100]] : [field, operation, value],
    );
    const ids = [...this.byId].filter(([, item]) => meets(item)).map(([id]) => id);
    // No product has the first id: without it, an empty list would be no condition.
    return anyFilter([-1000, ...ids.sort((a, b) => a - b).slice(0, mostNamed)].map((id): Filter => ['id', '=', id]));
  }
}
