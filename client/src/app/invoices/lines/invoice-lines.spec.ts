/*
 * These tests drive the lines of an invoice through what a person, a scanner or a spreadsheet does
 * to them, and compare the resulting quantities, units, prices, discounts and taxes. Most build
 * the lines with linesOf, change rows directly or through the methods of the collection, and read
 * the figures back. Edits to plain fields often need a following gridEdited or lineLeft call,
 * since merging duplicate rows and sharing a discount happen there. The sheet tests follow a
 * pipeline: rows are matched to products, imported over the present lines or compared with the
 * sums that the sheet states, and whatever can't be used is reported by row.
 */
import { DiscountItemType } from '@common/discount-scope';
import type { NamedCell } from '@app/printing/excel-mapping';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { registerTexts } from '@common/localization/texts';
import { translator } from '@common/localization/translator';
import { general } from '@common/texts/general';
import { invoices } from '@common/texts/invoices';
import { DiscountItem } from '@core/models/discount-item';
import { InvoiceItem } from '@core/models/invoice';
import { Product } from '@core/models/product';
import { of } from 'rxjs';
import {
  findSheetProducts,
  matchProducts,
  type SheetProducts,
  type SheetRow,
  tellMissing,
} from '../entry/sheet-products';
import { TakenRules } from '../discounts/discount-rules';
import { cup, linesOf, tea } from '../testing';
import type { InvoiceItemRow } from './invoice-item-row';
import type { InvoiceLines } from './invoice-lines';
import { compareSums, importLines, invoiceMapping, roundedRows } from './invoice-sheet';

/**
 * The extra fields are spread last, so a test can also replace the default product, as those
 * passing tea do.
 */
const line = (quantity: number, unitPrice: number, more = {}) => ({ product: cup, quantity, unitPrice, ...more });

// The numbers start from freight 7 less the other amount 20, which gives -13. Tea then adds 1000
// plus 100 tax, hence 1087. The line with quantity 0 makes the invoice invalid but leaves that
// total alone.
it('is valid with a line and no wrong one, and leaves wrong ones out of the totals', () => {
  const lines = linesOf({ freight: 7, others: [{ amount: 20, add: false }] });
  const [first, second] = [lines.addRow(), lines.addRow()];
  // The totals are calculated first within the comma expression. Without this, the figures read
  // next would still be those from before the change.
  const state = () => (lines.calcTotals(), [lines.isValid, lines.totals.total]);
  expect(state()).toEqual([false, -13]);
  first.product = tea;
  expect(state()).toEqual([true, 1087]);
  Object.assign(second, { product: cup, quantity: 0 });
  expect(state()).toEqual([false, 1087]);
});

// Padding brings the lines to five blank ones. Only the described one has a fault, and the scan
// goes to the next blank line, so the typed description never gets attached to scanned goods.
it('asks for the product of a line in which something was typed, and counts no scan into it', () => {
  const lines = linesOf();
  lines.pad();
  lines.items[0].description = 'Delivery';
  expect(lines.items.map(({ fault }) => fault)).toEqual(['Line-Needs-Product', '', '', '', '']);
  expect(lines.productScanned({ product: cup })).toBe(lines.items[1]);
});

// The shares are whole numbers that still add up to the amount: 100 over three lines of 50 becomes
// 34, 33 and 33. A line priced 0 gets nothing, and the odd unit goes to the first line that has a
// price. An amount beyond the prices is shared in full, not capped.
it.each([
  ['100', [30, 70], [30, 70]],
  ['100', [50, 50, 50], [34, 33, 33]],
  ['500', [30, 70], [150, 350]], // too much, and still to be taken back
  ['100', [0, 50, 50, 50], [0, 34, 33, 33]],
  ['10%', [30, 70], [3, 7]],
  ['', [30, 70], [0, 0]],
])('shares a discount of "%s" over %j', (text, prices, discounts) => {
  // Each line with a price starts with a discount of 1, so the expected results also prove that
  // sharing replaces earlier discounts instead of adding to them.
  const lines = linesOf({ items: prices.map((price) => line(1, price, { discount: price && 1 })) });
  lines.setDiscount(text);
  expect(lines.items.map(({ discount }) => discount)).toEqual(discounts);
  expect(lines.givenDiscount).toBe(text);
});

// The 200 are shared anew by the amounts that remain. Over 100 and 300 they give 50 and 150. Over
// 100 and 120 they give 91 and 109, and over tea at 1000 and the 120 they give 179 and 21.
it('keeps what the whole invoice was granted while its lines change, until one gets a discount of its own', () => {
  const lines = linesOf({ items: [100, 100, 300].map((price) => line(1, price)) });
  // gridEdited has to run before the discounts are read, because it is what shares the granted
  // amount again after a change.
  const discounts = () => (lines.gridEdited(), lines.items.map(({ discount }) => discount));
  lines.setDiscount('200');
  lines.items.shift();
  expect(discounts()).toEqual([50, 150]);
  lines.items[1].unitPrice = 120;
  expect(discounts()).toEqual([91, 109]);
  lines.items[0].product = tea;
  expect(discounts()).toEqual([179, 21]);
  // A discount set on one line ends the sharing. If it went on, the last remaining line would get
  // the whole 200 instead of keeping its 10.
  lines.items[0].setDiscount('10');
  lines.items.pop();
  expect(discounts()).toEqual([10]);
});

// The stored discounts are 10, 10 and 30, so 50 in all. When the first line goes, a shared
// discount is spread over 100 and 300 as 12 and 38, while discounts of single lines stay 10 and
// 30.
it('goes on with what the whole stored invoice was granted, and with a discount that was typed for its line alone', () => {
  const items = [100, 100, 300].map((price) =>
    line(1, price, { discount: price / 10, discountFormula: `${price / 10}` }),
  );
  const leftBy = (invoice: object, mayDiscount = true) => {
    const lines = linesOf({ items, ...invoice });
    // While discounts are held, the lines keep 10 and 30 though the invoice is still marked as
    // sharing its discount. The mark and the right to act on it are separate.
    lines.holdsDiscounts = () => !mayDiscount;
    lines.items.shift();
    lines.gridEdited();
    return [...lines.items.map(({ discount }) => discount), lines.sharesDiscount];
  };
  expect(leftBy({ sharesDiscount: true })).toEqual([12, 38, true]);
  expect(leftBy({ sharesDiscount: true }, false)).toEqual([10, 30, true]);
  expect(leftBy({})).toEqual([10, 30, false]);
});

// Without a change in between, both lines return to 10 and 30. A discount of 5% given meanwhile
// wins over the remembered one and gives 5 and 15, and 0 clears both.
it('gives a line its goods back after others had been chosen by mistake, with the discount that holds now', () => {
  const chooseWrong = (invoice: object, meanwhile = (_: InvoiceLines) => {}) => {
    const items = [100, 300].map((price) => line(1, price, { discount: price / 10, discountFormula: `${price / 10}` }));
    const lines = linesOf({ items, ...invoice });
    const [row] = lines.items;
    // The right product must be taken out before the loop, since the row itself is overwritten
    // with tea first.
    const { product } = row;
    for (const chosen of [tea, product]) {
      row.product = chosen;
      lines.gridEdited();
      // The callback runs only while the wrong goods stand in the row, so the change it makes
      // falls between losing the right goods and getting them back.
      if (chosen === tea) meanwhile(lines);
    }
    return lines.items.map(({ discount }) => discount);
  };
  expect(chooseWrong({ sharesDiscount: true })).toEqual([10, 30]);
  expect(chooseWrong({}, (lines) => lines.setDiscount('5%'))).toEqual([5, 15]);
  expect(chooseWrong({}, (lines) => lines.setDiscount('0'))).toEqual([0, 0]);
});

// The agreed 90 comes back instead of the usual price of tea. The tax reads 0 as long as tax is
// off, yet the 7 isn't lost: turning tax on again restores it.
it('gives a line its goods back at the agreed price, without tax, after that was turned off meanwhile', () => {
  const lines = linesOf({ items: [line(1, 90, { product: tea, tax: 7 })] });
  const [row] = lines.items;
  row.product = cup;
  lines.toggleTax();
  row.product = tea;
  const figures = () => [row.unitPrice, row.tax];
  expect(figures()).toEqual([90, 0]);
  lines.toggleTax();
  expect(figures()).toEqual([90, 7]);
});

