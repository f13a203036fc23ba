/*
 * Tests invoices from the outside: nearly every step is a call to a running test server, and the
 * checks read its answers, the stored records or the journal. Every test begins with a new server
 * and the same customer, vendor, goods and service, so numbers and balances start from nothing.
 * Small helpers sell, buy and read back, and the expected figures follow from their defaults. The
 * first group checks what is booked, the second what saving accepts and changes, the third what
 * members may do with limited rights. The tests after them cover payment, serial numbers, stock
 * and reports.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  AccountingMethod,
  AccountType,
  InvoiceStatus,
  InvoiceType,
  ReceiptTransactionType,
} from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { marksOfQuestion } from '../../../common/question-marks';
import { accountOf } from '../../kinds/account';
import { faults, signedAmount } from '../../ledger/faults';
import { questionIn } from '../../records/faults';
import { updateBusiness } from '../../store/business';
import { exported } from '../../print/testing';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { byBank } from '../treasury/testing';
import { invoice, settle } from './invoice';
import { addTraders, invoiceBody as body, invoiceLine as line } from './testing';

let server: TestServer;
let owner: TestClient;
let customer: any, vendor: any, goods: any, service: any;

// A server of its own for each test keeps invoice numbers, stock and settings apart. Tests rely on
// this when they expect the first sale to bear number 1 or the stock to be just what they bought.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  ({ customer, vendor, goods, service } = await addTraders(owner));
});
afterEach(() => server.close());

/**
 * Sells one box of the goods at 1200 unless more says otherwise; items given in more take the
 * place of that line. The second parameter lets a member with fewer rights send the same sale.
 */
const sell = (more = {}, seller = owner) =>
  seller.post('sales/saveApproved', body(customer, [line(goods, 1, 1200)], more));
const buy = (quantity: number, price: number, more = {}) =>
  owner.post('bill/saveApproved', body(vendor, [line(goods, quantity, price)], more));
const set = (setting: object) => owner.post('setting/updateInvoiceSetting', setting);
/**
 * This call sends the whole set of business settings, so the ones a test does not care about are
 * repeated here with fixed values. The inventory method is 0 unless a test passes another.
 */
const changeMethods = (accountingMethod: AccountingMethod, inventoryMethod = 0) =>
  owner.post('business/updateSetting', {
    calendar: 'Persian',
    tax: 9,
    supportMultiCurrency: false,
    otherCurrencies: '',
    useInventorySystem: true,
    inventoryMethod,
    accountingMethod,
  });
const stored = (record: { id: number }, area = 'product') => owner.get(`${area}/get/${record.id}`);

/**
 * An entry of a price list at 1000, below the usual price of 1200, so that a test can tell which
 * of the two a sale went by.
 */
const listed = { title: 'Colleagues', price: 1000, currency: 'IRR' };

/** What an invoice's document leaves on each account: a debit above zero. */
function booked({ document }: { document: { id: number } }) {
  // The journal lines are summed by type of account, so two accounts of one type appear as one
  // figure. A type whose lines cancel out still appears, with 0, and would fail an exact
  // comparison.
  const rows = server.db.all<{ accountType: number; amount: number }>(
    `SELECT accountType, sum(${signedAmount}) AS amount FROM journalLine AS line JOIN account ON account.id = accountId
     WHERE documentId = ? GROUP BY 1`,
    document.id,
  );
  // The stored number of the type is turned into its name by the reverse side of the enum, which
  // makes the expectations readable.
  return Object.fromEntries(rows.map(({ accountType, amount }) => [AccountType[accountType], amount]));
}

