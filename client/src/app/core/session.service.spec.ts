/*
 * Checks the state that screens share: the stack of windows, the pair of business and year, the
 * fresh start for another user and the news from other tabs. Each test takes its own service from
 * TestBed, so what one test registers or caches is not there in the next.
 */
import { TestBed } from '@angular/core/testing';
import { BusinessUser } from './models/business-user';
import { CloudUser } from './models/cloud-user';
import { FinancialYear } from './models/financial-year';
import { SessionService } from './session.service';

it('closes the topmost window that agrees and leaves those that decline', () => {
  const session = TestBed.inject(SessionService);
  const asked: string[] = [];
  const window = (name: string, agrees: boolean) => ({ close: () => (asked.push(name), agrees) });
  [window('page', true), window('header', true), window('popup', false)].forEach((w) => session.registerWindow(w));
  // This window was never registered, so its place is -1; a splice at -1 would take the popup off
  // the stack.
  session.unRegisterWindow(window('stranger', true));
  session.sendCloseMessage();
  session.sendCloseMessage();
  session.sendCloseMessage();
  // The popup is on top and declines each time. The first call closes the header, the second the
  // page, and the third finds only the popup.
  expect(asked).toEqual(['popup', 'header', 'popup', 'page', 'popup']);
});

it('gives business and year together, never those of two businesses', () => {
  const session = TestBed.inject(SessionService);
  const [first, second] = ['First', 'Second'].map((name) => new BusinessUser({ business: { name } }));
  const [oldYear, newYear] = ['1404', '1405'].map((name) => new FinancialYear({ name }));
  session.setCurrentFinancialYear(oldYear);
  const seen: unknown[] = [];
  session.context().subscribe((context) => seen.push(context));
  session.setCurrentBusinessUser(first);
  session.setCurrentBusinessUser(second, newYear);
  // Opening a business empties the year first, so the first business never pairs with 1404.
  expect(seen).toEqual([{ businessUser: second, financialYear: newYear }]);
});

it('starts anew for the next user', () => {
  const session = TestBed.inject(SessionService);
  session.getCache()['price-list-1'] = [1];
  const heard: unknown[] = [];
  session.getBusinessList().subscribe((list) => heard.push(list));
  session.reset();
  session.setBusinessList([]);
  expect(heard).toEqual([null]);
  expect(session.getCache()).toEqual({});
});

it('takes over what another tab has changed of the user, and nothing of another user', async () => {
  const session = TestBed.inject(SessionService);
  session.setCurrentCloudUser(new CloudUser({ id: 7, autoLogout: 0 }));
  // A channel does not hear its own messages, so a second one of the same name plays the other
  // tab.
  const other = new BroadcastChannel('signed-in-user');
  other.postMessage(new CloudUser({ id: 7, autoLogout: 5 }));
  other.postMessage(new CloudUser({ id: 8, autoLogout: 30 }));
  await expect.poll(() => session.getCurrentCloudUser().value?.autoLogout).toBe(5);
  other.close();
});