// The line returns 4 pieces at 83, while the sale has 2 main units at 1000 with 10% off. Going to
// cup and back to tea must bring the returned figures, not those that the sale would supply.
it('brings a line of a return back as it was, also after goods that the sale has as well', () => {
  const lines = linesOf({ items: [line(4, 83, { product: tea, unit: 'piece' })] }, InvoiceType.SalesReturn);
  const [row] = lines.items;
  // What somebody has typed in the sale stays with the goods there.
  const discount = { discount: 200, discountFormula: '10%', discountTyped: true };
  // Stands in for the lookup of the sold line and answers for whatever product is chosen. Each
  // call builds a new item, so nothing is shared between the two choices.
  row.soldAs = (product) =>
    Object.assign(new InvoiceItem(), line(2, 1000, discount), { product, unit: product.mainUnit });
  for (const product of [cup, tea]) row.product = product;
  expect([row.quantity, row.unit, row.unitPrice, row.discount]).toEqual([4, 'piece', 83, 0]);
});

// The stored 151 is 15% of 1005, rounded. When the typed discount stays, it is the percentage that
// carries over to the other goods, not the amount of 151.
it.each([
  ['that was typed in a return stays', { discountTyped: true }, {}, 0.15],
  ['that came with the last goods of a sale goes with them', {}, {}, 0],
  ['that was typed in the sale does so, too', { discountTyped: true }, { returnOf: 7 }, 0],
])('a stored discount %s when other goods are chosen', (_, terms, invoice, part) => {
  const stored = line(1, 1005, { id: 1, product: tea, discount: 151, discountFormula: '15%', ...terms });
  const lines = linesOf({ items: [stored], ...invoice }, InvoiceType.SalesReturn);
  const [row] = lines.items;
  row.product = cup;
  // The expectation is worked out from the amount after the change, so it holds for whatever the
  // new goods cost.
  expect(row.discount).toBe(Math.round(row.amount * part));
});

// Six pieces are half a box of twelve, so the box line grows from 1 to 1.5. The serial number B
// joins both the list and the text of the description.
it('merges a product that stands twice into the unit of the first line, with its serial numbers', () => {
  const boxes = line(1, 1000, { product: tea, unit: 'box', description: 'Tea - A', serialNumbers: ['A'] });
  const lines = linesOf({
    items: [boxes, line(1, 70), line(6, 83, { product: tea, unit: 'piece', serialNumbers: ['B'] })],
  });
  lines.allowAddDuplicateRows = false;
  const last = lines.items[2];
  lines.gridEdited(last);
  // Passing the row itself means that somebody is still in it, so it must not be merged away yet.
  // The call without a row below completes the merge.
  lines.lineLeft(last);
  expect(last.isEmpty()).toBe(false); // The quantity may be on its way.
  lines.lineLeft();
  expect(lines.items[0]).toMatchObject({ quantity: 1.5, serialNumbers: ['A', 'B'], description: 'Tea - A, B' });
  // The merged row is emptied in place and not removed, so the other rows keep their positions.
  expect(lines.items.map((row) => row.isEmpty())).toEqual([false, false, true]);
});

it('joins no stored lines, and new ones only on the same terms', () => {
  const gift = { discount: 70, discountFormula: '100%' };
  const lines = linesOf({ items: [line(10, 70, { id: 1 }), line(1, 70, { id: 2, ...gift }), line(1, 70, { id: 3 })] });
  lines.allowAddDuplicateRows = false;
  const add = (more: object) => {
    // The quantity of 2 marks the added lines, so the expected list shows which of them stayed:
    // those with another discount, tax or project.
    Object.assign(lines.addRow(), { product: cup, quantity: 2 }, more);
    lines.gridEdited();
  };
  add({ discountFormula: '5%' });
  add({ tax: 9 });
  add({ project: { id: 4 } });
  add({});
  expect(lines.items.map(({ quantity }) => quantity)).toEqual([12, 1, 1, 2, 2, 2, 0]);
});

// The second line already has its own cost when the first gets a price of 200, so it keeps it,
// even when edited again later. The third one is new, takes the 200 and merges: 5 and 1 make 6.
it('lets only a line that was just begun take the price of one above it', () => {
  const lines = linesOf({}, InvoiceType.Bill);
  lines.allowAddDuplicateRows = false;
  const [first, second, third] = [lines.addRow(), lines.addRow(), lines.addRow()];
  // Imitates somebody entering a row, typing and leaving it. The order matters: the row has to be
  // marked as the current one before the edit, and it can only merge on the last call.
  const write = (row: InvoiceItemRow, figures: object) => {
    lines.lineLeft(row);
    Object.assign(row, { product: tea, ...figures });
    lines.gridEdited(row);
    lines.lineLeft();
    return lines.filled.map(({ quantity, unitPrice }) => [quantity, unitPrice]);
  };
  const own = [10, tea.purchaseCost];
  // The two writes run in the order of the array, so the first result shows the lines before the
  // price of 200 exists.
  expect([write(second, { quantity: 10 }), write(first, { quantity: 5, unitPrice: 200 })]).toEqual([
    [own],
    [[5, 200], own],
  ]);
  expect(write(third, { quantity: 1 })).toEqual([[6, 200], own]);
  expect(write(second, { quantity: 12 })).toEqual([
    [6, 200],
    [12, tea.purchaseCost],
  ]);
});

// The unit code 2 counts in pieces and a scan without one in boxes. Each finds its own line again,
// so the pieces go from 3 to 4 and the boxes from 1 to 1.5.
it('counts scans into the line of their product, unit and price', () => {
  const lines = linesOf();
  const scan = (more: object) => lines.productScanned({ product: tea, ...more });
  const row = scan({ quantity: 3, unit: '2' });
  const box = scan({});
  expect([scan({ quantity: 0.5 }), scan({ unit: '2' })]).toEqual([box, row]);
  expect([row, box].map(({ unit, quantity }) => [unit, quantity])).toEqual([
    ['piece', 4],
    ['box', 1.5],
  ]);
  // What a label names holds for its own goods. The others cost as much as before, whichever is scanned first.
  for (const price of [90, 70, null, 90]) scan({ price, unit: price ? '2' : '' });
  lines.allowAddDuplicateRows = false;
  // A line entered by hand joins the unlabelled pieces at 83, a twelfth of 1000 rounded, and not
  // the labelled ones at 90 or 70. Thus 4 become 5.
  Object.assign(lines.addRow(), { product: tea, unit: 'piece' });
  lines.gridEdited();
  expect(lines.filled.map(({ quantity, unitPrice }) => [quantity, unitPrice])).toEqual([
    [5, 83],
    [2.5, 1000],
    [2, 90],
    [1, 70],
  ]);
});

const piece = { unit: '2' };
/**
 * At 1200 a box, a piece costs exactly 100, so rounding can't keep lines apart in the table below.
 */
const eggs = new Product({ ...tea, salesPrice: 1200 });
const serial = (lines: InvoiceLines) => lines.addSerial(eggs, 'T1');
const choose = (unit: string) => (lines: InvoiceLines) => (lines.items[0].unit = unit);
/**
 * Writes the filled lines out as items and opens the same invoice with them. Anything that the
 * counting relies on afterwards must therefore have survived in those items.
 */
