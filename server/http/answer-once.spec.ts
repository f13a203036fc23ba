/*
 * Sends changes with marks and turns chosen by hand, and checks which are done, which get an
 * earlier answer and which are refused. All tests share one server and its data, so records and
 * kept outcomes pass from one test to the next. The mark `a` can still serve again on another
 * path, because outcomes are kept by method, path and user. Turns are kept by the mark alone,
 * whatever the path.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Permission } from '../../common/permission';
import { type TestClient, testServer, type TestServer } from '../testing';

// That each call is done once is held by the clients of all tests, which send every change twice.

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

/**
 * Goes past the client's own `post`, so that the address bears just the marks given here. `more`
 * comes last and can replace a header of the client.
 */
const send = ({ headers }: TestClient, path: string, payload: object, more = {}) =>
  server.app.inject({ method: 'POST', url: `/api/${path}`, headers: { ...headers, ...more }, payload });

it('stores a file once that comes again while the first is still being stored, and none that was given up', async () => {
  const { id } = await server.owner.post('bank/save', { name: 'Melli', currency: 'IRR' });
  // Each part closes the quote that the template opens after `name=`, and then brings its blank
  // line and its value.
  const parts = ['type"\r\n\r\nBank', `id"\r\n\r\n${id}`, 'file"; filename="a.txt"\r\n\r\nText'];
  const form = parts.map((part) => `--b\r\nContent-Disposition: form-data; name="${part}\r\n`).join('');
  const type = { 'content-type': 'multipart/form-data; boundary=b' };
  const upload = (marks: string) =>
    send(server.owner, `archive/upload?${marks}`, Buffer.from(`${form}--b--\r\n`), type);
  // Both are under way together with the same mark, so the second has to get the answer of the
  // first.
  const answers = await Promise.all([1, 2].map(() => upload('requestMark=a&turn=a.2&lostMarks=b')));
  expect(answers[0].json()).toMatchObject({ fileName: 'a.txt' });
  expect(answers[1].body).toBe(answers[0].body);
  // The upload done as turn 2 named `b` as lost, which ended the tries of `b` up to that number;
  // turn 1 comes too late.
  expect((await upload('requestMark=b&turn=b.1')).statusCode).toBe(400);
  expect((await server.owner.post('archive/list', { type: 'Bank', id })).files).toHaveLength(1);
});

it('asks before it adds to what a lost request has done, and follows the state in which that has left the rest', async () => {
  const { owner } = server;
  const [category] = await owner.get('category/list/1');
  const { id } = await owner.post('product/save', { productType: 1, name: 'Tea', category, salesPrice: 2000 });
  const raise = (percent: number, marks: string) =>
    send(owner, `product/changePrice?${marks}`, { idList: [id], sales: true, percent, amount: 0, rounding: -1 });
  await raise(0.1, 'requestMark=a');
  // `x` was never done and is passed over, but `a` was. Another 12 percent would make 2464 out of
  // 2200, so the user is asked and the price stays.
  expect((await raise(0.12, 'requestMark=b&lostMarks=x,a')).body).toBe('Done-Before');
  expect(await owner.get(`product/get/${id}`)).toMatchObject({ salesPrice: 2200 });
  const type = (price: number, marks: string) =>
    send(owner, `product/changePrice?${marks}`, {
      idList: [id],
      salesPrices: [price],
      purchaseCosts: [0],
      replaced: [{ salesPrice: 2200 }],
      asksFirst: true,
    });
  await type(2300, 'requestMark=c');
  // The body still says that it replaces 2200, though the price is 2300 by now. Naming `c` as lost
  // accounts for the difference.
  expect((await type(2400, 'requestMark=d&lostMarks=c')).statusCode).toBe(200);
  await owner.post('product/changePrice', { idList: [id], salesPrices: [2500], purchaseCosts: [0] });
  // The 2500 came from neither `c` nor `d`, so this time the user is asked, with the product's
  // name.
  expect((await type(2600, 'requestMark=e&lostMarks=c,d')).body).toMatch(/^Asks-First-.*Tea/);

  const { business } = await owner.get('business/loadBusinessAndYears');
  const rename = (name: string, marks: string) =>
    send(owner, `business/update?${marks}`, { ...business, name, legalName: name });
  await rename('First', 'requestMark=a');
  // `business` was read before the first rename, so its state is out of date. The next request
  // sends the same old state but names `a`, and so follows the one that `a` has left.
  expect((await rename('Second', 'requestMark=b')).body).toMatch(/^Saved-Meanwhile/);
  expect((await rename('Second', 'requestMark=c&lostMarks=a')).json()).toMatchObject({ name: 'Second' });
});

it('leaves what the line has held up undone where something later has taken its place, until the user wants it again', async () => {
  const { owner } = server;
  // The record's mark stands in the body and only the turn in the address, so a later save with
  // the same mark corrects the record instead of adding one.
  const save = async (name: string, requestMark: string, turn: number, more = '') => {
    const body = { name, currency: 'IRR', requestMark };
    return (await send(owner, `cash/save?turn=${requestMark}.${turn}${more}`, body)).statusCode;
  };
  const names = async () => (await owner.get('cash/list')).map(({ name }: { name: string }) => name);
  // The calls run in the order written: turn 12 is done first, and 11 arrives after it and is
  // refused.
  expect([await save('Corrected', 'one', 12), await save('Held up', 'one', 11)]).toEqual([200, 400]);
  // Turn 14 ends `lost` as well, so its try 13 is refused. Below, the same content is taken as
  // turn 15, since the user has sent it anew.
  expect([await save('Typed anew', 'two', 14, '&lostMarks=lost'), await save('Left', 'lost', 13)]).toEqual([200, 400]);
  expect(await names()).toEqual(['Corrected', 'Typed anew']);
  expect([await save('Left', 'lost', 15), await save('Corrected again', 'one', 16)]).toEqual([200, 200]);
  expect(await names()).toEqual(['Corrected again', 'Typed anew', 'Left']);

  const price = async (salesPrice: number, mark: string, more = '') => {
    // Takes the first product there is, so one must exist; the test before saves one.
    const [{ id }] = (await owner.post('product/list', {})).data;
    const prices = { idList: [id], salesPrices: [salesPrice], purchaseCosts: [0] };
    await send(owner, `product/changePrice?requestMark=${mark}&turn=${mark}${more}`, prices);
    return (await owner.get(`product/get/${id}`)).salesPrice;
  };
  // The second price stays 7: the request numbered 22 gave up `o`, whose try is only 21. `q` is
  // other work and goes through.
  expect([await price(7, 'p.22', '&lostMarks=o'), await price(6, 'o.21'), await price(8, 'q.23')]).toEqual([7, 7, 8]);
});

it('tells nobody else what was answered, and repeats no refusal', async () => {
  const save = (client: TestClient, name: string) => send(client, 'cash/save?requestMark=a', { name, currency: 'IRR' });
  // A refusal is undone with its transaction and keeps no outcome, so the same mark can be used
  // for the corrected name.
  expect((await save(server.owner, '')).statusCode).toBe(400);
  const { id } = (await save(server.owner, 'Desk')).json();
  // The user's id is part of the key, so the same mark from another member saves a record of its
  // own.
  const others = await save(server.member(Permission.Cash_Save, Permission.Cash_View), 'Shop');
  expect(others.json()).toMatchObject({ name: 'Shop' });
  expect(others.json().id).not.toBe(id);
  expect((await send(server.member(), 'cash/save?requestMark=a', {})).statusCode).toBe(401);
});
