/*
 * Builds the head menu as plain items whose actions call the grid, its layout, its filters or its
 * totals. Sorting and total entries that do not suit the column stay in the list with visible set
 * to false. Hiding by the direct entry and by the list of columns takes the same path through
 * choose, so the filter is dropped either way.
 */
import { madeText } from '@common/localization/message';
import type { MenuItem } from '../layers/menu-item';
import type { GridColumn } from './grid-column';
import type { GridComponent } from './grid.component';
import { summaryNames, summaryTypes } from './summaries';

const canHide = ({ kind, options }: GridColumn) => kind === 'data' && options.allowHiding !== false;

/**
 * The menu on a column's head: sorting, the choice of columns, totals. The grid's own columns have the choice alone, which
 * brings back the last column that somebody has hidden.
 */
export function headMenu(grid: GridComponent, column: GridColumn): MenuItem[] {
  const { layout, totals } = grid;
  const sort = (text: Message, order: 'asc' | 'desc' | null): MenuItem => ({
    text,
    visible: grid.canSort(column),
    checked: layout.sortOrder(column.id) === order,
    action: () => grid.sort(column, order),
  });
  const choose = (other: GridColumn, visible: boolean) => {
    // Nobody could see any more why rows are missing.
    if (!visible) grid.filters.set(other, { value: undefined, values: undefined });
    layout.choose(other, visible);
  };
  // Relies on the order of summaryTypes: a number column gets all of them, a date column loses the
  // first two and any other column the first four. A type added at the front would shift these
  // cuts.
  const summaries = column.type === 'number' ? summaryTypes : summaryTypes.slice(column.type === 'date' ? 2 : 4);
  return [
    sort('Sort-Ascending', 'asc'),
    sort('Sort-Descending', 'desc'),
    sort('No-Sorting', null),
    {
      text: 'Hide-Column',
      separator: true,
      visible: canHide(column),
      action: () => choose(column, false),
    },
    {
      text: 'Choose-Columns',
      items: layout
        .ordered()
        .filter((other) => canHide(other) && other.options.available !== false)
        .map((other) => ({
          text: other.fullCaption || madeText(other.id),
          // A getter, because the menu stays open after a click: a plain value would keep the tick
          // from when the menu was built.
          get checked() {
            return layout.isVisible(other.id);
          },
          staysOpen: true,
          action: () => choose(other, !layout.isVisible(other.id)),
        })),
    },
    ...[...summaries, null].map((type, place) => ({
      text: type ? summaryNames[type] : 'No-Total',
      separator: place === 0,
      visible: grid.allowSummary && !!column.options.dataField,
      checked: type ? totals.has(column, type) : undefined,
      // The last entry passes null as its type; it also has no tick of its own.
      action: () => totals.add(type, column.id),
    })),
  ];
}
