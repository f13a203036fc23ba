import { TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { round } from '@common/money';
import { DateHelper } from '../date-helper';
import { Document } from './document';
import { fill, type Json, sharedPart } from './model';

/** The decimals to which sums are kept, so that a settled account ends on 0; no currency has more. */
const precision = 4;

/** One line of an account's ledger. */
export class LedgerTransaction {
  id = 0;
  /** The document's id, date, number and description; the id 0 marks a balance that is carried from before. */
  document: Document;
  description = '';
  /** The names of the sub-account, the account and the account above that. */
  detail = '';
  name = '';
  parentName = '';
  level = 0;
  quantity = 0;
  /** The side of the line; a carried balance has none. */
  type: TransactionType | null = null;
  amount = 0;
  currency = '';
  currencyAmount = 0;
  projectId = 0;
  debit = 0;
  credit = 0;
  balance = 0;
  balanceType = TransactionType.Credit;

  constructor(json?: Json) {
    fill(this, json);
    this.document = sharedPart(Document, json?.['document']);
  }

  /** Fills in both sides and the running balance. The line of a carried balance sets where that begins. */
  static calcBalance(lines: LedgerTransaction[]): void {
    let running = 0;
    for (const line of lines) {
      if (line.document.id === 0) {
        running = line.balanceType === TransactionType.Debit ? -line.balance : line.balance;
        continue;
      }
      line.debit = line.type === TransactionType.Debit ? line.amount : 0;
      line.credit = line.type === TransactionType.Credit ? line.amount : 0;
      running = add(running, line.credit - line.debit);
      line.setBalance(running);
    }
  }

  /** The lines from a day on, with their running balance, below one that sums up those before the day. */
  static since(all: LedgerTransaction[], start: Date, carry = true): LedgerTransaction[] {
    const isBefore = (line: LedgerTransaction) => DateHelper.compare(line.document.dateTime, start) < 0;
    const before = all.filter(isBefore);
    const lines = all.filter((line) => !isBefore(line));
    if (carry && before.length) lines.unshift(LedgerTransaction.carried(before, start));
    LedgerTransaction.calcBalance(lines);
    return lines;
  }

  /**
   * The lines of a year for one period and project, as `since` gives them: 0 stands for all projects, -1 for the lines
   * on none.
   */
  static within(
    all: LedgerTransaction[],
    start: Date,
    end: Date,
    projectId: number,
    carry = true,
  ): LedgerTransaction[] {
    const counts = (line: LedgerTransaction) =>
      (projectId === 0 || line.projectId === Math.max(projectId, 0)) &&
      DateHelper.compare(line.document.dateTime, end) <= 0;
    return LedgerTransaction.since(all.filter(counts), start, carry);
  }

  /** The "Beginning-Balance" line of a period, dated the day before it. */
  static carried(before: LedgerTransaction[], start: Date): LedgerTransaction {
    const description = translator().translate('Beginning-Balance');
    const dateTime = new Date(start.getFullYear(), start.getMonth(), start.getDate() - 1);
    const line = new LedgerTransaction({ description, document: { dateTime, description } });
    for (const { type, amount } of before) {
      if (type === TransactionType.Debit) line.debit = add(line.debit, amount);
      else line.credit = add(line.credit, amount);
    }
    line.setBalance(add(line.credit, -line.debit));
    return line;
  }

  private setBalance(running: number): void {
    this.balance = Math.abs(running);
    this.balanceType = running < 0 ? TransactionType.Debit : TransactionType.Credit;
  }
}

function add(a: number, b: number): number {
  const sum = a + b;
  return Number.isInteger(sum) ? sum : round(sum, precision);
}
