import { AggregationPeriod } from '../aggregation-period';
import type { InvoiceType, ReceiptKind, ReceiptType } from '../enums';
import { answer, get, post, postEmpty } from './describe';
import { asksFirst, day, form, idList as ids, layout, list, range } from './parts';
import { Type } from './schema';

/** The record for which a document was written, as the client opens it. */
export interface ReferenceObject {
  type: 'invoice' | 'receipt' | 'transfer' | 'installment' | 'salary' | 'stockTaking' | 'openingBalance';
  id: number;
  invoiceType?: InvoiceType;
  receiptType?: ReceiptKind;
  receiptType2?: ReceiptType;
}

/** The number of documents that were changed, and the numbers and references of which none was. */
export interface ChangedDocuments {
  count: number;
  unchanged: number[];
}

const { loadOptions, idList } = list;

const id = Type.Integer();
const one = { id };
const account = Type.Integer({ minimum: 1 });

export const documents = {
  'document/getUnbalancedDocuments': get(),
  'document/getReferenceObject/:id': get(answer<ReferenceObject | null>()),
  'document/changeLockStatus': post({ idList: ids, locked: Type.Boolean() }),
  /** Numbers all documents of the year anew, by their dates. */
  'document/sortDocuments': postEmpty(),
  /** Moves lines from one account, or one of its details, to another; 0 stands for no detail. */
  'document/changeTransactionsAccount': post(
    {
      srcAccountId: account,
      srcSubAccountId: id,
      dstAccountId: account,
      dstSubAccountId: id,
      documentNumbers: ids,
      documentReferences: ids,
    },
    answer<ChangedDocuments>(),
  ),
  /** What was booked on the second account goes to the main one. */
  'account/merge': post({ mainId: id, accountId: id }),

  'documentAggregation/getAccounts': get(),
  /** Makes one for each period, and answers the first. The project 0 stands for all. */
  'documentAggregation/create': post({
    aggregationPeriod: Type.Integer({ minimum: AggregationPeriod.Day, maximum: AggregationPeriod.Whole }),
    accountIds: ids,
    documentRange: range.documentRange,
    startDate: day,
    endDate: day,
    projectId: Type.Integer({ minimum: 0 }),
    asksFirst,
    /** Whether earlier sums of the same days, accounts and project make way for the new ones. */
    replaces: Type.Optional(Type.Boolean()),
  }),
  'documentAggregation/sortDocuments': postEmpty(),
  'documentAggregation/deleteAll': postEmpty(),

  'print/document': post(form),
  'export/document': post(one),
  'print/documentList': post({ ...list, ...layout }),
  'export/documents': post({ loadOptions, idList }),
  'print/documentAggregation': post(form),
  'export/documentAggregation': post(one),
  'print/documentAggregationList': post({ ...list, ...layout }),
  'export/documentAggregations': post({ loadOptions, idList }),
};
