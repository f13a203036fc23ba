import { CheckStatus, InvoiceStatus, TransactionType } from '../../../common/enums';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { findRate, isFixedPair, moneyOf, round } from '../../../common/money';
import { atRateOfDay } from '../../ledger/entered-rates';
import { type Asked, lastOnAccount, openByAccount } from '../../ledger/owed';
import type { ReadScope } from '../../records/fields';
import { contactFigures } from '../../records/unchanged';
import { yearDeleting } from '../../records/year-events';
import { homeCurrency, homePrecision, precisionOf } from '../../store/business';
import type { Database } from '../../store/database';
import { checkMoved } from '../treasury/check';
import type { BookScope } from '../treasury/money-lines';
import {
  askedByAgreements,
  heldFor,
  type Invoice,
  isBought,
  isMarkedReturned,
  isOfEarlier,
  isUnderAgreement,
  leftByRecords,
  namedFor,
  openOf,
  openReturns,
  rateTo,
  setPaid,
  sideOf,
  tellSettled,
} from './invoice';

/*
 * What is left of the invoices that earlier years have left unpaid. Their debts came along in the contacts' balances, where
 * ordinary receipts and payments settle them, and so do the returns of such goods. Only here is it told from a balance how
 * much of each is still owed: whoever asks for `toPay` of an invoice is told this.
 */

/** An invoice, and where it stands on its contact's account. */
interface Claim {
  id: number;
  currency: string;
  currencyRate: number;
  /** 1 for one by which the contact owes us, -1 for one by which we owe him. */
  side: number;
  /** 1 where he does as a vendor. */
  isBought: number;
}

interface Unpaid extends Claim {
  isReturn: number;
  remaining: number;
  /** The most that can be left of it: what is paid for goods that are back already is to be given back as well. */
  most: number;
  /** How much money came for it by name. */
  named: number;
  /** How much of a return's money an agreement does without: that is taken off the instalments. */
  byAgreement: number;
}

const claimOf = (row: string) =>
  `${row}.id, ${row}.currency, ${row}.currencyRate, ${sideOf(row)} AS side, ${isBought(row)} AS isBought`;
const unpaid = `invoice AS own WHERE own.contactId = ? AND own.status = ${InvoiceStatus.Approved} AND own.remaining > 0`;

/** What is left of an invoice beside the money that came for it, whatever else its contact owes. */
const unnamedOf = ({ most, named }: Unpaid) => Math.max(most - named, 0);

/** The last due ones come first, for they are paid last. */
const unpaidOfEarlier = `SELECT ${claimOf('own')}, ${sideOf('own')} > 0 = ${isBought('own')} AS isReturn, remaining,
    iif(EXISTS (SELECT 1 FROM invoice AS sold WHERE sold.id = own.returnOf AND sold.contactId = own.contactId
      AND sold.remaining > 0), remaining, ${leftByRecords('own')}) AS most,
    ${namedFor('own')} AS named,
    iif(${isUnderAgreement('own')}, remaining - ${leftByRecords('own')}, 0) AS byAgreement
  FROM ${unpaid} AND ${isOfEarlier('own')} AND NOT ${isMarkedReturned('own')}
  ORDER BY ifnull(dueDate, dateTime) DESC, id DESC`;
/** Those that a mark alone calls returned are with them: their price stands on the account, though nobody asks for it. */
const unpaidOfNewest = `SELECT ${claimOf('own')}, own.documentId,
    iif(${isUnderAgreement('own')} OR ${isMarkedReturned('own')}, ${openOf('own').amount}, ${leftByRecords('own')}) AS amount
  FROM ${unpaid} AND (NOT ${isOfEarlier('own')} OR ${isMarkedReturned('own')})`;

/** Sums of amounts by where they stand on a contact's account: in which money, as what, and on which side, if that counts. */
class Sums {
  private readonly sums = new Map<string, number>();

  constructor(private readonly home: string) {}

  add(place: Place, amount: number): void {
    this.sums.set(this.key(place), this.of(place, 1) + amount * this.unit(place));
  }

  /** The sum in the currency of the place. Rials and tomans are one money. */
  of(place: Place, unit = this.unit(place)): number {
    return (this.sums.get(this.key(place)) ?? 0) / unit;
  }

  private readonly key = ({ currency, isBought, side = 0 }: Place) => `${moneyOf(currency)} ${isBought} ${side}`;
  private readonly unit = ({ currency, currencyRate }: Place) =>
    isFixedPair(currency, this.home) ? currencyRate : findRate(currency, moneyOf(currency))!;
}
type Place = Omit<Claim, 'id' | 'side'> & { side?: number };

/** What earlier years have left on a contact's account. */
class EarlierYears {
  private readonly unpaid: Unpaid[];
  private readonly currencies: string[];
  private readonly asked: Sums;
  private readonly askedByNewest: Sums;
  /** What he owes beside what the newest year asks for. */
  private readonly owed: Sums;