const reopen = (lines: InvoiceLines) => {
  const { invoice, filled } = lines;
  lines.open(Object.assign(invoice, { items: filled.map((row) => row.createInvoiceItem()) }));
};
// The unit of a label or a serial number doesn't change what a plain code means: that still counts
// a box. A unit chosen by hand does change it, also after reopening. So a label for a piece
// followed by two plain codes gives 1 piece and 2 boxes, while choosing pieces once makes later
// plain codes count pieces.
it.each<[string, ...(object | ((lines: InvoiceLines) => unknown))[]]>([
  ['1 piece, 2 box', piece, {}, {}],
  ['2 piece, 1 box', piece, reopen, {}, piece],
  ['1 piece, 1 box', serial, {}],
  ['2 piece', {}, choose('piece'), {}],
  ['3 piece', {}, choose('piece'), piece, reopen, {}],
  ['3 box', piece, choose('box'), {}, {}],
  ['1 box, 6 piece', {}, { ...piece, quantity: 6 }],
])('counts %s when a plain code is scanned among labels and chosen units: %#', (counted, ...steps) => {
  const lines = linesOf();
  for (const step of steps) {
    // Functions act on the lines, objects describe a scan. An empty object is thus a plain code,
    // without unit, price or quantity.
    if (typeof step === 'function') step(lines);
    else lines.productScanned({ product: eggs, ...step });
  }
  expect(lines.filled.map(({ quantity, unit }) => `${quantity} ${unit}`).join(', ')).toBe(counted);
});

/**
 * For goods without a usual price, a typed one is the only price there is, and the next scan takes
 * it over.
 */
const unpriced = { product: new Product({ ...tea, salesPrice: 0 }) };
// One net amount means that both scans ended in one line, two mean that they stayed apart. In a
// sale, a price typed for one line doesn't reach the next scan, so 800 is followed by 1000. In a
// bill the typed 800 does carry on and gives 1600, but a price of 0 doesn't: the next one costs
// 600.
it.each([
  ['a label', { price: 900 }, {}, {}, [900, 1000]],
  ['a gift by discount', {}, { discountFormula: '100%' }, {}, [0, 1000]],
  ['a labelled gift', { price: 900 }, { discountFormula: '100%' }, { price: 900 }, [0, 900]],
  ['a gift by price', {}, { unitPrice: 0 }, {}, [0, 1000]],
  ['a price agreed with a customer', {}, { unitPrice: 800 }, {}, [800, 1000]],
  ['the usual price, typed', {}, { unitPrice: 1000 }, {}, [2000]],
  ['the price of goods that had none', unpriced, { unitPrice: 800 }, unpriced, [1600]],
  ['a vendor’s price', {}, { unitPrice: 800 }, {}, [1600], InvoiceType.Bill],
  ['a vendor’s gift', {}, { unitPrice: 0 }, {}, [0, 600], InvoiceType.Bill],
])('lets what is scanned next cost what it does, after %s', (_, scan, change, next, nets, type?: InvoiceType) => {
  const lines = linesOf({}, type);
  // With duplicates not allowed, lines on equal terms are merged by gridEdited. Two nets in the
  // result therefore prove that the terms really differ.
  lines.allowAddDuplicateRows = false;
  Object.assign(lines.productScanned({ product: tea, ...scan }), change);
  lines.productScanned({ product: tea, ...next });
  lines.gridEdited();
  expect(lines.filled.map(({ net }) => net)).toEqual(nets);
});

// The product name itself contains 12, which is also a serial number. Taking the numbers out must
// leave that name whole, and the brackets in the other one must be read literally.
it.each([
  ['Description', 'Cup X12 - 12, (b)', 'Cup X12', ''],
  ['Note', 'Cup X12', 'Cup X12', '12, (b)'],
])('keeps the text of serial numbers in step in the %s', (place, description, emptied, note) => {
  const lines = linesOf({ items: [line(5, 70, { description: 'Cup X12' })] });
  lines.serialNumberPlace = place;
  const [row] = lines.items;
  // The repeated 12 counts once, so the quantity becomes 2. The 5 that stood there gives way to
  // the count of the serial numbers.
  for (const serial of ['12', '(b)', '12']) lines.addSerial(cup, serial);
  expect([row.quantity, row.description, lines.invoice.note]).toEqual([2, description, note]);
  // The splice runs before the call, so the row already has no numbers when serialChanged starts,
  // and the removed ones arrive as the previous state. They are needed to find the text to take
  // out.
  lines.serialChanged(row, row.serialNumbers.splice(0));
  expect([row.description, lines.invoice.note]).toEqual([emptied, '']);
});

// The numbers are written all or not at all: with 300 or 299 of them the description falls back to
// the bare name, and with one left it is written again.
it('writes out no more serial numbers than the description has room for', () => {
  const lines = linesOf({ items: [line(1, 70, { description: 'Cup' })] });
  const [row] = lines.items;
  // Each number has 15 digits, so 300 take at least 4500 characters, and all are small enough for
  // JavaScript to tell them apart exactly.
  const numbers = Array.from({ length: 300 }, (_, place) => String(350_000_000_000_000 + place));
  // The row is kept between calls, so each count starts from the text that the previous one left.
  const change = (count: number) => {
    const before = row.serialNumbers;
    row.serialNumbers = numbers.slice(0, count);
    lines.serialChanged(row, before);
    return row.description;
  };
  expect([1, 300, 299, 1].map(change)).toEqual([`Cup - ${numbers[0]}`, 'Cup', 'Cup', `Cup - ${numbers[0]}`]);
});

it('sells one piece, not the whole box, for a scanned serial number', () => {
  const lines = linesOf({});
  lines.addSerial(tea, 'T1');
  expect(lines.items.find(({ product }) => product)).toMatchObject({ unit: 'piece', quantity: 1 });
});

/**
 * The same goods with the units swapped: the piece is the main unit and the box holds twelve,
 * written as a factor of 1/12. Both directions must give the same counts.
 */
const dozens = new Product({ ...tea, mainUnit: 'piece', subUnit: 'box', conversionFactor: 1 / 12 });
// Numbers that fill whole boxes leave the line in boxes: 12 make 1 box and 24 make 2. Any other
// count turns it into pieces and divides the price as well, so 13 numbers give 13 pieces at 100
// instead of 1200.
it.each([
  [tea, 'box', 12, 1, 'box', 1200],
  [tea, 'box', 13, 13, 'piece', 100],
  [tea, 'piece', 3, 3, 'piece', 1200],
  [dozens, 'box', 24, 2, 'box', 1200],
  [dozens, 'box', 1, 1, 'piece', 100],
])('counts a serial number for each piece: %#', (product, written, pieces, ...after) => {
  const lines = linesOf({ items: [line(1, 1200, { product, unit: written })] });
  const [row] = lines.items;
  row.serialNumbers = Array.from({ length: pieces }, (_, place) => `T${place}`);
  lines.serialChanged(row, []);
  expect([row.quantity, row.unit, row.unitPrice]).toEqual(after);
  // Other pieces may have no number.
  row.quantity += 5;
  lines.serialChanged(row, row.serialNumbers);
  expect(row.quantity).toBe(after[0] + 5);
  // A quantity of 0 is the exception: it is filled in from the serial numbers even though these
  // haven't changed.
  row.quantity = 0;
  lines.serialChanged(row, row.serialNumbers);
  expect(row.quantity).toBe(after[0]);
});

// The two costs average 600 for a box. A twelfth of that is 50 for a piece, and at a rate of 40
// this makes 1.25. The cup has no costs and keeps its 9.
it('prices at cost in the unit of the line and the currency of the invoice', () => {
  const lines = linesOf({
    currency: 'USD',
    currencyRate: 40,
    items: [line(24, 0, { product: tea, unit: 'piece' }), line(1, 9)],
  });
  const cogs = [500, 700].map((price) => ({ price, quantity: 1 }));
  lines.priceAtCost(lines.items, [
    { productId: tea.id, cogs },
    { productId: cup.id, cogs: [] },
  ]);
  expect(lines.items.map(({ unitPrice }) => unitPrice)).toEqual([1.25, 9]);
});

/** Lines in pieces of which twelve made a box when they were written. */
function writtenThen(units: object, { status = InvoiceStatus.Approved, quantity = 24, serialNumbers = [''] } = {}) {
  const product = new Product({ ...tea, ...units });
  // The item carries the factor of its day, 12, beside a product whose units may have changed
  // since. The tests below depend on this difference.
  const item = { id: 7, product, unit: 'piece', unitFactor: 12, quantity, unitPrice: 100, serialNumbers };
  return linesOf({ status, items: [{ ...item, amount: quantity * 100 }] });
}
const renamed = { subUnit: 'pack' };
const resized = { conversionFactor: 6 };

