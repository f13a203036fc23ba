/*
 * Turns described fields into a SQLite table and carries rows between that table and the objects
 * used elsewhere. A `FieldTable` works out its columns once, when it is built, registers its
 * links, and hands the making of table and indexes to `bookTables`. `columnsOf` decides how each
 * kind of field is stored, and `answer` undoes this when rows are read, so the two must change
 * together. Fields of kind `lines` have no column here: they come back as empty lists, and their
 * rows are read from their own table by `ownerId`.
 */
import { fold } from '../../common/fold';
import { comparedIn } from '../../common/phone';
import { bookTables } from '../store/book';
import type { Database, SqlValue } from '../store/database';
import type { Field, Fields, LinkedKind, ReadScope, Row } from './fields';
import { packedQuery } from './packed-query';
import { addReference } from './references';

/**
 * `value` takes the whole row, not one field, because a text fills two columns and a link's column
 * is named differently from its field.
 */
interface Column {
  name: string;
  declaration: string;
  value: (row: any) => SqlValue;
}

/** A row with the columns that its table has beside the fields. */
export type Stored<F extends Fields> = Row<F> & { createdBy?: number; ownerId?: number; position?: number };

/** The table of described fields: that of a record, or that of a record's lines. */
export class FieldTable<F extends Fields> {
  private readonly columns: Column[];
  private readonly writing: string;

  /** `owner` names the kind of record to which lines belong. */
  constructor(
    readonly name: string,
    private readonly fields: F,
    owner: string | null = null,
    indexes: string[][] = [],
  ) {
    this.columns = [
      ...(owner ? lineColumns(owner) : recordColumns),
      ...Object.entries(fields).flatMap(([field, about]) => columnsOf(field, about)),
    ];
    const linked = Object.entries(fields)
      .filter(([, { kind }]) => kind === 'link' || kind === 'reference')
      .map(([field, about]) => ({
        target: targetName(about),
        column: columnsOf(field, about)[0].name,
        loose: about.options.loose,
        along: about.options.along,
      }));
    linked.forEach(({ target, ...reference }) => addReference({ targets: [target], table: name, ...reference }));

    // SQLite doesn't index referencing columns by itself; without these, deleting a linked record
    // or an owner would scan the whole table.
    const searched = [...linked.map(({ column }) => [column]), ...(owner ? [['ownerId']] : []), ...indexes];
    // Handed over before the indexes, which can only be made on columns that exist.
    bookTables((db) => this.make(db));
    for (const index of searched) {
      // The index is named after its columns, so that a changed description makes a new one.
      const columns = index.map((column) => `"${column}"`).join(', ');
      bookTables(`CREATE INDEX IF NOT EXISTS "${name}: ${index.join(' ')}" ON "${name}" (${columns})`);
    }

    const names = ['id', ...this.columns.map((column) => column.name)];
    // The user who made a record stays, whoever changes it.
    const changed = names.slice(1).filter((column) => column !== 'createdBy');
    // An upsert, not a REPLACE: that would delete the old row first, and lines that cascade from
    // it would go too.
    this.writing = `INSERT INTO "${name}" ("${names.join('", "')}") VALUES (${names.map(() => '?').join(', ')})
      ON CONFLICT (id) DO UPDATE SET ${changed.map((column) => `"${column}" = excluded."${column}"`).join(', ')}`;
  }

  /**
   * Needs the whole row: a link or day left out is stored as null. The values follow the order of
   * the names in `writing`.
   */
  write(db: Database, row: Stored<F>): void {
    db.run(this.writing, row.id, ...this.columns.map(({ value }) => value(row)));
  }

  /** Writes some fields of a row. */
  update(db: Database, id: number, changes: Partial<Row<F>>): void {
    // A changed text brings its folded column along, so searches stay in step. At least one field
    // must have a column, for an empty SET is not valid SQL.
    const columns = Object.keys(changes).flatMap((field) => columnsOf(field, this.fields[field]));
    const setting = columns.map(({ name }) => `"${name}" = ?`).join(', ');
    db.run(`UPDATE "${this.name}" SET ${setting} WHERE id = ?`, ...columns.map(({ value }) => value(changes)), id);
  }

