/*
 * Runs cheques through their whole life against a real test server: a receipt or payment brings
 * one, steps move it, and undoing takes it back. Most cases make a cheque of their own with
 * `bring` or `checkIn`, act through the HTTP API and then compare the state and the journal lines,
 * which `booked` gives as texts such as "Bank 100". The server, its owner and the cast of
 * contacts, banks and cash desk are shared by all cases. A case must therefore put back what it
 * changes in the cast, and must not count on an empty database.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { AccountType, CheckStatus, DocumentType, ReceiptType, TransactionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { accountOf } from '../../kinds/account';
import { post } from '../../ledger/posting';
import { printed } from '../../print/testing';
import { readBusiness, readYears } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { checkPlace, writeCheck } from './check';
import { type BookScope, roleOf } from './money-lines';
import { addTreasury, booked, byBank, byCheck, bySpending, day, receiptBody, refusal } from './testing';

let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addTreasury>>;

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  cast = await addTreasury(server);
});
afterAll(() => server.close());

const { Normal, Deposited, Cleared, Refunded, Spent } = CheckStatus;
type Area = 'receivedCheck' | 'paidCheck';

/**
 * Saves a receipt from Ali, or a payment to him, of 100 with one cheque of 100 in it, and returns
 * the saved record beside the cheque as the server knows it. `more` alters the record and `check`
 * the cheque; the latter is spread last, so it can also replace the payer or the bank.
 */
async function bring(area: Area, more = {}, check = {}) {
  const [side, party] =
    area === 'paidCheck' ? (['payment', { payBank: cast.bank }] as const) : (['receipt', { payer: cast.ali }] as const);
  const record = await owner.post(
    `${side}/save`,
    receiptBody(side, cast.ali, 100, [byCheck(100, { ...party, ...check })], more),
  );
  return { record, check: record.transactions[0].check };
}

/**
 * Passes a received cheque on to Sara, while it came from Ali. As the two differ, a wrong party in
 * the booked lines shows up.
 */
const spend = (check: { id: number }, more = {}) =>
  owner.post('payment/save', receiptBody('payment', cast.sara, 100, [bySpending(check)], more));
/**
 * Holds more than a single step reads: deposit and clear take the bank, the refund of a spent or
 * written cheque takes the contact. A test that wants another holder must set `bank` to null, or
 * the request names two.
 */
const told = (checkId: number, more = {}) => ({
  checkId,
  dateTime: day,
  bank: cast.bank,
  contactId: cast.sara.id,
  ...more,
});
/**
 * Relies on the documents being listed with the newest last, so that the last one belongs to the
 * step just taken.
 */
const lastBooked = async (area: Area, id: number) =>
  booked(server, (await owner.get(`${area}/getDocuments/${id}`)).at(-1));
const statusOf = async ({ id }: { id: number }) => (await owner.get(`receivedCheck/get/${id}`)).status;

/** The steps by which a cheque comes into each state. */
const ways: Record<Area, Partial<Record<CheckStatus, string[]>>> = {
  receivedCheck: {
    [Normal]: [],
    [Deposited]: ['deposit'],
    [Cleared]: ['clear'],
    [Refunded]: ['refund'],
    [Spent]: ['spend'],
  },
  paidCheck: { [Normal]: [], [Cleared]: ['clear'], [Refunded]: ['refund'] },
};

/**
 * Makes a new cheque on every call, so a case can leave its cheque in whatever state it likes.
 * Spending is no step of the cheque itself but the saving of a payment, and so it takes a
 * different route from the others.
 */
async function checkIn(area: Area, status: CheckStatus) {
  const { check } = await bring(area);
  for (const step of ways[area][status]!)
    await (step === 'spend' ? spend(check) : owner.post(`${area}/${step}`, told(check.id)));
  return check.id as number;
}

/**
 * The full list of allowed moves, with debits positive and credits negative. It serves two tests:
 * the first walks every row, the second expects a refusal for each pair of step and state that has
 * no row here. A new move must therefore be added here, or the second test fails.
 */
const table: [Area, step: string, from: CheckStatus, to: CheckStatus, lines: string[]][] = [
  ['receivedCheck', 'deposit', Normal, Deposited, ['ChecksInCollection 100', 'NotesReceivable -100']],
  ['receivedCheck', 'clear', Normal, Cleared, ['Bank 100', 'NotesReceivable -100']],
  ['receivedCheck', 'clearDeposit', Deposited, Cleared, ['Bank 100', 'ChecksInCollection -100']],
  ['receivedCheck', 'refund', Normal, Refunded, ['AccountsReceivable 100', 'NotesReceivable -100']],
  ['receivedCheck', 'refund', Spent, Refunded, ['AccountsReceivable 100', 'AccountsPayable -100']],
  ['paidCheck', 'clear', Normal, Cleared, ['NotesPayable 100', 'Bank -100']],
  ['paidCheck', 'refund', Normal, Refunded, ['NotesPayable 100', 'AccountsPayable -100']],
];

