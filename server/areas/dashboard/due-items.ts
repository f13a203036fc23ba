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
  const { text, values } = kind.where(context, joinFilters(...filters));
  return context.db.get<{ count: number }>(`SELECT count(*) AS count FROM "${kind.name}" t WHERE ${text}`, ...values)!
    .count;
}

function within(field: string, days: number): Filter {
  const today = toDay(clock.now());
  return [field, 'between', [today, addDays(today, days)]];
}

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

function unpaidLastYear(context: YearContext, type: InvoiceType): number {
  const { db, can } = context;
  const [year] = readYears(db, context.business.key)
    .filter(({ startDate }) => startDate < context.year.startDate)
    .sort((a, b) => b.startDate.localeCompare(a.startDate));
  if (!year || !can(invoiceKinds[type].rights.view)) return 0;
  return count({ ...context, year }, invoice, unpaid(type));
}

function dueChecks(context: YearContext, paid: boolean, days: number): number {
  if (!context.can(paid ? Permission.PaidCheck_View : Permission.ReceivedCheck_View)) return 0;
  return count(context, check, ['paidCheck', '=', paid], openChecks, within('date', days));
}

function toReorder({ db, year, can }: YearContext): number {
  if (!can(Permission.Reports_41)) return 0;
  return db.get<{ count: number }>(
    `SELECT count(*) AS count FROM product
     LEFT JOIN stockSum AS stock ON stock.year = ? AND warehouseId = ${theBooks} AND productId = product.id
     WHERE productType = ${ProductType.Product} AND active AND trackQuantity AND reorderPoint > 0
       AND round(ifnull(stock.quantity, 0), 4) <= reorderPoint`,
    year.number,
  )!.count;
}

const { Sales, Bill } = InvoiceType;
countDue('salesInvoicesCount', (context, { showSalesInvoices, salesInvoiceDays }) =>
  showSalesInvoices ? dueInvoices(context, Sales, salesInvoiceDays) : 0,
);
countDue('billInvoicesCount', (context, { showBillInvoices, billInvoiceDays }) =>
  showBillInvoices ? dueInvoices(context, Bill, billInvoiceDays) : 0,
);
countDue('preYearSalesInvoicesCount', (context, { showSalesInvoices }) =>
  showSalesInvoices ? unpaidLastYear(context, Sales) : 0,
);
countDue('preYearBillInvoicesCount', (context, { showBillInvoices }) =>
  showBillInvoices ? unpaidLastYear(context, Bill) : 0,
);
countDue('receivedChecksCount', (context, { showReceivedChecks, receivedCheckDays }) =>
  showReceivedChecks ? dueChecks(context, false, receivedCheckDays) : 0,
);
countDue('paidChecksCount', (context, { showPaidChecks, paidCheckDays }) =>
  showPaidChecks ? dueChecks(context, true, paidCheckDays) : 0,
);
countDue('productsCount', (context, { showProducts }) => (showProducts ? toReorder(context) : 0));
