import type { Filter, LoadOptions } from '../../../common/filter';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { Permission } from '../../../common/permission';
import type { InvoiceType } from '../../../common/enums';
import type { BusinessContext } from '../../http/calls';
import type { Invoice } from './invoice';

/** Whoever writes warehouse receipts may pick and load invoices too. */
export const opensInvoices = ({ can }: BusinessContext, type: InvoiceType) =>
  can(invoiceKinds[type].rights.view) || can(Permission.WarehouseReceipt_Save);

/** A warehouse keeper meets invoices in the warehouse's receipts, and sees their amounts by a right of its own. */
export const seesAmounts = ({ can }: BusinessContext, type: InvoiceType) =>
  can(invoiceKinds[type].rights.view) || can(Permission.WarehouseReceipt_InvoicePrice);

const amountName =
  /^(home.*|.*amount|unitPrice|mainPrice|discount|tax|freight|commission|remaining|toPay|paidSince|byInstallments|onAccount|setOff|owedPart|profit|debit|credit)$/i;

const blank = <T extends object>(row: T): T =>
  Object.fromEntries(Object.entries(row).map(([name, value]) => [name, amountName.test(name) ? 0 : value])) as T;

export function withoutAmounts(row: Invoice): Invoice {
  const items = row.items.map((line) => ({ ...blank(line), discountFormula: '' }));
  return { ...blank(row), items, others: [], document: null };
}

/**
 * The options with which nothing is learnt of the amounts: no row passes a condition on one, and none is sorted by.
 */
export function blindOptions({ filter, sort, ...options }: LoadOptions): LoadOptions {
  const isAmount = (path: unknown) => {
    const [first, ...rest] = String(path).split('.');
    return amountName.test(first) || (first.toLowerCase() === 'document' && rest.length > 0);
  };
  const blind = (part: unknown): unknown => {
    if (!Array.isArray(part)) return part;
    return typeof part[0] === 'string' && isAmount(part[0]) ? ['id', '=', null] : part.map(blind);
  };
  return { ...options, filter: blind(filter) as Filter, sort: sort?.filter(({ selector }) => !isAmount(selector)) };
}
