import { ActionType } from '../../common/enums';
import { joinFilters, type Filter, type LoadOptions, type Page } from '../../common/filter';
import { madeText } from '../../common/localization/message';
import type { BusinessContext, Member, Right } from '../http/calls';
import { holds } from '../http/context';
import { notAllowed, notFound, Refusal, refuse } from '../http/refusal';
import { changedFieldsSince, historyOf, noteChangedFields } from '../store/action-log';
import { nextId } from '../store/book';
import type { Database, SqlValue } from '../store/database';
import { listed } from '../texts';
import { type Closing, closingLinks, missingLink, openByLinks } from './closing';
import { Codes } from './codes';
import { FieldTable, searchColumn, type Stored } from './field-table';
import { deleteTogether } from './all-or-none';
import { fieldFault, textOf } from './faults';
import { type FieldOptions, type Fields, labelOf, type ReadScope, type Row } from './fields';
import { removePicture } from '../pictures/stored';
import { namedKinds, type NameInLimits, oneOf, takeLimitsAlong } from './limits';
import { idsOf, isIn, listIds } from './id-list';
import { allOf, filterSql, type ShownValues, sortSql, type Sql } from './query';
import { arePartlyClosed, readFields } from './read-fields';
import { isUsed, kindsByTable, removeAlong } from './references';
import { idOf, type SaveScope, saveBy, type Verb, type Written } from './saving';
import { cutDown } from './told';
import { noteChanges, whileUnchanged } from './unchanged';
import {
  changedPlaces,
  entryOf,
  isUndecided,
  fieldStates,
  leaveUntouched,
  type Marked,
  overwritingFault,
  stateMark,
  writtenIn,
} from './state-mark';

export interface Description<F extends Fields> {
  /** The rights to see, save and delete the records. */
  rights: { view: Right; save: Right; delete: Right };
  fields: F;
  /** The refusal of an id that names no record. */
  notFound: MessageKey;
  /**
   * What a member may see of these records, as a filter or as a condition on the table `t`; null for everything. It holds
   * for lists, single records and links alike. What follows from the records that they name is left out: see `closes`. A
   * condition that asks `isOpen` of other kinds hands on `ofFew`.
   */
  limit?: (member: Member, scope: ReadScope, ofFew: boolean) => Filter | Sql | null;
  /** Which of them the member's rights let him or her view, where more than `rights.view` decides. */
  viewable?: (can: BusinessContext['can']) => Filter | null;
  /** Whether other records and pickers tell these whole to members who have no right to view them, as master data. */
  toldWhole?: boolean;
  /** How the limits and defaults of members name these records, for they follow when one is renamed. */
  named?: NameInLimits<Row<F>>;
  /** How records that name one of these close to a member together with it. */
  closes?: Closing;
  /**
   * Whether the records belong to a year: saving sets their field `year`, and only those of the open year are found.
   */
  yearly?: boolean;
  /**
   * The beginning of the kind's actions in the log, when that isn't the kind's name: "Sales" for
   * `ActionType.SalesSave`.
   */
  logAs?: (row: Row<F>) => string;
  /** Fields by which long tables are often sorted or searched; those of one list share an index. */
  indexes?: (keyof F & string)[][];
  /** The values by which lists are searched and sorted where rows show something else than the named field holds. */
  shownValues?: ShownValues;
  /** Only one record is the default (`isDefault`) among those that are equal in these fields. */
  defaultAmong?: (keyof F & string)[];
  /** The record that an id stands for, where it may have been merged into another since somebody chose it. */
  remaining?: (db: Database, id: number) => number;
  /** Fills in what follows from a record's other fields, whenever it is read. Filters and sorts don't see it. */
  derive?: (row: Row<F>) => void;
  /** The fields that a member may fill in a new record, but not change in a stored one. */
  closedTo?: (member: Member) => (keyof F & string)[];
  /** The fault of a record that is about to be saved; null for none. `closed` names the fields that are so to the member. */
  check?: (row: Row<F>, scope: SaveScope, old: Row<F> | null, closed: (keyof F & string)[]) => Message | null;
  /** The parts of a record that stand elsewhere, such as a document's lines: they count when two people edit it. */
  content?: (scope: ReadScope, id: number) => unknown;
  /**
   * Names what a save would overwrite that others have saved since the record was read, where it leaves the rest of theirs
   * alone; null for a save that is of the whole record.
   */
  overwritten?: (body: Record<string, unknown>, old: Row<F>) => string[] | null;
  /** Writes a record's actions to the log, where that isn't done under its own name and title. */
  log?: (row: Row<F>, scope: SaveScope, verb: Verb) => void;
  /** The id under which the log has the record, where that isn't its own. */
  loggedAs?: (row: Row<F>) => number;
  /** Runs after a record was written, in the same transaction. */
  saved?: (row: Row<F>, scope: SaveScope, old: Row<F> | null) => void;
  /** Runs before a record is deleted, in the same transaction. */
  deleting?: (row: Row<F>, scope: SaveScope) => void;
}

