/*
 * Walks a payroll, an instalment agreement, an invoice for the tax office and the report of dues
 * through the screens, with the pages in English. A contact with a name of its own comes first,
 * and that name finds the walk's records again among what the demo company already holds. What a
 * walk merely needs, such as a sale, is posted to the server, while the steps under test go
 * through buttons and keys. Layers lie one over another, so the helpers mostly look in the last
 * one opened.
 */
import { devices, expect, type Locator, type Page, test } from '@playwright/test';
import { openPage, ownWord, post, sentTo, speak } from './session';

/**
 * Without exact, a name also matches as a part of a longer one: 'Send' would find 'Send by email'
 * too.
 */
const button = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true });
/**
 * A locator is looked up anew at each use, so after a layer opens or closes the same call means
 * another one.
 */
const top = (page: Page) => page.locator('.lg-layer').last();
const menuItem = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true });

/** A contact of the demo company whose name nobody else knows. */
async function stranger(page: Page, more = {}) {
  // The names looked for below are English, so the language is set before the first page opens.
  await speak(page, 'en');
  await openPage(page, 'banks');
  const name = `Person ${ownWord()}`;
  // The category is borrowed from the first active contact. With an empty list the destructuring
  // throws, so the company must have one.
  const [{ category }] = (await post(page, 'contact/activeList', { take: 1 })).data;
  // What comes in `more` is spread last and wins over the defaults.
  return { name, contact: await post(page, 'contact/save', { displayName: name, category, active: true, ...more }) };
}

/**
 * Posts an approved invoice of one line with quantity 1, so its total is the unit price: 3000 here
 * is the loan of 3,000 later. The date is that of the newest sale, so at least one sale must exist
 * already.
 */
async function sell(page: Page, contact: { id: number }, unitPrice: number) {
  const [product] = (await post(page, 'product/activeList', { take: 1, filter: ['trackQuantity', '=', false] })).data;
  const [{ dateTime }] = (await post(page, 'sales/list', { take: 1, sort: [{ selector: 'dateTime', desc: true }] }))
    .data;
  return post(page, 'sales/saveApproved', { dateTime, contact, items: [{ product, quantity: 1, unitPrice }] });
}

/**
 * Tab leaves the box, so that what the page does on leaving a field has begun before the next
 * step.
 */
async function type(box: Locator, text: string): Promise<void> {
  await box.fill(text);
  await box.press('Tab');
}

/**
 * Types into whatever has the focus, so the caller has to open the cell or box first. Enter takes
 * an option of the list as it stands; without waiting for the name in the first one, it could take
 * somebody else.
 */
async function pick(page: Page, name: string): Promise<void> {
  await page.keyboard.type(name);
  await expect(page.getByRole('listbox').getByRole('option').first()).toContainText(name);
  await page.keyboard.press('Enter');
}

test('a payroll is typed, held back while a row is half filled, saved, copied and deleted', async ({ page }) => {
  const { name, contact } = await stranger(page, { isEmployee: true });
  await openPage(page, 'salary');
  // Rows and columns count from 0 within the table's body.
  const cell = (row: number, column: number) => page.locator('tbody tr').nth(row).getByRole('gridcell').nth(column);
  await expect(button(page, 'Save')).toBeDisabled();
  // The paper shows the date on the screen, so that must be one.
  const date = page.getByRole('textbox', { name: 'Date', exact: true });
  // The date is kept, for half a date is typed over it next. With '8/30' the export just puts the
  // focus back into the field; with the full date its dialog opens.
  const today = await date.inputValue();
  const toFile = page.locator('[data-command=Pdf-Export]');
  await date.fill('8/30');
  await toFile.click();
  await expect(date).toBeFocused();
  await date.fill(today);
  await toFile.click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.keyboard.press('Escape');
  await button(page.locator('app-salary-document'), 'Settings').click();
  await button(top(page).getByRole('listitem').last(), 'Delete').click();
  await page.keyboard.press('F8');
  // The keys and clicks that follow are meant for the table, so the settings must be gone first.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(cell(0, 6)).toHaveClass(/salary-employer/);
  await cell(0, 1).click();
  await pick(page, name);
  // Enter goes on from cell to cell: 9000 lands in column 3, as the copy shows below, and 500 in a
  // later one.
  await page.keyboard.press('Enter');
  await page.keyboard.type('9000');
  await page.keyboard.press('Enter');
  await page.keyboard.type('500');
  // The second row gets an amount but no person, which makes it the half filled one.
  await cell(1, 3).click();
  await page.keyboard.type('7');
  // The first F8 saves nothing, as the description is empty; it moves the focus there. The next
  // one gets as far as the rows.
  await page.keyboard.press('F8');
  const description = page.getByRole('textbox', { name: 'Description' });
  await expect(description).toBeFocused();
  await page.keyboard.type(name);
  await page.keyboard.press('F8');
  // The message counts rows from 1, so its row 2 is the one reached as cell(1, …).
  await expect(page.getByText('row 2 is incomplete')).toBeVisible();
  await button(page.locator('tbody tr').nth(1), 'Delete').click();
  await page.keyboard.press('F8');
  // 9000 + 500 = 9,500. The 7 went with the deleted row, or the sum would be 9,507.
  await expect(top(page).getByRole('row', { name: /9,500/ }).first()).toContainText(name);
  await page.keyboard.press('Escape');

  // Finds the payroll by its description, into which the contact's name was typed. The count of 1
  // waits for the filter, so that the command goes to this document and no other.
  const choose = async (command: string) => {
    await button(page, 'List').click();
    await top(page).getByRole('textbox', { name: 'Description' }).fill(name);
    await expect(top(page).locator('tbody tr')).toHaveCount(1);
    await top(page).getByRole('gridcell', { name, exact: true }).click();
    await button(top(page), command).click();
  };
  // Who has left may still be active, for his account is open.
  for (const [change, warning] of [
    [{ isEmployee: false }, 'No longer marked as “Employee” in this copy'],
    [{ active: false }, 'Inactive in this copy'],
  ] as const) {
    // Both rounds start from the contact as first saved, so the second no longer carries the first
    // change: there `active` alone differs. An undefined field is dropped from JSON, so no old
    // stateMark is sent along.
    await post(page, 'contact/save', { ...contact, ...change, stateMark: undefined });
    await choose('Copy');
    await expect(page.getByText(`${warning}: ${name}`)).toBeVisible();
  }
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // A copy takes over the amounts but starts without a description.
  await expect(description).toHaveValue('');
  await expect(cell(0, 3)).toHaveText('9,000');
  await choose('Delete');
  await button(page, 'Yes').click();
  await expect(top(page).getByRole('gridcell', { name, exact: true })).toHaveCount(0);
});

