import { InstallmentAgreementStatus, InvoiceStatus, InvoiceType } from '../../../common/enums';
import { InstallmentCalculator, prepaidOf } from '../../../common/installments';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import { refuse } from '../../http/refusal';
import { dateOf, translatorOf } from '../../print/printing';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { type Fields, unlimited } from '../../records/fields';
import { bodyOf, idIn, readFields } from '../../records/read-fields';
import { writtenIn } from '../../records/state-mark';
import { nextId } from '../../store/book';
import { unitsOf } from '../../store/units';
import { type Invoice, invoiceListeners } from '../invoices/invoice';
import { type BookScope, refuseOtherCurrency } from '../treasury/money-lines';
import { numberOf } from '../treasury/numbering';
import {
  agreement,
  type Agreement,
  findAgreement,
  headFields,
  installment,
  invoicesOf,
  itemFields,
  termFields,
} from './agreement';
import { bookStart, refuseOfLaterYear, rewriteChecks } from './agreement-books';

type Body = Record<string, unknown>;

const isDraft = ({ status }: Agreement) => status === InstallmentAgreementStatus.Draft;

/** Whether an instalment is paid, wholly or in part. Of a small loan, some come to 0. */
export const hasPayments = ({ paidCount, paidAmount }: Pick<Agreement, 'paidCount' | 'paidAmount'>) =>
  paidCount > 0 || paidAmount > 0;

/**
 * Whether a draft of the agreement can be written anew: in the year in which it was made, and until it has payments. One
 * that its invoices no longer fit could never begin, so it can be written anew in a later year, and belongs to that one.
 */
export const hasOpenTerms = ({ year }: BookScope, row: Agreement) =>
  !year.closed && !hasPayments(row) && (row.year === year.number || (isDraft(row) && !owesLoan(row)));

/**
 * Saves an agreement as its editor sends it. Status, payments and sums are never taken from the request. The call's query
 * says whether somebody can be asked first.
 */
export function saveAgreement(scope: BookScope, request: unknown, query: object = {}): Agreement {
  const { db } = scope;
  const store = (body: Body, old: Agreement | null) => {
    const isOpen = !old || (isDraft(old) && hasOpenTerms(scope, old));
    const row = isOpen ? readWhole(scope, body, old) : readHead(scope, body, old);
    row.number = numberOf(scope, agreement, row, old);
    const amounts = isOpen ? InstallmentCalculator.recalculate(row).amounts : row.items.map(({ amount }) => amount);
    row.items = readItems(scope, row, body, amounts);
    const isDatedAnew = old?.date !== row.date || old.items[0].date !== row.items[0].date;
    askFirst(query, () => (isDatedAnew ? findEarlyStart(scope, row) : undefined));

    agreement.write(db, row, scope.user.id);
    db.run('DELETE FROM installment WHERE agreementId = ? AND number > ?', row.id, row.installmentCount);
    for (const item of row.items) installment.write(db, item);
    const books = unlimited(scope);
    if (row.startedIn) rewriteChecks(books, row, old!);
    if (row.startedIn === scope.year.number) agreement.update(db, row.id, { document: bookStart(books, row) });
    return { row };
  };
  const find = (id: number) => findAgreement(scope, id);
  return find(agreement.saveBy(scope, request, store, find));
}

/** An agreement may be written down after its first instalment, but such a day may also be a slip. */
function findEarlyStart(scope: BookScope, { date, items: [first] }: Agreement): string | undefined {
  if (first.date! >= date!) return undefined;
  return textOf(scope.language, 'Agreement-Starts-Early', translatorOf(scope).formatDate(dateOf(first.date)));
}

/** The invoices that a request names, as the lines of an agreement. */
function invoiceLines(named: unknown) {
  refuse(!Array.isArray(named) && 'Invalid-Data');
  return [...new Set((named as unknown[]).map(idIn))].map((id) => ({ invoice: { id } }));
}

/** Refuses what somebody typed while it could still be changed. Members that the request leaves out are not meant. */
function refuseOther(fields: Fields, sent: Body, old: object): void {
  const written = (row: object) => JSON.stringify(writtenIn(fields, row));
  refuse(written({ ...old, ...sent }) !== written(old) && 'Agreement-State-Has-Changed');
}

/** Only the head of an agreement changes once it is no draft any more. */
function readHead(scope: BookScope, body: Body, old: Agreement): Agreement {
  const invoices = body['invoices'] ? invoiceLines(body['invoices']) : old.invoices;
  refuseOther(termFields, { ...body, invoices }, old);
  const row = { ...old, ...readFields(headFields, [body], scope, old)[0] };
  const isOfClosedYear = old.startedIn > 0 && old.startedIn !== scope.year.number;
  refuse(isOfClosedYear && row.date !== old.date && 'Agreement-Day-Is-Booked');
  if (old.startedIn && row.date !== old.date) refuseOfLaterYear(scope, row);
  const end = old.endedIn ? (old.settledDate ?? old.canceledDate) : null;
  refuse(end && row.date !== old.date && row.date! > end && 'Agreement-Ends-Before-Its-Day');
  // The cheques themselves say what keeps them.
  const isPaidBefore = old.items.some(({ payDate, paidByCheck }) => payDate && !paidByCheck && payDate < row.date!);
  refuse(row.date! > old.date! && isPaidBefore && 'Agreement-Paid-Before-Its-Day');
  return row;
}

