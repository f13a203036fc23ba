/*
 * Books bills and sales with lines in two projects, then lets a member limited to one of them ask
 * the reports that take a projectId. The money amounts in the answers are read twice: for the
 * member's own project, and with 0 for no project in particular. Both must tell the same, so the
 * limit alone has to narrow a report as the filter does.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { AccessLimitationType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { isLimit } from '../../common/rights';
import { addTraders, invoiceBody, invoiceLine } from '../areas/invoices/testing';
import { calls } from '../http/calls';
import { type TestServer, testServer } from '../testing';
import { bodyFor } from './body-for';

let server: TestServer;
beforeAll(async () => void (server = await testServer()));
afterAll(() => server.close());

/** The quantities of the stock are told whole, so they are no part of it. */
const amounts = /"\w*(amount|price|cost|profit|total|debit|credit|balance|percent)\w*":-?[1-9][\d.]*/gi;

it('counts for a member who is kept to a project what belongs to it, and nothing else', async () => {
  const { db, owner } = server;
  const [own, other] = await Promise.all(['Bridge', 'Road'].map((title) => owner.post('project/save', { title })));
  const { customer, vendor, goods } = await addTraders(owner);
  // The first line names no project and is left to that of the invoice; the second belongs to the
  // other project at a price 7 higher. Amounts that leak in therefore differ: 5 × 1000 = 5000
  // against 5 × 1007 = 5035.
  const trade = (area: string, contact: object, quantity: number, price: number) => {
    const lines = [invoiceLine(goods, quantity, price), invoiceLine(goods, quantity, price + 7, { project: other })];
    return owner.post(`${area}/saveApproved`, invoiceBody(contact as typeof vendor, lines, { project: own }));
  };
  await trade('bill', vendor, 5, 1000);
  await trade('sales', customer, 2, 3000);
  const rights = Object.values(Permission).filter((right): right is Permission => typeof right === 'number');
  const member = server.member(
    ...rights.filter((right) => !isLimit(right)),
    Permission.Project_Limit,
    Permission.Project_Documents_Limit,
  );
  server.limit(member, { [AccessLimitationType.Project]: ['Bridge'] });

  const account = db.get<{ id: number }>('SELECT min(accountId) AS id FROM journalLine')!;
  const reports = calls.filter(({ path, body }) => /^report|Stats$/.test(path) && (body as any)?.properties?.projectId);
  const read = async (projectId: number) => {
    const told: Record<string, string[]> = {};
    for (const { path, body } of reports) {
      const ids = { accountId: account.id, productId: goods.id, contactId: customer.id, projectId };
      const asked = { ...(bodyFor(body, 0) as object), ...ids };
      const { body: answer } = await member.send('POST', path, asked, { accept: '*/*' });
      told[path] = answer.match(amounts) ?? [];
    }
    return told;
  };
  const ofProject = await read(own.id);
  // Of 5 bought at 1000 and 2 sold, 3 remain, worth 3000. This also proves that amounts were
  // found, as empty lists would be equal too.
  expect(ofProject['report/getInventory']).toContain('"amount":3000');
  expect(await read(0)).toEqual(ofProject);
});
