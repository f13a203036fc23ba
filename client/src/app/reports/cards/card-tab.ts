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
  /** The text of the grid while it has no rows. */
  emptyText?: MessageKey;
}

/** Makes a tab. It lets the columns know the type of the rows. */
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
  settings: { stateKey },
  ...more,
});
