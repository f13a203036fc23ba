/*
 * Tests of the account calls run one after another on a single test server, mostly through the
 * owner's client. What one test adds to the chart is still there for the next, so they work with
 * different account names. Entries go straight into the ledger with `post`, because the subject
 * here is what happens to booked lines when accounts move, merge or are refused. Where a balance
 * must follow such a change, the test reads it back by a call and then expects 0 from
 * `rebuildSums`.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { AccountType, DetailType, DocumentType, MainAccountType, TransactionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { type Account, accountOf } from '../../kinds/account';
import { post } from '../../ledger/posting';
import { rebuildSums } from '../../ledger/sums';
import { type TestServer, testServer } from '../../testing';

let server: TestServer;
beforeAll(async () => (server = await testServer()));
afterAll(() => server.close());

it('the chart grows, moves and merges, and its paths and balances follow', async () => {
  const { owner, db } = server;
  const chart: Account[] = await owner.get('account/list');
  expect(new Set(chart.map(({ accountType }) => accountType)).size).toBe(41);
  const byName = (name: string) => chart.find((account) => account.name === name)!;
  // Id 0 makes the save create an account. The detail type lets a booked line name a contact
  // through its `detailId`, which the balance checks below depend on.
  const add = (name: string, parentId: number): Promise<Account> =>
    owner.post('account/save', { id: 0, name, parentId, detailType: DetailType.Contact, entryType: 3 });

  const loans = await add('وام‌ها', byName('دارایی‌های جاری').id);
  const staff = await add('وام کارکنان', loans.id);
  // Level 4 is the account itself below the three names in its path.
  expect(staff).toMatchObject({ level: 4, parentPath: 'دارایی‌ها : دارایی‌های جاری : وام‌ها' });

  // One save renames the parent and moves it to another main group. The child is not sent along,
  // yet its path and main group must change, which is why the server rearranges the chart after
  // saving.
  await owner.post('account/save', { ...loans, name: 'وام', parentId: byName('بدهی‌های جاری').id });
  expect(await owner.get(`account/get/${staff.id}`)).toMatchObject({
    parentPath: 'بدهی‌ها : بدهی‌های جاری : وام',
    mainAccountType: MainAccountType.Liabilities,
  });

  const receivables = byName('دارایی‌های جاری');
  // A move to another main group is refused when the account or anything below it is a system
  // account. The inventory account fails by itself, the heading because of what it has in its
  // branch.
  for (const account of [chart.find(({ accountType }) => accountType === AccountType.Inventory)!, receivables]) {
    const moved = await owner.send('POST', 'account/save', { ...account, parentId: byName('هزینه‌ها').id });
    expect(moved.body).toBe('Account-Group-Is-Fixed');
  }

  const { id: category } = (await owner.get('category/list/3'))[0];
  const contact = await owner.post('contact/save', { displayName: 'Ali', category: { id: category } });
  const lines = [
    { accountId: staff.id, type: TransactionType.Debit, amount: 70, detailId: contact.id },
    { accountId: accountOf(db, AccountType.SalesVat), type: TransactionType.Credit, amount: 70 },
  ];
  const year = { number: 1, startDate: '2026-03-21', endDate: '2027-03-20' };
  const entry = { type: DocumentType.Normal, date: '2026-04-01', description: 'Loan', lines };
  post({ db, business: { currency: 'IRR' }, year }, entry);
  expect((await owner.send('DELETE', `account/delete/${staff.id}`)).body).toBe('Account-In-Use');
  // Nothing is booked on the parent itself. Deletion looks for children before it looks for use,
  // so the child decides the answer.
  expect((await owner.send('DELETE', `account/delete/${loans.id}`)).body).toBe('Account-Has-Children');

  // A loan is no part of what a contact owes in trade, until it is merged into the receivables.
  expect((await owner.get(`contact/get/${contact.id}`)).balance).toBe(0);
  const receivable = accountOf(db, AccountType.AccountsReceivable);
  // `mainId` is the account that remains and `accountId` the one that disappears into it.
  const merge = { mainId: receivable, accountId: staff.id };
  // A member to whom the contact is closed can't move what was booked on it.
  const clerk = server.member(Permission.Accounts_Save, Permission.Accounts_Delete, Permission.Contact_Category_Limit);
  // The clerk has both rights that a merge demands, so it is the contact limit that stops the
  // call. This check runs before the transaction, and the owner can send the same body afterwards.
  expect((await clerk.send('POST', 'account/merge', merge)).body).toBe('Record-Partly-Closed');
  await owner.post('account/merge', merge);
  expect((await owner.get(`contact/get/${contact.id}`)).balance).toBe(70);
  // A form that was opened before goes on with the account that remains.
  const salesman = await owner.post('salesman/save', { name: 'Reza', expenseAccount: staff });
  // `staff` was read before the merge and still carries the old id. As a reference it is led to
  // the remaining account, whereas saving the merged account itself is refused below with the name
  // of that account.
  expect(salesman.expenseAccount.id).toBe(receivable);
  await owner.post('salesman/delete', [salesman.id]);
  expect((await owner.send('POST', 'account/save', staff)).body).toContain('«حساب‌های دریافتنی»');
  expect(rebuildSums(db)).toBe(0);
  // The merge deleted the row of its one child, so the parent may go now.
  await owner.delete(`account/delete/${loans.id}`);
});

it('keeps a loan that names its bank apart from the money in it', async () => {
  const { owner, db } = server;
  const liabilities = accountOf(db, AccountType.AccountsPayable);
  const { parentId } = await owner.get(`account/get/${liabilities}`);
  const body = { id: 0, name: 'Bank loans', parentId, detailType: DetailType.Bank, entryType: 3 };
  const loans: Account = await owner.post('account/save', body);
  const bank = await owner.post('bank/save', { name: 'Lender', currency: 'IRR' });
  // Both lines name the same bank and the same amount. They differ in the account: one holds the
  // money, the other the debt.
  const at = (accountId: number, type: TransactionType) => ({ accountId, type, amount: 100, detailId: bank.id });
  const lines = [at(accountOf(db, AccountType.Bank), TransactionType.Debit), at(loans.id, TransactionType.Credit)];
  const year = { number: 1, startDate: '2026-03-21', endDate: '2027-03-20' };
  const entry = { type: DocumentType.Normal, date: '2026-04-01', description: 'Loan', lines };
  post({ db, business: { currency: 'IRR' }, year }, entry);
  const held = async () => [
    (await owner.get(`bank/get/${bank.id}`)).balance,
    (await owner.post('report/getBankTransactions', { id: bank.id })).length,
  ];
  // The debit of 100 counts, while the credit on an account among the liabilities stays out of
  // both the balance and the report.
  expect(await held()).toEqual([100, 1]);

  // Money that is blocked there is still the business's own.
  const { parentId: assets } = await owner.get(`account/get/${accountOf(db, AccountType.Bank)}`);
  // Now both lines stand among the assets: 100 - 100 = 0, and the report shows two rows. The save
  // has to sum the records' own balances again, as no entry changed.
  await owner.post('account/save', { ...loans, parentId: assets });
  expect(await held()).toEqual([0, 2]);
  expect(rebuildSums(db)).toBe(0);
});

it('two accounts below one parent have different names', async () => {
  const { owner } = server;
  const [top, other] = (await owner.get('account/list')).filter(({ parentId }: any) => parentId === 0);
  const named = (name: string, parent: { id: number }, id = 0) => ({
    id,
    name,
    parentId: parent.id,
    detailType: DetailType.Account,
  });
  const { id } = await owner.post('account/save', named('Kiosk', top));
  // Names are compared in folded form, so a different case makes no new name.
  expect((await owner.send('POST', 'account/save', named('kiosk', top))).body).toBe('Account-Exists');
  await owner.post('account/save', named('Kiosk', other));
  // An account may change the case of its own name, because the search for a namesake leaves out
  // its own id.
  await owner.post('account/save', named('KIOSK', top, id));

  const [left, right] = [
    await owner.post('account/save', named('Left', top)),
    await owner.post('account/save', named('Right', top)),
  ];
  const [own, moved] = [
    await owner.post('account/save', named('Fuel', left)),
    await owner.post('account/save', named('fuel', right)),
  ];
  const merge = { mainId: left.id, accountId: right.id };
  // Merging the parents would bring both fuel accounts below one of them. The answer names the one
  // that would move. Once those two are merged, the same request passes.
  expect((await owner.send('POST', 'account/merge', merge)).body).toContain('«fuel»');
  await owner.post('account/merge', { mainId: own.id, accountId: moved.id });
  await owner.post('account/merge', merge);
});

it('a default account stays one of contacts, and cannot vanish in a heading', async () => {
  const { owner, db } = server;
  const chart: Account[] = await owner.get('account/list');
  const heading = chart.find(({ name }) => name === 'دارایی‌های جاری')!;
  const body = { id: 0, name: 'پیش‌دریافت', parentId: heading.id, detailType: DetailType.Contact, entryType: 3 };
  const advances: Account = await owner.post('account/save', body);
  const refusal = async (path: string, body: object) => (await owner.send('POST', path, body)).body;

  const bank = { salesReceiptAccount: { id: accountOf(db, AccountType.Bank) } };
  expect(await refusal('setting/updateAccountSettings', bank)).toBe('Default-Account-Needs-Contact');
  await owner.post('setting/updateAccountSettings', { salesReceiptAccount: { id: advances.id } });
  // Nothing is booked on this account. Being named in the settings is enough to fix its detail
  // type.
  const other = { ...advances, detailType: DetailType.Nothing };
  expect(await refusal('account/save', other)).toBe('Account-Kind-Is-Fixed');

  const group: Account = await owner.post('account/save', { ...body, name: 'گروه', entryType: 0 });
  const merge = { mainId: group.id, accountId: advances.id };
  expect(await refusal('account/merge', merge)).toBe('Account-Takes-No-Entries');
  // The group still takes no entries. Clearing the setting leaves nothing that names the account,
  // and then it may merge into the group.
  await owner.post('setting/updateAccountSettings', { salesReceiptAccount: null });
  await owner.post('account/merge', merge);
});
