import { type Filter, joinFilters, type LoadOptions } from '../../common/filter';
import { type ExportCondition, exportFilter, type ExportOptions } from '../../common/list-export';
import { type Right, type YearContext, yearQuery } from '../http/calls';
import { pageOf } from '../http/page';
import { refuse } from '../http/refusal';
import { type Static, type TSchema, Type } from '../http/schema';
import { project } from '../areas/masterdata/project';
import { idList, loadOptions } from '../records/define-record';
import type { Fields, ReadScope, Row } from '../records/fields';
import { oneOf } from '../records/limits';
import type { RecordKind } from '../records/record-kind';
import { type PrintScope, show, translatorOf } from './printing';
import type { Table } from './table';
import { tablePdf, tableSheet } from './table-files';
import type { Value } from './values';

/** A member of a body that may be missing or null. */
export const optional = <T extends TSchema>(schema: T) => Type.Optional(Type.Union([schema, Type.Null()]));

export const tableSetting = Type.Object({
  id: Type.String(),
  paperSize: Type.String(),
  columns: Type.Array(
    Type.Object({ key: Type.String(), title: Type.String(), width: Type.Number(), visible: Type.Boolean() }),
    { maxItems: 100 },
  ),
});

/** What the print of a list sends; its export sends less. */
export const listBody = {
  title: optional(Type.String({ maxLength: 200 })),
  loadOptions: optional(loadOptions),
  idList: optional(idList),
};

const condition = Type.Object({
  field: Type.String(),
  operation: Type.String(),
  ValueArray: Type.Optional(Type.Array(Type.Object({}))),
});
/** The filters and order of a report's grid. */
export const gridOptions = optional(
  Type.Object({ filter: optional(Type.Array(condition, { maxItems: 100 })), sort: loadOptions.properties.sort }),
);

export type Members = Record<string, TSchema>;
export type BodyOf<M extends Members> = Static<ReturnType<typeof Type.Object<M>>>;

interface TableCalls<M extends Members> {
  right: Right;
  /** Where the spreadsheet asks for another. */
  exportRight?: Right;
  /** Beside `tableSetting` and `rowCount`. What only one of the two calls sends is optional. */
  body: M;
  /** The operations, where they are not both called by the table's name; false for none. */
  print?: string | false;
  export?: string | false;
}

/** Answers "print/<name>" with a list or report as a PDF, and "export/<name>" with the same as a spreadsheet. */
export function defineTable<M extends Members>(
  name: string,
  calls: TableCalls<M>,
  read: (context: YearContext, body: BodyOf<M>) => Table,
): void {
  const { right, exportRight = right, print = name, export: exported = name } = calls;
  const layout = { tableSetting: optional(tableSetting), rowCount: optional(Type.Integer({ minimum: 0 })) };
  if (print) {
    yearQuery(`print/${print}`, right, Type.Object({ ...(calls.body as object), ...layout }), (context, body) =>
      tablePdf(context, read(context, body as BodyOf<M>), body.tableSetting, body.rowCount ?? 0),
    );
  }
  if (exported) {
    yearQuery(`export/${exported}`, exportRight, Type.Object(calls.body as Members), (context, body) =>
      tableSheet(context, read(context, body as BodyOf<M>)),
    );
  }
}

/** So many ids still go into a filter. */
const mostIdsInFilter = 2000;

/** All records that the list shows on all its pages, in its order or else by number or code; with ids, only those. */
export function listRows<F extends Fields>(
  kind: RecordKind<F>,
  scope: ReadScope,
  body: { loadOptions?: unknown; idList?: number[] | null },
  more?: Filter | null,
): Row<F>[] {
  const { filter, sort } = (body.loadOptions ?? {}) as LoadOptions;
  const ids = new Set(body.idList);
  const few = ids.size > 0 && ids.size <= mostIdsInFilter ? oneOf([...ids].map((id) => ['id', '=', id])) : null;
  const usual = ['number', 'code'].filter((field) => field in kind.fields).map((selector) => ({ selector }));
  const rows = kind.all(scope, joinFilters(filter, more, few), sort?.length ? sort : usual);
  return ids.size ? rows.filter(({ id }) => ids.has(id)) : rows;
}

/** A grid's filters and order in the form of load options. */
export function gridLoadOptions(options: unknown): LoadOptions {
  const { filter, sort } = (options ?? {}) as Partial<ExportOptions>;
  const needsList = ({ operation, ValueArray }: ExportCondition) => !ValueArray && /^(in|ex)clude$/.test(operation);
  refuse(filter?.some((one) => needsList(one) && !Array.isArray(one.value)) && 'Invalid-Filter');
  return { filter: exportFilter(filter ?? []), sort };
}

/** The rows of a report that its grid shows, in the grid's order. They need the grid's fields. */
export const gridRows = <T>(rows: T[], options: unknown): T[] => pageOf(rows, gridLoadOptions(options)).data;

/** What stands below a report's title: its period, and its project or the projects that it is kept to. */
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