/** A query for ids that are given as a list. */
const given = 'SELECT value FROM json_each(?)';

function among({ db }: ReadScope, ids: number[], open: Sql | null): Set<number> {
  if (!open || ids.length === 0) return new Set(ids);
  return new Set(db.all<{ id: number }>(open.text, JSON.stringify(ids), ...open.values).map(({ id }) => id));
}

/** A kind of record: its tables, and how its records are found, saved and deleted. */
export class RecordKind<F extends Fields = any> {
  readonly fields: F;
  readonly codes: Codes;
  private readonly table: FieldTable<F>;
  private readonly closing: ReturnType<typeof closingLinks>;
  readonly closesAlone: boolean;
  private readonly lineTables: [field: string, table: FieldTable<Fields>][];

  constructor(
    readonly name: string,
    readonly description: Description<F>,
  ) {
    this.fields = description.fields;
    const coded = 'code' in this.fields && !description.indexes?.some(([first]) => first === 'code');
    const indexes = [...(coded ? [['code']] : []), ...(description.indexes ?? [])].map((index) =>
      index.map((field) => searchColumn(field, this.fields[field])),
    );
    this.closing = closingLinks(name, this.fields);
    kindsByTable.set(name, this);
    if (description.named) namedKinds.set(name, description.named);
    this.codes = new Codes(name, this.fields['code']?.codeWidth ?? 0);
    this.table = new FieldTable(name, this.fields, null, indexes);
    this.lineTables = Object.entries(this.fields)
      .filter(([, { kind }]) => kind === 'lines')
      .map(([field, { fields }]) => [field, new FieldTable(`${name}.${field}`, fields!, name)]);

    // Too much goes by the few records that limits name, such as banks, to be followed.
    const canClose = !!description.limit || this.closing.length > 0;
    this.closesAlone = canClose && !description.named;
    if (canClose) noteChanges(name, (row) => (this.closesAlone ? `${row}.id` : '0'));
    if (this.closesAlone) this.lineTables.forEach(([, lines]) => noteChanges(lines.name, (row) => `${row}.ownerId`));
  }

  /** One page of the records that the member may see; without lines. */
  page(scope: ReadScope, options: LoadOptions, more?: Filter | null): Page<Row<F>> {
    const filter = this.where(scope, joinFilters(options.filter, more));
    const order = sortSql(this, 't', options.sort, scope, options.sought);
    const from = `FROM "${this.name}" t ${filter.byId ? 'NOT INDEXED' : ''} WHERE ${filter.text}`;
    const ids = scope.db.all<{ id: number }>(
      `SELECT t.id ${from} ORDER BY ${order.text} LIMIT ? OFFSET ?`,
      ...filter.values,
      ...order.values,
      options.take ?? -1,
      options.skip ?? 0,
    );
    const rows = this.rows(
      scope,
      ids.map(({ id }) => id),
    );
    const data = ids.map(({ id }) => rows.get(id)!);
    if (!options.requireTotalCount) return { data };
    const skip = options.skip ?? 0;
    // The last page tells by its length how many records there are, so they needn't be counted.
    const last = data.length < (options.take ?? Infinity) && (data.length > 0 || skip === 0);
    if (last) return { data, totalCount: skip + data.length };
    const { count } = scope.db.get<{ count: number }>(`SELECT count(*) AS count ${from}`, ...filter.values)!;
    return { data, totalCount: count };
  }

