/*
 * Drives the product calls through a test server, from changes of prices and price lists to
 * rights, price-list pages and printed labels. All tests share one server, so products and
 * settings of earlier ones are still there in later ones. They therefore look products up by the
 * ids they have just made, and set the price lists they need themselves. A test that leaves
 * records behind can break one further down that counts them.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { UserType } from '../../../common/enums';
import { overruling } from '../../../common/overruled';
import { Permission } from '../../../common/permission';
import { catalogue } from '../../../common/permission-catalogue';
import { closedPrices } from '../../../common/rights';
import { flatten, type GroupMark } from '../../print/marks';
import { printed } from '../../print/testing';
import { testServer, type TestServer } from '../../testing';

let server: TestServer;
// Started once for the whole run, not before each test, which is why data adds up.
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

/**
 * The price list that most tests use, with one price in it.
 */
const trade = (price: number) => [{ title: 'Trade', price, currency: 'IRR' }];
/**
 * Makes a product as the owner and returns the stored row with its id. The category comes from the
 * list for type 1, since a product has to stand in a category of its own type.
 */
const save = async (name: string, more: object = {}) => {
  const [category] = await server.owner.get('category/list/1');
  return server.owner.post('product/save', { productType: 1, name, category, ...more });
};

it('stores the price lists that come with new prices, and leaves the others as they are', async () => {
  const rows = [await save('Tea', { priceList: trade(7) }), await save('Salt', { priceList: trade(3) })];
  // Sends no earlier prices, so the call stores whatever it is given and compares nothing.
  const change = { idList: rows.map(({ id }) => id), salesPrices: [10, 5], purchaseCosts: [0, 0] };
  // A list price may not be below 0, so -1 has the whole request refused.
  const refused = await server.owner.send('POST', 'product/changePrice', { ...change, priceLists: [trade(-1), null] });
  expect(refused.statusCode).toBe(400);
  // Null for Salt leaves its list alone, which is why it still has 3 below, while the 9 for Tea
  // replaces its 7.
  await server.owner.post('product/changePrice', { ...change, priceLists: [trade(9), null] });
  expect(await Promise.all(rows.map(({ id }) => server.owner.get(`product/get/${id}`)))).toMatchObject([
    { salesPrice: 10, priceList: trade(9) },
    { salesPrice: 5, priceList: trade(3) },
  ]);
});

it('asks before the same prices move by the same once more within a day', async () => {
  // Mint has no sales price, so 10 percent more leaves it at nothing; Sage goes from 100 to 110.
  const idList = [(await save('Mint')).id, (await save('Sage', { salesPrice: 100 })).id];
  // Returns the bare body, because a question and an ordinary answer are told apart by how the
  // text begins.
  const raise = async (more: object) => {
    const change = { idList, sales: true, percent: 0.1, amount: 0, rounding: -1, ...more };
    return (await server.owner.send('POST', 'product/changePrice', change)).body;
  };
  expect(await raise({ asksFirst: true })).not.toMatch(/^Asks-First-/);
  // Other order and other rounding, yet the same change: the comparison sorts the ids and leaves
  // the rounding out.
  const question = await raise({ asksFirst: true, idList: idList.toReversed(), rounding: 1 });
  expect(question).toMatch(/^Asks-First-/);
  // The same figures applied to purchase costs are another change, so no question comes.
  expect(await raise({ asksFirst: true, sales: false })).not.toMatch(/^Asks-First-/);
  // Still 110, so the call that ended in a question has moved nothing.
  expect((await server.owner.get(`product/get/${idList[1]}`)).salesPrice).toBe(110);
  // What follows the prefix of the question is sent back as the "Yes". Then the raise runs again:
  // 110 and 10 percent are 121.
  await raise({ asksFirst: [question.replace('Asks-First-', '')] });
  expect((await server.owner.get(`product/get/${idList[1]}`)).salesPrice).toBe(121);
});

