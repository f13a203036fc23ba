import { type Balance, balanceOfSides } from './contact-card';

export interface CategoryName {
  id: number;
  name: string;
  path: string;
}

/** A contact with what was booked on it in a period, in the business's currency. */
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

/** All contacts travel at once, and may be a hundred thousand: so without the names of their fields. */
export interface PackedBalances {
  categories: CategoryName[];
  rows: [...PackedContact, debit: number, credit: number][];
}

export function unpackBalances({ categories, rows }: PackedBalances): ContactBalanceRow[] {
  const categoryOf = new Map(categories.map((category) => [category.id, category]));
  return rows.map(
    ([id, code, displayName, phone, mobile, vendor, customer, shareHolder, categoryId, debit, credit]) => {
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
      const { balance, balanceType } = balanceOfSides({ debit, credit });
      return { contact, debit, credit, balance, balanceType };
    },
  );
}

/** Which contacts each view of the debtors and creditors keeps: all, debtors, creditors, the settled. */
export function isInBalanceView({ debit, credit }: { debit: number; credit: number }, view: number): boolean {
  return [true, debit > credit, debit < credit, debit === credit][view] ?? true;
}
