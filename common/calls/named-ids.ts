/**
 * The ids of the records that a call is about, where a list has handed them over: at the end of its path, as its whole
 * body, or in `idList`.
 */
export function namedIds(path: string, body: unknown): number[] {
  const id = /\/(\d+)$/.exec(path)?.[1];
  if (id) return [Number(id)];
  const list: unknown = Array.isArray(body) ? body : (body as { idList?: unknown } | null)?.idList;
  return Array.isArray(list) && list.every(Number.isInteger) ? (list as number[]) : [];
}
