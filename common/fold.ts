/** Persian letters in the order of the alphabet, which differs from the order of their codes. */
const alphabet = 'آاءبپتثجچحخدذرزژسشصضطظعغفقکگلمنوهی';

const folded = new Map<string, string>();
// Letters are renumbered into a row of their own, so that a plain comparison of codes sorts by the alphabet.
[...alphabet].forEach((letter, place) => folded.set(letter, String.fromCharCode(0xe000 + place)));
const same: Record<string, string> = { ي: 'ی', ى: 'ی', ئ: 'ی', ك: 'ک', ة: 'ه', ۀ: 'ه', أ: 'ا', إ: 'ا', ؤ: 'و' };
for (const [letter, base] of Object.entries(same)) folded.set(letter, folded.get(base)!);
for (let digit = 0; digit < 10; digit++) {
  folded.set(String.fromCharCode(0x6f0 + digit), String(digit));
  folded.set(String.fromCharCode(0x660 + digit), String(digit));
}
// Marks that people leave out when they search: half-space, direction, stretching and vowel signs.
for (const mark of '\u200c\u200d\u200e\u200f\u2066\u2067\u2068\u2069\u0640\u064b\u064c\u064d\u064e\u064f\u0650\u0651\u0652\u0654') {
  folded.set(mark, '');
}

/**
 * The form in which texts are compared and sorted: small letters, one yeh and one kaf, Latin digits.
 * Both sides of a comparison must be folded; the result is not for reading.
 */
export function fold(text: string): string {
  let result = '';
  for (const letter of text.toLowerCase()) result += folded.get(letter) ?? letter;
  return result;
}

const [madda, alef] = ['آ', 'ا'].map(fold);

/**
 * The form in which a part of a text is sought. Names with "آ" stand before those with "ا" in lists, but whoever seeks
 * them types either.
 */
export const foldToSeek = (text: string): string => fold(text).replaceAll(madda, alef);

/** SQL: a stored folded text in that form. */
export const toSeekSql = (folded: string): string => `replace(${folded}, '${madda}', '${alef}')`;

/** The words of a search. Others may have written a space where somebody types a half-space. */
export const wordsOf = (text: string): string[] => text.trim().split(/[\s\u200c]+/);
