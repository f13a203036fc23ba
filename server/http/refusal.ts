import { madeText } from '../../common/localization/message';

/**
 * An answer that says no. The client reads status and text: 400 and 404 show the text (a message key or a sentence),
 * 401 with "Object-Access-Denied" means "signed in, not allowed", every other 401 leads to the login page, and 499
 * means "too many requests".
 */
export class Refusal extends Error {
  constructor(
    readonly text: Message,
    readonly status: 400 | 401 | 404 | 499 = 400,
  ) {
    super(text);
  }
}

/** Refuses when there is a fault to tell; the rules answer null when all is well. */
export function refuse(fault: Message | null | undefined | false | 0): void {
  if (fault) throw new Refusal(fault);
}

export function notFound(text: Message): Refusal {
  return new Refusal(text, 404);
}

export function notAllowed(): Refusal {
  return new Refusal(madeText('Object-Access-Denied'), 401);
}

/** A key with two hyphens, between which a row's place stands. */
export type RowKey = Extract<MessageKey, `${string}--${string}`>;

/** "Transaction--Invalid-Account" of the third row is told as "Transaction-2-Invalid-Account". */
export const rowFault = (key: RowKey, row: number) => madeText(key.replace('--', `-${row}-`));
