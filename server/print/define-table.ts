import { type Body, type Path, schemaOf } from '../../common/calls/described';
import { type Members, type Schema, Type } from '../../common/calls/schema';
import type { ActionType } from '../../common/enums';
import { type Filter, joinFilters, type LoadOptions } from '../../common/filter';
import { type ExportCondition, exportFilter, type ExportOptions } from '../../common/list-export';
import { type CallOptions, type Right, type YearContext, yearQuery } from '../http/calls';
import { pageOf } from '../http/page';
import { refuse } from '../http/refusal';
import { project } from '../kinds/project';
import type { Fields, ReadScope, Row } from '../records/fields';
import { oneOf } from '../records/limits';
import type { RecordKind } from '../records/record-kind';
import { given } from './pieces';
import { type PrintScope, show, translatorOf } from './printing';
import type { Table } from './table';
import { tablePdf, tableSheet } from './table-files';
import type { Value } from './values';

type PrintPath = Extract<Path, `print/${string}`>;
type ExportPath = Extract<Path, `export/${string}`>;
type Layout = Body<'print/capitalStatement'>;

/** Declares a call that answers with a list or report as a PDF. */
export function definePrint<P extends PrintPath>(
  path: P,
  right: Right,
  read: (context: YearContext, body: Body<P>) => Table,
): void {
  yearQuery(path, right, schemaOf(path) as Schema<Body<P> & Layout>, (context, body) =>
    tablePdf(context, filteredBy(read(context, body), body), body.tableSetting, body.rowCount ?? 0),
  );
}

/** Declares a call that answers with a list or report as a spreadsheet; each of several tables gets a sheet. */
export function defineExport<E extends ExportPath>(
  path: E,
  right: Right,
  read: (context: YearContext, body: Body<E>) => Table | Table[],
  schema = schemaOf(path),
  options?: CallOptions,
): void {
  const sheet = (context: YearContext, body: any) =>
    tableSheet(context, ...[read(context, body)].flat().map((one) => filteredBy(one, body)));
  yearQuery(path, right, schema, sheet, options);
}

/**
 * Declares two calls for one table: a path that answers with a PDF, and one that answers with a spreadsheet. Members
 * that only the print is sent may be missing. With `logged`, the log names whoever has taken the spreadsheet.
 */
export function defineTable<P extends PrintPath, E extends ExportPath>(
  [print, exported]: [P, E],
  rights: Right | Record<'print' | 'export', Right>,
  read: (context: YearContext, body: Body<E> & Partial<Body<P>>) => Table,
  logged?: ActionType,
): void {
  const apart = rights && typeof rights === 'object' && 'print' in rights ? rights : { print: rights, export: rights };
  const mayBeMissing = Object.entries(membersOf(print)).map(([name, one]) => [name, Type.Optional(one)]);
  const both = Type.Object({ ...Object.fromEntries(mayBeMissing), ...membersOf(exported) });
  definePrint(print, apart.print, (context, body) => read(context, body as Body<E> & Body<P>));
  const before = (context: YearContext, { idList }: { idList?: number[] | null }) =>
    context.log(logged!, 0, idList?.length ? String(idList.length) : '');
  defineExport(exported, apart.export, read as never, both as never, logged ? { before } : {});
}

const membersOf = (path: Path) => (schemaOf(path) as unknown as { properties: Members }).properties;

const longestFilterName = 200;

/** A table that says by what the request has filtered its grid or list, or that its rows were chosen one by one. */
export function filteredBy(table: Table, body: unknown): Table {
  const { gridOptions, loadOptions, idList, allOfTab } = (body ?? {}) as Partial<Record<string, object>>;
  // Chosen rows of a list are no longer all that its filter has found. Other ids are narrowed by the filter.
  if (!gridOptions && !allOfTab && Array.isArray(idList) && idList.length > 0) {
    return { sumTitle: 'Sum-Of-These', ...table, about: [...(table.about ?? []), { message: 'Selected-Rows' }] };
  }
  // The card of a contact is sent its grid's options by the other name.
  const asked: Partial<ExportOptions> = { ...loadOptions, ...gridOptions };
  const names = (asked.filteredBy ?? []).map((name) =>
    name.length > longestFilterName ? `${name.slice(0, longestFilterName)}…` : name,
  );
  const filtered = names.length > 0 || !!asked.filter?.some((one) => one?.field);
  return filtered && table.filtered !== false
    ? { ...table, filtered, about: [...(table.about ?? []), ...names] }
    : table;
}

/** The most ids that go into a filter. */
const mostIdsInFilter = 2000;

/** The records of all pages of a list, in the list's order or else by number or code; with ids, only those. */
export function listRows<F extends Fields>(
  kind: RecordKind<F>,
  scope: ReadScope,
  body: { loadOptions?: LoadOptions | null; idList?: number[] | null },
  more?: Filter | null,
): Row<F>[] {
  const { filter, sort } = body.loadOptions ?? {};
  const ids = new Set(body.idList);
  const few = ids.size > 0 && ids.size <= mostIdsInFilter ? oneOf([...ids].map((id) => ['id', '=', id])) : null;
  const usual = ['number', 'code'].filter((field) => field in kind.fields).map((selector) => ({ selector }));
  const rows = kind.all(scope, joinFilters(filter, more, few), sort?.length ? sort : usual);
  return ids.size ? rows.filter(({ id }) => ids.has(id)) : rows;
}

/** The order that an address names, for calls whose body has no place for it: "-totalAmount,number". */
export const orderIn = (query: Record<string, string | undefined>): LoadOptions => ({
  sort: given((query['order'] ?? '').split(',')).map((field) => ({
    selector: field.replace('-', ''),
    desc: field.startsWith('-'),
  })),
});

/** A grid's filters and order in the form of load options. */
export function gridLoadOptions(options: unknown): LoadOptions {
  const { filter, gridFilter, sort } = (options ?? {}) as Partial<ExportOptions>;
  if (gridFilter !== undefined) return { filter: gridFilter, sort };
  const needsList = ({ operation, ValueArray }: ExportCondition) => !ValueArray && /^(in|ex)clude$/.test(operation);
  refuse(filter?.some((one) => needsList(one) && !Array.isArray(one.value)) && 'Invalid-Filter');
  return { filter: exportFilter(filter ?? []), sort };
}

/** The rows of a report that its grid shows, in the grid's order. They need the grid's fields. */
export const gridRows = <T>(rows: T[], options: unknown): T[] => pageOf(rows, gridLoadOptions(options)).data;

/** The line below a report's title: its period, and its project or the projects that the member is kept to. */
export function periodOf(
  context: ReadScope & PrintScope,
  {
    start,
    end,
    projectId,
    projectIds = [],
  }: { start: string; end: string; projectId?: number | null; projectIds?: number[] },
): Value[] {
  const t = translatorOf(context);
  const period = t.translate('Period-x-To-y', show(t, { date: start }), show(t, { date: end }));
  if (!projectId) return [period, ...projectIds.map((id) => project.get(context, id).title)];
  return [period, projectId < 0 ? { message: 'No-Project' } : project.get(context, projectId).title];
}
