/*
 * Drives the editors and lists of contacts, salesmen, products and price-list pages in English,
 * and checks above all what the page sends to the server. Records that a test needs beforehand are
 * saved directly through post; the page then works on them by keys, buttons and grid cells. The
 * helper sent ties a step to its call and hands back the request's body for comparison. Words and
 * ids from early steps find the same records later, so the steps within a test depend on their
 * order.
 */
import { devices, expect, type Page, test } from '@playwright/test';
import writeXlsx from 'write-excel-file/node';
import { openPage, ownWord, post, sentTo, speak } from './session';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const combo = (page: Page, name: string) => page.getByRole('combobox', { name, exact: true });

/** The body of the call that some work brings about. */
async function sent(page: Page, path: string, work: () => Promise<unknown>) {
  // The wait starts before the work, because an answer that came in between would be missed. The
  // star at the end lets a query string follow the path.
  const [answer] = await Promise.all([page.waitForResponse(`**/api/${path}*`), work()]);
  expect(answer.status()).toBe(200);
  return answer.request().postDataJSON();
}

async function command(page: Page, name: string) {
  await button(page, 'More').click();
  await button(page, name).click();
}

// The tests find buttons and fields by their English names, so the language is set before a page
// is opened. Names that are stored as data, such as the category اشخاص, stay Persian.
test.beforeEach(({ page }) => speak(page, 'en'));

test('a contact takes a suggested name and a category that is made on the way', async ({ page }) => {
  const [name, category] = [ownWord(), ownWord()];
  await openPage(page, 'contact');
  await expect(combo(page, 'Category')).toHaveValue('اشخاص');
  // The category that came by itself is no change.
  await page.keyboard.press('F10');
  await expect(page).toHaveURL(/contacts$/);
  await page.keyboard.press('F4');

  await page.getByLabel('First name').fill('Sara');
  await page.getByLabel('Last name').fill(name);
  await page.keyboard.press('Tab');
  await page.getByRole('option', { name: `${name}, Sara` }).click();
  await combo(page, 'Category').click();
  await button(page, 'New category').click();
  await page.getByLabel('Category name').fill(category);
  await page.keyboard.press('Enter');
  // The new category stands under the root that was preselected, so its path becomes the root's
  // name, " : " and its own name.
  await page.getByRole('treeitem', { name: category }).dblclick();
  const saved = await sent(page, 'contact/save', () => page.keyboard.press('F8'));
  expect(saved).toMatchObject({
    displayName: `${name}, Sara`,
    category: { path: `اشخاص : ${category}` },
    active: true,
  });

  await expect(page.getByText('Contact saved.')).toBeVisible();
  await page.keyboard.press('F4');
  await expect(page.getByLabel('Last name')).toHaveValue('');
  // After saving, F4 empties the name but carries the category over to the next contact.
  await expect(combo(page, 'Category')).toHaveValue(`اشخاص : ${category}`);

  await combo(page, 'Category').click();
  await button(page, 'Edit category').click();
  await page.getByLabel('Category name').fill(`${category} 2`);
  await page.keyboard.press('Enter');
  // The box has to show the new name although the category was not chosen again.
  await expect(combo(page, 'Category')).toHaveValue(`اشخاص : ${category} 2`);
});