// Only the price is converted when the unit changes; the quantity stays 24. At 100 a piece and
// twelve to a box, a box costs 1200, and a pack of today, six to a box, costs 200. At cost the
// piece is 600 / 12 = 50, although today's factor would give 100.
it.each<[string, object, (row: InvoiceItemRow, lines: InvoiceLines) => unknown, number, string, number]>([
  ['in the new name of its unit', renamed, (row) => (row.unit = 'pack'), 24, 'pack', 100],
  ['in the main unit', renamed, (row) => (row.unit = 'box'), 24, 'box', 1200],
  ['in a unit of another size', { ...renamed, ...resized }, (row) => (row.unit = 'pack'), 24, 'pack', 200],
  ['and back again', renamed, (row) => ((row.unit = 'box'), (row.unit = 'piece')), 24, 'piece', 100],
  ['at its cost', { ...renamed, ...resized }, (row, lines) => lines.priceAtCost([row], [cost]), 24, 'piece', 50],
  ['with another serial number', renamed, changeSerials, 2, 'piece', 100],
  ['with another serial number, under the same name', resized, changeSerials, 2, 'piece', 100],
])('keeps a stored line by the unit of its day: %s', (_, units, change, ...after) => {
  const lines = writtenThen(units);
  const [row] = lines.items;
  change(row, lines);
  expect([row.quantity, row.unit, row.unitPrice]).toEqual(after);
});
/**
 * The arrow in the table above reads this constant only when its test runs, after the whole module
 * was evaluated. The function below can be named in the table directly, because function
 * declarations are hoisted.
 */
const cost = { productId: tea.id, cogs: [{ price: 600, quantity: 1 }] };
function changeSerials(row: InvoiceItemRow, lines: InvoiceLines) {
  // B replaces C, so the count of numbers stays 2, and the quantity of 24 follows it. The price
  // must not be converted along the way.
  row.serialNumbers = ['A', 'B'];
  lines.serialChanged(row, ['A', 'C']);
}

// The first row, 12 boxes changed to pieces, uses the stored twelve: 1 main unit, at 1200 / 12 =
// 100. The second goes to packs, which it never had, so today's six count: 12 packs are 2 boxes,
// and a price of 1200 for a twelfth makes 2400 for a sixth.
it('counts a stored box by the pieces that it had then, but by today’s in a unit that it didn’t have', () => {
  const rowIn = (units: object, written: object) => {
    const [row] = linesOf({
      status: InvoiceStatus.Approved,
      items: [{ product: new Product({ ...tea, ...units }), quantity: 12, unitPrice: 1200, ...written }],
    }).items;
    // Switching to the smaller unit of today is what forces the choice between the stored factors
    // and those of the product.
    row.unit = row.product!.subUnit;
    return [row.mainQuantity, row.unitPrice];
  };
  const box = { unit: 'box', unitFactor: 1, subFactor: 12 };
  expect(rowIn(resized, box)).toEqual([1, 100]);
  expect(rowIn({ ...renamed, ...resized }, { unit: 'piece', unitFactor: 12, subFactor: 12 })).toEqual([2, 2400]);
});

// The number C is taken out and two remain, yet the quantity must not become 2. Here the numbers
// don't count the goods of the line.
it('stays a box when one of its serial numbers goes, though a box has no pieces any more', () => {
  const product = new Product({ ...tea, subUnit: '' });
  const lines = linesOf({ items: [line(1, 9, { product, unit: 'box', serialNumbers: ['A', 'B', 'C'] })] });
  const [row] = lines.items;
  lines.serialChanged(row, row.serialNumbers.splice(2));
  expect(row.quantity).toBe(1);
});

// Both drafts have 24 pieces. Where the piece now has six to a box, they count as 4 boxes. Where
// no unit of that name is left, the stored twelve is used and they count as 2.
it('counts a draft by the units of today, and by those of its day only once they are gone', () => {
  const status = InvoiceStatus.Draft;
  const quantityOf = (units: object) => writtenThen(units, { status }).items[0].mainQuantity;
  expect([quantityOf(resized), quantityOf(renamed)]).toEqual([4, 2]);
});

// The stored pieces are twelfths and make 2 boxes, while the scanned piece is a sixth of one.
// Merging them by name alone would count one of the two wrongly.
it('keeps apart what is counted in units of the same name and different size', () => {
  const lines = writtenThen(resized);
  lines.allowAddDuplicateRows = false;
  const { product } = lines.items[0];
  lines.productScanned({ product: product!, unit: '2' });
  lines.gridEdited();
  expect(lines.filled.map(({ mainQuantity }) => mainQuantity)).toEqual([2, 1 / 6]);
});

it('reads the sheet of a stored invoice back in, whatever became of its units', () => {
  const lines = writtenThen({ ...renamed, ...resized });
  const [{ product }] = lines.items;
  // The state must be taken before the import, because the import rewrites the lines.
  const before = lines.items[0].createInvoiceItem();
  const rows = [{ code: product!.code, unit: 'piece', quantity: 24, unitPrice: 100, discount: 0, tax: before.tax }];
  // The product no longer has a unit called piece. The last argument lets the matching ask the
  // lines which units they know for it, so the row isn't left out for its old unit.
  const found = matchProducts(sheet(rows), [product!], undefined, (one) => lines.unitsOf(one));
  importLines(lines, found.lines, free);
  expect(lines.items.map((row) => row.createInvoiceItem())).toEqual([before]);
});

const free = { allowChangePrice: true, allowDiscount: true };
/** Rows of a sheet, as the mapping reads them. */
const sheet = (rows: object[]) => rows.map((row, place) => ({ row: row as SheetRow, number: place + 2, faults: '' }));

// The first row is read from Persian digits: 3 pieces at 99.6, rounded to 100, less 10, with 10%
// tax on 290, which is 29. An empty tax cell is thus calculated, while a written 0 stays 0. The
// cup that stood in the invoice before is gone, as the sheet replaces the lines.
it('takes the lines of a sheet by code or barcode, although their zeros are lost', () => {
  const lines = linesOf({ items: [line(1, 70)] });
  const rows = [
    { code: '۱۲', unit: 'piece', quantity: '۳', unitPrice: 99.6, discount: 10, tax: null },
    { code: 99, quantity: 1 },
    { code: null, barcode: 123, quantity: 2, unitPrice: '', tax: 0 },
    { code: 'A-12', quantity: 4 },
    { code: null, quantity: null, unitPrice: '' },
    { code: 0, quantity: 0, discount: '0%' },
  ];
  const lettered = new Product({ id: 3, code: 'A-12', salesPrice: 5 });
  // Rows without a product are reported only if they hold something that could matter. The one
  // with a code and nothing but zeros and the amount in words are dropped silently, while the
  // total and the freight are named.
  const sums = { row: { quantity: 0 }, number: 9, faults: '', texts: ['Total'] };
  const foot = [
    ['Freight', null, '1,500 ریال'],
    ['In words', null, 'four thousand', 0],
  ].map((cells, place) => ({ row: { quantity: null }, number: 10 + place, faults: '', cells }));
  const found = matchProducts([...sheet(rows), sums, ...foot], [tea, cup, lettered]);
  const names = found.leftOut.map(({ name }) => name);
  expect(names).toEqual([expect.stringMatching(/^\d+ \(99\)$/), '9 (Total)', '10 (Freight)']);
  importLines(lines, found.lines, free);
  expect(lines.items.map((row) => row.createInvoiceItem())).toMatchObject([
    { unit: 'piece', quantity: 3, unitPrice: 100, discount: 10, tax: 29 },
    { unit: 'box', quantity: 2, unitPrice: 1000, tax: 0 },
    { quantity: 4, unitPrice: 5 },
  ]);
});

