import { TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { spread } from '../../common/money';
import { addReference } from '../records/references';
import { bookColumn, bookTables } from '../store/book';
import type { Database } from '../store/database';
import { signedAmount } from './faults';
import { type DatedChange, type Money, payments } from './open-money';

/**
 * When the money of documents was entered for their contacts, where their own ids don't tell it: what a correction has added
 * counts from then on, while what one has taken away was never there. Of contacts and accounts that were merged it tells
 * when, and of payments whether they have paid everything at agreed rates. `keep-entered.ts` writes it.
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS enteredMoney (
    documentId INTEGER NOT NULL REFERENCES document (id) ON DELETE CASCADE, contactId INTEGER NOT NULL,
    accountId INTEGER NOT NULL, currency TEXT NOT NULL, ownUnits INTEGER NOT NULL,
    place INTEGER NOT NULL, mergedAt TEXT NOT NULL DEFAULT '[]', isAsAgreed INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX IF NOT EXISTS enteredMoneyContact ON enteredMoney (contactId);
  CREATE INDEX IF NOT EXISTS enteredMoneyDocument ON enteredMoney (documentId, contactId);
`);
// The day of a sale at that time: what was paid for it since stays so when it is moved.
bookColumn('enteredMoney', 'day', 'TEXT');
addReference({ targets: ['contact'], table: 'enteredMoney', column: 'contactId', along: true });
addReference({ targets: ['account'], table: 'enteredMoney', column: 'accountId', along: true });

/** Older versions kept what documents had closed of each other. It tells which payments have paid everything as agreed. */
bookTables((db) => {
  if (!db.get("SELECT 1 FROM sqlite_schema WHERE name = 'closedByPayment'")) return;
  db.exec(`
    INSERT INTO enteredMoney (documentId, contactId, accountId, currency, ownUnits, place, isAsAgreed)
    WITH booked AS (
      SELECT documentId, detailId AS contactId, accountId, currency, sum(${signedAmount}) AS units,
        sum(iif(line.type = ${TransactionType.Debit}, currencyAmount, -currencyAmount)) AS ownUnits
      FROM journalLine AS line WHERE checkId = 0 AND detailId IN (SELECT contactId FROM closedByPayment)
      GROUP BY documentId, detailId, accountId, currency
    ), agreed AS (
      SELECT kept.documentId, kept.contactId
      FROM closedByPayment AS kept, json_each(payoff, '$.closed') AS closed JOIN booked AS owed
        ON owed.documentId = value ->> 'documentId' AND owed.contactId = kept.contactId
          AND owed.accountId = value ->> 'accountId' AND owed.currency = value ->> 'currency'
      WHERE payoff ->> 'hasSettled' AND owed.documentId <> kept.documentId
      GROUP BY kept.documentId, kept.contactId
      HAVING max(owed.units <> owed.ownUnits)
        AND max(abs((value ->> 'units') * owed.ownUnits - (value ->> 'ownUnits') * owed.units) - abs(owed.ownUnits)) <= 0
    )
    SELECT documentId, contactId, accountId, currency, ownUnits, documentId, 1
    FROM booked JOIN agreed USING (documentId, contactId)
    WHERE documentId IN (SELECT id FROM document WHERE type IN (${payments.join()}));
    DROP TABLE closedByPayment;
    DROP TABLE IF EXISTS correctedDocument`);
});

export interface EnteredMoney {
  rowid: number;
  documentId: number;
  contactId: number;
  accountId: number;
  currency: string;
  ownUnits: number;
  place: number;
  day: string | null;
  /** The places of the mergers, as JSON. */
  mergedAt: string;
  isAsAgreed: number;
}

/** What is kept for some contacts, by contact and document. */
export function readEntered(
  db: Database,
  contactIds: number[],
): (contactId: number, documentId: number) => EnteredMoney[] {
  const rows = db.all<EnteredMoney>(
    'SELECT rowid, * FROM enteredMoney WHERE contactId IN (SELECT value FROM json_each(?)) ORDER BY place, rowid',
    JSON.stringify(contactIds),
  );
  const found = groupBy(rows, ({ contactId, documentId }) => `${contactId} ${documentId}`);
  return (contactId, documentId) => found.get(`${contactId} ${documentId}`) ?? [];
}

type Place = Pick<EnteredMoney, 'accountId' | 'currency'>;
export const isIn = (one: Place, other: Place) => one.accountId === other.accountId && one.currency === other.currency;

/** How much of an amount was entered with each row: the first ones hold theirs before the others. */
export function sharesOf(amount: number, rows: (EnteredMoney | undefined)[]): number[] {
  const sign = Math.sign(amount);
  let left = Math.abs(amount);
  return rows.map((row) => {
    const share = Math.min(left, Math.max(0, sign * (row?.ownUnits ?? 0)));
    left -= share;
    return sign * share;
  });
}

/** What a document has changed, by when each part of it was entered. */
export function inParts(change: DatedChange, rows: EnteredMoney[]): DatedChange[] {
  if (rows.length === 0) return [change];
  if (change.opening) return raisedSince(change, change.opening, rows);
  const entries = [...groupBy(rows, ({ place, mergedAt }) => `${place} ${mergedAt}`).values()];
  const parts = entries.map(([{ place, day, mergedAt, isAsAgreed }]): DatedChange => {
    const when = { place: change.place ?? place, day: day ?? change.day, mergedAt: JSON.parse(mergedAt) as number[] };
    return { ...change, ...when, isAsAgreed: isAsAgreed > 0, money: [] };
  });
  for (const one of change.money) {
    const found = entries.map((entry) => entry.find((row) => isIn(one, row)));
    const shares = sharesOf(one.ownUnits, found);
    // A payment is corrected as if it had been right at once.
    const rest = shares.reduce((left, share) => left - share, one.ownUnits);
    shares[Math.max(0, shares.findLastIndex(Boolean))] += rest;
    const units = spread(one.units, shares);
    parts.forEach(({ money }, place) => {
      money.push({ ...one, ownUnits: shares[place], units: units[place] });
    });
  }
  return parts;
}

/** What a year opens with is corrected as a whole, but what raised it after something had come counts from then on. */
function raisedSince(change: DatedChange, opening: Money[], rows: EnteredMoney[]): DatedChange[] {
  const raised = opening.flatMap((one) => {
    const same = rows.filter((row) => isIn(one, row));
    return sharesOf(one.ownUnits, same).flatMap((ownUnits, row) => {
      const { place } = same[row];
      const money = { ...one, ownUnits, units: Math.round((one.units * ownUnits) / one.ownUnits) };
      return ownUnits && place > change.documentId ? { ...change, opening: undefined, money: [money], place } : [];
    });
  });
  const before = (all: Money[]) =>
    all.map((one) =>
      raised
        .flatMap(({ money }) => money)
        .filter((more) => isIn(one, more))
        .reduce((left, { units, ownUnits }) => {
          return { ...left, units: left.units - units, ownUnits: left.ownUnits - ownUnits };
        }, one),
    );
  return [{ ...change, money: before(change.money), opening: before(opening) }, ...raised];
}
