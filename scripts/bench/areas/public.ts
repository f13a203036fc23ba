/*
 * Makes a permanent link to an invoice and opens it five times, each in a fresh browser context,
 * timing it from the start of the navigation.
 */
import type { Bench } from '../area';
import { newPage } from '../browser';
import { middle, tell } from '../figures';

/** An outsider opens an invoice by its link, with nothing in the browser's cache. */
export default async function ({ call, browser, url }: Bench): Promise<void> {
  const { data } = await call<{ data: { id: number }[] }>('sales/list', { take: 1 });
  const { link } = await call<{ link: string }>('sales/getPermanentLinkKey', { id: data[0].id, enablePayment: true });
  const times: number[] = [];
  let bytes = 0;
  for (let round = 0; round < 5; round++) {
    const page = await newPage(browser, { baseURL: url });
    await page.goto(`/public/invoice/${link}`, { waitUntil: 'commit' });
    times.push(await page.evaluate<number>("untilShown('app-invoice-totals', '', 0)"));
    // The sizes are added up once the network is quiet; before that, late files would be missing.
    // Each round overwrites the sum, so the last one is told.
    await page.waitForLoadState('networkidle');
    bytes = await page.evaluate<number>(
      'performance.getEntries().reduce((sum, one) => sum + (one.encodedBodySize ?? 0), 0)',
    );
    await page.context().close();
  }
  tell('the public invoice usable', middle(times), 'ms', 400);
  tell('… and what it fetches, compressed', bytes / 1000, 'kB', 300);
}
