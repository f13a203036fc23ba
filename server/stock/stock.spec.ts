/*
 * Tests how goods that move are costed, booked, refused and tracked by serial number, on a fresh
 * server for each test. Most records go through book, which posts a document with its moves
 * straight into the database; settings and products go through calls to the server. Both work on
 * the same database, and books reads the business and the year anew for each posting, so a changed
 * method counts at once. The largest test replays random histories with plainly, a second and
 * simpler costing, and wants the same costs, layers and balances from both.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { AccountingMethod, AccountType, DocumentType, InventoryMethod } from '../../common/enums';
import { round } from '../../common/money';
import { Random } from '../demo/random';
import { accountOf, type Role } from '../kinds/account';
import { faults, signedAmount } from '../ledger/faults';
import { addDays } from '../ledger/periods';
import { documentsOf, roleLines } from '../ledger/posting';
import { nextId } from '../store/book';
import { readBusiness, readYears } from '../store/business';
import { type TestServer, testServer, testYear } from '../testing';
import { layersLeft, stockAt } from './layers';
import { comesIn, MoveKind, movesOf } from './moves';
import { type Move, moveInWarehouses, postWithStock, unpostWithStock } from './stock';
import { rebuildStockSums } from './sums';

const { Opening, Bill, Sale, SalesReturn, PurchaseReturn, Wastage, Surplus, TransferIn, TransferOut } = MoveKind;
const { FIFO, LIFO, Average } = InventoryMethod;
const { Periodic, Perpetual } = AccountingMethod;

let server: TestServer;
let nail: number;
let glue: number;

beforeEach(async () => {
  server = await testServer();
  const [category] = await server.owner.get('category/list/1');
  // The 70 is what a piece is taken to cost while nothing has been bought: a short sale of two is
  // booked at 140.
  const add = async (name: string) =>
    (await server.owner.post('product/save', { name, category, purchaseCost: 70 })).id;
  [nail, glue] = [await add('Nail'), await add('Glue')];
});
afterEach(() => server.close());

function books() {
  const { db, owner } = server;
  return {
    db,
    business: readBusiness(db, owner.business),
    year: readYears(db, owner.business)[0],
    language: 'en' as const,
  };
}

const setMethods = (accountingMethod: AccountingMethod, inventoryMethod: InventoryMethod) =>
  server.owner.post('business/updateSetting', {
    ...books().business,
    ...books().year,
    tax: 0,
    accountingMethod,
    inventoryMethod,
  });

const dayNumber = (day: number) => addDays(testYear.startDate, day);

/** Books a record that only moves stock; answers its id. */
function book(day: number, moves: Move[], sourceId = moves[0].kind === Opening ? 0 : nextId(server.db)): number {
  // The goods of a bill or an opening are debited when the moves are posted, so their amount is
  // credited here to make the entry balance. For other kinds this credit is 0.
  const bought = moves.reduce((sum, { kind, amount = 0 }) => sum + (kind === Bill || kind === Opening ? amount : 0), 0);
  const lines = [roleLines(server.db).credit(AccountType.RetainedEarnings, bought)];
  const type = sourceId ? DocumentType.Normal : DocumentType.Opening;
  const entry = { type, date: dayNumber(day), description: '', sourceId, lines };
  // The id of a record that is booked already finds its document, which is then replaced; a fresh
  // id finds none, and the record is new.
  postWithStock(books(), entry, moves, documentsOf(server.db, sourceId)[0]);
  return sourceId;
}
const remove = (sourceId: number) => unpostWithStock(books(), documentsOf(server.db, sourceId)[0]);
const nails = (kind: MoveKind, quantity: number, amount?: number, serials?: string[]): Move[] => [
  { kind, productId: nail, quantity, amount, serials },
];
const costOf = (sourceId: number) => movesOf(server.db, 1, sourceId)[0].cost;
/**
 * Debits count as positive, so goods sold at a cost of 150 leave 150 on the cost account. An
 * account without lines gives 0, because total never answers null.
 */
