import { ActionType, InvoiceStatus, InvoiceType, TaxInvoiceStatus } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import {
  buyerName,
  highestTaxSerial,
  isLocked,
  taxIdLength,
  TaxInvoicePattern,
  TaxInvoiceSubject,
  TaxInvoiceType,
} from '../../../common/tax-invoice';
import { toWireDate } from '../../../common/wire-date';
import { refuse } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { taxCollectSetting } from '../../kinds/settings';
import { addInvariant, breaches } from '../../ledger/faults';
import { type Declaration, formalFaults, verdictOn } from '../../outside/tax-office';
import { textOf } from '../../records/faults';
import { choice, day, flag, link, number, type Row, text } from '../../records/fields';
import { readFields } from '../../records/read-fields';
import { RecordKind } from '../../records/record-kind';
import { nextId } from '../../store/book';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { type Invoice, invoice, invoiceListeners } from '../invoices/invoice';
import type { BookScope } from '../treasury/money-lines';

const { NotSend, Sent, Error, Completed } = TaxInvoiceStatus;
const own = { own: true };

/** Whoever may write sales may see what becomes of them at the tax office. */
export const taxRight = Permission.SaleInvoice_Save;
/** Sending has a right of its own, for it can't be taken back. */
export const taxSendingRight = Permission.SaleInvoice_Change_Status;

export const additionalFields = {
  crn: text(50, { label: 'Tax-Contract-Id' }),
  terminalNumber: text(20, { label: 'Tax-Terminal-Number' }),
  acceptorNumber: text(20, { label: 'Tax-Acceptor-Number' }),
  trackingNumber: text(20, { label: 'Tax-Tracking-Number' }),
};

/** SQL for what `declaredInvoice` gives: a value as it was declared or, before that, the one that the invoice has. */
const declaredOr = (declared: string, present: string) => (id: string) => `(
  SELECT iif(own.declaredDate IS NOT NULL AND own.status IN (${Sent}, ${Completed}), own.${declared}, ${present})
  FROM taxInvoice AS own JOIN invoice AS sold ON sold.id = own.invoiceId JOIN contact ON contact.id = sold.contactId
  WHERE own.id = ${id})`;
const buyer = {
  type: 'text',
  sql: declaredOr(
    'declaredBuyerFolded',
    `iif(displayNameFolded = contactTitleFolded, contactTitleFolded,
      displayNameFolded || ' (' || contactTitleFolded || ')')`,
  ),
} as const;

/** Sales and sales returns on their way to the tax office. They book nothing. */
export const taxInvoice = new RecordKind('taxInvoice', {
  rights: { view: taxRight, save: taxSendingRight, delete: taxSendingRight },
  notFound: 'Record-Not-Found',
  yearly: true,
  fields: {
    year: number(0, own),
    invoice: link(invoice, {
      own: true,
      closes: true,
      tells: ['invoiceType', 'dateTime', 'reference', 'contact', 'contactTitle', 'totalAmount'],
    }),
    invoiceType: choice(InvoiceType, InvoiceType.Sales, own),
    type: choice(TaxInvoiceType, TaxInvoiceType.Identified, { label: 'Tax-Invoice-Type' }),
    /** Whether somebody has chosen the type; otherwise it follows from the buyer until the record is sent. */
    typeChosen: flag(false, own),
    pattern: choice(TaxInvoicePattern, TaxInvoicePattern.Sales, { among: [1, 4], label: 'Tax-Invoice-Pattern' }),
    subject: choice(TaxInvoiceSubject, TaxInvoiceSubject.Main, { label: 'Tax-Invoice-Subject' }),
    settlementMethod: number(0, { among: [0, 1, 2] }),
    serial: number(0, { range: [0, highestTaxSerial], whole: true }),
    referenceInvoiceTaxId: text(taxIdLength, { label: 'Reference-Invoice-Tax-Id' }),
    ...additionalFields,
    status: choice(TaxInvoiceStatus, NotSend, own),
    taxId: text(taxIdLength, own),
    errors: text(4000, own),
    addDateTime: day(own),
    sendDateTime: day(own),
    /** What the tax office was told of the invoice, which may have changed since. */
    declaredDate: day(own),
    declaredTotal: number(0, own),
    declaredBuyer: text(500, own),
    declaredContact: link(contact, { own: true, loose: true, closes: false }),
  },
  indexes: [['year', 'status'], ['serial']],
  shownValues: {
    'invoice.dateTime': { type: 'day', sql: declaredOr('declaredDate', 'sold.dateTime') },
    'invoice.totalAmount': { type: 'number', sql: declaredOr('declaredTotal', 'sold.totalAmount') },
    'invoice.contactTitle': buyer,
    'invoice.contact.displayName': buyer,
  },
});
export type TaxInvoice = Row<typeof taxInvoice.fields>;

