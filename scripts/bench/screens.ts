import type { Browser } from '@playwright/test';
import { solveCaptcha } from '../../e2e/session';
import type { LargeData } from '../../server/demo/large';
import { newPage, untilShown } from './browser';
import { middle, tell } from './figures';

const rounds = 5;

/** What somebody who is signed in waits for, in a large business. */
export async function measureScreens(browser: Browser, url: string, { folder }: LargeData): Promise<void> {
  process.env['LEDGORA_TEST_DATA'] = folder;
  const signIn: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const page = await newPage(browser, { baseURL: url });
    await solveCaptcha(page, () => page.goto('/'));
    // While the digits are typed, the next screen is fetched.
    await page.waitForLoadState('networkidle');
    const button = page.locator('app-login button[type=submit]');
    signIn.push(await untilShown(page, () => button.click(), 'app-home'));
    await page.context().close();
  }
  tell('from the sign-in button to the next screen', middle(signIn), 'ms', 200);
}