// Goes through both forms of the change, typed and relative, since each has its own loop over the
// products.
it('names a product that somebody has deleted meanwhile, and goes on with the others after a "Yes"', async () => {
  const { owner } = server;
  const [gone, kept] = [await save('Cream', { salesPrice: 10 }), await save('Milk', { salesPrice: 10 })];
  const idList = [gone.id, kept.id];
  await owner.post('product/delete', [gone.id]);
  const price = async () => (await owner.get(`product/get/${kept.id}`)).salesPrice;
  // The second case builds on the first: 20 typed, then 10 percent more gives 22. Their order
  // matters.
  for (const [change, changed] of [
    [{ salesPrices: [1, 20], purchaseCosts: [0, 0] }, 20],
    [{ sales: true, percent: 0.1, amount: 0, rounding: -1 }, 22],
  ] as const) {
    // Without `asksFirst` in the body the sender counts as one who can't be asked.
    const body = { idList, ...change };
    const { body: question } = await owner.send('POST', 'product/changePrice', { ...body, asksFirst: true });
    expect(question).toMatch(/^Asks-First-.*Cream/);
    // Whoever can't be asked is refused.
    expect((await owner.send('POST', 'product/changePrice', body)).statusCode).toBe(400);
    // The deleted product stays in the ids, so the places of the prices still have to match for
    // Milk.
    await owner.post('product/changePrice', { ...body, asksFirst: [question.replace('Asks-First-', '')] });
    expect(await price()).toBe(changed);
  }
  // Milk is still there for the first call. For the second neither product is left, and the answer
  // is 404.
  await owner.post('product/delete', idList);
  expect((await owner.send('POST', 'product/delete', idList)).statusCode).toBe(404);
});

it('keeps a price of a list that had another currency apart from the one that is typed since', async () => {
  // Same title and price, so the currency alone tells the two apart.
  const [old, now] = ['IRR', 'USD'].map((currency) => ({ title: 'Export', price: 4, currency }));
  const { id } = await save('Rug', { priceList: [old] });
  // From here on the business has Export in USD alone, while Rug still holds its price in IRR.
  await server.owner.post('setting/updateProductSetting', { priceList: [now] });
  // Sends both prices, as a form would that shows the old one as well.
  const change = { idList: [id], salesPrices: [0], purchaseCosts: [0], priceLists: [[now, old]], asksFirst: true };
  // Names just the USD price as typed, so the IRR one is dropped from what was sent. Its earlier
  // price of 0 agrees with Rug having none in USD, and no question comes up.
  await server.owner.post('product/changePrice', { ...change, replaced: [{ priceList: [{ ...now, price: 0 }] }] });
  const { code, priceList, ...rest } = await server.owner.get(`product/get/${id}`);
  // The old price was not touched and stands first, with the typed one added behind it.
  expect(priceList).toEqual([old, now]);
  // A title of its own belongs to no list of the business.
  const own = { title: 'Neighbours', price: 3, currency: 'IRR' };
  // A price of 0 is to be treated as no price when the lists are told.
  const empty = { ...own, title: 'Nobody', price: 0 };
  await server.owner.post('product/save', { ...rest, code, priceList: [old, now, own, empty] });
  // The IRR price falls out because Export is in USD now, and Nobody because its price is 0.
  // Neighbours stays, though the business has no such list.
  expect(await server.owner.post('product/getPriceList', { productCode: code })).toEqual([now, own]);
});

