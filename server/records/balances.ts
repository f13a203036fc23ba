import type { Permission } from '../../common/permission';
import '../ledger/sums';
import { amountOf } from '../ledger/units';
import { figure, type ReadScope } from './fields';

/** What is booked on a record in the open year, or in the newest one; it stands ready in the books' summary. */
function booked(
  column: 'debit' | 'credit' | 'balance' | 'currencyBalance',
  right: Permission | null,
  currency: (row: { currency?: string }, scope: ReadScope) => string = (_, { business }) => business.currency,
) {
  return figure({
    sql: (id) =>
      `ifnull((SELECT ${column} FROM recordBalance WHERE year = ? AND detailId = ${id} AND accountId = 0), 0)`,
    // Hidden in the SQL itself, by a year that has no sums: else filters and sorts would give it away.
    values: (scope) => [maySee(scope, right) ? shownYear(scope) : -1],
    convert: (units, row, scope) => amountOf(units, currency(row, scope)),
  });
}

/** The year whose figures master data shows: the open one, or the newest. */
export function shownYear({ db, year }: ReadScope): number {
  if (year) return year.number;
  return db.get<{ number: number }>('SELECT number FROM financialYear ORDER BY startDate DESC LIMIT 1')?.number ?? 0;
}

function maySee({ member }: ReadScope, right: Permission | null): boolean {
  return right === null || !member || member.owner || member.permissions.has(right);
}

/** The balance of a contact; above zero the contact owes us. */
export const balances = {
  debit: booked('debit', null),
  credit: booked('credit', null),
  balance: booked('balance', null),
};

/** The balance of a bank account, cash desk or petty cash; 0 for those who may not see its report. */
export const holderBalances = (right: Permission) => ({
  debit: booked('debit', right),
  credit: booked('credit', right),
  balance: booked('balance', right),
  currencyBalance: booked('currencyBalance', right, ({ currency }) => currency!),
});