  constructor(
    private readonly db: Database,
    private readonly contactId: number,
    private readonly home = homeCurrency(db),
  ) {
    [this.asked, this.askedByNewest, this.owed] = [new Sums(home), new Sums(home), new Sums(home)];
    this.unpaid = db.all<Unpaid>(unpaidOfEarlier, contactId);
    for (const one of this.unpaid) {
      this.owed.add({ ...one, side: 0 }, -one.side * one.byAgreement);
      this.asked.add(one, unnamedOf(one));
    }
    const ofNewest = db.all<Claim & Asked>(unpaidOfNewest, contactId);
    for (const one of ofNewest) this.askedByNewest.add(one, one.amount);
    const open = openByAccount(db, contactId, ofNewest);
    this.currencies = [...new Set(open.map(({ currency }) => currency))];
    for (const { amount, ...place } of open) this.owed.add({ ...place, currencyRate: 1 }, amount);
    const byAgreements = db.get<{ asked: number }>(`SELECT ${askedByAgreements('?')} AS asked`, contactId)!.asked;
    this.owed.add({ currency: home, currencyRate: 1, isBought: 0 }, -byAgreements);
  }

  /**
   * What is owed on the side of an invoice, in its currency. What invoices of earlier years ask for on his other account neither
   * pays it nor adds to it; only money beyond that does. Money pays its own currency first, so of others only what was paid too
   * much in them counts.
   */
  owedFor(own: Claim): number {
    const [here, there] = [own.isBought, 1 - own.isBought].map((isBought) => ({ ...own, isBought, side: 0 }));
    const elsewhere = this.owed.of(there);
    const side = Math.sign(elsewhere);
    const beyond = side * Math.max(Math.abs(elsewhere) - this.asked.of({ ...there, side }), 0);
    const others = this.currencies.filter((currency) => !isFixedPair(currency, own.currency));
    const overpaid = others.map((currency) => {
      const amount = Math.min(own.side * this.owed.of({ ...here, currency, currencyRate: 1 }), 0);
      return amount && (amount * this.paymentRate(currency, own.side)) / own.currencyRate;
    });
    return overpaid.reduce((all, amount) => all + amount, own.side * (this.owed.of(here) + beyond));
  }

  /** The latest rate at which money in a currency has paid something on a side of the account. */
  private paymentRate(currency: string, side: number): number {
    if (currency === this.home) return 1;
    const type = side > 0 ? TransactionType.Credit : TransactionType.Debit;
    const found = this.db.get<{ rate: number }>(
      `SELECT amount / pow(10, ${homePrecision}) / currencyAmount * pow(10, ${precisionOf('line.currency')}) AS rate
       FROM journalLine AS line JOIN document ON document.id = documentId
       WHERE detailId = ? AND line.currency = ? AND currencyAmount > 0 AND line.type = ?
       ORDER BY document.type IN (${atRateOfDay.join()}) DESC, dateTime DESC, documentId DESC LIMIT 1`,
      this.contactId,
      currency,
      type,
    );
    return found?.rate ?? 0;
  }

  /** What he owes on the side of an invoice that none of the earlier years asks for, in its currency. */
  unaskedFor(own: Claim): number {
    return round(this.owedFor(own) - this.asked.of(own), currencyPrecision(own.currency));
  }

  /** What is left of each invoice, and how much of it has come through the account. */
  get rests(): Record<number, { left: number; paidSince: number }> {
    const [paidLater, money] = [new Sums(this.home), new Sums(this.home)];
    const rests = this.unpaid.map((one) => {
      const { isReturn, most, remaining } = one;
      const unnamed = unnamedOf(one);
      // Returned goods are paid out only as far as he owes nothing for newer ones.
      const kept = isReturn ? this.askedByNewest.of({ ...one, side: -one.side }) : 0;
      const owed = this.owedFor(one) - paidLater.of(one) - kept;
      const left = round(Math.min(Math.max(owed, 0), unnamed), currencyPrecision(one.currency));
      paidLater.add(one, unnamed);
      // What returns have settled of the others was no money.
      const settled = (isReturn ? most : remaining) - left;
      money.add({ ...one, side: 0 }, isReturn ? -settled : settled);
      return { ...one, left, settled };
    });
    const told = rests.reverse().map((one) => {
      const { id, left, settled, isReturn, currency } = one;
      const came = money.of({ ...one, side: 0 }) * (isReturn ? -1 : 1);
      const paidSince = round(Math.min(Math.max(came, 0), settled), currencyPrecision(currency));
      money.add({ ...one, side: 0 }, isReturn ? paidSince : -paidSince);
      return [id, { left, paidSince }];
    });
    return Object.fromEntries(told);
  }
}

contactFigures('leftOfEarlier', (db, contactId) => new EarlierYears(db, contactId).rests);

