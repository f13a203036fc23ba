/*
 * Checks contacts, their categories and the mailed link to a statement through real requests to a
 * test server. One server serves the whole file, so records made by an earlier test are still
 * there in a later one, and tests compare with what they made themselves instead of counting on an
 * empty list. Requests go out as the owner or as a member with chosen rights. Where a refusal is
 * expected, the raw answer is read for its status and text.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { Permission } from '../../../common/permission';
import { testServer, type TestServer } from '../../testing';

let server: TestServer;
// The contact saved here takes the first code. The refusal case further down sends the code “۱”, a
// Persian digit, and needs that code to be in use already; without this record it would be
// accepted.
beforeAll(async () => {
  server = await testServer();
  await save('Owner of code 1');
});
afterAll(() => server.close());

/** A contact as the editor sends it. */
const draft = async (displayName: string, more: object = {}) => {
  // The list begins with the top category, whose path is “اشخاص”. A contact can't be saved without
  // a category, so every draft gets this one unless `more` brings another, which wins because it
  // is spread last.
  const [category] = await server.owner.get('category/list/3');
  return { id: 0, code: '', displayName, active: true, category, ...more };
};
const save = async (displayName: string, more?: object) =>
  server.owner.post('contact/save', await draft(displayName, more));

describe('contacts', () => {
  it('are saved with the next code, and keep what a request may not change', async () => {
    // The balance and the unknown field are sent on purpose: the answer has a balance of 0, so a
    // request can't set it.
    const first = await save('Pars', { balance: 500, company: 'Pars', unknown: 1 });
    const second = await save('Kian');
    expect(Number(second.code)).toBe(Number(first.code) + 1);
    expect(first).toMatchObject({ balance: 0, company: 'Pars', category: { path: 'اشخاص' }, bankAccounts: [] });

    // An empty code on a record that has one leaves the old code in place. Apart from the new
    // name, just the stateMark may differ, which is why it is taken from the answer itself.
    const renamed = await server.owner.post('contact/save', { ...first, displayName: 'Pars Co', code: '' });
    expect(renamed).toEqual({ ...first, displayName: 'Pars Co', stateMark: renamed.stateMark });
    const history = await server.owner.get(`contact/history/${first.id}`);
    expect(history.map(({ action }: { action: number }) => action)).toEqual([32, 31]);
  });

  // Each change is laid over a draft that is otherwise valid, so the text that comes back belongs
  // to that one fault. Four bank accounts are one more than the field allows, hence the ۳ in the
  // message.
  it.each([
    [{ displayName: ' ' }, 'نام نمایشی را وارد کنید.'],
    [{ category: null }, 'دسته‌بندی را انتخاب کنید.'],
    [{ category: { id: 999999 } }, 'Category-Not-Found'],
    [{ displayName: 'x'.repeat(101) }, 'نام نمایشی باید حداکثر ۱۰۰ نویسه باشد.'],
    [{ bankAccounts: [{}, {}, {}, {}] }, /۳/],
    [{ code: '۱' }, 'Code-Already-Exists'],
    [{ birthDate: '2026-02-30' }, /تاریخ/],
  ])('are refused: %j', async (change, text) => {
    const answer = await server.owner.send('POST', 'contact/save', await draft('Refused', change));
    expect([answer.statusCode, answer.body]).toEqual([400, expect.stringMatching(text)]);
  });

  it('are deleted all or none', async () => {
    const { id } = await save('Short-lived');
    // One of the two ids doesn't exist. The valid one must survive the refused call, or the next
    // deletion would have nothing to delete.
    const gone = await server.owner.send('POST', 'contact/delete', [id, 999999]);
    expect([gone.statusCode, gone.body]).toEqual([404, 'Contact-Not-Found']);
    await server.owner.post('contact/delete', [id]);
    expect((await server.owner.send('GET', `contact/get/${id}`)).statusCode).toBe(404);
  });

  it('are named when they are in use and several should go', async () => {
    const [free, payer] = [await save('Free'), await save('Payer')];
    await server.owner.post('salesman/save', { name: 'Seller', contact: payer });
    const refused = async (ids: number[]) => (await server.owner.send('POST', 'contact/delete', ids)).body;
    // A single id gets the bare reason. With several, the answer must say which contact stands in
    // the way, by code and name, and the free one must stay although nothing held it.
    expect(await refused([payer.id])).toBe('Unable-To-Delete-Because-Transactions');
    expect(await refused([free.id, payer.id])).toContain(`${payer.code} - Payer: `);
    expect((await server.owner.get(`contact/get/${free.id}`)).displayName).toBe('Free');
  });

  it('show a limited member only the categories set for him or her', async () => {
    const [root] = await server.owner.get('category/list/3');
    const vip = await server.owner.post('category/save/3', { id: 0, name: 'VIP', parentId: root.id });
    const seen = await save('Seen', { category: vip });
    const hidden = await save('Hidden');
    const member = server.member(
      Permission.Contact_Save,
      Permission.ShareHolders_Save,
      Permission.Contact_Category_Limit,
    );
    // The limitation is written straight into the accounts database. It names the category by its
    // path and not by its id, as the limit on contacts compares paths.
    server.services.accounts.run(
      'UPDATE membership SET limitations = ? WHERE userId = ?',
      JSON.stringify([{ type: 'CT', codes: [vip.path] }]),
      member.userId,
    );
    const { data, totalCount } = await member.post('contact/list', { requireTotalCount: true });
    expect([totalCount, data[0].id]).toEqual([1, seen.id]);
    // Reading, saving and deleting a hidden contact get the same 404 as a contact that doesn't
    // exist, so the answer doesn't give away that it is there. The undefined stateMark drops out
    // of the JSON.
    for (const answer of [
      await member.send('GET', `contact/get/${hidden.id}`),
      await member.send('POST', 'contact/save', { ...hidden, stateMark: undefined }),
      await member.send('POST', 'contact/delete', [hidden.id]),
    ]) {
      expect([answer.statusCode, answer.body]).toEqual([404, 'Contact-Not-Found']);
    }
    // The owner gives all shares to the hidden contact. The member then sees an empty list, yet
    // can't save another over it, since that would touch a share he or she isn't shown.
    await server.owner.post('shareHolder/save', [{ contact: hidden, sharePercent: 100 }]);
    expect(await member.get('shareHolder/list')).toEqual([]);
    const taken = await member.send('POST', 'shareHolder/save', [{ contact: seen, sharePercent: 100 }]);
    expect(taken.body).toBe('Record-Partly-Closed');
    // The top category lies outside the member's only path, so a contact can't be moved there, out
    // of the member's own sight.
    const moved = await member.send('POST', 'contact/save', { ...seen, category: root });
    expect(moved.body).toBe('Category-Not-Found');
    // What the editor offers, and presets, is what may be saved.
    expect((await member.get('category/list/3')).map(({ path }: { path: string }) => path)).toEqual([vip.path]);
    await member.post('contact/save', { displayName: 'New', category: { id: vip.id } });
  });
});