describe('what an invoice books', () => {
  // The goods come to 24 × 100 − 400 + 200 = 2200 and the service to 1000 + 100 = 1100. With
  // freight of 50, an addition of 30 and a deduction of 20 the total is 3360. The totalAmount of 1
  // that is sent along is wrong on purpose: the answers must show the computed total.
  const priced = () => ({
    items: [line(goods, 24, 100, { unit: 'piece', discount: 400, tax: 200 }), line(service, 1, 1000, { tax: 100 })],
    freight: 50,
    others: [
      { amount: 30, add: true },
      { amount: 20, add: false },
    ],
    totalAmount: 1,
  });

  it('adds up in the summary of its contact, from the amount to the total', async () => {
    const { dateTime: day } = await sell(priced());
    const asked = { start: day, end: day, projectId: 0, invoiceType: InvoiceType.Sales };
    // Freight, addition and deduction meet in others: 50 + 30 − 20 = 60. The figures lead from one
    // to the next, 3400 − 400 + 300 + 60 = 3360.
    const sums = { amount: 3400, discount: 400, tax: 300, others: 60, totalAmount: 3360 };
    expect(await owner.post('report/getInvoiceSummaryByContact', asked)).toMatchObject([sums]);
  });

  // Each case names the area, the sums booked, the stock afterwards and the profit. The deduction
  // of 20 joins the discount of 400 as 420. The profit of a sale leaves tax and freight out: 3400
  // − 420 + 30 − 1000 = 2010. A bill spreads the other costs of 60 over net values of 2000 and
  // 1000, so the goods enter at 2040 and the service at 1020. A purchase return takes the goods
  // out at their cost of 1000, and the remaining 1040 goes to the returns.
  it.each([
    [
      'sales',
      {
        AccountsReceivable: 3360,
        Sales: -2400,
        ServiceRevenue: -1000,
        SalesDiscounts: 420,
        SalesVat: -300,
        FreightRevenue: -50,
        OtherRevenue: -30,
        CostOfGoodsSold: 1000,
        Inventory: -1000,
      },
      8,
      2010,
    ],
    [
      'salesReturn',
      {
        AccountsReceivable: -3360,
        SalesReturns: 2400,
        ServiceReturns: 1000,
        SalesDiscounts: -420,
        SalesVat: 300,
        FreightRevenue: 50,
        OtherRevenue: 30,
        CostOfGoodsSold: -1000,
        Inventory: 1000,
      },
      12,
      -2010,
    ],
    ['bill', { AccountsPayable: -3360, Inventory: 2040, ServicePurchase: 1020, PurchaseVat: 300 }, 12, 0],
    [
      'purchaseReturn',
      {
        AccountsPayable: 3360,
        PurchaseReturns: -1040,
        Inventory: -1000,
        ServicePurchaseReturns: -1020,
        PurchaseVat: -300,
      },
      8,
      0,
    ],
    ['wastage', { InventoryAdjustmentExpense: 1000, Inventory: -1000 }, 8, 0],
  ])('%s, and takes it back', async (area, lines, quantity, profit) => {
    updateBusiness(server.db, { accountingMethod: AccountingMethod.Perpetual });
    // Ten boxes at 500 give the goods a known cost. The 24 pieces of the tested invoice are two
    // boxes, so they cost 1000 and move the stock to 8 or 12.
    await buy(10, 500);
    const saved = await owner.post(`${area}/saveApproved`, body(customer, [], { ...priced(), note: 'Why' }));
    // Wastage is worth what it cost.
    const [totalAmount, first] = area === 'wastage' ? [1000, 1000] : [3360, 2200];
    expect(saved).toMatchObject({ totalAmount, profit, items: [{ totalAmount: first, product: { quantity } }, {}] });
    expect(booked(saved)).toEqual(lines);
    // The way back from the document must lead to the invoice too.
    expect(await owner.get(`document/getReferenceObject/${saved.document.id}`)).toMatchObject({
      type: 'invoice',
      id: saved.id,
    });
    // As the form saves it again.
    await owner.post(`${area}/saveApproved`, { ...saved, note: 'Another', asksFirst: true });
    // The document is looked up by the id from the first save. Equal sums therefore show that the
    // second save rewrote the same document and did not add its lines to the old ones.
    expect(booked(saved)).toEqual(lines);
    await owner.post(`${area}/delete`, [saved.id]);
    // Deletion must undo both sides: the stock is at the ten boxes bought, and the customer owes
    // nothing.
    expect([(await stored(goods)).quantity, (await stored(customer, 'contact')).balance]).toEqual([10, 0]);
  });

  // The 24 pieces were two boxes when they were sold. Afterwards the second unit has another name
  // and ten of it make a box, by which the return would count 2.4. It still takes back 2, because
  // it follows the sale.
  it('takes goods back as they were counted when they were sold', async () => {
    await buy(10, 500);
    await sell({ items: [line(goods, 24, 110, { unit: 'piece' })] });
    await owner.post('product/save', { id: goods.id, subUnit: 'pcs', conversionFactor: 10 });
    const back = body(customer, [line(goods, 24, 110, { unit: 'piece' })]);
    expect(await owner.post('salesReturn/saveApproved', back)).toMatchObject({ items: [{ mainQuantity: 2 }] });
  });

  // A pack is a sixth of the unit ratio, which can be typed only as 0.1667. Taken literally, ten
  // packs would be 10 / 0.1667 = 59.99 bottles, and a sale of 60 would be refused once negative
  // stock is forbidden. The factor must be kept as 1 / 6, also after the product is saved again
  // with the rounded figure.
  it('counts whole bottles in packs of six, of which a bottle is no round share', async () => {
    const bottles = { ...goods, mainUnit: 'bottle', subUnit: 'pack', conversionFactor: 0.1667, salesPrice: 100 };
    await owner.post('product/save', bottles);
    await owner.post('bill/saveApproved', body(vendor, [line(goods, 10, 300, { unit: 'pack' })]));
    await owner.post('setting/updateInvoiceSetting', { allowNegativeQuantity: false });
    await owner.post('product/save', { id: goods.id, conversionFactor: 0.1667 });
    await sell({ items: [line(goods, 60, 100, { unit: 'bottle' })] });
    expect(await stored(goods)).toMatchObject({ quantity: 0, conversionFactor: 1 / 6 });
  });

  // Stored quantities are counted in the main unit, so a swap of the two units would change what
  // they mean. The goods have been bought by the box and sold by the piece. A wholly new name is
  // accepted in between, but neither box as the second unit nor piece as the main one, even though
  // carton is the current name. The return to box and piece passes.
  it('never makes a product’s main unit of one that was its second, or the other way round, whatever came between', async () => {
    const units = (mainUnit: string, subUnit: string) =>
      owner.post('product/save', { id: goods.id, mainUnit, subUnit, conversionFactor: 12 });
    await buy(10, 500);
    await sell({ items: [line(goods, 24, 110, { unit: 'piece' })] });
    await units('carton', '');
    await expect(units('carton', 'box')).rejects.toThrow('Units-Are-Fixed');
    await expect(units('piece', '')).rejects.toThrow('Units-Are-Fixed');
    await units('box', 'piece');
  });

  // The price of 999 that is sent has no effect: four boxes cost 4 × 500 = 2000. A bill dated
  // earlier but entered later then puts three boxes at 101 in front. The wastage now takes those
  // first and one at 500, which makes 303 + 500 = 803, or 200.75 a box.
  it('shows for wastage what its goods cost, also once that changes', async () => {
    await buy(10, 500);
    const { id } = await owner.post('wastage/saveApproved', body(null, [line(goods, 4, 999)], { note: 'Rust' }));
    const amounts = async () => {
      const { totalAmount, items } = await owner.get(`wastage/get/${id}`);
      return [totalAmount, items[0].unitPrice, items[0].amount];
    };
    expect(await amounts()).toEqual([2000, 500, 2000]);
    await owner.post('bill/saveApproved', body(vendor, [line(goods, 3, 101)], { dateTime: '2026-04-01T00:00:00' }));
    expect(await amounts()).toEqual([803, 200.75, 803]);
  });

  // A line comes to 0.33 − 0.01 + 0.03 = 0.35 dollars, and three of them with freight to 1.12.
  // Each account is rounded to whole rials: 1.12 × 1015.5 gives 1137, the discount 30, and on the
  // other side stand 1005, 91 and 71. Both sides come to 1167, so no line for a difference is
  // needed. Freight on the sale is owed to its own contact.
  it('balances in a foreign currency without an account for rounding', async () => {
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
    const items = [1, 2, 3].map(() => line(goods, 1, 0.33, { discount: 0.01, tax: 0.03 }));
    const dollars = { currency: 'USD', currencyRate: 1015.5, freight: 0.07, freightContact: vendor };
    const sale = await owner.post('sales/saveApproved', body(customer, items, dollars));
    expect(booked(sale)).toEqual({
      AccountsReceivable: 1137,
      Sales: -1005,
      SalesDiscounts: 30,
      SalesVat: -91,
      AccountsPayable: -71,
    });
    const { transactions } = await stored(sale.document, 'document');
    expect(transactions[0]).toMatchObject({ contact: { id: customer.id }, currency: 'USD', currencyAmount: 1.12 });
    // On a bill the freight becomes part of the purchase: 0.96 + 0.07 = 1.03 dollars are 1046
    // rials, and with 91 of tax that makes the same 1137.
    const bill = await owner.post('bill/saveApproved', body(vendor, items, dollars));
    expect(booked(bill)).toEqual({ AccountsPayable: -1137, Purchase: 1046, PurchaseVat: 91 });
  });

  // Three sources of a percent are told apart: 1 for the product itself, 2 for the category, which
  // also reaches the product in its child category, and 10 from the invoice for the service, which
  // neither covers.
  it('pays the salesman by product, else by category, else by the invoice', async () => {
    const below = await owner.post('category/save/1', { name: 'Below', parentId: goods.category.id });
    const other = await owner.post('product/save', { name: 'Screws', category: below });
    const expenseAccount = { id: accountOf(server.db, AccountType.FreightExpense) };
    const save = (terms: object) =>
      owner.post('salesman/save2', {
        salesman: { name: 'Sam', addJournalRecord: true, contact: vendor, expenseAccount, ...terms },
        items: [
          { productId: goods.id, salesPercent: 1 },
          { categoryId: goods.category.id, salesPercent: 2 },
        ],
      });
    const salesman = await save({ excludeDiscount: true });
    // Each line is 1000 less 100, and the addition of 300 gives each a share of 100. With
    // excludeDiscount the discount does not lower the base, so it is 1100, and the three percents
    // give 11, 22 and 110.
    const items = [goods, other, service].map((product) => line(product, 1, 1000, { discount: 100 }));
    const sent = body(customer, items, { salesman, salesmanPercent: 10, others: [{ amount: 300, add: true }] });
    const sale = await owner.post('sales/saveApproved', sent);
    expect(sale.items.map(({ commission }: any) => commission)).toEqual([11, 22, 110]);
    expect(booked(sale)).toMatchObject({ FreightExpense: 143, AccountsPayable: -143 });
    // The salesman has no percents of his own for returns, so the invoice's 10 applies to the
    // whole base: 3 × 1100 × 10% = 330.
    expect(booked(await owner.post('salesReturn/saveApproved', sent))).toMatchObject({ FreightExpense: -330 });
    // These terms turn the base round: the addition no longer counts, and the discount does. Each
    // line is worth 900, which gives 9, 18 and 90.
    const ofGoodsAlone = { ...sent, salesman: await save({ excludeAdditionDeduction: true }) };
    expect((await owner.post('sales/saveApproved', ofGoodsAlone)).commission).toBe(9 + 18 + 90);
  });

  // The second case wipes the kept terms from the tables by SQL, which leaves the rows as they
  // were before terms were stored. Both cases must give the same figures.
  it.each([
    ['a sale', ''],
    [
      'one from before its terms were kept',
      `UPDATE "invoice.items" SET commissionPercent = NULL;
       UPDATE invoice SET commissionContact = NULL, commissionAccount = NULL, commissionWithout = NULL`,
    ],
  ])('leaves the commission of %s as it was agreed then, until its salesman changes', async (_, age) => {
    const expenseAccount = { id: accountOf(server.db, AccountType.FreightExpense) };
    const pay = { name: 'Sam', addJournalRecord: true, contact: vendor, expenseAccount };
    const save = (salesman: object, salesPercent: number) =>
      owner.post('salesman/save2', { salesman, items: [{ productId: goods.id, salesPercent }] });
    const salesman = await save(pay, 2);
    const change = (terms: object) => save({ ...pay, id: salesman.id, ...terms }, 20);
    // The agreed commission is 2% of 9000 for the goods and 10% of 1000 for the service, 280
    // together. The later terms, 20% without regard to the discount and for another contact, would
    // give far more, so any slip into them shows at once.
    const items = [line(goods, 1, 10_000, { discount: 1000 }), line(service, 1, 1000)];
    const sale = await owner.post('sales/saveApproved', body(customer, items, { salesman, salesmanPercent: 10 }));
    // The commission is checked on the contact who earns it. What the business owes him is a
    // balance below zero.
    const earned = (contact: object) => stored(contact as { id: number }, 'contact').then(({ balance }) => balance);
    server.db.exec(age);

    await change({ contact: customer, excludeDiscount: true });
    const noted = await owner.post('sales/saveApproved', { ...sale, reference: 'PO-77' });
    expect([noted.commission, await earned(vendor)]).toEqual([280, -280]);
    const terms = { salesman, salesmanPercent: 10, reference: sale.number };
    // The return names its sale by reference alone, and takes back the 100 for the service from
    // the contact to whom it was owed at the time.
    const back = await owner.post('salesReturn/saveApproved', body(customer, [line(service, 1, 1000)], terms));
    expect(await earned(vendor)).toBe(-180);
    await owner.post('salesReturn/delete', [back.id]);
    // The saves since then may have stored the terms again, so they are wiped once more before the
    // next change.
    server.db.exec(age);
    await change({ addJournalRecord: false });
    // A rebuild of all invoice documents must not apply the salesman's present setting, under
    // which nothing would be booked.
    await owner.post('updater/updateInvoiceDocument', {});
    expect([booked(noted)['FreightExpense'], await earned(vendor)]).toEqual([280, -280]);
    // A new percent on the invoice concerns the service alone: 180 stays for the goods, and 20% of
    // 1000 gives 200.
    const changed = await owner.post('sales/saveApproved', { ...noted, salesmanPercent: 20 });
    expect([changed.commission, await earned(vendor)]).toEqual([380, -380]);

    const other = await owner.post('salesman/save', { ...pay, salesPercent: 1 });
    // With another salesman the old terms end. He has no percent for the product, so 1% applies to
    // 9000 + 1000, which is 100.
    const given = await owner.post('sales/saveApproved', { ...changed, salesman: other, salesmanPercent: 1 });
    expect(given.commission).toBe(100);
  });

  // The commission is 5% of 10,000 less 2000, so 400. The salesman's new terms would ignore the
  // discount and give 500. The older row claims 4% on its line, which would give 320, yet the
  // figures must stay with what the sale was really given. A percent changed on the invoice itself
  // does count: 10% gives 800.
  it.each([
    ['a sale', ''],
    [
      'one from before its terms were kept, which a note gave a percent of its own',
      'UPDATE invoice SET commissionWithout = NULL; UPDATE "invoice.items" SET commissionPercent = 4',
    ],
  ])('lets %s follow its new percent, and its return its terms, after its salesman got others', async (_, age) => {
    const salesman = await owner.post('salesman/save', { name: 'Sam', salesPercent: 5 });
    const items = [line(goods, 1, 10_000, { discount: 2000 })];
    const sale = await owner.post('sales/saveApproved', body(customer, items, { salesman, salesmanPercent: 5 }));
    await owner.post('salesman/save', { id: salesman.id, excludeDiscount: true });
    server.db.exec(age);
    const sent = body(customer, items, { salesman, salesmanPercent: 5, returnOf: sale.id });
    expect((await owner.post('salesReturn/saveApproved', sent)).commission).toBe(400);
    const noted = await owner.post('sales/saveApproved', { ...sale, note: 'Why' });
    expect(noted.commission).toBe(400);
    expect((await owner.post('sales/saveApproved', { ...noted, salesmanPercent: 10 })).commission).toBe(800);
  });

  // The salesman's setting is turned round after the sale, so the return can't pass by reading it.
  // It must look at whether the sale booked the 5% of 1000, and give back 50 or nothing.
  it.each([true, false])(
    'takes a commission back only if it was booked with the sale: %s',
    async (addJournalRecord) => {
      const expenseAccount = { id: accountOf(server.db, AccountType.FreightExpense) };
      const pay = { name: 'Sam', contact: vendor, expenseAccount, salesPercent: 5 };
      const salesman = await owner.post('salesman/save', { ...pay, addJournalRecord });
      const sent = body(customer, [line(service, 1, 1000)], { salesman, salesmanPercent: 5 });
      const sale = await owner.post('sales/saveApproved', sent);
      await owner.post('salesman/save', { ...pay, id: salesman.id, addJournalRecord: !addJournalRecord });
      // The vendor's balance is compared with what it was just before the return, because in one
      // of the two cases the sale has already changed it.
      const before = (await stored(vendor, 'contact')).balance;
      await owner.post('salesReturn/saveApproved', { ...sent, returnOf: sale.id });
      expect((await stored(vendor, 'contact')).balance - before).toBe(addJournalRecord ? 50 : 0);
    },
  );

  // After the sale is booked, three of its amounts are moved to other accounts. A return that used
  // the default accounts would leave both the old and the new ones with a rest. The commission is
  // 5% of 930 + 70, which is 50; freight does not enter into it.
  it('takes commission, freight and additions back from the accounts to which they were moved', async () => {
    const expenseAccount = { id: accountOf(server.db, AccountType.FreightExpense) };
    const pay = { name: 'Sam', addJournalRecord: true, contact: vendor, expenseAccount, salesPercent: 5 };
    const salesman = await owner.post('salesman/save', pay);
    const costs = { freight: 100, others: [{ title: 'Packing', amount: 70, add: true }] };
    const sent = body(customer, [line(service, 1, 930)], { salesman, salesmanPercent: 5, ...costs });
    const sale = await owner.post('sales/saveApproved', sent);
    const moves = [
      [AccountType.FreightExpense, AccountType.SalesDiscounts],
      [AccountType.FreightRevenue, AccountType.ExchangeGain],
      [AccountType.OtherRevenue, AccountType.InstallmentRevenue],
    ] as const;
    // The move is limited to the number of the sale's document, so only its lines change account.
    // The return, made afterwards, has to find the new accounts through the sale.
    for (const [from, to] of moves) {
      await owner.post('document/changeTransactionsAccount', {
        srcAccountId: accountOf(server.db, from),
        srcSubAccountId: 0,
        dstAccountId: accountOf(server.db, to),
        dstSubAccountId: 0,
        documentNumbers: [(await stored(sale.document, 'document')).number],
        documentReferences: [],
      });
    }
    const back = await owner.post('salesReturn/saveApproved', { ...sent, returnOf: sale.id });
    const noted = await owner.post('salesReturn/saveApproved', { ...back, note: 'Why' });
    // Each row lists one document's amounts on the three new accounts. The return mirrors the
    // sale, and a second save of the return must not fall back to the old accounts.
    expect([sale, back, noted].map((one) => moves.map(([, to]) => booked(one)[AccountType[to]]))).toEqual([
      [50, -100, -70],
      [-50, 100, 70],
      [-50, 100, 70],
    ]);
  });

  // The commission is 3.3% of 142,500, which is 4702.5 and rounds to 4703. A third of the goods
  // gives 1567.5, rounded to 1568, and three of those would take back 4704. The last return
  // therefore gets what is left, 1567, and the salesman's contact ends at zero.
  it('leaves nothing of the commission with the salesman once all goods have come back in parts', async () => {
    const expenseAccount = { id: accountOf(server.db, AccountType.FreightExpense) };
    const pay = { name: 'Sam', addJournalRecord: true, contact: vendor, expenseAccount };
    const salesman = await owner.post('salesman/save', { ...pay, salesPercent: 3.3, salesReturnPercent: 3.3 });
    const terms = { salesman, salesmanPercent: 3.3 };
    const sale = await owner.post('sales/saveApproved', body(customer, [line(service, 3, 47_500)], terms));
    const giveBack = (percent = 3.3) => {
      const more = { ...terms, salesmanPercent: percent, returnOf: sale.id };
      return owner.post('salesReturn/saveApproved', body(customer, [line(service, 1, 47_500)], more));
    };
    const backs = [await giveBack(), await giveBack(), await giveBack()];
    expect([sale, ...backs].map(({ commission }) => commission)).toEqual([4703, 1568, 1568, 1567]);
    expect((await stored(vendor, 'contact')).balance).toBe(0);
    // A note on each return, in the same order, must not shift the rounding from one to another.
    for (const back of backs) await owner.post('salesReturn/saveApproved', { ...back, note: 'Why' });
    expect((await stored(vendor, 'contact')).balance).toBe(0);
    await owner.post('salesReturn/delete', [backs[2].id]);
    // A percent of its own puts a return outside the division of the rest: 1% of 47,500 is 475.
    const other = await giveBack(1);
    expect(other.commission).toBe(475);

    // What was given back stays as it is when the sale changes: its document may be locked.
    await owner.post('salesReturn/delete', [other.id]);
    await owner.post('document/changeLockStatus', { idList: [backs[1].document.id], locked: true });
    const items = [{ ...sale.items[0], quantity: 2 }];
    // The sale shrinks to two after parts of it came back. Its state mark is left out, because
    // this copy is older than what is stored now.
    await owner.post('sales/saveApproved', { ...sale, items, stateMark: undefined });
    const noted = { ...backs[1], note: 'By phone', stateMark: undefined };
    expect(await owner.post('salesReturn/saveApproved', noted)).toMatchObject({ commission: 1568 });
  });

  // When the lines were saved, 24 pieces were two boxes; then a box is made to hold 24. The bill
  // goes on counting 2, both for its stored line and for the same line as first typed. An id of 0
  // says that the line is new, and it counts as 1. A draft has moved no goods yet, so its approval
  // counts by the unit of today.
  it('counts stored lines by the unit of their day, new ones and drafts by that of today', async () => {
    const items = [line(goods, 24, 100, { unit: 'piece' })];
    const [bill, draft] = [
      await owner.post('bill/saveApproved', body(vendor, items)),
      await owner.post('sales/saveDraft', body(customer, items)),
    ];
    await owner.post('product/save', { id: goods.id, conversionFactor: 24 });
    const quantity = async (area: string, sent: object) =>
      (await owner.post(`${area}/saveApproved`, sent)).items[0].mainQuantity;
    expect(await quantity('bill', { ...bill, reference: 'A' })).toBe(2);
    expect(await quantity('bill', { ...bill, stateMark: undefined, items })).toBe(2);
    expect(await quantity('bill', { ...bill, stateMark: undefined, items: [{ ...items[0], id: 0 }] })).toBe(1);
    expect(await quantity('sales', draft)).toBe(1);
  });

  // The service had no unit when it was sold. The form would now propose day, but for an unchanged
  // quantity the line keeps its empty unit, as nobody has counted days. With quantity 3 the line
  // was typed anew, and the unit is taken.
  it('gives a line without a unit none of today for as long as its quantity stays', async () => {
    const sale = await sell({ items: [line(service, 2, 100)] });
    await owner.post('product/save', { id: service.id, mainUnit: 'day' });
    const unit = async (more: object) => {
      // The sale is read afresh for each save, and its state mark is taken off by the
      // destructuring, so that it is not sent.
      const { stateMark: _, ...now } = await stored(sale, 'sales');
      const items = [{ ...now.items[0], unit: 'day', ...more }];
      return (await owner.post('sales/saveApproved', { ...now, note: 'Noted', items })).items[0].unit;
    };
    expect([await unit({}), await unit({ quantity: 3 })]).toEqual(['', 'day']);
  });

  // Follows one sale through changes that each touch its cost. Two boxes at 1200 that cost 500
  // each leave a profit of 1400. A bill entered later but dated in April brings one box at 100,
  // which is used first, so the cost falls to 600 and the profit rises to 1800.
  it('follows an edit under the same document, and a bill that comes in late', async () => {
    await buy(5, 500);
    const sale = await sell({ dateTime: '2026-06-01T00:00:00' });
    await owner.post('product/save', { id: goods.id, mainUnit: 'pack' });
    // Saving an approved sale as a draft does not make it one again: status, number and document
    // stay, and the change is booked.
    const edited = await owner.post('sales/saveDraft', { ...sale, items: [{ ...sale.items[0], quantity: 2 }] });
    expect(edited).toMatchObject({
      status: InvoiceStatus.Approved,
      number: '1',
      profit: 1400,
      document: { id: sale.document.id },
    });
    await buy(1, 100, { dateTime: '2026-04-01T00:00:00' });
    expect(await stored(sale, 'sales')).toMatchObject({ profit: 1800 });
    const change = () => changeMethods(AccountingMethod.Perpetual, 1);
    // The lock is set directly in the table. A new costing method has to rewrite the cost in the
    // sale's document, and one locked document is enough to refuse the whole change.
    const lock = (locked: 0 | 1) =>
      server.db.run('UPDATE document SET locked = ? WHERE id = ?', locked, sale.document.id);
    lock(1);
    await expect(change()).rejects.toThrow('بهای کالاها در سند');
    lock(0);
    await change();
    // Under method 1 the latest goods leave first: two boxes at 500 are 1000, where the earliest
    // first would give 600.
    expect(booked(sale)).toMatchObject({ CostOfGoodsSold: 1000 });
  });

  // Two lines of the same goods differ in their description alone, so mixed-up rows would go
  // unnoticed by the amounts. The switch to periodic booking must change the journal, which shows
  // that it was rewritten. After the switch back it must be equal line by line, including the
  // words.
  it('says of the goods on each line what their row says, also where the booking method has changed', async () => {
    await changeMethods(AccountingMethod.Perpetual);
    const rows = ['Red', 'Blue'].map((description) => line(goods, 1, 1200, { description }));
    await buy(2, 100);
    await owner.post('sales/saveApproved', body(customer, rows));
    const lines = () => server.db.all('SELECT accountId, description, amount FROM journalLine ORDER BY documentId, id');
    const before = lines();
    await changeMethods(AccountingMethod.Periodic);
    expect(lines()).not.toEqual(before);
    await changeMethods(AccountingMethod.Perpetual);
    expect(lines()).toEqual(before);
  });

  // The documents were worded at the time of saving, one of them in English. Neither the repair of
  // all documents nor a new save may translate them, whichever language the caller uses. The
  // reference changes with each save, so the sale really is written again.
  it('keeps the words of its documents, in whichever language a repair is asked for', async () => {
    await buy(1, 100);
    await owner.send('POST', 'sales/saveApproved', body(customer, [line(goods, 1, 1200)]), { language: 'en' });
    const words = () => server.db.all('SELECT description FROM document ORDER BY id');
    const before = words();
    // The raw answer of the English call was not kept, so the sale is read by the highest id,
    // being the last invoice saved.
    const sale = await owner.get('sales/get/' + server.db.get<{ id: number }>('SELECT max(id) AS id FROM invoice')!.id);
    for (const language of ['en', 'fa']) {
      for (const [call, sent] of [
        ['updater/updateInvoiceDocument', {}],
        ['sales/saveApproved', { ...sale, stateMark: undefined, reference: language }],
      ]) {
        expect((await owner.send('POST', call as string, sent, { language })).statusCode).toBe(200);
        expect(words()).toEqual(before);
      }
    }
  });
});

