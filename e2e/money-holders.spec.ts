/*
 * Tries the list and editor of bank accounts, largely by keyboard, and how they guard records and
 * typed text. F4 opens a new record and F2 the chosen one, F8 saves and F10 goes back to the list.
 * An account with transactions must survive its deletion, and unsaved text may be lost after a Yes
 * but not after a No.
 */
import { expect, test } from '@playwright/test';
import { openPage, ownWord, speak } from './session';

test('a bank account is added, changed and deleted by keyboard', async ({ page }) => {
  const name = `سامان ${ownWord()}`;
  await openPage(page, 'banks');
  const list = page.getByRole('grid', { name: 'حساب‌های بانکی' });
  await expect(list.getByRole('row').first()).toBeFocused();
  await page.keyboard.press('F4');

  await expect(page.getByRole('combobox', { name: 'نام', exact: true })).toBeFocused();
  await page.keyboard.press('F8');
  await expect(page.getByRole('alert')).toHaveText(/نام/);
  // Typed without choosing a field: after the refused save the focus has to be in the name.
  await page.keyboard.type(name);
  await page.getByLabel('شمارهٔ حساب').fill('۸۲۰-۱۱۷۷');
  await page.keyboard.press('F8');
  await expect(page.getByText('حساب بانکی ذخیره شد.')).toBeVisible();
  // The code was not typed; it is there after saving, and starts with two Persian zeros.
  await expect(page.getByLabel('کد حسابداری')).toHaveValue(/^۰۰/);

  await page.keyboard.press('F10');
  // Looked up by name at each use, so it finds the row again after the list has been left and
  // reopened.
  const saved = list.getByRole('row', { name });
  await expect(saved).toContainText('۸۲۰-۱۱۷۷');
  await saved.click();
  await page.keyboard.press('F2');
  await page.getByLabel('شعبه').fill('ونک');
  await page.keyboard.press('F8');
  await expect(page.getByText('حساب بانکی ذخیره شد.')).toBeVisible();
  await page.keyboard.press('F10');
  await expect(saved).toContainText('ونک');

  await saved.click();
  await page.getByRole('button', { name: 'حذف' }).click();
  await page.getByRole('button', { name: 'خیر' }).click();
  // After a No the focus returns to the row, so work by keyboard goes on from there.
  await expect(saved).toBeFocused();
  await page.getByRole('button', { name: 'حذف' }).click();
  await page.getByRole('button', { name: 'بله' }).click();
  await expect(saved).toHaveCount(0);
});

test('an account with transactions is kept, and says why', async ({ page }) => {
  await speak(page, 'en');
  await openPage(page, 'banks');
  const account = page.getByRole('row', { name: /^1 .*0001/ });
  await account.click();
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText(/used in documents/)).toBeVisible();
  await expect(account).toBeVisible();
});

test('what was typed into an editor is not given up without a question', async ({ page }) => {
  await speak(page, 'en');
  await openPage(page, 'bank');
  await page.getByLabel('Branch').fill('Vanak');
  // F10 comes twice to show that one No does not silence the next question.
  for (const key of ['F4', 'F10', 'F10']) {
    await page.getByLabel('Branch').press(key);
    await page.getByRole('button', { name: 'No', exact: true }).click();
    await expect(page.getByLabel('Branch')).toHaveValue('Vanak');
  }
  await page.getByRole('radio', { name: 'فارسی' }).click();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  // Changing the language would give up the text too. After a No the choice and the writing
  // direction must both stay as they were.
  await expect(page.getByRole('radio', { name: 'English' })).toBeChecked();
  await expect(page.locator('html')).toHaveAttribute('dir', 'ltr');
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/banks$/);
});

for (const width of [1366, 390]) {
  test(`a select’s new record asks each time before it is closed, at ${width} pixels`, async ({ page }) => {
    await page.setViewportSize({ width, height: 800 });
    await speak(page, 'en');
    await openPage(page, 'transfer');
    const select = page.locator('app-bank-select').first();
    if (width < 800) await select.getByRole('combobox').click();
    // On a narrow screen the button for a new record is in the layer that the select opens; on a
    // wide one it stands within the select itself.
    await (width < 800 ? page.locator('.lg-layer') : select).getByRole('button', { name: 'New' }).click();
    const branch = page.getByLabel('Branch');
    await branch.fill('Vanak');
    // Escape asks anew after each No, with the text still there at the start of each pass; the Yes
    // at last closes the editor.
    for (const answer of ['No', 'No', 'Yes']) {
      await expect(branch).toHaveValue('Vanak');
      await branch.press('Escape');
      await page.getByRole('button', { name: answer, exact: true }).click();
    }
    await expect(branch).toHaveCount(0);
  });
}
