import { AccountType, TransactionType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { type MadeText, madeText } from '../../../common/localization/message';
import { isFixedPair, isRate, round, sum } from '../../../common/money';
import { Refusal, refuse } from '../../http/refusal';
import { accountOf, contactOn, type Role } from '../../kinds/account';
import type { Books, EntryLine } from '../../ledger/posting';
import { ownWords } from '../../ledger/own-words';
import { askFirst, textOf } from '../../records/faults';
import type { Unlimited } from '../../records/fields';
import type { SaveScope } from '../../records/saving';
import type { YearInfo } from '../../store/book';
import type { Database } from '../../store/database';
import { rateOf } from '../settings/rates';

/** What it takes to book money; the context of a year's call has it. */
export interface BookScope extends SaveScope {
  year: YearInfo;
}

/** The same without the limits of whoever acts: a cheque's instalment is paid with it, also by somebody who can't see that. */
export type WholeBooks = Unlimited<BookScope>;

/** The currency of a record, and what one unit of it is worth in the business's own. */
export interface Money {
  currency: string;
  rate: number;
}

/** The account, detail and cheque on which an amount is booked. */
export type Place = Pick<EntryLine, 'accountId' | 'detailId' | 'checkId'>;

export interface Holder {
  id: number;
  name: string;
  currency: string;
}
export type Holders = Partial<Record<'bank' | 'cash' | 'pettyCash', Holder | null>>;

const holderRoles = { bank: AccountType.Bank, cash: AccountType.Cash, pettyCash: AccountType.PettyCash } as const;

/** The one holder that a request names, with the account on which holders of its kind stand. */
export function holderOf({ db }: Pick<Books, 'db'>, holders: Holders): Holder & { place: Place } {
  const [kind, other] = (Object.keys(holderRoles) as (keyof Holders)[]).filter((one) => holders[one]);
  if (!kind || other) throw new Refusal('Choose-One-Holder');
  const { id, name, currency } = holders[kind]!;
  return { id, name, currency, place: { accountId: accountOf(db, holderRoles[kind]), detailId: id } };
}

export function refuseOtherCurrency({ language }: SaveScope, name: string, currency: string, wanted: string): void {
  refuse(currency !== wanted && textOf(language, 'Currency-Differs', name, currency, wanted));
}

/** The place of an amount on an account, with the contact if the account asks for one. */
export function placeOn(db: Database, accountId: number, contactId = 0): Place {
  return { accountId, detailId: contactOn(db, accountId, contactId) };
}

export const roleOf = (db: Database, role: Role, contactId = 0) => placeOn(db, accountOf(db, role), contactId);

/**
 * A record's currency and rate. Without a rate of its own, that of the business holds. The rate that stands in the
 * record belongs to the currency that it had before.
 */
export function moneyOf(
  scope: SaveScope,
  currency: string,
  rate = 0,
  old: { currency: string; currencyRate: number } | null = null,
): Money {
  const isLeft = old && old.currency !== currency && old.currencyRate === rate;
  const isOwn = !isFixedPair(currency, scope.business.currency) && isRate(rate) && !isLeft;
  return { currency, rate: isOwn ? rate : rateOf(scope, currency) };
}

/** An amount rounded to its currency; refused when nothing is left of it. */
export function amountIn(amount: number, currency: string): number {
  const rounded = round(amount, currencyPrecision(currency));
  refuse(!(rounded > 0) && 'Amount-Must-Be-Above-Zero');
  return rounded;
}

/** Lines of contacts, holders and cheques keep the record's currency; all others are in the business's own. */
export function moneyLine(books: Books, type: TransactionType, place: Place, amount: number, money: Money): EntryLine {
  const worth = round(amount * money.rate, currencyPrecision(books.business.currency));
  const own = place.detailId || place.checkId ? { currency: money.currency, currencyAmount: amount } : {};
  return { ...place, type, amount: worth, ...own };
}

/**
 * What the lines of a document say of money. A cheque is known by its number, for each record makes its own. What goes to
 * an expense or comes from revenue is known by its words, too: there may be several taxis of one price on a day.
 */
const moneyIn = (document: string) =>
  `SELECT accountId, detailId, type, currency, currencyAmount, info, iif(detailId, '', description),
     (SELECT number FROM "check" WHERE id = checkId)
   FROM journalLine WHERE documentId = ${document}`;

/**
 * Asks whether a new record of money shall stand, if the books have the same already: an answer may have been lost and the
 * form left, or somebody else was quicker. It is the same where another record of the day books all alike, and pays for
 * the same invoice. What was made from a line of a bank's statement is known by the line's reference, whatever the day.
 */
export function askIfRecorded({ db, language }: BookScope, request: Record<string, unknown>, documentId: number): void {
  askFirst(request, () => {
    if (request['ofStatement']) {
      const known = db.get<{ info: string }>(
        `SELECT own.info FROM journalLine AS own JOIN bank ON bank.id = own.detailId
         JOIN journalLine AS other ON other.detailId = own.detailId AND other.info = own.info AND other.type = own.type
         WHERE own.documentId = ?1 AND own.info <> '' AND other.documentId <> ?1`,
        documentId,
      );
      if (known) return textOf(language, 'Statement-Line-Is-Recorded', known.info);
    }
    const invoiceOf = (document: string) => `(SELECT invoiceId FROM receipt WHERE id = ${document}.sourceId)`;
    const alike = db.get<{ number: number }>(
      `SELECT ifnull((SELECT number FROM receipt WHERE id = other.sourceId),
         (SELECT number FROM moneyTransfer WHERE id = other.sourceId)) AS number
       FROM document AS own JOIN document AS other USING (year, dateTime, type, debit)
       WHERE own.id = ?1 AND other.id <> ?1 AND ${invoiceOf('own')} IS ${invoiceOf('other')}
         AND NOT EXISTS (${moneyIn('own.id')} EXCEPT ${moneyIn('other.id')})`,
      documentId,
    );
    return alike && textOf(language, 'Money-Is-Recorded', alike.number);
  });
}

/** A fee comes on top of the amount, and out of the holder. */
export function feeLines(scope: BookScope, holder: Place, fee: number, money: Money): EntryLine[] {
  if (!fee) return [];
  const description = ownWords('BankFees');
  return [
    { ...moneyLine(scope, TransactionType.Debit, roleOf(scope.db, AccountType.BankFees), fee, money), description },
    { ...moneyLine(scope, TransactionType.Credit, holder, fee, money), description, isChosen: true },
  ];
}

/** Where money leaves at another value than it arrives, the gap is a gain or a loss. */
export function withExchangeGap({ db, business }: Books, lines: EntryLine[]): EntryLine[] {
  const signed = lines.map(({ type, amount }) => (type === TransactionType.Debit ? amount : -amount));
  const gain = sum(signed, currencyPrecision(business.currency));
  if (gain === 0) return lines;
  const place = roleOf(db, gain > 0 ? AccountType.ExchangeGain : AccountType.ExchangeLoss);
  return [
    ...lines,
    { ...place, type: gain > 0 ? TransactionType.Credit : TransactionType.Debit, amount: Math.abs(gain) },
  ];
}

/** The system's own words for a log or another record; what is booked itself has them as `ownWords`. */
export function sentence({ language }: SaveScope, key: Message, ...values: (string | number)[]): MadeText {
  return madeText(ownWords(key, ...values)(language));
}
