/*
 * Declares the calls by which tax records are listed, created, sent, asked about, changed, printed
 * and exported. Reading calls need taxRight and pass their rows through `shown`. Writing calls go
 * through `command`, which gives them the sending right, a schema and one transaction around all
 * their work. Those that take ids of tax records load them by `rowsOf` or `taxInvoice.get` and
 * leave the rules to the functions of ./tax-invoice.
 */
import { type Body, type Path, schemaOf } from '../../../common/calls/described';
import { loadOptions } from '../../../common/calls/parts';
import { InvoiceType, TaxInvoiceStatus } from '../../../common/enums';
import {
  buyerName,
  settlementMethodTexts,
  taxPatternTexts,
  taxStatusTexts,
  taxSubjectTexts,
} from '../../../common/tax-invoice';
import { type CallOptions, yearAction, type YearContext, yearQuery, yearRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { defineTable, listRows } from '../../print/define-table';
import { table } from '../../print/table';
import { inClosedYear } from '../../records/define-record';
import { askFirst, textOf } from '../../records/faults';
import { bodyOf, readFields } from '../../records/read-fields';
import { invoice } from '../invoices/invoice';
import {
  additionalFields,
  changeFields,
  changeStatus,
  declaredInvoice,
  deleteTaxInvoice,
  findLeftUncorrected,
  handOverSelected,
  inquire,
  send,
  taxInvoice,
  type TaxInvoice,
  taxRight,
  taxSendingRight,
} from './tax-invoice';

/**
 * `invoice` comes after the spread, so the declared invoice replaces the linked one of the row.
 * The declared lines and parties are taken out and don't go to the client as fields of their own.
 */
function shown(row: TaxInvoice) {
  const { crn, terminalNumber, acceptorNumber, trackingNumber, declaredLines, declaredParties, ...rest } = row;
  const additionalData = { crn, terminalNumber, acceptorNumber, trackingNumber };
  return { ...rest, invoice: declaredInvoice(row), reference: row.referenceInvoiceTaxId, additionalData };
}

yearQuery('taxCollect/list', taxRight, loadOptions, (context, body) => {
  const page = taxInvoice.page(context, body);
  return { ...page, data: page.data.map(shown) };
});
// The invoice is fetched first, by the rules of its own record type. The query for its tax records
// then runs with the year set to null instead of the one in the context.
yearRead('taxCollect/getByInvoiceId/:id', taxRight, (context) => {
  const { id } = invoice.get(context, Number(context.params['id']));
  return taxInvoice.all({ ...context, year: null }, ['invoice.id', '=', id]).map(shown);
});

/**
 * Declares a command for several records, done for all or none. It works in closed years too, for a year's last
 * invoices are often sent after it was closed.
 */
function command<P extends Extract<Path, `taxCollect/${string}`>>(
  path: P,
  work: (context: YearContext, body: Body<P>) => void,
  options: CallOptions = {},
) {
  yearAction(
    path,
    taxSendingRight,
    schemaOf(path),
    (context, body) => context.db.transaction(() => work(context, body)),
    {
      ...inClosedYear,
      // Translates the ids of tax records into those of their invoices. `options` is spread last,
      // so a command can put its own loggedAs in place of this one.
      loggedAs: (context, ids) => [...taxInvoice.rows(context, ids).values()].map((row) => row.invoice!.id),
      ...options,
    },
  );
}

/**
 * An id that is given twice counts once: [7, 7, 9] loads records 7 and 9, so no record is sent or
 * deleted twice by one request. All are loaded before the caller works on the first.
 */
const rowsOf = (context: YearContext, idList: number[]) =>
  [...new Set(idList)].map((one) => taxInvoice.get(context, one));

command('taxCollect/createTaxInvoices', handOverSelected);
command('taxCollect/delete', (context, idList) => {
  const rows = rowsOf(context, idList);
  // The question has to come before the loop, while the records still exist.
  askFirst(context.query, () => findLeftUncorrected(context, rows));
  rows.forEach((row) => deleteTaxInvoice(context, row));
});
command('taxCollect/send', (context, idList) => rowsOf(context, idList).forEach((row) => send(context, row)));
command(
  'taxCollect/inquiry',
  (context, idList) => {
    const rows = rowsOf(context, idList);
    // One sent record is enough to go on, and then all the chosen rows are handed to `inquire`,
    // whatever their status. The expression gives either false or the message to refuse with.
    refuse(!rows.some(({ status }) => status === TaxInvoiceStatus.Sent) && 'Tax-Nothing-To-Inquire');
    rows.forEach((row) => inquire(context, row));
  },
  // Who asks what has become of an invoice overwrites nothing, whatever was changed in it since.
  { loggedAs: () => [] },
);
command('taxCollect/changeInvoiceStatus', (context, { idList, status }) =>
  rowsOf(context, idList).forEach((row) => changeStatus(context, row, status)),
);

/** Sets a code on the records. Some requests send it as text. */
function setCode(
  context: YearContext,
  idList: number[],
  field: 'type' | 'pattern' | 'subject' | 'settlementMethod',
  code: number | string,
) {
  // The field's name becomes the key, so '3' for the type arrives in changeFields as { type: 3 }.
  rowsOf(context, idList).forEach((row) => changeFields(context, row, { [field]: Number(code) }));
}
command('taxCollect/changeInvoiceType', (context, { idList, type }) => setCode(context, idList, 'type', type));
command('taxCollect/changeInvoicePattern', (context, { idList, pattern }) =>
  setCode(context, idList, 'pattern', pattern),
);
command('taxCollect/changeInvoiceSubject', (context, { idList, subject }) =>
  setCode(context, idList, 'subject', subject),
);
command('taxCollect/changeSettlementMethod', (context, { idList, method }) =>
  setCode(context, idList, 'settlementMethod', method),
);

command('taxCollect/changeReference', (context, { id, reference }) =>
  changeFields(context, taxInvoice.get(context, id), { referenceInvoiceTaxId: reference }),
);
command('taxCollect/changeSerial', (context, { id, serial }) =>
  changeFields(context, taxInvoice.get(context, id), { serial }),
);
// What the request leaves out stays as it is, for somebody else may have written it meanwhile.
command('taxCollect/setAdditionalData', (context, { id, data }) => {
  const row = taxInvoice.get(context, id);
  // Reads no more than what additionalFields describes, with the present row passed along, so
  // another field in the data, such as a serial, has no effect here.
  changeFields(context, row, readFields(additionalFields, [bodyOf(data)], context, row)[0]);
});

defineTable(['print/taxCollect', 'export/taxCollect'], taxRight, (context, body) =>
  table({
    title: 'Tax-Collect',
    rows: listRows(taxInvoice, context, body),
    columns: {
      Invoice: {
        // A return is printed as the word for it and its number, because returns and sales stand
        // in the same column. The declared invoice provides the date, total and buyer of a row,
        // but the number and currency are those of the linked invoice.
        text: ({ invoiceType, invoice }) =>
          invoiceType === InvoiceType.SalesReturn
            ? `${textOf(context.language, 'Sales-Return')} ${invoice!.number}`
            : { code: invoice!.number },
      },
      Date: { date: (row) => declaredInvoice(row).dateTime },
      'Total-Amount': { amount: (row) => declaredInvoice(row).totalAmount, currency: (row) => row.invoice!.currency },
      Contact: { text: (row) => buyerName(declaredInvoice(row)) },
      'Tax-Invoice-Type': { code: (row) => row.type },
      'Tax-Invoice-Pattern': { message: (row) => taxPatternTexts[row.pattern] },
      'Tax-Invoice-Subject': { message: (row) => taxSubjectTexts[row.subject] },
      Serial: { code: (row) => row.serial },
      'Tax-Invoice-Id': { code: (row) => row.taxId },
      'Reference-Invoice-Tax-Id': { code: (row) => row.referenceInvoiceTaxId },
      'Settlement-Method': { message: (row) => settlementMethodTexts[row.settlementMethod] },
      Status: { message: (row) => taxStatusTexts[row.status] },
      'Sent-Date': { date: (row) => row.sendDateTime },
      Error: { text: (row) => row.errors },
    },
  }),
);
