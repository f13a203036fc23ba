import { groupBy } from './group-by';
import { exact, factorCounted, type Pieces, piecesInUnit, quantityDifference, quantityMeant } from './quantities';

/** Stands for a count that was not made: it must never become a counted 0. */
export const notCounted = -1;

const counts = ['quantity1', 'quantity2', 'quantity3', 'finalQuantity'] as const;

interface CountLine extends Record<(typeof counts)[number] | 'initialQuantity' | 'unitPrice', number> {
  product: ({ id: number } & Pieces) | null;
}

const total = (quantities: number[]) => exact(quantities.reduce((sum, quantity) => sum + quantity, 0));

const inPieces = (quantity: number, product: Pieces) => quantityMeant(quantity, piecesInUnit(product));

/**
 * One line for each product: what lies on several shelves is counted on several lines, and compared once. Each of them
 * may expect its own shelf or all that there is; what the warehouse holds (`held`, by product) tells which is meant.
 */
export function oneLineEach<L extends CountLine>(lines: L[], held: Map<number, number>): L[] {
  return [...groupBy(lines, ({ product }) => product!.id).values()].map((own) => {
    const [line] = own;
    if (own.length === 1) return line;
    const added = counts.map((field) => {
      const made = own.filter((one) => one[field] >= 0).map((one) => inPieces(one[field], line.product!));
      return [field, made.length ? total(made) : notCounted];
    });
    const expected = own.map(({ initialQuantity }) => initialQuantity);
    const [all, shelves] = [Math.max(...expected), total(expected)];
    const stock = held.get(line.product!.id) ?? 0;
    return Object.assign(line, Object.fromEntries(added), {
      initialQuantity: Math.abs(shelves - stock) < Math.abs(all - stock) ? shelves : all,
      unitPrice: own.find(({ unitPrice }) => unitPrice > 0)?.unitPrice ?? 0,
    });
  });
}

interface Found {
  product: Pieces | null;
  initialQuantity: number;
  finalQuantity: number;
}

/** How many more were found than expected; null while the line is not counted. */
export function foundBeyond({ product, initialQuantity, finalQuantity }: Found): number | null {
  if (finalQuantity < 0 || !product) return null;
  return quantityDifference(inPieces(finalQuantity, product), initialQuantity, factorCounted(finalQuantity, product));
}

type FilledLine = CountLine & { serialNumbers: string[] };

interface Count {
  dateTime: string | null;
  person: string;
  notes: string;
  project: { id: number } | null;
  items: FilledLine[] | null;
}

/** The fields of a line that people fill in. */
const filled = ['initialQuantity', ...counts, 'unitPrice', 'serialNumbers'] as const;
const partOf = (line: FilledLine) => JSON.stringify(filled.map((field) => line[field]));

/** The parts of a count that several people fill in side by side, as texts: each line by its product, and under 0 the head. */
export function partsOf({ dateTime, person, notes, project, items }: Count): Map<number, string> {
  const lines = (items ?? []).map((line): [number, string] => [line.product!.id, partOf(line)]);
  return new Map([[0, JSON.stringify([dateTime, person, notes, project?.id ?? 0])], ...lines]);
}

/** Whether a part is that of a line on which nobody has counted, or of none. */
export const isUncounted = (part: unknown): boolean => part === '' || /^\[[^,]*(,-1){4},/.test(String(part));

/**
 * The parts that differ from what is known of the count, changed, added or left out, with each of their known texts; an
 * empty one stands for a new line. Known are the parts as they were read and, as nobody knows whether they are stored,
 * those of saves that got no answer.
 */
export function touchedParts(known: Map<number, string>[], now: Map<number, string>): Record<number, string[]> {
  const ids = new Set([...known, now].flatMap((parts) => [...parts.keys()]));
  const touched = [...ids].filter((id) => known.some((parts) => parts.get(id) !== now.get(id)));
  return Object.fromEntries(touched.map((id) => [id, known.map((parts) => parts.get(id) ?? '')]));
}

/**
 * Joins a line that is sent with what others have stored of it, for two may count the same goods. Whoever sends it has
 * touched the fields that differ from what he or she knew; `overwritten` are those among them that hold something else by
 * now. Nobody knows what he or she takes to be gone if others have counted it meanwhile.
 */
export function joinLine<L extends FilledLine & { gone?: boolean }>(sent: L, stored: L, known: unknown[]) {
  const uncounted = { ...sent, ...Object.fromEntries(counts.map((field) => [field, notCounted])) };
  const states = known.map((part) => valuesIn(part || partOf(uncounted)));
  // Who has counted the same as others overwrites nothing.
  const expected = sent.gone ? states : [...states, filled.map((field) => sent[field])];
  const line = { ...sent };
  const overwritten: (number | string[])[] = [];
  filled.forEach((field, place) => {
    const isIn = (one: L) => (values: unknown[]) => JSON.stringify(values[place]) === JSON.stringify(one[field]);
    if (!sent.gone && states.every(isIn(sent))) Object.assign(line, { [field]: stored[field] });
    else if (!expected.some(isIn(stored))) overwritten.push(stored[field]);
  });
  return { line, overwritten };
}

function valuesIn(part: unknown): unknown[] {
  try {
    return [JSON.parse(String(part))].flat();
  } catch {
    return []; // Callers may send any text: it tells nothing of the line.
  }
}
