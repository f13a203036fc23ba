/** The app's version: the server tells the newest one to pages that were opened before an update. */
export const version = '2.0.65';
