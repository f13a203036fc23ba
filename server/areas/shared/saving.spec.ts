/*
 * Checks what a save does when the same request arrives again, and when the record behind a form
 * has changed since it was loaded. Two marks carry this: `requestMark` tells one filled-in form
 * from another, and `stateMark` tells which state of the record a form was filled from. Most tests
 * share one server and the records in `cast`, and leave their changes behind; the one that closes
 * a financial year starts a server of its own. Refusals are compared as status and text, since the
 * text says what has happened and often who did it.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { AccessLimitationType, AccountType, ActionType, ReceiptType, TransactionType } from '../../../common/enums';
import { OpeningBalanceItemType } from '../../../common/opening-balance';
import { overruling } from '../../../common/overruled';
import { Permission } from '../../../common/permission';
import { accountOf } from '../../kinds/account';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { closingBody } from '../year-end/testing';
import { addTreasury, byBank, receiptBody, refusal } from '../treasury/testing';

let server: TestServer;
let owner: TestClient;
/**
 * A snapshot from the setup. The records behind it go on changing from test to test, so a test
 * that saves from it loads the record anew or sends `stateMark: undefined`, which skips the
 * comparison.
 */
let cast: Awaited<ReturnType<typeof addTreasury>> & Awaited<ReturnType<typeof addTraders>>;
beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  cast = { ...(await addTreasury(server)), ...(await addTraders(owner)) };
  // The first warehouse takes over the goods of earlier invoices.
  await owner.post('warehouse/save', { name: 'First store' });
});
afterAll(() => server.close());

const date = '2026-05-01T00:00:00';
/**
 * Two pieces at 100, so 200 in all; later amounts rest on this. It is a function because `cast` is
 * empty until `beforeAll` has run.
 */
const invoice = () => invoiceBody(cast.customer, [invoiceLine(cast.goods, 2, 100)]);
/**
 * Opened anew at each call, since a test closes the businesses in between and a kept handle would
 * be of no use after that.
 */
const open = () => server.services.businesses.open(owner.business)!;
let marks = 0;
/**
 * Each call gives a new mark, so two calls with the same body stand for two forms. To repeat a
 * request, a test must keep the result and send that.
 */
const marked = (body: object) => ({ ...body, requestMark: `mark ${++marks}` });