describe('saving', () => {
  // Each case changes one thing in an otherwise acceptable sale. The line at fault often stands
  // second, behind a good one, so the number in the message proves that the position is counted
  // from 0. The two single boxes around a service are refused together, as 0-2, because both draw
  // on the same empty stock. The last case sends the id of a bill, which is no sale.
  it('is refused with the line or field at fault', async () => {
    await set({ allowNegativeQuantity: false });
    const fine = line(service, 1, 10);
    const cases: [object, string][] = [
      [{ items: [] }, 'Invoice-Has-No-Lines'],
      [{ items: [fine, {}] }, 'Transaction-1-Product-Required'],
      [{ items: [fine, line({ id: 999_999 }, 1, 10)] }, 'Transaction-1-Product-Not-Found'],
      [{ items: [line(goods, 1, 1, { unit: 'ton' })] }, 'InvoiceItem-0-Invalid-Unit'],
      [{ items: [fine, line(goods, 0, 1)] }, 'Transaction-1-Quantity-Must-Be-Greater-Than-0'],
      [{ items: [line(service, 1, 10, { discount: 11 })] }, 'InvoiceItem-0-Invalid-UnitPrice'],
      [
        { items: [line(goods, 1.5, 1, { unit: 'piece', serialNumbers: ['1', '2', '3'] })] },
        'InvoiceItem-0-Too-Many-Serial-Numbers',
      ],
      [{ items: [line(service, 1e6, 1e15)] }, 'Amounts-Too-Large'],
      [{ items: [fine], others: [{ amount: 11, add: false }] }, 'Invoice-Deductions-Too-Large'],
      [{ items: [line(goods, 1, 1), fine, line(goods, 1, 1)] }, 'Not-Enough-Quantity-Invoice-Items-0-2'],
      [{ dateTime: '2026-03-20T00:00:00' }, 'Date-Outside-Fiscal-Year'],
      [{ currency: 'USD' }, 'واحد پول'],
      [{ contact: null }, 'شخص'],
      [{ id: (await owner.post('bill/saveDraft', body(vendor, [fine]))).id }, 'Invoice-Not-Found'],
    ];
    // One sale is tried for each case, and the empty list afterwards shows that a refused sale
    // leaves nothing behind.
    for (const [change, refusal] of cases) await expect(sell(change)).rejects.toThrow(refusal);
    expect((await owner.post('sales/list', {})).data).toEqual([]);
  });

  // The bill before the sales does not use up their number 1. A nine typed in Persian digits is
  // stored as 9, and the next number is 10. Sorted as text, 9 would come before 10; the expected
  // order goes by value. The search by number understands the Persian digit too.
  it('numbers each type by itself, and lists by the value of the number', async () => {
    await buy(1, 1);
    expect([(await sell()).number, (await sell({ number: '۹' })).number, (await sell()).number]).toEqual([
      '1',
      '9',
      '10',
    ]);
    await expect(sell({ number: '9' })).rejects.toThrow('Invoice-Number-Is-Taken');
    const { data } = await owner.post('sales/list', { sort: [{ selector: 'number', desc: true }] });
    expect(data.map(({ number }: any) => number)).toEqual(['10', '9', '1']);
    expect(await owner.post('sales/findByNumber', { number: '۹' })).toMatchObject({ id: data[1].id, items: [{}] });
  });

  // The settings decide what approval does with a draft. By default the draft itself becomes the
  // invoice. With separate drafts a new invoice is made, and the draft either stays or is deleted.
  // The approved number is 2 in all three cases, since the sale made just before has 1.
  it.each([
    [{}, { isSame: true, number: '2', drafts: 0 }],
    [{ separateDraftInvoices: true }, { isSame: false, number: '2', drafts: 1 }],
    [
      { separateDraftInvoices: true, deleteDraftInvoiceAfterApprove: true },
      { isSame: false, number: '2', drafts: 0 },
    ],
  ])('approves a draft, which booked nothing: %o', async (setting, expected) => {
    await set(setting);
    await sell();
    const typed = { ...body(customer, [line(goods, 1, 5)]), requestMark: 'typed', stateMark: '' };
    const draft = await owner.post('sales/saveDraft', typed);
    // A draft has no document and takes nothing from the stock: the quantity of −1 comes from the
    // approved sale alone. Where drafts are kept apart they are numbered by themselves, hence 1
    // and not 2.
    expect(draft).toMatchObject({
      document: null,
      number: expected.isSame ? '2' : '1',
      items: [{ product: { quantity: -1 } }],
    });
    // The request mark identifies the attempt. When it is sent again, the server must recognize
    // the invoice that it has already made: same id and number, with the newer reference added and
    // no second invoice.
    const approval = { ...draft, requestMark: 'approval' };
    const { id, number } = await owner.post('sales/saveApproved', approval);
    // The answer was lost, and more was typed meanwhile.
    const more = { ...approval, reference: 'PO-7' };
    expect(await owner.post('sales/saveApproved', more)).toMatchObject({ id, number, reference: 'PO-7' });
    const { draft: drafts } = await owner.get('sales/getStatusStats');
    // The draft tab is counted together with the id, so the test sees both whether the draft was
    // reused and whether it still exists.
    expect({ isSame: id === draft.id, number, drafts }).toEqual(expected);
    if (expected.isSame) return;
    // A colleague has the draft open as it was.
    const again = { ...draft, ...(drafts && (await stored(draft, 'sales'))), asksFirst: true };
    // The draft was approved already, so a second approval asks first and names the invoice that
    // came of it, number 2. If the draft is gone, even storing it as a draft is refused.
    await expect(owner.post('sales/saveApproved', again)).rejects.toThrow(/Asks-First-.*۲/);
    if (!drafts) await expect(owner.post('sales/saveDraft', again)).rejects.toThrow(/پیش‌نویس تازه‌ای/);
    // Another one never heard that the draft was stored.
    const unheard = { ...typed, ...(drafts && { stateMark: again.stateMark }), asksFirst: true };
    await expect(owner.post('sales/saveApproved', unheard)).rejects.toThrow(/Asks-First-.*۲/);
    // Once the question is answered with a yes, a further invoice is made from the same draft and
    // gets number 3.
    expect(await owner.post('sales/saveApproved', { ...again, asksFirst: false })).toMatchObject({ number: '3' });
    if (!drafts) return;
    // With separate drafts switched off again, a draft that had already led to invoices still asks
    // before approval, now naming number 3. After the answer the draft itself is approved and
    // becomes number 4.
    await set({ separateDraftInvoices: false });
    const kept = { ...(await stored(draft, 'sales')), asksFirst: true };
    await expect(owner.post('sales/saveApproved', kept)).rejects.toThrow(/Asks-First-.*۳/);
    await owner.post('sales/saveApproved', { ...kept, asksFirst: false });
    expect(await stored(draft, 'sales')).toMatchObject({ number: '4' });
  });

  // Prices are kept per box: pieces at 110 make 12 × 110 = 1320. The free line beside them does
  // not count as a last price. The later call sells at 900 with an earlier date, so 1320 stays the
  // last one. The price in the product's record changes for purchases only, as only that setting
  // is on.
  it('keeps the last prices, and takes prices over where the business wants it', async () => {
    const items = [line(goods, 6, 110, { unit: 'piece' }), line(goods, 1, 0)];
    const latest = await sell({ dateTime: '2026-06-01T00:00:00', items });
    await set({ updatePurchaseCost: true });
    await sell({ items: [line(goods, 1, 900)] });
    await buy(1, 700);
    expect(await stored(goods)).toMatchObject({
      lastSalesPrice: 1320,
      salesPrice: 1200,
      lastPurchaseCost: 700,
      purchaseCost: 700,
    });
    const lastTo = ({ id }: any) =>
      owner.post('sales/GetLastSalesPriceToContact', { productId: goods.id, contactId: id });
    // The last price belongs to a contact: the vendor has bought nothing and gets null.
    expect([await lastTo(customer), await lastTo(vendor)]).toEqual([{ unitPrice: 1320, currency: 'IRR' }, null]);
    // When the latest sale goes, the one before it supplies the last price again.
    await owner.post('sales/delete', [latest.id]);
    expect((await stored(goods)).lastSalesPrice).toBe(900);
    // The discount brings the box to 699, just below the 700 of the latest purchase. The service
    // at 0 is not reported.
    const cheap = body(customer, [line(goods, 1, 750, { discount: 51 }), line(service, 1, 0)]);
    expect(await owner.post('sales/checkSalesPrices', cheap)).toEqual(['Nails']);
    // The price of the latest purchase is no measure: the stock still has goods of another.
    await owner.post('product/save', { id: goods.id, purchaseCost: 1 });
    expect(await owner.post('sales/checkSalesPrices', cheap)).toEqual(['Nails']);
    // A member who may only save sales gets an empty answer, since the warning would tell
    // something about the cost.
    expect(await server.member(Permission.SaleInvoice_Save).post('sales/checkSalesPrices', cheap)).toEqual([]);
  });

  // A box at 4 makes a piece 4 / 12, which rounds to 0, so five pieces would go for nothing
  // without anybody wanting it. That deserves a question. A line at 0 with no price per box behind
  // it is a gift and passes. A sale that was saved so once is not asked about again.
  it('asks once before goods go for nothing as their price is too small for the unit, not before a gift', async () => {
    const pieces = line(goods, 5, 0, { unit: 'piece', mainPrice: 4 });
    const approve = (sale: object) => owner.send('POST', 'sales/saveApproved', { ...sale, asksFirst: true });
    const asked = await approve(body(customer, [pieces, line(service, 1, 0)]));
    expect(questionIn(asked.body)).toMatch(/: Nails\./);
    expect((await approve(body(customer, [line(goods, 5, 0)]))).statusCode).toBe(200);
    const saved = await sell({ items: [pieces] });
    expect((await approve({ ...saved, note: 'By phone' })).statusCode).toBe(200);
  });

  // A long chain on one product, in which each step depends on the prices left by the one before.
  // The pair stands for the sales price and the purchase cost, which begin at 1200 and 600. A
  // price is taken over when it was newly typed on the latest invoice, and it is withdrawn when
  // that invoice is deleted or corrected.
  it('takes a new price from the latest sale alone, and none that came from a price list', async () => {
    await set({ updateSalesPrice: true, updatePurchaseCost: true });
    const at = (unitPrice: number, dateTime: string) => sell({ items: [line(goods, 1, unitPrice)], dateTime });
    const prices = async () => {
      const { salesPrice, purchaseCost } = await stored(goods);
      return [salesPrice, purchaseCost];
    };
    // The April sale is saved again after the one in May. Being older, it must not bring back its
    // 300.
    const [old, latest] = [await at(300, '2026-04-03T00:00:00'), await at(450, '2026-05-03T00:00:00')];
    await owner.post('sales/saveApproved', { ...old, reference: 'PO-77' });
    expect(await prices()).toEqual([450, 600]);
    await owner.post('setting/updateProductSetting', { priceList: [listed] });
    await owner.post('product/save', { id: goods.id, salesPrice: 500, priceList: [listed] });
    // Only the quantity changes here. The line still says 450, but it is no new price, so the 500
    // set by hand stays. The sale at the price of the list is newer, and does not count either.
    const noted = await owner.post('sales/saveApproved', { ...latest, items: [{ ...latest.items[0], quantity: 2 }] });
    await at(listed.price, '2026-06-01T00:00:00');
    expect(await prices()).toEqual([500, 600]);
    // What is agreed with a customer who buys by a list is no price for the others.
    await owner.post('contact/save', { id: customer.id, priceList: listed.title });
    await at(455, '2026-06-02T00:00:00');
    expect(await prices()).toEqual([500, 600]);
    await owner.post('contact/save', { id: customer.id, priceList: '' });
    // A price is typed anew, yet the sale is dated in May and later ones exist, so it changes
    // nothing.
    await owner.post('sales/saveApproved', { ...noted, items: [line(goods, 1, 460)] });
    expect(await prices()).toEqual([500, 600]);

    // Who may not change prices has copied what was proposed once.
    const clerk = server.member(Permission.SaleInvoice_Save);
    await clerk.post('sales/saveApproved', body(customer, [line(goods, 1, 460)], { dateTime: '2026-07-01T00:00:00' }));
    expect(await prices()).toEqual([500, 600]);

    // Nobody has typed what was proposed before the price was raised, nor typed anew what is only counted otherwise.
    const inJuly = { dateTime: '2026-07-02T00:00:00' };
    const proposed = body(customer, [line(goods, 1, 450, { priceTyped: false })], inJuly);
    await owner.post('sales/saveApproved', await owner.post('sales/saveDraft', proposed));
    // This time the price is typed and the sale is the latest, so 470 is taken over. Later the
    // same sale is rewritten in pieces at 39, which is 470 / 12 rounded, and so the price raised
    // to 500 by hand stays.
    const typed = await sell({ ...inJuly, items: [line(goods, 1, 470)] });
    expect(await prices()).toEqual([470, 600]);
    await owner.post('product/save', { id: goods.id, salesPrice: 500 });
    await owner.post('sales/saveApproved', { ...typed, items: [line(goods, 5, 39, { unit: 'piece' })] });
    expect(await prices()).toEqual([500, 600]);

    // Which of two wrong invoices goes first makes no difference: the price that was set by hand comes back.
    await buy(1, 700);
    // The cost set by hand differs from the 700 of the last bill. Deleting the wrong bills must
    // bring back 750 and not 700.
    await owner.post('product/save', { id: goods.id, purchaseCost: 750 });
    const sold = (price: number) => at(price, '2026-08-01T00:00:00');
    // Both orders of deletion are tried, since each wrong invoice was entered on top of the other.
    // A simple memory of the previous price would bring a wrong one back if the first went first.
    // The clerk may only delete, and the prices are restored all the same.
    for (const order of [
      [0, 1],
      [1, 0],
    ]) {
      const wrong = [await buy(1, 800), await buy(1, 900), await sold(5100), await sold(52_000)];
      expect(await prices()).toEqual([52_000, 900]);
      const clerk = server.member(Permission.PurchaseInvoice_Delete, Permission.SaleInvoice_Delete);
      for (const place of order) {
        await clerk.post('bill/delete', [wrong[place].id]);
        await clerk.post('sales/delete', [wrong[place + 2].id]);
      }
      expect(await prices()).toEqual([500, 750]);
    }
    const mistyped = await sold(5100);
    // Correcting the sale to the price of the list withdraws the 5100 that it had brought, without
    // making 1000 the general price.
    await owner.post('sales/saveApproved', { ...mistyped, items: [line(goods, 1, listed.price)] });
    expect(await prices()).toEqual([500, 750]);
    // A later sale went at the new price, which nobody had to type again.
    const raised = await sold(560);
    // The later sale repeats 560. Deleting the first one leaves that price standing, as the later
    // sale still supports it; once both are gone, 500 is back.
    const next = await at(560, '2026-08-02T00:00:00');
    await owner.post('sales/delete', [raised.id]);
    expect(await prices()).toEqual([560, 750]);
    await owner.post('sales/delete', [next.id]);
    expect(await prices()).toEqual([500, 750]);
    // An earlier sale that is corrected says the price again once the later one goes.
    const [earlier, later] = [await sold(620), await at(630, '2026-08-02T00:00:00')];
    // While the later sale holds the price at 630, the correction to 625 changes nothing visible.
    // It takes effect when the later one is deleted: 625 comes back, and not the 620 typed at
    // first.
    const corrected = await owner.post('sales/saveApproved', { ...earlier, items: [line(goods, 1, 625)] });
    expect(await prices()).toEqual([630, 750]);
    await owner.post('sales/delete', [later.id]);
    expect(await prices()).toEqual([625, 750]);
    await owner.post('sales/delete', [corrected.id]);
    expect(await prices()).toEqual([500, 750]);
    // Also where the later one has only taken over what was typed a zero too many.
    const [zero, taken] = [await sold(62_000), await at(62_000, '2026-08-02T00:00:00')];
    const mended = await owner.post('sales/saveApproved', { ...zero, items: [line(goods, 1, 6200)] });
    expect(await prices()).toEqual([62_000, 750]);
    await owner.post('sales/delete', [taken.id]);
    expect(await prices()).toEqual([6200, 750]);
    await owner.post('sales/delete', [mended.id]);
    expect(await prices()).toEqual([500, 750]);
    // Who wants no more prices from invoices still corrects what they have brought, and gets rid of it.
    const wrong = [await buy(1, 9000), await sold(5100)];
    // The settings are now off. A new sale at 530 is ignored, but invoices that brought their
    // prices earlier can still be corrected and deleted with effect: 9000 becomes 910, and in the
    // end the pair set by hand returns.
    await set({ updateSalesPrice: false, updatePurchaseCost: false });
    await owner.post('bill/saveApproved', { ...wrong[0], items: [line(goods, 1, 910)] });
    expect(await prices()).toEqual([5100, 910]);
    await owner.post('sales/delete', [wrong[1].id]);
    await owner.post('bill/delete', [wrong[0].id]);
    expect(await prices()).toEqual([500, 750]);
    await sold(530);
    expect(await prices()).toEqual([500, 750]);
  });

  // The clerk's correction goes to the price of a list, which is never taken as the general one.
  // The 5000 has lost its invoice, so it can't stay either. What is left is the 1200 from before.
  it('gives a product no price by the corrections of who may not change prices', async () => {
    await set({ updateSalesPrice: true });
    await owner.post('setting/updateProductSetting', { priceList: [listed] });
    await owner.post('product/save', { id: goods.id, priceList: [listed] });
    const brought = await sell({ items: [line(goods, 1, 5000)] });
    await sell({ items: [line(goods, 1, listed.price)], dateTime: '2026-12-01T00:00:00' });
    expect((await stored(goods)).salesPrice).toBe(5000);
    const clerk = server.member(Permission.SaleInvoice_Save, Permission.SaleInvoice_Show_Price_List);
    await clerk.post('sales/saveApproved', { ...brought, items: [line(goods, 1, listed.price)] });
    expect((await stored(goods)).salesPrice).toBe(1200);
  });

  // A price by the box is proposed by the piece in rounded form, and multiplying back must not
  // shift it. 10,000,000 / 12 is proposed as 833,333, which would return as 9,999,996. A truly
  // different figure counts: 840,000 × 12 = 10,080,000. A mainPrice is believed only if the unit
  // price follows from it: 16,000,000 / 12 gives 1,333,333, but 17,000,000 does not, so 1,333,333
  // × 12 = 15,999,996 is used. Purchases follow the same rule.
  it.each([
    ['sales', { items: [[833_333, 'piece']] }, 10_000_000],
    ['sales', { items: [[11.11, 'box']], currency: 'USD', currencyRate: 900_000 }, 10_000_000],
    ['sales', { items: [[840_000, 'piece']] }, 10_080_000],
    [
      'sales',
      {
        items: [
          [10_100_000, 'box'],
          [833_333, 'piece'],
        ],
      },
      10_100_000,
    ],
    ['sales', { items: [[1_333_333, 'piece', 16_000_000]] }, 16_000_000],
    ['sales', { items: [[1_333_333, 'piece', 17_000_000]] }, 15_999_996],
    ['bill', { items: [[750_000, 'piece']] }, 9_000_001],
    ['bill', { items: [[750_001, 'piece']] }, 9_000_012],
  ])('changes no price by what was proposed of it: %s %j', async (area, { items, ...more }, price) => {
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
    await set({ updateSalesPrice: true, updatePurchaseCost: true });
    await owner.post('product/save', { id: goods.id, salesPrice: 10_000_000, purchaseCost: 9_000_001 });
    const lines = items.map(([unitPrice, unit, mainPrice]) => line(goods, 1, unitPrice as number, { unit, mainPrice }));
    await owner.post(`${area}/saveApproved`, body(customer, lines, more));
    expect((await stored(goods))[area === 'sales' ? 'salesPrice' : 'purchaseCost']).toBe(price);
  });

  // These prices have more decimals than the currency, so the typed and the rounded figure differ.
  // If the two were compared, a mere note would look like a new price and overwrite those set
  // since. Doubling the price afterwards shows that a real change still counts.
  it.each([
    ['sales', 1234.5, {}],
    ['bill', 1234.5, {}],
    ['bill', 1.005, { currency: 'USD', currencyRate: 9000 }],
  ])('brings no price anew with a note on %s at %d, finer than the currency %j', async (area, price, money) => {
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
    await set({ updateSalesPrice: true, updatePurchaseCost: true });
    const saved = await owner.post(`${area}/saveApproved`, body(customer, [line(goods, 1, price)], money));
    const since = { salesPrice: 9000, purchaseCost: 5000 };
    await owner.post('product/save', { id: goods.id, ...since });
    const noted = await owner.post(`${area}/saveApproved`, { ...saved, note: 'By phone' });
    expect(await stored(goods)).toMatchObject(since);
    await owner.post(`${area}/saveApproved`, { ...noted, items: [line(goods, 1, price * 2)] });
    expect(await stored(goods)).not.toMatchObject(since);
  });

  // The bills are entered from the latest to the earliest: 900 for December, 800 for May and 700
  // for April. Deleted in the same order, each leaves the latest of the rest, so the cost goes to
  // 800, then 700, and to 0 when none is left.
  it('leaves a product whose first bills were entered late with the price of those that are left', async () => {
    await set({ updatePurchaseCost: true });
    const { id } = await owner.post('product/save', { ...goods, id: 0, code: '', purchaseCost: 0 });
    const bought = (price: number, dateTime: string) =>
      owner.post('bill/saveApproved', body(vendor, [line({ id }, 1, price)], { dateTime }));
    const bills = [];
    for (const [place, month] of ['12', '05', '04'].entries())
      bills.push(await bought(900 - place * 100, `2026-${month}-01T00:00:00`));
    const costs = [];
    for (const bill of bills) {
      await owner.post('bill/delete', [bill.id]);
      costs.push((await stored({ id })).purchaseCost);
    }
    expect(costs).toEqual([800, 700, 0]);
    // A purchase corrected to a price of 0 is a gift and says nothing about cost. What it had
    // brought is withdrawn: first to 0, and in the second round to the 500 that was set by hand.
    const gift = await bought(900, '2026-12-01T00:00:00');
    await owner.post('bill/saveApproved', { ...gift, items: [{ ...gift.items[0], unitPrice: 0, priceTyped: true }] });
    expect((await stored({ id })).purchaseCost).toBe(0);
    await owner.post('product/save', { id, purchaseCost: 500 });
    const other = await bought(900, '2026-12-01T00:00:00');
    await owner.post('bill/saveApproved', { ...other, items: [{ ...other.items[0], unitPrice: 0, priceTyped: true }] });
    expect((await stored({ id })).purchaseCost).toBe(500);
  });

  // Two sales of 1200 go in before the limit is enforced, so the customer already owes 2400 with a
  // credit of 1500. A third is refused, but lowering one of them to 1100 is allowed, because it
  // reduces the debt.
  it('lets no sale raise a balance above the credit, where the business forbids it', async () => {
    await owner.post('contact/save', { id: customer.id, contactCredit: 1500 });
    const [first] = [await sell(), await sell()];
    await set({ allowSaveWhenNoCredit: false });
    await expect(sell()).rejects.toThrow('Contact-Credit-Is-Not-Enough');
    await owner.post('sales/saveApproved', { ...first, items: [line(goods, 1, 1100)] });

    // The customer stands above the limit. Whoever pays for a sale needs no credit for it, and what he can't pay isn't sold.
    const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
    // The amount paid and the amount that the editor believes to be open are separate, so that a
    // test can make them disagree.
    const paying = (amount: number, openAmount = 1200) =>
      sell({ openAmount, payment: { dateTime: first.dateTime, transactions: [byBank(bank, amount)] } });
    // Paying 1100 of 1200 leaves 100 on credit, which is refused. An open amount of 1000 does not
    // match the sale, so the payment is turned down as outdated.
    await expect(paying(1100)).rejects.toThrow('Contact-Credit-Is-Not-Enough');
    await expect(paying(1200, 1000)).rejects.toThrow('Invoice-Paid-Meanwhile');
    // This payment comes from the customer's own account. It only moves the debt, so it needs the
    // same credit as an unpaid sale.
    const owed = { type: ReceiptTransactionType.Contact, contact: customer, amount: 1200 };
    const onAccount = { dateTime: first.dateTime, transactions: [owed] };
    await expect(sell({ payment: onAccount })).rejects.toThrow('Contact-Credit-Is-Not-Enough');
    // Sale and payment are stored together or not at all: the refused attempts have left no
    // receipt.
    expect(await owner.post('receipt/list', {})).toMatchObject({ data: [] });
    const paid = await paying(1200);
    expect(paid).toMatchObject({ paidAmount: 1200, remaining: 0 });
    // Taken off and put back: its money is still there.
    const smaller = await owner.post('sales/saveApproved', { ...paid, items: [line(goods, 1, 100)] });
    await owner.post('sales/saveApproved', { ...smaller, items: paid.items });
    await owner.post('contact/save', { id: vendor.id, contactCredit: 1 });
    await owner.post('sales/saveApproved', { ...paid, contact: vendor });
    // What came off the customer's own account goes back there, so that the next one owes the sale.
    await owner.post('receipt/save', { ...onAccount, invoice: first, transactions: [{ ...owed, amount: 1100 }] });
    // The first sale was settled from the old customer's account. When it passes to the vendor,
    // that money stays with the old customer and the sale is open again, which the vendor's credit
    // of 1 does not cover. With a payment from the bank it passes.
    const toOther = { id: first.id, contact: vendor, items: [line(goods, 1, 1100)] };
    await expect(sell(toOther)).rejects.toThrow('Contact-Credit-Is-Not-Enough');
    const payment = { dateTime: first.dateTime, transactions: [byBank(bank, 1100)] };
    expect(await sell({ ...toOther, payment })).toMatchObject({ paidAmount: 1100, remaining: 0 });
  });
});

