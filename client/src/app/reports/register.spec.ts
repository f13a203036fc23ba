/*
 * Holds the register and the permission catalogue to the same set of rights, compared by name and
 * without regard to order, so neither gains a report alone.
 */
import { Permission } from '@common/permission';
import { catalogue, reportsTitle } from '@common/permission-catalogue';
import { register } from './register';

it('has a page for each report that a member may be allowed, and a right with a name for each page', () => {
  const allowed = catalogue.find(({ title }) => title === reportsTitle)!.items.map(([, right]) => Permission[right!]);
  const pages = register.flatMap(({ items }) => items.map(({ id }) => Permission[id]));
  expect(pages.toSorted()).toEqual(allowed.toSorted());
});
