/*
 * Checks that members with narrow rights get no contents of records closed to them. Setup fills a
 * demo company, writes each record's id into its texts and amounts, and keeps the requests whose
 * answers to the owner show such marks. Each test then makes a member, repeats those requests as
 * that member, and asks the kind of every marked record whether the member may read it. All tests
 * share one server, and changes made to its records for one member stay for the next.
 */
import { readSheet } from 'read-excel-file/node';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { DocumentType, AccessLimitationType as Limit } from '../../common/enums';
import { invoiceKinds, invoiceTypes } from '../../common/invoice-kinds';
import { Permission } from '../../common/permission';
import { foundCompany } from '../demo/company';
import { calls } from '../http/calls';
import { findMember } from '../http/context';
import { flatten } from '../print/marks';
import { nothing, painter } from '../print/painter';
import type { Field, Fields } from '../records/fields';
import type { RecordKind } from '../records/record-kind';
import { kindsByTable } from '../records/references';
import { isTold } from '../records/told';
import { isLimit } from '../../common/rights';
import { readBusiness, readYears } from '../store/business';
import { type TestClient, type TestServer, testServer } from '../testing';
import { bodyFor } from './body-for';
import { wronglyListed } from './open-lists';

/**
 * Each record bears its id as a mark in its texts and amounts, beside its name. Members read all that there is, and no mark
 * of a record may come out that they may not read themselves.
 */
const firstAmount = 700_000_000;
/**
 * Finds either form of mark: §42§ in a text, or 700000042 as an amount, whose last eight digits
 * give 42. Digits or a point next to an amount rule it out, so parts of longer numbers and
 * decimals don't count.
 */
const marks = /§(\d+)§|(?<![\d.])7(\d{8})(?![\d.])/g;
const markedTexts = /note|description|address|phone|mobile|freight|delivery/i;
const markedAmounts = /amount|total|price|debit|credit|loan|interest|commission|^tax$|discount$/i;

let server: TestServer;
let kinds: RecordKind[];
/**
 * Looked up by id alone, so it counts on no two tables sharing an id.
 */
const kindOf = new Map<number, RecordKind>();
/** Requests that are answered to the owner with marks. */
let asked: Asked[];
/** The texts of the latest print. */
let printed: string[];

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Prints are caught as texts before they are drawn, since marks could not be searched for in a
  // finished PDF. The pages must be read to their end here, or their texts would be missed.
  vi.spyOn(painter, 'pdf').mockImplementation(async (_, pages) => {
    for await (const page of pages) {
      printed.push(...flatten(page.marks).flatMap((mark) => (mark.kind === 'text' ? mark.text : [])));
    }
    return nothing();
  });
  server = await testServer();
  const { db, owner } = server;
  const [year] = readYears(db, owner.business);
  const books = { db, business: readBusiness(db, owner.business), year, user: { id: owner.userId } };
  foundCompany(books, '2026-05-10', { contacts: 24, sales: 12, purchases: 4 });
  kinds = [...kindsByTable.values()] as RecordKind[];
  kinds.forEach(mark);
  // A journal line bears the id of its document, so showing the line counts as showing the
  // document.
  db.run("UPDATE journalLine SET description = '§' || documentId || '§'");
  // The opening document is told in part: the lines on open sub-accounts.
  const opening = `(SELECT id FROM document WHERE type = ${DocumentType.Opening})`;
  db.run(`UPDATE document SET description = '' WHERE id IN ${opening}`);
  db.run(`UPDATE journalLine SET description = '' WHERE documentId IN ${opening}`);
  // Has to come after the marking, because a request is kept only if its answer contains marks.
  asked = await tellingRequests();
}, 600_000); // It reads every record and report a few times.
afterAll(() => server.close());

/**
 * Goes down into fields that hold lines, so that references inside nested rows are found as well.
 */
const linksIn = (fields: Fields): Field[] =>
  Object.values(fields).flatMap((field: Field) => (field.kind === 'lines' ? linksIn(field.fields!) : field));

/**
 * Needs the full list of kinds, because what others may tell about this one is written in their
 * links to it.
 */
