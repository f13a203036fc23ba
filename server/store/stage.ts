/** The place of a document in its year. Reports leave out what comes before or after their point of view. */
export enum Stage {
  Opening,
  Ordinary,
  /** The document carries revenues and expenses to the result. */
  ClosingTemporaryAccounts,
  /** The document carries the remaining balances to the next year. */
  ClosingPermanentAccounts,
}
