import { fieldValue, type SortItem, sortRows } from '@common/filter';

/** The way in which rows hang together: each names its parent's key, or each holds a list of the rows below it. */
export type TreeShape = { parentField: string } | { childrenField: string };

/** A row's place in the tree. */
export interface Branch {
  /** The level, counted from 0. */
  level: number;
  /** Whether the rows below are shown; null for a row with none below it. */
  expanded: boolean | null;
}

/** Arranges the rows of a tree list. A row whose parent is not in the list stands at the top. */
export class GridTree<R> {
  /** All rows as one list, which the grid's data source filters. */
  readonly rows: R[] = [];
  private parents = new Map<R, R>();
  /** The rows that pass the filters but stand below no other such row: their figures hold those of all that do. */
  highest: R[] = [];
  /** The rows that pass the filters, and those above them. */
  private below = new Map<R | undefined, R[]>();
  private branches = new Map<R, Branch>();

  constructor(
    private readonly given: R[],
    private readonly shape: TreeShape,
    private readonly keyOf: (row: R) => unknown,
  ) {
    this.read();
  }

  /** Takes the page's list as it is now. */
  read() {
    const { shape, given, rows } = this;
    const parents = (this.parents = new Map<R, R>());
    const byKey = new Map(given.map((row) => [this.keyOf(row), row]));
    const take = (row: R, parent: R | undefined) => {
      rows.push(row);
      if (parent && parent !== row) parents.set(row, parent);
      if ('childrenField' in shape) {
        for (const child of (fieldValue(row, shape.childrenField) ?? []) as R[]) take(child, row);
      }
    };
    rows.length = 0;
    for (const row of given) {
      take(row, 'parentField' in shape ? byKey.get(fieldValue(row, shape.parentField)) : undefined);
    }
  }

  /** Keeps the rows that were found, below their parents; each row's children are sorted among themselves. */
  narrow(found: R[], sort: SortItem[] | null | undefined) {
    const passed = new Set(found);
    this.highest = found.filter((row) => !this.above([row]).some((up) => passed.has(up)));
    const kept = new Set([...found, ...this.above(found)]);
    this.below = new Map();
    for (const row of sortRows([...this.rows], sort)) {
      if (!kept.has(row)) continue;
      const parent = this.parents.get(row);
      if (!this.below.get(parent)?.push(row)) this.below.set(parent, [row]);
    }
  }

  /** The rows that must be open for these to show. */
  above(rows: R[]): R[] {
    const all = new Set<R>();
    for (const row of rows) {
      for (let up = this.parents.get(row); up && !all.has(up); up = this.parents.get(up)) all.add(up);
    }
    return [...all];
  }

  /** The rows on the screen, from above. */
  arrange(expandedKeys: readonly unknown[]): R[] {
    const open = new Set(expandedKeys);
    this.branches = new Map();
    const place = (row: R, level: number) => {
      const children = this.below.get(row);
      const expanded = children ? open.has(this.keyOf(row)) : null;
      this.branches.set(row, { level, expanded });
      if (expanded) for (const child of children!) place(child, level + 1);
    };
    for (const row of this.below.get(undefined) ?? []) place(row, 0);
    return [...this.branches.keys()];
  }

  /** How many levels are on the screen. */
  get levels(): number {
    return [...this.branches.values()].reduce((most, { level }) => Math.max(most, level + 1), 0);
  }

  branchOf(row: R): Branch | null {
    return this.branches.get(row) ?? null;
  }
}
