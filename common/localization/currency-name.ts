import type { Translator } from './translator';

/** "rials" and "tomans" as people say them; other currencies by their full name. */
export function currencyName(t: Translator, currency: string): string {
  const unit = currencyUnit(t, currency);
  return t.formats.currencies.find(({ symbol }) => symbol === unit)?.displayName ?? unit;
}

/** For narrow places: other currencies by their code. */
export function currencyUnit(t: Translator, currency: string): string {
  if (currency === 'IRR') return t.translate('Rials');
  return currency === 'IRT' ? t.translate('Toman') : currency;
}
