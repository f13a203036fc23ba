import { InstallmentPaymentMethod, InvoiceStatus, InvoiceType } from '../../../../common/enums';
import { type InvoiceKind, invoiceKinds } from '../../../../common/invoice-kinds';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { round, sum } from '../../../../common/money';
import { dayOf } from '../../../../common/wire-date';
import { newRates } from '../../../ledger/balance-to-settle';
import { type OwedScope, owedBy, owedByVendor, lastOnAccount } from '../../../ledger/owed';
import { todayIn } from '../../../ledger/periods';
import { contactFigures } from '../../../records/unchanged';
import { readBusiness, readYears } from '../../../store/business';
import { type Agreement, agreement, findAgreement, isGivenBack } from '../../installments/agreement';
import { invoicesOf } from './contact-card';

/** A sale, a bill or an instalment, with the id by which it came into the books. */
interface Debt {
  id: number;
  enteredAs: number;
  dueOn: string;
  rest: number;
  /** What the smallest amount is worth that can be paid of it. */
  smallest: number;
}

/**
 * The contact's unpaid invoices with what is still owed for them. What was paid by a statement stands on the account, and no
 * invoice or instalment knows of it. It pays what was owed when the last of it came, what is due first before the rest, and
 * only then what has been sold since. What we have paid on account pays his bills in the same way. Only what is more than one
 * side asks for goes to the other: who has paid for our sales, and whose bills we have paid, is owed and owes nothing.
 */
export const owedInvoices = (books: OwedScope, contactId: number) => spreadMoney(books, contactId).invoices;

function spreadMoney(books: OwedScope, contactId: number) {
  // What the contact has to pay is the truth, whatever the link's maker may see of it.
  const all = { ...books, member: null };
  const invoices = atTodaysRates(books, invoicesOf(all, contactId));
  const approved = invoices.filter(({ status }) => status === InvoiceStatus.Approved);
  const agreements = agreementsOf(all, contactId);
  const precision = currencyPrecision(books.business.currency);
  const asVendor = owedByVendor(books, contactId);
  const byInstallments = agreements.map(({ remainingAmount }) => remainingAmount);
  /** What was paid on account for one side; below 0 where more is owed there than its invoices ask for. */
  const paidFor = ({ type, returnedBy, isPayment }: InvoiceKind, onAccount: InvoiceType) => {
    const own = approved.filter(({ invoiceType }) => [type, returnedBy].includes(invoiceType));
    const beside = isPayment ? [-asVendor] : [...byInstallments, asVendor, -owedBy(books, contactId)];
    return (isPayment ? -1 : 1) * sum([...own.map((one) => inBalance(one, onAccount)), ...beside], precision);
  };
  const owedParts: Record<number, number> = {};
  const kinds = [invoiceKinds[InvoiceType.Sales], invoiceKinds[InvoiceType.Bill]];
  const sides = kinds.map(({ type, isPayment }) => {
    const own = approved.filter(({ invoiceType }) => invoiceType === type);
    const debts: Debt[] = own.map((one) => Object.assign(one, { enteredAs: one.id, dueOn: one.due ?? one.day }));
    if (!isPayment) debts.push(...installmentsOf(agreements));
    const asked = debts.reduce((total, { rest }) => total + rest, 0);
    return { debts, asked, last: lastOnAccount(books, contactId, isPayment) };
  });
  const money = kinds.map((kind, place) => {
    const other = paidFor(kinds[1 - place], kind.returnedBy!);
    return paidFor(kind, kind.returnedBy!) - Math.min(other, 0) - Math.max(other - sides[1 - place].asked, 0);
  });
  for (const [place, { debts, last }] of sides.entries()) {
    const order = ({ enteredAs, dueOn }: Debt) => `${Number(enteredAs > last)} ${dueOn}`;
    let open = money[place];
    for (const debt of debts.sort((a, b) => (order(a) < order(b) ? -1 : 1))) {
      const paid = Math.min(Math.max(open, 0), debt.rest);
      const left = sum([debt.rest, -paid], precision);
      // What dollars are worth is rounded for each invoice: of those that were paid a rial may be missing.
      const rest = left < debt.smallest / 2 ? 0 : left;
      if (paid) owedParts[debt.id] = rest / debt.rest;
      debt.rest = rest;
      open -= paid;
    }
  }
  return { invoices, owedParts };
}

/**
 * SQL: `owedParts(contactId)` tells as JSON how much of what an invoice or an instalment asks for is still owed, by its id:
 * from 1, which is left out, down to 0. Whatever asks for money, or reminds of it, goes by that.
 */
contactFigures('owedParts', (db, contactId) => {
  const books = { db, business: readBusiness(db, ''), year: readYears(db, '')[0], member: null };
  return spreadMoney(books, contactId).owedParts;
});

/** The balance follows the rates, and so must what it is compared with: a dollar that rises makes no paid sale unpaid. */
function atTodaysRates({ db, year, business }: OwedScope, invoices: ReturnType<typeof invoicesOf>) {
  const rateOf = newRates(db)(todayIn(year).slice(0, 10));
  return invoices.map((sale) => {
    const rate = rateOf(sale.currency) ?? sale.currencyRate;
    const [rest, returned] = [sale.rest, sale.returned].map((one) =>
      round((one * rate) / sale.currencyRate, currencyPrecision(business.currency)),
    );
    return { ...sale, rest, returned, smallest: rate / 10 ** currencyPrecision(sale.currency) };
  });
}

/**
 * What an unpaid invoice has left in the contact's balance. Money to give back for goods that came back by a return of the type
 * `onAccount` counts as paid on account. An invoice and its returns take the same off each other; only where goods are marked as
 * returned does nothing stand against their debt.
 */
function inBalance(
  { invoiceType, rest, returned, isMarkedReturned }: ReturnType<typeof invoicesOf>[number],
  onAccount: InvoiceType,
): number {
  const open = (isMarkedReturned ? returned : 0) + (invoiceType === onAccount ? 0 : rest);
  return (invoiceKinds[invoiceType as InvoiceType].isPayment ? -1 : 1) * open;
}

/**
 * The agreements whose instalments stand in the contact's balance and are owed. Cheques are no part of it, and a loan need
 * not be.
 */
const agreementsOf = (books: OwedScope, contactId: number) =>
  agreement
    .all(books, [['contact.id', '=', contactId], 'and', ['remainingAmount', '>', 0]])
    .filter(({ paymentMethod, invoiceAmount }) => paymentMethod !== InstallmentPaymentMethod.Check && invoiceAmount > 0)
    .map(({ id }) => findAgreement(books, id))
    .filter(({ items }) => items[0].expected);

const installmentsOf = (agreements: Agreement[]): Debt[] =>
  agreements
    .filter((row) => !isGivenBack(row))
    .flatMap((row) => {
      const unpaid = row.items.filter(({ paid }) => !paid);
      return unpaid.map(({ id, date, asked }) => ({
        id,
        enteredAs: row.id,
        dueOn: dayOf(date)!,
        rest: asked,
        smallest: 0,
      }));
    });
