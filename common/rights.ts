import { AccessLimitationType as Limit, InvoiceType, UserType } from './enums';
import { invoiceKinds } from './invoice-kinds';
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

/** The highest type that a manager of users may give to somebody, who may keep the one that he or she had `before`. */
export const highestUserType = (
  { owner, userType }: Pick<RightsHolder, 'owner' | 'userType'>,
  before = UserType.ReadOnly,
): UserType => (owner ? UserType.Admin : Math.max(userType, before));

/** The rights called limits take away instead of giving. */
export const isLimit = (right: Permission) => Permission[right].endsWith('_Limit');

/**
 * The limits to chosen records, each with the name under which the choice is kept. No other limit can ask for a choice, and
 * nobody gives others more of what is chosen here than he or she has.
 */
export const chosenFor = {
  [Permission.Bank_Limit]: Limit.Bank,
  [Permission.Cash_Limit]: Limit.Cash,
  [Permission.PettyCash_Limit]: Limit.PettyCash,
  [Permission.Warehouse_Limit]: Limit.Warehouse,
  [Permission.Project_Limit]: Limit.Project,
  [Permission.Project_Documents_Limit]: Limit.Project,
  [Permission.Contact_Category_Limit]: Limit.Category,
} as const;
export type ChoosingLimit = keyof typeof chosenFor;

/** These limits close no journal document: projects stay out of pickers alone, and warehouse receipts book nothing. */
const leaveDocumentsOpen = [Permission.Project_Limit, Permission.WarehouseReceipt_Limit];

/** Whom no limit keeps from a document, and who so may number them all anew. Payrolls go by a right of their own. */
export const seesAllDocuments = ({ owner, permissions }: Pick<RightsHolder, 'owner' | 'permissions'>): boolean =>
  owner || [...permissions].every((right) => !isLimit(right) || leaveDocumentsOpen.includes(right));

const isFreeOf = ({ owner, permissions }: Pick<RightsHolder, 'owner' | 'permissions'>, limits: Permission[]): boolean =>
  owner || ![...permissions].some((right) => limits.includes(right));

/** Who sees all invoices of a type, and so may be told a price that comes from whichever was the last. */
export const seesAllInvoices = (member: Pick<RightsHolder, 'owner' | 'permissions'>, type: InvoiceType): boolean =>
  isFreeOf(member, [
    Permission.Project_Documents_Limit,
    Permission.Contact_Category_Limit,
    invoiceKinds[type].rights.limit,
  ]);

const doesMoreThanRead = ({ owner, userType }: Pick<RightsHolder, 'owner' | 'userType'>): boolean =>
  owner || userType !== UserType.ReadOnly;

/** Who may make and change print templates. */
export const mayDesignForms = doesMoreThanRead;

/** Who may send text messages, which the business pays for. */
export const maySendSms = doesMoreThanRead;

/** Who may change what all members share: the tiles of the dashboard, the notes that repeat on invoices. */
export const mayChangeShared = doesMoreThanRead;

const holdsOneOf = ({ owner, permissions }: Pick<RightsHolder, 'owner' | 'permissions'>, rights: Permission[]) =>
  owner || [...permissions].some((right) => rights.includes(right));

/**
 * Who may tell a contact what he owes: that is what all projects have booked, so it is not for those who see only some of
 * them. The other limits cut no balance, though they close documents behind it. Without a member, the business itself
 * speaks.
 */
export const mayTellBalances = (member: Pick<RightsHolder, 'owner' | 'permissions'> | null) =>
  !member || isFreeOf(member, [Permission.Project_Documents_Limit]);

/** Who may be told, and tell on papers and in messages, what a contact owes. */
export const mayTellDebts = (member: Parameters<typeof mayTellBalances>[0]): boolean =>
  mayTellBalances(member) && (!member || holdsOneOf(member, [Permission.Reports_21]));

/**
 * Whether the balances that a member is shown, of one project or of all (0), begin with the year: what a year takes over
 * from the one before stands on no project.
 */
export const lacksEarlierYears = (
  member: Parameters<typeof mayTellBalances>[0],
  { firstYear }: { firstYear: boolean },
  projectId = 0,
): boolean => !firstYear && (projectId > 0 || (projectId === 0 && !mayTellBalances(member)));

/** Who may make links that show outsiders the statement that he sees himself, as far as he sees its documents. */
export const mayLinkStatements = (member: Pick<RightsHolder, 'owner' | 'permissions'>) =>
  [Permission.Contact_Card_Link, Permission.Reports_22].every((right) => holdsOneOf(member, [right])) &&
  mayTellBalances(member);

/**
 * Whether somebody may read the opening balance. It is a journal document without a project, so the right to those is
 * enough; but who sees only some of them may not, not even with the right to change it.
 */
export const mayReadOpening = (member: Pick<RightsHolder, 'owner' | 'permissions'>): boolean =>
  holdsOneOf(member, [Permission.OpeningBalance_Edit, Permission.Document_View]) &&
  isFreeOf(member, [Permission.Document_Limit, Permission.Project_Documents_Limit]);

/** Who may be told at what prices goods were sold. */
export const maySeeSalesPrices = (member: Pick<RightsHolder, 'owner' | 'permissions'>) =>
  holdsOneOf(member, [Permission.SaleInvoice_View, Permission.SaleInvoice_Save, Permission.SaleReturnInvoice_Save]);

const costRights = [Permission.PurchaseInvoice_View, Permission.WarehouseReceipt_InvoicePrice];

/** Who is shown what goods cost to buy. */
export const maySeeCosts = (member: Pick<RightsHolder, 'owner' | 'permissions'>) => holdsOneOf(member, costRights);

/** Who may see what the stock is worth by the bills of which it came: none of them may be closed to him or her. */
export const mayValueStock = (member: Pick<RightsHolder, 'owner' | 'permissions'>) =>
  maySeeCosts(member) && seesAllInvoices(member, InvoiceType.Bill);

/** The same for a report that counts only the member's own projects. */
export const mayValueOwnProjects = (member: Pick<RightsHolder, 'owner' | 'permissions'>) =>
  isFreeOf(member, [Permission.Contact_Category_Limit, Permission.PurchaseInvoice_Limit]);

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

/**
 * The prices of a stored product that are closed to a member: who may set them neither there nor in invoices would else
 * change them first, and then sell or buy at any price.
 */
export const closedPrices = (member: Pick<RightsHolder, 'owner' | 'permissions'>) => [
  ...(holdsOneOf(member, [Permission.Product_Update_Price, Permission.SaleInvoice_Change_Price])
    ? []
    : (['salesPrice', 'priceList'] as const)),
  ...(holdsOneOf(member, [Permission.Product_Update_Price, Permission.PurchaseInvoice_Change_Price])
    ? []
    : (['purchaseCost'] as const)),
];

/** Each of these reports lets a member read the lines of any account. */
export const ledgerReports = [
  Permission.Reports_12,
  Permission.Reports_13,
  Permission.Reports_14,
  Permission.Reports_15,
  Permission.Reports_16,
];
