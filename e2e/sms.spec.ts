/*
 * Follows text messages from writing to deletion, and then the settings for automatic reminders,
 * each in a business made by ownBusiness. Data that the screens need is put in through call, while
 * the steps under test go through the page. The helpers at the top match names exactly, because
 * several labels contain one another. The second test compares the stored settings with what was
 * clicked.
 */
import { expect, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { signedOut } from './session';

test.use({ storageState: signedOut });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();
/**
 * The options are looked up in the whole page, not inside the box, so only one list may be open at
 * a time.
 */
async function choose(page: Page, box: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: box, exact: true }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

test('a message is written, kept as a template, sent, followed and deleted', async ({ page }) => {
  const { year } = await ownBusiness(page);
  const [category] = await call(page, 'category/list/3', undefined, year);
  // The contact is a customer and not marked as a supplier; the choice of recipients further down
  // depends on that.
  await call(page, 'contact/save', { displayName: 'سارا', mobile: '09121234567', isCustomer: true, category }, year);
  await page.goto(`/app/${year}/sms`);
  // With no text written yet, there is nothing to send.
  await expect(page.getByRole('button', { name: 'ارسال پیامک' })).toBeDisabled();

  const text = page.getByRole('textbox', { name: 'متن پیامک' });
  await text.fill(' عزیز');
  // The text starts with a space and the caret is moved in front of it, so the placeholder has to
  // land at the caret and not at the end.
  await text.press('Control+Home');
  await press(page, 'نام نمایشی');
  await expect(text).toHaveValue('[نام نمایشی] عزیز');
  // The placeholder counts with its own letters: 12 for the bracketed name, 1 space and 4 letters
  // make 17, and 70 − 17 leaves 53.
  await expect(page.getByText('مانده ۵۳ نویسه')).toBeVisible();

  await press(page, 'ذخیرهٔ الگو');
  await page.getByRole('textbox', { name: 'عنوان' }).fill('سلام');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toBeHidden();
  // The reload empties the text box, so the text sent later can only come from the stored
  // template.
  await page.reload();
  await press(page, 'الگوها');
  await press(page, 'سلام');

  // The only contact added is a customer, so sending to suppliers reaches nobody and must end in a
  // warning.
  await choose(page, 'به', 'تأمین‌کنندگان');
  await press(page, 'ارسال پیامک');
  await expect(page.locator('.lg-notice.warning')).toBeVisible();
  await choose(page, 'به', 'انتخاب از فهرست اشخاص');
  await press(page, 'نمایش');
  await page.getByRole('row', { name: /سارا/ }).getByRole('checkbox').click();
  await press(page, 'تأیید');
  await press(page, 'ارسال پیامک');
  await expect(page.getByText('۱ پیامک ارسال شود؟')).toBeVisible();
  await press(page, 'بله');
  await expect(page.getByText('۱۹٬۹۹۸٬۵۰۰')).toBeVisible();

  await tab(page, 'فهرست');
  // The row shows the contact's name where the template had its placeholder, so this name also
  // checks the replacement.
  const row = page.getByRole('row', { name: /سارا عزیز/ });
  await expect(row).toContainText('در راه');
  await row.getByRole('checkbox').click();
  await press(page, 'به‌روزرسانی وضعیت');
  await expect(row).toContainText('تحویل‌شده');
  // The download is awaited together with the click, as it may start before a later wait would
  // begin.
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, 'خروجی اکسل')]);
  expect(file.suggestedFilename()).toBe('sms.xlsx');
  await row.getByRole('checkbox').click();
  await press(page, 'حذف');
  await press(page, 'بله');
  await expect(row).toBeHidden();
});

test('reminders of paid cheques are saved with their times, once they have a number', async ({ page }) => {
  const { year } = await ownBusiness(page);
  await page.goto(`/app/${year}/sms`);
  await tab(page, 'ارسال خودکار');
  await tab(page, 'چک پرداختی');
  await page.getByRole('switch', { name: 'فعال' }).click();
  await choose(page, 'روز', '۳ روز قبل');
  await press(page, 'افزودن');
  await press(page, 'شماره چک');

  await tab(page, 'سایر');
  // Without a mobile number F8 does not save but moves the focus to the missing field. The typing
  // below goes to whatever has the focus and relies on this.
  await page.keyboard.press('F8');
  await expect(page.getByRole('textbox', { name: 'موبایل' })).toBeFocused();
  await page.keyboard.type('09121234567');
  await page.keyboard.press('F8');
  await expect(page.locator('.lg-notice.success')).toBeVisible();
  // The added time, three days before, is stored as 3-10 ahead of 0-10. The debtors' reminder was
  // not touched and holds 0-10 alone.
  expect(await call(page, 'setting/getSmsSetting2', undefined, year)).toMatchObject({
    paidCheckActive: true,
    paidCheckMobile: '09121234567',
    paidCheckTimeFormat: '3-10,0-10',
    paidCheckTemplate: '[شماره چک]',
    debtorsTimeFormat: '0-10',
  });
});
