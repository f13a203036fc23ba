/*
 * Gathers the report calls behind the dashboard's tiles, each bound to its address on the server.
 * Where a tile needs model objects, a mapping stands beside the address and turns plain JSON into
 * them; the other answers go on without a mapping here.
 */
import { Injectable } from '@angular/core';
import type { TransactionType } from '@common/enums';
import { toList } from '@core/api/answers';
import { caller } from '@core/api/caller';
import { Account } from '@core/models/account';
import { Contact } from '@core/models/contact';
import { DayBalance } from '@core/models/day-balance';
import { InstallmentReportRow } from '@core/models/installment-agreement';
import type { Json } from '@core/models/model';
import { map } from 'rxjs';

export interface AccountBalance {
  account: Account;
  /** The balance without its sign. */
  balance: number;
  balanceType: TransactionType;
}

export interface LeadingContacts {
  list: { contact: Contact; balance: number }[];
  /** The sum of all such contacts, listed or not. */
  sum: number;
  count: number;
}

/**
 * Replaces the plain account of each row by a model and leaves the other fields as they came. The
 * cast is unchecked, so AccountBalance has to match the server's rows.
 */
const toBalances = map((rows: Json[]) =>
  rows.map((row) => ({ ...row, account: new Account(row['account']) }) as AccountBalance),
);
/**
 * The sum and the count pass through the spread; list entries keep their contact and balance
 * alone.
 */
const toContacts = map((answer: any): LeadingContacts => ({
  ...answer,
  list: answer.list.map(({ contact, balance }: Json) => ({ contact: new Contact(contact), balance })),
}));

/** Reads the short forms of reports that tiles show. */
@Injectable({ providedIn: 'root' })
export class WidgetReads {
  /**
   * Has to stand above the calls, because fields are set in the order in which they are written.
   */
  private readonly call = caller();

  readonly getTrialBalanceItems = this.call('report/getTrialBalanceItems', toBalances);
  readonly getBalanceByDay = this.call('report/getBalanceByDay', toList(DayBalance));
  readonly getAccountBalance = this.call('report/getAccountBalance', toBalances);
  readonly getTopSalesByProduct = this.call('report/getTopSalesByProduct');
  readonly getTopPurchaseByProduct = this.call('report/getTopPurchaseByProduct');
  readonly getDebtorsCreditorsSummary = this.call('report/getDebtorsCreditorsSummary', toContacts);
  readonly getSalesBySalesmanSummary = this.call('report/getSalesBySalesmanSummary');
  readonly getNotPaidInstallments = this.call('report/getNotPaidInstallments', toList(InstallmentReportRow));
}
