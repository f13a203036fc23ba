/** A choice, as long as its list offers it. A list that hasn't come says nothing against it. */
export function stillOffered<T extends { id: number }>(choice: T | null, offered?: readonly T[]): T | null {
  return !offered || offered.some(({ id }) => id === choice?.id) ? choice : null;
}
