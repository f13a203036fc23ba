import { toLatinDigits } from '../../common/localization/digits';
import type { Language } from '../http/calls';
import { textOf } from '../records/faults';

/** Words of the system's own in what a record books. `post` has them said in the language of the document. */
export type OwnWords = (language: Language) => string;

/** A text by its key. Like all data it holds Latin digits. */
export const ownWords =
  (key: Message, ...values: (string | number)[]): OwnWords =>
  (language) =>
    toLatinDigits(textOf(language, key, ...values));

/** Puts such words among others: phrase`${title} ${number}`. */
export const phrase =
  (texts: TemplateStringsArray, ...parts: (string | number | OwnWords)[]): OwnWords =>
  (language) =>
    String.raw({ raw: texts }, ...parts.map((part) => (typeof part === 'function' ? part(language) : part)));

export const say = (text: string | OwnWords, language: Language) =>
  typeof text === 'function' ? text(language) : text;

/** Each word of a text with the one before it. */
const pairsIn = (text: string) => text.split(' ').map((word, place, words) => `${words[place - 1] ?? ''} ${word}`);

/**
 * The language in which a document goes on whose `written` texts are there: that in which more of its new words stand
 * among them, whoever saves its record. Where that doesn't tell it, it is the saver's.
 */
export function languageOf(
  written: () => { description: string }[],
  entries: { description?: string | OwnWords }[],
  savers: Language = 'fa',
): Language {
  const own = entries.flatMap(({ description }) => (typeof description === 'function' ? description : []));
  if (own.length === 0) return savers;
  const known = new Set(written().flatMap(({ description }) => pairsIn(description)));
  const countKnown = (language: Language) =>
    own.flatMap((words) => pairsIn(words(language))).filter((pair) => known.has(pair)).length;
  const other = savers === 'fa' ? 'en' : 'fa';
  return countKnown(other) > countKnown(savers) ? other : savers;
}
