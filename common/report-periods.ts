import { DocumentType, TransactionType } from './enums';
import { calendars } from './localization/calendar';
import type { Translator } from './localization/translator';
import { round } from './money';
import { fromWireDate, toDay } from './wire-date';

/** How a journal or ledger is summed: 0 not at all, 1 by days, any other by months. Dates here are those of the wire. */
export type ReportPeriod = number;

type Words = Pick<Translator, 'calendar' | 'translate'>;

/** Keeps sums free of the noise of fractions. */
const add = (a: number, b: number) => (Number.isInteger(a + b) ? a + b : round(a + b, 4));

/** The day itself, or the last of its month, but none after the end. */
function periodDate(date: string, period: ReportPeriod, end: string, { calendar }: Words): string {
  if (period === 1) return date;
  const { year, month } = calendars[calendar].read(fromWireDate(date)!);
  const last = toDay(calendars[calendar].date(year, month + 1, 0));
  return `${last < end.slice(0, 10) ? last : end.slice(0, 10)}T00:00:00`;
}

interface Dated {
  date: string;
  documentType: DocumentType;
}

/** The lines of each period, in the order in which they were met; opening documents come first and closing ones last. */
function byPeriod<Line extends Dated>(lines: Line[], period: ReportPeriod, end: string, words: Words) {
  const [opening, ordinary, closing] = [0, 1, 2].map(() => new Map<string, Line[]>());
  const dates = new Map<string, string>();
  for (const line of lines) {
    const { documentType: type } = line;
    const groups = type === DocumentType.Opening ? opening : type === DocumentType.Closing ? closing : ordinary;
    if (!dates.has(line.date)) dates.set(line.date, periodDate(line.date, period, end, words));
    const date = dates.get(line.date)!;
    if (!groups.get(date)?.push(line)) groups.set(date, [line]);
  }
  return [...opening, ...ordinary, ...closing];
}

/** Names the documents that are summed, by the lowest and the highest of their numbers. */
export const summedDocuments = (words: Pick<Words, 'translate'>, first: number, last: number): string =>
  first === last
    ? words.translate('Document-x', String(first))
    : words.translate('From-x-To-y', String(first), String(last));

function describe(numbers: number[], words: Words): string {
  const [first, last] = [Math.min, Math.max].map((pick) => numbers.reduce((a, b) => pick(a, b)));
  return summedDocuments(words, first, last);
}

/** What the documents of one day booked on one side of an account. */
export interface JournalItem extends Dated {
  accountId: number;
  amount: number;
  type: TransactionType;
  /** The lowest and the highest of their numbers. */
  number: number;
  lastNumber: number;
}

interface ChartAccount {
  id: number;
  parentId: number;
  level: number;
  name: string;
}

export interface LinkedAccount extends ChartAccount {
  parent: LinkedAccount | null;
}

export interface JournalPeriodRow {
  number: number;
  date: string;
  description: string;
  account: LinkedAccount;
  debit: number;
  credit: number;
}

const levelsOf = ({ id, parent }: LinkedAccount): string => (parent ? `${levelsOf(parent)},${id}` : String(id));

/** The journal as one numbered document for each day or month; screen and paper both take their rows from it. */
export class ReportChartData {
  private accounts = new Map<number, LinkedAccount>();

  constructor(readonly items: JournalItem[]) {}

  setAccounts(chart: ChartAccount[]): this {
    const linked = chart.map(({ id, parentId, level, name }): LinkedAccount => ({
      id,
      parentId,
      level,
      name,
      parent: null,
    }));
    this.accounts = new Map(linked.map((account) => [account.id, account]));
    for (const account of linked) account.parent = this.accounts.get(account.parentId) ?? null;
    return this;
  }

  /** The account above it on that level; level 0 leaves it as it is. */
  getAccount(account: LinkedAccount, level: number): LinkedAccount {
    while (level > 0 && account.level > level && account.parent) account = account.parent;
    return account;
  }

