/*
 * Drives the calls for products, contacts, cash boxes, banks and salesmen through one test server
 * and checks what they answer. `get` and `post` hand back the answer itself, while `send` gives
 * status and body, so refusals are read through it. The server starts once for the whole file, so
 * records of earlier tests are still there in later ones. Tests therefore pick barcodes of their
 * own, compare by id, or count from their first id upwards. The outer `save` makes the products
 * that the tests share as a starting point.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { AccessLimitationType, AccountType, DetailType, DocumentType, MainAccountType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { marksOfQuestion } from '../../../common/question-marks';
import { post, roleLines } from '../../ledger/posting';
import { questionIn } from '../../records/faults';
import { testServer, type TestServer, testYear } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

/**
 * Takes the first category of kind 1, as a product needs one, and returns the product as saved,
 * with its id and code. `more` is spread last, so a test can replace any of the preset fields.
 */
const save = async (name: string, more: object = {}) => {
  const [category] = await server.owner.get('category/list/1');
  return server.owner.post('product/save', { id: 0, code: '', productType: 1, name, category, ...more });
};

it('finds products by code and by any of their barcodes', async () => {
  // Copied codes bring invisible marks along.
  const pen = await save('Pen', { barcode: '626001، \u202a626002\u202c', mainUnit: 'Pack', subUnit: 'Piece' });
  // This barcode begins with the pen's 626002. A search by beginning or by part could return the
  // pencil, so the lookup below has to compare whole barcodes.
  await save('Pencil', { barcode: '6260021' });
  // Four ways to the same pen: the second barcode of its list without the invisible marks, the
  // first one through `find`, its code as a bare number without leading zeros, and its name in
  // small letters.
  const found = [
    await server.owner.post('product/findByBarCode', { barcode: '626002' }),
    await server.owner.post('product/find', { field: 'Barcode', value: '626001' }),
    await server.owner.post('product/findByCode', { code: String(Number(pen.code)) }),
    await server.owner.post('product/find', { field: 'Name', value: 'pen' }),
  ];
  expect(found.map(({ id }) => id)).toEqual([pen.id, pen.id, pen.id, pen.id]);
  // People type a damaged label in small letters. Two codes may differ in their capitals alone.
  const [cut, uncut] = [await save('Glass', { barcode: 'CHG-A12' }), await save('Pane', { barcode: 'chg-A12;B7' })];
  // 'chg-a12' is written like neither code, and without regard to capitals it fits both, so the
  // first product saved answers. 'chg-A12' fits the pane exactly and must win over the glass. 'b7'
  // reaches the second barcode of the pane.
  const byLetters = ['chg-a12', 'chg-A12', 'b7'].map((barcode) =>
    server.owner.post('product/findByBarCode', { barcode }),
  );
  expect((await Promise.all(byLetters)).map(({ id }) => id)).toEqual([cut.id, uncut.id, uncut.id]);
  // The call for a sheet returns each product that fits, where the call for one barcode has to
  // choose. With 'chg-a12' that is both, in the order they were saved.
  const sheet = await server.owner.post('product/findByCodesOrBarcodes', { codes: [], barcodes: ['chg-a12'] });
  expect(sheet).toMatchObject([cut, uncut].map(({ id }) => ({ id })));
  // Several barcodes begin with 6260, but none is equal to it, so the answer is a 404 and no near
  // match.
  const unknown = await server.owner.send('POST', 'product/findByBarCode', { barcode: '6260' });
  expect([unknown.statusCode, unknown.body]).toEqual([404, 'No-Product-With-Barcode']);
  // The list is compared whole. Both units come from the pen, and the products saved without units
  // add nothing. A test placed before this one that saves another unit would break it.
  expect(await server.owner.get('product/getUnits')).toEqual(['Pack', 'Piece']);
});

it('finds a product in use before the one that it has replaced', async () => {
  // An inactive product is still found as long as no other holds its barcode.
  const old = await save('Gum', { barcode: '62607', active: false });
  const find = () => server.owner.post('product/findByBarCode', { barcode: '62607' });
  expect(await find()).toMatchObject({ id: old.id });
  const next = await save('Big gum', { barcode: '62607' });
  // The inactive gum shares the barcode too, but it is not reported: `sameBarcode` stays unset
  // while one active product holds it.
  expect((await find()).sameBarcode).toBeUndefined();
  expect(await find()).toMatchObject({ id: next.id });
  // Who gives the same one to another product by mistake goes on selling the first, and hears of the other.
  const other = await save('Bread', { barcode: '62607' });
  expect(await find()).toMatchObject({ id: next.id, sameBarcode: ['Bread'] });
  const sheet = await server.owner.post('product/findByCodesOrBarcodes', { codes: [], barcodes: ['62607'] });
  // Active products come first, in the order they were saved, and the inactive one last, although
  // it is the oldest.
  expect(sheet.map(({ id }: { id: number }) => id)).toEqual([next.id, other.id, old.id]);
});

