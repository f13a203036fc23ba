import { idList, loadOptions } from '../../../common/calls/parts';
import type { ReferenceObject } from '../../../common/calls/documents';
import { Type } from '../../../common/calls/schema';
import { ActionType, DocumentStatus, DocumentType } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { type Filter, joinFilters } from '../../../common/filter';
import { type CurrencyRate, isRate } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { mayApproveDocuments, seesAllDocuments } from '../../../common/rights';
import { type YearContext, yearAction, yearQuery, yearRead } from '../../http/calls';
import { notAllowed, notFound, refuse } from '../../http/refusal';
import { account } from '../../kinds/account';
import { project } from '../../kinds/project';
import {
  adjustments,
  closedLines,
  linesOf,
  moveLines,
  namedIn,
  openByEachLine,
  openByLines,
  readWrittenLines,
  refuseClosedLines,
  summaries,
  titleOf,
} from '../../ledger/document-lines';
import { type EntryLine, numberByDate, post, readLines, unpost } from '../../ledger/posting';
import { inDocumentRange, type ReportScope } from '../../ledger/reports';
import { writtenRates } from '../../ledger/written-rates';
import { attachable } from '../../records/attachable';
import { deleteTogether } from '../../records/all-or-none';
import { stillThere } from '../../records/deleted';
import { type ReadScope, type Row, choice, day, flag, link, number, text } from '../../records/fields';
import { recordNumber } from '../../records/numbers';
import { allOf, anyOf, type Sql } from '../../records/query';
import { readFields } from '../../records/read-fields';
import { RecordKind } from '../../records/record-kind';
import { addReference, holders } from '../../records/references';
import { balanceGroups } from '../../stock/statements';
import { historyOf } from '../../store/action-log';
import { rateOf } from '../settings/rates';

/** Journal documents as they are listed and found; `post` writes them. */
export const document = new RecordKind('document', {
  rights: { view: Permission.Document_View, save: Permission.Document_Save, delete: Permission.Document_Delete },
  notFound: 'Document-Not-Found',
  fields: {
    year: number(0, { own: true }),
    number: recordNumber(),
    reference: number(0, { own: true }),
    dateTime: day({ required: true, label: 'Date' }),
    description: text(4000),
    debit: number(0, { own: true }),
    credit: number(0, { own: true }),
    status: choice(DocumentStatus, DocumentStatus.Draft, { decided: true }),
    type: choice(DocumentType, DocumentType.Normal, { own: true }),
    isManual: flag(true, { own: true }),
    locked: flag(false, { own: true }),
    project: link(project),
  },
  log: ({ id, number, description }, scope, verb) =>
    scope.log(ActionType[`Document${verb}`], id, `${number} - ${description}`),
  content: ({ db }, id) => [
    db.all(
      `SELECT accountId, detailId, type, amount, currency, currencyAmount, quantity, description, info, projectId
       FROM journalLine WHERE documentId = ? ORDER BY id`,
      id,
    ),
    db.get('SELECT currencyConversionTable FROM document WHERE id = ?', id),
  ],
  limit: (_, scope, ofFew) => {
    const conditions = [...ownOnly(scope), openWithRecord(scope, ofFew) ?? []].flat();
    return conditions.length > 0 ? allOf(conditions) : null;
  },
});
attachable(document, {
  type: 'Document',
  noteKey: 'document-',
  by: 'id',
});

/** A document of the open year: no other is read or changed under its key. */
function find(context: YearContext, id: number): Row<typeof document.fields> {
  const row = document.get(context, id);
  if (row.year !== context.year.number) throw notFound('Document-Not-Found');
  return row;
}

export function whole(context: YearContext, id: number) {
  const row = find(context, id);
  const isPartlyClosed = closedLines(context, namedIn(context.db, 'documentId', [id])).length > 0;
  return {
    ...row,
    ...(isPartlyClosed && { isPartlyClosed }),
    transactions: linesOf(context, id, row.project?.id ?? 0),
    serialNumbers: [],
    currencyConversionTable: writtenRates(context.db, id),
  };
}

const idOf = ({ params }: YearContext) => Number(params['id']);
export const inYear = ({ year }: YearContext): Filter => ['year', '=', year.number];

