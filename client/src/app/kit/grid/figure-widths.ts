import { afterNextRender, DestroyRef, inject, Injector, NgZone } from '@angular/core';
import { afterPaint } from '../after-paint';
import { isNumber } from '../whole-numbers.directive';
import type { GridColumn } from './grid-column';
import type { GridLayout } from './grid-layout';

/**
 * Keeps the figures of a grid whole: a column grows with them. Templates draw many of them, so the cells are measured.
 * Where figures are typed, a column goes back with a slip of the keys once that is put right.
 */
export class FigureWidths {
  private readonly injector = inject(Injector);
  private readonly zone = inject(NgZone);
  private readonly life = inject(DestroyRef);
  private due = false;
  private dueSoon = false;
  private hasMeasuredRows = false;

  constructor(
    private readonly grid: HTMLElement,
    private readonly layout: GridLayout,
    private readonly isTyped: () => boolean,
    private readonly isFirstPage: () => boolean,
  ) {
    if (typeof ResizeObserver === 'undefined') return;
    // Nothing can be measured in a grid that is out of sight, and little before its font is there.
    this.zone.runOutsideAngular(() => {
      const observer = new ResizeObserver(this.fit);
      observer.observe(grid);
      grid.addEventListener('scroll', this.followScroll, { capture: true, passive: true });
      document.fonts?.addEventListener('loadingdone', this.fit);
      this.life.onDestroy(() => {
        observer.disconnect();
        document.fonts?.removeEventListener('loadingdone', this.fit);
      });
    });
  }

  /** Measures before the next picture goes out. */
  fitWhenDrawn() {
    if (this.due || this.life.destroyed) return;
    this.due = true;
    afterNextRender(
      () => {
        this.due = false;
        this.fit();
      },
      { injector: this.injector },
    );
  }

  /** Measures after the next picture, and once however often it is asked for until then. */
  fitSoon(first: () => void) {
    if (this.dueSoon) return;
    this.dueSoon = true;
    this.zone.runOutsideAngular(() =>
      afterPaint(() => {
        this.dueSoon = false;
        if (this.life.destroyed) return;
        first();
        this.fit();
      }),
    );
  }

  private readonly followScroll = () => {
    const box = this.grid.querySelector('.scroll');
    if (box) this.layout.scrolled.set(Math.abs(box.scrollLeft));
  };

  private readonly fit = () => {
    const table = this.grid.querySelector('table');
    const box = this.grid.querySelector<HTMLElement>('.scroll');
    if (box?.clientWidth) {
      // Rounded down, for a table that is wider by half a pixel would scroll.
      const width = Math.floor(box.getBoundingClientRect().width) - box.offsetWidth + box.clientWidth;
      this.layout.room.set({ width, height: box.clientHeight });
      this.followScroll();
    }
    if (!table || table.matches('.phone')) return;
    const columns = this.layout.shown();
    const rows = [...table.tBodies[0].rows].map((row) => [...row.cells]);
    const cells = columns.map((_, place) => longest(rows.map((row) => row[place])));
    this.layout.fitFigures(neededWidths(table, columns, cells, this.isTyped() ? this.layout.grown() : []));
    const { isTight, isTurned } = this.layout;
    const isTyped = this.isTyped();
    const staysStill = this.hasMeasuredRows && !this.isFirstPage();
    if (staysStill) isTurned.set(true);
    this.hasMeasuredRows ||= !table.querySelector('.awaited');
    const measured = (column: GridColumn) => {
      // Names that are typed keep the room for that, and figures take theirs as they grow.
      if (isTyped && column.options.allowEditing) return column.type === 'number';
      // The texts of further pages would move all columns.
      return column.holdsText ? !staysStill : column.kind === 'data';
    };
    const least = ({ holdsFigures }: GridColumn) => (isTyped && holdsFigures ? leastTyped : leastHead);
    // Where there is room for all, only what is cut can need more of it: most tables are whole.
    const cut = isTight() ? columns : columns.filter((_, place) => isCut(table, place, cells[place]));
    if (cut.length) this.layout.fitContents(contentWidths(table, columns, cells, measured, least, cut));
  };
}

/**
 * The width that each column needs whose figures or totals don't fit into it, by its id. Of the `grown` ones it is told
 * too when they need less.
 */
function neededWidths(
  table: HTMLTableElement,
  columns: GridColumn[],
  inColumns: HTMLElement[][],
  grown: string[],
): Record<string, number> {
  const needed: Record<string, number> = {};
  const edited = grown.length ? table.querySelector<HTMLTableCellElement>('tbody .edited')?.cellIndex : undefined;
  columns.forEach((column, place) => {
    const foot = table.tFoot?.rows[0].cells[place];
    const cells = [
      // Digits are all of one width, so a few are enough, some of which may be bold.
      ...(column.holdsFigures ? inColumns[place].slice(0, 3) : []),
      // A code or a telephone number is a text, but a cut one would be another number, too. Its digits differ in width.
      ...(column.holdsText ? inColumns[place].filter(({ textContent }) => isNumber(textContent)) : []),
      ...(foot?.firstElementChild ? [foot] : []),
    ];
    const widths = cells.filter(({ offsetWidth }) => offsetWidth).map(widthOf);
    const isCut = widths.some(({ needs, has }) => needs > has + 0.05);
    // The cell in which somebody types is not measured, and must not change its width.
    const mayShrink = grown.includes(column.id) && place !== edited;
    if (isCut || (mayShrink && widths.length))
      needed[column.id] = Math.ceil(Math.max(...widths.map(({ needs }) => needs)));
  });
  return needed;
}

