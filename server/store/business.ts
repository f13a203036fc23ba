import { AccountingMethod, BusinessType } from '../../common/enums';
import { precisions } from '../../common/localization/currency-precision';
import { bookColumn, bookTables, type BusinessInfo, type YearInfo } from './book';
import type { Database } from './database';

/** The business itself and its financial years, as its own file holds them. Keys are not in it: a copy has others. */
bookTables(`
  CREATE TABLE IF NOT EXISTS business (
    id INTEGER PRIMARY KEY CHECK (id = 1),
    name TEXT NOT NULL,
    legalName TEXT NOT NULL,
    businessType INTEGER NOT NULL,
    businessLine TEXT NOT NULL,
    address TEXT NOT NULL,
    country TEXT NOT NULL,
    state TEXT NOT NULL,
    city TEXT NOT NULL,
    postalCode TEXT NOT NULL,
    phone TEXT NOT NULL,
    fax TEXT NOT NULL,
    website TEXT NOT NULL,
    email TEXT NOT NULL,
    economicCode TEXT NOT NULL,
    nationalCode TEXT NOT NULL,
    registrationNumber TEXT NOT NULL,
    currency TEXT NOT NULL,
    calendar TEXT NOT NULL,
    taxRate REAL NOT NULL,
    accountingMethod INTEGER NOT NULL,
    supportMultiCurrency INTEGER NOT NULL,
    otherCurrencies TEXT NOT NULL,
    apiEnabled INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE IF NOT EXISTS logo (id INTEGER PRIMARY KEY CHECK (id = 1), image BLOB NOT NULL) STRICT;
  CREATE TABLE IF NOT EXISTS financialYear (
    number INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL,
    startDate TEXT NOT NULL,
    endDate TEXT NOT NULL,
    closed INTEGER NOT NULL DEFAULT 0,
    firstYear INTEGER NOT NULL DEFAULT 0,
    allowEditOpeningBalance INTEGER NOT NULL DEFAULT 0,
    useInventorySystem INTEGER NOT NULL,
    inventoryMethod INTEGER NOT NULL
  ) STRICT;
`);

// Nothing here sells tokens, so every business starts with some.
bookColumn('business', 'tokenCredit', 'INTEGER NOT NULL DEFAULT 1000');

const businessColumns = [
  'name',
  'legalName',
  'businessType',
  'businessLine',
  'address',
  'country',
  'state',
  'city',
  'postalCode',
  'phone',
  'fax',
  'website',
  'email',
  'economicCode',
  'nationalCode',
  'registrationNumber',
  'currency',
  'calendar',
  'taxRate',
  'accountingMethod',
  'supportMultiCurrency',
  'otherCurrencies',
  'apiEnabled',
] as const satisfies (keyof BusinessInfo)[];

type Row<T> = { [K in keyof T]: T[K] extends boolean ? number : T[K] };

export function readBusiness(db: Database, key: string): BusinessInfo {
  const { supportMultiCurrency, apiEnabled, ...row } = db.get<Row<BusinessInfo>>(
    `SELECT ${businessColumns.join(', ')}, tokenCredit FROM business`,
  )!;
  return { ...row, key, supportMultiCurrency: supportMultiCurrency === 1, apiEnabled: apiEnabled === 1 };
}

export function spendTokens(db: Database, tokens: number): void {
  db.run('UPDATE business SET tokenCredit = tokenCredit - ?', tokens);
}

const setTokens = (db: Database, tokens: number) => db.run('UPDATE business SET tokenCredit = ?', tokens);

/** Leaves a copied business without tokens: copying makes no money's worth. */
export const leaveTokens = (copy: Database) => setTokens(copy, 0);

/**
 * Looks into a book that gives way to a backup; null for one that can't be opened. What is answered lets the restored one
 * have the tokens that are left today. Where nobody can tell, those of the backup are.
 */
export function keepTokens(former: Database | null) {
  const left = former?.get<{ tokenCredit: number }>('SELECT tokenCredit FROM business');
  return (restored: Database): void => {
    if (left) setTokens(restored, left.tokenCredit);
  };
}

/** The currency in which the books are kept. */
export function homeCurrency(db: Database): string {
  return db.get<{ currency: string }>('SELECT currency FROM business')!.currency;
}

/** SQL: how many decimals the currency in a column has. */
export const precisionOf = (column: string) =>
  `CASE ${Object.entries(precisions)
    .map(([digits, codes]) => `WHEN instr('${codes}', ${column}) THEN ${digits}`)
    .join(' ')} ELSE 2 END`;

/** SQL: how many decimals the business's currency has. */
export const homePrecision = `(SELECT ${precisionOf('currency')} FROM business)`;

