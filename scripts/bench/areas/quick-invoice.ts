/*
 * Plays a cashier's round in the browser: choose a customer, scan a barcode, save, and close the
 * receipt's panel. Each product in stock with a barcode serves one round, so fewer than seven
 * products mean fewer rounds.
 */
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { middle, tell } from '../figures';

const rounds = 7;

export default async function ({ open, call }: Bench) {
  const inStock = { take: rounds, filter: [['quantity', '>', 0], 'and', ['barcode', '<>', '']] };
  const { data } = await call<{ data: { barcode: string }[] }>('product/activeList', inStock);
  const page = await open('quick-invoice');
  const { keyboard } = page;
  const [scans, saves]: number[][] = [[], []];
  for (const { barcode } of data) {
    await page.getByRole('combobox', { name: 'مشتری' }).press('ArrowDown');
    await page.getByRole('option').first().click();
    await page.getByRole('tab', { name: 'بارکد' }).click();
    await page.getByRole('textbox', { name: 'بارکد' }).fill(barcode);
    const line = 'app-invoice-grid tbody tr';
    scans.push(await untilShown(page, () => keyboard.press('Enter'), line, ' - '));
    saves.push(await untilShown(page, () => keyboard.press('F8'), 'app-receive-panel'));
    await page.locator('app-receive-panel button:focus').waitFor();
    await keyboard.press('F4');
    // If the old panel were still there, the next save would find it at once and seem to take no
    // time.
    await page.locator('app-receive-panel').waitFor({ state: 'detached' });
  }
  tell('from a scan to its line', middle(scans), 'ms', 80);
  tell('from saving a quick invoice to its receipt’s panel', middle(saves), 'ms', 200);
}
