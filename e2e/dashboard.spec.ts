/*
 * Checks the dashboard from three sides: a company full of records, a new business, and a member
 * with few rights. The first tests sign in to the shared company and read its tiles and its
 * search. The others make a business of their own, since they count records or change the layout,
 * and they use direct calls to put records in place or to see what was saved. Tiles are found by
 * their heading, and a layout counts as kept when it comes back after a reload, from the server or
 * for another person.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { DashboardWidgetType } from '../common/dashboard';
import { ReceiptTransactionType, ReceiptType } from '../common/enums';
import { Permission } from '../common/permission';
import { call, invite, ownBusiness, settle } from './newcomer';
import { newcomer, openPage, post, signedOut } from './session';

const press = (where: Page | Locator, name: string) => where.getByRole('button', { name, exact: true }).click();
/**
 * Tiles are told apart by their exact heading, so a heading inside must not be changed without
 * changing the name here.
 */
const tile = (page: Page, name: string) =>
  page.locator('gridster-item').filter({ has: page.getByRole('heading', { name, exact: true }) });

async function drag(page: Page, handle: Locator, x: number, y: number): Promise<void> {
  await handle.hover();
  // Measured after the hover, which may have scrolled the handle into view. The mouse works with
  // places in the window, so an earlier box could be wrong.
  const from = (await handle.boundingBox())!;
  await page.mouse.down();
  // The distance counts from the middle of the handle. The steps in between give the page a
  // movement to follow, not one jump.
  await page.mouse.move(from.x + from.width / 2 + x, from.y + from.height / 2 + y, { steps: 12 });
  await page.mouse.up();
}

test('the demo company opens on filled tiles that keep their period and lead to their records', async ({ page }) => {
  await openPage(page, '');
  await expect(page).toHaveURL(/dashboard$/);
  await expect(page.locator('app-widget-frame')).toHaveCount(16);
  // Waits until no tile is loading. The check for failed tiles would otherwise pass before any of
  // them had an answer.
  await expect(page.locator('[aria-busy=true]')).toHaveCount(0);
  await expect(page.getByText('اطلاعات دریافت نشد.')).toHaveCount(0);
  await expect(tile(page, 'نرخ ارز و طلا').getByRole('row', { name: /یورو.*نرخ نمونه/ })).toHaveCount(2);

  await press(tile(page, 'سود و زیان'), 'سال مالی جاری');
  await page.getByRole('menuitem', { name: 'سال گذشته' }).click();
  await page.reload();
  // The chosen period must outlive the reload.
  await expect(tile(page, 'سود و زیان').getByRole('button', { name: 'سال گذشته' })).toBeVisible();
  // This company has no earlier fiscal year, so the tile has to say so and not show figures.
  await expect(tile(page, 'سود و زیان')).toContainText('این روزها در هیچ سال مالی نیست.');

  await tile(page, 'آخرین اسناد').locator('app-document-list-view').first().click();
  await expect(page.getByRole('dialog')).toContainText('سند');
  await page.keyboard.press('F10');
  // The bank can be named more than once in the tile, and any of its links would do.
  await tile(page, 'خزانه').getByRole('link', { name: 'ملت', exact: true }).first().click();
  await expect(page).toHaveURL(/bank-transactions\?id=\d+/);
});

test('the search finds a record by its words, shows them as text, and opens it', async ({ page }) => {
  // The time makes the mark new in every run, since earlier projects stay in the shared company.
  const mark = `z${Date.now()}`;
  await post(page, 'project/save', { title: `<i>برج</i> ${mark}` });
  await openPage(page, 'dashboard');
  const box = page.getByRole('textbox', { name: 'جست‌وجو' });
  await box.fill('فاکتور فروش');
  await box.press('Enter');
  // Ten hits fill a page, and the button pressed next leads to the second one.
  await expect(page.getByRole('article')).toHaveCount(10);
  await press(page, '۲');
  await press(page.getByRole('article').first(), 'نمایش');
  await expect(page.getByRole('dialog')).toContainText('فاکتور فروش');
  await page.keyboard.press('F10');

  await box.fill('');
  // Emptying the box brings the tiles back without leaving the page.
  await expect(tile(page, 'سود و زیان')).toBeVisible();
  // The mark is typed in capitals and before the other word, though the title has it in small
  // letters and last.
  await box.fill(`${mark.toUpperCase()} برج`);
  await box.press('Enter');
  // Two words are marked, in the order of the title. If the tags in the title were taken for
  // markup, the link sought below would lack them in its name.
  await expect(page.locator('.search-highlight')).toHaveText(['برج', mark]);
  await page.getByRole('link', { name: `<i>برج</i> ${mark}` }).click();
  await expect(page).toHaveURL(/project\/\d+$/);
});

