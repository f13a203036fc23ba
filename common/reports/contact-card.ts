import { InvoiceType, TransactionType } from '../enums';
import type { Translator } from '../localization/translator';
import { isRate, round } from '../money';

/* What follows from the lines of a contact's card: for the screen and for its prints alike. */

/** The tabs of the card. A print is told `Other` plus the place of the chosen account. */
export enum ContactCardTab {
  Transactions,
  Details,
  Products,
  Other,
  Checks,
  Drafts,
}

export interface Balance {
  /** Never below zero; a settled account counts as credit. */
  balance: number;
  balanceType: TransactionType;
}

/**
 * What is open for a contact, split by one currency; what the contact owes is above zero. In the business's own currency
 * all is `own`.
 */
export interface BalanceIn {
  /** What is open in that currency, and counted in it. */
  own: number;
  /** What is open in all others, at the day's rates in the business's own. */
  others: number;
  /** What the books hold for all of it until the next revaluation, in the business's own currency. */
  inBooks: number;
}

/**
 * What of a contact's balance a record in some currency settles, at this rate: what is open in that currency. Other money
 * counts only where nothing is, or where it is owed the other way.
 */
export function settledIn({ own, others }: Omit<BalanceIn, 'inBooks'>, rate: number): number {
  if (own && own * others >= 0) return own;
  return isRate(rate) ? own + others / rate : own;
}

/** What is open for a contact; what the contact owes is above zero. */
export interface OpenAmount {
  /** Empty for all that is open, in the business's own currency at the day's rates. */
  currency: string;
  amount: number;
}

/**
 * Tells what the lines of a statement can't: dollars may have been paid with other money, and in the business's own
 * currency they stand at the rates of their days.
 */
export function openAmountText(
  t: Pick<Translator, 'currency' | 'formatCurrency' | 'translate'>,
  { currency, amount }: OpenAmount,
): string {
  const side = amount > 0 ? 'Debit-Short' : amount < 0 ? 'Credit-Short' : '';
  const figure = t.formatCurrency(Math.abs(amount), { currency: currency || t.currency });
  const message = currency ? 'Balance-After-Other-Currencies' : 'Balance-At-The-Days-Rates';
  return t.translate(message, `${figure}\u00a0${t.translate(side)}`.trim());
}

/** A balance, from the credits less the debits. No currency has more decimals than are kept, so a settled account ends on 0. */
export function balanceOf(signed: number): Balance {
  const sum = Number.isInteger(signed) ? signed : round(signed, 4);
  return { balance: Math.abs(sum), balanceType: sum < 0 ? TransactionType.Debit : TransactionType.Credit };
}

export interface CardItem {
  product: { id: number } | null;
  /** Counted in `unit`. */
  quantity: number;
  unit: string;
  mainQuantity: number;
  /** These two are in `currency`. */
  unitPrice: number;
  totalAmount: number;
  currency: string;
  /** As it is booked in the business's currency, before discount and tax. */
  homeAmount: number;
}

export interface CardLine extends Balance {
  type: TransactionType;
  amount: number;
  currency: string;
  currencyAmount: number;
  invoiceType: InvoiceType | null;
  items: CardItem[];
}

export const signedAmount = (line: CardLine, inCurrency: boolean) =>
  (line.type === TransactionType.Debit ? -1 : 1) * (inCurrency ? line.currencyAmount : line.amount);

/** Gives each line the balance after it. */
export function runBalance(lines: CardLine[], inCurrency = false): void {
  let sum = 0;
  for (const line of lines) {
    sum = round(sum + signedAmount(line, inCurrency), 4);
    Object.assign(line, balanceOf(sum));
  }
}

/** A line of the card, or one of its invoice's items. What does not apply to the row is null. */
export type DetailRow<L extends CardLine> = ReturnType<typeof detailRows<L>>[number];

/** Each line, followed by its items. */
export function detailRows<L extends CardLine>(lines: L[]) {
  return lines.flatMap((line) => {
    const rowOf = (item: L['items'][number] | null) => {
      const amount = item ? item.totalAmount : line.amount;
      return {
        line,
        item,
        debit: line.type === TransactionType.Debit ? amount : null,
        credit: line.type === TransactionType.Credit ? amount : null,
        balance: item ? null : line.balance,
        balanceType: line.balanceType,
      };
    };
    return [null, ...line.items].map(rowOf);
  });
}

/** What was traded of a product. `Line` names an invoice. */
export interface ProductRow<Product, Line> {
  product: Product;
  /** In the main unit. */
  buyCount: number;
  sellCount: number;
  /** In the business's currency, before discount and tax. */
  buyPrice: number;
  sellPrice: number;
  /** Once for each of their items that names the product. */
  transactions: Line[];
}

/** For each type of invoice the side on which it counts, and whether it takes back. */
export const tradeSides: Partial<Record<InvoiceType, [side: 'buy' | 'sell', sign: 1 | -1]>> = {
  [InvoiceType.Bill]: ['buy', 1],
  [InvoiceType.PurchaseReturn]: ['buy', -1],
  [InvoiceType.Sales]: ['sell', 1],
  [InvoiceType.SalesReturn]: ['sell', -1],
};

interface TradeLine {
  invoiceType: InvoiceType | null;
  items: Pick<CardItem, 'product' | 'mainQuantity' | 'homeAmount'>[];
}

/** What was bought from and sold to the contact, by product, less the returns. */
export function productRows<L extends TradeLine>(lines: L[]) {
  type Row = ProductRow<NonNullable<L['items'][number]['product']>, L>;
  const rows = new Map<number, Row>();
  for (const line of lines) {
    const [side, sign = 0] = tradeSides[line.invoiceType!] ?? [];
    for (const { product, mainQuantity, homeAmount } of line.items) {
      if (!side || !product?.id) continue;
      const row: Row = rows.get(product.id) ?? {
        product,
        buyCount: 0,
        sellCount: 0,
        buyPrice: 0,
        sellPrice: 0,
        transactions: [],
      };
      rows.set(product.id, row);
      row[`${side}Count`] = round(row[`${side}Count`] + sign * mainQuantity, 8);
      row[`${side}Price`] = round(row[`${side}Price`] + sign * homeAmount, 4);
      row.transactions.push(line);
    }
  }
  return [...rows.values()];
}
