/*
 * Fills a demo company, then lets members with different limits open, save and delete what is
 * booked in it. Saving a record just as it was read must leave the sums in the journal as they
 * were, and deleting must leave the books without faults, even where part of a booking is closed
 * to the member. The groups share one server and run in turn, so each finds what the deletions
 * before it have left.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { AccessLimitationType as Limit } from '../../common/enums';
import { invoiceKinds, invoiceTypes } from '../../common/invoice-kinds';
import { Permission } from '../../common/permission';
import { isLimit } from '../../common/rights';
import { foundCompany } from '../demo/company';
import { faults } from '../ledger/faults';
import { readBusiness, readYears } from '../store/business';
import { type TestClient, type TestServer, testServer } from '../testing';

/*
 * Whoever saves or deletes a record, the same is booked: what is closed to a member belongs to it all the same.
 */

let server: TestServer;
beforeAll(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  server = await testServer();
  const { db, owner } = server;
  const [year] = readYears(db, owner.business);
  const books = { db, business: readBusiness(db, owner.business), year, user: { id: owner.userId } };
  foundCompany(books, '2026-07-20', { contacts: 24, sales: 12, purchases: 4 });
  // Cheques lie at a bank that is closed to some.
  const [bank] = db.all<{ id: number }>('SELECT id FROM bank ORDER BY id');
  // The deposits go to the bank with the lowest id, while limitedTo opens the one with the
  // highest. With two banks or more, the bank of these cheques is thus closed to the member
  // limited to a bank.
  for (const { id: checkId } of db.all<{ id: number }>('SELECT id FROM "check" WHERE NOT paidCheck AND status = 0'))
    await owner.post('receivedCheck/deposit', { checkId, dateTime: '2026-07-20T00:00:00', bank });
}, 600_000);
afterAll(() => server.close());

/** The records that book, each with the calls that read and save it. */
const booked: [table: string, area: string, save: string, where?: string][] = [
  ...invoiceTypes.map((type): (typeof booked)[number] => {
    const { area } = invoiceKinds[type];
    return ['invoice', area, 'saveApproved', `invoiceType = ${type} AND status = 1`];
  }),
  ['receipt', 'receipt', 'save', 'NOT isPayment'],
  ['receipt', 'payment', 'save', 'isPayment'],
  ['moneyTransfer', 'moneyTransfer', 'save'],
  ['installmentAgreement', 'installment', 'save'],
  ['salary', 'salary', 'save'],
  ['document', 'document', 'save', 'isManual'],
  ['warehouseReceipt', 'warehouseReceipt', 'save'],
];

const { Bank, Warehouse, Project } = Limit;
/**
 * The pattern picks the limiting rights a member gets, the list the records left open by them.
 * Where the list is empty, the right limits by itself.
 */
const limits: [title: string, limited: RegExp, first: [type: Limit, table: string, column: string][]][] = [
  ['a bank', /^Bank_Limit$/, [[Bank, 'bank', 'code']]],
  ['a warehouse', /^Warehouse_Limit$/, [[Warehouse, 'warehouse', 'code']]],
  ['a project', /^Project/, [[Project, 'project', 'title']]],
  ['own receipts', /^(Receipt|Payment)/, []],
  ['own sales', /^SaleInvoice/, []],
];

/**
 * Grants the rights that limit nothing, plus the limiting ones whose enum name matches: Bank_Limit
 * comes without Warehouse_Limit. Of each given table the record with the highest id is opened,
 * named by its code or title.
 */
function limitedTo(limited: RegExp, first: [type: Limit, table: string, column: string][]): TestClient {
  const rights = Object.values(Permission).filter((right): right is Permission => typeof right === 'number');
  const member = server.member(...rights.filter((right) => !isLimit(right) || limited.test(Permission[right])));
  const codeOf = (table: string, column: string) =>
    server.db.get<{ code: string }>(`SELECT "${column}" AS code FROM "${table}" ORDER BY id DESC`)!.code;
  server.limit(member, Object.fromEntries(first.map(([type, table, column]) => [type, [codeOf(table, column)]])));
  return member;
}

/** What stands on each account, sub-account, project and cheque. */
const standing = () =>
  server.db.all(
    `SELECT accountId, detailId, projectId, checkId, sum(iif(type, -amount, amount)) AS amount FROM journalLine
     GROUP BY 1, 2, 3, 4 HAVING amount <> 0`,
  );

describe.each(limits)('of records that somebody limited to %s', (_, limited, first) => {
  let send: (method: 'GET' | 'POST', path: string, payload?: object) => Promise<{ statusCode: number; body: string }>;
  beforeAll(() => {
    // Without the check of the books that follows each call of a test: one for all of them is enough.
    const headers = { ...limitedTo(limited, first).headers, accept: 'application/json' };
    send = (method, path, payload) => server.app.inject({ method, url: `/api/${path}`, headers, payload });
  });
  // Reads the tables anew at each call, so records deleted by an earlier group are no longer among
  // them.
  const some = (count: number) =>
    booked.flatMap(([table, area, save, where]) =>
      server.db
        .all<{ id: number }>(`SELECT id FROM "${table}" WHERE ${where ?? 1} ORDER BY id DESC LIMIT ${count}`)
        .map(({ id }) => ({ id, area, save })),
    );

  it('saves as they are, all stays booked', async () => {
    const before = standing();
    let count = 0;
    for (const { id, area, save } of some(20)) {
      const { statusCode, body } = await send('GET', `${area}/get/${id}`);
      // What the member may not read gives no body to send back.
      if (statusCode !== 200) continue;
      const saved = await send('POST', `${area}/${save}`, JSON.parse(body) as object);
      // A save may be refused, but what could just be read must also be found.
      expect(saved.statusCode, `${area}: ${saved.body}`).not.toBe(404);
      if (saved.statusCode === 200) count++;
    }
    // Without this the test would pass even if no save had succeeded.
    expect(count).toBeGreaterThan(0);
    expect(faults(server.db)).toEqual([]);
    expect(standing()).toEqual(before);
  });

  it('deletes, nothing stays behind', async () => {
    // The answers are not looked at: a refused deletion has to leave the books whole as well.
    for (const { id, area } of some(3)) await send('POST', `${area}/delete`, [id]);
    expect(faults(server.db)).toEqual([]);
  });
});
