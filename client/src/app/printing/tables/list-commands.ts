import { inject } from '@angular/core';
import type { Permission } from '@common/permission';
import type { PrintFormType } from '@common/print/form-type';
import type { InvoiceListParameters } from '@common/print/table-columns';
import type { FileRequest } from '@core/api/file-api';
import { deliver } from '@core/deliver';
import { everyPage } from '@core/every-page';
import { SessionService } from '@core/session.service';
import { notifyWarning } from '@kit/layers/notify';
import type { EntityList } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { defer, of, switchMap } from 'rxjs';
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
  /** The ids to print when no row is chosen; null where the list's filter tells. */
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
  { parameters, templates, name, allIds = () => null }: PrintOptions = {},
): RowsCommand<{ id: number }> {
  const settings = inject(PrintSettingService);
  const session = inject(SessionService);
  return {
    text: 'Print',
    icon: 'print',
    permission,
    action: (rows, loading) => {
      const found = rows.length ? null : allIds();
      if (found?.length === 0) return notifyWarning('Nothing-To-Print');
      const ids = found ?? rows.map(({ id }) => id);
      const member = session.getCurrentBusinessUser().value!;
      const year = session.getCurrentFinancialYear().value!;
      const asked = templates
        ? settings.showTemplate(table, member, year, templates, ids)
        : settings.show(table, parameters);
      asked.subscribe((setting) => deliver(request(setting, ids), { target: 'print', name, loading }));
    },
  };
}

/**
 * The command "Excel-Export" of a list page. Without a chosen row the ids are those of `allIds`; null stands for all
 * that the list's filter lets pass.
 */
export function excelCommand(
  permission: Right,
  name: string,
  request: (ids: number[] | null) => FileRequest,
  allIds: () => number[] | null | Promise<number[] | null> = () => null,
): RowsCommand<{ id: number }> {
  return {
    text: 'Excel-Export',
    icon: 'exportxlsx',
    permission,
    action: (rows, loading) => {
      const ids = defer(async () => (rows.length ? rows.map(({ id }) => id) : allIds()));
      // No ids would mean the whole list.
      const file = ids.pipe(switchMap((found) => (found?.length === 0 ? of(null) : request(found))));
      // A click on a row chooses it, also where somebody only looks at it.
      const done = (delivered: boolean) => delivered && rows.length === 1 && notifyWarning('Export-Of-One-Row');
      deliver(file, { name, loading, done });
    },
  };
}

/**
 * The same for lists that people export as a whole, to keep them or take them elsewhere: one chosen row makes no
 * difference, for a click chooses it, but several are meant.
 */
export function wholeExcelCommand(...described: Parameters<typeof excelCommand>): RowsCommand<{ id: number }> {
  const command = excelCommand(...described);
  return { ...command, action: (rows, loading) => command.action!(rows.length > 1 ? rows : [], loading) };
}

/** The ids of all that a list shows, for calls that know no filter; null where nothing narrows the list. */
export async function shownIds<T extends { id: number }>(
  { tab, lastLoadOptions, load }: EntityList<T>,
  recordsOf: (rows: T[]) => { id: number }[] = (rows) => rows,
): Promise<number[] | null> {
  const { filter, sort, filteredBy } = lastLoadOptions;
  if (!tab?.filter && !filteredBy?.length) return null;
  return recordsOf(await everyPage((page) => load({ ...page, filter, sort }))).map(({ id }) => id);
}
