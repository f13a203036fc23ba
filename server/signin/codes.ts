import { randomBytes, randomInt } from 'node:crypto';
import { toLatinDigits } from '../../common/localization/digits';
import type { OpenContext } from '../http/calls';
import { publicAddress } from '../http/own-address';
import { translators } from '../texts';
import { addressesOf, type User } from './users';

/** Seconds for which a code works that was sent to change something, and for which the client counts down. */
export const codeSeconds = 180;

export const randomDigits = (length: number): string => String(randomInt(10 ** length)).padStart(length, '0');
export const randomKey = (): string => randomBytes(24).toString('base64url');

/** Sends a text by mail or as a message, whichever the address is for. */
export function sendTo({ outbox, language }: OpenContext, address: string, subject: MessageKey, text: string): void {
  const kind = address.includes('@') ? 'email' : 'sms';
  outbox.send({ kind, to: address, subject: translators[language].translate(subject), text });
}

export function sendCode(context: OpenContext, address: string, code: string): void {
  const text = translators[context.language].translate('Code-Message', code);
  // In Latin digits, so that it can be copied.
  sendTo(context, address, 'Code-Message-Subject', toLatinDigits(text));
}

/** Tells the owner of an account of another way into it, and how to shut that if it is a stranger's. */
export function warn(
  context: OpenContext,
  addresses: string[],
  text: 'New-Address-Message' | 'New-Password-Message',
  newAddress = '',
): void {
  const page = publicAddress(context.request, 'u/forgot-password');
  const warning = translators[context.language].translate(text, page, newAddress);
  for (const address of addresses) sendTo(context, address, 'Account-Changed', warning);
}

/** Tells whoever waits for a code at an address that is not trusted yet why none comes. */
export function sayItWaits(context: OpenContext, address: string): void {
  const text = translators[context.language].translate('Address-Not-Trusted-Yet');
  sendTo(context, address, 'Code-Message-Subject', text);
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
