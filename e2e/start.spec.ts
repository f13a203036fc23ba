/*
 * Opens the start page and expects the text 2.0.65 there.
 */
import { expect, test } from '@playwright/test';

test('the first page opens', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByText('2.0.65')).toBeVisible();
});