const balanceOf = (role: Role) =>
  server.db.get<{ balance: number }>(
    `SELECT total(${signedAmount}) AS balance FROM journalLine AS line WHERE accountId = ?`,
    accountOf(server.db, role),
  )!.balance;

describe('costing', () => {
  it('follows the method, also when that changes in the middle of the year', async () => {
    book(0, nails(Opening, 3, 100));
    book(1, nails(Bill, 2, 100));
    // First in, first out takes the 3 opening pieces for 100 and one of the 2 bought for 100,
    // which makes 150. The books are still periodic, so the cost is kept with the move but not
    // booked, and the bill stays on the purchases.
    const sale = book(2, nails(Sale, 4));
    expect([costOf(sale), balanceOf(AccountType.CostOfGoodsSold), balanceOf(AccountType.Purchase)]).toEqual([
      150, 0, 100,
    ]);
    for (const [method, cost] of [
      [LIFO, 167],
      [Average, 160],
      [FIFO, 150],
    ]) {
      // The sale is costed anew under each method. LIFO takes 2 for 100 and 2 of the 3 opening
      // pieces for 67, together 167; the average is 4 of 5 pieces worth 200, which is 160. FIFO
      // comes last because the checks below count on the piece it leaves.
      await setMethods(Perpetual, method);
      expect([balanceOf(AccountType.CostOfGoodsSold), balanceOf(AccountType.Inventory)]).toEqual([cost, 200 - cost]);
    }
    expect((await server.owner.get(`product/get/${nail}`)).quantity).toBe(1);
    // One nail is left at 50, and the two that are missing are priced at the last purchase, also
    // 50. Glue was never bought, so its own purchase cost of 70 stands in.
    expect(await server.owner.post('product/getCogsResult', { idList: [nail, glue], quantityList: [3, 1] })).toEqual([
      {
        productId: nail,
        cogs: [
          { quantity: 1, price: 50 },
          { quantity: 2, price: 50 },
        ],
      },
      { productId: glue, cogs: [{ quantity: 1, price: 70 }] },
    ]);
    // The sale is on day 2, so at the end of day 1 all 5 pieces are still there. Glue has no moves
    // and therefore no entry.
    expect(stockAt(server.db, 1, dayNumber(1))).toEqual(new Map([[nail, { quantity: 5, value: 200 }]]));
  });

  it('books what a short sale really cost with the purchase that follows, and leaves the sale alone', async () => {
    await setMethods(Perpetual, FIFO);
    const sale = book(1, nails(Sale, 2));
    server.db.run('UPDATE document SET locked = 1');
    // Two of these five pieces fill the hole at 100 each, although the sale was booked at 140. The
    // missing 60 is booked with the bill, which brings the cost account to 200 and leaves 300 in
    // the inventory.
    const bill = book(2, nails(Bill, 5, 500));
    expect([costOf(sale), balanceOf(AccountType.CostOfGoodsSold), balanceOf(AccountType.Inventory)]).toEqual([
      140, 200, 300,
    ]);
    // On one day bills come before sales, so the bill would now supply the sale and change its
    // cost from 140 to 200, in a document that is locked.
    expect(() => book(1, nails(Bill, 5, 500), bill)).toThrow('cost in document 1');
    // The locked record itself may be saved while it books the same.
    await server.owner.post('product/save', { id: nail, purchaseCost: 1 });
    book(1, nails(Sale, 2), sale);
    expect(() => book(1, nails(Sale, 3), sale)).toThrow('Document-Is-Locked');
    // A change of method would rewrite the locked document. This call goes through the server, not
    // through books with its English, so the message names document 1 in Persian.
    await expect(setMethods(Periodic, FIFO)).rejects.toThrow('سند ۱');
  });

  it('counts what came or went for nothing neither in returns nor in pieces that are sold too soon', () => {
    book(1, nails(Bill, 10, 1000));
    book(1, nails(Bill, 1, 0));
    const [sold, gift] = [book(2, nails(Sale, 10)), book(3, nails(Sale, 1))];
    const back = book(4, nails(SalesReturn, 5));
    // Five returned pieces are in stock at 100 each and the sixth is short. It is priced at 100
    // too, not at the 0 of the piece that came as a gift.
    const short = book(5, nails(Sale, 6));
    expect([sold, gift, back, short].map(costOf)).toEqual([1000, 0, 500, 600]);
  });

  it('takes a box of screws back at what it cost, whatever the cost of a single screw was rounded to', () => {
    book(1, nails(Bill, 10_000, 6000));
    book(2, nails(Sale, 4000));
    book(3, nails(Sale, 1));
    // A screw costs 0.6, but the single one sold last was booked at 1. The return uses the exact
    // cost, 3000 times 0.6, where the rounded one would give 3000.
    const back = book(4, nails(SalesReturn, 3000));
    expect(costOf(back)).toBe(1800);
  });

  it('learns what a sale cost that nobody knew, once all is costed anew', async () => {
    await server.owner.post('product/save', { id: nail, purchaseCost: 0 });
    const sale = book(1, nails(Sale, 2));
    book(2, nails(Bill, 5, 500));
    book(1, nails(Sale, 2), sale);
    expect(costOf(sale)).toBe(0);
    // Saving the sale again kept its cost of 0. Costing the whole year anew knows the later bill
    // at 100 a piece, so the two pieces now cost 200.
    await setMethods(Perpetual, FIFO);
    expect([costOf(sale), balanceOf(AccountType.CostOfGoodsSold)]).toEqual([200, 200]);
  });

  it('refuses a sale that would cost more than numbers hold', () => {
    book(1, nails(Bill, 0.001, 9e12));
    // One piece comes to 9e15 here, so five are beyond the largest integer that a number holds
    // exactly.
    expect(() => book(2, nails(Sale, 5))).toThrow('Amounts-Too-Large');
  });

  /** A product's moves costed from the year's start, over plain lists of layers; `bought` has the purchase costs. */
  function plainly(moves: Move[], method: InventoryMethod, bought: number[]) {
    let layers: { quantity: number; value: number }[] = [];
    // Pieces that left before they came in, and the value they were booked at. It fills only when
    // the layers have run out, so a hole and layers never stand side by side.
    const hole = { quantity: 0, value: 0 };
    let lastCost: number | undefined;
    let saleCost: number | undefined;
    const take = (from: typeof hole, wanted: number) => {
      // Quantities can be twelfths, so a difference below 1e-6 counts as none. Whoever empties a
      // layer takes the whole value left, and no rounding is lost: of 3 pieces for 100 the first
      // takes 33 and the other two take 67.
      const isAll = wanted > from.quantity - 1e-6;
      const exact = isAll ? from.value : (from.value * wanted) / from.quantity;
      const part = { quantity: isAll ? from.quantity : wanted, value: round(exact), exact };
      from.quantity -= part.quantity;
      from.value -= part.value;
      return part;
    };
    const costs = moves.map(({ kind, quantity, amount }, place) => {
      // A last price of 0 counts as unknown, like no price at all, and the purchase cost stored
      // with the move is used.
      const usual = lastCost || bought[place];
      if (comesIn(kind)) {
        const price = kind === SalesReturn ? saleCost || usual : amount! / quantity;
        const cost = kind === SalesReturn ? round(quantity * price) : amount!;
        const layer = { quantity, value: cost };
        // What comes in fills the hole first, and the correction is the real cost less the booked
        // one. With 2 pieces short at 140 and 5 bought for 500 it is 200 - 140 = 60. The layer has
        // to be taken first, while the hole still has its quantity.
        const correction = hole.quantity > 0 ? take(layer, hole.quantity).value - take(hole, quantity).value : 0;
        lastCost = price;
        // The average keeps a single layer. If there is one already, nothing was short, so the new
        // goods are added whole.
        if (method === Average && layers[0])
          layers = [{ quantity: layers[0].quantity + quantity, value: layers[0].value + cost }];
        else if (layer.quantity > 0) layers.push(layer);
        return [cost, correction];
      }
      let [cost, exact, wanted] = [0, 0, quantity];
      while (wanted > 1e-6 && layers.length > 0) {
        const part = take(layers.at(method === LIFO ? -1 : 0)!, wanted);
        [cost, exact, wanted] = [cost + part.value, exact + part.exact, wanted - part.quantity];
        layers = layers.filter((layer) => layer.quantity > 0);
      }
      // The rest is short and gets the usual price. The rounded value goes into the cost and the
      // hole, while the exact one is kept for the price of later returns.
      if (wanted > 1e-6) {
        hole.quantity += wanted;
        hole.value += round(wanted * usual);
        cost += round(wanted * usual);
        exact += wanted * usual;
      }
      // Wastage and purchase returns leave this alone, so goods that customers bring back are
      // priced by the last sale.
      if (kind === Sale) saleCost = exact / quantity;
      return [cost, 0];
    });
    // Short pieces were credited to the inventory before any value came in, so the hole is taken
    // off: two pieces short at 70 leave a value of -140.
    return { costs, layers, value: layers.reduce((sum, { value }) => sum + value, 0) - hole.value };
  }

  it.each([Periodic, Perpetual].flatMap((books) => [FIFO, LIFO, Average].map((method) => [books, method] as const)))(
    'equals a plain replay after random saves, edits and deletes (books %d, method %d)',
    async (accountingMethod, method) => {
      await setMethods(accountingMethod, method);
      const random = new Random(7 + accountingMethod * 3 + method);
      const records = new Map<number, { day: number; moves: Move[] }>();
      for (let step = 0; step < 120; step++) {
        const chosen = records.size > 0 && random.chance(40) ? random.one([...records.keys()]) : undefined;
        if (chosen && random.chance(35)) {
          remove(chosen);
          records.delete(chosen);
        } else {
          const kind = random.one([Bill, Bill, Bill, Sale, Sale, Sale, SalesReturn, PurchaseReturn, Wastage, Surplus]);
          // A record has one kind, because its place within the day depends on its first move. The
          // moves may name the same product twice, and some bills cost nothing, which tries the
          // zero prices as well.
          const moves = Array.from({ length: random.whole(1, 3) }, () => ({
            kind,
            productId: random.one([nail, glue]),
            quantity: random.whole(1, 12) / random.one([1, 1, 12]),
            amount: (kind === Bill && random.chance(80)) || kind === Surplus ? random.whole(0, 9999) : 0,
          }));
          const day = random.whole(0, 15);
          // With nothing chosen the id is undefined, and book draws a fresh one; otherwise the
          // record is replaced, and may land on another day.
          records.set(book(day, moves, chosen), { day, moves });
        }

        // Within a day bills come first and then the lower id, so a bill with id 9 is costed
        // before a sale with id 4 of that day. The replay has to follow the same order, or the
        // layers differ.
        const rank = ({ moves }: { moves: Move[] }) => Number(moves[0].kind !== Bill);
        const inOrder = [...records].sort(
          ([a, one], [b, other]) => one.day - other.day || rank(one) - rank(other) || a - b,
        );
        let value = 0;
        for (const productId of [nail, glue]) {
          const its = (move: { productId: number }) => move.productId === productId;
          const stored = inOrder.flatMap(([id]) => movesOf(server.db, 1, id).filter(its));
          const expected = plainly(
            inOrder.flatMap(([, { moves }]) => moves.filter(its)),
            method,
            stored.map(({ purchaseCost }) => purchaseCost),
          );
          // Every move is compared after each step, since a change to an early record can alter
          // the cost of those that follow it.
          expect(stored.map(({ cost, correction }) => [cost, correction])).toEqual(expected.costs);
          const left = layersLeft(server.db, books().year, productId);
          expect(left.map((layer) => layer.value)).toEqual(expected.layers.map((layer) => layer.value));
          value += expected.value;
        }
        // Nothing here is an opening, so periodic books leave the inventory account at zero, while
        // perpetual ones hold the value of both products on it.
        expect(balanceOf(AccountType.Inventory)).toBe(accountingMethod === Perpetual ? value : 0);
      }
      expect(faults(server.db)).toEqual([]);
    },
  );
});

