import { round } from '../money';

/** An account of the trial balance: its turnover in a period, and what the days before had left. */
export interface AccountTurnover {
  debit: number;
  credit: number;
  remainingDebit: number;
  remainingCredit: number;
}

/** What the account stands at when the period ends, as in its ledger; above zero a debit. */
export const endBalance = ({ debit, credit, remainingDebit, remainingCredit }: AccountTurnover): number =>
  round(remainingDebit - remainingCredit + debit - credit, 4);

/** Whether a view shows the account: 0 all, 1 those with a balance, 2 those with turnover, 3 those with either. */
export function isInView(view: number, account: AccountTurnover): boolean {
  const hasTurnover = account.debit !== 0 || account.credit !== 0;
  return view === 0 || (view !== 1 && hasTurnover) || (view !== 2 && endBalance(account) !== 0);
}
