/**
 * The barcodes in a text, as a scan gives them. People part them by many signs, those of thirteen digits by any, and write
 * spaces into these, and into those of books dashes. A slash parts all that are as long as those on goods.
 */
export const barcodesIn = (text: string): string[] =>
  text
    .replace(/\b(\d{13})\D+(?=\d{13}\b)/g, '$1;')
    .replace(/\b(\d{8}|\d{12,14})\s*\/\s*(?=(\d{8}|\d{12,14})\b)/g, '$1;')
    .split(/[;؛,،\r\n]/)
    .map((one) => one.trim().replace(/^((\d\s*){13}|97[89](-?\d){10})$/, (digits) => digits.replace(/\D/g, '')))
    .filter((one) => one);
