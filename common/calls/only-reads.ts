/**
 * Whether a POST only counts or checks something. Its answer shows nobody what became of a lost request. An inquiry is paid
 * for, so it changes something, too.
 */
export const onlyChecks = (path: string): boolean => /^(?!inquiry\/).*(\/check[A-Z]|Count$)/.test(path);

/**
 * Whether a POST only reads, by its path. Without an answer to any other, nobody knows whether it has been done, so a path
 * of an unusual name counts as a change.
 */
export const onlyReads = (path: string): boolean =>
  onlyChecks(path) ||
  /^(print|export|search)\/|^report\/(?!set)/.test(path) ||
  /\/((active|selective|items|message|inventory)?list|find|get(?!\w*(key|url)$))/i.test(path);
