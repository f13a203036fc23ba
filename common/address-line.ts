/** Given from the country down to the street, as Persian writes it; other languages begin with the street. */
export function addressLine(persian: boolean, ...parts: (string | undefined)[]): string {
  const given = parts.filter((part) => part);
  return persian ? given.join('، ') : given.reverse().join(', ');
}
