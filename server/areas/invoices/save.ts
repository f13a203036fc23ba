import { InvoiceStatus, InvoiceType, ReceiptTransactionType, WarehouseReceiptStatus } from '../../../common/enums';
import { fold } from '../../../common/fold';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { toLatinDigits } from '../../../common/localization/digits';
import { Permission } from '../../../common/permission';
import { mayTellDebts } from '../../../common/rights';
import type { YearContext } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { invoiceSetting } from '../../kinds/settings';
import { theBooks } from '../../kinds/warehouse';
import { currenciesOf } from '../../ledger/document-lines';
import { owedBy } from '../../ledger/owed';
import { refuseOutsideYear } from '../../ledger/posting';
import { deleteTogether } from '../../records/all-or-none';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { linkTo } from '../../records/fields';
import { bodyOf, idIn, readFields } from '../../records/read-fields';
import { moveReferences } from '../../records/references';
import { yearReposting } from '../../records/year-events';
import { quantitiesIn, take } from '../../stock/quantities';
import type { StockBooks } from '../../stock/replay';
import { serialsBeyondPieces } from '../../stock/serials';
import { unpostWithStock } from '../../stock/stock';
import { nextId } from '../../store/book';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { listed } from '../../texts';
import { moneyOf } from '../treasury/money-lines';
import type { Receipt } from '../treasury/receipt';
import { takePayment } from '../treasury/receipt-request';
import { giveBackToFormer } from '../treasury/receipt-save';
import { workOut } from './amounts';
import { bookedPayee, commissionPayee, wasSoldByNobody, withCommissionTerms } from './commission';
import { watchMarks } from './earlier-years';
import { postInvoice } from './entry';
import {
  findInvoice,
  type Invoice,
  invoice,
  invoiceListeners,
  valueOfNumber,
  withoutOldMark,
  comingFrom,
} from './invoice';
import { followPrices, mainPriceOf } from './last-prices';
import {
  commissionsWithRest,
  findCorrected,
  findLeftInReturns,
  findOtherContact,
  findOtherSource,
  findReturned,
  findTooEarly,
  refuseLessThanReturned,
  refuseReturnedMeanwhile,
  returnedTooCheap,
  returnedTooDear,
  returnedUnits,
  returnedTooMuch,
  returnedUnsold,
  returnsOf,
} from './returns';
import { allowedSalesman, refuseLateChange, refuseOwnPrices, withGrants, withPriceFor } from './rights';
import { invoiceFault, lineFault, withUnit } from './rules';
import { priceWastage } from './wastage';

const { Draft, Approved } = InvoiceStatus;
type Setting = ReturnType<typeof invoiceSetting.read>;

/** What the answer to a save tells besides the invoice. */
interface Told {
  /** The customer is above his credit, where the setting lets him: for who isn't told what customers owe. */
  aboveCredit?: true;
  /** The invoice was paid until now, perhaps only since the editor has read it. */
  wasPaid?: true;
}

/**
 * Saves what an editor sent, as a draft or approved; answers the invoice as it is stored now, and what the editor can't
 * tell by itself.
 */
