/*
 * Runs the journal document routes against a test server and checks what they answer, what they
 * refuse and how balances follow. Each test starts with a new server, one bank and one contact,
 * which the helpers build into a balanced two-line draft. Refusals are compared as status and text
 * in one string. The later tests add members with fewer rights or with limits, and the last group
 * works with amounts near the largest whole number that a double holds exactly.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  AccessLimitationType,
  AccountType,
  DocumentStatus,
  DocumentType,
  TransactionType,
  UserType,
} from '../../../common/enums';
import { overruling } from '../../../common/overruled';
import { Permission } from '../../../common/permission';
import { unpackRows } from '../../../common/reports/packed-rows';
import { accountOf } from '../../kinds/account';
import { post } from '../../ledger/posting';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addOrigin } from './document';

/**
 * Set anew before each test, so they are still undefined while the describe blocks are being
 * collected. Whatever reads them has to run inside a test.
 */
let server: TestServer;
let owner: TestClient;
let bankId: number;
let contactId: number;

// The contact needs a category, so the first one that the server lists is taken. Starting from a
// new server is also what lets the tests expect fixed numbers, such as 1 for the first document.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  const { id: category } = (await owner.get('category/list/3'))[0];
  bankId = (await owner.post('bank/save', { name: 'Bank', currency: 'IRR', active: true })).id;
  contactId = (await owner.post('contact/save', { displayName: 'Ali', category: { id: category } })).id;
});
afterEach(() => server.close());

const { Debit, Credit } = TransactionType;
/**
 * The extra fields are spread last, so they can replace the currency and its amount as well as add
 * a bank or contact. The account id is looked up in the current server's database at the time of
 * the call.
 */
const line = (role: AccountType, type: TransactionType, amount: number, more = {}) => ({
  account: { id: accountOf(server.db, role as never) },
  type,
  amount,
  currencyAmount: amount,
  currency: 'IRR',
  ...more,
});
/**
 * Money that comes in from the contact: the bank is debited and the receivable credited with the
 * same amount, so the document balances.
 */
const received = (amount = 500) => [
  line(AccountType.Bank, Debit, amount, { bank: { id: bankId } }),
  line(AccountType.AccountsReceivable, Credit, amount, { contact: { id: contactId } }),
];
/**
 * With id 0 it is a new document, and with number 0 the server picks the number. What is passed in
 * replaces whole fields, so given transactions take the place of the default pair.
 */
const draft = (more = {}) => ({
  id: 0,
  number: 0,
  dateTime: '2026-05-01T00:00:00',
  description: 'Received',
  status: DocumentStatus.Draft,
  transactions: received(),
  ...more,
});
/**
 * Uses send to get the status and the body of a refused call as one text, which shows both the
 * code and the message key.
 */
const refusal = async (client: TestClient, path: string, body: unknown) => {
  const { statusCode, body: text } = await client.send('POST', path, body);
  return `${statusCode} ${text}`;
};

