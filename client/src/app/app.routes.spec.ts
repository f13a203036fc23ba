import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, RouteReuseStrategy } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { PageReuseStrategy } from './app.routes';

@Component({ template: '' })
class BankComponent {}

it('builds a page anew for another record or year, and keeps it when only the query changes', async () => {
  const children = [{ path: 'bank/:id', component: BankComponent }];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'app/:key', children }]),
      { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
    ],
  });
  const harness = await RouterTestingHarness.create();
  const pages: unknown[] = [];
  for (const address of ['/app/a1/bank/5', '/app/a1/bank/5?n=1', '/app/a1/bank/6', '/app/b1/bank/6']) {
    pages.push(await harness.navigateByUrl(address));
  }
  expect(pages.map((page) => pages.indexOf(page))).toEqual([0, 0, 2, 3]);
});