export function saveInvoice(
  context: YearContext,
  type: InvoiceType,
  request: unknown,
  status: InvoiceStatus,
): Invoice & Told {
  const { db, business, session } = context;
  const setting = invoiceSetting.read(context);
  let gone: ApprovedDraft | null = null;
  const told: Told = {};
  const store = (body: Record<string, unknown>, stored: Invoice | null) => {
    if (stored) refuseLateChange(context, stored);
    const sent = readInvoice(context, type, body, stored);
    // Where drafts are kept apart, approving one makes another invoice.
    const isApproved = setting.separateDraftInvoices && stored?.status === Draft && status === Approved;
    const draft = isApproved ? stored : gone;
    const old = isApproved ? null : stored;
    if (old?.paid) told.wasPaid = true;
    // After a lost answer, the form still shows the number of the draft that has become this invoice.
    const draftNumber = draft?.number ?? (idIn(body) !== stored?.id && stored?.draftNumber);

    const written = {
      ...sent,
      id: old?.id ?? nextId(db),
      // An approved invoice stays approved, even if an older window still shows it as a draft and saves it.
      status: old?.status === Approved ? Approved : status,
      approvedAt: sent.approvedAt || (status === Approved ? clock.time() : 0),
      approvedAs: status === Approved ? 0 : (old?.approvedAs ?? 0),
      tag: session.id === 0 ? 'API' : sent.tag,
      number: sent.number === draftNumber ? '' : sent.number,
      ...(draft && status === Approved && { draftId: draft.id, draftNumber: draft.number }),
      ...allowedSalesman(context, sent, stored, body['returnOf']),
    };
    // A return that takes back another invoice than before is new to that one: all of it is asked about.
    const before = old?.returnOf === sent.returnOf ? old : null;
    const head = withCommissionTerms(context, written, old);
    const payee = head.status === Approved ? commissionPayee(db, head, old) : null;
    const numbered = { ...head, ...numberOf(db, head, old, setting), ...payee };
    const worked = workOut(numbered, business.currency, commissionsWithRest(context, head, before));
    const row = withGrants(context, withPriceFor(context, withoutOldMark(worked, old), stored), stored);
    refuse(invoiceFault(row, old, business.currency));
    // What the editor has told of one source doesn't hold for another, to which the reference leads.
    const begunFrom = stored?.returnOf ?? (Number(body['returnOf']) || 0);
    const isBegun = !stored && row.returnOf === begunFrom;
    if (isBegun) refuseReturnedMeanwhile(context, row, body['openReturns']);
    refuseOwnPrices(context, row, stored?.id, body);
    // Nobody is asked for one whom he may not choose.
    const choosesSalesman = context.can(Permission.Salesman_View, Permission.Salesman_Select);
    const needsSalesman = setting.salesmanRequired && invoiceKinds[type].withCustomer && choosesSalesman;
    // An invoice that was approved without one is older than the rule: a salesman would now be owed a commission, and by
    // its return he would owe one that nobody got.
    const isOlder = () => (old?.status === Approved && !old.salesman) || wasSoldByNobody(db, row);
    if (needsSalesman && !row.salesman && !isOlder())
      throw fieldFault(context.language, 'Validation-Required-Select', 'Salesman');

    // Whoever wrote the draft keeps the invoice that it becomes.
    const author = db.get<{ createdBy: number }>('SELECT createdBy FROM invoice WHERE id = ?', draft?.id ?? 0);
    const findLeftNumbers = watchNumbers(context, row, old);
    const followMarks = old?.contact && watchMarks(context, old.id, [old.contact.id]);
    storeInvoice(context, row, author?.createdBy);
    const follow = () => {
      const payment = takePayment(context, row.id, body);
      if (row.status === Approved) {
        const isAboveCredit = exceedsCredit(context, row, old, payment);
        refuse(isAboveCredit && !setting.allowSaveWhenNoCredit && 'Contact-Credit-Is-Not-Enough');
        if (isAboveCredit && !mayTellDebts(context.member)) told.aboveCredit = true;
        followPrices(context, row, old);
      }
      if (payment) giveBackToFormer(context, row);
      const approved = draft ?? (stored?.status === Draft && status === Approved ? stored : null);
      if (approved) askFirst(body, () => findEarlierApproval(context, approved, status));
      if (isApproved) {
        invoice.update(db, stored.id, { approvedAs: row.id });
        if (setting.deleteDraftInvoiceAfterApprove) {
          // The draft's files and notes move to the approved invoice.
          moveReferences(context, invoice.name, [stored.id], row.id);
          invoice.remove(context, [stored.id]);
        }
      }
      if (isBegun) askFirst(body, () => findCorrected(context, row, body['openState']));
      askFirst(body, () => findOtherContact(context, row, before));
      askFirst(body, () => findOtherPayer(context, row, old, Number(body['paidAmount'])));
      askFirst(body, () => findTooEarly(context, row, before));
      askFirst(body, () => {
        const names = listed(context.language, pricedAtNothing(row, old), 5);
        return names && textOf(context.language, 'Invoice-Price-Rounded-To-Nothing', names);
      });
      const tooDear = returnedTooDear(context, row, before);
      if (invoiceKinds[type].isPayment && !context.can(invoiceKinds[type].rights.changePrice)) {
        const given = new Set([...tooDear, ...returnedUnsold(context, row, old)]);
        const names = listed(context.language, [...given], 5);
        refuse(names && textOf(context.language, 'Invoice-Return-Not-Allowed', names));
      }
      askFirst(body, () => {
        const names = listed(context.language, returnedTooMuch(context, row, before));
        return names && textOf(context.language, 'Invoice-Returned-Too-Much', names);
      });
      const dear = listed(context.language, tooDear, 5);
      askFirst(body, () => dear && textOf(context.language, 'Invoice-Returned-Too-Dear', dear));
      askFirst(body, () => {
        const names = listed(context.language, returnedTooCheap(context, row, before), 5);
        return names && textOf(context.language, 'Invoice-Returned-Too-Cheap', names);
      });
      askFirst(body, () => findOtherSource(context, row, begunFrom));
      if (old) refuseLessThanReturned(context, row, old);
      askFirst(body, () => findLeftInReturns(context, row, old));
      askFirst(body, findLeftNumbers);
      invoiceListeners.saved.forEach((listener) => listener(context, row, old, body));
      followMarks?.();
    };
    return { row, follow };
  };
  // The state is part of the mark: approving a draft as it stands is another request than saving it.
  const whole = { ...bodyOf(request), status };
  const find = (one: number) => {
    // Only our editors ask before they make another invoice of a draft, so other callers are told that it is gone.
    gone = 'stateMark' in whole ? findGoneDraft(context, type, one) : null;
    return gone ? null : findInvoice(context, type, one);
  };
  const id = invoice.saveBy(context, whole, store, find);
  return { ...invoice.get(context, id), ...told };
}

