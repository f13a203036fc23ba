/*
 * Plays several browser tabs within one test by clearing and refilling sessionStorage, while
 * localStorage stays shared between them. It follows a handed-over invoice through another tab,
 * another user, a duplicated tab and a save without an answer, up to the end of the hand-over. The
 * order of the steps matters, as each builds on the storage left by the one before.
 */
import { CloudUser } from '@core/models/cloud-user';
import { FinancialYear } from '@core/models/financial-year';
import { Invoice } from '@core/models/invoice';
import { marked } from '@core/random-id';
import { endHandOver, handedOver, handOver } from './hand-over';

it('keeps each invoice to its own tab, business and user, until it is saved', () => {
  onTestFinished(() => [localStorage, sessionStorage].forEach((storage) => storage.clear()));
  const [caravan, bazaar] = ['cy1', 'by1'].map((key) => new FinancialYear({ key }));
  const [mina, sara] = [1, 2].map((id) => new CloudUser({ id }));
  const hand = (year: FinancialYear, note: string) =>
    handOver(mina, year, {
      invoice: new Invoice({ note, requestMark: `mark of ${note}` }),
      rules: [],
      priceList: '',
      unsaved: true,
    });
  const found = (year: FinancialYear, user = mina) => handedOver(user, year)?.invoice.note;
  const markIn = (year: FinancialYear) => marked(handedOver(mina, year)!.invoice).requestMark;
  hand(caravan, 'rice');
  // Keeps what the first tab stored, to bring that tab back later.
  const own = { ...sessionStorage };
  sessionStorage.clear();
  // Overwrites the shared copy of the rice invoice, which now survives only in its own tab.
  hand(bazaar, 'hammer');
  sessionStorage.clear();
  // A third tab has nothing of its own.
  expect([found(caravan), found(bazaar)]).toEqual([undefined, 'hammer']);
  // An invoice found only in the shared storage is not recognized, so it does not go on under the
  // old mark.
  expect(markIn(bazaar)).not.toBe('mark of hammer');
  Object.assign(sessionStorage, own);
  expect([found(caravan), found(caravan, sara)]).toEqual(['rice', undefined]);
  // A duplicated tab sells for itself. After a reload it is the same sale, where it may be stored without an answer.
  expect(markIn(caravan)).not.toBe('mark of rice');
  // Listing the mark among the unheard saves makes handedOver recognize the invoice as the same
  // sale.
  localStorage.setItem('unheard-saves', JSON.stringify([{ mark: 'mark of rice', place: '', awaited: 0 }]));
  expect(markIn(caravan)).toBe('mark of rice');
  endHandOver();
  expect(found(caravan)).toBeUndefined();
});