/** Changes the business; members that aren't given stay. */
export function updateBusiness(db: Database, changes: Partial<NewBusiness>): void {
  const columns = businessColumns.filter((column) => changes[column] !== undefined);
  if (columns.length === 0) return;
  const values = columns.map((column) => sqlValue(changes[column]!));
  db.run(`UPDATE business SET ${columns.map((column) => `${column} = ?`).join(', ')}`, ...values);
}

function insertBusiness(db: Database, business: NewBusiness): void {
  db.run(
    `INSERT INTO business (id, ${businessColumns.join(', ')}) VALUES (1${', ?'.repeat(businessColumns.length)})`,
    ...businessColumns.map((column) => sqlValue(business[column])),
  );
}

const sqlValue = (value: string | number | boolean) => (typeof value === 'boolean' ? Number(value) : value);

/** The logo's JPEG data; undefined when there is none. */
export function readLogo(db: Database): Uint8Array | undefined {
  return db.get<{ image: Uint8Array }>('SELECT image FROM logo')?.image;
}

export function writeLogo(db: Database, image: Uint8Array | null): void {
  if (image) db.run('INSERT OR REPLACE INTO logo (id, image) VALUES (1, ?)', image);
  else db.run('DELETE FROM logo');
}

/** All years, the newest first. */
export function readYears(db: Database, businessKey: string): YearInfo[] {
  return db
    .all<Row<Omit<YearInfo, 'key'>>>(
      `SELECT number, name, startDate, endDate, closed, firstYear, allowEditOpeningBalance, useInventorySystem,
        inventoryMethod FROM financialYear ORDER BY startDate DESC`,
    )
    .map((row) => ({
      ...row,
      key: `${businessKey}y${row.number}`,
      closed: row.closed === 1,
      firstYear: row.firstYear === 1,
      allowEditOpeningBalance: row.allowEditOpeningBalance === 1,
      useInventorySystem: row.useInventorySystem === 1,
    }));
}

/** Adds a year after the others; answers its number. */
export function insertYear(db: Database, year: Omit<YearInfo, 'key' | 'number' | 'closed'>): number {
  return db.get<{ number: number }>(
    `INSERT INTO financialYear
      (name, startDate, endDate, firstYear, allowEditOpeningBalance, useInventorySystem, inventoryMethod)
      VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING number`,
    year.name,
    year.startDate,
    year.endDate,
    Number(year.firstYear),
    Number(year.allowEditOpeningBalance),
    Number(year.useInventorySystem),
    year.inventoryMethod,
  )!.number;
}

const yearColumns = [
  'name',
  'startDate',
  'endDate',
  'closed',
  'allowEditOpeningBalance',
  'useInventorySystem',
  'inventoryMethod',
] as const satisfies (keyof YearInfo)[];

/** Changes a year; members that aren't given stay. */
export function updateYear(
  db: Database,
  number: number,
  changes: Partial<Pick<YearInfo, (typeof yearColumns)[number]>>,
): void {
  const columns = yearColumns.filter((column) => changes[column] !== undefined);
  const values = columns.map((column) => sqlValue(changes[column]!));
  db.run(
    `UPDATE financialYear SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE number = ?`,
    ...values,
    number,
  );
}

/** A year as the client gets it. */
export function yearAnswer({ number, startDate, endDate, ...year }: YearInfo) {
  return { ...year, startDate: `${startDate}T00:00:00`, endDate: `${endDate}T00:00:00` };
}

export type NewBusiness = Omit<BusinessInfo, 'key' | 'tokenCredit'>;
export type FirstYear = Pick<YearInfo, 'name' | 'startDate' | 'endDate' | 'useInventorySystem' | 'inventoryMethod'>;

export const emptyBusiness: NewBusiness = {
  name: '',
  legalName: '',
  businessType: BusinessType.Company,
  businessLine: '',
  address: '',
  country: '',
  state: '',
  city: '',
  postalCode: '',
  phone: '',
  fax: '',
  website: '',
  email: '',
  economicCode: '',
  nationalCode: '',
  registrationNumber: '',
  currency: 'IRR',
  calendar: 'Persian',
  taxRate: 10,
  accountingMethod: AccountingMethod.Periodic,
  supportMultiCurrency: false,
  otherCurrencies: '',
  apiEnabled: false,
};

export interface NewBook {
  business: BusinessInfo;
  year: YearInfo;
  language: 'fa' | 'en';
}

const seeds: ((db: Database, book: NewBook) => void)[] = [];

/** Registers what every new business starts with; runs in the transaction that makes the business. */
export function seedBook(seed: (db: Database, book: NewBook) => void): void {
  seeds.push(seed);
}

export function createBook(
  db: Database,
  key: string,
  business: NewBusiness,
  year: FirstYear,
  language: 'fa' | 'en',
): void {
  db.transaction(() => {
    insertBusiness(db, business);
    insertYear(db, { ...year, firstYear: true, allowEditOpeningBalance: false });
    const book = { business: readBusiness(db, key), year: readYears(db, key)[0], language };
    seeds.forEach((seed) => seed(db, book));
  });
}