/**
 * The goods that an approved invoice newly trades for nothing, though they have a price: it is so small that rounding has
 * left nothing of it for the line's unit.
 */
function pricedAtNothing({ invoiceType, status, items }: Invoice, old: Invoice | null): string[] {
  if (status !== Approved || !invoiceKinds[invoiceType].isTraded) return [];
  const isLost = ({ unitPrice, mainPrice }: Invoice['items'][number]) => unitPrice === 0 && mainPrice > 0;
  const known = new Set(old?.status === Approved ? old.items.filter(isLost).map(({ product }) => product!.id) : []);
  const lost = items.filter((line) => isLost(line) && !known.has(line.product!.id));
  return [...new Set(lost.map(({ product }) => product!.name))];
}

/**
 * Looks before an invoice is stored or deleted which of its goods have more serial numbers in stock than pieces, and asks
 * afterwards about those that have come to it. Who has let the numbers of a product stay once isn't asked for each piece.
 */
function watchNumbers(context: YearContext, ...invoices: (Invoice | null)[]): () => string {
  const { db, year, language } = context;
  const items = invoices.flatMap((one) => (one?.status === Approved ? one.items : []));
  const goods = new Map(items.map(({ product }) => [product!.id, product!.name]));
  const isWatched = goods.size > 0 && invoiceSetting.read(context).enableSerialNumber;
  const inExcess = () =>
    [...(isWatched ? goods.keys() : [])].filter((id) => serialsBeyondPieces(db, year.number, id) > 0);
  const before = new Set(inExcess());
  return () => {
    const left = inExcess().filter((id) => !before.has(id));
    const names = listed(
      language,
      left.map((id) => goods.get(id)!),
      5,
    );
    return names && textOf(language, 'Left-Without-Serial-Numbers', names);
  };
}

type ApprovedDraft = Pick<Invoice, 'id' | 'number' | 'approvedAs'>;

/** A draft that somebody still has open, though it was approved and then deleted; null where the id names none. */
function findGoneDraft({ db, year }: YearContext, type: InvoiceType, id: number): ApprovedDraft | null {
  if (db.get('SELECT 1 FROM invoice WHERE id = ?', id)) return null;
  const sql = `SELECT draftId AS id, draftNumber AS number, made.id AS approvedAs FROM invoice AS made
    WHERE year = ? AND invoiceType = ? AND draftId = ? ORDER BY made.id DESC`;
  return db.get<ApprovedDraft>(sql, year.number, type, id) ?? null;
}

/**
 * The question about an invoice that gets another contact though it was paid since the editor has read it, such as by its
 * link. Of what was paid before, the editor warns.
 */
function findOtherPayer({ language }: YearContext, { contact }: Invoice, old: Invoice | null, knownAmount: number) {
  if (!old?.contact || old.contact.id === contact?.id || !(old.paidAmount > knownAmount)) return '';
  return textOf(language, 'Invoice-Paid-By-Other-Meanwhile', old.contact.displayName, contact!.displayName);
}

/** The question whether a draft that has become an invoice before shall become another one, or is saved as a new draft. */
function findEarlierApproval({ db, language }: YearContext, { approvedAs }: ApprovedDraft, status: InvoiceStatus) {
  const before = db.get<{ number: string }>('SELECT number FROM invoice WHERE id = ?', approvedAs);
  return (
    before && textOf(language, status === Draft ? 'Draft-Approved-Save-Anew' : 'Draft-Approved-Before', before.number)
  );
}

/**
 * Writes a checked invoice and, if it is approved, its document and stock moves. The amounts must be worked out
 * already.
 */
