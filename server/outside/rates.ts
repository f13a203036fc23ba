import { rateTitles } from '../../common/dashboard';
import { translators } from '../texts';

/** The sample rates in rials. They never move, and say so in place of their time. */
const samples: Record<string, number> = {
  sekeb: 1_050_000_000,
  sekee: 1_120_000_000,
  nim: 580_000_000,
  rob: 330_000_000,
  price_dollar_rl: 1_080_000,
  price_eur: 1_250_000,
  price_aed: 294_000,
  price_gbp: 1_420_000,
  price_jpy: 7_000,
  price_cny: 152_000,
  price_try: 25_600,
  sana_sell_usd: 720_000,
  sana_sell_eur: 835_000,
};

/** Stands in for the service of market rates, which speaks Persian and leaves out keys that it doesn't know. */
export function sampleRates(keys: string[]) {
  const words = translators.fa;
  const indicators = [...rateTitles]
    .map(([name, title], place) => ({
      item_id: place + 1,
      name,
      title: words.translate(title),
      p: samples[name].toLocaleString('en'),
      t: words.translate('Sample-Rate'),
    }))
    .filter(({ item_id, name }) => keys.includes(name) || keys.includes(String(item_id)));
  return { response: { indicators } };
}
