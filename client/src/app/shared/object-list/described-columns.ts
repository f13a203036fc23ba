import { type Fields, inOrder, titleOf } from '@common/records/fields';
import type { Column } from '@kit/types';

const kinds: Record<string, Column> = {
  flag: { dataType: 'boolean', allowHeaderFiltering: false },
  day: { dataType: 'date', allowHeaderFiltering: false },
};

/**
 * The columns of a record's list: those that have a width in its description, and those of `own`, which says what is
 * special about one. `heads` gives their order, see `inOrder`.
 */
export function describedColumns(fields: Fields, heads: string, own: Record<string, Column> = {}): Column[] {
  return Object.entries(inOrder(fields, heads)).flatMap(([name, field]) => {
    const { grid: width } = field.options;
    if (!width && !own[name]) return [];
    return {
      dataField: name,
      caption: titleOf(name, field),
      ...(width && { width }),
      ...(field.codeWidth ? { allowHeaderFiltering: false } : kinds[field.kind]),
      ...own[name],
    };
  });
}
