import { Permission } from '../../common/permission';
import { figure, type ReadScope } from '../records/fields';
import { limitOf } from '../records/limits';
import { amountOf } from '../store/units';
import { balanceAccounts } from './account';

/** SQL: the figures of a record, for members who see only the documents of some projects. */
const overProjects = {
  debit: 'total(debit)',
  credit: 'total(credit)',
  balance: 'total(debit - credit)',
  currencyBalance: 'total(currencyBalance)',
};

/** What is booked on a record in the open year, or in the newest one. It stands ready in the books' summaries. */
function booked(
  column: keyof typeof overProjects,
  right: Permission,
  currency: (row: { currency?: string }, scope: ReadScope) => string = (_, { business }) => business.currency,
) {
  return figure({
    sql: (id) =>
      `ifnull(CASE WHEN ? THEN (
         SELECT ${overProjects[column]} FROM projectBalance
         WHERE year = ? AND detailId = +${id} AND accountId IN (SELECT value FROM json_each(?))
           AND projectId IN (SELECT project.id FROM project JOIN json_each(?) ON project.title = value)
       ) ELSE (SELECT ${column} FROM recordBalance WHERE year = ? AND detailId = ${id} AND accountId = 0) END, 0)`,
    values: (scope) => {
      // A member without the right gets the figures of a year that has no sums: were they hidden after the query,
      // filters and sorting would give them away.
      const year = maySee(scope, right) ? shownYear(scope) : -1;
      const projects = scope.member && limitOf(scope.member, Permission.Project_Documents_Limit);
      if (!projects) return [0, year, '[]', '[]', year];
      return [1, year, JSON.stringify([...balanceAccounts(scope.db)]), JSON.stringify(projects), year];
    },
    convert: (units, row, scope) => amountOf(units, currency(row, scope)),
  });
}

/** The year whose figures master data shows: the open one, or the newest. */
export function shownYear({ db, year }: Pick<ReadScope, 'db' | 'year'>): number {
  if (year) return year.number;
  return db.get<{ number: number }>('SELECT number FROM financialYear ORDER BY startDate DESC LIMIT 1')?.number ?? 0;
}

const maySee = ({ member }: Pick<ReadScope, 'member'>, right: Permission): boolean =>
  !member || member.owner || member.permissions.has(right);

/** Whether the reader may see who owes what. */
export const maySeeDebts = (scope: Pick<ReadScope, 'member'>): boolean => maySee(scope, Permission.Reports_21);

/** The balance of a contact; above zero the contact owes us. It is 0 for members who may not see who owes what. */
export const balances = {
  debit: booked('debit', Permission.Reports_21),
  credit: booked('credit', Permission.Reports_21),
  balance: booked('balance', Permission.Reports_21),
};

/** The balance of a bank account, cash desk or petty cash; 0 for members who may not see its report. */
export const holderBalances = (right: Permission) => ({
  debit: booked('debit', right),
  credit: booked('credit', right),
  balance: booked('balance', right),
  currencyBalance: booked('currencyBalance', right, ({ currency }) => currency!),
});
