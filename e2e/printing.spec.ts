/*
 * Prints a list, saves print settings and designs forms, and judges them by what goes to the
 * server and comes back: the columns and shapes in the requests, the type of the answer, the
 * records stored. The walks that change settings or forms each open a business of their own, so
 * that they can count on finding nothing there but their own work. Waits for a request, response
 * or download are set up before the key or click that causes it, or it could pass unseen.
 */
import { expect, type Page, type Route, test } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { call, ownBusiness } from './newcomer';
import { openPage, signedOut } from './session';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a list is printed with chosen columns, also when the browser blocks the window', async ({ page }) => {
  // Set before the page's own scripts run: window.open answers null, as for a blocked window, and
  // the browser claims to have no PDF viewer. The print must then arrive as a download.
  await page.addInitScript(() => {
    window.open = () => null;
    Object.defineProperty(navigator, 'pdfViewerEnabled', { value: false });
  });
  await openPage(page, 'contacts');
  await press(page, 'بیشتر');
  await press(page, 'چاپ');
  const dialog = page.getByRole('dialog', { name: 'تنظیمات چاپ' });
  await dialog.getByRole('checkbox', { name: 'دسته‌بندی' }).uncheck();
  await dialog.getByRole('button', { name: 'کد', exact: true }).press('Enter');
  await dialog.getByRole('textbox', { name: 'عنوان' }).fill('شناسه');
  await page.keyboard.press('Enter');
  // Enter closes the title and gives the focus back to the column under its new name. The Tab and
  // Enter that follow start from there.
  await expect(dialog.getByRole('button', { name: 'شناسه', exact: true })).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  const width = dialog.getByLabel('عرض');
  await width.press('Control+a');
  // 201 is too wide and must be refused with a message naming the field; 40 is then taken.
  await width.pressSequentially('201');
  await width.press('Enter');
  await expect(dialog.getByRole('alert')).toContainText('عرض');
  await width.press('Control+a');
  await width.pressSequentially('40');
  await width.press('Enter');

  const [request, download] = [page.waitForRequest('**/print/contacts*'), page.waitForEvent('download')];
  await dialog.getByRole('button', { name: 'چاپ', exact: true }).click();
  // The slice takes the second and third column: the one renamed and narrowed, and the one that
  // was unchecked but is still sent, as not visible.
  expect((await request).postDataJSON().tableSetting.columns.slice(1, 3)).toMatchObject([
    { key: 'Code', title: 'شناسه', width: 40 },
    { key: 'Category', visible: false },
  ]);
  // latin1 turns each byte into one character, so the binary file can be read as text and its
  // first bytes compared.
  expect(readFileSync(await (await download).path(), 'latin1')).toMatch(/^%PDF/);
  await expect(dialog).toBeHidden();
});

