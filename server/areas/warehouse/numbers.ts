import { refuse } from '../../http/refusal';
import type { StockBooks } from '../../stock/replay';

/** The number that the record has or was given, which no other of the year may have; without one, the year's next. */
export function numberIn(
  { db, year }: StockBooks,
  table: 'warehouseReceipt' | 'stockTaking',
  { id, number }: { id: number; number: number },
): number {
  if (!number) {
    return db.get<{ next: number }>(
      `SELECT ifnull(max(number), 0) + 1 AS next FROM ${table} WHERE year = ?`,
      year.number,
    )!.next;
  }
  const taken = db.get(`SELECT 1 FROM ${table} WHERE year = ? AND number = ? AND id <> ?`, year.number, number, id);
  refuse(!!taken && 'Number-Already-Exists');
  return number;
}
