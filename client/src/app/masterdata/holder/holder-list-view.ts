import { booleanAttribute, Directive, Input } from '@angular/core';
import type { Permission } from '@common/permission';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';

/** The differences between the rows of the kinds of money holder. */
export interface HolderListViewConfig {
  panelClass: string;
  /** The right to see the balance and the transactions. */
  reportPermission: Permission;
  reportText: string;
  reportUrl: string;
}

/** The base of the rows of money holders; each adds its record. */
@Directive()
export abstract class HolderListView {
  @Input() business: Business | null = null;
  @Input({ required: true }) businessUser!: BusinessUser;
  /** The year, for the link to the transactions. */
  @Input() financialYear: FinancialYear | null = null;
  @Input({ transform: booleanAttribute }) compact = false;
  @Input({ transform: booleanAttribute }) showTransactions = false;

  abstract readonly config: HolderListViewConfig;
  /** The path of the record's picture on the server. */
  abstract get picture(): string;
}
