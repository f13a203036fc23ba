/** An outside party says no. That is its answer, not a failure of the call: a message key, and what fills it. */
export class Declined extends Error {
  constructor(
    readonly key: Message,
    readonly about: Message = '',
  ) {
    super(key);
  }
}

/** What was sent under that label is not well-formed. */
export const malformed = (label: MessageKey) => new Declined('Validation-Custom', label);
