/*
 * Takes one business through its whole life in the browser, from creation to deletion by a new
 * owner. It is a single long test because the steps build on each other: the PIN, the backup, the
 * copy and the handover all use the business made at the start, whose keys are read from the
 * address. The pages do the work that is tested, while direct calls prepare or count records. Two
 * people take part, each in a browser context of their own, and the second one ends up as the
 * owner who deletes.
 */
import { expect, test, type Page } from '@playwright/test';
import { call, invite, settle } from './newcomer';
import { newcomer, signedOut, solveCaptcha } from './session';

test.use({ storageState: signedOut });

/**
 * A part of the label is enough here, while press wants the whole name, since several commands on
 * these pages share words.
 */
const field = (page: Page, name: string) => page.getByRole('textbox', { name });
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** One of the owner's commands, from the list of businesses. */
async function choose(page: Page, command: string): Promise<void> {
  await page.goto('/');
  // Opens the menu of the first business in the list, so the one that is meant has to stand first,
  // also after the copy has been made.
  await page.getByRole('button', { name: 'بیشتر' }).first().click();
  await press(page, command);
}

/**
 * Expects the form of the command to be open. It ends on the list of businesses, where the next
 * choose starts as well.
 */
async function confirm(page: Page, command: string, password: string, done: string): Promise<void> {
  await field(page, 'رمز عبور').fill(password);
  await press(page, command);
  await expect(page.getByRole('dialog')).toContainText(done);
  await press(page, 'تأیید');
  await expect(page).toHaveURL('/');
}