describe('journal documents', () => {
  it('answer what was saved, and every balance follows', async () => {
    const saved = await owner.post('document/save', draft());
    // The contact is credited, so its balance goes below zero: balances are debit minus credit.
    expect(saved).toMatchObject({
      number: 1,
      reference: 1,
      dateTime: '2026-05-01T00:00:00',
      debit: 500,
      isManual: true,
      transactions: [
        { amount: 500, account: { accountType: AccountType.Bank }, bank: { name: 'Bank' }, contact: null },
        { type: Credit, bank: null, contact: { displayName: 'Ali', balance: -500 } },
      ],
    });
    // The saved answer is sent back with other lines. The bank then stands at 80 and not at 580,
    // so a change takes back what the document had booked before.
    const changed = await owner.post('document/save', { ...saved, transactions: received(80) });
    expect(changed).toMatchObject({ id: saved.id, number: 1, debit: 80 });
    expect((await owner.get('bank/list'))[0].balance).toBe(80);

    await owner.post('document/delete', [saved.id]);
    expect((await owner.get(`contact/get/${contactId}`)).balance).toBe(0);
    // The history goes with the document. The rejected call is turned into text, so that the
    // status can be looked for in it.
    expect((await owner.get(`document/history/${saved.id}`).catch(String)) as string).toContain('404');
  });

  it('are refused with the row that is wrong', async () => {
    const [first] = received();
    const withoutContact = line(AccountType.AccountsReceivable, Credit, 500);
    const fault = (transactions: object[], more = {}) =>
      refusal(owner, 'document/save', draft({ transactions, ...more }));
    // Rows are counted from 0, so the second line is row 1. The document is a draft here, so a
    // draft doesn't excuse a missing contact.
    expect(await fault([first, withoutContact])).toBe('400 Transaction-1-Contact-Required');
    // Balance and content are demanded of approved documents, and the status is therefore set in
    // these two cases.
    expect(await fault([first], { status: DocumentStatus.Approved })).toBe('400 Document-Not-Balanced');
    expect(await fault([], { status: DocumentStatus.Approved })).toBe('400 Document-Is-Empty');
    // One day past the end of the fiscal year, which is 2027-03-20.
    expect(await fault(received(), { dateTime: '2027-03-21T00:00:00' })).toBe('400 Date-Outside-Fiscal-Year');
    expect(await fault(received(), { id: 987_654 })).toBe('404 Document-Not-Found');
  });

  it('change, move and go only while they are unlocked and written by hand', async () => {
    const { id, ...saved } = await owner.post('document/save', draft());
    await owner.post('document/changeLockStatus', { idList: [id], locked: true });
    expect(await refusal(owner, 'document/save', { ...saved, id })).toBe('400 Document-Is-Locked');
    expect(await refusal(owner, 'document/delete', [id])).toBe('400 Document-Is-Locked');

    // Posted straight into the ledger and not through the save route, which makes it an automatic
    // document with a source behind it.
    const entry = { type: DocumentType.Normal, date: '2026-05-02', description: 'Receipt', sourceId: 77 };
    const accountId = accountOf(server.db, AccountType.BankFees);
    const lines = [Debit, Credit].map((type) => ({ accountId, type, amount: 5 }));
    const year = { number: 1, startDate: '2026-03-21', endDate: '2027-03-20' };
    const automatic = post({ db: server.db, business: { currency: 'IRR' }, year }, { ...entry, lines });
    // Tells how a source id of this document type becomes a reference object. The handwritten
    // document has no source and answers null below.
    addOrigin(DocumentType.Normal, null, (_, sourceId) => ({ type: 'receipt', id: sourceId }));
    expect(await owner.get(`document/getReferenceObject/${automatic}`)).toEqual({ type: 'receipt', id: 77 });
    expect(await owner.get(`document/getReferenceObject/${id}`)).toBeNull();
    // Unlocked again, so that only the automatic document can stop the deletion that follows.
    await owner.post('document/changeLockStatus', { idList: [id], locked: false });
    // All or none: the first one is still there.
    expect(await refusal(owner, 'document/delete', [id, automatic])).toMatch(/^400 سند 2: سند خودکار/);
    expect(await refusal(owner, 'document/save', draft({ id: automatic }))).toBe('400 Document-Is-Automatic');
    const books = { db: server.db, business: { currency: 'IRR' }, year };
    // This one is posted by the ledger too, yet it may be deleted by hand. It differs from the one
    // above in its type and in having no source.
    const revaluation = post(books, { type: DocumentType.Exchange, date: '2026-05-02', description: '', lines });
    await owner.post('document/delete', [id, revaluation]);
  });

  it('are listed by filter and numbered by date, while their references stay', async () => {
    // The later date is saved first and so takes number 1, and the earlier one number 2. Sorting
    // swaps the numbers, while the references stay 2 and 1 in order of date.
    const later = await owner.post('document/save', draft({ dateTime: '2026-08-01T00:00:00', description: 'دوم' }));
    const earlier = await owner.post('document/save', draft({ dateTime: '2026-04-01T00:00:00', description: 'اول' }));
    await owner.post('document/sortDocuments', {});
    // The two conditions each match one document, so both must come back, in order of their new
    // numbers.
    const page = await owner.post('document/list', {
      filter: [['id', '=', later.id], 'or', ['description', 'contains', 'اول']],
      sort: [{ selector: 'number' }],
      requireTotalCount: true,
    });
    expect(page.totalCount).toBe(2);
    expect(page.data.map(({ id }: { id: number }) => id)).toEqual([earlier.id, later.id]);
    expect(page.data.map(({ reference }: { reference: number }) => reference)).toEqual([
      earlier.reference,
      later.reference,
    ]);

    // Who had it open meanwhile changes no number.
    expect(await owner.post('document/save', { ...earlier, description: 'یکم' })).toMatchObject({ number: 1 });
    await owner.post('document/save', { ...later, description: 'Theirs' });
    // The other save in between has made the copy stale. The overruling mark lets it be saved all
    // the same, and its number is still the one from sorting.
    const mine = { ...later, description: 'دوم', stateMark: overruling(later.stateMark) };
    expect(await owner.post('document/save', mine)).toMatchObject({ number: page.data[1].number, description: 'دوم' });

    const { id, number } = page.data[1];
    await owner.post('document/changeLockStatus', { idList: [id], locked: true });
    // Dated after the locked document, it can be numbered without touching that one, so this sort
    // goes through. The next draft, of 2026-04-02, would push the locked one from 2 to 3, and the
    // sort is refused as a whole.
    await owner.post('document/save', draft({ dateTime: '2027-01-01T00:00:00' }));
    await owner.post('document/sortDocuments', {});
    await owner.post('document/save', draft({ dateTime: '2026-04-02T00:00:00' }));
    expect(await refusal(owner, 'document/sortDocuments', {})).toBe('400 Sorting-Renumbers-Locked');
    expect(await owner.get(`document/get/${id}`)).toMatchObject({ number });
    // What was deleted before a locked one has left a gap, which stays.
    const all = (await owner.post('document/list', { sort: [{ selector: 'number' }] })).data;
    // By number, the first is the one of 2026-04-01 and the last the one of 2026-04-02, which was
    // added last. The locked document keeps number 2 with nothing before it.
    await owner.post('document/delete', [all[0].id, all.at(-1).id]);
    await owner.post('document/save', draft({ dateTime: '2026-12-01T00:00:00' }));
    await owner.post('document/save', draft({ dateTime: '2026-04-03T00:00:00' })); // It fills the gap.
    await owner.post('document/sortDocuments', {});
    // By date, the last three are the locked one of August, then December, then January. They must
    // run on as 2, 3 and 4, while the one of 2026-04-03 has taken number 1.
    const last = (await owner.post('document/list', { sort: [{ selector: 'dateTime' }] })).data.slice(-3);
    expect(last.map((one: { number: number }) => one.number)).toEqual([number, number + 1, number + 2]);
    await owner.post('document/changeLockStatus', { idList: [id], locked: false });
  });

  it('keep both amounts of a line in another currency, whose rate must have been entered', async () => {
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'EUR,USD' });
    const { id: euros } = await owner.post('bank/save', { name: 'Euros', currency: 'EUR', active: true });
    // The rate of 5,000,000 used below fits these lines: 12.1 EUR times 5,000,000 is 60,500,000
    // IRR. Both lines carry the same amount in the books' currency, so the document balances
    // although the currencies differ.
    const exchange = (currency: string) => [
      line(AccountType.Bank, Debit, 60_500_000, { bank: { id: euros }, currency, currencyAmount: 12.1 }),
      line(AccountType.Bank, Credit, 60_500_000, { bank: { id: bankId } }),
    ];
    // The business does allow USD, but the bank on row 0 is kept in EUR.
    expect(await refusal(owner, 'document/save', draft({ transactions: exchange('USD') }))).toBe(
      '400 Transaction-0-Invalid-Currency',
    );
    const unrated = draft({ transactions: exchange('EUR') });
    expect(await refusal(owner, 'document/save', unrated)).toContain('EUR');
    const currencyConversionTable = { items: [{ from: 'EUR', to: 'IRR', rate: 5_000_000 }] };
    const saved = await owner.post('document/save', draft({ transactions: exchange('EUR'), currencyConversionTable }));
    expect(saved).toMatchObject({
      currencyConversionTable,
      transactions: [{ amount: 60_500_000, currencyAmount: 12.1 }, {}],
    });
    // What is stored stays as it is, whatever rates are left; its lines tell the rate that it had.
    const changed = { ...saved, description: 'Euros', currencyConversionTable: null };
    expect(await owner.post('document/save', changed)).toMatchObject({ currencyConversionTable });
    // The bank keeps two balances, one in the books' currency and one in its own.
    expect(await owner.get(`bank/get/${euros}`)).toMatchObject({ balance: 60_500_000, currencyBalance: 12.1 });
  });

  it('move their lines to another account, which takes over the balances', async () => {
    const saved = await owner.post('document/save', draft());
    const { id, number } = saved;
    const before = (await owner.get('bank/list'))[0].balance;
    const other = await owner.post('bank/save', { name: 'Other', currency: 'IRR', active: true });
    const bank = accountOf(server.db, AccountType.Bank);
    // Source and target are the same account, and only the bank below it changes.
    const move = { srcAccountId: bank, srcSubAccountId: bankId, dstAccountId: bank, dstSubAccountId: other.id };
    const documents = { documentNumbers: [number], documentReferences: [] };
    // Number and reference point to the same document, which still counts once. The entries that
    // match nothing come back as unchanged, numbers before references.
    const typed = { documentNumbers: [number, 9999], documentReferences: [saved.reference, 8888] };
    expect(await owner.post('document/changeTransactionsAccount', { ...move, ...typed })).toEqual({
      count: 1,
      unchanged: [9999, 8888],
    });
    // The move has changed the document since it was answered, so saving the old copy is refused.
    expect(await refusal(owner, 'document/save', { ...saved, description: 'Mine' })).toMatch(/^400 Saved-Meanwhile-/);
    expect((await owner.get(`bank/get/${bankId}`)).balance).toBe(before - 500);
    expect((await owner.get(`document/get/${id}`)).transactions[0].bank.name).toBe('Other');

    // Moving from banks to payables would leave the lines with a bank where a contact belongs.
    const toContacts = { ...move, dstAccountId: accountOf(server.db, AccountType.AccountsPayable), dstSubAccountId: 0 };
    const refused = await refusal(owner, 'document/changeTransactionsAccount', { ...toContacts, ...documents });
    expect(refused).toBe('400 Account-Kinds-Differ');
    // A mistyped number is no success.
    const nothing = { ...move, documentNumbers: [9999], documentReferences: [] };
    expect(await refusal(owner, 'document/changeTransactionsAccount', nothing)).toBe('400 No-Lines-To-Move');

    // Among several, the refusal says which of them keeps the others from moving.
    const locked = await owner.post('document/save', draft());
    await owner.post('document/changeLockStatus', { idList: [locked.id], locked: true });
    // A source of 0 takes in lines of whichever bank. That is needed here, because the first
    // document now stands on the other bank and the locked one still on the first.
    const several = { ...move, srcSubAccountId: 0, documentNumbers: [number, locked.number], documentReferences: [] };
    const held = `400 سند ${locked.number}: این سند قفل است.`;
    expect(await refusal(owner, 'document/changeTransactionsAccount', several)).toContain(held);

    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'EUR' });
    const euros = await owner.post('bank/save', { name: 'Euros', currency: 'EUR', active: true });
    // The lines are taken from the bank to which the first move brought them. The refusal names
    // the target bank, its currency EUR and the currency IRR of the lines.
    const toEuros = { ...move, srcSubAccountId: other.id, dstSubAccountId: euros.id, ...documents };
    expect(await refusal(owner, 'document/changeTransactionsAccount', toEuros)).toBe(
      '400 واحد پول «Euros» EUR است، نه IRR.',
    );
  });

  it('name a closed record to a limited member, and let him or her neither change nor move what stands on it', async () => {
    const shown = await owner.post('bank/save', { name: 'Shown', currency: 'IRR', active: true });
    const both = [
      line(AccountType.Bank, Debit, 70, { bank: shown }),
      line(AccountType.Bank, Credit, 70, { bank: { id: bankId } }),
    ];
    const saved = await owner.post('document/save', draft({ transactions: both }));
    const { Document_View, Document_Save, Document_Delete, Document_Lock, Accounts_Save, Bank_Limit } = Permission;
    // The clerk holds the rights for all the calls below, so what refuses them is the limit to one
    // bank and not a missing permission.
    const rights = [Document_View, Document_Save, Document_Delete, Document_Lock, Accounts_Save];
    const clerk = server.member(...rights, Bank_Limit);
    server.limit(clerk, { [AccessLimitationType.Bank]: [shown.code] });

    const { transactions } = await clerk.get(`document/get/${saved.id}`);
    const { id, code, name, currency } = await owner.get(`bank/get/${bankId}`);
    // The bank within the limit comes as a fuller record. The other one shows just id, code, name,
    // currency and a closed mark, and no balance.
    expect(transactions.map(({ bank }: any) => bank)).toEqual([
      expect.objectContaining({ balance: 0 }),
      { id, code, name, currency, closed: true },
    ]);

    const bank = accountOf(server.db, AccountType.Bank);
    const move = { srcAccountId: bank, srcSubAccountId: bankId, dstAccountId: bank, dstSubAccountId: shown.id };
    const documents = { documentNumbers: [saved.number], documentReferences: [] };
    // The first body leaves out the line on the closed bank, which would remove it unseen. The
    // last one names no source bank and so reaches the closed one as well. Each of the five must
    // fail in the same way.
    for (const [path, body] of [
      ['save', { ...saved, transactions: [transactions[0]] }],
      ['delete', [saved.id]],
      ['changeLockStatus', { idList: [saved.id], locked: true }],
      ['changeTransactionsAccount', { ...move, ...documents }],
      ['changeTransactionsAccount', { ...move, srcSubAccountId: 0, ...documents }],
    ] as const) {
      expect(await refusal(clerk, `document/${path}`, body)).toBe('400 Record-Partly-Closed');
    }
  });

  it('tell members who are limited to some banks only the sums of the others', async () => {
    const shown = await owner.post('bank/save', { name: 'Shown', currency: 'IRR', active: true });
    const transfer = [
      line(AccountType.Bank, Debit, 70, { bank: { id: shown.id } }),
      line(AccountType.Bank, Credit, 70, { bank: { id: bankId } }),
    ];
    await owner.post('document/save', draft({ transactions: transfer }));
    const clerk = server.member(Permission.Reports_14, Permission.Bank_Limit);
    const limitations = JSON.stringify([{ type: AccessLimitationType.Bank, codes: [shown.code] }]);
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, clerk.userId);
    // Reads the lines of the bank account for the whole year as a given member. A detail of 0 asks
    // for all banks, another number for a single one.
    const lines = async (detailId: number, reader = clerk) => {
      const answer = await reader.post('report/getTransactions', {
        start: '2026-03-21T00:00:00',
        end: '2027-03-20T00:00:00',
        projectId: 0,
        accountId: accountOf(server.db, AccountType.Bank),
        detailId,
        includeOpeningDocument: true,
        includeClosingDocument: true,
        afterClosingTemporaryAccounts: false,
      });
      return unpackRows(answer);
    };
    // The line on the other bank is still there with its amount of 70, so the sums stay right, but
    // its detail is empty and its document number is 0.
    expect(await lines(0)).toMatchObject([
      { detail: `${shown.code} - Shown`, amount: 70, document: { description: 'Received' } },
      { detail: '', amount: 70, document: { number: 0 } },
    ]);
    // Asking for the closed bank by its id gives an empty list, not an error.
    expect(await lines(bankId)).toEqual([]);
    // Who may open the cards of contacts reads no bank by them.
    expect(await lines(shown.id, server.member(Permission.Reports_22))).toEqual([]);
    expect(await lines(shown.id, server.member(Permission.Reports_51))).toHaveLength(1);
  });

  it('are approved by members whose work is not invoices alone', async () => {
    const clerk = server.member(Permission.Document_Save, Permission.Document_View, Permission.Document_Limit);
    const approved = draft({ status: DocumentStatus.Approved });
    expect(await refusal(clerk, 'document/save', approved)).toBe('401 Object-Access-Denied');
    await owner.post('document/save', approved);
    const own = await clerk.post('document/save', draft());
    // The owner's approved document is missing from the list, since this limit shows the clerk
    // only documents of his or her own.
    expect((await clerk.post('document/list', {})).data).toMatchObject([{ id: own.id }]);

    // No permission is added here. The user type alone is changed, and after that the clerk's
    // draft can be approved.
    server.services.accounts.run(
      'UPDATE membership SET userType = ? WHERE userId = ?',
      UserType.Standard,
      clerk.userId,
    );
    expect(await clerk.post('document/save', { ...own, status: DocumentStatus.Approved })).toMatchObject({ status: 1 });
  });
});

