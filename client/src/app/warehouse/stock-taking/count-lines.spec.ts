/*
 * Checks the rules for a count's lines on plain objects, without a grid or a server. Two products,
 * a small stock map and the `line` helper are shared by the cases, and each case builds its own
 * lines because several functions change them in place. Throughout, -1 stands for a field that
 * nobody counted and 0 for a real count of nothing.
 */
import '@common/localization/locale';
import { ExcelExportRequest } from '@app/invoices/entry/import-excel-button.component';
import type { SheetRow } from '@app/invoices/entry/sheet-products';
import { Product } from '@core/models/product';
import { StockTaking, type StockTakingItem } from '@core/models/stock-taking';
import {
  countPiece,
  deleteRules,
  exportLines,
  followDay,
  importedLines,
  movedSince,
  newLine,
  notSeen,
  priceAtCost,
  recounted,
  takeLastCount,
  unsettled,
  withOthers,
  withoutFinal,
  withoutGone,
} from './count-lines';

const [nails, screws] = [1, 2].map((id) => new Product({ id, purchaseCost: 40 }));
/**
 * Only product 2 has stock, so lines of `screws` expect 5 and lines of `nails`, which the map
 * lacks, expect 0.
 */
const held = new Map([[2, 5]]);
const line = (values: Partial<StockTakingItem>, product = nails) => Object.assign(newLine(product, held), values);

it('counts each scan from nothing, also on a line that was not counted', () => {
  const lines = [line({})];
  // The first scan lifts -1 to 0 before adding one, so two scans of nails give 2 and not 1. Screws
  // have no line yet and get one that expects 5.
  for (const product of [nails, nails, screws]) countPiece(lines, product, held);
  expect(lines).toMatchObject([{ finalQuantity: 2 }, { finalQuantity: 1, quantity1: -1, initialQuantity: 5 }]);
});

it('takes over what others have counted meanwhile, and leaves the lines where they stand', () => {
  const [first, gone] = [line({}, screws), line({}, new Product({ id: 3 }))];
  // Without own changes the stored count decides: screws take over 4 in the same line object,
  // product 3 is dropped because it is not stored, and nails are appended at the end.
  const lines = withOthers([first, gone], [line({}), line({ finalQuantity: 4 }, screws)]);
  expect(lines[0]).toBe(first);
  const counts = (all: StockTakingItem[]) => all.map(({ product, finalQuantity }) => [product!.id, finalQuantity]);
  expect(counts(lines)).toEqual([
    [2, 4],
    [1, -1],
  ]);
  // The first line was counted here, a new one was added, and the second was left out.
  const added = line({ finalQuantity: 9 }, new Product({ id: 4 }));
  const stored = [line({ finalQuantity: 7 }), line({ finalQuantity: 5 }, screws)];
  // Only the keys of the last argument matter. Screws keep 4 against the stored 5, product 4 stays
  // though it is not stored, and nails stay away though 7 is stored for them.
  expect(counts(withOthers([first, added], stored, { 1: '', 2: '', 4: '' }))).toEqual([
    [2, 4],
    [4, 9],
  ]);
});

it('keeps "not counted" and a counted 0 apart on the way through a sheet', () => {
  const request = new ExcelExportRequest();
  exportLines([line({ quantity1: 0, quantity2: 3 })], request);
  // Six product columns, the initial quantity and the price stand before the counts, hence the 8.
  const [quantity1, quantity2, quantity3, finalQuantity] = request.rows[0].slice(8) as (number | null)[];
  expect([quantity3, finalQuantity]).toEqual([null, null]);
  const [back] = importedLines(
    [{ product: nails, row: { quantity1, quantity2, quantity3, finalQuantity: '' } }],
    held,
    'IRR',
  );
  expect(back).toMatchObject({ quantity1: 0, quantity2: 3, quantity3: -1, finalQuantity: -1 });
});

it.each([
  [15, 15],
  [7.5, 7.5],
  ['', 12],
])('adds up the rows of one product, and expects its stock once, given as %s and %s', (first, second) => {
  const rows: SheetRow[] = [
    { initial: first, finalQuantity: 10 },
    { initial: second, finalQuantity: 5, quantity1: '' },
    { price: 7 },
  ];
  const found = rows.map((row, place) => ({ product: place < 2 ? nails : screws, row }));
  // The counts of both nails rows add up, 10 + 5 = 15, which meets the expected 15 and leaves a
  // difference of 0. Screws have only a price, so their difference is null and not -5.
  expect(importedLines(found, new Map([...held, [nails.id, 15]]), 'IRR')).toMatchObject([
    { initialQuantity: 15, finalQuantity: 15, quantity1: -1, difference: 0 },
    { initialQuantity: 5, finalQuantity: -1, unitPrice: 7, difference: null },
  ]);
});

it('keeps what others have counted when the next sheet comes in, what it has in unread rows, and prices that it lacks', () => {
  const [bolts, nuts] = [3, 4].map((id) => new Product({ id }));
  const before = [
    line({ quantity1: 4, finalQuantity: 3, unitPrice: 50 }),
    line({ finalQuantity: 2 }, screws),
    line({}, nuts),
    line({}, bolts),
  ];
  const rows: SheetRow[] = [{ quantity1: null, finalQuantity: 6 }, { finalQuantity: 1 }];
  const found = rows.map((row) => ({ product: nails, row }));
  // Nuts lie on two shelves, and the other row can't be read.
  found.push({ product: nuts, row: { finalQuantity: 5 } });
  const imported = importedLines(found, held, 'IRR', before, [nuts.id]);
  // Nails get 6 + 1 = 7, while the first count of 4 and the price of 50 come from the old line.
  // Screws stay because they are counted, nuts because one of their rows is unread, so the 5 is
  // ignored. Bolts go: nothing is counted or expected.
  expect(imported).toEqual([line({ quantity1: 4, finalQuantity: 7, unitPrice: 50 }), before[1], before[2]]);
  // One of nails was there, and is now another.
  expect(recounted(before, imported)).toEqual([imported[0]]);
});

