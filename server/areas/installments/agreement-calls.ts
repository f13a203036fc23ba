import { idList, loadOptions } from '../../../common/calls/parts';
import { ReceiptKind, InstallmentAgreementStatus } from '../../../common/enums';
import { isSettledEarly, restOf } from '../../../common/installments';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { madeText } from '../../../common/localization/message';
import { sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { toDay } from '../../../common/wire-date';
import { yearAction, type YearContext, yearQuery, yearRead } from '../../http/calls';
import { notAllowed, notFound, refuse } from '../../http/refusal';
import { addDays, todayIn } from '../../ledger/periods';
import { anyRecord, inClosedYear } from '../../records/define-record';
import { askFirst, textOf } from '../../records/faults';
import { day, unlimited } from '../../records/fields';
import { idIn, readFields } from '../../records/read-fields';
import { compares } from '../../records/state-mark';
import { historyOf, saverSinceMade } from '../../store/action-log';
import { bookTables } from '../../store/book';
import { clock } from '../../store/clock';
import { translators } from '../../texts';
import { type Invoice, invoice, invoiceListeners, unaskedOf } from '../invoices/invoice';
import { lastingKey, mailLink } from '../masterdata/contact-link';
import type { Sender } from '../sms/placeholders';
import type { WholeBooks } from '../treasury/money-lines';
import { allowedReceipt } from '../treasury/receipt-access';
import type { Receipt } from '../treasury/receipt';
import { receiptRequested } from '../treasury/receipt-request';
import { deleteReceipt } from '../treasury/receipt-save';
import {
  agreement,
  type Agreement,
  coveringAgreement,
  findAgreement,
  installment,
  type Installment,
  openInstallments,
  overpaidOf,
  returnsOf,
  shownAgreement,
  shownHead,
} from './agreement';
import { hasOpenTerms, saveAgreement } from './agreement-save';
import {
  cancelAgreement,
  deleteAgreement,
  installmentOf,
  makeDraft,
  mayReopen,
  owedOn,
  payInstallment,
  putInProgress,
  settleAgreement,
  unmarkInstallment,
} from './agreement-steps';

const { view, save, delete: remove } = agreement.description.rights;
const named = (context: YearContext) => findAgreement(context, Number(context.params['id']));
const dayOf = (context: YearContext, date: string) =>
  readFields({ date: day({ required: true }) }, [{ date }], context)[0].date!;

/**
 * The day on which somebody says that an instalment was received: one that isn't still to come, since the agreement's own or
 * since the instalment was due, where the agreement was written down late.
 * Where the user is, it may be tomorrow already.
 */
function receivedOn(context: YearContext, agreement: Agreement, item: Installment, payDate: string): string {
  const [date] = [agreement.date!, item.date!].sort();
  const day = dayOf(context, payDate);
  const tomorrow = addDays(toDay(clock.now()), 1);
  const isPast = day <= date || day.slice(0, 10) <= [tomorrow, context.year.startDate].sort()[1];
  refuse(!(day >= date && isPast) && 'Installment-Received-On-Other-Day');
  return day;
}

/** Does something with an agreement that the member may see, all or nothing. */
const run = <T>(context: YearContext, agreementId: number, step: (books: WholeBooks, row: Agreement) => T) =>
  context.db.transaction(() => step(unlimited(context), findAgreement(context, agreementId)));

/** A step that takes back all that an agreement has booked, as if it had ended on its first day. */
const undo =
  (context: YearContext, step: (books: WholeBooks, row: Agreement) => void) => (books: WholeBooks, row: Agreement) => {
    const before = { ...row };
    step(books, row);
    if (before.status !== InstallmentAgreementStatus.Draft) refuseDiscount(context, before, before.date!);
  };

function itemOf({ items }: Agreement, installmentId: number) {
  const item = items.find(({ id }) => id === installmentId);
  if (!item) throw notFound(installment.description.notFound);
  return item;
}

/** Paying an instalment of a draft puts the agreement in progress, which needs its own right. */
function pay(context: YearContext, row: Agreement, item: Installment, by: Receipt | string, surplusOf?: Installment) {
  if (row.status === InstallmentAgreementStatus.Draft && !context.can(Permission.Installment_Save)) throw notAllowed();
  payInstallment(unlimited(context), row, item, by, surplusOf);
}

// A new receipt may name the instalment that it pays. So a second payer is refused before anything is booked.
receiptRequested.push((context, request, receipt, old) => {
  const id = receipt && idIn(request['installment']);
  if (!id) return;
  if (!context.can(Permission.Installment_View)) throw notAllowed();
  const row = findAgreement(context, installment.get(context, id).agreement!.id);
  const item = itemOf(row, id);
  const { openAmount } = request;
  const isOther = typeof openAmount === 'number' && openAmount !== (item.asked || restOf(item));
  refuse(!old && !item.paid && isOther && 'Installment-Paid-Meanwhile');
  pay(context, row, item, receipt);
});

// An agreement asks for what its invoices owed when it was made, and for no more when a receipt from before goes. Nor does
// one that was settled early, whichever of its receipts goes.
receiptRequested.push((context, request, receipt, old) => {
  if (old && !(receipt && receipt.amount >= old.amount)) askFirst(request, () => findUnasked(context, old, !receipt));
});

function findUnasked(context: YearContext, { id, invoice, amount, currencyRate }: Receipt, isDeleted: boolean) {
  const { db, language } = context;
  const isLeft = invoice && unaskedOf(db, invoice.id, isDeleted ? amount * currencyRate : 0) > 0;
  const covering = isLeft && coveringAgreement(db, invoice.id);
  if (covering) return textOf(language, 'Agreement-Leaves-Receipt', covering);
  const paid = installmentOf(db, id);
  const row = paid && findAgreement(unlimited(context), paid.agreementId);
  return row && isSettledEarly(row) ? textOf(language, 'Agreement-Stays-Settled', row.number) : 0;
}

// It is the same with goods that had come back before the agreement. They were taken off what it asks for.
const takenOff = ({ remaining, toPay }: Invoice) => remaining - toPay;
function askOfReturn({ db, language }: YearContext, request: object, old: Invoice, row: Invoice | null): void {
  if (takenOff(old) <= (row ? takenOff(row) : 0)) return;
  askFirst(request, () => {
    const number = unaskedOf(db, old.returnOf) > 0 && coveringAgreement(db, old.returnOf);
    return number ? textOf(language, 'Agreement-Leaves-Returned-Goods', number) : 0;
  });
}
invoiceListeners.saved.push((context, { id }, old, sent) => {
  if (old?.returnOf) askOfReturn(context, sent, old, invoice.get(context, id));
});
invoiceListeners.deleted.push((context, old) => {
  if (old.returnOf) askOfReturn(context, context.query, old, null);
});

yearRead('installment/get/:id', view, (context) => {
  const row = named(context);
  const [returns, overpaid] = [returnsOf(context, row), overpaidOf(context, row)];
  const open = openInstallments(context, row);
  const paidOnAccount = sum(
    open.map(({ asked, owed }) => asked - owed),
    currencyPrecision(row.currency),
  );
  return { ...shownAgreement(row), returns, overpaid, paidOnAccount, mayReopen: mayReopen(context, row) };
});
yearRead('installment/allowModify/:id', view, (context) => hasOpenTerms(context, named(context)));
yearRead('installment/history/:id', view, (context) => historyOf(context.db, named(context).id));
yearQuery('installment/list', view, loadOptions, (context, body) => {
  const page = agreement.page(context, body);
  return { ...page, data: page.data.map(shownHead) };
});

yearAction('installment/save', save, anyRecord, (context, body) =>
  shownAgreement(saveAgreement(context, body, context.query)),
);
yearAction('installment/delete', remove, idList, (context, ids) =>
  context.db.transaction(() => new Set(ids).forEach((one) => run(context, one, undo(context, deleteAgreement)))),
);
yearAction('installment/setDraft', save, (context, { id }) => run(context, id, undo(context, makeDraft)));
yearAction('installment/setInProgress', save, (context, { id }) => run(context, id, putInProgress));

/** What ends an agreement answers this, by which a later try knows its end. */
const endOf = ({ id, endDocument, settledDate, canceledDate }: Agreement) => ({
  id,
  end: [endDocument?.id, settledDate, canceledDate].join(),
});
type End = ReturnType<typeof endOf>;

/** The end that an earlier try has brought, whose answer was lost. No request can bring this by itself. */
const endedBefore = Symbol();
const corrected = { follow: (body: object, lost: End) => ({ ...body, [endedBefore]: lost }) };

/** Ends an agreement; where nobody has changed the end of an earlier try since, in place of that. */
const end = (
  context: YearContext,
  body: { agreementId: number; [endedBefore]?: End },
  step: (books: WholeBooks, row: Agreement) => void,
) =>
  run(context, body.agreementId, (books, row) => {
    const [lost, last] = [body[endedBefore], endOf(row)];
    if (lost?.id === last.id && lost.end === last.end) putInProgress(books, row);
    step(books, row);
    return endOf(row);
  });

/**
 * Refuses to end an agreement for less than is owed by now to who may give no discounts. An earlier day would give away
 * interest that has fallen due since.
 */
function refuseDiscount({ can, language, year }: YearContext, row: Agreement, date: string, amount?: number): void {
  if (can(Permission.SaleInvoice_Discount)) return;
  const owed = owedOn(row, [date, todayIn(year)].sort()[1]);
  if (amount === undefined) return refuse(owedOn(row, date) < owed && 'Cancellation-Not-Allowed');
  const least = translators[language].formatCurrency(owed, { currency: row.currency });
  refuse(amount < owed && textOf(language, 'Settlement-Not-Allowed', least));
}

function findExcess({ language }: YearContext, { remainingAmount, currency }: Agreement, amount: number) {
  const amounts = [remainingAmount, amount].map((one) => translators[language].formatCurrency(one, { currency }));
  return textOf(language, 'Settlement-Above-Remaining', ...amounts);
}

yearAction(
  'installment/cancel',
  save,
  (context, body) =>
    end(context, body, (books, row) => {
      const on = dayOf(context, body.date);
      refuseDiscount(context, row, on);
      cancelAgreement(books, row, on);
    }),
  corrected,
);
yearAction(
  'installment/settle',
  save,
  (context, body) =>
    end(context, body, (books, row) => {
      const { amount, date, open } = body;
      refuse(open !== undefined && open !== row.remainingAmount && 'Agreement-State-Has-Changed');
      // A fine may be meant, or a digit too many.
      if (amount > row.remainingAmount) askFirst(context.query, () => findExcess(context, row, amount));
      const on = dayOf(context, date);
      refuseDiscount(context, row, on, amount);
      settleAgreement(books, row, amount, on);
    }),
  corrected,
);

yearAction(
  'installment/changeInstallmentStatus',
  view,
  (context, { agreementId, installmentId, receiptId, paid, payDate, surplusOf, open }) =>
    run(context, agreementId, (books, row) => {
      const item = itemOf(row, installmentId);
      const last = item.receipt?.id;
      // Sent again, because the first answer got lost, it takes back no other receipt than the one it meant.
      const isGone = receiptId ? receiptId !== last : !item.paid && last;
      refuse(!paid && isGone && 'Agreement-State-Has-Changed');
      const receiptToo = paid ? receiptId : last;
      if (!receiptToo && !context.can(Permission.Installment_Commands)) throw notAllowed();
      if (paid) {
        refuse(open !== undefined && open !== item.asked && 'Agreement-State-Has-Changed');
        const receipt = receiptId ? allowedReceipt(context, ReceiptKind.Receipt, receiptId, 'Save') : null;
        // What came beyond other instalments pays one on the day of its receipt.
        if (surplusOf) return pay(context, row, item, receipt ?? dayOf(context, payDate), itemOf(row, surplusOf));
        return pay(context, row, item, receipt ?? receivedOn(context, row, item, payDate));
      }
      if (!item.receipt) return unmarkInstallment(books, row, item);
      refuse(item.receipt.year !== context.year.number && 'Installment-Receipt-In-Closed-Year');
      deleteReceipt(context, allowedReceipt(context, ReceiptKind.Receipt, item.receipt.id, 'Delete'));
    }),
);

yearAction(
  'installment/updateInstallmentNote',
  save,
  (context, { agreementId, installmentId, note: typed, stateMark: before }) =>
    run(context, agreementId, (_, row) => {
      const { id, note: stored } = itemOf(row, installmentId);
      const note = typed.trim();
      const isKnown = !compares(before) || [before.trim(), note].includes(stored);
      refuse(!isKnown && madeText(`Saved-Meanwhile-${saverSinceMade(context.db, row.id) ?? ''}`));
      installment.update(context.db, id, { note });
      agreement.log(context, row, 'Edit');
      return { stateMark: note };
    }),
  inClosedYear,
);

// ---------------------------------------------------------------------------------------------- For the contact

/** The keys of the agreements' links, so that an agreement is sent with the same one each time. */
bookTables(`
  CREATE TABLE IF NOT EXISTS agreementLink (
    agreementId INTEGER PRIMARY KEY REFERENCES installmentAgreement (id) ON DELETE CASCADE, key TEXT NOT NULL UNIQUE
  ) STRICT;
`);

/** The key by which the contact sees an agreement. */
export function agreementKey(context: Sender, agreementId: number): string {
  const { db, business, year } = context;
  const contactId = agreement.get({ db, business, member: null }, agreementId).contact!.id;
  const kept = db.get<{ key: string }>('SELECT key FROM agreementLink WHERE agreementId = ?', agreementId)?.key;
  const place = { yearNumber: year.number, contactId };
  return lastingKey(context, kept, { kind: 'installment', ...place, agreementId }, (key) =>
    db.run('INSERT OR REPLACE INTO agreementLink VALUES (?, ?)', agreementId, key),
  );
}

yearAction(
  'installment/getPublicUrl',
  view,
  // The address is left empty: the client builds it, for it knows where its pages are.
  (context, { agreementId }) => ({ url: '', key: agreementKey(context, agreement.get(context, agreementId).id) }),
  inClosedYear,
);
yearAction(
  'installment/sendPublicUrlViaEmail',
  view,
  (context, mail) => mailLink(context, 'installment', mail),
  inClosedYear,
);
