/*
 * Follows stored invoices through their view and their list: receipts, marks, messages, prints,
 * returns and deletion. The invoices are made through the API by shop, so the browser only does
 * what comes after saving. The contact both sells and buys there, and the balance and the amounts
 * still due rest on the figures in shop. Popups can lie over one another and over the page, which
 * is why the tests speak to the last dialog or the last Back button.
 */
import { readFileSync } from 'node:fs';
import { devices, expect, type Page, test } from '@playwright/test';
import { openPage, post, sentTo } from './session';
import { today, trade } from './trade';

/**
 * The exact name matters: Send would otherwise also find Send by email.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * With several popups open, the one that comes last in the page is taken as the one on top.
 */
const top = (page: Page) => page.getByRole('dialog').last();
const total = (page: Page) => page.locator('app-invoice-totals dd').last();
const rows = (page: Page) => page.getByRole('grid', { name: 'Sales invoices' }).locator('tbody tr');

/**
 * For commands kept in the menu of the header: the menu has to be opened before the button can be
 * clicked.
 */
async function command(page: Page, name: string): Promise<void> {
  await page.locator('#app-header-more').click();
  await button(page, name).click();
}

async function downloaded(page: Page, start: () => Promise<unknown>) {
  // The wait for the download is listed first and so begins before start runs; the other way
  // round, a quick download could be missed.
  const [file] = await Promise.all([page.waitForEvent('download'), start()]);
  // Read as latin1, each byte becomes one character, so the beginning of a binary file can be
  // compared as text.
  return { name: file.suggestedFilename(), content: readFileSync(await file.path(), 'latin1') };
}

/** Ten boxes in stock, and a way to sell two of them for 2,200. */
async function shop(page: Page) {
  const { contact, products } = await trade(page, 1);
  const [product] = products;
  // The given line is spread last, over the product and description that all these invoices share.
  const invoice = async (path: string, line: object) =>
    post(page, path, { contact, dateTime: await today(page), items: [{ product, description: 'Bolts', ...line }] });
  // The purchase comes first: it brings in ten pieces for 10 × 500 = 5,000, from the same contact
  // who buys later.
  const bill = await invoice('bill/saveApproved', { quantity: 10, unitPrice: 500 });
  // A function, so that each test makes as many sales as it needs. Each comes to 2 × 1000 + 200 =
  // 2,200 and is approved unless told otherwise.
  const sell = (how = 'Approved') => invoice(`sales/save${how}`, { quantity: 2, unitPrice: 1000, tax: 200 });
  return { contact, product, bill, sell };
}

test('a sale is paid in two goes, and then not deleted', async ({ page }) => {
  const sale = await (await shop(page)).sell();
  const rest = page.locator('.rest dd');
  await openPage(page, `sales-view/${sale.id}`);
  await expect(total(page)).toHaveText('2,200');

  // The keyboard stands where the work goes on.
  await expect(button(page, 'Invoice receipt')).toBeFocused();
  await page.keyboard.press('Enter');
  // The customer has sold goods too: who sees that may settle the one by the other.
  await expect(top(page)).toContainText(/Balance:\s*2,800\s*Cr/);
  await expect(button(page, 'Add receipt')).toBeFocused();
  await page.keyboard.press('Enter');
  await button(page, 'Cash desk').click();
  // The default one comes with the list.
  await expect(page.getByRole('group', { name: 'Cash desk' }).locator('.lg-choice-label')).toBeVisible();
  // The first Enter leaves the cash desk as it is and moves on to the amount; the one after 700
  // leads to Save.
  await page.keyboard.type('\n700\n');
  await expect(button(page, 'Save')).toBeFocused();
  await page.keyboard.press('Enter');
  // 2,200 less 700.
  await expect(rest).toHaveText('1,500');
  await button(page, 'Back').last().click();

  // A stored receipt is changed, not taken twice.
  await button(page, 'View').click();
  // The same receipt goes from 700 to the full 2,200. Had a second one been stored, the list below
  // would hold two.
  await top(page).getByRole('textbox', { name: 'Amount' }).fill('2200');
  await page.keyboard.press('F8');
  await expect(rest).toHaveText('0');
  await button(page, 'Back').last().click();
  await expect(page.locator('app-invoice-receipts li')).toHaveCount(1);
  await expect(page.locator('app-invoice-status')).toHaveText('Received');
  await expect(button(page, 'Invoice receipt')).toBeHidden();
  // Once it is paid, the next thing to do is to hand over the goods.
  await page.reload();
  await expect(page.getByRole('link', { name: 'Outgoing warehouse receipt' })).toBeFocused();

  // No question comes up to be confirmed; the refusal follows at once.
  await button(page, 'Delete').click();
  await expect(page.getByRole('alert').last()).toContainText('has a receipt or payment');
});