yearRead('document/get/:id', Permission.Document_View, (context) => whole(context, idOf(context)));
yearRead('document/history/:id', Permission.Document_View, (context) =>
  historyOf(context.db, find(context, idOf(context)).id),
);
yearQuery('document/list', Permission.Document_View, loadOptions, (context, body) =>
  document.page(context, body, inYear(context)),
);
yearQuery(
  'document/findByNumber',
  Permission.Document_View,
  Type.Object({ number: Type.Integer() }),
  (context, { number }) => {
    const [row] = document.all(context, joinFilters(inYear(context), ['number', '=', number]));
    if (!row) throw notFound('Document-Not-Found');
    return whole(context, row.id);
  },
);
yearRead('document/getUnbalancedDocuments', Permission.Document_View, (context) => {
  const unbalanced = context.db.all<{ id: number }>(
    'SELECT id FROM document WHERE year = ? AND debit <> credit ORDER BY number',
    context.year.number,
  );
  const ids = unbalanced.map(({ id }) => id);
  const seen = document.seen(context, ids);
  return [
    ...document
      .rows(
        context,
        ids.filter((id) => seen.has(id)),
      )
      .values(),
  ];
});

type Origin = (context: YearContext, sourceId: number) => ReferenceObject | null;
const origins = new Map<DocumentType, { kind: RecordKind | null; origin: Origin }>();

/**
 * Says which record stands behind the documents of a type; each area that posts tells its own. The documents close to a
 * member together with these records, and without a kind with what their lines name.
 */
export function addOrigin(type: DocumentType, kind: RecordKind | null, origin: Origin): void {
  origins.set(type, { kind, origin });
  if (kind) addReference({ targets: [kind.name], table: 'document', column: 'sourceId', loose: true });
}

export function originOf(context: YearContext, type: DocumentType, sourceId: number): ReferenceObject | null {
  return origins.get(type)?.origin(context, sourceId) ?? null;
}

/** The kinds of records behind documents, each with the types of these. */
const kindsBehind = () =>
  [...groupBy([...origins], ([, { kind }]) => kind)].flatMap(([kind, some]) =>
    kind ? [{ kind, types: some.map(([type]) => type) }] : [],
  );

/**
 * The condition on the documents of who may see no others than his or her own: those that he or she has made, or the record
 * behind them, which somebody else may have approved.
 */
function ownOnly({ member }: ReadScope): Sql[] {
  if (!member || member.owner || !member.permissions.has(Permission.Document_Limit)) return [];
  const makers = kindsBehind().map(
    ({ kind, types }) =>
      `WHEN t.type IN (${types.join()}) THEN (SELECT createdBy FROM "${kind.name}" WHERE id = t.sourceId)`,
  );
  return [{ text: `? IN (t.createdBy, ifnull(CASE ${makers.join(' ')} END, 0))`, values: [member.userId] }];
}

const ofSummaries: Sql = { text: `document.type IN (${summaries.join()})`, values: [] };

/**
 * The condition on `document` for those whose lines a report shows to the member; null for all. Summaries may be closed as
 * a whole, but their lines on open sub-accounts are told, for ledgers begin and go on with them.
 */
export function openInReports(scope: ReadScope): Sql | null {
  const open = document.isOpen(scope, 'document.id', false);
  if (!open || ownOnly(scope).length > 0) return open;
  return anyOf([ofSummaries, open]);
}

/**
 * The documents that sums count where they are narrowed to some by their numbers: the sums of a closed one alone would
 * tell what it says.
 */
export const openInRange = (scope: ReadScope, range: ReportScope['documentRange']) =>
  inDocumentRange(range).sql.length > 0 ? openInReports(scope) : null;

type Among = () => number[];

/** The ids, of which nobody asks where all documents are open, without those for which the condition on `document` holds. */
function withoutOpen({ db }: ReadScope, among: Among, open: Sql | null): Set<number> {
  if (!open) return new Set();
  const sql = `SELECT id FROM document WHERE id IN (SELECT value FROM json_each(?)) AND NOT ifnull(${open.text}, 0)`;
  return new Set(db.all<{ id: number }>(sql, JSON.stringify(among()), ...open.values).map(({ id }) => id));
}

/** The documents among `among` whose lines no report shows to the member. */
export const closedInReports = (scope: ReadScope, among: Among) => withoutOpen(scope, among, openInReports(scope));

/** The documents among `among` whose records are closed to the member, or that are so themselves where they have none. */
export function closedWithRecord(scope: ReadScope, among: Among): Set<number> {
  const open = openWithRecord(scope, true);
  if (!open) return new Set();
  const each = `EXISTS (SELECT 1 FROM document t WHERE t.id = document.id AND ${open.text})`;
  return withoutOpen(scope, among, anyOf([ofSummaries, { text: each, values: open.values }]));
}

