/*
 * Pays money into the wallet of a new business and checks the balance on the server, then the lock
 * and the list of movements on the page. The payment leads away from the wallet, so it is opened a
 * second time before the rest.
 */
import { expect, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { signedOut } from './session';

test.use({ storageState: signedOut });

test('the owner pays into the wallet and sees the money arrive', async ({ page }) => {
  const { key } = await ownBusiness(page);
  const openWallet = async () => {
    await page.goto(`/open/${key}`);
    await page.getByRole('button', { name: 'کیف پول' }).click();
    // What is returned is a locator, not the dialog itself, so the first result also finds the
    // dialog after it is opened again.
    return page.getByRole('dialog', { name: 'کیف پول' });
  };
  const wallet = await openWallet();
  await wallet.getByRole('button', { name: 'افزایش موجودی' }).click();
  await page.getByRole('button', { name: '۲۰۰٬۰۰۰' }).click();
  await page.getByRole('button', { name: 'پرداخت آنلاین' }).click();
  await page.getByRole('button', { name: 'پرداخت' }).click();
  await expect(page.getByText('کیف پول شما نشان می‌دهد')).toBeVisible();
  expect(await call(page, 'wallet/get', undefined, key)).toMatchObject({ debit: 200_000 });

  await openWallet();
  // A lock that did not reach the server is not shown as set.
  await page.route('**/changeLockStatus*', (route) => route.abort());
  const lock = wallet.getByRole('switch', { name: 'قفل کیف پول' });
  await lock.click();
  await expect(page.locator('.lg-notice.error')).toBeVisible();
  // The request was cut off, so the switch has to fall back to unlocked after the error.
  await expect(lock).not.toBeChecked();

  await wallet.getByRole('button', { name: 'گردش' }).click();
  await expect(page.getByRole('row', { name: /۲۰۰٬۰۰۰/ })).toContainText('افزایش موجودی کیف پول');
});
