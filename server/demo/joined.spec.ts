/*
 * Founds one company on a test server and runs checks that cut across its kinds of records: log,
 * descriptions, origins, printed titles, rights and folders of files. The tests share this server
 * and its database, and some leave print settings or attachments behind, so a new test can't
 * assume untouched data. Expected values are mostly drawn from the data itself instead of being
 * fixed here.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { DocumentType, InvoiceStatus, WarehouseReceiptType } from '../../common/enums';
import type { Filter } from '../../common/filter';
import { Permission } from '../../common/permission';
import { printed } from '../print/testing';
import { attachables } from '../records/attachable';
import { readBusiness, readYears } from '../store/business';
import { type TestClient, type TestServer, testServer } from '../testing';
import { foundCompany } from './company';
import { addHistory } from './history';

// What holds for records of every kind, tried on the demo company, which has them all.

let server: TestServer;
let owner: TestClient;
/**
 * The present for the log, on the same day that the company takes as today. The two have to be
 * changed together.
 */
const noon = '2026-12-20T12:00:00';

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  const { db } = server;
  const [year] = readYears(db, owner.business);
  const books = { db, business: readBusiness(db, owner.business), year, user: { id: owner.userId } };
  foundCompany(books, '2026-12-20');
  addHistory(books, { id: owner.userId, name: 'Sara' }, noon);
});
afterAll(() => server.close());

it('the log ends with the present', () => {
  // Holds when at least one record would have a time of noon or later, as `addHistory` writes
  // those with exactly this time.
  expect(server.db.get("SELECT max(dateTime) AS last FROM actionLog WHERE user = 'Sara'")).toEqual({ last: noon });
});

// A missing name put into a template string shows up as one of these two words.
it('names in every description what there is to name', () => {
  const sql = "SELECT description FROM document WHERE description LIKE '%undefined%' OR description LIKE '%null%'";
  expect(server.db.all(sql)).toEqual([]);
});

/** Written by the books themselves: nobody keeps a record of them. */
const withoutRecord = [
  DocumentType.Closing,
  DocumentType.Exchange,
  DocumentType.ContactsBalance,
  DocumentType.InventoryBalance,
];

it('leads from every automatic document to the record that wrote it', async () => {
  // Takes the newest document of each type as its sample.
  const documents = server.db.all<{ type: DocumentType; id: number }>(
    'SELECT type, max(id) AS id FROM document WHERE NOT isManual GROUP BY type',
  );
  // Keeps the loop below from passing on few or no documents.
  expect(documents.length).toBeGreaterThan(12);
  for (const { type, id } of documents) {
    const origin = await owner.get(`document/getReferenceObject/${id}`);
    if (withoutRecord.includes(type)) expect(origin).toBeNull();
    else expect(origin, DocumentType[type]).toMatchObject({ type: expect.any(String), id: expect.any(Number) });
  }
});

it.each<[title: string, list: string, filter: Filter | null, print: string]>([
  ['documentTitle', 'document', null, 'document'],
  ['receiptTitle', 'receipt', null, 'receipt2'],
  ['paymentTitle', 'payment', null, 'payment2'],
  ['invoiceTitle', 'sales', ['status', '=', InvoiceStatus.Approved], 'saleInvoice'],
  ['draftInvoiceTitle', 'sales', ['status', '=', InvoiceStatus.Draft], 'saleInvoice'],
  [
    'warehouseReceiptInTitle',
    'warehouseReceipt',
    ['receiptType', '=', WarehouseReceiptType.Purchase],
    'warehouseReceipt',
  ],
  [
    'warehouseReceiptOutTitle',
    'warehouseReceipt',
    ['receiptType', '=', WarehouseReceiptType.Sales],
    'warehouseReceipt',
  ],
  ['stockTakingTitle', 'stockTaking', null, 'stockTaking'],
])('prints the %s that the business has set', async (title, list, filter, print) => {
  // The title's own key serves as its text, so finding it in the print proves which setting was
  // used. Approved and draft sales share one print and differ in the title expected.
  await owner.post('setting/updatePrintSetting', { [title]: title });
  const [{ id }] = (await owner.post(`${list}/list`, { filter, take: 1 })).data;
  const { text } = await printed(owner, `print/${print}`, { id, idList: [id] });
  expect(text).toContain(title);
});