// All attempts bear the same mark for the sale, so each one rewrites it. A payment under the same
// mark is replaced, 1200 by 700, and one under a new mark supersedes it too. The bank balance is
// the real proof: 500, not the sum of the attempts. Without a payment the money is withdrawn and
// the sale is open with 1200.
it('gives up the payment of a lost try, when it is saved without or with another one', async () => {
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const paying = (requestMark: string, amount: number) => ({
    payment: { requestMark, stateMark: '', dateTime: '2026-05-01T00:00:00', transactions: [byBank(bank, amount)] },
    openAmount: 1200,
  });
  const again = (more: object) => sell({ requestMark: 'sale', stateMark: '', ...more });
  const balance = async () => (await owner.get(`bank/get/${bank.id}`)).balance;
  await again(paying('first', 1200));
  expect(await again(paying('first', 700))).toMatchObject({ paidAmount: 700 });
  expect(await again(paying('second', 500))).toMatchObject({ paidAmount: 500 });
  expect(await balance()).toBe(500);
  expect(await again({ note: 'On credit' })).toMatchObject({ paidAmount: 0, remaining: 1200 });
  expect(await balance()).toBe(0);
});

it('bears the name of its customer, also when a caller changes only whose it is', async () => {
  // The title and the state mark are taken out of the copy, so that later saves send neither
  // unless a step adds it. This is how a caller that knows only the contact would send the sale.
  const { contactTitle, stateMark: _, ...sale } = await sell();
  expect(contactTitle).toBe(customer.displayName);
  const save = (more: object) => owner.post('sales/saveApproved', { ...sale, ...more });
  // A title given by hand survives later saves, but not a change of contact, since the old name
  // would then stand on somebody else's invoice.
  expect(await save({ contactTitle: 'Shop' })).toMatchObject({ contactTitle: 'Shop' });
  expect(await save({ note: 'By phone' })).toMatchObject({ contactTitle: 'Shop' });
  expect(await save({ contact: vendor })).toMatchObject({ contactTitle: vendor.displayName });
});