describe('a request that comes twice', () => {
  const transfer = () => ({ dateTime: date, fromAmount: 5, toAmount: 5, fromBank: cast.bank, toCash: cast.cash });
  // The bodies are functions because this table is built while the tests are being collected,
  // before `cast` is filled.
  it.each<[path: string, body: () => object, table: string]>([
    ['contact/save', () => ({ displayName: 'Reza', category: cast.customer.category }), 'contact'],
    ['sales/saveApproved', invoice, 'invoice'],
    ['sales/saveDraft', invoice, 'invoice'],
    ['receipt/save', () => receiptBody('receipt', cast.ali, 100, [byBank(cast.bank, 100)]), 'receipt'],
    ['moneyTransfer/save', transfer, 'moneyTransfer'],
  ])('makes one record: %s', async (path, body, table) => {
    const count = () => open().get(`SELECT count(*) AS count FROM "${table}"`);
    const request = marked(body());
    const first = await owner.post(path, request);
    const before = count();
    // As after a restart.
    server.services.businesses.close();
    // The whole answer has to be the same, not just the id, and the count shows that no second row
    // was made on the way. After the close, the mark has to be found in what was stored.
    expect(await owner.post(path, request)).toEqual(first);
    expect(count()).toEqual(before);
    // The same content under a new mark is a new record: the mark decides, not a likeness of what
    // was typed.
    expect((await owner.post(path, marked(body()))).id).not.toBe(first.id);
  });

  it('changes that record where something else was typed meanwhile, and approves a draft', async () => {
    const request = marked(invoice());
    const { id } = await owner.post('sales/saveDraft', request);
    // The mark stays while the quantity goes from 2 to 3, so the answer must show 3 × 100 = 300
    // under the same id instead of repeating the first answer.
    const changed = { ...request, items: [invoiceLine(cast.goods, 3, 100)] };
    expect(await owner.post('sales/saveDraft', changed)).toMatchObject({ id, totalAmount: 300, status: 0 });
    // The mark is recognised across the two paths too: approving turns the draft from status 0 to
    // 1 and makes no second invoice.
    expect(await owner.post('sales/saveApproved', changed)).toMatchObject({ id, status: 1 });
    // An approved invoice doesn't go back to being a draft, even for the request that made it.
    const draft = { ...changed, stateMark: '' };
    expect(await refusal(owner, 'sales/saveDraft', draft)).toBe('400 Approved-Before');
    // Deleted by hand, it may be saved again.
    await owner.post('sales/delete', [id]);
    // The mark of a deleted invoice no longer holds the request to it, so a new id comes out.
    expect((await owner.post('sales/saveApproved', changed)).id).not.toBe(id);
  });

  it('asks where somebody else has changed the record that was new when it was first sent', async () => {
    const request = marked({ displayName: 'Reza', category: cast.customer.category, stateMark: '' });
    const stored = await owner.post('contact/save', request);
    // A repeat with other content goes through here, because nobody has saved in between.
    await owner.post('contact/save', { ...request, note: 'Mine' });
    // Plays the other person: it comes from the stored record, and without a `stateMark` it is not
    // compared with what is there.
    await owner.post('contact/save', { ...stored, note: 'Theirs', stateMark: undefined });
    const again = { ...request, note: 'Mine again' };
    // Both are refused, the exact repeat of a text that was once stored as well as a new one.
    // Answering the first as done would hide that the note reads "Theirs" by now.
    for (const mine of [{ ...request, note: 'Mine' }, again])
      expect(await refusal(owner, 'contact/save', mine)).toMatch(/^400 Saved-Meanwhile-/);
    // Leaving out the `stateMark` overwrites, and still changes the record that the mark belongs
    // to.
    expect(await owner.post('contact/save', { ...again, stateMark: undefined })).toMatchObject({ id: stored.id });
  });

  it('is told of, where its answer was lost, before another record of its kind is made', async () => {
    const [sale, contact] = [marked(invoice()), marked({ displayName: 'Reza', category: cast.customer.category })];
    const { id, number } = await owner.post('sales/saveApproved', sale);
    const asked = `400 Saved-Before-${number} - ${cast.customer.displayName}`;
    // `lostMarks` lists the marks of requests whose answers never arrived. The first entry belongs
    // to no record here and must not get in the way of the second.
    const after = (path: string) => `${path}?lostMarks=none,${sale.requestMark}`;
    const typedAnew = marked(invoice());
    // This form has a mark of its own, so nothing but the lost mark tells the server that the same
    // sale may be about to be entered twice.
    expect(await refusal(owner, after('sales/saveApproved'), typedAnew)).toBe(asked);
    // Without the lost mark in the path the same form is saved, so the question can be passed by.
    const other = await owner.post('sales/saveApproved', typedAnew);
    // Three saves that must not be asked about the lost sale: one of an invoice that exists
    // already, one of a contact, which is another kind, and, once the sale is deleted, one of a
    // new invoice.
    await owner.post(after('sales/saveApproved'), other);
    await owner.post(after('contact/save'), contact);
    await owner.post('sales/delete', [id]);
    await owner.post(after('sales/saveApproved'), marked(invoice()));
  });

  it('tells nobody of a record that he or she may not see', async () => {
    const request = marked(invoice());
    const { id } = await owner.post('sales/saveApproved', request);
    const { SaleInvoice_Save, SaleInvoice_Limit, PurchaseInvoice_Save } = Permission;
    const member = server.member(SaleInvoice_Save, SaleInvoice_Limit, PurchaseInvoice_Save);
    // The mark leads to the owner's invoice, which this member may not see. The repeat must
    // neither return it nor make another, and the path for bills gives the same answer.
    expect(await refusal(member, 'sales/saveApproved', request)).toBe('404 Invoice-Not-Found');
    expect(await refusal(member, 'bill/saveApproved', request)).toBe('404 Invoice-Not-Found');
    expect(id).toBeGreaterThan(0);
  });

  it('begins one count, whose lines two people do not overwrite, and finishes it though the same was saved before', async () => {
    const { id: warehouseId } = await owner.post('warehouse/save', { name: 'Counted' });
    const request = marked({ warehouseId });
    const count = await owner.post('stockTaking/create', request);
    expect((await owner.post('stockTaking/create', request)).id).toBe(count.id);
    await owner.post('stockTaking/save', { ...count, person: 'Sara' });
    // `count` was loaded before Sara's name was saved, so its state is out of date.
    expect(await refusal(owner, 'stockTaking/save', { ...count, person: 'Reza' })).toMatch(/^400 Saved-Meanwhile-/);
    // Without a `stateMark` Reza's version replaces Sara's. The same marked request then finishes
    // the count, and finishing it once more is answered as done instead of being refused.
    const mine = marked({ ...count, person: 'Reza', stateMark: undefined });
    await owner.post('stockTaking/save', mine);
    expect(await owner.post('stockTaking/finish', mine)).toMatchObject({ finished: true, person: 'Reza' });
    expect(await owner.post('stockTaking/finish', mine)).toMatchObject({ finished: true });
  });

  it('delivers an invoice once', async () => {
    const sold = await owner.post('sales/saveApproved', invoice());
    const place = await owner.post('warehouse/save', { name: 'Store' });
    // The whole quantity of the invoice, so a second delivery would go beyond what was sold.
    const items = [{ product: cast.goods, quantity: 2, warehouse: place }];
    const request = marked({ dateTime: date, invoice: sold, items, stateMark: '' });
    const receipts = await owner.post('warehouseReceipt/quick', request);
    expect(await owner.post('warehouseReceipt/quick', request)).toEqual(receipts);
    // A changed repeat answers with a single receipt: `more` is empty because the delivery was
    // changed and none was added.
    const [changed, ...more] = await owner.post('warehouseReceipt/quick', { ...request, freight: 'By hand' });
    expect([changed.freight, more]).toEqual(['By hand', []]);
    // Saved through the ordinary path, so the quick delivery sent afterwards meets a state that it
    // didn't make itself.
    await owner.post('warehouseReceipt/save', { ...changed, notes: 'Theirs' });
    const late = { ...request, freight: 'By car' };
    expect(await refusal(owner, 'warehouseReceipt/quick', late)).toMatch(/^400 Saved-Meanwhile-/);
    // The id from the first answer leads nowhere by now, so whoever goes on with a repeated
    // delivery has to take the id from the latest answer.
    expect(await refusal(owner, `warehouseReceipt/get/${receipts[0].id}`, undefined, 'GET')).toMatch(/^404/);
  });
});

