/*
 * Drives the app in a browser while its save requests fail, and checks that the server ends up
 * with one copy of each record. For a save, nextSave arms a single fault, and saveOnABadLine runs
 * through all three faults and hands back the last answer, which the long test compares with the
 * stored lists. That test goes in order: the customer added first is on the invoice, and the
 * invoice is what the goods are delivered for. The shorter tests cut off scripts instead of saves.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { enter, signedOut, speak } from './session';

test.use({ storageState: signedOut });

const button = (place: Page | Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });
const top = (page: Page) => page.getByRole('dialog').last();
/**
 * Matches one word after /api/ and then the whole command, up to the query or the end:
 * contact/save and sales/saveApproved are caught, contact/list and sales/saveDraft are not.
 * Without a g flag the pattern keeps no position, so it can be shared by route and test.
 */
const saves = /\/api\/\w+\/(save|saveApproved|update)(\?|$)/;

/** What the line does to the next save: a proxy finds no server, the answer is lost, or it comes late. */
async function nextSave(page: Page, fate: 'breaks' | 'drops' | 'delays'): Promise<void> {
  const handle = async (route: Parameters<Parameters<Page['route']>[1]>[0]) => {
    // The request ends here and never reaches the server, so nothing is stored in this round.
    if (fate === 'breaks') return route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>Bad gateway' });
    // From here on the server has done the save, whatever the page gets to hear. With 'drops' the
    // page sees a failure although the record exists, which is the case where a second try could
    // store it twice.
    const response = await route.fetch();
    if (fate === 'drops') return route.abort('connectionreset');
    await new Promise((done) => setTimeout(done, 1000));
    await route.fulfill({ response });
  };
  // One request uses the handler up, so a fault that was armed can't hit a later save.
  await page.route(saves, handle, { times: 1 });
}

/** A reload asks before it takes away what was typed, and so does a step back, unless it closes a popup. */
async function staysOnReload(page: Page): Promise<void> {
  // The wait begins before the reload, or the question could come up while nobody listens.
  const asked = page.waitForEvent('dialog');
  // The timer lets evaluate return first. A direct reload would raise the question while evaluate
  // is still under way. Dismissing it means staying on the page.
  await page.evaluate(() => void setTimeout(() => location.reload()));
  await (await asked).dismiss();
}

async function staysOnBack(page: Page): Promise<void> {
  const address = page.url();
  await page.evaluate(() => history.back());
  // The question is the last dialog on the page, also when the form itself is a popup beneath it.
  await button(top(page), 'No').click();
  await expect(page.getByText('Leave without saving?')).toBeHidden();
  expect(page.url()).toBe(address);
}

/** Saves until it works, and types on while the answer is under way; answers what was saved. */
async function saveOnABadLine(page: Page, save = () => page.keyboard.press('F8')): Promise<any> {
  const failure = page.locator('.lg-notice.error');
  for (const fate of ['breaks', 'drops'] as const) {
    await nextSave(page, fate);
    await save();
    await expect(failure).toContainText('gave no answer');
    // The notice has to go before the next round, or the one left from 'breaks' would pass for the
    // answer to 'drops'.
    await expect(failure).toBeHidden();
  }
  await nextSave(page, 'delays');
  // Listening starts before the save. The check for ok leaves out answers such as the 502 of the
  // first round.
  const answer = page.waitForResponse((one) => saves.test(one.url()) && one.ok());
  await save();
  // Typed within the second for which the answer is held back. The 9 must not get into the record
  // or the fields: the receipt, for one, is later expected to show 300 and 200 still.
  await page.keyboard.type('9');
  const saved = await (await answer).json();
  return saved;
}

async function pick(page: Page, name: string): Promise<void> {
  await page.keyboard.type(name);
  // Types into whatever has the focus, so the caller sees to that first. Enter waits until the
  // list has caught up with the typing, or it could take an option from before.
  await expect(page.getByRole('option').first()).toContainText(name);
  await page.keyboard.press('Enter');
}

