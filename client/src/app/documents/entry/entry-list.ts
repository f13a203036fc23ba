import { inject } from '@angular/core';
import type { Permission } from '@common/permission';
import { seesAllDocuments } from '@common/rights';
import type { HttpRequest } from '@core/http-request';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import type { Column } from '@kit/types';
import type { EntityListOptions } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import type { Entry } from './entry';

/** The options that the lists of journal documents and of aggregated ones have in common. */
export function entryList(): Partial<EntityListOptions<any>> {
  return {
    allowMultiSelect: true,
    sort: [{ selector: 'number', desc: false }],
    listSearchColumns: ['description', 'number', 'debit', 'project.title'],
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'dateTime', caption: 'Date' },
      { dataField: 'description', caption: 'Description' },
      { dataField: 'debit', caption: 'Amount' },
      { dataField: 'project.title', caption: 'Project' },
    ],
  };
}

/** The columns of both lists from the number to the amount. The page gives the cell "number". */
export function entryListColumns(business: Business, year: FinancialYear): Column[] {
  const whole: Column = { dataType: 'number', width: 90, format: '#0', allowHeaderFiltering: false };
  return [
    { ...whole, dataField: 'number', caption: 'Number', cellTemplate: 'number' },
    { ...whole, dataField: 'reference', caption: 'Reference' },
    {
      dataField: 'dateTime',
      caption: 'Date',
      dataType: 'date',
      width: 130,
      headerFilter: Utils.createDateHeaderFilter(business, year),
      calculateFilterExpression: Utils.calcDateHeaderFilter('dateTime'),
    },
    { dataField: 'description', caption: 'Description', minWidth: 200 },
    {
      dataField: 'debit',
      caption: 'Amount',
      dataType: 'number',
      width: 150,
      format: Utils.getGridCurrencyFormat(business),
    },
  ];
}

/** The command that numbers all documents anew, for those who see all. */
export function sortCommands(permission: Permission, call: () => HttpRequest<unknown>): RowsCommand[] {
  const command: RowsCommand = {
    text: 'Sort-Documents',
    icon: 'sorted',
    permission,
    separator: true,
    call,
    question: () => ({ title: 'Sort-Documents', text: 'Sort-Documents-Are-You-Sure' }),
  };
  return seesAllDocuments(inject(SessionService).getCurrentBusinessUser().value!) ? [command] : [];
}

/** Hands the chosen documents to the page's popup of print options. */
export function printDocumentsCommand(
  permission: Permission,
  action: (documents: Entry[]) => void,
): RowsCommand<Entry> {
  return { text: 'Print-Document', icon: 'print', permission, needsRows: true, most: 50, action };
}
