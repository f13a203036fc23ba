import { ActionType, InvoiceStatus, InvoiceType, TaxInvoiceStatus } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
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
import type { YearContext } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { taxCollectSetting } from '../../kinds/settings';
import { addInvariant, breaches } from '../../ledger/faults';
import { type Declaration, type DeclaredLine, formalFaults, type Taxpayer, verdictOn } from '../../outside/tax-office';
import { stillThere } from '../../records/deleted';
import { textOf } from '../../records/faults';
import { choice, day, flag, json, link, number, reference, type Row, text } from '../../records/fields';
import { readFields } from '../../records/read-fields';
import { RecordKind } from '../../records/record-kind';
import { yearDeleting } from '../../records/year-events';
import { bookTables, nextId } from '../../store/book';
import { clock } from '../../store/clock';
import { readYears } from '../../store/business';
import { formOf } from '../../store/form';
import { listed } from '../../texts';
import { type Invoice, invoice, invoiceListeners } from '../invoices/invoice';
import type { BookScope } from '../treasury/money-lines';
import { linesLeft, sumsOf, totalOf } from './declared-lines';
import { isSerialAccepted, keepSerial, nextSerial } from './serials';

const { NotSend, Sent, Error, Completed } = TaxInvoiceStatus;
const own = { own: true };
type Parties = Pick<Declaration, 'memoryId' | 'seller' | 'buyer'>;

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
  SELECT ifnull(iif(own.declaredDate IS NOT NULL AND own.status IN (${Sent}, ${Completed}), own.${declared}, NULL), ${present})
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
const buyersCode = (name: keyof Taxpayer) =>
  ({
    type: 'text',
    sql: declaredOr(`declaredParties ->> '$.buyer.${name}'`, `contact.${name}Folded`),
  }) as const;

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
      tells: ['year', 'invoiceType', 'dateTime', 'reference', 'contact', 'contactTitle', 'totalAmount'],
    }),
    invoiceType: choice(InvoiceType, InvoiceType.Sales, own),
    type: choice(TaxInvoiceType, TaxInvoiceType.Identified, { label: 'Tax-Invoice-Type' }),
    /** Whether somebody has chosen the type; otherwise it follows from the buyer until the record is sent. */
    typeChosen: flag(false, own),
    /** The same for the subject, which follows from what the tax office has and what is left of the sale. */
    subjectChosen: flag(false, own),
    /** Whether it was made by itself, as a correction, and not by somebody who has handed the invoice over. */
    prepared: flag(false, own),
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
    /**
     * The sale that is declared: a return declares what is left of the sale that it takes back. Without one, it declares
     * itself. 0 in records from before this was kept.
     */
    sale: reference('invoice', { own: true, loose: true }),
    /** What it says of that sale, kept up to date until it is sent. */
    declaredLines: json<DeclaredLine[]>(),
    declaredTotal: number(0, own),
    /** Its place among all that were sent, as an id; 0 in records from before this was kept. */
    turn: number(0, own),
    /** What else the tax office was told of the invoice, which may have changed since. */
    declaredDate: day(own),
    /** The worth of one unit of the declared money; 0 in records from before this was kept. */
    declaredRate: number(0, own),
    declaredBuyer: text(500, own),
    declaredContact: link(contact, { own: true, loose: true, closes: false }),
    /** The codes under which seller and buyer were named; empty in records from before these were kept. */
    declaredParties: json<Partial<Parties>>(),
  },
  indexes: [['year', 'status'], ['serial']],
  shownValues: {
    'invoice.dateTime': { type: 'day', sql: declaredOr('declaredDate', 'sold.dateTime') },
    'invoice.totalAmount': {
      type: 'number',
      sql: declaredOr('declaredTotal', 'iif(own.sale IS NULL, sold.totalAmount, own.declaredTotal)'),
    },
    'invoice.contactTitle': buyer,
    'invoice.contact.displayName': buyer,
    'invoice.contact.economicCode': buyersCode('economicCode'),
    'invoice.contact.nationalCode': buyersCode('nationalCode'),
  },
});
export type TaxInvoice = Row<typeof taxInvoice.fields>;

