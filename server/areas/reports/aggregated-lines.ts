/*
 * Reads the lines of stored aggregated documents and gives them the form of journal lines, each
 * with its document inside and its amount on the debit or credit side. What the member may see and
 * the range of documents become conditions in one query, so nothing has to be filtered afterwards.
 */
import { DocumentType, TransactionType } from '../../../common/enums';
import type { YearContext } from '../../http/calls';
import { inDocumentRange, type ReportScope } from '../../ledger/reports';
import { documentAggregation } from '../documents/document-aggregation';

interface StoredLine {
  id: number;
  documentId: number;
  number: number;
  dateTime: string;
  documentDescription: string;
  accountId: number;
  type: TransactionType;
  amount: number;
  description: string;
}

/**
 * The lines of the aggregated documents that the member may see, by date and number. An `accountId` of 0 stands for
 * every account.
 */
export function aggregatedLines(context: YearContext, scope: ReportScope, accountId = 0) {
  // This condition stands in the inner query, ahead of the other placeholders, so its values must
  // be passed first and those of the range last.
  const seen = documentAggregation.where(context);
  const range = inDocumentRange(scope.documentRange);
  // A project of 0 matches all. With -1 the compared value becomes 0, which `ifnull` gives to
  // documents without a project.
  const lines = context.db.all<StoredLine>(
    `SELECT line.id, document.id AS documentId, document.number, document.dateTime,
       document.description AS documentDescription, line.accountId, line.type, line.amount, line.description
     FROM (SELECT * FROM documentAggregation t WHERE ${seen.text}) AS document
     JOIN "documentAggregation.transactions" AS line ON line.ownerId = document.id
     WHERE document.dateTime BETWEEN ? AND ? AND (? = 0 OR ifnull(document.projectId, 0) = ?) AND ? IN (0, line.accountId)
       ${range.sql.map((condition) => `AND ${condition}`).join(' ')}
     ORDER BY document.dateTime, document.number, line.position`,
    ...seen.values,
    scope.start,
    scope.end,
    scope.projectId,
    Math.max(scope.projectId, 0),
    accountId,
    ...range.values,
  );
  // A line without words of its own takes those of its document.
  return lines.map(({ documentId, number, dateTime, documentDescription, description, ...line }) => ({
    ...line,
    document: {
      id: documentId,
      number,
      dateTime: `${dateTime}T00:00:00`,
      description: documentDescription,
      documentType: DocumentType.Normal,
    },
    description: description || documentDescription,
    debit: line.type === TransactionType.Debit ? line.amount : 0,
    credit: line.type === TransactionType.Credit ? line.amount : 0,
  }));
}
