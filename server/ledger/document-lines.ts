import { DetailType, DocumentType, EntryType, TransactionType } from '../../common/enums';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { groupBy } from '../../common/group-by';
import { round } from '../../common/money';
import { account } from '../kinds/account';
import { bank } from '../kinds/bank';
import { cash } from '../kinds/cash';
import { contact } from '../kinds/contact';
import { pettyCash } from '../kinds/petty-cash';
import { product } from '../kinds/product';
import { project } from '../kinds/project';
import { warehouse } from '../kinds/warehouse';
import type { BusinessInfo } from '../store/book';
import type { Language } from '../http/calls';
import { refuse } from '../http/refusal';
import { allOrNone } from '../records/all-or-none';
import { type Closing, type ClosingLink, openByLinks } from '../records/closing';
import { textOf } from '../records/faults';
import { type Fields, type LinkedKind, type ReadScope, type Row, choice, link, number, text } from '../records/fields';
import type { Sql } from '../records/query';
import { readFields } from '../records/read-fields';
import type { RecordKind } from '../records/record-kind';
import type { SaveScope } from '../records/saving';
import type { Database } from '../store/database';
import { amountOf } from '../store/units';
import { keepMove } from './moved-lines';
import { type EntryLine, readLines, rewriteLines } from './posting';
import { detailKinds, lineFault } from './rules';

/** A line of a journal document as it is written and answered. */
const fields = {
  account: link(account),
  contact: link(contact),
  product: link(product),
  bank: link(bank),
  cash: link(cash),
  pettyCash: link(pettyCash),
  warehouse: link(warehouse),
  project: link(project),
  type: choice(TransactionType, TransactionType.Debit),
  amount: number(),
  currencyAmount: number(),
  currency: text(3),
  quantity: number(),
  description: text(4000),
  info: text(4000),
};
type Line = Omit<Row<typeof fields>, 'id'>;

/** The currencies in which a business books. */
export function currenciesOf({ currency, supportMultiCurrency, otherCurrencies }: BusinessInfo): string[] {
  return supportMultiCurrency ? [currency, ...otherCurrencies.split(',')] : [currency];
}

/**
 * Reads the lines that a person wrote; refuses the first that its account does not take. In place of a line that stands
 * as it was, `kept` holds the stored one, which is beyond question.
 */
export function readWrittenLines(
  scope: ReadScope & { language: Language },
  bodies: Record<string, unknown>[],
  kept: (EntryLine | undefined)[] = [],
): EntryLine[] {
  const home = scope.business.currency;
  return readFields(fields, bodies, scope, null, true).map((line: Line, row) => {
    const stored = kept[row];
    if (stored) return { ...stored, description: line.description };
    const details = detailKinds.filter(({ member }) => line[member]);
    const holder = line.bank ?? line.cash ?? line.pettyCash;
    const currency = line.currency || home;
    // An amount in another currency may have been corrected by hand, so it is taken as it was written.
    const currencyAmount = round(line.currencyAmount, currencyPrecision(currency));
    const amount = currency === home ? currencyAmount : round(line.amount, currencyPrecision(home));
    const named = details.map(({ detailType }) => detailType);
    const currencies = holder ? [holder.currency] : currenciesOf(scope.business);
    refuse(lineFault({ ...line, details: named, currency, currencyAmount, amount }, row, currencies));
    return {
      ...line,
      currency,
      currencyAmount,
      amount,
      accountId: line.account!.id,
      detailId: details.length > 0 ? line[details[0].member]!.id : 0,
      warehouseId: line.warehouse?.id,
      projectId: line.project?.id,
    };
  });
}

/** The sub-accounts among `ids` that the member may see. */
export function seenDetails(scope: ReadScope, detailType: DetailType, ids: number[]): Set<number> {
  const kind = detailKinds.find((one) => one.detailType === detailType);
  return kind ? (fields[kind.member].target as RecordKind).seen(scope, ids) : new Set(ids);
}

/** For each kind of sub-account of which the member sees only some, a query for the ids of the others. */
const hiddenDetails = (scope: ReadScope): Sql[] =>
  detailKinds.flatMap(({ member }) => hiddenOf(scope, fields[member].target as RecordKind));