// Older files don't keep the declared rate. It has not changed since where no correction waits.
bookTables((db) => {
  if (formOf(db) >= 4) return;
  db.run(
    `UPDATE taxInvoice SET declaredRate = (SELECT currencyRate FROM invoice WHERE id = invoiceId)
     WHERE declaredDate IS NOT NULL AND status IN (${Sent}, ${Completed}) AND NOT EXISTS (SELECT 1 FROM taxInvoice AS waiting
       WHERE waiting.invoiceId = taxInvoice.invoiceId AND waiting.status NOT IN (${Sent}, ${Completed}))`,
  );
});

/** The invoice of a record as the tax office has it, or will have it; in older records that wait, as it is now. */
export function declaredInvoice(row: TaxInvoice): Invoice {
  const { sale, declaredLines, declaredDate, declaredTotal, declaredBuyer, declaredContact, declaredParties } = row;
  const figures = { ...sumsOf(declaredLines, currencyPrecision(row.invoice!.currency)), totalAmount: declaredTotal };
  const invoice = { ...row.invoice!, ...(sale && figures) };
  if (!declaredDate || !isLocked(row)) return invoice;
  const contact = { ...(declaredContact ?? invoice.contact!), ...declaredParties.buyer, displayName: declaredBuyer };
  return { ...invoice, dateTime: declaredDate, totalAmount: declaredTotal, contactTitle: declaredBuyer, contact };
}

/** Reads records of whatever year and member: what the tax office is told doesn't depend on who tells it. */
const everywhere = ({ db, business }: BookScope) => ({ db, business, member: null });

/** The tax office's records of an invoice, the oldest first. */
export const taxInvoicesOf = (scope: BookScope, invoiceId: number) =>
  taxInvoice.all(everywhere(scope), ['invoice.id', '=', invoiceId]);

/**
 * The records that declare a sale: its own and those of its returns. Of older ones, which don't name it, those of a
 * return count unless that went to the tax office as one more sale.
 */
function recordsOf(scope: BookScope, sale: number): TaxInvoice[] {
  const found = scope.db.all<{ id: number }>(
    `SELECT id FROM taxInvoice WHERE sale = ?1 OR (invoiceId = ?1 AND sale IS NULL)
     UNION SELECT own.id FROM invoice AS back JOIN taxInvoice AS own ON own.invoiceId = back.id
       WHERE back.returnOf = ?1 AND own.sale IS NULL AND NOT EXISTS (SELECT 1 FROM taxInvoice AS main
         WHERE main.invoiceId = back.id AND main.subject = ${TaxInvoiceSubject.Main} AND main.status IN (${Sent}, ${Completed}))`,
    sale,
  );
  const ids = found.map(({ id }) => id);
  return [...taxInvoice.rows(everywhere(scope), ids).values()];
}

/** Whether an invoice stands at the tax office as a sale of its own. */
const isDeclaredAlone = (scope: BookScope, id: number): boolean =>
  standing(taxInvoicesOf(scope, id)).some(({ subject }) => subject === TaxInvoiceSubject.Main);

/** The sale that an invoice's records declare. A return that went there as one more sale has to be cancelled first. */
const saleOf = (scope: BookScope, { id, returnOf }: Invoice): number =>
  returnOf && !isDeclaredAlone(scope, id) ? returnOf : id;

const isReturn = ({ invoiceType }: Invoice) => invoiceType === InvoiceType.SalesReturn;

/** What has been sent, in that order. */
const sentOf = (all: TaxInvoice[]): TaxInvoice[] =>
  all.filter(isLocked).sort((one, other) => (one.turn || one.id) - (other.turn || other.id));

/** Those of a sale's records that hold at the tax office now: no accepted cancellation has ended them. */
function standing(all: TaxInvoice[]): TaxInvoice[] {
  const sent = sentOf(all);
  const cancels = ({ subject }: TaxInvoice) => subject === TaxInvoiceSubject.Cancellation;
  const end = sent.findLastIndex((one) => cancels(one) && one.status === Completed);
  return sent.slice(end + 1).filter((one) => !cancels(one));
}