/** The invoice of a record as the tax office has it; until it is sent, and in older records, as it is now. */
export function declaredInvoice(row: TaxInvoice): Invoice {
  const { invoice, declaredDate, declaredTotal, declaredBuyer, declaredContact } = row;
  if (!declaredDate || !isLocked(row)) return invoice!;
  const contact = { ...(declaredContact ?? invoice!.contact!), displayName: declaredBuyer };
  return { ...invoice!, dateTime: declaredDate, totalAmount: declaredTotal, contactTitle: declaredBuyer, contact };
}

/** The tax office's records of an invoice, the oldest first. */
export const taxInvoicesOf = ({ db, business }: BookScope, invoiceId: number) =>
  taxInvoice.all({ db, business, member: null }, ['invoice.id', '=', invoiceId]);

/** Those of an invoice's records that no accepted cancellation has ended. */
function valid(all: TaxInvoice[]): TaxInvoice[] {
  const cancels = ({ subject }: TaxInvoice) => subject === TaxInvoiceSubject.Cancellation;
  const end = all.findLastIndex((one) => cancels(one) && one.status === Completed);
  return all.slice(end + 1).filter((one) => !cancels(one));
}

/** Those of an invoice's records that hold at the tax office now. */
const standing = (all: TaxInvoice[]): TaxInvoice[] => valid(all).filter(isLocked);

/** Notes on the invoice that it was handed over, and what the tax office has of it. */
function tellInvoice(scope: BookScope, { id }: { id: number }): void {
  const all = taxInvoicesOf(scope, id);
  const there = standing(all).reverse();
  const taxId = there.find((one) => one.taxId)?.taxId ?? '';
  invoice.update(scope.db, id, { inTaxCollect: all.length > 0, taxId, taxDate: there[0]?.sendDateTime ?? null });
}

/** The serial number after the highest; once the last one is used, the lowest that is free. */
function nextSerial(db: Database): number {
  const { next } = db.get<{ next: number }>('SELECT ifnull(max(serial), 0) + 1 AS next FROM taxInvoice')!;
  if (next <= highestTaxSerial) return next;
  return db.get<{ free: number }>(
    `SELECT min(serial) + 1 AS free FROM (SELECT 0 AS serial UNION ALL SELECT serial FROM taxInvoice)
     WHERE serial + 1 NOT IN (SELECT serial FROM taxInvoice)`,
  )!.free;
}

/**
 * Makes a record for sending an invoice, unless one still waits to be sent. What the tax office has already can only be
 * corrected.
 */
export function handOver(scope: BookScope, invoiceId: number): void {
  const { db, year, language } = scope;
  const sold = invoice.get(scope, invoiceId);
  const { invoiceType, contact } = sold;
  const isSale = invoiceType === InvoiceType.Sales || invoiceType === InvoiceType.SalesReturn;
  refuse(
    !(isSale && sold.status === InvoiceStatus.Approved) && textOf(language, 'Tax-Needs-Approved-Sale', sold.number),
  );
  const before = taxInvoicesOf(scope, invoiceId);
  if (!before.every(isLocked)) return;
  const known = standing(before);
  // A return corrects the sale that it takes back, also while that is still on its way.
  const corrected = known.length || !sold.returnOf ? known : valid(taxInvoicesOf(scope, sold.returnOf));
  const referenceInvoiceTaxId = corrected.findLast(({ taxId }) => taxId)?.taxId ?? '';
  taxInvoice.write(
    db,
    {
      ...readFields(taxInvoice.fields, [{}], scope)[0],
      ...(corrected.length && { subject: TaxInvoiceSubject.Corrective, referenceInvoiceTaxId }),
      id: nextId(db),
      year: year.number,
      invoice: sold,
      invoiceType,
      addDateTime: toWireDate(clock.now()),
      type: typeFor(contact!),
      serial: nextSerial(db),
    },
    scope.user.id,
  );
  tellInvoice(scope, sold);
  scope.log(ActionType.TaxCollectAddInvoice, sold.id, sold.number);
}

const typeFor = ({ economicCode, nationalCode }: NonNullable<Invoice['contact']>) =>
  economicCode || nationalCode ? TaxInvoiceType.Identified : TaxInvoiceType.Anonymous;

/** What the tax office is told of an invoice's day, buyer and figures. */
const declared = ({ dateTime, contact, currency, homeTotal, items }: Invoice) =>
  JSON.stringify([
    dateTime,
    contact!.id,
    currency,
    homeTotal,
    items.map(({ product, quantity, unit, amount, discount, tax }) => [
      product!.id,
      quantity,
      unit,
      amount,
      discount,
      tax,
    ]),
  ]);

invoiceListeners.saved.push((context, row, old) => {
  if (!old?.inTaxCollect || declared(row) === declared(old)) return;
  if (standing(taxInvoicesOf(context, row.id)).length > 0) handOver(context, row.id);
});