it('finds the products of a sheet by either of their codes, without the zeros before them', async () => {
  // The hat has 12 as its code, the cap has 0012 as its `productCode`. The sheet asks for 000012,
  // and without leading zeros all three are 12, so both products must come back.
  const [first, second] = [await save('Hat', { code: '12' }), await save('Cap', { code: '300', productCode: '0012' })];
  await save('Sock', { productCode: '' });
  const found = await server.owner.post('product/findByCodesOrBarcodes', { codes: ['000012', ''], barcodes: [] });
  expect(found.map(({ id }: { id: number }) => id)).toEqual([first.id, second.id]);
});

it('offers first the product whose code or barcode was typed, among all that hold the figures', async () => {
  // All three contain 6271, but just the box has it as a whole barcode, and as the second of its
  // list. The bag is saved before it and the can after it, so neither order of saving puts the box
  // first. The bag's id is not needed, hence the gap.
  const [, shop] = [
    await save('Bag 6271'),
    await save('Box', { barcode: '627100;6271' }),
    await save('Can', { barcode: '16271' }),
  ];
  // Builds name contains 6271, 'or', barcode contains 6271. The 'or' is put before the second
  // condition alone, as `place` is 0 for the first.
  const filter = ['name', 'barcode'].flatMap((field, place) => [...(place ? ['or'] : []), [field, 'contains', '6271']]);
  const sought = { text: '6271', codes: ['code', 'barcode'], name: 'name' };
  // With `take: 1` the ranking must happen before the list is cut. Sorting the cut list afterwards
  // could leave the bag as its single row.
  const { data } = await server.owner.post('product/activeList', { filter, sought, take: 1 });
  expect(data[0].id).toBe(shop.id);
});

it('changes many products at once, all or none', async () => {
  const ids = [(await save('Cup')).id, (await save('Plate')).id];
  // The unknown id stands after two good ones, so a call that saved as it went would already have
  // switched those off.
  const failed = await server.owner.send('POST', 'product/activate', { idList: [...ids, 999999], active: false });
  expect(failed.body).toBe('Product-Not-Found');
  // Ids grow, so counting from the first of the two leaves out the products of earlier tests.
  const active = async () =>
    (await server.owner.post('product/activeList', { filter: ['id', '>=', ids[0]] })).data.length;
  expect(await active()).toBe(2);
  await server.owner.post('product/activate', { idList: ids, active: false });
  expect(await active()).toBe(0);
});

it('keeps a picture under a key of its own, shows it to customers, and takes nothing but pictures', async () => {
  // The start of a JPEG: the segment that holds a size of 1 x 1.
  const jpeg = Buffer.from('ffd8ffe000104a46494600010100000100010000ffc0000b080001000101011100', 'hex');
  const url = `data:image/jpeg;base64,${jpeg.toString('base64')}`;
  // A picture is sent as a data URL in `imageKey`, and the saved product carries a key in its
  // place, which is then part of the picture's address.
  const lamp = await save('Lamp', { imageKey: url });
  const path = (key: string) => `/api/bdata/${server.owner.business}/product/${key}`;
  const shown = await server.app.inject(path(lamp.imageKey));
  // `nosniff` keeps a browser from guessing another type than the one declared.
  expect([shown.headers['content-type'], shown.headers['x-content-type-options']]).toEqual(['image/jpeg', 'nosniff']);
  // Compared as raw bytes, since a JPEG read as text would not survive the conversion.
  expect(shown.rawPayload).toEqual(jpeg);

  // Here the key goes back as it came, not as a data URL. The save must take it for the picture
  // already held and leave it as it is.
  const kept = await server.owner.post('product/save', { ...lamp, name: 'Desk lamp' });
  expect(kept.imageKey).toBe(lamp.imageKey);
  // The URL declares a JPEG, but its bytes are text. The refusal has to come from looking at the
  // bytes, not at the declared type.
  const script = `data:image/jpeg;base64,${Buffer.from('<script>').toString('base64')}`;
  expect((await server.owner.send('POST', 'product/save', { ...kept, imageKey: script })).statusCode).toBe(400);
  await server.owner.post('product/save', { ...kept, imageKey: '' });
  expect((await server.app.inject(path(lamp.imageKey))).statusCode).toBe(404);
});