test('the search opens a payroll and a stock count', async ({ page }) => {
  for (const kind of ['سند حقوق', 'انبارگردانی']) {
    await openPage(page, 'dashboard');
    const box = page.getByRole('textbox', { name: 'جست‌وجو' });
    await box.fill(kind);
    await box.press('Enter');
    const hit = page.getByRole('article').filter({ has: page.locator('.lg-badge', { hasText: kind }) });
    // The wait starts together with the click, so a quick answer can't slip by. It is the request
    // for the record itself that shows that the hit has opened.
    await Promise.all([page.waitForResponse(/(salary|stockTaking)\/get/), hit.first().getByRole('link').click()]);
  }
});

test.describe('in a business of its own', () => {
  test.use({ storageState: signedOut });

  test('reminders lead to lists of just what they have counted', async ({ page }) => {
    const { year } = await ownBusiness(page);
    const save = (path: string, body: object) => call(page, path, body, year);
    const [contacts] = await call(page, 'category/list/3', undefined, year);
    const [services] = await call(page, 'category/list/2', undefined, year);
    const contact = await save('contact/save', { displayName: 'علی', category: contacts });
    // Who owes the sales has paid nothing, or less would be due.
    const payer = await save('contact/save', { displayName: 'سارا', category: contacts });
    const product = await save('product/save', { name: 'نصب', category: services, productType: 2 });
    // The Swedish format writes a date as year, month and day, such as 2026-05-03, and in local
    // time. Midnight is added by hand, so the day doesn't shift as it could with a conversion to
    // UTC.
    const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toLocaleDateString('sv') + 'T00:00:00';
    const dateTime = '2026-05-01T00:00:00';
    const items = [{ product, quantity: 1, unitPrice: 1000 }];
    // With the reminder set to 2 days, what is due in 0 and in 2 days counts, and what is due in 3
    // does not. That makes 2 invoices and 2 checks.
    for (const days of [0, 2, 3]) {
      await save('sales/saveApproved', { id: 0, dateTime, dueDate: inDays(days), contact, items });
      const check = { id: 0, number: `10${days}`, date: inDays(days), amount: 500, payer };
      const transactions = [{ type: ReceiptTransactionType.Check, check }];
      const receipt = { id: 0, dateTime, receiptType2: ReceiptType.Receive, items: [{ contact: payer, amount: 500 }] };
      await save('receipt/save', { ...receipt, transactions });
    }
    // Due tomorrow, so its date would count, but a draft must not. If it did, the reminder would
    // speak of 3 invoices.
    await save('sales/saveDraft', { id: 0, dateTime, dueDate: inDays(1), contact, items });
    await save('notification/updateAppNotificationsSetting', { salesInvoiceDays: 2, receivedCheckDays: 2 });

    for (const text of ['سررسید ۲ فاکتور فروش نزدیک است', 'سررسید ۲ چک دریافتی نزدیک است']) {
      // The date of the last reminder is removed before each visit, or the second visit on the
      // same day might show none.
      await page.evaluate(() => localStorage.removeItem('last-app-notifications-date'));
      await page.goto(`/app/${year}/dashboard`);
      await page.getByRole('link', { name: text }).click();
      await expect(page.getByRole('tab', { name: 'فیلتر', selected: true })).toBeVisible();
      // The list has to be narrowed to the records that the reminder has counted, not merely
      // opened.
      await expect(page.locator('tbody tr')).toHaveCount(2);
    }
  });

  test('the guide leads to the first records and ticks them off', async ({ page }) => {
    const { key, year } = await ownBusiness(page);
    // Set before the dashboard is opened, because the page reads it on the way in. The name holds
    // the key of the business, not that of the year.
    await page.evaluate((name) => localStorage.setItem(name, '1'), `show-wizard-${key}`);
    await page.goto(`/app/${year}/dashboard`);
    const step = (name: string) => page.getByRole('tab', { name, exact: true });
    // No step can be chosen until the guide has been started.
    await expect(step('اشخاص')).toBeDisabled();
    await press(page, 'شروع کنیم');
    await press(page, 'ثبت شخص');
    await expect(page).toHaveURL(/contact\?back=dashboard$/);
    // The records are saved by calls, as the forms have tests elsewhere to themselves. Going back
    // to the dashboard must be enough for the guide to notice them.
    const [category] = await call(page, 'category/list/3', undefined, year);
    await call(page, 'contact/save', { displayName: 'علی', category }, year);
    await call(page, 'cash/save', { name: 'صندوق', currency: 'IRR' }, year);
    await press(page, 'بازگشت');

    // With a contact stored, the guide moves on to the shareholders. The treasury can be chosen
    // too, while the goods have to wait.
    await expect(step('سهامداران')).toHaveAttribute('aria-selected', 'true');
    await expect(step('کالاها')).toBeDisabled();
    await expect(step('خزانه')).toBeEnabled();
    await step('شروع').click();
    await press(page, 'بستن');
    // Once closed, the guide stays away after a reload and leaves the empty dashboard.
    await page.reload();
    await expect(page.getByText('داشبورد خالی است')).toBeVisible();
  });

  test('tiles are added, set, moved, resized and removed, and are there again for a member with fewer rights', async ({
    page,
    browser,
  }) => {
    const { key, year } = await ownBusiness(page);
    const dashboard = `/app/${year}/dashboard`;
    await page.goto(dashboard);
    const dialog = page.getByRole('dialog');
    // The first tile comes from the button on the empty dashboard, the later ones from F4.
    await press(page, 'افزودن کاشی');
    await press(dialog, 'یادداشت');
    for (const name of ['دسترسی سریع', 'سود و زیان', 'آخرین اسناد']) {
      await page.keyboard.press('F4');
      await press(dialog, name);
      await expect(tile(page, name)).toBeInViewport();
    }
    await press(tile(page, 'آخرین اسناد'), 'تنظیمات');
    // Four tiles were added and one is removed, so the saved layout must have three.
    await press(dialog, 'حذف');

    await press(tile(page, 'دسترسی سریع'), 'انتخاب');
    await dialog.getByRole('treeitem', { name: 'خرید' }).click();
    await page.keyboard.press('F8');
    await expect(tile(page, 'دسترسی سریع').getByRole('link')).toHaveCount(4);

    const note = tile(page, 'یادداشت');
    // A little more than the width of a tile, so that the drag surely reaches the next column.
    const width = (await note.boundingBox())!.width + 30;
    await drag(page, note.locator('.handle-s'), 0, 150);
    // The height is checked while the mouse has just let go, before the keyboard changes the tile
    // further.
    await expect(note).toHaveCSS('height', '420px');
    const handle = note.getByRole('button', { name: 'جابه‌جایی' });
    await drag(page, handle, -width, 0);
    // The same handle also works by keyboard. What mouse and keys have done together is compared
    // below, in the saved layout.
    await handle.press('ArrowLeft');
    await handle.press('Shift+ArrowDown');
    // Left with the cursor still in the note.
    await note.getByRole('textbox').fill('زنگ به <بانک> 2');
    // Leaving the page must save the note although its box never lost the cursor. The wait for the
    // answer starts before the key can send it.
    await Promise.all([page.waitForResponse('**/dashboard/save*'), page.keyboard.press('F10')]);
    await expect
      .poll(() => call(page, 'dashboard/get', undefined, key))
      .toMatchObject([
        { x: 0, y: 0, rows: 4, data: { settings: { text: 'زنگ به <بانک> 2' } } },
        { x: 2, y: 0 },
        { x: 1, y: 0, rows: 4 },
      ]);

    const person = newcomer();
    // A context of its own keeps the member's sign-in apart from the owner's.
    const other = await (await browser.newContext({ storageState: signedOut })).newPage();
    await settle(other, person);
    // One right to look at purchases, so of the four links of the owner one must remain, and the
    // profit tile must show a lock.
    await invite(page, key, person, { permissions: [Permission.PurchaseInvoice_View] });
    await call(other, 'business/setInvitationResult', { accepted: true }, key);
    const refused: string[] = [];
    // Listening starts before the page is opened, so that refusals during the loading are caught
    // as well.
    other.on('response', (answer) => answer.status() === 401 && refused.push(answer.url()));
    await other.goto(dashboard);
    // The owner typed a Latin 2, and it is shown here as a Persian one.
    await expect(tile(other, 'یادداشت').getByRole('textbox')).toHaveValue('زنگ به <بانک> ۲');
    await expect(tile(other, 'دسترسی سریع').getByRole('link')).toHaveText(['فاکتورهای خرید']);
    await expect(tile(other, 'سود و زیان').locator('[data-icon=lock]')).toBeVisible();
    await expect(other.locator('.lg-notice')).toHaveCount(0);
    // Whoever only reads changes no tile, and nothing is asked for those that are closed.
    await expect(other.getByRole('button', { name: /^(تنظیمات|افزودن)$/ })).toHaveCount(0);
    // Stands last, when the tiles have been seen in their final state and their requests have had
    // time to go out.
    expect(refused).toEqual([]);
  });

  test('signing out saves the note in which somebody has just typed, and covers it where that fails', async ({
    page,
    context,
  }) => {
    const { key, year } = await ownBusiness(page);
    const settings = { id: 'note', title: 'یادداشت', text: '' };
    // The layout is saved by a call, so both tabs open on the same note and can type at once.
    await call(page, 'dashboard/save', [{ rows: 2, cols: 1, data: { type: DashboardWidgetType.Note, settings } }], key);
    const other = await context.newPage();
    // Holds for this tab alone. Its sibling shares the sign-in but saves undisturbed.
    await other.route('**/dashboard/save*', (route) => route.abort());
    // The tab that signs out comes last, so its text is as fresh as can be when the button is
    // pressed.
    for (const tab of [other, page]) {
      await tab.goto(`/app/${year}/dashboard`);
      await tile(tab, 'یادداشت').getByRole('textbox').fill('زنگ به بانک');
    }
    await page.locator('#user-account').click();
    const [saved] = await Promise.all([page.waitForResponse('**/dashboard/save*'), press(page, 'خروج از حساب')]);
    // The save has to go out before the sign-in ends, or the server would refuse it.
    expect(saved.status()).toBe(200);
    await expect(page).toHaveURL('/u/login');
    // The other tab still has text that was not saved, so it is covered until somebody signs in
    // again and doesn't go to the login page.
    await expect(other.getByRole('dialog', { name: /پس از ورود دوباره/ })).toBeVisible();
  });

  test('a layout that could not be read is offered again, and nothing can be put in its place', async ({ page }) => {
    const { year } = await ownBusiness(page);
    // Fails once, so the second try gets the real layout.
    await page.route('**/dashboard/get*', (route) => route.abort(), { times: 1 });
    await page.goto(`/app/${year}/dashboard`);
    await expect(page.getByText('اطلاعات دریافت نشد.')).toBeVisible();
    // A tile added now would be saved as the whole layout, over the one that could not be read. So
    // there must be no way to add one.
    await expect(page.getByRole('button', { name: /افزودن/ })).toHaveCount(0);
    await press(page, 'تلاش دوباره');
    // The button for adding returns when the layout has been read, and here that layout is empty.
    await expect(page.getByRole('button', { name: 'افزودن کاشی' })).toBeVisible();
  });
});