  /** The condition, on the table as `t`, for the records that pass the filter and that the member may see. */
  where(scope: ReadScope, filter?: Filter | null): Sql {
    return this.condition(scope, filter) ?? { text: '1', values: [] };
  }

  /** The same; null where every record passes. For `ofFew` see `isOpen`. */
  private condition(scope: ReadScope, filter?: Filter | null, ofFew = false): Sql | null {
    const ofYear: Filter | null = this.isYearly(scope) ? ['year', '=', scope.year!.number] : null;
    const joined = joinFilters(filter, ofYear);
    const asked = joined ? [filterSql(this, 't', joined, scope)] : [];
    const limits = this.limits(scope, true);
    const listed = limits.length > 0 && !ofFew && this.listed(scope, allOf(limits), 't.id');
    const parts = [...asked, ...(listed ? [listed] : limits)];
    return parts.length > 0 ? allOf(parts) : null;
  }

  /**
   * In place of the condition `each` on one record: whether its id is in the list of all for which that holds. The list
   * serves whoever is under the same condition, until something changes. null where none can be kept.
   */
  private listed(scope: ReadScope, each: Sql, id: string): Sql | null {
    const { db } = scope;
    if (!db.state()) return null;
    const key = JSON.stringify([this.name, each.text, each.values]);
    const all = () => {
      const { text, values } = allOf(this.limits(scope, false));
      return listIds(idsOf(db, { text: `SELECT t.id FROM "${this.name}" t WHERE ${text}`, values }));
    };
    const renew = (list: Uint8Array, changed: number[]) =>
      listIds(this.seen({ ...scope, year: null }, changed), list, changed);
    const list = whileUnchanged(db, key, all, renew);
    return isIn(list, id);
  }

  /**
   * A query for the records that are open to the member, in whatever year; null when all are. Where few of them matter,
   * `among` is a query for the ids of those, so that the others aren't looked at.
   */
  openIds(scope: ReadScope, among?: string, filter: Filter | null = null): Sql | null {
    const open = this.condition({ ...scope, year: null }, filter, !!among);
    const few = among ? `NOT INDEXED WHERE t.id IN (${among}) AND` : 'WHERE';
    return open && { text: `SELECT t.id FROM "${this.name}" t ${few} ${open.text}`, values: open.values };
  }

  /**
   * The condition that the record whose id the expression `id` gives is open to the member; null where all are. Where it is
   * put to few rows (`ofFew`), each record is looked up by itself with all that it names; else all that are open are listed
   * first, and the list serves until something changes.
   */
  isOpen(scope: ReadScope, id: string, ofFew: boolean): Sql | null {
    const limits = this.limits(scope, true);
    if (limits.length === 0) return null;
    const each = allOf(limits);
    const listed = ofFew ? null : this.listed(scope, each, id);
    if (listed) return listed;
    const named = `(SELECT ${id} AS id) named CROSS JOIN "${this.name}" t ON t.id = named.id`;
    return { text: `EXISTS (SELECT 1 FROM ${named} WHERE ${each.text})`, values: each.values };
  }

  /** All records that pass the filter and that the member may see. */
  all(scope: ReadScope, filter?: Filter | null, sort: LoadOptions['sort'] = null): Row<F>[] {
    return this.page(scope, { filter, sort }).data;
  }

