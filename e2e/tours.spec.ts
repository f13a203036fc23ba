/*
 * Runs through the guided tours of a new business and checks that each has the expected number of
 * steps, points at something visible and does not come back. The tours are switched on by flags in
 * local storage, set once before the loop, and the loop then opens the pages in the order of the
 * table. A step count there has to change together with its tour.
 */
import { expect, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { signedOut } from './session';

test.use({ storageState: signedOut });

/** The page on which each tour begins, and how many things it points at. One that isn't there would be left out. */
const tours: [topic: string, path: string, steps: number][] = [
  ['contact', 'contact', 8],
  ['product', 'product', 12],
  ['service', 'service', 10],
  ['bank', 'bank', 5],
  ['cash', 'cash', 5],
  ['petty-cash', 'petty-cash', 5],
  ['shareholder', 'share-holders', 5],
  ['opening-balance', 'opening-balance', 7],
  ['close-wizard', 'dashboard', 2],
];

test('a new business is shown around once, and all that is explained is there', async ({ page }) => {
  const { key, year } = await ownBusiness(page);
  const [category] = await call(page, 'category/list/3', undefined, year);
  const contact = await call(page, 'contact/save', { displayName: 'سارا', category }, year);
  await call(page, 'shareHolder/save', [{ contact, sharePercent: 100 }], year);
  // The function runs in the browser and cannot see the variables of the test, so the key and the
  // topics travel as one array, key first.
  await page.evaluate(
    ([key, ...topics]) => {
      for (const topic of topics) localStorage.setItem(`show-intro-${topic}-${key.slice(0, 5)}`, '1');
      localStorage.setItem(`show-wizard-${key}`, '1');
    },
    [key, ...tours.map(([topic]) => topic)],
  );
  const popover = page.locator('.driver-popover');
  const next = popover.locator('.driver-popover-next-btn');
  for (const [topic, path, steps] of tours) {
    await test.step(topic, async () => {
      await page.goto(`/app/${year}/${path}`);
      // This tour explains a dialog, so the dashboard alone does not start it; the dialog has to
      // be opened by hand.
      if (topic === 'close-wizard') {
        await page.getByRole('tab').first().click();
        await page.getByRole('button', { name: 'بستن', exact: true }).click();
      }
      const seen = new Set<string>();
      for (let step = 0; step < steps; step++) {
        const text = popover.locator('.driver-popover-description');
        // After a click the popover may still show the former step. Polling until the text is new
        // avoids counting one step twice, and requires that no two steps of a tour share a
        // description.
        await expect.poll(async () => !seen.has(await text.innerText())).toBe(true);
        seen.add(await text.innerText());
        await expect(page.locator('.driver-active-element')).toBeVisible();
        await next.click();
      }
      // The last click has to close the tour; a step more than the table says would leave the
      // popover open.
      await expect(popover).toHaveCount(0);
    });
  }
  // Each tour removes its own flag when shown. The show-wizard flag does not match this prefix and
  // is not checked.
  expect(await page.evaluate(() => Object.keys(localStorage).filter((name) => name.startsWith('show-intro')))).toEqual(
    [],
  );
});
