/**
 * An outside party says no. That is its answer, not a failure of the call. It consists of a message key, and what fills
 * it.
 */
export class Declined extends Error {
  constructor(
    readonly key: Message,
    readonly about: Message = '',
  ) {
    super(key);
  }
}

/** The refusal of a value that isn't well-formed; `label` names its field. */
export const malformed = (label: MessageKey) => new Declined('Validation-Custom', label);
