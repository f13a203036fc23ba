import { type ChartAccount, chartOfAccounts } from '../../common/chart-of-accounts';
import { AccountType, DetailType, EntryType, type MainAccountType } from '../../common/enums';
import { bookTables, nextId } from '../store/book';
import type { Database } from '../store/database';

bookTables(`
  CREATE TABLE IF NOT EXISTS account (
    id INTEGER PRIMARY KEY, parentId INTEGER NOT NULL, name TEXT NOT NULL, mainAccountType INTEGER NOT NULL,
    accountType INTEGER NOT NULL, detailType INTEGER NOT NULL, entryType INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS accountParent ON account (parentId);
  CREATE UNIQUE INDEX IF NOT EXISTS accountRole ON account (accountType) WHERE accountType > 0;
`);

export interface AccountRow {
  id: number;
  parentId: number;
  name: string;
  mainAccountType: MainAccountType;
  accountType: AccountType;
  detailType: DetailType;
  entryType: EntryType;
}

/** An account as it is answered: with its place in the tree. */
export interface Account extends AccountRow {
  /** 1 for an account at the top. */
  level: number;
  parentPath: string;
}

/** Makes the chart of accounts of a new business, in its language. */
export function seedAccounts(db: Database, language: 'fa' | 'en'): void {
  const add = (account: ChartAccount, parentId: number, mainAccountType: MainAccountType) => {
    const entryType = account.children.length ? EntryType.None : EntryType.Both;
    const { accountType, detailType } = account;
    const name = account.name[language === 'fa' ? 0 : 1];
    const id = insertAccount(db, { parentId, name, mainAccountType, accountType, detailType, entryType });
    account.children.forEach((child) => add(child, id, mainAccountType));
  };
  db.transaction(() => chartOfAccounts.forEach((group) => add(group, 0, group.mainAccountType)));
}

export function insertAccount(db: Database, account: Omit<AccountRow, 'id'>): number {
  const id = nextId(db);
  db.run(
    `INSERT INTO account (id, parentId, name, mainAccountType, accountType, detailType, entryType)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    id,
    account.parentId,
    account.name,
    account.mainAccountType,
    account.accountType,
    account.detailType,
    account.entryType,
  );
  return id;
}

/** The whole chart: each account is followed by those below it, sisters in the order in which they were made. */
export function readChart(db: Database): Account[] {
  const below = new Map<number, AccountRow[]>();
  for (const row of db.all<AccountRow>('SELECT * FROM account ORDER BY id')) {
    const sisters = below.get(row.parentId);
    if (sisters) sisters.push(row);
    else below.set(row.parentId, [row]);
  }
  const chart: Account[] = [];
  const add = (parentId: number, level: number, parentPath: string) => {
    for (const row of below.get(parentId) ?? []) {
      chart.push({ ...row, level, parentPath });
      add(row.id, level + 1, parentPath ? `${parentPath} : ${row.name}` : row.name);
    }
  };
  add(0, 1, '');
  return chart;
}

export function findAccount(db: Database, id: number): Account | null {
  const row = db.get<AccountRow>('SELECT * FROM account WHERE id = ?', id);
  if (!row) return null;
  const above: string[] = [];
  for (let parentId = row.parentId; parentId !== 0;) {
    const parent = db.get<AccountRow>('SELECT * FROM account WHERE id = ?', parentId)!;
    above.unshift(parent.name);
    parentId = parent.parentId;
  }
  return { ...row, level: above.length + 1, parentPath: above.join(' : ') };
}

/** The account that plays a role for the system; every business has one for each. */
export function accountOf(db: Database, role: Exclude<AccountType, AccountType.General>): number {
  return db.get<{ id: number }>('SELECT id FROM account WHERE accountType = ? AND accountType > 0', role)!.id;
}

/**
 * Whether what is booked on the account for a record is part of that record's own balance: for a contact what it owes
 * and is owed, not its cheques or its share of the capital; for a bank, cash desk or petty cash everything.
 */
export function isOwnBalance({ accountType, detailType }: Pick<AccountRow, 'accountType' | 'detailType'>): boolean {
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
