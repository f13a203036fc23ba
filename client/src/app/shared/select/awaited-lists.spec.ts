/*
 * Checks how a save waits for a list from which the form takes its default: when the list comes,
 * when it never comes, and when another save is still running. A small select plays the part of
 * the real ones, and `lost` sets how many of its loads fail. Fake timers let the seconds between
 * the tries pass at once.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { followSave } from '@core/saving';
import { defer, of, Subject, throwError } from 'rxjs';
import { withDefaults } from './awaited-lists';
import { EntitySelect, type EntitySelectConfig } from './entity-select';

interface Project {
  title: string;
}

/** The number of times for which the line still loses the list. */
let lost: number;

@Component({ template: '' })
class ProjectSelectComponent extends EntitySelect<Project> {
  readonly config: EntitySelectConfig<Project> = {
    cacheKey: 'projects',
    title: 'Select',
    objectTitle: 'Project',
    searchFields: [],
    display: ({ title }) => title,
    load: () => new HttpRequest(defer(answer), (failure) => throwError(() => failure)),
  };
}

/**
 * Runs once per subscription, because `load` defers it. With `lost` at 3, the first three loads
 * fail and the fourth brings the list; `Infinity` never counts down, so every load fails.
 */
const answer = () => (lost-- > 0 ? throwError(() => new HttpFailure(0, '')) : of([{ title: 'Tower' }]));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A form that begins with the first project. */
function openForm(losses: number) {
  lost = losses;
  const fixture = TestBed.createComponent(ProjectSelectComponent);
  const inputs = { businessUser: new BusinessUser(), financialYear: new FinancialYear() };
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const form = { project: '', saved: [] as string[], save: () => {} };
  // Subscribed before the first `detectChanges`, so that no early event is missed.
  fixture.componentInstance.dataLoaded.subscribe((projects) => (form.project = projects![0].title));
  // Reads `form.project` when the save really runs, so `saved` shows whether the default was there
  // by then.
  form.save = () => withDefaults(() => form.saved.push(form.project), fixture.nativeElement);
  fixture.detectChanges();
  return form;
}

it.each([0, 1, 3])(
  'saves with a default whose list is on its way, also when the line has lost it %s times',
  async (losses) => {
    const form = openForm(losses);
    form.save();
    expect(form.saved).toEqual([]);
    // Longer than the six tries, one second apart, after which `withDefaults` gives up.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(form.saved).toEqual(['Tower']);
  },
);

it('says that a default does not come, and holds up no further save', async () => {
  const form = openForm(Infinity);
  form.save();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(form.saved).toEqual([]);
  expect(document.querySelector('.lg-notice.error')!.textContent).toContain('Defaults-Missing');
  // The list was struck off when the wait ended, so this save runs at once, with the project still
  // empty.
  form.save();
  expect(form.saved).toEqual(['']);
});

it('shows no default that a running save leaves out', async () => {
  const answer = new Subject<void>();
  followSave(answer).subscribe();
  const form = openForm(0);
  // Gives the list time to arrive, so that an empty project shows the running save holding the
  // default back.
  await vi.advanceTimersByTimeAsync(0);
  expect(form.project).toBe('');
  answer.complete();
  expect(form.project).toBe('Tower');
});
