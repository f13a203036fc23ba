/*
 * Checks discount rules through a running test server: whom they are offered to, when a use is
 * counted or given back, and who may grant them on a sale. The tests save rules, send sales that
 * carry their ids in discountIds, and then read back the offers, the use counts or the refusal.
 * The helpers below build a rule, save it and ask for the offered titles. Server, owner and
 * traders are shared variables that are filled anew before each test, so a test has to create its
 * own rules and sales.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { DiscountItemType as Scope } from '../../../common/discount-scope';
import { Permission } from '../../../common/permission';
import { toDay } from '../../../common/wire-date';
import { addDays } from '../../ledger/periods';
import { exported } from '../../print/testing';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';

let server: TestServer;
let owner: TestClient;
let customer: any, vendor: any, goods: any, service: any;

// A new server for each test keeps rules, use counts and invoice numbers apart. Tests compare the
// whole rule list with toEqual or toMatchObject, and one relies on its first sale being number 1.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  ({ customer, vendor, goods, service } = await addTraders(owner));
});
afterEach(() => server.close());

/**
 * Counts days from today, so day(-1) is yesterday at midnight. The dates move with the clock,
 * which keeps the rules current whenever the tests run.
 */
const day = (from: number) => `${addDays(toDay(new Date()), from)}T00:00:00`;
/**
 * Defaults make a new rule of 5 percent that holds today alone, with both ends of the period
 * included. An amount of 0 sets no limit. The fields in more come last and win, so passing the id
 * of a stored rule saves over that rule instead of adding one.
 */
const rule = (title: string, type: Scope, more = {}) => ({
  id: 0,
  title,
  type,
  percent: 5,
  amount: 0,
  oneTime: false,
  validFrom: day(0),
  validTo: day(0),
  ...more,
});
const add = (title: string, type: Scope, more = {}) => owner.post('discountItem/save', rule(title, type, more));
/**
 * Gives titles in the order of the server's answer, and the tests compare that order too. With an
 * invoiceId, the rules that this invoice has already taken count as available to it.
 */
const offered = async (contactId: number, productIds: number[], invoiceId?: number) =>
  (await owner.post('discountItem/inquiry', { contactId, productIds, invoiceId })).map(({ title }: any) => title);

it('offers the rules that hold today for the contact and the products', async () => {
  const branch = (name: string, parentId: number) => owner.post('category/save/1', { name, parentId });
  const drinks = await branch('Drinks', goods.category.id);
  const place = async (name: string, parentId: number) =>
    (await owner.post('product/save', { name, category: await branch(name, parentId) })).id;
  // The name Drinks2 begins like Drinks but lies beside it, not below it. It shows that a category
  // rule matches by place in the tree and not by the first letters of the path.
  const [cold, other] = [await place('Cold', drinks.id), await place('Drinks2', goods.category.id)];
  await add('goods', Scope.Product, { productCode: goods.code });
  await add('drinks', Scope.ProductCategory, { productCategoryPath: drinks.path });
  await add('all goods', Scope.AllProducts);
  await add('customer', Scope.Contact, { contactCode: customer.code });
  await add('people', Scope.ContactCategory, { contactCategoryPath: customer.category.path });
  await add('everybody', Scope.AllContacts);
  await add('over', Scope.AllContacts, { validFrom: day(-2), validTo: day(-1) });
  await add('coming', Scope.AllContacts, { validFrom: day(1), validTo: day(2) });

  // Without a contact and without products, even the rule for all products is left out: it needs
  // at least one product to apply to.
  expect(await offered(0, [])).toEqual(['everybody']);
  // The same product twice yields its rules once. The drinks rule is missing because the goods lie
  // in the category above Drinks, and a rule reaches downwards, not upwards.
  expect(await offered(customer.id, [goods.id, goods.id])).toEqual([
    'goods',
    'all goods',
    'customer',
    'people',
    'everybody',
  ]);
  expect(await offered(vendor.id, [other, service.id])).toEqual(['all goods', 'people', 'everybody']);

  // A rule follows its category through a new name: the product in the subcategory still finds it,
  // and the path it shows is the new one.
  await owner.post('category/save/1', { ...drinks, name: 'Beverages' });
  const [renamed] = await owner.post('discountItem/inquiry', { contactId: 0, productIds: [cold] });
  expect(renamed.productCategoryPath).toBe(`${goods.category.path} : Beverages`);
});