it('is not saved again in the next year, when a colleague has closed its own before the answer came', async () => {
  // Closing a year would change the ground for the other tests, hence a separate server, which the
  // test closes itself.
  const other = await testServer();
  const { ali, bank } = await addTreasury(other);
  const receipt = marked(receiptBody('receipt', ali, 100, [byBank(bank, 100)]));
  await other.owner.post('receipt/save', receipt);
  const next = other.owner.inYear((await other.owner.post('closeFinancialYear/close', closingBody())).key);
  // The mark is the same but the date lies in the next year, and the client works in that year
  // too. Saved there, the receipt would exist once in each year.
  const again = { ...receipt, dateTime: '2027-05-01T00:00:00' };
  expect(await refusal(next, 'receipt/save', again)).toBe('400 Saved-In-Other-Year');
  await other.close();
});

it('tells whoever has a record open that it was closed to him or her, so that nobody makes it anew', async () => {
  const { Receipt_View, Receipt_Save, Receipt_Contact, Bank_Limit } = Permission;
  const clerk = server.member(Receipt_View, Receipt_Save, Receipt_Contact, Bank_Limit);
  // The clerk's limit names the shared bank alone, so a receipt that moves to the bank "Other"
  // drops out of what the clerk may see.
  server.limit(clerk, { [AccessLimitationType.Bank]: [cast.bank.code] });
  const other = await owner.post('bank/save', { name: 'Other', currency: 'IRR' });
  const { id } = await owner.post('receipt/save', receiptBody('receipt', cast.ali, 100, [byBank(cast.bank, 100)]));
  const mine = await clerk.get(`receipt/get/${id}`);
  // The owner moves the receipt to the other bank while the clerk still has it open.
  await owner.post('receipt/save', { ...mine, transactions: [byBank(other, 100)] });
  expect(await refusal(clerk, 'receipt/save', { ...mine, description: 'Mine' })).toMatch(
    /^400 Record-Closed-Meanwhile/,
  );
  // Deleted, the same receipt is answered as not found: the clerk is told the difference between a
  // record that is gone and one that was closed to him or her.
  await owner.post('receipt/delete', [id]);
  expect(await refusal(clerk, 'receipt/save', { ...mine, description: 'Mine' })).toBe('404 Receipt-Not-Found');
});

