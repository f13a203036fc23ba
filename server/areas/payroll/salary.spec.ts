/*
 * Checks payrolls through requests to one test server: what they book, when they ask back, who may
 * see them, how they print, and what becomes of them when accounts are merged. Server, contacts
 * and accounts are shared, so the tests work on the same books one after another. `body` builds
 * the request from which they start. Tests that store a payroll delete it at the end, since one
 * left behind would turn up in a later list or raise the question about a month already recorded.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { AccountType, DetailType, ReceiptType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { unpackRows } from '../../../common/reports/packed-rows';
import { payroll } from '../../../common/texts/payroll';
import { accountOf } from '../../kinds/account';
import { readLines } from '../../ledger/posting';
import { exported, printed } from '../../print/testing';
import { type TestServer, testServer } from '../../testing';
import { addTreasury, booked, byBank, day, receiptBody, refusal } from '../treasury/testing';

let server: TestServer;
let cast: Awaited<ReturnType<typeof addTreasury>>;
beforeAll(async () => {
  server = await testServer();
  cast = await addTreasury(server);
});
afterAll(() => server.close());

/**
 * Accounts are found by the first text of their key. One that a test has renamed isn't found until
 * its old name is back.
 */
const named = (key: keyof typeof payroll) =>
  server.db.get<{ id: number }>('SELECT id FROM account WHERE name = ?', payroll[key][0])!;

/** Ali is left 1,020; Sara only pays a fine. */
function body(more = {}, otherAccounts = {}) {
  // `more` replaces whole fields of the payroll, even `rows`, while `otherAccounts` changes single
  // entries of the setting.
  const [wages, overtime] = [named('Wages'), named('Overtime')];
  const fines = { id: accountOf(server.db, AccountType.OtherRevenue) };
  const setting = {
    items: [wages, overtime],
    deductions: [fines],
    employerPortionOfInsuranceAccount: named('EmployerPortionOfInsurance'),
    insurancePayableAccount: named('InsurancePayable'),
    payrollTaxesPayableAccount: named('PayrollTaxesPayable'),
    employeesLoanAccount: named('EmployeesLoan'),
    oppositeSideAccountDebit: { id: accountOf(server.db, AccountType.AccountsReceivable) },
    oppositeSideAccountCredit: { id: accountOf(server.db, AccountType.AccountsPayable) },
    ...otherAccounts,
  };
  // Ali's net pay is 1,000 + 200 − 50 − 100 − 30 = 1,020; the employer's 70 doesn't touch it. Sara
  // has only the fine, so hers is −40.
  const fixed = { employerPortionOfInsurance: 70, employeePortionOfInsurance: 50, loan: 30, tax: 100 };
  const rows = [
    { contact: cast.ali, amounts: { [wages.id]: 1000, [overtime.id]: 200 }, ...fixed, note: 'Well done' },
    { contact: cast.sara, amounts: { [fines.id]: 40 } },
  ];
  return { id: 0, dateTime: day, description: 'May', setting, rows, ...more };
}

it('books each row balanced, writes the same document anew, and takes it along when deleted', async () => {
  const { owner } = server;
  const saved = await owner.post('salary/save', body());
  // Debits are above zero, credits below, and each row adds up to zero. Ali's lines come first:
  // 1,000 + 200 + 70 = 1,270 against 120 + 100 + 30 + 1,020, where 120 is the 70 and the 50 of
  // insurance together. Amounts of zero make no line, so Sara has only two.
  expect(booked(server, saved.document)).toEqual([
    'General 1000',
    'General 200',
    'General 70',
    'General -120',
    'General -100',
    'General -30',
    'AccountsPayable -1020',
    'AccountsReceivable 40',
    'OtherRevenue -40',
  ]);
  const [ali, sara] = [cast.ali.id, cast.sara.id];
  // Places 5 to 7 are Ali's loan, Ali's payable and Sara's receivable, which must bear the person
  // as well as the account.
  expect(
    readLines(server.db, saved.document.id)
      .map(({ detailId }) => detailId)
      .slice(5, 8),
  ).toEqual([ali, ali, sara]);

  // Only Sara's row is sent back. The document must stay the same one while its lines shrink to
  // her two.
  const again = await owner.post('salary/save', { ...saved, rows: saved.rows.slice(1) });
  expect([again.document, booked(server, again.document).length]).toEqual([saved.document, 2]);
  // Saved later but dated earlier, so the list must go by date and not by the order of saving.
  const before = await owner.post('salary/save', body({ dateTime: '2026-04-01T00:00:00' }));
  const latestFirst = [{ id: saved.id, description: 'May' }, { id: before.id }];
  expect(await owner.post('salary/list', {})).toMatchObject(latestFirst);
  await owner.post('salary/delete', [saved.id, before.id]);
  expect(readLines(server.db, saved.document.id)).toEqual([]);
});