it('takes prices, contacts, pages and invoices along when price lists change their titles, or go', async () => {
  const { owner } = server;
  // The prices stay with the places, 7 first and 5 second, so a swap of titles can be followed by
  // the numbers.
  const both = (first: string, second: string) => [
    { title: first, price: 7, currency: 'IRR' },
    { title: second, price: 5, currency: 'IRR' },
  ];
  const tea = await save('Green tea', { priceList: both('Trade', 'Staff') });
  const [category] = await owner.get('category/list/3');
  const shop = await owner.post('contact/save', { displayName: 'Shop', category, priceList: 'Trade' });
  const days = { startDate: '2026-04-01T00:00:00', endDate: '2026-05-01T00:00:00' };
  // The page uses the other list than the contact and the draft, so that each of the two titles is
  // in use somewhere.
  const page = await owner.post('priceListPage/save', {
    name: 'A',
    title: 'A',
    ...days,
    priceList: 'Staff',
    products: [],
  });
  const draft = await owner.post('sales/saveDraft', {
    contact: shop,
    priceList: 'Trade',
    dateTime: days.startDate,
    currency: 'IRR',
    items: [{ product: tea, quantity: 1 }],
  });
  // Read afresh at each call, as the draft is checked after both changes.
  const listOfDraft = async () => (await owner.get(`sales/get/${draft.id}`)).priceList;
  // Each takes the other's name.
  const priceList = both('Staff', 'Trade').map((list, place) => ({ ...list, was: ['Trade', 'Staff'][place] }));
  // Differs from "Staff" by capitals and a blank at the end, and still counts as the same title.
  const twice = { priceList: [priceList[0], { ...priceList[1], title: 'staff ' }] };
  expect((await owner.send('POST', 'setting/updateProductSetting', twice)).body).toContain('«staff »');
  await owner.post('setting/updateProductSetting', { priceList });
  // The price of 7 was under Trade and is now under Staff, and 5 the other way round. Renaming one
  // title after the other would have thrown both into one list.
  expect((await owner.get(`product/get/${tea.id}`)).priceList).toEqual(both('Staff', 'Trade'));
  expect((await owner.get(`contact/get/${shop.id}`)).priceList).toBe('Staff');
  expect((await owner.get(`priceListPage/get/${page.id}`)).priceList).toBe('Trade');
  expect(await listOfDraft()).toBe('Staff');

  // Trade goes, and Staff takes its name.
  const left = { priceList: [{ title: 'Trade', was: 'Staff', currency: 'IRR' }], titles: ['Staff', 'Trade'] };
  // The question counts what hangs on Trade in Persian digits. 1, 0 and 1 fit the state after the
  // swap: Green tea and the page use it, while the contact has moved to Staff.
  const asked = await owner.send('POST', 'setting/updateProductSetting', { ...left, asksFirst: true });
  expect(asked.body).toMatch(/^Asks-First-.*«Trade»\D*۱\D*۰\D*۱\D*$/);
  // Sent without `asksFirst`, this change goes through, unlike a change of prices for a deleted
  // product.
  await owner.post('setting/updateProductSetting', left);
  // Just 7 is left: it came along from Staff, and the 5 went with the old Trade.
  expect((await owner.get(`product/get/${tea.id}`)).priceList).toEqual(trade(7));
  expect((await owner.get(`contact/get/${shop.id}`)).priceList).toBe('Trade');
  // The page used the list that went, so it is left without one and doesn't slip into the new list
  // of the same name.
  expect((await owner.get(`priceListPage/get/${page.id}`)).priceList).toBe('');
  expect(await listOfDraft()).toBe('Trade');
  expect(Object.keys((await owner.post('sales/list', {})).data[0])).toContain('paidSince');
  // A later test expects exactly one page in the list, so this one has to go.
  await owner.delete(`priceListPage/delete/${page.id}`);
});

