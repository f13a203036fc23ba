/*
 * Makes the grid columns that cheque lists are put together from, including a status column whose
 * choices depend on the side. Columns passed through ofStatus carry a state, by which CheckList
 * decides on which tab they are available.
 */
import { checkStatusTitle } from '@common/checks';
import { CheckStatus } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { Column } from '@kit/types';
import type { CheckColumn } from './check-list';

export const markColumn: Column = {
  name: 'mark',
  width: 40,
  cellTemplate: 'mark',
  alignment: 'center',
  allowFiltering: false,
  allowSorting: false,
  allowResizing: false,
  allowReordering: false,
};

export function textColumn(dataField: string, caption: Message, width: number): Column {
  return { dataField, caption, width, dataType: 'string', allowHeaderFiltering: false };
}

export function dayColumn(dataField: string, caption: Message): Column {
  return { dataField, caption, width: 110, dataType: 'date', allowHeaderFiltering: false };
}

export function statusColumn(paidCheck: boolean): Column {
  const { Normal, Deposited, Cleared, Refunded, Spent } = CheckStatus;
  // Paid cheques are offered no Deposited or Spent state. The titles depend on the side too, and
  // they are translated when the column is made.
  const states = paidCheck ? [Normal, Cleared, Refunded] : [Normal, Deposited, Cleared, Refunded, Spent];
  const nameOf = (status: CheckStatus) => translator().translate(checkStatusTitle(status, paidCheck));
  return {
    dataField: 'status',
    caption: 'Status',
    width: 130,
    cellTemplate: 'status',
    lookup: { dataSource: states.map((id) => ({ id, name: nameOf(id) })), valueExpr: 'id', displayExpr: 'name' },
  };
}

/** Marks columns that only the tab of one state shows. */
export function ofStatus(status: CheckStatus, ...columns: Column[]): CheckColumn[] {
  // CheckList switches these columns by name when the tab changes, so each needs a dataField to
  // take its name from. The originals stay unchanged.
  return columns.map((column) => ({ ...column, name: column.dataField, status }));
}
