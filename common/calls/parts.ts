import type { LoadOptions } from '../filter';
import type { ExportOptions } from '../list-export';
import type { TableSettingRecord } from '../print/table-setting';
import { type Given, type Optional, type Schema, type Static, Type } from './schema';

const orNull = <S extends Schema>(schema: S) => Type.Union([schema, Type.Null()]);
/** A member that may be missing or null. */
export const option = <S extends Schema>(schema: S) => Type.Optional(orNull(schema));
/** The same, but the client always gives it. */
export const optional = <S extends Schema>(schema: S) =>
  option(schema) as unknown as Schema<Static<S> | null, Given<S> | null> & Optional;

/** The client gives a date; it travels as the text of its day. */
export const asDay = (text: Schema<string>) => text as Schema<any, any> as Schema<string, Date>;
export const day = asDay(Type.String());

export const line = (maxLength: number, minLength = 0) => Type.String({ maxLength, minLength });
export const password = line(200);

/** The mark of what a save replaces, as it was read. Without it the save takes the place of whatever is there. */
export const stateMark = Type.Optional(Type.String());

/** Whether to ask the user before something is done; after a "Yes", the questions that he or she has agreed to. */
export const asksFirst = Type.Optional(Type.Union([Type.Boolean(), Type.Array(Type.String())]));

export const idList = Type.Array(Type.Integer(), { maxItems: 100_000 });

const rowCount = optional(Type.Integer({ minimum: 0, maximum: Number.MAX_SAFE_INTEGER }));
const sort = optional(
  Type.Array(Type.Object({ selector: Type.String(), desc: Type.Optional(Type.Boolean()) }), { maxItems: 10 }),
);
const filteredBy = Type.Optional(Type.Array(Type.String(), { maxItems: 100 }));
/** The body of every paged list. The filter's own grammar is checked when it becomes SQL. */
export const loadOptions = Type.Object({
  skip: rowCount,
  take: rowCount,
  requireTotalCount: Type.Optional(Type.Boolean()),
  sort,
  filter: optional(Type.Array(Type.Any())),
  filteredBy,
  sought: optional(
    Type.Object({
      text: Type.String(),
      codes: Type.Array(Type.String(), { maxItems: 10 }),
      name: option(Type.String()),
    }),
  ),
}) as unknown as Schema<LoadOptions>;

const condition = Type.Object({
  field: Type.String(),
  operation: Type.String(),
  ValueArray: Type.Optional(Type.Array(Type.Object({}))),
});
/** The filters and order of a report's grid. */
export const gridOptions = optional(
  Type.Object({
    filter: optional(Type.Array(condition, { maxItems: 100 })),
    gridFilter: optional(Type.Array(Type.Any())),
    filteredBy,
    sort,
  }) as unknown as Schema<Partial<ExportOptions>>,
);

/** The columns and the paper of a printed table; without them it has all columns. */
const tableSetting = optional(
  Type.Object({
    id: Type.String(),
    paperSize: Type.String(),
    columns: Type.Array(
      Type.Object({ key: Type.String(), title: Type.String(), width: Type.Number(), visible: Type.Boolean() }),
      { maxItems: 100 },
    ),
  }) as Schema<TableSettingRecord>,
);

/** How a table is printed; `rowCount` ends each page early. */
export const layout = { tableSetting, rowCount: option(Type.Integer({ minimum: 0 })) };

/** What nearly every report is narrowed by; `projectId` is 0 for all, -1 for what stands on none. */
export const period = { start: day, end: day, projectId: Type.Integer() };

const numbers = Type.Array(Type.Integer(), { maxItems: 10_000 });
/** The same with the documents that count, by their numbers. */
export const range = {
  ...period,
  documentRange: optional(
    Type.Object({
      start: Type.Integer(),
      end: Type.Integer(),
      numbers,
      exceptStart: Type.Integer(),
      exceptEnd: Type.Integer(),
      exceptNumbers: numbers,
    }),
  ),
};
/** The same with the opening and closing documents that count. */
export const scope = {
  ...range,
  includeOpeningDocument: Type.Boolean(),
  includeClosingDocument: Type.Boolean(),
  afterClosingTemporaryAccounts: Type.Boolean(),
};

/** The title of the list's tab, what the list was last loaded with, and the chosen rows: none of them mean all. */
export const list = {
  title: optional(Type.String({ maxLength: 200 })),
  loadOptions: optional(loadOptions),
  idList: optional(idList),
};

/** The forms of some records, or what the designed template `templateId` makes of them. */
export const form = {
  idList: Type.Array(Type.Integer()),
  paperSize: option(Type.String()),
  showDateTime: option(Type.Boolean()),
  templateId: option(Type.Integer()),
};

/** A mail with a link to one of our own pages for outsiders. */
export const linkMail = {
  email: Type.String({ pattern: '^[^\\s@<>]+@[^\\s@<>]+$', maxLength: 200 }),
  contact: Type.String({ maxLength: 200 }),
  subject: Type.String({ maxLength: 200 }),
  link: Type.String({ maxLength: 1000 }),
};

/** A sheet of labels, in millimetres. */
export const labelSheet = {
  width: Type.Number(),
  height: Type.Number(),
  horizontalSpacing: Type.Number(),
  verticalSpacing: Type.Number(),
  drawBorder: Type.Boolean(),
  /** A paper size, or label paper: "Label", "2Columns-Label", "3Columns-Label". */
  paperKind: Type.String(),
  /** Of a sheet: "top,right,bottom,left". Label paper has none. */
  margins: Type.Optional(Type.String({ maxLength: 50 })),
};