test('contacts are imported, merged, sent their statement, and printed as their tab shows them', async ({ page }) => {
  const name = ownWord();
  // The heading is row 1 of the sheet, so these become rows 2 to 4. The middle one has an address
  // but no name: it is the #3 in the log, and 2 of the 3 rows are imported.
  const rows = [
    ['', `${name} one`],
    ['', '', 'no name'],
    ['', `${name} two`],
  ];
  const buffer = await writeXlsx([['Code', 'Name', 'Address'], ...rows]).toBuffer();
  await openPage(page, 'contacts');
  await command(page, 'Import from Excel');
  await page.locator('input[type=file]').setInputFiles({ name: 'people.xlsx', mimeType: '', buffer });
  await button(page, 'Upload').click();
  await expect(page.getByText(/Rows imported: 2\..*Not imported: 1\./)).toBeVisible();
  await expect(page.getByRole('log').locator('div')).toHaveText([/#3: Display name is required/]);
  await page.keyboard.press('Escape');

  await page.getByRole('textbox', { name: /Display name/ }).fill(name);
  // A locator is looked up anew at each use, so the same constant stands for two rows before the
  // merge and for one after it.
  const found = page.getByRole('row').filter({ hasText: name });
  await expect(found).toHaveCount(2);
  // all() does not wait for rows to appear; the count of 2 just before makes sure that both are
  // there.
  for (const row of await found.all()) await row.getByRole('checkbox').first().click();
  await button(page, 'More').click();
  await page.getByRole('button', { name: /^Merge/ }).click();
  await button(page, 'OK').click();
  await expect(found).toHaveText([/ one/]);

  // No search finds both of these, so the second one is chosen in the popup.
  const [{ category }] = (await post(page, 'contact/list', { take: 1 })).data;
  const other = await post(page, 'contact/save', { displayName: ownWord(), category });
  await found.getByRole('checkbox').first().click();
  await command(page, 'Merge contacts');
  await combo(page, 'Other contact').fill(other.displayName);
  await page.getByRole('option', { name: other.displayName }).click();
  const merged = await sent(page, 'contact/merge', () => page.keyboard.press('F8'));
  // The ticked contact is the one that stays. The list of those merged into it holds just the
  // popup's choice, and the row ending in "one" is still found.
  expect(merged.contactsId).toEqual([other.id]);
  await expect(found).toHaveText([/ one/]);

  await found.getByRole('checkbox').first().click();
  await command(page, 'Statement link');
  await button(page, 'Create').click();
  await page.getByRole('dialog').getByRole('textbox').first().fill(`${name}@ledgora.example`);
  await sent(page, 'contact/sendContactCardLinkViaEmail', () => button(page, 'Send').click());
  // At least 20 characters must follow the path, so a link without its key would fail here.
  expect(sentTo(`${name}@ledgora.example`)).toMatch(/public\/contact-card\/.{20}/);

  await found.getByRole('checkbox').first().click();
  // Opening the last tab makes the page ask for its contacts by id. These ids are kept, because
  // the print below has to carry the same list along with that tab's title.
  const { idList } = await sent(page, 'contact/selectiveList', () => page.getByRole('tab').last().click());
  await command(page, 'Print');
  const print = await sent(page, 'print/contacts', () =>
    page
      .getByRole('dialog')
      .getByRole('button', { name: /^(OK|Print)$/ })
      .click(),
  );
  expect([print.title, print.idList]).toEqual(['Without-Transaction', idList]);
});

test('a salesman gets percentages by product and category, and an account by its typed name', async ({ page }) => {
  const [{ category }] = (await post(page, 'contact/list', { take: 1 })).data;
  const name = ownWord();
  await post(page, 'contact/save', { displayName: name, category });
  await openPage(page, 'salesman');
  await page.getByRole('textbox', { name: 'Name' }).fill(name);
  // Rows and columns count from 0. A click in column 0 ticks the row; in a later column it opens
  // the cell for typing.
  const cell = (row: number, column: number) => page.locator('lg-grid tbody tr').nth(row).locator('td').nth(column);

  await button(page, 'Percent by product').click();
  for (const row of [0, 1]) await cell(row, 0).click();
  await button(page, 'Percent').click();
  await page.getByRole('dialog').last().getByRole('textbox').first().fill('5');
  await page.keyboard.press('Enter');
  // Both products have 5 percent now; the first is taken out again, so one product row is left to
  // be saved.
  await cell(0, 0).click();
  await button(page, 'Delete').click();
  await button(page, 'OK').click();
  await button(page, 'Percent by category').click();
  await cell(1, 3).click();
  await page.keyboard.type('0');
  await button(page, 'OK').click();

  await page.getByRole('switch', { name: /in documents/ }).click();
  await combo(page, 'Contact').fill(name);
  await page.getByRole('option', { name }).click();
  const account = combo(page, 'Expense account');
  await account.click();
  const group = (await page.getByRole('treeitem').first().innerText()).trim();
  await account.fill(group);
  // The first entry of the tree is a group, not an account, so its typed name is not accepted and
  // the box is emptied on leaving. The name typed next belongs to an account and is taken.
  await page.keyboard.press('Tab');
  await expect(account).toHaveValue('');
  await account.fill('پورسانت');
  await page.keyboard.press('Enter');

  const { salesman, items } = await sent(page, 'salesman/save2', () => page.keyboard.press('F8'));
  expect([salesman.contact.displayName, salesman.expenseAccount.name]).toEqual([
    name,
    expect.stringContaining('پورسانت'),
  ]);
  // toMatchObject also compares the length of an array, so exactly these two rows may be sent. The
  // product's row has categoryId 0 and the category's row productId 0. The category got a typed 0
  // for returns, while its untouched sales percentage goes out as -1, which keeps "none given"
  // apart from 0.
  expect(items).toMatchObject([
    { categoryId: 0, salesPercent: 5, salesReturnPercent: 0 },
    { productId: 0, salesPercent: -1, salesReturnPercent: 0 },
  ]);
});

test('a product is copied, its prices are changed, and its labels are counted', async ({ page }) => {
  const name = ownWord();
  await openPage(page, 'product');
  // The name is first typed wrongly and corrected after the code. The saved salesInfo must equal
  // the second spelling, so it has to follow the name as it changes.
  await page.getByLabel('Product name').fill('Ketle');
  await page.getByLabel('Product code').fill(name);
  await page.getByLabel('Product name').fill(name);
  await page.getByLabel('Barcode').fill(`${name}1;${name}2`);
  await page.getByLabel('Sales price').fill('1000');
  expect(await sent(page, 'product/save', () => page.keyboard.press('F8'))).toMatchObject({ salesInfo: name });
  await button(page, 'Copy').click();
  // The copy must not take over the barcodes of the first product. The label test below relies on
  // this when it searches for one of them.
  await expect(page.getByLabel('Barcode')).toHaveValue('');
  await expect(page.locator('#pr-code + * [role=status]')).toBeVisible();
  const copied = await sent(page, 'product/save', () => page.keyboard.press('F8'));
  expect(copied.salesInfo).toBe(copied.name);
  // Reads the two products back from the server. Sorting by code gives them a fixed order, on
  // which the ids and the rows 0 and 1 below depend.
  const stored = async () =>
    (await post(page, 'product/list', { filter: ['name', 'contains', name], sort: [{ selector: 'code' }] })).data;
  const ids = (await stored()).map(({ id }: { id: number }) => id);

  await openPage(page, 'update-price');
  // The box in the heading has to take in the products beyond the visible page too. The pattern
  // below accepts 21 to 29, 30 to 99 and any number of three or more digits, but not 20.
  await page.locator('thead').getByRole('checkbox').first().click();
  await button(page, 'Percent').click();
  // More than a page.
  await expect(page.getByText(/prices of (2[1-9]|[3-9]\d|\d{3,}) items/)).toBeVisible();

  // An array in a template string is joined by commas: [4, 5] gives id-list=4,5.
  await openPage(page, `update-price?id-list=${ids}`);
  const rows = page.locator('lg-grid tbody tr');
  const cell = (row: number, column: number) => rows.nth(row).locator('td').nth(column);
  await expect(rows).toHaveCount(2);
  await cell(0, 9).click();
  await page.keyboard.type('800');
  await sent(page, 'product/changePrice', () => page.keyboard.press('F8'));
  // The second product is changed another way: it is ticked, and Enter in the dialog saves the
  // change without F8.
  await cell(1, 0).click();
  await button(page, 'Percent').click();
  await page.getByRole('radio', { name: 'Decrease' }).click();
  await page.getByRole('textbox', { name: 'Percent' }).fill('10');
  await sent(page, 'product/changePrice', () => page.keyboard.press('Enter'));
  // The next change is not for these products too.
  await expect(cell(1, 0).getByRole('checkbox')).not.toBeChecked();
  // The first product keeps its 1000 and gets 800 in a price list; the second goes from 1000 down
  // by 10 percent to 900 and gets no price-list entry.
  expect(await stored()).toMatchObject([
    { salesPrice: 1000, priceList: [{ price: 800 }] },
    { salesPrice: 900, priceList: [] },
  ]);

  await openPage(page, 'barcode-labels');
  await page.getByRole('textbox', { name: /^Name|: Name/ }).fill(name);
  await expect(rows).toHaveCount(2);
  await cell(0, 3).click();
  await combo(page, 'Barcode').click();
  await page.getByRole('option', { name: `${name}2` }).click();
  await cell(0, 8).click();
  await page.keyboard.type('3');
  await page.locator('thead').getByRole('checkbox').first().click();
  const labels = await sent(page, 'print/barcode', () => button(page, 'Print').click());
  // The first row was given its second barcode and 3 labels. The second was just ticked, so its
  // quantity goes out as -1 and no barcode is named for it.
  expect(labels).toMatchObject({ productIds: ids, quantities: [3, -1], barcodes: [`${name}2`, ''], priceList: '' });
  // The labels of the next products are not printed with these again.
  await expect(cell(0, 0).getByRole('checkbox')).toBeChecked();
  // The copy has no barcode, so this search leaves the first product alone. It was ticked before
  // the print; its cleared box shows that the selection did not outlive the next search.
  await page.getByRole('textbox', { name: /^Barcode|: Barcode/ }).fill(`${name}2`);
  await expect(rows).toHaveCount(1);
  await expect(cell(0, 0).getByRole('checkbox')).not.toBeChecked();
});

test('a price-list page gets its link when it is saved, and its copy another', async ({ page }) => {
  const name = ownWord();
  const dates = { startDate: '2026-04-01T00:00:00', endDate: '2026-05-01T00:00:00' };
  // This page is saved directly, and its key is kept to compare with the link of the copy.
  const { key } = await post(page, 'priceListPage/save', { name, title: name, ...dates, products: [] });
  await openPage(page, 'price-lists');
  await button(page, 'List').click();
  await page.locator('.page', { hasText: name }).getByRole('button', { name: 'Copy' }).click();
  await expect(page.getByLabel('Page title')).toHaveValue(name);
  // A copy starts without a link; it gets one from the save below, not from the page it was made
  // from.
  await expect(page.getByLabel('Page link')).toHaveValue('');

  await button(page, 'Add').click();
  const chooser = page.getByRole('dialog');
  for (const row of [0, 1]) await chooser.locator('tbody tr').nth(row).getByRole('checkbox').click();
  await chooser.getByRole('button', { name: /^(OK|Add)$/ }).click();
  const { products } = await sent(page, 'priceListPage/save', () => page.keyboard.press('F8'));
  expect(products).toHaveLength(2);
  await expect(page.getByLabel('Page link')).toHaveValue(/public\/price-list\/.{30}/);
  // The pattern matches anywhere in the value, so the first page's key may not occur in the copy's
  // link at all.
  await expect(page.getByLabel('Page link')).not.toHaveValue(new RegExp(key));
});

test.describe('on a phone', () => {
  // The device's whole entry also holds defaultBrowserType, which Playwright does not accept
  // inside a describe group, so these three settings are picked out.
  const { viewport, hasTouch, isMobile } = devices['Pixel 7'];
  test.use({ viewport, hasTouch, isMobile });

  test('a select forgets its search when it is opened again, and makes the contact that is missing', async ({
    page,
  }) => {
    const name = ownWord();
    await openPage(page, 'salesman');
    await page.getByRole('switch', { name: /in documents/ }).click();
    const rows = page.locator('app-contact-option');
    await combo(page, 'Contact').click();
    await expect(rows.first()).toBeVisible();
    await page.getByRole('textbox', { name: 'Search' }).fill(name);
    await expect(rows).toHaveCount(0);
    // The form behind the open layer may have buttons of the same name; last() takes the one that
    // comes latest in the document, which belongs to the layer.
    await button(page, 'Back').last().click();
    await combo(page, 'Contact').click();
    // The word before matched no contact, so rows can be visible here only if the search was
    // emptied on closing.
    await expect(rows.first()).toBeVisible();

    await button(page, 'New').last().click();
    await combo(page, 'Display name').fill(name);
    await combo(page, 'Category').click();
    await page.getByRole('treeitem').first().click();
    // OK confirms the category and Save stores the contact. The contact then has to stand in the
    // salesman's box without being searched for.
    await button(page, 'OK').click();
    await button(page, 'Save').last().click();
    await expect(combo(page, 'Contact')).toHaveValue(new RegExp(name));
  });
});
