export interface Rate {
  title: string;
  price: number;
  /** The time as the service writes it. */
  time: string;
}

interface Indicator {
  item_id: string | number;
  name: string;
  title?: string;
  p?: unknown;
  t?: string;
}

function correctPrice(price: unknown): number {
  if (typeof price === 'number') return price;
  return typeof price === 'string' ? Number(price.replaceAll(',', '')) || 0 : 0;
}

/** The rates of the service's answer in the order of the keys, each of which is an item's name or its id. */
export function readRates(answer: string, keys: string[]): Rate[] {
  const rates = new Map<string, Rate>();
  for (const { item_id, name, title, p, t } of JSON.parse(answer).response.indicators as Indicator[]) {
    if (!title) continue;
    for (const key of [item_id, name]) rates.set(String(key), { title, price: correctPrice(p), time: t ?? '' });
  }
  return keys.flatMap((key) => rates.get(String(key)) ?? []);
}
