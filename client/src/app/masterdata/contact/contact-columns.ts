import { CategoryType } from '@common/enums';
import { provinces } from '@common/provinces';
import type { Column, Lookup } from '@kit/types';
import { categoryColumn } from '../category/category-column';

/** A contact's state is the id of its province, as text. */
const states: Lookup = {
  dataSource: provinces.map(({ id, name }) => ({ id: String(id), name })),
  valueExpr: 'id',
  displayExpr: 'name',
};

/** The columns of a grid of contacts. Called in the page's constructor. */
export function contactColumns(): Column[] {
  return [
    { dataField: 'code', caption: 'Code', width: 100, allowHeaderFiltering: false },
    categoryColumn([CategoryType.Contact]),
    { dataField: 'displayName', caption: 'Display-Name', minWidth: 150, cellTemplate: 'displayName' },
    { dataField: 'company', caption: 'Company', width: 100 },
    { dataField: 'country', caption: 'Country', width: 100 },
    { dataField: 'state', caption: 'State', width: 100, lookup: states },
    { dataField: 'city', caption: 'City', width: 100 },
    { dataField: 'mobile', caption: 'Mobile', width: 115 },
    { dataField: 'phone', caption: 'Phone', width: 115 },
    { dataField: 'email', caption: 'Email', width: 170, cellTemplate: 'email' },
    { dataField: 'nationalCode', caption: 'National-Code', width: 100 },
    { dataField: 'economicCode', caption: 'Economic-Code', width: 100 },
    { dataField: 'registrationNumber', caption: 'Registration-Number', width: 100 },
    { dataField: 'active', caption: 'Active', dataType: 'boolean', width: 80, allowHeaderFiltering: false },
    { dataField: 'birthDate', caption: 'BirthDate', dataType: 'date', width: 100, allowHeaderFiltering: false },
    {
      dataField: 'membershipDate',
      caption: 'MembershipDate',
      dataType: 'date',
      width: 100,
      allowHeaderFiltering: false,
    },
  ];
}
