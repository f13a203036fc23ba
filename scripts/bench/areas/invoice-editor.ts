/*
 * Times how soon the invoice editor opens from the sales menu, then how soon a key pressed in a
 * copied invoice shows its effect with the processor slowed. Both parts work on the one page that
 * the areas share, so the speed and the page's guard against leaving are put back at the end.
 */
import type { Bench } from '../area';
import { slowness, untilShown } from '../browser';
import { middle, tell } from '../figures';

const rounds = 7;
const lines = 'app-invoice-grid tbody tr';

export default async function ({ open, call }: Bench) {
  const page = await open('banks');
  const openings: number[] = [];
  for (let round = 0; round < rounds; round++) {
    await page.locator('lg-menu-bar').getByRole('menuitem', { name: 'فروش' }).click();
    const item = page.locator('[role=menu] a[href$="/sales"]');
    await item.waitFor();
    openings.push(await untilShown(page, () => item.click(), lines));
    await page.goBack();
    await page.locator('app-banks').waitFor();
  }
  tell('the invoice editor opens', middle(openings), 'ms', 200);

  const { data } = await call<{ data: { id: number }[] }>('sales/list', { take: 1 });
  await open(`sales/${data[0].id}?action=copy`);
  // The page is every area's, so it gets its speed back.
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  // From the quantity to the price, each with its hint.
  const keys = ['7', '5', 'Tab', '9', 'Escape'];
  // A list for each key, not for each round, so that every key gets a middle of its own.
  const times = keys.map((): number[] => []);
  for (let round = 0; round < rounds; round++) {
    await page.locator(lines).first().locator('td').nth(4).focus();
    for (const [place, key] of keys.entries()) {
      times[place].push(await untilShown(page, () => page.keyboard.press(key), 'td:focus, td :focus'));
      await page.waitForTimeout(150);
    }
  }
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  // The copy has been edited and is not saved; without this, leaving the page could ask for a
  // confirmation.
  await page.evaluate('window.onbeforeunload = null');
  // The slowest key decides: middles of 20, 25, 40, 18 and 22 ms give 40.
  tell('a key in a cell of an invoice, slowed 4x', Math.max(...times.map(middle)), 'ms', 50);
}
