import { InvoiceStatus, type InvoiceType } from '../../../../common/enums';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { round } from '../../../../common/money';
import { countedProjects } from '../../../kinds/project';
import { oneOf } from '../../../records/limits';
import type { Sql } from '../../../records/query';
import { datedBetween } from '../../invoices/invoice';
import { isReported } from '../../invoices/reported-invoices';
import type { CardReader, Period } from '../cards/card';

/** SQL: the invoices as `t`, joined with their lines. */
export const withLines = 'invoice t CROSS JOIN "invoice.items" AS line ON line.ownerId = t.id';

/** SQL: the place of an approved invoice's state among `invoiceStates`. */
export const stateSql = 'iif(t.returned, 3, iif(t.paid, 2, 1))';

interface Narrowing {
  /** Set when the query joins the lines: then each line counts for its own project, if it names one. */
  lines?: boolean;
  /** 0 stands for all contacts. */
  contactId?: number;
  salesmanId?: number;
  productId?: number;
}

/** The condition on `t` for the approved invoices of a period, as far as the member may see them. */
export function approved(reader: CardReader, types: InvoiceType[], period: Period, narrowing: Narrowing = {}): Sql {
  const { text, values } = datedBetween(
    reader,
    period.start,
    period.end,
    oneOf(types.filter((type) => isReported(reader, type)).map((type) => ['invoiceType', '=', type])),
    ['status', '=', InvoiceStatus.Approved],
  );
  const parts = [text];
  const equal = (column: string, id = 0) => id && parts.push(`${column} = ?`) && values.push(id);
  const projects = countedProjects(reader, period.projectId);
  if (projects !== null) {
    const own = `coalesce(${narrowing.lines ? 'line.projectId, ' : ''}t.projectId, 0)`;
    parts.push(`${own} IN (SELECT value FROM json_each(?))`);
    values.push(projects);
  }
  equal('t.contactId', narrowing.contactId);
  equal('t.salesmanId', narrowing.salesmanId);
  equal('+line.productId', narrowing.productId);
  return { text: parts.join(' AND '), values };
}

/** Rounds sums in the business's currency, in place. */
export function inHome<R extends Record<K, number>, K extends string>(
  { business }: CardReader,
  rows: R[],
  ...figures: K[]
): R[] {
  const precision = currencyPrecision(business.currency);
  for (const row of rows as Record<K, number>[])
    for (const figure of figures) row[figure] = round(row[figure], precision);
  return rows;
}
