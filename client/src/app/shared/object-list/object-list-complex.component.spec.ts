/*
 * Drives the list component through its rendered page: deletion, search, found records and
 * commands on chosen rows. The open helper builds the page and hands back a click that waits for
 * it to settle, and deleteFirst adds choosing and deleting the first row to that. Data comes from
 * plain arrays or from a customStore whose load the test controls. Outcomes are read from the DOM,
 * from the focused element and from the calls that the mocks have received.
 */
import '@common/localization/locale';
import { provideZoneChangeDetection } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import type { LoadOptions } from '@common/filter';
import { translator } from '@common/localization/translator';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { Questions } from '@core/questions';
import { dataSource } from '@kit/data/data-source';
import { customStore } from '@kit/data/stores';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifyError } from '@kit/layers/notify';
import { provideKit } from '@kit/provide-kit';
import { of, throwError } from 'rxjs';
import type { ObjectListConfig } from './object-list-config';
import { ObjectListComplexComponent } from './object-list-complex.component';

type Config = Omit<ObjectListConfig<{ id: number }>, 'title'>;

it.each([
  ['list', true, '[role=row]'],
  ['grid', false, 'tbody td'],
])('a deleted row leaves the %s over a plain array', async (_, alwaysShowList, cell) => {
  const rows = [{ id: 1 }, { id: 2 }];
  const shown = await deleteFirst({ dataSource: rows, alwaysShowList, removeFunction: () => of(null) }, cell);
  // The removeFunction changes nothing itself, so the missing first record shows that the list
  // took it out of the very array it was given.
  expect([rows, shown]).toEqual([[{ id: 2 }], 1]);
});

it('the keyboard goes on to the neighbour of a deleted row, and after the last one to what adds the next', async () => {
  const config = { alwaysShowList: true, removeFunction: () => of(null) };
  await deleteFirst({ ...config, dataSource: [{ id: 1 }, { id: 2 }] }, '[role=row]');
  expect(document.activeElement!.matches('[role=row]')).toBe(true);
  // The second list needs a testing module of its own, because open configures one and creates a
  // component from it.
  TestBed.resetTestingModule();
  await deleteFirst({ ...config, dataSource: [{ id: 1 }] }, '[role=row]');
  expect(document.activeElement!.textContent).toContain(translator().translate('Add-First'));
});

it('a search that finds nothing can be cleared, and the keyboard goes on to what comes back', async () => {
  const { fixture, click } = open({ alwaysShowList: true, dataSource: [{ id: 1 }], listSearchColumns: ['id'] });
  await fixture.whenStable();
  const box: HTMLInputElement = fixture.nativeElement.querySelector('app-text-search input');
  box.value = '2';
  box.dispatchEvent(new Event('input'));
  // The query gives null until the empty state is rendered, and the call on null throws, so
  // waitFor tries again. The focus is set by hand because a click from a script doesn't move it,
  // and the button that holds it goes with the empty state.
  await vi.waitFor(() => fixture.nativeElement.querySelector('lg-state button').focus());
  await click('lg-state button');
  expect([box.value, document.activeElement!.matches('[role=row]')]).toEqual(['', true]);
});

it('a row that somebody else has deleted first leaves the list too', async () => {
  const stored = [{ id: 1 }, { id: 2 }];
  // Each load answers with a copy, so only the removeFunction changes what is stored.
  const load = () => Promise.resolve({ data: [...stored], totalCount: stored.length });
  // The record leaves the store before the call fails with 404, as if another user had been
  // quicker. One of two rows must then remain, although the deletion itself was refused.
  const removeFunction = () => (stored.shift(), throwError(() => new HttpFailure(404, 'Bank-Not-Found')));
  const source = dataSource({ store: customStore<{ id: number }>({ load }) });
  expect(await deleteFirst({ dataSource: source, removeFunction }, 'tbody td')).toBe(1);
});

it('shows what a check has found on a tab of its own, which goes once left', async () => {
  const { fixture } = open({ dataSource: [{ id: 1 }] });
  const tabs = async () => {
    // showFound is called from outside the template, so the view is marked by hand before the tabs
    // are read.
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    return [...fixture.nativeElement.querySelectorAll('[role=tab]')] as HTMLElement[];
  };
  const check = (found: number[]) =>
    fixture.componentInstance.showFound('Duplicate-Codes', 'id', found, 'No-Duplicate-Code');
  check([1]);
  const shown = await tabs();
  expect(shown.map(({ ariaSelected }) => ariaSelected)).toEqual(['false', 'true']);
  // Going back to the first tab takes away the whole row of tabs, not just the one with the
  // findings.
  shown[0].click();
  expect(await tabs()).toEqual([]);
  check([]);
  expect(await tabs()).toEqual([]);
});