// The sale is marked at 1200, then lowered to 1100 and raised to 1200 again. The mark holds for
// the lower total. The rise counts from there, even though 1200 is no more than what was once
// marked. Then the full amount is open, and wasPaid keeps the memory of the mark.
it('counts as paid by its mark until its total grows', async () => {
  const sale = await sell();
  await owner.post('sales/changePaidStatus', { idList: [sale.id], paid: true });
  const priced = async (unitPrice: number) =>
    owner.post('sales/saveApproved', { ...(await stored(sale, 'sales')), items: [line(goods, 1, unitPrice)] });
  expect(await priced(1100)).toMatchObject({ remaining: 0, paid: true });
  expect(await priced(1200)).toMatchObject({ remaining: 1200, paid: false, wasPaid: true });
});

// The copy was read before the receipt came in. A change of contact on it would carry money that
// its user has not seen, so it asks first. A note is harmless and passes. A copy read after the
// payment already shows it, and the same change of contact goes through without a question.
it('asks before it gives another customer an invoice that was paid meanwhile', async () => {
  const sale = await sell();
  const read = { ...(await stored(sale, 'sales')), asksFirst: true };
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const dateTime = '2026-05-01T00:00:00';
  await owner.post('receipt/save', { dateTime, invoice: sale, transactions: [byBank(bank, 1200)] });
  const correct = (more: object) => owner.post('sales/saveApproved', { ...read, ...more });
  await expect(correct({ contact: vendor })).rejects.toThrow(`Asks-First-در این میان`);
  expect(await correct({ note: 'By phone' })).toMatchObject({ paidAmount: 1200 });
  // The editor has warned of what it knows.
  const known = await stored(sale, 'sales');
  expect(await correct({ ...known, contact: vendor })).toMatchObject({ paidAmount: 1200, contact: { id: vendor.id } });
});

it('knows what is left to pay, counts its tabs, and holds what others count on', async () => {
  const [sale, other] = [await sell({ reference: 'A7' }), await sell()];
  const draft = await owner.post('sales/saveDraft', body(customer, [line(goods, 6, 5, { unit: 'piece' })]));
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  await owner.post('receipt/save', { dateTime: sale.dateTime, invoice: sale, transactions: [byBank(bank, 200)] });
  // The list holds a draft, which can't be marked as paid. The whole call is refused, and the sale
  // that stands before it in the list stays unmarked as well.
  await expect(owner.post('sales/changePaidStatus', { idList: [sale.id, draft.id], paid: true })).rejects.toThrow(
    /فاکتور فروش \d+: این فاکتور پیش‌نویس است/,
  );
  expect(await stored(sale, 'sales')).toMatchObject({ remaining: 1000, paid: false });
  await owner.post('sales/changePaidStatus', { idList: [sale.id], paid: true });
  await owner.post('sales/changeReturnStatus', { idList: [other.id], returned: true });
  // The tabs divide the three invoices: one draft, one marked as paid and one returned, which
  // leaves none that is just approved.
  expect(await owner.get('sales/getStatusStats')).toEqual({
    count: 3,
    draft: 1,
    approved: 0,
    paid: 1,
    returned: 1,
    api: 0,
  });
  await owner.post('sales/changePaidStatus', { idList: [sale.id], paid: false });
  const range = { start: '2026-05-01T00:00:00', end: '2026-05-01T00:00:00', projectId: 0 };
  // The draft is left out of count and total. Of the 2400 approved, 200 was received and 1200
  // returned, so 1000 remains. The mark was taken off before, otherwise nothing would be open.
  expect(await owner.post('sales/getStats', range)).toMatchObject({
    count: 2,
    total: 2400,
    paid: 200,
    returned: 1200,
    remaining: 1000,
  });
  expect(await owner.post('sales/getBalanceByDay', range)).toEqual([{ date: range.start, balance: 2400 }]);
  // The count by products does include the draft that was asked for: one box and six pieces make
  // 1.5.
  expect(await owner.post('report/invoiceProductsCount', [sale.id, draft.id])).toMatchObject([
    { product: { name: 'Nails' }, quantity: 1.5 },
  ]);
  // The reference is compared without regard to case or to the script of its digits, so this
  // spelling matches A7. The invoice being edited does not count as its own duplicate.
  const isTaken = (currentInvoiceId: number) =>
    owner.post('sales/checkDuplicateReferenceNumber', {
      referenceNumber: 'a۷',
      currentInvoiceId,
      contactId: customer.id,
    });
  expect([await isTaken(0), await isTaken(sale.id)]).toEqual([true, false]);
  expect(await owner.get(`sales/history/${sale.id}`)).toHaveLength(3);

  await expect(owner.post('sales/delete', [sale.id])).rejects.toThrow('Invoice-Has-Payment');
  // In a list, the message names the invoice that stands in the way. The draft before it must
  // survive, which the next call shows by reading it.
  await expect(owner.post('sales/delete', [draft.id, sale.id])).rejects.toThrow('فاکتور فروش 1: این فاکتور دریافت');
  await stored(draft, 'sales');
  // Once an agreement covers the sale, its total may not change, so added freight is refused. A
  // note leaves the total alone and passes.
  settle(server, other.id, { covered: true });
  await expect(owner.post('sales/saveApproved', { ...other, freight: 1 })).rejects.toThrow(
    'Invoice-In-Installment-Agreement',
  );
  expect(await owner.post('sales/saveApproved', { ...other, note: 'Kept' })).toMatchObject({
    remaining: 0,
    returned: true,
  });
});

// The rule looks forward. The sale approved without a salesman can still be edited, but a new one
// and the draft need a salesman. A return is measured by its sale: it may lack a salesman if the
// sale had none, it takes over the one that the sale names, and without a reference it is asked
// for one.
it('asks for a salesman as soon as the business wants one, but not for what was approved before', async () => {
  const [old, draft] = [await sell(), await owner.post('sales/saveDraft', body(customer, [line(goods, 1, 1200)]))];
  await set({ salesmanRequired: true });
  expect(await sell({ id: old.id, note: 'Kept' })).toMatchObject({ salesman: null, note: 'Kept' });
  for (const id of [0, draft.id]) await expect(sell({ id })).rejects.toThrow('فروشنده');
  // Nobody is asked for one whom he may not choose.
  const cashier = server.member(Permission.SaleInvoice_Save, Permission.SaleInvoice_View, Permission.Salesman_View);
  expect(await sell({}, cashier)).toMatchObject({ salesman: null });
  const takeBack = (reference: string) =>
    owner.post('salesReturn/saveApproved', body(customer, [line(goods, 1, 1200)], { reference }));
  expect(await takeBack(old.number)).toMatchObject({ salesman: null });
  await expect(takeBack('')).rejects.toThrow('فروشنده');
  const salesman = await owner.post('salesman/save', { name: 'Sam' });
  expect(await takeBack((await sell({ salesman })).number)).toMatchObject({ salesman: { name: 'Sam' } });
});

