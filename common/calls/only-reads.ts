/**
 * Whether a POST only reads, by its path. Without an answer to any other, nobody knows whether it has been done, so a path
 * of an unusual name counts as a change.
 */
export const onlyReads = (path: string): boolean =>
  /^(print|export|search)\/|^report\/(?!set)/.test(path) ||
  /\/((active|selective|items|message|inventory)?list|find|get(?!\w*(key|url)$))/i.test(path);
