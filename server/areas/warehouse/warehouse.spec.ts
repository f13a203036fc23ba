/*
 * Runs the warehouse endpoints of a test server over HTTP-like calls and compares what they answer
 * with figures that can be worked out by hand. An approved bill or sale changes the stock of the
 * books; a receipt, a transfer or a stock taking then changes what lies in a warehouse, so many
 * tests read both stocks and the receipt status of the invoice. The tests share a server, two
 * warehouses and two products, which are made anew before each of them. Most steps build on the
 * ones before, so a changed quantity or date shifts the figures expected further down.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  AccessLimitationType,
  AccountType,
  DocumentType,
  InvoiceType,
  TransactionType,
  WarehouseReceiptStatus,
  WarehouseReceiptType,
} from '../../../common/enums';
import { OpeningBalanceItemType as Section } from '../../../common/opening-balance';
import { Permission } from '../../../common/permission';
import { marksOfQuestion } from '../../../common/question-marks';
import { partsOf, touchedParts } from '../../../common/stock-count';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { PrintFormType } from '../../../common/print/form-type';
import { unpackRows } from '../../../common/reports/packed-rows';
import { accountOf } from '../../kinds/account';
import { roleLines } from '../../ledger/posting';
import { printedFields } from '../../print/designed/testing';
import { exported, printed } from '../../print/testing';
import { MoveKind } from '../../stock/moves';
import { questionIn } from '../../records/faults';
import { postWithStock } from '../../stock/stock';
import { readBusiness, readYears } from '../../store/business';
import { type TestClient, testServer, type TestServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';

const { NoReceipt, Incomplete, Complete } = WarehouseReceiptStatus;
/**
 * Midnight of a day in 2026, in the form that the wire uses. The days matter by their order:
 * `create` dates receipts 05-02, `transfer` uses 06-01 and the quick receipts mostly 07-01, so
 * goods have arrived before they move on.
 */
const day = (date: string) => `2026-${date}T00:00:00`;

/**
 * Filled anew by `beforeEach`, so no test may rely on what another one has saved. Receipt numbers
 * and the order of products in the expectations count on such a fresh start.
 */
let server: TestServer;
let owner: TestClient;
let traders: Awaited<ReturnType<typeof addTraders>>;
let goods: any, screws: any, central: any, shop: any;

// The order matters: the traders bring the goods, and the screws borrow the category of those. The
// goods are called Nails and come in boxes of 12 pieces, which is where the twelfths in the
// expectations come from.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  traders = await addTraders(owner);
  goods = traders.goods;
  screws = await owner.post('product/save', {
    name: 'Screws',
    category: goods.category,
    barcode: '111',
    reorderPoint: 5,
  });
  // Being the default one, this warehouse takes goods for which an entry names no warehouse, as
  // the test of the opening receipts shows.
  central = await owner.post('warehouse/save', { name: 'Central', isDefault: true });
  shop = await owner.post('warehouse/save', { name: 'Shop' });
});
afterEach(() => server.close());

/**
 * Saves an approved bill but moves nothing in a warehouse: the invoice stays at `NoReceipt` until
 * a receipt follows, while its goods count in the books at once. Tests that need both stocks wrap
 * this in `receive`.
 */
const bill = (...lines: object[]) => owner.post('bill/saveApproved', invoiceBody(traders.vendor, lines));
const sale = (...lines: object[]) => owner.post('sales/saveApproved', invoiceBody(traders.customer, lines));
/**
 * Reads the invoice again, since the object in the test holds the status of the time when it was
 * saved. Whatever is not a bill is looked up among the sales, so this serves those two types only.
 */
const statusOf = async ({ id, invoiceType }: any) =>
  (await owner.get(`${invoiceType === InvoiceType.Bill ? 'bill' : 'sales'}/get/${id}`)).warehouseReceiptStatus;
/**
 * Returns the body of the answer whatever its status, where `post` is used for calls that have to
 * succeed. If the server accepts the request after all, the body is the JSON of the saved record,
 * and some tests parse it for that reason.
 */
const refusal = async (path: string, body?: unknown, client = owner) => (await client.send('POST', path, body)).body;
/**
 * Concerns the stock of the warehouses. Whether the books may fall below zero is a setting of the
 * invoices, which the tests that need it switch separately.
 */
const forbidNegative = () => owner.post('setting/updateWarehouseSetting', { allowNegativeQuantity: false });

/**
 * Asks the server for a proposed receipt of what is still open on the invoice, and stores nothing
 * yet. What is passed in `more` goes into that request, not into the receipt, and the date is set
 * afterwards, so it has to be overridden on the result.
 */
async function create(invoice: any, place = central, more = {}, client = owner) {
  const body = { warehouseId: place.id, invoiceId: invoice.id, invoiceType: invoice.invoiceType, ...more };
  return { ...(await client.post('warehouseReceipt/create', body)), dateTime: day('05-02') };
}
/**
 * Also hands out goods: for a sale the same two calls make a receipt that takes the goods from the
 * warehouse.
 */
const receive = async (invoice: any, place = central) =>
  owner.post('warehouseReceipt/save', await create(invoice, place));
/**
 * Moves goods from the central warehouse to the shop unless `more` says otherwise. It is spread
 * last, so given `items` replace the line made of `product` and `quantity`; callers who do that
 * pass 0 as the quantity.
 */
const transfer = (product: any, quantity: number, more = {}) => ({
  dateTime: day('06-01'),
  receiptType: WarehouseReceiptType.Transfer,
  warehouse: central,
  destinationWarehouse: shop,
  items: [{ product, quantity }],
  ...more,
});
/** By the products' names. */
const stockOf = async (place: any) =>
  Object.fromEntries(
    (await owner.post(`warehouse/inventoryList/${place.id}`, {})).data.map((row: any) => [
      row.product.name,
      row.quantity,
    ]),
  );