/**
 * A correction that was made while its invoice was on the way follows the verdict: it refers to it, or isn't needed.
 * Returns of the invoice wait for one that is accepted.
 */
function settleCorrection(scope: BookScope, { id, invoice, taxId, status }: TaxInvoice): void {
  const isWaiting = (one: TaxInvoice) =>
    one.id !== id && !isLocked(one) && one.subject === TaxInvoiceSubject.Corrective && !one.referenceInvoiceTaxId;
  const corrections = taxInvoicesOf(scope, invoice!.id).filter(isWaiting);
  if (status !== Completed) return corrections.forEach((one) => taxInvoice.erase(scope.db, one));
  const returns = scope.db.all<{ id: number }>('SELECT id FROM invoice WHERE returnOf = ?', invoice!.id);
  // Once the tax office has a return, corrections of it refer to that.
  const ofReturns = returns.map((one) => taxInvoicesOf(scope, one.id)).filter((all) => !standing(all).length);
  for (const one of [...corrections, ...ofReturns.flat().filter(isWaiting)]) {
    taxInvoice.update(scope.db, one.id, { referenceInvoiceTaxId: taxId });
  }
}

function refuseLocked({ language }: BookScope, row: TaxInvoice): void {
  refuse(isLocked(row) && textOf(language, 'Tax-Invoice-Is-Locked', row.invoice!.number));
}

export function changeFields(scope: BookScope, row: TaxInvoice, sent: Record<string, unknown>): void {
  refuseLocked(scope, row);
  const [fields] = readFields(taxInvoice.fields, [sent], scope, row);
  taxInvoice.update(scope.db, row.id, { ...fields, typeChosen: row.typeChosen || 'type' in sent });
}

export function deleteTaxInvoice(scope: BookScope, row: TaxInvoice): void {
  refuseLocked(scope, row);
  taxInvoice.erase(scope.db, row);
  tellInvoice(scope, row.invoice!);
  scope.log(ActionType.TaxCollectDeleteInvoice, row.invoice!.id, row.invoice!.number);
}

export function changeStatus(scope: BookScope, row: TaxInvoice, status: TaxInvoiceStatus): void {
  store(scope, row, { status });
  scope.log(ActionType.TaxCollectChangeStatus, row.invoice!.id, row.invoice!.number);
}

function store(scope: BookScope, row: TaxInvoice, changes: Partial<TaxInvoice>): void {
  const { dateTime, totalAmount, contact } = row.invoice!;
  const declared = {
    declaredDate: dateTime,
    declaredTotal: totalAmount,
    declaredBuyer: buyerName(row.invoice!),
    declaredContact: contact,
  };
  const isSent = !isLocked(row) && isLocked({ ...row, ...changes });
  taxInvoice.update(scope.db, row.id, { ...changes, ...(isSent && declared) });
  tellInvoice(scope, row.invoice!);
}

const declarationOf = (scope: BookScope, row: TaxInvoice): Declaration => ({
  ...row,
  seller: scope.business,
  memoryId: taxCollectSetting.read(scope).memoryId,
  buyer: row.invoice!.contact!,
  date: row.invoice!.dateTime!,
});

const failed = ({ language }: BookScope, faults: MessageKey[]) => ({
  status: Error,
  errors: faults.map((fault) => textOf(language, fault)).join('\n'),
});

export function send(scope: BookScope, row: TaxInvoice, sendDateTime = toWireDate(clock.now())): void {
  refuseLocked(scope, row);
  const type = row.typeChosen ? row.type : typeFor(row.invoice!.contact!);
  const faults = formalFaults(declarationOf(scope, { ...row, type }));
  const outcome = faults.length ? failed(scope, faults) : { status: Sent, errors: '', taxId: '', sendDateTime };
  store(scope, row, { type, ...outcome });
  scope.log(ActionType.TaxCollectSend, row.invoice!.id, row.invoice!.number);
}

/** Asks the tax office what has become of a record. One that was never sent is passed over. */
export function inquire(scope: BookScope, row: TaxInvoice): void {
  if (row.status !== Sent) return;
  const sameSerial = `SELECT 1 FROM taxInvoice WHERE serial = ? AND +status = ${Completed}`;
  const { taxId, faults } = verdictOn(declarationOf(scope, row), {
    serial: !!scope.db.get(sameSerial, row.serial),
    invoice: standing(taxInvoicesOf(scope, row.invoice!.id)).some(({ status }) => status === Completed),
  });
  const verdict = faults.length ? failed(scope, faults) : { status: Completed, errors: '', taxId };
  store(scope, row, verdict);
  settleCorrection(scope, { ...row, ...verdict });
}

addInvariant(function taxInvoices({ db }) {
  const sql = 'SELECT invoiceId FROM taxInvoice JOIN invoice ON invoice.id = invoiceId WHERE NOT inTaxCollect';
  return breaches(db, 'invoice does not know of its tax record', sql);
});
