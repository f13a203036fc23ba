/*
 * Mounts the real grid inside small host pages, drives it by clicks, keys and its own methods, and
 * then checks the drawn table, the model rows and the grid's state. Every spec but one starts with
 * `show`, which builds a page of four lines in pages of three and hands back helpers that read the
 * DOM anew at each call. The exception opens a second host twice, to see a layout survive on the
 * device. Loading and drawing end later than the call that starts them, so specs wait for
 * `whenStable` before they look, except where a result must be there at once.
 */
import '@common/localization/locale';
import { Component, provideZoneChangeDetection, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { LoadOptions } from '@common/filter';
import { madeText } from '@common/localization/message';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { kit } from '@common/texts/kit';
import { dataSource } from '@kit/data/data-source';
import { customStore } from '@kit/data/stores';
import { provideKit } from '@kit/provide-kit';
import type { Column } from '../types';
import { CellTemplateDirective } from './cell-template.directive';
import { headMenu } from './head-menu';
import { GridComponent } from './grid.component';
import { GridSettingsDirective } from './grid-settings.directive';

/** A line whose amount follows from what is set, as in the models. */
class Line {
  amount = 0;
  locked = false;
  /**
   * Written by the `quantity` setter alone, so that it can't part from `amount`.
   */
  private units = 0;
  constructor(
    readonly id: number,
    public product: { name: string },
    quantity: number,
  ) {
    // Goes through the setter, so the amount is right from the start: a quantity of 4 gives 40.
    // Field initialisers run before this, so `amount = 0` doesn't wipe it out.
    this.quantity = quantity;
  }
  get quantity() {
    return this.units;
  }
  /**
   * Keeps `amount` at ten times the quantity. An edit that wrote past this setter would leave the
   * old amount standing, which the specs would notice.
   */
  set quantity(value: number) {
    this.units = value;
    this.amount = value * 10;
  }
}

/**
 * Host for nearly all specs. It refuses to edit a line that is locked, notes the id of each edited
 * one, and sets no `keyField`, so a row is known by its object and not by its id.
 */
@Component({
  imports: [GridComponent, CellTemplateDirective],
  template: `
    <lg-grid
      showRowNumber
      [dataSource]="lines"
      [columns]="columns"
      [pageSize]="3"
      [editing]="editing"
      [selection]="selection"
      (editStart)="$event.cancel = $event.data.locked"
      (edited)="edits.push($event.data.id)"
    >
      <ng-template lgCell="product" let-cell>«{{ cell.text }}»</ng-template>
    </lg-grid>
  `,
})
class Page {
  /**
   * Quantities fall from 4 to 1 while the ids rise from 1 to 4, so sorting by quantity turns the
   * list round. With three rows to a page, "glue" alone stands on the second.
   */
  lines = ['pen', 'ink', 'book', 'glue'].map((name, place) => new Line(place + 1, { name }, 4 - place));
  columns: Column<Line>[] = [
    { dataField: 'product.name', caption: 'Product', cellTemplate: 'product' },
    { dataField: 'quantity', caption: 'Quantity', dataType: 'number', allowEditing: true },
    { dataField: 'amount', caption: 'Amount', dataType: 'number' },
  ];
  /**
   * A plain field, as are its neighbours: a spec that changes one later has to mark the view or
   * run change detection itself.
   */
  editing = false;
  selection: 'single' | 'multiple' = 'single';
  edits: number[] = [];
  readonly grid = viewChild.required(GridComponent);
}

/**
 * Host whose settings give the grid a `stateKey`, under which its layout is kept in
 * `localStorage`.
 */
@Component({
  imports: [GridComponent, GridSettingsDirective],
  template: `<lg-grid [settings]="{ stateKey: 'grid-test-v1' }" [dataSource]="rows" [columns]="columns" />`,
})
class ListPage {
  rows = [
    { id: 1, name: 'a', code: '1' },
    { id: 2, name: 'b', code: '2' },
  ];
  columns: Column[] = [
    { dataField: 'name', caption: 'Name' },
    { dataField: 'code', caption: 'Code' },
  ];
  readonly grid = viewChild.required(GridComponent);
}

async function show(editing = false) {
  registerTexts(kit);
  useTranslator(new Translator('en'));
  TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit()] });
  const fixture = TestBed.createComponent(Page);
  // Set before the first change detection, so that the grid already describes its columns for
  // editing when it is built.
  fixture.componentInstance.editing = editing;
  fixture.autoDetectChanges();
  // The grid puts off its first load to a microtask, so there are no rows to read before this.
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  // One array for each row drawn, the row's number first: the first line reads '1', '«pen»', '4',
  // '40'.
  const cells = () =>
    [...element.querySelectorAll('tbody tr')].map((row) => [...row.children].map((cell) => cell.textContent!.trim()));
  const head = (name: string) => [...element.querySelectorAll('th')].find((th) => th.textContent!.includes(name))!;
  // `grid()` may be read only now: a required view query throws until the first change detection
  // has filled it.
  return { fixture, page: fixture.componentInstance, grid: fixture.componentInstance.grid(), element, cells, head };
}