/** The areas in which records are viewed, where these aren't named like their kind. */
const areas: Record<string, string> = { invoice: 'sales', installmentAgreement: 'installment' };

it('opens files and notes to who may view the record, and to nobody else', async () => {
  const views = new Set(attachables.flatMap(({ kind }) => kind.description.rights.view ?? []));
  views.add(Permission.SaleInvoice_View);
  // The first member has no rights at all, and each of the others has one view right beside
  // `Receipt_Contact`. The answers are taken apart by this order further down.
  const rights = [[], ...[...views].map((view) => [view as Permission, Permission.Receipt_Contact])];
  const members = rights.map((some) => server.member(...some));
  for (const { kind, type, noteKey, by } of attachables) {
    const path = `${areas[kind.name] ?? kind.name}/get`;
    const rows = server.db.all<{ id: number; code: string }>(`SELECT * FROM "${kind.name}" ORDER BY id`);
    // Asks one client for the record, its notes and its files, and returns the three status codes
    // in that order. Notes are found by id or by code, depending on the kind.
    const statuses = async (client: TestClient, { id, code }: (typeof rows)[0]) => {
      const record = await client.send('GET', `${path}/${id}`);
      const notes = await client.send('GET', `note/get/${noteKey}${by === 'id' ? id : code}`);
      const files = await client.send('POST', 'archive/list', { type, id });
      // What a right closes is refused, what a limit closes isn't found.
      return [record, notes, files].map(({ statusCode }) => (statusCode === 404 ? 401 : statusCode));
    };
    // The loop assigns the outer `row`, which after the break is the first one that the owner can
    // open. If there is none, the last row stays and the check for a 200 below fails.
    let row = rows[0];
    for (row of rows) if ((await owner.send('GET', `${path}/${row.id}`)).statusCode === 200) break;
    const answers = await Promise.all([owner, ...members].map((client) => statuses(client, row)));
    // Notes and files must answer just like the record, whether that is open or closed.
    for (const [record, ...attached] of answers) expect(attached, type).toEqual([record, record]);
    const [, withoutRights, ...others] = answers.map(([record]) => record);
    // At least one view right has to open the record, or equal refusals would pass unnoticed. The
    // type stands on both sides so that a failure names it.
    expect([type, others]).toEqual([type, expect.arrayContaining([200])]);
    if (!['Contact', 'Product'].includes(type)) expect(withoutRights, type).toBe(401);
  }
});

it.each([
  ['Receipt', 'receipt', ['Receive', 'Receive-Other', 'Pay', 'Pay-Other', 'Revenue', 'Expense']],
  ['Invoice', 'invoice', ['Sales', 'Bill', 'SalesReturn', 'PurchaseReturn', 'Wastage']],
  ['WarehouseReceipt', 'warehouseReceipt', ['In', 'Out']],
])('shows each file of type %s in one folder', async (type, table, folders) => {
  // Gives every record of the table one file. Negated record ids are distinct among themselves and
  // stay apart from positive ones.
  const attached = server.db.run(
    `INSERT INTO attachment (id, recordId, type, type2, fileName, size, file, thumbnail, createDateTime)
      SELECT -id, id, ?, '', 'scan.pdf', 1, '', '', '' FROM "${table}"`,
    type,
  );
  const found = folders.map((type2) => owner.post('archive/listAll', { type, type2 }));
  const counts = (await Promise.all(found)).map(({ files }) => files.length);
  // The sum differs when a file is in no folder or in two; the smallest count shows that no folder
  // is empty.
  expect(counts.reduce((sum, count) => sum + count)).toBe(attached);
  expect(Math.min(...counts)).toBeGreaterThan(0);
});
