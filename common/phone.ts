import { toLatinDigits } from './localization/digits';

/** The digits of a mobile number, whole or still being typed, as it is dialed in Iran: without the country's +98. */
export const dialedInIran = (digits: string): string => digits.replace(/^(00)?98(?=9)/, '0');

/** A code or address without the invisible marks of its direction, which copied ones bring along. */
export const withoutMarks = (text: string): string => text.replace(/\p{Cf}/gu, '');

/** Whether a field holds phone numbers, be it of the record or of a linked one. */
export const holdsPhone = (field: string): boolean => /(^|\.)(mobile|phone|fax)$/i.test(field);

/**
 * A text as it is compared in a field. Everybody writes phone numbers in another way: there only what is dialed counts, of a
 * whole number or a part.
 */
export function comparedIn(field: string, text: string): string {
  if (!holdsPhone(field)) return text;
  const number = toLatinDigits(withoutMarks(text)).replace(/[\s()./-]/g, '');
  return number.replace(/^(\+|00)980?|^98(?=9\d{9}$)/, '0').replace(/\+/g, '') || text;
}

/** The mobiles of Iran in a text that has several and nothing else, whatever stands between them; empty for any other. */
export function severalMobiles(text: string): string[] {
  const digits = toLatinDigits(text).replace(/\D/g, '');
  return /^((0|(00)?98)9\d{9}){2,}$/.test(digits) ? digits.match(/(0|(00)?98)9\d{9}/g)!.map(dialedInIran) : [];
}

/** A mail address or phone number in the one form in which it is stored. */
export function addressOf(text: string): string {
  const address = toLatinDigits(withoutMarks(text).trim()).toLowerCase();
  const number = address.replace(/[\s()+-]/g, '');
  const mobile = dialedInIran(number);
  if (/^09\d{9}$/.test(mobile)) return mobile;
  return /^\d+$/.test(number) ? number : address;
}
