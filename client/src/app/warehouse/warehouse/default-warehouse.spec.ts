import { BusinessUser } from '@core/models/business-user';
import { Warehouse } from '@core/models/warehouse';
import { defaultWarehouse } from './default-warehouse';

const [shop, yard] = [new Warehouse({ id: 1, code: '01' }), new Warehouse({ id: 2, code: '02' })];
const main = new Warehouse({ id: 3, code: '03', isDefault: true });

it.each([
  ['the member’s own', '02', [shop, yard, main], yard],
  ['the business’s default', '', [shop, yard, main], main],
  ['the first, which was there alone before', '', [shop, yard], shop],
  ['none', '', [], null],
])('begins with %s', (_, own, warehouses, expected) => {
  const user = new BusinessUser({ defaults: { warehouse: own } });
  expect(defaultWarehouse(user, warehouses)).toBe(expected);
});
