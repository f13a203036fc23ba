/*
 * Tests what a limited member can see, change and infer, by making records as the owner and asking
 * for them as somebody to whom a part of them is closed. addCast builds contacts, desks, projects
 * and warehouses once, and the cases share them on one server, so the case that renames two of
 * them puts the names back. The makers in limited create a new member at each call. A record that
 * is closed altogether answers as not found, while a partly closed one can be read but neither
 * saved nor deleted.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { DiscountItemType } from '../../../common/discount-scope';
import {
  AccessLimitationType,
  AccountType,
  ReceiptTransactionType,
  TransactionType,
  UserType,
  WarehouseReceiptType,
} from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { isLimit } from '../../../common/rights';
import { findMember } from '../../http/context';
import { accountOf } from '../../kinds/account';
import { printedFields } from '../../print/designed/testing';
import { printed } from '../../print/testing';
import { readBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { document } from '../documents/document';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { addTreasury, byCheck, day, receiptBody, refusal } from '../treasury/testing';

const { Bank_Limit, Cash_Limit, Contact_Category_Limit, Project_Limit, Project_Documents_Limit, Warehouse_Limit } =
  Permission;
/**
 * A numeric enum lists its names beside its values, so a member A with the value 1 gives both 'A'
 * and 1. The filter keeps the numbers, which are the rights themselves.
 */
const everyRight = Object.values(Permission).filter((right): right is Permission => typeof right === 'number');

let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addCast>>;
beforeAll(async () => {
  server = await testServer();
  // addCast works with owner and server from the module, so both must be set before it runs.
  owner = server.owner;
  cast = await addCast();
});
afterAll(() => server.close());

/** Ali is of the category Retail, Sara is not. */
async function addCast() {
  const treasury = await addTreasury(server);
  const [root] = await owner.get('category/list/3');
  const retail = await owner.post('category/save/3', { id: 0, name: 'Retail', parentId: root.id });
  // The order matters: ali below replaces the one that treasury brings. With the spread after it,
  // Ali would lose the category Retail, and with it the retailer.
  return {
    ...(await addTraders(owner)),
    ...treasury,
    retail,
    ali: await owner.post('contact/save', { ...treasury.ali, category: retail }),
    otherDesk: await owner.post('cash/save', { name: 'Other desk', currency: 'IRR' }),
    tehran: await owner.post('project/save', { title: 'Tehran' }),
    shiraz: await owner.post('project/save', { title: 'Shiraz' }),
    north: await owner.post('warehouse/save', { name: 'North' }),
    south: await owner.post('warehouse/save', { name: 'South' }),
  };
}

/** Members with every right, and one limit each. */
const limited = {
  // The makers are functions because cast is empty until beforeAll has run.
  retailer: () => withLimit([Contact_Category_Limit], { [AccessLimitationType.Category]: [cast.retail.path] }),
  // Bank_Limit comes without a list of banks, which closes the banks to the cashier. The cheque
  // cases below rely on that.
  cashier: () => withLimit([Cash_Limit, Bank_Limit], { [AccessLimitationType.Cash]: [cast.cash.code] }),
  salesman: () => withLimit([Project_Limit, Project_Documents_Limit], { [AccessLimitationType.Project]: ['Tehran'] }),
  storekeeper: () => withLimit([Warehouse_Limit], { [AccessLimitationType.Warehouse]: [cast.north.code] }),
  // SaleInvoice_Limit takes no list: sales that somebody else wrote are closed to the seller.
  seller: () => withLimit([Permission.SaleInvoice_Limit], {}),
};
function withLimit(rights: Permission[], limits: Partial<Record<AccessLimitationType, string[]>>): TestClient {
  // Limits are values of Permission too, but they take something away. They are filtered out
  // first, or the member would be narrowed in ways that the case does not ask for.
  const member = server.member(...everyRight.filter((right) => !isLimit(right)), ...rights);
  server.limit(member, limits);
  return member;
}

