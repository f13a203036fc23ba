/*
 * Tests the root component through real key events, back button events and launch addresses, and
 * looks at what reaches the session, its windows and the router. Each test starts with a new
 * component and an empty local storage; fake timers are used where the component waits before it
 * acts.
 */
import { afterNextRender, Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { environment } from '@core/environment';
import { Notification } from '@core/models/notification';
import { fetchInTurn } from '@core/run-request';
import { beforeSaves, followSave } from '@core/saving';
import { SessionService } from '@core/session.service';
import { Layers } from '@kit/layers/layers';
import { Subject } from 'rxjs';
import { RootComponent } from './root.component';

let root: RootComponent;
let session: SessionService;
// The count of visits is kept in local storage, so it is cleared before the component is made. The
// component itself is enough for the key tests, as it listens on the document.
beforeEach(() => {
  localStorage.clear();
  TestBed.configureTestingModule({ imports: [RootComponent], providers: [provideRouter([])] });
  root = TestBed.createComponent(RootComponent).componentInstance;
  session = TestBed.inject(SessionService);
});

function press(key: string, options: KeyboardEventInit = {}, place: Element = document.body): KeyboardEvent {
  // The event must bubble to reach the listener on the document, and be cancelable, or
  // `defaultPrevented` would stay false.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options });
  place.dispatchEvent(event);
  return event;
}

it('turns function keys into commands, once for each press and never for a screen that opens later', () => {
  const heard: unknown[] = [];
  // Leaves out the null that follows each command.
  session.getMessageBroadCast().subscribe((message) => message && heard.push(message));
  const taken = ['F4', 'F8', 'F2', 's'].map((key) => press(key).defaultPrevented);
  // A repeated F8 is still swallowed but gives no second Save, so the list below has just one.
  press('F8', { repeat: true });
  expect(heard).toEqual(['New', 'Save', 'Edit']);
  expect(taken).toEqual([true, true, true, false]);
  // The broadcast replays its latest value to new subscribers, so null must be the last one.
  expect(session.getMessageBroadCast().value).toBeNull();
});

// The two rows differ in how the wait is made: by a fetch of the form itself, or by something that
// the save depends on.
it.each<[string, typeof fetchInTurn<string>]>([
  ['the form has fetched what it needs', fetchInTurn],
  ['what the save needs is there', (answer, take) => beforeSaves(answer).subscribe(take)],
])('gives a command once %s for the value that was being typed', (_, fetch) => {
  vi.useFakeTimers();
  const heard: unknown[] = [];
  session.getMessageBroadCast().subscribe((message) => message && heard.push(message));
  const answer = new Subject<string>();
  const box = document.body.appendChild(document.createElement('input'));
  // Taking what is being typed fires this change event, so the fetch begins only after F8 has been
  // pressed.
  box.addEventListener('change', () => fetch(answer, (text) => heard.push(text)));
  box.focus();
  press('F8', {}, box);
  vi.runAllTimers();
  // The answer is still outstanding, so Save must not have been given, even with all timers run.
  expect(heard).toEqual([]);
  answer.next('stock');
  answer.complete();
  vi.runAllTimers();
  // The order matters: the fetched value arrives first, and the save can include it.
  expect(heard).toEqual(['stock', 'Save']);
  box.remove();
  vi.useRealTimers();
});

it('runs no command of a menu by the Enter that is still held from opening it', () => {
  const command = document.body.appendChild(document.createElement('button'));
  // The held Enter is stopped, while a fresh one keeps its default and presses the button.
  expect([true, false].map((repeat) => press('Enter', { repeat }, command).defaultPrevented)).toEqual([true, false]);
  command.remove();
});

it('closes the top window on F10 and on the phone’s back button', () => {
  const close = vi.fn(() => true);
  session.registerWindow({ close });
  session.registerWindow({ close });
  press('F10');
  document.dispatchEvent(new Event('backbutton'));
  // Both windows are gone by now, so the third request finds nothing to close and the count stays
  // at 2.
  press('F10');
  expect(close).toHaveBeenCalledTimes(2);
});

it('closes a page that has come, but was not drawn yet when the key was pressed', () => {
  const close = vi.fn(() => true);
  // The window is registered only once something is drawn, so the key works only if the handler
  // draws the page before it sends the close message.
  afterNextRender(() => session.registerWindow({ close }), { injector: TestBed.inject(Injector) });
  press('F10');
  expect(close).toHaveBeenCalledOnce();
});

it('closes no page by a key that was meant for a popup, which has gone with its save', () => {
  vi.useFakeTimers();
  const close = vi.fn(() => true);
  session.registerWindow({ close });
  const popup = { element: document.createElement('div'), modal: true, close: () => true };
  const remove = TestBed.inject(Layers).add(popup);
  const save = new Subject<void>();
  // The popup goes when the save completes, which is after Escape was pressed but before the
  // closing is carried out.
  followSave(save).subscribe(remove);
  press('Escape');
  save.next();
  save.complete();
  vi.runAllTimers();
  expect(close).not.toHaveBeenCalled();
  // Shows that the page can still be closed, and that it was spared above because the key was
  // meant for the popup.
  press('F10');
  vi.runAllTimers();
  expect(close).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});

it('shows the discount for newcomers from the third visit on', () => {
  const notices = ['p40off first', 'Use p40off', 'Other'].map((text) => new Notification({ text }));
  const visit = () => root.refineNotifications({ key: 'b1' }, notices).map(({ text }) => text);
  // A stored value that isn't a number counts as 0, so the next visit is the first.
  localStorage.setItem('count-of-login-to-business-b1', 'x');
  // Without a list the method returns before counting, so this call isn't a visit.
  expect(root.refineNotifications({ key: 'b1' }, null)).toEqual([]);
  // Visits 1 and 2 drop 'Use p40off', where the code is found at position 4. 'p40off first' has it
  // at 0 and stays. Visit 3 shows all three.
  expect([visit(), visit()]).toEqual(Array(2).fill(['p40off first', 'Other']));
  expect(visit()).toHaveLength(3);
});

it('opens the result of a payment made outside the app', () => {
  vi.useFakeTimers();
  const open = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  window.handleOpenURL('ledgora://?res=other');
  window.handleOpenURL('ledgora://?res=success');
  // The component waits a second before it opens the result page.
  vi.advanceTimersByTime(1000);
  // Only the second address led anywhere: `other` is neither success nor error.
  expect(open.mock.calls).toEqual([['/payment-result/success']]);
  // The parameters are kept in the shared environment, so they are emptied for whatever runs next.
  environment.launchParams.next('');
  vi.useRealTimers();
});
