import { expect, it } from 'vitest';
import { isInInventoryView } from './product-card';

const [all, positive, zero, toOrder] = [0, 2, 3, 4];

it.each([
  [true, 0, [all, zero, toOrder]],
  [true, 2, [all, positive, toOrder]],
  [true, 67 / 12, [all, positive, toOrder]], // seven pieces of a box, typed as they are shown
  [false, 2, [all, positive]], // out of use, but its worth stands in the balance sheet
  [false, 0, []],
])('shows a product in use: %s with a stock of %d in the views %j', (active, quantity, views) => {
  const row = { product: { active, trackQuantity: true, reorderPoint: 5.5833 }, quantity };
  expect([all, positive, zero, toOrder].filter((view) => isInInventoryView(row, view))).toEqual(views);
});
