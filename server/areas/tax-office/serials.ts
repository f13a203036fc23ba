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
 * Looks into a book that gives way to a backup; null for one that can't be opened. What is answered writes into the restored
 * one what the tax office has got, which forgets nothing; of invoices that the backup lacks, their serial numbers.
 */
export function keepDeclared(former: Database | null) {
  const sent = `FROM taxInvoice WHERE status IN (${Sent}, ${Completed})`;
  const declared =
    former?.all<{ id: number; invoiceId: number; serial: number; sale: number | null }>(`SELECT * ${sent}`) ?? [];
  const marks = ['inTaxCollect', 'taxId', 'taxIdFolded', 'taxDate'];
  const invoices = former?.all(`SELECT ${marks.join()}, id FROM invoice WHERE id IN (SELECT invoiceId ${sent})`) ?? [];
  const used = former?.all<{ serial: number }>('SELECT serial FROM usedTaxSerial') ?? [];
  return (restored: Database): void => {
    const isThere = ({ invoiceId }: { invoiceId: number }) =>
      !!restored.get('SELECT 1 FROM invoice WHERE id = ?', invoiceId);
    for (const row of declared.filter(isThere)) {
      // What was sent since the backup of a sale, by itself or by a return, says more than what waited there then.
      restored.run(
        `DELETE FROM taxInvoice WHERE ifnull(sale, invoiceId) = ? AND status NOT IN (${Sent}, ${Completed})
           AND NOT EXISTS (SELECT 1 ${sent} AND id = ?)`,
        row.sale ?? row.invoiceId,
        row.id,
      );
      const columns = Object.keys(row);
      const sql = `INSERT OR REPLACE INTO taxInvoice (${columns.join()}) VALUES (${columns.map(() => '?').join()})`;
      restored.run(sql, ...Object.values(row));
    }
    const setMarks = `UPDATE invoice SET ${marks.map((name) => `${name} = ?`).join()} WHERE id = ?`;
    for (const row of invoices) restored.run(setMarks, ...Object.values(row as object));
    for (const { serial } of [...declared.filter((row) => !isThere(row)), ...used]) keepSerial(restored, serial);
    // A record that goes on waiting may have a number with which another one was sent since.
    const waiting = restored.all<{ id: number }>(
      `SELECT id FROM taxInvoice WHERE status NOT IN (${Sent}, ${Completed})
         AND serial IN (SELECT serial ${sent} UNION ALL SELECT serial FROM usedTaxSerial) ORDER BY id`,
    );
    for (const { id } of waiting) {
      restored.run('UPDATE taxInvoice SET serial = ? WHERE id = ?', nextSerial(restored), id);
    }
  };
}

export const keepSerial = (db: Database, serial: number) =>
  db.run('INSERT OR IGNORE INTO usedTaxSerial VALUES (?)', serial);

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
