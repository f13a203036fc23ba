/*
 * Signs in once and stores the browser's session for later tests.
 */
import { test } from '@playwright/test';
import { signIn } from './session';

test('the demo account signs in', async ({ page }) => {
  await signIn(page);
  await page.context().storageState({ path: process.env['LEDGORA_SESSION'] });
});
