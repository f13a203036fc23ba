/*
 * Changes the settings of a business and its users' access through the Persian screens, then
 * checks what was kept, partly on the page and partly by asking the API. The tests start signed
 * out and get their own business from ownBusiness, so no change reaches another test. F8 is the
 * key that saves. Much of the care goes to forms spread over tabs: what is typed on one must
 * outlast a switch to another, and a mistake on a hidden tab must still be found.
 */
import { expect, test, type Page } from '@playwright/test';
import { call, ownBusiness, settle } from './newcomer';
import { newcomer, signedOut } from './session';

test.use({ storageState: signedOut });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();
/**
 * Names are matched in part or by a pattern, so that an option may show more than the name asked
 * for.
 */
async function choose(page: Page, box: string | RegExp, option: string | RegExp): Promise<void> {
  await page.getByRole('combobox', { name: box }).click();
  await page.getByRole('option', { name: option }).click();
}

test('the owner changes the business, its settings, and connects the gateway', async ({ page }) => {
  const { year } = await ownBusiness(page);
  // The bank has to exist before the settings are opened, for the gateway's box offers it as a
  // choice.
  await call(page, 'bank/save', { id: 0, name: 'ملت', currency: 'IRR' }, year);
  await page.goto(`/app/${year}/setting-business`);
  await page.getByRole('textbox', { name: 'نام کسب‌وکار' }).fill('نام تازه');
  await page.keyboard.press('F8');
  // The new name appears in the banner without the page being loaded again.
  await expect(page.getByRole('banner')).toContainText('نام تازه');

  await page.goto(`/app/${year}/setting-financial`);
  await tab(page, 'فاکتور');
  await page.getByRole('switch', { name: 'پرداخت آنلاین فاکتور' }).click();
  await choose(page, 'بانک', /ملت/);
  // The gateway opens in a window of its own, so the wait for it starts along with the click. The
  // first page has to notice the connection by itself, without a reload.
  const [gateway] = await Promise.all([page.waitForEvent('popup'), press(page, 'اتصال به پی‌پینگ')]);
  await press(gateway, 'اجازه می‌دهم');
  await expect(gateway.getByRole('heading', { name: 'اتصال به پی‌پینگ برقرار شد' })).toBeVisible();
  await gateway.close();
  await expect(page.getByText('به پی‌پینگ متصل است')).toBeVisible();

  // What was typed on one tab is saved with the other, for both belong to the invoices' settings.
  await tab(page, 'سایر');
  await press(page, 'افزودن');
  await page.getByRole('textbox', { name: 'عنوان' }).fill('همکار');
  await page.keyboard.press('F8');
  // The notice shows that the save is through; reading the settings sooner could return the old
  // ones.
  await expect(page.locator('.lg-notice.success')).toBeVisible();
  // toMatchObject looks at the named fields only, while toEqual below wants the price list to be
  // exactly this one entry, with a currency that nobody typed.
  expect(await call(page, 'setting/getInvoiceSetting', undefined, year)).toMatchObject({
    enableOnlineInvoice: true,
    onlineInvoiceBank: { name: 'ملت' },
  });
  expect((await call(page, 'setting/getProductSetting', undefined, year)).priceList).toEqual([
    { title: 'همکار', currency: 'IRR' },
  ]);
});

test('saving one tab of the settings, or a change of the menu that is called off, loses nothing typed', async ({
  page,
}) => {
  const { year } = await ownBusiness(page);
  await page.goto(`/app/${year}/setting-financial`);
  await tab(page, 'سال مالی');
  const name = page.getByRole('textbox', { name: 'نام سال مالی' });
  await name.fill('سال نخست');
  await tab(page, 'اطلاعات مالی');
  await page.getByRole('textbox', { name: 'نرخ مالیات' }).fill('9');
  await page.keyboard.press('F8');
  // A changed tax rate is saved only after a question. The new name of the year, on the other tab,
  // stays unsaved, and the notice says so.
  await page.getByRole('dialog', { name: 'نرخ مالیات' }).getByRole('button', { name: 'بله' }).click();
  await expect(page.getByText('تغییرهای بخش‌های دیگر هنوز ذخیره نشده است')).toBeVisible();

  // Switching the menu would cost what is typed, so the app asks first. After a no, neither the
  // stored choice nor the name may have changed.
  await press(page, 'نمایش منوی کناری');
  await page.getByRole('dialog').getByRole('button', { name: 'خیر' }).click();
  expect(await page.evaluate(() => localStorage.getItem('show-drawer'))).not.toBe('1');
  await tab(page, 'سال مالی');
  await expect(name).toHaveValue('سال نخست');
  // Nothing is left to lose: the app takes over the new basis.
  await Promise.all([page.waitForResponse('**/setting/getInvoiceSetting*'), page.keyboard.press('F8')]);
  await tab(page, 'سال مالی');
  await expect(name).toHaveValue('سال نخست');
});

