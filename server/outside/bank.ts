import { bareNumber, ibanOf, isBankCode, readIban } from '../../common/banks';
import { CheckStatus, InvoiceStatus, InvoiceType, TransactionType } from '../../common/enums';
import type { BillType } from '../../common/open-banking';
import { toDay, toWireDateTime } from '../../common/wire-date';
import { bookTables, nextId } from '../store/book';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { type Bill, billOfMonth } from './bills';
import { Declined } from './declined';

/** An account of the business in rials. */
export interface OwnAccount {
  id: number;
  bankId: string;
  accountNumber: string;
  iban: string;
}

/** A line of a statement. Amounts are rials; money that left is below zero. */
export interface StatementLine {
  id: string;
  dateTime: string;
  amount: number;
  balance: number;
  description: string;
  reference: string;
}

/** A page of the lines from the day `from` to the day `to`, both included. */
export interface StatementPage {
  from: string;
  to: string;
  offset: number;
  length: number;
  asc: boolean;
}

/** Puts a message key into the language in which the bank writes. */
type Words = (key: MessageKey, ...values: string[]) => string;

/** The bank's services for an account to which it has granted access. What it won't do is `Declined`. */
export interface OpenBank {
  /** The bank tells us that the account's holder has granted access. */
  connected(db: Database, accountId: number, words: Words): void;
  deposit(db: Database, account: OwnAccount): { number: string; iBan: string; balance: number };
  /** The IBAN of another account at the same bank. */
  ibanAt(account: OwnAccount, number: string): string;
  /** All IBANs that lead to an account: the one that is written down, and the one that its number gives. */
  ibansOf(account: OwnAccount): string[];
  statement(db: Database, account: OwnAccount, page: StatementPage): StatementLine[];
  /** Sending and paying both answer the bank's reference. */
  send(db: Database, account: OwnAccount, amount: number, description: string): string;
  payBill(db: Database, account: OwnAccount, bill: Bill, description: string): string;
  /** Finds a bill. Nothing is due on one that was paid. */
  findBill(db: Database, type: BillType, subscriber: string): ReturnType<typeof billOfMonth>;
}

/** The movements that the stand-in has made by itself or on order. */
bookTables(`
  CREATE TABLE IF NOT EXISTS bankLine (
    id INTEGER PRIMARY KEY, accountId INTEGER NOT NULL, dateTime TEXT NOT NULL, amount INTEGER NOT NULL,
    description TEXT NOT NULL, reference TEXT NOT NULL, bill TEXT UNIQUE
  ) STRICT;
  CREATE INDEX IF NOT EXISTS bankLineAccount ON bankLine (accountId, reference);
`);

/**
 * All that happened on the account ?1 up to the day ?2: the stand-in's own lines, and what the books say of it. A
 * line of the books that bears the reference of an own one records that one, and is no second movement. The books know
 * no time of day, so their lines get one within office hours.
 */
const movements = `
  SELECT id, dateTime, amount, description, reference, 1 AS listed FROM bankLine WHERE accountId = ?1
  UNION ALL
  SELECT line.id, document.dateTime || 'T' || time(8 * 3600 + line.id % (6 * 3600), 'unixepoch'),
    iif(line.type = ${TransactionType.Debit}, line.currencyAmount, -line.currencyAmount),
    iif(line.description = '', document.description, line.description), line.info, stage = ${Stage.Ordinary}
  FROM journalLine AS line JOIN document ON document.id = line.documentId
  WHERE line.detailId = ?1 AND line.currencyAmount > 0 AND document.dateTime <= ?2
    AND (stage = ${Stage.Ordinary} OR (stage = ${Stage.Opening} AND year IN (SELECT number FROM financialYear WHERE firstYear)))
    AND line.info NOT IN (SELECT reference FROM bankLine WHERE accountId = ?1)`;

const serviceFee = 120_000;
const nameOf = ({ billId, payId }: Bill) => `${billId}/${payId}`;

