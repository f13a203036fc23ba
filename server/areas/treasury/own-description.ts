import { type Described, ownWordsOf, say, type Words } from '../../../common/own-words';
import { nameIn } from '../../records/former-names';
import type { BookScope } from './money-lines';

/** Whom or what a record names: a contact, an account or a holder of money. */
type Party = { id: number; displayName?: string; name?: string } | null;

/**
 * The description of a record that is about to be saved. A person's own words stay. Those of the system follow when the
 * record names others, but somebody who was only renamed keeps the name of that day.
 */
export function describeRecord<R extends Described>(
  { db, language }: BookScope,
  record: R,
  old: R | null,
  words: Words<R>,
  parties: (record: R) => Party[],
): string {
  const { description } = record;
  const today = (text: string, party: Party) => {
    const name = party?.displayName ?? party?.name;
    return name ? text.replace(nameIn(db, text, { id: party!.id, name }), () => name) : text;
  };
  const own =
    old && description && description === old.description
      ? (ownWordsOf(old, words) ?? ownWordsOf({ ...old, description: parties(old).reduce(today, description) }, words))
      : undefined;
  if (description && !own) return description;
  const now = say(own ?? language, record, words);
  return own && now === say(own, old!, words) ? description : now;
}
