import { loadOptions } from '../../../common/calls/parts';
import { type Schema, type Static, Type } from '../../../common/calls/schema';
import { TaxInvoiceStatus } from '../../../common/enums';
import type { LoadOptions } from '../../../common/filter';
import {
  buyerName,
  settlementMethodTexts,
  taxIdLength,
  taxPatternTexts,
  taxStatusTexts,
  taxSubjectTexts,
} from '../../../common/tax-invoice';
import { yearAction, type YearContext, yearQuery, yearRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { defineTable, listRows } from '../../print/define-table';
import { table } from '../../print/table';
import { inClosedYear } from '../../records/define-record';
import { bodyOf, readFields } from '../../records/read-fields';
import { invoice } from '../invoices/invoice';
import {
  additionalFields,
  changeFields,
  changeStatus,
  deleteTaxInvoice,
  handOver,
  inquire,
  send,
  taxInvoice,
  type TaxInvoice,
  taxInvoicesOf,
  taxRight,
  taxSendingRight,
} from './tax-invoice';

function shown({ crn, terminalNumber, acceptorNumber, trackingNumber, ...row }: TaxInvoice) {
  const additionalData = { crn, terminalNumber, acceptorNumber, trackingNumber };
  return { ...row, reference: row.referenceInvoiceTaxId, additionalData };
}

yearQuery('taxCollect/list', taxRight, loadOptions, (context, body) => {
  const page = taxInvoice.page(context, body as LoadOptions);
  return { ...page, data: page.data.map(shown) };
});
yearRead('taxCollect/getByInvoiceId/:id', taxRight, (context) =>
  taxInvoicesOf(context, invoice.get(context, Number(context.params['id'])).id).map(shown),
);

/** All or nothing. The last invoices of a year are often sent after it was closed. */
function command<B extends Schema>(name: string, body: B, work: (context: YearContext, body: Static<B>) => void) {
  const handler = (context: YearContext, sent: any) => context.db.transaction(() => work(context, sent));
  yearAction(`taxCollect/${name}`, taxSendingRight, body, handler, inClosedYear);
}

const id = Type.Integer();
const ids = (maxItems: number) => Type.Array(id, { minItems: 1, maxItems });
const rowsOf = (context: YearContext, idList: number[]) =>
  [...new Set(idList)].map((one) => taxInvoice.get(context, one));

command('createTaxInvoices', ids(100), (context, invoiceIds) => invoiceIds.forEach((one) => handOver(context, one)));
command('delete', ids(100), (context, idList) =>
  rowsOf(context, idList).forEach((row) => deleteTaxInvoice(context, row)),
);
command('send', ids(50), (context, idList) => rowsOf(context, idList).forEach((row) => send(context, row)));
command('inquiry', ids(50), (context, idList) => {
  const rows = rowsOf(context, idList);
  refuse(!rows.some(({ status }) => status === TaxInvoiceStatus.Sent) && 'Tax-Nothing-To-Inquire');
  rows.forEach((row) => inquire(context, row));
});
command('changeInvoiceStatus', Type.Object({ idList: ids(50), status: Type.Enum(TaxInvoiceStatus) }), (context, body) =>
  rowsOf(context, body.idList).forEach((row) => changeStatus(context, row, body.status)),
);

/** Some of the codes come as their digits. */
const code = Type.Union([Type.Integer(), Type.String({ pattern: '^[0-9]$' })]);
for (const [name, member, field] of [
  ['changeInvoiceType', 'type', 'type'],
  ['changeInvoicePattern', 'pattern', 'pattern'],
  ['changeInvoiceSubject', 'subject', 'subject'],
  ['changeSettlementMethod', 'method', 'settlementMethod'],
]) {
  command(name, Type.Object({ [member]: code, idList: ids(100) }), (context, body) => {
    const change = { [field]: Number(bodyOf(body)[member]) };
    rowsOf(context, body.idList as number[]).forEach((row) => changeFields(context, row, change));
  });
}

const reference = Type.String({ pattern: `^(\\S{${taxIdLength}})?$` });
command('changeReference', Type.Object({ id, reference }), (context, body) =>
  changeFields(context, taxInvoice.get(context, body.id), { referenceInvoiceTaxId: body.reference }),
);
command('changeSerial', Type.Object({ id, serial: Type.Number() }), (context, { id, serial }) =>
  changeFields(context, taxInvoice.get(context, id), { serial }),
);
command('setAdditionalData', Type.Object({ id, data: Type.Object({}) }), (context, { id, data }) =>
  changeFields(context, taxInvoice.get(context, id), readFields(additionalFields, [bodyOf(data)], context)[0]),
);

defineTable(['print/taxCollect', 'export/taxCollect'], taxRight, (context, body) =>
  table({
    title: 'Tax-Collect',
    rows: listRows(taxInvoice, context, body),
    columns: {
      Invoice: { code: (row) => row.invoice!.number },
      Date: { date: (row) => row.invoice!.dateTime },
      'Total-Amount': { amount: (row) => row.invoice!.totalAmount, currency: (row) => row.invoice!.currency },
      Contact: { text: (row) => buyerName(row.invoice!) },
      'Tax-Invoice-Type': { code: (row) => row.type },
      'Tax-Invoice-Pattern': { text: (row) => taxPatternTexts[row.pattern] },
      'Tax-Invoice-Subject': { text: (row) => taxSubjectTexts[row.subject] },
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
