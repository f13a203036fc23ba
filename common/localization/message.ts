import type { messages } from '../texts/messages';
import type { areas } from './all-texts';

type KeyOf<T> = T extends unknown ? keyof T : never;

// Most files speak of texts: they know these two without an import, as they do `string`.
declare global {
  /** Names a text of `common/texts/`. */
  type MessageKey = KeyOf<(typeof areas)[number] | typeof messages>;

  /** What is shown: a key, or a text that was made at run time. */
  type Message = MessageKey | MadeText | '' | '#';
}

/** Stands where a key could: a name that somebody gave, words or a key put together, a sign for the client. */
export type MadeText = string & { readonly made: true };
export const madeText = (text: string) => text as MadeText;

/** A name that people gave, where keys are translated: the sign at its end, which nobody sees, tells it from a key. */
export const givenName = (name: string) => madeText(`${name}\u200c`);

/** A shown text without that sign, where other programs look it up by its letters. */
export const withoutSign = (shown: string) => shown.replace(/\u200c$/, '');

/**
 * The type of a parameter that takes any text that is made at run time, but none that is written in the code, for that
 * must be a key. A template with gaps passes: a record by such names needs no member, one by a written name does.
 */
export type NoLiteral<T extends string> = Record<never, 1> extends Record<T, 1> ? T : never;
