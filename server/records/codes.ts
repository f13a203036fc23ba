import { fold } from '../../common/fold';
import { toLatinDigits } from '../../common/localization/digits';
import { Refusal } from '../http/refusal';
import type { Database } from '../store/database';

/**
 * The codes of a kind of record. No two records share one, and digits have leading zeros up to the `width`; 0 stands for a
 * kind without codes.
 */
export class Codes {
  constructor(
    private readonly table: string,
    private readonly width: number,
  ) {}

  /** A code as it is stored, however people type it: Persian digits and missing zeros don't matter. */
  stored(typed: string): string {
    const code = toLatinDigits(typed.trim());
    return /^\d+$/.test(code) ? code.padStart(this.width, '0') : code;
  }

  /** A new record without a code (or with 0) gets the next one, an old one keeps its own. */
  fill(db: Database, row: { id: number; code?: string }, old: { id: number; code?: string } | null): void {
    if (!this.width) return;
    const typed = row.code!;
    row.code = /^0*$/.test(toLatinDigits(typed)) ? (old?.code ?? this.next(db)) : this.stored(typed);
    if (row.code === old?.code) return;
    const sql = `SELECT 1 FROM "${this.table}" WHERE codeFolded = ? AND id <> ?`;
    if (db.get(sql, fold(row.code), row.id)) throw new Refusal('Code-Already-Exists');
  }

  /** The code after the highest one; when that is all nines, the lowest free one. */
  next(db: Database): string {
    const { table, width } = this;
    const digits = `codeFolded GLOB '${'[0-9]'.repeat(width)}'`;
    const highest = db.get<{ code: string }>(
      `SELECT codeFolded AS code FROM "${table}" WHERE ${digits} ORDER BY codeFolded DESC LIMIT 1`,
    );
    const next = Number(highest?.code ?? 0) + 1;
    if (String(next).length <= width) return String(next).padStart(width, '0');
    const { free } = db.get<{ free: number }>(
      `SELECT min(number) + 1 AS free FROM (
        SELECT 0 AS number UNION ALL SELECT CAST(codeFolded AS INTEGER) FROM "${table}" WHERE ${digits}
      ) WHERE printf('%0${width}d', number + 1) NOT IN (SELECT codeFolded FROM "${table}")`,
    )!;
    return String(free).padStart(width, '0');
  }
}
