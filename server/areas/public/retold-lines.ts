import { invoiceKinds } from '../../../common/invoice-kinds';
import type { YearContext } from '../../http/calls';
import { invoice } from '../invoices/invoice';
import type { CardWords } from '../reports/cards/contact-card-print';
import { check } from '../treasury/check';
import { sentence } from '../treasury/money-lines';
import { receipt } from '../treasury/receipt';

/**
 * A contact's lines for the contact's own eyes. What a record of somebody else has written on them, such as the
 * commission of a sale or a cheque that was passed on, may name that person: there stands only what it is, and its
 * number. Words for the contact's own records stay as they are. Documents that are closed to who made the link have no
 * number, and are the contact's other ones.
 */
export function retell<L extends CardWords>(books: YearContext, contactId: number, lines: L[]): L[] {
  const documents = books.db.all<{ id: number; sourceId: number }>(
    'SELECT id, sourceId FROM document WHERE sourceId > 0 AND id IN (SELECT value FROM json_each(?))',
    JSON.stringify([...new Set(lines.map(({ document }) => document.id))]),
  );
  const ids = [...new Set(documents.map(({ sourceId }) => sourceId))];
  const texts = new Map<number, string>();
  const parties = new Map<number, Set<number>>(ids.map((id) => [id, new Set()]));
  for (const { ownerId, contact } of receipt.linesOf(books, 'items', ids)) {
    parties.get(ownerId!)!.add((contact as { id: number } | null)?.id ?? 0);
  }
  for (const { id, number, isPayment } of receipt.briefs(books, ids, ['number', 'isPayment']).values()) {
    const isOwn = parties.get(id)!.size === 1 && parties.get(id)!.has(contactId);
    if (!isOwn) texts.set(id, `${sentence(books, isPayment ? 'Pay' : 'Receive')} ${number}`);
  }
  for (const { id, number, invoiceType, contact } of invoice
    .briefs(books, ids, ['number', 'invoiceType', 'contact'])
    .values()) {
    if (contact?.id !== contactId) texts.set(id, `${sentence(books, invoiceKinds[invoiceType].title)} ${number}`);
  }
  for (const { id, number, payer } of check.briefs(books, ids, ['number', 'payer']).values()) {
    if (payer?.id !== contactId) texts.set(id, sentence(books, 'Check-Named', number));
  }
  const textOf = new Map(documents.map(({ id, sourceId }) => [id, texts.get(sourceId)]));
  return lines.map((line) => {
    const { id, number } = line.document;
    const description = id < 0 && !number ? sentence(books, 'Other-Documents') : textOf.get(id);
    if (!description) return line;
    return {
      ...line,
      document: { ...line.document, description },
      ...('description' in line && { description }),
      // Its reference may name that person, too.
      ...(line.invoice && { invoice: { ...line.invoice, reference: '' } }),
    };
  });
}
