/** Where in its year a document stands. Reports leave out what comes before or after their point of view. */
export enum Stage {
  Opening,
  Ordinary,
  /** Revenues and expenses are carried to the result. */
  ClosingTemporaryAccounts,
  /** What remains is carried to the next year. */
  ClosingPermanentAccounts,
}
