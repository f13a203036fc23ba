/*
 * Aggregated documents are created, replaced, edited, printed and refused here over one small set
 * of booked documents. The accounts, the project and five documents are set up once, and the sums
 * are deleted before each test, so a test starts without sums but shares the books. A test that
 * books something or alters the year therefore has to undo it, or later expectations shift. Most
 * results are compared as the short texts of `outline`, which show date, accounts and signed
 * amounts.
 */
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished } from 'vitest';
import { AggregationPeriod } from '../../../common/aggregation-period';
import { DetailType, DocumentStatus, DocumentType, TransactionType } from '../../../common/enums';
import { toLatinDigits } from '../../../common/localization/digits';
import { Permission } from '../../../common/permission';
import { post, unpost } from '../../ledger/posting';
import { exported, printed } from '../../print/testing';
import { updateYear } from '../../store/business';
import { type TestClient, type TestServer, testServer, testYear } from '../../testing';

const { Debit, Credit } = TransactionType;
let server: TestServer;
let owner: TestClient;
let projectId: number;
/** "Office" stands above "Rent" and "Light"; "Fund" pays for both. */
const ids: Record<string, number> = {};

/**
 * Posts a balanced document straight to the ledger: the amount goes to the debit of one account
 * and to the credit of the payer. `more` is spread last, so it can replace the type or add a
 * project. The result is what `unpost` needs to take the document back.
 */
const book = (date: string, debit: string, amount: number, more = {}, payer = 'Fund') => {
  const books = { db: server.db, business: { currency: 'IRR' }, year: { number: 1, ...testYear } };
  const lines = [
    { accountId: ids[debit], type: Debit, amount },
    { accountId: ids[payer], type: Credit, amount },
  ];
  const { Normal: type } = DocumentType;
  return post(books, { type, status: DocumentStatus.Approved, date, description: debit, lines, ...more });
};

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  const [top] = await owner.get('account/list');
  // A parent has to come before its children, since its id is looked up in `ids` while the loop
  // runs. A name without a parent finds nothing there and goes below the first account of the
  // chart.
  for (const [name, parent] of [['Fund'], ['Office'], ['Rent', 'Office'], ['Light', 'Office'], ['Care'], ['Purse']]) {
    const account = { id: 0, name, parentId: ids[parent] ?? top.id, detailType: DetailType.Account };
    ids[name] = (await owner.post('account/save', account)).id;
  }
  projectId = (await owner.post('project/save', { title: 'Tower', active: true })).id;
  // Every amount fills a decimal place of its own, so a total tells which documents are in it: 320
  // is 20 + 300, and 54,321 is all five.
  book('2026-03-21', 'Rent', 1, { type: DocumentType.Opening });
  book('2026-03-25', 'Rent', 20);
  // The last day of the first Persian month, and the first of the second.
  book('2026-04-20', 'Light', 300, { projectId });
  book('2026-04-21', 'Rent', 4000);
  book('2026-07-01', 'Light', 50_000);
});
beforeEach(() => owner.post('documentAggregation/deleteAll', {}));
afterAll(() => server.close());

/**
 * The defaults cover the whole set of documents by months, without a project or a range of
 * numbers. The end on 10 July cuts the last month short, so its sum bears that date and not the
 * end of the month.
 */
const request = (accounts: string[], more = {}) => ({
  aggregationPeriod: AggregationPeriod.Month,
  accountIds: accounts.map((name) => ids[name]),
  documentRange: null,
  startDate: '2026-03-21T00:00:00',
  endDate: '2026-07-10T00:00:00',
  projectId: 0,
  ...more,
});
/**
 * Sorted by number, because tests pick sums by their position.
 */
const list = async () => (await owner.post('documentAggregation/list', { sort: [{ selector: 'number' }] })).data;
/** "04-20 Office 320, Fund -320" for each. */
const outline = async () =>
  Promise.all(
    (await list()).map(async ({ id }: any) => {
      const { dateTime, transactions } = await owner.get(`documentAggregation/get/${id}`);
      const lines = transactions.map(
        (line: any) => `${line.account.name} ${line.type === Debit ? '' : '-'}${line.amount}`,
      );
      return `${dateTime.slice(5, 10)} ${lines.join(', ')}`;
    }),
  );
/**
 * Returns the body of the answer, be it a refusal or a question to confirm, so that a test can
 * compare its text.
 */
const refusal = async (path: string, body: unknown, client = owner) =>
  (await client.send('POST', `documentAggregation/${path}`, body)).body;
/**
 * Numbers 2 to 5 without 4 hold 20 + 300 + 50,000 = 50,320.
 */
