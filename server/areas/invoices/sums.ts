import { InvoiceStatus, type InvoiceType } from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import type { ReadScope } from '../../records/fields';
import { oneOf } from '../../records/limits';
import type { Sql } from '../../records/query';
import { SumTable } from '../../store/sum-table';
import { atHome, datedBetween, invoice } from './invoice';
import { isReported } from './reported-invoices';

/** The approved invoices by day, in the business's currency. */
const invoiceSum = new SumTable('invoiceSum', {
  table: 'invoice',
  counts: `row.status = ${InvoiceStatus.Approved}`,
  keys: {
    invoiceType: 'row.invoiceType',
    dateTime: 'row.dateTime',
    projectId: 'ifnull(row.projectId, 0)',
    salesmanId: 'ifnull(row.salesmanId, 0)',
  },
  sums: {
    count: '1',
    total: 'row.homeTotal',
    ...atHome('row'),
  },
});

/** What was traded of each product on each day: in the main unit, after discounts and without tax. */
export const productSum = new SumTable('productSum', {
  table: 'invoice.items',
  counts: 'row.tradedOn IS NOT NULL',
  keys: { invoiceType: 'row.invoiceType', tradedOn: 'row.tradedOn', productId: 'row.productId' },
  sums: { count: '1', quantity: 'row.mainQuantity', amount: 'row.homeAmount - row.homeDiscount' },
});

/** Whether a member may see every invoice: then the stored sums hold for him or her too. */
export const seesAllInvoices = (reader: ReadScope) => !invoice.isLimited({ ...reader, year: null });

/** SQL: the sums of `invoiceSum` for some types and days, over the invoices that the member may see. */
export function approvedSums(reader: ReadScope, types: InvoiceType[], start: string, end: string): Sql {
  if (seesAllInvoices(reader)) {
    return {
      text: `(SELECT * FROM ${invoiceSum.name}
        WHERE invoiceType IN (SELECT value FROM json_each(?)) AND dateTime BETWEEN ? AND ? AND count > 0)`,
      values: [JSON.stringify(types), start, end],
    };
  }
  const shown = types.filter((type) => isReported(reader, type)).map((type): Filter => ['invoiceType', '=', type]);
  const { text, values } = datedBetween(reader, start, end, oneOf(shown), ['status', '=', InvoiceStatus.Approved]);
  return { text: invoiceSum.of(text), values };
}
