/*
 * Follows a purchase and a sale through the cards of project, contact and product, then through
 * the tax report, and a bank's receipts through its transactions and the users' log. The records
 * are saved through the API under a new project, so that totals can be checked to the unit in a
 * company that other tests use too. For buyAndSell the figures are 10 × 500 = 5,000 bought and 7 ×
 * 1,000 = 7,000 sold. Where a report is printed or exported, the name of the downloaded file is
 * checked as well.
 */
import { expect, type Page, test } from '@playwright/test';
import { openPage, post } from './session';
import { today, trade } from './trade';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const row = (page: Page, name: string | RegExp) => page.getByRole('row', { name });
const select = (page: Page, name: string) => page.getByRole('combobox', { name, exact: true });

/**
 * Matches part of an option's text and takes the first hit, so the text must be distinct enough to
 * come first.
 */
async function choose(page: Page, label: string, text: string) {
  await select(page, label).click();
  await page.getByRole('option', { name: text }).first().click();
}

/**
 * For boxes that are searched by typing: the text is filled in before the option is picked.
 */
async function find(page: Page, label: string, text: string) {
  await select(page, label).fill(text);
  await page.getByRole('option', { name: text }).first().click();
}

async function saves(page: Page, name: string, work: () => Promise<unknown>) {
  // Waiting and working start together, or a quick download could be over before anybody listens.
  const [download] = await Promise.all([page.waitForEvent('download'), work()]);
  expect(download.suggestedFilename()).toBe(name);
}

/**
 * The page and the dialog both have a PDF button. The first opens the dialog, and the second,
 * looked up inside it, starts the download.
 */
async function savesPdf(page: Page, name: string) {
  await page.getByRole('button', { name: 'PDF' }).click();
  await saves(page, name, () => page.getByRole('dialog').getByRole('button', { name: 'PDF' }).click());
}

/** In a project of their own, ten boxes are bought from a contact at 500, and seven are sold to it at 1,000. */
async function buyAndSell(page: Page) {
  const { contact, products } = await trade(page, 1);
  const [product] = products;
  const project = await post(page, 'project/save', { title: `Site ${contact.displayName}` });
  // The area picks the endpoint, bill for the purchase and sales for the sale; the rest of the
  // record has the same shape.
  const invoice = async (area: string, quantity: number, unitPrice: number) =>
    post(page, `${area}/saveApproved`, {
      contact,
      project,
      dateTime: await today(page),
      items: [{ product, quantity, unitPrice }],
    });
  // The purchase is awaited first, so that ten boxes are in stock before seven are sold.
  await invoice('bill', 10, 500);
  return { contact, product, project, sale: await invoice('sales', 7, 1000) };
}

test('from a project to its debtor, on to the product that was sold, and onto paper', async ({ page }) => {
  const { contact, product, project, sale } = await buyAndSell(page);
  await openPage(page, 'reports');
  await page.getByRole('link', { name: 'Project card' }).click();
  await find(page, 'Project', project.title);
  // Only the boxes that were sold count as cost: 7 × (1,000 - 500) = 3,500.
  await expect(page.getByRole('link', { name: /^Profit 3,500/ })).toBeVisible();
  // The contact owes 7,000 and is owed 5,000, which leaves a debt of 2,000. The locator is looked
  // up anew at each use, so it still works after the way back.
  const debtors = page.getByRole('link', { name: /^Debtors 2,000/ });
  await debtors.click();
  await expect(row(page, /^Sum/)).toBeVisible();
  // F10 leads back, and the focus has to return to the link that was followed, so that Enter can
  // open it again without a mouse.
  await page.keyboard.press('F10');
  await expect(debtors).toBeFocused();
  await page.keyboard.press('Enter');

  await expect(select(page, 'Project')).toHaveAccessibleDescription(project.title);
  await expect(row(page, /^Sum/)).toHaveText(/7,000\s*5,000\s*2,000\s*Dr/);
  await saves(page, 'debtors-creditors.xlsx', () => button(page, 'Export to Excel').click());
  await page.getByRole('link', { name: contact.code }).click();

  await expect(page.getByRole('button', { name: /^2,000 .* Debit$/ })).toBeVisible();
  // The link has to carry this contact's id, so that the list it opens is limited to his unpaid
  // invoices.
  await expect(page.getByRole('link', { name: '1 invoice - 7,000' })).toHaveAttribute(
    'href',
    new RegExp(`not-paid=${contact.id}`),
  );
  await page
    .getByRole('button', { name: new RegExp(`${sale.number} - ${contact.displayName}`) })
    .last()
    .click();
  await expect(page.getByRole('dialog').getByText(product.name).first()).toBeVisible();
  await page.keyboard.press('Escape');
  await savesPdf(page, `${contact.displayName}.pdf`);

  await page.getByRole('tab', { name: 'Transactions by product' }).click();
  await expect(row(page, product.name)).toHaveText(/10 box\s*7 box\s*5,000\s*7,000/);
  await page.getByRole('link', { name: product.code }).click();

  // Seven of the ten boxes went out, which leaves three.
  await expect(row(page, 'Sales invoice')).toHaveText(/7 box\s*3 box\s*7,000\s*1,000/);
  // A box holds ten pieces, so 7 and 3 boxes become 70 and 30 pieces while the amounts stay as
  // they are.
  await choose(page, 'Quantity', '30 piece');
  await expect(row(page, 'Sales invoice')).toHaveText(/70 piece\s*30 piece\s*7,000\s*1,000/);
  await page.getByRole('tab', { name: 'Customers and vendors' }).click();
  await button(page, 'View transactions').click();
  // One purchase and one sale make two invoices.
  await expect(page.getByRole('dialog').getByRole('button', { name: /invoice \d/ })).toHaveCount(2);
  await page.keyboard.press('Escape');
  await savesPdf(page, `${product.code} - ${product.name}.pdf`);

  await page.getByRole('tab', { name: 'Other' }).click();
  await choose(page, 'Account', 'فروش');
  // The sales account has only the credit of 7,000, hence 0 on the debit side.
  await expect(row(page, /^Sum/)).toHaveText(/0\s*7,000/);
  await savesPdf(page, 'ledger.pdf');
});

