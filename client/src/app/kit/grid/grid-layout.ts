import { computed, linkedSignal, signal } from '@angular/core';
import type { SortItem } from '@common/filter';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import {
  type ColumnDef,
  columnOrderingFeature,
  columnPinningFeature,
  columnSizingFeature,
  columnVisibilityFeature,
  injectTable,
  rowSortingFeature,
  tableFeatures,
} from '@tanstack/angular-table';
import { isPhone } from '../phone';
import type { Column, ColumnState } from '../types';
import { coversAt, type FittedColumn, fitInto, isTight, leastText, widthOf } from './fit-columns';
import { columnId, GridColumn } from './grid-column';
import { nameAmong } from './row-places';

const features = tableFeatures({
  columnOrderingFeature,
  columnPinningFeature,
  columnSizingFeature,
  columnVisibilityFeature,
  rowSortingFeature,
});
type TableColumn = ColumnDef<typeof features, object, unknown>;

const noRows: object[] = [];
const leastWidth = 40;
/** What the names of a tree list give up for each level, with the arrow before the first. */
const levelIndent = 20;

/**
 * The layout of a grid: which columns show, in what order and width, and the sorting. The page asks for one, and the
 * user changes it.
 */
export class GridLayout<R = any> {
  private readonly definitions = signal<TableColumn[]>([]);
  /** All columns of the page, in its order, without bands. */
  readonly columns = signal<GridColumn<R>[]>([]);
  /** The columns that the user has shown or hidden against the page's wish. */
  private readonly chosen = signal<Record<string, boolean>>({});
  /** The widths that figures have needed beyond what their columns had. */
  private readonly needed = signal<Record<string, number>>({});
  /** The widths that what the columns have shown needs. */
  private readonly contents = signal<Record<string, number>>({});

  readonly table = injectTable(() => ({
    features,
    data: noRows,
    columns: this.definitions(),
    manualSorting: true,
    sortDescFirst: false,
    maxMultiSortColCount: 4,
  }));

  /** The columns that stay at the start, those that scroll, and those that stay at the end. */
  private readonly parts = computed(() => {
    const byId = new Map(this.columns().map((column) => [column.id, column]));
    const at = (side: 'start' | 'center' | 'end') =>
      this.table.getPinnedVisibleLeafColumns(side).map(({ id }) => byId.get(id)!);
    return { start: at('start'), center: at('center'), end: at('end') };
  });

  /** The columns as they stand, from the reading start to the end. */
  readonly shown = computed<GridColumn<R>[]>(() =>
    Object.entries(this.parts()).flatMap(([side, columns]) =>
      columns.map((column, place) => {
        column.start = side === 'start' ? `${this.sizeOf(columns.slice(0, place))}px` : undefined;
        column.end = side === 'end' ? `${this.sizeOf(columns.slice(place + 1))}px` : undefined;
        return column;
      }),
    ),
  );

  /** The first of the page's own columns: in a tree list it shows the levels. */
  readonly leading = computed(() => {
    const { start, center, end } = this.parts();
    const data = [...start, ...center, ...end].filter(({ kind }) => kind === 'data');
    return data.find(({ options }) => options.caption) ?? data[0];
  });
  /** How many levels of a tree list are open. */
  readonly levels = signal(0);

  /** The columns that share the room the others leave: those without a width, else one, a name rather than a figure. */
  private readonly takers = computed(() => {
    const sizes = this.table.atoms.columnSizing.get();
    const visible = this.ordered().filter(({ id }) => this.isVisible(id));
    const unsized = visible.filter(({ id }) => !sizes[id]);
    const open = unsized.filter(({ id, options }) => !options.width && !this.needed()[id]);
    if (open.length) return open;
    const free = unsized.filter(({ options }) => !options.fixed);
    const texts = free.filter(({ type }) => type === 'string');
    const widest = (texts.length ? texts : free).reduce<GridColumn | null>(
      (best, column) => (best && pixels(best.options) >= pixels(column.options) ? best : column),
      null,
    );
    return [widest ?? unsized.at(-1)];
  });

