import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, RouteReuseStrategy } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { PageReuseStrategy } from './app.routes';

@Component({ template: '' })
class BankComponent {}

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
  for (const address of ['a1/bank/5?st_data=x', 'a1/bank/5', 'a1/bank/5?n=1', 'a1/bank/6?n=1', 'b1/bank/6?n=1']) {
    pages.push(await harness.navigateByUrl(`/app/${address}`));
  }
  expect(pages.map((page) => pages.indexOf(page))).toEqual([0, 0, 2, 3, 4]);
});
