import { MainAccountType } from '../enums';
import { answer, post } from './describe';
import { day, period } from './parts';
import { Type } from './schema';

const ofGroup = { ...period, mainAccountType: Type.Enum(MainAccountType) };
const leading = { ...period, byAmount: Type.Boolean() };

export interface LeadingProduct {
  product: { name: string; mainUnit: string };
  netAmount: number;
  netQuantity: number;
}

export interface SalesmanSum {
  salesman: { name: string };
  sum: number;
}

/** The short forms of reports that tiles show. What is ranked comes with the largest first. */
export const dashboard = {
  'report/getTrialBalanceItems': post(ofGroup),
  'report/getBalanceByDay': post(ofGroup),
  /** Accounts are named by their paths. */
  'report/getAccountBalance': post({ ...period, accounts: Type.Array(Type.String()) }),
  'report/getTopSalesByProduct': post(leading, answer<LeadingProduct[]>()),
  'report/getTopPurchaseByProduct': post(leading, answer<LeadingProduct[]>()),
  /** `type` is 1 for debtors, 2 for creditors. */
  'report/getDebtorsCreditorsSummary': post({
    type: Type.Integer({ minimum: 1, maximum: 2 }),
    count: Type.Integer({ minimum: 0, maximum: 1000 }),
  }),
  'report/getSalesBySalesmanSummary': post({ start: day, end: day }, answer<SalesmanSum[]>()),
  /** Those that are overdue too. */
  'report/getNotPaidInstallments': post({ days: Type.Integer({ minimum: 0, maximum: 10_000 }) }),
};