  /** The columns for which the table is read: the name of its rows, and the amount that is marked or comes first. */
  private readonly leads = computed(() => {
    const shown = this.ordered().filter(({ id, kind }) => kind === 'data' && this.isVisible(id));
    const marked = shown.filter(({ options }) => options.place === 'figure');
    const name = shown.find(({ options }) => options.place === 'title') ?? nameAmong(shown);
    return [name, ...(marked.length ? marked : [shown.find(isFigure)])];
  });

  /** The size of the box in which the table stands. A phone's is as wide as the window until it is measured. */
  readonly room = signal({ width: isPhone() ? innerWidth : Infinity, height: 0 }, { equal: isSameSize });
  /** How far the table is scrolled sideways, from the reading start. */
  readonly scrolled = signal(0);

  /** The columns with the widths that they ask for. */
  private readonly asked = computed(() => {
    const sizes = this.table.atoms.columnSizing.get();
    const takers = this.takers().map((column) => column?.id);
    const leads = this.leads();
    // A phone would change from the table to its rows of two lines when a further level is opened.
    const indent = isPhone() ? 0 : this.levels() * levelIndent;
    const leastBranch = indent && leastText + indent;
    return Object.entries(this.parts()).flatMap(([side, columns]) =>
      columns.map((own): FittedColumn => {
        const { id, holdsText } = own;
        const figures = this.needed()[id] ?? 0;
        const branch = own === this.leading() && !sizes[id] ? leastBranch : 0;
        const width = Math.max(this.table.getColumn(id)?.getSize() ?? 0, figures, branch);
        const content = this.contents()[id] ?? width;
        const whole = sizes[id] ? width : Math.max(width, content);
        const [isFixed, takesRest] = [side !== 'center', takers.includes(id)];
        const kind = { isFigure: isFigure(own), leads: leads.includes(own), isFixed, takesRest };
        const column = { id, width, whole, needs: width, least: width, ...kind };
        // The width that the user has chosen is left alone, and that of a phone's fixed names, which take several lines.
        if (sizes[id] || (isPhone() && column.isFixed)) return column;
        // The others make room for half as much again: a text that is longer still would be cut all the same.
        const needs = Math.min(content, holdsText ? 1.5 * width : width);
        const least = Math.min(needs, width, holdsText ? branch || leastText : Infinity);
        return { ...column, needs: Math.max(figures, needs), least: Math.max(figures, least) };
      }),
    );
  });

  /** Whether a phone has room for the table as it is. */
  readonly fits = computed(() => !isPhone() || widthOf(this.asked()) <= this.room().width);

  /** Whether the page has been turned: from then on what was in sight stays there. */
  readonly isTurned = signal(false);
  private readonly sized = linkedSignal<{ room: number; columns: FittedColumn[] }, FittedColumn[]>({
    source: () => ({ room: this.room().width, columns: this.asked() }),
    computation: ({ room, columns }, before) => {
      const wereAll = before?.source.room === room && widthOf(before.value) <= room;
      return fitInto(room, columns, this.isTurned() && wereAll);
    },
  });
  /** Whether the columns ask for more room than there is. */
  readonly isTight = computed(() => isTight(this.room().width, this.asked()));
  private readonly widths = computed(() => new Map(this.sized().map(({ id, width }) => [id, width])));

  /** The width below which the grid scrolls sideways instead of squeezing its columns. */
  readonly leastWidth = computed(() => widthOf(this.sized()));

  /** What hides the columns that the box would cut at its edges: no figure is drawn in part. */
  readonly covers = computed(() => coversAt(this.scrolled(), this.room().width, this.sized()));

  /** The width of the columns that stay at each edge. */
  readonly fixedWidths = computed(() => ({
    start: this.sizeOf(this.table.getPinnedVisibleLeafColumns('start')),
    end: this.sizeOf(this.table.getPinnedVisibleLeafColumns('end')),
  }));

  /** `changed` is told of what the user does, not of what the page sets. */
  constructor(private readonly changed: () => void) {}

