import { toLatinDigits } from '@common/localization/digits';

/**
 * Reads the whole numbers of a typed list. A hyphen parts two of them as a comma does; what is no number is passed
 * over.
 */
export function readNumbers(text: string): number[] {
  return toLatinDigits(text)
    .split(/[-,\n،]/)
    .map((piece) => parseInt(piece, 10))
    .filter(Number.isSafeInteger);
}