describe('categories', () => {
  it('rename the paths below, refuse circles, and stay while they are used', async () => {
    const { owner } = server;
    const [root] = await owner.get('category/list/1');
    const parent = await owner.post('category/save/1', { id: 0, name: 'Food', parentId: root.id });
    const child = await owner.post('category/save/1', { id: 0, name: 'Tea', parentId: parent.id });
    await owner.post('category/save/1', { ...parent, name: 'Groceries' });
    const list = await owner.get('category/list/1');
    expect(list.map(({ path }: { path: string }) => path)).toEqual([
      'کالاها',
      'کالاها : Groceries',
      'کالاها : Groceries : Tea',
    ]);
    // In a path, " : " stands before the name of a category below.
    const lookalike = await owner.post('category/save/1', { name: 'Groceries : Tea', parentId: root.id });
    // The name loses the blank before its colon. Otherwise this path would equal that of Tea below
    // Groceries, and limitations, which go by path, couldn't tell the two apart.
    expect(lookalike.path).toBe('کالاها : Groceries: Tea');
    // In order: a parent placed below its own child, a parent from another type of category, a
    // sibling's name that differs only in its capital, and two deletions of categories with others
    // below them.
    const refused = [
      await owner.send('POST', 'category/save/1', { id: parent.id, parentId: child.id }),
      await owner.send('POST', 'category/save/3', { id: 0, name: 'Elsewhere', parentId: parent.id }),
      await owner.send('POST', 'category/save/1', { name: 'tea', parentId: parent.id }),
      await owner.send('DELETE', `category/delete/1/${parent.id}`),
      await owner.send('DELETE', `category/delete/1/${root.id}`),
    ];
    expect(refused.map(({ body }) => body)).toEqual([
      'Category-Not-Found',
      'Category-Not-Found',
      'Category-Exists',
      'Category-Has-Others-Below',
      'Category-Has-Others-Below',
    ]);
  });
});

it('sends a contact the link to his or her statement, and no other address', async () => {
  const { owner, services } = server;
  const { id } = await save('Omid');
  const { key } = await owner.post('contact/getContactCardKey', { contactId: id, days: 30, showOtherAccounts: false });
  const mail = { email: 'omid@example.com', contact: 'Omid', subject: 'Your statement' };
  const send = async (link: string, headers = {}) =>
    (await owner.send('POST', 'contact/sendContactCardLinkViaEmail', { ...mail, link }, headers)).body;
  // A call that returns nothing answers with the text null, so this is the successful case.
  expect(await send(`http://localhost:80/contact-card/${key}`)).toBe('null');
  expect(services.outbox.list('omid@example.com')).toMatchObject([{ text: expect.stringContaining(key) }]);
  // A host that merely begins with localhost is refused. The same host with another protocol and
  // port passes when the request's origin agrees with the link.
  for (const [origin, answer] of [
    ['http://elsewhere.example', 'Invalid-Data'],
    ['https://localhost.example', 'Invalid-Data'],
    // Behind a proxy that passes on neither the protocol nor the port.
    ['https://localhost:8443', 'null'],
  ]) {
    expect(await send(`${origin}/contact-card/${key}`, { origin })).toBe(answer);
  }
  expect(await send('http://localhost:80/contact-card/guessed')).toBe('Invalid-Key');
  // The last part of this link is a valid key, and the first line is an address of our own. Only
  // the check of the whole address can refuse it, before the mail would carry the second line
  // along.
  expect(await send(`http://localhost:80/\nhttp://elsewhere.example/${key}`)).toBe('Invalid-Data');

  const { lines } = await owner.get('sms/status');
  const message = { filterType: 10, template: key, line: lines[0], phoneNumbers: ['09121234567'] };
  await owner.post('sms/send', { ...message, contactIds: null, invoiceIds: null, operator: null });
  expect(services.outbox.list('09121234567')).toMatchObject([{ kind: 'sms', text: key }]);
});