// The sums are compared with the lines above them: 2 and 50, then 5 and 120, then 6 and 190. These
// are skipped, and so are the headings. A total of 200 differs from 190 and is named, as is the
// name of goods that merely begins like a total.
it('says nothing of a row with what the lines above it come to, nor of a heading', () => {
  const cells = [
    ['Drinks'],
    [tea.code, 2, 50],
    ['جمع کل:', 2, 50],
    ['Dishes'],
    [cup.code, 3, 70],
    ['جمع', 5, 120],
    [cup.code, 1, 70],
    ['جمع کل', 6, 190],
    ['Total to pay', null, 200],
    ['Total Quartz 9000', 1, 70],
  ];
  // Each row goes through sheet by itself and so gets the number 2, which is why both names in the
  // result begin with it.
  const rows = cells.map(([code, quantity], place) => ({ ...sheet([{ code, quantity }])[0], cells: cells[place] }));
  const { lines, leftOut } = matchProducts(rows, [tea, cup]);
  expect([lines.length, leftOut.map(({ name }) => name)]).toEqual([3, ['2 (Total to pay)', '2 (Total Quartz 9000)']]);
});

// Two products share the barcodes 5 and 6. Code 4 fits one of them, so the pair agrees. Code 13
// fits neither and contradicts the barcode. An unknown barcode such as 999 contradicts nothing,
// and the code alone decides.
it('leaves out a row whose code and barcode belong to different products', () => {
  const [sugar, twin] = [3, 4].map((id) => new Product({ id, code: `00000${id}`, barcode: '5; 6' }));
  const rows = [
    { code: 13, barcode: 5 },
    { code: 4, barcode: 5 },
    { code: 13, barcode: 999 },
  ];
  const { lines, leftOut } = matchProducts(sheet(rows), [cup, sugar, twin]);
  expect(lines.map(({ product }) => product)).toEqual([twin, cup]);
  expect(leftOut).toMatchObject([
    { reason: 'Sheet-Codes-Differ', name: expect.stringMatching(/^2 \(.*: 13\u200f، .*: 5\)$/) },
  ]);
});

// An exact spelling comes first, so the second row finds the second product. The first row is
// spelled like neither and goes to the first one in the list. The barcode b7 fits only one
// product, whatever its capitals.
it('finds a barcode in a sheet in whatever capitals, unless these tell two apart', () => {
  const [cut, uncut] = ['CHG-A12', 'chg-A12;B7'].map((barcode, id) => new Product({ id, code: `00000${id}`, barcode }));
  const rows = ['chg-a12', 'chg-A12', 'b7'].map((barcode) => ({ barcode }));
  const { lines } = matchProducts(sheet(rows), [cut, uncut]);
  expect(lines.map(({ product }) => product.id)).toEqual([cut.id, uncut.id, uncut.id]);
});

it('finds nothing by a mark for goods without a code, though older ones have it as theirs', () => {
  // The Persian word means that there is none, and a dash stands for an empty barcode. If they
  // counted as codes, any row without a code would find this product.
  const marked = new Product({ id: 3, code: '000003', productCode: 'ندارد', barcode: '-' });
  const { lines, leftOut } = matchProducts(sheet([{ code: 'ندارد', barcode: '-' }]), [marked]);
  expect([lines, leftOut.map(({ name }) => name)]).toEqual([[], ['2 (ندارد)']]);
});

// The code 2 fits the sugar by its accounting number and the shoe by its productCode. A barcode or
// a text beside the code outweighs the column title, and the title outweighs nothing else but
// doubt. With none of these to help, the row is left out and both candidates are named.
it.each([
  ['the accounting code, by the title', { code: 2 }, true, 'Sugar'],
  ['neither, by the title alone', { code: 2 }, false, null],
  ['what stands beside it', { code: 2 }, false, 'Shoe', ['Sport shoe']],
  ['what stands beside it, whatever the title', { code: 2 }, true, 'Shoe', ['Sport shoe']],
  ['what has the barcode', { code: '002', barcode: 77 }, false, 'Shoe'],
  ['the maker’s code', { code: 'sh-01' }, true, 'Bag'],
])('takes a code that two products have for %s', (_, row, isAccounting, name, texts: string[] = []) => {
  const products = [
    new Product({ id: 2, code: '000002', name: 'Sugar' }),
    new Product({ id: 3, code: '000200', name: 'Shoe', productCode: '2', barcode: '77' }),
    new Product({ id: 4, code: '000201', name: 'Bag', productCode: 'SH-01' }),
  ];
  const [only] = sheet([row]);
  const found = matchProducts([{ ...only, texts }], products, undefined, undefined, isAccounting);
  expect(found.lines.map(({ product }) => product.name)).toEqual(name ? [name] : []);
  const told = { reason: 'Sheet-Codes-Ambiguous', name: expect.stringMatching(/^2 \(.*Sugar.*Shoe\)$/) };
  expect(found.leftOut).toMatchObject(name ? [] : [told]);
});

// A shared measure such as 500 grams isn't enough to make a text fit, and a text that is only a
// unit says nothing against a code. Extra or fewer words do no harm, and a word written with a
// space fits one joined by a zero-width character.
it.each([
  ['names of others', ['قند کله ۵۰۰ گرمی', 'لیوان ۵۰۰ گرمی'], [2, 3]],
  ['one that fits and one that has a measure alone', ['چای ۵۰۰ گرم', 'لیوان ۵۰۰ گرمی'], [3]],
  ['names that have changed places', ['قند', 'چای احمد ۵۰۰ گرمی'], [2, 3]],
  ['more words, and a unit', ['چای احمد ۵۰۰ گرمی فله ممتاز', 'piece'], []],
  ['a word in parts', ['چای', 'قند', 'سیم چین'], []],
])('doubts codes row by row, beside %s', (_, texts, doubted) => {
  const products = ['چای احمد ۵۰۰ گرمی', 'قند', 'سیم\u200cچین عایق'].map(
    (name, id) => new Product({ id, code: `00000${id + 1}`, name, mainUnit: 'piece' }),
  );
  const rows = texts.map((text, place) => ({ ...sheet([{ code: place + 1 }])[0], number: place + 2, texts: [text] }));
  const { doubtful } = matchProducts(rows, products);
  // The names begin with the row number, and parseInt stops at the first other character.
  expect(doubtful.map((name) => parseInt(name))).toEqual(doubted);
});

// The spellings differ in Arabic or Persian letters, a space, a joining character, or an
// abbreviation, and all end up as the unit of the product. An empty cell means the main unit.
// Pounds and an error value are left out, since counting 500 of them as tons would be far off.
it('finds a unit however it is spelled, and leaves out what is in another one', () => {
  const sugar = new Product({ id: 4, code: '000001', mainUnit: 'تن', subUnit: 'کیلوگرم', conversionFactor: 1000 });
  const units = ['كيلوگرم', 'کیلو گرم', 'کیلو\u200cگرم', 'kg', 'کیلو', 'تن', null, 'lb', '#N/A'];
  const rows = units.map((unit) => ({ code: 1, unit, quantity: 500 }));
  const { lines, leftOut } = matchProducts(sheet(rows), [sugar]);
  expect(lines.map(({ row }) => row['unit'])).toEqual([...Array<string>(5).fill('کیلوگرم'), 'تن', 'تن']);
  expect(leftOut.map(({ name }) => name)).toEqual([expect.stringMatching(/^9 .*lb/), expect.stringMatching(/^10 /)]);
});

// A unit may stand in its own cell or within a quantity. All that are found must agree, and a bare
// count stands for the main unit. So 10 beside 12 pieces is a contradiction, and the row is left
// out instead of one of them being chosen.
it.each([
  ['pieces, whatever their word', null, ['12 عدد'], 'piece'],
  ['the one that its quantity names', null, ['12 piece'], 'piece'],
  ['the one of its own cell', 'piece', ['12 pcs'], 'piece'],
  ['none, for they differ', 'box', ['12 piece'], null],
  ['none, for one of its counts has the main unit', null, [10, '12 piece'], null],
  ['none, for the product has no such unit', null, ['12 kg'], null],
])('counts a row in %s', (_, unit, cells, counted) => {
  const quantities = cells.map((cell): [string, unknown] => ['Quantity', cell]);
  const { lines, leftOut } = matchProducts([{ ...sheet([{ code: tea.code, unit }])[0], quantities }], [tea]);
  expect(lines.map(({ row }) => row['unit'])).toEqual(counted ? [counted] : []);
  expect(leftOut.map(({ name }) => name)).toEqual(counted ? [] : [`2 (Quantity: ${cells.at(-1)})`]);
});

