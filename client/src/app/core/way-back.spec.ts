import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import type { FinancialYear } from './models/financial-year';
import { WayBack } from './way-back';

@Component({ template: '' })
class PageComponent {}

it.each([
  ['to some invoices of the list', ['sales-list?contact=1', 'sales-view/5'], 'sales-list?contact=1'],
  ['to where its view was opened', ['report/tax', 'sales-view/5', 'sales/5', 'sales-view/5'], 'report/tax'],
  ['to the record that named it', ['sales-list', 'sales-view/5', 'contact/8'], 'sales-view/5'],
  ['from a new record to the list', ['contacts', 'sales'], 'sales-list'],
  ['from one just made to the list', ['contacts', 'sales', 'sales-view/5'], 'sales-list'],
])('leads back %s', async (_, pages, expected) => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: PageComponent }])] });
  const [router, wayBack] = [TestBed.inject(Router), TestBed.inject(WayBack)];
  for (const page of pages) await router.navigateByUrl(`/app/b1y1/${page}`);
  wayBack.leaveRecord({ key: 'b1y1' } as FinancialYear, 'sales-list');
  await vi.waitFor(() => expect(router.url).toBe(`/app/b1y1/${expected}`));
});

it('leads out of pages that name each other', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: PageComponent }])] });
  const [router, wayBack] = [TestBed.inject(Router), TestBed.inject(WayBack)];
  const pages = ['contacts', 'contact/8', 'sales-list?contact=8', 'sales-view/5'];
  for (const page of [...pages, 'contact/8']) await router.navigateByUrl(`/app/b1y1/${page}`);
  for (const page of pages.toReversed()) {
    wayBack.leaveRecord({ key: 'b1y1' } as FinancialYear, wayBack.originIn({ key: 'b1y1' })!);
    await vi.waitFor(() => expect(router.url).toBe(`/app/b1y1/${page}`));
  }
});