holders.set('journalLine', { column: 'documentId', closed: closedWithRecord });

/** The documents among `among` that the member can't open, though a report may show lines of them. */
export function closedItself(scope: ReadScope, among: Among): Set<number> {
  if (!document.isLimited(scope)) return new Set();
  const ids = among();
  const seen = document.seen(scope, ids);
  return new Set(ids.filter((id) => !seen.has(id)));
}

/** The condition for the documents whose records are open to the member; null where all are. */
function openWithRecord(scope: ReadScope, ofFew: boolean): Sql | null {
  const byKind = kindsBehind().map(({ kind, types }) => ({ types, open: kind.isOpen(scope, 't.sourceId', ofFew) }));
  const [summed, others] = [openByEachLine, openByLines].map((openBy) => {
    const conditions = [...ownOnly(scope), ...openBy(scope, ofFew)];
    return conditions.length > 0 ? allOf(conditions) : null;
  });
  const conditions = [...byKind, { types: summaries, open: summed }];
  if (!others && conditions.every(({ open }) => !open)) return null;
  const cases = conditions.map(({ types, open }) => `WHEN t.type IN (${types.join()}) THEN ${open?.text ?? 1}`);
  return {
    text: `CASE ${cases.join(' ')} ELSE ${others?.text ?? 1} END`,
    values: [...conditions.map(({ open }) => open), others].flatMap((one) => one?.values ?? []),
  };
}

yearRead('document/getReferenceObject/:id', Permission.Document_View, (context) => {
  const { id, type, isManual } = find(context, idOf(context));
  const { sourceId } = context.db.get<{ sourceId: number }>('SELECT sourceId FROM document WHERE id = ?', id)!;
  return isManual ? null : originOf(context, type, sourceId);
});

const currencyCode = Type.String({ maxLength: 3 });
const documentBody = Type.Object({
  id: Type.Integer(),
  transactions: Type.Array(Type.Record(Type.String(), Type.Unknown()), { maxItems: 10_000 }),
  currencyConversionTable: Type.Optional(
    Type.Union([
      Type.Null(),
      Type.Object({ items: Type.Array(Type.Object({ from: currencyCode, to: currencyCode }), { maxItems: 1000 }) }),
    ]),
  ),
});

yearAction('document/save', Permission.Document_Save, documentBody, (context, body) => {
  const { db, year, member } = context;
  const store = (sent: Record<string, unknown>, old: Row<typeof document.fields> | null) => {
    refuse(old && !old.isManual && 'Document-Is-Automatic');
    if (old) refuseClosedLines(context, namedIn(db, 'documentId', [old.id]));
    const [row] = readFields(document.fields, [{ ...body }], context, old);
    // Sorting gives documents new numbers, also while somebody has one open.
    const sentStates = old ? document.leaveUntouched(db, row, old, sent['stateMark']) : '';
    // What was approved stays so, also when an older window still holds the draft.
    const status = old?.status === DocumentStatus.Approved ? old.status : row.status;
    if (status === DocumentStatus.Approved && !mayApproveDocuments(member)) throw notAllowed();
    const lines = readWrittenLines(context, body.transactions);
    refuse(status === DocumentStatus.Approved && lines.length === 0 && 'Document-Is-Empty');
    const rates = ratesOf(body.currencyConversionTable?.items);
    refuseUnrated(context, lines, rates, old?.id);
    const namesake = db.get<{ id: number }>(
      'SELECT id FROM document WHERE year = ? AND number = ? AND id <> ?',
      year.number,
      row.number,
      old?.id ?? 0,
    );
    refuse(namesake && 'Document-Number-Is-Taken');
    const id = post(
      context,
      {
        type: DocumentType.Normal,
        date: row.dateTime!.slice(0, 10),
        description: row.description,
        number: row.number,
        projectId: row.project?.id,
        status,
        currencyTable: rates,
        lines,
      },
      old?.id,
    );
    return { row: document.rows(context, [id]).get(id)!, sentStates };
  };
  return whole(
    context,
    document.saveBy(context, body, store, (id) => find(context, id)),
  );
});