it.each(['by its id', 'by its name alone'])(
  'gives a discount back with a deleted sale, which it knows %s',
  async (known) => {
    const rule = await add('once', Scope.Contact, { contactCode: customer.code, oneTime: true });
    const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 1000)]));
    // Reports a use the way a client does after a sale. Without an invoiceId, the text in info is
    // the one link to the sale, and deleting sale 1 must still find the use by it.
    const use = (info: string) =>
      owner.post('discountItem/use', {
        idList: [rule.id],
        info,
        invoiceId: known === 'by its id' ? sale.id : undefined,
      });
    await use('Sales invoice 1');
    // The same invoice under another wording is the same use: the id decides, so the count below
    // stays 1.
    if (known === 'by its id') await use('فاکتور فروش 1 - عطف: A');
    expect(await owner.get('discountItem/list')).toMatchObject([{ useCount: 1 }]);
    expect(await offered(customer.id, [])).toEqual([]);
    // The sale gets its own used-up discount offered again when the use carries its id. A use
    // known by its text alone does not allow that.
    expect(await offered(customer.id, [], sale.id)).toEqual(known === 'by its id' ? ['once'] : []);
    await owner.post('sales/delete', [sale.id]);
    expect(await offered(customer.id, [])).toEqual(['once']);
  },
);

it('counts an invoice once, uses a one-time rule up, and keeps the count through an edit', async () => {
  const once = { contactCode: customer.code, oneTime: true };
  // The second rule is sent with a contact and as one-time, but its scope is all contacts. It is
  // stored without either, as the list below shows, and so can be used more than once.
  const [first, second] = [await add('once', Scope.Contact, once), await add('always', Scope.AllContacts, once)];
  // Three reports name two invoices, so the count is 2. The repeated # 1 does not become the
  // latest use either: info stays # 2.
  for (const info of ['# 1', '# 2', '# 1']) await owner.post('discountItem/use', { idList: [second.id], info });
  // An id that no rule has is passed over, and the known one beside it is still counted.
  await owner.post('discountItem/use', { idList: [first.id, 999_999], info: '# 3' });
  // An edit sends a useCount of 0, as a stale form might. The count comes from the recorded uses,
  // so it stays 1 and the rule remains used up.
  await add('once', Scope.Contact, { ...once, id: first.id, useCount: 0 });

  expect(await offered(customer.id, [])).toEqual(['always']);
  expect(await owner.get('discountItem/list')).toMatchObject([
    { useCount: 1, useDate: day(0), info: '# 3', contact: { id: customer.id } },
    { useCount: 2, info: '# 2', contact: null, oneTime: false },
  ]);
});

it('offers a sale the rules that it has taken also after their last day', async () => {
  const over = await add('over', Scope.AllContacts);
  const body = invoiceBody(customer, [invoiceLine(goods, 1, 1000)], { discountIds: [over.id] });
  const sale = await owner.post('sales/saveApproved', body);
  // Spreading the stored rule passes its id along, so this moves the period of the same rule into
  // the past after the sale has taken it.
  await add('over', Scope.AllContacts, { ...over, validFrom: day(-2), validTo: day(-1) });
  await add('everybody', Scope.AllContacts);
  expect(await offered(customer.id, [])).toEqual(['everybody']);
  expect(await offered(customer.id, [], sale.id)).toEqual(['over', 'everybody']);
});