describe('warehouse receipts', () => {
  it('receives an invoice in parts, in main units, and its status follows receipts and lines', async () => {
    // Two boxes and one piece make 2 + 1/12 = 2.0833 boxes. The proposal has a single line for
    // both, at the price of the box, and leaves out the service, which no warehouse holds.
    const lines = [invoiceLine(goods, 2, 600), invoiceLine(goods, 1, 50, { unit: 'piece' })];
    const invoice = await bill(...lines, invoiceLine(traders.service, 1, 9));
    const first = await create(invoice);
    expect(first).toMatchObject({ id: 0, isReceiving: true, items: [{ unitPrice: 600, available: 0 }] });
    expect(await statusOf(invoice)).toBe(NoReceipt);

    // Takes one of the 2.0833 boxes, so that 1.0833 stay open for the second receipt. The invoice
    // counts as incomplete until that one is saved too.
    first.items[0].quantity = 1;
    const saved = await owner.post('warehouseReceipt/save', first);
    expect([saved.number, await statusOf(invoice)]).toEqual([1, Incomplete]);
    expect(await owner.post('warehouseReceipt/getIncompleteItems', { invoiceId: invoice.id })).toMatchObject([
      { invoiceQuantity: 2.0833, receiptQuantity: 1, difference: 1.0833 },
    ]);
    const rest = await receive(invoice, shop);
    // The shop gets 13/12 boxes, compared to nine decimals: the four decimals in the answer above
    // are for showing, and the stock keeps the exact share.
    expect([await statusOf(invoice), await stockOf(shop)]).toEqual([Complete, { Nails: expect.closeTo(13 / 12, 9) }]);

    // Lowers the invoice to one box while 2.0833 have been received. More than enough is reported
    // as incomplete as well, so `Complete` means that both quantities agree. Deleting the second
    // receipt leaves 1 against 1, which is complete again.
    await owner.post('bill/saveApproved', { ...invoice, items: [invoiceLine(goods, 1, 600)] });
    expect(await statusOf(invoice)).toBe(Incomplete);
    await owner.post('warehouseReceipt/delete', [rest.id]);
    expect(await statusOf(invoice)).toBe(Complete);
    await owner.post('warehouseReceipt/delete', [saved.id]);
    // Once its last receipt is gone, a product vanishes from the list of the warehouse instead of
    // staying with a zero.
    expect([await statusOf(invoice), await stockOf(central)]).toEqual([NoReceipt, {}]);
  });

  it('replaces the earlier receipts only when the new one is saved', async () => {
    await forbidNegative();
    const invoice = await bill(invoiceLine(goods, 5, 600));
    await receive(invoice);
    await receive(await sale(invoiceLine(goods, 4, 900)));
    // The proposal offers all 5 boxes, as if receipt 1 didn't exist, yet the list still has it.
    // Whoever closes the form without saving has therefore lost nothing.
    const again = await create(invoice, central, { deleteOldReceipts: true });
    const numbers = async () =>
      (await owner.post('warehouseReceipt/list', { filter: ['invoice.id', '=', invoice.id] })).data.map(
        (row: any) => row.number,
      );
    expect([again.items[0].quantity, await numbers()]).toEqual([5, [1]]);
    // The right to save receipts is not enough here, because saving this one also removes another.
    const keeper = server.member(Permission.WarehouseReceipt_Save);
    expect(await refusal('warehouseReceipt/save', again, keeper)).toBe('Object-Access-Denied');
    await owner.post('warehouseReceipt/save', again);
    // Four of the five boxes have left already. Taking the old receipt away by itself would leave
    // 1 - 5 = -4, which the setting forbids; old and new are weighed together, 1 - 5 + 5 = 1, and
    // so the replacement passes.
    expect([await numbers(), await stockOf(central)]).toEqual([[3], { Nails: 1 }]);
  });

  it('moves an invoice at once, all or nothing, and names the short lines of all warehouses', async () => {
    await forbidNegative();
    await receive(await bill(invoiceLine(goods, 5, 600), invoiceLine(screws, 1, 10)));
    const invoice = await sale(invoiceLine(goods, 2, 900), invoiceLine(goods, 1, 900), invoiceLine(screws, 2, 20));
    // The price of 1 is a decoy: the saved receipts are expected to have 900 and 20, the prices of
    // the invoice.
    const line = (product: any, quantity: number, warehouse: any) => ({ product, quantity, warehouse, unitPrice: 1 });
    const items = [line(goods, 2, central), line(goods, 1, shop), line(screws, 2, central)];
    const body = { dateTime: day('07-01'), invoice, items };
    expect(await refusal('warehouseReceipt/quick', body)).toBe('Not-Enough-Quantity-Warehouse-Items-1-2');

    // Brings exactly what was short: a second screw to the central warehouse and one box of nails
    // to the shop, which leaves 4 boxes in the central one.
    await receive(await bill(invoiceLine(screws, 1, 10)));
    await owner.post('warehouseReceipt/save', transfer(goods, 1));
    // One request makes one receipt per warehouse, in the order of the lines. The amount of 1800
    // is 2 boxes at 900, and the central warehouse is left with 4 - 2 = 2 boxes.
    expect(await owner.post('warehouseReceipt/quick', body)).toMatchObject([
      { warehouse: { name: 'Central' }, items: [{ unitPrice: 900, amount: 1800 }, { unitPrice: 20 }] },
      { warehouse: { name: 'Shop' }, isReceiving: false },
    ]);
    expect([await statusOf(invoice), await stockOf(central)]).toEqual([Complete, { Nails: 2, Screws: 0 }]);
    expect(await refusal('warehouseReceipt/quick', body)).toBe('Invoice-Has-Warehouse-Receipts');

    // What was added to the invoice since goes out by a further receipt, once.
    await owner.post('sales/saveApproved', { ...invoice, items: [...invoice.items, invoiceLine(goods, 2, 900)] });
    const added = { ...body, items: [line(goods, 2, central)] };
    // Two boxes were added to the invoice and three are asked for. What goes beyond the open
    // quantity is refused with the same text as a receipt for an invoice that has nothing open.
    expect(await refusal('warehouseReceipt/quick', { ...body, items: [line(goods, 3, central)] })).toBe(
      'Invoice-Has-Warehouse-Receipts',
    );
    const [{ id }] = await owner.post('warehouseReceipt/quick', added);
    expect([await statusOf(invoice), await stockOf(central)]).toEqual([Complete, { Nails: 0, Screws: 0 }]);
    expect(await refusal('warehouseReceipt/quick', added)).toBe('Invoice-Has-Warehouse-Receipts');

    // What a further one replaces stays where it is refused.
    const replacing = (quantity: number) => ({ ...body, replaced: [id], items: [line(goods, quantity, central)] });
    // These are the three boxes of the first version plus three more, so the invoice now has 6, of
    // which 5 have left by the receipts so far.
    const more = [...invoice.items, invoiceLine(goods, 3, 900)];
    // The invoice was saved once more since `invoice` was read, so the mark of its earlier state
    // is left out of this request.
    await owner.post('sales/saveApproved', { ...invoice, stateMark: undefined, items: more });
    // Replacing the receipt of 2 boxes gives 2 back, which is too few for 3. The refusal undoes
    // the whole step, so the stock is still 0 and not 2.
    expect(await refusal('warehouseReceipt/quick', replacing(3))).toBe('Not-Enough-Quantity-Warehouse-Items-0');
    expect(await stockOf(central)).toEqual({ Nails: 0, Screws: 0 });
    // With one box the same replacement passes: 0 + 2 - 1 = 1.
    const [next] = await owner.post('warehouseReceipt/quick', replacing(1));
    expect(await stockOf(central)).toEqual({ Nails: 1, Screws: 0 });
    // Nobody's correction is overwritten unasked.
    await owner.post('warehouseReceipt/save', { ...next, notes: 'Counted' });
    const meanwhile = { ...replacing(1), replaced: [next.id], stateMark: '' };
    expect(await refusal('warehouseReceipt/quick', meanwhile)).toMatch(/^Saved-Meanwhile/);
    // The first of the two replaced receipts is gone already, and naming it again does no harm.
    // With no lines to move, the request merely takes the other one back, which returns its box: 1
    // + 1 = 2.
    expect(await owner.post('warehouseReceipt/quick', { ...body, replaced: [id, next.id], items: [] })).toEqual([]);
    expect(await stockOf(central)).toEqual({ Nails: 2, Screws: 0 });
  });

  it('moves no more than an invoice has since it was corrected, and asks where other goods are on it', async () => {
    const invoice = await bill(invoiceLine(goods, 5, 600), invoiceLine(screws, 5, 10));
    const line = (product: any, quantity: number) => ({ product, quantity, warehouse: central });
    // Opened before the invoice is corrected and saved afterwards, so it still proposes 5 and 5.
    const opened = await create(invoice);
    // The invoice has 10 units before and after, only spread differently over the products. A
    // check of the total would let the old quantities through; it has to be made for each product.
    const corrected = { ...invoice, items: [invoiceLine(goods, 3, 600), invoiceLine(screws, 7, 10)] };
    await owner.post('bill/saveApproved', corrected);
    const quick = { dateTime: day('05-02'), invoice, items: [line(goods, 5), line(screws, 5)] };
    expect(await refusal('warehouseReceipt/quick', quick)).toBe('Invoice-Has-Fewer-Goods');
    expect(await refusal('warehouseReceipt/save', opened)).toBe('Invoice-Delivered-Meanwhile');
    expect([await statusOf(invoice), await stockOf(central)]).toEqual([NoReceipt, {}]);
  });

  it('takes rounded quantities for exact ones, and says how to mend what was moved too much', async () => {
    // 21 pieces are 1.75 boxes. The three parts are typed with four decimals, as a person reads
    // them from the screen, and have to come to 1.75 without a remainder, as the comparison to
    // twelve decimals shows.
    const dozen = await bill(invoiceLine(goods, 21, 50, { unit: 'piece' }));
    const part = { dateTime: day('05-02'), invoice: dozen, warehouse: central };
    for (const quantity of [0.5833, 0.5833, 0.5834]) {
      await owner.post('warehouseReceipt/save', { ...part, items: [{ product: goods, quantity }] });
    }
    expect((await stockOf(central)).Nails).toBeCloseTo(1.75, 12);
    // Now the invoice has one box where 1.75 were moved. A further receipt has nothing to propose,
    // so the request fails, while the one that replaces the old receipts proposes the full
    // quantity of 1.
    const fewer = await owner.post('bill/saveApproved', { ...dozen, items: [invoiceLine(goods, 1, 600)] });
    const { id: invoiceId, invoiceType } = fewer;
    const body = { warehouseId: central.id, invoiceId, invoiceType };
    expect(await refusal('warehouseReceipt/create', body)).toBe('Invoice-Moved-Too-Much');
    expect(await create(fewer, central, { deleteOldReceipts: true })).toMatchObject({ items: [{ quantity: 1 }] });
  });

  it('moves and counts small units to the last, in the books as in the warehouses', async () => {
    await forbidNegative();
    // One pin is 1/50,000 = 0.00002 of a carton, which four decimals would show as nothing. Any
    // rounding to those on the way makes this test fail.
    const units = { mainUnit: 'carton', subUnit: 'pin', conversionFactor: 50_000 };
    // Copying the goods with an id of 0 and no code makes a new product, which takes over the
    // category and the rest.
    const pins = await owner.post('product/save', { ...goods, id: 0, code: '', name: 'Pins', ...units });
    const line = (quantity: number) => invoiceLine(pins, quantity, 10, { unit: 'pin' });
    const moved = (quantity: number) => ({ product: pins, quantity: quantity / 50_000, unit: 'pin' });
    // Gives the stock of the books and that of the central warehouse in pins. A pin is 20,000
    // billionths of a carton, so rounding to billionths drops the noise of the division but would
    // still show a small part of a pin that was lost.
    const left = async () => {
      const { quantity } = await owner.get(`product/get/${pins.id}`);
      return [quantity, (await stockOf(central)).Pins].map((cartons) => Math.round(cartons * 1e9) / 20_000);
    };
    await receive(await bill(line(50_000)));
    const sold = await sale(line(49_998));
    const receipt = await create(sold);
    // One pin of the 49,998 sold is held back. The books have 50,000 - 49,998 = 2 left and the
    // warehouse 3, and the invoice must not be taken for complete because of so small a
    // difference.
    const parts = { ...receipt, items: [moved(49_997)] };
    await owner.post('warehouseReceipt/save', parts);
    expect([await statusOf(sold), await left()]).toEqual([Incomplete, [2, 3]]);
    const rest = [{ ...moved(1), warehouse: central }];
    await owner.post('warehouseReceipt/save', { ...(await create(sold)), items: rest });
    expect([await statusOf(sold), await left()]).toEqual([Complete, [2, 2]]);

    // A transfer leaves the books at 2 and lowers the central warehouse to 1. Saving it again and
    // running the repair must not move that pin a second time or round it away.
    const sent = await owner.post('warehouseReceipt/save', transfer(pins, 0, { items: [moved(1)] }));
    expect([sent.items[0].unit, await left()]).toEqual(['pin', [2, 1]]);
    await owner.post('warehouseReceipt/save', { ...sent, notes: 'again' });
    await owner.post('updater/updateWarehouseReceipt', {});
    expect(await left()).toEqual([2, 1]);

    const last = await sale(line(1));
    // This line leaves the unit blank and gives the quantity as part of a carton, and still
    // exactly one pin has to go.
    const quick = { dateTime: day('07-01'), invoice: last, items: [{ ...moved(1), unit: '', warehouse: central }] };
    await owner.post('warehouseReceipt/quick', quick);
    expect([await statusOf(last), await left()]).toEqual([Complete, [1, 0]]);
    // The last pin lies in the shop since the transfer. Counting it as 0 takes it from the books,
    // which is why those fall from 1 to 0 while the central warehouse has been at 0 before.
    const { id } = await owner.post('stockTaking/create', { warehouseId: shop.id });
    const counted = { product: pins, initialQuantity: 1 / 50_000, finalQuantity: 0 };
    await owner.post('stockTaking/finish', { id, dateTime: day('07-02'), items: [counted] });
    expect(await left()).toEqual([0, 0]);
  });

  it('tells nothing of a sub unit that the goods got later when only a note is written on a receipt', async () => {
    // Sends the id and the two fields that change, and leaves the rest of the product as it is
    // stored.
    const subUnit = (name: string, conversionFactor = 1) =>
      owner.post('product/save', { id: goods.id, subUnit: name, conversionFactor });
    await subUnit('');
    const delivered = await owner.post('warehouseReceipt/save', await create(await sale(invoiceLine(goods, 2, 600))));
    const moved = await owner.post('warehouseReceipt/save', transfer(goods, 2));
    // Both receipts exist by now. Saving a note on them must not write the factor of 52 into their
    // lines, since nobody has counted them in that unit.
    await subUnit('volume', 52);
    for (const receipt of [delivered, moved]) {
      await owner.post('warehouseReceipt/save', { ...receipt, notes: 'By phone' });
    }
    await owner.post('updater/updateWarehouseReceipt', {});
    // The papers are expected to say 2 boxes × 25 = 50, by the factor of today. Had the note fixed
    // the factor of its day, they would say 104.
    await subUnit('volume', 25);
    for (const { id } of [delivered, moved]) {
      expect(await printedFields(owner, PrintFormType.WarehouseReceipt, id)).toMatchObject({ WRI_QuantitySub: '50' });
    }
  });

  it('keeps pieces as they were counted, also on paper, once a box has fewer of them', async () => {
    // The quantity is given in boxes even where the unit is the piece: 17/12 stands for 17 pieces
    // as long as a box has 12.
    const pieces = (quantity: number, more = {}) => ({ product: goods, quantity, unit: 'piece', ...more });
    const sent = await owner.post('warehouseReceipt/save', transfer(goods, 0, { items: [pieces(17 / 12)] }));
    const sold = await sale(invoiceLine(goods, 7, 50, { unit: 'piece' }));
    const another = await sale(invoiceLine(goods, 7, 50, { unit: 'piece' }));
    // Both are sold while a box has 12 pieces. One gets its quick receipt before the factor
    // changes and the other after it, and the papers of the two have to agree.
    const [boxes, late] = [await sale(invoiceLine(goods, 3, 600)), await sale(invoiceLine(goods, 3, 600))];
    const quick = {
      dateTime: day('07-01'),
      invoice: boxes,
      items: [{ product: goods, quantity: 3, unit: '', warehouse: central }],
    };
    await owner.post('warehouseReceipt/quick', quick);
    await owner.post('product/save', { id: goods.id, conversionFactor: 10 });
    // The second line is new, so it is counted by the new factor: 1.7 boxes of 10 are 17 pieces as
    // well. The first line keeps its 12; multiplied by 10, its 17/12 boxes would turn into 14.17
    // pieces.
    const items = [...sent.items, pieces(1.7, { id: 0 })];
    const noted = await owner.post('warehouseReceipt/save', { ...sent, notes: 'again', items });
    expect(noted.items).toMatchObject([{ unitFactor: 12 }, { unitFactor: 10 }]);
    await owner.post('updater/updateWarehouseReceipt', {});
    expect(await printedFields(owner, PrintFormType.WarehouseReceipt, sent.id)).toMatchObject({
      WRI_Quantity: '17 piece',
      WRI_QuantitySub: '17',
      WR_Sum: '34',
    });
    const paper = await printed(owner, 'print/warehouseReceipt', { idList: [sent.id], showInventory: true });
    // Both lines must say 17 and the sum 34, though their quantities in boxes differ. The figure
    // in parentheses is the stock, which is negative because these goods were handed out without
    // having been received.
    expect(paper.text).toMatch(/(Nails \| piece \| 17 \| \(\d\d\.\d+\).*){2}Sum \| 34/);
    const sheet = (await exported(owner, 'export/warehouseReceiptSingle', { id: sent.id })).map((row) => row.join());
    expect(sheet.filter((row) => row.includes('piece,17'))).toHaveLength(2);
    expect(await printedFields(owner, PrintFormType.Invoice, sold.id)).toMatchObject({ II_QuantitySub: '7' });

    // Saving the invoice again with a note keeps its 3 boxes at 36 pieces, not the 30 that the
    // present factor would give.
    await owner.post('sales/saveApproved', { ...boxes, note: 'again' });
    expect(await printedFields(owner, PrintFormType.Invoice, boxes.id)).toMatchObject({ II_QuantitySub: '36' });
    // This receipt is made after the change, but for an invoice from before it, so it takes the
    // factor of the invoice and also says 36.
    await owner.post('warehouseReceipt/quick', { ...quick, invoice: late });
    for (const { id } of [boxes, late]) {
      const quickly = server.db.get<{ id: number }>('SELECT id FROM warehouseReceipt WHERE invoiceId = ?', id)!;
      const paper = await printedFields(owner, PrintFormType.WarehouseReceipt, quickly.id);
      expect(paper).toMatchObject({ WRI_QuantitySub: '36' });
    }

    // The proposal takes 12 from the invoice line although the product says 10 by now. The line
    // that is sent back has no factor at all, and the saved receipt has to get the same 12 by
    // itself.
    const open = await create(another);
    expect(open.items).toMatchObject([{ unit: 'piece', unitFactor: 12, subFactor: 12 }]);
    const given = await owner.post('warehouseReceipt/save', { ...open, items: [pieces(7 / 12)] });
    expect(given.items).toMatchObject([{ unit: 'piece', unitFactor: 12, subFactor: 12 }]);
    // The stock of -116.4 pieces comes from all that left the central warehouse, this receipt
    // included: 17/12 + 1.7 + 3 + 3 + 7/12 = 9.7 boxes, times the 12 of this line.
    expect(await printedFields(owner, PrintFormType.WarehouseReceipt, given.id)).toMatchObject({
      WRI_Quantity: '7 piece',
      WRI_Required: '7 piece',
      WRI_Available: '(116.4) piece',
      WR_Sum: '7',
    });
    expect(await statusOf(another)).toBe(Complete);
  });

  it('leaves a line of a quick receipt as it was counted when only a note is saved', async () => {
    const invoice = await sale(invoiceLine(goods, 7, 50, { unit: 'piece' }));
    const items = [{ product: goods, quantity: 7 / 12, unit: '', warehouse: central }];
    await owner.post('warehouseReceipt/quick', { dateTime: day('07-01'), invoice, items });
    // The quick receipt is looked up by its invoice, and its line is then changed in the database,
    // because no request of this test could store a line in that state.
    const { id } = server.db.get<{ id: number }>('SELECT id FROM warehouseReceipt WHERE invoiceId = ?', invoice.id)!;
    // An older program has written no unit.
    server.db.run('UPDATE "warehouseReceipt.items" SET unit = ? WHERE ownerId = ?', '', id);
    const read = await owner.get(`warehouseReceipt/get/${id}`);
    // The editor shows such a line in the main unit.
    const shown = read.items.map((line: object) => ({ ...line, unit: goods.mainUnit }));
    // What comes back from the editor names the main unit, though the user has changed nothing but
    // the note. The stored line has to keep its own unit and the factor of 12 rather than take
    // over what was merely shown.
    const saved = await owner.post('warehouseReceipt/save', { ...read, notes: 'again', items: shown });
    expect([read.items[0].unitFactor, saved.items]).toMatchObject([12, [{ unit: '', unitFactor: 12 }]]);
  });

  it('hands goods out in the unit in which they were sold', async () => {
    await receive(await bill(invoiceLine(goods, 5, 600)));
    const sold = () => sale(invoiceLine(goods, 11, 50, { unit: 'piece' }));
    // Three equal sales get their receipts in three ways: by the quick form, by the repair that
    // makes missing ones, and by the editor. All must name the unit of the sale on paper.
    const [quickly, repaired, edited] = [await sold(), await sold(), await sold()];
    // Gives 11/12 of a box and no unit. That the paper says 11 pieces shows that the unit is taken
    // from the invoice.
    const items = [{ product: goods, quantity: 11 / 12, warehouse: central }];
    await owner.post('warehouseReceipt/quick', { dateTime: day('07-01'), invoice: quickly, items });
    await owner.post('warehouseReceipt/save', await create(edited));
    // Finds just the second sale without a receipt, as the other two have theirs by now.
    await owner.post('updater/createWarehouseReceipts', { warehouseId: central.id });
    for (const { id } of [quickly, repaired, edited]) {
      const receipt = server.db.get<{ id: number }>('SELECT id FROM warehouseReceipt WHERE invoiceId = ?', id)!;
      const paper = await printedFields(owner, PrintFormType.WarehouseReceipt, receipt.id);
      expect(paper).toMatchObject({ WRI_Quantity: '11 piece' });
    }
  });

  it('refuses what cannot be moved', async () => {
    await forbidNegative();
    const invoice = await bill(invoiceLine(goods, 5, 600));
    const received = await receive(invoice);
    // Leaves 3 boxes in the central warehouse and 2 in the shop, on which the refusals below rely.
    await owner.post('warehouseReceipt/save', transfer(goods, 2));
    const draft = await owner.post('sales/saveDraft', invoiceBody(traders.customer, [invoiceLine(goods, 1, 900)]));
    // Each body breaks one rule and is otherwise a valid transfer: the first asks for 4 of 3
    // boxes, and the number 1 belongs to the receipt above. The text needs to be just a part of
    // the answer, since some answers name the product concerned.
    const cases: [body: object, text: string][] = [
      [transfer(goods, 4), 'Not-Enough-Quantity-Warehouse-Items-0'],
      [transfer(goods, 1, { destinationWarehouse: central }), 'DestinationWarehouse-Must-Be-Different'],
      [transfer(goods, 1, { items: [] }), 'Warehouse-Receipt-Has-No-Lines'],
      [transfer(goods, 1, { number: 1 }), 'Number-Already-Exists'],
      [transfer(traders.service, 1), 'Repair'],
      [transfer(screws, 1, { invoice }), 'Screws'],
      [transfer(goods, 1, { invoice: draft }), 'Invoice-Is-Not-Approved'],
      [transfer(goods, 1, { receiptType: WarehouseReceiptType.OpeningBalance }), 'Opening-Receipt-Is-Fixed'],
    ];
    for (const [body, text] of cases) expect(await refusal('warehouseReceipt/save', body)).toContain(text);
    // Without the 5 boxes it brought, the central warehouse would be at 3 - 5 = -2.
    expect(await refusal('warehouseReceipt/delete', [received.id])).toContain('Nails');
    // After this the shop has 4 boxes, and the next transfer sends all of them back. Lowering this
    // one to a single box would leave the shop at 2 + 1 - 4 = -1, so the refusal names the shop,
    // the receiving side, and not the warehouse that the goods came from.
    const moved = await owner.post('warehouseReceipt/save', transfer(goods, 2));
    await owner.post('warehouseReceipt/save', transfer(goods, 4, { warehouse: shop, destinationWarehouse: central }));
    const lowered = { ...moved, items: [{ ...moved.items[0], quantity: 1 }] };
    expect(await refusal('warehouseReceipt/save', lowered)).toContain(`Nails (${shop.name} - `);
    expect([await stockOf(central), await stockOf(shop)]).toEqual([{ Nails: 5 }, { Nails: 0 }]);

    // An invoice can't be deleted while receipts refer to it. Further down the same request
    // succeeds, once the warehouses are switched off.
    expect(await refusal('bill/delete', [invoice.id])).toBe('Invoice-Has-WarehouseReceipt');
    const found = async () => (await owner.post('search/search', { terms: 'central' })).count;
    expect(await found()).toBeGreaterThan(1);
    // Switched off right in the database, so nothing else happens that the request for the
    // settings might do. From then on the search finds none of the warehouses, and the endpoints
    // refuse before they look at the empty body.
    server.db.run('UPDATE financialYear SET useInventorySystem = 0');
    expect(await found()).toBe(0);
    for (const path of ['warehouseReceipt/save', 'stockTaking/list', 'print/warehouseReceiptList']) {
      expect(await refusal(path, {})).toBe('Warehouses-Are-Off');
    }
    // Nobody can take its receipts away any more, though their goods have moved on.
    await owner.post('bill/delete', [invoice.id]);
  });

  it('deletes transfers together that can only go together, and refuses them while what is left falls short', async () => {
    await receive(await bill(invoiceLine(goods, 40, 600)));
    const yard = await owner.post('warehouse/save', { name: 'Yard' });
    const move = async (from: any, to: any, quantity: number, more = {}) =>
      owner.post(
        'warehouseReceipt/save',
        transfer(goods, quantity, { warehouse: from, destinationWarehouse: to, ...more }),
      );
    const there = await move(central, shop, 10);
    const back = await move(shop, yard, 10);
    const more = await move(central, shop, 20);
    // Forbidden only after the transfers have built up the stock. By now the shop has had 10 and
    // 20 boxes and passed 10 on.
    await forbidNegative();
    // Spreading `back` passes its id on, so this changes that transfer from 10 to 25 boxes instead
    // of adding one. The shop keeps 30 - 25 = 5.
    await move(shop, yard, 25, { ...back, items: [{ product: goods, quantity: 25 }] });
    // Without these two the shop would have received nothing and given 25. With the third one
    // deleted too, nothing is left to fall short, so the stock is judged after the whole list and
    // not after each receipt: the first alone would leave 20 - 25 = -5.
    expect(await refusal('warehouseReceipt/delete', [there.id, more.id])).toContain('Nails');
    await owner.post('warehouseReceipt/delete', [there.id, back.id, more.id]);
    expect(await stockOf(central)).toEqual({ Nails: 40 });
  });

  it('keeps members to their warehouses, their own receipts, and away from amounts', async () => {
    const { WarehouseReceipt_View: view, WarehouseReceipt_Save: save } = Permission;
    const invoice = await bill(invoiceLine(goods, 5, 600));
    const keeper = server.member(view, save, Permission.WarehouseReceipt_Limit);
    // Amounts reach this member as 0, and the receipt is sent back with those zeros. The owner
    // then finds 5 × 600 = 3000, so the server must take the price from the invoice and not from
    // the request.
    const blind = await create(invoice, central, {}, keeper);
    expect(blind).toMatchObject({ invoice: { totalAmount: 0 }, items: [{ unitPrice: 0 }] });
    const { id } = await keeper.post('warehouseReceipt/save', blind);
    expect((await owner.get(`warehouseReceipt/get/${id}`)).items[0].amount).toBe(3000);
    // A transfer has no invoice to take a price from. When a member who sees 0 saves a note on it,
    // the stored 600 has to survive by itself.
    const priced = [{ product: goods, quantity: 1, unitPrice: 600 }];
    const moved = await owner.post('warehouseReceipt/save', transfer(goods, 1, { items: priced }));
    expect(moved.items[0].unitPrice).toBe(600);
    const noted = server.member(view, save);
    await noted.post('warehouseReceipt/save', { ...(await noted.get(`warehouseReceipt/get/${moved.id}`)), notes: 'x' });
    expect((await owner.get(`warehouseReceipt/get/${moved.id}`)).items[0].unitPrice).toBe(600);
    const list = async (client: TestClient, options = {}) => (await client.post('warehouseReceipt/list', options)).data;
    // Shows the one receipt that this member has saved and not the transfer of the owner.
    expect(await list(keeper)).toMatchObject([{ id, invoice: expect.not.objectContaining({ totalAmount: 3000 }) }]);
    // The invoice comes to 3000, so the filter would match if it were applied to the true amount.
    // An empty list keeps the filter from telling what the columns hide.
    expect(await list(keeper, { filter: ['invoice.totalAmount', '>', 1] })).toEqual([]);

    const local = server.member(view, save, Permission.Warehouse_Inventory_List, Permission.Warehouse_Limit);
    // The limit names warehouses by their codes, not by their ids. It is written straight into the
    // membership, as the member comes from the test server with rights alone.
    const limitations = JSON.stringify([{ type: AccessLimitationType.Warehouse, codes: [shop.code] }]);
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, local.userId);
    // What arrives is seen, without the other warehouse's stock, and left to whoever sent it.
    expect(await list(local)).toMatchObject([{ id: moved.id }]);
    expect((await local.get(`warehouseReceipt/get/${moved.id}`)).items).toMatchObject([
      { quantity: 1, available: 1, unitPrice: 0 },
    ]);
    // The transfer also touches the central warehouse, which is closed to this member, so he or
    // she may read it but not change it. A closed warehouse is otherwise answered like one that
    // doesn't exist.
    expect(await refusal('warehouseReceipt/save', { ...moved, notes: 'mine' }, local)).toBe('Record-Partly-Closed');
    expect(await refusal(`warehouse/inventoryList/${central.id}`, {}, local)).toBe('Warehouse-Not-Found');
    expect(await refusal('warehouseReceipt/save', transfer(goods, 1), local)).toBe('Warehouse-Not-Found');
    expect((await local.get('warehouse/allInventoryList'))[0].warehouseQuantity).toEqual({ [shop.id]: 1 });
    // The books hold the stock of all warehouses, so the sum of all is compared with them.
    expect(await local.post('warehouse/differenceList', {})).toEqual([]);
  });

  it('makes the opening receipts and the missing ones, each once', async () => {
    const { db } = server;
    const books = { db, business: readBusiness(db, ''), year: readYears(db, '')[0] };
    // Posts an opening entry with its stock moves past the endpoints, so that no receipts are made
    // on the way. The nails name no warehouse and the screws do. Given a `documentId`, it rewrites
    // that entry, which lets the test change the opening later.
    const open = (warehouseId: number, documentId?: number, quantity = 10) => {
      const lines = [roleLines(db).credit(AccountType.RetainedEarnings, 3100)];
      const moves = [
        { kind: MoveKind.Opening, productId: goods.id, quantity: 5, amount: 3000 },
        { kind: MoveKind.Opening, productId: screws.id, quantity, amount: 100, warehouseId },
      ];
      const entry = { type: DocumentType.Opening, date: books.year.startDate, description: '', lines };
      return postWithStock(books, entry, moves, documentId);
    };
    const opening = open(shop.id);
    // The nails without a warehouse go to the default one and the screws to the one they name.
    await owner.post('warehouseReceipt/updateOpeningBalanceReceipts', {});
    expect([await stockOf(central), await stockOf(shop)]).toEqual([{ Nails: 5 }, { Screws: 10 }]);
    // What changes while the warehouses are switched off is made up when they are back.
    const switchTo = (useInventorySystem: boolean) =>
      owner.post('business/updateSetting', {
        calendar: 'Persian',
        tax: 10,
        useInventorySystem,
        supportMultiCurrency: false,
        otherCurrencies: '',
        inventoryMethod: books.year.inventoryMethod,
        accountingMethod: books.business.accountingMethod,
      });
    // While the warehouses are off, the screws are moved from the shop to the central warehouse.
    // Switching them on again must take the old receipt away as well as write the new one, or the
    // screws would lie in both.
    await switchTo(false);
    open(central.id, opening);
    await switchTo(true);
    expect([await stockOf(central), await stockOf(shop)]).toEqual([{ Nails: 5, Screws: 10 }, {}]);

    await forbidNegative();
    // Neither the sale of 7 boxes nor the bill of 3 gets a receipt, so switching on again reports
    // two undelivered invoices.
    const invoice = await sale(invoiceLine(goods, 7, 900));
    await bill(invoiceLine(goods, 3, 600));
    await switchTo(false);
    expect(await switchTo(true)).toMatchObject({ undelivered: 2 });
    // Even where they lack goods by now: nobody can mend that before.
    await owner.post('warehouseReceipt/save', transfer(screws, 8));
    await switchTo(false);
    // The opening now has 3 screws while 8 have left by the transfer: 3 - 8 = -5. Switching on
    // goes through despite the setting that forbids this.
    open(central.id, opening, 3);
    await switchTo(true);
    expect(await stockOf(central)).toEqual({ Nails: 5, Screws: -5 });
    open(central.id, opening);
    await owner.post('warehouseReceipt/updateOpeningBalanceReceipts', {});
    // The shop has no nails, and the 3 of the bill would not cover the 7 of the sale. The Persian
    // words in the answer mean a sales invoice, the one that can't be delivered from there.
    expect(await refusal('updater/createWarehouseReceipts', { warehouseId: shop.id })).toContain('فاکتور فروش');
    // The first repair runs twice to show that it makes nothing for invoices that have their
    // receipts. With 5 + 3 - 7 the central warehouse has 1 box of nails, and a doubled receipt
    // would change that.
    for (const repair of ['createWarehouseReceipts', 'createWarehouseReceipts', 'updateWarehouseReceipt']) {
      await owner.post(`updater/${repair}`, { warehouseId: central.id });
    }
    // Wipes the status of all invoices, so that `Complete` below can only come from the repair
    // that works it out again from the receipts.
    db.run('UPDATE invoice SET warehouseReceiptStatus = 0');
    await owner.post('updater/updateInvoiceWarehouse', {});
    expect([await statusOf(invoice), await stockOf(central)]).toEqual([Complete, { Nails: 1, Screws: 2 }]);
  });

  it('makes the missing receipts of which a warehouse has the goods, once it has named the others', async () => {
    await forbidNegative();
    await receive(await bill(invoiceLine(goods, 5, 600)));
    // Each warehouse holds one of the two products, so neither can deliver both sales.
    await receive(await bill(invoiceLine(screws, 5, 10)), shop);
    const sell = (line: object) =>
      owner.post('sales/saveApproved', invoiceBody(traders.customer, [line], { dateTime: day('05-03') }));
    const sales = [await sell(invoiceLine(goods, 1, 900)), await sell(invoiceLine(screws, 1, 20))];
    const states = () => Promise.all(sales.map(statusOf));
    const make = (place: any, asksFirst: string) =>
      owner.send('POST', `updater/createWarehouseReceipts?asksFirst=${asksFirst}`, { warehouseId: place.id });
    // Asked about the central warehouse, the server names sale 2, whose screws it lacks, and makes
    // nothing yet, not even the receipt that it could.
    const question = questionIn((await make(central, 'true')).body)!;
    expect([question, await states()]).toEqual([expect.stringContaining('فاکتور فروش ۲'), [NoReceipt, NoReceipt]]);
    // Answers the question by sending its marks in place of `true`. Then the first sale gets its
    // receipt and the second is passed over, until the shop, which has the screws, makes the last
    // one without a question.
    await make(central, marksOfQuestion(question).join('-'));
    expect(await states()).toEqual([Complete, NoReceipt]);
    await make(shop, 'true');
    expect(await states()).toEqual([Complete, Complete]);
  });
});

