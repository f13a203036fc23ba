/*
 * Checks the page bar's numbers and the search, filter and sort of a price list, with tables of
 * cases.
 */
import type { PublicPriceListProduct } from '@core/api/public.service';
import { type Wishes, pageRange, sortAndFilter } from './price-list-view';

// A 0 is a gap. At index 5 of 20 the pages 4 to 8 are near, with gaps on both sides; indexes 3 and
// 16 are the last and the first with only one gap.
it.each([
  [3, 0, '1 2 3'],
  [20, 0, '1 2 3 0 20'],
  [20, 3, '1 2 3 4 5 6 0 20'],
  [20, 5, '1 0 4 5 6 7 8 0 20'],
  [20, 16, '1 0 15 16 17 18 19 20'],
])('of %d pages at index %d draws %s', (count, index, range) => expect(pageRange(count, index).join(' ')).toBe(range));

/**
 * 'Teapots' begins like 'Tea' but isn't below it, while 'Tea : Indian' is.
 */
const products = [
  { name: 'Green', code: 'A1', productCode: 'gr', category: 'Tea', price: 30, available: true },
  { name: 'Pot', code: 'B2', productCode: '', category: 'Teapots', price: 100, available: true },
  { name: 'Black', code: 'C3', productCode: 'XK', category: 'Tea : Indian', price: 30, available: false },
  { name: 'نوار', code: 'D4', productCode: '', category: 'Tape', price: 0, available: false },
  { name: 'کابل', code: 'E5', productCode: '', category: 'Tape', price: 0, available: false },
] as PublicPriceListProduct[];

// Products of equal price keep their given order, as Green and Black at 30 do.
it.each<[Partial<Wishes>, string]>([
  [{ category: 'Tea' }, 'Green Black'],
  [{ search: 'xk' }, 'Black'],
  [{ search: 'b2' }, 'Pot'],
  [{ search: 'كابل' }, 'کابل'],
  [{ category: 'Tape', sort: 'name', sortAsc: true }, 'کابل نوار'],
  [{ availableOnly: true, sort: 'name' }, 'Pot Green'],
  [{ sort: 'price', sortAsc: true }, 'نوار کابل Green Black Pot'],
])('with %j lists "%s"', (wishes, names) => {
  // Neutral choices, so each case names only what it changes.
  const none = { search: '', category: '', availableOnly: false, sort: null, sortAsc: false };
  expect(
    sortAndFilter(products, { ...none, ...wishes })
      .map(({ name }) => name)
      .join(' '),
  ).toBe(names);
});
