/*
 * Lists approved sales or sales returns that have a salesman, as invoices or as invoice lines, and
 * sums up what each salesman sold. A `List` describes each of the two in fields and SQL;
 * `pageOfList` joins it with the condition of `approved` and the grid's options into a page of
 * rows, which the calls answer and `tableOf` lays out. A grid's filter may name fields that only
 * one list has. For print and export `fitting` therefore takes out what a list cannot answer, and
 * the export applies those conditions through the invoices' ids.
 */
import type { Body } from '../../../../common/calls/described';
import { InvoiceType } from '../../../../common/enums';
import { type Filter, isCondition, joinFilters, type LoadOptions, type Page } from '../../../../common/filter';
import { invoiceKinds } from '../../../../common/invoice-kinds';
import { Permission } from '../../../../common/permission';
import { invoiceStates } from '../../../../common/reports/invoice-lines';
import { toDay } from '../../../../common/wire-date';
import { type YearContext, yearQuery } from '../../../http/calls';
import { notAllowed } from '../../../http/refusal';
import { contact } from '../../../kinds/contact';
import { product } from '../../../kinds/product';
import { project } from '../../../kinds/project';
import { defineExport, definePrint, periodOf } from '../../../print/define-table';
import { type Columns, table } from '../../../print/table';
import { day, type Fields, link, number, text } from '../../../records/fields';
import { pageOfQuery } from '../../../records/query-page';
import { homePrecision } from '../../../store/business';
import { clock } from '../../../store/clock';
import { settledAtHome } from '../../invoices/invoice';
import { approvedSums } from '../../invoices/sums';
import { rowsWhileUnchanged } from '../../../records/unchanged';
import { salesman } from '../../masterdata/salesman';
import { onWire } from '../cards/card';
import { askedPeriod, scopeOf } from '../report';
import { approved, inHome, stateSql, withLines } from './approved';

type Asked = Body<'report/getInvoiceBySalesman'>;

/**
 * Describes a list: the fields by which it can be filtered and sorted, and the SQL of its columns. Amounts are in the
 * business's currency.
 */
interface List {
  /**
   * Has to agree with `columns`: only when this is true does the query join the lines and have a
   * `line` to select from.
   */
  lines: boolean;
  /**
   * A field needs its counterpart in `columns`: the link `salesman` goes with t.salesmanId, the
   * figure `amount` with the alias of that name.
   */
  fields: Fields;
  columns: string;
  /** The columns that are added up over all pages. */
  summed?: string[];
}

const figures = (...names: string[]) => Object.fromEntries(names.map((name) => [name, number()]));
/**
 * What both lists share. The invoice's id is called invoiceId here, because `id` is that of the
 * row: t.id in one list and line.id in the other.
 */
const ofInvoice = {
  fields: {
    salesman: link(salesman),
    contact: link(contact),
    project: link(project),
    number: text(0, { sortedBy: 'numberValue' }),
    dateTime: day(),
    ...figures('numberValue', 'amount', 'state'),
  },
  columns: `t.id AS invoiceId, t.salesmanId, t.contactId, t.number, t.numberFolded, t.numberValue, t.dateTime,
    t.homeTotal AS amount, ${stateSql} AS state`,
};

/**
 * These expressions name `t`, so they work only in a query that gives the invoice that alias.
 */
const settled = settledAtHome('t');
/**
 * `quantity` is the figure kept with the invoice, and the grid can filter and sort by it.
 * `exactQuantity` is added up from the lines for the printed table; it is not among the fields, so
 * no filter can name it.
 */
const invoices: List = {
  lines: false,
  fields: {
    ...ofInvoice.fields,
    reference: text(0),
    contactTitle: text(0),
    dueDate: day(),
    ...figures('quantity', 'commission', 'paidAmount', 'byInstallments', 'returned', 'remaining'),
  },
  columns: `t.id, ${ofInvoice.columns}, t.projectId, t.reference, t.referenceFolded, t.contactTitle,
    t.contactTitleFolded, t.dueDate, t.mainQuantity AS quantity,
    (SELECT total(mainQuantity) FROM "invoice.items" WHERE ownerId = t.id) AS exactQuantity, t.homeCommission AS commission,
    ${settled.paid} AS paidAmount, ${settled.byInstallments} AS byInstallments, ${settled.returned} AS returned,
    ${settled.remaining} AS remaining`,
  summed: ['byInstallments', 'returned'],
};

/**
 * A line without a project takes the invoice's, just as the condition of `approved` has it. The
 * unit price is converted by the invoice's rate, while the other amounts are kept in the
 * business's currency already. An amount of 1000 with a discount of 100 and a tax of 90 makes a
 * totalAmount of 990.
 */
const lines: List = {
  lines: true,
  fields: {
    ...ofInvoice.fields,
    product: link(product),
    ...figures('lineQuantity', 'unitPrice', 'discount', 'tax', 'totalAmount', 'lineCommission'),
  },
  columns: `line.id, ${ofInvoice.columns}, ifnull(line.projectId, t.projectId) AS projectId, line.productId,
    line.quantity AS lineQuantity, line.unit, round(line.unitPrice * t.currencyRate, ${homePrecision}) AS unitPrice,
    line.homeDiscount AS discount, line.homeTax AS tax, line.homeCommission AS lineCommission,
    round(line.homeAmount - line.homeDiscount + line.homeTax, ${homePrecision}) AS totalAmount`,
};

