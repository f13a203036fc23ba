/**
 * An address in one line. The parts are given from the country down to the street, as Persian writes them; other
 * languages begin with the street.
 */
export function addressLine(persian: boolean, ...parts: (string | undefined)[]): string {
  const given = parts.filter((part) => part);
  return persian ? given.join('، ') : given.reverse().join(', ');
}
