/*
 * Drives the grid through a small page, as a table on desktops and as a list with a form on
 * phones. The open function builds the page in the chosen version and returns helpers that press
 * buttons and wait for the view. The page answers requests for new rows as its fields answered and
 * row say, and records what it was asked, what was tapped and how many edits were reported. The
 * tests then compare these records and the names in the list with what the screen shows.
 */
import '@common/localization/locale';
import { Component, provideZoneChangeDetection, ViewChild, ViewContainerRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { madeText } from '@common/localization/message';
import { afterSaves } from '@core/saving';
import { UiHelperService } from '@core/ui-helper.service';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { provideKit } from '@kit/provide-kit';
import { Subject } from 'rxjs';
import { AdaptiveEditableGridComponent } from './adaptive-editable-grid.component';
import type { EditableColumn } from './editable-column';
import type { GridEditRequest } from './grid-edit-request';

/** A row with two amounts: setting the net one sets the gross one, and the other way round. */
class Line {
  constructor(
    public name: string,
    public net = 0,
    public locked = false,
  ) {}
  /**
   * The grid gets this as waitsExpr: a row without name and amount is still waiting to be written
   * in.
   */
  get isEmpty() {
    return !this.name && !this.net;
  }
  /**
   * Derived from net, so nothing is stored here: setting 10 makes net 5.
   */
  get gross() {
    return this.net * 2;
  }
  set gross(value) {
    this.net = value / 2;
  }
}

/**
 * The input in the edit template writes on change, and asks for a default as soon as it gets the
 * focus.
 */
@Component({
  imports: [AdaptiveEditableGridComponent],
  template: `
    <app-adaptive-editable-grid
      allowCopy
      allowDeleteAll
      validateExpr="net"
      lockedExpr="locked"
      waitsExpr="isEmpty"
      [data]="data"
      [columns]="columns"
      (addRequest)="answer($event)"
      (copyRequest)="answer($event)"
      (edited)="edits = edits + 1"
      (itemTap)="tapped = $event"
    >
      <ng-template #editTemplate let-field
        ><input
          [value]="field.cellInfo.value"
          (change)="field.cellInfo.setValue($any($event.target).value)"
          (focus)="field.cellInfo.preset?.('default')"
      /></ng-template>
    </app-adaptive-editable-grid>
  `,
})
class PageComponent {
  @ViewChild(AdaptiveEditableGridComponent) grid!: AdaptiveEditableGridComponent<Line>;
  /**
   * One ordinary row, one locked row and one that is still empty; the tests count on this order.
   */
  data = [new Line('a', 1), new Line('b', 2, true), new Line('', 0)];
  columns: EditableColumn[] = [
    { dataField: 'gross', caption: madeText('Total'), allowEditing: true },
    { dataField: 'net', caption: 'Amount' },
    { dataField: 'name', caption: 'Name', allowEditing: true },
  ];
  answered = true;
  /**
   * The row that the page hands over for the next request; with null it makes a new one.
   */
  row: Line | null = null;
  asked: (Line | undefined)[] = [];
  edits = 0;
  tapped: Line | null = null;

  /**
   * The row is filled in even when handled is false, so a refused request shows that the grid
   * heeds the flag.
   */
  answer(request: GridEditRequest<Line>) {
    this.asked.push(request.oldParams);
    request.handled = this.answered;
    request.params = this.row ?? new Line('new');
  }
}

async function open(mobile: boolean) {
  TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit(), provideRouter([])] });
  // Replaced before the page is created, so that its first rendering already has the chosen
  // version.
  vi.spyOn(TestBed.inject(UiHelperService), 'isMobileVersion').mockReturnValue(mobile);
  const fixture = TestBed.createComponent(PageComponent);
  const page = fixture.componentInstance;
  const host: HTMLElement = fixture.nativeElement;
  // Elements take the focus only inside the document, and click searches all of it.
  document.body.append(host);
  TestBed.inject(MessageBoxService).setRootViewContainerRef(fixture.componentRef.injector.get(ViewContainerRef));
  fixture.autoDetectChanges();
  // Tests change the page's fields directly, so the view is marked before waiting for it.
  const settle = async () => {
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
  };
  // Finds a button by its label, or else by its text; place counts the matches in the document. A
  // missing button throws, which makes waitFor try again.
  const click = async (name: string, place = 0) => {
    const isNamed = (button: HTMLElement) => (button.getAttribute('aria-label') ?? button.textContent!.trim()) === name;
    await vi.waitFor(() => [...document.querySelectorAll('button')].filter(isNamed)[place].click(), 10_000);
    await settle();
  };
  await settle();
  return { page, host, settle, click, names: () => page.data.map(({ name }) => name) };
}

