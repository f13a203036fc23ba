import { BusinessUserStatus, UserType, type InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { Permission } from '@common/permission';
import {
  mayApproveDocuments,
  mayChangeShared,
  mayDesignForms,
  maySeeCosts,
  mayUseCosts,
  mayValueOwnProjects,
  mayValueStock,
} from '@common/rights';
import { Business } from './business';
import { fill, type Json } from './model';
import { Salesman } from './salesman';

/** One right, several, or lists of them; an entry that names no right asks for none. */
export type Permissions = Permission | null | undefined | Permissions[];

/** Reads permissions from a list of numbers, or from one text with commas. */
export function readPermissions(permissions: Permission[] | string | null | undefined): Permission[] {
  if (typeof permissions !== 'string') return permissions ?? [];
  return permissions ? permissions.split(',').map(Number) : [];
}

/** Where money and goods lie. */
type Place = 'bank' | 'cash' | 'pettyCash' | 'warehouse';

/** The signed-in person's membership in a business, with the rights that screens ask for. */
export class BusinessUser {
  business = new Business();
  owner = false;
  permissions: Permission[] = [];
  status = BusinessUserStatus.Unknown;
  userType = UserType.ReadOnly;
  isDisabled = false;
  /** Whether the business's file can't be read: then only the owner's commands help. */
  damaged = false;
  /** Whether that is so because a newer version has written it. */
  newer = false;
  /** Whether a part of the file can't be read: the business opens, but gets no more backups. */
  damagedInside = false;
  /** Whether the last daily backup has failed. */
  withoutBackup = false;
  /** The salesman that the member is. */
  salesman: Salesman | null = null;
  /** The codes of the records with which the member's new records begin; for the project its title. */
  defaults = { bank: '', cash: '', pettyCash: '', project: '', salesman: '', warehouse: '' };

  /** To how many places the member is kept, by their kind; a kind without a limit is missing. */
  places: Partial<Record<Place, number>> = {};

  constructor(json?: Json) {
    const { defaults } = this;
    fill(this, json, { parts: { business: Business }, links: { salesman: Salesman } });
    this.defaults = { ...defaults, ...this.defaults };
    this.permissions = readPermissions(this.permissions);
  }

  /** The owner has every right; others need all that are asked for. */
  hasPermission(permissions: Permissions): boolean {
    return (
      this.owner || this.flattenPermissions(permissions).every((right) => !right || this.permissions.includes(right))
    );
  }

  flattenPermissions(permissions: Permissions): (Permission | null | undefined)[] {
    return Array.isArray(permissions) ? permissions.flatMap((part) => this.flattenPermissions(part)) : [permissions];
  }

  /** The member's type as a message key. */
  getUserTypeTitle(): string {
    return this.owner ? 'Owner' : UserType[this.userType];
  }

  /** Whether the member has the owner's commands on the business itself. */
  canDoCommands(): boolean {
    return this.owner;
  }

  canQuitBusiness(): boolean {
    return !this.owner;
  }

  canOpenBusiness(): boolean {
    return !this.isInvited() && !this.isDisabled && !this.damaged;
  }

  isInvited(): boolean {
    return this.status === BusinessUserStatus.Invited;
  }

  isAdmin(): boolean {
    return this.owner || this.userType === UserType.Admin;
  }

  get allowContactCard(): boolean {
    return this.hasPermission(Permission.Reports_22);
  }

  /** Whether the member is shown what contacts owe and are owed. */
  get allowContactBalances(): boolean {
    return this.hasPermission(Permission.Reports_21);
  }

  get allowProductCard(): boolean {
    return this.hasPermission(Permission.Reports_42);
  }

  /** Whether some projects are closed to the member. */
  get isKeptToProjects(): boolean {
    return !this.owner && this.permissions.includes(Permission.Project_Limit);
  }

  /** Whether the member sees only the documents of some projects, so that a record without one would be closed to him. */
  get mustChooseProject(): boolean {
    return !this.owner && this.permissions.includes(Permission.Project_Documents_Limit);
  }

  /**
   * The project of new records: the member's own default holds over the business's. Where one must be chosen, an only one
   * needs no choice.
   */
  defaultProjectAmong<P extends { title: string; isDefault: boolean }>(projects: P[] = []): P | undefined {
    const own = this.defaults.project;
    return (
      projects.find(({ title, isDefault }) => (own ? title === own : isDefault)) ??
      (this.mustChooseProject && projects.length === 1 ? projects[0] : undefined)
    );
  }

  /** Whether the member has a place of this kind at all, or is kept from all of them. */
  hasAny(kind: Place): boolean {
    return this.places[kind] !== 0;
  }

  /** Whether the member has two places of these kinds, so that something can be moved from one to the other. */
  hasTwoOf(...kinds: Place[]): boolean {
    return kinds.reduce((sum, kind) => sum + (this.places[kind] ?? Infinity), 0) > 1;
  }

  get mayTransfer(): boolean {
    return this.hasPermission(Permission.Transfer_Save) && this.hasTwoOf('bank', 'cash', 'pettyCash');
  }

  /** Whether the member sees what goods cost to buy. */
  get allowCosts(): boolean {
    return maySeeCosts(this);
  }

  get allowStockValue(): boolean {
    return mayValueStock(this);
  }

  get allowValueOfOwnProjects(): boolean {
    return mayValueOwnProjects(this);
  }

  /** Whether the server tells those prices for the member's own work. */
  get allowPricingAtCost(): boolean {
    return mayUseCosts(this);
  }

  get allowWallet(): boolean {
    return this.hasPermission(Permission.Wallet);
  }

  get allowDocumentView(): boolean {
    return this.hasPermission(Permission.Document_View);
  }

  get allowDocumentAggregationView(): boolean {
    return this.hasPermission(Permission.Document_Aggregation_View);
  }

  get allowApproveDocument(): boolean {
    return mayApproveDocuments(this);
  }

  get allowEditContact(): boolean {
    return this.hasPermission(Permission.Contact_Save);
  }

  get allowInstallment(): boolean {
    return this.hasPermission(Permission.Installment_View);
  }

  /** Whether the member may send invoices to the tax office. */
  get allowTaxDataCollection(): boolean {
    return this.hasPermission(Permission.SaleInvoice_Save);
  }

  /** Whether the member may change what all members share, such as the tiles of the dashboard. */
  get allowChangeShared(): boolean {
    return mayChangeShared(this);
  }

  /** Whether the member may print with the business's own templates. */
  get allowFormDesigner(): boolean {
    return mayDesignForms(this);
  }

  allowInvoiceView(type: InvoiceType): boolean {
    return this.hasPermission(invoiceKinds[type].rights.view);
  }

  allowApproveInvoice(type: InvoiceType): boolean {
    return this.hasPermission(invoiceKinds[type].rights.save);
  }

  /**
   * Whether the member sees the prices of invoices. A warehouse keeper meets invoices in the warehouse's receipts, and
   * needs a right of its own for that.
   */
  showInvoicePrice(type: InvoiceType): boolean {
    return this.allowInvoiceView(type) || this.hasPermission(Permission.WarehouseReceipt_InvoicePrice);
  }
}