it('puts all that there was into the first warehouse, where it stays whatever becomes the default one', async () => {
  // Works with a business of its own, since the owner's already has warehouses and this test needs
  // to create the first one.
  const stranger = server.stranger;
  const { goods: tea, vendor, customer } = await addTraders(stranger);
  const nails = await stranger.post('product/save', { ...tea, id: 0, code: '', name: 'Tacks' });
  // The tests that post an opening balance through its endpoint enter a shareholder with the full
  // share beforehand.
  await stranger.post('shareHolder/save', [{ contact: vendor, sharePercent: 100 }]);
  const account = (await stranger.get('account/list')).find((one: any) => one.accountType === AccountType.Inventory);
  // Can be called again with another price for the second product, which saves the opening anew
  // and so would show if its goods changed their warehouse.
  const open = (price: number, more = {}) => {
    const row = (product: object, balance: number) => ({
      account,
      product,
      quantity: 100,
      balance,
      currencyRate: 1,
      type: TransactionType.Debit,
      ...more,
    });
    return stranger.post('openingBalance/update', {
      itemType: Section.Inventory,
      items: [row(tea, 500), row(nails, price)],
    });
  };
  await open(70);
  await stranger.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(tea, 40, 900)]));
  await stranger.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(tea, 10, 600)]));
  const quantities = async (place: any) =>
    (await stranger.post(`warehouse/inventoryList/${place.id}`, {})).data.map((row: any) => row.quantity);
  // The first warehouse takes over what the books have: 100 - 40 + 10 = 70 of the first product
  // and the untouched 100 of the second.
  const store = await stranger.post('warehouse/save', { name: 'Store' });
  expect(await quantities(store)).toEqual([70, 100]);

  const second = await stranger.post('warehouse/save', { name: 'Second', isDefault: true });
  // Reads the factors of the receipt lines from the database of that business, as `server.db` is
  // used for the owner's one.
  const packs = () =>
    server.services.businesses
      .open(stranger.business)!
      .all<{ subFactor: number }>('SELECT subFactor FROM "warehouseReceipt.items" ORDER BY id')
      .map(({ subFactor }) => subFactor);
  const before = packs();
  await stranger.post('product/save', { ...tea, conversionFactor: 10 });
  // Saved again after a new default warehouse and a factor of 10, the opening must stay in the
  // first warehouse with its 12 pieces to a box. The document names that warehouse too.
  const { transactions } = await open(80);
  expect([packs(), before[0]]).toEqual([before, 12]);
  expect(transactions.find(({ product }: any) => product)).toMatchObject({ warehouse: { id: store.id } });
  expect([await quantities(store), await quantities(second)]).toEqual([[70, 100], []]);
});