it('changes the list only as the page and the locks allow', async () => {
  const { page, host, click, names } = await open(false);
  page.answered = false;
  await click('Add');
  await click('Copy', 0);
  expect(host.querySelectorAll('button[aria-label=Delete]')).toHaveLength(2); // The locked row has no such button.
  expect([names(), page.edits]).toEqual([['a', 'b', ''], 0]);

  page.answered = true;
  page.row = page.data[2]; // The page fills an empty line that is there already.
  await click('Copy', 1);
  // The second Copy belongs to b. The handed row is in the list already, so nothing is added, but
  // it counts as an edit.
  expect([names(), page.asked.at(-1), page.edits]).toEqual([['a', 'b', ''], page.data[1], 1]);
  page.row = null;
  await click('Add');
  await click('Delete', 0);
  expect([names(), page.edits]).toEqual([['b', '', 'new'], 3]);

  await click('Delete-All');
  await click('Yes');
  // The locked row stays, and the removal of several rows is reported as one edit.
  expect([names(), page.edits]).toEqual([['b'], 4]);
});

it('takes off one row by a double-click on its bin, under which the next row has come', async () => {
  const { page, host, settle, names } = await open(false);
  // Unlocked, so that b has a bin too and could be hit by the second click.
  page.data[1].locked = false;
  page.grid.refresh();
  await settle();
  // The detail of a click is its count in a series, so 2 marks the second half of a double-click.
  // The bin is looked up anew each time, as the first one leaves with its row.
  for (const detail of [1, 2]) {
    host.querySelector('tbody button[aria-label=Delete]')!.dispatchEvent(new MouseEvent('click', { detail }));
    await settle();
  }
  expect(names()).toEqual(['b', '']);
});

it('deletes no row by Enter before the bin itself has the keyboard, and gives that back to the cell', async () => {
  const { page, host, settle, names } = await open(false);
  const cell = host.querySelector('tbody button[aria-label=Delete]')!.closest('td')!;
  cell.focus();
  cell.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await settle();
  const bin = document.activeElement as HTMLElement;
  // Enter on the cell has just moved the focus to its bin; all rows are still there.
  expect([bin.ariaLabel ?? bin.getAttribute('aria-label'), names()]).toEqual(['Delete', ['a', 'b', '']]);
  bin.click();
  await settle();
  expect([document.activeElement!.tagName, names()]).toEqual(['TD', ['b', '']]);
  // The last line takes its cells along.
  const last = [...host.querySelectorAll<HTMLElement>('tbody button[aria-label=Delete]')].at(-1)!;
  last.focus();
  last.click();
  await settle();
  expect([document.activeElement!.tagName, names()]).toEqual(['TD', ['b']]);
  // The one row left is unlocked and taken off too. With no cell remaining, the focus goes to the
  // button that adds a row.
  page.data[0].locked = false;
  page.grid.refresh();
  await settle();
  const only = host.querySelector<HTMLElement>('tbody button[aria-label=Delete]')!;
  only.focus();
  only.click();
  await vi.waitFor(() => expect(document.activeElement!.textContent).toContain('Add-Row'));
  expect(names()).toEqual([]);
});

it('takes off the rows whose bins were pressed while others had to wait, however often', async () => {
  const { page, host, settle, names } = await open(false);
  // Nothing is laid out in tests, so the elements are given a place.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([1] as unknown as DOMRectList);
  page.data.push(...['d', 'e', 'f'].map((name) => new Line(name)));
  page.grid.refresh();
  await settle();
  // Until this completes, the steps queued after it have to wait.
  const answer = new Subject<void>();
  afterSaves(() => answer);
  const bins = host.querySelectorAll('tbody button[aria-label=Delete]');
  // The locked row has no bin, so these places mean row a twice and then row d.
  for (const place of [0, 0, 2]) {
    for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']) {
      bins[place].dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 }));
    }
  }
  const saved = vi.fn();
  // Queued behind the deletions, so its call tells that they are through.
  afterSaves(saved);
  // Nothing has gone yet, and the row pressed twice is marked once.
  expect([names().length, host.querySelectorAll('[data-waiting]').length]).toEqual([6, 2]);
  answer.complete();
  await vi.waitFor(() => expect(saved).toHaveBeenCalled(), 30_000);
  expect([names(), host.querySelector('[data-waiting]')]).toEqual([['b', '', 'e', 'f'], null]);
});