/** What is left of a sale after its returns, in the money of an invoice. By a return alone nothing was sold. */
function leftOf(scope: BookScope, sale: number, money: Invoice): DeclaredLine[] {
  const read = (id: number) => invoice.get(everywhere(scope), id);
  const source = read(sale);
  if (isReturn(source)) return [];
  const sql = `SELECT id FROM invoice WHERE returnOf = ? AND status = ${InvoiceStatus.Approved}`;
  const returns = scope.db.all<{ id: number }>(sql, sale).map(({ id }) => read(id));
  return linesLeft(source, returns, money);
}

/** Whether a record says of its sale what is left of that now. */
const isUpToDate = (scope: BookScope, { declaredLines, invoice }: TaxInvoice, sale: number): boolean =>
  JSON.stringify(declaredLines) === JSON.stringify(leftOf(scope, sale, invoice!));

/** Whether nothing of a sale is left to correct, for the invoice that was told last of it is again what was told. */
function isToldAlready(scope: BookScope, told: TaxInvoice, sale: number): boolean {
  const { status, currencyRate, dateTime, contact } = told.invoice!;
  return (
    told.subject !== TaxInvoiceSubject.Cancellation &&
    status === InvoiceStatus.Approved &&
    (told.declaredRate || 1) === currencyRate &&
    told.declaredDate === dateTime &&
    told.declaredContact?.id === contact!.id &&
    isUpToDate(scope, told, sale)
  );
}

/** What a record that isn't sent says as things stand now. */
function wordingOf(scope: BookScope, row: TaxInvoice) {
  const { Main, Corrective, Cancellation } = TaxInvoiceSubject;
  const sold = row.invoice!;
  const sale = saleOf(scope, sold);
  const others = recordsOf(scope, sale).filter(({ id }) => id !== row.id);
  const there = standing(others);
  const left = leftOf(scope, sale, sold);

  // A return is nothing new to be taxed, so it waits for its sale where the tax office doesn't know that yet.
  const following = left.length ? Corrective : Cancellation;
  const proposed = isReturn(sold) || there.length ? following : Main;
  // What somebody has chosen for one sale says nothing of another, to which a return was moved since.
  const isSameSale = !row.sale || row.sale === sale;
  // Older records don't say who has chosen the subject, but only people went further than what was proposed.
  const subjectChosen = isSameSale && (row.subjectChosen || (!row.sale && row.subject > proposed));
  const subject = subjectChosen ? row.subject : proposed;

  // At first an invoice is declared as it was made. After a cancellation, its returns are known already.
  const isAsMade = subject === Main && (isReturn(sold) || !others.some(isLocked));
  const declaredLines = isAsMade ? linesLeft(invoice.get(everywhere(scope), sold.id), [], sold) : left;
  const declaredTotal = totalOf(declaredLines, currencyPrecision(sold.currency));

  const isTyped =
    isSameSale && row.referenceInvoiceTaxId && !others.some(({ taxId }) => taxId === row.referenceInvoiceTaxId);
  const latest = (left.length ? there : sentOf(others)).findLast(({ taxId }) => taxId);
  const referenceInvoiceTaxId = isTyped ? row.referenceInvoiceTaxId : (subject !== Main && latest?.taxId) || '';
  return { sale, subject, subjectChosen, declaredLines, declaredTotal, referenceInvoiceTaxId };
}

const present = (scope: BookScope, row: TaxInvoice): TaxInvoice =>
  isLocked(row) ? row : { ...row, ...wordingOf(scope, row) };

/**
 * Lets all that isn't sent yet of a sale say what holds now. Its invoices, and one that may have lost its last record,
 * are told whether they were handed over, and what the tax office has of them.
 */
function follow(scope: BookScope, sale: number, invoiceId = sale): void {
  for (const row of recordsOf(scope, sale)) {
    if (!isLocked(row)) taxInvoice.update(scope.db, row.id, wordingOf(scope, row));
  }
  const all = recordsOf(scope, sale);
  for (const id of new Set([invoiceId, ...all.map(({ invoice }) => invoice!.id)])) {
    const there = standing(all).filter(({ invoice }) => invoice!.id === id);
    const taxId = there.findLast((one) => one.taxId)?.taxId ?? '';
    const inTaxCollect = taxInvoicesOf(scope, id).length > 0;
    invoice.update(scope.db, id, { inTaxCollect, taxId, taxDate: there.at(-1)?.sendDateTime ?? null });
  }
}