describe('sums that would lose their last unit', () => {
  // Functions and not values, because the ids are set only once a test is about to run.
  const [bank, contact] = [() => ({ bank: { id: bankId } }), () => ({ contact: { id: contactId } })];
  const debit = (amount: number) => line(AccountType.Bank, Debit, amount, bank());
  const credit = (amount: number) => line(AccountType.AccountsReceivable, Credit, amount, contact());

  it('are refused on a side of a document', async () => {
    // A double is exact for whole numbers up to about 9.007e15. Here the debits add up to 18e15 +
    // 1, which rounds to 18e15 and would equal the credits, so the document would pass as balanced
    // with 1 too much on one side. Each single amount is still within the limit.
    const transactions = [debit(9e15), debit(9e15), debit(1), credit(9e15), credit(9e15)];
    const body = draft({ status: DocumentStatus.Approved, transactions });
    expect(await refusal(owner, 'document/save', body)).toBe('400 Amounts-Too-Large');
  });

  it('are refused in the turnover of the year', async () => {
    // One document of 5e15 fits, but two make 1e16 in the turnover of the year, which is beyond
    // the exact range. The second is refused although it is sound by itself.
    const first = await owner.post('document/save', draft({ transactions: received(5e15) }));
    const again = draft({ transactions: received(5e15) });
    expect(await refusal(owner, 'document/save', again)).toBe('400 Amounts-Too-Large');
    // What a document held before doesn't count against its own change.
    await owner.post('document/save', { ...again, id: first.id });
    await owner.post('document/delete', [first.id]);
  });
});
