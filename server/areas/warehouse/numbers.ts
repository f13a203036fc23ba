import { refuse } from '../../http/refusal';
import { nextNumber } from '../../records/numbers';
import type { StockBooks } from '../../stock/replay';

/** The number that the record has or was given, which no other of the year may have; without one, the year's next. */
export function numberIn(
  { db, year }: StockBooks,
  table: 'warehouseReceipt' | 'stockTaking',
  { id, number }: { id: number; number: number },
): number {
  if (!number) return nextNumber(db, table, 'year = ?', year.number);
  const taken = db.get(`SELECT 1 FROM ${table} WHERE year = ? AND number = ? AND id <> ?`, year.number, number, id);
  refuse(!!taken && 'Number-Already-Exists');
  return number;
}
