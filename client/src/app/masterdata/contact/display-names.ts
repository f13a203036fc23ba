/*
 * Combines trimmed name parts into suggestions, company first; the last step drops blanks and
 * repeats but keeps the order.
 */
import type { Contact } from '@core/models/contact';

type Names = Pick<Contact, 'company' | 'title' | 'firstName' | 'lastName'>;

/** The names that a contact might have, from the parts of its name. */
export function displayNames(names: Names, rtl: boolean): string[] {
  const [company, title, first, last] = [names.company, names.title, names.firstName, names.lastName].map((part) =>
    (part ?? '').trim(),
  );
  // One missing part empties the whole name: without a title, 'Y' gives '' here and not ' Y'.
  const join = (between: string, ...parts: string[]) => (parts.includes('') ? '' : parts.join(between));
  const person = [join(' ', title, last), join(' ', title, first, last), join(' ', first, last), last];
  const all = [
    company,
    ...person.map((name) => join(' - ', company, name)),
    ...person,
    join(rtl ? '، ' : ', ', last, first),
  ];
  return [...new Set(all)].filter((name) => name);
}
