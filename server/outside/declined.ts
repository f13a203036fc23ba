/** An outside party says no. That is its answer, not a failure of the call: a message key, and what fills it. */
export class Declined extends Error {
  constructor(
    readonly key: string,
    /** A message key as well. */
    readonly about = '',
  ) {
    super(key);
  }
}

/** What was sent under that label is not well-formed. */
export const malformed = (label: string) => new Declined('Validation-Custom', label);
