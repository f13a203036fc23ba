import { fold } from './fold';
import { persianLetter } from './localization/grouped-figures';

const namesIn = (part: string) => part.split(/[،,]|\s[-–]\s/).map((name) => fold(name.trim()));

/**
 * An address in one line. The parts are given from the country down to the street, as Persian writes them; other
 * languages begin with the street. Its letters say which it is; one with letters of both follows the page, `persian` or
 * not. Many type the city with the street too: what a later part names isn't repeated.
 */
export function addressLine(persian: boolean, ...parts: (string | undefined)[]): string {
  const named = parts.map((part) => namesIn(part ?? ''));
  const given = parts.filter(
    (part, place) => part && !named.slice(place + 1).some((names) => names.includes(fold(part.trim()))),
  );
  const isPersian = (part = '') => persianLetter.test(part);
  return (persian ? given.some(isPersian) : given.every(isPersian)) ? given.join('، ') : given.reverse().join(', ');
}
