import type { Database, SqlValue } from './database';
import { bookTriggers, updateOf } from './triggers';

/** The description of a sum table, in SQL in which "row." stands before the columns of the table that is summed up. */
interface Summed<K extends string, S extends string> {
  table: string;
  /** The condition for the rows that count. */
  counts: string;
  /** The values by which the rows are summed up; never missing. */
  keys: Record<K, string>;
  sums: Record<S, string>;
}

const tables: SumTable[] = [];

/**
 * A small table with the sums of a long one, kept by triggers. Figures are read from it as fast in ten years as now.
 */
export class SumTable<K extends string = string, S extends string = string> {
  constructor(
    readonly name: string,
    private readonly summed: Summed<K, S>,
  ) {
    const { table, counts, keys, sums } = summed;
    const read = [...JSON.stringify([counts, keys, sums]).matchAll(/row\.(\w+)/g)].map(([, column]) => column);
    const columns = Object.keys(sums);
    const add = (row: 'old' | 'new') =>
      `INSERT INTO ${name} ${this.rows(row, row === 'old' ? -1 : 1)}
       ON CONFLICT DO UPDATE SET ${columns.map((column) => `${column} = ${column} + excluded.${column}`).join(', ')}`;
    const works: [string, string][] = [
      [`INSERT ON "${table}"`, add('new')],
      [`DELETE ON "${table}"`, add('old')],
      [updateOf(table, [...new Set(read)]), `${add('old')}; ${add('new')}`],
    ];
    bookTriggers(name, works, (db) => this.make(db));
    tables.push(this as unknown as SumTable);
  }

  private make(db: Database): void {
    const { name, summed } = this;
    const keys = Object.keys(summed.keys);
    const declared = [
      ...keys.map((key) => `${key} ANY NOT NULL`),
      ...Object.keys(summed.sums).map((sum) => `${sum} REAL`),
    ];
    db.exec(`DROP TABLE IF EXISTS ${name};
      CREATE TABLE ${name} (${declared.join(', ')}, PRIMARY KEY (${keys.join(', ')})) STRICT, WITHOUT ROWID;
      INSERT INTO ${name} ${this.recount()}`);
  }

  /** Counts the sums anew and answers how many were wrong before. */
  rebuild(db: Database): number {
    const wrong = this.wrong(db).length;
    this.make(db);
    return wrong;
  }

  /** SQL for what a row adds to the sums; with `from`, for what all rows there add that meet a condition. */
  private rows(row: string, times = 1, from = '', condition = '1'): string {
    const { counts, keys, sums } = this.summed;
    const columns = [
      ...Object.entries<string>(keys).map(([name, sql]) => `${sql} AS ${name}`),
      ...Object.entries<string>(sums).map(([name, sql]) => `${times === 1 ? '' : `${times} * `}(${sql}) AS ${name}`),
    ];
    return `SELECT ${columns.join(', ')} ${from} WHERE ${counts} AND ${condition}`.replaceAll('row.', `${row}.`);
  }

  private recount(): string {
    const { table, keys, sums } = this.summed;
    const names = Object.keys(keys).join(', ');
    const totals = Object.keys(sums).map((sum) => `total(${sum}) AS ${sum}`);
    return `SELECT ${names}, ${totals.join(', ')} FROM (${this.rows('t', 1, `FROM "${table}" AS t`)}) GROUP BY ${names}`;
  }

  /** SQL for the same columns, for members who don't see every row: it sums up the rows `t` that meet a condition. */
  of(condition: string): string {
    return `(${this.rows('t', 1, `FROM "${this.summed.table}" AS t`, condition)})`;
  }

  /** The sums that differ from a recount, by more than answers show. */
  wrong(db: Database): Record<string, SqlValue>[] {
    const [keys, sums] = [Object.keys(this.summed.keys), Object.keys(this.summed.sums)];
    const differing = sums.map((sum) => `abs(ifnull(kept.${sum}, 0) - ifnull(fresh.${sum}, 0)) > 0.001`);
    return db.all(
      `SELECT * FROM ${this.name} AS kept FULL JOIN (${this.recount()}) AS fresh USING (${keys.join(', ')})
       WHERE ${differing.join(' OR ')}`,
    );
  }
}

/** One text for each sum that is wrong. */
export const wrongKeptSums = (db: Database): string[] =>
  tables.flatMap((table) => table.wrong(db).map((row) => `${table.name} differs: ${JSON.stringify(row)}`));

export const rebuildKeptSums = (db: Database): number =>
  db.transaction(() => tables.reduce((wrong, table) => wrong + table.rebuild(db), 0));
