import type { Bench } from '../area';
import { untilShown } from '../browser';
import { time } from '../calls';
import { middle, tell } from '../figures';

/** The demo company's layout, which has a tile of every kind, over the large business. */
export default async function ({ call, open }: Bench): Promise<void> {
  // A word that most records hold, a name, and a number.
  for (const terms of ['فاکتور', 'رحیمی', '1024']) {
    tell(`a search for ${terms}`, await time(() => call('search/search', { terms }), 8), 'ms', 50);
  }

  const page = await open('reports');
  const filled =
    'app-tile-grid:has(app-exchange-rate-widget):not(:has([aria-busy=true])) app-balance-chart-widget canvas';
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    times.push(await untilShown(page, () => page.getByRole('menuitem', { name: 'داشبورد' }).click(), filled));
    await page.goBack();
  }
  tell('the dashboard is filled', middle(times), 'ms', 300);
}
