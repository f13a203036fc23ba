/*
 * Checks how edited objects are compared and when the user is asked about them. The first tests
 * compare two snapshots of one object around a change; the others open trackers in Angular's test
 * injector and run the real guard against them. The guard is given no component, so it learns of
 * the trackers only because each registers itself on creation. Where a question may come up, the
 * message box's `show` is replaced, and the test decides what the user answers, if anything.
 */
import { TestBed } from '@angular/core/testing';
import { HttpFailure } from '@core/http-request';
import { Contact } from '@core/models/contact';
import { Document } from '@core/models/document';
import { Project } from '@core/models/project';
import { runRequest } from '@core/run-request';
import { takeTyped } from '@core/typed-work';
import { MessageBoxService, type MessageBoxOptions } from '@kit/layers/message-box.service';
import { notifyError } from '@kit/layers/notify';
import { type Observable, of, Subject } from 'rxjs';
import { createSnapShot } from './snapshot';
import { leaveGuard } from './unsaved-changes.guard';
import { UnsavedChangesTracker } from './unsaved-changes-tracker';

// The makers are wrapped in functions because `record`, `rows` and `contact` are constants
// declared further down: they are first called when a test runs.
it.each<[string, () => [object, () => void], boolean]>([
  ['a field of the record', () => record((document) => (document.description = 'rent')), true],
  ['another project', () => record((document) => (document.project = new Project({ id: 2 }))), true],
  ['the same project, read again', () => record((one) => (one.project = new Project({ id: 1, title: 'x' }))), false],
  ['the last of many rows', () => rows(300, (all) => (all[299].quantity = 2)), true],
  ['a field of a contact', () => contact((one) => (one.note = 'late')), true],
  ['the category of a contact', () => contact((one) => (one.category = { id: 9 } as Contact['category'])), true],
])('sees %s: %s', (_, make, changed) => {
  const [instance, change] = make();
  const before = createSnapShot(instance);
  change();
  expect(createSnapShot(instance) !== before).toBe(changed);
});

/**
 * The project starts with id 1. Another id changes the snapshot, while a new title under the same
 * id doesn't, for only the id of master data is written.
 */
const record = (change: (document: Document) => void): [object, () => void] => {
  const document = new Document({ id: 1, project: { id: 1, title: 'Tower' }, transactions: [] });
  return [document, () => change(document)];
};
const rows = (count: number, change: (rows: { quantity: number }[]) => void): [object, () => void] => {
  const all = Array.from({ length: count }, () => ({ quantity: 1 }));
  return [all, () => change(all)];
};
const contact = (change: (contact: Contact) => void): [object, () => void] => {
  const one = new Contact({ id: 1, category: { id: 3 } });
  return [one, () => change(one)];
};

/**
 * The tracker calls `inject` in its fields and constructor, which throws outside an injection
 * context.
 */
const open = () => TestBed.runInInjectionContext(() => new UnsavedChangesTracker());
/**
 * The returned list fills as the guard answers, so an empty one means that it is still waiting.
 */
const leave = (next?: object) => {
  const answers: unknown[] = [];
  const answer = TestBed.runInInjectionContext(() =>
    leaveGuard(null, ...([null, null, next] as unknown as [any, any, any])),
  );
  (answer as Observable<boolean>).subscribe((left) => answers.push(left));
  return answers;
};

it('answers the header from a check of the last seconds, and whoever leaves afresh, also for a popup', () => {
  const page = open();
  const popup = open();
  const rows = [{ amount: 1 }];
  page.resetSnapshot({});
  popup.resetSnapshot(rows);
  expect(popup.hasChanged()).toBe(false);
  rows[0].amount = 2;
  // The edit is there already, but the answer given just before is still good for five seconds.
  expect(popup.hasChanged()).toBe(false);

  const ask = vi.spyOn(TestBed.inject(MessageBoxService), 'show');
  for (const [answer, leaves] of [
    [(box: MessageBoxOptions) => box.onYes!(), true],
    [() => {}, false], // These are "No" and Escape.
  ] as const) {
    // `onClose` has to follow `onYes`, for the guard's question yields its answer only on closing.
    ask.mockImplementation((box) => (answer(box), box.onClose!()));
    notifyError('Save-Unanswered');
    // The edit is never taken back, so the second round is asked again even though the first one
    // was allowed to leave.
    expect(leave()).toEqual([leaves]);
    // What is told of the work that was given up would be untrue on the next page.
    expect(document.querySelectorAll('.lg-notice')).toHaveLength(leaves ? 0 : 1);
  }
  expect(popup.hasChanged()).toBe(true);
});

it('asks about what is typed while the next page is still being fetched', async () => {
  const page = open();
  const record = { name: '' };
  page.resetSnapshot(record);
  const ask = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation(() => {});
  // Replaced once the guard starts to fetch; calling it then lets the next page arrive.
  let arrive = () => {};
  const loadComponent = () => new Promise<void>((done) => (arrive = done));
  leave({ root: { firstChild: { routeConfig: { loadComponent } } } });
  // Nothing was unsaved at the first check, so the guard went on to fetch. The name typed now is
  // found by its second check.
  expect(ask).not.toHaveBeenCalled();
  record.name = 'Melli';
  arrive();
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce());
});

it('tells the header at once of what an answer has brought', () => {
  const page = open();
  const rows = [1];
  page.resetSnapshot(rows);
  expect(page.hasChanged()).toBe(false);
  // No click or change event occurs here, so the earlier "unchanged" would stand if the request's
  // answer didn't make the tracker look again.
  runRequest(
    of(2),
    () => page.hasChanged(),
    (row) => rows.push(row),
  );
  expect(page.hasChanged()).toBe(true);
});

it('tells the header at once of what a key has taken over from the box that is being typed in', () => {
  const page = open();
  const record = { name: '' };
  page.resetSnapshot(record);
  const box = document.body.appendChild(document.createElement('input'));
  box.addEventListener('change', () => (record.name = box.value));
  box.focus();
  expect(page.hasChanged()).toBe(false);
  // Setting a value by script fires no event, so the record is still empty until `takeTyped` sends
  // the change.
  box.value = 'Melli';
  takeTyped();
  expect(page.hasChanged()).toBe(true);
  box.remove();
});

it('asks whoever leaves during a save about no more than what that save has left', () => {
  const page = open();
  const record = { name: '' };
  page.resetSnapshot(record);
  // This box is never answered, so a guard that has asked leaves its list empty.
  const ask = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation(() => {});
  for (const refused of [true, false]) {
    record.name += 'Melli';
    const save = new Subject<void>();
    page.follow(save).subscribe(() => page.resetSnapshot(record));
    const answers = leave();
    // The calls add up over both rounds: none while the first save runs, and still the one from
    // the first round during the second.
    expect(ask).toHaveBeenCalledTimes(refused ? 0 : 1);
    if (refused) {
      save.error(new HttpFailure(400, 'no'));
    } else {
      // The value renews the snapshot before the save ends, so the waiting guard finds nothing
      // unsaved and lets go without asking.
      save.next();
      save.complete();
    }
    expect([answers, ask.mock.calls.length]).toEqual([refused ? [] : [true], 1]);
  }
});
