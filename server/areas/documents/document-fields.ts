/*
 * Turns a stored journal document or aggregation into the named values that a designed print
 * template can place on paper. Both sources are registered for the same form type and differ in
 * permission, in how the record is read and in the message for its type. From there on one
 * function fills the head fields and the lines for both.
 */
import { TransactionType } from '../../../common/enums';
import { currencyName } from '../../../common/localization/currency-name';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import type { YearContext } from '../../http/calls';
import { authorOf, defineTemplateSource, type Filled, type GroupFields } from '../../print/designed/fields';
import { given } from '../../print/pieces';
import { translatorOf } from '../../print/printing';
import { document, whole } from './document';
import { documentAggregation } from './document-aggregation';
import { type PrintedDocument, type PrintedLine, subAccountOf } from './document-print';

export const accountPath = (account: PrintedLine['account']) => given([account?.parentPath, account?.name]).join(' : ');

function filled(
  context: YearContext,
  table: string,
  row: PrintedDocument & { id: number; debit: number; credit: number },
  type: MessageKey,
): Filled {
  const t = translatorOf(context);
  const fields: GroupFields<'document'> = {
    D_Number: { code: row.number },
    D_Reference: { code: row.reference },
    D_DateTime: { date: row.dateTime },
    D_Project: row.project?.title,
    D_Description: row.description,
    D_Debit: { amount: row.debit },
    D_Credit: { amount: row.credit },
    D_Type: { message: type },
    // Given as a function, unlike the other fields, so the author is looked up only when it is
    // called. The table name goes along because documents and aggregations are stored apart and an
    // id alone doesn't tell them from each other.
    D_User: () => authorOf(context, table, row.id),
  };
  const lines = row.transactions.map((line): GroupFields<'documentTransaction'> => {
    // A line that names no currency falls back to the translator's currency and to its own amount,
    // so 500 gives 500 in both places. One of 12.1 EUR booked as 60,500,000 keeps 60,500,000 for
    // its side and 12.1 for DT_Amount.
    const { currency = t.currency, amount, currencyAmount = amount } = line;
    return {
      DT_Account: line.account?.name,
      DT_AccountPath: accountPath(line.account),
      DT_SubAccount: subAccountOf(line).name,
      DT_SubAccountFull: subAccountOf(line).full,
      DT_Description: line.description,
      DT_Debit: { amount: line.type === TransactionType.Debit ? amount : null },
      DT_Credit: { amount: line.type === TransactionType.Credit ? amount : null },
      DT_Currency: currencyName(t, currency),
      DT_Amount: { amount: currencyAmount, currency },
    };
  });
  return { fields, lines: { 'Document-Detail': lines } };
}

defineTemplateSource(PrintFormType.Document, document.name, (context, id, need) => {
  need(Permission.Document_Print);
  const row = whole(context, id);
  return filled(context, document.name, row, row.isManual ? 'Manual' : 'Automatic');
});

defineTemplateSource(PrintFormType.Document, documentAggregation.name, (context, id, need) => {
  need(Permission.Document_Aggregation_Print);
  return filled(context, documentAggregation.name, documentAggregation.get(context, id), 'Document-Aggregation-Title');
});
