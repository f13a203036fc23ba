import { Permission } from '../../../common/permission';
import { Type } from '../../http/schema';
import { defineTable, listBody, listRows } from '../../print/define-table';
import { defineForm } from '../../print/forms';
import { table } from '../../print/table';
import { documentAggregation } from './document-aggregation';
import { documentColumns, documentForm, documentSheet } from './document-print';

const rights = { right: Permission.Document_Aggregation_Print, exportRight: Permission.Document_Aggregation_View };
const title = 'Document-Aggregation-Title';

defineForm('documentAggregation', rights, (context, id) =>
  documentForm(context, documentAggregation.get(context, id), title),
);

defineTable('documentAggregation', { ...rights, body: { id: Type.Integer() }, print: false }, (context, { id }) => {
  const sheet = documentSheet(documentAggregation.get(context, id));
  const { Account, Description, Debit, Credit } = sheet.columns;
  return { ...sheet, title, columns: { Account, Description, Debit, Credit } };
});

defineTable('documentAggregationList', { ...rights, body: listBody, export: 'documentAggregations' }, (context, body) =>
  table({
    title: 'Document-Aggregation',
    rows: listRows(documentAggregation, context, body),
    columns: { ...documentColumns, Status: null, Type: null },
  }),
);
