import { expect, test } from '@playwright/test';
import { codeFor, newcomer, register, signedOut } from './session';

test.use({ storageState: signedOut });

test('a newcomer confirms both addresses by codes and goes on to the businesses', async ({ page }) => {
  const person = newcomer();
  await register(page, person);
  await page.getByRole('button', { name: 'ارسال ایمیل تأیید' }).click();
  // The sixth digit sends the code by itself, Persian or not.
  const code = page.getByRole('textbox', { name: 'کد' });
  await code.fill(codeFor(person.email).replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'[+digit]));
  await expect(page.getByText('ایمیل تأیید شد')).toBeVisible();

  await page.getByRole('button', { name: 'ارسال کد تأیید' }).click();
  const right = codeFor(person.phone);
  const wrong = right === '123456' ? '654321' : '123456';
  const refused = page.waitForResponse('**/api/user/VerifyPhone');
  await code.fill(wrong);
  await refused;
  await expect(page.getByText('کد درست نیست.')).toBeHidden();
  await page.getByRole('button', { name: 'تأیید کد' }).click();
  await expect(page.getByText('کد درست نیست.')).toBeVisible();
  await code.fill(right);
  await expect(page).toHaveURL('/');
});