it('draws a picture for records and banks that have none', async () => {
  // The bank's name is encoded because it is part of a path. The last name holds a `<`, a
  // character that means something in SVG.
  const pictures = [
    'other/contact.jpg',
    'other/petty-cash.jpg',
    `banks/${encodeURIComponent('بانک ملت')}`,
    'banks/x<y',
  ];
  for (const name of pictures) {
    const { headers, body } = await server.app.inject(`/api/bdata/${name}`);
    // The `s` flag lets the dot match line breaks, so a drawing of several lines passes too.
    expect([headers['content-type'], body]).toEqual(['image/svg+xml', expect.stringMatching(/^<svg .*<\/svg>$/s)]);
  }
  // Plain JavaScript objects inherit `constructor`, so a careless lookup by name would find
  // something here. The answer must be 404 as for any unknown name.
  expect((await server.app.inject('/api/bdata/other/constructor')).statusCode).toBe(404);
});

it('merges contacts with all that refers to them', async () => {
  const { owner, db } = server;
  const [category] = await owner.get('category/list/3');
  const contact = (displayName: string, role = {}) =>
    owner.post('contact/save', { id: 0, displayName, category, ...role });
  const main = await contact('Sara', { isCustomer: true });
  const [twin, other] = [await contact('Sara A.', { isVendor: true, requestMark: 'twin' }), await contact('Omid')];
  // The shares are 30, 20 and 50, which make 100. Without the first they make 70, and the save
  // below is refused.
  const shares = [main, twin, other].map((one, place) => ({ contact: one, sharePercent: [30, 20, 50][place] }));
  const uneven = await owner.send('POST', 'shareHolder/save', shares.slice(1));
  expect(uneven.statusCode).toBe(400);
  await owner.post('shareHolder/save', shares);
  expect((await owner.send('POST', 'contact/delete', [twin.id])).body).toBe('Can-Not-Delete-Shareholders');
  // A contact with a share can neither be deleted nor lose its mark as shareholder, as the share
  // would be left without its holder.
  const unmarked = { ...(await owner.get(`contact/get/${twin.id}`)), isShareHolder: false };
  expect((await owner.send('POST', 'contact/save', unmarked)).body).toBe('Share-Holder-Has-Share');
  const { accounts } = server.services;
  const linkTo = async ({ id }: { id: number }) =>
    (await owner.post('contact/getContactCardKey', { contactId: id, days: 1, showOtherAccounts: false })).key;
  // The links are made before the merge, to show that one already handed out for the twin goes on
  // working.
  const keys = [await linkTo(twin), await linkTo(other)];
  const clerk = server.member();
  // The contact's id sits inside a JSON text in the member's limitations, which are kept with the
  // accounts and not in the book of the business. The merge has to reach it there as well.
  const preset = [{ type: AccessLimitationType.DefaultContact, codes: [JSON.stringify({ id: twin.id })] }];
  accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', JSON.stringify(preset), clerk.userId);

  const alone = { mainContactId: main.id, contactsId: [main.id] };
  expect((await owner.send('POST', 'contact/merge', alone)).body).toBe('Contact-Merge-Into-Itself');
  await owner.post('contact/merge', { mainContactId: main.id, contactsId: [twin.id] });
  const shownBy = async (key: string) =>
    (await server.app.inject(`/api/public/contact/${key}`)).json().contact.displayName;
  expect([await shownBy(keys[0]), await shownBy(keys[1])]).toEqual(['Sara', 'Omid']);
  expect((await clerk.get('setting/getInvoiceSetting')).userDefaultContact.id).toBe(main.id);
  // The twin's 20 is added to the 30 of the contact that stays, so the total is still 100.
  const held = await owner.get('shareHolder/list');
  expect(held.map((row: any) => [row.contact.id, row.sharePercent])).toEqual([
    [main.id, 50],
    [other.id, 50],
  ]);
  expect(db.get('SELECT 1 FROM contact WHERE id = ?', twin.id)).toBeUndefined();
  // Customer comes from the one contact and vendor from the other: the roles are united.
  const roles = { isCustomer: true, isVendor: true, isEmployee: false, isShareHolder: true };
  expect(await owner.get(`contact/get/${main.id}`)).toMatchObject(roles);
  // Somebody may have had the other one on the screen.
  const { service } = await addTraders(owner);
  // `twin` is the copy from before the merge. Its id no longer has a row, yet the sale goes to the
  // contact that took its place.
  const sale = await owner.post('sales/saveDraft', invoiceBody(twin, [invoiceLine(service, 1, 5)]));
  expect(sale.contact.id).toBe(main.id);
  // First the old form is saved with its id, then as a new contact with the mark of the request
  // that made the twin. Either could bring the twin back, so both are refused with the name of the
  // contact it went into.
  for (const more of [{}, { id: 0, requestMark: 'twin' }])
    expect((await owner.send('POST', 'contact/save', { ...twin, ...more })).body).toMatch(/Sara» ادغام/);
  await owner.post('note/save', { key: `contact-${twin.code}`, recordId: twin.id, text: 'Pays late' });
  expect(await owner.get(`note/get/contact-${main.code}`)).toMatchObject([{ text: 'Pays late' }]);
});