it('names the account to which its lines were moved, for all of its people alike', async () => {
  const { owner } = server;
  const saved = await owner.post('salary/save', body());
  const { number } = await owner.get(`document/get/${saved.document.id}`);
  const [payable, receivable] = [AccountType.AccountsPayable, AccountType.AccountsReceivable] as const;
  const move = (details: number[]) =>
    refusal(owner, 'document/changeTransactionsAccount', {
      srcAccountId: accountOf(server.db, payable),
      srcSubAccountId: details[0],
      dstAccountId: accountOf(server.db, receivable),
      dstSubAccountId: details[1],
      documentNumbers: [number],
      documentReferences: [],
    });
  // A payroll has one account for all its employees, so Ali's line can't move alone while Sara
  // stands in the same payroll.
  expect(await move([cast.ali.id, 0])).toBe('400 Lines-Follow-Record');
  expect(await move([0, 0])).toContain('200');
  // Saving writes the lines anew from the payroll's setting, so they land on the receivable
  // account only if the move changed the setting too.
  const again = await owner.post('salary/save', await owner.get(`salary/get/${saved.id}`));
  expect(booked(server, again.document)).toContain('AccountsReceivable -1020');
  await owner.post('salary/delete', [saved.id]);
});

it('asks before it takes back more of a loan than is owed, or records a month once more', async () => {
  const { owner } = server;
  // Ali is lent 30 and the first payroll takes 30 back, which leaves 0 and raises no question. The
  // second would bring the loan to −30, so he is said to owe only 0.
  const lend = receiptBody('payment', cast.ali, 30, [byBank(cast.bank, 30)]);
  const items = [{ contact: cast.ali, account: named('EmployeesLoan'), amount: 30 }];
  await owner.post('payment/save', { ...lend, receiptType2: ReceiptType.Unknown, items });
  const asking = body({ asksFirst: true });
  const first = await owner.post('salary/save', asking);
  expect(await refusal(owner, 'salary/save', asking)).toMatch(
    /^400 Asks-First-Recorded as “May” before, too: Ali, Sara\nAli owes only 0 on the account “وام کارکنان”/,
  );
  // Who has agreed to it is not asked again.
  const second = await owner.post('salary/save', body());
  // For a stored payroll neither question comes up: its loan is no higher than the stored 30, and
  // only new ones are compared with earlier payrolls of the same words.
  await owner.post('salary/save', { ...second, asksFirst: true });
  await owner.post('salary/delete', [first.id, second.id]);
});

it('asks when somebody comes to stand in several rows', async () => {
  const { owner } = server;
  const rows = [cast.ali, cast.sara, cast.ali].map((contact) => ({ contact, tax: 1 }));
  expect(await refusal(owner, 'salary/save', body({ rows, asksFirst: true }))).toMatch(/^400 Asks-First-.*: Ali$/);
  const stored = await owner.post('salary/save', body({ rows }));
  // Two rows of Ali's are stored already, and only more than those would be asked about.
  await owner.post('salary/save', { ...stored, asksFirst: true });
  await owner.post('salary/delete', [stored.id]);
});

it('refuses what it could not book, and who may not see salaries', async () => {
  // The missing payable account is refused only because Ali has net pay to book on it. The row
  // without amounts fails because it would yield no line at all.
  for (const [sent, text] of [
    [body({ description: '' }), /Description/],
    [body({ rows: [] }), /Salary-Needs-Rows/],
    [body({ rows: [{ contact: cast.ali }] }), /Salary-Row-Needs-Amount/],
    [body({ rows: [{ contact: cast.ali, tax: -1 }] }), /Tax/],
    [body({ dateTime: '2030-01-01T00:00:00' }), /Date-Outside/],
    [body({}, { oppositeSideAccountCredit: null }), /Net pay payable/],
    [body({}, { insurancePayableAccount: { id: accountOf(server.db, AccountType.Bank) } }), /^400/],
  ] as const) {
    expect(await refusal(server.owner, 'salary/save', sent)).toMatch(text);
  }
  expect(await refusal(server.member(Permission.Document_View), 'salary/list', {})).toMatch(/^401/);
});

it('is only there for members who may see all of its people', async () => {
  const { id } = await server.owner.post('salary/save', body());
  const listed = async (...limits: Permission[]) =>
    (await server.member(Permission.Salary_Save, ...limits).post('salary/list', {})).map((row: any) => row.id);
  // The right alone shows the payroll. With the limit to contact categories added, the list is
  // empty: a payroll isn't shown in part.
  expect([await listed(), await listed(Permission.Contact_Category_Limit)]).toEqual([[id], []]);
  await server.owner.post('salary/delete', [id]);
});

