/*
 * Packs four rows that link to two products, sends them through JSON and unpacks them again.
 */
import { expect, it } from 'vitest';
import { packRows, unpackRows } from './packed-rows';

it('sends each linked record once and gives the same rows back', () => {
  const [bolt, nut] = [
    { id: 7, name: 'Bolt' },
    { id: 8, name: 'Nut' },
  ];
  const rows = [bolt, nut, null, bolt].map((product, place) => ({ amount: place * 100, product, unit: '' }));
  const packed = packRows(rows);
  expect(packed.records['product'].rows).toEqual([
    [7, 'Bolt'],
    [8, 'Nut'],
  ]);
  const back = unpackRows<(typeof rows)[number]>(JSON.parse(JSON.stringify(packed)));
  expect(back).toEqual(rows);
  // Equal copies would pass toEqual too; toBe proves that both rows hold one object.
  expect(back[0].product).toBe(back[3].product);
  expect(unpackRows(packRows([]))).toEqual([]);
});
