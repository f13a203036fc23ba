/** Currencies whose decimals are not the usual two, by number of decimals. */
export const precisions: Record<number, string> = {
  0:
    'ADP AFN ALL BIF BYR CLP DJF ESP GNF IQD IRR IRT ISK ITL JPY KMF KPW KRW LAK LBP LUF MGA MGF MMK MRO PYG RSD RWF ' +
    'SLL SOS STD SYP TMM TRL UGX UYI VND VUV XAF XOF XPF YER ZMK ZWD',
  3: 'BHD JOD KWD LYD OMR TND',
  4: 'CLF UYW',
};
const known = new Map(
  Object.entries(precisions).flatMap(([digits, codes]) => codes.split(' ').map((code) => [code, Number(digits)])),
);

/** Number of decimals of a currency; 2 for one that is not known. */
export function currencyPrecision(currency: string): number {
  return known.get(currency) ?? 2;
}