const { Cash, Check } = ReceiptTransactionType;
const inDesk = (cash: object, amount: number) => ({ type: Cash, cash, amount });
/**
 * The contact is Ali and the total 100, so callers pass transactions that add up to 100, such as
 * 60 in one desk and 40 in another.
 */
const money = async (area: 'receipt' | 'payment', ...transactions: object[]) =>
  owner.post(`${area}/save`, receiptBody(area, cast.ali, 100, transactions));
/**
 * Answers the saved record with its cheque lifted out of the transactions. The id is that of the
 * receipt or payment and check.id that of the cheque, and they lead to different calls.
 */
const chequeOf = async (area: 'receipt' | 'payment', check: object) => {
  const record = await money(area, byCheck(100, check));
  return { ...record, check: record.transactions.find(({ type }: any) => type === Check).check };
};
/**
 * The record was answered before the deposit and does not show it. The cases take just the ids
 * from it.
 */
const deposited = async () => {
  const record = await chequeOf('receipt', { payer: cast.ali });
  await owner.post('receivedCheck/deposit', { checkId: record.check.id, dateTime: day, bank: cast.bank });
  return record;
};
/**
 * Sells one unit at 5. What is in more goes into the invoice and what is in line into its row, so
 * the two can name different projects.
 */
const sale = (contact: object, more = {}, line = {}) =>
  owner.post('sales/saveApproved', invoiceBody(contact as { id: number }, [invoiceLine(cast.goods, 1, 5, line)], more));
/**
 * Without an invoice the agreement is a loan to Ali. The client can be chosen, since one case has
 * a limited member try it.
 */
const agreementOver = (invoice: object | null, client = owner) => {
  const terms = { loan: 5, installmentCount: 1, installmentPeriod: 30, items: [{ date: day }] };
  const about = invoice ? { invoices: [invoice] } : { contact: cast.ali };
  return client.post('installment/save', { date: day, ...about, ...terms });
};
/**
 * The goods are bought from Sara, who is outside Retail, and received into North, which is the
 * warehouse open to the storekeeper.
 */
const delivery = async () => {
  const invoice = await owner.post('bill/saveApproved', invoiceBody(cast.sara, [invoiceLine(cast.goods, 1, 5)]));
  const items = [{ product: cast.goods, quantity: 1, warehouse: cast.north }];
  return (await owner.post('warehouseReceipt/quick', { dateTime: day, invoice, items }))[0];
};
const pricePage = (warehouse: object) => {
  const days = { startDate: day, endDate: day };
  return owner.post('priceListPage/save', { name: 'Tea', title: 'Tea', ...days, warehouse, products: [cast.goods] });
};

