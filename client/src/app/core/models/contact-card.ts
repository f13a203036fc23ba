import { type InvoiceType, ReceiptKind, type ReceiptType, TransactionType } from '@common/enums';
import {
  balanceOf,
  detailRows,
  type OpenAmount,
  type ProductRow,
  productRows,
  runBalance,
  signedAmount,
} from '@common/reports/contact-card';
import { Account } from './account';
import type { Business } from './business';
import { Check } from './check';
import { Document } from './document';
import { Invoice } from './invoice';
import { fill, type Json } from './model';
import { Product } from './product';

/** An invoice's line on the card. */
export class ContactCardItem {
  product = new Product();
  /** The quantity in `unit`. */
  quantity = 0;
  unit = '';
  mainQuantity = 0;
  /** The unit price and the total amount are in `currency`. */
  unitPrice = 0;
  totalAmount = 0;
  currency = '';
  homeAmount = 0;

  constructor(json?: Json) {
    fill(this, json, { parts: { product: Product } });
  }
}

/** One line of the contact's account. */
export class ContactCardTransaction {
  id = 0;
  type = TransactionType.Debit;
  /** The amount in the business's currency. */
  amount = 0;
  currency = '';
  currencyAmount = 0;
  /** The document of the line; the id 0 marks the balance that is carried from before the period. */
  document = new Document();
  invoice: Invoice | null = null;
  invoiceType: InvoiceType | null = null;
  receipt: { id: number; receiptType2: ReceiptType } | null = null;
  receiptType = ReceiptKind.Receipt;
  installmentAgreement: { id: number } | null = null;
  items: ContactCardItem[] = [];
  warehouseReceipts: { id: number }[] = [];
  balance = 0;
  balanceType = TransactionType.Debit;

  constructor(json?: Json) {
    fill(this, json, { parts: { document: Document }, links: { invoice: Invoice }, lists: { items: ContactCardItem } });
    this.items ??= [];
  }

  get debit(): number {
    return this.type === TransactionType.Debit ? this.amount : 0;
  }

  get credit(): number {
    return this.type === TransactionType.Credit ? this.amount : 0;
  }

  get currencyDebit(): number {
    return this.type === TransactionType.Debit ? this.currencyAmount : 0;
  }

  get currencyCredit(): number {
    return this.type === TransactionType.Credit ? this.currencyAmount : 0;
  }
}

export class ContactCardInvoice {
  invoice = new Invoice();
  invoiceType!: InvoiceType;

  constructor(json?: Json) {
    fill(this, json, { parts: { invoice: Invoice } });
  }
}

/** What was traded of one product with the contact. */
export class ContactCardProduct {
  product = new Product();
  buyCount = 0;
  sellCount = 0;
  buyPrice = 0;
  sellPrice = 0;
  transactions: ContactCardInvoice[] = [];

  constructor(json?: Json) {
    fill(this, json, { parts: { product: Product }, lists: { transactions: ContactCardInvoice } });
  }
}

export interface ContactCardCurrencyBalance {
  balance: number;
  currency: string;
  type: TransactionType;
}

/** The content of the books on one contact in a period. */
export class ContactCard {
  /** The unpaid invoices of the year, and those of them that are overdue; sums in the business's currency. */
  salesInvoiceCount = 0;
  salesInvoiceSum = 0;
  billInvoiceCount = 0;
  billInvoiceSum = 0;
  dueDateSalesInvoiceCount = 0;
  dueDateSalesInvoiceSum = 0;
  dueDateBillInvoiceCount = 0;
  dueDateBillInvoiceSum = 0;
  /** The balance without its sign: a debit balance is what the contact owes. */
  balance = 0;
  balanceType = TransactionType.Credit;
  transactions: ContactCardTransaction[] = [];
  /** Not every server tells them apart from the lines. */
  products: ContactCardProduct[] | null = null;
  /** The currencies in which something else is open than their lines add up to. */
  stillOpen: OpenAmount[] = [];
  /** The accounts that name the contact without being part of its balance. */
  otherAccounts: Account[] = [];
  checks: Check[] = [];
  draftInvoices: ContactCardInvoice[] = [];

  constructor(json?: Json) {
    const lists = {
      transactions: ContactCardTransaction,
      products: ContactCardProduct,
      otherAccounts: Account,
      checks: Check,
      draftInvoices: ContactCardInvoice,
    };
    fill(this, json, { lists });
    Object.assign(this, balanceOf(this.balance));
    runBalance(this.transactions);
  }

  /** The lines with their running balance. With a currency, only its lines count, and the balance is in it. */
  linesIn(currency: string): ContactCardTransaction[] {
    if (!currency) return this.transactions;
    const lines = this.transactions
      .filter((line) => line.currency === currency)
      .map((line) => new ContactCardTransaction(line));
    runBalance(lines, true);
    return lines;
  }

  getInvoiceData() {
    return detailRows(this.transactions);
  }

  getProductData(): ProductRow<Product, Pick<ContactCardTransaction, 'invoice' | 'invoiceType'>>[] {
    return this.products ?? productRows(this.transactions);
  }

  /** The balances in each currency of the lines; none where the business has only one. */
  getBalances(business: Business): ContactCardCurrencyBalance[] {
    const sums = new Map<string, number>();
    for (const line of this.transactions) {
      sums.set(line.currency, (sums.get(line.currency) ?? 0) + signedAmount(line, true));
    }
    if (!business.supportMultiCurrency) return [];
    return [...sums].map(([currency, sum]) => ({
      balance: balanceOf(sum).balance,
      currency,
      type: balanceOf(sum).balanceType,
    }));
  }
}
