import { CheckStatus } from './enums';
import type { Filter } from './filter';

/** A tab of a list of cheques. A print of the list is told its place only. */
export interface CheckTab {
  text: MessageKey;
  /** Where all its cheques have the same. */
  status?: CheckStatus;
  filter: Filter | null;
}

const { Normal, Deposited, Cleared, Refunded, Spent } = CheckStatus;

const titles: Record<CheckStatus, MessageKey> = {
  [Normal]: 'Normal',
  [Deposited]: 'In-Collection',
  [Cleared]: 'Cleared',
  [Refunded]: 'Refunded',
  [Spent]: 'Spent',
};

/** The business's own cheque is not collected: it passes. */
export function checkStatusTitle(status: CheckStatus, paid: boolean): MessageKey {
  return status === Cleared && paid ? 'Passed' : titles[status];
}

export function checkTabs(paid: boolean, today: Date): CheckTab[] {
  const of = (status: CheckStatus): CheckTab => ({
    text: checkStatusTitle(status, paid),
    status,
    filter: ['status', '=', status],
  });
  const all: CheckTab = { text: 'All', filter: null };
  const open: Filter = [['status', '=', Normal], 'or', ['status', '=', Deposited]];
  const overdue: CheckTab = { text: 'Due-Date-Passed', filter: [['date', '<', today], 'and', open] };
  if (paid) return [all, overdue, of(Cleared), of(Refunded)];
  return [all, of(Normal), overdue, of(Deposited), of(Cleared), of(Refunded), of(Spent)];
}
