import { catchError, throwError } from 'rxjs';
import { type HttpRequest, isUnanswered } from './http-request';

/** What the keys of scanned codes write in Latin letters, by the texts that came instead. */
const latin = new Map<string, string>();

/** The letter that a key writes while the keyboard is set to English; of others what they have written. */
export function latinOf(event: KeyboardEvent): string {
  const letter = /^Key([A-Z])$/.exec(event.code)?.[1];
  if (!letter) return event.key;
  return event.shiftKey === event.getModifierState('CapsLock') ? letter.toLowerCase() : letter;
}

export function rememberKeys(text: string, inLatin: string): void {
  if (/[\u0600-\u06ff]/.test(text)) latin.set(text, inLatin);
}

/** A scanned code as its keys write it in Latin letters; any other text as it is. */
export const byKeys = (text: string) => latin.get(text) ?? text;

/**
 * Asks for a scanned code. While the keyboard is set to Persian, a scanner writes "فثش" for "tea". Where nothing has the
 * code of its keys, the text counts as it came: some codes were stored in that way. The user is told of the last failure
 * only.
 */
export function askByKeys<T>(text: string, ask: (code: string) => HttpRequest<T>): HttpRequest<T> {
  const code = latin.get(text);
  if (!code) return ask(text);
  const untold = (failure: unknown) => throwError(() => failure);
  const askAsTyped = (failure: unknown) => (isUnanswered(failure) ? untold(failure) : ask(text).handleError(untold));
  return ask(code).pipe(catchError(askAsTyped));
}
