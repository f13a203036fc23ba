import type { GridOptions } from '@kit/grid/grid-settings.directive';
import type { ReportColumn } from '../frame/report-columns';

/** One tab of a card, with its grid. */
export interface CardTab<R = any> {
  text: Message;
  badge?: number | null;
  visible?: boolean;
  rows: R[];
  columns: ReportColumn<R>[];
  settings: Partial<GridOptions> & { stateKey: string };
  /** What the grid says while it has no rows. */
  emptyText?: MessageKey;
}

/** Lets the columns know the type of the rows. */
export const cardTab = <R>(
  text: Message,
  stateKey: string,
  rows: R[],
  columns: ReportColumn<R>[],
  more: Partial<CardTab> = {},
): CardTab => ({
  text,
  rows,
  columns,
  settings: { stateKey, pageSize: 10 },
  ...more,
});