/** Whether a text of a column ends in "…": in its head, its total or one of its longest cells. */
function isCut(table: HTMLTableElement, place: number, cells: HTMLElement[]): boolean {
  const [head, foot] = [headsOf(table)[place], table.tFoot?.rows[0].cells[place]];
  const texts = [head, ...cells, ...(foot ? [foot] : [])].flatMap((cell) => [
    ...(cell.matches('.lg-cut') ? [cell] : []),
    ...cell.querySelectorAll('.lg-cut, .lg-runs > *'),
  ]);
  return texts.some(({ clientWidth, scrollWidth }) => clientWidth && scrollWidth > clientWidth);
}

const headsOf = (table: HTMLTableElement) => table.tHead!.querySelector<HTMLTableRowElement>('.heads')!.cells;

/**
 * The widths that the columns' heads, longest cells and totals need, by the columns' ids: more than they have only for
 * those in `cut`.
 */
function contentWidths(
  table: HTMLTableElement,
  columns: GridColumn[],
  inColumns: HTMLElement[][],
  isMeant: (column: GridColumn) => boolean,
  least: (column: GridColumn) => number,
  cut: GridColumn[],
) {
  const heads = headsOf(table);
  return Object.fromEntries(
    columns.flatMap((column, place) => {
      if (!isMeant(column)) return [];
      const foot = table.tFoot?.rows[0].cells[place];
      const cells = [...inColumns[place], ...(foot?.firstElementChild ? [foot] : []), heads[place]];
      const widths = cells.filter(({ offsetWidth }) => offsetWidth).map((cell) => inkOf(cell) + frameOf(cell));
      const most = cut.includes(column) ? Infinity : heads[place].offsetWidth;
      return [[column.id, Math.min(most, Math.ceil(Math.max(least(column), ...widths)))]];
    }),
  );
}

/** The width in which a head shows the beginning of its caption beside its filter. */
const leastHead = 60;
/** The width in which a figure of nine digits can be typed. */
const leastTyped = 108;

/** The width of a cell's texts and pictures side by side, for the boxes around them may be as wide as the cell. */
function inkOf(cell: HTMLElement): number {
  // A link is a button, too: its text counts, for the button may be too narrow for it.
  const isInk = (node: Node) =>
    node instanceof Text ||
    (!node.textContent?.trim() && (node as Element).matches('button, img, input, svg:not(button svg)'));
  const accept = (node: Node) => (isInk(node) ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP);
  const inks = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, accept);
  const widths: number[] = [];
  while (inks.nextNode()) {
    const ink = document.createRange();
    ink.selectNode(inks.currentNode);
    const { width } = ink.getBoundingClientRect();
    if (width) widths.push(width + markBefore(inks.currentNode));
  }
  const gap = 4;
  return widths.reduce((sum, width) => sum + width + gap, -gap);
}

/** The width of a mark, such as a dot, that the style sets before a text. */
function markBefore({ parentElement }: Node): number {
  const { content, width, marginInlineEnd } = getComputedStyle(parentElement!, '::before');
  return content === 'none' ? 0 : (parseFloat(width) || 0) + (parseFloat(marginInlineEnd) || 0);
}

/** The cells to measure: to ask the browser for the widths of thousands would hold up each key. */
function longest(cells: (HTMLElement | undefined)[]): HTMLElement[] {
  return cells
    .flatMap((cell) => (cell && !cell.matches('.edited') ? [{ cell, length: cell.textContent.trim().length }] : []))
    .sort((a, b) => b.length - a.length)
    .slice(0, 20)
    .map(({ cell }) => cell);
}

function widthOf(cell: HTMLElement): { needs: number; has: number } {
  // Totals stand in lines, which are as wide as the cell; their texts are not.
  const lines = cell.matches('tfoot td') ? [...cell.children] : [cell];
  const texts = lines.map((line) => {
    const content = document.createRange();
    content.selectNodeContents(line);
    return content.getBoundingClientRect().width;
  });
  return { needs: Math.max(...texts) + frameOf(cell), has: cell.getBoundingClientRect().width };
}

/** The width of a cell's padding and borders. */
function frameOf(cell: HTMLElement): number {
  const { paddingLeft, paddingRight } = getComputedStyle(cell);
  return parseFloat(paddingLeft) + parseFloat(paddingRight) + cell.offsetWidth - cell.clientWidth;
}
