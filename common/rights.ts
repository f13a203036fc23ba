import { UserType } from './enums';
import { Permission } from './permission';

/** What rules over rights read of a member; client and server each have more. */
export interface RightsHolder {
  owner: boolean;
  userType: UserType;
  permissions: Iterable<Permission>;
}

/** Who may save journal documents as approved: those who keep the books. Others write drafts. */
export function mayApproveDocuments({ owner, userType, permissions }: RightsHolder): boolean {
  const keepsBooks = userType === UserType.Accountant || userType === UserType.Admin;
  return owner || (keepsBooks && [...permissions].includes(Permission.Document_Save));
}
