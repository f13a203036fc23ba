/*
 * Checks whose names the texts in the books carry once a contact or bank has been renamed or
 * merged. The helpers post a receipt, a transfer, a salary and an installment, and give back each
 * record with the id of its document, from which textsOf reads the texts. The first test saves
 * these again after renames and expects the old texts, then names others and expects new ones; the
 * second corrects who a cheque came from. Both share one server, so what the first renames stays
 * renamed.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { AccountType, InstallmentPaymentMethod } from '../../common/enums';
import { payroll } from '../../common/texts/payroll';
import { addTreasury, byBank, byCheck, day, receiptBody } from '../areas/treasury/testing';
import { accountOf } from '../kinds/account';
import { readLines } from '../ledger/posting';
import { type TestServer, testServer } from '../testing';

let server: TestServer;
let cast: Awaited<ReturnType<typeof addTreasury>>;
beforeAll(async () => {
  server = await testServer();
  cast = await addTreasury(server);
});
afterAll(() => server.close());

type Saved = Record<string, any> & { id: number; document: { id: number } };
const post = (call: string, body: unknown): Promise<Saved> => server.owner.post(call, body);
/** The texts that a record has in the books. */
const textsOf = ({ document }: Pick<Saved, 'document'>) => [
  server.db.get<{ description: string }>('SELECT description FROM document WHERE id = ?', document.id)!.description,
  ...readLines(server.db, document.id).map(({ description }) => description),
];

const received = () => post('receipt/save', receiptBody('receipt', cast.ali, 50, [byBank(cast.bank, 50)]));
const transferred = () =>
  post('moneyTransfer/save', { dateTime: day, fromCash: cast.cash, toBank: cast.bank, fromAmount: 5, toAmount: 5 });
function paid() {
  // The amounts are keyed by this account's id, so it has to be the one that the setting's items
  // name.
  const wages = server.db.get<{ id: number }>('SELECT id FROM account WHERE name = ?', payroll.Wages[0])!;
  const payable = { id: accountOf(server.db, AccountType.AccountsPayable) };
  const setting = { items: [wages], deductions: [], oppositeSideAccountCredit: payable };
  const rows = [cast.ali, cast.sara].map((contact) => ({ contact, amounts: { [wages.id]: 100 }, note: 'Night' }));
  return post('salary/save', { dateTime: day, description: 'May', setting, rows });
}
async function lent(): Promise<Saved> {
  const terms = { loan: 100, installmentCount: 1, paymentMethod: InstallmentPaymentMethod.Check };
  const items = [{ date: day, checkNumber: '770' }];
  const draft = await post('installment/save', { date: day, contact: cast.ali, ...terms, items });
  await post('installment/setInProgress', draft);
  const row = await server.owner.get(`installment/get/${draft.id}`);
  // The document is found by having the installment as its source, and is put in the answer so
  // that textsOf can read it like the others.
  const { id } = server.db.get<{ id: number }>('SELECT id FROM document WHERE sourceId = ?', row.id)!;
  return { ...row, document: { id } };
}

it('leaves the names of their day in the books, until a record names somebody else', async () => {
  const records = {
    receipt: await received(),
    moneyTransfer: await transferred(),
    salary: await paid(),
    installment: await lent(),
  };
  // Taken before the renames. Later reads use the same document ids, so a save has to keep its
  // document rather than book a new one.
  const texts = Object.values(records).map(textsOf);
  await post('contact/save', { ...cast.ali, displayName: 'Ali the Great' });
  await post('bank/save', { ...cast.bank, name: 'Mellat of the North' });

  const { receipt, moneyTransfer, salary, installment } = records;
  await post('receipt/save', {
    ...receipt,
    transactions: [byBank(cast.bank, 60)],
    items: [{ contact: cast.ali, amount: 60 }],
  });
  await post('moneyTransfer/save', { ...moneyTransfer, fromReference: 'x' });
  await post('salary/save', { ...salary, rows: [salary['rows'][0], { ...salary['rows'][1], tax: 0 }] });
  await post('installment/save', { ...installment, note: 'Late' });
  expect(Object.values(records).map(textsOf)).toEqual(texts);

  const other = await post('bank/save', { name: 'Other', currency: 'IRR' });
  // Both records are copies from before the saves above; without a stateMark they overwrite what
  // was saved since.
  const corrected = [
    await post('receipt/save', { ...receipt, stateMark: undefined, items: [{ contact: cast.sara, amount: 50 }] }),
    await post('moneyTransfer/save', { ...moneyTransfer, stateMark: undefined, toBank: other }),
  ];
  // In English: received from Sara, and transfer from Desk to Other.
  expect(corrected.map(({ description }) => description)).toEqual(['دریافت از Sara', 'انتقال از Desk به Other']);
});

it.each([
  ['renamed', (wrong: Saved) => post('contact/save', { ...wrong, displayName: 'Hope' })],
  ['merged', (wrong: Saved) => post('contact/merge', { mainContactId: cast.ali.id, contactsId: [wrong.id] })],
])('gives a cheque the name of whom it has come from, also where the wrong one was %s since', async (_, change) => {
  // The id 0 makes a new contact from Ali's data, so Ali himself stays as he is.
  const wrong = await post('contact/save', { ...cast.ali, id: 0, code: '', displayName: 'Omid' });
  const check = byCheck(50, { payer: wrong });
  const saved = await post('receipt/save', receiptBody('receipt', wrong, 50, [check]));
  const { id: checkId } = saved['transactions'][0].check;
  // Clears the cheque while the payer is still the wrong one, so its texts too have to follow the
  // later correction.
  await post('receivedCheck/clear', { checkId, dateTime: day, bank: cast.bank });
  await change(wrong);
  await post('receipt/save', { ...saved, items: [{ contact: cast.sara, amount: 50 }] });
  const documents = server.db.all<{ id: number }>(
    'SELECT id FROM document WHERE sourceId IN (?, ?)',
    saved.id,
    checkId,
  );
  const texts = documents.flatMap((document) => textsOf({ document })).join();
  expect(texts).toContain('Sara');
  // Omid is the name at first, Hope the one after the rename, and Ali the contact that is left
  // after the merge.
  expect(texts).not.toMatch(/Omid|Hope|Ali/);
});
