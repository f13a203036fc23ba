/*
 * Calls the server directly, without a browser, and times reading before writing. Lists and the
 * trial balance come first, on the untouched data; then documents are saved one after another,
 * memory is read while they still exist, and they are deleted. The order matters, since saving
 * adds to the data that the reports read.
 */
import type { ChildProcess } from 'node:child_process';
import { AccountType, DocumentStatus, TransactionType } from '../../common/enums';
import type { LargeData } from '../../server/demo/large';
import { connect, time } from './calls';
import { memoryOf, tell } from './figures';

/** Measures the running server with a large business. */
export async function measureServer(url: string, server: ChildProcess, { headers }: LargeData): Promise<void> {
  const { call, close } = connect(url, headers);
  try {
    const page = { take: 20, requireTotalCount: true, sort: [{ selector: 'displayName' }] };
    const filters: [string, unknown][] = [
      ['a page of 100,000 contacts, by role', ['isCustomer', '=', true]],
      ['… whose name holds a word', ['displayName', 'contains', 'ابزار']],
      ['… of one category and city', [['category.name', '=', 'مشتریان'], 'and', ['city', '=', 'شیراز']]],
    ];
    for (const [name, filter] of filters)
      tell(name, await time(() => call('contact/list', { ...page, filter })), 'ms', 20);

    // The documents saved further down are dated within this range, so the trial balance has to be
    // timed before them.
    const scope = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
    const stages = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: false };
    const trialBalance = () => call('report/getTrialBalance', { ...scope, ...stages });
    tell('the trial balance over 1,000,000 journal lines', await time(trialBalance), 'ms', 15);

    const accounts = await call<{ id: number; accountType: AccountType }[]>('account/list');
    // Takes the first account of that type, so the ids need not be known. Without such an account
    // this throws.
    const accountOf = (role: AccountType) => ({ id: accounts.find(({ accountType }) => accountType === role)!.id });
    const { data: contacts } = await call<{ data: { id: number }[] }>('contact/list', { take: 50 });
    // What is given as more is added to the line, such as the contact that only the receivable
    // line carries.
    const line = (role: AccountType, type: TransactionType, amount: number, more = {}) => ({
      account: accountOf(role),
      type,
      currencyAmount: amount,
      ...more,
    });
    const saved: number[] = [];
    const count = 1000;
    const from = performance.now();
    for (let i = 0; i < count; i++) {
      // Goes round the fetched contacts: with 50 of them, document 50 takes the first one again.
      const contact = { id: contacts[i % contacts.length].id };
      // Debit and credit stay equal for every i: with i = 7, 1,100,007 stands against 1,000,007 +
      // 100,000. Each saving is awaited before the next begins, as with a single client.
      const { id } = await call<{ id: number }>('document/save', {
        id: 0,
        dateTime: '2026-10-01T00:00:00',
        description: 'Service',
        status: DocumentStatus.Approved,
        transactions: [
          line(AccountType.AccountsReceivable, TransactionType.Debit, 1_100_000 + i, { contact }),
          line(AccountType.FreightRevenue, TransactionType.Credit, 1_000_000 + i),
          line(AccountType.SalesVat, TransactionType.Credit, 100_000),
        ],
      });
      saved.push(id);
    }
    // Saving 1000 documents in 1600 ms gives 625 a second.
    tell('documents saved in a second by one client', (count * 1000) / (performance.now() - from), '', 500, false);
    tell('memory with that business open', memoryOf(server), 'MB', 300);
    // The measurements that run after this one use the same server, so the added documents are
    // taken out again.
    await call('document/delete', saved);
  } finally {
    close();
  }
}
