/**
 * A value to print, before it is put into a language. A bare text is what somebody typed, and wraps. Codes, numbers,
 * amounts and dates shrink to fit.
 */
export type Value =
  | string
  | null
  | undefined
  | { message: Message | null | undefined }
  /** Codes, numbers of records, phone numbers: text in a spreadsheet, left to right on paper. */
  | { code: string | number | null | undefined }
  /** A day, or a date as on the wire; with `format` also its time. */
  | { date: string | Date | null | undefined; format?: string }
  /** In the business's currency unless another is named. */
  | { amount: number | null | undefined; currency?: string }
  | { number: number | null | undefined }
  | { flag: boolean | null | undefined };

/** A reference is a code, which gets smaller but is never broken; one of several words is a text, which may wrap. */
export const referenceValue = (reference: string) => (/\s/.test(reference) ? reference : { code: reference });

export const isFigure = (value: Value) =>
  typeof value === 'object' && value !== null && !('message' in value) && !('flag' in value);
