/*
 * Checks that returnAddress keeps an address inside the app, query included, and turns everything
 * else into the home page.
 */
import { convertToParamMap, type ActivatedRouteSnapshot } from '@angular/router';
import { returnAddress } from './return-address';

it.each([
  [null, '/'],
  ['/app/abcy1/banks?back=dashboard', '/app/abcy1/banks?back=dashboard'],
  ['//elsewhere.example/', '/'],
  ['/\\elsewhere.example/', '/'],
  ['https://elsewhere.example/', '/'],
  ['javascript:alert(1)', '/'],
  ['/refresh?ret=%2Frefresh', '/'],
])('%s leads to %s', (ret, address) => {
  // For null the query has no ret at all.
  const route = { queryParamMap: convertToParamMap(ret === null ? {} : { ret }) };
  expect(returnAddress(route as ActivatedRouteSnapshot)).toBe(address);
});
