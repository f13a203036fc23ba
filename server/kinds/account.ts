import { type ChartAccount, chartOfAccounts } from '../../common/chart-of-accounts';
import { AccountType, DetailType, EntryType, MainAccountType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { type Row, choice, number, reference, text } from '../records/fields';
import { keepMerged } from '../records/merged';
import { RecordKind } from '../records/record-kind';
import { bookTables, nextId } from '../store/book';
import type { Database } from '../store/database';

export const mergedAccounts = keepMerged('account');

/** The chart of accounts: a tree of as many levels as the business likes. */
export const account = new RecordKind('account', {
  rights: { view: null, save: Permission.Accounts_Save, delete: Permission.Accounts_Delete },
  notFound: 'Account-Not-Found',
  remaining: mergedAccounts.remaining,
  fields: {
    name: text(200, { required: true }),
    parentId: reference('account'),
    accountType: choice(AccountType, AccountType.General, { own: true }),
    detailType: choice(DetailType, DetailType.Account),
    entryType: choice(EntryType, EntryType.Both),
    // The next members follow from the account's place in the tree; `arrange` keeps them up to date.
    mainAccountType: choice(MainAccountType, MainAccountType.Assets, { own: true }),
    level: number(1, { own: true }),
    parentPath: text(4000, { own: true }),
  },
});
bookTables('CREATE UNIQUE INDEX IF NOT EXISTS accountRole ON account (accountType) WHERE accountType > 0');

export type Account = Row<typeof account.fields>;

type Language = 'fa' | 'en';
const nameIn = (language: Language, { name }: ChartAccount) => name[language === 'fa' ? 0 : 1];

/** Adds an account with all below it; `arrange` gives them their places. */
function add(db: Database, language: Language, one: ChartAccount, parentId: number, group: MainAccountType): void {
  const { children, accountType, detailType } = one;
  const id = nextId(db);
  account.write(db, {
    id,
    name: nameIn(language, one),
    parentId,
    accountType,
    detailType,
    entryType: children.length > 0 ? EntryType.None : EntryType.Both,
    mainAccountType: group,
    level: 1,
    parentPath: '',
  });
  children.forEach((child) => add(db, language, child, id, group));
}

/** Makes the chart of accounts of a new business, in its language. */
export function seedAccounts(db: Database, language: Language): void {
  db.transaction(() => {
    chartOfAccounts.forEach((top) => add(db, language, top, 0, top.mainAccountType));
    arrange(db);
  });
}

/**
 * A book that was made before some roles existed gets their accounts, and those of the payroll, when it is opened.
 * An ordinary account that bears the name already takes the role, with what is booked on it.
 */
bookTables((db) => {
  const chart = readChart(db);
  const roles = new Set(chart.map(({ accountType }) => accountType));
  if (chart.length === 0 || Object.values(AccountType).every((role) => typeof role === 'string' || roles.has(role))) {
    return;
  }
  const inPersian = chart.filter(({ name }) => /\p{Script=Arabic}/u.test(name));
  const language = inPersian.length * 2 > chart.length ? 'fa' : 'en';
  const complete = (one: ChartAccount, parent: Account) => {
    const namesakes = chart.filter(({ name }) => name === nameIn(language, one));
    const inGroup = namesakes.filter(({ mainAccountType }) => mainAccountType === parent.mainAccountType);
    const heading = inGroup.find(({ entryType }) => entryType === EntryType.None);
    one.children.forEach((child) => complete(child, heading ?? parent));
    if (one.forPayroll ? namesakes.length > 0 : roles.has(one.accountType)) return;
    const fitting = inGroup.find(
      (row) => row !== heading && row.accountType === AccountType.General && row.detailType === one.detailType,
    );
    if (fitting) account.update(db, fitting.id, { accountType: one.accountType });
    else add(db, language, one, parent.id, parent.mainAccountType);
  };
  for (const group of chartOfAccounts) {
    complete(
      group,
      chart.find(({ parentId, mainAccountType }) => parentId === 0 && mainAccountType === group.mainAccountType)!,
    );
  }
  arrange(db);
});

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

export const pathOf = ({ parentPath, name }: Account) => (parentPath ? `${parentPath} : ${name}` : name);

export type Role = Exclude<AccountType, AccountType.General>;

/** The account that plays a role for the system. Every business has one for each role. */
export function accountOf(db: Database, role: Role): number {
  return db.get<{ id: number }>('SELECT id FROM account WHERE accountType = ? AND accountType > 0', role)!.id;
}

/** The kind of record that a line on the account must name; undefined if there is no such account. */
export function detailTypeOf(db: Database, accountId: number): DetailType | undefined {
  return db.get<Pick<Account, 'detailType'>>('SELECT detailType FROM account WHERE id = ?', accountId)?.detailType;
}

/** The detail for a line on an account that somebody chose: the contact, if the account asks for one. */
export function contactOn(db: Database, accountId: number, contactId: number): number {
  return detailTypeOf(db, accountId) === DetailType.Contact ? contactId : 0;
}

/**
 * SQL: whether what is booked on an `account` for a record is part of that record's own balance: for a contact what it
 * owes and is owed, not its cheques or its share of the capital; for a bank, cash desk or petty cash the money in it, not
 * a loan of the bank or the fees that it takes.
 */
export const isOwnBalance = `(
  account.detailType IN (${DetailType.Bank}, ${DetailType.Cash}, ${DetailType.PettyCash})
    AND account.mainAccountType = ${MainAccountType.Assets}
  OR account.detailType = ${DetailType.Contact}
    AND account.accountType IN (${AccountType.AccountsReceivable}, ${AccountType.AccountsPayable}))`;

/** The accounts on which the records' own balances stand; with a kind of record, only its own. */
export const balanceAccounts = (db: Database, detailType?: DetailType): Set<number> =>
  new Set(
    db
      .all<{ id: number }>(
        `SELECT id FROM account WHERE ${isOwnBalance} AND detailType = ifnull(?, detailType)`,
        detailType ?? null,
      )
      .map(({ id }) => id),
  );