  set(columns: Column<R>[], own: GridColumn<R>[]) {
    const leaves: GridColumn<R>[] = [...own];
    const used = new Set<string>();
    const define = (column: Column<R>, band: Message = ''): TableColumn => {
      let id = columnId(column);
      while (used.has(id)) id += "'";
      used.add(id);
      if (column.columns) {
        const inside = column.columns.map((inner) =>
          define(inner, column.name ? madeText(column.name) : column.caption),
        );
        return { id: `band ${id}`, header: translator().translate(column.caption), columns: inside };
      }
      leaves.push(new GridColumn(id, column, 'data', band));
      return {
        id,
        accessorFn: () => null,
        size: pixels(column),
        minSize: leastWidth,
      };
    };
    const defined = columns.map((column) => define(column));
    this.columns.set(leaves);
    this.definitions.set([
      ...own.map(({ id, options }): TableColumn => ({
        id,
        accessorFn: () => null,
        size: pixels(options),
        enableSorting: false,
      })),
      ...defined,
    ]);
    this.table.setColumnOrder([]);
    this.table.setColumnSizing({});
    this.table.setColumnPinning({
      start: [...own.map(({ id }) => id), ...fixedAt(leaves, 'start')],
      end: fixedAt(leaves, 'end'),
    });
    this.setSorting(leaves.map(({ id, options }) => ({ id, ...options })));
    this.chosen.set({});
    this.showColumns();
  }

  /** Takes over what was kept on the device; columns that no longer exist are passed over. */
  restore(stored: ColumnState[]) {
    const known = new Set(this.columns().map(({ id }) => id));
    const states = stored.filter(({ id }) => known.has(id));
    this.table.setColumnOrder(joined<{ id: string }>(states, this.columns()).map(({ id }) => id));
    const sized = states.filter(({ width }) => typeof width === 'number');
    this.table.setColumnSizing(Object.fromEntries(sized.map(({ id, width }) => [id, width as number])));
    this.setSorting(states);
    const chosen = states.filter(({ chosen }) => chosen !== undefined);
    this.chosen.set(Object.fromEntries(chosen.map(({ id, chosen }) => [id, chosen!])));
    this.showColumns();
  }

  /** The state of each column, without its filters. */
  state(): ColumnState[] {
    const sizes = this.table.atoms.columnSizing.get();
    const sorting = this.table.atoms.sorting.get();
    const chosen = this.chosen();
    return this.ordered().map(({ id, options }, visibleIndex) => {
      const sortIndex = sorting.findIndex((sort) => sort.id === id);
      return {
        id,
        dataField: options.dataField,
        visible: this.isVisible(id),
        visibleIndex,
        ...(chosen[id] !== undefined && { chosen: chosen[id] }),
        ...(sizes[id] && { width: sizes[id] }),
        ...(sortIndex >= 0 && { sortIndex, sortOrder: sorting[sortIndex].desc ? 'desc' : 'asc' }),
      };
    });
  }

  /** The page's columns in their present order, hidden ones among them. */
  ordered(): GridColumn<R>[] {
    const order = this.table.atoms.columnOrder.get();
    const columns = this.columns().filter(({ kind }) => kind === 'data');
    return order.length ? columns.sort((a, b) => order.indexOf(a.id) - order.indexOf(b.id)) : columns;
  }

  isVisible(id: string) {
    return this.table.atoms.columnVisibility.get()[id] !== false;
  }

  /** Shows or hides a column by the user's choice. */
  choose(column: GridColumn<R>, visible: boolean) {
    const { [column.id]: _, ...others } = this.chosen();
    this.chosen.set(visible === wished(column) ? others : { ...others, [column.id]: visible });
    this.showColumns();
    this.changed();
  }

  showColumns() {
    const chosen = this.chosen();
    this.table.setColumnVisibility(
      Object.fromEntries(
        this.columns().map((column) => [
          column.id,
          column.options.available !== false && (chosen[column.id] ?? wished(column)),
        ]),
      ),
    );
  }

  private sizeOf(columns: { id: string }[]) {
    return columns.reduce((sum, { id }) => sum + this.widths().get(id)!, 0);
  }

  /**
   * Gives columns the width that their figures need. The others stay as wide as they are: a table that changes with each
   * page is restless.
   */
  fitFigures(widths: Record<string, number>) {
    const others = Object.entries(widths).filter(([id, width]) => width !== this.needed()[id]);
    if (others.length) this.needed.update((needed) => ({ ...needed, ...Object.fromEntries(others) }));
  }