/** The approved invoices of one type that have a salesman, or their lines; the latest first. */
function pageOfList(context: YearContext, list: List, body: Asked, options: LoadOptions): Page<Record<string, any>> {
  const { invoiceType, salesmanId } = body;
  // Other types get an empty page and not a refusal, and no query runs for them.
  if (invoiceType !== InvoiceType.Sales && invoiceType !== InvoiceType.SalesReturn) return { data: [], totalCount: 0 };
  // The right to the report is not enough: the member must also be allowed to view invoices of
  // this type.
  if (!context.can(invoiceKinds[invoiceType].rights.view)) throw notAllowed();
  // `lines` must be the same here as in the FROM below, or the condition would name a `line` that
  // is not joined.
  const { text, values } = approved(context, [invoiceType], scopeOf(context, body), { lines: list.lines, salesmanId });
  const select = `SELECT ${list.columns}
    FROM ${list.lines ? withLines : 'invoice t'} WHERE ${text} AND +t.salesmanId IS NOT NULL`;
  // An empty list of sorts counts as none and also gets the latest first.
  const sort = options.sort?.length ? options.sort : [{ selector: 'dateTime', desc: true }];
  const query = { text: select, values };
  const { data, ...counted } = pageOfQuery(context, list.fields, query, { ...options, sort }, list.summed);

  // The list of invoices selects no productId, so for it this gives undefined for each row.
  const ids = (column: string) => data.map((row) => row[column] as number);
  const salesmen = salesman.briefs(context, ids('salesmanId'), ['name']);
  const contacts = contact.briefs(context, ids('contactId'), ['code', 'displayName']);
  const projects = project.briefs(context, ids('projectId'), ['title']);
  const products = product.briefs(context, ids('productId'), ['code', 'name', 'category']);
  // An invoice due today is not late yet, as only an earlier day counts. Rows of lines have
  // neither a rest nor a due date, so their dueDatePassed is false.
  const today = toDay(clock.now());
  return {
    ...counted,
    data: data.map(({ id, invoiceId, salesmanId, contactId, projectId, productId, dateTime, dueDate, ...row }) => ({
      ...row,
      // A line's id is its invoice's, to which it leads.
      id: invoiceId,
      rowId: id,
      dateTime: onWire(dateTime),
      dueDate: dueDate && onWire(dueDate),
      dueDatePassed: row['remaining'] > 0 && !!dueDate && dueDate < today,
      salesman: salesmen.get(salesmanId),
      contact: contacts.get(contactId),
      project: projects.get(projectId) ?? null,
      product: products.get(productId),
    })),
  };
}

const right = Permission.Reports_38;
const optionsOf = (body: Asked) => body.loadOptions ?? {};

yearQuery('report/getInvoiceBySalesman', right, (context, body) =>
  pageOfList(context, invoices, body, optionsOf(body)),
);
yearQuery('report/getInvoiceItemsBySalesman', right, (context, body) =>
  pageOfList(context, lines, body, optionsOf(body)),
);

/** What each salesman sold, less what came back; the largest sum first. */
yearQuery('report/getSalesBySalesmanSummary', right, (context, body) => {
  // The 0 comes after the body, so a project named there does not narrow the summary.
  const { start, end } = askedPeriod(context, { ...body, projectId: 0 });
  const { text, values } = approvedSums(context, [InvoiceType.Sales, InvoiceType.SalesReturn], start, end);
  // Returns are taken off: 900 sold and 200 returned make 700, and a salesman with more returns
  // than sales gets a negative sum. Invoices without a salesman fail the comparison with 0.
  const sums = rowsWhileUnchanged<{ id: number; sum: number }>(
    context.db,
    `SELECT salesmanId AS id, total(iif(invoiceType = ${InvoiceType.Sales}, total, -total)) AS sum
       FROM ${text} WHERE salesmanId > 0 GROUP BY salesmanId ORDER BY sum DESC`,
    ...values,
  );
  const salesmen = salesman.briefs(
    context,
    sums.map(({ id }) => id),
    ['code', 'name'],
  );
  // Rounding and mapping keep the order of the query, so the largest sum stays first.
  return inHome(context, sums, 'sum').map(({ id, sum }) => ({ salesman: salesmen.get(id)!, sum }));
});

/**
 * A path may lead into a linked record: of `product.name` only `product` is looked up.
 */
const has =
  ({ fields }: List) =>
  (path: string) =>
    path.split('.')[0] in fields;