describe('stock that would fall short', () => {
  it('is refused in the books, on its day or a later one, where the setting says so', async () => {
    // Booked while stock may still fall below zero, so that an old hole exists when the setting
    // changes.
    const hole = book(9, [{ kind: Sale, productId: glue, quantity: 5 }]);
    await server.owner.post('setting/updateInvoiceSetting', { allowNegativeQuantity: false });
    const bill = book(1, nails(Bill, 5, 50));
    book(5, nails(Sale, 4));
    const oneGlue = { kind: Sale, productId: glue, quantity: 0 };
    // Two pieces are there on day 2, but the sale of 4 on day 5 would then find only 3. The nails
    // are the second row, which the message counts as 1.
    expect(() => book(2, [oneGlue, ...nails(Sale, 2)])).toThrow('Not-Enough-Quantity-Invoice-Items-1');
    expect(() => book(6, nails(Bill, 5, 50), bill)).toThrow('would fall below zero: Nail');
    expect(() => remove(bill)).toThrow('would fall below zero: Nail');
    // What makes an old hole no deeper passes.
    book(9, [{ ...oneGlue, quantity: 4 }], hole);
    // This leaves exactly the 4 that day 5 needs; a stock of zero is no shortage.
    book(2, nails(Sale, 1));
  });

  it('is refused in a warehouse by its own setting; the books are not touched', async () => {
    const add = async (name: string): Promise<number> => (await server.owner.post('warehouse/save', { name })).id;
    const [north, south] = [await add('North'), await add('South')];
    await server.owner.post('setting/updateWarehouseSetting', { allowNegativeQuantity: false });
    const row = (kind: MoveKind, quantity: number, warehouseId: number) => ({
      kind,
      productId: nail,
      quantity,
      warehouseId,
      row: 0,
    });
    const transfer = (quantity: number) =>
      moveInWarehouses(books(), { sourceId: 901, date: dayNumber(1) }, [
        row(TransferOut, quantity, north),
        row(TransferIn, quantity, south),
      ]);
    moveInWarehouses(books(), { sourceId: 902, date: dayNumber(1) }, [row(Bill, 5, north)]);
    transfer(2);
    expect(() => transfer(6)).toThrow('Not-Enough-Quantity-Warehouse-Items-0');
    // Rows exist for north and south alone, so the books saw none of these moves, and the refused
    // transfer has left no trace in the sums.
    expect(server.db.all('SELECT warehouseId, increase, decrease, quantity FROM stockSum')).toEqual([
      { warehouseId: north, increase: 5, decrease: 2, quantity: 3 },
      { warehouseId: south, increase: 2, decrease: 0, quantity: 2 },
    ]);
    expect((await server.owner.send('DELETE', `warehouse/delete/${south}`)).body).toMatch(/^Unable-To-Delete/);
  });
});

