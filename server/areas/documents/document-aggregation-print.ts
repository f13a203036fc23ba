/*
 * Registers the print form, the list and the exports of aggregated documents, which reuse the
 * form, sheet and columns of ordinary documents under their own title and rights.
 */
import { Permission } from '../../../common/permission';
import { defineExport, defineTable, listRows } from '../../print/define-table';
import { defineForm } from '../../print/forms';
import { table } from '../../print/table';
import { documentAggregation } from './document-aggregation';
import { documentColumns, documentForm, documentSheet } from './document-print';

/**
 * Exporting needs no more than the right to view, while printing has a right of its own.
 */
const rights = { print: Permission.Document_Aggregation_Print, export: Permission.Document_Aggregation_View };
const title = 'Document-Aggregation-Title';

defineForm('print/documentAggregation', rights.print, (context, id) =>
  documentForm(context, documentAggregation.get(context, id), title),
);

defineExport('export/documentAggregation', rights.export, (context, { id }) => {
  const sheet = documentSheet(documentAggregation.get(context, id));
  // A single export keeps these four columns and drops whatever else the document sheet offers.
  const { Account, Description, Debit, Credit } = sheet.columns;
  return { ...sheet, title, columns: { Account, Description, Debit, Credit } };
});

defineTable(['print/documentAggregationList', 'export/documentAggregations'], rights, (context, body) =>
  table({
    title: 'Document-Aggregation',
    rows: listRows(documentAggregation, context, body),
    columns: { ...documentColumns, Status: null, Type: null },
  }),
);
