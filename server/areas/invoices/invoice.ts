import {
  AccountType,
  InstallmentAgreementStatus,
  InstallmentPaymentMethod,
  InvoiceStatus,
  InvoiceType,
  ProductType,
  WarehouseReceiptStatus,
  TaxInvoiceStatus,
} from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { longestDescription, longestNote } from '../../../common/invoice-texts';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { findRate, round, sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { TaxInvoiceSubject } from '../../../common/tax-invoice';
import type { YearContext } from '../../http/calls';
import { notFound } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { product } from '../../kinds/product';
import { project } from '../../kinds/project';
import { addTrackingReliance, addUnitUse, linesWithUnits } from '../../kinds/tracking';
import { theBooks } from '../../kinds/warehouse';
import { paidOnAccount } from '../../ledger/owed';
import { attachable } from '../../records/attachable';
import {
  choice,
  day,
  figure,
  flag,
  lines,
  link,
  list,
  number,
  optionalNumber,
  reference,
  text,
  texts,
  unlimited,
  type ReadScope,
  type Row,
} from '../../records/fields';
import { oneOf } from '../../records/limits';
import type { Sql } from '../../records/query';
import { RecordKind } from '../../records/record-kind';
import { bookOnce, bookTables } from '../../store/book';
import type { Database } from '../../store/database';
import { homePrecision, precisionOf } from '../../store/business';
import { translators } from '../../texts';
import { addOrigin, document } from '../documents/document';
import { salesman } from '../masterdata/salesman';
import { wasGivenBackTo } from '../treasury/check';
import type { BookScope, WholeBooks } from '../treasury/money-lines';

const own = { own: true };
const workedOut = () => number(0, own);
const money = (label?: MessageKey) => number(0, { range: [0, 1e15], label });

/** The totals of an invoice, and of each of its lines, in the business's currency and as they were booked. */
const inHome = {
  homeAmount: workedOut(),
  homeDiscount: workedOut(),
  homeTax: workedOut(),
  homeCommission: workedOut(),
};

/** Who gets a price: its contact alone, whoever may see the price lists, or everybody. Each includes those before. */
export enum PriceFor {
  /** In lines from before this was kept. */
  Unknown,
  Contact,
  Lists,
  All,
}

const lineFields = {
  product: link(product),
  description: text(longestDescription),
  /** How many of `unit` were traded. */
  quantity: number(),
  unit: text(30),
  /** Whether it is that of a label or a serial number: what is scanned without one is then counted in the main unit. */
  unitGiven: flag(),
  unitPrice: number(),
  /** The price of a main unit as it was typed: the price of the line's unit may be rounded. 0 in lines from before this. */
  mainPrice: number(),
  /** Whether somebody has typed the price: a proposed or copied one says nothing of what the product costs now. */
  priceTyped: flag(),
  /** Whether it was typed in the invoice from which this was copied, or in another currency: no price list takes its place. */
  priceAgreed: flag(),
  ofLeftList: flag(),
  /** Who could buy at the price when the line was written (`rights.ts`). */
  priceFor: choice(PriceFor, PriceFor.Unknown, own),
  discountFormula: text(50, { label: 'Discount' }),
  discount: number(),
  /** The discount that the customer was granted before somebody else has changed the quantity, and on what; 0 otherwise. */
  grantedDiscount: workedOut(),
  grantedAmount: workedOut(),
  /** Whether somebody has typed the discount: one that came from a discount rule goes on following it. */
  discountTyped: flag(),
  tax: number(),
  /** Whether somebody has typed the tax as an amount, which stays when the line's quantity changes. */
  taxTyped: flag(),
  project: link(project),
  serialNumbers: texts(10_000, 200),
  /** Quantity times unit price. */
  amount: workedOut(),
  /** The amount less the discount, with the tax. */
  totalAmount: workedOut(),
  commission: workedOut(),
  /**
   * The percent that the salesman's own list gave for the product, or -1 where the invoice's holds; null in lines from
   * before this was kept.
   */
  commissionPercent: optionalNumber(own),
  /** How many of `unit` made a main unit when the line was written. */
  unitFactor: number(1, own),
  /** How many of the product's sub unit made one then, whatever `unit` is; 0 in lines from before this was kept. */
  subFactor: number(0, own),
  mainQuantity: workedOut(),
  ...inHome,
  /** What the line's goods are worth to the books: for a bill or purchase return, all that the line cost but tax. */
  homeValue: workedOut(),
  /** The same as the invoice's, the day only once that is approved: by these a product's latest line is found. */
  invoiceType: workedOut(),
  tradedOn: day(own),
};

/**
 * What a sale earned over the cost of its goods, or what a sales return took back of that; 0 for members who may not
 * see it.
 */
const profit = figure({
  sql: (id) => `ifnull((
    SELECT iif(invoiceType = ${InvoiceType.Sales}, 1, -1) * (homeAmount - homeDiscount + homeOther - (
      SELECT total(cost) FROM stockMove WHERE sourceId = sale.id AND +warehouseId = ${theBooks}) / ?)
    FROM invoice AS sale WHERE sale.id = ${id} AND ? AND status = ${InvoiceStatus.Approved}
      AND invoiceType IN (${InvoiceType.Sales}, ${InvoiceType.SalesReturn})), 0)`,
  values: ({ business, member }) => [
    10 ** currencyPrecision(business.currency),
    Number(!member || member.owner || member.permissions.has(Permission.Reports_36)),
  ],
  convert: (value, _, { business }) => round(value, currencyPrecision(business.currency)),
});

/** How many lines have goods that a warehouse must move. An invoice without any needs no warehouse receipt. */
const trackedLines = figure({
  sql: (id) => `(SELECT count(*) FROM "invoice.items" JOIN product ON product.id = productId
    WHERE ownerId = ${id} AND productType = ${ProductType.Product} AND trackQuantity)`,
  values: () => [],
});

/** SQL: whether the agreement `row` has taken on its invoices, which are no longer owed by themselves. */
export const takesOver = (row: string) => `(${row}.paidAmount > 0 OR ${row}.status IN (
  ${InstallmentAgreementStatus.InProgress}, ${InstallmentAgreementStatus.Settled}))`;

/** SQL: 1 for an invoice by which the contact owes us, -1 for one by which we owe the contact. */
export const sideOf = (row: string) =>
  `iif(${row}.invoiceType IN (${invoiceTypes.filter((type) => invoiceKinds[type].isPayment).join()}), -1, 1)`;

/** SQL: whether the agreement `row` was settled early: what was agreed upon then stands on the contact's account. */
const settledEarly = (row: string) => `(${row}.status = ${InstallmentAgreementStatus.Settled} AND ${row}.endedIn > 0)`;
/** SQL: the ids of the invoices of the agreements `agreed` for which a condition holds. */
const agreedInvoices = (condition: string) => `(SELECT invoiceId FROM "installmentAgreement.invoices"
  JOIN installmentAgreement AS agreed ON agreed.id = ownerId WHERE ${condition})`;

/** SQL: the ids of the invoices of the agreement `row`. */
const invoicesUnder = (row: string) =>
  `(SELECT invoiceId FROM "installmentAgreement.invoices" WHERE ownerId = ${row}.id)`;

/** SQL: the number of the newest year. */
const newestYear = '(SELECT number FROM financialYear ORDER BY startDate DESC LIMIT 1)';

/**
 * SQL: whether the invoice `row` stands on its contact's account with what earlier years have left unpaid: so does a return of
 * such goods. What is left of these follows from the account (`earlier-years.ts`).
 */
export const isOfEarlier = (row: string) => `(${row}.year <> ${newestYear} OR EXISTS (
  SELECT 1 FROM invoice AS sold WHERE sold.id = ${row}.returnOf AND sold.year <> ${row}.year
    AND sold.contactId = ${row}.contactId AND sold.remaining > 0))`;

/** SQL: whether the return `row` takes back goods of an agreement for which `which` holds. */
const isReturnUnder = (row: string, which: string) =>
  `(${row}.returnOf > 0 AND ${row}.returnOf IN ${agreedInvoices(`agreed.contactId = ${row}.contactId AND ${which}`)})`;

/** SQL: whether an agreement does without the money of the return `row`. */
const isLeftByAgreement = (row: string) =>
  isReturnUnder(row, `(${settledEarly('agreed')} OR ${takenOff('agreed')} > 0)`);

/** SQL: whether it takes that off its instalments, which ask for the rest. */
export const isUnderAgreement = (row: string) =>
  isReturnUnder(row, `${takesOver('agreed')} AND NOT ${settledEarly('agreed')}`);

/** SQL: what the instalments of a contact ask for that stand in his balance, which cheques don't. */
export const askedByAgreements = (contactId: string) => `(
  SELECT total(remainingAmount * (paymentMethod <> ${InstallmentPaymentMethod.Check}) + ${takenOff('agreed')})
  FROM installmentAgreement AS agreed
  WHERE contactId = ${contactId} AND ${takesOver('agreed')} AND NOT ${settledEarly('agreed')})`;

/**
 * SQL: what the contact owes beside what the newest year's invoices and the instalments leave open; below 0 for what is
 * owed to him. Returns of earlier years count like those of the newest one where an
 * agreement does without their money.
 */
export const owedBeside = (contactId: string) => `(
  SELECT round(
    ifnull((SELECT balance FROM recordBalance WHERE year = newest.number AND detailId = ${contactId} AND accountId = 0), 0)
      / pow(10, ${homePrecision})
    - (SELECT total(${sideOf('later')} * ${openOf('later').atHome}) FROM invoice AS later
      WHERE contactId = ${contactId} AND status = ${InvoiceStatus.Approved} AND remaining > 0
        AND (NOT ${isOfEarlier('later')} OR ${isLeftByAgreement('later')}))
    - ${askedByAgreements(contactId)}, ${homePrecision})
  FROM (SELECT ${newestYear} AS number) AS newest)`;

/** SQL: the unpaid invoices `other` of the contact of `own` that the newest year asks for, or those that earlier ones have left. */
const unpaid = (which: 'newest' | 'earlier') => `invoice AS other WHERE contactId = own.contactId
  AND status = ${InvoiceStatus.Approved} AND remaining > 0 AND ${which === 'newest' ? 'NOT' : ''} ${isOfEarlier('other')}`;

/** SQL: whether the return `back` came after the agreement `row` had ended; one that has waived nothing tells only the day. */
const cameAfter = (row: string) =>
  `iif(${row}.endDocumentId, back.id > ${row}.endDocumentId, back.dateTime >= ${row}.settledDate)`;

/**
 * SQL: whether the contact has paid what the agreement `row` was settled for, and those of his that were settled before, with
 * money or with goods that came back since. What he still owes is something else then.
 */
const settlementPaid = (row: string) => `(
  SELECT round(returned + (SELECT total(item.amount * currencyRate)
    FROM ${paidOnAccount(`${row}.contactId`, '0')} AND dateTime >= since), 4) >= round(asked, 4)
  FROM (SELECT min(settledDate) AS since, total(settledFor) AS asked,
      total(${allReturns(invoicesUnder('earlier'), cameAfter('earlier'))}) AS returned
    FROM installmentAgreement AS earlier WHERE contactId = ${row}.contactId AND ${settledEarly('earlier')}
      AND (settledDate, id) <= (${row}.settledDate, ${row}.id)))`;

/** SQL: whether the agreement `row` was settled early for an amount that its contact has yet to pay. */
export const awaitsSettlement = (row: string) =>
  `(${settledEarly(row)} AND ${row}.settledFor > 0 AND NOT ${settlementPaid(row)})`;

/** SQL: whether the invoice `row` stands on its contact's account as a vendor. */
export const isBought = (row: string) =>
  `(${row}.invoiceType IN (${invoiceTypes.filter((type) => !invoiceKinds[type].withCustomer).join()}))`;

/** SQL: the part of `owedBeside` that the contact of `own` owes as a vendor. */
const owedByVendor = () => `ifnull((
  SELECT balance / pow(10, ${homePrecision})
    - (SELECT total(${sideOf('other')} * ${openOf('other').atHome}) FROM ${unpaid('newest')} AND ${isBought('other')})
  FROM recordBalance JOIN account ON account.id = accountId
  WHERE year = ${newestYear} AND detailId = own.contactId AND accountType = ${AccountType.AccountsPayable}), 0)`;

/**
 * SQL: what has not come of the invoice `row` and isn't asked for by itself, for an instalment agreement covers it. A mark says
 * that it has come.
 */
const coveredRest = (row: string) =>
  `iif(${row}.covered AND NOT ${row}.markedPaid, max(${row}.totalAmount - ${row}.paidAmount, 0), 0)`;

/**
 * SQL: what the agreement over the invoice `row` has taken on, which is all that was owed then. If a receipt from before
 * goes, its money stands on the contact's account.
 */
const takenOn = (row: string) => `ifnull((
  SELECT max(ifnull(takenOn, loan)) FROM "installmentAgreement.invoices" JOIN installmentAgreement AS agreed ON agreed.id = ownerId
  WHERE invoiceId = ${row}.id AND ${takesOver('agreed')}), ${row}.totalAmount)`;
/** SQL: what the agreement doesn't ask for: the money of such a receipt, and what had come back before. */
const leftOnAccount = (row: string, more = '0') => `max(${coveredRest(row)} + ${more} - ${takenOn(row)}, 0)`;

const restFigure = (sql: string) =>
  figure({
    sql: (id) => `(SELECT ${sql} FROM invoice AS own WHERE own.id = ${id})`,
    values: () => [],
    convert: (value) => round(value, 4),
  });

/** SQL: what one unit of the money of the record `from` comes to in that of the invoice `to`. */
export const rateTo = (to: string, from: string) =>
  `rateBetween(${from}.currency, ${from}.currencyRate, ${to}.currency, ${to}.currencyRate)`;
/** SQL: an amount as somebody can pay it in the currency of the invoice `row`. */
const payable = (row: string, amount: string) => `round(${amount}, ${precisionOf(`${row}.currency`)})`;

/**
 * SQL: what the returns of the invoice `of` still leave to set off against it for the contact of `row`, those that pass
 * `which`. It is in the currency of `of`, whatever the goods came back in.
 */
export const openReturns = (of: string, row: string, which = '1') => `(
  SELECT total(max(back.totalAmount - back.paidAmount, 0) * ${rateTo(of, 'back')}) FROM invoice AS back
  WHERE back.returnOf = ${of}.id AND +back.contactId = ${row}.contactId
    AND back.status = ${InvoiceStatus.Approved} AND ${which})`;

/** SQL: the same for all returns of the invoices with some ids. */
const allReturns = (ids: string, which = '1') => `(
  SELECT total(${openReturns('goods', 'goods', which)}) FROM invoice AS goods WHERE id IN ${ids})`;

/** SQL: what `receipt` holds of a contact's money, without the cheques that were returned and are owed by him again. */
export const heldFor = (contactId: string) => `max(0,
  (SELECT total(amount) FROM "receipt.items" WHERE ownerId = receipt.id AND contactId = ${contactId})
  - (SELECT total(given.amount) FROM "receipt.transactions" JOIN "check" AS given ON given.id = checkId
    WHERE ownerId = receipt.id AND ${wasGivenBackTo(contactId, 'given')}))`;

/** SQL: how much money came by name for the invoice `row` of an earlier year, by the receipts that pass `which`. */
export const namedFor = (row: string, which = '1') => `(
  SELECT total(${heldFor(`${row}.contactId`)} * ${rateTo(row, 'receipt')}) FROM receipt
  WHERE earlierInvoice = ${row}.id AND ${which})`;

/**
 * SQL: what the money for the invoice `row` has left open for its returns to be set off against. Its mark says that what was
 * asked for has come: nobody has paid for the goods that were back by then.
 */
const openBesideReturns = (row: string, named = '0') =>
  `min(iif(${row}.markedPaid, ${row}.setOff, 9e99), ${row}.totalAmount - ${row}.paidAmount - ${named})`;

/**
 * SQL: what the agreement `row` has never asked for of its invoices. What came back before it was taken off its loan. Below
 * zero, more money has come for them by themselves than was known then.
 */
const besideLoan = (
  row: string,
) => `(SELECT iif(count(*), total(max(${openBesideReturns('goods', namedFor('goods'))}, 0)) - ${row}.loan, 0)
  FROM invoice AS goods WHERE id IN ${invoicesUnder(row)})`;

/** SQL: what the returns of its goods, and such money, have to take off the instalments of the agreement `row`. */
export const returnedUnder = (row: string) => `(${allReturns(invoicesUnder(row))} - ${besideLoan(row)})`;

/** SQL: what they have taken off in all, its loan and its instalments together. */
const takenOff = (row: string) =>
  `max(0, min(${allReturns(invoicesUnder(row))}, ${row}.returned + ${besideLoan(row)}))`;

/**
 * SQL: what the agreement over the invoice `sold` leaves for its return `row` to be set off against, after the earlier
 * ones: what returns have taken off it, or what its early settlement has left on the contact's account.
 */
const takenByAgreement = (sold: string, row: string) => {
  const earlier = `back.id < ${row}.id`;
  return `(SELECT iif(${settledEarly('taker')},
      ${owedBeside('taker.contactId')}
        - ${allReturns(agreedInvoices(`agreed.contactId = taker.contactId AND ${settledEarly('agreed')}`), earlier)},
      ${takenOff('taker')} - ${allReturns(invoicesUnder('taker'), earlier)})
    FROM installmentAgreement AS taker JOIN "installmentAgreement.invoices" ON ownerId = taker.id
    WHERE invoiceId = ${sold}.id AND ${takesOver('taker')})`;
};

/**
 * What no agreement and no return asks for of an invoice that an agreement covers: it stands on the contact's account. With
 * `leaving`, as it will be once so much of its money is gone.
 */
export const unaskedOf = (db: Database, id: number, leaving = 0): number =>
  db.get<{ unasked: number }>(
    `SELECT round(${leftOnAccount('own', '?')} - ${openReturns('own', 'own')}, 4) AS unasked
     FROM invoice AS own WHERE id = ?`,
    leaving,
    id,
  )?.unasked ?? 0;

/** SQL: what the approved returns of the invoice `row` add up to; null where it has none. */
const returnedOf = (row: string) => `(SELECT sum(back.totalAmount * ${rateTo(row, 'back')}) FROM invoice AS back
  WHERE back.returnOf = ${row}.id AND back.status = ${InvoiceStatus.Approved})`;

/**
 * SQL: what the invoice `row` and its returns take off each other's rest, until it is paid out. The first returns go first.
 * `byAgreement` is what an agreement that covers the invoice `sold` leaves for its return.
 */
const setOffOf = (row: string, byAgreement: string) => `max(0, min(${row}.remaining, iif(${row}.returnOf > 0,
  ifnull((SELECT ${payable(
    row,
    `${rateTo(row, 'sold')} * iif(sold.covered, ${byAgreement},
      ${openBesideReturns('sold')} - ${openReturns('sold', row, `back.id < ${row}.id`)})`,
  )} FROM invoice AS sold
    WHERE sold.id = ${row}.returnOf AND sold.contactId = ${row}.contactId), 0),
  ${payable(row, openReturns(row, row))})))`;

/**
 * SQL: what the invoice `row` leaves open on its contact's account beside its returns, and what that is at home. What
 * agreements do without is left in.
 */
export const openOf = (row: string) => {
  const setOff = setOffOf(row, '0');
  return {
    amount: `(${row}.remaining - ${setOff})`,
    atHome: `(${atHome(row).remaining} - ${setOff} * ${row}.currencyRate)`,
  };
};

/** SQL: whether only the mark tells that the goods of the invoice `row` came back: then all did. */
export const isMarkedReturned = (row: string) =>
  `(${row}.returned AND ${row}.returnOf IS NULL AND ${returnedOf(row)} IS NULL)`;

/**
 * SQL: what the receipts and returns of the invoice `row` have left of it. What its contact has to get back for returned goods
 * is taken off `remaining`. So nothing is left to pay out of a return either where the contact has kept that from what he paid.
 */
export const leftByRecords = (row: string) => `(${row}.remaining
  - iif(${isMarkedReturned(row)}, max(0, ${row}.remaining), ${setOffOf(row, takenByAgreement('sold', row))}))`;

/** SQL: what the records of earlier years leave to ask the contact of `own` for, on the same side and in the same money. */
const leftByEarlier = () => `(
  SELECT total(${leftByRecords('other')} * ${rateTo('own', 'other')}) * own.currencyRate
  FROM ${unpaid('earlier')} AND ${sideOf('other')} = ${sideOf('own')} AND isFixedPair(currency, own.currency))`;

/** SQL: a figure that `earlier-years.ts` tells of the invoice `row`; null where its records alone tell what is left. */
const ofEarlier = (row: string, figure: 'left' | 'paidSince') =>
  `iif(${row}.remaining > 0 AND ${row}.status = ${InvoiceStatus.Approved} AND (${row}.returnOf > 0 OR ${row}.year <> ${newestYear}),
    json_extract(leftOfEarlier(${row}.contactId), '$."' || ${row}.id || '".${figure}'), NULL)`;

/**
 * SQL: what is still asked for of the invoice `row`, of whatever year. It is unpaid or late only while that is above 0, and all
 * that tells of it, or asks for money, goes by this.
 */
export const toPayOf = (row: string) => `ifnull(${ofEarlier(row, 'left')}, ${leftByRecords(row)})`;

/** SQL: what has come of the invoice `row` through its contact's account since its year was closed. */
const paidSinceOf = (row: string) => `ifnull(${ofEarlier(row, 'paidSince')}, 0)`;

/** SQL: how much of the invoice `row` counts as paid. One that was marked as paid by hand need not have receipts. */
const settled = (row: string) => `iif(${row}.markedPaid, ${row}.totalAmount, ${row}.paidAmount)`;

/**
 * SQL: the same three parts of the invoice `row` in the business's currency. Together they are what was booked for it:
 * rounded each by itself, or not at all, they would miss it by a cent.
 */
export const atHome = (row: string) => {
  const paid = `iif(${settled(row)} = ${row}.totalAmount, ${row}.homeTotal,
    round(${settled(row)} * ${row}.currencyRate, ${homePrecision}))`;
  const open = (part: string) => `iif(${part} = 0, 0, round(${row}.homeTotal - ${paid}, ${homePrecision}))`;
  return { paid, remaining: open(`${row}.remaining`), byInstallments: open(coveredRest(row)) };
};

/**
 * SQL: the same for what tells what is still asked for: what has come since the invoice's year was closed counts as paid, and
 * what returned goods take off the rest stands by itself.
 */
export const settledAtHome = (row: string) => {
  const { paid, remaining, byInstallments } = atHome(row);
  const [toPay, since] = [toPayOf(row), paidSinceOf(row)];
  const asked = `iif(${toPay} = ${row}.remaining, ${remaining}, round(${toPay} * ${row}.currencyRate, ${homePrecision}))`;
  const paidSince = `(CASE ${since} WHEN 0 THEN 0 WHEN round(${row}.remaining - ${toPay}, 4) THEN ${remaining} - ${asked}
    ELSE round(${since} * ${row}.currencyRate, ${homePrecision}) END)`;
  return {
    paid: `(${paid} + ${paidSince})`,
    paidSince,
    byInstallments,
    returned: `round(${remaining} - ${asked} - ${paidSince}, ${homePrecision})`,
    remaining: asked,
  };
};

/**
 * How much of what an invoice or an instalment asks for is still owed beside the money on its contact's account, from 1
 * down to 0. `contactId` is his id as SQL, for the record with the id `id`.
 */
export const owedPart = (contactId: (id: string) => string) =>
  figure({
    sql: (id) => `ifnull(json_extract(owedParts(${contactId(id)}), '$."' || ${id} || '"'), 1)`,
    values: () => [],
    isSlow: true,
  });

const fields = {
  year: workedOut(),
  invoiceType: choice(InvoiceType, InvoiceType.Sales, own),
  status: choice(InvoiceStatus, InvoiceStatus.Draft, { own: true, decided: true }),
  number: text(20, { sortedBy: 'numberValue' }),
  /** The number as a figure, so that lists sort by it; 0 if it isn't all digits. */
  numberValue: workedOut(),
  dateTime: day({ required: true, label: 'Date' }),
  dueDate: day(),
  reference: text(100),
  /** The invoice that a return takes back; 0 for none. It follows a corrected reference (`returns.ts`). */
  returnOf: reference('invoice', { fixed: true, loose: true }),
  contact: link(contact),
  /** The contact's name as this invoice prints it. */
  contactTitle: text(200, { label: 'Title' }),
  note: text(longestNote),
  project: link(project),
  salesman: link(salesman),
  salesmanPercent: number(0, { range: [0, 100], label: 'Salesman-Percent' }),
  /**
   * What the salesman's terms leave out of the amounts of which he gets a percent: 1 for discounts, 2 for additions and
   * deductions, 3 for both; null in invoices from before this was kept.
   */
  commissionWithout: optionalNumber(own),
  /** Who is owed the commission, and the account that bears it; 0 while it isn't booked. */
  commissionContact: reference('contact', own),
  commissionAccount: reference('account', own),
  currency: text(3),
  currencyRate: number(),
  items: lines(lineFields),
  /** The title of the price list by which it was written, "Sales-Price" for none; empty where that isn't known. */
  priceList: text(100, { label: 'Price-List' }),
  /** 1 when tax was turned off for the whole invoice; null in invoices from before this was kept. */
  withoutTax: optionalNumber({ range: [0, 1], whole: true }),
  /** Whether the discounts of the lines are shares of one amount that the whole invoice was granted. */
  sharesDiscount: flag(),
  freight: money(),
  /** Who carries the goods of a sale and is owed the freight. */
  freightContact: link(contact, { closes: false }),
  others: list({ title: text(200), amount: money(), add: flag(true) }, 100),

  // These totals are in the invoice's currency.
  amount: workedOut(),
  discount: workedOut(),
  tax: workedOut(),
  totalAmount: workedOut(),
  commission: workedOut(),
  paidAmount: workedOut(),
  /** What is left to be paid; below zero when more was paid than owed. */
  remaining: workedOut(),
  toPay: restFigure(toPayOf('own')),
  paidSince: restFigure(paidSinceOf('own')),
  /** The part that an instalment agreement has taken on, and what it doesn't ask for of the rest. */
  byInstallments: restFigure(`min(${coveredRest('own')}, ${takenOn('own')})`),
  onAccount: restFigure(leftOnAccount('own')),
  /** The number of the instalment agreement that runs on the invoice; 0 for none. */
  runningAgreement: figure({
    sql: (id) => `ifnull((SELECT number FROM "installmentAgreement.invoices" JOIN installmentAgreement AS own
      ON own.id = ownerId WHERE invoiceId = ${id} AND own.status = ${InstallmentAgreementStatus.InProgress}), 0)`,
    values: () => [],
  }),
  /**
   * Whether an agreement still asks for instalments of the invoice, or its contact for what it was settled for: he owes more
   * as a customer than other invoices ask for, and has not paid that much on account.
   */
  awaitsInstallments: figure({
    sql: (id) => `EXISTS (SELECT 1 FROM "installmentAgreement.invoices" JOIN installmentAgreement AS agreed
      ON agreed.id = ownerId JOIN invoice AS own ON own.id = invoiceId
      WHERE invoiceId = ${id} AND own.covered AND (agreed.remainingAmount > 0
        OR ${awaitsSettlement('agreed')} AND
          round(${owedBeside('own.contactId')} - ${owedByVendor()} - ${leftByEarlier()}, ${homePrecision}) > 0))`,
    values: () => [],
  }),
  ...inHome,
  /** The other additions less the deductions, in the business's currency. */
  homeOther: workedOut(),
  homeTotal: workedOut(),
  mainQuantity: workedOut(),
  profit,

  /** An approved invoice has nothing left to be paid: its receipts cover it, or one of the next two members says so. */
  paid: flag(false, own),
  markedPaid: flag(false, own),
  /** What was set off between the invoice and its returns when it was marked as paid; null where that isn't known. */
  setOff: optionalNumber(own),
  /** The receipt or payment of a later year that the mark is about; 0 for none. Without its money the mark goes. */
  settledBy: workedOut(),
  covered: flag(false, own),
  sent: flag(false, own),
  returned: flag(false, own),
  /** 1 where returns have brought all of it back. The mark tells that only where there are none. */
  allReturned: figure({
    sql: (id) =>
      `(SELECT ifnull(${payable('own', returnedOf('own'))} >= totalAmount, returned) FROM invoice AS own WHERE own.id = ${id})`,
    values: () => [],
  }),
  /** Marks an invoice that came through the business's API key; empty for all others. */
  tag: text(20, own),
  /** The invoice that was made of a draft when it was approved, where drafts stay beside; 0 for none. */
  approvedAs: reference('invoice', { own: true, loose: true }),
  /** The draft of which it was made there; 0 for none. Whoever has that open goes on with it after it was deleted. */
  draftId: workedOut(),
  draftNumber: text(20, own),
  /** When it was approved, in milliseconds: the time that is allowed for editing begins then. */
  approvedAt: workedOut(),
  document: link(document, { own: true, loose: true }),
  // These are kept up to date by the warehouse receipts and the tax office's records.
  warehouseReceiptStatus: choice(WarehouseReceiptStatus, WarehouseReceiptStatus.NoReceipt, own),
  trackedLines,
  owedPart: owedPart((id) => `(SELECT contactId FROM invoice WHERE id = ${id})`),
  inTaxCollect: flag(false, own),
  taxId: text(50, own),
  /** The day on which it was sent to the tax office. */
  taxDate: day(own),
  /** How many corrections the tax office has yet to be sent of the sale, or of that which a return takes back. */
  waitingCorrections: figure({
    sql: (id) => `(SELECT count(*) FROM taxInvoice AS own
      WHERE (invoiceId = ${id} OR sale IN (${id}, (SELECT returnOf FROM invoice WHERE id = ${id})))
        AND status IN (${TaxInvoiceStatus.NotSend}, ${TaxInvoiceStatus.Error})
        AND (subject <> ${TaxInvoiceSubject.Main} OR EXISTS (SELECT 1 FROM taxInvoice AS told
          WHERE told.sale = own.sale AND told.status IN (${TaxInvoiceStatus.Sent}, ${TaxInvoiceStatus.Completed}))))`,
    values: () => [],
  }),
};

/** What `numberValue` holds for a number. */
export const valueOfNumber = (number: string) => (/^\d{1,15}$/.test(number) ? Number(number) : 0);

export type Invoice = Row<typeof fields>;
export type InvoiceLine = Invoice['items'][number];

/** Sales, purchases, both returns and wastage. `save.ts` writes them; each type has its own rights. */
export const invoice = new RecordKind('invoice', {
  rights: { view: null, save: null, delete: null },
  notFound: 'Invoice-Not-Found',
  fields,
  yearly: true,
  logAs: ({ invoiceType }) => InvoiceType[invoiceType],
  limit: (member) =>
    joinFilters(
      ...invoiceTypes
        .filter((type) => member.permissions.has(invoiceKinds[type].rights.limit))
        .map((type): Filter => [['invoiceType', '<>', type], 'or', ['createdBy', '=', member.userId]]),
    ),
  viewable: (can) => {
    const types = invoiceTypes.filter((type) => can(invoiceKinds[type].rights.view));
    return types.length < invoiceTypes.length ? oneOf(types.map((type) => ['invoiceType', '=', type])) : null;
  },
  indexes: [
    // Lists read this index alone, whatever tab, address or search narrows them.
    [
      'year',
      'invoiceType',
      'numberValue',
      'status',
      'paid',
      'returned',
      'dateTime',
      'contact',
      'project',
      'number',
      'contactTitle',
    ],
    ['year', 'invoiceType', 'status', 'dateTime', 'homeTotal'],
    ['year', 'invoiceType', 'status', 'paid', 'returned', 'dueDate'],
    ['year', 'invoiceType', 'tag'],
  ],
});

/** The condition on `t` for the invoices between two days, whatever financial years these lie in. */
export function datedBetween(reader: ReadScope, start: string, end: string, ...filters: (Filter | null)[]): Sql {
  const years = reader.db.all<{ number: number }>(
    'SELECT number FROM financialYear WHERE startDate <= ? AND endDate >= ?',
    end,
    start,
  );
  return invoice.where(
    { ...reader, year: null },
    joinFilters(
      oneOf(years.map(({ number }) => ['year', '=', number])),
      ['dateTime', 'between', [start, end]],
      ...filters,
    ),
  );
}
bookTables('CREATE INDEX IF NOT EXISTS invoiceSettledBy ON invoice (settledBy) WHERE settledBy > 0');
// Marks from before `setOff` was kept: the log tells which returns had been entered by then.
bookOnce('set off returns marked as paid', (db) => {
  const told = Object.values(translators).map((one) => `sale.number || ' - ${one.translate('Mark-As-Paid')}'`);
  const marked = `(SELECT max(id) FROM actionLog WHERE recordId = sale.id AND description IN (${told.join()}))`;
  const earlier = `(SELECT min(id) FROM actionLog WHERE recordId = back.id) < ${marked}`;
  db.exec(`UPDATE invoice AS sale
    SET setOff = max(0, min(totalAmount - paidAmount, ${payable('sale', openReturns('sale', 'sale', earlier))}))
    WHERE markedPaid AND setOff IS NULL AND id IN (SELECT returnOf FROM invoice WHERE returnOf > 0)`);
});
bookTables('CREATE INDEX IF NOT EXISTS lineTraded ON "invoice.items" (productId, invoiceType, tradedOn, ownerId)');

attachable(invoice, {
  type: 'Invoice',
  noteKey: 'invoice-',
  by: 'id',
  folder: ({ invoiceType }) => InvoiceType[invoiceType],
});
for (const invoiceType of invoiceTypes) {
  addOrigin(invoiceKinds[invoiceType].documentType, invoice, (_, id) => ({ type: 'invoice', id, invoiceType }));
}
addTrackingReliance((db, year, productId) =>
  db.get(
    `SELECT 1 FROM "invoice.items" JOIN invoice ON invoice.id = ownerId
     WHERE productId = ? AND tradedOn IS NOT NULL AND +year = ?`,
    productId,
    year,
  ),
);
linesWithUnits.push('invoice.items');
addUnitUse((db, productId, unit, asMain) =>
  db.get(
    `SELECT 1 FROM "invoice.items"
     WHERE productId = ? AND tradedOn IS NOT NULL AND unit = ? AND (unitFactor = 1) = ?`,
    productId,
    unit,
    Number(asMain),
  ),
);

/** An invoice of the open year with its lines; an invoice of another type is not found. */
export function findInvoice(scope: ReadScope, type: InvoiceType, id: number): Invoice {
  const row = invoice.get(scope, id);
  if (row.invoiceType !== type) throw notFound(invoice.description.notFound);
  return row;
}

type Settlement = Pick<Invoice, 'paidAmount' | 'markedPaid' | 'covered'>;

/** What is left to be paid of an invoice. Nobody pays for wastage. */
export function restOf(row: Settlement & Pick<Invoice, 'invoiceType' | 'status' | 'currency' | 'totalAmount'>) {
  if (!invoiceKinds[row.invoiceType].isTraded) return { remaining: 0, paid: false };
  const rest = sum([row.totalAmount, -row.paidAmount], currencyPrecision(row.currency));
  const remaining = row.markedPaid || row.covered ? 0 : rest;
  return { remaining, paid: row.status === InvoiceStatus.Approved && remaining <= 0 };
}

/** The invoice without its mark, once that no longer says that all was paid: the total has grown since `old`. */
export function withoutOldMark(row: Invoice, old: Invoice | null): Invoice {
  const rate = old ? (findRate(old.currency, row.currency) ?? 0) : 0;
  const before = (amount = 0) => round(amount * rate, currencyPrecision(row.currency));
  const markedPaid = row.markedPaid && row.totalAmount <= before(old?.totalAmount);
  const setOff = row.setOff && before(row.setOff);
  return { ...row, markedPaid, setOff, ...restOf({ ...row, markedPaid }) };
}

/** Changes what settles an invoice, of whatever year, and works out `remaining` and `paid` anew. */
export function settle(
  { db }: Pick<ReadScope, 'db'>,
  id: number,
  changes: Partial<Settlement & Pick<Invoice, 'setOff' | 'settledBy'>>,
): void {
  const stored = db.get<Parameters<typeof restOf>[0]>(
    'SELECT invoiceType, status, currency, totalAmount, paidAmount, markedPaid, covered FROM invoice WHERE id = ?',
    id,
  )!;
  invoice.update(db, id, { ...changes, ...restOf({ ...stored, ...changes }) });
}

/**
 * The scope for a new record that comes from an invoice which the member sees, as a payment or a return: it belongs to the
 * same projects and partners, though a member may be kept from choosing them.
 */
export function comingFrom<S extends ReadScope>(scope: S, invoiceId: unknown): S {
  const id = Number(invoiceId) || 0;
  if (id <= 0 || !invoice.seen({ ...scope, year: null }, [id]).has(id)) return scope;
  const named = scope.db.all<{ id: number }>(
    `SELECT projectId AS id FROM invoice WHERE id = ?1 UNION SELECT freightContactId FROM invoice WHERE id = ?1
     UNION SELECT salesmanId FROM invoice WHERE id = ?1 UNION SELECT projectId FROM "invoice.items" WHERE ownerId = ?1`,
    id,
  );
  return { ...scope, brought: new Set(named.map((one) => one.id)) };
}

/** How much the papers of an invoice call paid: the same as `settled`. */
export const paidOf = (row: Invoice): number => (row.markedPaid ? row.totalAmount : row.paidAmount);

/** What the total of an invoice is lowered by beside the discounts of its lines. */
export const deductionsOf = ({ others }: Pick<Invoice, 'others'>): number =>
  others.reduce((total, { amount, add }) => (add ? total : total + amount), 0);

/** What the contact still owes of an invoice beside the money on his account. */
export function owedOf(scope: ReadScope, row: Invoice): number {
  const { owedPart } = invoice.briefs(scope, [row.id], ['owedPart']).get(row.id)!;
  return Math.max(round(row.toPay * owedPart, currencyPrecision(row.currency)), 0);
}

/** Takes over what has come of an invoice, of whatever year: the sum of its receipts or payments, or a mark. */
export function setPaid(scope: BookScope, id: number, changes: Parameters<typeof settle>[2]): void {
  settle(scope, id, changes);
  tellSettled(scope, id);
}

export const tellSettled = (scope: BookScope, id: number): void =>
  invoiceListeners.settled.forEach((listener) => listener(unlimited(scope), id));

/**
 * Other areas enter here what they do after an invoice was saved, or before or after it is deleted, in the same transaction.
 * They may refuse. `sent` is the request, in which an editor may tell them more than the invoice.
 */
export const invoiceListeners = {
  saved: [] as ((context: YearContext, row: Invoice, old: Invoice | null, sent: Record<string, unknown>) => void)[],
  deleting: [] as ((context: YearContext, row: Invoice) => void)[],
  deleted: [] as ((context: YearContext, row: Invoice) => void)[],
  /** What they do once another sum has come of an invoice, in the same transaction. */
  settled: [] as ((scope: WholeBooks, id: number) => void)[],
};