  /** A record with its lines; refuses an id that names none or that the member may not see. */
  get(scope: ReadScope, id: number): Row<F> & Marked {
    const row = this.seen(scope, [id]).has(id) ? this.rows(scope, [id]).get(id) : undefined;
    if (!row) throw notFound(this.description.notFound);
    for (const [field, table] of this.lineTables) {
      (row as Record<string, unknown>)[field] = table.read(scope, [id], 'ownerId').map(({ ownerId, ...line }) => line);
    }
    const isPartlyClosed = this.isPartlyClosed(scope, row);
    return Object.assign(row, { stateMark: this.stateMark(scope, row), ...(isPartlyClosed && { isPartlyClosed }) });
  }

  /** The lines that some records have in one field, whoever asks. */
  linesOf(scope: ReadScope, field: keyof F & string, ids: number[]): Stored<Fields>[] {
    return new Map(this.lineTables).get(field)!.read(scope, ids, 'ownerId');
  }

  /** Records by their ids, whoever asks; without lines. */
  rows(scope: ReadScope, ids: number[]): Map<number, Row<F>> {
    const rows = this.table.read(scope, ids);
    rows.forEach((row) => this.description.derive?.(row));
    return new Map(rows.map((row) => [row.id, row]));
  }

  /**
   * The same query as `openIds`, for those that others tell whole where they name them. Of the rest they tell the name
   * alone.
   */
  readableIds(scope: ReadScope, among?: string): Sql | null {
    return this.description.toldWhole ? this.openIds(scope, among) : this.viewableIds(scope, among);
  }

  /** The same query as `openIds`, for those that the member may also view by his or her rights. */
  private viewableIds(scope: ReadScope, among?: string): Sql | null {
    const { member } = scope;
    if (!member || member.owner) return null;
    const { viewable, rights } = this.description;
    const can: BusinessContext['can'] = (...asked) => holds(member, asked);
    return this.openIds(scope, among, viewable ? viewable(can) : holds(member, rights.view) ? null : oneOf([]));
  }

  /**
   * Records that others name by a link. The server works with them whole, but where they are answered to a member who may
   * not read them, they tell no more than their names and what the link `tells`.
   */
  linked(scope: ReadScope, ids: number[], link?: FieldOptions): Map<number, Row<F>> {
    const rows = this.rows(scope, ids);
    const whole = this.readable(scope, ids);
    for (const row of rows.values()) if (!whole.has(row.id)) cutDown(row, link);
    return rows;
  }

  /** The ids among the given ones that the member may read where others name them. */
  readable(scope: ReadScope, ids: number[]): Set<number> {
    return among(scope, ids, this.readableIds(scope, given));
  }

  /** The ids among the given ones that the member may view, by limits and rights. */
  viewable(scope: ReadScope, ids: number[]): Set<number> {
    return among(scope, ids, this.viewableIds(scope, given));
  }

  /** Records by their ids with a few fields only, for answers that name records by the thousand. */
  briefs<K extends keyof F & string>(
    scope: ReadScope,
    ids: Iterable<number | null>,
    names: readonly K[],
  ): Map<number, Pick<Row<F>, K | 'id'>> {
    const named = [...new Set(ids)].filter((id): id is number => !!id);
    return new Map(this.table.read(scope, named, 'id', names).map((row) => [row.id, row]));
  }

  /** The same as `briefs`, as the JSON of packed rows. Figures, references and lists can't be read so. */
  packedBriefs(scope: ReadScope, ids: number[], names: readonly (keyof F & string)[]): Buffer {
    return this.table.packed(scope, ids, names);
  }

  /** The ids among the given ones that the member may see. */
  seen(scope: ReadScope, ids: number[]): Set<number> {
    const filter = ids.length > 0 && this.condition(scope, null, true);
    if (!filter) return new Set(ids);
    // The rows are found by their ids: an index that begins with the year would be read from end to end.
    const found = scope.db.all<{ id: number }>(
      `SELECT t.id FROM "${this.name}" t NOT INDEXED WHERE t.id IN (SELECT value FROM json_each(?)) AND ${filter.text}`,
      JSON.stringify(ids),
      ...filter.values,
    );
    return new Set(found.map(({ id }) => id));
  }

