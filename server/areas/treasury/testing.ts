import { AccountType, ReceiptTransactionType, ReceiptType, TransactionType } from '../../../common/enums';
import { readLines } from '../../ledger/posting';
import { updateBusiness } from '../../store/business';
import type { TestClient, TestServer } from '../../testing';

/** Holders in rials and dollars, and two contacts, for tests that move money. */
export async function addTreasury({ owner, db }: TestServer) {
  updateBusiness(db, { supportMultiCurrency: true, otherCurrencies: 'USD,EUR' });
  const [category] = await owner.get('category/list/3');
  const holder = (area: string, name: string, currency = 'IRR') => owner.post(`${area}/save`, { name, currency });
  return {
    ali: await owner.post('contact/save', { displayName: 'Ali', category }),
    sara: await owner.post('contact/save', { displayName: 'Sara', category }),
    bank: await holder('bank', 'Mellat'),
    cash: await holder('cash', 'Desk'),
    dollars: await holder('bank', 'Dollars', 'USD'),
  };
}

type Linked = { id: number };
export const day = '2026-05-01T00:00:00';

export const byBank = (bank: Linked, amount: number, more = {}) => ({
  type: ReceiptTransactionType.Bank,
  bank,
  amount,
  ...more,
});

/** Received from a `payer`, or drawn on a `payBank`. */
export const byCheck = (amount: number, check: object) => ({
  type: ReceiptTransactionType.Check,
  check: { id: 0, number: '100', date: '2026-06-01T00:00:00', amount, ...check },
});

export const bySpending = (check: Linked) => ({ type: ReceiptTransactionType.SpendCheck, check });

/** What the editor sends for money from or to one contact. */
export const receiptBody = (
  area: 'receipt' | 'payment',
  contact: Linked,
  amount: number,
  transactions: object[],
  more = {},
) => ({
  id: 0,
  dateTime: day,
  receiptType2: area === 'receipt' ? ReceiptType.Receive : ReceiptType.Pay,
  items: [{ contact, amount }],
  transactions,
  ...more,
});

/** A document's lines, each as the role of its account and its amount, a credit below zero: "Bank 500". */
export function booked({ db }: TestServer, { id }: Linked): string[] {
  return readLines(db, id).map(({ accountId, type, amount }) => {
    const { accountType } = db.get<{ accountType: AccountType }>(
      'SELECT accountType FROM account WHERE id = ?',
      accountId,
    )!;
    return `${AccountType[accountType]} ${type === TransactionType.Debit ? amount : -amount}`;
  });
}

/** The status and text with which a call is refused. */
export async function refusal(
  client: TestClient,
  path: string,
  body?: unknown,
  method: 'POST' | 'DELETE' | 'GET' = 'POST',
) {
  const { statusCode, body: text } = await client.send(method, path, body, { language: 'en' });
  return `${statusCode} ${text}`;
}