it('a serial number comes in and leaves in turns', async () => {
  const available = () => server.owner.post('product/getAvailableSerialNumbers', { productId: nail });
  book(1, nails(Bill, 2, 10, ['A', 'B']));
  const sale = book(2, nails(Sale, 1, 0, ['A']));
  expect(await available()).toEqual(['B']);
  expect(() => book(3, nails(Sale, 1, 0, ['A']))).toThrow('Serial number A has already left');
  // The number is twice in one move, so it clashes with itself although C was never in stock. The
  // last check of this test shows that nothing of the bill was kept.
  expect(() => book(3, nails(Bill, 2, 0, ['C', 'C']))).toThrow('Serial number C is already in');
  book(3, nails(SalesReturn, 1, 0, ['A']));
  // Without its sale, the return on day 3 would bring in a piece that had never left.
  expect(() => remove(sale)).toThrow('Serial number A is also in a later');
  expect(await available()).toEqual(['A', 'B']);
  expect(await server.owner.post('product/findBySerialNumber', { serialNumber: 'B' })).toMatchObject({ id: nail });
  expect((await server.owner.send('POST', 'product/findBySerialNumber', { serialNumber: 'C' })).statusCode).toBe(404);
});

it('a serial number is the same piece in small and in capital letters', async () => {
  const available = () => server.owner.post('product/getAvailableSerialNumbers', { productId: nail });
  const bill = book(1, nails(Bill, 1, 10, ['FL105']));
  // The message shows the number as it was first written, not as it was typed now.
  expect(() => book(2, nails(Bill, 1, 10, ['fl105']))).toThrow('Serial number FL105 is already in');
  expect(await server.owner.post('product/findBySerialNumber', { serialNumber: 'fl105' })).toMatchObject({
    id: nail,
    serialNumber: 'FL105',
  });
  const sale = book(3, nails(Sale, 1, 0, ['fl105']));
  expect(await available()).toEqual([]);
  remove(sale);
  // A bill does not clash with its own number when it is saved again, and the new spelling
  // replaces the old.
  book(1, nails(Bill, 1, 10, ['Fl105']), bill);
  expect(await available()).toEqual(['Fl105']);
});