describe('a cheque', () => {
  it.each(table)('%s/%s leads from state %i to %i, and back', async (area, step, from, to, lines) => {
    const id = await checkIn(area, from);
    expect((await owner.post(`${area}/${step}`, told(id))).status).toBe(to);
    expect(await lastBooked(area, id)).toEqual(lines);
    // Undoing takes back all the steps and not just the last. The cheque that went from Deposited
    // to Cleared comes back as Normal, past Deposited, and its deposit bank is emptied too. One
    // that a payment carries goes back to Spent instead.
    const undone = await owner.delete(`${area}/deleteDocuments/${id}`);
    expect(undone).toMatchObject({ status: from === Spent ? Spent : Normal, depositBank: null });
    // What remains are the documents of the records that carry the cheque: that of the receipt or
    // payment which brought it, and for a spent cheque also that of the payment which passed it
    // on.
    expect(await owner.get(`${area}/getDocuments/${id}`)).toHaveLength(from === Spent ? 2 : 1);
  });

  it('goes no other way', async () => {
    for (const area of ['receivedCheck', 'paidCheck'] as const) {
      const steps = table.filter(([of]) => of === area);
      for (const status of Object.keys(ways[area]).map(Number)) {
        const id = await checkIn(area, status);
        // Keeps the steps that have no row starting from this state. For a deposited cheque
        // `clearDeposit` drops out, and deposit, clear and refund are tried. Refund has two rows
        // and so is tried twice, which does no harm, as a refused step changes nothing.
        for (const [, step] of steps.filter(([, name]) => !steps.some((one) => one[1] === name && one[2] === status))) {
          expect(await refusal(owner, `${area}/${step}`, told(id))).toBe('400 Check-State-Has-Changed');
        }
        // Deletion is refused in every state alike, because the receipt or payment that brought
        // the cheque still carries it, and that is looked at before any of its steps is taken
        // back.
        expect(await refusal(owner, `${area}/delete/${id}`, undefined, 'DELETE')).toBe('400 Check-Is-Carried');
      }
    }
    // The state would allow this step, but the cheque is a received one. The side is compared when
    // the cheque is looked up, so the answer is that it was not found.
    expect(await refusal(owner, 'paidCheck/clear', told(await checkIn('receivedCheck', Normal)))).toBe(
      '404 Check-Not-Found',
    );
  });

  it('is cleared into one holder of its currency, which bears the fee', async () => {
    const id = await checkIn('receivedCheck', Normal);
    // `told` already names a bank, so adding the cash desk makes two holders.
    expect(await refusal(owner, 'receivedCheck/clear', told(id, { cash: cast.cash }))).toBe('400 Choose-One-Holder');
    expect(await refusal(owner, 'receivedCheck/clear', told(id, { bank: cast.dollars }))).toContain('is in USD');
    // The desk takes in the full 100 and then pays the fee as a pair of lines of its own, 3 on
    // BankFees against -3 on Cash. It is left with 97, while the cheque leaves NotesReceivable
    // with its whole 100.
    await owner.post('receivedCheck/clear', told(id, { bank: null, cash: cast.cash, bankFee: 3 }));
    expect(await lastBooked('receivedCheck', id)).toEqual([
      'Cash 100',
      'NotesReceivable -100',
      'BankFees 3',
      'Cash -3',
    ]);
  });

  it('that was written is refunded to an account, or to a contact, but not to nobody', async () => {
    const id = await checkIn('paidCheck', Normal);
    // With neither an account nor a contact there is nobody to whom the money could be owed again,
    // so the field for the contact is reported as missing.
    expect(await refusal(owner, 'paidCheck/refund', told(id, { contactId: 0 }))).toMatch(/^400 .*contact/i);
    // The request still names Sara, yet the account takes precedence: the credit goes to
    // FreightExpense and not to what is payable to her.
    await owner.post('paidCheck/refund', told(id, { accountId: accountOf(server.db, AccountType.FreightExpense) }));
    expect(await lastBooked('paidCheck', id)).toEqual(['NotesPayable 100', 'FreightExpense -100']);
  });

  it('is refunded to an expense only by who may record such, or where that was paid by it', async () => {
    const { PaidCheck_Refund, Payment_Save, Payment_Expense } = Permission;
    const clerk = server.member(PaidCheck_Refund);
    const freight = accountOf(server.db, AccountType.FreightExpense);
    const fees = accountOf(server.db, AccountType.BankFees);
    const id = await checkIn('paidCheck', Normal);
    const onFreight = told(id, { contactId: 0, accountId: freight });
    // This cheque was written to Ali, so its payment has no item on freight. Without the right to
    // record expenses, nothing opens that account to the clerk.
    expect(await refusal(clerk, 'paidCheck/refund', onFreight)).toBe('401 Object-Access-Denied');
    await server.member(PaidCheck_Refund, Payment_Save, Payment_Expense).post('paidCheck/refund', onFreight);

    const { check } = await bring('paidCheck', {
      receiptType2: ReceiptType.Expense,
      items: [{ account: { id: freight }, amount: 100 }],
    });
    // Here the payment itself was booked on freight. That opens this one account to the same
    // clerk, while BankFees, on which the payment has nothing, stays closed. The refused try
    // leaves the cheque as it was, so the second can still succeed.
    const spent = { ...onFreight, checkId: check.id };
    expect(await refusal(clerk, 'paidCheck/refund', { ...spent, accountId: fees })).toBe('401 Object-Access-Denied');
    await clerk.post('paidCheck/refund', spent);
  });

  it('leaves an account at the value at which it came', async () => {
    const at = (currencyRate: number) => ({ currency: 'USD', currencyRate });
    const { record, check } = await bring('receivedCheck', at(10), { currency: 'IRR' });
    // The cheque was sent as IRR within a record in USD: the currency of the record wins.
    expect(check.currency).toBe('USD');
    const payment = await spend(check, at(12));
    // The cheque came in at 100 × 10 = 1000 and must leave NotesReceivable at that value, whatever
    // the rate of the day. Sara is paid 100 × 12 = 1200, and the 200 between them is a gain. If it
    // left at 1200, the account would keep -200 for a cheque that is gone.
    expect(booked(server, payment.document)).toEqual([
      'AccountsPayable 1200',
      'NotesReceivable -1000',
      'ExchangeGain -200',
    ]);
    // Saving the payment again at 9 books it anew: 900 are paid with a cheque worth 1000, which
    // makes a loss of 100.
    expect(booked(server, (await owner.post('payment/save', { ...payment, ...at(9) })).document)).toContain(
      'ExchangeLoss 100',
    );
    // A new rate on the receipt would change the value at which the cheque has already left, so it
    // is refused while the payment holds the cheque.
    expect(await refusal(owner, 'receipt/save', { ...record, ...at(11) })).toBe('400 Unable-To-Delete-Receipt');
    await owner.post('payment/delete', [payment.id]);
    await owner.post('receivedCheck/clear', told(check.id, { bank: cast.dollars, currencyRate: 7, bankFee: 2.4 }));
    // Once the payment is deleted the cheque is in hand and can be cleared, at 7 this time. The
    // bank gets 700 for what stood at 1000, hence a loss of 300. The fee of 2.4 dollars makes
    // 16.8, booked as 17 on both of its lines, so it has no part in the loss.
    expect(await lastBooked('receivedCheck', check.id)).toEqual([
      'Bank 700',
      'NotesReceivable -1000',
      'BankFees 17',
      'Bank -17',
      'ExchangeLoss 300',
    ]);
  });

  it('holds its receipt once it has moved on', async () => {
    const { record, check } = await bring('receivedCheck');
    const [carrying] = record.transactions;
    const withCheck = (change: object) => ({
      ...record,
      transactions: [{ ...carrying, check: { ...check, ...change } }],
    });
    // The receipt may still correct the number while the cheque is in hand, but the status sent
    // along is ignored: a state is reached by a step, which books it, and not by saving a record.
    expect(
      (await owner.post('receipt/save', withCheck({ number: '7', status: Cleared }))).transactions[0].check,
    ).toMatchObject({
      id: check.id,
      number: '7',
      status: Normal,
    });
    await owner.post('receivedCheck/deposit', told(check.id));

    // After the deposit, neither another number nor a bank transfer in place of the cheque is
    // accepted.
    for (const body of [withCheck({ number: '8' }), { ...record, transactions: [byBank(cast.bank, 100)] }]) {
      expect(await refusal(owner, 'receipt/save', body)).toBe('400 Unable-To-Delete-Receipt');
    }
    expect(await refusal(owner, 'receipt/delete', [record.id])).toBe('400 Unable-To-Delete-Receipt');
    // The number 7 is what the server already holds, so the cheque itself is unchanged and the
    // receipt can take a new description.
    await owner.post('receipt/save', { ...withCheck({ number: '7' }), description: 'Reworded' });
    // A copy that still bears the cheque's id brings a cheque of its own.
    const copy = await owner.post('receipt/save', { ...withCheck({}), id: 0, number: 0 });
    expect(copy.transactions[0].check.id).not.toBe(check.id);
    expect(await statusOf(check)).toBe(Deposited);
  });

  it.each<[Area, string[]]>([
    ['receivedCheck', []],
    ['receivedCheck', ['deposit', 'clearDeposit']],
    ['receivedCheck', ['spend']],
    ['paidCheck', ['clear']],
  ])('follows when the contact of its record is corrected: %s, after %j', async (area, steps) => {
    const { ali, sara } = cast;
    const paid = area === 'paidCheck' && { payee: ali.displayName };
    const { record, check } = await bring(area, {}, { number: 'Z-1', ...paid });
    for (const step of steps) {
      await (step === 'spend'
        ? spend(check, { description: 'For Aliens' })
        : owner.post(`${area}/${step}`, told(check.id)));
    }
    const save = `${paid ? 'payment' : 'receipt'}/save`;
    const items = [{ contact: sara, amount: 100 }];
    const [carrying] = record.transactions;
    // `isNamed` marks the name on the cheque as chosen by hand, so it has to stay Ali although the
    // item of the record now names Sara.
    const byHand = { ...record, items, transactions: [{ ...carrying, check: { ...check, isNamed: true } }] };
    // A received cheque has a contact as its payer, a written one just a text as its payee.
    const nameOf = (one: any) => one.payer?.displayName ?? one.payee;
    const kept = await owner.post(save, byHand);
    expect(nameOf(kept.transactions[0].check)).toBe('Ali');

    // Puts Ali back into the items first, so that the next save is once more a correction from Ali
    // to Sara, this time without the mark of a name given by hand.
    await owner.post(save, { ...kept, items: record.items });
    const corrected = await owner.post(save, { ...record, items, stateMark: undefined });
    expect(nameOf(corrected.transactions[0].check)).toBe('Sara');
    // Reads every line that concerns the cheque, whichever document holds it, with the text of the
    // line and of its document joined, so that a name left behind in either is found.
    const lines = server.db.all<{ detailId: number; text: string }>(
      `SELECT detailId, line.description || document.description AS text
       FROM journalLine AS line JOIN document ON document.id = documentId WHERE checkId = ?`,
      check.id,
    );
    // The pattern asks for a word end after "Ali", so "For Aliens" does not match: a blind
    // replacement of the three letters would spoil that text.
    expect(lines.filter(({ detailId, text }) => detailId === ali.id || /Ali\b/.test(text))).toEqual([]);
    // What others are called stays as it is written.
    if (steps.includes('spend')) expect(lines.map(({ text }) => text).join()).toContain('For Aliens');
  });

  it('follows also when the payee was renamed since it was written', async () => {
    const { ali, sara } = cast;
    // The payee is stored as the text "Ali". After the rename, the contact's present name no
    // longer equals it, so comparing those two would not show that the cheque was made out to this
    // contact.
    const { record } = await bring('paidCheck', {}, { payee: ali.displayName });
    const rename = (displayName: string) => owner.post('contact/save', { ...ali, stateMark: undefined, displayName });
    await rename('Ali Ltd');
    const corrected = await owner.post('payment/save', { ...record, items: [{ contact: sara, amount: 100 }] });
    // Gives the contact its old name back before anything is expected, since later cases share it
    // and a failure here would otherwise leave it renamed.
    await rename(ali.displayName);
    expect(corrected.transactions[0].check.payee).toBe('Sara');
  });

  it('stays with whom its return or a locked document names, and asks first', async () => {
    const { record, check } = await bring('receivedCheck');
    const items = [{ contact: cast.sara, amount: 100 }];
    // `refusal` gives the status and the text of the answer even when the request succeeds, which
    // is why a save that went through is matched as 200 further down.
    const correct = (more: object) => refusal(owner, 'receipt/save', { ...record, items, ...more });
    await owner.post('receivedCheck/deposit', told(check.id));
    const { id } = (await owner.get(`receivedCheck/getDocuments/${check.id}`)).at(-1);
    await owner.post('document/changeLockStatus', { idList: [id], locked: true });
    // A deposit by itself would let the name follow. Its locked document can't be reworded, so the
    // cheque keeps Ali and the user is asked beforehand.
    expect(await correct({ asksFirst: true })).toMatch(/^400 Asks-First-Check 100 stays in the name of Ali.*locked/);
    await owner.post('document/changeLockStatus', { idList: [id], locked: false });
    await owner.delete(`receivedCheck/deleteDocuments/${check.id}`);
    await owner.post('receivedCheck/refund', told(check.id));
    // A return has the same effect without any lock, since it has booked the debt on Ali.
    expect(await correct({ asksFirst: true })).toMatch(/^400 Asks-First-Check 100 was returned.*Ali/);
    // Without `asksFirst` the same correction is saved at once. The receipt then names Sara, while
    // the returned cheque stays with Ali.
    expect(await correct({})).toMatch(/^200/);
    expect((await owner.get(`receivedCheck/get/${check.id}`)).payer.id).toBe(cast.ali.id);
  });

  it.each<[Area, step: string]>([
    ['receivedCheck', 'refund'],
    ['receivedCheck', 'deposit'],
    ['paidCheck', 'refund'],
  ])('takes the right name when it is set back to open after the correction: %s after %s', async (area, step) => {
    const { ali, sara } = cast;
    const isPaid = area === 'paidCheck';
    const { record, check } = await bring(area, {}, isPaid ? { payee: ali.displayName } : {});
    await owner.post(`${area}/${step}`, told(check.id, { contactId: ali.id }));
    const [{ id }] = (await owner.get(`${area}/getDocuments/${check.id}`)).slice(-1);
    const lock = (locked: boolean) => owner.post('document/changeLockStatus', { idList: [id], locked });
    // A return keeps the old name on its own account, but a deposit does so only while its
    // document is locked. The lock is held just for the time of the correction.
    if (step === 'deposit') await lock(true);
    await owner.post(`${isPaid ? 'payment' : 'receipt'}/save`, { ...record, items: [{ contact: sara, amount: 100 }] });
    if (step === 'deposit') await lock(false);

    // With the step gone nothing ties the cheque to Ali any more, so undoing it must also bring in
    // the name that the record was given meanwhile.
    const open = await owner.delete(`${area}/deleteDocuments/${check.id}`);
    expect(open.payer?.displayName ?? open.payee).toBe('Sara');
    if (isPaid) return;
    await owner.post('receivedCheck/refund', told(check.id));
    // Covers the documents of the receipt and of the second return. A single distinct contact over
    // all their lines shows that Ali is left neither on the cheque's lines nor on the debt.
    const named = server.db.all<{ detailId: number }>(
      'SELECT DISTINCT detailId FROM journalLine JOIN document ON document.id = documentId WHERE sourceId IN (?, ?)',
      record.id,
      check.id,
    );
    expect(named).toEqual([{ detailId: sara.id }]);
  });

  it('follows when what its receipt has booked on a contact is moved to another', async () => {
    const { record, check } = await bring('receivedCheck');
    // The receipt's document has one line for the cheque and one for the contact. The latter bears
    // no cheque, so `checkId = 0` finds the account on which Ali stands.
    const { id: receivable } = server.db.get<{ id: number }>(
      'SELECT accountId AS id FROM journalLine WHERE documentId = ? AND checkId = 0',
      record.document.id,
    )!;
    // The contact is changed in the ledger here, without saving the receipt, and the payer of the
    // cheque has to follow by this way as well.
    await owner.post('document/changeTransactionsAccount', {
      srcAccountId: receivable,
      srcSubAccountId: cast.ali.id,
      dstAccountId: receivable,
      dstSubAccountId: cast.sara.id,
      documentNumbers: [(await owner.get(`document/get/${record.document.id}`)).number],
      documentReferences: [],
    });
    expect((await owner.get(`receivedCheck/get/${check.id}`)).payer.id).toBe(cast.sara.id);
  });

  it('that is locked to a former payer is owed by whom its receipt names', async () => {
    const { record, check } = await bring('receivedCheck');
    const payment = await spend(check);
    // The locked document keeps the cheque in Ali's name, so that cheque and receipt disagree once
    // the receipt names Sara.
    await owner.post('document/changeLockStatus', { idList: [payment.document.id], locked: true });
    await owner.post('receipt/save', { ...record, items: [{ contact: cast.sara, amount: 100 }] });
    // Other cases book on Ali too, so the balance is compared before and after the return and not
    // with a fixed sum. It must not move, as the debt belongs to Sara.
    const balance = async () => (await owner.get(`contact/get/${cast.ali.id}`)).balance;
    const before = await balance();
    await owner.post('receivedCheck/refund', told(check.id));
    expect(await balance()).toBe(before);
  });

  // Whose record brings or passes on the cheque for 100, the corrected record, and whom the return has booked.
  type Party = 'ali' | 'sara' | 'freight' | 'fees';
  // In each row the party in the fifth place, on whom the return is booked, is missing from
  // `after`. That absence is what calls for the question, and not the change as such.
  it.each<
    [
      string,
      Area | 'spent',
      before: [Party, number][],
      after: [Party, number][],
      told: Exclude<Party, 'fees'>,
      payee?: string,
    ]
  >([
    ['passed on', 'spent', [['sara', 100]], [['ali', 100]], 'sara'],
    ['passed on to two', 'spent', [['ali', 40], ['sara', 60]], [['ali', 100]], 'sara'], // prettier-ignore
    ['written for two', 'paidCheck', [['ali', 40], ['sara', 60]], [['ali', 100]], 'sara'], // prettier-ignore
    ['written to a name by hand', 'paidCheck', [['sara', 100]], [['ali', 100]], 'sara', 'Sara Trading'],
    ['written for an expense', 'paidCheck', [['freight', 100]], [['fees', 100]], 'freight'],
    ['received from two', 'receivedCheck', [['sara', 40], ['ali', 60]], [['sara', 100]], 'ali'], // prettier-ignore
  ])(
    'that was returned asks before whom that has booked leaves its record: %s',
    async (_, way, before, after, party, payee) => {
      const [freight, fees] = ([AccountType.FreightExpense, AccountType.BankFees] as const).map((role) => ({
        account: { id: accountOf(server.db, role) },
      }));
      const places = { ali: { contact: cast.ali }, sara: { contact: cast.sara }, freight, fees };
      const itemsOf = (items: [Party, number][]) => items.map(([name, amount]) => ({ ...places[name], amount }));
      const isExpense = party === 'freight';
      const more = { items: itemsOf(before), ...(isExpense && { receiptType2: ReceiptType.Expense }) };
      // A spent cheque comes by a plain receipt, and the items under test go into the payment that
      // passes it on. In the other ways they belong to the record that brings the cheque.
      const brought = await bring(way === 'spent' ? 'receivedCheck' : way, way === 'spent' ? {} : more, { payee });
      const record = way === 'spent' ? await spend(brought.check, more) : brought.record;
      const area = way === 'spent' ? 'receivedCheck' : way;
      // With 0 the refund falls back to a contact; an expense has none, so it names the account
      // that the payment was booked on.
      const accountId = isExpense ? freight.account.id : 0;
      await owner.post(`${area}/refund`, told(brought.check.id, { accountId }));

      const save = `${way === 'receivedCheck' ? 'receipt' : 'payment'}/save`;
      const correct = () => refusal(owner, save, { ...record, items: itemsOf(after), asksFirst: true });
      const name = { ali: 'Ali', sara: 'Sara', freight: '.*' }[party];
      expect(await correct()).toMatch(
        new RegExp(`^400 Asks-First-Check 100 was returned.* stays booked on ${name}\\.`),
      );
      // Once the return is undone, the very same correction passes without a question, because
      // nothing is booked on the party that leaves.
      await owner.delete(`${area}/deleteDocuments/${brought.check.id}`);
      expect(await correct()).toMatch(/^200/);
    },
  );

  it('moves in the order of its days', async () => {
    const [april, june] = ['2026-04-20T00:00:00', '2026-06-10T00:00:00'];
    const { record, check } = await bring('receivedCheck');
    const early = /latest entry for check 100 is of/;
    // The receipt is dated later than 20 April, and a cheque can't be deposited or spent before
    // the day it came.
    expect(await refusal(owner, 'receivedCheck/deposit', told(check.id, { dateTime: april }))).toMatch(early);
    const spending = receiptBody('payment', cast.sara, 100, [bySpending(check)], { dateTime: april });
    expect(await refusal(owner, 'payment/save', spending)).toMatch(early);
    await owner.post('receivedCheck/deposit', told(check.id, { dateTime: june }));
    // The deposit of 10 June is now the latest entry, so clearing on the usual day, which was fine
    // before, comes too early.
    expect(await refusal(owner, 'receivedCheck/clearDeposit', told(check.id))).toMatch(early);
    const dated = (dateTime: string) => ({ ...record, dateTime });
    // The rule holds from the other end as well: the receipt can't move past the step that follows
    // it. 11 June is refused and 10 June accepted, so both may fall on the same day.
    expect(await refusal(owner, 'receipt/save', dated('2026-06-11T00:00:00'))).toMatch(/has an entry of/);
    await owner.post('receipt/save', dated(june));

    const { check: passedOn } = await bring('receivedCheck');
    const payment = await spend(passedOn);
    await owner.post('receivedCheck/refund', told(passedOn.id, { dateTime: june }));
    // The payment that spent a cheque is bound by the return in the same way as the receipt by the
    // deposit.
    const moved = (dateTime: string) => refusal(owner, 'payment/save', { ...payment, dateTime });
    expect(await moved('2026-06-11T00:00:00')).toMatch(/has an entry of/);
    expect(await moved(june)).toMatch(/^200/);
  });

  it('is spent once, and is in hand again when its payment drops it', async () => {
    const { record, check } = await bring('receivedCheck');
    // Both lines name the same cheque, so the second finds it already spent by the first, and the
    // whole payment is refused.
    const twice = receiptBody('payment', cast.sara, 200, [bySpending(check), bySpending(check)]);
    expect(await refusal(owner, 'payment/save', twice)).toContain('no longer in hand');
    const payment = await spend(check);
    expect(payment.transactions[0].check).toMatchObject({ status: Spent, spentContact: 'Sara' });
    expect(await owner.get(`receivedCheck/getReceipts/${check.id}`)).toMatchObject([
      { receipt: { id: record.id }, isPayment: false },
      { receipt: { id: payment.id }, isPayment: true },
    ]);

    await owner.post('receivedCheck/refund', told(check.id));
    expect(await refusal(owner, 'payment/delete', [payment.id])).toBe('400 Unable-To-Delete-Receipt');
    // Undoing the return leads back to Spent, as the payment still carries the cheque. It comes
    // into hand only when the payment replaces it by a bank transfer.
    await owner.delete(`receivedCheck/deleteDocuments/${check.id}`);
    await owner.post('payment/save', { ...payment, transactions: [byBank(cast.bank, 100)] });
    expect(await statusOf(check)).toBe(Normal);
  });

  it('with which the year opened in collection comes back into hand by a document', async () => {
    const { db } = server;
    const [year] = readYears(db, '');
    // The opening is written with direct calls and not through a request, so the scope that a
    // request would bring is put together by hand.
    const scope: BookScope = {
      db,
      year,
      business: readBusiness(db, ''),
      user: { id: 0 },
      language: 'en',
      log: () => {},
      member: null,
    };
    // The cheque starts as Deposited without any deposit step behind it. Its 100 stand on
    // ChecksInCollection only through the opening document, which belongs to the opening and not
    // to the cheque.
    const opening = { sourceType: DocumentType.Opening, sourceId: 0, receiptDate: day, depositBank: cast.bank };
    const check = writeCheck(scope, byCheck(100, { payer: cast.ali }).check, {
      ...opening,
      paidCheck: false,
      currency: 'IRR',
      status: Deposited,
    });
    const lines = [
      { ...checkPlace(db, check, Deposited), type: TransactionType.Debit, amount: 100 },
      { ...roleOf(db, AccountType.OpeningCapital, cast.sara.id), type: TransactionType.Credit, amount: 100 },
    ];
    post(scope, { type: DocumentType.Opening, date: year.startDate, description: '', lines });

    // The first round undoes a cheque that has no step at all, the second one that was returned in
    // between. Both must end with the same document, which moves the 100 from collection back into
    // hand.
    for (const step of ['refund', 'deposit']) {
      await owner.delete(`receivedCheck/deleteDocuments/${check.id}`);
      expect(await lastBooked('receivedCheck', check.id)).toEqual(['NotesReceivable 100', 'ChecksInCollection -100']);
      await owner.post(`receivedCheck/${step}`, told(check.id));
    }
  });

  it('is taken back only after a question if somebody has gone on with it since it was read', async () => {
    const { check } = await bring('receivedCheck');
    await owner.post('receivedCheck/deposit', told(check.id));
    const lastEntry = async () => (await owner.send('GET', 'receivedCheck/list2')).headers['ledgora-last-entry'];
    const undo = (entry: unknown) => `receivedCheck/deleteDocuments/${check.id}?lastEntry=${entry}`;
    // The mark is read before the cheque is cleared, so it is out of date by the time of the undo.
    // A freshly read one lets the same request through.
    const old = await lastEntry();
    await owner.post('receivedCheck/clearDeposit', told(check.id));
    expect(await refusal(owner, undo(old), undefined, 'DELETE')).toMatch(/^400 Changed-Since-.+ \(owner\)$/);
    await owner.delete(undo(await lastEntry()));
    expect(await statusOf(check)).toBe(Normal);
  });

  it('goes on only after a question if a colleague has given it another amount since', async () => {
    const { check, record } = await bring('receivedCheck');
    const entry = (await owner.send('GET', 'receivedCheck/list2')).headers['ledgora-last-entry'];
    // The cheque stays Normal, so its state alone would allow the clearing. Only the mark read
    // before the change tells that the owner saw 100 and not 150.
    const transactions = [{ ...record.transactions[0], amount: 150, check: { ...check, amount: 150 } }];
    const colleague = server.member(Permission.Receipt_View, Permission.Receipt_Save, Permission.Receipt_Contact);
    await colleague.post('receipt/save', { ...record, transactions, items: [{ contact: cast.ali, amount: 150 }] });
    const step = `receivedCheck/clear?lastEntry=${String(entry)}`;
    expect(await refusal(owner, step, told(check.id))).toMatch(/^400 Changed-Since-/);
  });

  it('is known by its number to a receipt that is saved again after a lost answer', async () => {
    const { check, record } = await bring('receivedCheck');
    await owner.post('receivedCheck/deposit', told(check.id));
    // With id 0 the cheque looks like a new one, as it would to a client that was never told its
    // id. It must be recognised as the deposited cheque, or the receipt would seem to drop it and
    // be refused.
    const transactions = [{ ...record.transactions[0], check: { ...check, id: 0 } }];
    const again = await owner.post('receipt/save', { ...record, description: 'For May', transactions });
    expect([again.description, again.transactions[0].check.id]).toEqual(['For May', check.id]);
  });

  it('takes a step that was corrected after a lost answer in place of the first try', async () => {
    const { check } = await bring('receivedCheck');
    // Sends without the checks of `owner.post`, because some of the answers expected here are
    // refusals whose text is read.
    const send = (path: string, more = {}) =>
      server.app.inject({
        method: 'POST',
        url: `/api/receivedCheck/${path}`,
        headers: owner.headers,
        payload: told(check.id, more),
      });
    const documents = async () => (await owner.get(`receivedCheck/getDocuments/${check.id}`)).length;
    const before = await documents();
    // Each step is sent twice, the second time with a mark of its own, the mark of the lost try
    // and a new reference. The first document is taken back before the corrected one is booked, so
    // four requests leave two documents.
    for (const step of ['deposit', 'clearDeposit']) {
      await send(`${step}?requestMark=${step}`);
      const corrected = await send(`${step}?requestMark=${step}2&lostMarks=${step}`, { reference: step });
      // Also holds after the second round: the reference of a clearing is stored apart, and taking
      // back its first try returns the cheque to Deposited with the deposit's details untouched.
      expect(corrected.json()).toMatchObject({ depositBankReference: 'deposit' });
    }
    expect(await documents()).toBe(before + 2);
    // The cheque has since been cleared, so it is no longer as the lost deposit left it. Nothing
    // is taken back, and a deposit is not possible from Cleared.
    expect((await send('deposit?requestMark=a&lostMarks=deposit')).body).toBe('Check-State-Has-Changed');
    // A step on another cheque takes nothing back: somebody else has taken that one there.
    const { check: other } = await bring('receivedCheck');
    await owner.post('receivedCheck/deposit', told(other.id));
    const late = await send('deposit?requestMark=b&lostMarks=deposit', { checkId: other.id });
    expect(late.body).toBe('Check-State-Has-Changed');
    // Nor does one on a cheque that somebody else has set back and taken to another bank.
    const { check: moved } = await bring('receivedCheck');
    await send('deposit?requestMark=c', { checkId: moved.id });
    await owner.delete(`receivedCheck/deleteDocuments/${moved.id}`);
    const bank = await owner.post('bank/save', { name: 'Elsewhere', currency: 'IRR' });
    await owner.post('receivedCheck/deposit', told(moved.id, { bank }));
    // The cheque is Deposited again, as after the lost try, but at another bank. Comparing the
    // status alone would take back a deposit that this request did not make.
    const again = await send('deposit?requestMark=d&lostMarks=c', { checkId: moved.id, reference: 'again' });
    expect(again.body).toBe('Check-State-Has-Changed');
    // The same once more is not told as done either.
    expect((await send('deposit?requestMark=c', { checkId: moved.id })).body).toMatch(/^Changed-Since-.+ \(owner\)$/);
  });

  it('in hand is offered to who writes payments; others and the steps are not', async () => {
    for (const area of ['receivedCheck', 'paidCheck'] as const) await bring(area);
    const clerk = server.member(Permission.Payment_Save, Permission.Payment_Contact);
    const { data } = await clerk.post('receivedCheck/list', {});
    // The cases before have left cheques in many states, and this clerk has no right to view
    // cheques as such, so the list holds just those that a payment could pass on.
    expect(new Set(data.map(({ status }: { status: number }) => status))).toEqual(new Set([Normal]));
    expect(await clerk.post('paidCheck/duplicateNumber', { number: '100' })).toBe(true);
    // An earlier case gave the number 7 to a received cheque. It doesn't count as a duplicate
    // among the written ones.
    expect(await clerk.post('paidCheck/duplicateNumber', { number: '7' })).toBe(false);
    for (const path of ['paidCheck/list', 'receivedCheck/clear']) {
      expect(await refusal(clerk, path, told(data[0].id))).toBe('401 Object-Access-Denied');
    }
  });

  it.each([
    ['whose receipt is a colleague’s', [Permission.Receipt_Contact_Limit]],
    ['of another project', [Permission.Project_Documents_Limit]],
    ['of a contact that is closed to the member', [Permission.Contact_Category_Limit]],
  ])('%s is not shown, moved or spent', async (_, limits) => {
    const { check } = await bring('receivedCheck');
    const { Receipt_Save, Receipt_Contact, Payment_Save, Payment_Contact } = Permission;
    const { ReceivedCheck_View, ReceivedCheck_Clear, ReceivedCheck_DeleteDocuments } = Permission;
    // The clerk has every right that the requests below need, so a refusal can come only from the
    // limit under test.
    const clerk = server.member(
      Receipt_Save,
      Receipt_Contact,
      Payment_Save,
      Payment_Contact,
      ReceivedCheck_View,
      ReceivedCheck_Clear,
      ReceivedCheck_DeleteDocuments,
      ...limits,
    );
    const shown = await clerk.get('receivedCheck/list2');
    expect(shown.map(({ id }: { id: number }) => id)).not.toContain(check.id);
    // The answer is the same as for an id that does not exist, so it doesn't tell the clerk that
    // there is such a cheque.
    expect(await refusal(clerk, 'receivedCheck/clear', told(check.id))).toBe('404 Check-Not-Found');
    expect(await refusal(clerk, `receivedCheck/deleteDocuments/${check.id}`, undefined, 'DELETE')).toBe(
      '404 Check-Not-Found',
    );
    const paid = receiptBody('payment', cast.sara, 100, [bySpending(check)]);
    // Depending on the limit, the contact who is paid may be closed to the clerk as well, so
    // either of the two may be the one reported.
    expect(await refusal(clerk, 'payment/save', paid)).toMatch(/(Check|Contact)-Not-Found/);
  });

  it('names whom it was spent to only for members who may see that contact', async () => {
    const [root] = await owner.get('category/list/3');
    const customers = await owner.post('category/save/3', { id: 0, name: 'Customers', parentId: root.id });
    const payer = await owner.post('contact/save', { displayName: 'Nora', category: customers });
    const { transactions } = await owner.post(
      'receipt/save',
      receiptBody('receipt', payer, 100, [byCheck(100, { payer })]),
    );
    await spend(transactions[0].check);
    const clerk = server.member(Permission.ReceivedCheck_View, Permission.Contact_Category_Limit);
    // Opens just the category of Nora, the payer. Sara, to whom the cheque was passed on, lies
    // outside it, so the cheque is listed but the name of its receiver is left empty.
    const limitations = JSON.stringify([{ type: 'CT', codes: [customers.path] }]);
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, clerk.userId);
    expect(await clerk.get('receivedCheck/list2')).toMatchObject([
      { payer: { displayName: 'Nora' }, spentContact: '' },
    ]);
  });

  it.each([
    ['receivedCheck', 'receivesCheckList', 4],
    ['paidCheck', 'paidCheckList', 2],
  ] as const)('is printed in the list of %s by tab and filters', async (area, tableId, tab) => {
    // Brings two cheques and keeps the first, the only one that is then cleared. Both match the
    // grid's filter, so it takes the tab to tell them apart.
    const [cleared] = [await bring(area, {}, { number: 'X1' }), await bring(area, {}, { number: 'X2' })];
    await owner.post(`${area}/clear`, told(cleared.check.id));
    const [name, code] = area === 'paidCheck' ? ['payBank.name', 'payBank.code'] : ['payer.displayName', 'payer.code'];
    const gridOptions = {
      // One condition can't tell that the column is searched for codes, too.
      filter: [{ field: name, operation: '', value: '0001' }],
      gridFilter: [['number', 'contains', 'X'], 'and', [[name, 'contains', '0001'], 'or', [code, 'contains', '0001']]],
    };
    const { texts } = await printed(owner, `print/${area}sList`, {
      tab,
      gridOptions,
      tableSetting: defaultTableSetting(tableId),
    });
    // Looks for cells with the numbers X1 or X2: two would mean that the tab was ignored, none
    // that a filter was misread.
    expect(texts[0].filter((text) => /X\d/.test(text))).toHaveLength(1);
  });
});
