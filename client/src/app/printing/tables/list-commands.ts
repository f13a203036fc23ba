import { inject } from '@angular/core';
import type { Permission } from '@common/permission';
import type { PrintFormType } from '@common/print/form-type';
import type { InvoiceListParameters } from '@common/print/table-columns';
import type { FileRequest } from '@core/api/file-api';
import { deliver } from '@core/deliver';
import { SessionService } from '@core/session.service';
import { notifyWarning } from '@kit/layers/notify';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { PrintSettingService } from './print-setting.service';
import type { TableSetting } from './table-setting';

type Right = Permission | Permission[];

interface PrintOptions {
  /** What else decides on the columns that are offered. */
  parameters?: InvoiceListParameters;
  /** The kind of designed templates that are offered beside the table. */
  templates?: PrintFormType;
  /** The name of the file where it is saved. */
  name?: string;
  /** The ids to print when no row is chosen and the list's filter doesn't tell; null when there are none. */
  allIds?(): number[] | null;
}

/**
 * The command "Print" of a list page. It asks for the columns of the table, then prints the chosen rows or else all
 * that it shows.
 */
export function printCommand(
  permission: Right,
  table: string,
  request: (setting: TableSetting | null, ids: number[]) => FileRequest,
  { parameters, templates, name, allIds = () => [] }: PrintOptions = {},
): RowsCommand<{ id: number }> {
  const settings = inject(PrintSettingService);
  const session = inject(SessionService);
  return {
    text: 'Print',
    icon: 'print',
    permission,
    action: (rows, loading) => {
      const ids = rows.length ? rows.map(({ id }) => id) : allIds();
      if (!ids) return notifyWarning('Nothing-To-Print');
      const member = session.getCurrentBusinessUser().value!;
      const year = session.getCurrentFinancialYear().value!;
      const asked = templates
        ? settings.showTemplate(table, member, year, templates, ids)
        : settings.show(table, parameters);
      asked.subscribe((setting) => deliver(request(setting, ids), { target: 'print', name, loading }));
    },
  };
}

/** The command "Excel-Export" of a list page; the ids are null when no row is chosen. */
export function excelCommand(
  permission: Right,
  name: string,
  request: (ids: number[] | null) => FileRequest,
): RowsCommand<{ id: number }> {
  return {
    text: 'Excel-Export',
    icon: 'exportxlsx',
    permission,
    action: (rows, loading) => deliver(request(rows.length ? rows.map(({ id }) => id) : null), { name, loading }),
  };
}
