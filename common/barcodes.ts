/**
 * The barcodes in a text, as a scan gives them. People part them by many signs, those of thirteen digits by any, and write
 * spaces into these.
 */
export const barcodesIn = (text: string): string[] =>
  text
    .replace(/\b(\d{13})\D+(?=\d{13}\b)/g, '$1;')
    .split(/[;؛,،\r\n]/)
    .map((one) => one.trim().replace(/^(\d\s*){13}$/, (digits) => digits.replace(/\s/g, '')))
    .filter((one) => one);
