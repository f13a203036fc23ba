/*
 * Runs a real test server and checks the links that open an invoice from outside, and the mails
 * and text messages that carry them. Both tests share one server, one owner and one way to sell,
 * but each makes its own sales. The second test also changes the stored message template, so its
 * checks of the text before that change have to come first.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Permission } from '../../../common/permission';
import { findPublicLink } from '../../store/public-links';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { linkedInvoice } from './sending';
import { addTraders, invoiceBody, invoiceLine } from './testing';

let server: TestServer;
let owner: TestClient;
let sell: () => Promise<{ id: number }>;

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  const { customer, goods } = await addTraders(owner);
  // One piece at 1200, which is the amount that the message texts below are expected to show.
  sell = () => owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 1200)]));
});
afterAll(() => server.close());

const keyOf = async ({ id }: { id: number }, enablePayment = false): Promise<string> =>
  (await owner.post('sales/getPermanentLinkKey', { id, enablePayment })).link;

it('an invoice keeps its links while it lives, and only they are mailed', async () => {
  const [sale, other] = [await sell(), await sell()];
  const [key, forPaying] = [await keyOf(sale), await keyOf(sale, true)];
  // Asking again must give the same key, or a link that was already sent would differ from the one
  // shown later.
  expect(await keyOf(sale)).toBe(key);
  const opened = (one: string) => linkedInvoice({ accounts: server.services.accounts, db: server.db }, one);
  expect([key, forPaying].map(opened)).toEqual(
    [false, true].map((enablePayment) => ({ invoiceId: sale.id, enablePayment })),
  );

  const mail = (link: string) =>
    owner.post('sales/sendInvoiceViaEmail', {
      id: sale.id,
      email: 'a@b.example',
      contact: 'A',
      subject: 'Invoice',
      link,
    });
  const page = 'http://localhost:80/public/invoice';
  // The page is right, but the key opens another sale; in the next case the key is right and the
  // host is wrong.
  await expect(mail(`${page}/${await keyOf(other)}`)).rejects.toThrow('Invalid-Key');
  await expect(mail(`http://elsewhere.example/${key}`)).rejects.toThrow('Invalid-Data');
  await mail(`${page}/${key}`);
  expect(JSON.stringify(server.services.accounts.all('SELECT * FROM outbox'))).toContain(`${page}/${key}`);

  await owner.post('sales/delete', [sale.id]);
  expect(await owner.send('GET', `public/invoice/${key}`)).toMatchObject({ statusCode: 404, body: 'Invalid-Key' });
});

it('a text message has the fields of both languages filled in, and each language has its own link', async () => {
  const sale = await sell();
  const textFor = async (client: TestClient, language: string) =>
    JSON.parse((await client.send('GET', `sms/getInvoiceSmsText/${sale.id}`, undefined, { language })).body).text;
  const keys: string[] = [];
  for (const language of ['fa', 'en']) {
    const plain = await textFor(owner, language);
    const key = /\/public\/invoice\/(\S+)/.exec(plain)![1];
    const asked = { id: sale.id, enablePayment: true };
    // Keys differ by `enablePayment`, so the match below shows that the message carries the link
    // for paying.
    const copied = await owner.send('POST', 'sales/getPermanentLinkKey', asked, { language });
    expect(JSON.parse(copied.body).link).toBe(key);
    keys.push(key);
    expect(plain).toMatch(/ (1,200 rials|۱٬۲۰۰ ریال)\n/);
    expect(plain).not.toContain('[');
  }
  const links = keys.map((key) => findPublicLink(server.services.accounts, key));
  expect(links).toMatchObject([{ language: 'fa' }, { language: 'en' }]);
  // Field names of both languages are mixed on purpose: `[urgent]` is no field and stays as typed,
  // while `[check number]` is filled with nothing.
  const invoiceTemplate =
    '[نام نمایشی]: [invoice amount] Rials, [مبلغ فاکتور]ريال [urgent] [check number][statement link]';
  await owner.post('setting/updateSmsSetting2', { invoiceTemplate });
  expect(await textFor(owner, 'en')).toMatch(
    /^Customer: 1,200 Rials, 1,200ريال \[urgent\] http.*\/public\/contact-card\/\S+$/,
  );
  // With the right to view sales invoices alone, the statement link stays an unfilled field.
  expect(await textFor(server.member(Permission.SaleInvoice_View), 'en')).toBe(
    'Customer: 1,200 Rials, 1,200ريال [urgent] [statement link]',
  );
  await expect(server.member().get(`sms/getInvoiceSmsText/${sale.id}`)).rejects.toThrow('401');
});