function mark(kind: RecordKind): void {
  const links = kinds.flatMap(({ fields }) => linksIn(fields)).filter(({ target }) => target === kind);
  const tells = links.flatMap(({ options }) => options.tells ?? []);
  const setting = Object.entries(kind.fields as Fields).flatMap(([field, { kind: type }]) => {
    // What a link tells beside the name may be seen without the right to the record, so a mark
    // there would be a false alarm.
    if (isTold(field, { tells })) return [];
    if (type === 'text' && markedTexts.test(field)) return `"${field}" = '§' || id || '§'`;
    return type === 'number' && markedAmounts.test(field) ? `"${field}" = ${firstAmount} + id` : [];
  });
  if (setting.length > 0) server.db.run(`UPDATE "${kind.name}" SET ${setting.join(', ')}`);
  // Records without a marked field are entered too, as journal lines can still bear their ids.
  for (const { id } of server.db.all<{ id: number }>(`SELECT id FROM "${kind.name}"`)) kindOf.set(id, kind);
}

type Asked = [path: string, body?: unknown];

/** What somebody reads in an answer, a print or a sheet; nothing where he or she is refused. */
async function read(client: TestClient, [path, body]: Asked): Promise<string> {
  printed = [];
  const { statusCode, headers, rawPayload } = await server.app.inject({
    method: body === undefined ? 'GET' : 'POST',
    url: `/api/${path}`,
    headers: { ...client.headers, language: 'en' },
    payload: body as object,
  });
  // A crash must not pass for a refusal, which would count as nothing read.
  if (statusCode === 500) throw new Error(`${path}: ${String(rawPayload)}`);
  if (statusCode !== 200) return '';
  // Amounts are printed with separators; without the commas 700,000,042 becomes a mark again. The
  // bars keep neighbouring texts from running together.
  if (printed.length > 0) return printed.join(' | ').replaceAll(',', '');
  const isSheet = String(headers['content-type']).includes('sheet') && rawPayload.length > 0;
  // A sheet is a compressed archive, so its cells have to be unpacked before marks can be found.
  return isSheet ? JSON.stringify(await readSheet(rawPayload)) : String(rawPayload);
}

const marksIn = (text: string) => [...new Set([...text.matchAll(marks)].map((found) => Number(found[1] ?? found[2])))];

/** Up to two requests for each reading call. */
async function tellingRequests(): Promise<Asked[]> {
  // Takes two records of each table in an order that looks shuffled but is the same on every run:
  // ids 1, 2 and 3 sort by 856, 703 and 550, so 3 comes first.
  const some = kinds.flatMap(({ name }) =>
    server.db.all<{ id: number }>(`SELECT id FROM "${name}" ORDER BY id * 7919 % 1009 LIMIT 2`).map(({ id }) => id),
  );
  const telling: Asked[] = [];
  for (const { method, path, body } of calls.filter(({ scope, changes }) => !changes && /business|year/.test(scope))) {
    // A call that names no record is asked just once, with 0 as its id.
    const isAboutOne = path.includes(':') || /"(id|[a-z]+Id)":/.test(JSON.stringify(body));
    let [told, silent] = [0, 0];
    for (const id of isAboutOne ? some : [0]) {
      const address = path.replace(':business', server.owner.business).replace(/:\w+/g, String(id));
      const request: Asked = method === 'GET' ? [address] : [address, body ? bodyFor(body, id) : {}];
      const answer = await read(server.owner, request);
      // The push gives the new length, which is never 0, so this adds one to the count. Short
      // answers without marks count neither way, since they may be refusals or empty lists.
      if (marksIn(answer).length > 0) told = telling.push(request) && told + 1;
      else if (answer.length > 200) silent++;
      // Two requests with marks are enough; three long answers without any mean that the call is
      // given up.
      if (told === 2 || silent === 3) break;
    }
  }
  return telling;
}

/**
 * A numeric enum lists its names among its values as well; only the numbers are rights.
 */
const rights = Object.values(Permission).filter((right): right is Permission => typeof right === 'number');
const named = (names: RegExp) => rights.filter((right) => names.test(Permission[right]));