it('goes on in a new row when Enter ends the last cell, before the next key', async () => {
  const { page, host, settle } = await open(false);
  // Bound before it is replaced, because the replacement still calls it.
  const answer = page.answer.bind(page);
  page.answer = (request) => {
    answer(request);
    // Asks for the cell while the new row is not yet on the screen.
    page.grid.editWhenShown(request.params!, 'gross');
  };
  page.grid.grid!.editCell(2, 'name');
  // Reads the focused element at each call, so the second Enter goes to the new row's input.
  const enter = () =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  enter();
  // One turn is all the grid gets here, as a fast typist's next key would not wait for the page to
  // settle.
  await new Promise((next) => setTimeout(next));
  expect(page.data).toHaveLength(4);
  expect(document.activeElement!.closest('tr')).toBe(host.querySelector('tbody tr:last-child'));
  expect(document.activeElement!.matches('td.edited input')).toBe(true);
  enter();
  await settle();
  expect(page.data).toHaveLength(4); // only the last cell leads to a new row
});

it('writes nothing into rows that it only shows', async () => {
  const { page } = await open(false);
  // A fresh page holds the same starting rows, so a changed value or an added property would make
  // the texts differ.
  expect(JSON.stringify(page.data)).toBe(JSON.stringify(new PageComponent().data));
});

it('keeps the rows that wait to be written in behind the others, however these are sorted', async () => {
  const { host, settle } = await open(false);
  const head = [...host.querySelectorAll('th')].find(({ textContent }) => textContent!.includes('Amount'))!;
  // Cell 0 has the row's number or mark and cell 1 the total, so cell 2 is the amount.
  const amounts = () =>
    [...host.querySelectorAll('tbody tr')].map((line) => (line as HTMLTableRowElement).cells[2].textContent!.trim());
  // Ascending gives 1, 2 and descending 2, 1; the empty row's 0 comes last both times, though it
  // is the smallest.
  for (const sorted of ['۱۲۰', '۲۱۰']) {
    head.click();
    await settle();
    expect(amounts().join('')).toBe(sorted);
  }
});

it('numbers its rows as messages name them, also when they are sorted, and leaves the order for a new one', async () => {
  const { page, host, settle, click } = await open(false);
  const numbers = () =>
    [...host.querySelectorAll('tbody tr')].map((line) => line.firstElementChild!.textContent!.trim());
  expect(numbers()).toEqual(['۱', '', '']); // The others have marks in its place.
  const head = [...host.querySelectorAll('th')].find(({ textContent }) => textContent!.includes('Amount'))!;
  head.click();
  await settle();
  head.click();
  await settle();
  // Descending puts b with 2 above a with 1, yet a keeps number 1, its place in the data.
  expect(numbers()).toEqual(['', '۱', '']);
  // Above the others, typing would go on from the new row in theirs.
  page.row = new Line('new', 0.5);
  await click('Add');
  // The rows are back in the order of the data, where the new one is the fourth.
  await vi.waitFor(() => expect(numbers()).toEqual(['۱', '', '', '۴']));
});

it('edits a copy on phones, which takes its place when the form is confirmed', async () => {
  const { page, host, click, settle, names } = await open(true);
  const tap = (place: number) => (host.querySelectorAll<HTMLElement>('[role=listitem]')[place].click(), settle());
  await tap(1);
  // The tap is reported to the page, but no copy is asked for, so no form can change the row.
  expect([page.tapped, page.asked]).toEqual([page.data[1], []]); // The row is locked.

  page.row = new Line('copy');
  await tap(0);
  // The form works on the row that the page handed over, after the values of the tapped one were
  // written into it.
  expect(page.row).toMatchObject({ name: 'a', net: 1 });
  page.row.name = 'A';
  await click('Back', 1);
  await click('Yes'); // What was typed may go.
  // Only the copy was renamed, so giving it up leaves the list as it was.
  expect(names()).toEqual(['a', 'b', '']);

  // A default that comes late is nobody's work.
  await tap(0);
  // The form has inputs for the two editable columns, total and name; this is the name's, whose
  // focus sets the default.
  document.querySelectorAll('.fields input')[1].dispatchEvent(new Event('focus'));
  expect(page.row.name).toBe('default');
  await click('Back', 1);
  // The form closes without a question, since a preset value does not count as a change.
  expect(host.querySelector('app-row-form')).toBeNull();

  await tap(0);
  page.row.name = 'A';
  await click('OK');
  // The copy itself now stands in the list. This is the first edit counted: the forms that were
  // left reported none.
  expect([names(), page.data[0] === page.row, page.edits]).toEqual([['A', 'b', ''], true, 1]);

  page.row = null;
  await click('Add');
  // A new row stays out of the list until its form is confirmed.
  expect(names()).toHaveLength(3);
  await click('OK');
  expect(names()).toEqual(['A', 'b', '', 'new']);

  await tap(2);
  await click('Delete');
  expect(names()).toHaveLength(4);
  await click('Yes');
  // The empty row went after the question was answered; together with the change and the addition
  // that makes three edits.
  expect([names(), page.edits]).toEqual([['A', 'b', 'new'], 3]);
  expect(host.querySelector('app-row-form')).toBeNull();
});
