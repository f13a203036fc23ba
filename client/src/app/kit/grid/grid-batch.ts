import { firstBroken, ruleMessage } from '../validation/rules';
import { type GridColumn, write } from './grid-column';

/** A row with cells that were changed and not yet saved. */
export interface RowChange<R = any> {
  key: unknown;
  /** The row, with its new values. */
  data: R;
  /** The changed cells alone, by their fields. */
  values: Record<string, any>;
  /** The same cells as they were before. */
  before: Record<string, any>;
  /** False when one of the values breaks a rule of its column. */
  isValid: boolean;
}

interface Cell<R> {
  column: GridColumn<R>;
  before: unknown;
  /** It went with a save that got no answer: it may be stored by now, also where it was put back since. */
  isSent?: boolean;
}

interface Touched<R> {
  data: R;
  /** The changed cells by their fields, for pages may describe their columns anew. */
  cells: Map<string, Cell<R>>;
}

/** Edits that wait to be saved together. They stand in the rows, and pass on to the rows that are loaded anew. */
export class GridBatch<R> {
  private readonly touched = new Map<unknown, Touched<R>>();

  constructor(
    private readonly keyOf: (row: R) => unknown,
    /** Is called when the changes have gone. */
    private readonly emptied: () => void,
  ) {}

  changes(): RowChange<R>[] {
    return [...this.touched].flatMap(([key, row]) => {
      const { data } = row;
      const cells = changedCells(row);
      if (!cells.length) return [];
      const values = Object.fromEntries(cells.map(([field, { column }]) => [field, column.read(data)]));
      const before = Object.fromEntries(cells.map(([field, cell]) => [field, cell.before]));
      return [{ key, data, values, before, isValid: cells.every(([, { column }]) => !this.fault(column, data)) }];
    });
  }

  /** Accepts the changes after they were saved: what stands in the rows counts from now on. */
  accept() {
    this.touched.clear();
    this.emptied();
  }

  /** Keeps the changes that went with a save which got no answer, so that the next one sends these cells again. */
  keepSent() {
    for (const row of this.touched.values()) for (const [, cell] of changedCells(row)) cell.isSent = true;
  }

  /** Puts the old values back. */
  discard() {
    for (const row of this.touched.values()) {
      for (const [field, { before }] of changedCells(row)) write(row.data, field, before);
    }
    this.accept();
  }

  /** Keeps the old value before a cell is edited. */
  watch(data: R, column: GridColumn<R>) {
    const key = this.keyOf(data);
    const row = this.touched.get(key) ?? { data, cells: new Map() };
    this.touched.set(key, row);
    const field = column.options.dataField!;
    if (!row.cells.has(field)) row.cells.set(field, { column, before: column.read(data) });
  }

  /**
   * Writes the waiting values into rows that were just loaded. What stood there when they were typed stays known: somebody
   * else may have changed it since, which nobody has seen.
   */
  carryOver(rows: R[]) {
    if (!this.touched.size) return;
    for (const data of rows) {
      const row = this.touched.get(this.keyOf(data));
      if (!row || row.data === data) continue;
      row.cells = new Map(changedCells(row));
      for (const [field, { column }] of row.cells) write(data, field, column.read(row.data));
      row.data = data;
    }
  }

  isChanged(column: GridColumn<R>, data: R): boolean {
    const cell = this.touched.get(this.keyOf(data))?.cells.get(column.options.dataField ?? '');
    return !!cell && differs({ ...cell, column }, data);
  }

  /** The fault of a changed cell, as a sentence. */
  fault(column: GridColumn<R>, data: R): string | null {
    const { validationRules, caption = '' } = column.options;
    const broken =
      validationRules && this.isChanged(column, data) && firstBroken(validationRules, column.read(data), data);
    return broken ? ruleMessage(broken, caption) : null;
  }
}

function changedCells<R>({ data, cells }: Touched<R>) {
  return [...cells].filter(([, cell]) => differs(cell, data));
}

const differs = <R>({ column, before, isSent }: Cell<R>, data: R) => isSent || !same(before, column.read(data));

const same = (a: unknown, b: unknown) =>
  a instanceof Date && b instanceof Date ? +a === +b : Object.is(a ?? null, b ?? null);
