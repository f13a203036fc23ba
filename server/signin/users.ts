import { readFileSync } from 'node:fs';
import type { Database } from '../store/database';

export interface User {
  id: number;
  email: string | null;
  phone: string | null;
  emailConfirmed: number;
  phoneConfirmed: number;
  name: string;
  firstName: string;
  lastName: string;
  passwordHash: string | null;
  privacyPinHash: string | null;
  useOtp: number;
  autoLogout: number;
  image: Uint8Array | null;
  agentCode: string;
  lastLoginAt: string | null;
}

/** By e-mail address or phone number. */
export function findUser(accounts: Database, address: string): User | undefined {
  return accounts.get('SELECT * FROM user WHERE email = ?1 OR phone = ?1', address.trim());
}

export function readUser(accounts: Database, id: number): User {
  return accounts.get<User>('SELECT * FROM user WHERE id = ?', id)!;
}

/** The last part of the version: clients compare it with their own as a number. */
const build = Number(
  JSON.parse(readFileSync(new URL('../../package.json', import.meta.url), 'utf8')).version.split('.')[2],
);

/** The signed-in person, as clients know him or her. */
export function cloudUser(accounts: Database, id: number) {
  const user = readUser(accounts, id);
  return {
    name: user.name,
    profileImage: imageAddress(user.image),
    lastLoginDate: user.lastLoginAt,
    confirmed: user.emailConfirmed === 1 || user.phoneConfirmed === 1,
    mobileRequired: false,
    privacyPinRequired: user.privacyPinHash !== null,
    version: build,
  };
}

/** Pictures of people are small: they travel as their own address, which needs no further request. */
export function imageAddress(image: Uint8Array | null): string {
  return image ? `data:image/jpeg;base64,${Buffer.from(image).toString('base64')}` : '';
}