/**
 * The receipt or payment that a mark as paid is about, where nobody names one: the last of the money on the contact's account,
 * if that has paid the invoice; 0 for none.
 */
export function settlingOf(scope: ReadScope, { markedPaid, settledBy, invoiceType, contact, ...row }: Invoice): number {
  if (markedPaid) return settledBy;
  const isPaid = row.paidSince > 0 && row.toPay <= 0;
  return isPaid ? lastOnAccount(scope, contact!.id, invoiceKinds[invoiceType].isPayment) : 0;
}

/** SQL: what other money than that which came by name has paid of the invoice `row`, beside its returns. */
const restBeside = (row: string, which?: string) =>
  `max(round(${row}.totalAmount - ${row}.paidAmount - ${openReturns(row, row)} - ${namedFor(row, which)}, 4), 0)`;

/** An invoice of an earlier year that a receipt or payment has marked as paid, and what was open of it by then. */
export type MarkedInvoice = Pick<Invoice, 'id' | 'currency' | 'currencyRate'> & { contactId: number; rest: number };

/** Takes back the marks that a receipt or payment has given to invoices of earlier years, unless it still pays them. */
export function followSettling(
  scope: BookScope,
  receiptId: number,
  isPaid: (row: MarkedInvoice) => boolean = () => false,
): void {
  const settled = scope.db.all<MarkedInvoice>(
    `SELECT id, contactId, currency, currencyRate, ${restBeside('own', 'receipt.id <> own.settledBy')} AS rest
     FROM invoice AS own WHERE settledBy = ? AND settledBy > 0`,
    receiptId,
  );
  for (const row of settled) if (!isPaid(row)) takeBackMark(scope, row.id);
}

/** Whether the money that came by name has paid an invoice, or did so together with the receipt which its mark is about. */
const isPaidByOwn = (db: Database, id: number) =>
  !!db.get(
    `SELECT 1 FROM invoice AS own JOIN receipt ON receipt.id = settledBy
     WHERE own.id = ? AND (${restBeside('own')} = 0 OR ifnull(earlierInvoice, 0) = 0 AND round(${heldFor('own.contactId')}
       - (SELECT total(${restBeside('other')} * ${rateTo('receipt', 'other')}) FROM invoice AS other
         WHERE settledBy = receipt.id AND contactId = own.contactId), 4) >= 0)`,
    id,
  );

// The receipt of a returned cheque stays, but it pays less.
checkMoved.push((scope, { id: checkId, firstId, status }) => {
  const carriers = scope.db.all<{ id: number; earlierInvoice: number }>(
    `SELECT receipt.id, earlierInvoice FROM "receipt.transactions" JOIN receipt ON receipt.id = ownerId
     WHERE checkId IN (?, ?) AND checkId > 0`,
    checkId,
    firstId,
  );
  for (const { id, earlierInvoice } of carriers) {
    if (earlierInvoice) tellSettled(scope, earlierInvoice);
    if (status === CheckStatus.Refunded) followSettling(scope, id, (row) => isPaidByOwn(scope.db, row.id));
  }
});

const takeBackMark = (scope: BookScope, id: number) => setPaid(scope, id, { markedPaid: false, settledBy: 0 });

/**
 * Looks before a receipt or an invoice is changed what its contacts owe that no invoice asks for. If that is more afterwards, a
 * part of what had settled their invoices of earlier years is gone. Then the marks that later receipts and payments have given
 * to these are taken back, the latest first, until the invoices ask for all of it. What came after a mark had no part in it, and
 * nothing else had where the money that came by name is all, or together with that of the receipt which the mark is about.
 */
export function watchMarks(scope: BookScope, changedId: number, contactIds: number[]): () => void {
  const { db } = scope;
  const marked = db.all<Claim & { contactId: number }>(
    `SELECT ${claimOf('own')}, contactId FROM invoice AS own
     WHERE settledBy > 0 AND settledBy > ? AND contactId IN (SELECT value FROM json_each(?))
     ORDER BY settledBy DESC, id DESC`,
    changedId,
    JSON.stringify(contactIds),
  );
  if (marked.length === 0) return () => {};
  const read = () => new Map(contactIds.map((id) => [id, new EarlierYears(db, id)]));
  let years = read();
  const unasked = (one: (typeof marked)[number]) => years.get(one.contactId)!.unaskedFor(one);
  const before = marked.map(unasked);
  return () => {
    years = read();
    marked.forEach((one, place) => {
      if (unasked(one) <= Math.max(before[place], 0) || isPaidByOwn(db, one.id)) return;
      takeBackMark(scope, one.id);
      years = read();
    });
  };
}

yearDeleting.listen((context) => {
  const sql = 'SELECT id FROM receipt WHERE year = ? AND id IN (SELECT settledBy FROM invoice WHERE settledBy > 0)';
  for (const { id } of context.db.all<{ id: number }>(sql, context.year.number)) followSettling(context, id);
});
