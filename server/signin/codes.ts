import { randomBytes, randomInt } from 'node:crypto';
import { toLatinDigits } from '../../common/localization/digits';
import type { OpenContext } from '../http/calls';
import { translators } from '../texts';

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
