import { ProductPrice } from '@core/models/product';
import { inListOrder } from './price-choices';

it('gives each price list the price of its own title, and keeps the others', () => {
  const own = [
    { title: '', price: 0 },
    { title: 'Retail', price: 900 },
    { title: 'Special', price: 700 },
  ].map((price) => new ProductPrice(price));
  const lists = ['Retail', 'Wholesale'].map((title) => ({ title, currency: 'IRR' }));
  expect(inListOrder(own, lists).map(({ title, price }) => [title, price])).toEqual([
    ['Retail', 900],
    ['Wholesale', 0],
    ['', 0],
    ['Special', 700],
  ]);
});
