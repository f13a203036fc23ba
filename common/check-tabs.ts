import { CheckStatus } from './enums';
import type { Filter } from './filter';

/** A tab of a list of cheques. A print of the list is told its place only. */
export interface CheckTab {
  text: string;
  /** Where all its cheques have the same. */
  status?: CheckStatus;
  filter: Filter | null;
}

const { Normal, Deposited, Cleared, Refunded, Spent } = CheckStatus;

export function checkTabs(paid: boolean, today: Date): CheckTab[] {
  const of = (text: string, status: CheckStatus): CheckTab => ({ text, status, filter: ['status', '=', status] });
  const all = { text: 'All', filter: null };
  const open: Filter = [['status', '=', Normal], 'or', ['status', '=', Deposited]];
  const overdue: CheckTab = { text: 'Due-Date-Passed', filter: [['date', '<', today], 'and', open] };
  if (paid) return [all, overdue, of('Passed', Cleared), of('Refunded', Refunded)];
  return [
    all,
    of('Normal', Normal),
    overdue,
    of('In-Collection', Deposited),
    of('Cleared', Cleared),
    of('Refunded', Refunded),
    of('Spent', Spent),
  ];
}