it('uses a one-time rule up with the sale itself, which the report that follows counts no second time', async () => {
  const { id } = await add('once', Scope.Contact, { contactCode: customer.code, oneTime: true });
  // Entries that are no number or belong to no rule do not stop the sale; the valid id among them
  // is used.
  const body = invoiceBody(customer, [invoiceLine(goods, 1, 1000)], { discountIds: [id, 'x', 999_999] });
  const sale = await owner.post('sales/saveApproved', body);
  expect(await offered(customer.id, [])).toEqual([]);
  await owner.post('discountItem/use', { idList: [id], info: 'Sale - A', invoiceId: sale.id });
  expect(await owner.get('discountItem/list')).toMatchObject([{ useCount: 1 }]);

  // The body has no id of a stored sale, so each call makes a new sale unless more adds one.
  // Asking for the used-up discount again leads to a question when asksFirst is set. The sale that
  // holds the discount is not asked, and without asksFirst the new sale goes through.
  const save = (more: object) => owner.send('POST', 'sales/saveApproved', { ...body, ...more });
  expect((await save({ asksFirst: true })).body).toMatch(/^Asks-First-.*once/);
  expect((await save({ id: sale.id, asksFirst: true })).statusCode).toBe(200);
  expect(await owner.get('discountItem/list')).toMatchObject([{ useCount: 1 }]);
  expect((await save({})).statusCode).toBe(200);
});

it.each([false, true])(
  'gives a draft’s discount to the invoice that is made of it, until that gives it up; the draft goes: %s',
  async (deleteDraftInvoiceAfterApprove) => {
    const setting = { separateDraftInvoices: true, deleteDraftInvoiceAfterApprove };
    await owner.post('setting/updateInvoiceSetting', setting);
    const { id } = await add('once', Scope.Contact, { contactCode: customer.code, oneTime: true });
    const lines = [invoiceLine(goods, 1, 1000)];
    await owner.post('sales/saveApproved', invoiceBody(customer, lines));
    const draft = await owner.post('sales/saveDraft', invoiceBody(customer, lines, { discountIds: [id] }));
    // The invoice takes over the use of its draft, so it is not asked about a one-time discount
    // that is already used. The count stays 1, and info then names the invoice.
    const sale = await owner.post('sales/saveApproved', { ...draft, discountIds: [id], asksFirst: true });
    expect(await owner.get('discountItem/list')).toMatchObject([{ useCount: 1, info: `فاکتور فروش ${sale.number}` }]);
    // Where the draft is kept, it is deleted by hand here. That must not give the discount back,
    // because the invoice holds it by now.
    if (!deleteDraftInvoiceAfterApprove) await owner.post('sales/delete', [draft.id]);
    const { discountRules, ...stored } = await owner.get(`sales/get/${sale.id}`);
    expect([discountRules, await offered(customer.id, [])]).toMatchObject([[{ id, oneTime: true }], []]);
    // Saving the invoice with an empty discountIds is what frees the rule for the contact again.
    await owner.post('sales/saveApproved', { ...stored, discountIds: [] });
    expect(await offered(customer.id, [])).toEqual(['once']);
  },
);

it('asks whether a draft shall become a second invoice, and then whether that gets its one-time discount too', async () => {
  await owner.post('setting/updateInvoiceSetting', { separateDraftInvoices: true });
  const { id } = await add('once', Scope.Contact, { contactCode: customer.code, oneTime: true });
  const { id: draftId } = await owner.post('sales/saveDraft', invoiceBody(customer, [invoiceLine(goods, 1, 1000)]));
  // Reads the draft afresh for each attempt. With true the server may ask anything; a list holds
  // the questions already answered with yes, which it does not repeat.
  const approve = async (asksFirst: true | string[]) =>
    owner.send('POST', 'sales/saveApproved', {
      ...(await owner.get(`sales/get/${draftId}`)),
      discountIds: [id],
      asksFirst,
    });
  expect((await approve(true)).statusCode).toBe(200);
  const asked: string[] = [];
  // One question comes back per attempt with status 400. Each is added to the list and the sale is
  // sent again, until the server has nothing left to ask: first about the second invoice, then
  // about the discount.
  for (let answer = await approve(true); answer.statusCode === 400; answer = await approve(asked))
    asked.push(answer.body.replace('Asks-First-', ''));
  expect(asked).toEqual([expect.stringMatching(/[?؟]$/), expect.stringContaining('once')]);
});