test('an invoice is turned into instalments, which are received, taken back, mailed and settled', async ({ page }) => {
  // The time in the address makes it new for each run, so the mail found under it at the end is
  // this run's.
  const email = `${Date.now()}@ledgora.example`;
  const { name, contact } = await stranger(page, { email });
  await sell(page, contact, 3000);
  await openPage(page, 'installment-agreement');
  await page.getByRole('combobox', { name: 'Invoice' }).click();
  await pick(page, name);
  await expect(page.getByLabel('Loan amount')).toHaveValue('3,000');
  await type(page.getByLabel('No. of installments'), '3');
  await type(page.getByLabel('Annual interest rate'), '120');
  // 120 percent a year is 10 a month. Three months on the whole 3,000 make 900 of interest, hence
  // 3,900, or 1,300 for each of three equal instalments.
  await expect(page.getByLabel('Total amount')).toHaveValue('3,900');
  await page.keyboard.press('F8');
  await expect(page).toHaveURL(/installment-agreement-view\/\d+$/);

  const status = page.locator('app-fields app-status-mark');
  // The comma awaits the first click and hands back the promise of the second, which the caller
  // awaits.
  const change = async (to: string) => (await button(page, 'Change status').click(), menuItem(page, to).click());
  // Row 0 is the heading, so row(1) is the first instalment.
  const row = (number: number) => page.getByRole('table', { name: 'Installments' }).getByRole('row').nth(number);
  const command = async (number: number, text: string) => (
    await button(row(number), 'Actions').click(),
    menuItem(page, text).click()
  );
  await change('In progress');
  await expect(status).toHaveText('In progress');

  await command(1, 'Receipt');
  await type(
    top(page)
      .getByRole('textbox', { name: /^Amount/ })
      .first(),
    '2600',
  );
  await button(top(page), 'Add receipt').click();
  await button(top(page), 'Cash desk').click();
  const desk = page.getByRole('group', { name: 'Cash desk' });
  await expect(desk.getByRole('combobox')).toBeFocused();
  // The default one comes with the list.
  await expect(desk.locator('.lg-choice-label')).toBeVisible();
  // The receipt has paid it already, whatever becomes of this call.
  await page.route('**/changeInstallmentStatus*', (route) => route.abort('connectionreset'), { times: 1 });
  // The route above breaks off one call and is then used up, so later changes of status reach the
  // server.
  await page.keyboard.press('F8');
  await expect(page.locator('table app-status-mark').first()).toHaveText('Paid');
  await expect(page.locator('.lg-notice.error')).toHaveCount(0);
  // What came beyond the first one is not counted again when the second is marked by hand.
  await button(page, 'No').click();
  await button(top(page), 'Back').click();
  await expect(row(1)).toContainText(/#\d+/);
  await command(2, 'Received');
  await button(page, 'Yes').click();
  await expect(row(2)).toContainText('Paid');
  // The receipt of 2,600 covers two instalments of 1,300. Counting the second again would show
  // 3,900.
  await expect(page.locator('app-fact', { hasText: 'Amount received' })).toContainText('2,600');
  await command(1, 'Delete receipt');
  await button(page, 'Yes').click();
  // Without the receipt both are open again, also the one that was marked by hand.
  for (const number of [1, 2]) await expect(row(number)).toContainText('Unpaid');

  await button(row(2), 'Note').click();
  await row(2).getByRole('textbox').fill('Called him');
  await button(page, 'Send').click();
  await button(page, 'Send by email').click();
  await button(top(page), 'Send').click();
  await expect(page.getByText('The email was sent.')).toBeVisible();
  expect(sentTo(email)).toContain('/public/installment-agreement/');

  await change('Settled');
  // With nothing received any more, the amount proposed is the loan of 3,000 without its 900 of
  // interest.
  await expect(page.getByLabel('Settlement amount')).toHaveValue('3,000');
  await button(top(page), 'OK').click();
  await expect(status).toContainText('Settled (');
  await expect(row(2)).toContainText('Called him');
});

test('an invoice is handed to the tax office, turned down, mended and accepted', async ({ page }) => {
  const { name, contact } = await stranger(page);
  await sell(page, contact, 700);
  await openPage(page, 'sales-list');
  await page.getByRole('textbox', { name: 'Customer' }).fill(name);
  const row = page.getByRole('row', { name });
  // Waits for the filter, so that the row ticked is the one sent.
  await expect(page.locator('tbody tr')).toHaveCount(1);
  await row.getByRole('checkbox').click();
  await button(page, 'More').first().click();
  await button(page, 'Send to tax office').click();
  await button(page, 'Yes').click();

  await expect(page).toHaveURL(/tax-collect$/);
  // Nothing is ticked on this page yet, so the first press must end in the hint and send nothing.
  await button(page, 'Send').click();
  await expect(page.getByText('Select a row first.')).toBeVisible();
  await row.getByRole('checkbox').click();
  await button(page, 'Change pattern').click();
  await menuItem(page, 'Contracting').click();
  const send = async () => (await button(page, 'Send').click(), button(page, 'Yes').click());
  await send();
  // The pattern just chosen wants a registration ID. It is missing on purpose, so the first
  // sending comes back with one error.
  await button(row, 'Errors: 1').click();
  await expect(top(page).getByRole('textbox')).toHaveValue(/registration ID/);
  await page.keyboard.press('Escape');
  await button(row, 'Contracting').click();
  await top(page).getByRole('textbox').fill('123');
  await page.keyboard.press('Enter');
  // The number is taken once its dialog has closed; sending earlier would meet the open dialog.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await send();
  await expect(row.locator('app-status-mark')).toHaveText('Sent');
  await button(page, 'Check result').click();
  await expect(row.locator('app-status-mark')).toHaveText('Approved');
  await page.getByRole('tab', { name: 'Approved' }).click();
  // Once approved, the row carries a run of 22 digits and capitals, and there is nothing left to
  // do with it.
  await expect(row).toContainText(/[0-9A-Z]{22}/);
  await expect(page.getByRole('group', { name: 'Actions' }).getByRole('button')).toHaveCount(0);
});

test('the daily notice opens the report on what is due soon', async ({ page }) => {
  const { name, contact } = await stranger(page);
  // The Swedish locale writes a date as 2026-05-01, and in local time, where toISOString could
  // give the neighbouring day.
  const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toLocaleDateString('sv');
  const items = [-1, 0, 3].map((days) => ({ date: inDays(days) }));
  const agreement = await post(page, 'installment/save', {
    date: inDays(-2),
    contact,
    loan: 900,
    installmentCount: 3,
    items,
  });
  await post(page, 'installment/setInProgress', agreement);
  await openPage(page, 'report/installment-route?date-range=2');
  // A list of one pattern asks for exactly one row, so of the three instalments, due yesterday,
  // today and in three days, a single one may appear.
  await expect(page.getByRole('row', { name })).toHaveText([/Unpaid/]);
  await page.getByRole('tab', { name: 'Agreements' }).click();
  await page.getByRole('row', { name }).getByRole('button').click();
  await expect(top(page).getByRole('heading', { name: `Loan agreement ${agreement.number}` })).toBeVisible();
  // Opened from the report, the agreement is there to be read, without the button that changes its
  // status.
  await expect(button(top(page), 'Change status')).toHaveCount(0);
});

test.describe('on a phone', () => {
  // Playwright refuses defaultBrowserType within a describe, as it would need another worker, so
  // it is taken out of the device.
  const { defaultBrowserType: _, ...phone } = devices['Pixel 7'];
  test.use(phone);

  test('a payroll’s row is written in its form', async ({ page }) => {
    const { name } = await stranger(page, { isEmployee: true });
    await openPage(page, 'salary');
    // Filled in first, since an empty description holds the save back.
    await type(page.getByRole('textbox', { name: 'Description' }), name);
    await button(page, 'Add row').click();
    await top(page).getByRole('combobox').click();
    await top(page).getByRole('textbox', { name: 'Search' }).fill(name);
    await top(page).getByRole('listitem').filter({ hasText: name }).click();
    await top(page).getByLabel('حقوق پایه').click();
    await button(top(page), '8').click();
    // The first OK closes the keypad with its 8, the second the form of the row.
    await button(top(page), 'OK').click();
    await button(top(page), 'OK').click();
    await expect(page.locator('app-salary-row-list-view')).toHaveText(new RegExp(`${name}\\s*Sum\\s*8`));
    await button(page, 'Save').click();
    await expect(page.getByText('Document saved.')).toBeVisible();
  });
});