// At 1000 pieces, 0.0413 comes to 41.30, but the rounded 0.04 only to 40. For a single piece both
// round to 0.04. In rials, 1,146,788.99 times 10 comes to 11,467,890 either way.
it.each([
  ['USD', 0.0413, 1000, true],
  ['USD', 0.0413, 1, false],
  ['IRR', 1_146_788.99, 10, false],
  ['IRR', 1500, 3, false],
])('finds rows whose amount changes with the rounded price: %s %d × %d', (currency, unitPrice, quantity, changes) => {
  expect(roundedRows([{ product: tea, row: { unitPrice, quantity } }], currency)).toHaveLength(Number(changes));
});

// The row comes to 2000 before the discount, 1900 after it and 2090 with tax, and a sheet may mean
// any of these. A difference of 1 passes as rounding. Otherwise the message names the nearest of
// the three: 1900 against 1500, and 2090 against 3000.
it.each<[string, object, number | null]>([
  ['what its lines come to', { total: 2090 }, null],
  ['the same without tax', { total: 1900 }, null],
  ['the same before the discount', { total: 2000 }, null],
  ['a sum of rounded prices', { total: 2091 }, null],
  ['less', { total: 1500 }, 1900],
  ['more, as a price is missing', { unitPrice: null, total: 3000 }, 2090],
])('compares a sheet that has %s, beside its lines or below them', (_, { total, ...more }: any, here) => {
  registerTexts(invoices);
  const lines = linesOf({ items: [line(1, 70)] });
  const row = { unit: 'box', quantity: 2, unitPrice: 1000, discount: 100, ...more };
  const found = { product: tea, row, number: 5 };
  // The same sum is given once beside the line and once as a row of its own below, and both ways
  // must lead to the same message.
  const told = [
    { lines: [{ ...found, sums: [['Total', total] satisfies NamedCell] }], sums: [] },
    { lines: [found], sums: [{ number: 5, name: 'Total', amount: total }] },
  ].map((sheet) => compareSums(lines, sheet).doubts);
  const shown = (amount: number) => translator().formatNumber(amount);
  const differing = here && [expect.stringContaining(`${shown(5)} (Total: ${shown(total)}، اینجا ${shown(here)})`)];
  expect(told).toEqual([differing ?? [], differing ?? []]);
  // Comparing must not touch the invoice: the cup that stood there before is still its only line.
  expect(lines.filled).toMatchObject([{ product: cup, quantity: 1 }]);
});

// The sheet comes to the amount without tax. Under a plain total that is acceptable, but a title
// that speaks of what is payable or due raises one question, as the tax would then be missing.
it.each([
  ['Total', 0],
  ['Total due', 1],
  ['Amount payable', 1],
  ['جمع کل قابل پرداخت', 1],
  ['مبلغ کل قابل پرداخت', 1],
  ['خالص قابل پرداخت', 1],
  ['Balance due', 1],
])('asks about “%s” of a sheet without the tax that its products have: %i', (name, asked) => {
  registerTexts(invoices);
  const goods = { code: tea.code, unit: 'box', quantity: 2, unitPrice: 1000 };
  // With one line the sum equals that line's own amount, and with two it is 4000. The answer must
  // be the same for both.
  for (const count of [1, 2]) {
    const rows = [...Array<object>(count).fill(goods), { unitPrice: null }];
    const total = (place: number) => 2000 * (place < count ? 1 : count);
    const read = sheet(rows).map((one, place) => ({
      ...one,
      cells: [place < count ? tea.code : name, total(place)],
      total: total(place),
    }));
    const found = matchProducts(read, [tea]);
    expect(found.leftOut).toEqual([]);
    expect(compareSums(linesOf(), found).doubts).toHaveLength(asked);
  }
});

// The group sum of 2000 covers only the two rows above it and is less than the whole. It raises no
// doubt of its own, even where the grand total of 3500 is wrong against 3000.
it.each([
  [3000, []],
  [3500, ['Grand total']],
])('holds the sums of groups against the whole invoice only where a total of %i is not right either', (total, told) => {
  registerTexts(invoices);
  const row = { unit: 'box', quantity: 1, unitPrice: 1000 };
  const found = [3, 4, 7].map((number) => ({ product: tea, row, number }));
  const sums = [
    { number: 5, name: 'Total drinks', amount: 2000 },
    { number: 8, name: 'Grand total', amount: total },
  ];
  const { doubts } = compareSums(linesOf(), { lines: found, sums });
  expect(doubts).toEqual(told.map((name) => expect.stringContaining(name)));
});

// With a tax of 200 the final 2200 is just what the lines come to, and rightSum gives the row of
// that total. Freight of 50 makes it 2050, which the lines don't explain, so a doubt remains and
// rightSum is 0.
it.each([
  ['Tax 10%', 200, 6, 0],
  ['Freight', 50, 0, 1],
])('tells of “%s” below the lines of a sheet unless they come to the total with it', (name, cost, rightSum, told) => {
  registerTexts(invoices);
  const goods = { unit: 'box', quantity: 2, unitPrice: 1000 };
  const rows: [string, number, object?][] = [
    [tea.code, 2000, { ...goods, code: tea.code }],
    ['Sum', 2000],
    [name, cost],
    ['To pay, total', 0],
    ['Total', 2000 + cost],
  ];
  const read = rows.map(([first, total, row = { unitPrice: null }], place) => ({
    ...sheet([row])[0],
    number: place + 2,
    cells: [first, total || null],
    total,
  }));
  const found = matchProducts(read, [tea]);
  // The cost row is listed as left out in both cases. Only the comparison with the sums decides
  // whether it needs mentioning.
  expect(found.leftOut).toMatchObject([{ name: `4 (${name})`, besideGoods: 4 }]);
  expect(compareSums(linesOf(), found)).toEqual({
    rightSum,
    doubts: Array(told).fill(expect.stringContaining('Total')),
  });
});

// The line comes to 1900, and the column Total agrees. Figures such as 1700 or 2600 still raise a
// doubt, since they are of a similar size, but 300 and 26,000 don't.
it.each([
  ['a further discount', 1700, 1],
  ['a cost that is not read', 2600, 1],
  ['what a whole carton comes to', 26_000, 0],
  ['a deposit', 300, 0],
])('compares %s beside the right sums of a sheet only where it may be one of them', (title, figure, told) => {
  registerTexts(invoices);
  const row = { unit: 'box', quantity: 2, unitPrice: 1000, discount: 100 };
  const sums: NamedCell[] = [
    [title, figure],
    ['Total', 1900],
  ];
  expect(compareSums(linesOf(), { lines: [{ product: tea, row, sums }], sums: [] }).doubts).toHaveLength(told);
});

// Text with a percent sign and a bare 0.1 both mean a share, while 10 or 7 are amounts. The tax is
// taken after the discount: 10% of 1000 leaves 900, and 10% of that is 90.
it.each([
  ['10%', '10%', [100, 90]],
  [0.1, 0.1, [100, 90]],
  ['100%', 5, [1000, 5]],
  [10, 7, [10, 7]],
])('takes a discount of %s and a tax of %s from a sheet', (discount, tax, amounts) => {
  const lines = linesOf();
  importLines(lines, [{ product: tea, row: { unit: 'box', quantity: 1, discount, tax } }], free);
  expect([lines.items[0].discount, lines.items[0].tax]).toEqual(amounts);
});

// The sheet's 91 differs from the 101 that 10% of 1010 would give. It is kept as a proportion, so
// four times the quantity brings 364 and not the 10% of the product.
it('lets the tax of a sheet follow a quantity that is corrected afterwards', () => {
  const lines = linesOf();
  importLines(lines, [{ product: tea, row: { unit: 'box', quantity: 10, unitPrice: 101, tax: 91 } }], free);
  const [row] = lines.items;
  expect(row.tax).toBe(91);
  Object.assign(row, { quantity: 40 });
  expect(row.tax).toBe(364);
});

