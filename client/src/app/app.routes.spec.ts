/*
 * Checks when `PageReuseStrategy` keeps a component and when it builds another, by navigating a
 * small route tree with the router's test harness. Empty components stand in for the screens,
 * since only the identity of their instances counts. One test compares pages across addresses, the
 * other the frame around them across years.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, RouteReuseStrategy, RouterOutlet } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { goOnInYear } from '@core/same-page';
import { PageReuseStrategy } from './app.routes';

@Component({ template: '' })
class BankComponent {}

@Component({ imports: [RouterOutlet], template: '<router-outlet />' })
class FrameComponent {}

it('builds a page anew for another record, year or filter, and keeps it when a row of the bank is booked', async () => {
  const children = [{ path: 'bank/:id', component: BankComponent }];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'app/:key', children }]),
      { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
    ],
  });
  const harness = await RouterTestingHarness.create();
  const pages: unknown[] = [];
  // Each address differs from the one before it in a single part: `st_data`, `n`, the id, then the
  // key.
  for (const address of ['a1/bank/5?st_data=x', 'a1/bank/5', 'a1/bank/5?n=1', 'a1/bank/6?n=1', 'b1/bank/6?n=1']) {
    pages.push(await harness.navigateByUrl(`/app/${address}`));
  }
  // Each page is replaced by the index at which its instance first came up. The second gives 0
  // because dropping `st_data` kept the first page; 2, 3 and 4 are new instances.
  expect(pages.map((page) => pages.indexOf(page))).toEqual([0, 0, 2, 3, 4]);
});

it('builds the frame anew on the way back to a year from which its page has gone on in the next', async () => {
  const children = ['banks', 'bank'].map((path) => ({ path, component: BankComponent }));
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'app/:key', component: FrameComponent, children }]),
      { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
    ],
  });
  const harness = await RouterTestingHarness.create('/app/a1/bank');
  const frame = harness.routeDebugElement!.componentInstance;
  goOnInYear(TestBed.inject(Router), 'a2');
  // The harness returns what the outermost outlet shows, here the frame and not the page within
  // it.
  expect(await harness.navigateByUrl('/app/a2/bank')).toBe(frame);
  expect(await harness.navigateByUrl('/app/a1/banks')).not.toBe(frame);
});