  /**
   * The rows with these ids, or with `by` the lines of these owners in their order. Linked records come whole. With
   * `only`, just those fields are read, slow figures too.
   */
  read(scope: ReadScope, ids: number[], by: 'id' | 'ownerId' = 'id', only?: readonly string[]): Stored<F>[] {
    if (ids.length === 0) return [];
    // With `only`, `includes` answers true or false and `??` stops there; the test for slow
    // figures counts only when `only` is absent.
    const fields = Object.entries(this.fields).filter(([name, { figure }]) => only?.includes(name) ?? !figure?.isSlow);
    const values: SqlValue[] = [];
    const selected = fields.flatMap(([name, { kind, figure }]) => {
      if (kind === 'lines') return [];
      // Placeholders are filled by position, so the figures' values are gathered in the order of
      // the selected columns and stand before the ids.
      if (figure) values.push(...figure.values(scope));
      return figure ? `${figure.sql('t.id')} AS "${name}"` : `t."${kind === 'link' ? `${name}Id` : name}"`;
    });
    const raw = scope.db.all<Record<string, any>>(
      `SELECT ${['t.id', ...(by === 'id' ? [] : ['t.ownerId']), ...selected].join(', ')} FROM "${this.name}" t
        WHERE t.${by} IN (SELECT value FROM json_each(?))${by === 'id' ? '' : ' ORDER BY t.ownerId, t.position'}`,
      ...values,
      JSON.stringify(ids),
    );
    return this.answer(scope, raw, fields);
  }

  /** Some fields of the rows with these ids, in no order, as the JSON of packed rows. */
  packed(scope: ReadScope, ids: number[], only: readonly string[]): Buffer {
    const fields = Object.entries(this.fields).filter(([name]) => only.includes(name));
    // `only` can't name `lines` here, as they have no column to select.
    const columns = fields.map(([name, { kind }]) => {
      const column = `t."${kind === 'link' ? `${name}Id` : name}"`;
      // In SQL, null joined with text stays null, so an empty day remains empty; "2024-03-20"
      // becomes "2024-03-20T00:00:00", as in `answer`.
      return [name, kind === 'day' ? `${column} || 'T00:00:00'` : column];
    });
    const flags = fields.flatMap(([name, { kind }]) => (kind === 'flag' ? name : []));
    const links = fields.flatMap(([name, { kind, target }]) =>
      kind === 'link' ? [[name, (linked: number[]) => (target as LinkedKind).rows(scope, linked).values()]] : [],
    );
    return packedQuery(
      scope.db,
      { id: 't.id', ...Object.fromEntries(columns) },
      { text: `FROM "${this.name}" t WHERE t.id IN (SELECT value FROM json_each(?))`, values: [JSON.stringify(ids)] },
      Object.fromEntries(links),
      flags,
    );
  }

  private answer(scope: ReadScope, raw: Record<string, any>[], fields: [string, Field][]): Stored<F>[] {
    const rows = raw.map(
      ({ id, ownerId }) => (ownerId === undefined ? { id } : { id, ownerId }) as Record<string, any>,
    );
    // Fields are filled in the order of their description, and `convert` sees the row as far as it
    // is filled. The `currencyBalance` of `holderBalances` reads `row.currency`, so the currency
    // must be described earlier and be among the fields read.
    for (const [name, { kind, target, figure, options }] of fields) {
      // Asks once per field for all linked records together, instead of once per row.
      const linked = kind === 'link' ? (target as LinkedKind).linked(scope, idsOf(raw, `${name}Id`), options) : null;
      raw.forEach((values, place) => {
        const value = values[name];
        const row = rows[place];
        if (linked) row[name] = linked.get(values[`${name}Id`]) ?? null;
        else if (kind === 'flag') row[name] = value === 1;
        else if (kind === 'day') row[name] = value && `${value}T00:00:00`;
        else if (kind === 'reference') row[name] = value ?? 0;
        else if (kind === 'list') row[name] = JSON.parse(value);
        else if (kind === 'lines') row[name] = [];
        else row[name] = figure?.convert ? figure.convert(value, row, scope) : value;
      });
    }
    return rows as Stored<F>[];
  }

