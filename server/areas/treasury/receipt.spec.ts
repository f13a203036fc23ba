/*
 * Runs receipts and payments through the web calls of a test server and checks what is stored,
 * booked in the ledger, listed and printed, and which refusal comes back. Bodies are built by
 * small helpers from a shared cast of contacts, banks and cash, sent by the owner or by members
 * with a few chosen rights, and compared with the answer or with the lines of the booked document.
 * The server, the owner and the cast are shared variables that have to be filled before a body is
 * built. The first group opens a new server for each test, so numbers and balances start afresh
 * there. The second, about refusals, shares one server among its cases.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { AccountType, DetailType, ReceiptKind, ReceiptTransactionType, ReceiptType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { accountOf, type Role } from '../../kinds/account';
import { exported, printed } from '../../print/testing';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { addTreasury, booked, byBank, byCheck, day, receiptBody, refusal } from './testing';

let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addTreasury>>;

/**
 * Has to run before any helper below is called, for they read `server` and `cast` at the time of
 * the call. It replaces all three variables, so nothing of an earlier test is carried over.
 */
async function open() {
  server = await testServer();
  owner = server.owner;
  cast = await addTreasury(server);
}
const close = () => server.close();

/**
 * Names an account by its part in the books rather than by an id, in the form in which a request
 * refers to a record.
 */
const role = (type: Role) => ({ id: accountOf(server.db, type) });
/**
 * The bank line has the same amount as the receipt, so both sides agree and the save passes the
 * check for differing sums. Whoever replaces `items` or `transactions` through `more` has to keep
 * them equal.
 */
const received = (amount: number, more = {}) =>
  receiptBody('receipt', cast.ali, amount, [byBank(cast.bank, amount)], more);
/**
 * The item names a contact beside the account on purpose: `takeItems` drops the contact where the
 * account doesn't keep contacts and the type isn't one of contacts.
 */
const expense = (amount: number) =>
  receiptBody('payment', cast.ali, amount, [byBank(cast.bank, amount)], {
    receiptType2: ReceiptType.Expense,
    items: [{ account: role(AccountType.FreightExpense), contact: cast.ali, amount }],
  });

