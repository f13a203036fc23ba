/*
 * Drives the amount, select and date editors of the gallery by keys and mouse and checks what a
 * box shows, what reaches the page's output and where the focus goes. The tests of a worker share
 * one window, so each first opens the gallery page it needs. Keys sent through page.keyboard go to
 * whatever has the focus, so a lost focus fails a test too.
 */
import { expect } from '@playwright/test';
import { faults, openGallery } from '../gallery';
import { test } from './test';

test('an amount is grouped while it is typed, and the caret stays at its digit', async ({ page }) => {
  await openGallery(page, 'editors?language=fa');
  const amount = page.getByLabel('مبلغ').first();
  await amount.fill('');
  await amount.pressSequentially('1234567');
  await expect(amount).toHaveValue('۱٬۲۳۴٬۵۶۷');
  await amount.press('Home');
  await amount.press('ArrowRight');
  // The caret stands after the first digit: 9 makes 19234567, and 0 then makes 190234567. If
  // grouping threw the caret to the end after the 9, the 0 would land there.
  await page.keyboard.type('90');
  await expect(amount).toHaveValue('۱۹۰٬۲۳۴٬۵۶۷');
  // One undo takes back one key, the 0, and the rest is grouped anew.
  await amount.press('Control+z');
  await expect(amount).toHaveValue('۱۹٬۲۳۴٬۵۶۷');
});

test('a record is found, chosen and left alone by keys', async ({ page }) => {
  await openGallery(page, 'selects?language=en');
  const customer = page.getByRole('combobox', { name: 'Customer' }).first();
  const box = page.locator('lg-select-box').filter({ hasText: 'Customer' }).first();
  await customer.click();
  await expect(page.getByRole('listbox')).toBeVisible();
  expect(await faults(page)).toEqual([]);

  await page.keyboard.type('1012');
  await expect(page.getByRole('option')).toHaveCount(1);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('listbox')).toBeHidden();
  await expect(customer).toBeFocused();
  await expect(box).toContainText('سپیدار 11');

  // Moving through the list chooses nothing by itself, so Escape leaves the record chosen before.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('listbox')).toBeHidden();
  await expect(box).toContainText('سپیدار 11');
});

test('a text is suggested, and any other is as good', async ({ page }) => {
  await openGallery(page, 'selects?language=fa');
  const name = page.getByRole('combobox', { name: 'نام' });
  const value = page.locator('output').last();
  await name.pressSequentially('سپیدار 1');
  await expect(page.getByRole('option').first()).toBeVisible();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(value).toContainText('شرکت ساختمانی سپیدار 11');
  // This text need not be among the suggestions, and its Persian ۷ reaches the value as a Latin 7.
  await name.fill('کسی ۷');
  await page.keyboard.press('Tab');
  await expect(value).toContainText('کسی 7');
});

test('a date is picked on the page of its month, by keys', async ({ page }) => {
  await openGallery(page, 'dates?language=fa');
  const date = page.getByLabel('تاریخ').first();
  await date.press('ArrowDown');
  await expect(page.getByRole('button', { name: 'دوشنبه ۱۲ آبان ۱۴۰۴' })).toBeFocused();
  expect(await faults(page)).toEqual([]);
  // One row down is a week on: day 12 becomes day 19 of the same month.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(date).toHaveValue('۱۴۰۴/۰۸/۱۹');
  await expect(date).toBeFocused();
});

test('on a phone a date is turned on rollers', async ({ page }) => {
  await openGallery(page, 'dates?language=fa&phone=1');
  await page.getByRole('button', { name: 'تقویم' }).first().click();
  const dialog = page.getByRole('dialog');
  expect(await faults(page)).toEqual([]);
  // Scrolling by 44 pixels leads to آذر, the ninth month. The choice is awaited before confirming,
  // because a scroll is reported to the page only afterwards.
  await dialog.getByRole('listbox', { name: 'ماه' }).evaluate((list) => list.scrollBy(0, 44));
  await expect(dialog.getByRole('option', { name: 'آذر' })).toHaveAttribute('aria-selected', 'true');
  await dialog.getByRole('button', { name: 'تأیید' }).click();
  await expect(page.getByLabel('تاریخ').first()).toHaveValue('۱۴۰۴/۰۹/۱۲');
});

test('a click is not lost when leaving the box makes its error go', async ({ page }) => {
  await openGallery(page, 'editors?language=en');
  const save = page.getByRole('button', { name: 'Save' });
  await save.click();
  await page.getByLabel('Card number').fill('1234123412341234');
  await save.click();
  await expect(page.getByRole('alert')).toHaveText(['Description is required.']);
  // Pressing the mouse takes the focus from the box, so its error can go and the button move up
  // before the mouse is released. The place is kept to prove at the end that the button did move;
  // otherwise the click would have been no test.
  const before = await save.boundingBox();
  await page.getByRole('textbox', { name: 'Description' }).fill('x');
  await save.click();
  await expect(page.locator('output').first()).toContainText('· 1');
  expect((await save.boundingBox())!.y).toBeLessThan(before!.y);
});
