import { CategoryType } from '@common/enums';
import { provinces } from '@common/provinces';
import { contactRecord } from '@common/records/contact';
import type { Column, Lookup } from '@kit/types';
import { describedColumns } from '@shared/object-list/described-columns';
import { categoryColumn } from '../category/category-column';

/** A contact's state is the id of its province, as text. */
const states: Lookup = {
  dataSource: provinces.map(({ id, name }) => ({ id: String(id), name })),
  valueExpr: 'id',
  displayExpr: 'name',
};

/** The columns of a grid of contacts. It is called in the page's constructor. */
export function contactColumns(): Column[] {
  return describedColumns(contactRecord, 'code active birthDate', {
    category: categoryColumn([CategoryType.Contact]),
    displayName: { minWidth: 150, cellTemplate: 'displayName' },
    state: { lookup: states },
    email: { cellTemplate: 'email' },
  });
}