it('a number that was sold before its bill came stays away until it is returned', async () => {
  const available = () => server.owner.post('product/getAvailableSerialNumbers', { productId: nail });
  // The piece that is there has a number of its own.
  book(1, nails(Bill, 1, 10, ['A']));
  book(1, nails(Sale, 1, 0, ['S9']));
  // The bill has a later day than the sale, yet it doesn't make the piece available: the number
  // has left once and come in once.
  book(5, nails(Bill, 1, 10, ['S9']));
  expect(await available()).toEqual(['A']);
  expect(() => book(6, nails(Sale, 1, 0, ['S9']))).toThrow('Serial number S9 has already left');
  book(7, nails(SalesReturn, 1, 0, ['S9']));
  // This one was noted only when it was sold.
  book(3, nails(Sale, 1, 0, ['N1']));
  book(8, nails(SalesReturn, 1, 0, ['N1']));
  expect(await available()).toEqual(['A', 'N1', 'S9']);
});

it('a piece that was returned gets its bill late, and is not bought back on the day of its sale', async () => {
  book(5, nails(Sale, 1, 0, ['S2']));
  book(6, nails(SalesReturn, 1, 0, ['S2']));
  book(7, nails(Bill, 1, 10, ['S2']));
  expect(await server.owner.post('product/getAvailableSerialNumbers', { productId: nail })).toEqual(['S2']);
  book(8, nails(Sale, 1, 0, ['S2']));
  // Bills come first within a day, so this one would stand before the sale, when the piece is
  // still in stock.
  expect(() => book(8, nails(Bill, 1, 10, ['S2']))).toThrow(/S2 was sold on this day/);
});

