import { InvoiceType, MainAccountType, ReceiptKind, ReceiptType } from './enums';
import { invoiceKinds, invoiceTypes } from './invoice-kinds';
import { Permission } from './permission';

export type ReceiptAction = 'View' | 'Save' | 'Delete' | 'Print';

const sides = { [ReceiptKind.Receipt]: 'Receipt', [ReceiptKind.Payment]: 'Payment' } as const;

/** The types of record that each side has, by the name of their right. */
const types = {
  [ReceiptKind.Receipt]: [
    [ReceiptType.Receive, 'Receipt_Contact'],
    [ReceiptType.Revenue, 'Receipt_Income'],
    [ReceiptType.Unknown, 'Receipt_Account'],
  ],
  [ReceiptKind.Payment]: [
    [ReceiptType.Pay, 'Payment_Contact'],
    [ReceiptType.Expense, 'Payment_Expense'],
    [ReceiptType.Unknown, 'Payment_Account'],
  ],
} as const;

/** The types of one side, each with its right and the right that keeps a member to his or her own records. */
export function receiptTypes(kind: ReceiptKind): { type: ReceiptType; right: Permission; limit: Permission }[] {
  return types[kind].map(([type, name]) => ({ type, right: Permission[name], limit: Permission[`${name}_Limit`] }));
}

/** What it takes to do something with the receipts or payments of one type: the side's right and the type's. */
export function receiptRights(kind: ReceiptKind, type: ReceiptType, action: ReceiptAction): Permission[] {
  const all = receiptTypes(kind);
  return [Permission[`${sides[kind]}_${action}`], (all.find((one) => one.type === type) ?? all[0]).right];
}

/**
 * The groups of accounts to which money can't go directly, and from which it can't come, for a member who may not record
 * other receipts or payments. Revenue and expenses are open to who records them, the accounts of discounts to who may give
 * those too, and assets and liabilities to everybody.
 */
export function groupsClosedToMoney(may: (rights: Permission[]) => boolean): MainAccountType[] {
  const { Receipt, Payment } = ReceiptKind;
  const records = (kind: ReceiptKind, type: ReceiptType) => may(receiptRights(kind, type, 'Save'));
  if (records(Receipt, ReceiptType.Unknown) || records(Payment, ReceiptType.Unknown)) return [];
  const { Revenue, Sales, Expenses, PurchaseOrCostOfGoodsSold, Equity, OtherAccounts } = MainAccountType;
  const open: MainAccountType[] = [];
  if (records(Receipt, ReceiptType.Revenue)) open.push(Revenue, Sales);
  if (records(Payment, ReceiptType.Expense)) open.push(Expenses, PurchaseOrCostOfGoodsSold);
  if (may([Permission.SaleInvoice_Discount])) open.push(Sales);
  if (may([Permission.PurchaseInvoice_Discount])) open.push(PurchaseOrCostOfGoodsSold);
  const guarded = [Revenue, Sales, Expenses, PurchaseOrCostOfGoodsSold, Equity, OtherAccounts];
  return guarded.filter((group) => !open.includes(group));
}

const settled = (isPayment: boolean) =>
  invoiceTypes.filter((type) => invoiceKinds[type].isTraded && invoiceKinds[type].isPayment === isPayment);

/** The invoices that the records of a side settle. */
export const settledBy: Record<ReceiptKind, InvoiceType[]> = {
  [ReceiptKind.Receipt]: settled(false),
  [ReceiptKind.Payment]: settled(true),
};

/** The same for those who come to a record by its invoice. */
export function invoiceReceiptRights(kind: ReceiptKind, type: InvoiceType, action: ReceiptAction): Permission[] {
  const rights = [invoiceKinds[type].rights.receipt, Permission[`${sides[kind]}_View`]];
  return action === 'Print' ? [...rights, Permission[`${sides[kind]}_Print`]] : rights;
}

/**
 * Who may let money that comes in be less than is asked for, or pay out more than is owed: who could record the difference as
 * an expense, or give it away by the prices and discounts of the invoices that it settles.
 */
export const mayGiveAway = (kind: ReceiptKind, may: (rights: Permission[]) => boolean): boolean =>
  !groupsClosedToMoney(may).includes(MainAccountType.Expenses) ||
  settledBy[kind].some((type) => {
    const { changePrice, discount } = invoiceKinds[type].rights;
    return may([changePrice]) || (kind === ReceiptKind.Receipt && may([discount!]));
  });
