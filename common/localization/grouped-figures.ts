/** The signs by which a text keeps its own direction, whatever surrounds it; the last one ends them all. */
export const isolate = { leftToRight: '\u2066', rightToLeft: '\u2067', end: '\u2069' };

export const isolated = (text: string, rtl = false) =>
  (rtl ? isolate.rightToLeft : isolate.leftToRight) + text + isolate.end;

const persian = String.raw`\u0621-\u064a\u066e-\u06d3`;
export const persianLetter = new RegExp(`[${persian}]`);

const digit = '[0-9۰-۹]';
const joint = '[-+±~*×_/.,:٫٬]';
/** One sign for a fraction, such as "½". */
const fraction = '[¼-¾⅐-⅞]';
/** A card number, an IBAN, or a phone number with its country or area. */
const groups = [
  `${digit}{4}(?:[ -]${digit}{4}){3}`,
  `[A-Z]{2}${digit}{2}(?:[ -]${digit}+){3,}`,
  String.raw`\+${digit}+(?:[ -]${digit}+)+`,
  `[0۰]${digit}{2,4}(?:[ -]${digit}+)+`,
].join('|');
const parts = (sign: string) => `(?:${sign}+${fraction}?|${fraction})`;
/**
 * A word such as "6204-2RS", "1-425" or "2½×1¼", without Persian letters. Behind a Latin word it keeps its order by itself.
 */
const code = `(?<![${persian}][-/_.]|[A-Za-z][^${persian}\\n]*)${parts(digit)}(?:${joint}${parts(`(?:${digit}|[A-Za-z])`)})+`;
const mixed = `${digit}+${fraction}`;
// Lists have thousands of texts: a glance at the first letter spares most places the longer looks.
const inOrder = new RegExp(
  String.raw`(?=[+A-Z\d۰-۹¼-¾⅐-⅞])(?<![\p{L}\p{N}]|[A-Za-z\d]${joint})(?:(${groups})|${code}|${mixed})(?!${joint}?[\p{L}\p{N}])`,
  'gu',
);

/** Such a number by itself. */
export const groupedNumber = new RegExp(String.raw`(?<![\p{L}\p{N}])(?:${groups})(?![\p{L}\p{N}])`, 'gu');

/**
 * Joins the groups of such numbers in a text that somebody edits: a space that doesn't break keeps them in their order, and
 * takes no more place than the one before.
 */
export const joinGroups = (text: string) =>
  persianLetter.test(text) ? text.replace(groupedNumber, (number) => number.replaceAll(' ', '\u00a0')) : text;

/** The end of a company's name, whose dot is part of it wherever it stands. */
const companyEnd = /\b(?:Bros|Co|Corp|Inc|Ltd)\.(?![A-Za-z\d])/g;
/** Latin words in brackets behind others, with which they go: a line that breaks among them loses sight of the first bracket. */
const aside = `[^()${persian}\\n]*`;
const latinAside = new RegExp(String.raw`\((?<=[A-Za-z][^${persian}\n]*\()${aside}[A-Za-z]${aside}\)`, 'g');
const endsWithSign = /[.!?+*#…]$/;
/**
 * Whether a text is a Latin name such as "Avand Co.", or ends with one behind a dash. A Persian text around it would put
 * its last sign first.
 */
function endsWithLatinName(text: string): boolean {
  if (!endsWithSign.test(text)) return false;
  const name = text.slice(text.lastIndexOf(' - ') + 1);
  return /[A-Za-z]/.test(name) && !persianLetter.test(name);
}

/**
 * Keeps the groups of such numbers, the parts of such codes and the last sign of such names in their order: a Persian
 * text around them would turn them round.
 */
export function keepGroups(text: string): string {
  const kept = text
    .replace(inOrder, (run, grouped?: string) => {
      if (grouped || !/[A-Za-z]/.test(run)) return /[^\d۰-۹/.,:٫٬]/.test(run) ? isolated(run) : run;
      // The Latin words that follow the code belong to it: a sign that runs from left to right joins them.
      return `\u200e${run}`;
    })
    .replace(latinAside, '$&\u200e')
    .replace(companyEnd, '$&\u200e');
  return endsWithLatinName(kept) ? `${kept}\u200e` : kept;
}
