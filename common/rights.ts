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

const doesMoreThanRead = ({ owner, userType }: Pick<RightsHolder, 'owner' | 'userType'>): boolean =>
  owner || userType !== UserType.ReadOnly;

/** Who may make and change print templates. */
export const mayDesignForms = doesMoreThanRead;

/** Who may send text messages, which the business pays for. */
export const maySendSms = doesMoreThanRead;

/** Who may change what all members share: the tiles of the dashboard, the notes that repeat on invoices. */
export const mayChangeShared = doesMoreThanRead;

/**
 * Who may make links that show a contact's statement to outsiders. It tells what all projects have booked, so it is not
 * for those who see only some of them.
 */
export function mayLinkStatements({ owner, permissions }: Pick<RightsHolder, 'owner' | 'permissions'>): boolean {
  const held = [...permissions];
  return owner || (held.includes(Permission.Contact_Card_Link) && !held.includes(Permission.Project_Documents_Limit));
}

const holdsOneOf = ({ owner, permissions }: Pick<RightsHolder, 'owner' | 'permissions'>, rights: Permission[]) =>
  owner || [...permissions].some((right) => rights.includes(right));

const costRights = [Permission.PurchaseInvoice_View, Permission.WarehouseReceipt_InvoicePrice];

/** Who is shown what goods cost to buy, and what the stock is worth. */
export const maySeeCosts = (member: Pick<RightsHolder, 'owner' | 'permissions'>) => holdsOneOf(member, costRights);

/** To whom those prices are sent at all: the work of some members sets them, or begins its lines with them. */
export const mayUseCosts = (member: Pick<RightsHolder, 'owner' | 'permissions'>) =>
  holdsOneOf(member, [
    ...costRights,
    Permission.Product_Save,
    Permission.Product_Update_Price,
    Permission.PurchaseInvoice_Save,
    Permission.PurchaseReturnInvoice_Save,
    Permission.WastageInvoice_Save,
    Permission.StockTaking_Save,
    Permission.OpeningBalance_Edit,
    Permission.Reports_41,
    Permission.Reports_42,
  ]);

/** Each of these reports lets a member read the lines of any account. */
export const ledgerReports = [
  Permission.Reports_12,
  Permission.Reports_13,
  Permission.Reports_14,
  Permission.Reports_15,
  Permission.Reports_16,
];
