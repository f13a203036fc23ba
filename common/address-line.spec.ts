/*
 * Checks that an address becomes one line without repeated places, in the order its letters call
 * for.
 */
import { expect, it } from 'vitest';
import { addressLine } from './address-line';

// Parts run from country to street. Arabic and Persian forms of a letter count as equal, so the
// third row drops the city; "York Road 5" is one whole name, so York stays.
it.each([
  [true, ['ایران', 'تهران', 'تهران', 'خیابان ولیعصر'], 'ایران، تهران، خیابان ولیعصر'],
  [true, ['', 'فارس', 'شیراز', 'فارس، شیراز، خیابان زند'], 'فارس، شیراز، خیابان زند'],
  [true, ['', 'البرز', 'کرج', 'كرج - میدان آزادگان'], 'البرز، كرج - میدان آزادگان'],
  [true, ['UAE', '', 'Dubai', 'Office 1204, Sheikh Zayed Road'], 'Office 1204, Sheikh Zayed Road, Dubai, UAE'],
  [false, ['', 'تهران', 'تهران', 'خیابان ولیعصر'], 'تهران، خیابان ولیعصر'],
  [false, ['', 'تهران', 'Tehran', 'Valiasr St 5'], 'Valiasr St 5, Tehran, تهران'],
  [false, ['Germany', undefined, 'Frankfurt', 'Zeil 5, Frankfurt'], 'Zeil 5, Frankfurt, Germany'],
  [false, ['', '', 'York', 'York Road 5'], 'York Road 5, York'],
])('names each place of an address once', (persian, parts, line) => {
  expect(addressLine(persian, ...parts)).toBe(line);
});