test('the tax report groups on the device, and its file wants a season and a taxpayer', async ({ page }) => {
  const { contact, project } = await buyAndSell(page);
  await openPage(page, `report/tax?project=${project.id}`);
  await choose(page, 'Type', 'All');
  // The purchase and the sale are separate rows until they are grouped by contact; then one row
  // adds them up, 5,000 + 7,000 = 12,000.
  await expect(row(page, contact.displayName)).toHaveCount(2);
  await choose(page, 'Grouped by', 'Contact');
  await expect(row(page, contact.displayName)).toHaveText(/12,000/);
  await savesPdf(page, 'tax.pdf');

  await page.getByRole('button', { name: 'TTMS' }).click();
  const form = page.getByRole('dialog');
  const ok = form.getByRole('button', { name: 'OK' });
  // The year is that of the report.
  await ok.click();
  // OK on an incomplete form leads to the season. It does so again below, when the text boxes are
  // filled and the season is still missing.
  await expect(select(page, 'فصل')).toBeFocused();
  // Year and month are worked out in the browser by the Persian calendar, with Latin digits.
  // parseInt drops what may follow the number, such as the era after the year.
  const [year, month] = await page.evaluate(() =>
    (['year', 'month'] as const).map((part) =>
      parseInt(new Date().toLocaleDateString('en-u-ca-persian', { [part]: 'numeric' })),
    ),
  );
  const typed = { سال: year, 'کد ملی/شناسه': '1234567890', 'کد پستی': '1234567890', 'پیش شماره تلفن': '021' };
  for (const [label, value] of Object.entries(typed)) await form.getByLabel(label).fill(String(value));
  // The pattern is tied to the start, because the label of the area code also contains this word.
  await form.getByRole('textbox', { name: /^تلفن/ }).fill('5550000');
  await ok.click();
  await expect(select(page, 'فصل')).toBeFocused();
  // Months 1 to 12 fall into four seasons of three: month 2 gives index 0, spring, and month 12
  // gives index 3, winter.
  await choose(page, 'فصل', ['بهار', 'تابستان', 'پاییز', 'زمستان'][Math.floor((month - 1) / 3)]);
  await choose(page, 'نوع مودی', 'حقوقی');
  await find(page, 'کد شهر', 'شیراز');
  await find(page, 'کد اداره کل امور مالیاتی', 'فارس');
  await saves(page, 'ttms.zip', () => ok.click());
  // The form keeps what was typed after the file has been saved.
  await expect(form.getByLabel('کد پستی')).toHaveValue('1234567890');
});

test("a bank's transactions are narrowed without a new read, and the log tells who made it", async ({ page }) => {
  const { contact } = await trade(page, 0);
  // The bank is named after the contact, so that the same name finds its entry in the log at the
  // end.
  const bank = await post(page, 'bank/save', { name: contact.displayName, currency: 'IRR' });
  const project = await post(page, 'project/save', { title: `Site ${contact.displayName}` });
  // One receipt outside the project and one inside it, so that narrowing has something to leave
  // out.
  for (const [amount, ofProject] of [
    [300, null],
    [40, project],
  ]) {
    const money = { items: [{ contact, amount }], transactions: [{ type: 3, bank, amount }] };
    await post(page, 'receipt/save', { dateTime: await today(page), receiptType2: 1, project: ofProject, ...money });
  }
  await openPage(page, `report/bank-transactions?id=${bank.id}`);
  // Without a filter the last balance is 300 + 40 = 340.
  await expect(row(page, contact.displayName).last()).toHaveText(/40\s*340\s*Dr/);
  // Any further read would fail now, so the filter has to work on the loaded rows. The balance is
  // counted afresh: the one row left shows 40 and 40.
  await page.route('**/report/getBankTransactions*', (route) => route.abort());
  await find(page, 'Project', project.title);
  await expect(row(page, contact.displayName)).toHaveText(/40\s*40\s*Dr/);
  await savesPdf(page, 'bank-transactions.pdf');

  await openPage(page, 'report/users-log');
  await page.getByRole('textbox', { name: 'Description' }).fill(contact.displayName);
  // The backslashes are doubled because the pattern is built from a string; it asks for a time
  // with seconds, then the bank's code.
  await expect(row(page, /Save bank/)).toHaveText(new RegExp(`\\d\\d:\\d\\d:\\d\\d.*${bank.code}`));
});
