import { afterNextRender, DestroyRef, inject, Injector, NgZone } from '@angular/core';
import { afterPaint } from '../after-paint';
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

  constructor(
    private readonly grid: HTMLElement,
    private readonly layout: GridLayout,
    private readonly isTyped: () => boolean,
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
    this.layout.fitFigures(neededWidths(table, columns, this.isTyped() ? this.layout.grown() : []));
    if (this.layout.isTight()) this.layout.fitTexts(textWidths(table, columns));
  };
}

/**
 * The width that each column needs whose figures or totals don't fit into it, by its id. Of the `grown` ones it is told
 * too when they need less.
 */
function neededWidths(table: HTMLTableElement, columns: GridColumn[], grown: string[]): Record<string, number> {
  const needed: Record<string, number> = {};
  const rows = [...table.tBodies[0].rows];
  columns.forEach((column, place) => {
    const inColumn = rows.map((row) => row.cells[place]);
    const foot = table.tFoot?.rows[0].cells[place];
    const cells = [
      ...(column.holdsFigures ? longest(inColumn) : []),
      // A code or a telephone number is a text, but a cut one would be another number, too. Its digits differ in width.
      ...(column.holdsText ? longest(inColumn, 20).filter(isNumber) : []),
      ...(foot?.firstElementChild ? [foot] : []),
    ];
    const widths = cells.filter(({ offsetWidth }) => offsetWidth).map(widthOf);
    const isCut = widths.some(({ needs, has }) => needs > has + 0.05);
    // The cell in which somebody types is not measured, and must not change its width.
    const mayShrink = grown.includes(column.id) && !rows.some((row) => row.cells[place]?.matches('.edited'));
    if (isCut || (mayShrink && widths.length))
      needed[column.id] = Math.ceil(Math.max(...widths.map(({ needs }) => needs)));
  });
  return needed;
}

/** The width of each text column's longest texts, by its id. */
function textWidths(table: HTMLTableElement, columns: GridColumn[]): Record<string, number> {
  const rows = [...table.tBodies[0].rows];
  return Object.fromEntries(
    columns.flatMap((column, place) => {
      if (!column.holdsText) return [];
      const cells = longest(rows.map((row) => row.cells[place])).filter(({ offsetWidth }) => offsetWidth);
      return [[column.id, Math.ceil(Math.max(0, ...cells.map((cell) => widthOf(cell).needs)))]];
    }),
  );
}

const isNumber = ({ textContent }: HTMLElement) => /\p{Nd}/u.test(textContent) && !/\p{L}/u.test(textContent);

/** The cells to measure. Digits are all of one width, so the longest are enough, some of which may be bold. */
function longest(cells: (HTMLElement | undefined)[], count = 3): HTMLElement[] {
  return cells
    .flatMap((cell) => (cell && !cell.matches('.edited') ? [{ cell, length: cell.textContent.trim().length }] : []))
    .sort((a, b) => b.length - a.length)
    .slice(0, count)
    .map(({ cell }) => cell);
}

function widthOf(cell: HTMLElement): { needs: number; has: number } {
  const { offsetWidth, clientWidth } = cell;
  // Totals stand in lines, which are as wide as the cell; their texts are not.
  const lines = cell.matches('tfoot td') ? [...cell.children] : [cell];
  const texts = lines.map((line) => {
    const content = document.createRange();
    content.selectNodeContents(line);
    return content.getBoundingClientRect().width;
  });
  const { paddingLeft, paddingRight } = getComputedStyle(cell);
  const frame = parseFloat(paddingLeft) + parseFloat(paddingRight) + offsetWidth - clientWidth;
  return { needs: Math.max(...texts) + frame, has: cell.getBoundingClientRect().width };
}
