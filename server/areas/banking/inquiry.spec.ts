/*
 * Runs the inquiry calls against a test server that is built anew for each test, with one saved
 * contact whose details are those the questions name. The token credit is read before and after a
 * question, so each test checks the price along with the answer. The rest covers rights, a credit
 * that is too low, the action log, and what a restored backup or a copied business does to the
 * credit.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ibanOf } from '../../../common/banks';
import { inquiryNames } from '../../../common/open-banking';
import { Permission } from '../../../common/permission';
import { hashPassword } from '../../signin/passwords';
import { testServer, type TestServer } from '../../testing';
import { refusal } from '../treasury/testing';

let server: TestServer;
const iban = ibanOf('017', '555');
/**
 * Serves both as the contact's details and as the base body of a question. The card has dashes and
 * the IBAN lacks its first two characters, so the answers also show that such typed forms are
 * brought into the bare one.
 */
const sara = {
  nationalCode: '0499370899',
  birthDate: '1990-02-03T00:00:00',
  nationalId: '0499370899',
  mobile: '09121234567',
  postalCode: '1234567890',
  cardNumber: '6037-9911-1111-1112',
  iban: iban.slice(2),
  account: '555',
  bank: '017',
};
/**
 * What is given in `more` replaces sara's own field of that name. The language is set because the
 * tests compare English sentences.
 */
const ask = async (name: string, more = {}) =>
  JSON.parse((await server.owner.send('POST', `inquiry/${name}`, { ...sara, ...more }, { language: 'en' })).body);
const credit = async () => (await server.owner.get('business/loadBusinessAndYears')).business.tokenCredit;

beforeEach(async () => {
  server = await testServer();
  const [category] = await server.owner.get('category/list/3');
  const card = { accountNumber: '555', cardNumber: '6037991111111112' };
  // The IBAN goes in as lower case and with a bankId that doesn't fit it. The check after saving
  // expects the proper IBAN and '017'.
  const bankAccounts = [{ bank: 'ملی', ...card, iban: iban.toLowerCase(), bankId: 'forged' }];
  const person = { displayName: 'Sara Rad', lastName: 'Rad', address: 'Vali Asr 12', category, bankAccounts };
  const { bankAccounts: kept } = await server.owner.post('contact/save', { ...sara, ...person });
  expect(kept).toMatchObject([{ iban, bankId: '017' }]);
});
afterEach(() => server.close());

it('answers all eleven at their prices, and logs none of the numbers', async () => {
  // One expected value for each inquiry, found by id - 1, so this list must keep the order of
  // `inquiryNames`.
  const told = ['Rad', 'Sara Rad', 'Vali Asr 12', ...Array(3).fill('They match'), '555', 'Sara Rad', iban, '555', iban];
  const { info } = await server.owner.get('inquiry/info');
  expect(info).toHaveLength(11);
  for (const { id, token } of info) {
    const before = await credit();
    const { data } = await ask(inquiryNames[id - 1]);
    expect(data.map(({ value }: any) => value)).toContain(told[id - 1]);
    expect(await credit()).toBe(before - token);
  }
  // Inquiries are logged with record id 0, which tells their rows from those of saved records.
  const logged = server.db.all<{ description: string }>('SELECT description FROM actionLog WHERE recordId = 0');
  expect(logged.map(({ description }) => /\d/.test(description))).toEqual(Array(11).fill(false));
});

// The last number is the price: a question that is answered with "no" costs as much as any, while
// the malformed card costs nothing.
it.each([
  ['nationalIdentity', { birthDate: '1990-02-04T00:00:00' }, { result: 1, matched: false }, 5],
  ['checkMobileAndNationalCode', { mobile: '09121234568' }, { result: 1, matched: false }, 3],
  ['checkIbanAndNationalCode', { iban: ibanOf('017', '556') }, { result: 1, matched: false }, 3],
  ['card', { cardNumber: '6037991111111113' }, { result: 0, message: 'Card number is not valid.' }, 0],
])('%s with %j', async (name, more, answer, price) => {
  const before = await credit();
  expect(await ask(name, more)).toMatchObject(answer);
  expect(await credit()).toBe(before - price);
});

it('needs the right and the credit', async () => {
  expect(await refusal(server.member(Permission.Inquiry_Identity), 'inquiry/iban', sara)).toMatch(/^401/);
  expect(await refusal(server.member(Permission.Inquiry_Bank), 'inquiry/postalCode', sara)).toMatch(/^401/);
  // With 2 tokens the postal code, at 4, is declined and takes nothing, so the conversion at 2 can
  // still be paid and leaves 0.
  server.db.run('UPDATE business SET tokenCredit = 2');
  expect((await ask('postalCode')).message).toBe('There are not enough tokens.');
  expect([(await ask('cardToIban')).result, await credit()]).toEqual([1, 0]);
});

it('spends tokens for good: no backup brings them back, and a copy has none', async () => {
  const { owner, services } = server;
  const password = 'secret-1';
  services.accounts.run('UPDATE user SET passwordHash = ?', await hashPassword(password));
  await owner.post('business/backup');
  const before = await credit();
  await ask('cardToIban');
  const [{ key, type }] = await owner.get('business/backupList');
  await owner.post('business/restore', { backupKey: key, type, password });
  // The backup was made before the 2 tokens were spent, yet restoring it leaves the lower credit
  // in place.
  expect(await credit()).toBe(before - 2);
  await owner.post('business/makeCopy', { name: 'Copy', password, copyUsers: false });
  const credits = (await owner.get('business/list')).map(({ business }: any) => business.tokenCredit);
  expect(credits).toEqual([before - 2, 0]);
});