it('finds the price list of a form that was opened before it was renamed, and names one that is gone', async () => {
  const { owner } = server;
  // `was` gives the title a list had before, and `titles` those that the form knew when it was
  // opened.
  const settings = (title: string, was?: string) =>
    owner.post('setting/updateProductSetting', { priceList: [{ title, was, currency: 'IRR' }], titles: was && [was] });
  const priced = (title: string, price: number) => ({ title, price, currency: 'IRR' });
  await settings('Gold');
  const { id } = await save('Honey', { priceList: [priced('Gold', 900)] });
  // Has a plain sales price and no lists, to show that the rest of a request goes on when a list
  // is gone.
  const wax = await save('Wax', { salesPrice: 900 });
  const [category] = await owner.get('category/list/3');
  // Two renames in a row, so Gold has to be followed through Silver to Bronze.
  await settings('Silver', 'Gold');
  await settings('Bronze', 'Silver');

  // A form opened under Gold that also sends the price under Bronze. Only Gold is named as
  // replaced, so the Bronze price of 900 is ignored; otherwise it would compete with the typed one
  // for the same list. The sales price of 0 for Honey is ignored for the same reason.
  const typed = (price: number, before: number) => ({
    idList: [id, wax.id],
    salesPrices: [0, price],
    purchaseCosts: [0, 0],
    priceLists: [[priced('Gold', price), priced('Bronze', 900)], null],
    replaced: [{ priceList: [priced('Gold', before)] }, { salesPrice: before }],
    asksFirst: true,
  });
  const listed = async () => (await owner.get(`product/get/${id}`)).priceList;
  await owner.post('product/changePrice', typed(955, 900));
  // One entry, under the present title: Gold 900 was matched with the stored Bronze 900, and 955
  // took its place.
  expect(await listed()).toEqual([priced('Bronze', 955)]);
  // An ordinary save follows old titles as well, not just the call for prices.
  await owner.post('product/save', { id, priceList: [priced('Gold', 70)] });
  expect(await listed()).toEqual([priced('Bronze', 70)]);
  const shop = { displayName: 'Shop', category, priceList: 'Silver' };
  expect(await owner.post('contact/save', shop)).toMatchObject({ priceList: 'Bronze' });
  // Who saves the lists as they were gives all prices back to them.
  await settings('Silver', 'Silver');
  // The price had moved to Bronze and is back under Silver, with its last value.
  expect(await listed()).toEqual([priced('Silver', 70)]);
  await settings('Bronze', 'Silver');

  // Removes the last list, so from here the old titles lead nowhere.
  await owner.post('setting/updateProductSetting', { priceList: [], titles: ['Bronze'] });
  // A single contact or product that names a list that is gone is refused, and the message has the
  // title as it was sent.
  expect((await owner.send('POST', 'contact/save', shop)).body).toContain('«Silver»');
  const typedInProduct = { id, priceList: [priced('Silver', 70)] };
  expect((await owner.send('POST', 'product/save', typedInProduct)).body).toContain('«Silver»');
  // With several products the call asks instead of refusing. The question has the title Gold,
  // since that is what the form sent.
  const { body: question } = await owner.send('POST', 'product/changePrice', typed(80, 955));
  expect(question).toMatch(/^Asks-First-.*Gold/);
  await owner.post('product/changePrice', { ...typed(80, 955), asksFirst: [question.replace('Asks-First-', '')] });
  // After the "Yes" Honey has no list price, while Wax went from 955 to the typed 80.
  expect([await listed(), (await owner.get(`product/get/${wax.id}`)).salesPrice]).toEqual([[], 80]);
});

it('asks before a price list gets another currency, in which its products have no price yet', async () => {
  const { owner } = server;
  const price = (currency: string) => ({ title: 'Bazaar', price: 7, currency });
  await owner.post('setting/updateProductSetting', { priceList: [price('IRR')] });
  const { id } = await save('Cumin', { priceList: [price('IRR')] });
  // Changes title and currency at once, so the question has to name the list by the title it had.
  const inDollars = { priceList: [{ title: 'Export', was: 'Bazaar', currency: 'USD' }], titles: ['Bazaar'] };
  const ask = () => owner.send('POST', 'setting/updateProductSetting', { ...inDollars, asksFirst: true });
  // The Persian digit 1 stands for Cumin, the one product with a price in the list but none in
  // USD.
  expect((await ask()).body).toMatch(/^Asks-First-\D*۱\D*«Bazaar»/);
  // With a price in USD too, nothing would be lost from sight, and the same change passes without
  // a question.
  await owner.post('product/save', { id, priceList: [price('IRR'), price('USD')] });
  expect((await ask()).statusCode).toBe(200);
});

