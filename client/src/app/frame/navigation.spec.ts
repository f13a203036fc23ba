/*
 * Checks which navigation entries a member is offered, when a swipe opens or closes the drawer,
 * and which entry is marked for a page. The navigation is flattened into one string, so a single
 * match covers presence, order and heading together. The other two checks are tables whose rows
 * each become a test of their own.
 */
import '@app/business.routes';
import { Permission } from '@common/permission';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { createNavigationLinks, findPage } from './navigation';
import { drawerAfterSwipe } from './swipe';

function linksOf(rights: Permission[], year = {}, reports: Permission[] = [], mobile = false): string {
  const member = new BusinessUser({ permissions: rights });
  const items = createNavigationLinks(member, new FinancialYear(year), mobile, false, reports, true);
  // A page in a group becomes its link after a dash, and a top entry its title; the controls have
  // an empty title, so they fall through to their number.
  return items.map(({ pid, title, link, custom }) => (pid ? `-${link}` : title || `custom ${custom}`)).join(' ');
}

it('offers pages to those who may open them, under the headings that are left', () => {
  const { Contact_Save, Document_View, Document_Save, Reports_11, Reports_12 } = Permission;
  // With no rights, a group stays only if one of its pages asks for none; an emptied group loses
  // its heading too.
  expect(linksOf([])).toMatch(/Contacts -contacts .* Settings /);
  expect(linksOf([])).not.toMatch(/Sales|Warehouse|Reports|-document|-setting-business/);
  expect(linksOf([Contact_Save])).toContain('Contacts -contact -contacts');
  expect(linksOf([Permission.Warehouse_View], { useInventorySystem: true })).toContain('Warehouse -warehouses');
  expect(linksOf([Permission.Warehouse_View], { useInventorySystem: false })).not.toContain('Warehouse');
  expect(linksOf([Document_View, Document_Save])).toContain('Accounting -document -documents');
  // A closed year drops the entry for a new document although the right to save is held; the list
  // stays.
  expect(linksOf([Document_View, Document_Save], { closed: true })).toContain('Accounting -documents');
  expect(linksOf([Document_View])).toContain('-opening-balance');
  // The opening balance belongs to no project.
  expect(linksOf([Document_View, Permission.Project_Documents_Limit])).not.toContain('-opening-balance');
  // Reports_11 is a favourite too, but without its right it is left out.
  expect(linksOf([Reports_12], {}, [Reports_12, Reports_11])).toContain('Reports -report/ledger -reports');
  expect(linksOf([], {}, [], true)).toMatch(/^custom 1 .* custom 2$/);
});

it.each([
  // The values are: open, start, travel, right to left, open afterwards.
  [false, 380, -60, true, true],
  [false, 300, -60, true, false], // This swipe begins in the middle of the page.
  [false, 380, -20, true, false],
  [true, 200, 60, true, false],
  [false, 20, 60, false, true],
  [true, 200, -60, false, false],
  [true, 200, 60, false, true],
])('drawer %s, finger from %i by %i, right to left %s: %s', (open, start, x, rtl, after) => {
  expect(drawerAfterSwipe(open, start, { x, y: 5 }, 400, rtl)).toBe(after);
  // With 55 down, even 60 across leaves the drawer as it was.
  expect(drawerAfterSwipe(open, start, { x, y: 55 }, 400, rtl)).toBe(open);
});

it.each([
  [`${PageUrl.Bank}/12`, PageUrl.Banks],
  [PageUrl.Cash, PageUrl.Cashes],
  [PageUrl.Salesman, PageUrl.Salesmen],
  [PageUrl.Salary, PageUrl.Salaries],
  [`${PageUrl.SalesReturnView}/3`, PageUrl.SalesReturnList],
  [PageUrl.RptCashTransactions, PageUrl.Reports],
])('marks, on the page "%s", the entry "%s"', (path, link) => {
  // The first two entries are decoys: "bank/12" must lead to "banks", not to an earlier entry that
  // merely begins alike.
  const items = [PageUrl.Banking, PageUrl.SalesList, link].map((link, id) => ({
    id,
    pid: 0,
    title: '' as const,
    link,
  }));
  expect(findPage(items, path)?.link).toBe(link);
});
