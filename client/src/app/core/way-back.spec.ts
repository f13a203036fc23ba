/*
 * Checks where WayBack leads from a page, with a real router and the steps of the browser's
 * history. visit sets up the router over HistorySteps and opens pages one after another; a test
 * then leaves a page through WayBack or the browser and waits for the address it should reach.
 * Later tests put layers or a guard with a question in between. Steps through the history finish
 * later, so the results are waited for and not read at once.
 */
import { Location, LocationStrategy } from '@angular/common';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, type Route, Router, withRouterConfig } from '@angular/router';
import { Layers } from '@kit/layers/layers';
import { Subject } from 'rxjs';
import { HistorySteps } from './history-steps';
import { WayBack } from './way-back';

@Component({ template: '' })
class PageComponent {}

/**
 * The key is the part of the address after /app/, under which visit opens its pages.
 */
const year = { key: 'b1y1' };

async function visit(...pages: string[]) {
  // With "computed", the router undoes a cancelled step by moving back in the history, rather than
  // by writing over the entry it has reached. The tests of questions depend on this.
  const config = withRouterConfig({ canceledNavigationResolution: 'computed' });
  const steps = { provide: LocationStrategy, useExisting: HistorySteps };
  const page: Route = { path: '**', component: PageComponent };
  // One route matches all the pages, so a guard would be skipped where just the query differs.
  page.runGuardsAndResolvers = 'always';
  TestBed.configureTestingModule({
    providers: [provideRouter([page], config), steps],
  });
  const [router, wayBack, location] = [TestBed.inject(Router), TestBed.inject(WayBack), TestBed.inject(Location)];
  // This also makes the router listen to the browser; without it, back and forward would change
  // the address but not the page.
  router.initialNavigation();
  const shows = (page: string) => vi.waitFor(() => expect(router.url).toBe(`/app/b1y1/${page}`));
  const open = (page: string, replaceUrl = false) => router.navigateByUrl(`/app/b1y1/${page}`, { replaceUrl });
  // Each page is awaited, for a navigation that overtakes another would cancel it and leave a gap
  // in the history.
  for (const page of pages) await open(page);
  return { wayBack, location, open, shows };
}

// The pages are opened in order, and the last one is left. The page before isn't simply the
// answer: from "contacts" a new sale leads to the sales list, which wasn't visited, while a card
// whose number is in the new record's query, as in receive?contact=8, does count. Viewing and
// editing the same record count as one stay.
it.each([
  ['to some invoices of the list', ['sales-list?contact=1', 'sales-view/5'], 'sales-list?contact=1'],
  ['to where its view was opened', ['report/tax', 'sales-view/5', 'sales/5', 'sales-view/5'], 'report/tax'],
  ['to the record that named it', ['sales-list', 'sales-view/5', 'contact/8'], 'sales-view/5'],
  ['from a new record to the list', ['contacts', 'sales'], 'sales-list'],
  ['from one begun in some of its rows to these', ['sales-list?contact=1', 'sales'], 'sales-list?contact=1'],
  ['from one begun on a card to that', ['contact/8', 'receive?contact=8'], 'contact/8'],
  ['from it after its save, too', ['contact/8', 'receive?contact=8', 'receive-view/5'], 'contact/8'],
  ['from a copy to what it was made of', ['sales-list', 'sales-view/5', 'sales/5?action=copy'], 'sales-view/5'],
  ['from one just made to the list', ['contacts', 'sales', 'sales-view/5'], 'sales-list'],
])('leads back %s', async (_, pages, expected) => {
  const { wayBack, shows } = await visit(...pages);
  wayBack.leaveRecord(year, 'sales-list');
  await shows(expected);
});

it('leads out of pages that name each other, and the browser leads on from there', async () => {
  const pages = ['contacts', 'contact/8', 'sales-list?contact=8', 'sales-view/5', 'contact/8'];
  const { wayBack, location, shows } = await visit(...pages);
  // The origin is asked for anew on each page. The card stands twice in the history, and a way
  // that looked at names alone could go round in circles.
  for (const page of ['sales-view/5', 'sales-list?contact=8', 'contact/8']) {
    wayBack.goTo(year, wayBack.originIn(year)!);
    await shows(page);
  }
  location.back();
  await shows('contacts');
  location.forward();
  await shows('contact/8');
  // This is the first visit to the card, so its origin is the contacts and not the sale that named
  // it later.
  expect(wayBack.originIn(year)).toBe('contacts');
});

