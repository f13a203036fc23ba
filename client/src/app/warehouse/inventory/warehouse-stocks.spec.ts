/*
 * Checks when WarehouseStocks calls a line short, and that it forgets its stock once a warehouse
 * was made. Both tests get it from stocksOf, which has already read the cups, and only those,
 * through a stubbed service.
 */
import { TestBed } from '@angular/core/testing';
import { cup, tea } from '@app/invoices/testing';
import { WarehouseService } from '@core/api/warehouse.service';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { WarehouseInventoryItem } from '@core/models/inventory';
import type { Product } from '@core/models/product';
import { Warehouse } from '@core/models/warehouse';
import { of } from 'rxjs';
import { WarehouseStocks } from './warehouse-stocks';

/**
 * The ids must differ, since goods and warehouses are matched by id.
 */
const [main, side] = [1, 2].map((id) => new Warehouse({ id }));

it.each<[string, [Product, Warehouse | null, number][], boolean[]]>([
  ['what the warehouse holds', [[cup, main, 2]], [false]],
  [
    'more than it holds, by two lines',
    [
      [cup, main, 1],
      [cup, main, 1.5],
    ],
    [true, true],
  ],
  ['what lies in another one', [[cup, side, 1]], [true]],
  ['what nobody has read yet', [[tea, main, 9]], [false]],
  ['what has no warehouse yet', [[cup, null, 9]], [false]],
])('tells whether lines are short that take %s', (_, goods, expected) => {
  // With 2 cups held, lines of 1 and 1.5 take 2.5 together, so both are short though either would
  // fit alone.
  const stocks = stocksOf(() => 2);
  const lines = goods.map(([product, warehouse, quantity]) => ({ product, warehouse, quantity }));
  expect(lines.map((line) => stocks.isShort(line, lines))).toEqual(expected);
});

it('reads the stock anew once a warehouse was made, which may have taken in all goods', () => {
  let held = 0;
  const stocks = stocksOf(() => held);
  const isShort = (quantity: number) => {
    const line = { product: cup, warehouse: main, quantity };
    return stocks.isShort(line, [line]);
  };
  expect(isShort(20)).toBe(true);
  // Changes nothing by itself, as the first answer is kept until warehouseMade reads again.
  held = 20;
  stocks.warehouseMade();
  expect([20, 25].map(isShort)).toEqual([false, true]);
});

/** What is known of the cups in the main warehouse, of which it holds so many. */
function stocksOf(held: () => number): WarehouseStocks {
  const inventoryListFromProductIdList = () => ({
    // Answers at once, so the stock is known when read returns; held is called anew for each
    // reading.
    asObservable: () => of([new WarehouseInventoryItem({ product: cup, warehouse: main, quantity: held() })]),
  });
  const service = { provide: WarehouseService, useValue: { inventoryListFromProductIdList } };
  const stocks = TestBed.configureTestingModule({ providers: [WarehouseStocks, service] }).inject(WarehouseStocks);
  // The owner may see the stock; without that permission nothing would be read and no line would
  // count as short.
  stocks.read(new BusinessUser({ owner: true }), new FinancialYear(), [{ product: cup }], () => {});
  return stocks;
}