  /** Makes the table, or adds the columns that an older one lacks. */
  private make(db: Database): void {
    const declared = this.columns.map(({ name, declaration }) => `"${name}" ${declaration}`);
    db.exec(`CREATE TABLE IF NOT EXISTS "${this.name}" (${['id INTEGER PRIMARY KEY', ...declared].join(', ')}) STRICT`);
    // SQLite adds a NOT NULL column to an existing table only if it has a default other than null,
    // hence the defaults in the declarations.
    db.addColumns(this.name, Object.fromEntries(this.columns.map(({ name, declaration }) => [name, declaration])));
  }
}

const recordColumns: Column[] = [
  { name: 'createdBy', declaration: 'INTEGER NOT NULL DEFAULT 0', value: ({ createdBy }) => createdBy ?? 0 },
];

const lineColumns = (owner: string): Column[] => [
  {
    name: 'ownerId',
    declaration: `INTEGER REFERENCES "${owner}" (id) ON DELETE CASCADE`,
    // `read` sorts by owner and then by `position`, so whoever writes lines must set both.
    value: ({ ownerId }) => ownerId,
  },
  { name: 'position', declaration: 'INTEGER NOT NULL DEFAULT 0', value: ({ position }) => position },
];

function columnsOf(name: string, field: Field): Column[] {
  const plain = (declaration: string, value: Column['value'] = (row) => row[name]) => [{ name, declaration, value }];
  // With foreign keys enforced, a loose link is emptied when its target is deleted, while any
  // other link blocks the deletion.
  const naming = () =>
    `INTEGER REFERENCES "${targetName(field)}" (id)${field.options.loose ? ' ON DELETE SET NULL' : ''}`;
  switch (field.kind) {
    case 'text':
      return [
        ...plain("TEXT NOT NULL DEFAULT ''"),
        {
          name: `${name}Folded`,
          declaration: "TEXT NOT NULL DEFAULT ''",
          // `searchColumn` points here, and `Codes` looks for duplicates in `codeFolded`.
          value: (row) => fold(comparedIn(name, row[name])),
        },
      ];
    case 'picture':
      return plain("TEXT NOT NULL DEFAULT ''");
    case 'number':
      return plain(field.nullable ? 'REAL' : `REAL NOT NULL DEFAULT ${Number(field.initial)}`);
    case 'flag':
      return plain(`INTEGER NOT NULL DEFAULT ${Number(field.initial)}`, (row) => Number(row[name]));
    case 'day':
      // Cuts "2024-03-20T00:00:00" to "2024-03-20", which sorts by date even as text.
      return plain('TEXT', (row) => row[name]?.slice(0, 10) ?? null);
    case 'list':
      return plain("TEXT NOT NULL DEFAULT '[]'", (row) => JSON.stringify(row[name]));
    case 'reference':
      // 0 means no record, but stored as 0 it would break the foreign key; it becomes null here
      // and 0 again in `answer`.
      return plain(naming(), (row) => row[name] || null);
    case 'link':
      return [
        {
          name: `${name}Id`,
          declaration: naming(),
          value: (row) => row[name]?.id ?? null,
        },
      ];
    default:
      return [];
  }
}

export function targetName({ target }: Field): string {
  return typeof target === 'string' ? target : target!.name;
}

/** The column by which a field is searched and sorted. */
export function searchColumn(name: string, { kind }: Field): string {
  return kind === 'text' ? `${name}Folded` : kind === 'link' ? `${name}Id` : name;
}

/**
 * Drops empty links and repeats: 3, null, 3, 7 gives 3, 7.
 */
const idsOf = (rows: Record<string, any>[], column: string): number[] => [
  ...new Set(rows.map((row) => row[column]).filter((id) => id !== null)),
];
