import type { Language } from './texts';

const otherDigit = /[۰-۹٠-٩]/g;
const latinDigit = /[0-9]/;
const latinLetter = /[\p{Script=Latin}\u200e]/u;
/** What ends a run of Latin words: another script with its punctuation, or a new line. */
const ends = '\\p{Script=Arabic}\\p{C}،؛؟«»';
const endsLatin = new RegExp(`[${ends}]`, 'u');
const startsLatin = new RegExp(`^[0-9][^\\p{L}${ends}]*[\\p{Script=Latin}\u200e]`, 'u');

/** Every Persian or Arabic digit as the Latin one, whatever surrounds it: the form of all stored values. */
export function toLatinDigits(text: string): string {
  return text.replace(otherDigit, (digit) => String(digit.charCodeAt(0) & 15));
}

/** The number that a text spells, written in either language whatever the page speaks; null for any other text. */
export function parseNumber(text: string): number | null {
  const number = toLatinDigits(text)
    .replace(/[\u200e\u200f\s,٬،]/g, '')
    .replace('٫', '.')
    .replace('−', '-');
  return /^[-+]?(\d+\.?\d*|\.\d+)$/.test(number) ? Number(number) : null;
}

/**
 * Whether a text is a long number as a narrow column of a spreadsheet shows it, such as "3.56789E+14": its last digits are
 * lost, so it is no code or number of anything.
 */
export const isCutShort = (text: string): boolean => /^\d([.٫]\d+)?E\+\d+$/i.test(toLatinDigits(text));

/** Every Latin digit as the language writes it. */
export function toLocalDigits(text: string, language: Language): string {
  return language === 'en' ? text : text.replace(/[0-9]/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'[Number(digit)]);
}

/**
 * A text with the digits of the language, except in Latin words and what follows them ("A4", "3RU1126", "Win 11, 24")
 * and in numeric character references. Tags are no words.
 */
export function convertDigits(text: string, language: Language): string {
  if (language === 'en' || !latinDigit.test(text)) return text;
  if (!text.includes('&') && !latinLetter.test(text)) return toLocalDigits(text, language);
  let latin = startsLatin.test(text);
  return text.replace(/[0-9]+(?:[.,/×-][0-9]+)*[/-]?[a-zA-Z]|&#\d+;|<\/?[a-z]+>|[^]/g, (part) => {
    if (/^[0-9]./.test(part)) latin = true;
    if (part.length > 1) return part;
    if (latinDigit.test(part)) return latin ? part : toLocalDigits(part, language);
    if (latinLetter.test(part)) latin = true;
    else if (endsLatin.test(part)) latin = false;
    return part;
  });
}
