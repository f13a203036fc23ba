/*
 * Counts what the dashboard reminds a member of: invoices and cheques falling due, invoices left
 * unpaid in earlier years, and products to reorder. Invoices and cheques are counted through the
 * condition of their own record kind, products by a query of their own. A reminder that the member
 * has switched off or has no right to see gives 0 and no error.
 */
import { openChecks } from '../../../common/checks';
import { InvoiceStatus, InvoiceType, ProductType } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { Permission } from '../../../common/permission';
import { toDay } from '../../../common/wire-date';
import type { YearContext } from '../../http/calls';
import { theBooks } from '../../kinds/warehouse';
import { addDays } from '../../ledger/periods';
import type { RecordKind } from '../../records/record-kind';
import { readYears } from '../../store/business';
import { clock } from '../../store/clock';
import { invoice } from '../invoices/invoice';
import { check } from '../treasury/check';
import { countDue } from './notification';

// The reminders of the day. Each counts what the member finds in the list to which it leads.

function count(context: YearContext, kind: RecordKind, ...filters: Filter[]): number {
  // The context goes into the condition along with the filters, so the count depends on the member
  // and on the year it holds.
  const { text, values } = kind.where(context, joinFilters(...filters));
  return context.db.get<{ count: number }>(`SELECT count(*) AS count FROM "${kind.name}" t WHERE ${text}`, ...values)!
    .count;
}

/**
 * Both ends belong to the span: 0 days means today alone, and 2 days on 1 June reach to 3 June.
 */
function within(field: string, days: number): Filter {
  const today = toDay(clock.now());
  return [field, 'between', [today, addDays(today, days)]];
}

/**
 * An invoice can have an amount to pay and still be left out, when money on the contact's account
 * covers it. The last filter sees to that.
 */
const unpaid = (type: InvoiceType): Filter =>
  joinFilters(
    ['invoiceType', '=', type],
    ['status', '=', InvoiceStatus.Approved],
    ['paid', '=', false],
    ['toPay', '>', 0],
    ['owedPart', '>', 0],
  )!;

function dueInvoices(context: YearContext, type: InvoiceType, days: number): number {
  if (!context.can(invoiceKinds[type].rights.view)) return 0;
  // What is owed takes long to tell, so it is asked only of what is due.
  return count(context, invoice, within('dueDate', days), unpaid(type));
}

/** Counts the unpaid invoices of all earlier years, with the numbers of those that have any. */
function unpaidEarlier(context: YearContext, type: InvoiceType): { count: number; years: number[] } {
  // Without the right there are no years to go through, which gives a count of 0 and an empty
  // list.
  const years = context.can(invoiceKinds[type].rights.view) ? readYears(context.db, context.business.key) : [];
  // Each earlier year is counted with a copy of the context that holds that year. The current year
  // and later ones are passed over. One open bill in year 1 and one in year 2 give a count of 2.
  const found = years
    .filter(({ startDate }) => startDate < context.year.startDate)
    .map((year) => ({ year: year.number, count: count({ ...context, year }, invoice, unpaid(type)) }))
    .filter((one) => one.count > 0);
  return { count: found.reduce((sum, one) => sum + one.count, 0), years: found.map(({ year }) => year) };
}

function dueChecks(context: YearContext, paid: boolean, days: number): number {
  if (!context.can(paid ? Permission.PaidCheck_View : Permission.ReceivedCheck_View)) return 0;
  return count(context, check, ['paidCheck', '=', paid], openChecks, within('date', days));
}

function toReorder({ db, year, can }: YearContext): number {
  if (!can(Permission.Reports_41)) return 0;
  // A product without a stock row counts as 0 in stock. Rounding to four places drops the small
  // remainders of decimal sums, so a stock of 6.00000001 still meets a reorder point of 6.
  return db.get<{ count: number }>(
    `SELECT count(*) AS count FROM product
     LEFT JOIN stockSum AS stock ON stock.year = ? AND warehouseId = ${theBooks} AND productId = product.id
     WHERE productType = ${ProductType.Product} AND active AND trackQuantity AND reorderPoint > 0
       AND round(ifnull(stock.quantity, 0), 4) <= reorderPoint`,
    year.number,
  )!.count;
}

countDue((context, setting) => {
  const { Sales, Bill } = InvoiceType;
  const none = { count: 0, years: [] };
  // Taken before the answer is built, because each result fills two of its fields and would
  // otherwise be counted twice.
  const sales = setting.showSalesInvoices ? unpaidEarlier(context, Sales) : none;
  const bills = setting.showBillInvoices ? unpaidEarlier(context, Bill) : none;
  return {
    salesInvoicesCount: setting.showSalesInvoices ? dueInvoices(context, Sales, setting.salesInvoiceDays) : 0,
    billInvoicesCount: setting.showBillInvoices ? dueInvoices(context, Bill, setting.billInvoiceDays) : 0,
    preYearSalesInvoicesCount: sales.count,
    preYearSalesInvoicesYears: sales.years,
    preYearBillInvoicesCount: bills.count,
    preYearBillInvoicesYears: bills.years,
    receivedChecksCount: setting.showReceivedChecks ? dueChecks(context, false, setting.receivedCheckDays) : 0,
    paidChecksCount: setting.showPaidChecks ? dueChecks(context, true, setting.paidCheckDays) : 0,
    productsCount: setting.showProducts ? toReorder(context) : 0,
  };
});
