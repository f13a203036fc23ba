import { inject } from '@angular/core';
import type { Permission } from '@common/permission';
import type { InvoiceListParameters } from '@common/print/table-columns';
import type { FileRequest } from '@core/api/file-api';
import { deliver } from '@core/deliver';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { PrintSettingService } from './print-setting.service';
import type { TableSetting } from './table-setting';

type Right = Permission | Permission[];

/**
 * The command "Print" of a list page. It asks for the columns of the table, then prints the chosen rows or else all
 * that it shows.
 */
export function printCommand(
  permission: Right,
  table: string,
  request: (setting: TableSetting | null, ids: number[]) => FileRequest,
  parameters: InvoiceListParameters | null = null,
): RowsCommand<{ id: number }> {
  const settings = inject(PrintSettingService);
  return {
    text: 'Print',
    icon: 'print',
    permission,
    action: (rows, loading) =>
      settings.show(table, parameters).subscribe((setting) => {
        const ids = rows.map(({ id }) => id);
        deliver(request(setting, ids), { target: 'print', loading });
      }),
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