it('leaves no page behind that was saved, opened afresh or left for one that is not on the way', async () => {
  const { wayBack, location, open, shows } = await visit('contacts', 'sales');
  // Replacing the entry is what a save does to the form, and the next two lines do the same for a
  // page that is opened afresh. The history stays at two entries, so one step back from the list
  // reaches the contacts.
  await open('sales-view/5', true);
  await open('refresh', true);
  await open('sales-view/5', true);
  wayBack.leaveRecord(year, 'sales-list');
  await shows('sales-list');
  location.back();
  await shows('contacts');
});

it('leads back to the year from which a page of another one was opened', async () => {
  const { wayBack, shows } = await visit('dashboard');
  await TestBed.inject(Router).navigateByUrl('/app/b1y0/sales-list?status=unpaid');
  // The key given is that of the year being left, yet the dashboard expected is the one in b1y1,
  // where the visit began.
  wayBack.goTo({ key: 'b1y0' }, 'dashboard');
  await shows('dashboard');
});

it('closes what lies above a page that was opened by its address, one by one, before it leaves that', async () => {
  const { location, open, shows } = await visit();
  // Replacing the first entry leaves no page of the application behind this one, as after opening
  // an address directly.
  await open('sales-list', true);
  const layers = TestBed.inject(Layers);
  const left: string[] = [];
  const lay = (name: string) => {
    // A layer has to take itself away when closed and answer true; the list keeps the order in
    // which that happens.
    const close = () => (left.push(name), remove(), true);
    const remove = layers.add({ element: document.createElement('div'), modal: true, close });
  };
  lay('page');
  lay('question');
  location.back();
  await vi.waitFor(() => expect(left).toEqual(['question']));
  location.back();
  await vi.waitFor(() => expect(left).toEqual(['question', 'page']));
  // After two steps spent on layers, the history must still be in order: a new page and one step
  // back lead to the list again.
  await open('contacts');
  location.back();
  await shows('sales-list');
});

it('takes a step of the browser once the user agrees, and keeps the address of the page until then', async () => {
  const { wayBack, location, shows } = await visit('contacts', 'contact/8');
  const question = new Subject<boolean>();
  // The guard is set after the visit, so that opening the pages asks nothing. Once the user has
  // agreed, isAgreed lets the repeated step through without a second question.
  TestBed.inject(Router).config[0].canActivate = [() => wayBack.isAgreed || wayBack.stepAfter(question)];
  location.back();
  await vi.waitFor(() => expect(question.observed).toBe(true));
  await vi.waitFor(() => expect(location.path()).toBe('/app/b1y1/contact/8'));
  question.next(true);
  await shows('contacts');
  expect(location.path()).toBe('/app/b1y1/contacts');
});

it('opens an address that came from outside once the user agrees, and keeps that of the page until then', async () => {
  const { wayBack, location, shows } = await visit('contacts', 'contact/8');
  const address = '/app/b1y1/banks';
  let question: Subject<boolean>;
  // Each run of the guard gets a new question, since the one before is completed and could give no
  // further answer.
  TestBed.inject(Router).config[0].canActivate = [
    () => wayBack.isAgreed || wayBack.stepAfter((question = new Subject()), address),
  ];
  for (const agrees of [false, true]) {
    // go writes the address without telling the router. Stepping back and forward again makes it
    // arrive as a step of the browser.
    location.go(address);
    location.back();
    location.forward();
    await vi.waitFor(() => expect(question.observed).toBe(true));
    await vi.waitFor(() => expect(location.path()).toBe('/app/b1y1/contact/8'));
    question!.next(agrees);
    question!.complete();
  }
  await shows('banks');
});

it('keeps what is typed on for the page to which it leads, before the browser has taken the step', async () => {
  const { wayBack, shows } = await visit('contacts', 'contact/8');
  wayBack.goTo(year, 'contacts');
  // The event must be cancelable, for dispatchEvent returns false just when a listener has
  // prevented it. That shows the key was held back from the page being left.
  const key = new KeyboardEvent('keydown', { key: 'F4', bubbles: true, cancelable: true });
  expect(document.body.dispatchEvent(key)).toBe(false);
  await shows('contacts');
});