describe('a record closes with what it names', () => {
  // make is a function because the table is read while the tests are collected, before beforeAll
  // has filled cast. The pairs mark where the border lies: 60 in the open desk and 40 in the
  // closed one leave a receipt open, while 100 in the closed one closes it.
  it.each<
    [who: keyof typeof limited, what: string, path: string, isOpen: boolean, make: () => Promise<{ id: number }>]
  >([
    ['cashier', 'money in another desk', 'receipt', false, () => money('receipt', inDesk(cast.otherDesk, 100))],
    [
      'cashier',
      'money in two desks',
      'receipt',
      true,
      () => money('receipt', inDesk(cast.cash, 60), inDesk(cast.otherDesk, 40)),
    ],
    [
      'cashier',
      'a payment by a cheque on a closed bank',
      'payment',
      false,
      () => chequeOf('payment', { payBank: cast.bank }),
    ],
    [
      'cashier',
      'that cheque',
      'paidCheck',
      false,
      async () => (await chequeOf('payment', { payBank: cast.bank })).check,
    ],
    ['cashier', 'a cheque that was deposited there', 'receivedCheck', false, async () => (await deposited()).check],
    ['cashier', 'the receipt that brought it', 'receipt', true, deposited],
    ['retailer', 'goods delivered by a closed vendor', 'warehouseReceipt', false, delivery],
    [
      'retailer',
      'a sale that a closed contact only carries',
      'sales',
      true,
      () => sale(cast.ali, { freightContact: cast.sara }),
    ],
    [
      'retailer',
      'the document of a sale to a closed contact',
      'document',
      false,
      async () => (await sale(cast.sara)).document,
    ],
    [
      'cashier',
      'the document of money in another desk',
      'document',
      false,
      async () => (await money('receipt', inDesk(cast.otherDesk, 100))).document,
    ],
    [
      'storekeeper',
      'a price list page that can tell the stock of a closed warehouse',
      'priceListPage',
      false,
      () => pricePage(cast.south),
    ],
    ['salesman', 'a sale without a project', 'sales', false, () => sale(cast.ali)],
    ['salesman', 'a loan', 'installment', false, () => agreementOver(null)],
    [
      'salesman',
      'an agreement over such a sale',
      'installment',
      false,
      async () => agreementOver(await sale(cast.ali)),
    ],
    [
      'salesman',
      'a sale with a line of another project',
      'sales',
      true,
      () => sale(cast.ali, { project: cast.tehran }, { project: cast.shiraz }),
    ],
  ])('%s: %s', async (who, _, path, isOpen, make) => {
    const { id } = await make();
    // A closed record answers 404 and not a denial, so the member is not told that it exists.
    const { statusCode } = await limited[who]().send('GET', `${path}/get/${id}`);
    expect(statusCode).toBe(isOpen ? 200 : 404);
  });
});

it('tells of a closed record that another one names no more than its name', async () => {
  const mobile = { mobile: '09120000000' };
  const sara = await owner.post('contact/save', { ...cast.sara, stateMark: undefined, ...mobile });
  const { id } = await sale(cast.ali, { freightContact: sara });
  const member = limited.retailer();
  const name = { id: sara.id, code: sara.code, displayName: 'Sara', title: '', closed: true };
  // toEqual fails on a field too many, so the mobile number saved above would be noticed if it
  // were told.
  expect((await member.get(`sales/get/${id}`)).freightContact).toEqual(name);
  const split = await money('receipt', inDesk(cast.cash, 60), inDesk(cast.otherDesk, 40));
  const { transactions } = await limited.cashier().get(`receipt/get/${split.id}`);
  expect(transactions.map(({ cash }: any) => 'balance' in cash)).toEqual([true, false]);
});

it('tells of the invoice that a receipt settles its name, and to who may change the receipt what is open', async () => {
  const invoice = await sale(cast.ali);
  const { id } = await owner.post(
    'receipt/save',
    receiptBody('receipt', cast.ali, 2, [inDesk(cast.cash, 2)], { invoice }),
  );
  const { Receipt_View, Receipt_Contact, Receipt_Save, SaleInvoice_View, SaleInvoice_Limit } = Permission;
  const viewer = [Receipt_View, Receipt_Contact];
  const name = ['closed', 'contact', 'currency', 'id', 'invoiceType', 'number'];
  // The owner made the sale, so SaleInvoice_Limit closes it to the second member, although he or
  // she may view sales. The right to save receipts adds remaining and toPay. The names are in
  // alphabetical order because the keys are sorted before they are compared.
  for (const [rights, told] of [
    [viewer, name],
    [[...viewer, SaleInvoice_View, SaleInvoice_Limit], name],
    [
      [...viewer, Receipt_Save],
      [...name, 'remaining', 'toPay'],
    ],
  ] as const) {
    const member = server.member(...rights);
    expect(Object.keys((await member.get(`receipt/get/${id}`)).invoice).sort()).toEqual(told);
    // A filter can tell as much as a field. The number belongs to the name and may be searched
    // for, but a search by totalAmount finds nothing, or the amount could be found out by trying.
    const found = async (filter: unknown[]) => (await member.post('receipt/list', { filter })).data.length;
    expect([
      await found(['invoice.number', '=', invoice.number]),
      await found(['invoice.totalAmount', '>', 0]),
    ]).toEqual([1, 0]);
  }
});

