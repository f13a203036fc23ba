/*
 * Checks how scans are turned into products: which requests are shared or repeated, what the user
 * is told, and in what order answers arrive. Each test builds its own lookup with a function in
 * place of the server, often one returning Subjects that the test answers when it likes. Time is
 * faked, so waits and retries pass only when a test moves the clock. Notices are read from the
 * document.
 */
import { registerTexts } from '@common/localization/texts';
import { invoices } from '@common/texts/invoices';
import { HttpFailure } from '@core/http-request';
import type { Product } from '@core/models/product';
import { afterSaves } from '@core/saving';
import { defer, of, Subject, throwError } from 'rxjs';
import { tea } from '../testing';
import { BarcodeLookup, type Scan } from './barcode-lookup';

beforeEach(() => {
  registerTexts(invoices);
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

it('asks once for a code, counts every scan that waits, and asks again after a failure', () => {
  const asked: Subject<Product>[] = [];
  // push returns the new length, so minus 1 gives the Subject just added: request n is answered
  // through asked[n].
  const lookup = new BarcodeLookup(() => asked[asked.push(new Subject()) - 1]);
  const scans: Scan[] = [];
  const scan = (code: string) => lookup.find(code).subscribe((found) => scans.push(found));
  scan('456');
  asked[0].error(new HttpFailure(500, ''));
  ['456', '456'].forEach(scan);
  asked[1].next(tea);
  scan('0123');
  vi.runAllTimers();
  // The failed request and its successor make two: the pair of waiting scans shares the second,
  // and '0123' needs none once the product is known.
  expect([asked.length, scans.length]).toEqual([2, 3]);
});

it('asks again while a scan has no answer, and tells what stays lost until it is scanned again', () => {
  let isLost = true;
  // defer calls this at each subscription, so a repeated request sees the present value of isLost
  // and not that of the first try.
  const ask = () => (isLost ? throwError(() => new HttpFailure(0, '')) : of(tea));
  const lookup = new BarcodeLookup(() => defer(ask));
  const scans: Scan[] = [];
  const scan = (code: string) => lookup.find(code).subscribe({ next: (found) => scans.push(found), error: () => {} });
  const told = () => document.querySelector('.lg-notice')?.textContent;
  ['456', '456'].forEach(scan);
  vi.advanceTimersByTime(3000);
  isLost = false;
  vi.advanceTimersByTime(1100);
  expect([scans.length, told()]).toEqual([2, undefined]);
  lookup.forget();
  isLost = true;
  ['456', '456', '789'].forEach(scan);
  vi.advanceTimersByTime(10_000);
  // The dot matches no line break, so 456 with its count of 2 must stand on one line and 789 on a
  // later one.
  expect(told()).toMatch(/۴۵۶ × ۲.*\n.*۷۸۹/);
  isLost = false;
  ['456', '789'].forEach(scan);
  vi.advanceTimersByTime(1100);
  // One new scan each settles 789 and one of the two lost 456. The pattern runs to the end of the
  // text, so neither a count nor another code may follow.
  expect(told()).toMatch(/\n\W?۴۵۶\W?\s*$/);
  scan('456');
  vi.advanceTimersByTime(1100);
  // Two scans from the first part and three repeated ones make 5; the three lost ones are not
  // delivered later.
  expect([scans.length, told()]).toEqual([5, undefined]);
  // What was scanned into a text stays there for longer than its writer waits.
  isLost = true;
  lookup.find('321', true).subscribe({ error: () => {} });
  vi.advanceTimersByTime(2000);
  expect(told()).toMatch(/۳۲۱/);
});

it('names the code that no product has', () => {
  const lookup = new BarcodeLookup(() => throwError(() => new HttpFailure(404, 'No-Product-With-Barcode')));
  const missed = vi.fn();
  lookup.find('456').subscribe({ error: missed });
  vi.runAllTimers();
  // The server's text lacks the code, so the lookup itself must have put 456 into the message.
  expect(missed).toHaveBeenCalledWith(expect.objectContaining({ error: expect.stringContaining('456') }));
});

it('lets each command wait for the scans before it, and asks for their products side by side', () => {
  const asked = new Map<string, Subject<Product>>();
  // A repeated request replaces the Subject under its code, so answer() reaches the newest one.
  const lookup = new BarcodeLookup((code) => asked.set(code, new Subject()).get(code)!);
  const sales: string[][] = [[]];
  const scan = (code: string) => lookup.find(code).subscribe({ next: () => sales.at(-1)!.push(code), error: () => {} });
  const begin = () => {
    sales.push([]);
    lookup.forget();
  };
  ['1', '2', 'unknown'].forEach(scan);
  afterSaves(begin);
  scan('1');
  afterSaves(begin);
  const answer = (code: string) => {
    asked.get(code)!.next(tea);
    vi.runAllTimers();
  };
  answer('2');
  asked.get('unknown')!.error(new HttpFailure(404, ''));
  // The answer for 2 is held back because 1 was scanned earlier and is still open; the new sale
  // waits as well.
  expect(sales).toEqual([[]]);
  answer('1');
  // The next sale asks anew, for the last one may have changed the price.
  expect(sales).toEqual([['1', '2'], []]);
  answer('1');
  expect(sales).toEqual([['1', '2'], ['1'], []]);
});

it('reads the quantity of a barcode by its template, and finds the product by its code', () => {
  const byCode = vi.fn(() => of(tea));
  const lookup = Object.assign(new BarcodeLookup(() => new Subject(), byCode), { templates: ['CCCQq'] });
  const found = vi.fn();
  // By the template, 012 is the code, 2 the whole part and 5 the decimal, which gives 2.5. The
  // plain barcode request never answers, so the product can only come by its code.
  lookup.find('01225').subscribe(found);
  expect(byCode).toHaveBeenCalledWith('012');
  expect(found).toHaveBeenCalledWith(expect.objectContaining({ product: tea, quantity: 2.5 }));
});

it('finds a plain barcode too that looks like one of a template', () => {
  const byCode = vi.fn(() => throwError(() => new HttpFailure(404, '')));
  const lookup = Object.assign(new BarcodeLookup(() => of(tea), byCode), { templates: ['CCCQq'] });
  const scans: Scan[] = [];
  for (let scan = 0; scan < 2; scan++) {
    lookup.find('01225').subscribe((found) => scans.push(found));
    vi.runAllTimers();
  }
  expect(scans).toEqual([{ product: tea }, { product: tea }]);
  // The first scan tries the code 012, fails and falls back to the plain barcode; the second must
  // not try the code again.
  expect(byCode).toHaveBeenCalledTimes(1);
});

it.each([
  ['a minute has passed', () => vi.advanceTimersByTime(60_000)],
  ['somebody has been in another window', () => window.dispatchEvent(new Event('focus'))],
])('asks for the price anew when %s', (_, wait) => {
  const ask = vi.fn(() => of(tea));
  const lookup = new BarcodeLookup(ask);
  const scan = () => {
    lookup.find('456').subscribe();
    vi.advanceTimersByTime(1000);
  };
  // The numbers only repeat the scan. Two scans take two seconds, within which one request serves
  // both.
  [1, 2].forEach(scan);
  expect(ask).toHaveBeenCalledTimes(1);
  // The focus event moves no clock, so in that case it alone must make the known price stale.
  wait();
  [1, 2].forEach(scan);
  expect(ask).toHaveBeenCalledTimes(2);
});