/** Stands in for the bank: no money moves, and an account is what the books say of it, with a few lines more. */
export class BankStandIn implements OpenBank {
  /**
   * At the first access the bank brings movements that the books lack: its fee, and money for open invoices of which
   * nothing came back and a cheque that is due.
   */
  connected(db: Database, accountId: number, words: Words): void {
    if (db.get('SELECT 1 FROM bankLine WHERE accountId = ?', accountId)) return;
    type Open = { amount: number; name: string };
    const inOpenYear = `year IN (SELECT number FROM financialYear WHERE NOT closed) AND currency = 'IRR'`;
    const invoices = db.all<Open>(
      `SELECT remaining AS amount, contactTitle AS name FROM invoice WHERE ${inOpenYear}
        AND invoiceType = ${InvoiceType.Sales} AND status = ${InvoiceStatus.Approved} AND paid = 0 AND remaining > 0
        AND NOT returned AND NOT EXISTS (SELECT 1 FROM invoice AS back WHERE back.returnOf = invoice.id)
        ORDER BY dueDate, id LIMIT 2`,
    );
    const checks = db.all<Open>(
      `SELECT amount, number AS name FROM "check" WHERE ${inOpenYear} AND paidCheck = 0
        AND status = ${CheckStatus.Deposited} AND depositBankId = ? AND date <= ? ORDER BY date, id LIMIT 1`,
      accountId,
      toDay(clock.now()),
    );
    db.transaction(() => {
      for (const { amount, name } of invoices) this.write(db, accountId, amount, words('Bank-Line-Deposit', name));
      for (const { amount, name } of checks) this.write(db, accountId, amount, words('Bank-Line-Check', name));
      this.write(db, accountId, -serviceFee, words('Bank-Line-Fee'));
    });
  }

  deposit(db: Database, account: OwnAccount) {
    const [iBan = ''] = this.ibansOf(account);
    const isKnown = isBankCode(account.bankId);
    return { number: account.accountNumber, iBan: isKnown ? iBan : '', balance: this.balance(db, account) };
  }

  ibanAt({ bankId }: OwnAccount, number: string): string {
    // An unknown bank has no code. With zeros in its place two accounts can be compared, and nothing else be done.
    return ibanOf(isBankCode(bankId) ? bankId : '000', number);
  }

  ibansOf(account: OwnAccount): string[] {
    const number = bareNumber(account.accountNumber).replace(/\D/g, '').slice(-19);
    return [readIban(account.iban)?.iban, number && this.ibanAt(account, number)].filter((iban) => !!iban) as string[];
  }

  statement(db: Database, account: OwnAccount, { from, to, offset, length, asc }: StatementPage): StatementLine[] {
    const order = asc ? 'ASC' : 'DESC';
    const lines = db.all<Omit<StatementLine, 'id'> & { id: number }>(
      `SELECT id, dateTime, amount, description, reference FROM (${movements})
        WHERE listed AND dateTime >= ?3 AND dateTime < ?4 ORDER BY dateTime ${order}, id ${order} LIMIT ?5 OFFSET ?6`,
      account.id,
      toDay(clock.now()),
      from,
      `${to}T24`,
      length,
      offset,
    );
    if (lines.length === 0) return [];
    const rising = asc ? lines : lines.toReversed();
    let { balance } = db.get<{ balance: number }>(
      `SELECT total(amount) AS balance FROM (${movements}) WHERE NOT listed OR (dateTime, id) < (?3, ?4)`,
      account.id,
      toDay(clock.now()),
      rising[0].dateTime,
      rising[0].id,
    )!;
    for (const line of rising) line.balance = balance += line.amount;
    return lines.map((line) => ({ ...line, id: String(line.id) }));
  }

  send(db: Database, account: OwnAccount, amount: number, description: string, bill: string | null = null): string {
    if (amount > this.balance(db, account)) throw new Declined('Bank-Balance-Too-Low');
    return this.write(db, account.id, -amount, description, bill);
  }

  payBill(db: Database, account: OwnAccount, bill: Bill, description: string): string {
    if (this.isPaid(db, bill)) throw new Declined('Bill-Is-Paid');
    return this.send(db, account, bill.amount, description, nameOf(bill));
  }

  findBill(db: Database, type: BillType, subscriber: string) {
    const bill = billOfMonth(type, subscriber, clock.now());
    return this.isPaid(db, bill) ? { ...bill, amount: 0 } : bill;
  }

  private isPaid(db: Database, bill: Bill): boolean {
    return !!db.get('SELECT 1 FROM bankLine WHERE bill = ?', nameOf(bill));
  }

  private balance(db: Database, { id }: OwnAccount): number {
    const sql = `SELECT total(amount) AS balance FROM (${movements})`;
    return db.get<{ balance: number }>(sql, id, toDay(clock.now()))!.balance;
  }

  private write(db: Database, accountId: number, amount: number, description: string, bill: string | null = null) {
    const id = nextId(db);
    const reference = `77${String(id).padStart(10, '0')}`;
    const sql = 'INSERT INTO bankLine VALUES (?, ?, ?, ?, ?, ?, ?)';
    db.run(sql, id, accountId, toWireDateTime(clock.now()), amount, description, reference, bill);
    return reference;
  }
}