it('lets a clerk who may not look up discounts go on with those of a sale, and take no other one-time discount', async () => {
  const { SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, SaleInvoice_Change_Price } = Permission;
  const clerk = server.member(SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, SaleInvoice_Change_Price);
  const once = { contactCode: customer.code, oneTime: true };
  const [own, other] = [await add('own', Scope.Contact, once), await add('other', Scope.Contact, once)];
  // Ten percent, but at most 150. For three pieces at 1000 that is 300, cut to 150; for one piece
  // it is 100, below the limit.
  const everybody = await add('everybody', Scope.AllContacts, { percent: 10, amount: 150 });
  const sold = (quantity: number, discount: number) => [invoiceLine(goods, quantity, 1000, { discount })];
  const discountIds = [own.id, everybody.id];
  const { id } = await owner.post('sales/saveDraft', invoiceBody(customer, sold(3, 150), { discountIds }));

  const stored = await clerk.get(`sales/get/${id}`);
  expect(stored.discountRules).toMatchObject([{ id: own.id }, { id: everybody.id }]);
  // The limit no longer holds the discount of the smaller quantity back.
  await clerk.post('sales/saveDraft', { ...stored, items: sold(1, 100), discountIds });
  // In a new sale the clerk gets the rule for everybody, while the other one-time rule is left out
  // without an error. Hence the counts 1, 0 and 2.
  await clerk.post('sales/saveDraft', invoiceBody(customer, sold(1, 100), { discountIds: [other.id, everybody.id] }));
  const useCounts = async () => (await owner.get('discountItem/list')).map(({ useCount }: any) => useCount);
  expect(await useCounts()).toEqual([1, 0, 2]);

  // The clerk's own save came after stored was read, so the mark is read again and replaces the
  // old one in the body.
  const { stateMark } = await clerk.get(`sales/get/${id}`);
  // With another contact and no discountIds, the sale gives both of its rules back. The 1 that
  // remains belongs to the clerk's second draft.
  await clerk.post('sales/saveDraft', { ...stored, stateMark, contact: vendor, items: sold(1, 0), discountIds: [] });
  expect(await useCounts()).toEqual([0, 0, 1]);
});

it('lets a sale keep the terms on which it took a discount, as its draft had them, and a copy only what is still so', async () => {
  await owner.post('setting/updateInvoiceSetting', { separateDraftInvoices: true });
  const { id } = await add('all', Scope.AllProducts);
  const lines = [invoiceLine(goods, 1, 1000, { discount: 50 })];
  const draft = await owner.post('sales/saveDraft', invoiceBody(customer, lines, { discountIds: [id] }));
  // Turns the rule for all products at 5 percent into one for the vendor at 30 percent, under the
  // same id.
  const change = (more: object) => add('all', Scope.Contact, { contactCode: vendor.code, id, percent: 30, ...more });
  const rules = async (sale: { id: number }) => (await owner.get(`sales/get/${sale.id}`)).discountRules;
  const before = { type: Scope.AllProducts, percent: 5, contact: null, termsUnknown: false };
  expect(await rules(draft)).toMatchObject([{ ...before, offered: true }]);
  await change({});
  // The rule has changed between draft and approval, yet the sale keeps the 5 percent of its
  // draft, also when it is saved once more. The flag offered turns false, since the customer would
  // not get the rule today.
  const sale = await owner.post('sales/saveApproved', { ...draft, discountIds: [id] });
  await owner.post('sales/saveApproved', { ...sale, note: 'Late', discountIds: [id] });
  expect(await rules(sale)).toMatchObject([{ ...before, offered: false }]);
  expect(await owner.post('discountItem/inquiry', { contactId: customer.id, productIds: [goods.id] })).toEqual([]);
  const asked = { contactId: customer.id, productIds: [goods.id], invoiceId: sale.id };
  expect(await owner.post('discountItem/inquiry', asked)).toMatchObject([{ percent: 5 }]);
  const next = await owner.post('sales/saveApproved', invoiceBody(vendor, lines, { discountIds: [id] }));
  expect(await rules(next)).toMatchObject([{ type: Scope.Contact, percent: 30, offered: true }]);

  // In an older file, only the terms of rules that nobody has saved since the sale are known.
  const reopen = async () => {
    // Without the table of terms and with the file closed, the next request opens it as an older
    // one. The first sale precedes the last save of the rule, so its terms are unknown; the second
    // came after it, so the rule as it stands still tells them.
    server.db.exec('DROP TABLE discountTerms');
    server.services.businesses.close();
    return Promise.all([rules(sale), rules(next)]);
  };
  expect(await reopen()).toMatchObject([[{ termsUnknown: true, offered: false }], [{ termsUnknown: false }]]);
});