/** The options of a grid without the filters and the order by other fields. */
function fitting(has: (path: string) => boolean, { filter, sort }: LoadOptions): LoadOptions {
  // A condition fits if its field does, and a nested filter if all its parts do. The words between
  // them are no arrays and pass.
  const fits = (part: unknown): boolean =>
    isCondition(part) ? has(part[0]) : !Array.isArray(part) || part.every(fits);
  // Only a chain of 'and' can be taken apart, since leaving out one of its conditions just lets
  // more rows through: of a contact 'and' a product, the invoices keep the contact. With 'or',
  // dropping the product would lose the rows that it alone lets in, so the whole group goes.
  const kept = (part: Filter): Filter[] => {
    if (fits(part)) return [part];
    const parts = part as unknown[];
    // A word other than 'and' means that this is no chain. A single condition that does not fit
    // fails here as well and leaves nothing.
    const isChain = !isCondition(part) && parts.every((one) => one === 'and' || Array.isArray(one));
    return isChain ? parts.filter((one) => one !== 'and').flatMap((one) => kept(one as Filter)) : [];
  };
  // Just the filter and the order are handed on; whatever else the grid's options hold does not
  // reach the query.
  return { filter: joinFilters(...(filter ? kept(filter) : [])), sort: sort?.filter(({ selector }) => has(selector)) };
}

const rowsOf = (context: YearContext, list: List, body: Asked) =>
  pageOfList(context, list, body, fitting(has(list), optionsOf(body))).data;

/** The rows of a list whose invoices also pass the filters on fields that only the other list has. */
function rowsBeside(context: YearContext, list: List, other: List, body: Asked) {
  const rows = rowsOf(context, list, body);
  // The test is turned round: this keeps the conditions that the list itself cannot answer, for
  // the other list to answer.
  const { filter } = fitting((path) => !has(list)(path), optionsOf(body));
  if (!filter) return rows;
  // `id` is the invoice's in both lists, so it can connect them. With a filter on a product, the
  // list of invoices keeps those that have at least one line of it.
  const ids = new Set(pageOfList(context, other, body, { filter }).data.map(({ id }) => id));
  return rows.filter(({ id }) => ids.has(id));
}

/**
 * `rows` is read here only if the caller gives none, as in print; the export passes rows that are
 * narrowed by both lists.
 */
function tableOf(
  context: YearContext,
  list: List,
  body: Asked & { tableSetting?: unknown },
  rows = rowsOf(context, list, body),
) {
  // Makes a column of money. Its sum can be turned off, as for unit prices, which do not add up to
  // anything.
  const amount = (field: string, sum = true) => ({ amount: (row: Record<string, any>) => row[field] as number, sum });
  const own: Columns<Record<string, any>> = list.lines
    ? {
        Category: { text: ({ product }) => product.category?.path },
        Product: { text: ({ product }) => product.name },
        Quantity: { number: ({ lineQuantity }) => lineQuantity, unit: ({ unit }) => unit },
        'Unit-Price': amount('unitPrice', false),
        Discount: amount('discount'),
        Tax: amount('tax'),
        'Total-Amount': amount('totalAmount'),
        Commission: amount('lineCommission'),
      }
    : {
        Reference: { code: ({ reference }) => reference },
        Title: { text: ({ contactTitle }) => contactTitle },
        // Seven pieces of a box of twelve, sold twelve times, make seven boxes.
        Quantity: { number: ({ exactQuantity }) => exactQuantity, sum: true },
        Commission: amount('commission'),
        Received: amount('paidAmount'),
        // A setting may name these two columns although the last agreement or return has just gone.
        'By-Installments':
          (body.tableSetting || rows.some(({ byInstallments }) => byInstallments)) && amount('byInstallments'),
        Returned: (body.tableSetting || rows.some(({ returned }) => returned)) && {
          ...amount('returned'),
          title: 'Taken-Off-For-Returns',
        },
        Rest: amount('remaining'),
        'Due-Date': { date: ({ dueDate }) => dueDate },
      };
  return table({
    title: list.lines ? 'Invoice-Items' : 'Sales-By-Salesman',
    about: [{ message: invoiceKinds[body.invoiceType as InvoiceType]?.title }, ...periodOf(context, body)],
    rows,
    columns: {
      Salesman: { text: ({ salesman }) => salesman.name },
      Number: { code: ({ number }) => number },
      Date: { date: ({ dateTime }) => dateTime },
      Contact: { text: ({ contact }) => contact.displayName },
      // In the list of lines, the invoice's amount stands on each of them, so it gets no sum.
      Amount: amount('amount', !list.lines),
      ...own,
      Status: { message: ({ state }) => invoiceStates[state] },
      Project: { text: ({ project }) => project?.title },
    },
  });
}

// Kind 2 prints the lines and any other kind the invoices. Filters on fields of the other list
// have no effect here.
definePrint('print/invoiceBySalesman', right, (context, body) =>
  tableOf(context, body.kind === 2 ? lines : invoices, body),
);
// Two tables in one export, each also narrowed by the filters that only the other list can answer.
// With such filters on both sides this reads the lists four times.
defineExport('export/invoiceBySalesman', right, (context, body) => [
  tableOf(context, invoices, body, rowsBeside(context, invoices, lines, body)),
  tableOf(context, lines, body, rowsBeside(context, lines, invoices, body)),
]);