test('a sale is marked, sent, printed and taken back', async ({ page }) => {
  const { contact, sell } = await shop(page);
  const sale = await sell();
  // A number that belongs to this sale alone, so sentTo finds no message of another run. The id is
  // padded to seven digits: 42 gives 09120000042.
  const mobile = `0912${String(sale.id).padStart(7, '0')}`;
  await openPage(page, `sales-view/${sale.id}`);

  // The mark alone settles the sale: the button for a receipt goes, and comes back when the mark
  // is taken off.
  await command(page, 'Mark as received');
  await expect(button(page, 'Invoice receipt')).toBeHidden();
  await command(page, 'Mark as not received');
  await expect(button(page, 'Invoice receipt')).toBeVisible();

  await button(page, 'Send').click();
  await expect(button(page, 'Online payment')).toBeDisabled();
  await button(page, 'Permanent link').click();
  // Kept for comparison: the email must carry this very link.
  const link = await top(page).getByRole('textbox').inputValue();
  await page.keyboard.press('Escape');
  await button(page, 'Send').click();
  await button(page, 'Send by email').click();
  await page.getByRole('textbox', { name: 'Email' }).fill(`${mobile}@example.com`);
  await page.keyboard.press('Enter');
  // The message goes out some time after Enter, so the check is repeated until it is there.
  await expect.poll(() => sentTo(`${mobile}@example.com`)).toContain(link);
  await expect(page.getByRole('dialog')).toBeHidden();
  await button(page, 'Send').click();
  await page.getByRole('button', { name: /text message/i }).click();
  await page.getByRole('textbox', { name: 'Mobile' }).fill(mobile);
  await page.keyboard.press('Enter');
  await expect.poll(() => sentTo(mobile)).toContain('2,200');

  await page.locator('[data-command*=PDF i]').click();
  // The first click only opens a popup. The download begins with OK, so that is the click which
  // downloaded has to watch.
  const pdf = await downloaded(page, () => button(page, 'OK').click());
  expect(pdf.name).toBe(`${sale.number} - ${contact.displayName}.pdf`);
  expect(pdf.content).toMatch(/^%PDF/);

  await command(page, 'Create return');
  await expect(page.getByRole('heading', { name: 'Sales return' })).toBeVisible();
  await expect(total(page)).toHaveText('2,200');
});

test('the goods of a purchase come in at once, and the list shows their receipt', async ({ page }) => {
  const { bill, contact } = await shop(page);
  await openPage(page, `bill-view/${bill.id}`);
  await button(page, 'Quick incoming receipt').click();
  await button(page, 'Save').click();
  // Going back waits until the receipt has been stored and its form has closed.
  await expect(button(page, 'Save')).toBeHidden();
  await button(page, 'Back').last().click();
  // With all the goods in, the page no longer offers an incoming receipt.
  await expect(page.getByText(/incoming/i)).toHaveCount(0);

  await openPage(page, `bill-list?not-paid=${contact.id}`);
  await page.locator(`#more-btn-w-${bill.id}`).click();
  await button(page, 'Show').click();
  await expect(top(page)).toContainText(contact.displayName);
});

