import type { TransactionType } from '../../../common/enums';
import { round } from '../../../common/money';
import { onClosedPlaces } from '../../ledger/document-lines';
import type { ReadScope } from '../../records/fields';
import { type PrintScope, translatorOf } from '../../print/printing';
import { closedInReports, closedItself, closedWithRecord } from '../documents/document';

interface Line {
  id: number;
  document: { id: number; number: number; dateTime: string; description: string };
  description?: string;
  /** The account, where the lines stand on several. */
  name?: string;
  /** The sub-account; null for one that is closed to the member. */
  detail?: string | null;
  projectId?: number;
  type: TransactionType;
  currency: string;
  amount: number;
  currencyAmount: number;
  quantity?: number;
}

type Reader = ReadScope & PrintScope;

const idsIn = (lines: { document: { id: number } }[]) => [...new Set(lines.map(({ document }) => document.id))];

/** Lines of documents that the member can't open are told with an id below zero: nothing opens by it. */
export function unlinkClosed<L extends { document: { id: number } }>(reader: ReadScope, lines: L[]): L[] {
  const closed = closedItself(reader, () => idsIn(lines));
  if (closed.size === 0) return lines;
  return lines.map((line) => {
    const { document } = line;
    return closed.has(document.id) ? { ...line, document: { ...document, id: -document.id } } : line;
  });
}

/**
 * The lines on one record for somebody who may see it. Its balance is the truth on every day, so of documents that are
 * closed to the member each day's sum is told, and nothing else; `nothing` empties what the lines tell besides.
 */
export function sumClosed<L extends Line>(reader: Reader, lines: L[], nothing: Partial<L> = {}): L[] {
  const closed = closedWithRecord(reader, () => idsIn(lines));
  return summed(reader, lines, closed, nothing);
}

/**
 * The lines on an account, whose balance is the truth likewise. Those on closed sub-accounts come without their `detail`,
 * and are told by their sums too.
 */
export function sumClosedInLedger<L extends Line & { detail: string | null }>(reader: Reader, lines: L[]) {
  const closed = closedInReports(reader, () => idsIn(lines));
  return summed(reader, lines, closed, { detail: '' } as Partial<L>) as (L & { detail: string })[];
}

function summed<L extends Line>(reader: Reader, lines: L[], closed: Set<number>, nothing: Partial<L>): L[] {
  const places = onClosedPlaces(
    reader,
    lines.map(({ id }) => id),
  );
  const isClosed = ({ id, document, detail }: L) =>
    detail === null || closed.has(Math.abs(document.id)) || places.has(id);
  if (!lines.some(isClosed)) return unlinkClosed(reader, lines);
  const description = translatorOf(reader).translate('Closed-Documents');
  const sums = new Map<string, L>();
  return unlinkClosed(reader, lines).flatMap((line) => {
    const { id, document, type, currency, name, projectId } = line;
    if (!isClosed(line)) return [line];
    const key = JSON.stringify([document.dateTime, type, currency, name, projectId]);
    const sum = sums.get(key);
    if (sum) {
      for (const figure of ['amount', 'currencyAmount', 'quantity'] as const) {
        if (figure in sum) Object.assign(sum, { [figure]: round(sum[figure]! + line[figure]!, 4) });
      }
      return [];
    }
    // Each has an id of its own, below zero: no document opens by it, and 0 stands for a balance that was carried.
    const unnamed = { ...document, id: -id, number: 0, description };
    const first = { ...line, ...nothing, document: unnamed, ...('description' in line && { description }) };
    sums.set(key, first);
    return [first];
  });
}
