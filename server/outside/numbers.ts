import { bareNumber, iranianBanks, readIban } from '../../common/banks';
import { malformed } from './declined';

// The numbers of banks and registries: each function answers the bare form of a typed number, or declines it.

const digitsIn = (text: string) => [...text].map(Number);

export function numberLike(pattern: RegExp, text: string, label: MessageKey): string {
  const number = bareNumber(text);
  if (!pattern.test(number)) throw malformed(label);
  return number;
}

export const accountNumber = (text: string) => numberLike(/^\d{1,19}$/, text, 'Account-Number');
export const mobileNumber = (text: string) => numberLike(/^09\d{9}$/, text, 'Mobile');

export function ibanParts(text: string) {
  const parts = readIban(text);
  if (!parts) throw malformed('IBAN');
  return parts;
}

/** Adds to nine digits the tenth, which checks them. */
export function withNationalDigit(number: string): string {
  const rest = digitsIn(number).reduce((sum, digit, place) => sum + digit * (10 - place), 0) % 11;
  return `${number}${rest < 2 ? rest : 11 - rest}`;
}

export function nationalCode(text: string): string {
  const code = numberLike(/^\d{10}$/, text, 'National-Code2');
  if (withNationalDigit(code.slice(0, -1)) !== code) throw malformed('National-Code2');
  return code;
}

/** Adds to fifteen digits the sixteenth, which checks them. */
export function withCardDigit(number: string): string {
  const weighed = digitsIn(number).map((digit, place) => (place % 2 ? digit : digit * 2 - (digit > 4 ? 9 : 0)));
  return `${number}${(weighed.reduce((sum, one) => sum + one) * 9) % 10}`;
}

export function cardNumber(text: string): string {
  const card = numberLike(/^\d{16}$/, text, 'Card-Number');
  if (withCardDigit(card.slice(0, -1)) !== card) throw malformed('Card-Number');
  return card;
}

export const bankOfCard = (card: string) => iranianBanks.find(({ cards }) => card.startsWith(cards));

/** Adds the check digit with which the ids of bills end. */
export function withBillDigit(number: string): string {
  const weighed = digitsIn(number).reverse();
  const rest = weighed.reduce((sum, digit, place) => sum + digit * (2 + (place % 6)), 0) % 11;
  return `${number}${rest < 2 ? 0 : 11 - rest}`;
}
