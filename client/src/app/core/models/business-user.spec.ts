/*
 * Checks how a member's rights, type and ownership together decide what the client allows. Each
 * test builds a `BusinessUser` from a small JSON and asks its flags, so the rules are pinned down
 * from outside, without regard to how they are worked out.
 */
import { InvoiceType, UserType } from '@common/enums';
import { Permission } from '@common/permission';
import { BusinessUser, type Permissions } from './business-user';

const { ReadOnly, Standard, Admin } = UserType;

// Each row pairs a flag with the one right that opens it. The type is `ReadOnly` unless the row
// names another: approving documents needs `Standard`, since a read-only member may not do it even
// with the right.
it.each<[flag: string, right: Permission, allowed: (member: BusinessUser) => boolean, userType?: UserType]>([
  ['allowContactCard', Permission.Reports_22, (member) => member.allowContactCard],
  ['allowProductCard', Permission.Reports_42, (member) => member.allowProductCard],
  ['allowWallet', Permission.Wallet, (member) => member.allowWallet],
  ['allowDocumentView', Permission.Document_View, (member) => member.allowDocumentView],
  [
    'allowDocumentAggregationView',
    Permission.Document_Aggregation_View,
    (member) => member.allowDocumentAggregationView,
  ],
  ['allowApproveDocument', Permission.Document_Save, (member) => member.allowApproveDocument, Standard],
  ['allowEditContact', Permission.Contact_Save, (member) => member.allowEditContact],
  ['allowInstallment', Permission.Installment_View, (member) => member.allowInstallment],
  ['allowTaxDataCollection', Permission.SaleInvoice_Save, (member) => member.allowTaxDataCollection],
  ['allowInvoiceView', Permission.PurchaseInvoice_View, (member) => member.allowInvoiceView(InvoiceType.Bill)],
  ['allowApproveInvoice', Permission.WastageInvoice_Save, (member) => member.allowApproveInvoice(InvoiceType.Wastage)],
])('%s needs the right %i', (_flag, right, allowed, userType = ReadOnly) => {
  // A numeric enum lists its names among its values too, so only the numbers are taken. What is
  // left is every right but the one in question.
  const others = Object.values(Permission).filter((other) => typeof other === 'number' && other !== right);
  expect(allowed(new BusinessUser({ permissions: [right], userType }))).toBe(true);
  // An owner is allowed without holding a single right.
  expect(allowed(new BusinessUser({ owner: true }))).toBe(true);
  // Holding all the other rights must not help, which shows that the flag hangs on this right and
  // no other.
  expect(allowed(new BusinessUser({ permissions: others, userType }))).toBe(false);
});

it('shows prices to those who see invoices and to those who see prices in the warehouse', () => {
  const shown = (...permissions: Permission[]) => new BusinessUser({ permissions }).showInvoicePrice(InvoiceType.Sales);
  expect(shown(Permission.SaleInvoice_View)).toBe(true);
  expect(shown(Permission.WarehouseReceipt_InvoicePrice)).toBe(true);
  // The right to see purchases says nothing about the prices of sales.
  expect(shown(Permission.PurchaseInvoice_View)).toBe(false);
});

it('knows members by their type', () => {
  // All four hold the same right, so the differences below come from the type alone.
  const member = (userType: UserType) => new BusinessUser({ userType, permissions: [Permission.Document_Save] });
  const types = [ReadOnly, UserType.InvoiceOnly, Standard, Admin].map(member);
  expect(types.map((each) => each.allowApproveDocument)).toEqual([false, false, true, true]);
  expect(types.map((each) => each.allowFormDesigner)).toEqual([false, true, true, true]);
  expect(types.map((each) => each.isAdmin())).toEqual([false, false, false, true]);
});

it('asks for every right in nested lists and for none where none is named', () => {
  // Rights may come as one text with commas, and are read into numbers.
  const member = new BusinessUser({ permissions: '3,7,12', defaults: { bank: '5' } });
  expect(member.permissions).toEqual([3, 7, 12]);
  // In `[3, [7, 0]]` the inner list is looked through as well, and the 0 asks for nothing. `[3,
  // 5]` fails for the 5 that is not held; an empty or absent list asks for nothing and passes.
  const answers = [[3, [7, 0]], [3, 5], [], undefined].map((rights) => member.hasPermission(rights as Permissions));
  expect(answers).toEqual([true, false, true, true]);
  // Presets that the JSON leaves out are filled with empty texts.
  expect(member.defaults).toEqual({ bank: '5', cash: '', pettyCash: '', project: '', salesman: '', warehouse: '' });
});

it('begins new records with the default project, or with the only one where a member has to choose', () => {
  const [tower, bridge] = ['Tower', 'Bridge'].map((title) => ({ title, isDefault: title === 'Bridge' }));
  const permissions = [Permission.Project_Documents_Limit];
  // Both carry the same limit on projects, but it doesn't bind the owner.
  const [owner, bound] = [new BusinessUser({ owner: true, permissions }), new BusinessUser({ permissions })];
  const found = [owner, bound].map((member) =>
    [[tower, bridge], [tower]].map((all) => member.defaultProjectAmong(all)),
  );
  // With both projects at hand each gets Bridge, the default. With Tower alone, which is no
  // default, the owner begins with none, while the bound member gets Tower, as there is nothing
  // else to choose.
  expect(found).toEqual([
    [bridge, undefined],
    [bridge, tower],
  ]);
});