it('asks before a warehouse with goods goes out of use', async () => {
  // The answer is the saved warehouse where nothing stands in the way, as for the empty shop, and
  // a question where goods lie in it. Until that is answered, the warehouse stays in use.
  const retire = (place: any) => refusal('warehouse/save?asksFirst=true', { ...place, active: false });
  expect(await retire(shop)).toContain('"active":false');
  await receive(await bill(invoiceLine(goods, 5, 600)));
  expect(questionIn(await retire(central))).toContain('«Central»');
  expect((await owner.get(`warehouse/get/${central.id}`)).active).toBe(true);
});

it('has no default warehouse out of use, and tells which invoices need a receipt', async () => {
  // The request still says `isDefault: true`, which it has from `central`. Going out of use wins
  // over that.
  expect(await owner.post('warehouse/save', { ...central, active: false })).toMatchObject({ isDefault: false });
  const tracked = async (...lines: object[]) => (await sale(...lines)).trackedLines;
  const service = invoiceLine(traders.service, 1, 9);
  // Counts the lines whose goods have to pass through a warehouse: none for a service alone, one
  // as soon as goods stand beside it.
  expect([await tracked(service), await tracked(service, invoiceLine(goods, 1, 9))]).toEqual([0, 1]);
});

describe('stock takings', () => {
  // The stock of the books, which has to follow a finished count just as `stockOf` does.
  const inBooks = async (product: any) => (await owner.get(`product/get/${product.id}`)).quantity;

  it('books the differences of the counted lines in both stocks, and takes them back', async () => {
    const bolts = await owner.post('product/save', { name: 'Bolts', category: goods.category });
    await receive(await bill(invoiceLine(goods, 5, 700), invoiceLine(screws, 4, 10)));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // The sheet lists products without stock too, and -1 marks what nobody has counted yet. A 0
    // has to stay distinct from that, because it is a count that found nothing.
    expect(count.items).toMatchObject([
      { initialQuantity: 5, unitPrice: 700, quantity1: -1, finalQuantity: -1 },
      { initialQuantity: 4 },
      { initialQuantity: 0, unitPrice: 0 },
    ]);
    // May see the sheet but no prices: the quantity is there and the price is 0.
    const reader = server.member(Permission.StockTaking_View);
    expect((await reader.get(`stockTaking/get/${count.id}`)).items[0]).toMatchObject({
      initialQuantity: 5,
      unitPrice: 0,
    });
    const counted = (price: number) => ({
      ...count,
      items: [
        { product: goods, initialQuantity: 5, finalQuantity: 3 },
        // Left out is not counted.
        { product: screws, initialQuantity: 4 },
        { product: bolts, initialQuantity: 0, finalQuantity: 2, unitPrice: price },
      ],
    });
    const outside = { ...counted(30), dateTime: '2027-04-01T00:00:00' };
    expect(await refusal('stockTaking/save', outside)).toBe('Date-Outside-Fiscal-Year');
    // The two bolts were found without ever having been bought. They can't be booked at a price of
    // 0, so the refusal names them.
    expect(await refusal('stockTaking/finish', counted(0))).toContain('Bolts');
    // The document comes to 1460: two lost boxes at 700 make 1400 and two found bolts at 30 make
    // 60. The screws were left out and stay at 4, with no entry for them.
    const { document } = await owner.post('stockTaking/finish', counted(30));
    expect([document.debit, await inBooks(goods), await stockOf(central)]).toEqual([
      1460,
      3,
      { Nails: 3, Screws: 4, Bolts: 2 },
    ]);
    expect(await refusal('stockTaking/save', counted(30))).toBe('Stock-Taking-Is-Finished');

    // Opening the count again removes its document and what it had moved, so the bolts leave the
    // list altogether. Deleting a finished count takes the same things back, as the end of the
    // test shows.
    expect(await owner.post(`stockTaking/start/${count.id}`)).toMatchObject({ finished: false, document: null });
    expect([await inBooks(goods), await stockOf(central)]).toEqual([5, { Nails: 5, Screws: 4 }]);
    await owner.post('stockTaking/finish', counted(30));
    await owner.delete(`stockTaking/delete/${count.id}`);
    expect(await inBooks(bolts)).toBe(0);
  });

  it('keeps the warehouse in its document when a bill that comes in late changes what was lost', async () => {
    await receive(await bill(invoiceLine(goods, 5, 700)));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    const items = [{ product: goods, initialQuantity: 5, finalQuantity: 3 }];
    const { document } = await owner.post('stockTaking/finish', { ...count, items });
    // Gives the amount and the warehouse of each line of the document. It has two, the loss and
    // its other side, hence the two equal pairs.
    const lines = async () => {
      const { transactions } = await owner.get(`document/get/${document.id}`);
      return transactions.map(({ amount, warehouse }: any) => [amount, warehouse?.name]);
    };
    expect(await lines()).toEqual(Array(2).fill([1400, 'Central']));
    const late = { dateTime: day('04-01') };
    // This bill is dated before the other one, so its boxes at 100 are now the first to be used
    // up. The two lost boxes cost 2 × 100 = 200 instead of 1400, and when the document is written
    // anew for that, it has to keep the warehouse.
    await owner.post('bill/saveApproved', invoiceBody(traders.vendor, [invoiceLine(goods, 5, 100)], late));
    expect(await lines()).toEqual(Array(2).fill([200, 'Central']));
  });

  it('counts goods that were sold before they came at what they cost, and names all at once that have no price', async () => {
    const typed = { category: goods.category, purchaseCost: 10 };
    const [cola, bolts, nuts] = [
      await owner.post('product/save', { ...typed, name: 'Cola' }),
      await owner.post('product/save', { category: goods.category, name: 'Bolts' }),
      await owner.post('product/save', { category: goods.category, name: 'Nuts' }),
    ];
    // Five are bought at 28 and eleven sold, so the books stand at -6 and no bought piece is left
    // to take a price from. The count still proposes 28, what they last cost, and not the 10 typed
    // at the product.
    await bill(invoiceLine(cola, 5, 28));
    await sale(invoiceLine(cola, 11, 40));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    const lines = count.items.filter(({ product }: any) => [cola.id, bolts.id, nuts.id].includes(product.id));
    expect(lines.map(({ unitPrice }: any) => unitPrice)).toEqual([28, 0, 0]);
    const items = lines.map((line: any) => ({ ...line, finalQuantity: 4 }));
    // Spreads the same fields over all three lines, so that one call can try them without a price
    // and the next with one.
    const finish = (priced: object) =>
      refusal('stockTaking/finish', {
        ...count,
        items: items.map((line: any) => ({ ...line, ...priced })),
        asksFirst: true,
      });
    // Both products without a price are named in one message. Cola doesn't appear there, as it has
    // its 28, and the question about it comes only when the prices are settled.
    expect(await finish({})).toMatch(/: Bolts\u200f، Nuts\./);
    // Nobody answers a question before the prices are there.
    expect(await finish({ unitPrice: 3 })).toMatch(/^Asks-First-.*: Cola\./);
  });

  it('counts goods by what a whole piece costs, where a thousandth of one is left', async () => {
    // Of two boxes 0.001 is left, worth 1.6. A price worked out from a value rounded to 2 would be
    // 2000, so the share has to stay unrounded for the 1600 to come out.
    await bill(invoiceLine(goods, 2, 1600));
    await sale(invoiceLine(goods, 1.999, 2000));
    const [line] = (await owner.post('stockTaking/create', { warehouseId: central.id })).items;
    expect(line.unitPrice).toBe(1600);
  });

  it('leaves uncounted, once it is reopened, what nobody counted and was booked as gone', async () => {
    await receive(await bill(invoiceLine(goods, 5, 700), invoiceLine(screws, 4, 10)));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // Both lines end at 0, but only the nails are marked as gone without having been counted. The
    // stock treats them alike, while the sheet has to remember which is which.
    const items = count.items.map((line: any) => ({ ...line, finalQuantity: 0, gone: line.product.id === goods.id }));
    await owner.post('stockTaking/finish', { ...count, items });
    expect(await stockOf(central)).toEqual({ Nails: 0, Screws: 0 });
    const reopened = await owner.post(`stockTaking/start/${count.id}`);
    // The line that was taken for gone returns to -1, and the screws keep the 0 that somebody
    // counted. Finished like this, the count leaves the 5 boxes of nails alone and takes the
    // screws out again.
    expect(reopened.items).toMatchObject([{ finalQuantity: -1, gone: false }, { finalQuantity: 0 }]);
    await owner.post('stockTaking/finish', reopened);
    expect(await stockOf(central)).toEqual({ Nails: 5, Screws: 0 });
  });

  it('asks before it finishes a count of a day that is still to come', async () => {
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // Replaces the date alone; timers keep running, as the requests may wait for them. With today
    // at 07-02, the count of 08-02 lies ahead. The real clock is put back at the end, since the
    // following tests share it.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(day('07-02')) });
    expect(await refusal('stockTaking/finish', { ...count, dateTime: day('08-02'), asksFirst: true })).toContain(
      'Asks-First-تاریخ انبارگردانی',
    );
    vi.useRealTimers();
  });

  it('compares what lies on two shelves once', async () => {
    await receive(await bill(invoiceLine(goods, 15, 700)));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    const found = (...shelves: number[]) =>
      shelves.map((finalQuantity) => ({ product: goods, initialQuantity: 15, finalQuantity }));
    const finish = (items: object[]) => owner.post('stockTaking/finish', { ...count, items });
    // Both lines expect the same 15 boxes, once each. The joined line must add what was found, 10
    // + 5, but not what was expected, or 15 boxes would be booked as lost.
    expect(await finish(found(10, 5))).toMatchObject({ items: [{ initialQuantity: 15, finalQuantity: 15 }] });
    expect([await inBooks(goods), await stockOf(central)]).toEqual([15, { Nails: 15 }]);
    await owner.post(`stockTaking/start/${count.id}`);
    // The third shelf was not counted and its -1 must not enter the sum: 10 + 3 = 13.
    await finish(found(10, 3, -1));
    expect([await inBooks(goods), await stockOf(central)]).toEqual([13, { Nails: 13 }]);
  });

  it('asks before it books what was sold without a receipt, or moved since the count began', async () => {
    await receive(await bill(invoiceLine(goods, 36, 700)));
    const sold = await sale(invoiceLine(goods, 2, 900));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // Expects 36 and asks first unless told otherwise. Success shows as the JSON of the count,
    // which is why some answers below are parsed.
    const finish = (finalQuantity: number, initialQuantity = 36, more: object = { asksFirst: true }) =>
      refusal('stockTaking/finish', {
        ...count,
        items: [{ product: goods, initialQuantity, finalQuantity, unitPrice: 700 }],
        ...more,
      });
    // Two boxes were sold without a receipt, so the books already have 34. Booking the difference
    // of 2 as lost would take them a second time, down to 32.
    expect(await finish(34)).toMatch(/^Asks-First-.*بدون رسید.*: Nails\.[^\n]*$/);
    // Both at once: a "Yes" answers them together.
    expect(await finish(35, 37)).toMatch(/^Asks-First-.*بدون رسید.*: Nails\..*\n.*تغییر کرده.*: Nails\./);
    // The receipt lowers the warehouse to 34, so the 36 that the count began with no longer hold.
    // With 34 expected and 34 found there is no difference, and nothing is asked.
    await receive(sold);
    expect(await finish(34)).toMatch(/^Asks-First-.*تغییر کرده.*: Nails\./);
    expect(JSON.parse(await finish(34, 34)).finished).toBe(true);
    expect([await inBooks(goods), await stockOf(central)]).toEqual([34, { Nails: 34 }]);

    await owner.post(`stockTaking/start/${count.id}`);
    // Goods may have left and come while they were counted, so that more is found than was expected, or just as much.
    for (const found of [37, 36]) expect(await finish(found)).toMatch(/^Asks-First-.*تغییر کرده.*: Nails\./);
    // Who was asked already may go on.
    expect(JSON.parse(await finish(33, 36, {})).finished).toBe(true);
  });

  it('compares a count with what lay there on its day', async () => {
    await receive(await bill(invoiceLine(goods, 50, 700)));
    const sold = await sale(invoiceLine(goods, 10, 900));
    // The goods leave on 05-09, so the warehouse holds 50 up to 05-08 and 40 afterwards. The test
    // compares counts on either side of that day.
    await owner.post('warehouseReceipt/save', { ...(await create(sold)), dateTime: day('05-09') });
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    const held = async (more: object) =>
      owner.post('stockTaking/getInitialQuantity', { warehouseId: central.id, productIds: [goods.id], ...more });
    expect(count.items[0].initialQuantity).toBe(40);
    // Without a date the answer is the stock after all receipts, and with one it is that at the
    // end of the given day.
    expect([await held({}), await held({ dateTime: day('05-08') })]).toMatchObject([
      [{ quantity: 40 }],
      [{ quantity: 50 }],
    ]);
    const counted = (initialQuantity: number, finalQuantity: number) => ({
      ...count,
      dateTime: day('05-08'),
      asksFirst: true,
      items: [{ product: goods, initialQuantity, finalQuantity, unitPrice: 700 }],
    });
    // Who counted on a later day than that of the count would book as lost what had left by then.
    for (const [expected, found] of [
      [40, 50],
      [50, 40],
    ]) {
      // In the first case the expected 40 is not what lay there on 05-08. In the second the
      // expectation of 50 is right, but the 40 found are just what is left after the receipt of
      // the next day.
      expect(await refusal('stockTaking/finish', counted(expected, found))).toMatch(
        /^Asks-First-.*تغییر کرده.*: Nails/,
      );
    }
    // Agrees with the stock of its own day, so it passes without a question and books nothing. The
    // 10 boxes that left later are still gone at the end.
    await owner.post('stockTaking/finish', counted(50, 50));
    expect([await inBooks(goods), await stockOf(central)]).toEqual([40, { Nails: 40 }]);
  });

  it('asks before papers from before a count bring or take what it has booked', async () => {
    const started = await owner.post('stockTaking/create', { warehouseId: central.id });
    const finish = (initialQuantity: number) =>
      owner.post('stockTaking/finish', {
        ...started,
        dateTime: day('05-10'),
        items: [{ product: goods, initialQuantity, finalQuantity: 10, unitPrice: 700 }],
      });
    // The count finds 10 boxes where none were expected and books them. A bill from before that
    // day probably brings the same boxes on paper, and they would then be there twice.
    await finish(0);
    const asksFirst = true;
    const bought = (quantity: number, more: object = {}) =>
      invoiceBody(traders.vendor, [invoiceLine(goods, quantity, 700)], { asksFirst, ...more });
    // The question names the product, the count and the warehouse. The dot stands for the number
    // of the count, whatever digit that is.
    const question = /^Asks-First-.*: Nails \(انبارگردانی . - Central\)\./;
    expect(await refusal('bill/saveApproved', bought(10))).toMatch(question);
    // Who may not see the warehouse isn't told of its count.
    const { PurchaseInvoice_Save: save, PurchaseInvoice_Change_Price: price } = Permission;
    const local = server.member(save, price, Permission.PurchaseInvoice_Change_Status, Permission.Warehouse_Limit);
    const limitations = JSON.stringify([{ type: AccessLimitationType.Warehouse, codes: [shop.code] }]);
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, local.userId);
    expect(await refusal('bill/saveApproved', bought(10), local)).toMatch(/^Asks-First-.*: Nails\./);
    // A bill of the day of the count is asked about like an earlier one.
    expect(await refusal('bill/saveApproved', bought(10, { dateTime: day('05-10') }))).toMatch(question);
    await owner.post('shareHolder/save', [{ contact: traders.vendor, sharePercent: 100 }]);
    const accounts = await owner.get('account/list');
    const account = accounts.find((one: any) => one.accountType === AccountType.Inventory);
    const opened = {
      account,
      product: goods,
      quantity: 10,
      balance: 500,
      currencyRate: 1,
      type: TransactionType.Debit,
    };
    const section = { itemType: Section.Inventory, items: [opened] };
    // An opening balance lies before the count, so it can hold the same goods. With the shop as
    // their warehouse it passes, because the count was made in the other one. The empty opening
    // then clears the way for the next steps.
    expect(await refusal('openingBalance/update', { ...section, asksFirst })).toMatch(question);
    const elsewhere = [{ ...opened, warehouse: shop }];
    await owner.post('openingBalance/update', { ...section, items: elsewhere, asksFirst });
    await owner.post('openingBalance/update', { ...section, items: [] });

    // Sent without `asksFirst`, the bill is saved at once. Its receipt still asks, as it brings
    // the goods into the warehouse that was counted.
    const receipt = await create(await bill(invoiceLine(goods, 10, 700)));
    expect(await refusal('warehouseReceipt/save', { ...receipt, asksFirst })).toMatch(question);
    const lines = [{ product: goods, quantity: 10, warehouse: central }];
    // The mark identifies the request, so that sending it again can be told from a second receipt
    // for the same invoice.
    const quick = { ...receipt, items: lines, requestMark: 'quick' };
    const asked = await refusal('warehouseReceipt/quick', { ...quick, asksFirst });
    expect(asked).toMatch(question);
    // Who has said yes and got no answer sends it once more as at first, and needs no right to delete for that.
    const keeper = server.member(Permission.WarehouseReceipt_Save, Permission.PurchaseInvoice_View);
    // Sends the very question back as the answer. The repetition after it has the same mark but no
    // answer, and it must return the saved receipt instead of asking again or making a second one.
    const [saved] = await keeper.post('warehouseReceipt/quick', { ...quick, asksFirst: [questionIn(asked)] });
    expect(await keeper.post('warehouseReceipt/quick', { ...quick, asksFirst })).toMatchObject([{ id: saved.id }]);
    // Both stocks show what the question warns about: 10 from the count and 10 from the bill.
    expect([await inBooks(goods), await stockOf(central)]).toEqual([20, { Nails: 20 }]);

    // None of these changes what the count has found.
    await owner.post('warehouseReceipt/save', { ...saved, dateTime: day('05-03'), notes: 'Ramp 2', asksFirst });
    // Dated after the count, this bill can't hold what was found then. The sale that follows takes
    // goods out where the count had found more, so it passes too.
    await owner.post('bill/saveApproved', bought(5, { dateTime: day('05-11') }));
    await owner.post('sales/saveApproved', invoiceBody(traders.customer, [invoiceLine(goods, 5, 900)], { asksFirst }));

    // The way that the question names.
    await owner.post(`stockTaking/start/${started.id}`);
    // Finished again with 10 expected and 10 found, the count has nothing left to book. The books
    // come to 10 + 5 - 5 = 10 and the warehouse to the 10 of the receipt.
    await finish(10);
    expect([await inBooks(goods), await stockOf(central)]).toEqual([10, { Nails: 10 }]);
  });

  it('asks before goods leave once more that a count has missed, but not for what leaves after it', async () => {
    const received = await receive(await bill(invoiceLine(goods, 10, 700)));
    const started = await owner.post('stockTaking/create', { warehouseId: central.id });
    // The reverse of the case before: 6 of 10 boxes are missing and booked as lost. A sale from
    // before the count may well be the reason for them.
    const items = [{ product: goods, initialQuantity: 10, finalQuantity: 4 }];
    await owner.post('stockTaking/finish', { ...started, dateTime: day('05-10'), items });
    const sold = (dateTime: string) =>
      refusal(
        'sales/saveApproved',
        invoiceBody(traders.customer, [invoiceLine(goods, 1, 900)], { dateTime, asksFirst: true }),
      );
    const question = /^Asks-First-.*: Nails \(/;
    expect(await sold(day('05-09'))).toMatch(question);
    // A sale on the day of the count isn't asked about, while a bill of the same day is in the
    // test before this one.
    expect(await sold(day('05-10'))).not.toMatch(question);
    expect(
      await refusal('warehouseReceipt/save', { ...transfer(goods, 1, { dateTime: day('05-09') }), asksFirst: true }),
    ).toMatch(question);
    // Removing the receipt would take 10 boxes out once more, though the count has booked 6 of
    // them as gone. The answer to questions is asked for in the address here, as the body is a
    // plain list of ids.
    expect(await refusal('warehouseReceipt/delete?asksFirst=true', [received.id])).toMatch(question);
    // Saved without a question, the sale has no receipt yet. The repair that would make one runs
    // into the same count and asks as well.
    await sale(invoiceLine(goods, 1, 900));
    const missing = { warehouseId: central.id };
    expect(await refusal('updater/createWarehouseReceipts?asksFirst=true', missing)).toMatch(question);
  });

  it('tells which count stands in the way where no stock may fall below zero, and on which day', async () => {
    await forbidNegative();
    // The books and the warehouses each have a setting of their own, and both are needed: the
    // sales below fail by the first and the transfer by the second.
    await owner.post('setting/updateInvoiceSetting', { allowNegativeQuantity: false });
    await receive(await bill(invoiceLine(goods, 10, 700), invoiceLine(screws, 2, 10)));
    const { id } = await owner.post('stockTaking/create', { warehouseId: central.id });
    // The count takes all 10 boxes of nails away and adds 3 screws to the 2 that were there.
    const items = [
      { product: goods, initialQuantity: 10, finalQuantity: 0 },
      { product: screws, initialQuantity: 2, finalQuantity: 5, unitPrice: 10 },
    ];
    await owner.post('stockTaking/finish', { id, dateTime: day('06-10'), items });
    const asksFirst = true;
    const sell = (dateTime: string, quantity = 4) =>
      refusal(
        'sales/saveApproved',
        invoiceBody(traders.customer, [invoiceLine(goods, quantity, 900)], { dateTime, asksFirst }),
      );
    // One pattern serves the refusals of invoices and of warehouse receipts. The second line,
    // which names the count, is what the user needs: the goods were there on 06-01, and it is the
    // later count that leaves none for the sale.
    const hint = /^Not-Enough-Quantity-\w+-Items-0\n.*: Nails \(انبارگردانی ۱ - Central\)\./;
    expect(await sell(day('06-01'))).toMatch(hint);
    // After the count the goods are simply missing, so the plain refusal comes without the hint.
    // The same goes for 11 boxes before it, as there were just 10.
    expect(await sell(day('06-11'))).toBe('Not-Enough-Quantity-Invoice-Items-0');
    // More than was there before the count.
    expect(await sell(day('06-01'), 11)).toBe('Not-Enough-Quantity-Invoice-Items-0');
    expect(await refusal('warehouseReceipt/save', { ...transfer(goods, 4), asksFirst })).toMatch(hint);

    // Sends off 5 screws, 3 of which exist through the count alone. Without it the warehouse would
    // be at 2 - 5 = -3 on 06-12, the day that the refusal gives in the Persian calendar.
    await owner.post('warehouseReceipt/save', transfer(screws, 5, { dateTime: day('06-12') }));
    expect(await refusal(`stockTaking/start/${id}`)).toContain('Screws (Central - ۱۴۰۵/۰۳/۲۲)');
  });

  it('asks before an earlier count is changed from which a later one has started, but not when it is put back', async () => {
    await receive(await bill(invoiceLine(goods, 3, 700)));
    // Makes and finishes a count, and returns the body it has sent, so that the test can send
    // exactly the same or a slightly changed one later.
    const count = async (date: string, initialQuantity: number, finalQuantity: number) => {
      const { id } = await owner.post('stockTaking/create', { warehouseId: central.id });
      const items = [{ product: goods, initialQuantity, finalQuantity, unitPrice: 700 }];
      const body = { id, dateTime: day(date), items, asksFirst: true };
      await owner.post('stockTaking/finish', body);
      return body;
    };
    const first = await count('05-10', 3, 2);
    // The second one finds what it expects, and is just as wrong without the first.
    const second = await count('05-20', 2, 2);
    const question = /^Asks-First-.*: Nails \(انبارگردانی . - Central\)\./;
    // The second count found the 2 boxes it expected, but that expectation rests on the one box
    // that the first has booked as lost. Opening or deleting the first would put 3 there again, so
    // both ask.
    expect(await refusal(`stockTaking/start/${first.id}?asksFirst=true`)).toMatch(question);
    expect((await owner.send('DELETE', `stockTaking/delete/${first.id}?asksFirst=true`)).body).toMatch(question);
    // No other count follows the second one, so it can be opened and finished without a question.
    await owner.post(`stockTaking/start/${second.id}?asksFirst=true`);
    await owner.post('stockTaking/finish', second);

    await owner.post(`stockTaking/start/${first.id}`);
    // A result of 1 instead of 2 would change what the second count started from. Put back with
    // its old figures, the first one passes, as the stock between the two is then the same as
    // before.
    expect(await refusal('stockTaking/finish', { ...first, items: [{ ...first.items[0], finalQuantity: 1 }] })).toMatch(
      question,
    );
    await owner.post('stockTaking/finish', first);
    expect([await inBooks(goods), await stockOf(central)]).toEqual([2, { Nails: 2 }]);
  });

  it('joins what two people count side by side, and asks about a line that both have touched', async () => {
    await receive(await bill(invoiceLine(goods, 5, 50), invoiceLine(screws, 4, 50)));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    /** Saves a count as it was read, with other figures for one product. */
    const counted = (product: { id: number }, quantity: number, field = 'finalQuantity') => {
      const items = count.items.map((line: any) =>
        line.product.id === product.id ? { ...line, [field]: quantity } : line,
      );
      const now = { ...count, items };
      // Sends the whole sheet together with the list of what differs from the sheet as it was
      // read. From that the server can tell a figure that somebody typed from one that is merely
      // old.
      return { path: 'stockTaking/save', body: { ...now, touched: touchedParts([partsOf(count)], partsOf(now)) } };
    };
    // The second sheet still has -1 for the nails, as it was read before the first was saved.
    // Since that line isn't among its touched parts, the 3 stays.
    for (const { path, body } of [counted(goods, 3), counted(screws, 6)]) await owner.post(path, body);
    const both = { items: [{ finalQuantity: 3 }, { finalQuantity: 6 }] };
    expect(await owner.get(`stockTaking/get/${count.id}`)).toMatchObject(both);
    // Who has counted the same changes nothing.
    await owner.post('stockTaking/save', counted(goods, 3).body);
    // Started from the same old sheet, this one sets 2 where 3 was saved meanwhile. The refusal
    // names the product and the figure that is stored now.
    const again = counted(goods, 2);
    expect(await refusal(again.path, again.body)).toMatch(/^Figures-Saved-Meanwhile-.+\nNails \(3\)$/);
    // Counting twice, each fills in a column; who takes the goods to be gone didn't know of that.
    await owner.post('stockTaking/save', counted(screws, 5, 'quantity1').body);
    // Columns are joined one by one: the 5 in the first, this 7 in the third and the 6 from before
    // all remain.
    const { body: third } = counted(screws, 7, 'quantity3');
    const counts = { quantity1: 5, quantity3: 7, finalQuantity: 6 };
    expect((await owner.post('stockTaking/save', third)).items[1]).toMatchObject(counts);
    // Marking the goods as gone speaks about the whole line, so it collides with any figure in it.
    // The answer lists the stored ones.
    const gone = counted(screws, 0);
    for (const line of gone.body.items) line.gone = line.product.id === screws.id;
    expect(await refusal(gone.path, gone.body)).toMatch(/\nScrews \(5\/7\/6\)$/);
    // Who got no answer to the 3 puts the line back as it was read.
    const known = [count, counted(goods, 3).body].map(partsOf);
    // Two states are known here, the sheet as it was read and the one that was sent without an
    // answer. The stored 3 is found in the second, so setting it back to -1 overwrites nobody
    // else's work.
    await owner.post('stockTaking/save', { ...count, touched: touchedParts(known, partsOf(count)) });
    expect((await owner.get(`stockTaking/get/${count.id}`)).items[0].finalQuantity).toBe(-1);
    await owner.post('stockTaking/save', counted(goods, 3).body);
    // Changes the name in the head and leaves the lines as they were first read. Only the head is
    // touched, so the figures of both people remain in spite of the old lines.
    const { items, ...head } = count;
    const renamed = { ...head, person: 'Ali', items };
    const body = { ...renamed, touched: touchedParts([partsOf(count)], partsOf(renamed)) };
    expect(await owner.post('stockTaking/save', body)).toMatchObject({ person: 'Ali', ...both });
    // Who had no answer knows by then what he or she has sent, and was perhaps asked before.
    const read = await owner.get(`stockTaking/get/${count.id}`);
    const finish = (more: object) => owner.post('stockTaking/finish', { ...read, requestMark: 'finish', ...more });
    // The first request finishes the count. The second has the same mark but other touched parts
    // and asks first, and it must still get the finished count as its answer.
    await finish({ touched: {} });
    const repeated = { touched: touchedParts([partsOf(count)], partsOf(read)), asksFirst: true };
    expect(await finish(repeated)).toMatchObject({ finished: true, ...both });
  });

  it('keeps no product from being deleted of which nothing was expected or counted', async () => {
    await receive(await bill(invoiceLine(goods, 5, 50)));
    const make = (name: string) => owner.post('product/save', { name, category: goods.category });
    const [mistake, counted, late] = [await make('Washer'), await make('Nut'), await make('Pin')];
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // Two of the new products are counted as 0 in this copy, while the third stays at -1. The
    // server learns of it only when the count is finished.
    const items = count.items.map((line: any) =>
      [mistake.id, counted.id].includes(line.product.id) ? { ...line, finalQuantity: 0 } : line,
    );
    // Being listed on an open sheet is no use of a product, so it is offered for deletion and can
    // be deleted.
    expect(await owner.get('product/getWithoutTransactionProducts')).toContain(mistake.id);
    await owner.post('product/delete', [mistake.id]);
    // The sheet on somebody's screen still has the line.
    await owner.post('stockTaking/finish', { ...count, items });
    await owner.post('product/delete', [late.id]);
    const left = (await owner.get(`stockTaking/get/${count.id}`)).items.map((line: any) => line.product.id);
    // The deleted product is skipped although the request still had its line, and the uncounted
    // one could be deleted even after the end. The one that was counted as 0 stays and is
    // protected from then on, like the goods with stock. Both sides are sorted the same way, so
    // the order of the ids doesn't matter.
    expect(left.toSorted()).toEqual([goods.id, screws.id, counted.id].toSorted());
    for (const { id } of [goods, counted]) {
      expect(await refusal('product/delete', [id])).toContain('Unable-To-Delete');
    }
  });

  it('joins the sheets of two people, which lack each other’s goods', async () => {
    await receive(await bill(invoiceLine(goods, 5, 50), invoiceLine(screws, 4, 50)));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // Sends a sheet with the line of a single product, where the other test sends them all. The
    // touched parts still compare it with the complete sheet it came from.
    const saved = (base: any, product: { id: number }, finalQuantity: number) => {
      const items = base.items.filter((line: any) => line.product.id === product.id);
      const now = { ...base, items: items.map((line: any) => ({ ...line, finalQuantity })) };
      return { ...now, touched: touchedParts([partsOf(base)], partsOf(now)) };
    };
    // Neither sheet has the other's product, and a missing line must not delete what the other
    // person has counted.
    for (const body of [saved(count, goods, 3), saved(count, screws, 6)]) await owner.post('stockTaking/save', body);
    const both = await owner.get(`stockTaking/get/${count.id}`);
    const quantities = new Map(both.items.map((line: any) => [line.product.id, line.finalQuantity]));
    expect(quantities).toEqual(
      new Map([
        [goods.id, 3],
        [screws.id, 6],
      ]),
    );
    // Who knows what somebody has counted may leave it out, but not what was corrected since.
    await owner.post('stockTaking/save', saved(both, goods, 2));
    // This sheet leaves out the nails, and the 3 it knew of has become 2 since. Leaving them out
    // would drop a figure that its sender has never seen.
    expect(await refusal('stockTaking/save', saved(both, screws, 7))).toMatch(/^Figures-Saved-Meanwhile/);
  });

  it('asks which numbered pieces are missing', async () => {
    const available = () => owner.post('product/getAvailableSerialNumbers', { productId: goods.id });
    const numbers = { unit: 'piece', serialNumbers: ['T1', 'T2', 'T3'] };
    // Three numbered pieces are a quarter of a box. They are bought before the setting is switched
    // on, and their numbers count from then on.
    await receive(await bill(invoiceLine(goods, 3, 50, numbers)));
    await owner.post('setting/updateInvoiceSetting', { enableSerialNumber: true });
    // Begun before any other count but finished much later, to see whether it knows what was
    // missed in between.
    const begunFirst = await owner.post('stockTaking/create', { warehouseId: central.id });
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    const found = (serialNumbers: string[]) => ({
      ...count,
      items: [{ product: goods, initialQuantity: 3 / 12, finalQuantity: 0.1667, serialNumbers }],
    });
    // From 3 pieces to 0.1667 of a box, which is 2 pieces, exactly one is missing. No number is
    // too few and two are too many.
    expect(await refusal('stockTaking/finish', found([]))).toBe('StockTakingItem-0-Name-Serial-Numbers');
    expect(await refusal('stockTaking/finish', found(['T1', 'T2']))).toContain('Too-Many-Serial-Numbers');
    await owner.post('stockTaking/finish', found(['T2']));
    expect(await available()).toEqual(['T1', 'T3']);
    const next = await owner.post('stockTaking/create', { warehouseId: central.id });
    // Finds a third piece where two were expected. Just one was missed before, so it can only be
    // T2, and nobody has to name it.
    const items = [{ product: goods, initialQuantity: 2 / 12, finalQuantity: 3 / 12, unitPrice: 600 }];
    await owner.post('stockTaking/finish', { ...next, items });
    expect(await available()).toEqual(['T1', 'T2', 'T3']);
    await owner.post(`stockTaking/start/${next.id}`);
    // When this count began, nothing had been missed yet.
    await owner.post('stockTaking/finish', { ...begunFirst, items });
    // Here the same difference doesn't bring T2 back, because the count that missed it was made
    // after this one began.
    expect(await available()).toEqual(['T1', 'T3']);
    await owner.post(`stockTaking/start/${begunFirst.id}`);
    // Whoever starts over names them anew.
    expect((await owner.post(`stockTaking/start/${count.id}`)).items[0].serialNumbers).toEqual([]);
    expect(await available()).toEqual(['T1', 'T2', 'T3']);

    // Of two that are missed, nobody knows which one is found first.
    const counted = async (initialQuantity: number, finalQuantity: number, serialNumbers: string[] = []) => {
      const { id } = await owner.post('stockTaking/create', { warehouseId: central.id });
      const line = { product: goods, unitPrice: 600, serialNumbers };
      const twelfths = { initialQuantity: initialQuantity / 12, finalQuantity: finalQuantity / 12 };
      await owner.post('stockTaking/finish', { id, dateTime: count.dateTime, items: [{ ...line, ...twelfths }] });
      return available();
    };
    // Two pieces are missed at once and one is found again. It could be either, so neither number
    // becomes available until somebody names it.
    expect(await counted(3, 1, ['T2', 'T3'])).toEqual(['T1']);
    expect(await counted(1, 2)).toEqual(['T1']);
    // Whoever sells it has it in the hand, and reads its number.
    const sold = (serial: string) => ({
      ...invoiceBody(traders.customer, [invoiceLine(goods, 1, 90, { unit: 'piece', serialNumbers: [serial] })]),
      dateTime: count.dateTime,
    });
    const { id: saleId } = await owner.post('sales/saveApproved', sold('T2'));
    // One of the two missing pieces was found and sold as T2, so the other is still missing and
    // its number can't be sold.
    expect(await refusal('sales/saveApproved', sold('T3'))).toContain('T3');
    // Sold meanwhile, it is not missing.
    expect(await refusal('stockTaking/finish', found(['T2']))).toBe('StockTakingItem-0-Name-Serial-Numbers');
    // It comes back by it, also once another piece was sold without its number.
    const { id: plainId } = await owner.post('sales/saveApproved', {
      ...sold(''),
      items: [invoiceLine(goods, 1 / 12, 90)],
    });
    const back = await owner.post('salesReturn/saveApproved', sold('T2'));
    await owner.post('salesReturn/delete', [back.id]);
    await owner.post('sales/delete', [plainId]);
    // The newest count is the one that has found a piece again. It is opened and finished once
    // more to see that it gives the same result after the sale, the return and the deletions.
    const { id: recount } = (await owner.post('stockTaking/list', { sort: [{ selector: 'id', desc: true }] })).data[0];
    const line = { product: goods, unitPrice: 600, initialQuantity: 1 / 12, finalQuantity: 2 / 12 };
    await owner.post(`stockTaking/start/${recount}`);
    await owner.post('stockTaking/finish', { id: recount, items: [line] });
    expect(await available()).toEqual(['T1']);
    await owner.post('sales/delete', [saleId]);
    // The sale of T2 is gone and the last missing piece is found, so nothing is left to doubt and
    // all three numbers are available.
    expect(await counted(2, 3)).toEqual(['T1', 'T2', 'T3']);
  });

  it('keeps the pieces without numbers that a count has missed', async () => {
    await owner.post('setting/updateInvoiceSetting', { enableSerialNumber: true });
    const numbered = await bill(invoiceLine(screws, 1, 50, { serialNumbers: ['T1'] }));
    const plain = await bill(invoiceLine(screws, 1, 50));
    const count = await owner.post('stockTaking/create', { warehouseId: central.id });
    // One of two screws is missing and no number is asked for, because it can be the one without a
    // number.
    const items = [{ product: screws, initialQuantity: 2, finalQuantity: 1 }];
    await owner.post('stockTaking/finish', { ...count, items });
    // Deleting that bill, changing it to other goods or giving its screw a number would each leave
    // only numbered pieces, and the missing one would have to be one of them. All three are
    // refused and name the product.
    for (const [path, body] of [
      ['bill/delete', [plain.id]],
      ['bill/saveApproved', { ...plain, items: [invoiceLine(goods, 1, 50)] }],
      ['bill/saveApproved', { ...plain, items: [invoiceLine(screws, 1, 50, { serialNumbers: ['T2'] })] }],
    ]) {
      expect(await refusal(path, body)).toContain('«Screws»');
    }
    // A note on the other bill changes no piece, so it passes.
    await owner.post('bill/saveApproved', { ...numbered, note: 'Paid in cash' });
    await owner.post(`stockTaking/start/${count.id}`);
    await owner.post('bill/delete', [plain.id]);
    // With the plain bill gone, the one piece left has a number, and the same count now has to say
    // it.
    expect(await refusal('stockTaking/finish', { ...count, items })).toBe('StockTakingItem-0-Name-Serial-Numbers');
    // Somebody sold the piece without its number; what else is missing can be no other one.
    await sale(invoiceLine(screws, 1, 90));
    expect(await refusal('stockTaking/finish', { ...count, items })).toBe('StockTakingItem-0-Name-Serial-Numbers');
  });

  it('finds no difference in twelfths that are counted as they are shown', async () => {
    await forbidNegative();
    const pieces = invoiceLine(goods, 7, 50, { unit: 'piece' });
    await receive(await bill(pieces), shop);
    const count = await owner.post('stockTaking/create', { warehouseId: shop.id });
    // Seven pieces are 0.58333 of a box, shown as 0.5833. Typed as shown, the figure has to count
    // as the same quantity.
    count.items[0].finalQuantity = 0.5833;
    expect((await owner.post('stockTaking/finish', count)).finished).toBe(true);
    // The two parts come to 0.5833, a little less than what lies there. The shop still has to end
    // at exactly 0, and the central warehouse must be able to give seven whole pieces afterwards,
    // though neither may fall below zero.
    const items = [0.2833, 0.3].map((quantity) => ({ product: goods, quantity }));
    await owner.post(
      'warehouseReceipt/save',
      transfer(goods, 0, { warehouse: shop, destinationWarehouse: central, items }),
    );
    expect(await stockOf(shop)).toEqual({ Nails: 0 });
    await owner.post('warehouseReceipt/save', { ...(await create(await sale(pieces))), dateTime: day('06-02') });
    expect(await stockOf(central)).toEqual({ Nails: 0 });
  });

  it('leaves nothing when all pieces are sold that were counted, opened, bought or sold as parts of a box', async () => {
    await owner.post('setting/updateInvoiceSetting', { allowNegativeQuantity: false });
    // Seven pieces written as 0.5833 of a box. In pieces the test runs 7 + 7 opened, 10 more found
    // in each warehouse, 7 bought and 14 sold, which leaves the 27 of the last sale.
    const parts = { product: goods, quantity: 0.5833, unitPrice: 1200, type: TransactionType.Debit };
    await owner.post('shareHolder/save', [{ contact: traders.vendor, sharePercent: 100 }]);
    const account = { id: accountOf(server.db, AccountType.Inventory) };
    const opened = [central, shop].map((warehouse) => ({
      ...parts,
      account,
      warehouse,
      balance: 700,
      currencyRate: 1,
    }));
    await owner.post('openingBalance/update', { itemType: Section.Inventory, items: opened });
    for (const { id: warehouseId } of [central, shop]) {
      const count = await owner.post('stockTaking/create', { warehouseId });
      // 1.4167 boxes stand for 17 pieces. Added up as typed, the figures would come to 2.2501
      // boxes against the 2.25 of 27 pieces and leave 0.0001 behind, so each has to be taken for
      // its exact twelfths.
      const items = [{ ...count.items[0], finalQuantity: 1.4167 }];
      await owner.post('stockTaking/finish', { ...count, dateTime: day('04-01'), items });
    }
    await bill({ ...parts, unit: 'box' });
    await sale({ ...parts, unit: 'box' }, { ...parts, unit: 'box' });
    await sale(invoiceLine(goods, 27, 100, { unit: 'piece' }));
    expect((await owner.get(`product/get/${goods.id}`)).quantity).toBe(0);
  });
});