  /** Saves what a request sent, with what the server itself sets; answers the record as it is stored now. */
  save(scope: SaveScope, request: unknown, set: Partial<Row<F>> = {}): Row<F> {
    return scope.db.transaction(() => {
      const id = this.saveBy(scope, request, (body, old, isNew) => {
        const [fields] = readFields(this.fields, [body], scope, old);
        const closed = (!isNew && scope.member && this.description.closedTo?.(scope.member)) || [];
        const sentStates = old ? this.leaveUntouched(scope.db, fields, old, body['stateMark'], closed) : '';
        const row = { id: old?.id ?? nextId(scope.db), ...fields, ...set } as Row<F>;
        if (this.description.yearly && !old) Object.assign(row, { year: scope.year!.number });
        this.codes.fill(scope.db, row, old);
        // A record that is out of use is no default, for it is offered nowhere.
        if (this.description.defaultAmong && 'active' in row && !row.active) Object.assign(row, { isDefault: false });
        refuse(this.description.check?.(row, scope, old, closed));
        const defaults = this.otherDefaults(scope.db, row);
        refuse(this.seen(scope, defaults).size < defaults.length && 'Default-Is-Closed');
        this.write(scope.db, row, scope.user.id);
        const { named, saved } = this.description;
        const isSeen = () => this.seen(scope, [row.id]).has(row.id);
        const renameLimits = named && takeLimitsAlong(named, scope, row, old, isSeen);
        const follow = () => {
          renameLimits?.();
          saved?.(row, scope, old);
        };
        return { row, follow, sentStates };
      });
      return this.get(scope, id);
    });
  }

  /**
   * A record that somebody has before him. One that was merged meanwhile is refused: saved as a new one, it would be
   * there twice again.
   */
  unmerged(scope: SaveScope, id: number): Row<F> {
    const remaining = this.description.remaining?.(scope.db, id) ?? id;
    const other = remaining !== id && this.seen(scope, [remaining]).has(remaining) && this.get(scope, remaining);
    refuse(other && textOf(scope.language, 'Merged-Into', titleOf(other)));
    return this.get(scope, id);
  }

  /**
   * The one way in which requests save records. `store` reads the request, writes the record and books it; the rest is
   * the same for all: a request that is sent again makes no second record, what somebody else has saved meanwhile stays,
   * nobody makes or moves a record where he or she can't see it, and the log tells who it was. Where `find` answers null,
   * what was sent becomes a new record. Answers the record's id.
   */
  saveBy<R extends Row<F>>(
    scope: SaveScope,
    request: unknown,
    store: (body: Record<string, unknown>, old: R | null, isNew: boolean) => Written<F>,
    find: (id: number) => R | null = (id) => this.unmerged(scope, id) as unknown as R,
  ): number {
    return saveBy(this, scope, request, store, find);
  }

  /** The refusal of a record that the member could not see once it is saved. */
  outOfSight(scope: SaveScope, row: Row<F>): Refusal {
    const field = missingLink(scope, this.closing, row);
    if (!field) return notAllowed();
    return fieldFault(scope.language, 'Validation-Required-Select', labelOf(field, this.fields[field]));
  }

  /** The record that a request is about: the one that it names, or the one that it made when it was first sent. */
  idIn(scope: ReadScope, request: unknown): number {
    return idOf(this, scope, request);
  }

  /** The fault of a save with the mark of an older state than the stored one. */
  overwritingFault(scope: SaveScope, mark: unknown, old: Row<F>, body: Record<string, unknown>): Message | null {
    const names = this.description.overwritten?.(body, old);
    if (names?.length === 0) return null;
    const question = isUndecided(this.fields, body, old) ? 'Approved-Meanwhile' : 'Saved-Meanwhile';
    const fault = overwritingFault(scope.db, mark, this.writtenIn(scope, old), this.loggedAs(old), question);
    const named = listed(scope.language, names?.filter(Boolean) ?? [], 5);
    return fault && named ? madeText(`Figures-${fault}\n${named}`) : fault;
  }

