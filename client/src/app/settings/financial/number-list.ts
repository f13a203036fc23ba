import { toLatinDigits } from '@common/localization/digits';

/** Reads the whole numbers of a typed list, whatever stands between them. */
export const readNumbers = (text: string): number[] =>
  (toLatinDigits(text).match(/\d+/g) ?? []).map(Number).filter(Number.isSafeInteger);