const range = { start: 2, end: 5, numbers: [], exceptStart: 0, exceptEnd: 0, exceptNumbers: [4] };

// The third item is a function because `projectId` gets its value in `beforeAll`, after this table
// has been read. An amount goes to the nearest chosen account at or above the booked one: with
// Office and Light chosen, Rent's 20 + 4000 lands on Office as 4020, while Light keeps its own
// 300. That case starts on 22 March, which leaves out the opening of the day before.
it.each<[string, string[], () => object, string[]]>([
  [
    'by months, the opening apart',
    ['Fund', 'Office'],
    () => ({}),
    [
      '03-21 Office 1, Fund -1',
      '04-20 Office 320, Fund -320',
      '05-21 Office 4000, Fund -4000',
      '07-10 Office 50000, Fund -50000',
    ],
  ],
  [
    'by quarters, on the nearest chosen account',
    ['Office', 'Light'],
    () => ({ aggregationPeriod: AggregationPeriod.Quarter, startDate: '2026-03-22T00:00:00' }),
    ['06-21 Office 4020, Light 300', '07-10 Light 50000'],
  ],
  [
    'a range of numbers as one',
    ['Office'],
    () => ({ aggregationPeriod: AggregationPeriod.Whole, documentRange: range }),
    ['07-10 Office 50320'],
  ],
  [
    'one project by days',
    ['Fund'],
    () => ({ aggregationPeriod: AggregationPeriod.Day, projectId }),
    ['04-20 Fund -300'],
  ],
])('sums up %s', async (_, accounts, more, expected) => {
  await owner.post('documentAggregation/create', request(accounts, more()));
  expect(await outline()).toEqual(expected);
});

it('asks before it sums up days again, and puts the new sums in the place of the old', async () => {
  await owner.post('documentAggregation/create', request(['Fund', 'Office']));
  const before = await outline();
  const again = { ...request(['Fund', 'Office']), asksFirst: true, replaces: true };
  expect(await refusal('create', again)).toMatch(/^Asks-First-/);
  // Taking out `asksFirst` is how a caller agrees: the same request then goes through without the
  // question.
  const { asksFirst, ...agreed } = again;
  await owner.post('documentAggregation/create', agreed);
  expect(await outline()).toEqual(before);
  // Other accounts keep their sums.
  await owner.post('documentAggregation/create', { ...request(['Fund']), replaces: true });
  // Replacing Fund alone may split a sum into separate documents, so the lines are compared
  // without their dates and grouping. The first six characters are the date and a space; "04-20
  // Office 320, Fund -320" becomes "Office 320" and "Fund -320".
  const lines = (sums: string[]) => sums.flatMap((sum) => sum.slice(6).split(', ')).sort();
  expect(lines(await outline())).toEqual(lines(before));
});

it.each([
  ['a lower level', ['Fund', 'Office'], ['Fund', 'Rent', 'Light']],
  ['a higher level', ['Fund', 'Rent', 'Light'], ['Fund', 'Office']],
  ['one account more', ['Fund', 'Office'], ['Fund', 'Office', 'Light']],
  ['one account less', ['Fund', 'Office', 'Light'], ['Fund', 'Office']],
])('replaces sums by those of %s', async (_, first, second) => {
  // The second choice is first summed up with nothing to replace. That outline is the measure:
  // replacing the first choice must end in the same sums as starting afresh.
  await owner.post('documentAggregation/create', request(second));
  const expected = await outline();
  await owner.post('documentAggregation/deleteAll', {});
  await owner.post('documentAggregation/create', request(first));
  const replacing = request(second, { replaces: true });
  expect(await refusal('create', { ...replacing, asksFirst: true })).toMatch(/^Asks-First-/);
  await owner.post('documentAggregation/create', replacing);
  expect(await outline()).toEqual(expected);
});

it.each(['Fund', 'Purse'])('leaves no sum of what was booked by mistake, and paid from %s', async (payer) => {
  const accounts = ['Fund', 'Rent', 'Light'];
  const byDays = { aggregationPeriod: AggregationPeriod.Day, replaces: true };
  await owner.post('documentAggregation/create', request(accounts, byDays));
  const before = await outline();
  const mistake = book('2026-05-05', 'Care', 7, {}, payer);
  // The wider choice gives the mistaken document a sum of its own on 5 May.
  await owner.post('documentAggregation/create', request([...accounts, 'Care', 'Purse'], byDays));
  expect(await outline()).toContain(`05-05 Care 7, ${payer} -7`);
  // With the document gone, nothing stands behind that sum any more. The next request chooses
  // neither Care nor Purse, yet it has to remove the sum, even where Purse paid and no chosen
  // account is in it. Taking the document back also keeps the counts of later tests right.
  unpost(server.db, mistake);
  await owner.post('documentAggregation/create', request(accounts, byDays));
  expect(await outline()).toEqual(before);
});