/** Whether a sale was cancelled at the tax office, or is being cancelled, and nothing is left to declare anew. */
const isGone = (scope: BookScope, told: TaxInvoice, sold: Invoice): boolean =>
  told.subject === TaxInvoiceSubject.Cancellation && !isReturn(sold) && !leftOf(scope, sold.id, sold).length;

/**
 * Whether a sale stays cancelled at the tax office. Cancelled because nothing was left, it is declared anew once something
 * is; cancelled by somebody, it isn't.
 */
function staysCancelled(scope: BookScope, { subject, sale, declaredLines }: TaxInvoice, sold: Invoice): boolean {
  const isNew = sale && !declaredLines.length && leftOf(scope, sold.id, sold).length > 0;
  return subject === TaxInvoiceSubject.Cancellation && !isNew;
}

/**
 * Hands over what was selected. Of several invoices, those are passed over that stand at the tax office as they are now,
 * or stay cancelled there: whoever ticks a whole month means the rest, and only who selects a single one wants to correct,
 * cancel or declare it once more.
 */
export function handOverSelected(scope: YearContext, invoiceIds: number[]): void {
  const there = stillThere(scope, scope.query, invoiceIds);
  const isKnown = (id: number) => {
    const sale = saleOf(scope, invoice.get(scope, id));
    const told = sentOf(recordsOf(scope, sale)).at(-1);
    if (!told || isToldAlready(scope, told, sale)) return !!told;
    const source = invoice.get(everywhere(scope), sale);
    return !isReturn(source) && staysCancelled(scope, told, source);
  };
  const meant = invoiceIds.filter((id) => there.has(id) && !(invoiceIds.length > 1 && isKnown(id)));
  refuse(!meant.length && 'Tax-Nothing-Is-New');
  // Serials follow the order in which invoices were made, not that of the list in which they were selected.
  meant.sort((a, b) => a - b).forEach((id) => handOver(scope, id));
}

/** Makes a record for sending an invoice, unless one still waits that says the same. */
export function handOver(scope: BookScope, invoiceId: number): void {
  const sold = invoice.get(scope, invoiceId);
  const isSale = sold.invoiceType === InvoiceType.Sales || isReturn(sold);
  refuse(
    !(isSale && sold.status === InvoiceStatus.Approved) &&
      textOf(scope.language, 'Tax-Needs-Approved-Sale', sold.number),
  );
  refuse(needsSale(scope, sold) && textOf(scope.language, 'Tax-Return-Needs-Sale', sold.number));
  const told = sentOf(recordsOf(scope, sold.id)).at(-1);
  refuse(told && isGone(scope, told, sold) && textOf(scope.language, 'Tax-Nothing-Is-Left', sold.number));
  prepare(scope, sold);
  // Where the return is cancelled first, it is still to be taken off its sale.
  if (sold.returnOf && isDeclaredAlone(scope, sold.id)) correct(scope, sold.returnOf);
}

/** Whether it can't be said what an invoice changes at the tax office: a return of an unknown sale. */
const needsSale = (scope: BookScope, sold: Invoice): boolean =>
  isReturn(sold) && !sold.returnOf && !isDeclaredAlone(scope, sold.id);

/** What is wrong with a return: it only ever corrects its sale, or cancels what it was declared as by itself. */
function returnFaults(scope: BookScope, { invoice, subject }: TaxInvoice): MessageKey[] {
  const { Main, Cancellation } = TaxInvoiceSubject;
  if (!isReturn(invoice!)) return [];
  if (needsSale(scope, invoice!)) return ['Tax-Return-Needs-Sale'];
  const isWrong = isDeclaredAlone(scope, invoice!.id) ? subject !== Cancellation : subject === Main;
  return isWrong ? ['Tax-Fault-Return-Subject'] : [];
}

