import { DatabaseSync } from '@photostructure/sqlite';
import { expect, type Page } from '@playwright/test';

/** For tests that begin signed out: `test.use({ storageState: signedOut })`. All others are signed in already. */
export const signedOut = { cookies: [], origins: [] };

/** The latest text that the server has sent to somebody: a code to a phone or a mail address, digits to a captcha. */
export function sentTo(address: string): string {
  const accounts = new DatabaseSync(`${process.env['LEDGORA_TEST_DATA']}/accounts.db`, { readOnly: true });
  try {
    const latest = accounts.prepare('SELECT text FROM outbox WHERE recipient = ? ORDER BY id DESC LIMIT 1');
    return (latest.get(address) as { text: string } | undefined)?.text ?? '';
  } finally {
    accounts.close();
  }
}

/** Does something that brings a new captcha, and types its digits. */
export async function solveCaptcha(page: Page, work: () => Promise<unknown>): Promise<void> {
  const [answer] = await Promise.all([page.waitForResponse('**/api/captcha'), work()]);
  const { key, image } = await answer.json();
  await expect(page.locator('app-captcha img')).toHaveAttribute('src', image);
  await page.getByRole('textbox', { name: /کد تصویر|Picture code/ }).fill(sentTo(key));
}

/** Signs in with the account that stands in the boxes. */
export async function signIn(page: Page): Promise<void> {
  await solveCaptcha(page, () => page.goto('/'));
  await page.getByRole('button', { name: 'ورود', exact: true }).click();
  await expect(page).toHaveURL('/');
}
