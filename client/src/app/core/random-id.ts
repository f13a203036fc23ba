/** Makes an id for something that has none yet. It begins with a letter, as the id of an element in the page must. */
export function newRandomId(): string {
  return `id${crypto.getRandomValues(new Uint32Array(3)).join('')}`;
}

/** The marks that this page has given, with the id of the record that each is for; 0 for a new one. */
const given = new Map<unknown, number>();

/** Takes work that this tab has marked before a reload for the same again. */
export const recognize = ({ id, requestMark }: { id: number; requestMark?: string }) => given.set(requestMark, id);

/**
 * Gives work its mark. It is sent along with each save until one is answered, so that the server does the same thing once,
 * however often it hears of it. A mark that came along from another record or another tab is replaced: a copy, or what is
 * made anew of a deleted record, is never taken for its source. A record that is new says so by an empty state: should the
 * answer to its first save be lost, the next one asks before it overwrites what somebody has changed in it meanwhile.
 */
export function marked<T extends object>(work: T): T & { requestMark: string } {
  const { id = 0, requestMark } = work as { id?: number; requestMark?: string };
  if (given.get(requestMark) === id) return work as T & { requestMark: string };
  const mark = newRandomId();
  given.set(mark, id);
  return Object.assign(work, { requestMark: mark }, !id && { stateMark: '' });
}