it('merges contacts without those that somebody else has deleted or merged meanwhile', async () => {
  const { owner } = server;
  const [category] = await owner.get('category/list/3');
  const names = ['Main', 'Merged', 'Deleted', 'Left'];
  const ids: number[] = [];
  for (const displayName of names) ids.push((await owner.post('contact/save', { displayName, category })).id);
  const [main, merged, deleted, left] = ids;
  // Returns the body whether the merge went through, was refused or asks a question. By default
  // the call asks first.
  const merge = async (mainContactId: number, contactsId: number[], query = '?asksFirst=true') =>
    (await owner.send('POST', `contact/merge${query}`, { mainContactId, contactsId })).body;
  await merge(main, [merged]);
  await owner.post('contact/delete', [deleted]);
  // The contact that should stay is itself deleted, so there is nothing to confirm. The pattern
  // demands a refusal that names it and is not a question.
  expect(await merge(deleted, [left])).toMatch(/^(?!Asks-First).*Deleted/);
  expect(await merge(main, [merged])).toMatch(/Main» ادغام/);
  // One contact is still there to be merged, so the call asks whether to go on without the others,
  // and names the deleted one.
  const question = questionIn(await merge(main, [merged, deleted, left]))!;
  expect(question).toContain('Deleted');
  // The marks worked out from the question go back as the answer to it, in place of `true`.
  await merge(main, [merged, deleted, left], `?asksFirst=${marksOfQuestion(question)}`);
  expect((await owner.send('GET', `contact/get/${left}`)).statusCode).toBe(404);
});

it('completes the contact that stays with what the merged ones knew, but keeps its terms, and makes no third address of two', async () => {
  const { owner } = server;
  const [category] = await owner.get('category/list/3');
  const contact = (more: object) => owner.post('contact/save', { id: 0, displayName: 'Ali', category, ...more });
  const known = { phone: '021', phoneList: ',022', city: 'Tehran', bankAccounts: [{ iban: 'IR1' }] };
  const main = await contact({ ...known, note: 'Retired', active: false });
  const [far, near, old] = [
    await contact({ phone: '041', mobile: '0914', city: 'Tabriz', address: 'Bazaar', birthDate: '1991-08-03' }),
    await contact({
      mobile: '0912',
      city: 'Tehran',
      address: 'Valiasr 5',
      contactCredit: 7,
      taxType: 6,
      note: 'Cash only',
    }),
    await contact({ active: false, phone: '0-21', bankAccounts: [{ iban: 'IR1' }, { cardNumber: '6037' }] }),
  ];
  // The order of the ids counts: where two contacts know the same thing, the first one fills the
  // gap, so the mobile is 0914 and not 0912.
  await owner.post('contact/merge', { mainContactId: main.id, contactsId: [far.id, near.id, old.id] });
  // 041 takes the empty first place before 022, and 0912 is added behind, while 0-21 is the 021
  // already held. The address comes from the contact in Tehran, as Bazaar belongs to Tabriz.
  // Credit and tax type stay those of the main contact, IR1 is kept once, and one active contact
  // among the merged ones makes the result active.
  expect(await owner.get(`contact/get/${main.id}`)).toMatchObject({
    code: main.code,
    phone: '021',
    phoneList: '041,022,0912',
    mobile: '0914',
    city: 'Tehran',
    address: 'Valiasr 5',
    birthDate: '1991-08-03T00:00:00',
    contactCredit: 0,
    taxType: 5,
    note: 'Retired\nCash only',
    active: true,
    bankAccounts: [{ iban: 'IR1' }, { cardNumber: '6037' }],
  });
});

