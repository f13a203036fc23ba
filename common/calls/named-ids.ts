const one = ['id', 'checkId'];
const merged = ['mainId', 'accountId', 'mainContactId', 'contactsId'];

/** Whether a member of a body holds ids of the records that the call is about. Others are named beside them, as partners. */
export const namesIds = (member: string): boolean => ['idList', ...one, ...merged].includes(member);

/**
 * The ids of the records that a call is about, where a list or a page has handed them over: at the end of its path, as its
 * whole body, or in members such as `idList`. A record that is sent as a whole says by its own
 * `stateMark` how old it is.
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
