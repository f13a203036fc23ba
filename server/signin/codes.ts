import { randomBytes, randomInt } from 'node:crypto';
import { toLatinDigits } from '../../common/localization/digits';
import type { OpenContext } from '../http/calls';
import { translators } from '../texts';
import { OneTimeCodes } from './one-time-codes';

const tries = 5;

/** Codes that are on their way to people, by what they are for. */
export class Codes {
  /** By the key that the first step of signing in answered. */
  readonly login = new OneTimeCodes<{ userId: number; passwordHash: string | null }>(tries);
  /** By address, whether an account has it or not: the answers must not tell. */
  readonly reset = new OneTimeCodes<{ userId: number | undefined }>(tries);
  /** By user: who repeats it can read the address's mail or messages. */
  readonly email = new OneTimeCodes<{ address: string }>(tries);
  readonly phone = new OneTimeCodes<{ address: string }>(tries);
  /** By user: allows to change a confirmed address. */
  readonly change = new OneTimeCodes(tries);
  /** By user: the proof that the change code was right; it serves for several saves. */
  readonly changeKeys = new OneTimeCodes<{ sessionId: number }>(tries);
}

/** Seconds for which a code works that was sent to change something, and for which the client counts down. */
export const codeSeconds = 180;

export const randomDigits = (length: number): string => String(randomInt(10 ** length)).padStart(length, '0');
export const randomKey = (): string => randomBytes(24).toString('base64url');

export function sendCode({ outbox, language }: OpenContext, address: string, code: string): void {
  const translator = translators[language];
  outbox.send({
    kind: address.includes('@') ? 'email' : 'sms',
    to: address,
    subject: translator.translate('Code-Message-Subject'),
    // In Latin digits, so that it can be copied.
    text: toLatinDigits(translator.translate('Code-Message', code)),
  });
}

/** Messages cost money and patience. */
export function countMessage({ attempts, request }: OpenContext, address: string): void {
  attempts.count(`messages from ${request.ip}`, 30);
  attempts.count(`messages to ${address}`, 5);
}