/** A member with every right, who sees only the first record of the kinds by which he or she is limited. */
function limitedBy(names: RegExp, first: [type: Limit, table: string, column: string][]): TestClient {
  // Limits are left out of the full set and added back only where the pattern names them, as each
  // one takes something away.
  const member = server.member(...rights.filter((right) => !isLimit(right)), ...named(names).filter(isLimit));
  const codeOf = (table: string, column: string) =>
    server.db.get<{ code: string }>(`SELECT "${column}" AS code FROM "${table}" ORDER BY id`)!.code;
  server.limit(member, Object.fromEntries(first.map(([type, table, column]) => [type, [codeOf(table, column)]])));
  return member;
}

const ofRecords = /^(Bank|Cash|PettyCash|Warehouse|Project|Project_Documents|Contact_Category)_Limit$/;
/**
 * Functions, because the cases are listed before the server has been started.
 */
const members: Record<string, () => TestClient> = {
  'limited to a bank and a warehouse': () =>
    limitedBy(/^(Bank|Cash|PettyCash|Warehouse)_Limit$/, [
      [Limit.Bank, 'bank', 'code'],
      [Limit.Warehouse, 'warehouse', 'code'],
    ]),
  'limited to a project': () => limitedBy(/^Project/, [[Limit.Project, 'project', 'title']]),
  'limited to some contacts': () => {
    const { id, path } = server.db.get<{ id: number; path: string }>(
      'SELECT categoryId AS id, path FROM contact JOIN category ON category.id = categoryId',
    )!;
    // A category outside the first one's branch, so that a limit to that branch really shuts
    // something out.
    const other = server.db.get<{ id: number }>(
      'SELECT id FROM category WHERE type = 3 AND path NOT LIKE ?',
      `${path}%`,
    );
    // Contacts with odd ids go into the first category and the others into the second, so the
    // member has both open and closed ones.
    server.db.run('UPDATE contact SET categoryId = iif(id % 2, ?, ?)', id, other!.id);
    const member = limitedBy(/^Contact_Category/, []);
    server.limit(member, { [Limit.Category]: [path] });
    return member;
  },
  'limited to own records': () => {
    // Turns the pattern round: every limit except those by bank, warehouse, project or category.
    // The slice drops the leading ^, which is put before the lookahead instead.
    const member = limitedBy(new RegExp(`^(?!${ofRecords.source.slice(1)})`), []);
    // Records with odd ids become the member's own; the others stay somebody else's.
    for (const { name } of kinds) server.db.run(`UPDATE "${name}" SET createdBy = ? WHERE id % 2`, member.userId);
    // Cards go by the record behind a document, whoever has made that.
    server.db.run('UPDATE document SET createdBy = ? WHERE sourceId > 0', member.userId);
    return member;
  },
  'who may only view receipts and payments': () =>
    server.member(...named(/^(Receipt|Payment)_(View|Contact|Account|Income|Expense)$/)),
};

it.each(Object.entries(members))('tells a member %s only the names of what is closed', async (_, make) => {
  await expectNothingClosed(make());
});

it('tells a member with a single right to view only the names of other records', async () => {
  const own = kinds.flatMap(({ description }) => description.rights.view ?? []);
  // The set keeps a right shared by several kinds from being tried twice.
  const views = new Set([...own, ...invoiceTypes.map((type) => invoiceKinds[type].rights.view)]);
  for (const view of views)
    if (typeof view === 'number') await expectNothingClosed(server.member(view), Permission[view]);
});

async function expectNothingClosed(client: TestClient, title = ''): Promise<void> {
  const { db, services } = server;
  // Looked up after the rights and limits have been set, so the reader is judged by the same ones
  // as the requests.
  const member = findMember(services.accounts, client.userId, client.business);
  const reader = { db, business: readBusiness(db, client.business), year: null, member };
  const closed: string[] = [];
  for (const request of asked) {
    for (const id of marksIn(await read(client, request))) {
      const kind = kindOf.get(id);
      // A number that merely looks like a mark belongs to no known record and is passed over.
      if (kind && !kind.readable(reader, [id]).has(id)) closed.push(`${title} ${request[0]}: ${kind.name} ${id}`);
    }
  }
  expect(closed).toEqual([]);
  expect(wronglyListed(reader), title).toEqual([]);
}