test.describe('in a business of its own', () => {
  test.use({ storageState: signedOut });

  test('the print settings of several tabs are saved together', async ({ page }) => {
    const { year } = await ownBusiness(page);
    await page.goto(`/app/${year}/setting-print`);
    // The signatures can be typed once their switch is on.
    await expect(page.getByRole('textbox', { name: 'امضای ۳' })).toBeDisabled();
    await page.getByRole('switch', { name: 'چاپ جای امضا' }).click();
    await page.getByRole('textbox', { name: 'امضای ۳' }).fill('مدیر');
    await page.getByRole('tab').last().click();
    await page.getByRole('switch', { name: 'چاپ سال مالی' }).click();
    const saved = page.waitForResponse('**/updatePrintSetting*');
    await page.keyboard.press('F8');
    // Waits for the answer, not just the request, so that the settings read next are the saved
    // ones.
    await saved;
    // The third signature comes from one tab and showFinancialYear from another, both by a single
    // F8.
    expect(await call(page, 'setting/getPrintSetting', undefined, year)).toMatchObject({
      documentSignatures: ['', '', 'مدیر', '', ''],
      showFinancialYear: false,
    });
  });

  test('a form is designed, saved, tried with a record and opened again', async ({ page }) => {
    const { year } = await ownBusiness(page);
    const [category] = await call(page, 'category/list/3', undefined, year);
    await call(page, 'contact/save', { displayName: 'نیما', category }, year);
    await page.goto(`/app/${year}/form-designer`);
    await press(page, 'جدید');
    await page.getByRole('radio', { name: 'شخص' }).check();
    await press(page, 'تأیید');

    const paper = page.getByRole('group', { name: 'فرم' });
    // The second section on the paper, which is sections[1] in the saved form.
    const detail = paper.locator('.rg-section-body').nth(1);
    await page.getByRole('treeitem', { name: 'شخص' }).click();
    await page
      .getByRole('treeitem', { name: 'نام نمایشی' })
      .dragTo(detail, { targetPosition: { x: 300, y: 40 }, steps: 3 });
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Shift+ArrowRight');
    // Takes back the Shift+ArrowRight, while the ArrowDown before it stays.
    await page.keyboard.press('Control+z');
    // A key draws the shape in its usual size, below the selected one.
    await paper.getByText('@نام نمایشی').click();
    await page.getByRole('button', { name: 'متن', exact: true }).press('Enter');
    await page.keyboard.press('ArrowLeft');
    await paper.getByRole('button', { name: 'متن' }).dblclick();
    // Angle brackets must come through as plain text, in the request as well as on the paper.
    await page.getByRole('textbox', { name: 'متن' }).fill('a<b>c');
    // The keys are the popup's while it is open.
    await page.keyboard.press('Delete');
    await press(page, 'تأیید');
    await expect(page.getByText('ذخیره نشده')).toBeVisible();

    await page.keyboard.press('F8');
    await page.getByRole('textbox', { name: 'عنوان' }).fill('برچسب');
    const saving = page.waitForRequest('**/formDesigner/save*');
    await page.keyboard.press('Enter');
    // The field was dropped with its middle at 300 and is 100 wide, so it begins at 250, and its
    // label follows at 250 + 100 = 350. The text was drawn below, at 38 + 24 = 62, and ArrowLeft
    // moved it from 250 to 240. An undo that failed would show in the field's left or width.
    expect((await saving).postDataJSON().sections[1].shapes).toMatchObject([
      { dataField: 'C_DisplayName', left: 250, top: 38, width: 100 },
      { text: 'نام نمایشی', left: 350 },
      { text: 'a<b>c', left: 240, top: 62, width: 100, height: 24 },
    ]);
    await expect(page.getByText('ذخیره نشده')).toBeHidden();

    await press(page, 'چاپ آزمایشی');
    await page.getByRole('combobox', { name: 'شخص' }).click();
    await page.getByRole('option', { name: 'نیما' }).click();
    const printed = page.waitForResponse('**/formDesigner/print*');
    await press(page, 'تأیید');
    expect((await printed).headers()['content-type']).toBe('application/pdf');
    await expect(page.getByRole('dialog')).toBeHidden();

    await page.reload();
    await press(page, 'باز کردن');
    await page.getByRole('combobox', { name: 'نوع' }).click();
    await page.getByRole('option', { name: 'شخص' }).click();
    await press(page, 'برچسب');
    // After the reload the shapes come from the server, in the order in which they were drawn.
    await expect(paper.locator('.rg-shape')).toHaveText(['@نام نمایشی', 'نام نمایشی', 'a<b>c']);

    // Under another title the old form may stay as it was; the new one is made once, though the first answer is lost.
    const lose = async (route: Route) => {
      // The save really reaches the server; just its answer is lost. The page sees a failure
      // although the form is stored.
      await route.fetch();
      await route.abort('connectionreset');
    };
    await page.route('**/formDesigner/save*', lose, { times: 1 });
    // The first round meets the lost answer and shows one error. The second sends the same title
    // again, gets through, and the error must be gone.
    for (const failures of [1, 0]) {
      await page.keyboard.press('F8');
      await page.getByRole('textbox', { name: 'عنوان' }).fill('برچسب بزرگ');
      await page.keyboard.press('Enter');
      await press(page, 'بله');
      await expect(page.locator('.lg-notice.error')).toHaveCount(failures);
    }
    await expect(page.getByText('ذخیره نشده')).toBeHidden();
    await expect(page.getByRole('dialog')).toBeHidden();
    // Whoever then wants no second form of a title has still the one that was open.
    await page.keyboard.press('F8');
    await page.getByRole('textbox', { name: 'عنوان' }).fill('برچسب');
    await page.keyboard.press('Enter');
    // The title belongs to the first form. Yes and then no leaves both forms as they are, so the
    // next save goes to the large one without a question.
    for (const answer of ['بله', 'خیر']) await press(page, answer);
    await page.keyboard.press('F8');
    await page.getByRole('textbox', { name: 'عنوان' }).fill('برچسب بزرگ');
    await page.keyboard.press('Enter');
    await expect(page.getByText('ذخیره نشده')).toBeHidden();
    const stored = await call(page, 'formDesigner/list', { type: 'contact' }, year);
    // Two names and no more: the repeated save has not made a second large form.
    expect(stored.map(({ name }: { name: string }) => name)).toEqual(['برچسب', 'برچسب بزرگ']);
  });

  test('a form stays the open one until its save is answered, and after a wrong file', async ({ page }) => {
    const { year } = await ownBusiness(page);
    await page.goto(`/app/${year}/form-designer`);
    const draw = async (shape: string) => {
      await press(page, shape);
      await page.locator('.rg-section-body').first().click();
    };
    // The promise's function runs at once and puts its resolver here; calling `answer` later lets
    // the held save go on.
    let answer = () => {};
    const held = new Promise<void>((done) => (answer = done));
    await page.route('**/formDesigner/save*', (route) => held.then(() => route.continue()));
    await draw('متن');
    await page.keyboard.press('F8');
    await press(page, 'تأیید');
    // Asks for a new form while the save is still under way.
    await press(page, 'جدید');
    answer();
    // Nothing is unsaved by then, so there is no question.
    await expect(page.getByRole('radio', { name: 'شخص' })).toBeVisible();
    await page.keyboard.press('Escape');

    await press(page, 'بارگذاری');
    // Valid JSON, but no form.
    const file = { name: 'other.json', mimeType: 'application/json', buffer: Buffer.from('{}') };
    await page.locator('input[type=file]').setInputFiles(file);
    await expect(page.getByText('این الگوی چاپ درست نیست')).toBeVisible();
    await page.keyboard.press('Escape');
    await draw('دایره');
    await page.keyboard.press('F8');
    await press(page, 'تأیید');
    await expect(page.getByText('ذخیره نشده')).toBeHidden();
    const stored = await call(page, 'formDesigner/list', { type: 'invoice' }, year);
    // Saved before and after the wrong file, yet stored once: the second save went to the form
    // that was still open.
    expect(stored).toHaveLength(1);
  });
});
