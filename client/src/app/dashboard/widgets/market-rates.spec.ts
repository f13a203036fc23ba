/*
 * Checks how readRates picks, orders and cleans the entries of one sample answer.
 */
import { readRates } from './market-rates';

it('lists the rates in the order of the keys, which are names or ids', () => {
  const indicators = [
    { item_id: 7, name: 'coin', title: 'Coin', p: '1,050,000', t: '10:15' },
    { item_id: 8, name: 'euro', title: 'Euro', p: 12.5, t: '10:16' },
    { item_id: 9, name: 'yen', title: 'Yen', p: null },
    { item_id: 10, name: 'nameless', title: '', p: 1 },
  ];
  // The key gone has no entry and nameless has no title, so both drop out; a null price becomes 0.
  const rates = readRates(JSON.stringify({ response: { indicators } }), ['8', 'gone', 'nameless', 'coin', 'yen']);
  expect(rates.map(({ title, price }) => `${title} ${price}`)).toEqual(['Euro 12.5', 'Coin 1050000', 'Yen 0']);
});