describe('a member', () => {
  const { SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Delete, SaleInvoice_Limit } = Permission;

  it('sees and changes only his or her own, and only for a time', async () => {
    // The last of these rights confines the clerk to invoices of his or her own. The owner's sale
    // is absent from the list and answers as not found, while bills are refused for want of a
    // right.
    const clerk = server.member(SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Delete, SaleInvoice_Limit);
    const [own, other] = [await sell({}, clerk), await sell()];
    expect((await clerk.post('sales/list', { filter: ['profit', '=', 0] })).data).toMatchObject([
      { id: own.id, profit: 0 },
    ]);
    await expect(clerk.post('sales/delete', [other.id])).rejects.toThrow('404');
    await expect(clerk.post('bill/list', {})).rejects.toThrow('401');

    await set({ editTime: 5 });
    await clerk.post('sales/saveApproved', own);
    const told = async (by = clerk) => (await by.get(`sales/get/${own.id}`)).isEditTimeOver;
    expect(await told()).toBeUndefined();
    // The approval is moved back six minutes in the store, past the five that are allowed, so the
    // test need not wait. The limit concerns the clerk; the owner is told nothing of it and can
    // still save.
    invoice.update(server.db, own.id, { approvedAt: Date.now() - 6 * 60_000 });
    expect([await told(), await told(owner)]).toEqual([true, undefined]);
    await expect(clerk.post('sales/saveApproved', own)).rejects.toThrow('Edit-Time-Is-Over');
    await expect(clerk.post('sales/delete', [own.id])).rejects.toThrow('Edit-Time-Is-Over');
    await owner.post('sales/saveApproved', own);
    // A time of the member's own counts in place of the business's; 0 is none.
    const allow = (minutes: number) =>
      server.services.accounts.run(
        'UPDATE membership SET loginTime = ? WHERE userId = ?',
        JSON.stringify({ editTime: minutes }),
        clerk.userId,
      );
    allow(0);
    await expect(clerk.post('sales/delete', [own.id])).rejects.toThrow('Edit-Time-Is-Over');
    allow(60);
    await clerk.post('sales/delete', [own.id]);
  });

  // Each step offers the clerk a price, discount, percent or rate and checks whether something
  // entitles him to it: the product's own price, or what the owner has granted to the same
  // customer. The steps build on each other, as every sale by the owner adds a new grant.
  it('without the rights keeps to the prices, discounts and salesmen that the editor brings', async () => {
    const clerk = server.member(SaleInvoice_Save);
    const salesman = await owner.post('salesman/save', { name: 'Sam', salesPercent: 3 });
    const special = { items: [line(goods, 1, 999, { discount: 9 })], salesman, salesmanPercent: 50 };
    await sell({ items: [line(goods, 3, 100, { unit: 'piece' })] }, clerk);
    // Three lines have prices of their own, two of them for the same goods. The message names each
    // product once.
    const dear = [line(goods, 1, 999), line(service, 1, 999), line(goods, 2, 998)];
    await expect(sell({ items: dear }, clerk)).rejects.toThrow('Nails\u200f، Repair: مجوز تغییر قیمت');
    await expect(sell({ items: [line(goods, 1, 1200, { discount: 9 })] }, clerk)).rejects.toThrow('تخفیف');
    await expect(sell({ salesman }, clerk)).rejects.toThrow('401');
    const { id } = await sell(special);
    // The owner has just sold to this customer at 999 less 9, so the clerk may do the same. The
    // percent is not granted that way: the 50 sent is replaced by the salesman's own 3.
    expect(await sell(special, clerk)).toMatchObject({ totalAmount: 990, salesmanPercent: 3 });
    // The granted 999 a box also holds by the piece: 999 / 12 = 83.25, rounded to 83. At 82 the
    // price is lower than granted.
    await sell({ items: [line(goods, 5, 83, { unit: 'piece' })] }, clerk);
    await expect(sell({ items: [line(goods, 5, 82, { unit: 'piece' })] }, clerk)).rejects.toThrow('تغییر قیمت');
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD,IRT' });
    // A list in rials holds in tomans.
    const lists = [listed, { ...listed, title: 'Without a price', price: 0 }];
    await owner.post('setting/updateProductSetting', { priceList: lists });
    await owner.post('product/save', { id: goods.id, priceList: lists });
    const tomans = { currency: 'IRT', currencyRate: 10 };
    // The list says 1000 rials, which are 100 tomans at a rate of 10. The clerk lacks the right to
    // price lists, the chooser has it. An entry without a price must not allow goods to be sold at
    // 0.
    const byList = { contact: vendor, items: [line(goods, 1, listed.price / 10)], ...tomans };
    await expect(sell(byList, clerk)).rejects.toThrow('تغییر قیمت');
    const chooser = server.member(SaleInvoice_Save, Permission.SaleInvoice_Show_Price_List);
    await sell(byList, chooser);
    await expect(sell({ items: [line(goods, 1, 0)] }, chooser)).rejects.toThrow('تغییر قیمت');
    // The figure 999 was granted in rials. In dollars it is another price and is refused.
    const inDollars = { items: [line(goods, 1, 999)], currency: 'USD', currencyRate: 2 };
    await expect(sell(inDollars, clerk)).rejects.toThrow('تغییر قیمت');
    // On a sale that the owner has made, the agreed percent of 50 stays, whatever the clerk sends.
    expect(await sell({ ...special, id, salesmanPercent: 90 }, clerk)).toMatchObject({ id, salesmanPercent: 50 });
    // What one customer was granted is no price for another who takes his place, and no whole discount for a part.
    const draft = await clerk.post('sales/saveDraft', body(customer, special.items));
    // The way in makes no difference: a new sale, a stored draft and an existing sale are all
    // refused once the granted price goes to another contact.
    for (const one of [{ id: 0 }, draft, { id }]) {
      const toOther = body(vendor, special.items, { id: one.id });
      await expect(clerk.post('sales/saveApproved', toOther)).rejects.toThrow('تغییر قیمت');
    }
    const granted = (quantity: number, discount: number) => ({ items: [line(goods, quantity, 1200, { discount })] });
    // The owner grants 12,000 on 100 boxes, which is 120 a box. Ten boxes may carry 1200 and not
    // the whole sum, in a new sale or in the edited one.
    const { id: large } = await sell(granted(100, 12_000));
    for (const more of [{}, { id: large }]) {
      await expect(sell({ ...granted(10, 12_000), ...more }, clerk)).rejects.toThrow('تخفیف');
    }
    expect(await sell({ ...granted(10, 1200), id: large }, clerk)).toMatchObject({ totalAmount: 10_800 });
    // A slip in the quantity costs the customer nothing of it.
    const corrected = (quantity: number, discount: number) =>
      sell({ ...granted(quantity, discount), id: large }, clerk);
    for (const [quantity, discount] of [
      [200, 12_000],
      [50, 6000],
      [100, 12_000],
    ])
      await corrected(quantity, discount);
    // Neither quantity may carry more than the 12,000 once granted, even by a difference of 2. For
    // 200 boxes the sum is not doubled.
    for (const quantity of [100, 200]) await expect(corrected(quantity, 12_002)).rejects.toThrow('تخفیف');
    // Nor does one for a single piece, or a free one, hold for each of many.
    const [one, free] = [line(service, 1, 1000, { discount: 900 }), line(service, 1, 0)];
    await owner.post('product/save', { id: service.id, salesPrice: 1000 });
    await sell({ items: [one, free] });
    // A grant for one piece covers one piece. It can't be multiplied by the quantity, nor used on
    // two lines of the same sale.
    for (const items of [
      [{ ...one, quantity: 9, discount: 8100 }],
      [one, one],
      [{ ...free, quantity: 2 }],
      [free, free],
    ])
      await expect(sell({ items }, clerk)).rejects.toThrow('Repair');
    // Nine pieces with the single discount of 900 are fine: 9000 − 900 = 8100, and the free piece
    // adds nothing.
    expect(await sell({ items: [{ ...one, quantity: 9 }, free] }, clerk)).toMatchObject({ totalAmount: 8100 });
    // By a rate of one's own, anything could be sold for nothing.
    const enterRates = async (...rates: number[]) => {
      for (const rate of rates)
        await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
    };
    await enterRates(0.2, 2);
    // The price is divided by the rate, so in rials it is the usual 1200 in each case. Whatever is
    // refused is refused for the rate alone.
    const dollars = (currencyRate: number) => ({
      items: [line(goods, 1, 1200 / currencyRate)],
      currency: 'USD',
      currencyRate,
    });
    await sell(dollars(2), clerk);
    // A slip that is put right at once holds for nobody, even if it was the first rate.
    await expect(sell(dollars(0.2), clerk)).rejects.toThrow('نرخ ارز فاکتور');
    // The rate of 20 is a slip, corrected to 3 at once. The earlier 2 still serves a sale that was
    // begun before, while 20 is refused and the current 3 is proposed.
    await enterRates(20, 3);
    // Somebody may have begun before that.
    await sell(dollars(2), clerk);
    await expect(sell(dollars(20), clerk)).rejects.toThrow('نرخ ارز فاکتور را به \u2066۱ USD = ۳ IRR\u2069 ');
    // With the owner's sale at 20 the clerk can keep that rate on the same sale, but can't carry
    // it over to another contact.
    const agreed = await sell(dollars(20));
    await sell({ ...dollars(20), id: agreed.id, note: 'Kept' }, clerk);
    await expect(sell({ ...dollars(20), id: agreed.id, contact: vendor }, clerk)).rejects.toThrow('نرخ ارز فاکتور');
  });

  // A price that held for everybody when the sale was made may go along to the right customer. A
  // price from a list may not, unless the member has the right to lists.
  it('without the right to prices corrects a wrong customer, though the prices have risen since', async () => {
    const clerk = server.member(SaleInvoice_Save);
    const chooser = server.member(SaleInvoice_Save, Permission.SaleInvoice_Show_Price_List);
    const other = await owner.post('contact/save', { displayName: 'Firm', category: customer.category });
    // The list always lies 200 below the general price, so the two can't be confused: first 1200
    // and 1000, later 1300 and 1100.
    const offer = async (salesPrice: number) => {
      const priceList = [{ ...listed, price: salesPrice - 200 }];
      await owner.post('setting/updateProductSetting', { priceList });
      await owner.post('product/save', { id: goods.id, salesPrice, priceList });
    };
    await offer(1200);
    const sales = [await sell({}, clerk), await sell({}, clerk)];
    const byList = await sell({ items: [line(goods, 1, 1000)] }, chooser);
    // The second is from before it was kept who could buy at its price.
    server.db.run('UPDATE "invoice.items" SET priceFor = 0, priceTyped = 0 WHERE ownerId = ?', sales[1].id);
    await offer(1300);
    for (const { stateMark: _, ...sale } of sales) {
      // Its price stays everybody's, however often it is saved.
      const { items } = await clerk.post('sales/saveApproved', { ...sale, note: 'By phone' });
      const corrected = { ...sale, items, contact: vendor };
      // The old price is kept for the quantity that was sold. With 100 boxes the correction would
      // become a new sale at the old price.
      const more = { ...corrected, items: [{ ...items[0], quantity: 100 }] };
      await expect(clerk.post('sales/saveApproved', more)).rejects.toThrow('تغییر قیمت');
      expect(await clerk.post('sales/saveApproved', corrected)).toMatchObject({ totalAmount: 1200 });
      // The corrected sale is deleted, so that the second round finds no sale to the vendor at
      // 1200 to lean on.
      await owner.post('sales/delete', [sale.id]);
    }
    const toOther = { ...byList, stateMark: undefined, contact: other };
    await expect(clerk.post('sales/saveApproved', toOther)).rejects.toThrow('تغییر قیمت');
    expect(await chooser.post('sales/saveApproved', toOther)).toMatchObject({ totalAmount: 1000 });
  });

  // When the draft was made, a piece cost 1200 / 12 = 100. With eight to a box it would now be
  // 150. The clerk may keep the draft at 100, as that price is in it already, but 99 is a change
  // of his own.
  it('without the right to prices goes on with a draft whose product is packed otherwise since', async () => {
    const clerk = server.member(SaleInvoice_Save);
    const items = (price: number) => [line(goods, 7, price, { unit: 'piece' })];
    const draft = await owner.post('sales/saveDraft', body(customer, items(100)));
    await owner.post('product/save', { id: goods.id, conversionFactor: 8 });
    await clerk.post('sales/saveDraft', { ...draft, note: 'Call first' });
    await expect(clerk.post('sales/saveDraft', { ...draft, items: items(99) })).rejects.toThrow('تغییر قیمت');
  });

  // Additions are free for the clerk, but a deduction needs a grant. The owner's deduction of 100
  // may be kept on that sale, and repeated on another for the same customer, but not raised to
  // 101.
  it('without the right to discounts takes nothing more off the total', async () => {
    const clerk = server.member(SaleInvoice_Save, Permission.SaleReturnInvoice_Save);
    const off = (amount: number, more = {}) => ({ others: [{ title: 'Tip', amount, add: false }], ...more });
    await sell({ others: [{ title: 'Tip', amount: 900, add: true }] }, clerk);
    await expect(sell(off(1), clerk)).rejects.toThrow('Invoice-Deduction-Not-Allowed');
    const { id } = await sell(off(100));
    await sell(off(100, { id, items: [line(service, 1, 0), line(goods, 1, 1200)] }), clerk);
    await expect(sell(off(101, { id }), clerk)).rejects.toThrow('Invoice-Deduction-Not-Allowed');
    await sell(off(100), clerk);
    // One piece at 100 would be used up wholly by the deduction of 100. What was granted on a
    // whole box does not hold for so small a sale, nor for another contact.
    const less = { items: [line(goods, 1, 100, { unit: 'piece' })] };
    for (const more of [less, { ...less, id }, { contact: vendor, id }]) {
      await expect(sell(off(100, more), clerk)).rejects.toThrow('Invoice-Deduction-Not-Allowed');
    }
    // On a return the deduction works the other way, as it lowers what the business gives back. It
    // needs no grant there.
    const part = body(customer, [line(goods, 1, 100, { unit: 'piece' })], off(100));
    await clerk.post('salesReturn/saveApproved', part);
  });

  // Here the danger is money that goes out. Freight, additions and tax on a return or a bill raise
  // what the business pays, so the clerk needs an earlier charge or payment to match them.
  it('without the right to prices lets the business pay no more beside the goods than it has charged or paid', async () => {
    const { PurchaseInvoice_Save, SaleInvoice_Delete, SaleReturnInvoice_Save } = Permission;
    const clerk = server.member(SaleInvoice_Save, SaleInvoice_Delete, SaleReturnInvoice_Save, PurchaseInvoice_Save);
    const extra = (amount: number, add = true) => ({ others: [{ title: 'Comfort', amount, add }] });
    // The extra values go both into the line and into the invoice. A discount or a tax thus takes
    // effect on the line, freight and additions on the whole, and one helper serves all cases.
    const save = (area: string, quantity: number, more = {}) =>
      clerk.post(
        `${area}/saveApproved`,
        area === 'bill'
          ? body(vendor, [line(goods, quantity, 600, more)], more)
          : body(customer, [line(goods, quantity, 1200, more)], { asksFirst: false, ...more }),
      );
    await sell({ items: [line(goods, 1, 1200, { tax: 60 })] });
    // Nothing was charged before except a tax of 60 on a sale. Extras of 500 are refused in each
    // form, whereas a tax of 60 with a deduction passes for both areas.
    for (const area of ['salesReturn', 'bill']) {
      for (const more of [extra(500), { freight: 500 }]) {
        await expect(save(area, 1, more)).rejects.toThrow('Invoice-Costs-Not-Allowed');
      }
      await expect(save(area, 1, { tax: 500 })).rejects.toThrow('مالیات');
      await save(area, 1, { tax: 60, ...extra(100, false) });
    }
    const { id: returnOf } = await sell({ items: [line(goods, 4, 1200)], freight: 300, ...extra(100) });
    // Three of four boxes may take three quarters of the costs: 225 of 300 and 75 of 100. The last
    // box gets the other quarter, and the full freight on it is refused.
    const back = await save('salesReturn', 3, { returnOf, freight: 225, ...extra(75) });
    await expect(save('salesReturn', 1, { returnOf, freight: 300 })).rejects.toThrow('Invoice-Costs-Not-Allowed');
    await save('salesReturn', 1, { returnOf, freight: 75, ...extra(25) });
    // This freight was owed to a carrier and not kept by the business. The return may carry it
    // only if it names the same contact for it.
    const carried = await sell({ freight: 300, freightContact: vendor });
    const byCarrier = { returnOf: carried.id, freight: 300 };
    await expect(save('salesReturn', 1, byCarrier)).rejects.toThrow('Invoice-Costs-Not-Allowed');
    await save('salesReturn', 1, { ...byCarrier, freightContact: vendor });
    // Nor does a sale fall below what its returns have given back.
    const sold = await sell(extra(500), clerk);
    await save('salesReturn', 1, { returnOf: sold.id, ...extra(500) });
    // The return has already given the 500 back. Dropping it from the sale, moving the sale to
    // another contact or deleting it would leave the business out of pocket, so each is refused,
    // while a note is allowed.
    for (const change of [{ others: [] }, { contact: vendor }])
      await expect(sell({ id: sold.id, ...extra(500), ...change }, clerk)).rejects.toThrow('تغییر قیمت');
    await expect(clerk.post('sales/delete', [sold.id])).rejects.toThrow('تغییر قیمت');
    await sell({ id: sold.id, ...extra(500), note: 'By phone' }, clerk);
    // What was taken off the sale is taken off its return, and tax comes back only where some was paid.
    const untaxed = await sell({ items: [line(goods, 4, 1200, { discount: 480 })], ...extra(400, false) });
    // Two of the four boxes came back, so half of the discount of 480 and half of the deduction of
    // 400 must be taken off. Leaving out either, or adding a tax that the sale never had, is
    // refused, and the message names the entry concerned.
    const part = { returnOf: untaxed.id, discount: 240, ...extra(200, false) };
    for (const [change, named] of [
      [{ others: [] }, 'Comfort'],
      [{ discount: 0 }, goods.name],
      [{ tax: 200 }, goods.name],
    ] as const) {
      await expect(save('salesReturn', 2, { ...part, ...change })).rejects.toThrow(
        new RegExp(`تغییر قیمت.*: ${named}`),
      );
    }
    for (const quantity of [2, 2]) await save('salesReturn', quantity, part);
    // What the owner has agreed to stays.
    const agreed = await owner.post('salesReturn/saveApproved', { ...back, ...extra(9000) });
    // The 9000 was put in by the owner, so the clerk can save the return with it. For another
    // contact the consent does not hold.
    await clerk.post('salesReturn/saveApproved', { ...agreed, note: 'By phone' });
    const toOther = { ...agreed, stateMark: undefined, contact: vendor };
    await expect(clerk.post('salesReturn/saveApproved', toOther)).rejects.toThrow('Invoice-Costs-Not-Allowed');
  });

  it('who may not choose the salesman leaves a sale with its own, and gives its return to the same', async () => {
    const save = (name: string) => owner.post('salesman/save', { name, salesPercent: 5, salesReturnPercent: 2 });
    const [own, colleague] = [await save('Reza'), await save('Sara')];
    const clerk = server.member(SaleInvoice_Save, Permission.SaleReturnInvoice_Save);
    const sql = 'UPDATE membership SET salesmanCode = ? WHERE userId = ?';
    // The clerk's membership is tied to a salesman of his own. This is the one he gets when
    // nothing else decides.
    server.services.accounts.run(sql, own.code, clerk.userId);
    // Number and id are taken from the first sale, which belongs to the colleague. The second has
    // no salesman.
    const [{ number, id }] = [await sell({ salesman: colleague, salesmanPercent: 5 }), await sell()];
    for (const salesman of [own, null]) await expect(sell({ id, salesman }, clerk)).rejects.toThrow('401');
    expect(await sell({ id, note: 'By phone' }, clerk)).toMatchObject({ salesman: { id: colleague.id } });
    const takeBack = (reference: string) =>
      clerk.post('salesReturn/saveApproved', body(customer, [line(goods, 1, 1200)], { reference, salesman: own }));
    expect(await takeBack('')).toMatchObject({ salesman: { id: own.id } });
    // A return that names the sale goes to the sale's salesman, even though the clerk sends his
    // own. The commission is 2% of 1200, which is 24.
    const ofColleague = { returnOf: id, salesman: { id: colleague.id }, commission: 24 };
    expect(await takeBack(number)).toMatchObject(ofColleague);
    // Neither has the owner chosen one where the field was left empty.
    const more = body(customer, [line(goods, 1, 1200)], { reference: (await sell({ salesman: colleague })).number });
    const back = await owner.post('salesReturn/saveApproved', more);
    expect(back).toMatchObject({ salesman: ofColleague.salesman });
    const corrected = { ...back, reference: (await sell({ salesman: own })).number };
    // The salesman was taken over from the reference and not chosen, so a corrected reference
    // brings the other sale's salesman.
    expect(await owner.post('salesReturn/saveApproved', corrected)).toMatchObject({ salesman: { id: own.id } });
  });

  it('who keeps the warehouse gets invoices without their amounts', async () => {
    const others = [{ title: 'Crate', amount: 5432, add: true }];
    // The figure 5432 stands for almost every amount, so that a leak anywhere in the answer is
    // easy to recognize. The sale is also paid and partly returned, which fills further fields.
    const items = [line(goods, 1, 5432, { discount: 432, discountFormula: '432', tax: 5432, mainPrice: 5432 })];
    const sale = await sell({ items, freight: 5432, others });
    await owner.post('sales/changePaidStatus', { idList: [sale.id], paid: true });
    await owner.post('salesReturn/saveApproved', body(customer, items, { returnOf: sale.id }));
    const keeper = server.member(Permission.WarehouseReceipt_Save);
    const told = await keeper.get(`sales/get/${sale.id}`);
    expect(told).toMatchObject({
      contact: { id: customer.id },
      totalAmount: 0,
      document: null,
      items: [{ quantity: 1 }],
    });
    const isAmount = (value: unknown) => typeof value === 'number' && value > 400 && value !== goods.salesPrice;
    // The replacer of JSON.stringify is used to visit each nested value. A number above 400 fails
    // the test with the name of its field. The usual price of the goods is exempt, as the keeper
    // may see it.
    JSON.stringify(told, (name, value: unknown) => (expect(isAmount(value) && name).toBe(false), value));
    const found = async (filter: unknown, more = {}) =>
      (await keeper.post('sales/list', { filter, ...more })).data.length;
    // A filter could betray an amount by what it finds. Conditions on amounts therefore match
    // nothing, while number and date work as usual, also when joined to a hidden field by or.
    expect([
      await found(['TotalAmount', '>', 5]),
      await found(['setOff', '<', 5e9]),
      await found([['document.debit', '>', 5], 'or', ['number', '=', '1']]),
      await found(['dateTime', 'between', ['2026-01-01T00:00:00', '2027-01-01T00:00:00']]),
    ]).toEqual([0, 0, 1, 1]);
  });

  // The keys of the business in the headers mark the caller as a program. The invoice bears the
  // tag, and the statistics count it under api.
  it('that is a program leaves its tag', async () => {
    const { apiKey, loginToken } = server.services.api.keysOf(owner.business);
    const headers = { authorization: `Basic ${loginToken}`, 'ledgora-api-key': apiKey };
    const answer = await owner.send('POST', 'sales/saveApproved', body(customer, [line(goods, 1, 5)]), headers);
    expect(JSON.parse(answer.body)).toMatchObject({ tag: 'API', invoiceType: InvoiceType.Sales });
    expect((await owner.get('sales/getStatusStats')).api).toBe(1);
  });
});

