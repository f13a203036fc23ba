import { UserType } from './enums';
import { Permission } from './permission';

/** What rules over rights read of a member; client and server each have more. */
export interface RightsHolder {
  owner: boolean;
  userType: UserType;
  permissions: Iterable<Permission>;
}

/** Who may save journal documents as approved. Those whose work is invoices write drafts. */
export function mayApproveDocuments({ owner, userType, permissions }: RightsHolder): boolean {
  return owner || (userType >= UserType.Standard && [...permissions].includes(Permission.Document_Save));
}

/** Who may make and change print templates. */
export function mayDesignForms({ owner, userType }: Pick<RightsHolder, 'owner' | 'userType'>): boolean {
  return owner || userType !== UserType.ReadOnly;
}

/** Who may send text messages, which the business pays for. */
export function maySendSms({ owner, userType }: Pick<RightsHolder, 'owner' | 'userType'>): boolean {
  return owner || userType !== UserType.ReadOnly;
}

/** Each of these reports lets a member read the lines of any account. */
export const ledgerReports = [
  Permission.Reports_12,
  Permission.Reports_13,
  Permission.Reports_14,
  Permission.Reports_15,
  Permission.Reports_16,
];