export function storeInvoice(books: StockBooks, row: Invoice, createdBy = books.user?.id): void {
  if (row.status === Approved) {
    if (invoiceKinds[row.invoiceType].goodsLeave) takeAllShown(books, row);
    row.document = linkTo({ id: postInvoice(books, row) });
  }
  invoice.write(books.db, row, createdBy);
  if (row.invoiceType === InvoiceType.Wastage) priceWastage(books.db, row.id);
}

/** Takes the whole stock when a line asks for what the screen shows of it: eight twelfths of a box appear as 0.6667. */
function takeAllShown(books: StockBooks, { id, items }: Invoice): void {
  const ids = items.map(({ product }) => product!.id);
  const held = quantitiesIn(books, theBooks, ids, [id]);
  for (const line of items) {
    line.mainQuantity = take(held, line.product!.id, line.mainQuantity, line.unitFactor);
  }
}

/**
 * Reads an invoice from a request, without the members that its type doesn't have, and refuses the first fault that it
 * finds.
 */
export function readInvoice(context: YearContext, type: InvoiceType, body: unknown, old: Invoice | null) {
  const { business, year, language } = context;
  const { isTraded, withCustomer } = invoiceKinds[type];
  const [sent] = readFields(invoice.fields, [bodyOf(body)], comingFrom(context, bodyOf(body)['returnOf']), old);
  const bodies = (bodyOf(body)['items'] ?? sent.items) as { id?: number; priceTyped?: boolean }[];
  const currency = (isTraded && sent.currency) || business.currency;
  const head = { ...sent, invoiceType: type, year: year.number };
  const begun = head.returnOf === old?.returnOf ? [] : [head.returnOf].filter((id) => id > 0);
  refuse(invoice.seen({ ...context, year: null }, begun).size < begun.length && invoice.description.notFound);
  const returnOf = findReturned(context.db, head, old);
  const traded = (productId: number, unit: string, lineId?: number) =>
    returnedUnits(context.db, { ...head, returnOf }, productId, unit, lineId);
  // The former customer's title isn't that of another one, where a caller sends none.
  const isTitled = sent.contact?.id === old?.contact?.id || 'contactTitle' in bodyOf(body);
  const row: Invoice = {
    ...head,
    id: old?.id ?? 0,
    returnOf,
    number: toLatinDigits(sent.number),
    dueDate: sent.dueDate ?? sent.dateTime,
    currency,
    currencyRate: 1,
    contact: isTraded ? sent.contact : null,
    contactTitle: isTraded ? (isTitled && sent.contactTitle) || (sent.contact?.displayName ?? '') : '',
    salesman: withCustomer ? sent.salesman : null,
    items: sent.items.map((line, place) => {
      const { id, priceTyped = true } = bodies[place]; // Callers who don't tell a typed price from others mean theirs.
      const counted = withUnit(line, id, old, traded);
      return { ...counted, priceTyped, mainPrice: mainPriceOf(counted, currency) };
    }),
  };
  if (isTraded && !row.contact) throw fieldFault(language, 'Validation-Required-Select', 'Contact');
  if (!isTraded && !row.note) throw fieldFault(language, 'Validation-Required', 'Note');
  refuseOutsideYear(context, row.dateTime!.slice(0, 10));
  if (![...currenciesOf(business), old?.currency].includes(currency)) {
    throw fieldFault(language, 'Validation-Custom', 'Currency');
  }
  row.currencyRate = moneyOf(context, currency, sent.currencyRate, old).rate;
  refuse(row.items.length === 0 && 'Invoice-Has-No-Lines');
  row.items.forEach((line, place) => {
    const stored = old?.items.find(({ id }) => id === line.id);
    refuse(lineFault(line, stored, place, currency));
  });
  return row;
}

/** The typed number, the stored one, or the next of its type and year. Drafts that are kept apart count by themselves. */
function numberOf(db: Database, row: Invoice, old: Invoice | null, { separateDraftInvoices }: Setting) {
  const rivals = 'FROM invoice WHERE year = ? AND invoiceType = ? AND (? OR +status = ?) AND id <> ?';
  const values = [row.year, row.invoiceType, Number(!separateDraftInvoices), row.status, row.id];
  const number = row.number || old?.number;
  if (number) {
    const numberValue = valueOfNumber(number);
    const isKept = number === old?.number;
    const sql = `SELECT 1 ${rivals} AND numberValue = ? AND numberFolded = ?`;
    const isFree = (isKept && old.status === row.status) || !db.get(sql, ...values, numberValue, fold(number));
    if (isFree) return { number, numberValue };
    // The draft is from the time when drafts counted by themselves, so it gives its number up.
    refuse(!isKept && 'Invoice-Number-Is-Taken');
  }
  const last = db.get<{ numberValue: number }>(
    `SELECT numberValue ${rivals} ORDER BY numberValue DESC LIMIT 1`,
    ...values,
  );
  const numberValue = (last?.numberValue ?? 0) + 1;
  return { number: String(numberValue), numberValue };
}