function readWhole(scope: BookScope, body: Body, old: Agreement | null): Agreement {
  const { db, business, year, language } = scope;
  const invoices = invoiceLines(body['invoices'] ?? []);
  const kept = new Set(old?.invoices.map(({ invoice }) => invoice!.id));
  const added = invoices.filter(({ invoice }) => !kept.has(invoice.id));
  // A draft keeps its invoices, also those of a closed year, but takes along only those of the open one.
  readFields({ invoices: termFields.invoices }, [{ invoices: added }], scope);
  const [sent] = readFields(agreement.fields, [{ ...body, invoices }], { ...scope, year: null }, old);
  const precision = currencyPrecision(business.currency);
  const row: Agreement = {
    ...sent,
    ...sumsOf(invoicesOf(sent), business.currency),
    id: old?.id ?? nextId(db),
    year: year.number,
    currency: business.currency,
    formerDrafts: old && old.year !== year.number ? [...(old.formerDrafts ?? []), draftOf(old)] : sent.formerDrafts,
    contact: invoicesOf(sent)[0]?.contact ?? sent.contact,
    loan: round(sent.loan, precision),
    items: old?.items ?? [],
  };
  refuseUnfitInvoices(scope, row);
  if (!row.contact) throw fieldFault(language, 'Validation-Required-Select', 'Contact');
  const { installmentAmount, interest, total } = InstallmentCalculator.recalculate(row);
  refuse(!Number.isSafeInteger(unitsOf(total, row.currency)) && 'Amounts-Too-Large');
  const remaining = { remainingCount: row.installmentCount, remainingAmount: total };
  return { ...row, installmentAmount, interest, totalAmount: total, ...remaining };
}

/** A draft with no more than the ids of what it names. It comes back when the year is deleted that writes it anew. */
const draftOf = ({ contact, invoices, items, ...head }: Agreement): object => ({
  ...head,
  formerDrafts: null,
  contact: { id: contact!.id },
  invoices: invoices.map((line) => ({ ...line, invoice: { id: line.invoice!.id } })),
  items: items.map((item) => ({ ...item, agreement: { id: head.id } })),
});

function sumsOf(invoices: Invoice[], currency: string) {
  const total = (amounts: number[]) => sum(amounts, currencyPrecision(currency));
  return {
    invoiceText: invoices.map(({ number }) => number).join(', '),
    invoiceAmount: total(invoices.map(({ totalAmount }) => totalAmount)),
    prepayment: total(invoices.map(prepaidOf)),
  };
}

/**
 * Refuses invoices that an agreement can't cover. They must be unpaid sales to its contact, free of other agreements,
 * and owe just what the loan is. The way out of a cancelled agreement is another one than that of a draft.
 */
export function refuseUnfitInvoices(scope: BookScope, row: Agreement): void {
  const invoices = invoicesOf(row);
  const over = row.status === InstallmentAgreementStatus.Canceled && 'Canceled-Agreement-Is-Over';
  for (const { number, invoiceType, status, contact, currency, covered, paid } of invoices) {
    const fault = (key: Message) => over || textOf(scope.language, key, number);
    refuse(covered && fault('Invoice-In-Other-Agreement'));
    const isOwed = invoiceType === InvoiceType.Sales && status === InvoiceStatus.Approved && !paid;
    refuse(!isOwed && fault('Agreement-Needs-Unpaid-Invoice'));
    refuse(contact!.id !== row.contact!.id && fault('Invoice-Of-Other-Contact'));
    refuseOtherCurrency(scope, number, currency, row.currency);
  }
  refuse(!owesLoan(row) && (over || 'Agreement-Invoices-Have-Changed'));
}

/** Whether the invoices of an agreement, if it has any, owe just what the loan is. */
function owesLoan(row: Agreement): boolean {
  const invoices = invoicesOf(row);
  const { invoiceAmount, prepayment } = sumsOf(invoices, row.currency);
  const unpaid = invoices.map(({ remaining }) => remaining);
  const precision = currencyPrecision(row.currency);
  // What came back since the agreement was cancelled is taken off its instalments, not off the loan.
  const owed = Math.min(sum([invoiceAmount, -prepayment, row.returned], precision), sum(unpaid, precision));
  return !invoices.length || owed === row.loan;
}

/** The instalments as they will be stored: an unpaid one takes its day, note and cheque from the request. */
function readItems(scope: BookScope, row: Agreement, { items }: Body, amounts: number[]): Agreement['items'] {
  refuse(!(Array.isArray(items) && items.length === row.installmentCount) && 'Invalid-Data');
  return (items as unknown[]).map((sent, place) => {
    const old = row.items.at(place);
    if (old?.paid) return (refuseOther(itemFields, bodyOf(sent), old), old);
    const [item] = readFields(installment.fields, [bodyOf(sent)], scope, old);
    const { year, paymentMethod } = row;
    const fixed = { agreement: row, number: place + 1, year, paymentMethod, amount: amounts[place] };
    return { ...item, id: old?.id ?? nextId(scope.db), ...fixed };
  });
}

const agreementsNaming = ({ db }: BookScope, { id }: Invoice) =>
  db.all<{ id: number }>('SELECT ownerId AS id FROM "installmentAgreement.invoices" WHERE invoiceId = ?', id);

invoiceListeners.deleting.push((context, row) =>
  refuse(agreementsNaming(context, row).length > 0 && 'Invoice-In-Installment-Agreement'),
);

invoiceListeners.saved.push((context, row, old) => {
  if (!old || old.number === row.number) return;
  for (const { id } of agreementsNaming(context, row)) {
    const { invoiceText } = sumsOf(invoicesOf(agreement.get(unlimited(context), id)), row.currency);
    agreement.update(context.db, id, { invoiceText });
  }
});
