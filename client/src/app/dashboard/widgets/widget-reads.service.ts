import { inject, Injectable } from '@angular/core';
import type { MainAccountType, TransactionType } from '@common/enums';
import { toList } from '@core/api/answers';
import { BusinessService } from '@core/api/business.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { Account } from '@core/models/account';
import type { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import { DayBalance } from '@core/models/day-balance';
import type { FinancialYear } from '@core/models/financial-year';
import { InstallmentReportRow } from '@core/models/installment-agreement';
import type { Json } from '@core/models/model';
import { map } from 'rxjs';

export interface AccountBalance {
  account: Account;
  /** Never below zero. */
  balance: number;
  balanceType: TransactionType;
}

export interface LeadingProduct {
  product: { name: string; mainUnit: string };
  netAmount: number;
  netQuantity: number;
}

export interface LeadingContacts {
  list: { contact: Contact; balance: number }[];
  /** What all such contacts come to, listed or not. */
  sum: number;
  count: number;
}

export interface SalesmanSum {
  salesman: { name: string };
  sum: number;
}

type Books = readonly [Business, FinancialYear];
type Scope = readonly [start: Date, end: Date, projectId: number];

const bodyOf = ([start, end, projectId]: Scope) => ({ start, end, projectId });
const toBalances = map((rows: Json[]) =>
  rows.map((row) => ({ ...row, account: new Account(row['account']) }) as AccountBalance),
);

/** The short forms of reports that tiles show. What is ranked comes with the largest first. */
@Injectable({ providedIn: 'root' })
export class WidgetReads {
  private readonly http = inject(HttpService);

  getTrialBalanceItems(books: Books, mainAccountType: MainAccountType, scope: Scope): HttpRequest<AccountBalance[]> {
    return this.ask(books, 'getTrialBalanceItems', { mainAccountType, ...bodyOf(scope) }).pipe(toBalances);
  }

  getBalanceByDay(books: Books, mainAccountType: MainAccountType, scope: Scope): HttpRequest<DayBalance[]> {
    return this.ask(books, 'getBalanceByDay', { mainAccountType, ...bodyOf(scope) }).pipe(toList(DayBalance));
  }

  /** Accounts are named by their paths. */
  getAccountBalance(books: Books, accounts: string[], scope: Scope): HttpRequest<AccountBalance[]> {
    return this.ask(books, 'getAccountBalance', { accounts, ...bodyOf(scope) }).pipe(toBalances);
  }

  getTopProducts(books: Books, sales: boolean, byAmount: boolean, scope: Scope): HttpRequest<LeadingProduct[]> {
    return this.ask(books, sales ? 'getTopSalesByProduct' : 'getTopPurchaseByProduct', { byAmount, ...bodyOf(scope) });
  }

  /** `type` is 1 for debtors, 2 for creditors. */
  getDebtorsCreditorsSummary(books: Books, type: number, count: number): HttpRequest<LeadingContacts> {
    return this.ask(books, 'getDebtorsCreditorsSummary', { type, count }).pipe(
      map((answer) => ({
        ...answer,
        list: answer.list.map(({ contact, balance }: Json) => ({ contact: new Contact(contact), balance })),
      })),
    );
  }

  getSalesBySalesmanSummary(books: Books, [start, end]: Scope): HttpRequest<SalesmanSum[]> {
    return this.ask(books, 'getSalesBySalesmanSummary', { start, end });
  }

  /** Those that are overdue too. */
  getNotPaidInstallments(books: Books, days: number): HttpRequest<InstallmentReportRow[]> {
    return this.ask(books, 'getNotPaidInstallments', { days }).pipe(toList(InstallmentReportRow));
  }

  private ask(books: Books, path: string, body: object) {
    return this.http.post(`report/${path}`, body, BusinessService.getHeader(...books));
  }
}
