/** Counts the releases: the server tells the newest one to pages that were opened before an update. */
export const build = 65;
export const version = `2.0.${build}`;
