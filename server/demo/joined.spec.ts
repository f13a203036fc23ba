import { afterAll, beforeAll, expect, it } from 'vitest';
import { DocumentType, InvoiceStatus, WarehouseReceiptType } from '../../common/enums';
import type { Filter } from '../../common/filter';
import { printed } from '../print/testing';
import { readBusiness, readYears } from '../store/business';
import { type TestClient, type TestServer, testServer } from '../testing';
import { foundCompany } from './company';
import { addHistory } from './history';

// What holds for records of every kind, tried on the demo company, which has them all.

let server: TestServer;
let owner: TestClient;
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
  expect(server.db.get("SELECT max(dateTime) AS last FROM actionLog WHERE user = 'Sara'")).toEqual({ last: noon });
});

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
  const documents = server.db.all<{ type: DocumentType; id: number }>(
    'SELECT type, max(id) AS id FROM document WHERE NOT isManual GROUP BY type',
  );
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
  await owner.post('setting/updatePrintSetting', { [title]: title });
  const [{ id }] = (await owner.post(`${list}/list`, { filter, take: 1 })).data;
  const { text } = await printed(owner, `print/${print}`, { id, idList: [id] });
  expect(text).toContain(title);
});