it.each([Sale, Wastage])(
  'a piece that has left doesn’t come back when its bill gets a later day (move %i)',
  async (kind) => {
    const available = () => server.owner.post('product/getAvailableSerialNumbers', { productId: nail });
    // These pieces have no numbers. They keep the stock above zero on day 3 once the numbered
    // piece has its bill on day 6.
    book(1, nails(Bill, 3, 10));
    const bill = book(1, nails(Bill, 1, 10, ['Y1']));
    book(3, nails(kind, 1, 0, ['Y1']));
    book(6, nails(Bill, 1, 10, ['Y1']), bill);
    expect(await available()).toEqual([]);
    expect(() => book(8, nails(Sale, 1, 0, ['Y1']))).toThrow('Serial number Y1 has already left');
  },
);

it('a product that has moved stays tracked, and its lines stay on their accounts', async () => {
  const { owner, db } = server;
  book(1, nails(Bill, 1, 10));
  await expect(owner.post('product/save', { id: nail, trackQuantity: false })).rejects.toThrow(
    'Track-Quantity-Is-Fixed',
  );
  await owner.post('product/save', { id: glue, trackQuantity: false });
  // Glue has not moved, so its tracking may be switched off, and from then on a sale leaves no
  // stock move.
  expect(movesOf(db, 1, book(1, [{ kind: Sale, productId: glue, quantity: 1 }]))).toEqual([]);
  const units = (mainUnit: string, subUnit: string) => owner.post('product/save', { id: nail, mainUnit, subUnit });
  await units('pack', 'piece');
  // The quantities that are booked count in the main unit. Swapping the two names would turn packs
  // into pieces without changing a number.
  await expect(units('piece', 'pack')).rejects.toThrow('Units-Are-Fixed');
  await units('packet', '');
  for (const [main, second] of [
    ['piece', ''],
    ['packet', 'pack'],
  ]) {
    // Going through another name is no way around this: piece was the second unit and pack the
    // main one, and neither may change its part.
    await expect(units(main, second)).rejects.toThrow('Units-Are-Fixed');
  }
  await units('pack', 'piece');
  const oneName = { id: glue, mainUnit: 'box', subUnit: 'box', conversionFactor: 12 };
  await expect(owner.post('product/save', oneName)).rejects.toThrow('Units-Have-One-Name');
  // The bill was booked on the purchases by its stock move, so its line cannot be sent to another
  // account by hand.
  const from = { srcAccountId: accountOf(db, AccountType.Purchase), srcSubAccountId: 0 };
  const to = { dstAccountId: accountOf(db, AccountType.Sales), dstSubAccountId: 0 };
  await expect(
    owner.post('document/changeTransactionsAccount', { ...from, ...to, documentNumbers: [1], documentReferences: [] }),
  ).rejects.toThrow('Lines-Follow-Check-Or-Stock');
});