it('tells who reads documents and ledgers no single salary, but the sums', async () => {
  const { owner } = server;
  const { id, document } = await owner.post('salary/save', body());
  const { Contact_Card_Link, Document_View, Reports_11, Reports_12, Reports_16, Reports_22, Salary_Save } = Permission;
  const stages = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: false };
  const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0, ...stages };
  const read = async (...more: Permission[]) => {
    const clerk = server.member(
      Contact_Card_Link,
      Document_View,
      Reports_11,
      Reports_12,
      Reports_16,
      Reports_22,
      ...more,
    );
    const ledger = await clerk.post('report/getTransactions', { ...year, accountId: named('Wages').id, detailId: 0 });
    const lines: any[] = unpackRows(ledger);
    const ofAli = { ...year, detailType: DetailType.Contact, detailId: cast.ali.id };
    const loan = { ...ofAli, accountId: named('EmployeesLoan').id };
    const link = { contactId: cast.ali.id, days: 1, showOtherAccounts: true };
    const { key } = await clerk.post('contact/getContactCardKey', link);
    // The card is fetched without signing in, yet what it shows depends on the rights of the clerk
    // who took its key.
    const { card } = (await server.app.inject({ url: `/api/public/contact/${key}` })).json();
    const told = [await clerk.post('document/list', {}), await clerk.post('report/journal1', year), lines];
    return {
      status: (await clerk.send('GET', `document/get/${document.id}`)).statusCode,
      isNamed: told.map((one) => JSON.stringify(one).includes('May')),
      wages: lines.map(({ amount }) => amount),
      onAli: [
        (await clerk.post('report/subAccountBalances', ofAli)).length,
        unpackRows(await clerk.post('report/getTransactions', loan)).length > 0,
        card.otherAccounts.length > 0,
      ],
    };
  };
  // The document is answered as if it didn't exist, and the payroll's description appears nowhere.
  // Wages are still told as a sum, here 1,000 because only Ali has any. On Ali himself one balance
  // is left: `closedWages` hides the accounts payrolls book on him, except for what he owes and is
  // owed.
  expect(await read()).toEqual({
    status: 404,
    isNamed: [false, false, false],
    wages: [1000],
    onAli: [1, false, false],
  });
  expect(await read(Salary_Save)).toEqual({
    status: 200,
    isNamed: [true, true, true],
    wages: [1000],
    onAli: [2, true, true],
  });
  await owner.post('salary/delete', [id]);
});

it('prints and exports a payroll that was never saved, whatever its accounts are called', async () => {
  const { owner } = server;
  // Built before any renaming, as `body` finds the accounts by name.
  const salary = body();
  const wages = await owner.get(`account/get/${named('Wages').id}`);
  const listWith = async (name: string) => {
    await owner.post('account/save', { ...wages, stateMark: undefined, name });
    return (await printed(owner, 'print/salary', { salary, tableSetting: defaultTableSetting('salary') })).text;
  };
  // After the name come wages, overtime, other earnings, deductions, the employee's insurance,
  // tax, loan, net pay and the employer's insurance. In the second print overtime moves up to the
  // first place, the second is left at 0, and the 1,000 goes to the others.
  expect(await listWith('Shifts')).toMatch(/Shifts.*Ali \| 1,000 \| 200 \| 0 \| 0 \| 50 \| 100 \| 30 \| 1,020 \| 70/s);
  // It is then among those that are summed up under this name.
  expect(await listWith('Other allowances')).toMatch(/Ali \| 200 \| 0 \| 1,000 \| 0 \| 50/);
  // The next test looks for the account by its old name.
  await listWith(wages.name);
  const slips = (showNote: boolean) =>
    printed(server.owner, 'print/payroll', { salary, idList: [], title: 'Spring', showNote });
  const { texts } = await slips(true);
  expect([texts.length, texts[0].join(' ')]).toEqual([2, expect.stringMatching(/Spring.*Well done.*1,020/)]);
  expect((await slips(false)).text).not.toMatch(/Well done/);
  expect((await exported(server.owner, 'export/salary', { salary })).flat()).toContain(
    `${payroll.Overtime[0]} (rials)`,
  );
});

it('keeps the amounts of accounts that were merged, also of a deduction with what is paid', async () => {
  const { owner } = server;
  const wages = await owner.get(`account/get/${named('Wages').id}`);
  const add = (name: string) => owner.post('account/save', { ...wages, id: 0, code: '', name });
  const [nights, absence] = [await add('Nights'), await add('Absence')];
  const rows = [
    { contact: cast.ali, amounts: { [wages.id]: 1000, [nights.id]: 200 } },
    { contact: cast.sara, amounts: { [absence.id]: 40 } },
  ];
  const accounts = { items: [wages, nights], deductions: [absence] };
  const { id, document } = await owner.post('salary/save', body({ rows }, accounts));
  for (const { id: accountId } of [nights, absence]) await owner.post('account/merge', { mainId: wages.id, accountId });
  const merged = await owner.get(`salary/get/${id}`);
  expect(merged.setting).toMatchObject({ items: [{ id: wages.id }], deductions: [] });
  // Ali's 1,000 and 200 become 1,200. Sara's 40 was a deduction and now stands among the earnings,
  // so it turns into −40 to keep its effect on her pay.
  expect(merged.rows.map(({ amounts }: any) => amounts[wages.id])).toEqual([1200, -40]);
  await owner.post('salary/save', { ...merged, description: 'June' });
  // Sara's −40 is booked as a negative debit on wages, and the 40 she owes balances it.
  expect(booked(server, document).sort()).toEqual([
    'AccountsPayable -1200',
    'AccountsReceivable 40',
    'General -40',
    'General 1200',
  ]);
  await owner.post('salary/delete', [id]);
});