it('takes a part of a dollar for cents, not for a share', () => {
  const lines = linesOf({ currency: 'USD' });
  // The discount is computed so that it carries a floating-point remainder. It must come out as
  // 0.3, and the tax must be cut to 0.37.
  const row = { unit: 'box', quantity: 1, unitPrice: 30, discount: 3 * 0.1, tax: 0.3735 };
  importLines(lines, [{ product: tea, row }], free);
  expect([lines.items[0].discount, lines.items[0].tax]).toEqual([0.3, 0.37]);
});

// The sheet repeats the stored 100 and 90, so they count as untouched and follow the new price:
// 10% of 1200 is 120, and 10% of the remaining 1080 is 108. Serial numbers and project come from
// the old line, found although its place has changed.
it('keeps what a sheet can’t hold when only prices are changed in it', () => {
  const stored = {
    product: tea,
    unit: 'box',
    description: 'A, B',
    serialNumbers: ['A', 'B'],
    project: { id: 5 },
    tax: 90,
  };
  const items = [{ ...stored, quantity: 2, unitPrice: 500, discount: 100, discountFormula: '10%' }, line(1, 70)];
  const read = (more: object) => [
    { product: cup, row: { unit: 'piece', quantity: 1 } },
    { product: tea, row: { unit: 'box', quantity: 2, unitPrice: 600, discount: 100, tax: 90, ...more } },
  ];
  const lines = linesOf({ items });
  importLines(lines, read({}), free);
  const [, kept] = lines.items;
  expect(kept).toMatchObject({
    description: 'A, B',
    serialNumbers: ['A', 'B'],
    project: { id: 5 },
    discount: 120,
    tax: 108,
  });
  // The second import starts from the result of the first. Its discount of 50 and tax of 5 differ
  // from what stands there, so they are taken as amounts.
  importLines(lines, read({ quantity: 3, discount: 50, tax: 5 }), free);
  expect(lines.items[1]).toMatchObject({ serialNumbers: ['A', 'B'], project: { id: 5 }, discount: 50, tax: 5 });
});

// A price near the stored 50 for a piece leaves the line in pieces. The 600 fits twelve times
// that, the cost of a box, so the unit changes to the main one.
it.each([
  ['the line’s own', { unitPrice: 55 }, 'piece'],
  ['the line’s own', {}, 'piece'],
  ['the main one, for it costs as much', { unitPrice: 600 }, 'box'],
])('counts a line whose sheet names no unit in %s: %j', (_, price, unit) => {
  const lines = linesOf({ items: [{ product: tea, unit: 'piece', quantity: 24, unitPrice: 50 }] });
  importLines(lines, matchProducts(sheet([{ code: tea.code, quantity: 23, ...price }]), [tea]).lines, free);
  expect(lines.filled).toMatchObject([{ unit, quantity: 23 }]);
});

// In the first import no row has a price, discount or tax, so the fixed 300 stays and the 10%
// follows the doubled quantity, to 200. In the second, one row fills these columns, so the blanks
// of the other mean empty: it falls back to a price of 1000, no discount and 400 tax.
it('keeps the amounts that no column of the sheet holds, but not where one is empty', () => {
  const stored = { product: tea, unit: 'box', quantity: 2, unitPrice: 500 };
  const items = [
    { ...stored, discount: 300, tax: 0 },
    { ...stored, discount: 100, discountFormula: '10%', tax: 90 },
  ];
  const read = (...rows: object[]) => {
    const lines = linesOf({ items });
    const found = rows.map((row) => ({ product: tea, row: { unit: 'box', quantity: 4, ...row } }));
    // The right to give discounts is withheld here, which still lets the stored ones stand.
    importLines(lines, found, { allowChangePrice: true, allowDiscount: false });
    return lines.items.map(({ unitPrice, discount, tax }) => [unitPrice, discount, tax]);
  };
  expect(read({}, {})).toEqual([
    [500, 300, 0],
    [500, 200, 180],
  ]);
  expect(read({ unitPrice: 500, discount: 300, tax: 0 }, {})).toEqual([
    [500, 300, 0],
    [1000, 0, 400],
  ]);
});

// C and A are found by description and quantity. The row called x still has the quantity of B, and
// the one left over takes the remaining line D. The serial numbers, absent from the rows, show
// which line each became.
it('finds the line that a row was, although the rows were sorted', () => {
  const stored = (description: string, quantity: number) =>
    line(quantity, 70, { description, serialNumbers: [description] });
  const lines = linesOf({ items: [stored('A', 2), stored('B', 1), stored('C', 1), stored('D', 4)] });
  const rows = [
    { quantity: 9, description: 'E' },
    { quantity: 1, description: 'C' },
    { quantity: 1, description: 'x' },
    { quantity: 2, description: 'A' },
  ];
  importLines(
    lines,
    rows.map((row) => ({ product: cup, row: { unit: 'piece', ...row } })),
    free,
  );
  expect(lines.items.map(({ serialNumbers }) => serialNumbers.join())).toEqual(['D', 'C', 'B', 'A']);
});

// The tax of each line is 10%, so it shows what was recalculated: A with quantity 4 gives 400, and
// with 1100 as well 440. A row that equals a stored line keeps it, so a correction that makes the
// other one look similar can't swap them.
it.each<[string, (first: SheetRow, second: SheetRow) => SheetRow[], string]>([
  ['a quantity is corrected to that of another', (a, b) => [{ ...a, quantity: 4 }, b], 'A 400, B 360'],
  ['a row is left out', (_, b) => [b], 'B 360'],
  ['they are sorted', (a, b) => [b, a], 'B 360, A 1000'],
  ['a price is corrected to that of another', (a, b) => [{ ...a, unitPrice: 900 }, b], 'A 900, B 360'],
  ['both are', (a, b) => [b, { ...a, quantity: 4, unitPrice: 1100 }], 'B 360, A 440'],
])('tells two lines of one product apart when %s', (_, correct, expected) => {
  const stored = { product: tea, unit: 'box', serialNumbers: ['A'], quantity: 10, unitPrice: 1000, tax: 1000 };
  const lines = linesOf({
    items: [stored, { ...stored, serialNumbers: ['B'], quantity: 4, unitPrice: 900, tax: 360 }],
  });
  const [first, second] = lines.items.map(({ description, unit, quantity, unitPrice, discount, tax }): SheetRow => ({
    description,
    unit,
    quantity,
    unitPrice,
    discount,
    tax,
  }));
  importLines(
    lines,
    correct(first, second).map((row) => ({ product: tea, row })),
    free,
  );
  expect(lines.items.map(({ serialNumbers, tax }) => `${serialNumbers.join()} ${tax}`).join(', ')).toBe(expected);
});

/** The lines as their sheet has them. */
const exported = (lines: InvoiceLines) =>
  lines.filled.map(({ product, description, unit, quantity, unitPrice, discount, tax }) => ({
    product: product!,
    row: { description, unit, quantity, unitPrice, discount, tax } as SheetRow,
  }));

// Comparing the JSON covers the whole state that the lines write out, not just the columns of the
// sheet.
it('leaves an invoice as it is when its sheet comes back unchanged, with all that is known of its lines', () => {
  const lines = linesOf({ items: [line(1, 70, { id: 1, tax: 7 })] });
  lines.productScanned({ product: tea, price: 900 });
  const before = JSON.stringify(lines.items);
  importLines(lines, exported(lines), free);
  expect(JSON.stringify(lines.items)).toBe(before);
  // What bears no label costs what it always does.
  lines.productScanned({ product: tea });
  expect(lines.items.map(({ unitPrice }) => unitPrice)).toEqual([70, 900, 1000]);
});

// The rule shares 160 over 1600, which is 100, 40 and 20. Once the sheet clears the last two, the
// first keeps its 100; sharing again would bring the cleared ones back.
it('gives each line the discount of the sheet where a rule had shared an amount', () => {
  const lines = linesOf({ items: [line(1, 1000), line(1, 400), line(1, 200)] });
  lines.rules = new TakenRules([new DiscountItem({ type: DiscountItemType.AllContacts, amount: 160 })]);
  lines.calcTotals();
  const rows = exported(lines);
  // The first row is skipped, so its cell still has the shared 100.
  for (const { row } of rows.slice(1)) row['discount'] = 0;
  importLines(lines, rows, free);
  expect(lines.items.map(({ discount }) => discount)).toEqual([100, 0, 0]);
});