it('keeps members from changing or deleting what also went through a closed desk, bank or warehouse, or is for a closed sale', async () => {
  const cleared = (await chequeOf('receipt', { payer: cast.ali })).check;
  // The cheque came from Ali but was cleared into the closed desk, so undoing that would change a
  // desk that the cashier cannot see.
  await owner.post('receivedCheck/clear', { checkId: cleared.id, dateTime: day, cash: cast.otherDesk });
  const undone = await refusal(limited.cashier(), `receivedCheck/deleteDocuments/${cleared.id}`, undefined, 'DELETE');
  expect(undone).toBe('400 Record-Partly-Closed');

  await delivery();
  const sides = { fromCash: cast.cash, fromAmount: 100, toCash: cast.otherDesk, toAmount: 100 };
  const places = {
    receiptType: WarehouseReceiptType.Transfer,
    warehouse: cast.north,
    destinationWarehouse: cast.south,
  };
  const goods = { ...places, items: [{ product: cast.goods, quantity: 1 }] };
  const halves = [inDesk(cast.cash, 60), byCheck(40, { payBank: cast.bank })];
  const invoice = await sale(cast.ali);
  // The desk is open to the seller here. What is closed is the invoice that the receipt settles,
  // since the owner wrote it.
  const paid = receiptBody('receipt', cast.ali, 2, [inDesk(cast.cash, 2)], { invoice });
  const handedOver = { receiptType: WarehouseReceiptType.Sales, warehouse: cast.north, invoice, items: goods.items };
  for (const [member, area, row] of [
    [limited.cashier(), 'moneyTransfer', await owner.post('moneyTransfer/save', { dateTime: day, ...sides })],
    [limited.cashier(), 'payment', await money('payment', ...halves)],
    [limited.storekeeper(), 'warehouseReceipt', await owner.post('warehouseReceipt/save', { dateTime: day, ...goods })],
    [limited.seller(), 'receipt', await owner.post('receipt/save', paid)],
    [limited.seller(), 'warehouseReceipt', await owner.post('warehouseReceipt/save', { dateTime: day, ...handedOver })],
  ] as const) {
    // Reading works and tells that a part is closed. Saving the row, even unchanged, and deleting
    // it are both refused.
    expect(await member.get(`${area}/get/${row.id}`)).toMatchObject({ isPartlyClosed: true });
    const refusals = [await refusal(member, `${area}/save`, row), await refusal(member, `${area}/delete`, [row.id])];
    expect([area, ...refusals]).toEqual([area, '400 Record-Partly-Closed', '400 Record-Partly-Closed']);
  }
});

it('says that a part of a record is closed, in place of what was not found', async () => {
  const receipt = await money('receipt', inDesk(cast.cash, 60), inDesk(cast.otherDesk, 40));
  const invoice = await sale(cast.ali, { project: cast.tehran }, { project: cast.shiraz });
  for (const [member, area, row] of [
    [limited.cashier(), 'receipt/save', receipt],
    [limited.salesman(), 'sales/saveApproved', invoice],
  ] as const) {
    // The body is what the owner was given, so it names the closed desk or project. The mark is
    // dropped, which leaves the closed part as the reason for the refusal.
    const body = { ...row, stateMark: undefined, description: 'Changed', note: 'Changed' };
    expect(await refusal(member, area, body)).toBe('400 Record-Partly-Closed');
    expect(await refusal(member, `${area.split('/')[0]}/delete`, [row.id])).toBe('400 Record-Partly-Closed');
  }
});

