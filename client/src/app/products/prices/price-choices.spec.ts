/*
 * Checks how a product's prices are lined up with the price lists: matching ignores case and outer
 * spaces in titles, and unmatched prices follow in their old order.
 */
import { ProductPrice } from '@core/models/product';
import { inListOrder } from './price-choices';

it('gives each price list the price of its own title and currency, and keeps the others', () => {
  const own = [
    { title: '', price: 0 },
    { title: 'retail ', price: 900 },
    { title: 'Special', price: 700 },
    { title: 'Export', price: 4, currency: 'IRR' },
  ].map((price) => new ProductPrice({ currency: 'IRR', ...price }));
  const lists = ['Retail', 'Wholesale'].map((title) => ({ title, currency: 'IRR' }));
  // Shares only its title with the product's Export price of 4 IRR, so a new entry with price 0 is
  // expected here.
  lists.push({ title: 'Export', currency: 'USD' });
  expect(inListOrder(own, lists).map(({ title, price }) => [title, price])).toEqual([
    ['retail ', 900],
    ['Wholesale', 0],
    ['Export', 0],
    ['', 0],
    ['Special', 700],
    ['Export', 4],
  ]);
});
