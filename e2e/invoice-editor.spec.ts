/*
 * Drives the invoice editor in a browser, largely by keyboard, and compares the totals on screen
 * with what the server stored. Contacts, products and drafts that a test needs are made through
 * helpers before the editor opens. From there pick fills whichever box has the focus, so the focus
 * has to be settled first, and saveAs goes through the F8 choice and hands back the server's
 * answer. Waits for requests, responses and downloads are set up before the key or click that
 * causes them. Some tests hold back the network with page.route, to see where keys typed in the
 * meantime end up.
 */
import { devices, expect, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { openPage, ownWord, post, signedOut, speak } from './session';
import { today, trade } from './trade';

/**
 * Looked up by its accessible name, so the tests depend on the label of the grid and not on its
 * markup.
 */
const grid = (page: Page) => page.getByRole('grid', { name: 'Invoice lines' });
/**
 * Row and column count from 0, and the head is left out. Column 1 takes the product, 2 the
 * description, 3 the unit and 4 the quantity, so cell(page, 6, 4) is the quantity of the seventh
 * line.
 */
const cell = (page: Page, row: number, column: number) =>
  grid(page).locator('tbody tr').nth(row).locator('td').nth(column);
/**
 * The grand total is the last figure of the totals block; a figure added below it would be read in
 * its place.
 */
const total = (page: Page) => page.locator('app-invoice-totals dd').last();

/**
 * Types into the box that has the focus and takes no locator, so the caller must have put the
 * focus there. Enter waits until the first suggestion contains the name; pressed earlier, it could
 * take a suggestion from before the typing.
 */
async function pick(page: Page, name: string): Promise<void> {
  await page.keyboard.type(name);
  await expect(page.getByRole('option').first()).toContainText(name);
  await page.keyboard.press('Enter');
}

/** Answers the invoice as the server has stored it. */
async function saveAs(page: Page, choice: string) {
  // F8 opens the choice of how to save. The wait for the response is set up before Enter, or a
  // quick answer could pass unseen.
  await page.keyboard.press('F8');
  // The address must end after the word or go on with a query, so a longer path that merely begins
  // like this one does not count.
  const answer = page.waitForResponse(/\/save(Draft|Approved)(\?|$)/);
  await page.getByRole('button', { name: choice, exact: true }).press('Enter');
  // Only a body that is not JSON becomes null. When no response comes at all, the wait itself
  // fails the test.
  return (await answer).json().catch(() => null);
}

// Six typed lines, one scanned line and the freight build up one invoice. Its stored form then
// serves the second half, which opens a return from the sale's id and expects the same total of
// 15,200.
test('a sale is typed and scanned without the mouse, approved, and taken back', async ({ page }) => {
  const { contact, products } = await trade(page, 7);
  const { keyboard } = page;
  await openPage(page, 'sales');
  await expect(page.getByRole('combobox', { name: 'Customer' })).toBeFocused();
  await pick(page, contact.displayName);

  // More lines than the grid began with. The Enter that takes the customer leads to the first; another one stays there.
  const product = page.getByRole('combobox', { name: 'Product' });
  await expect(product).toBeFocused();
  await keyboard.press('Enter');
  await expect(product).toBeFocused();
  // Each round relies on the one before: the last Enter of a line must lead to the product box of
  // the next line, because pick types there at once.
  for (const { name } of products.slice(0, 6)) {
    await pick(page, name);
    await expect(page.getByRole('textbox', { name: 'Description' })).toBeFocused();
    // One entry for each cell after the product: description, unit, quantity 2, price, discount 10
    // and tax 10%. An empty one only presses Enter, which keeps what the product brought along.
    for (const keys of ['', '', '2', '', '10', '10%']) {
      await keyboard.type(keys);
      await keyboard.press('Enter');
    }
  }
  // Six lines make 11,880, which is 1,980 a line: 1,800 before tax and 180 of tax.
  await expect(total(page)).toHaveText('11,880');
  // Escape takes a percent of tax back, too.
  await keyboard.press('Shift+Tab');
  // The total follows while the figure is still being typed, before any Enter. Tax on the last
  // line goes from 10% to 50% of 1,800, which adds 720: 11,880 becomes 12,600.
  await keyboard.type('50%');
  await expect(total(page)).toHaveText('12,600');
  await keyboard.press('Escape');
  await expect(total(page)).toHaveText('11,880');

  // A scan is the next article, also while a figure is typed, and opens the popup that hears the next one.
  await keyboard.type(`${products[6].barcode}\n`);
  await expect(page.getByRole('textbox', { name: 'Barcode' })).toBeFocused();
  // The same article again raises the quantity of its line to 2 and starts no new line.
  await keyboard.type(`${products[6].barcode}\n`);
  await expect(cell(page, 6, 4)).toHaveText('2');
  await keyboard.press('+');
  await keyboard.press('Escape');
  // Until the popup has gone, the page below it takes no focus.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // What no product has is part of the text into which it was scanned.
  await cell(page, 0, 2).click();
  // The code goes in as a scanner would send it, with Enter at the end, but this time it has to
  // stay in the description.
  await keyboard.type('356938035643809\n');
  await expect(cell(page, 0, 2)).toContainText('356938035643809');
  await page.getByRole('button', { name: 'Freight' }).press('Enter');
  await expect(page.getByRole('textbox', { name: 'Amount', exact: true })).toBeFocused();
  await keyboard.type('20\n');
  // Of the 15,200, 11,880 belong to the typed lines and 20 to the freight, which leaves 3,300 for
  // the scanned line.
  await expect(total(page)).toHaveText('15,200');
  await expect(page.getByText('Fifteen thousand two hundred rials')).toBeVisible();

  // This first round only looks at the choice: Draft has the focus, ArrowUp leads to the other
  // end, and Escape leaves without saving. saveAs therefore has to press F8 again.
  await keyboard.press('F8');
  await expect(page.getByRole('button', { name: 'Draft' })).toBeFocused();
  await keyboard.press('ArrowUp');
  await expect(page.getByRole('button', { name: 'Approve and start next' })).toBeFocused();
  await keyboard.press('Escape');
  // What is typed while the line is slow is meant for the next invoice.
  await page.route('**/api/**', async (route) => {
    // Half a second on each API call leaves time to type while the save is still under way.
    await new Promise((done) => setTimeout(done, 500));
    await route.continue();
  });
  // Set up before saveAs starts, since the request may leave as soon as Enter is pressed.
  const sent = page.waitForRequest('**/saveApproved*');
  // Not awaited yet: the typing below has to happen between the request and its answer.
  const saved = saveAs(page, 'Approve and start next');
  await sent;
  await keyboard.type(`${contact.displayName}\n`);
  const sale = await saved;
  // The server's own figures: status 1 for an approved sale, and seven lines, six typed and one
  // scanned. For the items only their number is compared.
  expect(sale).toMatchObject({ status: 1, totalAmount: 15_200, items: { length: 7 } });
  // The next invoice is empty except for the customer typed too early, and the focus has moved on
  // as if the name had been typed there.
  await expect(total(page)).toHaveText('0');
  await expect(page.getByRole('textbox', { name: 'Title' })).toHaveValue(contact.displayName);
  await expect(product).toBeFocused();

  // So is what is typed after a step back to the list and its command for the next one.
  await openPage(page, 'sales-list');
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await expect(page.getByRole('combobox', { name: 'Customer' })).toBeFocused();
  // Nothing is waited for between these keys and the name, so the name is typed while the API
  // calls are still being held back.
  for (const key of ['F10', 'F4']) await keyboard.press(key);
  await keyboard.type(`${contact.displayName}\n`);
  await expect(page.getByRole('textbox', { name: 'Title' })).toHaveValue(contact.displayName);
  // Some calls may still sit in their half second. With ignoreErrors they are not waited for, and
  // what they throw afterwards does not fail the test.
  await page.unrouteAll({ behavior: 'ignoreErrors' });

  await openPage(page, `sales-return/${sale.id}?action=return`);
  await expect(page.getByRole('textbox', { name: 'Reference' })).toHaveValue(sale.number);
  await expect(page.getByText('Not saved')).toBeHidden();
  // From the head too, F4 adds a line: a blank invoice would take this one's place.
  await expect(page.getByRole('combobox', { name: 'Customer' })).toBeFocused();
  await keyboard.press('F4');
  await expect(page.getByRole('combobox', { name: 'Product' })).toBeFocused();
  const taken = await saveAs(page, 'Draft');
  // Status 0 is a draft. The total equals that of the sale, so the line added by F4 and left blank
  // has added nothing.
  expect(taken).toMatchObject({ status: 0, totalAmount: 15_200 });
  // Once stored, the return has an address of its own; with the action still in it, a reload would
  // ask for another return.
  await expect(page).not.toHaveURL(/action=return/);
});

test('a new customer takes what is typed and pasted while the popup is still on its way', async ({ page }) => {
  const { keyboard } = page;
  await speak(page, 'en');
  await openPage(page, 'sales');
  const reference = page.getByRole('textbox', { name: 'Reference' });
  // Puts a word on the clipboard by way of the page itself: filled in, selected and copied.
  await reference.fill('Rezaei');
  await reference.press('Control+A');
  await keyboard.press('Control+C');
  // Scripts are slowed only now, after the editor has loaded, so the delay falls on what the popup
  // still has to fetch.
  await page.route('**/*.js', async (route) => {
    await new Promise((done) => setTimeout(done, 300));
    await route.continue();
  });
  await page.getByRole('combobox', { name: 'Customer' }).focus();
  await keyboard.press('Insert');
  // Typed, pasted and typed again without a wait. The three pieces must reach the company's name
  // in this order, and none may stay in the box behind the popup, which is why that box is checked
  // for being empty at the end.
  await keyboard.type('Ali ');
  await keyboard.press('Control+V');
  await keyboard.type(' & Co.');
  await expect(page.getByRole('dialog').getByRole('textbox', { name: 'Company' })).toHaveValue('Ali Rezaei & Co.');
  // The popup was opened from the customer box, so the new contact is already marked as a
  // customer.
  await expect(page.getByRole('checkbox', { name: 'Customer' })).toBeChecked();
  await expect(page.getByRole('combobox', { name: 'Customer' })).toHaveValue('');
});

test('a refusal names the row on the screen, and the next save asks again how to save', async ({ page }) => {
  const { contact, products } = await trade(page, 1);
  await openPage(page, 'bill');
  await expect(page.getByRole('combobox', { name: 'Vendor' })).toBeFocused();
  await pick(page, contact.displayName);
  // The third row is filled and the two above it stay blank. The invoice thus has a single line,
  // and the refusal must still speak of row 3.
  await cell(page, 2, 1).focus();
  await pick(page, products[0].name);
  // By now the line has its unit.
  await expect(page.getByRole('textbox', { name: 'Description' })).toBeFocused();
  // The product changes its main unit behind the open page, so the line holds a unit that the
  // server no longer accepts. Done before the line had its unit, the change could have reached the
  // page and nothing would be refused.
  await post(page, 'product/save', { ...products[0], mainUnit: 'crate' });

  await saveAs(page, 'Approved');
  // The word boundaries ask for a 3 that stands alone; 13 or 30 would not do.
  await expect(page.getByRole('alert')).toContainText(/\b3\b/);
  // A refused save must not be repeated with the earlier choice: F8 offers Draft again.
  await page.keyboard.press('F8');
  await expect(page.getByRole('button', { name: 'Draft' })).toBeVisible();
});

test('who types on while the server still looks for a product loses no key', async ({ page }) => {
  const { products } = await trade(page, 1);
  // As in a business with too many products to search them on the device.
  await page.route(/product\/activeList/, async (route) => {
    // The real answer is fetched first, then held for half a second and given a count of 5000,
    // more than the list it carries. The page must then ask the server while the keys keep coming.
    const answer = await (await route.fetch()).json();
    await new Promise((done) => setTimeout(done, 500));
    await route.fulfill({ json: { ...answer, totalCount: 5000 } });
  });
  await openPage(page, 'sales');
  await expect(page.getByRole('combobox', { name: 'Customer' })).toBeFocused();
  await cell(page, 0, 1).focus();
  // Both keys that take a suggestion are tried. The second round begins where the first one's last
  // Enter has led, on the next line.
  for (const [key, description] of [
    ['Enter', 'Blue'],
    ['Tab', 'Red'],
  ]) {
    await page.keyboard.type(products[0].name);
    await page.keyboard.press(key);
    // Six Enters for six cells: description, unit, quantity, price, discount and tax. The quantity
    // 2,5 is typed with a comma and shows as 2.5.
    await page.keyboard.type(`${description}\n\n2,5\n\n\n\n`);
  }
  // A line is found by product, description and quantity in this order. The spaces around 2.5 keep
  // 12.5 from matching.
  const line = (text: string) =>
    grid(page).getByRole('row', { name: new RegExp(`${products[0].name}.*${text}.* 2\\.5 `) });
  for (const description of ['Blue', 'Red']) await expect(line(description)).toBeVisible();
});

test('a customer is made on the way, from the typed name and abroad, and typing goes on from there', async ({
  page,
}) => {
  const { keyboard } = page;
  await speak(page, 'en');
  await openPage(page, 'sales');
  const customer = page.getByRole('combobox', { name: 'Customer' });
  const popup = page.getByRole('dialog');
  const displayName = popup.getByRole('combobox', { name: 'Display name' });
  await expect(customer).toBeFocused();
  // The name is looked for again in several boxes, so each run takes a word of its own.
  const name = ownWord();
  await keyboard.type(name);
  // Narrowed to the customer box, as the page has another button named New.
  await page.locator('app-contact-select').getByRole('button', { name: 'New' }).click();
  await expect(displayName).toHaveValue(name);
  // A box with suggestions keeps Escape only while they are shown.
  await displayName.press('Escape');
  await expect(popup).toBeHidden();

  // The second time the popup is opened from the keyboard: Tab leaves the box for its button and
  // Enter presses that.
  await customer.focus();
  await keyboard.press('Tab');
  await keyboard.press('Enter');
  await displayName.fill(name);
  await popup.getByRole('tab', { name: 'Address' }).click();
  await popup.getByRole('combobox', { name: 'State' }).click();
  await pick(page, 'Somerset');
  await popup.getByRole('combobox', { name: 'City' }).click();
  await pick(page, 'Bath');
  const answer = page.waitForResponse('**/contact/save*');
  await keyboard.press('F8');
  // Both picks are checked in what the server stored, not just in the form.
  expect(await (await answer).json()).toMatchObject({ state: 'Somerset', city: 'Bath' });
  await expect(page.getByRole('textbox', { name: 'Title' })).toHaveValue(name);
  // The focus returns to the box from which the popup was opened, and a single Enter leads on to
  // the lines.
  await expect(customer).toBeFocused();
  await keyboard.press('Enter');
  await expect(page.getByRole('combobox', { name: 'Product' })).toBeFocused();
});

test('lines go to a sheet and come back from it', async ({ page }) => {
  const { contact, products } = await trade(page, 2);
  // Each line comes to 3 × 90 - 20 + 7 = 257, so the two make 514. Discount and tax are amounts
  // here, not percentages.
  const items = products.map((product) => ({
    product,
    quantity: 3,
    unit: 'piece',
    unitPrice: 90,
    discount: 20,
    tax: 7,
  }));
  const draft = await post(page, 'sales/saveDraft', { contact, dateTime: await today(page), items });
  await openPage(page, `sales/${draft.id}`);
  await expect(total(page)).toHaveText('514');
  await page.getByRole('button', { name: 'Excel' }).click();
  const download = page.waitForEvent('download');
  await page.getByRole('menuitem', { name: 'Export to Excel' }).click();
  // A path in the test's own output folder, so tests running side by side do not overwrite each
  // other's sheet.
  const file = test.info().outputPath('lines.xlsx');
  await (await download).saveAs(file);

  await page.getByRole('button', { name: 'New', exact: true }).first().click();
  // The zero shows that the 514 further down comes from the sheet and not from the draft.
  await expect(total(page)).toHaveText('0');
  await page.locator('app-import-excel-button input').setInputFiles(file);
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(total(page)).toHaveText('514');
  // The unit is checked by itself, since the total would be right without it.
  await expect(cell(page, 1, 3)).toHaveText('piece');
});

test.describe('on a phone', () => {
  // Only these three settings are taken. The whole device would also bring its default browser,
  // which Playwright does not let a describe group set.
  const { viewport, hasTouch, isMobile } = devices['Pixel 7'];
  test.use({ viewport, hasTouch, isMobile });

  test('a line is changed in its form, and only OK takes it over', async ({ page }) => {
    const { contact, products } = await trade(page, 1);
    const items = [{ product: products[0], description: 'Bolts', quantity: 1, unitPrice: 1000, tax: 100 }];
    const draft = await post(page, 'sales/saveDraft', { contact, dateTime: await today(page), items });
    await openPage(page, `sales/${draft.id}`);
    // Back comes first, and it must leave the line at 1,100. OK then starts from quantity 1 again
    // and gives 2 × 1,000 with 200 of tax, so the tax grows with the quantity. Had Back kept its
    // change, OK would lead to 3,300.
    for (const [leave, amount] of [
      ['Back', '1,100'],
      ['OK', '2,200'],
    ]) {
      await page.getByText('Bolts').tap();
      await page.getByRole('button', { name: 'Increase' }).tap();
      await page.getByRole('button', { name: leave }).last().tap();
      if (leave === 'Back') await page.getByRole('button', { name: 'Yes' }).tap();
      await expect(total(page)).toHaveText(amount);
    }
    // The id stays the same: approving turns the draft itself into the invoice.
    expect(await saveAs(page, 'Approved')).toMatchObject({ id: draft.id, totalAmount: 2200 });
  });
});

test.describe('with serial numbers and dollars', () => {
  test.use({ storageState: signedOut });

  test('what a bill brings in is sold once, and a low price is asked about', async ({ page }) => {
    // The test changes currencies, serial numbers and price alerts for a whole business, so it
    // works in one from ownBusiness and passes its year with each call and address.
    const { year } = await ownBusiness(page, { supportMultiCurrency: true, otherCurrencies: 'USD' });
    const ask = (path: string, body?: object) => call(page, path, body, year);
    await ask('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 1000 }] });
    // The first category of each list is enough: one from list 3 for the contact, one from list 1
    // for the product.
    const [[people], [goods]] = [await ask('category/list/3'), await ask('category/list/1')];
    const defaultContact = await ask('contact/save', { displayName: 'Mina', category: people, active: true });
    // The name holds markup, which has to appear as plain text in the line and in the question.
    // The price of 2000 lies below the cost of 2500, which later brings up that question.
    await ask('product/save', {
      name: 'Drill <b>',
      productType: 1,
      category: goods,
      purchaseCost: 2500,
      salesPrice: 2000,
    });
    // With a default contact, the sales page needs no customer picked further down.
    await ask('setting/updateInvoiceSetting', {
      enableSerialNumber: true,
      showLowSalesPriceAlert: true,
      defaultContact,
    });
    await speak(page, 'en');
    // Fills a row with the product and opens its serial numbers. Alt+ArrowDown waits for the
    // description to have the focus, a sign that the product has been taken.
    const serialsOf = async (row: number) => {
      await cell(page, row, 1).click();
      await pick(page, 'Drill');
      await expect(page.getByRole('textbox', { name: 'Description' })).toBeFocused();
      await page.keyboard.press('Alt+ArrowDown');
      await expect(page.getByRole('dialog').getByRole('textbox')).toBeFocused();
    };

    await page.goto(`/app/${year}/bill`);
    await expect(page.getByRole('combobox', { name: 'Currency' })).toBeVisible();
    // Somebody else corrects the rate while the bill is open.
    await ask('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 500 }] });
    await page.getByRole('combobox', { name: 'Currency' }).click();
    await page.getByRole('option', { name: 'USD' }).click();
    await page.getByRole('combobox', { name: 'Vendor' }).focus();
    await pick(page, 'Mina');
    await serialsOf(0);
    // Seven numbers are typed, but S1 comes twice and counts once, so the quantity is six.
    await page.keyboard.type('S1\nS2\nS1\nS3\nSN-4\nSN-5\nSN-6\n');
    await page.getByRole('button', { name: 'OK' }).click();
    // 2500 at the corrected rate of 500 is 5 dollars, and six pieces make 30.00. The old rate of
    // 1000 would have given 15.00.
    await expect(total(page)).toHaveText('30.00');
    expect(await saveAs(page, 'Approved')).toMatchObject({
      currencyRate: 500,
      items: [{ serialNumbers: { length: 6 } }],
    });

    await page.goto(`/app/${year}/sales`);
    await serialsOf(0);
    await expect(page.getByRole('checkbox')).toHaveCount(6);
    // A scanner sends one number right behind the other.
    await page.keyboard.type('S2\nSN-6\n');
    await expect(page.getByRole('dialog')).toBeHidden();
    await serialsOf(1);
    // Two of the six numbers are on the first line, so only four are offered to the second, though
    // nothing has been saved yet.
    await expect(page.getByRole('checkbox')).toHaveCount(4);
    await page.getByRole('checkbox', { name: 'S3' }).check();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(cell(page, 0, 2)).toHaveText('Drill <b> - S2, SN-6');

    // saveAs would not do here: it waits for the server's answer, which cannot come before the
    // question about the price is answered.
    await page.keyboard.press('F8');
    await page.getByRole('button', { name: 'Approve and start next' }).click();
    await expect(page.getByText(/sold below cost/)).toContainText('Drill <b>');
    await page.getByRole('button', { name: 'Yes' }).click();
    await expect(page.getByText('Invoice saved.')).toBeVisible();

    await page.getByRole('button', { name: 'Serial number', exact: true }).click();
    await expect(page.getByRole('dialog').getByRole('textbox')).toBeFocused();
    // Both numbers must land on the first line: the second joins the one already there.
    for (const serial of ['SN-4', 'SN-5']) {
      await page.keyboard.type(`${serial}\n`);
      await expect(cell(page, 0, 2)).toContainText(serial);
    }
  });
});
