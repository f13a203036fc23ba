import { InventoryMethod, type InvoiceType, type TransactionType } from '../enums';
import { answer, get, post } from './describe';
import { day, idList } from './parts';
import { Type } from './schema';

/** What a contact or holder has in one foreign currency. */
export interface ExchangeItem {
  /** 0 contact, 1 bank account, 2 cash desk, 3 petty cash. */
  type: number;
  id: number;
  code: string;
  name: string;
  currency: string;
  /** As it is carried, in the business's currency; without a sign. */
  balance: number;
  balanceType: TransactionType;
  currencyBalance: number;
  currencyBalanceType: TransactionType;
  /** What it is worth at the present rate, less what is carried. */
  difference: number;
}

/** A product's value in the accounts, beside that of its stock. */
export interface InventoryBalanceItem {
  id: number;
  code: string;
  category: { name: string; path: string };
  name: string;
  quantity: number;
  mainUnit: string;
  amount: number;
  actualAmount: number;
  difference: number;
}

/** A document without an id was not made. */
export const yearEnd = {
  'exchange/getExchangeItems': get(answer<ExchangeItem[]>()),
  /** The lists are parallel; empty ones mean all items. */
  'exchange/createExchangeDocument': post({
    ids: idList,
    types: idList,
    currencies: Type.Array(Type.String(), { maxItems: 100_000 }),
  }),
  'inventory/getInventoryBalanceItems': get(answer<InventoryBalanceItem[]>()),
  /** No ids mean all products. */
  'inventory/createInventoryBalanceDocument': post({ ids: idList }),
  'contact/createBalanceDocument': post({
    ids: idList,
    /** Null is refused in words. */
    date: Type.Union([day, Type.Null()]),
  }),

  /** Below zero for a loss. */
  'closeFinancialYear/getResult':
    get(
      answer<{
        profitOrLoss: number;
        /** The invoices that nobody has approved, by their type. */
        drafts?: { invoiceType: InvoiceType; count: number }[];
        /** The approved invoices whose goods the warehouses haven't all moved, by their type. */
        undelivered?: { invoiceType: InvoiceType; count: number }[];
        /** The stock takings that aren't finished. */
        openCounts?: { id: number; number: number }[];
        /** How many of the year's invoices wait to be sent to the tax office. */
        unsentTaxInvoices?: number;
        /** Stands for all of this, and for the shares. Sent along, it keeps a year from being closed with another result. */
        resultMark?: string;
      }>(),
    ),
  /** Answers the new year. */
  'closeFinancialYear/close': post({
    newYearName: Type.String({ maxLength: 40 }),
    newYearStartDate: day,
    newYearEndDate: day,
    useInventorySystem: Type.Boolean(),
    inventoryMethod: Type.Enum(InventoryMethod),
    tax: Type.Number({ minimum: 0 }),
    /** Below zero for a loss. */
    profitDivision: Type.Number(),
    /** A `DivisionAccount`, or the id of an account. */
    accountType: Type.Integer(),
    createContactBalanceDocument: Type.Boolean(),
    resultMark: Type.Optional(Type.String()),
  }),
};
