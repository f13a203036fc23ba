import { fold } from '@common/fold';
import { holding } from '@common/nearness';
import type { PublicPriceListProduct } from '@core/api/public.service';

export type SortKey = 'name' | 'code' | 'price';

/** The visitor's choices on a price list. */
export interface Wishes {
  search: string;
  /** The path of a category; empty for all. */
  category: string;
  availableOnly: boolean;
  sort: SortKey | null;
  sortAsc: boolean;
}

export function sortAndFilter<P extends PublicPriceListProduct>(products: P[], wishes: Wishes): P[] {
  const { category, availableOnly, sort, sortAsc } = wishes;
  const holds = holding(wishes.search);
  const found = products.filter(
    (product) =>
      (holds(product.name) || holds(product.code) || holds(product.productCode)) &&
      (!category || `${product.category} : `.startsWith(`${category} : `)) &&
      (!availableOnly || product.available),
  );
  if (!sort) return found;
  const keys = new Map(found.map((product) => [product, sort === 'price' ? product.price : fold(product[sort])]));
  const [less, more] = sortAsc ? [-1, 1] : [1, -1];
  return found.sort((a, b) => (keys.get(a)! < keys.get(b)! ? less : keys.get(a)! > keys.get(b)! ? more : 0));
}

/** The page numbers to draw, from 1, around the page with this index; 0 stands for a gap. */
export function pageRange(pageCount: number, index: number): number[] {
  const all = Array.from({ length: pageCount }, (_, place) => place + 1);
  if (pageCount <= 10) return all;
  const near = all.slice(1, -1).filter((number) => Math.abs(number - 1 - index) <= 2);
  return [1, ...(index >= 4 ? [0] : []), ...near, ...(index < pageCount - 4 ? [0] : []), pageCount];
}
