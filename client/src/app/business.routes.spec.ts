/*
 * Checks that loading the business routes registers each named view.
 */
import { registeredViews, viewNames } from '@shared/records/views';
import './business.routes';

it('has every view registered by its area', () => {
  expect(viewNames.filter((name) => !registeredViews.has(name))).toEqual([]);
});