test('on a line that breaks, drops and delays, each record is stored once and as the screen says', async ({ page }) => {
  test.slow();
  const { year } = await ownBusiness(page);
  // Binds the calls to the fiscal year of the new business, which starts without the records that
  // are counted below.
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  const stored = async (path: string) => (await ask(`${path}/list`, { take: 100 })).data;
  const contact = await ask('contact/save', { displayName: 'Ali', category: (await ask('category/list/3'))[0] });
  await ask('shareHolder/save', [{ contact, sharePercent: 100 }]);
  await ask('cash/save', { name: 'Desk', currency: 'IRR' });
  await ask('warehouse/save', { name: 'Central' });
  await ask('product/save', { name: 'Drill', category: (await ask('category/list/1'))[0], salesPrice: 500 });
  await speak(page, 'en');
  /** From its list, so that a step back leads there. */
  const startNew = async (list: string) => {
    await page.goto(`/app/${year}/${list}`);
    // F4 is pressed once the list is there to take it.
    await expect(button(page, 'New').first()).toBeVisible();
    await page.keyboard.press('F4');
  };

  // A customer who is added on the way, and the invoice.
  await startNew('sales-list');
  const customer = page.getByRole('combobox', { name: 'Customer' });
  await expect(customer).toBeFocused();
  await page.locator('app-contact-select').getByRole('button', { name: 'New' }).click();
  await top(page)
    .getByLabel(/Display name/)
    .fill('Sara');
  await staysOnReload(page);
  await staysOnBack(page);
  const sara = await saveOnABadLine(page);
  await expect(page.getByRole('dialog')).toBeHidden();
  // The contact was sent three times and reached the server twice. A second copy would make the
  // list Ali, Sara, Sara.
  expect((await stored('contact')).map(({ displayName }: any) => displayName).sort()).toEqual(['Ali', 'Sara']);

  await page.getByRole('grid', { name: 'Invoice lines' }).locator('tbody td').nth(1).click();
  await pick(page, 'Drill');
  // The focus moves on when the product has been taken, so the questions below are asked about a
  // filled line.
  await expect(page.getByRole('textbox', { name: 'Description' })).toBeFocused();
  await staysOnReload(page);
  await staysOnBack(page);
  // A save takes two steps here, so both go in as one function, which runs again in each of the
  // three rounds.
  const sale = await saveOnABadLine(page, async () => {
    await page.keyboard.press('F8');
    await button(page, 'Approved').press('Enter');
  });
  await expect(page.getByText('Not saved')).toBeHidden();
  expect(sale).toMatchObject({ contact: { id: sara.id }, totalAmount: 500 });
  // An array in toMatchObject must also agree in length, so a second invoice would fail here. The
  // total of 500 is the sales price of the drill.
  expect(await stored('sales')).toMatchObject([{ id: sale.id, totalAmount: 500 }]);

  // Its goods.
  await page.goto(`/app/${year}/warehouse-receipt?invoiceId=${sale.id}&invoiceType=${sale.invoiceType}`);
  await button(page, 'OK').click();
  await page.getByRole('textbox', { name: 'Delivered to' }).fill('Reza');
  await staysOnReload(page);
  const delivery = await saveOnABadLine(page);
  await expect(page.getByText('Not saved')).toBeHidden();
  expect(await stored('warehouseReceipt')).toMatchObject([{ id: delivery.id, delivery: 'Reza' }]);
  // The delivery has to show on the invoice as well, so the sales are read once more.
  expect(await stored('sales')).toMatchObject([{ warehouseReceiptStatus: 2 }]);

  // A receipt with two rows.
  await startNew('receive-list');
  const row = (name: string) => page.getByRole('group', { name, exact: true });
  const amountIn = (name: string) => row(name).getByRole('textbox', { name: /^Amount/ });
  await row('Row 1').getByRole('combobox', { name: 'Contact' }).focus();
  await pick(page, 'Ali');
  await amountIn('Row 1').fill('300');
  await button(page, 'Add row').click();
  await row('Row 2').getByRole('combobox', { name: 'Contact' }).focus();
  await pick(page, 'Sara');
  await amountIn('Row 2').fill('200');
  await button(page, 'Add receipt').press('Enter');
  await button(top(page), 'Cash desk').press('Enter');
  await staysOnReload(page);
  await staysOnBack(page);
  const receipt = await saveOnABadLine(page);
  await expect(page.getByText('Not saved')).toBeHidden();
  // The rows of 300 and 200 make the 500 of the receipt, and they must come back in the order in
  // which they were typed.
  expect(receipt).toMatchObject({ amount: 500, items: [{ amount: 300 }, { amount: 200 }] });
  await expect(amountIn('Row 1')).toHaveValue('300');
  await expect(amountIn('Row 2')).toHaveValue('200');
  expect(await stored('receipt')).toMatchObject([{ id: receipt.id, amount: 500 }]);

  // A section of the opening balance.
  await page.goto(`/app/${year}/opening-balance`);
  await button(page.locator('.panel'), /^Cash desk/).press('Enter');
  await expect(top(page).getByRole('heading')).toContainText('Cash desk');
  await page.keyboard.press('F4');
  // The new row takes the keyboard a moment after F4, and pick types blindly.
  await expect(page.locator('tbody input:focus')).toBeVisible();
  await pick(page, 'Desk');
  await enter(page, '700');
  await staysOnReload(page);
  await saveOnABadLine(page);
  await expect(page.getByRole('dialog')).toBeHidden();
  const { transactions } = await ask('openingBalance/get');
  // Entries without a cash desk are left out, so one entry of 700 must remain.
  expect(transactions.filter(({ cash }: any) => cash)).toMatchObject([{ amount: 700 }]);
});

test('a popup whose file is lost can be left, and opens when the line is back', async ({ page }) => {
  const { year } = await ownBusiness(page);
  await speak(page, 'en');
  await page.goto(`/app/${year}/sales`);
  const customer = page.locator('app-contact-select');
  await expect(customer.getByRole('combobox')).toBeFocused();
  // Set after the page has loaded, so what fails is the script that the popup still has to fetch.
  await page.route('**/*.js', (file) => file.abort());
  const add = button(customer, 'New');
  await add.click();
  await expect(page.getByText('It opens by itself once the connection is back.')).toBeVisible();
  await button(top(page), 'Back').click();
  await add.click();
  // No click follows: the popup opened by the second press has to notice by itself that scripts
  // can be fetched again.
  await page.unroute('**/*.js');
  await expect(top(page).getByLabel(/Display name/)).toBeVisible();
  await expect(page.getByText('It opens by itself once the connection is back.')).toBeHidden();
});

test('a page comes again whose first script is lost', async ({ page }) => {
  // Just the first script fails. The test doesn't reload, so the login box can appear only if the
  // page recovers by itself.
  await page.route('**/*.js', (file) => file.abort(), { times: 1 });
  await page.goto('/u/login');
  await expect(page.getByRole('textbox', { name: /رمز عبور/ })).toBeVisible();
});
