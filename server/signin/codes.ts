import { randomBytes, randomInt } from 'node:crypto';
import { toLatinDigits } from '../../common/localization/digits';
import type { OpenContext } from '../http/calls';
import { translators } from '../texts';
import { addressesOf, type User } from './users';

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

/** Messages cost money and patience, and anybody can ask for one to any address. */
export function countMessage({ attempts, request }: OpenContext, address: string): void {
  attempts.count(`messages from ${request.ip}`, 30);
  attempts.countOn(`messages to ${address}`, request.ip, 5, 10);
}

/**
 * Sends a code to a user whose password or session has been shown. Each new code brings new tries, so their number is
 * limited; strangers can't use it up.
 */
export function sendOwnCode(context: OpenContext, user: User, code: string): void {
  context.attempts.count(`messages from ${context.request.ip}`, 30);
  context.attempts.count(`codes of ${user.id}`, 5);
  for (const address of addressesOf(context.accounts, user)) sendCode(context, address, code);
}