describe('inventories and prints', () => {
  let receipt: any;
  // Leaves 20 boxes in the books, 7 in the central warehouse and 3 in the shop; the second bill
  // has no receipt. With 10 boxes at 500 and 10 at 700, those 7 are valued at 600 each.
  beforeEach(async () => {
    receipt = await receive(await bill(invoiceLine(goods, 10, 500), invoiceLine(screws, 4, 10)));
    await bill(invoiceLine(goods, 10, 700));
    await owner.post('warehouseReceipt/save', transfer(goods, 3));
  });

  it('tells what lies where, for the year and for a period', async () => {
    const page = (action: string, options: object) => owner.post(`warehouse/${action}/${central.id}`, options);
    // The first page has one row, while the total counts both. Sorting goes by the stock of the
    // books, 20 against 4, which is a field of the product and not of the row.
    expect(
      await page('inventoryList', { take: 1, sort: [{ selector: 'product.quantity', desc: true }] }),
    ).toMatchObject({
      totalCount: 2,
      data: [{ id: goods.id, increase: 10, decrease: 3, quantity: 7, product: { quantity: 20 } }],
    });
    expect((await page('inventoryList', { filter: ['product.name', 'contains', 'scr'] })).totalCount).toBe(1);
    // The screws are listed because their 4 are below the reorder point of 5.
    expect((await page('inventoryListROP', {})).data).toMatchObject([{ id: screws.id }]);
    const between = async (start: string, end: string) =>
      (await owner.post('warehouse/inventoryList2', { warehouseId: central.id, start: day(start), end: day(end) }))[0];
    // Both ends belong to the period: the transfer of 06-01 counts as a decrease here, and the
    // receipt of 05-02 counts as an increase in the next line instead of being the opening.
    expect(await between('05-03', '06-01')).toMatchObject({ opening: 10, increase: 0, decrease: 3, quantity: 7 });
    expect(await between('05-02', '05-31')).toMatchObject({ opening: 0, increase: 10, decrease: 0, quantity: 10 });
    // 7 boxes at 600 are 4200, and 4 screws at 10 make the other 40.
    expect((await owner.get(`warehouse/inventoryAmount/${central.id}`)).sum).toBe(7 * 600 + 40);
    expect(await owner.post('warehouse/inventoryList', [goods.id])).toMatchObject([{ quantity: 7 }, { quantity: 3 }]);
    // The books have 20 boxes and the warehouses 7 + 3, so 10 are missing. The screws agree in
    // both and don't appear.
    expect(await owner.post('warehouse/differenceList', {})).toMatchObject([
      { quantity: 10, warehouseQuantity: { [central.id]: 7, [shop.id]: 3 } },
    ]);
    const scan = (place: any) => refusal('warehouse/findProductByBarcode', { warehouseId: place.id, barcode: '111' });
    expect(await scan(shop)).toBe('Product-Is-Not-In-Warehouse');
    await owner.post('warehouseReceipt/save', transfer(screws, 3));
    expect(JSON.parse(await scan(shop))).toMatchObject({ id: screws.id, quantity: 3 });
  });

  it('tells nobody what a bill has cost that is closed to him or her', async () => {
    const rights = [Permission.Warehouse_Inventory_List, Permission.PurchaseInvoice_View];
    const value = (who: TestClient) => who.send('GET', `warehouse/inventoryAmount/${central.id}`);
    const price = async (who: TestClient) =>
      (await who.post('product/getCogsResult', { idList: [goods.id], quantityList: [1] }))[0].cogs[0].price;
    // A typed cost that differs from the prices of the bills, so that the answers show which of
    // the two a member was given.
    await owner.post('product/save', { id: goods.id, purchaseCost: 555 });
    const buyer = server.member(...rights);
    // With a view of all purchase bills this member gets the value and the 500 of the oldest bill.
    // The next one sees only some of them, is refused the value and gets the typed 555.
    expect([(await value(buyer)).statusCode, await price(buyer)]).toEqual([200, 500]);
    const ofSome = server.member(...rights, Permission.StockTaking_Save, Permission.PurchaseInvoice_Limit);
    expect([(await value(ofSome)).statusCode, await price(ofSome)]).toEqual([401, 555]);
    // Starts a count to read the price it proposes, and deletes it at once so that the next one
    // begins from the same state.
    const counted = async (who: TestClient) => {
      const { id, items } = await who.post('stockTaking/create', { warehouseId: central.id });
      await owner.delete(`stockTaking/delete/${id}`);
      return items.find(({ product }: any) => product.id === goods.id).unitPrice;
    };
    // The owner's count begins with the price of the layer that is taken next.
    expect([await counted(owner), await counted(ofSome)]).toEqual([500, 555]);
  });

  it('gives the last piece of a box its share of the value, whole', async () => {
    const box = await owner.post('product/save', { ...goods, id: 0, code: '', name: 'Box' });
    await receive(await bill(invoiceLine(box, 1, 120_000_000)));
    // Eleven of twelve pieces leave, so 1/12 of a box worth 120,000,000 remains, which is
    // 10,000,000 on top of the 4240 from the preparation.
    await receive(await sale(invoiceLine(box, 11, 15_000_000, { unit: 'piece' })));
    const { data } = await owner.post(`warehouse/inventoryList/${central.id}`, { filter: ['id', '=', box.id] });
    const pieces = (quantity: number) => expect(quantity * 12).toBeCloseTo(1, 9);
    [data[0].quantity, data[0].product.quantity].forEach(pieces);
    expect((await owner.get(`warehouse/inventoryAmount/${central.id}`)).sum).toBe(7 * 600 + 40 + 10_000_000);
    const period = { start: day('03-21'), end: day('12-31'), projectId: 0 };
    const report = unpackRows<any>(await owner.post('report/getInventory', period));
    const row = report.find(({ product }) => product.id === box.id);
    pieces(row.quantity);
    // Dividing the amount by the quantity must give the price of a box back. A quantity rounded to
    // 0.0833 would give about 120,048,019.
    expect(row.amount / row.quantity).toBeCloseTo(120_000_000, 3);
  });

  it('prints and exports', async () => {
    const text = async (name: string, body: object) =>
      (await printed(owner, `print/${name}`, { ...body, tableSetting: defaultTableSetting(name) })).text;
    const { id } = await owner.post('stockTaking/create', { warehouseId: central.id });
    // The 10 is the quantity of the receipt and the 7 is what the warehouse has now, after the
    // transfer.
    expect(await text('warehouseReceipt', { idList: [receipt.id], showInventory: true })).toMatch(
      /Vendor.*Nails.*10 \| 7/,
    );
    expect(await text('warehouseReceiptList', {})).toMatch(/Purchase invoice.*Transfer \| Central \| Shop/);
    expect(await text('stockTaking', { id })).toMatch(/Nails \| box \| 7 \| 2 \| 000003/);
    expect(await text('stockTakingList', {})).toContain('In progress');
    expect(await text('warehouseInventory', { warehouseId: central.id, tab: 0 })).toContain('4,240');
    // All in pieces: the books have 20 × 12 = 240, the central warehouse 84 and the shop 36, so
    // 120 are the difference.
    expect(await text('allInventory', { tab: 3, showSubUnit: true })).toMatch(
      /Shop.*piece \| 0 \| 240 \| 84 \| 36 \| 120/,
    );
    // "Shop" is also the key of a text, but here a name, and without a sign that nobody sees.
    expect((await exported(owner, 'export/allInventory', { tab: 0 }))[0]).toContain('Shop');
    // A sheet has room for what the paper leaves out.
    const inventory = { warehouseId: central.id, tab: 0 };
    expect((await exported(owner, 'export/warehouseInventory', inventory)).flat()).toContain('111');
    expect(await text('warehouseInventory', inventory)).not.toContain('111');
    // Quantities times prices must come to the amount, also in the sub unit.
    const inPieces = await exported(owner, 'export/warehouseInventory', { ...inventory, showSubUnit: true });
    const nails = inPieces.find((row) => row.includes('Nails'))!;
    // Columns are found by the start of their titles, so the test doesn't depend on their order.
    const [unit, cost, held, amount] = [/^Unit/, /^Purchase cost/, /^Quantity in the warehouse/, /^Amount/].map(
      (title) => nails[inPieces[0].findIndex((one) => title.test(String(one)))],
    );
    // A piece costs 600 / 12 = 50, and the 84 pieces come to the same 4200 as the 7 boxes. A price
    // per box beside a quantity in pieces would break this product.
    expect([unit, cost, amount]).toEqual(['piece', 50, Number(held) * 50]);
    const period = { warehouseId: central.id, tab: 1, start: day('05-03'), end: day('06-01') };
    expect((await exported(owner, 'export/warehouseInventory', period)).flat().join()).toMatch(/^(?!.*Nails).*Screws/);
    expect((await exported(owner, 'export/warehouseReceiptSingle', { id: receipt.id })).flat()).toContain('Nails');
  });
});
