/*
 * Tries buttons, text insertion and tree selection on gallery pages, by what the page shows
 * afterwards.
 */
import { expect } from '@playwright/test';
import { openGallery } from '../gallery';
import { test } from './test';

test('a split button tells its main part from its list, and a group keeps one button down', async ({ page }) => {
  await openGallery(page, 'buttons?language=en');
  const split = page.locator('lg-split-button').first();
  await split.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: '+10' }).click();
  await split.getByRole('button', { name: 'Add' }).click();
  // The menu adds 10 and the main part 1; a click that set off both would give another sum.
  await expect(page.locator('output')).toHaveText('11');
  await page.getByRole('button', { name: 'Year' }).click();
  await expect(page.getByRole('group').getByRole('button', { pressed: true })).toHaveText('Year');
});

test('a text goes in at the cursor of a text area, and typing goes on behind it', async ({ page }) => {
  await openGallery(page, 'buttons?language=fa');
  const area = page.getByRole('textbox');
  await area.fill('الف 12 ب');
  // Selects the 1 of 12, at position 4. The insertion replaces it, and the 2 behind it stays: a
  // Persian digit in the box, a Latin one in the value below.
  await area.evaluate((element: HTMLTextAreaElement) => element.setSelectionRange(4, 5));
  await page.getByRole('button', { name: '{نام}' }).click();
  await page.keyboard.type('!');
  await expect(area).toHaveValue('الف {نام}!۲ ب');
  await expect(page.locator('samp')).toHaveText('الف {نام}!2 ب');
});

test('a long press chooses a node of a tree without opening it', async ({ page }) => {
  await openGallery(page, 'tree?language=en&phone=1');
  const node = page.getByRole('treeitem').first();
  // Held for 700 ms, the press selects; the node stays expanded as it was.
  await node.click({ delay: 700 });
  await expect(node).toHaveAttribute('aria-selected', 'true');
  await expect(node).toHaveAttribute('aria-expanded', 'true');
});
