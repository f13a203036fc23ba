import { toLatinDigits } from './localization/digits';

/** The digits of a mobile number, whole or still being typed, as it is dialed in Iran: without the country's +98. */
export const dialedInIran = (digits: string): string => digits.replace(/^(00)?98(?=9)/, '0');

/**
 * A mail address or phone number in the one form in which it is stored. Copied ones bring invisible marks of their direction
 * along.
 */
export function addressOf(text: string): string {
  const address = toLatinDigits(text.replace(/\p{Cf}/gu, '').trim()).toLowerCase();
  const number = address.replace(/[\s()+-]/g, '');
  const mobile = dialedInIran(number);
  if (/^09\d{9}$/.test(mobile)) return mobile;
  return /^\d+$/.test(number) ? number : address;
}