it('tells what a product costs to buy to nobody who may not know it, by rows or by filters', async () => {
  const { id } = await save('Saffron', { salesPrice: 9, purchaseCost: 7 });
  // One member for each right: the first may save sales invoices, the second may view purchase
  // invoices.
  const [cashier, buyer] = [Permission.SaleInvoice_Save, Permission.PurchaseInvoice_View].map((right) =>
    server.member(right),
  );
  const ask = { filter: ['id', '=', id] };
  // The closed cost comes as 0 and not as a missing field, so the row keeps its shape.
  expect((await cashier.post('product/list', ask)).data).toMatchObject([{ salesPrice: 9, purchaseCost: 0 }]);
  expect((await buyer.post('product/list', ask)).data).toMatchObject([{ salesPrice: 9, purchaseCost: 7 }]);
  // Filters and sorting would give the cost away by which rows come and in what order, even with
  // the figure hidden. The selector begins with a capital, which must not get round the check.
  for (const asked of [{ filter: ['purchaseCost', '>', 6] }, { sort: [{ selector: 'LastPurchaseCost' }] }])
    expect((await cashier.send('POST', 'product/list', asked)).statusCode).toBe(401);
  // The last prices may be those of an invoice that is closed to somebody.
  server.db.run('UPDATE product SET lastSalesPrice = 8, lastPurchaseCost = 6 WHERE id = ?', id);
  const rights = [Permission.PurchaseInvoice_View, Permission.SaleInvoice_Save];
  // Each pair has the last sales price and the last purchase cost, with 0 for closed. A limit on
  // one kind of invoice closes its own price; limits by project or contact category close both,
  // and the one on banks neither.
  for (const [limit, prices] of [
    ['Bank_Limit', [8, 6]],
    ['Project_Documents_Limit', [0, 0]],
    ['Contact_Category_Limit', [0, 0]],
    ['SaleInvoice_Limit', [0, 6]],
    ['PurchaseInvoice_Limit', [8, 0]],
  ] as const) {
    // Both rights are given each time, so a 0 can come from the limit alone.
    const product = await server.member(...rights, Permission[limit]).get(`product/get/${id}`);
    expect([product.lastSalesPrice, product.lastPurchaseCost], limit).toEqual(prices);
  }
  // One piece costs the 7 that was stored as the purchase cost.
  const cost = { idList: [id], quantityList: [1] };
  expect(await buyer.post('product/getCogsResult', cost)).toMatchObject([{ cogs: [{ price: 7 }] }]);
  expect((await cashier.send('POST', 'product/getCogsResult', cost)).statusCode).toBe(401);
});

it('closes no price to a type of user that may save products from the start', () => {
  const items = catalogue.flatMap((group) => group.items);
  // These types start with the right to save products. If a price were closed to them, a product
  // they save would come back with figures they can't see.
  for (const type of [UserType.InvoiceOnly, UserType.Standard, UserType.Accountant, UserType.Admin]) {
    // An item without a right, or one that the type doesn't get, yields nothing.
    const permissions = items.flatMap(([, right, types]) => (right && types.includes(type) ? right : []));
    expect([permissions.includes(Permission.Product_Save), closedPrices({ owner: false, permissions })]).toEqual([
      true,
      [],
    ]);
  }
});

it('leaves the prices of a stored product to those who may set them there or in invoices', async () => {
  const { owner } = server;
  const { Product_Save, Product_Update_Price, SaleInvoice_Change_Price, PurchaseInvoice_Change_Price } = Permission;
  const prices = { salesPrice: 120, purchaseCost: 90, priceList: trade(100) };
  const { id } = await save('Cumin', prices);
  // One change for each kind of price. The empty list is among them because removing a price is a
  // change as well.
  const changes = [{ salesPrice: 1 }, { priceList: trade(1) }, { priceList: [] }, { purchaseCost: 900 }];
  // Each row of answers follows the order of the changes above. The right for sales invoices
  // covers sales price and lists, the one for purchase invoices the cost, and the one for product
  // prices all four.
  for (const [rights, allowed] of [
    [[], [false, false, false, false]],
    [[SaleInvoice_Change_Price], [true, true, true, false]],
    [[PurchaseInvoice_Change_Price], [false, false, false, true]],
    [[Product_Update_Price], [true, true, true, true]],
  ] as const) {
    const clerk = server.member(Product_Save, ...rights);
    const answers = [];
    for (const change of changes) {
      // The other prices are sent as they are stored, so that a refusal can come from the changed
      // one alone.
      answers.push((await clerk.send('POST', 'product/save', { id, ...prices, ...change })).statusCode === 200);
      // Puts the prices back as the owner, or the next change would be compared with the result of
      // the last.
      await owner.post('product/save', { id, ...prices });
    }
    // The names of the rights are given as the message, to tell which row failed.
    expect(answers, rights.map((right) => Permission[right]).join()).toEqual(allowed);
  }

  const clerk = server.member(Product_Save);
  const [category] = await owner.get('category/list/1');
  // A new product has no stored price to protect, so the right to save is enough. The mark lets a
  // repeat be known as the same request.
  const made = { productType: 1, name: 'Anise', category, salesPrice: 5, requestMark: 'anise' };
  await clerk.post('product/save', made);
  // The answer was lost, and the price was a slip.
  expect(await clerk.post('product/save', { ...made, salesPrice: 50 })).toMatchObject({ salesPrice: 50 });
  // A save of a stored product, sent again without its id, makes no new one.
  await clerk.post('product/save', { id, requestMark: 'cumin' });
  // The mark leads to the stored Cumin, so the price of 1 counts as a change there. It is refused,
  // and the message has the sales price of 120 in Persian digits.
  const again = await clerk.send('POST', 'product/save', { salesPrice: 1, requestMark: 'cumin' });
  expect(again.body).toContain('قیمت فروش (۱۲۰)');
  // The form has the prices of before, which somebody else has changed in his, and the decimals of another program.
  const read = await clerk.get(`product/get/${id}`);
  // Saves over the state that the clerk has read, whose form still shows 120.
  await owner.post('product/save', { ...read, salesPrice: 130 });
  const typed = { ...read, description: 'Fresh', purchaseCost: 90.2 };
  // The first try is turned down because the state has changed since it was read.
  expect((await clerk.send('POST', 'product/save', typed)).body).toMatch(/^Saved-Meanwhile/);
  // The overruling mark lets the save pass, but the 120 that the clerk never touched doesn't
  // replace the owner's 130. The cost of 90.2 is taken as the stored 90, not as a forbidden
  // change.
  expect(await clerk.post('product/save', { ...typed, stateMark: overruling(read.stateMark) })).toMatchObject({
    description: 'Fresh',
    salesPrice: 130,
    purchaseCost: 90,
  });
});

