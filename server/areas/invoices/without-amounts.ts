import type { Filter, LoadOptions } from '../../../common/filter';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { Permission } from '../../../common/permission';
import type { InvoiceType } from '../../../common/enums';
import type { BusinessContext } from '../../http/calls';
import type { Invoice, InvoiceLine } from './invoice';

/** Whoever writes warehouse receipts may pick and load invoices too. */
export const opensInvoices = ({ can }: BusinessContext, type: InvoiceType) =>
  can(invoiceKinds[type].rights.view) || can(Permission.WarehouseReceipt_Save);

/** A warehouse keeper meets invoices in the warehouse's receipts, and sees their amounts by a right of its own. */
export const seesAmounts = ({ can }: BusinessContext, type: InvoiceType) =>
  can(invoiceKinds[type].rights.view) || can(Permission.WarehouseReceipt_InvoicePrice);

/** What tells a keeper of an invoice which it is, for whom, and how far it is dealt with. All else may tell amounts. */
const shown: (keyof Invoice)[] = [
  ...(['id', 'year', 'invoiceType', 'status', 'number', 'numberValue', 'dateTime', 'dueDate', 'reference'] as const),
  ...(['returnOf', 'contact', 'contactTitle', 'note', 'project', 'salesman', 'currency', 'freightContact'] as const),
  ...(['items', 'mainQuantity', 'warehouseReceiptStatus', 'trackedLines', 'sent', 'returned', 'allReturned'] as const),
  ...(['paid', 'markedPaid', 'covered', 'awaitsInstallments', 'approvedAs', 'draftId'] as const),
];
const shownOfLine: (keyof InvoiceLine)[] = [
  ...(['id', 'product', 'description', 'quantity', 'unit', 'unitGiven', 'unitFactor', 'subFactor'] as const),
  ...(['mainQuantity', 'project', 'serialNumbers'] as const),
];
/** What is told of the records that an invoice names. */
const names = ['id', 'code', 'name', 'displayname', 'title'];

const nothings = { number: 0, string: '', boolean: false } as Record<string, unknown>;
const nothingOf = (value: unknown) => (Array.isArray(value) ? [] : (nothings[typeof value] ?? null));

/**
 * The row with nothing in its other members: callers find all that they know. What was cut down to its name keeps the function
 * by which it answers no more.
 */
const only = <T extends object>(row: T, members: (keyof T)[]): T => {
  const isKept = (name: string, value: unknown) => members.includes(name as keyof T) || typeof value === 'function';
  return Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, isKept(name, value) ? value : nothingOf(value)]),
  ) as T;
};

export const withoutAmounts = (row: Invoice): Invoice =>
  only({ ...row, items: row.items.map((line) => only(line, shownOfLine)) }, shown);

/**
 * The options with which nothing is learnt of the amounts: no row passes a condition on one, and none is sorted by.
 */
export function blindOptions({ filter, sort, sought, ...options }: LoadOptions): LoadOptions {
  const isShown = (path: unknown) => {
    const [first, ...rest] = String(path).toLowerCase().split('.');
    return shown.some((name) => name.toLowerCase() === first) && rest.every((name) => names.includes(name));
  };
  const blind = (part: unknown): unknown => {
    if (!Array.isArray(part)) return part;
    if (typeof part[0] !== 'string' || part[0] === '!') return part.map(blind);
    return isShown(part[0]) ? part : ['id', '=', null];
  };
  return {
    ...options,
    filter: blind(filter) as Filter,
    sort: sort?.filter(({ selector }) => isShown(selector)),
    sought: sought && [...sought.codes, sought.name ?? 'id'].every(isShown) ? sought : null,
  };
}
