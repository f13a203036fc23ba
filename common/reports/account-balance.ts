import type { TransactionType } from '../enums';
import { groupBy } from '../group-by';
import { round } from '../money';

/** An account of the trial balance: its turnover in a period, the year's opening balance, and what the days before had left. */
export interface AccountTurnover {
  debit: number;
  credit: number;
  openingDebit: number;
  openingCredit: number;
  remainingDebit: number;
  remainingCredit: number;
}

/** What a contact, holder or product stands at on one account. */
export interface SubAccountBalance {
  account: { id: number; name: string; parentPath: string };
  balance: number;
  balanceType: TransactionType;
}

/** What the account stands at when the period ends, as in its ledger; above zero a debit. */
export const endBalance = ({ debit, credit, remainingDebit, remainingCredit }: AccountTurnover): number =>
  round(remainingDebit - remainingCredit + debit - credit, 4);

interface InChart {
  account: { id: number; parentId: number };
}

/** Those of some accounts that stand below no other of them, so that their sum counts nothing twice. */
export function highestAccounts<Row extends InChart>(some: Row[], all: Row[]): Row[] {
  const parents = new Map(all.map(({ account }) => [account.id, account.parentId]));
  const ids = new Set(some.map(({ account }) => account.id));
  const isWithin = (id: number | undefined): boolean => !!id && (ids.has(id) || isWithin(parents.get(id)));
  return some.filter(({ account }) => !isWithin(account.parentId));
}

/** What was booked on an account itself, perhaps before there were others `below` it: one row, or none where that is nothing. */
function ownPart<Row extends AccountTurnover>(whole: Row, below: Row[]): Row[] {
  const left = (figure: (row: Row) => number) =>
    round(
      below.reduce((rest, row) => rest - figure(row), figure(whole)),
      4,
    );
  const opened = left(({ openingDebit, openingCredit }) => openingDebit - openingCredit);
  const carried = left(({ remainingDebit, remainingCredit }) => remainingDebit - remainingCredit);
  const own = {
    ...whole,
    debit: left(({ debit }) => debit),
    credit: left(({ credit }) => credit),
    openingDebit: Math.max(0, opened),
    openingCredit: Math.max(0, -opened),
    remainingDebit: Math.max(0, carried),
    remainingCredit: Math.max(0, -carried),
  };
  return own.debit || own.credit || carried ? [own] : [];
}

/** The accounts of one level, with what was booked on those above it themselves: so they add up to the whole book. */
export function atLevel<Row extends AccountTurnover & { account: { id: number; parentId: number; level: number } }>(
  all: Row[],
  level: number,
): Row[] {
  const byParent = groupBy(all, ({ account }) => account.parentId);
  return all.flatMap((row) => {
    if (row.account.level >= level) return row.account.level === level ? row : [];
    const below = byParent.get(row.account.id);
    return below ? ownPart(row, below) : row;
  });
}

/**
 * The rows of the accounts directly below one, 0 for those at the top. What was booked on the account itself has the last
 * row, so that they add up to the account.
 */
export function accountsBelow<Row extends InChart & AccountTurnover>(all: Row[], accountId: number): Row[] {
  const below = all.filter(({ account }) => account.parentId === accountId);
  const whole = all.find(({ account }) => account.id === accountId);
  return whole && below.length ? [...below, ...ownPart(whole, below)] : below;
}

export const accountViews: Message[] = ['All', 'Not-Zero-Balance', 'Not-Zero-TurnOver', 'Not-Zero-Balance-TurnOver'];

/** Whether one of these views, by its place, shows the account. */
export function isInView(view: number, account: AccountTurnover): boolean {
  const hasTurnover = account.debit !== 0 || account.credit !== 0;
  return view === 0 || (view !== 1 && hasTurnover) || (view !== 2 && endBalance(account) !== 0);
}
