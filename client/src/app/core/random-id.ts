/** Makes an id for something that has none yet. It begins with a letter, as the id of an element in the page must. */
export function newRandomId(): string {
  return `id${crypto.getRandomValues(new Uint32Array(3)).join('')}`;
}

/**
 * Gives new work its mark. It is sent along with each save until one is answered, so that the server does the same thing
 * once, however often it hears of it. A record that was never stored says so by an empty state: should the answer to its
 * first save be lost, the next one asks before it overwrites what somebody has changed in it meanwhile.
 */
export function marked<T extends object>(work: T): T & { requestMark: string } {
  const {
    id,
    requestMark = newRandomId(),
    stateMark,
  } = work as { id?: number; requestMark?: string; stateMark?: string };
  return Object.assign(work, { requestMark }, !id && { stateMark: stateMark ?? '' });
}
