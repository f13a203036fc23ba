/*
 * Follows one signed-in user through opening a long list, filtering it and saving a bank account.
 * The sign-in is measured first, and its last page carries all the rest. Before each timed step
 * the screen must be free of the result being waited for, or the old one would end the timing at
 * once.
 */
import type { Browser, Page } from '@playwright/test';
import { solveCaptcha } from '../../e2e/session';
import type { LargeData } from '../../server/demo/large';
import { newPage, untilShown } from './browser';
import { middle, tell } from './figures';

/**
 * At most 7, because the filter below has Persian digits for rounds 0 to 6 only. An eighth round
 * would wait for a text that never appears.
 */
const rounds = 7;

/** What people wait for from the sign-in button on, in a business with 100,000 contacts. */
export async function measureScreens(browser: Browser, url: string, { folder, year }: LargeData): Promise<void> {
  process.env['LEDGORA_TEST_DATA'] = folder;
  const { page, time } = await signIn(browser, url);
  tell('from the sign-in button to the list of businesses', time, 'ms', 200);

  await page.goto(`/app/${year}/banks`);
  const contacts = 'app-contacts-list tr[lgRow]';
  const openings: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // The menu is opened beforehand, so only the click on its item is timed.
    const item = await menuItem(page, 'contacts');
    openings.push(await untilShown(page, () => item.click(), contacts));
    // Leaves the list, so that its rows are gone when the next round looks for them.
    await (await menuItem(page, 'banks')).click();
    await page.locator('app-banks .row').first().waitFor();
    // Asked again sooner, the list would not come from the server.
    await page.waitForTimeout(600);
  }
  tell('opening the list of 100,000 contacts', middle(openings), 'ms', 80);

  await (await menuItem(page, 'contacts')).click();
  await page.locator(contacts).first().waitFor();
  const code = page.locator('lg-filter-cell input').first();
  const filterings: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const found = `app-contacts-list tbody tr:only-child`;
    // Filling the field presses no key, so the clock starts at Enter.
    const filter = async () => {
      await code.fill(`05000${round}`);
      await page.keyboard.press('Enter');
    };
    // The row left from the round before is an only child too, and just its text tells them apart:
    // round 3 types 050003 and waits for ۰۵۰۰۰۳.
    filterings.push(await untilShown(page, filter, found, `۰۵۰۰۰${'۰۱۲۳۴۵۶'[round]}`));
  }
  tell('filtering it to one, from Enter on', middle(filterings), 'ms', 100);

  await (await menuItem(page, 'banks')).click();
  await page.locator('app-banks .row').first().click();
  await page.keyboard.press('F2');
  const branch = page.locator('app-bank-fragment input').nth(2);
  const savings: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // Each round writes another value than the one before, so there is a change to save.
    await branch.fill(`${round}`);
    savings.push(await untilShown(page, () => page.keyboard.press('F8'), '.lg-notice.success'));
    // A notice still on the screen would be taken for that of the next saving.
    await page.locator('.lg-notice').waitFor({ state: 'detached' });
  }
  tell('saving a bank account', middle(savings), 'ms', 60);
  await page.context().close();
}

/** Signs in anew each time; the last one stays signed in. */
async function signIn(browser: Browser, url: string): Promise<{ page: Page; time: number }> {
  const times: number[] = [];
  // Signs in seven times. The first six contexts are closed; the seventh is handed over open, and
  // the caller closes it.
  for (;;) {
    const page = await newPage(browser, { baseURL: url });
    await solveCaptcha(page, () => page.goto('/'));
    // While the digits are typed, the next screen is fetched.
    await page.waitForLoadState('networkidle');
    const button = page.locator('app-login button[type=submit]');
    times.push(await untilShown(page, () => button.click(), 'app-business-list .business'));
    if (times.length === rounds) return { page, time: middle(times) };
    await page.context().close();
  }
}

/** An item of the menu bar, its menu opened. */
async function menuItem(page: Page, address: string) {
  const item = page.locator(`[role=menu] a[href$="/${address}"]`);
  // Another address needs its menu added here, as the lookup is not checked.
  const menu = { contacts: 'اشخاص', banks: 'خزانه' }[address]!;
  await page.locator('lg-menu-bar').getByRole('menuitem', { name: menu }).click();
  await item.waitFor();
  return item;
}
