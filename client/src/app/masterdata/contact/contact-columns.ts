import { CategoryType } from '@common/enums';
import { anyFilter, type FilterCondition } from '@common/filter';
import { foldToSeek } from '@common/fold';
import { provinceName, provinces } from '@common/provinces';
import { contactRecord } from '@common/records/contact';
import type { Contact } from '@core/models/contact';
import type { Column, FilterExpression } from '@kit/types';
import { describedColumns } from '@shared/object-list/described-columns';
import { categoryColumn } from '../category/category-column';

/** Finds states by their names. Of a province only the id is stored, and a state abroad by its name. */
export const byStateName: FilterExpression = (text: string) => {
  const ids = provinces.filter(({ name }) => foldToSeek(name).includes(foldToSeek(text))).map(({ id }) => String(id));
  return anyFilter([['state', 'contains', text], ...ids.map((id): FilterCondition => ['state', '=', id])]);
};

/** The columns of a grid of contacts. It is called in the page's constructor. */
export function contactColumns(): Column[] {
  return describedColumns(contactRecord, 'code active birthDate', {
    // All paths begin alike, so that a cut one says nothing.
    category: { ...categoryColumn([CategoryType.Contact]), whole: true },
    displayName: { minWidth: 150, cellTemplate: 'displayName' },
    // Mostly the name again, one's own country and nothing: whoever needs them shows them.
    company: { visible: false },
    country: { visible: false },
    state: {
      calculateDisplayValue: ({ state }: Contact) => provinceName(state),
      calculateFilterExpression: byStateName,
      filterOperations: ['contains'],
      allowHeaderFiltering: false,
    },
    email: { cellTemplate: 'email', visible: false },
  });
}