describe('what somebody else has saved meanwhile', () => {
  const rights = ['Contact_Save', 'Product_Save', 'Product_Update_Price', 'OpeningBalance_Edit'] as const;
  // Each call makes a new member, so a test that needs the same person twice keeps the client.
  const sara = () => server.member(...rights.map((right) => Permission[right]));

  it('stays, until the second is told whose it is', async () => {
    const other = sara();
    // Both people start from this one state, and the other member saves first.
    const mine = await owner.get(`contact/get/${cast.ali.id}`);
    const theirs = await other.post('contact/save', { ...mine, note: 'Hers' });
    // The refusal ends in the name of whoever saved, which is looked up here because the test
    // server chose it.
    const { name } = server.services.accounts.get<{ name: string }>(
      'SELECT name FROM user WHERE id = ?',
      other.userId,
    )!;
    expect(await refusal(owner, 'contact/save', { ...mine, note: 'Mine' })).toBe(`400 Saved-Meanwhile-${name}`);
    // What is booked on a contact is no change of it.
    await owner.post('receipt/save', receiptBody('receipt', cast.ali, 100, [byBank(cast.bank, 100)]));
    // Saved from `theirs`, with a receipt for the same contact booked in between: that must not
    // count as a change, or this save would be refused.
    const { stateMark } = await other.post('contact/save', { ...theirs, note: 'Hers again' });
    // The owner's old form is accepted with the newest `stateMark`. The line after it sends none
    // and overwrites without being compared.
    expect(await owner.post('contact/save', { ...mine, note: 'Mine', stateMark })).toMatchObject({ note: 'Mine' });
    expect(await owner.post('contact/save', { ...mine, note: 'Old', stateMark: undefined })).toMatchObject({
      note: 'Old',
    });
  });

  it('is not what saves of other records moved along: that stays too, unless it was changed by hand', async () => {
    // With this setting a sale writes its price back to the product, so the product changes though
    // nobody has saved it by hand.
    await owner.post('setting/updateInvoiceSetting', { updateSalesPrice: true });
    const goods = await owner.get(`product/get/${cast.goods.id}`);
    const desk = await owner.post('cash/save', { name: 'First', currency: 'IRR', isDefault: true });
    await owner.post('sales/saveApproved', invoiceBody(cast.customer, [invoiceLine(goods, 1, 777)]));
    await owner.post('cash/save', { name: 'Second', currency: 'IRR', isDefault: true });
    // `goods` was loaded before the sale and still holds the old price. The save is neither
    // refused nor allowed to put that price back: 777 stays.
    const saved = await owner.post('product/save', { ...goods, description: 'Long' });
    expect(saved).toMatchObject({ description: 'Long', salesPrice: 777 });
    // Here the price was typed, as 5 differs from the 777 that the form was loaded with, so it
    // wins over what the sale had set.
    const typed = await owner.post('product/save', { ...saved, salesPrice: 5 });
    expect(typed).toMatchObject({ salesPrice: 5 });
    // The answers to the first tries are lost, so the next ones still come from the same form.
    const tries = marked(typed);
    // Moves the price to 888 behind a form that was loaded with 5.
    await owner.post('sales/saveApproved', invoiceBody(cast.customer, [invoiceLine(goods, 1, 888)]));
    // One form, sent three times under one mark, and the price it holds was not typed, so 888
    // stays each time. The last text is the one the form was loaded with: it has to replace "Too
    // long" all the same, although compared with the loaded state nothing was typed.
    for (const description of ['Longer', 'Too long', 'Long'])
      expect(await owner.post('product/save', { ...tries, description })).toMatchObject({
        description,
        salesPrice: 888,
      });
    // The second desk has become the default one since. `desk` still says `isDefault: true`, and
    // saving its notes must not take that back.
    expect(await owner.post('cash/save', { ...desk, notes: 'Old' })).toMatchObject({ notes: 'Old', isDefault: false });
  });

  it('is not what a command for many records changed either: that stays as well', async () => {
    const list = { title: 'Wholesale', currency: 'IRR' };
    await owner.post('setting/updateProductSetting', { priceList: [list] });
    const { business, financialYears, basisMark } = await owner.get('business/loadBusinessAndYears');
    // The product starts with the tax rate of the business and with a price in the list, so both
    // commands below have something to change in it.
    const taxed = { ...cast.goods, salesTax: business.taxRate, priceList: [{ ...list, price: 80 }] };
    const goods = await owner.post('product/save', { ...taxed, stateMark: undefined });
    const buyer = await owner.post('contact/save', { ...cast.ali, priceList: list.title, stateMark: undefined });

    // `was` tells that this is the old list under a new title. The product keeps its price of 80
    // and the buyer keeps the list, each under the new title.
    await owner.post('setting/updateProductSetting', { priceList: [{ ...list, title: 'Partners', was: list.title }] });
    const tax = business.taxRate + 1;
    // `taxProducts` carries the new rate over to products. The settings have a state of their own,
    // sent as `basisMark`.
    const basis = { ...business, ...financialYears[0], tax, taxProducts: true, stateMark: basisMark };
    await owner.post('business/updateSetting', basis);
    // The first entry of the history shows that the rate reached the product through the command,
    // not through a save of the product.
    const [{ action }] = await owner.get(`product/history/${goods.id}`);
    expect(action).toBe(ActionType.ProductTaxRate);
    // `goods` still holds the old rate and the old title. Neither was typed, so the new ones stay
    // and just the code changes.
    expect(await owner.post('product/save', { ...goods, productCode: 'X-1' })).toMatchObject({
      productCode: 'X-1',
      salesTax: tax,
      priceList: [{ title: 'Partners', price: 80 }],
    });
    expect(await owner.post('contact/save', { ...buyer, note: 'Mine' })).toMatchObject({ priceList: 'Partners' });
  });

  it('is overwritten after a "Yes", and nothing else: what nobody has typed stays as it has become', async () => {
    // With id 0 the goods are saved as a new product, apart from what earlier tests did to the
    // shared one.
    const goods = await owner.post('product/save', { ...cast.goods, id: 0, code: '', mainUnit: 'Box', salesPrice: 50 });
    // The other member changes two fields by hand, and the bill below moves a third, the purchase
    // cost, to 450. The test tells these two kinds of change apart.
    const theirs = await sara().post('product/save', { ...goods, mainUnit: 'Piece', salesPrice: 5 });
    await owner.post('setting/updateInvoiceSetting', { updatePurchaseCost: true });
    await owner.post('bill/saveApproved', invoiceBody(cast.vendor, [invoiceLine(theirs, 1, 450)]));
    const mine = marked({ ...goods, description: 'Long' });
    expect(await refusal(owner, 'product/save', mine)).toMatch(/^400 Saved-Meanwhile-/);
    // `overruling` wraps the state that the form was loaded with and stands for the "Yes". Box and
    // 50 return over Piece and 5, which were typed by hand, while the 450 that the bill has set
    // stays.
    const saved = await owner.post('product/save', { ...mine, stateMark: overruling(goods.stateMark) });
    expect(saved).toMatchObject({ description: 'Long', mainUnit: 'Box', salesPrice: 50, purchaseCost: 450 });
    // The answer was lost, and others have saved since.
    await sara().post('product/save', { ...saved, description: 'Theirs' });
    // The repeat carries the same mark and the same overruling, so it goes through without a
    // second question, though somebody has saved since.
    const again = { ...mine, description: 'Longer', stateMark: overruling(goods.stateMark) };
    expect(await owner.post('product/save', again)).toMatchObject({ description: 'Longer' });
  });

  it('is also what a merge has given to a contact', async () => {
    const { category } = cast.ali;
    const main = await owner.post('contact/save', { displayName: 'Main', category });
    // The twin has a phone number and the main contact has none, so the merge has something to
    // hand over. The form of the main contact was loaded without it.
    const twin = await owner.post('contact/save', { displayName: 'Twin', category, mobile: '09121234567' });
    await sara().post('contact/merge', { mainContactId: main.id, contactsId: [twin.id] });
    expect(await refusal(owner, 'contact/save', { ...main, note: 'Mine' })).toMatch(/^400 Saved-Meanwhile-/);
  });

  it('is also that what a record has booked was moved to another account', async () => {
    // The two accounts are found by their role, since their ids belong to this book and can't be
    // written down here.
    const [rent, fees] = ([AccountType.FreightExpense, AccountType.BankFees] as const).map((role) => ({
      id: accountOf(open(), role),
    }));
    const paid = receiptBody('payment', cast.ali, 100, [byBank(cast.bank, 100)]);
    const expense = { ...paid, receiptType2: ReceiptType.Expense, items: [{ account: rent, amount: 100 }] };
    const payment = await owner.post('payment/save', expense);
    const places = { srcAccountId: rent.id, srcSubAccountId: 0, dstAccountId: fees.id, dstSubAccountId: 0 };
    // Limits the move to the document of this payment.
    const documents = { documentNumbers: [payment.document.number], documentReferences: [] };
    // The payment itself isn't saved here, just what it has booked. Its open form still names the
    // first account, so saving that form has to be refused.
    await owner.post('document/changeTransactionsAccount', { ...places, ...documents });
    expect(await refusal(owner, 'payment/save', { ...payment, description: 'x' })).toMatch(/^400 Saved-Meanwhile-/);
  });

  it('is also that a draft was approved or put in progress as it stood', async () => {
    const draft = await owner.post('sales/saveDraft', invoice());
    // Approved without any other change, so the status is the one thing in which the invoice
    // differs from the open form.
    await owner.post('sales/saveApproved', draft);
    const mine = { ...draft, items: [invoiceLine(cast.goods, 5, 100)] };
    // The same form gets two answers: as a draft it is told of the approval, since it can't be a
    // draft any more; as an approved invoice it is told that somebody has saved.
    expect(await refusal(owner, 'sales/saveDraft', mine)).toBe('400 Approved-Meanwhile-owner');
    expect(await refusal(owner, 'sales/saveApproved', mine)).toBe('400 Saved-Meanwhile-owner');
    const items = [{ date, note: '' }];
    const plan = await owner.post('installment/save', {
      date,
      contact: cast.ali,
      loan: 10,
      installmentCount: 1,
      items,
    });
    await owner.post('installment/setInProgress', plan);
    // A later date is a change that the form could have made before, so the refusal names who has
    // put the plan in progress.
    const later = { ...plan, items: [{ ...plan.items[0], date: '2026-09-01T00:00:00' }] };
    expect(await refusal(owner, 'installment/save', later)).toBe('400 Approved-Meanwhile-owner');
    // Nobody is asked about what can't be saved in any case.
    expect(await refusal(owner, 'installment/save', { ...later, loan: 20 })).toBe('400 Agreement-State-Has-Changed');
  });

  it('counts by section in the opening balance, and as a whole in settings', async () => {
    await owner.post('shareHolder/save', [{ contact: cast.sara, sharePercent: 100 }]);
    const other = sara();
    const { Bank, Cash } = OpeningBalanceItemType;
    const chart = (await owner.get('account/list')) as { id: number; accountType: number; detailType: number }[];
    // Saves one section of the opening balance, with a single debit line. It returns the raw
    // answer, because the test needs the status of some calls and the body of others.
    const section = async (
      client: TestClient,
      itemType: number,
      holder: object,
      balance: number,
      stateMark: string,
    ) => {
      // Tells Bank from everything else, which is enough for the two sections used here.
      const account = chart.find(
        ({ accountType }) => accountType === (itemType === Bank ? AccountType.Bank : AccountType.Cash),
      );
      const items = [{ balance, currencyRate: 1, type: TransactionType.Debit, account, ...holder }];
      return client.send('POST', 'openingBalance/update', { itemType, items, stateMark });
    };
    // The answer carries a mark for each section, and the one for Bank is used below.
    const { stateMarks } = JSON.parse((await section(other, Bank, { bank: cast.bank }, 10, '')).body);
    expect((await section(owner, Bank, { bank: cast.bank }, 20, '')).body).toMatch(/^Saved-Meanwhile-member/);
    // Sent with the same mark that was just refused for Bank. It passes because the other member
    // has saved nothing in the Cash section.
    expect((await section(owner, Cash, { cash: cast.cash }, 20, '')).statusCode).toBe(200);
    expect((await section(owner, Bank, { bank: cast.bank }, 20, stateMarks[Bank])).statusCode).toBe(200);

    const setting = await owner.get('setting/getWarehouseSetting');
    // One switch is flipped, and then the settings as first loaded are sent: they are refused as a
    // whole.
    const changed = { ...setting, allowNegativeQuantity: !setting.allowNegativeQuantity };
    const { stateMark } = await owner.post('setting/updateWarehouseSetting', changed);
    expect(await refusal(owner, 'setting/updateWarehouseSetting', setting)).toBe('400 Saved-Meanwhile-owner');
    // With the mark from the last save the old settings are accepted, which also puts the switch
    // back for the test that follows.
    await owner.post('setting/updateWarehouseSetting', { ...setting, stateMark });
  });
});

