import { type ChartAccount, chartOfAccounts } from '../../common/chart-of-accounts';
import { AccountType, DetailType, EntryType, MainAccountType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { type Row, choice, number, reference, text } from '../records/fields';
import { RecordKind } from '../records/record-kind';
import { bookTables, nextId } from '../store/book';
import type { Database } from '../store/database';

/** The chart of accounts: a tree of as many levels as the business likes. */
export const account = new RecordKind('account', {
  rights: { view: null, save: Permission.Accounts_Save, delete: Permission.Accounts_Delete },
  notFound: 'Account-Not-Found',
  fields: {
    name: text(200, { required: true }),
    parentId: reference('account'),
    accountType: choice(AccountType, AccountType.General, { own: true }),
    detailType: choice(DetailType, DetailType.Account),
    entryType: choice(EntryType, EntryType.Both),
    // These follow from the account's place; `arrange` keeps them.
    mainAccountType: choice(MainAccountType, MainAccountType.Assets, { own: true }),
    level: number(1, { own: true }),
    parentPath: text(4000, { own: true }),
  },
});
bookTables('CREATE UNIQUE INDEX IF NOT EXISTS accountRole ON account (accountType) WHERE accountType > 0');

export type Account = Row<typeof account.fields>;

/** Makes the chart of accounts of a new business, in its language. */
export function seedAccounts(db: Database, language: 'fa' | 'en'): void {
  const add = ({ name, children, accountType, detailType }: ChartAccount, parentId: number, group: MainAccountType) => {
    const id = nextId(db);
    account.write(db, {
      id,
      name: name[language === 'fa' ? 0 : 1],
      parentId,
      accountType,
      detailType,
      entryType: children.length > 0 ? EntryType.None : EntryType.Both,
      mainAccountType: group,
      level: 1,
      parentPath: '',
    });
    children.forEach((child) => add(child, id, group));
  };
  db.transaction(() => {
    chartOfAccounts.forEach((top) => add(top, 0, top.mainAccountType));
    arrange(db);
  });
}

/** The whole chart: each account is followed by those below it, sisters in the order in which they were made. */
export function readChart(db: Database): Account[] {
  const rows = db.all<Account>(
    `SELECT id, name, ifnull(parentId, 0) AS parentId, accountType, detailType, entryType, mainAccountType, level,
       parentPath FROM account ORDER BY id`,
  );
  const below = new Map<number, Account[]>();
  for (const row of rows) below.set(row.parentId, [...(below.get(row.parentId) ?? []), row]);
  const chart: Account[] = [];
  const add = (parentId: number) =>
    below.get(parentId)?.forEach((row) => {
      chart.push(row);
      add(row.id);
    });
  add(0);
  return chart;
}

/** Brings group, level and path of all accounts in line with the tree, after it or a name in it has changed. */
export function arrange(db: Database): void {
  const placed = new Map<number, Account>();
  for (const row of readChart(db)) {
    const parent = placed.get(row.parentId);
    const place = {
      mainAccountType: parent?.mainAccountType ?? row.mainAccountType,
      level: parent ? parent.level + 1 : 1,
      parentPath: parent ? pathOf(parent) : '',
    };
    const now = { ...row, ...place };
    placed.set(row.id, now);
    if (JSON.stringify(now) !== JSON.stringify(row)) account.write(db, now);
  }
}

const pathOf = ({ parentPath, name }: Account) => (parentPath ? `${parentPath} : ${name}` : name);

/** The account that plays a role for the system; every business has one for each. */
export function accountOf(db: Database, role: Exclude<AccountType, AccountType.General>): number {
  return db.get<{ id: number }>('SELECT id FROM account WHERE accountType = ? AND accountType > 0', role)!.id;
}

/**
 * Whether what is booked on the account for a record is part of that record's own balance: for a contact what it owes
 * and is owed, not its cheques or its share of the capital; for a bank, cash desk or petty cash everything.
 */
export function isOwnBalance({ accountType, detailType }: Pick<Account, 'accountType' | 'detailType'>): boolean {
  switch (detailType) {
    case DetailType.Contact:
      return accountType === AccountType.AccountsReceivable || accountType === AccountType.AccountsPayable;
    case DetailType.Bank:
    case DetailType.Cash:
    case DetailType.PettyCash:
      return true;
    default:
      return false;
  }
}