test('the list follows its address, and acts on the chosen rows', async ({ page }) => {
  const { contact, product, sell } = await shop(page);
  // Made one after the other, because the list shows the newest first: second is in row 0 and
  // first in row 1.
  const [first, second, draft] = [await sell(), await sell(), await sell('Draft')];
  const tick = (place: number) => rows(page).nth(place).getByRole('checkbox').first().click();
  await openPage(page, `sales-list?not-paid=${contact.id}`);
  await expect(rows(page)).toContainText([second.number, first.number]);
  // The draft belongs to the same contact but is not among the unpaid invoices.
  await expect(rows(page)).toHaveCount(2);

  await tick(0);
  await button(page, 'View').click();
  await expect(top(page).getByRole('heading', { name: `Sales invoice ${second.number}` })).toBeVisible();
  await page.keyboard.press('Escape');

  // Adds to the row already ticked, so the commands that follow act on both sales: 2 + 2 = 4
  // pieces.
  await tick(1);
  await command(page, 'Product quantities');
  await expect(top(page).getByRole('row', { name: product.name }).getByText('4', { exact: true })).toBeVisible();
  const sheet = await downloaded(page, () => top(page).locator('[data-command*=Excel i]').click());
  expect(sheet.name).toBe('invoice-product-quantity.xlsx');
  await page.keyboard.press('Escape');

  await command(page, 'Print address labels');
  await page.getByLabel('Label width').fill('100');
  // A browser without a screen has no print dialog.
  await page.evaluate(() => void Object.assign(window, { open: () => ({ print() {} }) }));
  // Set up before the click. The request behind the answer shows what was sent: the width as a
  // number and the ids of both sales.
  const labels = page.waitForResponse('**/print/addressLabel*');
  await button(page, 'Print').click();
  expect((await labels).request().postDataJSON()).toMatchObject({ setting: { width: 100 }, idList: { length: 2 } });
  expect((await labels).status()).toBe(200);
  await button(page, 'Close').click();

  await command(page, 'Mark as received');
  // Marked as received, both sales drop out of a list that shows only what is unpaid.
  await expect(page.getByRole('link', { name: contact.displayName })).toHaveCount(0);

  // Any tab ends what the address has asked for.
  await page.getByRole('tab', { name: 'Draft' }).click();
  await expect(page.getByRole('tab', { name: 'Filter' })).toBeHidden();
  // The tab shows drafts of other contacts too, so only this contact's row is used.
  const own = rows(page).filter({ hasText: contact.displayName });
  await expect(own).toContainText(draft.number);
  await own.getByRole('checkbox').first().click();
  await command(page, 'Mark as sent');
  await expect(page.getByRole('alert').last()).toContainText('is a draft');
  // The refused command has left the row ticked, so Delete needs no new choice.
  await button(page, 'Delete').click();
  await button(page, 'Yes').click();
  await expect(own).toHaveCount(0);
});

test.describe('on a phone', () => {
  // Picked one by one, since a describe group may not change the browser that comes with the full
  // device.
  const { viewport, hasTouch, isMobile } = devices['Pixel 7'];
  test.use({ viewport, hasTouch, isMobile });

  test('a sale is found, read and deleted', async ({ page }) => {
    const { contact, sell } = await shop(page);
    await sell();
    await openPage(page, 'sales-list');
    await page.getByRole('textbox', { name: 'Search' }).fill(contact.displayName);
    // Waits until the search has narrowed the list to one; a tap on several matches would fail.
    await expect(page.locator('app-invoice-list-view')).toHaveCount(1);
    await page.locator('app-invoice-list-view').tap();

    await page.getByRole('button', { name: 'Bolts' }).tap();
    await expect(top(page)).toContainText(/Unit price\s*1,000/);
    await button(page, 'Close').tap();
    await command(page, 'Send');
    await button(page, 'Permanent link').tap();
    await expect(top(page).getByRole('textbox')).toHaveValue(/public\/invoice\/\w+/);
    await button(page, 'Close').tap();

    await button(page, 'Delete').tap();
    await button(page, 'Yes').tap();
    // The end of the pattern matters: after deletion the list opens under its plain address.
    await expect(page).toHaveURL(/sales-list$/);
  });
});