it('tells of a deletion without an answer that the list shows what came of it', async () => {
  // The notice is raised first, as the usual handler would do, and then the failure follows with
  // status 0. Exactly one notice is expected at the end, so this one must have been replaced.
  const removeFunction = () => throwError(() => (notifyError('Save-Unanswered'), new HttpFailure(0, '')));
  await deleteFirst({ dataSource: [{ id: 1 }], removeFunction }, 'tbody td');
  const notices = [...document.querySelectorAll('.lg-notice.error')].map(({ textContent }) => textContent!.trim());
  expect(notices).toEqual([translator().translate('List-Tells-Outcome')]);
});

it('a command given while a filter is on its way takes the rows that it finds, not those of before', async () => {
  const answers: (() => void)[] = [];
  // A load without a filter answers at once, while a filtered one waits until the test calls its
  // entry in answers. That keeps the old two rows on the page while the commands are given.
  const load = async ({ filter }: LoadOptions) => {
    if (filter) await new Promise<void>((answer) => answers.push(answer));
    return { data: filter ? [{ id: 2 }] : [{ id: 1 }, { id: 2 }], totalCount: filter ? 1 : 2 };
  };
  const removeFunction = vi.fn(() => of(null));
  const source = dataSource({ store: customStore<{ id: number }>({ load }) });
  const config = { dataSource: source, allowMultiSelect: true, removeFunction };
  const { fixture } = open(config);
  await fixture.whenStable();
  source.filter(['id', '=', 2]);
  // Not awaited, since this load can't end before answers[0] is called further down.
  void source.load();
  await Promise.resolve();
  fixture.nativeElement.querySelector('th input').click();
  fixture.nativeElement.querySelector('[data-command=Delete] button').click();
  // A timer lets the waiting promises run first, so a deletion that was started too early would be
  // caught by the next line.
  await new Promise((done) => setTimeout(done));
  expect(removeFunction).not.toHaveBeenCalled();
  answers[0]();
  // The id is null because the rows were ticked, and they come as an array. Only record 2 may be
  // in it, although 1 and 2 were on the page when Delete was clicked.
  await vi.waitFor(() => expect(removeFunction).toHaveBeenCalledWith(null, [{ id: 2 }]));
});

it.each([
  ['at once for the rows on the page', 2, 0],
  ['after a question where more are ticked than are seen', 25, 1],
])('a command without a question changes records %s', async (_, count, asked) => {
  const call = vi.fn(() => new HttpRequest(of(null), throwError));
  const command = { text: 'Edit', icon: 'edit', inHeader: true, needsRows: true, call } as const;
  const dataSource = Array.from({ length: count }, (_row, at) => ({ id: at + 1 }));
  const { click } = open({ dataSource, allowMultiSelect: true, showEdit: false, commands: [command] });
  // The replaced box never answers, so the call stays undone until the test itself runs onYes.
  const question = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation(() => {});
  await click('th input');
  await click(`[aria-label="${translator().translate('Edit')}"]`);
  // Two rows give [0, 1], the call without a question; 25 rows give [1, 0], a question and no call
  // yet.
  expect([question, call].map(({ mock }) => mock.calls.length)).toEqual([asked, 1 - asked]);
  if (!asked) return;
  expect(question).toHaveBeenCalledWith(expect.objectContaining({ textParams: [count] }));
  question.mock.calls[0][0].onYes!();
  expect(call).toHaveBeenCalledWith(dataSource);
});

/** Deletes the first row, and answers how many are shown then. */
async function deleteFirst(config: Config, cell: string): Promise<number> {
  const { fixture, click } = open(config);
  await click(cell);
  await click('[data-command=Delete] button');
  return fixture.nativeElement.querySelectorAll(cell).length;
}

function open(config: Config) {
  TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit(), provideRouter([])] });
  // The question before a deletion is answered with Yes at once, so a click on Delete leads
  // straight to the removeFunction.
  vi.spyOn(TestBed.inject(Questions), 'askDelete').mockImplementation((_, yes) => yes());
  const fixture = TestBed.createComponent(ObjectListComplexComponent);
  fixture.componentRef.setInput('config', { title: '', ...config });
  fixture.autoDetectChanges();
  // Waits before the click so that the element is there, and after it so that the caller sees the
  // result. A selector that finds nothing makes the test fail here.
  const click = async (selector: string) => {
    await fixture.whenStable();
    fixture.nativeElement.querySelector(selector).click();
    await fixture.whenStable();
  };
  return { fixture, click };
}
