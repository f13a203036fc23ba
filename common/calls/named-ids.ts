/**
 * The ids of the records that a call is about, where a list or a page has handed them over: at the end of its path, as its
 * whole body, in `idList`, or as the one `id`. A record that is sent as a whole says by its own `stateMark` how old it is.
 */
export function namedIds(path: string, body: unknown): number[] {
  const id = /\/(\d+)$/.exec(path)?.[1];
  if (id) return [Number(id)];
  if (typeof body !== 'object' || !body) return [];
  const { idList, checkId, id: one = checkId, stateMark } = body as Record<string, unknown>;
  const list = Array.isArray(body) ? body : (idList ?? (one && stateMark === undefined ? [one] : []));
  return Array.isArray(list) && list.every(Number.isInteger) ? (list as number[]) : [];
}