/** The document's own rates, without what could not multiply an amount. */
function ratesOf(items: object[] | undefined): { items: CurrencyRate[] } | null {
  if (!items) return null;
  const rates = (items as Partial<CurrencyRate>[]).filter(({ rate }) => isRate(rate));
  return { items: rates.map(({ from, to, rate }) => ({ from: from!, to: to!, rate: rate! })) };
}

/** A document may go on in the currencies that it has, at whatever value was once written. */
function refuseUnrated(
  context: YearContext,
  lines: EntryLine[],
  own: { items: CurrencyRate[] } | null,
  oldId = 0,
): void {
  const met = new Set(readLines(context.db, oldId).map(({ currency }) => currency));
  for (const { currency } of lines) if (currency && !met.has(currency)) rateOf(context, currency, own?.items);
}

yearAction('document/delete', Permission.Document_Delete, idList, (context, ids) =>
  deleteTogether(
    context,
    ids,
    (id) => find(context, id),
    (row) => titleOf(context.language, row),
    (row) => {
      refuse(!row.isManual && !adjustments.includes(row.type) && 'Can-Not-Delete-Automatic-Documents');
      refuseClosedLines(context, namedIn(context.db, 'documentId', [row.id]));
      unpost(context.db, row.id);
      document.log(context, row, 'Delete');
    },
  ),
);

yearAction('document/changeLockStatus', Permission.Document_Lock, (context, { idList: ids, locked }) =>
  context.db.transaction(() => {
    // A lock also keeps the record behind the document from being changed.
    const there = [...stillThere(context, context.query, ids, true)];
    refuseClosedLines(context, namedIn(context.db, 'documentId', there));
    for (const id of there) {
      context.db.run('UPDATE document SET locked = ? WHERE id = ?', Number(locked), find(context, id).id);
    }
  }),
);

/** Sorting gives new numbers to all documents of the year, so it takes somebody who sees them all. */
export const refuseSortingUnseen = ({ member }: YearContext): void =>
  refuse(!seesAllDocuments(member) && 'Record-Partly-Closed');

yearAction('document/sortDocuments', Permission.Document_Save, (context) => {
  refuseSortingUnseen(context);
  numberByDate(context.db, context.year.number);
});

yearAction(
  'document/changeTransactionsAccount',
  [Permission.Document_Save, Permission.Accounts_Save],
  (context, body) => {
    const { year } = context;
    const named = context.db.all<{ id: number }>(
      `SELECT id FROM document WHERE year = ? AND (
         number IN (SELECT value FROM json_each(?)) OR reference IN (SELECT value FROM json_each(?)))`,
      year.number,
      JSON.stringify(body.documentNumbers),
      JSON.stringify(body.documentReferences),
    );
    const documents = document.seen(
      context,
      named.map(({ id }) => id),
    );
    const opening = openingOn(context, body.srcAccountId);
    const changesOpening = !!opening && documents.has(opening.id);
    refuse(changesOpening && !year.firstYear && !year.allowEditOpeningBalance && 'Opening-Balance-Is-Fixed');
    const target = account.get(context, body.dstAccountId);
    refuse(changesOpening && !balanceGroups.includes(target.mainAccountType) && 'Opening-Is-On-Balance-Sheet');
    const from = { accountId: body.srcAccountId, detailId: body.srcSubAccountId };
    const to = { accountId: body.dstAccountId, detailId: body.dstSubAccountId };
    return context.db.transaction(() => {
      const moved = document.rows(context, moveLines(context, [...documents], from, to));
      const [numbers, references] = [new Set<number>(), new Set<number>()];
      for (const row of moved.values()) {
        document.log(context, row, 'Edit');
        numbers.add(row.number);
        references.add(row.reference);
      }
      if (changesOpening) context.log(ActionType.OpeningBalanceEdit, opening.id, opening.description);
      const unchanged = [
        ...body.documentNumbers.filter((number) => !numbers.has(number)),
        ...body.documentReferences.filter((reference) => !references.has(reference)),
      ];
      return { count: moved.size, unchanged: [...new Set(unchanged)] };
    });
  },
);

/** The year's opening document, if it has a line on the account. */
const openingOn = ({ db, year }: YearContext, accountId: number) =>
  db.get<{ id: number; description: string }>(
    `SELECT id, description FROM document WHERE year = ? AND type = ${DocumentType.Opening}
       AND EXISTS (SELECT 1 FROM journalLine WHERE documentId = document.id AND accountId = ?)`,
    year.number,
    accountId,
  );