describe('receipts and payments', () => {
  beforeEach(open);
  afterEach(close);

  // One receipt with a line of each kind that a receipt may have: 100 + 200 + 300 + 400 + 500 =
  // 1500. The cash sent with the bank line and the contact sent with the account line don't belong
  // to those types, so they must not be kept.
  it('book every way in which money moves, and are written anew under the same document', async () => {
    const { ali, sara, bank, cash } = cast;
    const saved = await owner.post(
      'receipt/save',
      receiptBody('receipt', ali, 1500, [
        byBank(bank, 100, { transactionFee: 7, cash }),
        { type: ReceiptTransactionType.Cash, cash, amount: 200 },
        byCheck(300, { payer: ali }),
        { type: ReceiptTransactionType.Contact, contact: sara, amount: 400 },
        { type: ReceiptTransactionType.Account, account: role(AccountType.SalesDiscounts), contact: sara, amount: 500 },
      ]),
    );
    expect(saved).toMatchObject({ number: 1, amount: 1500, currency: 'IRR', description: 'دریافت از Ali' });
    // The item was sent without an account and gets the default one for money from contacts. Ali's
    // balance falls below zero because he has paid without owing anything.
    expect(saved.items[0]).toMatchObject({
      account: role(AccountType.AccountsReceivable),
      contact: { balance: -1500 },
    });
    // `takeTransaction` empties the links that the type of a line doesn't use, hence no cash here.
    // The bank holds 100 less its fee of 7, which makes 93.
    expect(saved.transactions[0]).toMatchObject({ cash: null, bank: { balance: 93 } });
    // The fee is booked as a pair of its own after the item, so the bank line still shows the full
    // 100 and the contact is credited with all that he paid.
    expect(booked(server, saved.document)).toEqual([
      'Bank 100',
      'Cash 200',
      'NotesReceivable 300',
      'AccountsPayable 400',
      'SalesDiscounts 500',
      'AccountsReceivable -1500',
      'BankFees 7',
      'Bank -7',
    ]);
    expect(await owner.get(`document/getReferenceObject/${saved.document.id}`)).toMatchObject({
      id: saved.id,
      receiptType: ReceiptKind.Receipt,
    });

    // Sent with the id of the first receipt but without its cheque. The number and the document
    // stay, while the cheque that is no longer carried is deleted by `letGo`, so the list of
    // cheques is empty afterwards.
    const edited = await owner.post('receipt/save', { ...received(50), id: saved.id });
    expect(edited).toMatchObject({ number: 1, document: { id: saved.document.id } });
    expect(await owner.get('receivedCheck/list2')).toEqual([]);
    // Receipts and payments are looked up by kind: the id of a receipt isn't found among the
    // payments.
    expect(await refusal(owner, `payment/get/${saved.id}`, undefined, 'GET')).toBe('404 Receipt-Not-Found');

    // Gets number 1 although a receipt has that too, for each kind is numbered by itself.
    const paid = await owner.post('payment/save', expense(20));
    expect(paid).toMatchObject({ number: 1, items: [{ contact: null }] });
    expect(booked(server, paid.document)).toEqual(['FreightExpense 20', 'Bank -20']);
    // The same id may come twice in one deletion. What remains is the payment of 20, hence the
    // balance of -20.
    await owner.post('receipt/delete', [saved.id, saved.id]);
    expect((await owner.get(`bank/get/${bank.id}`)).balance).toBe(-20);
  });

  it('renew the words that nobody wrote, in their language, and keep a person’s own', async () => {
    // Sends the request in English, while `owner.post` names no language. The description that was
    // made in Persian must stay Persian when it is renewed through this.
    const save = async (body: object) =>
      JSON.parse((await owner.send('POST', 'receipt/save', body, { language: 'en' })).body) as Record<string, any>;
    const first = await owner.post('receipt/save', received(50));
    const items = [{ contact: cast.sara, amount: 50 }];
    const moved = await save({ ...first, items });
    expect([first, moved].map(({ description }) => description)).toEqual(['دریافت از Ali', 'دریافت از Sara']);
    const named = await save({ ...moved, description: 'Rent' });
    // The contact goes back to Ali, which would renew a made description. “Rent” was typed by
    // somebody and so must not change.
    expect(await save({ ...named, items: first.items })).toMatchObject({ description: 'Rent' });
  });

  it('let the items of a foreign record share what its transactions are worth', async () => {
    const items = [cast.ali, cast.sara, cast.ali].map((contact) => ({ contact, amount: 0.01 }));
    const body = receiptBody('receipt', cast.ali, 0, [byBank(cast.dollars, 0.03)], {
      items,
      currency: 'USD',
      currencyRate: 150,
    });
    const { document, transactions } = await owner.post('receipt/save', body);
    // At 150 the 0.03 dollars are worth 4.5, booked as 5. Each item is worth 1.5, and rounding
    // each by itself would give 6 in all, so the document wouldn't balance. The shares 2, 1 and 2
    // add up to 5.
    expect(booked(server, document)).toEqual(['Bank 5', ...[2, 1, 2].map((share) => `AccountsReceivable -${share}`)]);
    expect(transactions[0].bank.currencyBalance).toBe(0.03);
  });

  it('take no stored rate into another currency', async () => {
    const inDollars = { currency: 'USD', currencyRate: 150 };
    const { id } = await owner.post(
      'receipt/save',
      receiptBody('receipt', cast.ali, 3, [byBank(cast.dollars, 3)], inDollars),
    );
    // A line on a contact has no currency of its own. The dollar bank would be refused in a
    // receipt in euros before the rate was looked at.
    const byContact = [{ type: ReceiptTransactionType.Contact, contact: cast.sara, amount: 3 }];
    // No rate is sent with the new currency. The stored 150 belongs to the dollar and must not be
    // taken for the euro, so the save is refused instead.
    const changed = { ...receiptBody('receipt', cast.ali, 3, byContact, { currency: 'EUR' }), id };
    expect(await refusal(owner, 'receipt/save', changed)).toContain('There is no rate for EUR');
    // Tomans are always worth the same.
    updateBusiness(server.db, { otherCurrencies: 'USD,EUR,IRT' });
    // A toman is ten rials, so the rate of 5 that is sent has no effect and 10 is stored.
    const inTomans = receiptBody('receipt', cast.ali, 3, byContact, { currency: 'IRT', currencyRate: 5 });
    expect(await owner.post('receipt/save', { ...inTomans, id })).toMatchObject({ currencyRate: 10 });
  });

  it('pay an invoice in parts, by the rights of the invoice alone', async () => {
    const { customer, service } = await addTraders(owner);
    const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 1000)]));
    const draft = await owner.post('sales/saveDraft', invoiceBody(customer, [invoiceLine(service, 1, 1000)]));
    // Has no right to save receipts as such. `demandSave` asks for the invoice's right where a new
    // receipt names an invoice, and this member holds that one.
    const seller = server.member(Permission.SaleInvoice_Receipt, Permission.Receipt_View);
    // Goes without items: `takeItems` makes the one item from the invoice and the total of the
    // transactions. Its contact is therefore the customer of the invoice, not Ali, for whom
    // `received` builds its body.
    const part = (amount: number, invoice = sale) => received(amount, { invoice, items: [] });

    const first = await seller.post('receipt/save', part(300));
    expect(first).toMatchObject({
      invoice: { remaining: 700 },
      items: [{ contact: { id: customer.id }, amount: 300 }],
    });
    // Raises the same receipt from 300 to 1000. `settle` adds up the stored receipts of the
    // invoice anew, so the invoice is paid with 1000 and not with 1300.
    await seller.post('receipt/save', { ...part(1000), id: first.id });
    expect(await owner.get(`sales/get/${sale.id}`)).toMatchObject({ paidAmount: 1000, paid: true });
    expect(await seller.get(`receipt/getInvoiceReceipts/${sale.id}`)).toMatchObject([
      { id: first.id, invoice: { remaining: 0 } },
    ]);
    expect((await seller.post('receipt/list', {})).data).toMatchObject([{ id: first.id }]);

    // Without an invoice the right for the type of the receipt itself is asked for, which the
    // seller lacks.
    expect(await refusal(seller, 'receipt/save', received(5))).toBe('401 Object-Access-Denied');
    expect(await refusal(owner, 'receipt/save', part(5, draft))).toBe('400 Receipt-Needs-Approved-Invoice');
    // Money for a sale comes in. A payment can't settle it, so the invoice counts as not found
    // there.
    expect(await refusal(owner, 'payment/save', part(5))).toBe('400 Invoice-Not-Found');
    expect(await refusal(owner, 'sales/delete', [sale.id])).toMatch(/^400 /);
    await owner.post('receipt/delete', [first.id]);
    expect(await owner.get(`sales/get/${sale.id}`)).toMatchObject({ paidAmount: 0, remaining: 1000, paid: false });
  });

  it('are deleted without the right to it only with money that is given back', async () => {
    const { customer, service } = await addTraders(owner);
    const sold = (price: number) => invoiceBody(customer, [invoiceLine(service, 1, price)]);
    const sale = await owner.post('sales/saveApproved', sold(1000));
    const cashier = server.member(Permission.SaleInvoice_Receipt, Permission.Receipt_View);
    const part = (amount: number) => cashier.post('receipt/save', received(amount, { invoice: sale, items: [] }));
    // The two parts are saved one after the other and pay the sale of 1000 in full, so neither of
    // them is too much yet.
    const [most, rest] = [(await part(700)).id, (await part(300)).id];
    const refused = '401 Object-Access-Denied';
    expect(await refusal(cashier, 'receipt/delete', [rest])).toBe(refused);
    await owner.post('sales/saveApproved', { ...sold(700), id: sale.id });
    // The sale is down to 700 and has 300 too much. Deleting the 700 would take away money that
    // the invoice needs. The second list is refused as a whole, although its first receipt could
    // go by itself.
    for (const ids of [[most], [rest, most]]) expect(await refusal(cashier, 'receipt/delete', ids)).toBe(refused);
    expect(await refusal(server.member(Permission.Receipt_View), 'receipt/delete', [rest])).toBe(refused);
    // Takes out just the 300 that are too much. The 700 that remain pay the invoice exactly.
    await cashier.post('receipt/delete', [rest]);
    expect(await owner.get(`sales/get/${sale.id}`)).toMatchObject({ paidAmount: 700, remaining: 0 });
  });

  // In the first case the description ends with “ - ” and the customer's name, which is the ending
  // that `renameParty` looks for. The second doesn't name him and has to stay word for word,
  // although the item moves to the new customer as well.
  it.each([
    ['Money received - sales invoice 2 - {0}', true],
    ['By hand, in two parts', false],
  ])('name the customer that their invoice has got since, in “%s”: %s', async (words, follows) => {
    const { customer, service } = await addTraders(owner);
    const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 1000)]));
    const said = (name: string) => words.replace('{0}', name);
    const paid = received(1000, { invoice: sale, items: [], description: said(customer.displayName) });
    const { id, description } = await owner.post('receipt/save', paid);
    await owner.post('sales/saveApproved', { ...sale, contact: cast.sara });
    // The stored description is sent back unchanged. Had the request changed it, it would count as
    // the member's own words and be left alone. The item gets the new customer from the invoice,
    // whatever the request says.
    expect(await owner.post('receipt/save', { ...paid, id, description })).toMatchObject({
      items: [{ contact: { id: cast.sara.id } }],
      description: follows ? said(cast.sara.displayName) : words,
    });
  });

  // Receivable and payable are swapped against their usual use, so a booking that ignored the
  // setting of its purpose would land on the other account and be noticed.
  it('settle on the accounts that the business has chosen for each purpose', async () => {
    const { customer, service } = await addTraders(owner);
    const [receivable, payable] = [AccountType.AccountsReceivable, AccountType.AccountsPayable];
    const usual = await owner.get('setting/getDefaultAccountSettings');
    await owner.post('setting/updateAccountSettings', {
      salesReceipt: payable,
      salesReturnPayment: payable,
      contactReceipt: payable,
      billPayment: receivable,
      purchaseReturnReceipt: receivable,
      contactPayment: receivable,
    });
    // The area has to be the one that settles the kind of invoice: receipts for sales and purchase
    // returns, payments for bills and sales returns. Any other pair would be refused as an invoice
    // that isn't found.
    const settled = async (area: 'receipt' | 'payment', invoiceArea: string) => {
      const invoice = await owner.post(
        `${invoiceArea}/saveApproved`,
        invoiceBody(customer, [invoiceLine(service, 1, 9)]),
      );
      const body = receiptBody(area, customer, 9, [byBank(cast.bank, 9)], { invoice, items: [] });
      return booked(server, (await owner.post(`${area}/save`, body)).document);
    };
    expect(await settled('receipt', 'sales')).toContain('AccountsPayable -9');
    expect(await settled('payment', 'salesReturn')).toContain('AccountsPayable 9');
    expect(await settled('payment', 'bill')).toContain('AccountsReceivable 9');
    expect(await settled('receipt', 'purchaseReturn')).toContain('AccountsReceivable -9');
    const byContact = [{ type: ReceiptTransactionType.Contact, contact: cast.sara, amount: 9 }];
    const passedOn = await owner.post('receipt/save', receiptBody('receipt', cast.ali, 9, byContact));
    // Both settings for contacts are at work in one receipt. Sara's line is money that goes out to
    // her and takes the account for payments, while Ali's item takes the one for receipts.
    expect(booked(server, passedOn.document)).toEqual(['AccountsReceivable 9', 'AccountsPayable -9']);
    await owner.post('setting/updateAccountSettings', usual);
  });

  it('ask first where the balance that they settle is another one by now, but not about their own money', async () => {
    const owes = (amount: number) =>
      owner.post('payment/save', receiptBody('payment', cast.ali, amount, [byBank(cast.bank, amount)]));
    await owes(300);
    // `openBalance` is what the form showed of the contact's debt when it was begun. The question
    // comes when the balance is another by the time of saving, and when `asksFirst` allows it.
    const all = (more = {}) =>
      received(300, { items: [{ contact: cast.ali, amount: 300, openBalance: 300 }], asksFirst: true, ...more });
    // The first receipt brings the balance from 300 to 0. The same mark on the next request says
    // that this is another try at the same one, so the change that it made itself must not be
    // asked about. The save by id after that is spared for the same reason.
    const first = await owner.post('receipt/save', all({ requestMark: 'lost' }));
    await owner.post('receipt/save', all({ requestMark: 'lost', description: 'Said after a lost answer' }));
    await owner.post('receipt/save', all({ id: first.id }));
    expect(await refusal(owner, 'receipt/save', all())).toBe(
      '400 Asks-First-The balance of “Ali” has changed meanwhile. It is now 0.',
    );
    // This member gets no question about the balance. The other day keeps the question about money
    // that is recorded twice out of the way. His 300 are stored and count in the next step.
    const clerk = server.member(Permission.Receipt_View, Permission.Receipt_Save, Permission.Receipt_Contact);
    expect(await refusal(clerk, 'receipt/save', all({ dateTime: '2026-05-02T00:00:00' }))).toMatch(/^200/);
    await owes(50);
    // The balance has gone 300 - 300 - 300 + 50 = -250, which is shown as 250 in the contact's
    // favour.
    expect(await refusal(owner, 'receipt/save', all())).toMatch(/is now 250 Credit/);
  });

  it('ask before what one customer has paid ahead pays for the invoice of another, whose it has become', async () => {
    const { customer, goods } = await addTraders(owner);
    const items = [invoiceLine(goods, 1, 9)];
    const sale = await owner.post('sales/saveApproved', invoiceBody(customer, items));
    // The customer pays from what he has to his credit, not through a bank. `askOfFormerAccount`
    // looks for just such a line, whose contact was in the old items and is no longer in the new
    // ones.
    const onAccount = [{ type: ReceiptTransactionType.Contact, contact: customer, amount: 9 }];
    const paid = receiptBody('receipt', customer, 9, onAccount, { invoice: sale, items: [] });
    const receipt = await owner.post('receipt/save', paid);
    // Goes without the state mark, since the receipt has changed what is paid of the sale after it
    // was read. The receipt below is sent without one too, because its invoice has another contact
    // by now.
    await owner.post('sales/saveApproved', { ...sale, stateMark: undefined, contact: cast.sara });
    const again = { ...receipt, stateMark: undefined, asksFirst: true, description: 'Said' };
    expect(await refusal(owner, 'receipt/save', again)).toMatch(/^400 Asks-First-This money came off .* of “Sara”/);
    expect(await refusal(owner, 'receipt/save', { ...again, asksFirst: false })).toMatch(/^200/);
  });

  it('keep a member to the types that are his, and to his own where he is limited', async () => {
    const { Payment_View, Payment_Save, Payment_Delete, Payment_Expense, Payment_Expense_Limit } = Permission;
    const clerk = server.member(Payment_View, Payment_Save, Payment_Delete, Payment_Expense, Payment_Expense_Limit);
    const toContact = await owner.post('payment/save', receiptBody('payment', cast.ali, 5, [byBank(cast.bank, 5)]));
    const owners = await owner.post('payment/save', expense(6));
    const own = await clerk.post('payment/save', expense(7));

    expect((await clerk.post('payment/list', {})).data).toMatchObject([{ id: own.id }]);
    expect((await clerk.post('payment/itemsList', {})).data).toMatchObject([{ id: own.id }]);
    // The request calls itself an expense, which the clerk may save. The stored payment is one to
    // a contact, and the right goes by that.
    expect(await refusal(clerk, 'payment/save', { ...expense(8), id: toContact.id })).toBe('401 Object-Access-Denied');
    expect(await refusal(clerk, 'payment/delete', [toContact.id])).toBe('401 Object-Access-Denied');
    // This one is of the clerk's type but was written by the owner. The limit to his own hides it
    // from him, so the answer is that it isn't found rather than that it is denied.
    expect(await refusal(clerk, 'payment/delete', [owners.id])).toBe('404 Receipt-Not-Found');
  });

  it('book on an account only for who has a type of record for it, whatever type the request says', async () => {
    const account = role(AccountType.FreightExpense);
    // Copies the account for freight but lets it keep contacts. On such an account an item holds
    // its contact, so it looks much like an item on the usual account for contacts.
    const ofContacts = { ...(await owner.get(`account/get/${account.id}`)), id: 0, code: '', name: 'Commissions' };
    const commission = await owner.post('account/save', { ...ofContacts, detailType: DetailType.Contact });
    const toAli = (more = {}) => receiptBody('payment', cast.ali, 5, [byBank(cast.bank, 5)], more);
    const { Payment_View, Payment_Save, Payment_Contact, Payment_Expense, Payment_Account } = Permission;
    const holding = (...types: Permission[]) => server.member(Payment_View, Payment_Save, ...types);
    const clerk = holding(Payment_Contact);
    for (const item of [{ account }, { account, contact: cast.ali }, { account: commission, contact: cast.ali }]) {
      const spent = toAli({ items: [{ ...item, amount: 5 }] });
      expect(await refusal(clerk, 'payment/save', spent)).toBe('401 Object-Access-Denied');
      // Either of the two rights is enough by itself, so each is tried with a member who lacks the
      // other.
      for (const right of [Payment_Expense, Payment_Account]) {
        await holding(Payment_Contact, right).post('payment/save', spent);
      }
      // What stands on such an account stays there when the clerk changes something else.
      await clerk.post('payment/save', { ...(await owner.post('payment/save', spent)), description: 'Changed' });
    }
    // The reverse case: the type says expense, but the item is for a contact and names no account.
    // The right to expenses doesn't open the contacts' accounts.
    const asExpense = toAli({ receiptType2: ReceiptType.Expense });
    expect(await refusal(holding(Payment_Expense), 'payment/save', asExpense)).toBe('401 Object-Access-Denied');
  });

  it('let money go straight to an expense, or come from revenue, only for who may record such', async () => {
    const { Receipt_View, Receipt_Save, Receipt_Contact, Receipt_Account, Receipt_Income } = Permission;
    const { SaleInvoice_Receipt, Payment_Save, Payment_Expense } = Permission;
    // The money passes through no bank or cash: the line itself stands on the account. A receipt
    // can thus book an expense or use up revenue, so it needs the rights for these.
    const through = (account: object, more = {}) =>
      receiptBody('receipt', cast.ali, 5, [{ type: ReceiptTransactionType.Account, account, amount: 5 }], more);
    const holding = (...rights: Permission[]) => server.member(Receipt_View, Receipt_Save, Receipt_Contact, ...rights);
    // Holds the invoice's right as well, so that the refusals with an invoice below come from the
    // account of the line and not from the invoice.
    const clerk = holding(SaleInvoice_Receipt);
    const { customer, service } = await addTraders(owner);
    const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 5)]));
    // Each row gives an account and rights that are enough to book on it. Sales discounts stand
    // here twice because either of two rights will do.
    const cases: [Role, Permission[]][] = [
      [AccountType.FreightExpense, [Payment_Save, Payment_Expense]],
      [AccountType.OtherRevenue, [Receipt_Income]],
      [AccountType.SalesDiscounts, [Receipt_Income]],
      [AccountType.SalesDiscounts, [Permission.SaleInvoice_Discount]],
      [AccountType.PurchaseDiscounts, [Permission.PurchaseInvoice_Discount]],
      [AccountType.RetainedEarnings, [Receipt_Account]],
      [AccountType.InventoryAdjustment, [Receipt_Account]],
    ];
    for (const [type, rights] of cases) {
      const request = through(role(type));
      for (const more of [{}, { invoice: sale, items: [] }])
        expect(await refusal(clerk, 'receipt/save', { ...request, ...more })).toBe('401 Object-Access-Denied');
      await holding(...rights).post('receipt/save', request);
      // Stored by a member with the right to accounts, to see what the clerk may do with it
      // afterwards: a note is allowed, but raising the amount on the account from 5 to 6 is
      // refused.
      const stored = await holding(Receipt_Account).post('receipt/save', request);
      const [[item], [transaction]] = [stored.items, stored.transactions];
      const higher = { items: [{ ...item, amount: 6 }], transactions: [{ ...transaction, amount: 6 }] };
      expect(await refusal(clerk, 'receipt/save', { ...stored, ...higher })).toBe('401 Object-Access-Denied');
      await clerk.post('receipt/save', { ...stored, description: 'Changed' });
    }
    // What was given to one customer isn't given to another, who may pay beside him.
    const given = await owner.post('receipt/save', through(role(AccountType.SalesDiscounts)));
    const [{ contact }] = given.items;
    const [two, three, five] = [2, 3, 5].map((amount) => ({ contact, amount }));
    const sara = { contact: cast.sara, amount: 5 };
    // Neither all of Ali's discount of 5 nor 3 of it may go to Sara. Dividing it into 2 and 3 for
    // Ali himself, as below, gives nothing to anybody else.
    for (const items of [[sara], [two, { ...sara, amount: 3 }]])
      expect(await refusal(clerk, 'receipt/save', { ...given, items })).toBe('400 Discount-For-Other-Contact');
    const split = await clerk.post('receipt/save', { ...given, items: [two, three] });
    const transactions = [...split.transactions, byBank(cast.bank, 5)];
    // Sara comes in together with 5 through the bank: 5 of discount and 5 of money against 5 for
    // each of them. Her share is covered by the money, so this is allowed.
    const both = await clerk.post('receipt/save', { ...split, items: [sara, five], transactions });
    // Takes out Ali and the bank line, which would leave Sara with the discount. In two steps the
    // clerk must not reach what was refused to him in one.
    const moved = { ...both, items: [sara], transactions: split.transactions };
    expect(await refusal(clerk, 'receipt/save', moved)).toBe('400 Discount-For-Other-Contact');
    // Whom the clerk has added by mistake, he can take out again, also after somebody else has written a note.
    const noted = await owner.post('receipt/save', { ...both, description: 'Seen' });
    // Takes out Sara and the bank line, so the discount is Ali's alone again. The owner's note in
    // between must not make it count as given to both.
    const undone = await clerk.post('receipt/save', { ...noted, items: [five], transactions: split.transactions });
    expect(await refusal(clerk, 'receipt/save', { ...undone, items: [sara] })).toBe('400 Discount-For-Other-Contact');
    // What the owner gives to two is meant for both.
    const toBoth = await owner.post('receipt/save', { ...undone, items: [two, { ...sara, amount: 3 }] });
    // Goes the other way: the owner gave Sara 3 of the 5, and the clerk may not hand all of it to
    // Ali.
    expect(await refusal(clerk, 'receipt/save', { ...toBoth, items: [five] })).toBe('400 Discount-For-Other-Contact');
  });

  it('bring in all that they settle where nobody may give it away, but for what banks take and days change', async () => {
    // The table's 1,000 rials to the dollar is the measure for the rates below. Those that are 4%
    // off pass as a change from day to day, and those that are 6% off are refused.
    await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 1000 }] });
    const { Receipt_View, Receipt_Save, Receipt_Contact, Payment_Save, Payment_Contact } = Permission;
    const rights = [Receipt_View, Receipt_Save, Receipt_Contact, Payment_Save, Payment_Contact];
    const cashier = server.member(...rights, Permission.ReceivedCheck_Clear, Permission.Transfer_Save);
    const [seller, treasurer] = [Permission.SaleInvoice_Discount, Permission.Payment_Expense].map((right) =>
      server.member(...rights, right, Permission.Transfer_Save),
    );
    const byFee = (transactionFee: number) =>
      received(1000, { transactions: [byBank(cast.bank, 1000, { transactionFee })] });
    // For a receipt the rate that is refused is too high, as it would credit the contact with more
    // than the dollars are worth. For a payment it is too low, as it would charge him with less
    // than he got.
    const byRate = (currencyRate: number, area: 'receipt' | 'payment' = 'receipt') =>
      receiptBody(area, cast.ali, 9, [byBank(cast.dollars, 9)], { currency: 'USD', currencyRate });
    const { transactions } = await owner.post(
      'receipt/save',
      received(1000, { transactions: [byCheck(1000, { payer: cast.ali })] }),
    );
    const clear = { checkId: transactions[0].check.id, dateTime: day, cash: cast.cash };
    const move = { dateTime: day, fromCash: cast.cash, toBank: cast.bank, fromAmount: 1000, toAmount: 1000 };
    // 9 dollars for 9,300 rials are about 1,033 each, near enough to the table. The 3,000 used
    // below would be 333 each, and 8,700 about 967.
    const change = { ...move, fromCash: null, fromBank: cast.dollars, fromAmount: 9, toAmount: 9300 };
    const [fee, rate] = [/^400 .* 50 at most/, /^400 .*1 USD = 1,000 IRR/];
    for (const [path, usual, other, reason] of [
      ['receipt/save', byFee(50), byFee(51), fee],
      ['receipt/save', byRate(1040), byRate(1060), rate],
      ['payment/save', byRate(960, 'payment'), byRate(940, 'payment'), rate],
      ['receivedCheck/clear', { ...clear, bankFee: 50 }, { ...clear, bankFee: 51 }, fee],
      ['moneyTransfer/save', { ...move, toTransactionFee: 50 }, { ...move, fromTransactionFee: 51 }, fee],
      ['moneyTransfer/save', change, { ...change, toAmount: 3000 }, rate],
      ['moneyTransfer/save', { ...change, toAmount: 8700 }, { ...change, fromCurrencyRate: 333 }, rate],
    ] as const) {
      // The refused request goes first. The cheque can be cleared once, so after the usual request
      // the other one would no longer be judged by its fee.
      expect(await refusal(cashier, path, other)).toMatch(reason);
      expect(await refusal(cashier, path, usual)).toMatch(/^200/);
    }
    // What a member with the right to give money away has agreed to stays valid when the cashier
    // saves the record again with another note.
    for (const [path, body, by] of [
      ['receipt/save', byFee(900), seller],
      ['receipt/save', byRate(9000), treasurer],
      ['moneyTransfer/save', { ...change, fromTransactionFee: 1, toAmount: 3000 }, treasurer],
    ] as const) {
      const agreed = await by.post(path, body);
      await cashier.post(path, { ...agreed, description: 'By phone' });
    }
    // What the other side has for another amount is rounded.
    const agreed = await treasurer.post('moneyTransfer/save', {
      ...move,
      toBank: cast.dollars,
      toAmount: 3.33,
      toCurrencyRate: 300,
    });
    // The agreed rate is 300, far from the table's 1,000, and the cashier may keep it for a
    // smaller amount. 777 / 300 = 2.59 exactly, while the 1000 before gave 3.33, which is worth
    // 999 and must not count as a changed rate.
    await cashier.post('moneyTransfer/save', { ...agreed, fromAmount: 777, toAmount: 2.59 });
  });

  it('ask before a line of the bank statement is recorded twice, as a payment or a transfer', async () => {
    const { ali, bank, cash } = cast;
    const line = { reference: 'R-9' };
    // Marks the request as one made from a line of the bank statement. The reference is then what
    // tells that the line has been recorded already, also between a payment and a transfer.
    const asked = { asksFirst: true, ofStatement: true };
    const paid = receiptBody('payment', ali, 30, [byBank(bank, 30, line)], asked);
    const moved = { dateTime: day, fromBank: bank, toCash: cash, fromAmount: 30, toAmount: 30, fromReference: 'R-9' };
    const first = await owner.post('payment/save', paid);
    expect(await refusal(owner, 'payment/save', paid)).toMatch(/^400 Asks-First-.*R-9/);
    expect(await refusal(owner, 'moneyTransfer/save', { ...moved, ...asked })).toMatch(/^400 Asks-First-.*R-9/);
    await owner.post('moneyTransfer/save', moved);
    // By now a transfer has the same reference. Saving the stored payment again records nothing
    // new, so it must go through without a question.
    await owner.post('payment/save', { ...first, asksFirst: true });
  });

  it('ask before the same money is recorded again, whatever form it comes from', async () => {
    const { customer, service } = await addTraders(owner);
    const sell = () => owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 1000)]));
    const [sale, other] = [await sell(), await sell()];
    const asksFirst = true;
    const part = (more = {}) => received(300, { invoice: sale, items: [], asksFirst, ...more });
    const byCheckNo = (number: string) => part({ transactions: [byCheck(200, { payer: customer, number })] });
    const transfer = { fromCash: cast.cash, toBank: cast.bank, fromAmount: 40, toAmount: 40, dateTime: day, asksFirst };
    const question = /^400 Asks-First-The same money .* as no. \d/;
    const first = await owner.post('receipt/save', part());
    // Each form is sent four times: recorded at first, asked about when it comes again, stored
    // once more when no question is wanted, and saved by its id without being asked about.
    for (const [path, body] of [
      ['receipt/save', byCheckNo('7')],
      ['payment/save', { ...expense(300), asksFirst }],
      ['moneyTransfer/save', transfer],
    ] as const) {
      // `refusal` answers a success as “200 ” and the body, so what is left after the status can
      // be read as the saved record.
      const { id } = JSON.parse((await refusal(owner, path, body)).replace('200 ', ''));
      expect(await refusal(owner, path, body)).toMatch(question);
      await owner.post(path, { ...body, asksFirst: false });
      await owner.post(path, { ...body, id });
    }
    expect(await refusal(owner, 'receipt/save', part())).toMatch(question);
    const [, asked] = (await refusal(owner, 'receipt/save', part())).split('Asks-First-');
    // Instead of yes or no, `asksFirst` may list questions that the member has answered. The one
    // that is named there isn't asked again, so the receipt is stored.
    expect(await refusal(owner, 'receipt/save', part({ asksFirst: [asked] }))).toMatch(/^200/);
    // Each of these differs from what is stored in one thing that makes it other money: the
    // invoice, the number of the cheque or the day. The last is the stored receipt itself, known
    // by its id.
    for (const body of [part({ invoice: other }), byCheckNo('8'), part({ dateTime: '2026-05-02T00:00:00' }), first])
      await owner.post('receipt/save', { ...body, asksFirst });
    // The same expense of 300 was asked about above. Here the description alone differs, and that
    // is enough for it to pass.
    await owner.post('payment/save', { ...expense(300), description: 'The way back', asksFirst });
  });

  it('are listed item by item, found by the fields of either, and printed', async () => {
    const items = [
      { contact: cast.ali, amount: 30, description: 'Rent' },
      { contact: cast.sara, amount: 40 },
    ];
    const transactions = [byBank(cast.bank, 70, { reference: 'R-77' })];
    const { id, number } = await owner.post(
      'receipt/save',
      received(70, { items, transactions, description: 'Shared' }),
    );
    const list = (filter: unknown) =>
      owner.post('receipt/itemsList', {
        filter,
        sort: [{ selector: 'item.amount', desc: true }],
        requireTotalCount: true,
      });
    // Both rows belong to one receipt, so they share its id and number, and the count is of items.
    // The filter on the receipt's words finds both, whatever the case of the letters.
    expect(await list(['description', 'contains', 'shared'])).toMatchObject({
      totalCount: 2,
      data: [40, 30].map((amount) => ({ id, receipt: { number }, item: { amount } })),
    });
    const filter = [['receipt.number', '=', number], 'and', ['item.contact.displayName', '=', 'Sara']];
    expect((await list(filter)).totalCount).toBe(1);

    // A reference is compared without regard to case. The receipt that is being edited is left
    // out, or its own reference would be reported as taken.
    const isUsed = (currentReceiptId: number) =>
      owner.post('receipt/checkDuplicate', { referenceNumber: 'r-77', currentReceiptId });
    expect([await isUsed(0), await isUsed(id)]).toEqual([true, false]);

    expect((await printed(owner, 'print/receipt2', { idList: [id] })).text).toMatch(/Seventy rials.*Rent.*Sara.*R-77/);
    const tableOf = (path: string, table: string, loadOptions: object) =>
      printed(owner, path, { loadOptions, tableSetting: defaultTableSetting(table) });
    expect((await tableOf('print/receiveList', 'receiptList', { filter: ['dateTime', '=', day] })).text).toContain(
      'Shared',
    );
    // The filter leaves Sara's item alone. “Rent” stands on Ali's item, which must not be printed
    // although it is in the same receipt.
    expect((await tableOf('print/receiveItemsList', 'receiptItemsList', { filter })).text).not.toContain('Rent');
    expect((await exported(owner, 'export/receive', [id])).flat()).toContain('Shared');
    expect((await exported(owner, `export/receive/${id}`)).flat()).toContain('R-77');
  });

  it('stay on the accounts that were the default ones when they were written', async () => {
    const { customer, service } = await addTraders(owner);
    const invoice = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 9)]));
    const settled = receiptBody('receipt', customer, 9, [byBank(cast.bank, 9)], { invoice, items: [] });
    const transactions = [{ type: ReceiptTransactionType.Contact, contact: cast.sara, amount: 9 }];
    // The accounts to be kept stand in different places: on the item of the first receipt, which
    // settles the invoice, and on the contact lines of the other two.
    const [first, ...others] = [settled, received(9, { transactions }), received(9, { transactions })];
    const stored = [await owner.post('receipt/save', first)];
    for (const body of others) stored.push(await owner.post('receipt/save', body));
    // The last one is from before its account was kept.
    server.db.run('UPDATE "receipt.transactions" SET accountId = NULL WHERE ownerId = ?', stored[2].id);

    const usual = await owner.get('setting/getDefaultAccountSettings');
    const [receivable, payable] = [AccountType.AccountsReceivable, AccountType.AccountsPayable];
    // Changes the defaults for the item of the first receipt and for the contact lines of the
    // others, so that choosing the accounts anew would show in the booked lines.
    await owner.post('setting/updateAccountSettings', { salesReceipt: payable, contactPayment: receivable });
    const lines = () => stored.map(({ document }) => booked(server, document));
    const before = lines();
    await owner.post('updater/updateReceipts', {});
    expect(lines()).toEqual(before);
    // Saves each one as an editor would that changes nothing. For a contact that the old record
    // had already, `takeTransaction` looks for the account with that old record, so a line without
    // a stored account can still find its former one.
    for (const { id } of stored) await owner.post('receipt/save', await owner.get(`receipt/get/${id}`));
    expect(lines()).toEqual(before);
    await owner.post('setting/updateAccountSettings', usual);
  });

  it('stay on the accounts to which their lines were moved, as invoices do', async () => {
    const { customer, goods } = await addTraders(owner);
    const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 9)]));
    // With a fee the payment has two lines of expense, 20 for freight and 7 for the bank, which
    // can be moved separately.
    const fee = { transactionFee: 7 };
    const body = { ...expense(20), transactions: [byBank(cast.bank, 20, fee)] };
    const paid = await owner.post('payment/save', body);
    const documents = [sale, paid].map(({ document }) => document);
    const move = async (from: Role, to: Role, details = [0, 0]) => {
      const documentNumbers = await Promise.all(
        documents.map(async ({ id }) => (await owner.get(`document/get/${id}`)).number),
      );
      return refusal(owner, 'document/changeTransactionsAccount', {
        srcAccountId: role(from).id,
        srcSubAccountId: details[0],
        dstAccountId: role(to).id,
        dstSubAccountId: details[1],
        documentNumbers,
        documentReferences: [],
      });
    };
    const { Sales, OtherRevenue, FreightExpense, SalesDiscounts, BankFees, AccountsReceivable } = AccountType;
    // The order matters. The fee goes to freight only after the 20 have left it, or the second
    // move would take both on to the discounts.
    for (const [from, to] of [
      [Sales, OtherRevenue],
      [FreightExpense, SalesDiscounts],
      [BankFees, FreightExpense],
    ] as const) {
      expect(await move(from, to)).toContain('200');
    }
    // The invoice says who owes it.
    const details = [customer.id, cast.ali.id];
    // This would turn the customer's debt into Ali's without a change of account. The invoice
    // names its contact, so the document must not say otherwise.
    expect(await move(AccountsReceivable, AccountsReceivable, details)).toMatch(/^400 Document \d+: The record behind/);

    const lines = () => documents.map((document) => booked(server, document));
    const moved = [
      ['AccountsReceivable 9', 'OtherRevenue -9'],
      ['SalesDiscounts 20', 'Bank -20', 'FreightExpense 7', 'Bank -7'],
    ];
    expect(lines()).toEqual(moved);
    // Saving the records as they are and booking them anew from the updater must both keep the
    // moved accounts.
    await owner.post('sales/saveApproved', await owner.get(`sales/get/${sale.id}`));
    const edited = await owner.post('payment/save', await owner.get(`payment/get/${paid.id}`));
    await owner.post('updater/updateReceipts', {});
    await owner.post('updater/updateInvoiceDocument', {});
    expect(lines()).toEqual(moved);
    // Whoever chooses the former account again means it.
    edited.items[0].account = role(BankFees);
    await owner.post('payment/save', edited);
    // The chosen account replaces the one to which the 20 were moved. The fee of 7 stays on
    // freight, where it was put.
    expect(lines()[1]).toEqual(['BankFees 20', ...moved[1].slice(1)]);
  });

  // Where the only item says the same as the receipt, the words are printed once. Otherwise the
  // item's words follow those of the receipt.
  it.each([
    ['Deposit', 'By hand | Deposit |'],
    ['By hand', 'By hand |'],
  ])('print the words of an only item below their own: "%s"', async (description, expected) => {
    const items = [{ contact: cast.ali, amount: 70, description }];
    const { id } = await owner.post('receipt/save', received(70, { items, description: 'By hand' }));
    expect((await printed(owner, 'print/receipt2', { idList: [id] })).text).toContain(`For | ${expected} Amount`);
  });

  it('print what the bank took of a payment, but not of a receipt', async () => {
    const paper = async (area: 'payment' | 'receipt') => {
      const money = [byBank(cast.bank, 70, { transactionFee: 5 })];
      const { id } = await owner.post(`${area}/save`, receiptBody(area, cast.ali, 70, money));
      return (await printed(owner, `print/${area}2`, { idList: [id] })).text;
    };
    expect(await paper('payment')).toContain('Sum | 5 | 70');
    expect(await paper('receipt')).toContain('Sum | 70');
  });

  // The receipts are saved out of the order of their dates. By June 1 the contact has paid 20 and
  // 100, which makes 120. Going by the order of saving would give 100, and counting the later
  // receipt too would give 123.
  it('print what the contact stood at once they were booked', async () => {
    const contact = await owner.post('contact/save', { displayName: 'Nima', category: cast.ali.category });
    const save = (amount: number, dateTime: string) =>
      owner.post('receipt/save', receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)], { dateTime }));
    const { id } = await save(100, '2026-06-01T00:00:00');
    await save(20, '2026-05-01T00:00:00');
    await save(3, '2026-07-01T00:00:00');
    await owner.post('setting/updatePrintSetting', { showContactBalanceInReceipt: true });
    expect((await printed(owner, 'print/receipt2', { idList: [id] })).text).toContain('120 rials - Credit');
  });
});