/** Written by the server, but for no record: they are taken back by deleting them. */
export const adjustments = [DocumentType.Exchange, DocumentType.ContactsBalance, DocumentType.InventoryBalance];

/** These sum up what stands on the records of the whole business. */
export const summaries = [DocumentType.Opening, DocumentType.Closing, ...adjustments];

/** Conditions that leave out lines which name a closed record in a column. */
const without = (column: string, hidden: Sql[], types = ''): Sql[] =>
  hidden.map(({ text, values }) => ({ text: `NOT (${types} EXISTS (${text} AND t.id = line.${column}))`, values }));

/** The same for the lines of summaries on closed warehouses and cheques: there each has lines of its own. */
function withoutPlaces(scope: ReadScope): Sql[] {
  const ofSummaries = `document.type IN (${summaries.join()}) AND`;
  return [
    ...without('warehouseId', hiddenOf(scope, warehouse), ofSummaries),
    ...checks.flatMap((kind) => without('checkId', hiddenOf(scope, kind), ofSummaries)),
  ];
}

/** Conditions that leave out the journal's lines on records which are closed to the member. */
export const onOpenRecords = (scope: ReadScope): Sql[] => [
  ...without('detailId', hiddenDetails(scope)),
  ...withoutPlaces(scope),
];

/** The lines among `ids` that sum up what stands in closed warehouses and cheques. */
export function onClosedPlaces(scope: ReadScope, ids: number[]): Set<number> {
  const open = withoutPlaces(scope);
  if (open.length === 0) return new Set();
  const found = scope.db.all<{ id: number }>(
    `SELECT line.id FROM json_each(?) JOIN journalLine AS line ON line.id = value JOIN document ON document.id = documentId
     WHERE NOT (${open.map(({ text }) => text).join(' AND ')})`,
    JSON.stringify(ids),
    ...open.flatMap(({ values }) => values),
  );
  return new Set(found.map(({ id }) => id));
}

function hiddenOf(scope: ReadScope, kind: RecordKind): Sql[] {
  const { text, values } = kind.where({ ...scope, year: null });
  return text === '1' ? [] : [{ text: `SELECT t.id FROM "${kind.name}" t WHERE NOT ifnull(${text}, 0)`, values }];
}

/** How a document closes to a member with a record that one of its lines names in a column. */
function closingBy(field: string, column: string, target: RecordKind, closes = target.description.closes) {
  const named = `(SELECT id FROM "${target.name}" WHERE id = line.${column})`;
  const link = { field, lines: 'journalLine', owner: 'documentId', column: named, target };
  return closes ? [{ ...link, closes }] : [];
}

const closingFields = [
  ...detailKinds.map(({ member }) => [member, 'detailId'] as const),
  ['warehouse', 'warehouseId'] as const,
];
const linksOf = (closes?: Closing): ClosingLink[] =>
  closingFields.flatMap(([field, column]) => closingBy(field, column, fields[field].target as RecordKind, closes));

/**
 * By what their lines name, documents that people write close to a member: one closed contact closes them, but of the
 * banks, desks and warehouses all must be closed.
 */
export const openByLines = (scope: ReadScope, ofFew: boolean) => openByLinks(scope, linksOf(), ofFew);

/** Documents that sum up what stands everywhere close with each closed record that they name. */
export const openByEachLine = (scope: ReadScope, ofFew: boolean) =>
  openByLinks(
    scope,
    [...linksOf('one'), ...checks.flatMap((kind) => closingBy('check', 'checkId', kind, 'one'))],
    ofFew,
  );

type NamingLine = Pick<EntryLine, 'detailId' | 'warehouseId' | 'projectId' | 'checkId'>;

/** The lines that name a record which is closed to the member. He or she can't write them, and so may not drop them. */
export function closedLines<L extends NamingLine>(scope: ReadScope, lines: L[]): L[] {
  const others = [warehouse, project, ...checks].flatMap((kind) => hiddenOf(scope, kind));
  const hidden = [...hiddenDetails(scope), ...others];
  if (hidden.length === 0) return [];
  const linked = (line: L) => [line.detailId, line.warehouseId, line.projectId, line.checkId];
  const named = JSON.stringify([...new Set(lines.flatMap(linked))]);
  const closed = hidden.flatMap(({ text, values }) =>
    scope.db.all<{ id: number }>(`SELECT value AS id FROM json_each(?) WHERE value IN (${text})`, named, ...values),
  );
  const ids = new Set<number | undefined>(closed.map(({ id }) => id));
  return lines.filter((line) => linked(line).some((id) => ids.has(id)));
}

