/*
 * Posts the journal entries that no other record writes: monthly bank fees, the quarterly
 * settlement of value added tax, and draft petty cash slips of the last days. One walk over the
 * working days drives all three. The tax is summed from `cast.invoices`, so the invoices must have
 * been added before, in order of date.
 */
import { AccountType, DocumentStatus, DocumentType, InvoiceType, TransactionType } from '../../common/enums';
import { addDays } from '../ledger/periods';
import { type EntryLine, post, roleLines } from '../ledger/posting';
import { type Demo, thousand } from './demo';

/** The petty cash's slips of so many last days wait for the accountant, as drafts. */
export const recentDays = 15;

export function pettySlip(demo: Demo) {
  const [account, description] = demo.random.one([
    ['پذیرایی و آبدارخانه', 'خرید اقلام پذیرایی'],
    ['ملزومات و نوشت‌افزار', 'خرید نوشت‌افزار'],
    ['ایاب و ذهاب کارکنان', 'کرایهٔ آژانس'],
    ['تعمیر و نگهداری', 'تعمیر قفسهٔ انبار'],
  ]);
  return { accountId: demo.account(account), description, amount: demo.random.whole(1_500, 9_500) * thousand };
}

/** What the accountant writes by hand through the year up to today. */
export function addDocuments(demo: Demo): void {
  const { books, cast, random, today } = demo;
  const { debit, credit } = roleLines(books.db);
  const spent = (accountId: number, amount: number): EntryLine => ({ accountId, type: TransactionType.Debit, amount });
  let monthEnd = addDays(books.year.startDate, 29);
  // Both due dates are targets that may fall on a closed day, so they are compared with `>=` and
  // moved on from the target itself. That way a late posting doesn't shift the following ones.
  let quarterEnd = addDays(books.year.startDate, 92);
  let [next, vatReceived, vatPaid] = [0, 0, 0];

  for (const { date, place } of demo.workingDays()) {
    const write = (description: string, lines: EntryLine[], status = DocumentStatus.Approved) =>
      post(books, { type: DocumentType.Normal, date, description, lines, status });
    // The bank is credited with debits less credits, which balances the entry: 900 of tax received
    // and 600 paid give a bank line of 300.
    const fromBank = (description: string, ...lines: EntryLine[]) => {
      const total = lines.reduce(
        (all, { type, amount }) => all + (type === TransactionType.Debit ? amount : -amount),
        0,
      );
      write(description, [...lines, credit(AccountType.Bank, total, { detailId: cast.bank })]);
    };

    // `next` moves forward only, so an invoice is counted once. Past the end of the list the
    // comparison with undefined is false and the loop stops.
    for (; cast.invoices[next]?.date <= date; next++) {
      const { type, tax } = cast.invoices[next];
      if (type === InvoiceType.Sales || type === InvoiceType.SalesReturn)
        vatReceived += type === InvoiceType.Sales ? tax : -tax;
      else vatPaid += type === InvoiceType.Bill ? tax : -tax;
    }
    if (date >= monthEnd) {
      fromBank('کارمزد بانکی', debit(AccountType.BankFees, random.whole(600, 2_400) * thousand));
      monthEnd = addDays(monthEnd, 30);
    }
    // What was collected for the tax office, less what was paid to vendors.
    if (date >= quarterEnd && vatReceived > vatPaid) {
      fromBank(
        'پرداخت مالیات بر ارزش افزودهٔ فصل',
        debit(AccountType.SalesVat, vatReceived),
        credit(AccountType.PurchaseVat, vatPaid),
      );
      vatReceived = vatPaid = 0;
    }
    // Moves on even when nothing was paid; the sums then carry over into the next quarter. It has
    // to follow the payment, which tests the same date.
    if (date >= quarterEnd) quarterEnd = addDays(quarterEnd, 91);
    // `place` counts closed days too, so this picks one fixed weekday.
    if (place % 7 === 3 && date > addDays(today, -recentDays)) {
      const { accountId, description, amount } = pettySlip(demo);
      const paid = credit(AccountType.PettyCash, amount, { detailId: cast.pettyCash });
      write(description, [spent(accountId, amount), paid], DocumentStatus.Draft);
    }
  }
}