describe('price-list pages', () => {
  // A valid page without products; the tests add theirs or spoil one field.
  const fields = { name: 'Shop', title: 'Prices', startDate: '2026-04-01T00:00:00', endDate: '2026-05-01T00:00:00' };

  it('keep the key that the server gave them, and lose the products that are deleted', async () => {
    const { owner } = server;
    const [pen, ink] = [await save('Pen'), await save('Ink')];
    // Pen is sent twice and counts once, hence the 2 below.
    const page = await owner.post('priceListPage/save', { ...fields, products: [pen, ink, pen] });
    // An id of 0 makes a new page out of the old one, which has to get a key of its own, though
    // the old key is sent along.
    const copy = await owner.post('priceListPage/save', { ...page, id: 0, secret: 'mine' });
    expect([page.productCount, page.key.length > 30, copy.key.length, copy.key === page.key]).toEqual([
      2,
      true,
      page.key.length,
      false,
    ]);

    // A key from the request must not replace the given one, as the check below against the first
    // key shows.
    await owner.post('priceListPage/save', { ...page, key: 'mine', secret: 'mine' });
    await owner.post('product/delete', [pen.id]);
    // Leaves one page, which the check of the list at the end relies on.
    await owner.delete(`priceListPage/delete/${copy.id}`);
    expect(await owner.get(`priceListPage/get/${page.id}`)).toMatchObject({
      key: page.key,
      products: [{ name: 'Ink' }],
    });
    expect(await owner.get('priceListPage/list')).toMatchObject([{ id: page.id, productCount: 1 }]);
  });

  // An end before the start, a missing start, and a product that doesn't exist.
  it.each([[{ endDate: '2026-03-01T00:00:00' }], [{ startDate: null }], [{ products: [{ id: 1e9 }] }]])(
    'refuse %j',
    async (fault) => {
      const answer = await server.owner.send('POST', 'priceListPage/save', { ...fields, products: [], ...fault });
      // Faults in the fields and products that can't be found may be answered differently, so
      // either status will do.
      expect([400, 404]).toContain(answer.statusCode);
    },
  );

  it('show their keys only to those who may change products', async () => {
    // With no rights at all the list is refused, and the right to save products opens it.
    const asked = (...rights: Permission[]) => server.member(...rights).send('GET', 'priceListPage/list');
    expect([(await asked()).statusCode, (await asked(Permission.Product_Save)).statusCode]).toEqual([401, 200]);
  });
});

