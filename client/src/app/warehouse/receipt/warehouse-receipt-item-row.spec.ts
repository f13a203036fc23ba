/*
 * Checks how a receipt line keeps its figures right while its unit or product changes. A row shows
 * quantities in the chosen unit, but the line it sends is in main units, so the tests switch
 * units, call createReceiptItem and compare both sides. They also cover lines stored under an
 * older conversion factor, the stock check of a transfer and rows read from a sheet. Expected
 * numbers are compared without tolerance, so a conversion there and back has to return the very
 * same number.
 */
import { WarehouseReceiptType } from '@common/enums';
import '@common/localization/locale';
import { Product } from '@core/models/product';
import { WarehouseReceipt, WarehouseReceiptItem } from '@core/models/warehouse-receipt';
import { importedRows, notEnoughQuantity } from './receipt-lines';
import { WarehouseReceiptItemRow } from './warehouse-receipt-item-row';

/**
 * Twelve pieces make a box, and purchaseCost is the cost of a box, not of a piece.
 */
const nails = { id: 1, mainUnit: 'box', subUnit: 'piece', conversionFactor: 12, purchaseCost: 40 };
const rowOf = (product = nails) =>
  new WarehouseReceiptItemRow(
    new WarehouseReceiptItem({ product, quantity: 2, unitPrice: 50, required: 3, available: 5 }),
  );
const figures = ({ quantity, required, available }: WarehouseReceiptItemRow) => [quantity, required, available];

// The last two cases have no usable ratio between the units, so the row has to count one to one:
// the figures stay 2, 3 and 5 in either unit.
it.each([
  ['a dozen', nails, [24, 36, 60]],
  ['a factor of 0', { ...nails, conversionFactor: 0 }, [2, 3, 5]],
  ['two units of one name', { ...nails, mainUnit: 'piece' }, [2, 3, 5]],
])('counts in the sub unit and sends main units: %s', (_, product, inPieces) => {
  const row = rowOf(product);
  row.unit = 'piece';
  expect(figures(row)).toEqual(inPieces);
  const sent = row.createReceiptItem();
  // The amount is the same in either unit: 24 pieces at 50 a box, divided by 12, is still 100.
  expect(sent).toMatchObject({ quantity: 2, amount: 100 });
  // The sent line holds 2 main units together with the unit 'piece', so a row built from it has to
  // convert again and show 24.
  expect(new WarehouseReceiptItemRow(sent).quantity).toBe(inPieces[0]);
  row.unit = product.mainUnit;
  expect(figures(row)).toEqual([2, 3, 5]);
});

it('counts a stored line by the unit of its day, and a new one by that of today', () => {
  const line = { id: 7, quantity: 17 / 12, unit: 'piece', unitFactor: 12 };
  const today = { ...nails, conversionFactor: 10 };
  // In the second round the product no longer has a unit called 'piece'. The row can still use it
  // because getUnits adds the unit of the stored line.
  for (const product of [today, { ...today, subUnit: 'pcs' }]) {
    const row = new WarehouseReceiptItemRow(new WarehouseReceiptItem({ ...line, product }));
    expect(row).toMatchObject({ unit: 'piece', quantity: 17 });
    expect(row.createReceiptItem()).toMatchObject(line);
  }
  // It was made of an invoice's goods, which nobody has counted in a unit yet.
  const open = new WarehouseReceiptItemRow(
    new WarehouseReceiptItem({ product: today, quantity: 29 / 12, required: 29 / 12, subFactor: 12 }),
  );
  // The line has no unit of its own, only a subFactor. Its 12 has to win over the product's
  // present 10, or 29 pieces would show as about 24.17.
  open.unit = 'piece';
  expect(open).toMatchObject({ quantity: 29, required: 29 });
  expect(open.createReceiptItem()).toMatchObject({ quantity: 29 / 12, unitFactor: 12, subFactor: 12 });
  // Object.assign runs the setters in the order of the keys. The product must come first, because
  // the unit setter does nothing while there is no product.
  const added = Object.assign(new WarehouseReceiptItemRow(), { product: new Product(today), unit: 'piece' });
  added.quantity = 17;
  // No stored line is behind this row, so today's factor of 10 applies: 17 / 10 = 1.7.
  expect(added.createReceiptItem()).toMatchObject({ id: 0, quantity: 1.7 });
});

it('finds too much in a transfer that takes more than lies in the warehouse, in either unit', () => {
  // Choosing the product sets available to its quantity, here 2 boxes.
  const row = Object.assign(new WarehouseReceiptItemRow(), { product: new Product({ ...nails, quantity: 2 }) });
  const transfer = new WarehouseReceipt({ receiptType: WarehouseReceiptType.Transfer });
  const isTooMuch = (quantity: number) => notEnoughQuantity(transfer, Object.assign(row, { quantity }));
  expect([isTooMuch(2), isTooMuch(3)]).toEqual([false, true]);
  // This turns the 2 available boxes into 24 pieces, so the limit now lies between 24 and 25.
  row.unit = 'piece';
  expect([isTooMuch(24), isTooMuch(25)]).toEqual([false, true]);
});

it('begins anew with another product only', () => {
  const row = rowOf();
  row.unit = 'piece';
  // This is a new object with the same id. The setter compares ids, so the unit, the quantity and
  // the edited price survive.
  row.product = new Product(nails);
  expect(row).toMatchObject({ unit: 'piece', quantity: 24, unitPrice: 50 });
  // A new id resets the row to one box at the purchase cost of 40, and the 24 pieces are dropped.
  row.product = new Product({ ...nails, id: 2 });
  expect(row).toMatchObject({ unit: 'box', quantity: 1, unitPrice: 40 });
});

it('reads a unit of a sheet that the product lacks as its main unit', () => {
  const product = new Product(nails);
  const rows = importedRows(
    [],
    [
      { product, row: { unit: 'piece', quantity: 24 } },
      { product, row: { unit: 'bxo', quantity: 24 } },
    ],
  );
  // The first row becomes 24 / 12 = 2 boxes. The misspelt unit falls back to the box, so its 24 is
  // sent unchanged.
  expect(rows.map((row) => row.createReceiptItem().quantity)).toEqual([2, 24]);
});

it('goes on from the stored line of which a sheet corrects only the quantity', () => {
  const product = new Product({ ...nails, conversionFactor: 10 });
  const line = { product, unit: 'piece', unitFactor: 12, reference: 'A1', notes: 'Fragile' };
  const rows = [24, 36].map(
    (pieces, place) =>
      new WarehouseReceiptItemRow(new WarehouseReceiptItem({ ...line, id: place + 1, quantity: pieces / 12 })),
  );
  // With lacksUnit the 'box' here is not taken from the sheet, so a matched line keeps counting in
  // its own pieces.
  const sheet = [36, 48, 20].map((quantity) => ({ product, row: { unit: 'box', quantity }, lacksUnit: true }));
  // The 36 goes to the line that already has 36 pieces, though it comes second, and 36 / 12 gives
  // 3. The 48 takes the line that is left and gives 4. The 20 finds none, so it becomes a new line
  // of 20 boxes with id 0 and an empty reference.
  expect(importedRows(rows, sheet).map((row) => row.createReceiptItem())).toMatchObject([
    { id: 2, quantity: 3, reference: 'A1', notes: 'Fragile' },
    { id: 1, quantity: 4 },
    { id: 0, quantity: 20, reference: '' },
  ]);
  // The import must leave the rows it was given untouched; the corrected figures are only in the
  // rows it returns.
  expect(rows.map(({ quantity }) => quantity)).toEqual([24, 36]);
});