it('leaves the default to those who may see it', async () => {
  const { owner } = server;
  const save = (name: string, more = {}, by = owner) => by.post('cash/save', { name, currency: 'IRR', ...more });
  const [main, counter] = [await save('Main', { isDefault: true }), await save('Counter')];
  const cashier = server.member(Permission.Cash_View, Permission.Cash_Save, Permission.Cash_Limit);
  // The cashier sees the counter alone. Making it the default would take the mark from Main, which
  // is closed to this member, so the first attempt is refused and Main keeps it.
  server.limit(cashier, { [AccessLimitationType.Cash]: [counter.code] });
  const chosen = { id: counter.id, isDefault: true };
  expect((await cashier.send('POST', 'cash/save', chosen)).body).toBe('Default-Is-Closed');
  expect(await owner.get(`cash/get/${main.id}`)).toMatchObject({ isDefault: true });
  expect(await save('Counter', chosen)).toMatchObject({ isDefault: true });
  // The counter is the default by now, so the cashier's save moves no mark and passes, although it
  // sends `isDefault`.
  expect(await save('Till', { ...chosen, notes: 'Left' }, cashier)).toMatchObject({ isDefault: true });
});

it('keeps one default for each currency, and hides balances from those who may not see the report', async () => {
  const { owner, db } = server;
  const bank = (name: string, more: object = {}) =>
    owner.post('bank/save', { id: 0, name, currency: 'IRR', isDefault: true, active: true, ...more });
  const [first, second] = [await bank('ملت'), await bank('ملی')];
  const { debit, credit } = roleLines(db);
  // Posted straight to the ledger: 7 to the first bank against 7 of revenue, so that the entry
  // balances and the bank has something to hide.
  const lines = [debit(AccountType.Bank, 7, { detailId: first.id }), credit(AccountType.OtherRevenue, 7)];
  const books = { db, business: { currency: 'IRR' }, year: { ...testYear, number: 1 } };
  post(books, { type: DocumentType.Normal, date: testYear.startDate, description: '', lines });
  const seen = await owner.get('bank/list');
  // Saving the second bank as default has taken the mark from the first, as both are in IRR.
  expect(seen.map((row: any) => [row.id, row.isDefault, row.balance])).toEqual([
    [first.id, false, 7],
    [second.id, true, 0],
  ]);
  const member = server.member(Permission.Bank_View);
  // The same bank shows 7 to the owner. Without the right to the report the row still comes, with
  // zeros for its figures.
  expect((await member.get('bank/list'))[0]).toMatchObject({ balance: 0, debit: 0, currencyBalance: 0 });
  expect((await owner.send('POST', 'bank/save', { id: 0, name: 'Dollar', currency: 'USD' })).statusCode).toBe(400);
  // The currency and the balance sent along are passed over: the bank stays in IRR, and its
  // balance is the 7 from the ledger.
  const changed = await owner.post('bank/save', { id: first.id, currency: 'USD', balance: 1 });
  expect([changed.currency, changed.balance]).toEqual(['IRR', 7]);
});

