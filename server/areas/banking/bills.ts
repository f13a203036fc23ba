/*
 * Looks up bills at the bank, pays them, and remembers per bill type what was looked up and which
 * account was used. An inquiry adds to billHistory, which the history calls then list, retitle and
 * delete from. A payment that names an account records it in billAccount, where a later call finds
 * it again. Both bank calls run inside a wrapper that turns a Declined error into an ordinary
 * answer with success false.
 */
import { billTitles } from '../../../common/open-banking';
import { Permission } from '../../../common/permission';
import { yearAction, yearQuery } from '../../http/calls';
import { account } from '../../kinds/account';
import { readBill } from '../../outside/bills';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { once } from '../../records/once';
import { bookTables } from '../../store/book';
import { sentence } from '../treasury/money-lines';
import { bookExpense } from './booking';
import { atBank, connectedAccount, payingAtBank } from './connection';

/** The bills that were looked up, and the account on which each type was last booked, for as long as that exists. */
bookTables(`
  CREATE TABLE IF NOT EXISTS billHistory (
    type TEXT NOT NULL, param1 TEXT NOT NULL, param2 TEXT NOT NULL, title TEXT NOT NULL, PRIMARY KEY (type, param1)
  ) STRICT;
  CREATE TABLE IF NOT EXISTS billAccount (type TEXT PRIMARY KEY, accountId INTEGER NOT NULL) STRICT;
`);

const right = Permission.Banking_Bill_Inquiry;

yearAction(
  'faraboom/billInquiry',
  right,
  atBank(({ db, openBank, language }, { type, param1, param2 }) => {
    const { subscriber, ...bill } = openBank.findBill(db, type, param1);
    // The param1 column takes the subscriber that the bank returns, not the param1 that was sent.
    // A repeated inquiry hits the primary key and is ignored, so a title given since then
    // survives.
    db.run(`INSERT OR IGNORE INTO billHistory VALUES (?, ?, ?, '')`, type, subscriber, param2);
    const text = (key: MessageKey) => textOf(language, key);
    // The status follows from the amount alone: 0 reads as Paid, 250000 as Unpaid. The subscriber
    // is listed only where it differs from the bill ID.
    const info = [
      ...(subscriber === bill.billId ? [] : [[text(billTitles[type].label), subscriber]]),
      [text('Status'), text(bill.amount ? 'Unpaid' : 'Paid')],
      [text('Inquiry-Source'), text('Test-Bank')],
    ];
    return { ...bill, info: info.map(([item1, item2]) => ({ item1, item2 })) };
  }),
  inClosedYear,
);

yearAction(
  'faraboom/billPay',
  Permission.Banking_Bill_Pay,
  payingAtBank((context, body) => {
    const { type, bankCode, billId, payId, accountId, note, projectId } = body;
    const { db, openBank } = context;
    // Throws Declined if the account isn't connected, before any money is sent.
    const from = connectedAccount(context, bankCode);
    const bill = readBill(billId, payId);
    return once(db, 'billPay', body, () => {
      const reference = openBank.payBill(db, from, bill, `${sentence(context, 'Bill-Pay')} - ${bill.billId}`);
      // Without an account nothing is booked, and id is the bank's reference; otherwise it is the
      // id of the booked receipt.
      if (!accountId) return { id: reference };
      // One row per type: paying on account 12 and later on 15 leaves 15.
      if (type) db.run('INSERT OR REPLACE INTO billAccount VALUES (?, ?)', type, accountId);
      // The right to save the receipt is checked in here, after payBill, so both must stay in one
      // transaction for a refusal to undo the payment.
      return bookExpense(context, { from, amount: bill.amount, reference, note, projectId }, accountId);
    });
  }),
);

// Newest first by insertion; a bill that is looked up again keeps its old place.
yearQuery('faraboom/getBillHistory', right, ({ db }, { type }) =>
  db.all('SELECT title, param1, param2 FROM billHistory WHERE type = ? ORDER BY rowid DESC', type),
);

yearAction(
  'faraboom/editBillHistory',
  right,
  ({ db }, { type, title, param1 }) =>
    void db.run('UPDATE billHistory SET title = ? WHERE type = ? AND param1 = ?', title, type, param1),
  inClosedYear,
);

yearAction(
  'faraboom/deleteBillHistory',
  right,
  ({ db }, { type, param1 }) => void db.run('DELETE FROM billHistory WHERE type = ? AND param1 = ?', type, param1),
  inClosedYear,
);

yearQuery('faraboom/getBillAccount', right, (context, { type }) => {
  const last = context.db.get<{ accountId: number }>('SELECT accountId FROM billAccount WHERE type = ?', type);
  // Filtering the list gives undefined, not an error, when the remembered account is no longer
  // found.
  return last && account.all(context, ['id', '=', last.accountId])[0];
});