/** What the lines of some documents, or those on some accounts, name. */
export const namedIn = (db: Database, column: 'documentId' | 'accountId', ids: number[]) =>
  db.all<NamingLine>(
    `SELECT DISTINCT detailId, warehouseId, projectId, checkId FROM journalLine
     WHERE ${column} IN (SELECT value FROM json_each(?))`,
    JSON.stringify(ids),
  );

/** Nobody changes, moves or deletes what stands on a record that is closed to him or her. */
export function refuseClosedLines(scope: ReadScope, lines: NamingLine[]): void {
  refuse(closedLines(scope, lines).length > 0 && 'Record-Partly-Closed');
}

interface StoredLine {
  id: number;
  type: TransactionType;
  accountId: number;
  detailType: DetailType;
  detailId: number;
  projectId: number;
  warehouseId: number;
  checkId: number;
  amount: number;
  currency: string;
  currencyAmount: number;
  quantity: number;
  description: string;
  info: string;
}

let checks: RecordKind[] = [];

/**
 * Lets the area of cheques say where those are found that lines carry: it posts to the ledger, so it can't be imported
 * here.
 */
export function findChecksIn(kind: RecordKind): void {
  checks = [kind];
}

/**
 * The lines of a document with each linked record: whole, or by its name only where it is closed to the member. With
 * `openOnly`, lines that name a closed one are left out.
 */
export function linesOf(scope: ReadScope, documentId: number, documentProjectId: number, openOnly = false) {
  const stored = scope.db.all<StoredLine>(
    `SELECT line.id, line.type, accountId, detailType, detailId, projectId, warehouseId, checkId, amount, currency,
       currencyAmount, quantity, description, info
     FROM journalLine AS line JOIN account ON account.id = accountId WHERE documentId = ? ORDER BY line.id`,
    documentId,
  );
  const closed = new Set(openOnly ? closedLines(scope, stored) : []);
  const lines = stored.filter((line) => !closed.has(line));
  type Linked = [member: string, kind: LinkedKind, idOf: (line: StoredLine) => number];
  const linked: Linked[] = [
    ['account', account, ({ accountId }) => accountId],
    ['warehouse', warehouse, ({ warehouseId }) => warehouseId],
    // A line on the document's own project does not name it, and so follows when that changes.
    ['project', project, ({ projectId }) => (projectId === documentProjectId ? 0 : projectId)],
    ...checks.map((kind): Linked => ['check', kind, ({ checkId }) => checkId]),
    ...detailKinds.map(({ member, detailType }): Linked => [
      member,
      fields[member].target as RecordKind,
      (line) => (line.detailType === detailType ? line.detailId : 0),
    ]),
  ];
  const answers = lines.map(({ id, type, quantity, description, info, currency, ...line }) => ({
    id,
    type,
    quantity,
    description,
    info,
    currency,
    amount: amountOf(line.amount, scope.business.currency),
    currencyAmount: amountOf(line.currencyAmount, currency),
    check: null as object | null,
  }));
  for (const [member, kind, idOf] of linked) {
    const ids = lines.map(idOf);
    const told = kind.linked(scope, [...new Set(ids.filter((id) => id > 0))]);
    answers.forEach((answer, place) => Object.assign(answer, { [member]: told.get(ids[place]) ?? null }));
  }
  return answers;
}

/** Where lines stand, or where they go; detail 0 stands for every sub-account, or for the line's own. */
export interface MovedPlace {
  accountId: number;
  detailId: number;
}

type Follower<F extends Fields> = (scope: SaveScope, row: Row<F>, from: MovedPlace, to: MovedPlace) => void;
const followers = new Map<DocumentType, (scope: SaveScope, id: number, from: MovedPlace, to: MovedPlace) => void>();

/**
 * Lets the records behind the documents of a type follow when lines of them are moved: they name accounts or contacts
 * themselves, and would book on those again. `change` puts the new place into a record, and refuses what that can't
 * follow. Other records keep their contacts and holders.
 */