it('changes the prices of many products, rounded to the notes that people pay with', async () => {
  const { id } = await save('Rice', { salesPrice: 1234567, purchaseCost: 1000 });
  // `percent` is a fraction, and `rounding` counts zeros: 1234567 and a tenth make 1358023.7,
  // which to the nearest 10000 is 1360000.
  const change = { idList: [id], sales: true, percent: 0.1, amount: 0, rounding: 4 };
  await server.owner.post('product/changePrice', change);
  expect((await server.owner.get(`product/get/${id}`)).salesPrice).toBe(1360000);
  // A tenth more than 1360000 is 1496000. Rounded to seven zeros it would become 0, so the price
  // is expected as it is.
  await server.owner.post('product/changePrice', { ...change, rounding: 7 });
  expect((await server.owner.get(`product/get/${id}`)).salesPrice).toBe(1496000);
  // Somebody who still sees the price of before would raise it twice.
  const unasked = { ...change, percent: 0.2, seen: [1360000], asksFirst: true };
  await expect(server.owner.post('product/changePrice', unasked)).rejects.toThrow(/Asks-First-.*Rice/);
  // `sales: false` turns the change to the purchase cost: 1000 less 2000 would be below zero, and
  // the refusal names the product.
  const lowered = { ...change, percent: 0, amount: -2000, sales: false, rounding: -1 };
  const refused = await server.owner.send('POST', 'product/changePrice', lowered);
  expect([refused.statusCode, refused.body]).toEqual([400, expect.stringContaining('Rice')]);
  // The other form of the call gives prices outright, one for each id in the same place of its
  // list. A cost of 0 is taken as a price, not as a missing one.
  await server.owner.post('product/changePrice', { idList: [id], salesPrices: [5], purchaseCosts: [0] });
  expect(await server.owner.get(`product/get/${id}`)).toMatchObject({ salesPrice: 5, purchaseCost: 0 });
});

it('deletes a product with the percentages that salesmen have for it', async () => {
  const { owner } = server;
  const [gone, kept] = [await save('Gone'), await save('Kept')];
  const items = [gone, kept].map(({ id }) => ({ productId: id, salesPercent: 5 }));
  const { id } = await owner.post('salesman/save2', { salesman: { name: 'Omid' }, items });
  // A salesman's percentage does not count as a transaction, so the product may still be deleted.
  expect(await owner.get('product/getWithoutTransactionProducts')).toContain(gone.id);
  await owner.post('product/delete', [gone.id]);
  expect((await owner.get(`salesman/get/${id}`)).items).toMatchObject([{ productId: kept.id }]);
  // The form of a salesman may still be open with both.
  const saved = await owner.post('salesman/save2', { salesman: { id, note: 'New' }, items });
  // The line of the deleted product is dropped without a fault, so the rest of the form is not
  // lost.
  expect(saved).toMatchObject({ note: 'New', items: [{ productId: kept.id }] });
});

it('books no commission on an account that asks for more than a sale knows', async () => {
  const { customer } = await addTraders(server.owner);
  // Picks an expense account whose detail is a product. The salesman allows a contact as the
  // detail and nothing else, so the account is refused though the contact is given.
  const { id } = server.db.get<{ id: number }>(
    `SELECT id FROM account WHERE mainAccountType = ${MainAccountType.Expenses} AND detailType = ${DetailType.Product}`,
  )!;
  const terms = { name: 'Omid', addJournalRecord: true, contact: customer, expenseAccount: { id } };
  expect((await server.owner.send('POST', 'salesman/save', terms)).body).toContain('را نمی‌توان اینجا به کار برد');
});

it('refuses ids of other kinds of record, and days that do not exist', async () => {
  const { id } = (await server.owner.get('category/list/1'))[0];
  const refusal = async (path: string, body: object) => (await server.owner.send('POST', path, body)).body;
  const items = [{ productId: id, salesPercent: 5 }];
  // The id exists, but as that of a category, so it must not pass for a product.
  expect(await refusal('salesman/save2', { salesman: { name: 'Sara' }, items })).toBe('Product-Not-Found');
  // A category of products is refused for a contact, which takes its categories from kind 3.
  expect(await refusal('contact/save', { displayName: 'Sara', category: { id } })).toBe('Category-Not-Found');
  const year = { name: '1405', allowEditOpeningBalance: false, endDate: '2027-03-20T00:00:00' };
  // February has no 31st day. The end date is a real one, so the refusal has to name the start.
  const dates = { ...year, startDate: '2026-02-31T00:00:00' };
  expect(await refusal('financialYear/updateSetting', dates)).toContain('تاریخ شروع');
});

it('finds no record of another business by its id', async () => {
  const [category] = await server.owner.get('category/list/3');
  // Ids are counted in each business: one above all that the stranger's own book has.
  server.db.run('UPDATE sequence SET lastId = lastId + 100000');
  const { id } = await server.owner.post('contact/save', { id: 0, displayName: 'Ours', category });
  // The stranger gets the answer for a contact that does not exist, which gives no hint that
  // another business has one.
  expect((await server.stranger.send('GET', `contact/get/${id}`)).body).toBe('Contact-Not-Found');
  expect((await server.stranger.post('contact/list', { requireTotalCount: true })).totalCount).toBe(0);
});
