import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { type CurrencyRate, findRate } from '../../common/money';
import { accountOf } from '../kinds/account';
import { bookTables } from '../store/book';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { inParts, readEntered } from './entered-money';
import { enteredRates, ratesHeld } from './entered-rates';
import { signedAmount } from './faults';
import { type DatedChange, type Money, OpenMoney, payments, type RateOf, unitsIn } from './open-money';

/* What is open for contacts, from the lines of their documents. */

export const refunds = [DocumentType.RefundReceivedCheck, DocumentType.RefundPaidCheck];
/** What pays for other documents: by money, or by goods that come back. */
export const paying = [...payments, ...refunds, DocumentType.SalesReturnInvoice, DocumentType.PurchaseReturnInvoice];

// The last record from when the books told what to ask for: what was settled so stays settled.
bookTables((db) => {
  if (db.get("SELECT 1 FROM sqlite_schema WHERE name = 'paidByBooks'")) return;
  db.exec(
    'CREATE TABLE paidByBooks (lastId INTEGER NOT NULL) STRICT; INSERT INTO paidByBooks SELECT lastId FROM sequence',
  );
});

interface Line extends Money {
  detailId: number;
  documentId: number;
  day: string;
  type: DocumentType;
  stage: Stage;
  /** Whether a year has closed with it, or the next one opened. */
  isTurn: number;
  /** The document's own rates, and the number of those that the business had then. */
  ownRates: string | null;
  ratesId: number | null;
  /** Whether the document was moved to its day. */
  isMoved: number;
  /** What was entered later than the document, or than it was moved to its day, has a higher id. */
  datedId: number;
  /** The receipt or payment of the contact whose cheque came back with this document. */
  undoes: number | null;
  /** The document of the invoice that a receipt or payment names. */
  pays: number | null;
}

interface Wanted {
  year: number;
  /** The last day that counts, if it isn't the year's last. */
  day?: string;
  /** The last document of the year that counts. */
  lastDocument?: number;
  /** Documents that don't count. */
  besides?: number[];
  /** What some documents ask for by themselves, in its own units: it pays nothing else, and nothing else pays it. */
  asked?: Map<number, number>;
  /** Only what the year has opened with. */
  opening?: boolean;
  contactIds: number[];
  /** An account by itself, in place of the two that make a contact's balance. */
  accountId?: number;
  /** For a member who is kept to some projects: then only what the year's documents have booked on these counts. */
  projectIds?: number[];
}

/** The two accounts that make the balance of a contact. */
export const balanceAccounts = (db: Database): number[] =>
  ([AccountType.AccountsReceivable, AccountType.AccountsPayable] as const).map((role) => accountOf(db, role));

/** What is open for each contact at the end of a year or of a day in it, from the lines of all years. */
export function openMoney(db: Database, wanted: Wanted): Map<number, OpenMoney> {
  const home = homeCurrency(db);
  const found = new Map<number, OpenMoney>();
  for (const [contactId, changes] of changesOf(db, wanted)) found.set(contactId, new OpenMoney(home, changes));
  return found;
}

