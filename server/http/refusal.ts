/**
 * An answer that says no. The client reads status and text: 400 and 404 show the text (a message key or a sentence),
 * 401 with "Object-Access-Denied" means "signed in, not allowed", every other 401 leads to the login page, and 499
 * means "too many requests".
 */
export class Refusal extends Error {
  constructor(
    readonly text: string,
    readonly status: 400 | 401 | 404 | 499 = 400,
  ) {
    super(text);
  }
}

/** Refuses when there is a fault to tell; the rules answer null when all is well. */
export function refuse(fault: string | null | undefined | false | 0): void {
  if (fault) throw new Refusal(fault);
}

export function notFound(text: string): Refusal {
  return new Refusal(text, 404);
}

export function notAllowed(): Refusal {
  return new Refusal('Object-Access-Denied', 401);
}
