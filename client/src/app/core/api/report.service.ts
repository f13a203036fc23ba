import { inject, Injectable } from '@angular/core';
import type { DetailType } from '@common/enums';
import type { LoadOptions, Page } from '@common/filter';
import { Permission } from '@common/permission';
import { catalogue, reportsTitle } from '@common/permission-catalogue';
import { type LedgerLine, ReportChartData } from '@common/report-periods';
import { unpackRows } from '@common/reports/packed-rows';
import type { BalanceSheet, CapitalRow, ProfitAndLoss } from '@common/statements';
import { map, tap } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { Account } from '../models/account';
import { AccountBalanceRow, type SubAccountBalance } from '../models/account-balance';
import type { Business } from '../models/business';
import type { BusinessUser } from '../models/business-user';
import type { DocumentRange } from '../models/document-range';
import type { FinancialYear } from '../models/financial-year';
import type { JournalLine } from '../models/journal-line';
import { LedgerTransaction } from '../models/ledger-transaction';
import { ProductCount } from '../models/product-count';
import { toList } from './answers';
import { BusinessService } from './business.service';

export interface ReportEntry {
  /** The right that grants the report; favourites name it by this number. */
  id: Permission;
  /** A message key. */
  name: string;
  link: string;
  /** The rights on whose data it rests, for people to read. */
  required: string[];
}

export interface ReportGroup {
  name: string;
  /** The column of the list of reports in which it stands. */
  column: 1 | 2;
  items: ReportEntry[];
}

/** `reports/register.ts` enters the reports here when a business is opened. */
export const reportRegister: (Omit<ReportGroup, 'items'> & { items: Pick<ReportEntry, 'id' | 'link'>[] })[] = [];

export type LedgerName = 'ledger2' | 'ledgerAggregation';

export interface RangeScope {
  start: Date;
  end: Date;
  projectId: number;
  documentRange: DocumentRange | null;
}

const described = catalogue.find(({ title }) => title === reportsTitle)!.items;

/** Which reports there are, which of them a member keeps at hand, and the reads of the accounting reports. */
@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly http = inject(HttpService);

  /** All of them, whatever the member's rights. */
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

  /** In the order in which the member chose them. */
  getFavorite(business: Business): HttpRequest<Permission[]> {
    return this.http.get('report/getFavorite', BusinessService.getHeader(business));
  }

  setFavorite(business: Business, reports: Permission[]) {
    return this.http.post2('report/setFavorite', reports, BusinessService.getHeader(business));
  }

  /** The same while the page is being left. */
  leaveFavorite(business: Business, reports: Permission[]): void {
    this.http.leave('report/setFavorite', reports, BusinessService.getHeader(business));
  }

  /** Every account of the chart; a group holds the sums of those below it. */
  getTrialBalance(
    business: Business,
    year: FinancialYear,
    start: Date,
    end: Date,
    projectId: number,
    includeClosingDocument = true,
    includeOpeningDocument = true,
    afterClosingTemporaryAccounts = false,
    documentRange: DocumentRange | null = null,
  ): HttpRequest<AccountBalanceRow[]> {
    const documents = { includeClosingDocument, includeOpeningDocument, afterClosingTemporaryAccounts, documentRange };
    return this.ask(business, year, 'getTrialBalance', { start, end, projectId, ...documents }).pipe(
      toList(AccountBalanceRow),
    );
  }

  /** How many of each product some invoices have together. */
  invoiceProductsCount(business: Business, year: FinancialYear, ids: number[]): HttpRequest<ProductCount[]> {
    const header = BusinessService.getHeader(business, year);
    return this.http.post2('report/invoiceProductsCount', ids, header).pipe(toList(ProductCount));
  }

  /** The lines on an account and all below it, with their running balance; 0 stands for every project and sub-account. */
  getTransactions(
    business: Business,
    year: FinancialYear,
    start: Date,
    end: Date,
    projectId: number,
    accountId: number,
    detailId: number,
    includeOpeningDocument = true,
    includeClosingDocument = true,
    afterClosingTemporaryAccounts = false,
    documentRange: DocumentRange | null = null,
  ): HttpRequest<LedgerTransaction[]> {
    const documents = { includeOpeningDocument, includeClosingDocument, afterClosingTemporaryAccounts, documentRange };
    const body = { start, end, projectId, accountId, detailId, ...documents };
    return this.ask(business, year, 'getTransactions', body).pipe(
      map(unpackRows),
      toList(LedgerTransaction),
      tap(LedgerTransaction.calcBalance),
    );
  }

  balanceSheet(
    business: Business,
    year: FinancialYear,
    start: Date,
    end: Date,
    projectId: number,
  ): HttpRequest<BalanceSheet> {
    return this.ask(business, year, 'balanceSheet', { start, end, projectId });
  }

  profitAnsLossStatement(
    business: Business,
    year: FinancialYear,
    start: Date,
    end: Date,
    projectId: number,
  ): HttpRequest<ProfitAndLoss> {
    return this.ask(business, year, 'profitAndLossStatement', { start, end, projectId });
  }

  capitalStatement(business: Business, year: FinancialYear): HttpRequest<CapitalRow[]> {
    return this.http.get('report/capitalStatement', BusinessService.getHeader(business, year));
  }

  /** A page of the journal's lines. */
  readonly journal1 = this.journalOf('journal1');
  /** The same of the aggregated documents. */
  readonly journalAggregation = this.journalOf('journalAggregation');

  /** `status` is 0 for all documents, 1 for those written by hand, 2 for the others. */
  journal2(
    business: Business,
    year: FinancialYear,
    start: Date,
    end: Date,
    projectId: number,
    status: number,
    documentRange: DocumentRange | null,
  ): HttpRequest<ReportChartData> {
    return this.ask(business, year, 'journal2', { start, end, projectId, status, documentRange }).pipe(
      map(({ items }) => new ReportChartData(items)),
    );
  }

  /** The accounts that have lines up to the end, in the journal's documents or in the aggregated ones. */
  ledgerAccounts(
    business: Business,
    year: FinancialYear,
    ledger: LedgerName,
    scope: RangeScope,
  ): HttpRequest<Account[]> {
    return this.ask(business, year, `${ledger}Accounts`, scope).pipe(toList(Account));
  }

  ledgerLines(
    business: Business,
    year: FinancialYear,
    ledger: LedgerName,
    scope: RangeScope,
    accountId: number,
  ): HttpRequest<LedgerLine[]> {
    return this.ask(business, year, ledger, { ...scope, accountId });
  }

  /** The accounts on which a contact, holder or product stands, with its balance there at the end. */
  subAccountBalances(
    business: Business,
    year: FinancialYear,
    start: Date,
    end: Date,
    projectId: number,
    detailType: DetailType,
    detailId: number,
  ): HttpRequest<SubAccountBalance[]> {
    return this.ask(business, year, 'subAccountBalances', { detailType, detailId, start, end, projectId });
  }

  private journalOf(path: string) {
    return (
      business: Business,
      year: FinancialYear,
      start: Date,
      end: Date,
      projectId: number,
      loadOptions: LoadOptions,
      documentRange: DocumentRange | null,
    ): Promise<Page<JournalLine>> =>
      this.ask(business, year, path, { start, end, projectId, loadOptions, documentRange }).toPromise();
  }

  private ask(business: Business, year: FinancialYear, path: string, body: object) {
    return this.http.post(`report/${path}`, body, BusinessService.getHeader(business, year));
  }
}
