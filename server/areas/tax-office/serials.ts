import { TaxInvoiceStatus } from '../../../common/enums';
import { highestTaxSerial } from '../../../common/tax-invoice';
import { yearDeleting } from '../../records/year-events';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';

const { Sent, Completed } = TaxInvoiceStatus;

/** The serial numbers that the tax office knows from years that were deleted since: none is given again. */
bookTables('CREATE TABLE IF NOT EXISTS usedTaxSerial (serial INTEGER PRIMARY KEY) STRICT');
yearDeleting.listen(({ db, year }) =>
  db.run(
    `INSERT OR IGNORE INTO usedTaxSerial SELECT serial FROM taxInvoice WHERE year = ? AND status IN (${Sent}, ${Completed})`,
    year.number,
  ),
);

/**
 * Looks into a book that gives way to a backup; null for one that can't be opened. What is answered notes in the restored
 * one the serial numbers that the tax office has got since the backup.
 */
export function keepSerials(former: Database | null) {
  const sent = `SELECT serial FROM taxInvoice WHERE status IN (${Sent}, ${Completed})`;
  const known = former ? former.all(`${sent} UNION SELECT serial FROM usedTaxSerial`) : [];
  return (restored: Database): void => {
    const sql = `INSERT OR IGNORE INTO usedTaxSerial
      SELECT value ->> 'serial' FROM json_each(?) WHERE value ->> 'serial' NOT IN (${sent})`;
    restored.run(sql, JSON.stringify(known));
  };
}

const serials = '(SELECT serial FROM taxInvoice UNION ALL SELECT serial FROM usedTaxSerial)';

/** The serial number after the highest; once the last one is used, the lowest that is free. */
export function nextSerial(db: Database): number {
  const { next } = db.get<{ next: number }>(`SELECT ifnull(max(serial), 0) + 1 AS next FROM ${serials}`)!;
  if (next <= highestTaxSerial) return next;
  return db.get<{ free: number }>(
    `SELECT min(serial) + 1 AS free FROM (SELECT 0 AS serial UNION ALL SELECT serial FROM ${serials})
     WHERE serial + 1 NOT IN ${serials}`,
  )!.free;
}

/** Whether the tax office has accepted an invoice with the serial number. */
export const isSerialAccepted = (db: Database, serial: number): boolean =>
  !!db.get(
    `SELECT 1 FROM taxInvoice WHERE serial = ?1 AND +status = ${Completed}
     UNION ALL SELECT 1 FROM usedTaxSerial WHERE serial = ?1`,
    serial,
  );
