import { anyFilter } from '@common/filter';
import type { Column, FilterExpression } from '@kit/types';

/** A field of the rows: a column on the desktop, a place in the form on phones. */
export interface EditableColumn<R = any> extends Column<R> {
  /** The fields in which a search on this column looks, for columns that show a record by its name. */
  searchColumns?: string[];
}

/** The column as the data grid takes it. */
export function toGridColumn<R>(column: EditableColumn<R>): Column<R> {
  const { searchColumns, allowHeaderFiltering = false } = column;
  return {
    calculateFilterExpression: searchColumns?.length ? searchIn(searchColumns) : undefined,
    ...column,
    allowHeaderFiltering,
    editCellTemplate: 'editor',
  };
}

/**
 * Searches the fields for a text, whatever operation was chosen: a record has no order, and nobody types its whole
 * name.
 */
function searchIn(fields: string[]): FilterExpression {
  return (value) => anyFilter(fields.map((field) => [field, 'contains', value]));
}

export function searchFields(columns: EditableColumn[]): string[] {
  return columns.flatMap(({ searchColumns, dataField }) => searchColumns ?? (dataField ? [dataField] : []));
}