  stateMark(scope: ReadScope, row: Row<F>): string {
    return stateMark(scope.db, this.writtenIn(scope, row), this.loggedAs(row)) + fieldStates(this.fields, row);
  }

  /**
   * Keeps in each field of a record what others than its own saves have made of it, where a save didn't touch it; in those
   * that are closed to the member also what its saves have.
   */
  leaveUntouched(db: Database, row: Omit<Row<F>, 'id'>, old: Row<F>, mark: unknown, closed: string[] = []): string {
    const isChanged = changedFieldsSince(db, this.loggedAs(old), entryOf(mark));
    const isOverruled = (place: number, name: string) => !closed.includes(name) && isChanged(place);
    return leaveUntouched(this.fields, row, old, mark, isOverruled);
  }

  /**
   * What the log tells of a record, the latest first. The record is found first: ids are shared by all kinds, and another
   * kind's log may be closed to this member.
   */
  history(scope: ReadScope, id: number): ReturnType<typeof historyOf> {
    return historyOf(scope.db, this.loggedAs(this.get(scope, id)));
  }

  private loggedAs(row: Row<F>): number {
    return this.description.loggedAs?.(row) ?? row.id;
  }

  /** The values that people have written in a record. */
  writtenIn(scope: ReadScope, row: Row<F>): unknown[] {
    return [writtenIn(this.fields, row), this.description.content?.(scope, row.id)];
  }

  /** Writes a record as it is, without checks and log. */
  write(db: Database, row: Row<F>, userId = 0): void {
    this.table.write(db, { ...row, createdBy: userId } as Stored<F>);
    for (const [field, table] of this.lineTables) {
      const lines = row[field as keyof Row<F>] as Row<Fields>[];
      db.run(`DELETE FROM "${table.name}" WHERE ownerId = ?`, row.id);
      const first = lines.length > 0 ? nextId(db, lines.length) : 0;
      lines.forEach((line, position) => table.write(db, { ...line, id: first + position, ownerId: row.id, position }));
    }
    for (const id of this.otherDefaults(db, row)) db.run(`UPDATE "${this.name}" SET isDefault = 0 WHERE id = ?`, id);
  }

  /**
   * Writes fields that the server works out after a record was saved, such as its document. There are no checks and no
   * log.
   */
  update(db: Database, id: number, changes: Partial<Row<F>>): void {
    this.table.update(db, id, changes);
  }

  /**
   * Whether a part of a record is closed to the member: one of its lines, one of the desks, banks and warehouses that it
   * names itself, such as the other side of a transfer, or the invoice for which it was made. Then he or she can neither
   * change nor delete it.
   */
  private isPartlyClosed(scope: ReadScope, row: Row<F>): boolean {
    const holders = this.closing.filter(({ lines, closes }) => !lines && closes === 'all');
    const own = Object.fromEntries(holders.map(({ field }) => [field, this.fields[field]]));
    const linesIn = (field: string) => row[field as keyof Row<F>] as Row<Fields>[];
    return (
      arePartlyClosed(own, [row], scope) ||
      this.isMadeForClosed(scope, row) ||
      this.lineTables.some(([field]) => arePartlyClosed(this.fields[field].fields!, linesIn(field), scope))
    );
  }

  private isMadeForClosed(scope: ReadScope, row: Row<F>): boolean {
    return Object.entries(this.fields).some(([field, { kind, target, options }]) => {
      const named = kind === 'link' && options.fixed && (row[field as keyof Row<F>] as { id: number } | null);
      return !!named && !(target as RecordKind).seen({ ...scope, year: null }, [named.id]).has(named.id);
    });
  }

  refusePartlyClosed(scope: ReadScope, row: Row<F>): void {
    refuse(this.isPartlyClosed(scope, row) && 'Record-Partly-Closed');
  }

