import type { Translator } from './translator';

/** The currency's name as people say it behind an amount: "rials", "tomans", "US dollars". */
export function currencyName(t: Translator, currency: string): string {
  const unit = currencyUnit(t, currency);
  const known = t.formats.currencies.find(({ symbol }) => symbol === unit);
  return known ? (t.language === 'en' ? plural(unit) : known.displayName) : unit;
}

const plurals = new Map<string, string>();

function plural(currency: string): string {
  if (!plurals.has(currency)) {
    const format = new Intl.NumberFormat('en', { style: 'currency', currency, currencyDisplay: 'name' });
    plurals.set(currency, format.formatToParts(2).find(({ type }) => type === 'currency')!.value);
  }
  return plurals.get(currency)!;
}

/** Whether a text names rials or tomans, and so not the currency that is asked for: the two differ by a zero. */
export const namesOtherMoney = (text: string, currency: string): boolean =>
  (currency !== 'IRT' && /تومان|toman/i.test(text)) || (currency !== 'IRR' && /(?<!\p{L})(ر[یي]ال|rial)/iu.test(text));

/** The currency's short name for narrow places. All but rials and tomans have their code. */
export function currencyUnit(t: Translator, currency: string): string {
  if (currency === 'IRR') return t.translate('Rials');
  return currency === 'IRT' ? t.translate('Toman') : currency;
}