it('a main unit that was a slip may become the second one, unless goods have moved under it', async () => {
  const units = (mainUnit: string, subUnit = '') =>
    server.owner.post('product/save', { id: nail, mainUnit, subUnit, conversionFactor: 12 });
  await units('piece');
  book(1, nails(Bill, 10, 10));
  await units('box');
  // The ten nails moved under piece, which is the main unit again. Nothing moved while it was
  // called box, so that name is free to be the second unit.
  await units('piece', 'box');
  await units('carton');
  await units('piece');
  await units('piece', 'carton');
  await units('pack');
  // Now goods have moved under pack too, and it can no longer be the second unit, not even after
  // the main unit is piece again.
  book(2, nails(Sale, 1));
  await expect(units('piece', 'pack')).rejects.toThrow('Units-Are-Fixed');
  await units('piece');
  await expect(units('piece', 'pack')).rejects.toThrow('Units-Are-Fixed');
});

it('the opening follows the first day of its year', async () => {
  book(0, nails(Opening, 3, 100));
  // Day 20 is still inside the year after its start moves to day 15, so only the opening has to
  // follow.
  book(20, nails(Sale, 1));
  const setting = { ...books().year, startDate: dayNumber(15) };
  await server.owner.post('financialYear/updateSetting', setting);
  expect(movesOf(server.db, 1, 0)).toMatchObject([{ date: dayNumber(15) }]);
});

it.each([
  ['UPDATE document SET debit = debit + 1', 'other totals'],
  ['UPDATE journalLine SET amount = amount + 1 WHERE moveId = 0', 'does not balance'],
  ["UPDATE document SET dateTime = '2020-01-01'", 'outside its year'],
  ['UPDATE journalLine SET detailId = 1 WHERE detailId > 0', 'wrong detail'],
  ['DELETE FROM recordBalance', 'differ from the journal'],
  ['UPDATE stockMove SET valueAfter = 1', 'does not follow'],
  ['UPDATE journalLine SET moveId = 0', 'not booked at its cost'],
  ['DELETE FROM stockMove', 'move that is gone'],
  ['UPDATE stockSum SET increase = 0', 'sums of stock'],
  ['INSERT INTO stockSerial SELECT * FROM stockSerial', 'twice'],
  [
    `INSERT INTO financialYear (name, startDate, endDate, useInventorySystem, inventoryMethod)
     VALUES ('', '2027-03-21', '2028-03-19', 0, 0)`,
    'is open',
  ],
])('a damage is found, and fails the next call of a test: %s', async (damage, fault) => {
  // One bill with a serial number is enough to give the damages on documents, lines, moves, sums
  // and serials a row to spoil.
  book(1, nails(Bill, 2, 10, ['A']));
  server.db.exec(damage);
  await expect(server.owner.post('product/list', {})).rejects.toThrow(fault);
  // The sums can be made again from the moves, so this fault has to go whatever the damage was;
  // other faults may stay.
  rebuildStockSums(server.db);
  expect(faults(server.db).join()).not.toContain('sums of stock');
});
