import type { HttpRequest } from './http-request';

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

/**
 * Asks for a scanned code. While the keyboard is set to Persian, a scanner writes "فثش" for "tea". Where nothing has the
 * code of its keys, the text counts as it came: some barcodes were scanned in that way. The user is told of the failure of
 * `askAsTyped` only.
 */
export function askByKeys<T>(
  text: string,
  ask: (code: string) => HttpRequest<T>,
  askAsTyped = () => ask(text),
): HttpRequest<T> {
  const code = latin.get(text);
  return code ? ask(code).handleError(askAsTyped) : askAsTyped();
}