test('a newcomer creates a business, locks it, restores a backup, copies it and hands it over', async ({
  page,
  browser,
}) => {
  test.slow(); // many pages and seven passwords
  const owner = newcomer();
  await settle(page, owner);
  await expect(page.getByText('کسب‌وکاری در فهرست شما نیست')).toBeVisible();

  await press(page, 'کسب‌وکار جدید');
  // The angle brackets stay with the name to the end, so any place that took it for markup would
  // lose a part of it.
  await field(page, 'نام کسب‌وکار').fill('فروشگاه <نو>');
  await press(page, 'بعدی');
  await expect(field(page, 'نام کسب‌وکار')).toBeFocused();
  await expect(page.getByRole('button', { name: 'بعدی' })).toBeInViewport({ ratio: 1 });
  // Nobody has typed the legal name: it follows from the name, and has to survive the change of
  // language and back.
  await expect(field(page, 'نام حقوقی')).toHaveValue('فروشگاه <نو>');
  await page.getByRole('radio', { name: 'English' }).click();
  await expect(field(page, 'Legal name')).toHaveValue('فروشگاه <نو>');
  // The labels sought below are Persian, so the language has to be set back.
  await page.getByRole('radio', { name: 'فارسی' }).click();
  await press(page, 'بعدی');
  await expect(page.getByRole('combobox', { name: 'روش ارزیابی موجودی' })).toBeFocused();
  await field(page, 'تاریخ شروع').fill('1405/01/01');
  await press(page, 'ایجاد کسب‌وکار');
  // The first try lacks the end date on purpose and must be stopped with a message.
  await expect(page.getByText('تاریخ پایان را وارد کنید.')).toBeVisible();
  await field(page, 'تاریخ پایان').fill('1405/12/29');
  await page.keyboard.press('Tab');
  await press(page, 'ایجاد کسب‌وکار');
  await press(page, 'تأیید');
  await expect(page).toHaveURL(/\/app\/\w+y1\/dashboard$/);
  await expect(page.getByRole('button', { name: 'شروع کنیم' })).toBeVisible();
  await expect(page.getByText('سال مالی منتهی به ۱۴۰۵/۱۲/۲۹')).toBeVisible();
  const yearKey = /\/app\/(\w+)/.exec(page.url())![1];
  // An address with ab12y1 gives the year key ab12y1 and the business key ab12. Records are called
  // with the former, invitations with the latter.
  const key = yearKey.split('y')[0];

  await test.step('only the PIN uncovers the page, also after a reload and by keyboard', async () => {
    // A second tab of the same context, with its menu open. The cover has to reach it too, and
    // hide a menu that was open already.
    const second = await page.context().newPage();
    await second.goto(`/app/${yearKey}/contacts`);
    await press(second, 'بیشتر');
    await expect(second.getByText('خروجی اکسل')).toBeVisible();
    const profile = await call(page, 'user/getProfile');
    const unchanged = { image: '', imageChanged: false, changeKey: '' };
    await call(page, 'user/saveProfile', { ...profile, ...unchanged, privacyPin: '2580' });
    // The PIN was saved by a call behind the page's back, so the page is loaded anew before the
    // switch is used.
    await page.reload();
    const privacy = page.getByRole('switch', { name: 'پنهان کردن اطلاعات' });
    const pin = field(page, 'پین چهاررقمی را وارد کنید');
    // After two presses the information is hidden and the PIN is asked for, in this tab and in the
    // other.
    await privacy.click();
    await privacy.click();
    await expect(second.locator('main')).toHaveAttribute('inert');
    await expect(second.getByText('خروجی اکسل')).toBeHidden();
    await expect(field(second, 'پین چهاررقمی را وارد کنید')).toBeVisible();
    await second.close();
    await expect(page.getByRole('button', { name: 'کیف پول' })).toBeDisabled();
    await page.reload();
    await expect(pin).toBeFocused();
    // An inert element takes neither clicks nor focus, so the page under the cover can't be
    // reached by keyboard either.
    await expect(page.locator('main')).toHaveAttribute('inert');
    // Without its letter this is 1111, which is not the PIN. The box must be empty and focused
    // again for the next try.
    await pin.pressSequentially('11a11');
    await expect(pin).toHaveValue('');
    await expect(pin).toBeFocused();
    // The PIN was saved as 2580 and is typed in Persian digits, which have to count as the same.
    await pin.pressSequentially('۲۵۸۰');
    await expect(pin).toBeHidden();
    await expect(page.locator('main')).not.toHaveAttribute('inert');

    // Whoever has forgotten the PIN signs in again, and finds the typed work. On a busy machine the tour would lie over it.
    await page.evaluate(() =>
      localStorage.removeItem(Object.keys(localStorage).find((one) => /intro-bank/.test(one))!),
    );
    await page.goto(`/app/${yearKey}/bank`);
    const name = page.getByRole('combobox', { name: 'نام', exact: true });
    // Left unsaved, to be found again after signing out and in under the cover.
    await name.fill('بانک نیمه‌کاره');
    await privacy.click();
    await page.locator('#user-account').click();
    await press(page, 'خروج از حساب');
    const cover = page.getByRole('dialog', { name: /پس از ورود دوباره/ });
    await field(page, 'ایمیل یا موبایل').fill(owner.email);
    await field(page, 'رمز عبور').fill(owner.password);
    await solveCaptcha(page, () => cover.getByRole('button', { name: 'به‌روزرسانی' }).click());
    await cover.getByRole('button', { name: 'ورود', exact: true }).click();
    await expect(cover).toBeHidden();
    await expect(page.getByRole('button', { name: 'خروج از حساب' })).toBeHidden();
    await expect(page.locator('main')).not.toHaveAttribute('inert');
    await expect(name).toHaveValue('بانک نیمه‌کاره');
    // Emptied so that no unfinished work is left when the test moves on to other pages.
    await name.fill('');
  });

  const bank = await call(
    page,
    'bank/save',
    { code: '0001', name: 'بانک ملت', currency: 'IRR', active: true },
    yearKey,
  );
  // The count shows what the backup does: one bank when it is made, none after the deletion, one
  // again after the restore.
  const banks = async () => ((await call(page, 'bank/list', undefined, yearKey)) as { name: string }[]).length;
  await choose(page, 'پشتیبان‌گیری');
  await press(page, 'پشتیبان‌گیری');
  await press(page, 'تأیید');
  await call(page, `bank/delete/${bank.id}`, undefined, yearKey, 'DELETE');
  expect(await banks()).toBe(0);

  await choose(page, 'بازگرداندن پشتیبان');
  await page.getByRole('tabpanel').getByRole('button').first().click();
  await press(page, 'انتخاب');
  // A wrong password must leave the form open with a message, since confirm fills in the right one
  // on the same page.
  await field(page, 'رمز عبور').fill('wrong-pass-1');
  await press(page, 'بازگرداندن پشتیبان');
  await expect(page.getByText('رمز عبور درست نیست.')).toBeVisible();
  await confirm(page, 'بازگرداندن پشتیبان', owner.password, 'بازگردانده شد');
  expect(await banks()).toBe(1);

  await choose(page, 'رونوشت از کسب‌وکار');
  const name = field(page, 'نام کسب‌وکار');
  // A copy needs a name, so the empty one is refused before the real one is given.
  await name.fill('');
  await field(page, 'رمز عبور').fill(owner.password);
  await press(page, 'رونوشت از کسب‌وکار');
  await expect(page.getByText('نام کسب‌وکار را وارد کنید.')).toBeVisible();
  await name.fill('فروشگاه <نو> - رونوشت');
  await confirm(page, 'رونوشت از کسب‌وکار', owner.password, 'رونوشت کسب‌وکار ساخته شد');
  await expect(page.getByRole('link', { name: 'فروشگاه <نو> - رونوشت' })).toBeVisible();

  const heir = newcomer();
  // A page from the browser gets its own context, so the two sign-ins don't mix. It has to be
  // closed by hand.
  const other = await browser.newPage({ storageState: signedOut });
  await settle(other, heir);
  await invite(page, key, heir, { userType: 4 });
  // The invitation was sent after this page had loaded.
  await other.reload();
  await expect(other.getByRole('heading', { name: 'به کسب‌وکار «فروشگاه <نو>» دعوت شده‌اید.' })).toBeVisible();
  await press(other, 'پیوستن');
  await expect(other.getByText('مدیر', { exact: true })).toBeVisible();

  await choose(page, 'انتقال مالکیت');
  await page.getByRole('combobox').click();
  // The heir is the one other member who has joined, so the first option is the right one.
  await page.getByRole('option').first().click();
  await confirm(page, 'انتقال مالکیت', owner.password, 'مالکیت کسب‌وکار منتقل شد');
  // The former owner now bears the role that the heir had before.
  await expect(page.getByText('مدیر', { exact: true })).toBeVisible();

  await choose(other, 'حذف');
  // The name is followed at once by the rest of the sentence, so the copy, whose name is longer,
  // would not match.
  await expect(other.getByText('کسب‌وکار فروشگاه <نو> با همهٔ اطلاعاتش')).toBeVisible();
  await confirm(other, 'حذف کسب‌وکار', heir.password, 'کسب‌وکار حذف شد');
  await expect(other.getByText('کسب‌وکاری در فهرست شما نیست')).toBeVisible();
  await other.close();
});
