import { inject, Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import { unpackBalances } from '@common/reports/contact-balances';
import { map } from 'rxjs';
import { HttpService } from '../http.service';
import { ActionLog } from '../models/action-log';
import type { Business } from '../models/business';
import { ContactCard } from '../models/contact-card';
import type { DocumentRange } from '../models/document-range';
import type { FinancialYear } from '../models/financial-year';
import { LedgerTransaction } from '../models/ledger-transaction';
import { ProductCard } from '../models/product-card';
import { ProjectCard } from '../models/project-card';
import { InventoryReportItem } from '../models/report-rows';
import { toList, toModel, toPage } from './answers';
import { BusinessService } from './business.service';

type Year = FinancialYear;

const holderReads = { bank: 'getBankTransactions', cash: 'getCashTransactions', pettyCash: 'getPettyCashTransactions' };

/** How contacts, products, projects and the holders of money stand. A project of 0 means all, -1 none. */
@Injectable({ providedIn: 'root' })
export class CardReportService {
  private readonly http = inject(HttpService);

  /** Every contact, with what was booked on it in the period. */
  getDebtorsCreditors(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    documentRange: DocumentRange | null = null,
  ) {
    return this.ask(business, year, 'getDebtorsCreditors', { start, end, projectId, documentRange }).pipe(
      map((packed: any) => unpackBalances(packed)),
    );
  }

  getContactCard(business: Business, year: Year, start: Date, end: Date, contactId: number, projectId: number) {
    return this.ask(business, year, 'getContactCard', { start, end, contactId, projectId }).pipe(toModel(ContactCard));
  }

  getProductCard(business: Business, year: Year, start: Date, end: Date, productId: number, projectId: number) {
    return this.ask(business, year, 'getProductCard', { start, end, productId, projectId }).pipe(toModel(ProductCard));
  }

  getProjectCard(business: Business, year: Year, start: Date, end: Date, projectId: number) {
    return this.ask(business, year, 'getProjectCard', { start, end, projectId }).pipe(toModel(ProjectCard));
  }

  getInventory(business: Business, year: Year, start: Date, end: Date, projectId: number) {
    return this.ask(business, year, 'getInventory', { start, end, projectId }).pipe(toList(InventoryReportItem));
  }

  /** Those of the whole year. */
  getHolderTransactions(business: Business, year: Year, kind: keyof typeof holderReads, id: number) {
    return this.ask(business, year, holderReads[kind], { id }).pipe(toList(LedgerTransaction));
  }

  /** What people did, in all years. `userId` is a member's e-mail address or phone number, or empty for all. */
  getUserLog(
    business: Business,
    start: Date,
    end: Date,
    loadOptions: LoadOptions,
    userId: string,
  ): Promise<Page<ActionLog>> {
    return this.ask(business, null, 'getUserLog', { start, end, loadOptions, userId })
      .pipe(toPage(ActionLog))
      .toPromise();
  }

  private ask(business: Business, year: Year | null, path: string, body: object) {
    return this.http.post(`report/${path}`, body, BusinessService.getHeader(business, year));
  }
}