function prepare(scope: BookScope, sold: Invoice, prepared = false): void {
  const { db, year } = scope;
  const sale = saleOf(scope, sold);
  const all = recordsOf(scope, sale);
  // Whichever waits says what is left of the sale, but only its own record makes it known to the tax office.
  const isNew = !isReturn(sold) && !standing(all).length;
  if (all.some((one) => !isLocked(one) && (!isNew || one.invoice!.id === sold.id))) return;
  taxInvoice.write(
    db,
    {
      ...readFields(taxInvoice.fields, [{}], scope)[0],
      id: nextId(db),
      year: year.number,
      invoice: sold,
      invoiceType: sold.invoiceType,
      prepared,
      sale,
      declaredLines: [],
      declaredParties: {},
      addDateTime: toWireDate(clock.now()),
      type: typeFor(sold.contact!),
      serial: nextSerial(db),
    },
    scope.user.id,
  );
  follow(scope, sale);
  scope.log(ActionType.TaxCollectAddInvoice, sold.id, sold.number);
}

const typeFor = ({ economicCode, nationalCode }: NonNullable<Invoice['contact']>) =>
  economicCode || nationalCode ? TaxInvoiceType.Identified : TaxInvoiceType.Anonymous;

/** What the tax office is told of an invoice's day, buyer and figures. */
const declared = ({ status, returnOf, dateTime, contact, currency, homeTotal, items }: Invoice) =>
  JSON.stringify([
    status,
    returnOf,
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

/** Takes corrections back that would tell the tax office what it knows. */
const takeBackPrepared = (scope: BookScope, all: TaxInvoice[]) =>
  all
    .filter((one) => one.prepared && !one.subjectChosen && !isLocked(one))
    .forEach((one) => deleteTaxInvoice(scope, one));

/**
 * Prepares a correction after that has changed which the tax office was told of a sale: the sale itself or what came
 * back of it. One that waits already says what holds now, and comes along into the year in which people work.
 */
function correct(scope: BookScope, sale: number): void {
  follow(scope, sale);
  const all = recordsOf(scope, sale);
  const sent = sentOf(all);
  if (!sent.length) return;
  const { number: year } = scope.year;
  const left = all.filter((one) => !isLocked(one) && one.year < year);
  left.forEach(({ id }) => taxInvoice.update(scope.db, id, { year }));
  const source = invoice.get(everywhere(scope), sale);
  // The record of a return doesn't tell the sale's own day and buyer.
  if (sent.at(-1)!.invoice!.id === sale && isToldAlready(scope, sent.at(-1)!, sale)) {
    return takeBackPrepared(scope, all);
  }
  if (!staysCancelled(scope, sent.at(-1)!, source)) prepare(scope, source, true);
}

const isApproved = (row: Invoice | null) => row?.status === InvoiceStatus.Approved;

invoiceListeners.saved.push((context, row, old) => {
  const mayBeKnown = isReturn(row) ? isApproved(row) || isApproved(old) : old?.inTaxCollect;
  if (!mayBeKnown || (old && declared(row) === declared(old))) return;
  const sales = [row, old ?? row].flatMap((one) => [saleOf(context, one), one.returnOf || one.id]);
  new Set(sales).forEach((sale) => correct(context, sale));
});
invoiceListeners.deleting.push((context, row) => {
  const all = taxInvoicesOf(context, row.id);
  refuse(!all.every(isLocked) && 'Invoice-In-Tax-Collect');
  refuse(all.length > 0 && 'Invoice-Was-Sent-To-Tax-Office');
});
invoiceListeners.deleted.push((context, row) => {
  if (isReturn(row) && row.returnOf && isApproved(row)) correct(context, row.returnOf);
});

/** The numbers of a year's own sales that stand at the tax office: the first of them, for there may be thousands. */
function standingOf(scope: BookScope, year: number): string[] {
  const sql = 'SELECT id FROM invoice WHERE year = ? AND inTaxCollect ORDER BY id';
  const numbers: string[] = [];
  for (const { id } of scope.db.all<{ id: number }>(sql, year)) {
    const sold = invoice.get(everywhere(scope), id);
    if (saleOf(scope, sold) === id && standing(recordsOf(scope, id)).length) numbers.push(sold.number);
    if (numbers.length > 10) break;
  }
  return numbers;
}

// Without their sales, nobody could ever cancel them there.
yearDeleting.listen((context) => {
  const numbers = listed(context.language, standingOf(context, context.year.number));
  refuse(numbers && textOf(context.language, 'Year-Is-With-Tax-Office', numbers));
});

// What was told in a deleted year of sales before it still holds at the tax office, though their returns are gone.
yearDeleting.listen((context) => {
  const { db, business, year } = context;
  const before = readYears(db, business.key).find(({ number }) => number < year.number)!;
  const sales = db.all<{ id: number }>(
    `SELECT id FROM invoice WHERE invoiceType = ${InvoiceType.Sales} AND year < ?1 AND inTaxCollect AND id IN (
       SELECT returnOf FROM invoice WHERE year = ?1 UNION SELECT ifnull(sale, invoiceId) FROM taxInvoice WHERE year = ?1)`,
    year.number,
  );
  for (const { id } of sales) {
    const source = invoice.get(everywhere(context), id);
    for (const row of recordsOf(context, id).filter((one) => one.year === year.number)) {
      const isOlder = row.invoice!.year < year.number;
      const own = {
        year: before.number,
        ...(!isOlder && { invoice: source, invoiceType: source.invoiceType, sale: id }),
      };
      if (isOlder || isLocked(row)) taxInvoice.update(db, row.id, own);
      else taxInvoice.erase(db, row);
    }
    db.run('UPDATE invoice SET returnOf = NULL WHERE year = ? AND returnOf = ?', year.number, id);
    const told = sentOf(recordsOf(context, id)).at(-1);
    if (told && !isUpToDate(context, told, id)) {
      correct({ ...context, year: before }, id);
      continue;
    }
    follow(context, id);
    if (told) takeBackPrepared(context, recordsOf(context, id));
  }
  // What stays goes on under its own number.
  db.run('DELETE FROM usedTaxSerial WHERE serial IN (SELECT serial FROM taxInvoice WHERE year < ?)', year.number);
});

/** How many of the year's records still have to be sent. */
export const unsentTaxInvoices = ({ db, year }: BookScope): number =>
  db.get<{ count: number }>(
    `SELECT count(*) AS count FROM taxInvoice WHERE year = ? AND status NOT IN (${Sent}, ${Completed})`,
    year.number,
  )!.count;

function refuseLocked({ language }: BookScope, row: TaxInvoice): void {
  refuse(isLocked(row) && textOf(language, 'Tax-Invoice-Is-Locked', row.invoice!.number));
}

export function changeFields(scope: BookScope, row: TaxInvoice, sent: Record<string, unknown>): void {
  refuseLocked(scope, row);
  const [fields] = readFields(taxInvoice.fields, [sent], scope, row);
  const typeChosen = row.typeChosen || 'type' in sent;
  const subjectChosen = row.subjectChosen || 'subject' in sent;
  taxInvoice.update(scope.db, row.id, { ...fields, typeChosen, subjectChosen });
  if ('subject' in sent) follow(scope, saleOf(scope, row.invoice!));
}

/** Asks before what waits to correct a sale goes: the tax office keeps another amount than was sold. */
export function findLeftUncorrected(scope: BookScope, rows: TaxInvoice[]): string | undefined {
  const differs = (row: TaxInvoice) => {
    const sale = saleOf(scope, row.invoice!);
    const told = sentOf(recordsOf(scope, sale)).at(-1);
    return told && !isLocked(row) && !isToldAlready(scope, told, sale);
  };
  const numbers = rows.filter(differs).map(({ invoice }) => invoice!.number);
  return numbers.length
    ? textOf(scope.language, 'Tax-Correction-Deleted', listed(scope.language, numbers, 5))
    : undefined;
}

export function deleteTaxInvoice(scope: BookScope, row: TaxInvoice): void {
  refuseLocked(scope, row);
  // Somebody may have set back what the tax office has accepted: it goes on knowing the number.
  if (row.taxId) keepSerial(scope.db, row.serial);
  taxInvoice.erase(scope.db, row);
  follow(scope, saleOf(scope, row.invoice!), row.invoice!.id);
  scope.log(ActionType.TaxCollectDeleteInvoice, row.invoice!.id, row.invoice!.number);
}

export function changeStatus(scope: BookScope, row: TaxInvoice, status: TaxInvoiceStatus): void {
  store(scope, present(scope, row), { status });
  scope.log(ActionType.TaxCollectChangeStatus, row.invoice!.id, row.invoice!.number);
}

/** Stores what becomes of a record. Once it is sent, what it has told stays as it was. */
function store(scope: BookScope, row: TaxInvoice, changes: Partial<TaxInvoice>): void {
  const { subject, sale, declaredLines, declaredTotal, referenceInvoiceTaxId } = row;
  const { id, dateTime, currencyRate, contact } = row.invoice!;
  const told = {
    subject,
    sale: subject === TaxInvoiceSubject.Main ? id : sale,
    declaredLines,
    declaredTotal,
    referenceInvoiceTaxId,
    declaredDate: dateTime,
    declaredRate: currencyRate,
    declaredBuyer: buyerName(row.invoice!),
    declaredContact: contact,
    declaredParties: partiesOf(scope, row),
  };
  const isSent = !isLocked(row) && isLocked({ ...row, ...changes });
  taxInvoice.update(scope.db, row.id, { ...changes, ...(isSent && { ...told, turn: nextId(scope.db) }) });
  new Set([sale || id, saleOf(scope, row.invoice!)]).forEach((one) => follow(scope, one));
  // At first a sale is declared as it was made. What had come back by then is taken off it next.
  if (isSent && subject === TaxInvoiceSubject.Main && !isUpToDate(scope, row, id)) correct(scope, id);
}

/** Who sells to whom, as things stand now. */
function partiesOf(scope: BookScope, { invoice }: TaxInvoice): Parties {
  const codes = ({ economicCode, nationalCode }: Taxpayer) => ({ economicCode, nationalCode });
  const { memoryId } = taxCollectSetting.read(scope);
  return { memoryId, seller: codes(scope.business), buyer: codes(invoice!.contact!) };
}

/** What the tax office is told by a record; once that is sent, what it was told. */
const declarationOf = (scope: BookScope, row: TaxInvoice): Declaration => ({
  ...row,
  ...partiesOf(scope, row),
  ...(isLocked(row) && row.declaredParties),
  currency: row.invoice!.currency,
  date: declaredInvoice(row).dateTime!,
});

const failed = ({ language }: BookScope, { invoice }: TaxInvoice, faults: MessageKey[]) => ({
  status: Error,
  errors: faults.map((fault) => textOf(language, fault, invoice!.number)).join('\n'),
});

export function send(scope: BookScope, stored: TaxInvoice, sendDateTime = toWireDate(clock.now())): void {
  refuseLocked(scope, stored);
  const row = present(scope, stored);
  const type = row.typeChosen ? row.type : typeFor(row.invoice!.contact!);
  // What was told last of the sale decides what this one changes there, and which tax id it names.
  const isTooEarly = recordsOf(scope, row.sale!).some(({ status }) => status === Sent);
  const faults: MessageKey[] = isTooEarly
    ? ['Tax-Fault-Awaits-Result']
    : [...returnFaults(scope, row), ...formalFaults(declarationOf(scope, { ...row, type }))];
  const outcome = faults.length ? failed(scope, row, faults) : { status: Sent, errors: '', taxId: '', sendDateTime };
  store(scope, row, { type, ...outcome });
  scope.log(ActionType.TaxCollectSend, row.invoice!.id, row.invoice!.number);
}

/** Asks the tax office what has become of a record. One that was never sent is passed over. */
export function inquire(scope: BookScope, row: TaxInvoice): void {
  if (row.status !== Sent) return;
  const { taxId, faults } = verdictOn(declarationOf(scope, row), {
    serial: isSerialAccepted(scope.db, row.serial),
    invoice: standing(recordsOf(scope, row.sale || row.invoice!.id)).some(({ status }) => status === Completed),
  });
  const verdict = faults.length ? failed(scope, row, faults) : { status: Completed, errors: '', taxId };
  // One that was turned down is sent anew with what holds then, so a correction that was prepared meanwhile isn't needed.
  const isLater = (one: TaxInvoice) => one.id !== row.id && !isLocked(one);
  const later = faults.length ? taxInvoicesOf(scope, row.invoice!.id).filter(isLater) : [];
  later.forEach((one) => taxInvoice.erase(scope.db, one));
  store(scope, row, verdict);
}

addInvariant(function taxInvoices({ db }) {
  const sql = 'SELECT invoiceId FROM taxInvoice JOIN invoice ON invoice.id = invoiceId WHERE NOT inTaxCollect';
  return breaches(db, 'invoice does not know of its tax record', sql);
});
