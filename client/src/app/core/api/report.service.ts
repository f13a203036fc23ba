import { inject, Injectable } from '@angular/core';
import { Permission } from '@common/permission';
import { catalogue, reportsTitle } from '@common/permission-catalogue';
import { ReportChartData } from '@common/report-periods';
import { map, tap } from 'rxjs';
import { HttpService } from '../http.service';
import { Account } from '../models/account';
import { AccountBalanceRow } from '../models/account-balance';
import type { Business } from '../models/business';
import type { BusinessUser } from '../models/business-user';
import { Document } from '../models/document';
import { LedgerTransaction } from '../models/ledger-transaction';
import { ProductCount } from '../models/product-count';
import { toList, toRows } from './answers';
import { BusinessService } from './business.service';
import { caller } from './caller';

export interface ReportEntry {
  /** The right that grants the report; favourites name it by this number. */
  id: Permission;
  name: MessageKey;
  link: string;
  /** The rights to the report's data, for people to read. */
  required: string[];
}

export interface ReportGroup {
  name: MessageKey;
  /** The column in which the list of reports shows the group. */
  column: 1 | 2;
  items: ReportEntry[];
}

/** `reports/register.ts` enters the reports here when a business is opened. */
export const reportRegister: (Omit<ReportGroup, 'items'> & { items: Pick<ReportEntry, 'id' | 'link'>[] })[] = [];

const described = catalogue.find(({ title }) => title === reportsTitle)!.items;

/** Knows which reports there are and which of them a member keeps at hand, and reads the accounting reports. */
@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly http = inject(HttpService);
  private readonly call = caller();

  /** All reports, whatever the member's rights. */
  static getReports({ allowInstallment }: BusinessUser): ReportGroup[] {
    return reportRegister.map(({ items, ...group }) => ({
      ...group,
      items: items
        .filter(({ id }) => allowInstallment || id !== Permission.Reports_39)
        .map(({ id, link }) => {
          const [name, , , ...required] = described.find(([, right]) => right === id)!;
          return { id, name, link, required };
        }),
    }));
  }

  /** The member's reports, in the order in which he or she chose them. */
  readonly getFavorite = this.call.get('report/getFavorite');

  /** Saves the member's reports. `before` is the list that was changed; what another page has added since stays. */
  setFavorite(business: Business, reports: Permission[], before: Permission[]) {
    return this.http.post(`report/setFavorite?before=${before}`, reports, BusinessService.getHeader(business));
  }

  /** Does the same while the page is being left. */
  leaveFavorite(business: Business, reports: Permission[], before: Permission[]): void {
    this.http.leave(`report/setFavorite?before=${before}`, reports, BusinessService.getHeader(business));
  }

  /** Every account of the chart; a group holds the sums of those below it. */
  readonly getTrialBalance = this.call('report/getTrialBalance', toList(AccountBalanceRow));
  /** The quantities of each product that some invoices have together. */
  readonly invoiceProductsCount = this.call('report/invoiceProductsCount', toList(ProductCount));
  /** The lines on an account and all below it, with their running balance; 0 stands for every project and sub-account. */
  readonly getTransactions = this.call(
    'report/getTransactions',
    toRows(LedgerTransaction, { document: Document }),
    tap(LedgerTransaction.calcBalance),
  );
  readonly balanceSheet = this.call('report/balanceSheet');
  readonly profitAnsLossStatement = this.call('report/profitAndLossStatement');
  readonly capitalStatement = this.call.get('report/capitalStatement');

  /** A page of the journal's lines. */
  readonly journal1 = this.call('report/journal1');
  /** A page of the lines of the aggregated documents. */
  readonly journalAggregation = this.call('report/journalAggregation');
  readonly journal2 = this.call(
    'report/journal2',
    map(({ items }) => new ReportChartData(items)),
  );

  /** The accounts that have lines up to the end, in the journal's documents or in the aggregated ones. */
  readonly ledger2Accounts = this.call('report/ledger2Accounts', toList(Account));
  readonly ledgerAggregationAccounts = this.call('report/ledgerAggregationAccounts', toList(Account));
  readonly ledger2 = this.call('report/ledger2');
  readonly ledgerAggregation = this.call('report/ledgerAggregation');
  /** The accounts on which a contact, holder or product stands, with its balance there at the end. */
  readonly subAccountBalances = this.call('report/subAccountBalances');
}