/** What the documents have changed for each contact, in their order. */
export function* changesOf(
  db: Database,
  { year, day, lastDocument, besides, asked, opening, contactIds, accountId, projectIds }: Wanted,
): Generator<[contactId: number, changes: DatedChange[]]> {
  const home = homeCurrency(db);
  const rateAfter = enteredRates(db);
  const { lastId } = db.get<{ lastId: number }>('SELECT lastId FROM paidByBooks')!;
  // A few contacts at a time, for their lines may be those of the whole book.
  for (let from = 0; from < contactIds.length; from += 500) {
    const booked = db.all<Line>(
      `SELECT detailId, accountId, currency, ${signedAmount} AS units,
         iif(line.type = ${TransactionType.Debit}, currencyAmount, -currencyAmount) AS ownUnits,
         documentId, dateTime AS day, document.type, stage, currencyConversionTable AS ownRates,
         stage = ${Stage.ClosingPermanentAccounts}
           OR stage = ${Stage.Opening} AND year > (SELECT min(number) FROM financialYear) AS isTurn,
         movedId IS NOT NULL AS isMoved, ifnull(movedId, documentId) AS datedId,
         (SELECT max(afterId) FROM enteredRates
           WHERE afterId < documentId OR afterId < movedId AND day <= dateTime) AS ratesId,
         iif(document.type IN (${refunds.join()}), (SELECT payment.documentId FROM "check" AS own
           JOIN "receipt.transactions" AS money ON money.checkId IN (own.id, own.firstId) AND money.checkId > 0
           JOIN document AS paid ON paid.sourceId = money.ownerId
           JOIN journalLine AS payment ON payment.documentId = paid.id AND payment.detailId = line.detailId
             AND payment.accountId IN (SELECT value FROM json_each(?2)) AND payment.checkId = 0
           WHERE own.id = document.sourceId), NULL) AS undoes,
         iif(document.type IN (${payments.join()}), (SELECT invoice.documentId FROM receipt
           JOIN invoice ON invoice.id = invoiceId WHERE receipt.id = document.sourceId), NULL) AS pays
       FROM json_each(?1) AS contact CROSS JOIN json_each(?2) AS account
         CROSS JOIN journalLine AS line INDEXED BY lineAccount ON accountId = account.value AND detailId = contact.value
         CROSS JOIN document ON document.id = documentId
       WHERE checkId = 0 AND (year < ?3 OR year = ?3 AND stage <= ?6)
         AND dateTime <= ifnull(?5, dateTime)
         AND (?7 IS NULL OR year < ?3 OR stage = ${Stage.Opening}
           OR (dateTime, number) <= (SELECT dateTime, number FROM document WHERE id = ?7))
         AND documentId NOT IN (SELECT value FROM json_each(?8))
         AND (?4 IS NULL OR year = ?3 AND line.projectId IN (SELECT value FROM json_each(?4)))
       ORDER BY documentId, line.id`,
      JSON.stringify(contactIds.slice(from, from + 500)),
      JSON.stringify(accountId ? [accountId] : balanceAccounts(db)),
      year,
      projectIds ? JSON.stringify(projectIds) : null,
      day ?? null,
      opening ? Stage.Opening : Stage.ClosingTemporaryAccounts,
      lastDocument ?? null,
      JSON.stringify(besides ?? []),
    );
    const lines = booked.map((line) => {
      const apart = asked?.get(line.documentId) ?? 0;
      return apart * line.ownUnits > 0 ? { ...line, ...lessOf(line, apart) } : line;
    });
    const entered = readEntered(db, contactIds.slice(from, from + 500));
    for (const [contactId, ofContact] of groupBy(lines, ({ detailId }) => detailId)) {
      // Where no foreign money is, the sums tell all, however many lines there are.
      const isForeign = ofContact.some(({ currency }) => currency !== home);
      const groups = isForeign ? changesIn(ofContact) : [ofContact];
      const changes = groups.map((together, row) => {
        const opening = isForeign && together[0].isTurn ? openingIn(together) : null;
        const { type, documentId, isMoved, datedId, day, ownRates, ratesId } = opening?.at(0) ?? together[0];
        const own = ownRates === null ? null : (JSON.parse(ownRates) as { items: CurrencyRate[] }).items;
        const isWritten = (currency: string) => together.some((line) => line.currency === currency);
        const rateOf: RateOf = (currency) =>
          findRate(currency, home, own) ?? rateAfter(ratesId, day, currency, isWritten(currency));
        const money = lessReturned(together);
        const isCorrected = opening && money.some(({ ownUnits }) => ownUnits);
        const offered: RateOf = (currency) => rateAfter(ratesId, null, currency, true);
        const enteredThatDay: RateOf = (currency) => rateAfter(ratesId, day, currency, true);
        const ratesThatDay = payments.includes(type) ? ratesHeld(db, day, day) : [];
        const isByBooks = documentId <= lastId;
        const place = isMoved && paying.includes(type) ? placeOn(day, datedId, ofContact) : undefined;
        const change = {
          type,
          money,
          rateOf,
          offered,
          enteredThatDay,
          ratesThatDay,
          day,
          documentId,
          place,
          isByBooks,
        };
        if (!isCorrected) return change;
        // A cheque that came back since has paid nothing before either, though the opening balance holds its money.
        const before = new Set(groups.slice(0, row).flat());
        const returned = ofContact.slice(ofContact.indexOf(together.at(-1)!)).filter((line) => before.has(line));
        return { ...change, opening: netOf([...opening, ...returned]) };
      });
      const named = new Map(ofContact.flatMap(({ documentId, pays }) => (pays ? [[documentId, pays]] : [])));
      const inPlaces = withoutNamed(changes, named).flatMap((change) =>
        inParts(change, entered(contactId, change.documentId)),
      );
      const placeOf = ({ place, documentId }: DatedChange) => place ?? documentId;
      yield [contactId, inPlaces.toSorted((one, other) => placeOf(one) - placeOf(other))];
    }
  }
}