describe('lg-grid', () => {
  it('shows the sums that the server sends with a page, and asks for all rows only for a total that the user adds', async () => {
    const { fixture, page, grid, element } = await show();
    const takes: (number | undefined)[] = [];
    // Notes how many rows each request wants; an undefined `take` is a request for all. The sum of
    // 500 is wrong on purpose, for the rows add up to 10: so the total shown betrays whether it
    // came from the server or was counted.
    const load = async ({ take }: LoadOptions) => {
      takes.push(take);
      return { data: page.lines.slice(0, take), totalCount: 4, sums: { quantity: 500 } };
    };
    grid.configure({ dataSource: dataSource({ store: customStore<Line>({ load }), pageSize: 3 }) });
    grid.configure({ summaries: [{ column: 'quantity', summaryType: 'sum' }] });
    await fixture.whenStable();
    const totals = () => element.querySelector('tfoot')!.textContent;
    expect([totals(), takes]).toEqual([expect.stringContaining('500'), [3]]);
    // This total isn't among the page's `summaries`, so the server's sums no longer do and the
    // grid fetches all rows. Both totals are then counted from them: 4 + 3 + 2 + 1 = 10, and 4 as
    // the highest.
    grid.addSummery('max', 'quantity');
    await fixture.whenStable();
    expect([totals(), takes]).toEqual([expect.stringMatching(/10.*4/), [3, undefined]]);
  });

  it('shows a page of the list, sorts it, and begins the next page at its top with the count going on', async () => {
    const { fixture, element, cells, head } = await show();
    expect(cells()[0]).toEqual(['1', '«pen»', '4', '40']);
    expect(cells().length).toBe(3);
    head('Quantity').click();
    await fixture.whenStable();
    expect(head('Quantity').ariaSort).toBe('ascending');
    expect(cells().map(([, product]) => product)).toEqual(['«glue»', '«book»', '«ink»']);
    const box = element.querySelector('.scroll')!;
    box.scrollTop = 50;
    element.querySelector<HTMLElement>('[aria-label="Page 2"]')!.click();
    await fixture.whenStable();
    // Under the ascending order "pen" comes last. Its number is its place in the whole list, 1 × 3
    // + 1 = 4, and not its id, which is 1.
    expect(cells()).toEqual([['4', '«pen»', '4', '40']]);
    expect(box.scrollTop).toBe(0);
  });

  it('takes two lines for a row where a phone has no room, and shows the rest after a tap', async () => {
    // Must come before `show`, for the grid asks `isPhone()` just once, while it is built.
    document.body.classList.add('app-mobile');
    vi.stubGlobal('innerWidth', 240);
    try {
      const { fixture, page, grid, element, cells } = await show();
      page.columns = [...page.columns, { dataField: 'locked', caption: 'Locked', dataType: 'boolean' }];
      page.selection = 'multiple';
      page.lines[0].locked = true;
      fixture.changeDetectorRef.markForCheck();
      await fixture.whenStable();
      // The whole row is one cell now. What found no room, such as "Locked", waits for the tap.
      expect(cells()[0]).toEqual([expect.stringMatching(/^«pen»\s+4\s+40$/)]);
      const [face, box] = ['.face', 'tbody input'].map((name) => element.querySelector<HTMLElement>(name)!);
      const more = () => element.querySelector('tbody dl')?.textContent?.trim();
      box.click();
      // A click on the box ticks the row but doesn't unfold it.
      expect([grid.selectedRows(), more()]).toEqual([[page.lines[0]], undefined]);
      face.click();
      fixture.detectChanges();
      expect(more()).toMatch(/^Locked/);
      // The tap that unfolded the row has left its tick alone, since the grid doesn't pick on a
      // cell with `aria-expanded`.
      expect(grid.selectedRows()).toEqual([page.lines[0]]);
      // The row has nothing more to show, so a tap ticks it.
      element.querySelectorAll<HTMLElement>('.face')[1].click();
      // On a phone a tap toggles its own row, so "pen" stays ticked beside "ink".
      expect(grid.selectedRows()).toEqual(page.lines.slice(0, 2));
      // Where cells are edited the grid gives up the rows of two lines, however narrow the screen
      // is.
      page.editing = true;
      fixture.changeDetectorRef.markForCheck();
      await fixture.whenStable();
      expect(cells()[0].slice(1, 4)).toEqual(['«pen»', '4', '40']);
    } finally {
      // Body class and window width outlive a spec, so they are put back even when an expectation
      // throws.
      vi.unstubAllGlobals();
      document.body.classList.remove('app-mobile');
    }
  });

  it('shows what is changed in the objects of the page, without being told', async () => {
    const { fixture, page, cells } = await show();
    // Nothing is marked or refreshed here: in `ngDoCheck` the grid asks each drawn row whether its
    // values have changed.
    page.lines[0].quantity = 7;
    fixture.detectChanges();
    expect(cells()[0]).toEqual(['1', '«pen»', '7', '70']);
  });

  it('edits cell by cell, through the setters of the rows, and passes over locked ones', async () => {
    const { fixture, page, element, cells } = await show(true);
    page.lines[1].locked = true;
    // Looked up at each use, because the editor moves from cell to cell and may be gone.
    const field = () => element.querySelector<HTMLInputElement>('td input')!;
    const press = (key: string) => field().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    element.querySelector<HTMLElement>('tbody tr td:nth-child(3)')!.click();
    field().value = '12';
    press('Tab');
    expect(page.lines[0].amount).toBe(120);
    expect(cells()[0]).toEqual(['1', '«pen»', '12', '120']);
    // The editor is in the third row: "ink", between the two, is locked, so its `editStart` was
    // cancelled.
    expect(field().closest('tr')).toBe(element.querySelectorAll('tbody tr')[2]);
    field().value = '99';
    // Something else on the page takes what is typed so far, and must hear when it is taken back.
    field().dispatchEvent(new Event('change'));
    press('Escape');
    await fixture.whenStable();
    // "book" is back at 2 after the 99, yet its id is among the edits beside that of "pen", so
    // that listeners learn of the return.
    expect([page.lines[2].quantity, page.edits]).toEqual([2, [1, 3]]);
    expect(field()).toBeNull();
    element.querySelector<HTMLElement>('tbody tr:last-child td:nth-child(3)')!.click();
    field().value = '4';
    field().dispatchEvent(new Event('change'));
    page.lines[2].quantity++; // A scan adds a piece meanwhile, which isn't taken back.
    press('Escape');
    // The typed 4 had become 5 by the scan. Escape finds another value than the one typed and
    // leaves it; going back to 2 would lose the piece.
    expect(page.lines[2].quantity).toBe(5);
    element.querySelector<HTMLElement>('tbody tr:last-child td:nth-child(3)')!.click();
    press('Tab');
    // The browser leads on from the last cell, and must not find its editor there.
    expect(field()).toBeNull();
  });

  it('goes down a column with Enter where a list is typed, also to the next page', async () => {
    const { fixture, page, grid, element } = await show(true);
    // Makes the amount editable too. Were Enter to go on to the next cell, the second figure would
    // land there and not in the row below.
    page.columns = page.columns.map((column) => ({ ...column, allowEditing: column.dataType === 'number' }));
    grid.entersDown = true;
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    element.querySelector<HTMLElement>('tbody tr:nth-child(2) td:nth-child(3)')!.click();
    for (const figure of ['7', '8', '9']) {
      const field = element.querySelector<HTMLInputElement>('td input')!;
      field.value = figure;
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
      // After "book" the next cell is on page 2, which has to be loaded before its editor can be
      // found.
      await fixture.whenStable();
    }
    // 7 went to "ink", 8 to "book" and 9 to "glue" across the page break; "pen", above the start,
    // keeps its 4.
    expect(page.lines.map(({ quantity }) => quantity)).toEqual([4, 7, 8, 9]);
  });

  it('turns the pages by key, and goes on there in the same column', async () => {
    const { fixture, element } = await show();
    const active = () => document.activeElement!.textContent!.trim();
    const press = async (key: string) => {
      // Sent to whatever has the focus, so a page turn that lost the keyboard would make the next
      // key go astray.
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      await fixture.whenStable();
    };
    element.querySelector<HTMLElement>('tbody tr:nth-child(3) td:nth-child(2)')!.focus();
    const names = [active()];
    for (const key of ['PageDown', 'PageUp']) {
      await press(key);
      names.push(active());
    }
    // The second page has a single row, so the place moves up to it.
    expect(names).toEqual(['«book»', '«glue»', '«book»']);
  });

  it('keeps typed text when the list is loaded anew meanwhile', async () => {
    const { fixture, page, grid, element } = await show(true);
    element.querySelector<HTMLElement>('tbody tr td:nth-child(3)')!.click();
    // No event follows, so the 8 exists in the open editor only.
    element.querySelector<HTMLInputElement>('td input')!.value = '8';
    page.lines.unshift(new Line(9, { name: 'pin' }, 1));
    await grid.refresh();
    fixture.detectChanges();
    // "pen" has moved from place 0 to 1. The grid sees that the edited row moves and finishes the
    // edit first, so the 8 goes to "pen" and not to "pin", which now stands in its old place.
    expect(page.lines[1].quantity).toBe(8);
  });

  it('lets the keyboard go on among other rows, and marks none of them without it', async () => {
    const { fixture, page, element } = await show();
    const mark = async () => {
      // New objects in a new array: no key of the old rows is found among them, so the mark can't
      // simply follow its row.
      page.lines = page.lines.map(({ id, product }) => new Line(id, product, 1));
      fixture.detectChanges();
      await fixture.whenStable();
      return [element.querySelectorAll('tr.current').length, element.contains(document.activeElement)];
    };
    element.querySelector<HTMLElement>('tbody tr:last-child td:nth-child(3)')!.focus();
    expect(await mark()).toEqual([1, true]);
    (document.activeElement as HTMLElement).blur();
    expect(await mark()).toEqual([0, false]);
  });

  it('selects the row to which a page leads, also where the keyboard is there already', async () => {
    const { grid, page } = await show();
    // In the second round the cell has the focus already and no `focusin` comes, so
    // `navigateToRow` has to select the row itself.
    for (let time = 0; time < 2; time++) {
      grid.clearSelection();
      await grid.navigateToRow(page.lines[1]);
      expect(grid.selectedRows()).toEqual([page.lines[1]]);
    }
  });

  it('takes the keyboard back after a pause, unless somebody works elsewhere by then', async () => {
    const { fixture, grid, element } = await show(true);
    const search = document.body.appendChild(document.createElement('input'));
    const cell = element.querySelector<HTMLElement>('tbody tr:nth-child(2) td:nth-child(3)')!;
    for (const isElsewhere of [false, true]) {
      cell.focus();
      // The grid notes here that the keyboard was inside it, so this must come before the blur.
      grid.configure({ disabled: true });
      cell.blur(); // The browser does so.
      if (isElsewhere) search.focus();
      grid.configure({ disabled: false });
      await fixture.whenStable();
      expect(document.activeElement).toBe(isElsewhere ? search : cell);
    }
    search.remove();
  });

  it('leaves the names of a tree room beside the indent of the levels that are open', async () => {
    const { fixture, page, grid } = await show();
    // Each line hangs below the one before, for the ids begin at 1: "ink" gets parent 1, which is
    // "pen". No row has the id 0, so "pen" is the root of a chain four levels deep.
    page.lines = page.lines.map((line, place) => Object.assign(line, { parent: place }));
    grid.configure({ keyField: 'id', tree: { parentField: 'parent' }, expandedKeys: [] });
    grid.layout.room.set({ width: 100, height: 100 });
    grid.layout.fitContents({ [grid.layout.leading()!.id]: 300 });
    const width = async () => {
      await fixture.whenStable();
      return parseFloat(grid.layout.width(grid.layout.leading()!)!);
    };
    const closed = await width();
    for (const { id } of page.lines) grid.expandRow(id);
    // The contents want 300 in a room of 100, so the width is held down. Opening the three deeper
    // levels adds 60 for their indent.
    expect([closed, await width()]).toEqual([110, 170]);
  });

  it('takes over a kept layout: known columns only, no filter, nothing that the page hides', async () => {
    const { fixture, page, grid, head, element } = await show();
    const [product, quantity, amount] = grid.state().columns;
    page.columns = page.columns.map((column, place) => ({ ...column, available: place !== 2 }));
    grid.restore({
      columns: [
        { ...quantity, visibleIndex: 0, sortOrder: 'desc', sortIndex: 0, filterValue: 1 },
        { ...product, visibleIndex: 1, visible: false, chosen: false },
        { id: 'gone', visible: true, visibleIndex: 2 },
        { ...amount, visibleIndex: 3, chosen: true },
      ],
    });
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    // "Product" was hidden by the user, "gone" is unknown, and "Amount" stays away although it was
    // chosen, because the page makes it unavailable.
    expect([...element.querySelectorAll('th')].map((th) => th.textContent!.trim())).toEqual(['#', 'Quantity']);
    expect(head('Quantity').ariaSort).toBe('descending');
    expect(grid.state().columns[0].filterValue).toBeUndefined();
  });

  it('keeps order, width and filters when the page describes the grid anew', async () => {
    const { fixture, page, grid, element } = await show();
    grid.columnOption('product.name', 'filterValue', 'n');
    grid.layout.move('quantity Quantity', 'product.name Product', false);
    grid.layout.resize('quantity Quantity', 222);
    page.columns = [...page.columns, { dataField: 'id', caption: madeText('Id') }];
    page.selection = 'multiple';
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    const heads = [...element.querySelectorAll('th')].map((th) => th.textContent!.trim());
    expect(heads).toEqual(['', '#', 'Quantity', 'Product', 'Amount', 'Id']);
    const rows = () => element.querySelectorAll('tbody tr').length;
    // The filter "n" still lets through just "pen" and "ink".
    expect([grid.state().columns[0].width, rows()]).toEqual([222, 2]);
    // The filter of a column that the page takes away waits for it.
    const rowsWith = async (available: boolean) => {
      grid.columnOption('product.name', 'available', available);
      await fixture.whenStable();
      return rows();
    };
    // Without its column the filter rests and the page is full again with 3 rows; with the column
    // back it leaves 2.
    expect([await rowsWith(false), await rowsWith(true)]).toEqual([3, 2]);
    // That of a column that the user hides goes, for nobody could see it any more.
    const product = grid.layout.ordered().find(({ id }) => id.startsWith('product.name'))!;
    headMenu(grid as GridComponent, product).find(({ text }) => text === 'Hide-Column')!.action!();
    await fixture.whenStable();
    expect(rows()).toBe(3);
    // The number's menu brings it back, even where no other column is left.
    const number = grid.layout.columns().find(({ kind }) => kind === 'number')!;
    const menu = headMenu(grid as GridComponent, number).filter(({ visible }) => visible !== false);
    expect(menu.map(({ text }) => text)).toEqual(['Choose-Columns']);
    const choice = menu[0].items!.find(({ text }) => text === 'Product')!;
    choice.action!();
    expect([choice.checked, grid.layout.isVisible(product.id)]).toEqual([true, true]);
  });

  it('keeps the layout of list pages on the device, without filters', async () => {
    // A layout kept by an earlier run would otherwise decide the order of the columns.
    localStorage.clear();
    const open = async () => {
      const fixture = TestBed.createComponent(ListPage);
      fixture.autoDetectChanges();
      await fixture.whenStable();
      return { fixture, grid: fixture.componentInstance.grid() };
    };
    TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit()] });
    const first = await open();
    first.grid.layout.move('code Code', 'name Name', false);
    first.grid.columnOption('code', 'filterValue', '1');
    first.fixture.destroy();
    const kept = localStorage.getItem('grid-test-v1-v2')!;
    expect(kept).not.toContain('filter');
    const { fixture } = await open();
    const heads = [...fixture.nativeElement.querySelectorAll('tr.heads th')].map((th) => th.textContent.trim());
    expect(heads).toEqual(['#', 'Code', 'Name']);
    // Had the filter on code "1" been kept, a single row would be left.
    expect(fixture.nativeElement.querySelectorAll('tbody tr').length).toBe(2);
  });

  it('puts columns that come with the data where they stood in the kept layout', async () => {
    const { fixture, page, grid } = await show();
    const kept = grid.state();
    const all = page.columns;
    // Hides the test runner's `describe` within this spec.
    const describe = async (columns: Column[]) => {
      page.columns = columns;
      fixture.changeDetectorRef.markForCheck();
      await fixture.whenStable();
    };
    // Leaves out the middle column. Merely added at the end on its return, it would stand after
    // "Amount"; the kept layout has to remember its place while it is away.
    await describe(all.toSpliced(1, 1));
    grid.restore(kept);
    await describe(all);
    expect(grid.state().columns.map(({ id }) => id)).toEqual(kept.columns.map(({ id }) => id));
  });
});