it('finds in older files who has used a discount', async () => {
  await owner.post('setting/updateInvoiceSetting', { separateDraftInvoices: true });
  const rule = await add('once', Scope.Contact, { contactCode: customer.code, oneTime: true });
  const draft = await owner.post('sales/saveDraft', invoiceBody(customer, [invoiceLine(goods, 1, 1000)]));
  const sale = await owner.post('sales/saveApproved', draft);
  // Puts the tables into an older shape: one use points to the draft, the other has only its text,
  // and the date stands on the rule itself.
  server.db.exec(`DROP TABLE discountUse; CREATE TABLE discountUse (discountItemId INTEGER NOT NULL,
      year INTEGER NOT NULL, info TEXT NOT NULL, invoiceId INTEGER NOT NULL DEFAULT 0) STRICT;
    INSERT INTO discountUse VALUES (${rule.id}, 1, 'Sale 1', ${draft.id}), (${rule.id}, 1, 'Sale 7', 0);
    ALTER TABLE discountItem ADD COLUMN info TEXT; ALTER TABLE discountItem ADD COLUMN useDate TEXT;
    UPDATE discountItem SET useDate = '2026-05-01'`);
  const { businesses } = server.services;
  // Closing and opening again makes the server bring the old tables up to date. Both uses count,
  // the later one supplies info, and the sale made of the draft is found as a holder although the
  // row names the draft.
  businesses.close();
  businesses.open(owner.business);
  const uses = { useCount: 2, useDate: '2026-05-01T00:00:00', info: 'Sale 7' };
  expect(await owner.get('discountItem/list')).toMatchObject([uses]);
  expect((await owner.get(`sales/get/${sale.id}`)).discountRules).toMatchObject([{ id: rule.id }]);
});

it('refuses a rule that names nothing or never holds', async () => {
  // Fields that are missing or contradict each other give 400, and a contact or category that
  // cannot be found gives 404. The category path here exists, but among contacts, so it does not
  // count for products.
  for (const [type, more, status] of [
    [Scope.Product, { productCode: '' }, 400],
    [Scope.Contact, { contactCode: '999999' }, 404],
    [Scope.ProductCategory, { productCategoryPath: customer.category.path }, 404],
    [Scope.AllProducts, { validTo: day(-1) }, 400],
    [Scope.AllProducts, { validFrom: null }, 400],
    [Scope.AllProducts, { percent: 101 }, 400],
    [7, {}, 400],
  ] as const) {
    const answer = await owner.send('POST', 'discountItem/save', rule('wrong', type as Scope, more));
    expect(answer.statusCode, JSON.stringify(more)).toBe(status);
  }
  expect(await owner.get('discountItem/list')).toEqual([]);
});

