import type { ParamMap } from '@angular/router';
import { InvoiceStatus, WarehouseReceiptStatus } from '@common/enums';
import { type Filter, joinFilters } from '@common/filter';
import type { InvoiceKind } from '@common/invoice-kinds';
import { DateHelper } from '@core/date-helper';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { InvoiceStatusStats } from '@core/models/invoice';
import { Utils } from '@core/utils';
import type { ListTab } from '@shared/object-list/object-list-config';

export interface InvoiceTab extends ListTab {
  /** The count that the tab shows as its badge. */
  count?: keyof InvoiceStatusStats;
}

const draft: Filter = ['status', '=', InvoiceStatus.Draft];
const approved: Filter = ['status', '=', InvoiceStatus.Approved];

/** The invoices of which the warehouses have not moved all goods. */
export const undelivered: Filter = [
  ['warehouseReceiptStatus', '<>', WarehouseReceiptStatus.Complete],
  'and',
  approved,
  'and',
  ['trackedLines', '>', 0],
];

const standing = (paid: 0 | 1): Filter => [approved, 'and', ['paid', '=', paid], 'and', ['returned', '=', 0]];

/** Those for which somebody still has to pay. Returned goods count only where the server takes them off. */
const unpaid: Filter = [approved, 'and', ['paid', '=', 0], 'and', ['!', ['toPay', '<=', 0]]];

/** The word for a settled invoice of the type. */
export const settledTitle = ({ isPayment }: InvoiceKind) => (isPayment ? 'Paid' : 'Received');

export function statusTabs(kind: InvoiceKind, { apiEnabled }: Business): InvoiceTab[] {
  const returnable = kind.returnedBy !== null;
  return [
    { text: 'All', count: 'count' },
    { text: 'Draft', count: 'draft', tone: 'orange', filter: draft },
    { text: 'Approved', count: 'approved', tone: 'blue', filter: standing(0) },
    { text: settledTitle(kind), count: 'paid', tone: 'success', filter: standing(1) },
    { text: 'Returned', count: 'returned', tone: 'purple', filter: ['returned', '=', 1], visible: returnable },
    { text: 'API', count: 'api', tone: 'danger', filter: ['tag', '<>', ''], visible: !!apiEnabled },
  ];
}

/** The invoices that another page asks for in the address. */
export function addressFilter(query: ParamMap, year: Pick<FinancialYear, 'startDate' | 'endDate'>): Filter | null {
  const contact = Number(query.get('not-paid')) || 0;
  const project = Number(query.get('project')) || 0;
  const range = query.get('date-range');
  const [start, end] = [Utils.parseStartDateRange(range, year.startDate), Utils.parseEndDateRange(range, year.endDate)];
  return joinFilters(
    query.has('not-paid') ? [['contact.id', '=', contact], 'and', unpaid] : null,
    project > 0 ? ['project.id', '=', project] : null,
    project === -1 ? ['project', '=', null] : null,
    range === null
      ? null
      : [['dateTime', '>=', DateHelper.cutDate(start)], 'and', ['dateTime', '<=', DateHelper.cutDate(end)]],
    query.get('status') === 'draft' ? draft : null,
    query.get('status') === 'approved' ? approved : null,
    query.get('status') === 'unpaid' ? unpaid : null,
    query.get('status') === 'undelivered' ? undelivered : null,
    dueSoon(query),
  );
}

/** The invoices that a daily notice has counted. What the money on the contact's account pays needs no reminder. */
function dueSoon(query: ParamMap): Filter | null {
  const days = Utils.parseDueDays(query.get('due-date-range'));
  return days && [['dueDate', 'between', days], 'and', unpaid, 'and', ['!', ['owedPart', '<=', 0]]];
}
