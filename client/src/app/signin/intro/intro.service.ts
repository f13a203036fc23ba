import type { Business } from '@core/models/business';

const topics = [
  'contact',
  'service',
  'product',
  'bank',
  'cash',
  'petty-cash',
  'shareholder',
  'opening-balance',
  'close-wizard',
] as const;
type Topic = (typeof topics)[number];

/** Kept on the device: a tour is shown once for each business that was created here. */
const markOf = (topic: Topic, { key }: Pick<Business, 'key'>) => `show-intro-${topic}-${key.slice(0, 5)}`;

/** The tours that explain a new business's first pages. */
export class IntroService {
  /** Marks all tours as due. */
  static init(business: Pick<Business, 'key'>): void {
    for (const topic of topics) localStorage.setItem(markOf(topic, business), '1');
  }
}