it('exports what the grid shows, and deletes for those who may', async () => {
  const { id } = await add('goods', Scope.Product, { productCode: goods.code });
  await add('everybody', Scope.AllContacts);
  await add('all goods', Scope.AllProducts);
  // The lower-case nail finds Nails, so the filter ignores case. It looks at the description,
  // which holds the product's name rather than the rule's title.
  const gridOptions = { filter: [{ field: 'description', operation: 'contains', value: 'nail' }], sort: [] };
  const sheet = JSON.stringify(await exported(owner, 'export/discountItems', { gridOptions }));
  expect([sheet.includes('Nails'), sheet.includes('everybody')]).toEqual([true, false]);

  // Seeing and saving rules does not include deleting them, so this member gets 401 and the rules
  // are still there for the next step.
  const clerk = server.member(Permission.Discount_Items_View, Permission.Discount_Items_Save);
  expect((await clerk.send('POST', 'discountItem/deleteAll', {})).statusCode).toBe(401);
  await owner.post('discountItem/delete', [id]);
  expect(await owner.get('discountItem/list')).toHaveLength(2);
  await owner.post('discountItem/deleteAll', {});
  expect(await owner.get('discountItem/list')).toEqual([]);
});

it('keeps sellers who may give no discounts to what the rules give', async () => {
  const { SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, SaleInvoice_Change_Price } = Permission;
  const rights = [SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, SaleInvoice_Change_Price];
  const seller = server.member(...rights, Permission.Discount_Items_View);
  /** Sells goods for 1000 and for 2000, with a discount on each, to somebody who never had one. */
  const sell = async (...discounts: number[]) => {
    const buyer = await owner.post('contact/save', { displayName: 'New', category: customer.category });
    const lines = discounts.map((discount, place) => invoiceLine(goods, 1, 1000 * (place + 1), { discount }));
    return (await seller.send('POST', 'sales/saveApproved', invoiceBody(buyer, lines))).statusCode;
  };
  expect(await sell(1)).toBe(400);
  await add('goods', Scope.Product, { productCode: goods.code });
  await add('everybody', Scope.AllContacts, { percent: 10, amount: 80 });
  // One rule has to cover the whole sale. The goods rule gives 5 percent, 50 and 100, so 101 is
  // too much. The rule for everybody gives 10 percent up to 80 in total: 75 and 5 just fit, while
  // 75 and 10 make 85.
  for (const [status, ...discounts] of [
    [200, 50, 100],
    [400, 50, 101],
    [200, 75, 5],
    [400, 75, 10],
  ]) {
    expect([await sell(...discounts), ...discounts]).toEqual([status, ...discounts]);
  }
});

it('gives no discount that was used up, changed or deleted meanwhile by a seller who may give none', async () => {
  const { SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, SaleInvoice_Change_Price } = Permission;
  const rights = [SaleInvoice_Save, SaleInvoice_View, SaleInvoice_Change_Status, SaleInvoice_Change_Price];
  const seller = server.member(...rights, Permission.Discount_Items_View);
  const once = await add('once', Scope.Contact, { contactCode: customer.code, oneTime: true });
  const all = await add('all', Scope.AllProducts, { percent: 20 });
  const sale = (buyer: any, { id }: any, discount: number) =>
    invoiceBody(buyer, [invoiceLine(goods, 1, 1000, { discount })], { discountIds: [id], asksFirst: true });
  const refused = async (body: object) => (await seller.send('POST', 'sales/saveApproved', body)).body;

  const first = await seller.post('sales/saveApproved', sale(customer, once, 50));
  // The owner would be asked about a used-up discount; a seller without the right to give
  // discounts is refused, although asksFirst is set.
  expect(await refused(sale(customer, once, 50))).toBe('Discount-No-Longer-Given');
  // Saving the first sale again is allowed, because the use that blocks others is its own.
  await seller.post('sales/saveApproved', { ...first, note: 'Late', discountIds: [once.id] });

  // At 20 percent the discount of 200 would have fitted; after the change the rule gives 100. Once
  // the rule is deleted, 100 is refused as well.
  await add('all', Scope.AllProducts, { id: all.id, percent: 10 });
  expect(await refused(sale(vendor, all, 200))).toBe('Discount-No-Longer-Given');
  await owner.post('discountItem/delete', [all.id]);
  expect(await refused(sale(vendor, all, 100))).toBe('Discount-No-Longer-Given');
  // Without a rule id there is no discount that could have lapsed, so the refusal names the
  // product instead.
  expect(await refused({ ...sale(vendor, all, 100), discountIds: [] })).toContain(goods.name);
});
