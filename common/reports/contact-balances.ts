import { TransactionType } from '../enums';
import type { Page } from '../filter';
import { type Balance, balanceOf } from './contact-card';

export interface CategoryName {
  id: number;
  name: string;
  path: string;
}

/** A contact with what was booked on it in a period, and its balance at the end; in the business's currency. */
export interface ContactBalanceRow extends Balance {
  contact: Record<'code' | 'displayName' | 'phone' | 'mobile', string> &
    Record<'isVendor' | 'isCustomer' | 'isShareHolder', boolean> & { id: number; category: CategoryName | undefined };
  debit: number;
  credit: number;
}

export type PackedContact = [
  id: number,
  code: string,
  displayName: string,
  phone: string,
  mobile: string,
  isVendor: number,
  isCustomer: number,
  isShareHolder: number,
  categoryId: number,
];

/** A hundred thousand contacts may travel at once: so without the names of their fields. */
export interface PackedBalances {
  categories: CategoryName[];
  /** The figures are whole numbers; so many make one of the currency. */
  unit: number;
  /** The balance is below zero for who owes. */
  rows: [...PackedContact, debit: number, credit: number, balance: number][];
  /** What those on all pages come to; empty unless it was asked for. */
  all: [] | [count: number, debit: number, credit: number, balance: number];
}

/** A server that packs nothing sends the rows themselves, or a page of them. */
export function unpackBalances(
  answer: PackedBalances | ContactBalanceRow[] | Page<ContactBalanceRow>,
): Page<ContactBalanceRow> {
  if (Array.isArray(answer)) return { data: answer };
  if ('data' in answer) return answer;
  const { categories, unit, rows, all } = answer;
  const categoryOf = new Map(categories.map((category) => [category.id, category]));
  const figures = (debit: number, credit: number, balance: number) => ({
    debit: debit / unit,
    credit: credit / unit,
    ...balanceOf(balance / unit),
  });
  const data = rows.map(
    ([id, code, displayName, phone, mobile, vendor, customer, shareHolder, categoryId, debit, credit, balance]) => {
      const category = categoryOf.get(categoryId);
      const contact = {
        id,
        code,
        displayName,
        phone,
        mobile,
        isVendor: !!vendor,
        isCustomer: !!customer,
        isShareHolder: !!shareHolder,
        category,
      };
      return { contact, ...figures(debit, credit, balance) };
    },
  );
  if (all.length === 0) return { data };
  const [totalCount, ...sums] = all;
  return { data, totalCount, sums: figures(...sums) };
}

/** Which contacts each view of the debtors and creditors keeps: all, debtors, creditors, the settled. */
export function isInBalanceView({ balance, balanceType }: Balance, view: number): boolean {
  const owes = balanceType === TransactionType.Debit;
  return [true, balance > 0 && owes, balance > 0 && !owes, balance === 0][view] ?? true;
}

/** What several balances come to. */
export const netBalance = (rows: Balance[]): Balance =>
  balanceOf(
    rows.reduce(
      (sum, { balance, balanceType }) => sum + (balanceType === TransactionType.Debit ? -balance : balance),
      0,
    ),
  );
