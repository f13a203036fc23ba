/** Makes an id for something that has none yet. It begins with a letter, as the id of an element in the page must. */
export function newRandomId(): string {
  return `id${crypto.getRandomValues(new Uint32Array(3)).join('')}`;
}

/**
 * Gives new work its mark. It is sent along with each save until one is answered, so that the server does the same thing
 * once, however often it hears of it.
 */
export const marked = <T extends object>(work: T): T & { requestMark: string } =>
  Object.assign(work, { requestMark: (work as { requestMark?: string }).requestMark ?? newRandomId() });
