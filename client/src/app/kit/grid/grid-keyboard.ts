import type { NgZone } from '@angular/core';
import { enteredEvent } from '../editors/entered';
import type { GridComponent } from './grid.component';
import { isRtl } from './head-drag';

const typed = /^.$/u;
const typingEnds = /^(Tab|Enter|Escape|ArrowUp|ArrowDown)$/;

/**
 * The keys of a grid. Tab leads to one cell, from there the arrows lead everywhere: through the rows, up into the
 * filter row and the heads. Keys that mean nothing here stay with the page.
 */
export class GridKeyboard {
  constructor(
    private readonly grid: GridComponent,
    zone: NgZone,
  ) {
    // The listener runs outside the zone: what is typed into a box is the box's affair, and the page need not look at
    // it.
    zone.runOutsideAngular(() =>
      grid.element.addEventListener('keydown', (event) => {
        // The browser opens the menu on this key. The page would take it for F10, which leaves.
        if (event.key === 'F10' && event.shiftKey) return event.stopPropagation();
        const typing = (event.target as Element).matches('input:not([type=checkbox]), textarea');
        if (!typing || typingEnds.test(event.key)) zone.run(() => this.handle(event));
      }),
    );
    grid.element.addEventListener(enteredEvent, ({ target }) => {
      const cell = grid.edits.cell();
      if (cell?.contains(target as Node)) this.enter(cell, 1);
    });
  }