  /**
   * Deletes all of the records, or none when one of them is missing or in use.
   */
  remove(scope: SaveScope, ids: number[]): void {
    // What is in use can still be put out of use.
    const inUse = 'active' in this.fields ? 'Unable-To-Delete-Because-Transactions' : 'Unable-To-Delete';
    const find = (id: number) => {
      const row = this.get(scope, id);
      this.refusePartlyClosed(scope, row);
      return row;
    };
    deleteTogether(scope, ids, find, titleOf, (row) => {
      this.description.deleting?.(row, scope);
      refuse(isUsed(scope.db, this.name, row.id) && inUse);
      this.erase(scope.db, row);
      this.log(scope, row, 'Delete');
    });
  }

  /** Takes the record out of its table, with its pictures. */
  erase(db: Database, row: Row<F>): void {
    for (const [field, { kind }] of Object.entries(this.fields)) {
      if (kind === 'picture') removePicture(db, (row as Record<string, unknown>)[field] as string);
    }
    removeAlong(db, this.name, row.id);
    db.run(`DELETE FROM "${this.name}" WHERE id = ?`, row.id);
  }

  /** A record by its code as people type it: Persian digits and missing zeros don't matter. */
  findByCode(scope: ReadScope, code: string): Row<F> {
    const coded = this.all(scope, [['code', '=', code.trim()], 'or', ['code', '=', this.codes.stored(code)]]);
    // Old books may have brought a code twice.
    const row = coded.find((one) => (one as { active?: boolean }).active) ?? coded[0];
    if (!row) throw notFound(this.description.notFound);
    return this.get(scope, row.id);
  }

  /** The other records from which a record takes the mark of the default. */
  private otherDefaults(db: Database, row: Row<F>): number[] {
    const among = this.description.defaultAmong;
    if (!among || !(row as { isDefault?: boolean }).isDefault) return [];
    const same = among.map((field) => `AND "${field}" = ?`).join(' ');
    const values = among.map((field) => row[field] as SqlValue);
    const sql = `SELECT id FROM "${this.name}" WHERE isDefault = 1 AND id <> ? ${same}`;
    return db.all<{ id: number }>(sql, row.id, ...values).map(({ id }) => id);
  }

  private isYearly({ year }: ReadScope): boolean {
    return !!this.description.yearly && !!year;
  }

  /** The conditions on the table `t` that the member's limits set in every year; none where he or she may see all. */
  private limits(reader: ReadScope, ofFew: boolean): Sql[] {
    const { member } = reader;
    if (!member || member.owner) return [];
    const scope = { ...reader, year: null };
    const own = this.description.limit?.(member, scope, ofFew);
    return [
      ...(own ? [Array.isArray(own) ? filterSql(this, 't', own, { ...scope, member: null }) : own] : []),
      ...openByLinks(scope, this.closing, ofFew),
    ];
  }

  /** Whether there may be records that the scope leaves out. */
  isLimited(scope: ReadScope): boolean {
    return this.condition(scope, null, true) !== null;
  }

  /** Tells the log which fields of a record a save has changed. */
  logChanged({ db }: ReadScope, row: Row<F>, old: Row<F>): void {
    noteChangedFields(db, this.loggedAs(row), changedPlaces(this.fields, row, old));
  }

  /** Tells the log what was done to a record. */
  log(scope: SaveScope, row: Row<F>, verb: Verb): void {
    if (this.description.log) return this.description.log(row, scope, verb);
    const name = this.description.logAs?.(row) ?? this.name[0].toUpperCase() + this.name.slice(1);
    scope.log(ActionType[`${name}${verb}` as keyof typeof ActionType], row.id, titleOf(row));
  }
}

/** The text that tells a record from others of its kind: in the action log and among attached files. */
export function titleOf(row: Row<Fields>): string {
  const { code, number, displayName, name, title, contactTitle } = row as Record<string, string | undefined>;
  const named = displayName ?? name ?? title ?? (contactTitle || undefined);
  return [code ?? number, named].filter((part) => part !== undefined).join(' - ');
}