test('whoever lets a year go on that is over is told first that there is no way back', async ({ page }) => {
  const { key, year } = await ownBusiness(page);
  await page.goto(`/app/${year}/setting-financial`);
  await tab(page, 'سال مالی');
  // Types an end date in the Persian calendar and saves, without waiting for the outcome, because
  // the second call brings up a question instead of a notice.
  const endOn = async (day: string) => {
    await page.getByRole('textbox', { name: 'تاریخ پایان' }).fill(day);
    await page.keyboard.press('F8');
  };
  await endOn('1405/01/31');
  await expect(page.locator('.lg-notice.success')).toBeVisible();
  // Moves the end a month later, which gives new days to a year that had already ended.
  await endOn('1405/02/31');
  const question = page.getByRole('dialog', { name: 'تاریخ پایان' });
  await expect(question).toContainText('روزهای تازه از همین سال می‌شوند');
  // The server's answer is awaited, so that the read below cannot come before the update.
  await Promise.all([
    page.waitForResponse('**/financialYear/updateSetting*'),
    question.getByRole('button', { name: 'بله' }).click(),
  ]);
  const { financialYears } = await call(page, 'business/loadBusinessAndYears', undefined, key);
  // 1405/02/31 in the Persian calendar is 21 May 2026.
  expect(financialYears[0].endDate).toBe('2026-05-21T00:00:00');
});

test('an invited member sees only the bank that he is limited to, and no settings', async ({ page, browser }) => {
  const { key, year } = await ownBusiness(page);
  // Two banks are needed: one that the member may see and one that must stay hidden from him.
  for (const name of ['ملت', 'سپه']) await call(page, 'bank/save', { id: 0, name, currency: 'IRR' }, year);
  const person = newcomer();
  await page.goto(`/app/${year}/setting-users`);
  await page.getByRole('button', { name: /جدید/ }).click();
  await page.getByRole('textbox', { name: 'ایمیل یا موبایل' }).fill(person.email);
  await press(page, 'دسترسی‌های کاربر');
  await tab(page, 'محدودیت‌ها');
  await page.getByRole('checkbox', { name: 'بانک', exact: true }).check();
  await choose(page, /فقط موارد زیر/, /سپه/);

  // Half a time and half a date hold the save back from any tab.
  await tab(page, 'زمان ورود');
  // The value is left unfinished, another tab is opened and F8 pressed there: the app has to come
  // back to the faulty box. Unchecking the limit afterwards removes the obstacle, so that the next
  // round and the final save are not held up by it.
  for (const [limit, box, half] of [
    ['محدود به ساعت', 'تا', '17:'],
    ['محدود به تاریخ', 'تاریخ پایان', '1406/02'],
  ]) {
    await page.getByRole('checkbox', { name: limit }).check();
    await page.getByRole('textbox', { name: box, exact: true }).fill(half);
    await tab(page, 'محدودیت‌ها');
    await page.keyboard.press('F8');
    await expect(page.getByRole('textbox', { name: box, exact: true })).toBeFocused();
    await page.getByRole('checkbox', { name: limit }).uncheck();
  }
  await page.keyboard.press('F8');
  await expect(page.locator('app-member-list-view').last()).toContainText('در انتظار پذیرش');

  // A second browser context has its own cookies, so the member can sign in while the owner's page
  // stays as it is.
  const other = await (await browser.newContext({ storageState: signedOut })).newPage();
  await settle(other, person);
  // The invitation is accepted before his pages are opened, since the membership was still pending
  // until then.
  await call(other, 'business/setInvitationResult', { accepted: true }, key);
  await other.goto(`/app/${year}/banks`);
  // The array asks for exactly one entry, so the other bank would fail the test if it were listed.
  await expect(other.locator('app-bank-list-view')).toHaveText([/سپه/]);
  await other.goto(`/app/${year}/setting-financial`);
  // He is led away from the address of the settings, even when he enters it directly.
  await expect(other).not.toHaveURL(/setting-financial/);
});