  private handle(event: KeyboardEvent) {
    if (event.defaultPrevented || event.isComposing) return;
    const cell = (event.target as Element).closest<HTMLTableCellElement>('td, th');
    if (!cell) return;
    const section = cell.closest('tr')!.classList.contains('filters')
      ? 'filters'
      : cell.closest('thead')
        ? 'head'
        : 'body';
    const done = this.grid.edits.edit()
      ? this.inEditor(event, cell)
      : section === 'filters'
        ? this.inFilter(event, cell)
        : (section === 'head' ? this.onHead(event, cell) : this.onRow(event, cell)) || this.travel(event, cell);
    if (!done) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** The lines of the grid from above: heads, filter row and rows. Each has one cell for each column. */
  private get lines(): HTMLTableRowElement[] {
    const { element } = this.grid;
    return [...element.querySelectorAll<HTMLTableRowElement>('tr.heads, tr.filters, tbody > tr')];
  }

  private travel({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent, cell: HTMLTableCellElement): boolean {
    if (altKey || typed.test(key)) return false;
    const { lines } = this;
    const y = lines.indexOf(cell.closest('tr')!);
    const first = lines.findIndex((line) => line.parentElement!.tagName === 'TBODY');
    const forward = isRtl(cell) ? -1 : 1;
    const last = cell.closest('tr')!.cells.length - 1;
    const all = ctrlKey || metaKey;
    if (shiftKey && key !== 'PageUp' && key !== 'PageDown') return false;
    switch (key) {
      case 'ArrowRight':
        return this.go(y, cell.cellIndex + forward);
      case 'ArrowLeft':
        return this.go(y, cell.cellIndex - forward);
      case 'ArrowDown':
        return this.go(all ? lines.length - 1 : this.nextLine(y, 1, cell), cell.cellIndex);
      case 'ArrowUp':
        return this.go(all ? first : this.nextLine(y, -1, cell), cell.cellIndex);
      case 'Home':
        return this.go(all ? first : y, 0);
      case 'End':
        return this.go(all ? lines.length - 1 : y, last);
      case 'PageDown':
        return this.turn(1, y, first, cell.cellIndex);
      case 'PageUp':
        return this.turn(-1, y, first, cell.cellIndex);
    }
    return false;
  }

  /** The next line up or down. In the filter row, columns without a filter are passed over. */
  private nextLine(y: number, direction: 1 | -1, { cellIndex }: HTMLTableCellElement) {
    const next = this.lines[y + direction];
    const isGap = next?.matches('.filters') && !next.cells[cellIndex].querySelector('lg-filter-cell');
    return y + (isGap ? 2 * direction : direction);
  }

  /** Puts the focus on a cell; true even at the edge, where the page must not scroll instead. */
  go(y: number, x: number): boolean {
    const line = this.lines[y];
    const cell = line?.cells[x];
    if (cell) this.grid.focus(cell.querySelector<HTMLElement>('lg-filter-cell :is(input, select, button)') ?? cell);
    return true;
  }

  /** Goes on by a screenful; at the end of the rows shown, to the next page. */
  private turn(direction: 1 | -1, y: number, first: number, x: number): boolean {
    const { lines } = this;
    const box = this.grid.element.querySelector('.scroll')!;
    const room = box.clientHeight - lines[0].parentElement!.offsetHeight;
    const screenful = Math.max(Math.floor(room / (lines[first]?.offsetHeight || 1)) - 1, 1);
    const end = direction > 0 ? lines.length - 1 : first;
    if (y !== end) return this.go(direction > 0 ? Math.min(y + screenful, end) : Math.max(y - screenful, end), x);
    void this.turnPage(direction)?.then(() => {
      this.grid.drawNow();
      this.go(direction > 0 ? first : this.lines.length - 1, x);
    });
    return true;
  }

  /** Turns the page; null when there is no page in that direction. */
  private turnPage(direction: 1 | -1): Promise<void> | null {
    const { pages } = this.grid;
    return pages && (direction > 0 ? !pages.last : pages.index > 0)
      ? this.grid.goToPage(pages.index + direction)
      : null;
  }

  private onRow(event: KeyboardEvent, cell: HTMLTableCellElement): boolean {
    const { grid } = this;
    // A field inside a cell keeps its keys.
    if ((event.target as Element).matches('input:not([type=checkbox]), textarea, select')) return false;
    const { row, column } = grid.placeOf(cell);
    const data = grid.rows()[row];
    if (!data || !column) return false;
    const plain = !event.ctrlKey && !event.metaKey && !event.altKey;
    if (
      event.key === ' ' &&
      plain &&
      !(event.target as Element).matches('a, button') &&
      grid.selection !== 'none' &&
      !(grid.edits.allows(column) && column.type !== 'boolean')
    ) {
      if (grid.selection === 'multiple') grid.picked.toggle([data]);
      else grid.picked.set([data]);
      return true;
    }
    if (event.key.toLowerCase() === 'a' && (event.ctrlKey || event.metaKey) && grid.selection === 'multiple') {
      grid.pickAll();
      return true;
    }
    if (plain && this.onBranch(event, cell)) return true;
    if (event.key === 'Enter' && event.target === cell) {
      if (grid.edits.open(row, column.id)) return true;
      const command = cell.querySelector<HTMLElement>('a, button');
      if (!command || event.repeat) return !!command;
      // One that deletes is pressed by a further Enter: the cell's own ring doesn't say which of its commands is meant.
      if (command.matches('.lg-tone-red')) command.focus();
      else command.click();
      return true;
    }
    // The letter itself goes into the editor that has just opened, in place of the selected old text.
    if (plain && typed.test(event.key) && event.target === cell) grid.edits.open(row, column.id, event);
    return false;
  }

  /** Handles the keys in a tree list's leading column: forward opens a row, back closes it, Enter does either. */
  private onBranch({ key, target }: KeyboardEvent, cell: HTMLTableCellElement): boolean {
    const twig = cell.querySelector<HTMLElement>('.twig');
    if (!twig || target !== cell) return false;
    const isOpen = cell.closest('tr')!.getAttribute('aria-expanded') === 'true';
    const arrow = isOpen === isRtl(cell) ? 'ArrowRight' : 'ArrowLeft';
    if (key !== arrow && (key !== 'Enter' || cell.querySelector('a, button'))) return false;
    twig.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    this.grid.drawNow();
    return true;
  }

  private onHead(event: KeyboardEvent, cell: HTMLTableCellElement): boolean {
    const { layout } = this.grid;
    const column = layout.shown()[cell.cellIndex];
    if (column.kind === 'select' && event.key === ' ') {
      this.grid.pickAll();
      return true;
    }
    if (event.key === 'Enter' || event.key === ' ') {
      this.grid.toggleSort(column, event.shiftKey);
      return true;
    }
    if (event.altKey && event.key === 'ArrowDown') {
      cell.querySelector<HTMLElement>('.funnel')?.click();
      return true;
    }
    if (event.key !== 'ArrowRight' && event.key !== 'ArrowLeft') return false;
    const forward = (event.key === 'ArrowRight') !== isRtl(cell);
    if (event.shiftKey && column.options.allowResizing !== false) {
      layout.resize(column.id, cell.offsetWidth + (forward ? 10 : -10));
      return true;
    }
    if (event.ctrlKey && column.options.allowReordering !== false) {
      const neighbour = layout.shown()[cell.cellIndex + (forward ? 1 : -1)];
      if (neighbour?.kind === 'data') layout.move(column.id, neighbour.id, forward);
      return true;
    }
    return false;
  }

  private inFilter(event: KeyboardEvent, cell: HTMLTableCellElement): boolean {
    const y = this.lines.indexOf(cell.closest('tr')!);
    if (event.altKey || (event.target as Element).matches('select, [aria-expanded=true]')) return false;
    if (event.key === 'ArrowDown') return this.go(y + 1, cell.cellIndex);
    if (event.key === 'ArrowUp') return this.go(y - 1, cell.cellIndex);
    if (event.key !== 'Tab') return false;
    const cells = [...cell.closest('tr')!.cells];
    const others = event.shiftKey ? cells.slice(0, cell.cellIndex).reverse() : cells.slice(cell.cellIndex + 1);
    const next = others.find((other) => other.querySelector('lg-filter-cell'));
    return !!next && this.go(y, next.cellIndex);
  }

  private inEditor(event: KeyboardEvent, cell: HTMLTableCellElement): boolean {
    const { grid } = this;
    const target = event.target as Element;
    const { key, shiftKey } = event;
    // An open list or calendar of the editor needs these keys itself.
    const isOpen = target.closest('[aria-expanded=true]') && cell.contains(target);
    if (isOpen && key !== 'Tab') return false;
    if (key === 'Escape') {
      grid.edits.cancel();
      return true;
    }
    const direction = shiftKey ? -1 : 1;
    // Behind the last cell of the last page Tab leaves the grid.
    if (key === 'Tab') return this.leadOn(cell, direction);
    if (key === 'Enter' && !target.matches('textarea, button')) {
      this.enter(cell, direction);
      return true;
    }
    if (
      (key === 'ArrowDown' || key === 'ArrowUp') &&
      !target.matches('textarea, select, [role=combobox], [aria-haspopup]')
    ) {
      this.editBelow(cell, key === 'ArrowDown' ? 1 : -1);
      return true;
    }
    return false;
  }

  /** Ends the edit and begins that of the same column one row further, if need be on another page. */
  private editBelow(cell: HTMLElement, direction: 1 | -1): void {
    const { grid } = this;
    const { row, column } = grid.placeOf(cell);
    const { id } = column!;
    grid.edits.finish(true);
    const next = row + direction;
    if (grid.rows()[next]) {
      if (!grid.edits.open(next, id)) grid.focus(grid.cellElement(next, id)!);
      return;
    }
    grid.focus(grid.cellElement(row, id)!);
    void this.turnPage(direction)?.then(() => {
      grid.drawNow();
      grid.edits.open(direction > 0 ? 0 : grid.rows().length - 1, id);
    });
  }

  /** Enter never leaves the grid: behind the last cell it is for the page to go on, with a new row say. */
  private enter(cell: HTMLElement, direction: 1 | -1): void {
    if (this.grid.entersDown) this.editBelow(cell, direction);
    else if (!this.leadOn(cell, direction) && direction > 0) this.grid.lastCellEntered.emit();
  }

  /** Ends the edit and begins the next one; false when there is none. */
  private leadOn(cell: HTMLElement, direction: 1 | -1): boolean {
    const { grid } = this;
    const { row, column } = grid.placeOf(cell);
    grid.edits.finish(true);
    if (this.editNext(row, column!.id, direction)) return true;
    // The cell is drawn at once, or Tab would lead into the editor that has just been left.
    grid.drawNow();
    grid.focus(cell);
    return this.editOnNextPage(direction);
  }

  private editOnNextPage(direction: 1 | -1): boolean {
    const { grid } = this;
    return !!this.turnPage(direction)?.then(() => {
      grid.drawNow();
      // The search begins in the row before the page, which has no cells.
      const columns = grid.layout.shown().filter(grid.edits.allows);
      if (direction > 0) this.editNext(-1, columns.at(-1)!.id, 1);
      else this.editNext(grid.rows().length, columns[0].id, -1);
    });
  }

  /** Opens the next cell that lets itself be edited, over the ends of the rows. */
  private editNext(row: number, id: string, direction: 1 | -1): boolean {
    const { grid } = this;
    const columns = grid.layout.shown().filter(grid.edits.allows);
    let place = columns.findIndex((column) => column.id === id) + direction;
    for (let y = row; y >= -1 && y <= grid.rows().length; y += direction) {
      for (; place >= 0 && place < columns.length; place += direction) {
        if (grid.edits.open(y, columns[place].id)) return true;
      }
      place = direction > 0 ? 0 : columns.length - 1;
    }
    return false;
  }
}