it('keeps members from changing closed records by way of those that they may change', async () => {
  const { retailer, salesman } = limited;
  const twin = await owner.post('contact/save', { displayName: 'Twin', category: cast.retail });
  // Twin is in Retail and open, but this sale on Shiraz is closed to the salesman, and merging
  // Twin into Ali would change it.
  await sale(twin, { project: cast.shiraz });
  const wholesale = await owner.post('category/save/3', { id: 0, name: 'Wholesale' });
  const rule = (type: DiscountItemType, scope: object) =>
    owner.post('discountItem/save', { title: 'For some', type, ...scope, percent: 5, validFrom: day, validTo: day });
  const forSara = await rule(DiscountItemType.Contact, { contactCode: cast.sara.code });
  const forWholesale = await rule(DiscountItemType.ContactCategory, { contactCategoryPath: wholesale.path });
  // What the owner has written by hand is closed to who sees no documents of others.
  const writer = withLimit([Permission.Document_Limit], {});
  const written = await owner.post('contact/save', { displayName: 'Written', category: cast.retail });
  const account = { id: accountOf(server.db, AccountType.AccountsReceivable) };
  const line = (type: TransactionType, contact: object) => ({
    account,
    type,
    contact,
    amount: 5,
    currencyAmount: 5,
    currency: 'IRR',
  });
  const { Debit, Credit } = TransactionType;
  // Debit and credit of 5 balance the document. The contact Written stands on one side, so merging
  // that contact would change a document that writer cannot see.
  await owner.post('document/save', {
    id: 0,
    number: 0,
    dateTime: day,
    description: 'Written',
    status: 1,
    transactions: [line(Debit, written), line(Credit, cast.sara)],
  });
  // The first entry of a row is called to get the member. salesman and retailer make a new one,
  // and writer, who exists already, is wrapped to fit.
  for (const [who, path, body, answer] of [
    [salesman, 'contact/merge', { mainContactId: cast.ali.id, contactsId: [twin.id] }, 'Record-Partly-Closed'],
    [() => writer, 'contact/merge', { mainContactId: cast.ali.id, contactsId: [written.id] }, 'Record-Partly-Closed'],
    [retailer, 'category/save/3', { ...cast.retail, parentId: wholesale.id }, 'Category-Not-Found'],
    [retailer, 'discountItem/delete', [forSara.id], 'Record-Partly-Closed'],
    [retailer, 'discountItem/delete', [forWholesale.id], 'Record-Partly-Closed'],
  ] as const) {
    expect([path, await refusal(who(), path, body)]).toEqual([path, `400 ${answer}`]);
  }
});

it('offers a limited member no customer who is closed to him or her, and keeps him for the others', async () => {
  const { retailer } = limited;
  const member = retailer();
  // Administrators change the invoice setting, so the member is made one. The limit to a category
  // of contacts stays in force all the same.
  server.services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', UserType.Admin, member.userId);
  const preset = async (client: TestClient) => (await client.get('setting/getInvoiceSetting')).defaultContact?.id;
  for (const [{ id }, told] of [
    [cast.ali, cast.ali.id],
    [cast.sara, undefined],
  ]) {
    await owner.post('setting/updateInvoiceSetting', { defaultContact: { id } });
    expect(await preset(member)).toBe(told);
    // For Sara's turn the member is given the setting without her and sends it back with one flag
    // turned. Taken literally, that would clear the preset for the others too, but the owner must
    // still find her.
    const own = await member.get('setting/getInvoiceSetting');
    await member.post('setting/updateInvoiceSetting', { ...own, showProfit: !own.showProfit });
    expect(await preset(owner)).toBe(id);
  }
  await owner.post('setting/updateInvoiceSetting', { defaultContact: null });

  const [root] = await owner.get('category/list/3');
  for (const rule of [
    { title: 'For all', type: DiscountItemType.ContactCategory, contactCategoryPath: root.path },
    { title: 'For Sara', type: DiscountItemType.Contact, contactCode: cast.sara.code },
  ]) {
    await owner.post('discountItem/save', { ...rule, percent: 5, validFrom: day, validTo: day });
  }
  const rules = async (client: TestClient) =>
    (await client.get('discountItem/list')).filter(({ title }: any) => title.startsWith('For '));
  // The rules titled 'For some' from the case before match the filter as well. They are for Sara
  // and for Wholesale, so the retailer must not see them, and 'For all' is the one left.
  const [forAll, ...others] = await rules(member);
  expect([forAll.title, others]).toEqual(['For all', []]);

  // Nor is the sale named to which a discount has gone.
  const { id: invoiceId } = await sale(cast.sara);
  await owner.post('discountItem/use', { idList: [forAll.id], info: 'To Sara', invoiceId });
  const told = async (client: TestClient) => (await rules(client)).find(({ id }: any) => id === forAll.id);
  // Both are told how often the rule was used, but 'To Sara' would give away a closed customer and
  // is kept from the member.
  expect([await told(owner), await told(member)]).toMatchObject([
    { useCount: 1, info: 'To Sara' },
    { useCount: 1, info: '' },
  ]);
});