/** A payment that was moved to another day counts as if it had been entered then, but before all that came after the move. */
const placeOn = (day: string, movedId: number, lines: Line[]) =>
  Math.min(movedId, ...lines.filter((line) => line.day > day).map(({ documentId }) => documentId)) - 0.5;

/**
 * The changes without what payments have paid of the documents that they name. That is paid whatever else is open, and at
 * no rate, for both are in one currency; only what is left of either counts for others. The books go on holding what the
 * rates have changed meanwhile.
 */
function withoutNamed(changes: DatedChange[], named: Map<number, number>): DatedChange[] {
  if (!named.size) return changes;
  const left = new Map(changes.map((change) => [change.documentId, change]));
  for (const { documentId } of changes) {
    const [payment, invoice] = [documentId, named.get(documentId)!].map((id) => left.get(id));
    const [money] = payment?.money ?? [];
    const owed = invoice?.money.find(
      ({ accountId, currency, ownUnits }) =>
        accountId === money?.accountId && currency === money.currency && ownUnits * money.ownUnits < 0,
    );
    if (!payment || !invoice || !owed) continue;
    const paid = Math.sign(owed.ownUnits) * Math.min(Math.abs(owed.ownUnits), Math.abs(money.ownUnits));
    const [unpaid, rest] = [lessOf(owed, paid), lessOf(money, -paid)];
    const difference = { ...money, units: unitsIn([owed, money]) - unitsIn([unpaid, rest]), ownUnits: 0 };
    left.set(invoice.documentId, { ...invoice, money: invoice.money.map((one) => (one === owed ? unpaid : one)) });
    left.set(documentId, { ...payment, money: [rest, difference, ...payment.money.slice(1)] });
  }
  return changes.map(({ documentId }) => left.get(documentId)!);
}

/** What is left of money once some of it is taken away. */
const lessOf = (money: Money, ownUnits: number): Money => ({
  ...money,
  units: Math.round(money.units * (1 - ownUnits / money.ownUnits)),
  ownUnits: money.ownUnits - ownUnits,
});

/**
 * The lines of each document. What a year closes with and the next one opens with are taken together: they change nothing,
 * unless somebody has corrected the opening balance. A cheque that came back has paid nothing: what it had closed is open
 * again, in its own currency.
 */
function changesIn(lines: Line[]): Line[][] {
  const changes: Line[][] = [];
  for (const line of lines) {
    const last = changes.at(-1);
    if (last && (last[0].documentId === line.documentId || (last[0].isTurn && line.isTurn))) last.push(line);
    else changes.push([line]);
  }
  for (const refund of changes.filter(([{ undoes }]) => undoes)) {
    const payment = changes.find(([{ documentId }]) => documentId === refund[0].undoes);
    if (payment) payment.push(...changes.splice(changes.indexOf(refund), 1)[0]);
  }
  return changes;
}

/** What the last year of those that turn together opens with; nothing where its opening balance leaves the contact out. */
function openingIn(turn: Line[]): Line[] {
  const { documentId, stage } = turn.at(-1)!;
  return stage === Stage.Opening ? turn.filter((line) => line.documentId === documentId) : [];
}

/**
 * What a document has changed, for a payment without the cheques that came back. These go at the payment's own rate; what
 * the rates have changed until they came back only the books go on holding.
 */
function lessReturned(lines: Line[]): Money[] {
  const returned = lines.filter(({ undoes }) => undoes);
  const money = netOf(returned.length ? lines.filter(({ undoes }) => !undoes) : lines);
  for (const back of netOf(returned)) {
    const place = money.findIndex(
      ({ accountId, currency, ownUnits }) => ownUnits && accountId === back.accountId && currency === back.currency,
    );
    if (place < 0) {
      money.push(back);
      continue;
    }
    const rest = lessOf(money[place], -back.ownUnits);
    money.splice(place, 1, rest, { ...back, units: unitsIn([money[place], back]) - rest.units, ownUnits: 0 });
  }
  return money;
}

const netOf = (lines: Line[]): Money[] =>
  lines.length === 1
    ? lines
    : [...groupBy(lines, ({ accountId, currency }) => `${accountId} ${currency}`).values()].map((same) => ({
        accountId: same[0].accountId,
        currency: same[0].currency,
        units: same.reduce((sum, { units }) => sum + units, 0),
        ownUnits: same.reduce((sum, { ownUnits }) => sum + ownUnits, 0),
      }));