it('leaves the sum of other accounts alone that goes beyond the days', async () => {
  await owner.post('documentAggregation/create', request(['Rent']));
  const before = await outline();
  const july = { startDate: '2026-07-01T00:00:00', replaces: true, asksFirst: true };
  // The request would ask first, but no sum holds Light yet, so it is carried out at once and the
  // sums of Rent stay as they were.
  await owner.post('documentAggregation/create', request(['Light'], july));
  expect(await outline()).toEqual([...before, '07-10 Light 50000']);
});

it('replaces no sum that holds accounts which are not chosen', async () => {
  await owner.post('documentAggregation/create', request(['Fund', 'Office']));
  const before = await outline();
  // Office 320 contains 20 from Rent and 300 from Light. Putting Rent in its place would lose
  // Light's part, so the request is refused although it asks to replace.
  expect(await refusal('create', request(['Fund', 'Rent'], { replaces: true }))).toContain('«Office»');
  expect(await outline()).toEqual(before);
});

// The pair gives the project of the existing sum on Light and that of the new request, with 0 for
// no restriction. A question is due where both would hold the same 300: Office contains Light, but
// Rent does not.
it.each([
  ['a project', () => [0, projectId], 'Office', true],
  ['all projects', () => [projectId, 0], 'Light', true],
  ['a project on other accounts', () => [0, projectId], 'Rent', false],
])('tells first that it sums up %s besides what holds it', async (_, projects, account, asks) => {
  const [first, second] = projects();
  await owner.post('documentAggregation/create', request(['Light'], { projectId: first }));
  const answer = await refusal('create', request([account, 'Fund'], { projectId: second, asksFirst: true }));
  expect(answer.includes('بدون پروژه')).toBe(asks);
});

it.each([
  ['of a month', '2026-03-25', '2026-04-05', '1405/01/01 1405/01/31'],
  ['from the middle of a month on', '2026-04-10', '2026-07-10', '1405/01/01 1405/04/19'],
])('sums up no part %s that is summed up already, also by an older version', async (_, start, end, days) => {
  await owner.post('documentAggregation/create', request(['Fund', 'Office']));
  const before = await outline();
  // Even with `replaces` a part of a summed period is refused, since the rest of its month would
  // lose its sum.
  const part = { startDate: `${start}T00:00:00`, endDate: `${end}T00:00:00`, replaces: true };
  const refused = async () => toLatinDigits(await refusal('create', request(['Fund'], part)));
  // The answer names the days that are already taken. Its digits are turned into Latin ones first,
  // then each run of ten digits and slashes is a date. A request from 10 April on gets 1405/01/01
  // as the first day, because the sum it cuts into begins there.
  const named = async () => (await refused()).match(/[\d/]{10}/g)?.join(' ');
  expect(await named()).toBe(days);
  // Sums without a stored first day must still be recognised as covering the period.
  server.db.run('UPDATE documentAggregation SET startDate = NULL');
  expect(await named()).toMatch(/^1405/);
  expect(await outline()).toEqual(before);
});

it('counts the documents of each account', async () => {
  const accounts = await owner.get('documentAggregation/getAccounts');
  // The counts follow the order in which `ids` was filled: Fund, Office, Rent, Light, Care, Purse.
  // Office has 0, so documents of the accounts below it are not counted for it.
  const counts = Object.values(ids).map((id) => accounts.find((one: any) => one.id === id).docCount);
  expect(counts).toEqual([5, 0, 3, 2, 0, 0]);
});

it('works out numbers and totals itself, renumbers by date, and keeps a history', async () => {
  await owner.post('documentAggregation/create', request(['Fund', 'Office']));
  const [, second] = await list();
  // The description ends with the first and last number of the documents summed up, here 2 and 3.
  expect(second).toMatchObject({ number: 2, description: expect.stringMatching(/ 2 .* 3$/), debit: 320, credit: 320 });

  const transactions = [{ account: { id: ids['Rent'] }, type: Debit, amount: 7.4 }];
  const changed = { ...second, dateTime: '2026-12-01T00:00:00', debit: 1, transactions };
  // The debit of 1 that was sent is ignored. It is worked out from the line, whose 7.4 becomes 7,
  // and a sum with a debit line alone is accepted.
  expect(await owner.post('documentAggregation/save', changed)).toMatchObject({ number: 2, debit: 7, credit: 0 });
  await owner.post('documentAggregation/sortDocuments', {});
  // The changed sum now bears the latest date and gets the last number. `reference` keeps the
  // number from before, which shows the new order.
  expect((await list()).map(({ reference }: any) => reference)).toEqual([1, 3, 4, 2]);
  expect(await owner.get(`documentAggregation/history/${second.id}`)).toHaveLength(2);
});