it('books what was counted in the sub unit of a product in its main unit, whatever else the row says', () => {
  const sugar = new Product({ id: 2, mainUnit: 't', subUnit: 'kg', conversionFactor: 1000, purchaseCost: 40 });
  const row = { unit: 'kg', finalQuantity: 500, quantity1: null, initial: 7, price: 3 };
  // 500 kg at 1000 to the tonne is 0.5 t. One kg is not one main unit, so the row's initial 7 and
  // price 3 are skipped and the line keeps 5 from stock and 40 from the product.
  const [line] = importedLines([{ product: sugar, row }], held, 'IRR');
  expect(line).toMatchObject({ finalQuantity: 0.5, quantity1: -1, initialQuantity: 5, unitPrice: 40 });
});

it('finds what was counted without a final quantity, and takes the last count for it', () => {
  const lines = [line({}), line({ quantity1: 4, finalQuantity: 0 }), line({ quantity1: 4, quantity2: 0 })];
  const open = withoutFinal(lines);
  expect(open).toEqual([lines[2]]);
  // The last filled field wins, even when it holds 0: the third line takes 0 from its second
  // count, not 4 from its first.
  open.forEach(takeLastCount);
  expect(lines.map(({ finalQuantity }) => finalQuantity)).toEqual([-1, 0, 0]);
});

it('books nothing for what is gone, and leaves it uncounted on the screen', () => {
  const items = [line({ finalQuantity: 3 }), line({}, screws)];
  const count = Object.assign(new StockTaking(), { items });
  // Lines are matched by identity, so the very object from `items` has to be passed. Its copy gets
  // the 0 and the mark, and the original keeps -1.
  expect(withoutGone(count, [items[1]]).toIdObject()).toMatchObject({
    items: [
      { finalQuantity: 3, gone: false },
      { product: { id: 2 }, finalQuantity: 0, gone: true },
    ],
  });
  expect(items[1].finalQuantity).toBe(-1);
});

it('expects other stock unasked only where nobody has counted', () => {
  const lines = [line({}), line({ finalQuantity: 5 }, screws), line({ finalQuantity: 4 }, screws)];
  // An uncounted line has no difference, which is not 0, so it remains. The line with 5 of 5 is
  // settled.
  expect(unsettled(lines)).toEqual([lines[0], lines[2]]);
  const moved = [5, 4].map((quantity) => movedSince(lines, new Map([[2, quantity]])));
  // With 4 in stock both counted lines of screws are reported, also the one that counted exactly
  // 4. The uncounted line is not, whatever the stock.
  expect(moved).toEqual([[], [lines[1], lines[2]]]);
});

it('finds what nobody saw, and expects what lay there on another day unless something else was typed', () => {
  const lines = [line({}), line({}, screws), line({ initialQuantity: 9 }, screws), line({ quantity1: 0 }, screws)];
  expect(notSeen(lines)).toEqual([lines[1], lines[2]]);
  followDay(lines, held, new Map([[1, 3]]));
  // Nails go from 0 to 3. Both screws lines that expected 5 go to 0, as the new day's map lacks
  // them, and the typed 9 matches no old stock and stays.
  expect(lines.map(({ initialQuantity }) => initialQuantity)).toEqual([3, 0, 9, 0]);
});

it.each([
  ['Without-Initial-Quantity', [0]],
  ['No-Unit-Price', [1]],
  ['Not-Counted-Rows', [0, 2]],
])('deletes by the rule %s', (rule, places) => {
  // The second line tells a negative initial quantity from 0 and has a counted 0; the third shows
  // that any negative count, here -2, means not counted.
  const lines = [
    line({}),
    line({ initialQuantity: -1, finalQuantity: 0, unitPrice: 0 }),
    line({ initialQuantity: 0.5, finalQuantity: -2 }),
    line({ initialQuantity: 1, quantity1: 0 }),
  ];
  const [, goes] = deleteRules.find(([caption]) => caption === rule)!;
  expect(lines.flatMap((one, place) => (goes(one) ? place : []))).toEqual(places);
});

it('prices the first line of a product at its own average cost, where there is one', () => {
  const lines = [line({}), line({}), line({}, screws)];
  const layers = [10, 21].map((price) => ({ price, quantity: price === 10 ? 2 : 1 }));
  const results = [
    { productId: 1, cogs: layers },
    { productId: 1, cogs: [{ price: 10, quantity: 1 }] },
    { productId: 2, cogs: [] },
  ];
  priceAtCost(lines, results, 'IRR');
  // The layers cost 2 × 10 + 1 × 21 = 41 for 3 pieces, about 13.67, which becomes 14 in this
  // currency. The second result for product 1 finds no line left, so the second nails line keeps
  // 40, as do screws, which have no cost layers.
  expect(lines.map(({ unitPrice }) => unitPrice)).toEqual([14, 40, 40]);
});
