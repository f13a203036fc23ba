/** The members of bodies that hold ids of the records that a call is about. Other records are only named beside them. */
const members = ['idList', 'id', 'checkId', 'mainId', 'accountId', 'mainContactId', 'contactsId'];
export const namesIds = (member: string): boolean => members.includes(member);

/**
 * The ids of the records that a call is about, where a list or a page has handed them over: at the end of its path, as its
 * whole body, or in one of these members. A record that is sent as a whole says by its own `stateMark` how old it is.
 */
export function namedIds(path: string, body: unknown): number[] {
  const id = /\/(\d+)$/.exec(path)?.[1];
  if (id) return [Number(id)];
  if (typeof body !== 'object' || !body || 'stateMark' in body) return [];
  const named = Array.isArray(body)
    ? body
    : Object.entries(body).flatMap(([name, value]) => (namesIds(name) ? value : []));
  return named.every(Number.isInteger) ? (named as number[]).filter((one) => one > 0) : [];
}