it('refuses what is wrong, and whoever may only look', async () => {
  const first = await owner.post('documentAggregation/create', request(['Fund']));
  const reader = server.member(Permission.Document_Aggregation_View);
  // Repeats the first line with a change, so the fault sits in the second line. The messages count
  // from 0 and call it 1.
  const line = (more: object) => ({
    ...first,
    transactions: [first.transactions[0], { ...first.transactions[0], ...more }],
  });
  // Light has its first booking on 20 April, so a request up to 1 April finds nothing. The
  // deletion mixes a real sum with the id of an account and must fail as a whole, which the four
  // remaining sums confirm at the end.
  expect([
    await refusal('create', request(['Light'], { endDate: '2026-04-01T00:00:00' })),
    await refusal('create', request(['Fund'], { endDate: '2027-04-01T00:00:00' })),
    await refusal('save', { ...first, number: 2 }),
    await refusal('save', line({ account: null })),
    await refusal('save', line({ amount: -1 })),
    await refusal('delete', [first.id, ids['Fund']]),
    await refusal('deleteAll', {}, reader),
  ]).toEqual([
    'Nothing-To-Aggregate',
    'Date-Outside-Fiscal-Year',
    'Document-Number-Is-Taken',
    'Transaction-1-Invalid-Account',
    'Transaction-1-Amount-Must-Be-Greater-Than-0',
    'Document-Not-Found',
    'Object-Access-Denied',
  ]);
  expect(await list()).toHaveLength(4);
});

it('sums up no closed document alone', async () => {
  const { Document_View, Document_Limit, Document_Aggregation_Save } = Permission;
  const clerk = server.member(Document_View, Document_Limit, Document_Aggregation_Save);
  // This leaves document 2 alone. The clerk may save sums, but a document closed to the clerk
  // counts as absent; the owner's identical request then proves that the range itself holds
  // something.
  const documentRange = { ...range, end: 2, exceptNumbers: [] };
  expect(await refusal('create', request(['Fund'], { documentRange }), clerk)).toBe('Nothing-To-Aggregate');
  await owner.post('documentAggregation/create', request(['Fund'], { documentRange }));
});

it('sums up a year that is closed', async () => {
  updateYear(server.db, 1, { closed: true });
  // Registered before the expectations, so that the year is opened again even if one of them
  // fails.
  onTestFinished(() => updateYear(server.db, 1, { closed: false }));
  const first = await owner.post('documentAggregation/create', request(['Fund']));
  await owner.post('documentAggregation/delete', [first.id]);
  expect(await list()).toHaveLength(3);
});

it('prints and exports one, and the list', async () => {
  await owner.post('documentAggregation/create', request(['Fund', 'Office']));
  const [, { id }] = await list();
  const reader = server.member(Permission.Document_Aggregation_View);
  expect((await printed(owner, 'print/documentAggregation', { idList: [id] })).text).toMatch(
    /Aggregated document.*Office.*320/,
  );
  expect((await printed(owner, 'print/documentAggregationList', {})).text).toContain('54,321');
  expect((await exported(reader, 'export/documentAggregation', { id })).flat()).toContain('Office');
  // The chosen sum is the second, with 320. The 4000 belongs to the third and would appear if the
  // list of ids were ignored.
  expect((await exported(reader, 'export/documentAggregations', { idList: [id] })).flat()).not.toContain(4000);
});

it('stays within the year when that gets other days', async () => {
  await owner.post('documentAggregation/create', { ...request(['Rent']), aggregationPeriod: AggregationPeriod.Day });
  const day = ({ startDate, dateTime }: any) => [startDate, dateTime].map((one) => one.slice(5, 10));
  // Gives the latest year other first and last days, then saves the first sum just as the server
  // returns it. That save must be accepted, so the sum has to lie within the new days already.
  const move = async (startDate: string, endDate: string) => {
    const { stateMark, ...year } = (await owner.get('financialYear/list')).at(-1);
    await owner.post('financialYear/updateSetting', { ...year, startDate, endDate });
    const [first] = await list();
    await owner.post('documentAggregation/save', await owner.get(`documentAggregation/get/${first.id}`));
    return (await list()).map(day);
  };
  const { startDate, endDate } = testYear;
  const moved = await move('2026-03-24', '2026-07-01');
  // The sum of 21 March would start before the year, so its first day and its date both move to 24
  // March.
  expect(moved[0]).toEqual(['03-24', '03-24']);
  await move(startDate, endDate);
});
