/*
 * Follows notes on bank records through the note calls, with one server started once and shared by
 * both tests. The first test takes a bank's notes through privacy, deletion by their author, a
 * change of the bank's code and the deletion of the bank. The second shows how the right to delete
 * passes to the owner once the author's membership is gone. Both go by the code that the bank's
 * save returned, since other banks live in the same book.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Permission } from '../../../common/permission';
import { testServer, type TestClient, type TestServer } from '../../testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

it('keeps notes for everybody or for their author alone, and lets only the author change them', async () => {
  const { owner } = server;
  const member = server.member(Permission.Bank_View);
  const { id, code } = await owner.post('bank/save', { name: 'Melli', currency: 'IRR' });
  const key = `bank-${code}`;
  // `key` keeps naming the first code to the end of the test, even after that code has gone to
  // another bank; `of` is for looking elsewhere.
  const texts = async (client: TestClient, of = key) =>
    (await client.get(`note/get/${encodeURIComponent(of)}`)).map(({ text }: any) => text);

  const note = await owner.post('note/save', { key, text: 'Ask for the card' });
  expect(note).toMatchObject({ user: 'owner', isPrivate: false, allowModify: true });
  await member.post('note/save', { key, text: 'Done' });
  expect(await texts(member)).toEqual(['Ask for the card', 'Done']);

  await owner.post('note/changePrivacy', { key, id: note.id, isPrivate: true });
  expect([await texts(owner), await texts(member)]).toEqual([['Ask for the card', 'Done'], ['Done']]);
  // The refusal is the same as for an id that doesn't exist, so it doesn't confirm that a private
  // note is there.
  expect((await member.send('POST', 'note/delete', { key, id: note.id })).body).toBe('Note-Not-Found');
  await owner.post('note/delete', { key, id: note.id });
  expect(await texts(owner)).toEqual(['Done']);

  // They are the record's, not the code's: another account that gets the code begins without.
  await owner.post('bank/save', { id, code: '0777' });
  const next = await owner.post('bank/save', { name: 'Saderat', currency: 'IRR', code });
  expect([next.code, await texts(owner, 'bank-0777'), await texts(owner)]).toEqual([code, ['Done'], []]);
  // A page that was opened before still names the first one by that code.
  await owner.post('note/save', { key, recordId: id, text: 'Closed in May' });
  expect([await texts(owner, 'bank-0777'), await texts(owner)]).toEqual([['Done', 'Closed in May'], []]);
  await owner.delete(`bank/delete/${id}`);
  // `key` leads to the second bank by now, but `recordId` names the deleted one: the note must be
  // refused, not put on the bank that has the code today.
  const late = await owner.send('POST', 'note/save', { key, recordId: id, text: 'Lost' });
  expect([late.body, await texts(owner)]).toEqual(['Bank-Not-Found', []]);
});

it('lets the owner delete what somebody has written who is no member any more', async () => {
  const { owner } = server;
  const [member, clerk] = [server.member(Permission.Bank_View), server.member(Permission.Bank_View)];
  const { id, code } = await owner.post('bank/save', { name: 'Melli', currency: 'IRR' });
  const note = { key: `bank-${code}`, id: (await member.post('note/save', { key: `bank-${code}`, text: 'Bad' })).id };
  const remove = async (client: TestClient) => (await client.send('POST', 'note/delete', note)).statusCode;
  const allowed = async () => (await owner.get(`note/get/bank-${code}`))[0];
  // While the author is still a member, even the owner gets 404.
  expect([await allowed(), await remove(owner)]).toMatchObject([{ allowDelete: false }, 404]);
  server.services.accounts.run('DELETE FROM membership WHERE userId = ?', member.userId);
  expect(await allowed()).toMatchObject({ allowDelete: true, allowModify: false });
  // The clerk has to try first: after the owner's 200 the note is gone, and a 404 would prove
  // nothing about rights.
  expect([await remove(clerk), await remove(owner)]).toEqual([404, 200]);
  await owner.delete(`bank/delete/${id}`);
});
