import type { TransactionType } from '../enums';
import { round } from '../money';

/** An account of the trial balance: its turnover in a period, and what the days before had left. */
export interface AccountTurnover {
  debit: number;
  credit: number;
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

/** The accounts of one level, with those above it that have none below them: so they add up to the whole book. */
export function atLevel<Row extends { account: { id: number; parentId: number; level: number } }>(
  all: Row[],
  level: number,
): Row[] {
  const parents = new Set(all.map(({ account }) => account.parentId));
  return all.filter(({ account }) => account.level === level || (account.level < level && !parents.has(account.id)));
}

/**
 * The rows of the accounts directly below one, 0 for those at the top. What was booked on the account itself, perhaps
 * before there were any below it, has the last row, so that they add up to the account.
 */
export function accountsBelow<Row extends InChart & AccountTurnover>(all: Row[], accountId: number): Row[] {
  const below = all.filter(({ account }) => account.parentId === accountId);
  const whole = all.find(({ account }) => account.id === accountId);
  if (!whole || below.length === 0) return below;
  const left = (figure: (row: Row) => number) =>
    round(
      below.reduce((rest, row) => rest - figure(row), figure(whole)),
      4,
    );
  const carried = left(({ remainingDebit, remainingCredit }) => remainingDebit - remainingCredit);
  const own = {
    ...whole,
    debit: left(({ debit }) => debit),
    credit: left(({ credit }) => credit),
    remainingDebit: Math.max(0, carried),
    remainingCredit: Math.max(0, -carried),
  };
  return own.debit || own.credit || carried ? [...below, own] : below;
}

export const accountViews: Message[] = ['All', 'Not-Zero-Balance', 'Not-Zero-TurnOver', 'Not-Zero-Balance-TurnOver'];

/** Whether one of these views, by its place, shows the account. */
export function isInView(view: number, account: AccountTurnover): boolean {
  const hasTurnover = account.debit !== 0 || account.credit !== 0;
  return view === 0 || (view !== 1 && hasTurnover) || (view !== 2 && endBalance(account) !== 0);
}