/**
 * Whether an approved sale leaves more open than its customer's credit. What is paid needs no credit, but for what its
 * `payment` takes from the customer's own account.
 */
function exceedsCredit(context: YearContext, row: Invoice, old: Invoice | null, payment: Receipt | null): boolean {
  if (row.invoiceType !== InvoiceType.Sales || !(row.contact!.contactCredit > 0)) return false;
  const { id, contactCredit } = row.contact!;
  const isOfAnother = !!old && old.contact!.id !== id;
  const goesBack = fromFormerAccounts(context.db, row);
  const openOf = (one: Invoice) => Math.max(one.remaining + goesBack, 0) * one.currencyRate;
  const before = old?.status === Approved && !isOfAnother ? openOf(old) : 0;
  // What else was received for the sale follows to its new customer.
  const follows = isOfAnother ? (old.paidAmount - goesBack) * old.currencyRate : 0;
  const balance = owedBy(context, id) - follows;
  const fromAccount = (payment?.transactions ?? []).some((one) => one.contact?.id === id);
  const grows = fromAccount || openOf(invoice.get(context, row.id)) > before;
  return grows && balance > contactCredit;
}

/** What the accounts of an invoice's former contacts have paid of it: it goes back there, as they buy nothing. */
const fromFormerAccounts = (db: Database, { id, contact }: Invoice): number =>
  db.get<{ amount: number }>(
    `SELECT total(money.amount) AS amount FROM receipt JOIN "receipt.items" AS item ON item.ownerId = receipt.id
       JOIN "receipt.transactions" AS money ON money.ownerId = receipt.id AND money.contactId = item.contactId
     WHERE invoiceId = ? AND money.type = ${ReceiptTransactionType.Contact} AND item.contactId <> ?`,
    id,
    contact!.id,
  )!.amount;

/** Names an invoice where several were meant. */
export const namedIn =
  ({ language }: YearContext, type: InvoiceType) =>
  ({ number }: Invoice) =>
    `${textOf(language, invoiceKinds[type].title)} ${number}`;

/**
 * Deletes all of the invoices with their documents and moves, or none. It tells how many corrections the tax office has yet
 * to be sent of the sales whose returns these were.
 */
export function removeInvoices(context: YearContext, type: InvoiceType, ids: number[]) {
  const find = (id: number) => findInvoice(context, type, id);
  const sales = new Set<number>();
  deleteTogether(context, ids, find, namedIn(context, type), (row) => {
    removeInvoice(context, row);
    if (row.returnOf) sales.add(row.returnOf);
  });
  const left = invoice.rows({ ...context, member: null }, [...sales]).values();
  return { waitingCorrections: [...left].reduce((all, row) => all + row.waitingCorrections, 0) };
}

function removeInvoice(context: YearContext, row: Invoice): void {
  refuseLateChange(context, row);
  refuse(row.paidAmount > 0 && 'Invoice-Has-Payment');
  const isDelivered = row.warehouseReceiptStatus !== WarehouseReceiptStatus.NoReceipt;
  refuse(context.year.useInventorySystem && isDelivered && 'Invoice-Has-WarehouseReceipt');
  refuse(row.covered && 'Invoice-In-Installment-Agreement');
  invoiceListeners.deleting.forEach((listener) => listener(context, row));
  refuseLessThanReturned(context, null, row);
  askFirst(context.query, () => {
    const returns = listed(context.language, returnsOf({ ...context, member: null }, row));
    return returns && textOf(context.language, 'Invoice-Leaves-Returns', row.number, returns);
  });
  const findLeftNumbers = watchNumbers(context, row);
  const followMarks = row.contact && watchMarks(context, row.id, [row.contact.id]);
  if (row.document) unpostWithStock(context, row.document.id);
  invoice.remove(context, [row.id]);
  askFirst(context.query, findLeftNumbers);
  followPrices(context, null, row);
  invoiceListeners.deleted.forEach((listener) => listener(context, row));
  followMarks?.();
}

yearReposting.listen((context) => {
  const sql = 'SELECT id FROM invoice WHERE year = ? AND status = ? ORDER BY dateTime, id';
  for (const { id } of context.db.all<{ id: number }>(sql, context.year.number, Approved)) {
    const row = invoice.get(context, id);
    postInvoice(context, { ...row, ...bookedPayee(context.db, row) });
  }
});
