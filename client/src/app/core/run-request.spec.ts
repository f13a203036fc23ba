/*
 * Checks when `runRequest` keeps keys from the page. Each case builds a page, sends a request
 * whose answer the test gives by hand, and presses a key at three moments: while the request runs,
 * while the answer is handed over, and afterwards.
 */
import { of, Subject, throwError } from 'rxjs';
import { HttpRequest } from './http-request';
import { runRequest } from './run-request';

const page = (content: string) => `<div><app-app-header></app-app-header>${content}</div>`;

it.each([
  ['a change locks the form', page('<form><input /></form>'), true, true],
  [
    'a change locks the form of a popup',
    '<div role="dialog"><header></header><form><input /></form></div>',
    true,
    true,
  ],
  ['a change leaves a list in use', page('<input />'), true, false],
  ['reading leaves the form in use', page('<form><input /></form>'), false, false],
])('%s until the answer has been taken over', (_, html, changes, locks) => {
  document.body.innerHTML = html;
  // Nothing is laid out in tests, so the elements are given a place.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([1] as unknown as DOMRectList);
  const input = document.querySelector('input')!;
  // `dispatchEvent` returns false once a listener has prevented the event, so false means that the
  // key was held back.
  const isTaken = () =>
    input.dispatchEvent(new KeyboardEvent('keydown', { key: '7', bubbles: true, cancelable: true }));
  const answer = new Subject<void>();
  const request = new HttpRequest(answer, (failure) => throwError(() => failure), changes);
  const taken: boolean[] = [];
  runRequest(
    request.handleError(of).pipe(),
    () => {},
    () => taken.push(isTaken()),
  );
  // This press comes first in `taken`; the one in the callback above follows only when the request
  // completes.
  taken.push(isTaken());
  answer.next();
  answer.complete();
  expect([...taken, isTaken()]).toEqual([!locks, !locks, true]);
});