describe('receipts and payments are refused', () => {
  beforeAll(async () => {
    // One server is enough for all cases, since each of them is refused and stores nothing. The
    // receipt with number 1 is there for the case of a number that is taken.
    await open();
    await owner.post('receipt/save', received(1, { number: 1 }));
  });
  afterAll(close);

  // Each case spoils one thing in a receipt of 100 that would be valid. The changes are functions
  // because the table is built before `beforeAll` has filled `cast`. The lines of 110 and -10 add
  // up to 100, so it is the negative amount that is refused there and not the sum.
  it.each<[string, () => object]>([
    ['Receipt-Sums-Differ', () => ({ transactions: [byBank(cast.bank, 99)] })],
    ['Receipt-Needs-Lines', () => ({ transactions: [] })],
    ['Amount-Must-Be-Above-Zero', () => ({ transactions: [byBank(cast.bank, 110), byBank(cast.bank, -10)] })],
    ['“Dollars” is in USD, not in IRR.', () => ({ transactions: [byBank(cast.dollars, 100)] })],
    ['Cash', () => ({ transactions: [{ type: ReceiptTransactionType.Cash, bank: cast.bank, amount: 100 }] })],
    ['Payer', () => ({ transactions: [byCheck(100, {})] })],
    ['Contact', () => ({ items: [{ account: role(AccountType.AccountsPayable), amount: 100 }] })],
    ['cannot be used here', () => ({ items: [{ account: role(AccountType.Inventory), amount: 100 }] })],
    ['Exchange rate', () => ({ currency: 'USD', currencyRate: 0 })],
    ['Currency', () => ({ currency: 'GBP' })],
    ['Invalid-Data', () => ({ receiptType2: ReceiptType.Expense })],
    ['Date-Outside-Fiscal-Year', () => ({ dateTime: '2025-01-01T00:00:00' })],
    ['Number-Already-Exists', () => ({ number: 1 })],
  ])('%s', async (text, change) => {
    // The text may be a code, a part of a message or the label of the field at fault, so it is
    // looked for anywhere after the status and without regard to case.
    expect(await refusal(owner, 'receipt/save', received(100, change()))).toMatch(new RegExp(`^400 .*${text}`, 'i'));
  });
});
