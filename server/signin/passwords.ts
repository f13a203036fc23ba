import { hash, verify } from '@node-rs/argon2';

/** Argon2id with a salt of its own; for PINs too. */
export const hashPassword = (password: string): Promise<string> => hash(password);

let nobodysHash: Promise<string> | undefined;

/** Takes as long for an account that does not exist: the time would tell which addresses have one. */
export async function passwordFits(passwordHash: string | null | undefined, password: string): Promise<boolean> {
  nobodysHash ??= hashPassword('');
  const fits = await verify(passwordHash ?? (await nobodysHash), password);
  return fits && !!passwordHash;
}