// Each case damages the tables directly, past the code that keeps them consistent, and names a
// part of the message that the check has to give.
it.each([
  ["UPDATE invoice SET dateTime = '2026-05-02'", 'invoice and its document differ'],
  ['DELETE FROM invoice', 'document without its invoice'],
  ['UPDATE "invoice.items" SET tax = 1', 'does not follow from its lines'],
  ['UPDATE invoice SET paidAmount = 1', 'wrong rest'],
  ['UPDATE invoice SET homeTotal = 1', 'does not begin with its total'],
  ['UPDATE "invoice.items" SET mainQuantity = 2', 'moves are not those of its lines'],
])('a damaged invoice is among the faults: %s', async (damage, fault) => {
  await sell();
  server.db.exec(damage);
  expect(faults(server.db).join()).toContain(fault);
});

// The return of the numbered pieces rests on the sale before it. Deleting the sale first would
// leave pieces that came back without having left, so the return has to go first.
it('asks for the return first when a sale is deleted whose goods have come back', async () => {
  const items = [line(goods, 1, 500, { serialNumbers: ['Z1', 'Z2'] })];
  await owner.post('bill/saveApproved', body(vendor, items));
  const sale = await sell({ items });
  const { id } = await owner.post('salesReturn/saveApproved', body(customer, items));
  await expect(owner.post('sales/delete', [sale.id])).rejects.toThrow('Z1 در فاکتور، برگشت');
  await owner.post('salesReturn/delete', [id]);
  await owner.post('sales/delete', [sale.id]);
});

it('asks before goods leave whose serial numbers stay in stock without them', async () => {
  await set({ enableSerialNumber: true });
  // Three pieces come in with only two numbers, so one piece can leave without a number and raise
  // no doubt.
  await buy(1, 600, { items: [line(goods, 3, 50, { unit: 'piece', serialNumbers: ['D1', 'D2'] })] });
  const asksFirst = true;
  const pieces = (quantity: number, serialNumbers: string[] = []) =>
    sell({ items: [line(goods, quantity, 100, { unit: 'piece', serialNumbers })], asksFirst });
  // Two pieces without a number would leave one piece for two numbers, hence the question.
  await expect(pieces(2)).rejects.toThrow(/Asks-First-.*: Nails\./);
  // One of the pieces came without a number.
  await pieces(1);
  const sold = await pieces(2, ['D1', 'D2']);
  // Whoever lets them stay once goes on so.
  await owner.post('sales/delete', [sold.id]);
  // This sale does not ask first and lets a numbered piece go without its number. After that the
  // mismatch is known, and the next such sale passes without a question.
  await sell({ items: [line(goods, 1, 100, { unit: 'piece' })] });
  await pieces(1);
});