describe('labels', () => {
  // Template 0 picks the built-in layout. The quantity isn't switched on here, so a test that
  // needs it adds the field.
  const setting = {
    heading: 'Shop',
    width: 50,
    height: 30,
    horizontalSpacing: 10,
    verticalSpacing: 10,
    template: 0,
    drawName: true,
    drawCode: false,
    drawPrice: true,
    drawBorder: true,
    paperKind: 'Label',
    symbology: 'Code 128B',
  };

  it('carry the chosen barcode and price, as often as asked, and once where nothing is in stock', async () => {
    // Saw has a price in the list, Axe just its usual one, and Awl neither barcode nor price.
    const rows = [
      await save('Saw', { barcode: '111;222', salesPrice: 9000, priceList: trade(8000) }),
      await save('Axe', { barcode: '333;444', salesPrice: 5000 }),
      await save('Awl'),
    ];
    const productIds = rows.map(({ id }) => id);
    // The list has to exist in the settings for its prices to be told; its own price of 0 plays no
    // part.
    await server.owner.post('setting/updateProductSetting', { priceList: trade(0) });
    // 2.4 rounds to 2 labels, -1 takes the stock, which is 0 and so gives one label, and 0 prints
    // none for Awl.
    const body = { setting, productIds, quantities: [2.4, -1, 0], barcodes: ['222', '', ''], priceList: 'Trade' };
    // Saw has the barcode that was chosen, its second, and 8,000 from the list instead of 9,000.
    // Axe gets its first barcode and no price, because it has none in Trade.
    const saw = ['Shop', 'Saw', '222', expect.stringMatching(/^8,000 /)];
    expect((await printed(server.owner, 'print/barcode', body)).texts).toEqual([saw, saw, ['Shop', 'Axe', '333']]);
  });

  it('have square codes that the printers of small labels can draw, and a whole price beside them', async () => {
    const { id } = await save('Long-handled garden spade', { barcode: '626000000001', salesPrice: 1_250_000 });
    // A small label is the hard case, as the square code has to share the width with the texts.
    const small = { ...setting, width: 33, height: 20, symbology: 'QR Barcode' };
    const body = { setting: small, productIds: [id], quantities: [1], barcodes: [''], priceList: '' };
    const { pages, texts } = await printed(server.owner, 'print/barcode', body);
    // Text in one piece: the price must not be broken between its digits and its currency.
    expect(texts[0]).toContain('1,250,000 rials');
    // Skips the first mark and takes the second, which holds the scaled content of the label.
    const [, content] = (pages[0].marks[0] as GroupMark).marks as GroupMark[];
    const code = flatten([content]).find((mark) => mark.kind === 'bars')!;
    // With 25.4 millimetres to the inch, 203 dots an inch make about 8 a millimetre. More than 3
    // dots therefore needs a bar wider than about 0.375 mm, after the scale that was applied to
    // fit the label.
    const dots = (203 / 25.4) * code.bars[0].width * (content.scale ?? 1);
    expect(dots).toBeGreaterThan(3);
  });

  it('begin at the margins of the sheet, and name the quantity of weighed goods', async () => {
    const item = {
      product: await save('Nails'),
      barcode: '2000125',
      unit: 'kg',
      quantity: 2.5,
      price: 40,
      currency: 'IRR',
    };
    // The check below bears out the first margin as the top one, 20, and the last as the left one,
    // 5.
    const sheet = { ...setting, drawQuantity: true, paperKind: 'A5-Portrait', margins: '20,50,50,5' };
    const { pages, text } = await printed(server.owner, 'print/quantityBarcode', {
      setting: sheet,
      items: [{ ...item, count: 4 }],
    });
    const borders = flatten(pages[0].marks).filter((mark) => mark.kind === 'box');
    // Labels 30 high with 10 between them begin every 40, at 20, 60 and 100. The sheet of 148 by
    // 210 has room for one column of three, since a second column would need 110 across. Rounding
    // down takes off small offsets of the border.
    expect(borders.map(({ x, y }) => [Math.floor(x), Math.floor(y)])).toEqual([
      [5, 20],
      [5, 60],
      [5, 100],
    ]);
    // The fourth label needs a second page. With a unit given, the price is told per kg, so that
    // 40 isn't taken for that of the whole 2.5 kg.
    expect([pages.length, text.includes('2000125 | 2.5 kg | 40 rials per kg')]).toEqual([2, true]);
    // An empty request gives no pages and no error.
    expect((await printed(server.owner, 'print/quantityBarcode', { setting, items: [] })).pages).toEqual([]);
  });
});