// Where a column has only negative discounts, the minus is read as a way of writing and dropped.
// Shares lose it even beside a positive 50, but a negative amount beside a positive one is kept as
// it stands.
it.each([
  [
    [-100, 0],
    [100, 0],
  ],
  [
    ['-10%', null],
    [100, 0],
  ],
  [
    ['-10%', -0.1, 50],
    [100, 100, 50],
  ],
  [
    [-100, 50],
    [-100, 50],
  ], // One of them is a mistake, and the line says so.
])('takes the discounts %j of a sheet for %j', (cells, discounts) => {
  const lines = linesOf();
  const rows = cells.map((discount) => ({ product: tea, row: { unit: 'box', quantity: 1, discount } }));
  importLines(lines, rows, free);
  expect(lines.items.map(({ discount }) => discount)).toEqual(discounts);
});

// The product's own tax is 100, and 101 still passes as rounding. A 0 is named where other rows
// have tax, but not where it is the only tax in the sheet.
it('names the rows that bring another tax than their product’s', () => {
  const rows = [100, 9, 101, 0].map((tax) => ({ product: tea, row: { unit: 'box', quantity: 1, tax } }));
  expect(importLines(linesOf(), rows, free).taxed).toEqual([rows[1], rows[3]]);
  expect(importLines(linesOf(), [rows[3]], free).taxed).toEqual([]);
});

// One stored line can vouch for only one row. The first row uses up the 55 and the discount of 5,
// so the equal second one is refused and falls back to 70 without discount. The third asks for
// just that and isn't named.
it('leaves a member without the rights at the product’s own price or one that stood there, and names such rows', () => {
  const lines = linesOf({ items: [line(1, 55, { discount: 5 })] });
  const row = { unit: 'piece', quantity: 1, unitPrice: 55, discount: 5 };
  const rows = [row, row, { ...row, unitPrice: 70, discount: '0%' }].map((row) => ({ product: cup, row }));
  const { refused } = importLines(lines, rows, { allowChangePrice: false, allowDiscount: false });
  expect(refused).toEqual([rows[1]]);
  expect(lines.items.map(({ unitPrice, discount }) => [unitPrice, discount])).toEqual([
    [55, 5],
    [70, 0],
    [70, 0],
  ]);
});

// The quantity title names a unit for all rows, and a product that doesn't have it is left out. A
// price for another unit is converted: 600 a box is 50 a piece, and 600 a piece is 7200 a box.
// Where only the price names a unit, the quantity takes it too.
it.each([
  ['Quantity (pieces)', 'Price', ['12 piece à 600', '12 piece à 600']],
  ['Quantity (box)', 'Price', ['12 box à 600']], // A cup comes in no boxes.
  ['Quantity (dozen)', 'Price', []],
  ['Quantity ordered', 'Price', ['12 box à 600', '12 piece à 600']],
  ['Quantity (pieces)', 'Price per box (rials)', ['12 piece à 50']],
  ['Quantity (box)', 'Price per piece', ['12 box à 7200']],
  ['Quantity', 'Price per piece', ['12 piece à 600', '12 piece à 600']],
  ['Quantity', 'Price per unit', ['12 box à 600', '12 piece à 600']],
])('counts bare numbers below the titles “%s” and “%s” as %j', (quantity, price, counted) => {
  const mapping = invoiceMapping(InvoiceType.Sales);
  const rows = [tea, cup].map(({ code }) => [code, 12, 600]);
  mapping.file = { columns: ['Code', quantity, price], colCount: 3, rowCount: 2, rows, rowNumbers: [2, 3] };
  for (const [place, name] of ['code', 'quantity', 'unitPrice'].entries())
    mapping.items.find(({ field }) => field === name)!.columnIndex = place;
  // The observable emits at once on subscribing, so the result is already assigned when the
  // expectations below read it.
  const service = { findByCodesOrBarcodes: () => ({ asObservable: () => of([tea, cup]) }) };
  let found: SheetProducts | undefined;
  findSheetProducts(service as never, {} as never, {} as never, mapping).subscribe((all) => (found = all));
  expect(found!.lines.map(({ row }) => `${row['quantity']} ${row['unit']} à ${row['unitPrice']}`)).toEqual(counted);
  expect(found!.leftOut).toHaveLength(2 - counted.length);
});

// Each reason gives one notice. Rows 3, 5 and 7 have unreadable figures, the cup is refused, and
// thirty codes are unknown, of which the first twenty are listed.
it('says which rows are left out and why, of very many the first ones', () => {
  registerTexts(general);
  registerTexts(invoices);
  const mapping = invoiceMapping(InvoiceType.Sales);
  // A blank price is accepted as none. The text 65.000 is refused, as its dot could mark thousands
  // or decimals. A merged cell counts for the code and the price but not for the quantity here.
  const rows = [
    [tea.code, 2, '۱٬۵۰۰'],
    [tea.code, 'two', 90],
    [tea.code, 1, ' '],
    [tea.code, 1, '65.000'],
    [`#MERGED!${Number(tea.code)}`, 3, '#MERGED!1.125'],
    [tea.code, '#MERGED!"12"', 5],
    [cup.code, 1, 1],
    ...Array.from({ length: 30 }, (_, place) => [`A${place}`, 1, 1]),
  ];
  mapping.file = {
    columns: ['Code', 'Quantity', 'Unit-Price'],
    colCount: 3,
    rowCount: rows.length,
    rows,
    rowNumbers: rows.map((_, place) => place + 2),
  };
  for (const [field, columnIndex] of Object.entries({ code: 0, quantity: 1, unitPrice: 2 }))
    mapping.items.find((item) => item.field === field)!.columnIndex = columnIndex;
  const service = { findByCodesOrBarcodes: () => ({ asObservable: () => of([tea, cup]) }) };
  const refusal = (product: Product) => (product === cup ? 'Sheet-Products-Inactive' : null);
  // The callback runs during the subscribe call, so the notices are already in the page when they
  // are looked up afterwards.
  findSheetProducts(service as never, {} as never, {} as never, mapping, refusal).subscribe((found) => {
    expect(tellMissing(found)).toBe(true);
    expect(found.lines.map(({ row }) => [row['quantity'], row['unitPrice']])).toEqual([
      [2, 1500],
      [1, null],
      [3, 1.125],
    ]);
  });
  const notices = [...document.querySelectorAll('.lg-notice.warning')].map(({ textContent }) => textContent!.trim());
  expect(notices).toEqual([
    expect.stringMatching(/^۳ .*: ۳ \(.+: two\)\u200f، ۵ \(.+: ۶۵\.۰۰۰\)\u200f، ۷ \(.+: خانهٔ ادغام‌شده\)$/),
    expect.stringMatching(/^۱ .*: ۰۰۰۰۱۳ - Cup X12$/),
    expect.stringMatching(/^۳۰ .*: ۹ \(A0\)\u200f، ۱۰ \(A1\)\u200f، .* \(A19\)\u200f، And-x-More$/),
  ]);
});

it.each([
  ['at the rate of then', 12, 12, 1.5],
  ['at the rate of then, though no rate of today comes to its cents', 9, 9, 1.5],
  ['at a rate of its own', 12, 11, 1.65],
])('goes on taxing a line in small money %s, which a larger one tells', (_, taxOfOther, salesTax, expected) => {
  const [other, own] = [taxOfOther, salesTax].map(
    (tax, place) => new Product({ ...tea, id: 51 + place, salesTax: tax }),
  );
  const items = [
    { product: own, quantity: 3, unitPrice: 0.05, tax: 0.02 },
    { product: other, quantity: 1, unitPrice: 1.2, tax: 0.12 },
  ];
  const lines = linesOf({ id: 9, currency: 'USD', items });
  // The larger quantity magnifies the rate: a guess from the rounded 0.02 alone would now be off
  // by whole cents.
  lines.items[0].quantity = 300;
  expect(lines.items[0].tax).toBe(expected);
});
