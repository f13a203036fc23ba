/*
 * Runs deliver against a fake window and fake timers, to check when and how often it prints.
 */
import { of, throwError } from 'rxjs';
import { deliver } from './deliver';
import { HttpRequest } from './http-request';

afterEach(() => (vi.useRealTimers(), vi.restoreAllMocks()));

it('prints a window once it holds the file, not the empty page with which it begins', () => {
  vi.useFakeTimers();
  // A spy can only replace a function that exists, and the test's browser may lack this one.
  URL.createObjectURL ??= () => '';
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:file');
  const opened = { location: { href: 'about:blank' }, document: { readyState: 'complete' }, print: vi.fn() };
  vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window);
  const file = new HttpRequest<Blob | null>(of(new Blob(['%PDF'])), (failure) => throwError(() => failure));
  deliver(file, { target: 'print', name: 'sale.pdf' });
  vi.advanceTimersByTime(1000);
  opened.location.href = 'blob:file';
  opened.document.readyState = 'loading';
  vi.advanceTimersByTime(1000);
  expect(opened.print).not.toHaveBeenCalled();
  opened.document.readyState = 'complete';
  // At one look every 100 ms, a watch that went on would print hundreds of times in this minute.
  vi.advanceTimersByTime(60_000);
  expect(opened.print).toHaveBeenCalledTimes(1);
});
