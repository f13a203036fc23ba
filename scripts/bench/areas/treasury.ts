/*
 * Times a page of the receipts and the saving of a receipt paid partly by bank and partly by
 * cheque. The new receipt borrows its date from a listed one, and its contact and bank from the
 * books.
 */
import { ReceiptTransactionType, ReceiptType } from '../../../common/enums';
import type { Bench } from '../area';
import { time } from '../calls';
import { tell } from '../figures';

export default async function ({ call }: Bench) {
  type Rows<T> = { data: T[] };
  const list = {
    take: 20,
    requireTotalCount: true,
    filter: ['receiptType2', '=', ReceiptType.Receive],
    sort: [{ selector: 'number', desc: false }],
  };
  tell('a page of the receipts', await time(() => call('receipt/list', list)), 'ms', 20);

  const [{ dateTime }] = (await call<Rows<{ dateTime: string }>>('receipt/list', list)).data;
  const [contact] = (await call<Rows<object>>('contact/list', { take: 1 })).data;
  const [bank] = await call<object[]>('bank/list');
  // Both sides agree: the 3,000 from the contact is the 1,000 to the bank and the 2,000 of the
  // cheque.
  const receipt = {
    dateTime,
    receiptType2: ReceiptType.Receive,
    items: [{ contact, amount: 3000 }],
    transactions: [
      { type: ReceiptTransactionType.Bank, bank, amount: 1000 },
      { type: ReceiptTransactionType.Check, check: { number: '1', date: dateTime, payer: contact, amount: 2000 } },
    ],
  };
  const saved: number[] = [];
  // It runs 40 times and saves a receipt each time, so every id is kept for the deletion.
  const save = async () => saved.push((await call<{ id: number }>('receipt/save', receipt)).id);
  tell('a receipt with a cheque is saved', await time(save), 'ms', 10);
  await call('receipt/delete', saved);
}