it('counts the document of a draft that somebody else has approved among those of who wrote it', async () => {
  const { Document_Limit, SaleInvoice_Limit } = Permission;
  const seller = withLimit([Document_Limit, SaleInvoice_Limit], {});
  const draft = await seller.post('sales/saveDraft', invoiceBody(cast.ali, [invoiceLine(cast.goods, 1, 5)]));
  // The document arises in the owner's call, yet has to count as the seller's, who wrote the
  // draft. The sale after it is the owner's from the start, so its document answers 404.
  const { document: own } = await owner.post('sales/saveApproved', draft);
  const { document: other } = await sale(cast.ali);
  const statuses = [own, other].map(async ({ id }) => (await seller.send('GET', `document/get/${id}`)).statusCode);
  expect(await Promise.all(statuses)).toEqual([200, 404]);
});

it('lets nobody give back a sale that is closed to him or her', async () => {
  const closed = await sale(cast.ali, { project: cast.shiraz });
  const [member, line] = [limited.salesman(), invoiceLine(cast.goods, 1, 5)];
  // The return itself names Tehran and is open, so the refusal can be about nothing but the closed
  // sale behind returnOf. The owner sends the same body below and is accepted.
  const back = invoiceBody(cast.ali, [line], { project: cast.tehran, returnOf: closed.id });
  expect(await refusal(member, 'salesReturn/saveApproved', back)).toBe('400 Invoice-Not-Found');
  await owner.post('salesReturn/saveApproved', back);
});

it('books what comes of an invoice on its project, though the member could not choose that', async () => {
  // Project_Documents_Limit is left out, so sales of other projects can be seen, while new records
  // may choose Tehran alone.
  const member = withLimit([Project_Limit], { [AccessLimitationType.Project]: ['Tehran'] });
  const { shiraz: project, cash, goods, ali } = cast;
  const sold = await sale(ali, { project, freightContact: cast.sara }, { project });
  const paid = receiptBody('receipt', ali, 5, [inDesk(cash, 5)]);
  // Shiraz is accepted because the settled invoice is booked on it. The last line of the case
  // sends the same project without an invoice and is refused.
  expect((await member.post('receipt/save', { ...paid, invoice: sold, project })).project.title).toBe('Shiraz');
  const back = invoiceBody(ali, [invoiceLine(goods, 1, 5, { project })], { project, returnOf: sold.id });
  expect((await member.post('salesReturn/saveApproved', back)).items[0].project.title).toBe('Shiraz');
  expect(await refusal(member, 'receipt/save', { ...paid, project })).toBe('400 Project-Not-Found');
});

it('asks a member who is limited to projects for one', async () => {
  const member = limited.salesman();
  const line = invoiceLine(cast.goods, 1, 5);
  expect(await refusal(member, 'sales/saveApproved', invoiceBody(cast.ali, [line]))).toBe(
    '400 Project is not selected.',
  );
  const body = invoiceBody(cast.ali, [line], { project: cast.tehran });
  expect(await member.post('sales/saveApproved', body)).toMatchObject({ project: { title: 'Tehran' } });
  // A loan has none.
  await expect(agreementOver(null, member)).rejects.toThrow('401');
});