export function followMoves<F extends Fields>(types: DocumentType[], kind: RecordKind<F>, change: Follower<F>): void {
  for (const type of types) {
    followers.set(type, (scope, id, from, to) => {
      const row = kind.get({ ...scope, member: null }, id);
      change(scope, row, from, to);
      kind.write(scope.db, row);
      kind.log(scope, row, 'Edit');
    });
  }
}

/** A document among several, as a refusal names it. */
export const titleOf = (language: Language, { number }: { number: number }) =>
  `${textOf(language, 'Document-Title')} ${number}`;

interface MovedLine {
  documentId: number;
  number: number;
  sourceId: number;
  documentType: DocumentType;
  detailId: number;
  currency: string;
  isTied: number;
}

/**
 * Moves what the documents have booked on one account to another. It stays there when their records are saved again.
 * Answers the ids of the documents that had something there.
 */
export function moveLines(scope: SaveScope, documentIds: number[], from: MovedPlace, to: MovedPlace): number[] {
  const { db } = scope;
  const [source, target] = [account.get(scope, from.accountId), account.get(scope, to.accountId)];
  refuse(target.entryType === EntryType.None && 'Account-Takes-No-Entries');
  const kind = detailKinds.find(({ detailType }) => detailType === target.detailType);
  const detail = kind && to.detailId > 0 ? (fields[kind.member].target as RecordKind).get(scope, to.detailId) : null;
  const currency = detail?.['currency'] as string | undefined;
  const isAlike = source.detailType === target.detailType;
  refuse(kind && !detail && !isAlike && 'Account-Kinds-Differ');

  const moved = db.all<MovedLine>(
    `SELECT DISTINCT documentId, document.number, sourceId, document.type AS documentType, detailId, currency,
       checkId > 0 OR moveId > 0 AS isTied
     FROM journalLine JOIN document ON document.id = documentId
     WHERE documentId IN (SELECT value FROM json_each(?1)) AND accountId = ?2 AND (?3 <= 0 OR detailId = ?3)`,
    JSON.stringify(documentIds),
    source.id,
    from.detailId,
  );
  refuse(moved.length === 0 && 'No-Lines-To-Move');
  refuseClosedLines(scope, moved);
  const detailId = detail?.id ?? 0;
  const staysNamed = (line: MovedLine) =>
    isAlike ? !detailId || line.detailId === detailId : source.detailType === DetailType.Product || !line.detailId;
  const isFixed = (line: MovedLine) => line.sourceId > 0 && !followers.has(line.documentType) && !staysNamed(line);
  const refuseTied = (lines: MovedLine[]) => {
    // The state of a cheque and the cost of stock decide on which accounts their lines stand.
    refuse(lines.some(({ isTied }) => isTied) && 'Lines-Follow-Check-Or-Stock');
    // Banks and cash desks keep their balance in their own currency.
    const other = lines.find((line) => currency && line.currency !== currency);
    refuse(other && textOf(scope.language, 'Currency-Differs', String(detail!['name']), currency!, other.currency));
    refuse(lines.some(isFixed) && 'Lines-Follow-Record');
  };

  const place = <L extends MovedPlace>(line: L): L =>
    line.accountId === source.id && (from.detailId <= 0 || line.detailId === from.detailId)
      ? { ...line, accountId: target.id, detailId: isAlike && !detailId ? line.detailId : detailId }
      : line;
  const documents = groupBy(moved, ({ documentId }) => documentId);
  const nameOf = ([line]: MovedLine[]) => titleOf(scope.language, line);
  allOrNone(
    scope,
    documentIds,
    documents.keys(),
    (id) => documents.get(id)!,
    nameOf,
    (lines) => {
      refuseTied(lines);
      const [{ documentId, documentType, sourceId }] = lines;
      if (sourceId) {
        followers.get(documentType)?.(scope, sourceId, from, { accountId: target.id, detailId });
        const fromDetailId = Math.max(from.detailId, 0);
        keepMove(db, documentId, { fromId: source.id, fromDetailId, toId: target.id, toDetailId: detailId });
      }
      rewriteLines(db, documentId, readLines(db, documentId).map(place));
    },
  );
  return [...documents.keys()];
}
