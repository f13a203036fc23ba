import { CheckStatus } from './enums';
import type { Filter } from './filter';
import { type ExportCondition, exportFilter } from './list-export';
import type { Translator } from './localization/translator';

/** A tab of a list of cheques. Prints of the list name the tab by its place. */
export interface CheckTab {
  text: MessageKey;
  /** The state that all cheques on the tab have; missing where they differ. */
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

/** The title of a cheque's state. The business's own cheques aren't collected, they pass. */
export function checkStatusTitle(status: CheckStatus, paid: boolean): MessageKey {
  return status === Cleared && paid ? 'Passed' : titles[status];
}

type States = { status: CheckStatus; laterStatus: CheckStatus | null };

/** The states to tell of a cheque: the one in which its year has left it, and the one that it has by now in a later year. */
export const statesOf = ({ status, laterStatus }: States) => [...new Set([status, laterStatus ?? status])];

/** The same in words. */
export const statesIn = (t: Translator, check: States, paid: boolean) =>
  statesOf(check)
    .map((status) => t.translate(checkStatusTitle(status, paid)))
    .join(' - ');

/** The conditions on cheques whose money is still to come or to go, also by what a later year knows of them. */
export const openConditions: ExportCondition[] = [
  { field: 'status', operation: 'include', value: [Normal, Deposited] },
  { field: 'laterStatus', operation: 'exclude', value: [Cleared, Refunded, Spent] },
];
export const openChecks = exportFilter(openConditions)!;

export function checkTabs(paid: boolean, today: Date): CheckTab[] {
  const of = (status: CheckStatus): CheckTab => ({
    text: checkStatusTitle(status, paid),
    status,
    filter: ['status', '=', status],
  });
  const all: CheckTab = { text: 'All', filter: null };
  const overdue: CheckTab = { text: 'Due-Date-Passed', filter: [['date', '<', today], 'and', openChecks] };
  if (paid) return [all, overdue, of(Cleared), of(Refunded)];
  return [all, of(Normal), overdue, of(Deposited), of(Cleared), of(Refunded), of(Spent)];
}
