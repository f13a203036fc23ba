import { booleanAttribute, Directive, Input } from '@angular/core';
import type { Permission } from '@common/permission';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';

/** How the rows of one kind of money holder differ from the others. */
export interface HolderListViewConfig {
  panelClass: string;
  /** The right to see the balance and the transactions. */
  reportPermission: Permission;
  reportText: string;
  reportUrl: string;
}

/** What every row of a money holder takes; each adds its record. */
@Directive()
export abstract class HolderListView {
  @Input() business: Business | null = null;
  @Input({ required: true }) businessUser!: BusinessUser;
  /** For the link to the transactions. */
  @Input() financialYear: FinancialYear | null = null;
  @Input({ transform: booleanAttribute }) compact = false;
  @Input({ transform: booleanAttribute }) showTransactions = false;

  abstract readonly config: HolderListViewConfig;
  /** The path of the record's picture on the server. */
  abstract get picture(): string;
}
