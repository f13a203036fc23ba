/** An id for something that has none yet. It begins with a letter, as the id of an element in the page must. */
export function newRandomId(): string {
  return `id${crypto.getRandomValues(new Uint32Array(3)).join('')}`;
}
