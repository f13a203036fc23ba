import type { Translator } from './translator';

/** "rials" and "tomans" as people say them; other currencies by their full name. */
export function currencyName(t: Translator, currency: string): string {
  if (currency === 'IRR' || currency === 'IRT') return t.translate(currency === 'IRR' ? 'Rials' : 'Toman');
  return t.formats.currencies.find(({ symbol }) => symbol === currency)?.displayName ?? currency;
}
