import { readFileSync, statSync, writeFileSync } from 'node:fs';

/** The secret in a file of its own, if there is one: a power cut may have left the file empty. */
export const storedSecret = (file: string): Buffer | null =>
  statSync(file, { throwIfNoEntry: false })?.size ? readFileSync(file) : null;

/** Keeps a secret that only this machine's user may read; it is on the disk when this returns. */
export function keepSecret<T extends string | Buffer>(file: string, secret: T): T {
  writeFileSync(file, secret, { mode: 0o600, flush: true });
  return secret;
}
