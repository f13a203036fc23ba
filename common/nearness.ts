import { fieldValue, type Sought } from './filter';
import { foldToSeek, wordsOf } from './fold';

/** The text of a search as it is compared: zeros before a code don't matter. */
export function soughtWords(text: string): { code: string; whole: string; words: string[] } {
  const whole = foldToSeek(text).trim();
  return { code: whole.replace(/^0+(?=.)/, ''), whole, words: wordsOf(text).map(foldToSeek) };
}

/**
 * A test for texts that hold every typed word. So a name with a half-space is found by who types a space instead. An
 * empty search fits all.
 */
export function holding(typed: string): (text: string) => boolean {
  const { words } = soughtWords(typed);
  return (text) => {
    const folded = foldToSeek(text);
    return words.every((word) => folded.includes(word));
  };
}

/** In how many ways a name may fit a text. */
const namesFit = 3;

/**
 * The distance of a row from what was typed; the server's SQL reckons the same. First comes the row that bears the code,
 * then the whole name, then names that begin so, then those in which each typed word begins one, and last what merely holds
 * the text somewhere.
 */
export function nearness(row: unknown, { text, codes, name }: Sought): number {
  const { code, whole, words } = soughtWords(text);
  const read = (field: string) => foldToSeek(String(fieldValue(row, field) ?? ''));
  const place = codes.findIndex((field) => {
    const stored = read(field);
    return stored.replace(/^0+/, '') === code || `;${stored.replaceAll(' ', '')};`.includes(`;${whole};`);
  });
  if (place >= 0) return place;
  const named = name ? ` ${read(name)}` : '';
  const fits = [
    named.trim() === whole,
    named.startsWith(` ${whole}`),
    words.every((word) => named.includes(` ${word}`)),
  ].indexOf(true);
  return codes.length + (fits < 0 ? namesFit : fits);
}

/** Whether a row is more than one that merely holds the text somewhere. */
export const isNear = (row: unknown, sought: Sought): boolean => nearness(row, sought) < sought.codes.length + namesFit;

/** Puts the nearest rows first; equally near ones stay in their order. */
export function nearestFirst<T>(rows: T[], sought: Sought | null | undefined): T[] {
  if (!sought) return rows;
  const measured = rows.map((row) => ({ row, distance: nearness(row, sought) }));
  return measured.sort((a, b) => a.distance - b.distance).map(({ row }) => row);
}