  /** Tells what the columns need: what one leaves free goes to others that are too narrow. */
  fitContents(widths: Record<string, number>) {
    const longer = Object.entries(widths).filter(([id, width]) => width > (this.contents()[id] ?? 0));
    if (longer.length) this.contents.update((contents) => ({ ...contents, ...Object.fromEntries(longer) }));
  }

  /** The columns that figures have widened. */
  grown(): string[] {
    return Object.keys(this.needed());
  }

  readonly takesRest = (column: GridColumn<R>) => this.takers().includes(column);

  width(column: GridColumn<R>) {
    return !this.isTight() && this.takesRest(column) ? null : `${this.widths().get(column.id)}px`;
  }

  resize(id: string, width: number) {
    this.table.setColumnSizing((sizes) => ({ ...sizes, [id]: Math.max(Math.round(width), leastWidth) }));
    this.changed();
  }

  /** Gives a column the width again that the page asks for. */
  forgetWidth(id: string) {
    this.table.setColumnSizing(({ [id]: _, ...others }) => others);
  }

  /** Puts a column before or behind another one. */
  move(id: string, target: string, behind: boolean) {
    if (id === target) return;
    const order = this.others(id);
    this.place(id, order.indexOf(target) + (behind ? 1 : 0));
    this.changed();
  }

  place(id: string, index: number) {
    const order = this.others(id);
    order.splice(index, 0, id);
    this.table.setColumnOrder(order);
  }

  private others(id: string) {
    return this.ordered().flatMap((column) => (column.id === id ? [] : [column.id]));
  }

  sortOrder(id: string): 'asc' | 'desc' | null {
    const sort = this.table.atoms.sorting.get().find((item) => item.id === id);
    return sort ? (sort.desc ? 'desc' : 'asc') : null;
  }

  /** Turns a column's sorting on: rising, falling, then as the list comes. `add` keeps the other sorted columns. */
  toggleSort(id: string, add: boolean) {
    this.table.getColumn(id)?.toggleSorting(undefined, add);
    this.changed();
  }

  sort(id: string, order: 'asc' | 'desc' | null) {
    this.table.setSorting(order ? [{ id, desc: order === 'desc' }] : []);
    this.changed();
  }

  /** The sorting in the form in which a store is asked. */
  sortItems(): SortItem[] {
    const columns = this.columns();
    return this.table.atoms.sorting.get().flatMap(({ id, desc }) => {
      const options = columns.find((column) => column.id === id)?.options;
      const selector = options?.sortField ?? options?.dataField;
      return selector ? [{ selector, desc }] : [];
    });
  }

  private setSorting(columns: { id: string; sortOrder?: 'asc' | 'desc'; sortIndex?: number }[]) {
    const sorted = columns.filter(({ sortOrder }) => sortOrder).sort((a, b) => (a.sortIndex ?? 0) - (b.sortIndex ?? 0));
    this.table.setSorting(sorted.map(({ id, sortOrder }) => ({ id, desc: sortOrder === 'desc' })));
  }
}

/** Adds to columns in their order those that are missing, each behind the one that it follows among all. */
export function joined<T extends { id: string }>(ordered: T[], all: T[]): T[] {
  const columns = [...ordered];
  const placeOf = (column?: T) => columns.findIndex(({ id }) => id === column?.id);
  all.forEach((column, place) => {
    if (placeOf(column) < 0) columns.splice(placeOf(all[place - 1]) + 1, 0, column);
  });
  return columns;
}

/** Whether a column holds amounts or quantities: the numbers of records are written without groups. */
const isFigure = ({ type, options, holdsFigures }: GridColumn) =>
  type === 'number' && holdsFigures && !/^#0?$/.test(String(options.format));

const isSameSize = (a: { width: number; height: number }, b: typeof a) => a.width === b.width && a.height === b.height;

const wished = ({ options }: GridColumn) => options.visible !== false;

const fixedAt = (columns: GridColumn[], side: 'start' | 'end') =>
  columns.filter(({ options }) => options.fixed && (options.fixedPosition ?? 'start') === side).map(({ id }) => id);

/** The width in pixels that a column asks for, or needs at least. */
function pixels({ width, minWidth = 100 }: Column): number {
  if (typeof width === 'number') return width;
  return width?.endsWith('px') ? parseFloat(width) : minWidth;
}