it('lets limited members rename what they see, and keeps what they make open to them', async () => {
  const cases = [
    [limited.salesman(), 'project', { ...cast.tehran, title: 'Teheran' }, { title: 'Yazd' }],
    [limited.cashier(), 'cash', { ...cast.cash, code: '0077' }, { name: 'Third desk', currency: 'IRR' }],
  ] as const;
  // A limit names a project by its title and a desk by its code, and just these are changed. The
  // limit has to follow, or the member would lose the record by renaming it. The list must then
  // hold the renamed record and the added one, and no other.
  for (const [member, area, renamed, added] of cases) {
    const saved = await member.post(`${area}/save`, { ...renamed, stateMark: undefined });
    const { id } = await member.post(`${area}/save`, added);
    const listed = (await member.get(`${area}/list`)) as { id: number }[];
    expect(listed.map((row) => row.id).sort()).toEqual([saved.id, id].sort());
  }
  // Limits name projects by their titles.
  expect(await refusal(owner, 'project/save', { title: 'SHIRAZ' })).toBe('400 Project-Exists');
  // Members made after this are limited to 'Tehran' and to the code that cast holds, so project
  // and desk get these back.
  await owner.post('project/save', { ...cast.tehran, stateMark: undefined });
  await owner.post('cash/save', { ...cast.cash, stateMark: undefined });
});

it('lets only who sees the whole journal number its documents anew', async () => {
  const { services, db } = server;
  const scope = { db, business: readBusiness(db, owner.business), year: null };
  for (const limit of everyRight.filter(isLimit)) {
    const client = server.member(Permission.Document_Save, Permission.Document_Aggregation_Save, limit);
    const member = findMember(services.accounts, client.userId, owner.business);
    // The expected answer comes from document.isLimited and not from a list written here, so a
    // limit that is added later is covered too. Both calls below must agree with it.
    const answer = document.isLimited({ ...scope, member }) ? '400 Record-Partly-Closed' : '200 null';
    for (const path of ['document/sortDocuments', 'documentAggregation/sortDocuments']) {
      expect([Permission[limit], await refusal(client, path, {})]).toEqual([Permission[limit], answer]);
    }
  }
});

it('tells a contact no balance that the member sees only in part', async () => {
  const reza = await owner.post('contact/save', { displayName: 'Reza', category: cast.retail });
  // The salesman sees this sale of 5 and the receipt of 1, both on Tehran, but not the sale of
  // 8,888, which has no project. The whole balance is 5 + 8,888 - 1 = 8,892.
  const sold = await sale(reza, { project: cast.tehran });
  await owner.post('sales/saveApproved', invoiceBody(reza, [invoiceLine(cast.goods, 1, 8_888)]));
  const paid = receiptBody('receipt', reza, 1, [inDesk(cast.cash, 1)], { project: cast.tehran });
  const { id } = await owner.post('receipt/save', paid);
  const setting = await owner.get('setting/getPrintSetting');
  await owner.post('setting/updatePrintSetting', { ...setting, showContactBalanceInReceipt: true });
  const told = async (client: TestClient) => [
    (await printed(client, 'print/saleInvoice', { idList: [sold.id], showContactBalance: true })).text,
    (await printed(client, 'print/receipt2', { idList: [id] })).text,
    JSON.stringify(await printedFields(client, PrintFormType.Invoice, sold.id)),
  ];
  const salesman = limited.salesman();
  server.services.accounts.run(
    'UPDATE membership SET userType = ? WHERE userId = ?',
    UserType.Standard,
    salesman.userId,
  );
  for (const [who, isTold] of [
    [owner, true],
    [salesman, false],
  ] as const) {
    // '8,89' begins both 8,892 and 8,893, the balance before the receipt, so one search fits the
    // three texts.
    expect((await told(who)).map((text) => text.includes('8,89'))).toEqual([isTold, isTold, isTold]);
  }
});