// Here the form says how much was open when it was loaded, and the save compares that with the
// invoice: `openReturns`, `openAmount` and `openQuantity`.
it('nobody pays, delivers or returns an invoice that was so since the form was opened, unasked', async () => {
  const sold = await owner.post('sales/saveApproved', invoice());
  const back = { ...invoice(), returnOf: sold.id };
  // No return was there when the form was opened, so the first one passes. The second form still
  // says 0 while there is one, and is refused until it says 1.
  await owner.post('salesReturn/saveApproved', { ...back, openReturns: 0 });
  const second = refusal(owner, 'salesReturn/saveApproved', { ...back, openReturns: 0 });
  expect(await second).toBe('400 Invoice-Returned-Meanwhile');
  await owner.post('salesReturn/saveApproved', { ...back, openReturns: 1 });
  // Its customer was mistaken, which changes no amount.
  const begun = { ...back, asksFirst: ['…'], openReturns: 2, openState: sold.stateMark };
  await owner.post('sales/saveApproved', { ...sold, contact: cast.sara, asksFirst: false });
  expect(await refusal(owner, 'salesReturn/saveApproved', begun)).toMatch(/^400 Asks-First-.*1/);
  // Puts the customer back, as the receipts below come from that one. `sold` is out of date by
  // now, hence no `stateMark`.
  await owner.post('sales/saveApproved', { ...sold, stateMark: undefined, asksFirst: false });

  const payment = { ...receiptBody('receipt', cast.customer, 200, [byBank(cast.bank, 200)]), invoice: sold };
  // The invoice comes to 2 × 100 = 200 and the form expects all of it to be open, so the same form
  // sent again finds it paid.
  await owner.post('receipt/save', { ...payment, openAmount: 200 });
  expect(await refusal(owner, 'receipt/save', { ...payment, openAmount: 200 })).toBe('400 Invoice-Paid-Meanwhile');
  // Without `openAmount` nothing is compared, and a second receipt of 200 is saved.
  expect(await owner.post('receipt/save', payment)).toMatchObject({ amount: 200 });

  const place = await owner.post('warehouse/save', { name: 'Second store' });
  const asked = { warehouseId: place.id, invoiceId: sold.id, invoiceType: sold.invoiceType };
  // Gives a filled-in form with its `openQuantity` and saves nothing yet, which is why the same
  // object can be sent again below as another new delivery.
  const delivery = await owner.post('warehouseReceipt/create', asked);
  const { number } = await owner.post('warehouseReceipt/save', delivery);
  expect(await refusal(owner, 'warehouseReceipt/save', delivery)).toBe('400 Invoice-Delivered-Meanwhile');
  // Without `openQuantity` the delivery is saved again, as a receipt of its own with the next
  // number.
  expect(await owner.post('warehouseReceipt/save', { ...delivery, openQuantity: undefined })).toMatchObject({
    number: number + 1,
  });
});
