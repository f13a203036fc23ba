import { randomBytes, randomInt } from 'node:crypto';
import { toLatinDigits } from '../../common/localization/digits';
import type { OpenContext } from '../http/calls';
import { translators } from '../texts';
import type { OneTimeCodes } from './one-time-codes';
import { addressesOf, trustedAddresses, type User, usersOf, waitingAddresses } from './users';

/** Seconds for which a code works that was sent to change something, and for which the client counts down. */
export const codeSeconds = 180;

export const randomDigits = (length: number): string => String(randomInt(10 ** length)).padStart(length, '0');
export const randomKey = (): string => randomBytes(24).toString('base64url');

/** Sends a text by mail or as a message, whichever the address is for. */
export function sendTo({ outbox, language }: OpenContext, address: string, subject: MessageKey, text: string): void {
  const kind = address.includes('@') ? 'email' : 'sms';
  outbox.send({ kind, to: address, subject: translators[language].translate(subject), text });
}

/** What a code is for. Its message says so: somebody else may have asked for it. */
type Purpose = 'Code-For-Address' | 'Code-For-Change' | 'Code-For-Password' | 'Code-For-Sign-In';

export function sendCode(context: OpenContext, address: string, code: string, purpose: Purpose): void {
  const translator = translators[context.language];
  const text = translator.translate('Code-Message', code, translator.translate(purpose));
  // In Latin digits, so that it can be copied.
  sendTo(context, address, 'Code-Message-Subject', toLatinDigits(text));
}

type Notice =
  | 'New-Address-Message'
  | 'Address-Removed-Message'
  | 'Address-Shut-Out-Message'
  | 'New-Password-Message'
  | 'Codes-Ended-Message'
  | 'Address-Opens-Other-Account'
  | 'Address-Not-Confirmed'
  | 'Address-Not-Trusted-Yet';

/** Tells the owner of an account what has changed there. No link goes along, for people must not learn to follow such. */
export function tellOwner(context: OpenContext, addresses: string[], notice: Notice, newAddress = ''): void {
  const text = translators[context.language].translate(notice, newAddress);
  for (const address of addresses) sendTo(context, address, 'Account-Changed', text);
}

/**
 * Tells those who gave an address that it is about to be confirmed for another account: they may sign in with it every
 * day, and often the other account is their own, too.
 */
export function tellNamesakes(context: OpenContext, userId: number, address: string): void {
  const others = usersOf(context.accounts, address).filter(({ id }) => id !== userId);
  for (const other of others) {
    const itsOthers = trustedAddresses(other).filter((one) => one !== address);
    tellOwner(context, itsOthers, 'Address-Opens-Other-Account', address);
  }
}

const countFrom = ({ attempts, request }: OpenContext) => attempts.count(`messages from ${request.ip}`, 30);

/** Messages cost money and patience, and anybody can ask for one to any address. */
export function countMessage(context: OpenContext, address: string): void {
  countFrom(context);
  context.attempts.countOn(`messages to ${address}`, context.request.ip, 5, 10);
}

/** The code of a message has come back, so it was wanted: a whole office may sign in from one place. */
export function takeBackMessage({ attempts, request }: OpenContext): void {
  attempts.takeBack(`messages from ${request.ip}`);
}

/**
 * Takes the code that somebody repeats. Each new code brings new tries, so wrong ones are counted by where they come from,
 * and by whose code is guessed at: more of these, or one stranger could shut the owner out.
 */
export function useCode<T>({ attempts, request }: OpenContext, codes: OneTimeCodes<T>, key: string, code: string): T {
  const [caller, target] = [`guesses from ${request.ip}`, `guesses at ${key}`];
  attempts.count(caller, 15);
  attempts.count(target, 30);
  const data = codes.use(key, code);
  attempts.takeBack(caller);
  attempts.takeBack(target);
  return data;
}

/** By what name the codes sent to a user are counted until one of them comes back. */
export const codesOf = (userId: number): string => `codes of ${userId}`;

/**
 * Sends a code to a user whose password or session has been shown. Each new code brings new tries, so their number is
 * limited; strangers can't use it up. An address that waits until it is trusted is told why no code comes.
 */
export function sendOwnCode(context: OpenContext, user: User, code: string, purpose: Purpose): void {
  countFrom(context);
  context.attempts.count(codesOf(user.id), 5);
  for (const address of addressesOf(context.accounts, user)) sendCode(context, address, code, purpose);
  tellOwner(context, waitingAddresses(user), 'Address-Not-Trusted-Yet');
}