  /** The rows of each period: first its debits, then its credits. */
  getResults(end: string, period: ReportPeriod, level: number, words: Words): JournalPeriodRow[] {
    return byPeriod(this.items, period, end, words).flatMap(([date, items], place) => {
      const numbers = items.flatMap(({ number, lastNumber }) => [number, lastNumber]);
      const head = { number: place + 1, date, description: describe(numbers, words) };
      const sums = (side: TransactionType) => {
        const amounts = new Map<LinkedAccount, number>();
        for (const { accountId, amount } of items.filter(({ type }) => type === side)) {
          const account = this.getAccount(this.accounts.get(accountId)!, level);
          amounts.set(account, add(amounts.get(account) ?? 0, amount));
        }
        return [...amounts].filter(([, sum]) => sum > 0).sort(([a], [b]) => (levelsOf(a) < levelsOf(b) ? -1 : 1));
      };
      return [
        ...sums(TransactionType.Debit).map(([account, debit]) => ({ ...head, account, debit, credit: 0 })),
        ...sums(TransactionType.Credit).map(([account, credit]) => ({ ...head, account, debit: 0, credit })),
      ];
    });
  }
}

/** A line of an account's ledger as the server answers it. */
export interface LedgerLine {
  id: number;
  document: { id: number; number: number; dateTime: string; documentType: DocumentType };
  description: string;
  type: TransactionType;
  amount: number;
}

export interface LedgerPeriodRow extends Dated {
  id: number;
  /** 0 in a row that stands for no single document. */
  documentId: number;
  /** Null in the beginning balance; groups are counted from 1. */
  documentNumber: number | null;
  description: string;
  debit: number;
  credit: number;
  balance: number;
  /** The side of the balance. */
  type: TransactionType;
}

type Movement = Omit<LedgerPeriodRow, 'balance' | 'type'>;

const sidesOf = (rows: Movement[]) => ({
  debit: rows.reduce((sum, { debit }) => add(sum, debit), 0),
  credit: rows.reduce((sum, { credit }) => add(sum, credit), 0),
});

/** An account's ledger line by line, or as one row for each day or month; for screen and paper alike. */
export class LedgerPeriodAggregator {
  /** Takes the lines from the year's first day on: those before the start become one first row. */
  static apply(lines: LedgerLine[], period: ReportPeriod, start: string, end: string, words: Words): LedgerPeriodRow[] {
    const all = lines.map(({ id, document, description, type, amount }): Movement => ({
      id,
      date: document.dateTime,
      documentId: document.id,
      documentNumber: document.number,
      documentType: document.documentType,
      description,
      debit: type === TransactionType.Debit ? amount : 0,
      credit: type === TransactionType.Credit ? amount : 0,
    }));
    const isBefore = ({ date }: Dated) => date.slice(0, 10) < start.slice(0, 10);
    const [before, within] = [all.filter(isBefore), all.filter((row) => !isBefore(row))];
    const rows = period === 0 ? within : this.group(within, period, end, words);
    let running = 0;
    return [...(before.length ? [this.carry(before, start, words)] : []), ...rows].map((row) => {
      running = add(running, row.debit - row.credit);
      return { ...row, balance: Math.abs(running), type: running > 0 ? TransactionType.Debit : TransactionType.Credit };
    });
  }

  private static group(rows: Movement[], period: ReportPeriod, end: string, words: Words): Movement[] {
    return byPeriod(rows, period, end, words).map(([date, group], place) => ({
      id: place + 1,
      date,
      documentId: 0,
      documentNumber: place + 1,
      documentType: group[0].documentType,
      description: describe(
        group.map(({ documentNumber }) => documentNumber!),
        words,
      ),
      ...sidesOf(group),
    }));
  }

  private static carry(before: Movement[], start: string, words: Words): Movement {
    const date = fromWireDate(start)!;
    date.setDate(date.getDate() - 1);
    return {
      id: 0,
      date: `${toDay(date)}T00:00:00`,
      documentId: 0,
      documentNumber: null,
      documentType: DocumentType.Normal,
      description: words.translate('Beginning-Balance'),
      ...sidesOf(before),
    };
  }
}
