/*
 * Checks with which rights and limits a new member begins, depending on the member's type and on
 * who gives them, and how a member's limits are edited. The rights come from
 * PermissionRequirement, the edited limits from MemberChoices; both work on plain objects made in
 * each test. The first import binds no name and is there for its side effects alone.
 */
import '@app/reports/register';
import { AccessLimitationType as Limit, UserType } from '@common/enums';
import { Permission } from '@common/permission';
import { ownRecordLimits } from '@common/permission-catalogue';
import { BusinessMember } from '@core/models/business-member';
import { BusinessUser } from '@core/models/business-user';
import { MemberChoices, limitedKinds } from './member-choices';
import { PermissionRequirement } from './permission-requirement';

/**
 * An owner brings no limits of his or her own, and true keeps the groups that are for Iran only,
 * so this is the widest choice.
 */
const requirement = () => new PermissionRequirement(new BusinessUser({ owner: true }), true);
/**
 * A numeric enum also maps each number to its name. Sorting makes the comparisons independent of
 * the catalogue's order.
 */
const names = (rights: Permission[]) => rights.map((right) => Permission[right]).sort();

it('offers every right and every limit, and gives an admin all rights and no limit', () => {
  const limits = [
    ...limitedKinds.map(({ right }) => right),
    ...ownRecordLimits.map(([, right]) => right),
    Permission.Project_Documents_Limit,
  ];
  // The keys of a numeric enum hold the numbers as well; those turn into a number and drop out,
  // while a name gives NaN and stays.
  const all = Object.keys(Permission)
    .filter((name) => isNaN(Number(name)))
    .sort();
  // Fails for a limit that no list offers, and also for one offered twice, since names keeps
  // duplicates.
  expect(names(limits)).toEqual(all.filter((name) => name.endsWith('_Limit')));
  // Nothing is paid for wastage.
  expect(names(requirement().createPermissions(UserType.Admin))).toEqual(
    all.filter((name) => !name.endsWith('_Limit') && name !== 'WastageInvoice_Receipt'),
  );
});

it('lets a member who only reads change nothing', () => {
  const rights = names(requirement().createPermissions(UserType.ReadOnly));
  // Makes sure that there are rights at all; an empty list would pass the next check too.
  expect(rights).toContain('SaleInvoice_View');
  expect(rights.filter((name) => /Save|Delete|Edit|Import|Upload|Clear|Lock|Users|Banking/.test(name))).toEqual([]);
});

it('begins with the limits of who gives the rights', () => {
  const giver = new BusinessUser({
    userType: UserType.Admin,
    permissions: [Permission.Bank_Limit, Permission.Bank_View],
  });
  // Without an argument nothing is spread, so createPermissions falls back on the giver's limits.
  const limits = (...before: Permission[][]) =>
    names(new PermissionRequirement(giver, true).createPermissions(UserType.Standard, ...before)).filter((name) =>
      name.endsWith('_Limit'),
    );
  // In the second case the member had only Cash_Limit: the giver's Bank_Limit is not among the
  // member's, and Cash_Limit is not the giver's, so neither is left.
  expect([limits(), limits([Permission.Cash_Limit])]).toEqual([['Bank_Limit'], []]);
});

it('begins with no right that who gives them lacks, but for those that the member had', () => {
  const permissions = requirement()
    .createPermissions(UserType.Standard)
    .filter((right) => right !== Permission.Bank_View);
  // This giver can save banks but not view them, which the expectations below turn on.
  const giver = new PermissionRequirement(new BusinessUser({ userType: UserType.Standard, permissions }), true);
  const { Bank_View, Bank_Save, Cash_Save, Reports_UserLog } = Permission;
  const given = (...before: Permission[][]) => {
    const rights = giver.createPermissions(UserType.Admin, ...before);
    return [Bank_View, Bank_Save, Cash_Save, Reports_UserLog].map((right) => rights.includes(right));
  };
  // Whoever can't see the banks can't write them either.
  expect([given(), given([Bank_View])]).toEqual([
    [false, false, true, false],
    [true, true, true, false],
  ]);
});

it('names what a right needs, and what that needs in turn', () => {
  expect(requirement().findPermissionsNames('Sales-Invoice Discount')).toEqual([
    'Sales-Invoice : Discount',
    'Sales-Invoice : Save',
    'Sales-Invoice : View',
  ]);
});

it('shows limits that the lists do not offer, and keeps them until they are taken away', () => {
  const limitations = [
    { type: Limit.Bank, codes: ['0001', '0009'] },
    { type: Limit.Warehouse, codes: ['0004'] },
    { type: Limit.DefaultBank, codes: ['0009'] },
  ];
  const member = new BusinessMember({ limitations });
  const banks = [
    { id: 1, code: '0001' },
    { id: 2, code: '0002' },
  ];
  // Only banks have a list here, and it lacks 0009; the warehouse has none.
  const choices = new MemberChoices(member, { [Limit.Bank]: banks });
  const [known, unlisted] = choices.chosen[Limit.Bank]!;
  expect([known, unlisted.code]).toEqual([banks[0], '0009']);
  choices.choose(Limit.Bank, [banks[1], unlisted]);
  // Only the codes for banks have changed: 0002 replaces 0001, and the unlisted 0009 stays.
  expect(member.limitations.map(({ codes }) => codes)).toEqual([['0002', '0009'], ['0004'], ['0009']]);
});