// Three pieces without numbers and three with them come in, and three leave without a number. That
// fits as long as both purchases stand. With the first one lowered to 1 or deleted, fewer pieces
// than numbers would be left in stock, so both ask first. A note changes no quantity and does not
// ask.
it('asks before a purchase is corrected downwards or deleted whose pieces have left without their numbers', async () => {
  await set({ enableSerialNumber: true });
  const bought = (serialNumbers: string[] = []) =>
    buy(1, 600, { items: [line(goods, 3, 50, { unit: 'piece', serialNumbers })] });
  const twice = await bought();
  await bought(['T1', 'T2', 'T3']);
  await sell({ items: [line(goods, 3, 100, { unit: 'piece' })] });
  const lowered = { ...twice, items: [{ ...twice.items[0], quantity: 1 }], asksFirst: true };
  await expect(owner.post('bill/saveApproved', lowered)).rejects.toThrow(/Asks-First-.*: Nails\./);
  await expect(owner.post('bill/delete?asksFirst=true', [twice.id])).rejects.toThrow(/Asks-First-.*: Nails\./);
  await owner.post('bill/saveApproved', { ...twice, note: 'Again', asksFirst: true });
});

describe('a serial number whose only purchase follows its sale', () => {
  const piece = (serialNumber: string) => [line(goods, 1, 50, { unit: 'piece', serialNumbers: [serialNumber] })];
  // The day is a parameter apart from the order of the calls, because these tests turn on the
  // difference between when a trade took place and when it was recorded.
  const trade = (kind: 'bill' | 'sales', contact: object, day: number, serialNumber: string, more = {}) =>
    owner.post(`${kind}/saveApproved`, {
      ...body(contact as typeof customer, piece(serialNumber), more),
      dateTime: `2026-05-0${day}T00:00:00`,
    });
  const inStock = () => owner.post('product/getAvailableSerialNumbers', { productId: goods.id });
  // These have no numbers.
  beforeEach(() => buy(1, 600));

  it('is in stock if its buyer has sold the piece back, whichever was recorded first', async () => {
    // K1 is recorded in the order of its days, K2 with the purchase first. In both cases the
    // customer bought on day 2 and sold back on day 4, so both pieces are in stock.
    await trade('sales', customer, 2, 'K1');
    await trade('bill', customer, 4, 'K1');
    await trade('bill', customer, 4, 'K2');
    await trade('sales', customer, 2, 'K2');
    expect(await inStock()).toEqual(['K1', 'K2']);
    await trade('sales', vendor, 6, 'K2');
    expect(await inStock()).toEqual(['K1']);
  });

  // The vendor of the bill is not the one who bought the piece, so the later day is a matter of
  // record and no return of the goods. The number counts as gone, whether the bill was moved or
  // deleted and typed again.
  it('has left if its bill got a later day or was typed anew, and is sold again only after a question', async () => {
    const [moved, deleted] = [await trade('bill', vendor, 1, 'Y1'), await trade('bill', vendor, 1, 'Y2')];
    await trade('sales', customer, 2, 'Y1');
    await trade('sales', customer, 2, 'Y2');
    await trade('bill', vendor, 4, 'Y1', { id: moved.id });
    // Its sale has no piece meanwhile.
    await owner.post('bill/delete', [deleted.id]);
    await trade('bill', vendor, 4, 'Y2');
    expect(await inStock()).toEqual([]);

    const again = { ...body(customer, piece('Y2')), dateTime: '2026-05-06T00:00:00' };
    // Without a chance to ask, the sale is refused. With asksFirst the same finding becomes a
    // question, and its marks, sent back, count as the answer to just that question. The sale can
    // then be saved again without asking.
    await expect(owner.post('sales/saveApproved', again)).rejects.toThrow('Y2 قبلاً از موجودی خارج');
    const asked = await owner.send('POST', 'sales/saveApproved?asksFirst=true', again);
    const marks = marksOfQuestion(questionIn(asked.body)!).join('-');
    const sold = await owner.post(`sales/saveApproved?asksFirst=${marks}`, again);
    await owner.post('sales/saveApproved', { ...sold, note: 'Saved again' });
    expect(await inStock()).toEqual([]);
    expect(faults(server.db)).toEqual([]);
  });
});

// Without its second unit a box can no longer hold two numbered pieces, but the stored line was
// right in its day. It keeps its four numbers while it is unchanged. Fewer boxes with all four, or
// a fifth number, are refused. One box with two of the numbers passes.
it('keeps the serial numbers of a line whose unit has fewer pieces today', async () => {
  const serialNumbers = ['S1', 'S2', 'S3', 'S4'];
  const bill = await buy(1, 600, { items: [line(goods, 2, 600, { serialNumbers })] });
  await owner.post('product/save', { ...(await stored(goods)), subUnit: '' });
  const save = (change: object) =>
    owner.post('bill/saveApproved', { ...bill, stateMark: undefined, items: [{ ...bill.items[0], ...change }] });
  expect((await save({ description: 'Again' })).items[0].serialNumbers).toEqual(serialNumbers);
  for (const change of [{ quantity: 1 }, { serialNumbers: [...serialNumbers, 'S5'] }]) {
    await expect(save(change)).rejects.toThrow('Too-Many-Serial-Numbers');
  }
  await save({ quantity: 1, serialNumbers: ['S1', 'S2'] });
  expect(faults(server.db)).toEqual([]);
});

// Four pieces are a third of a box, and the rest is shown as 0.6667, slightly more than there is.
// Selling that figure must empty the stock to exactly 0 and must not be refused as too much.
// Saving again keeps it at 0, and even 0.0001 more is then refused.
it('takes all of a product from the stock when all that is shown is sold', async () => {
  await set({ allowNegativeQuantity: false });
  await buy(1, 600);
  await sell({ items: [line(goods, 4, 100, { unit: 'piece' })] });
  const rest = await sell({ items: [line(goods, 0.6667, 1200)] });
  const left = () => server.db.get('SELECT quantity FROM stockSum WHERE productId = ? AND warehouseId = 0', goods.id);
  expect(left()).toEqual({ quantity: 0 });
  await owner.post('sales/saveApproved', { ...rest, note: 'Again' });
  expect([left(), faults(server.db)]).toEqual([{ quantity: 0 }, []]);
  await expect(sell({ items: [line(goods, 0.0001, 1200)] })).rejects.toThrow('Not-Enough-Quantity');
});

// Four sales of 1200 end in four ways: 1300 received, 200 received with 1000 under an agreement,
// nothing, and marked as paid. Paid is 1300 + 200 + 1200 = 2700. The surplus of 100 lowers the
// rest of the open sale to 1100. With the 1000 by installments the parts add up to the total of
// 4800.
it('adds up what was received or is marked so, what is left and what an agreement has taken over', async () => {
  const salesman = await owner.post('salesman/save', { name: 'Reza' });
  const [overpaid, covered, open, marked] = [await sell(), await sell({ salesman }), await sell(), await sell()];
  await owner.post('sales/changePaidStatus', { idList: [marked.id], paid: true });
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const { dateTime } = overpaid;
  await owner.post('receipt/save', { dateTime, invoice: overpaid, transactions: [byBank(bank, 1300)] });
  await owner.post('receipt/save', { dateTime, invoice: covered, transactions: [byBank(bank, 200)] });
  settle(server, covered.id, { covered: true });
  expect(await stored(covered, 'sales')).toMatchObject({ remaining: 0, byInstallments: 1000 });
  const period = { start: dateTime, end: dateTime, projectId: 0 };
  const sums = { paid: 2700, byInstallments: 1000, remaining: 1100 };
  expect(await owner.post('sales/getStats', period)).toMatchObject({ total: 4800, ...sums });
  const ofSalesman = { ...period, invoiceType: InvoiceType.Sales, salesmanId: salesman.id };
  expect(
    await owner.post('report/getInvoiceBySalesman', { ...ofSalesman, loadOptions: { requireTotalCount: true } }),
  ).toMatchObject({
    data: [{ amount: 1200, paidAmount: 200, byInstallments: 1000, remaining: 0 }],
    sums: { byInstallments: 1000 },
  });

  // The open sale always goes along in front, so each refusal must hold for the whole list and
  // name the sale that caused it.
  const mark = ({ id }: { id: number }, paid: boolean) =>
    owner.post('sales/changePaidStatus', { idList: [open.id, id], paid });
  await expect(mark(overpaid, false)).rejects.toThrow('تسویه شده است');
  for (const paid of [true, false])
    await expect(mark(covered, paid)).rejects.toThrow(`${covered.number}: این فاکتور در قرارداد اقساط است`);
  // If the sale was marked as paid and also stands under an agreement, the mark can still be taken
  // off. The amount under installments does not change by it.
  settle(server, covered.id, { markedPaid: true });
  await mark(covered, false);
  expect(await stored(covered, 'sales')).toMatchObject({ markedPaid: false, byInstallments: 1000 });
});

// Two of ten boxes came back, so 2000 counts as returned and 8000 is still asked for. The flag
// that marks the sale as returned must not alter that, so both of its values are tried.
it('asks for a sale less the goods that came back, marked as returned or not, until nothing is left', async () => {
  const salesman = await owner.post('salesman/save', { name: 'Reza' });
  const sale = await sell({ salesman, items: [line(goods, 10, 1000)] });
  await owner.post('salesReturn/saveApproved', body(customer, [line(goods, 2, 1000)], { returnOf: sale.id }));
  const { dateTime } = sale;
  const asked = {
    start: dateTime,
    end: dateTime,
    projectId: 0,
    invoiceType: InvoiceType.Sales,
    salesmanId: salesman.id,
  };
  // Five places compute the rest on their own: the statistics, two reports, the contact's card and
  // the filter of the list. They are gathered here so that one comparison shows whether they
  // agree.
  const figures = async () => {
    const [ofContact] = await owner.post('report/getInvoiceSummaryByContact', asked);
    const { data } = await owner.post('report/getInvoiceBySalesman', asked);
    const rests = [await owner.post('sales/getStats', asked), ofContact, data[0]].map((row) => [
      row.returned,
      row.remaining,
    ]);
    const card = await owner.post('report/getContactCard', { ...asked, contactId: customer.id });
    const unpaid = await owner.post('sales/list', { filter: ['toPay', '>', 0] });
    return [...rests, [card.salesInvoiceCount, card.salesInvoiceSum], unpaid.data.length];
  };
  for (const returned of [false, true]) {
    await owner.post('sales/changeReturnStatus', { idList: [sale.id], returned });
    expect(await figures()).toEqual([...Array(3).fill([2000, 8000]), [1, 8000], 1]);
  }
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  await owner.post('receipt/save', { dateTime, invoice: sale, transactions: [byBank(bank, 8000)] });
  expect(await figures()).toEqual([...Array(3).fill([2000, 0]), [0, 0], 0]);
});

// A sale comes to 4 × 0.25 + 0.01 = 1.01 dollars, booked as 1010.505 rounded to 1011 rials. Three
// make 3033. Adding the dollars first would give 3.03 × 1000.5, about 3032, and would not match
// the journal. The payment of half a dollar is booked as 500.
it('sums up invoices in dollars to what was booked for them, and pieces to whole boxes', async () => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const salesman = await owner.post('salesman/save', { name: 'Reza' });
  const pieces = [line(goods, 4, 0.25, { unit: 'piece', tax: 0.01 })];
  const dollars = { currency: 'USD', currencyRate: 1000.5 };
  // This local sell hides the shared one within the test: here each sale needs dollars, pieces and
  // the salesman.
  const sell = () => owner.post('sales/saveApproved', body(customer, pieces, { ...dollars, salesman }));
  const [partlyPaid, , { dateTime }] = [await sell(), await sell(), await sell()];
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'USD' });
  const transactions = [byBank(bank, 0.5)];
  await owner.post('receipt/save', { dateTime, invoice: partlyPaid, ...dollars, transactions });

  const asked = { start: dateTime, end: dateTime, projectId: 0, invoiceType: InvoiceType.Sales, salesmanId: 0 };
  expect(await owner.post('sales/getStats', asked)).toMatchObject({ total: 3033, paid: 500, remaining: 2533 });
  const [ofContact] = await owner.post('report/getInvoiceSummaryByContact', asked);
  expect(ofContact).toMatchObject({ totalAmount: 3033, paidAmount: 500, remaining: 2533 });
  const card = await owner.post('report/getContactCard', { ...asked, contactId: customer.id });
  expect(card.salesInvoiceSum).toBe(2533);
  // The last row of the export holds the sums. Three times four pieces appear there as 1, one
  // whole box, with no trace of a rounded third.
  const sums = (await exported(owner, 'export/invoiceBySalesman', asked)).at(-1);
  expect(sums).toEqual(expect.arrayContaining([3033, 1, 500, 2533]));
});
