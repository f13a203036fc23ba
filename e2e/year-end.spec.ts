/*
 * Walks through the opening balance, the closing of a fiscal year and what is paid across its
 * border. `company` prepares a business in two currencies by server calls, and the helpers below
 * then fill a section of the opening balance row by row and check its tile. The amounts build on
 * each other, so a changed price or rate moves the totals expected further down. A closed year is
 * followed by one whose address is the business key with `y2`.
 */
import { devices, expect, type Locator, type Page, test } from '@playwright/test';
import { ReceiptTransactionType, ReceiptType } from '../common/enums';
import { follow } from './long-line';
import { call, ownBusiness } from './newcomer';
import { tapNext } from './phone';
import { enter, signedOut, speak } from './session';

test.use({ storageState: signedOut });

/**
 * Takes a page or a part of it, so that a button can be sought in one dialog when others have the
 * same name.
 */
const button = (place: Page | Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });
/**
 * Dialogs stack, and the last is the uppermost. It is looked up anew at each use, so it follows
 * them as they open and close.
 */
const top = (page: Page) => page.getByRole('dialog').last();
/**
 * The name must be followed by a space and its amount, so "Other" doesn't find "Other liabilities
 * 400".
 */
const tile = (page: Page, name: string) => button(page.locator('.panel'), new RegExp(`^${name} [\\d(]`));

/** A business in rials and dollars with one owner, a customer, a dollar account, a warehouse and a product. */
async function company(page: Page) {
  const { key, year } = await ownBusiness(page, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const post = (path: string, body: unknown) => call(page, path, body, year);
  const category = async (type: number) => (await call(page, `category/list/${type}`, undefined, year))[0];
  const contact = await post('contact/save', { displayName: 'Owner', category: await category(3) });
  await post('shareHolder/save', [{ contact, sharePercent: 100 }]);
  await post('contact/save', { displayName: 'Customer', category: await category(3) });
  await post('bank/save', { name: 'Dollars', currency: 'USD' });
  await post('warehouse/save', { name: 'Central' });
  await post('product/save', { name: 'Drill', category: await category(1), purchaseCost: 500 });
  // One dollar is 100 rials until the test revalues it.
  await post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 100 }] });
  await speak(page, 'en');
  return { key, year, post, open: (path: string) => page.goto(`/app/${year}/${path}`) };
}

/** A record is picked in the cell that has the keyboard. */
async function pick(page: Page, name: string): Promise<void> {
  // Typing before the cell has the focus would lose the name. Enter takes the first option, so
  // that one must show the name before the key is pressed.
  await expect(page.locator('tbody input:focus')).toBeVisible();
  await page.keyboard.type(name);
  await expect(page.getByRole('listbox').getByRole('option').first()).toContainText(name);
  await page.keyboard.press('Enter');
}

async function newRow(page: Page, section: string): Promise<void> {
  await tile(page, section).press('Enter');
  // F4 adds a row to the section only once its dialog is open, hence the wait for the heading.
  await expect(top(page).getByRole('heading')).toContainText(section);
  await page.keyboard.press('F4');
}

async function save(page: Page, section: string, amount: string): Promise<void> {
  await page.keyboard.press('F8');
  // A save that is held back leaves the dialog open and fails here, before the amount is looked
  // at.
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(tile(page, section)).toContainText(amount);
}

test('an opening balance is typed, revalued, and carried into the next year', async ({ page }) => {
  // Triples the time limit, from 4 minutes to 12.
  test.slow();
  const { key, year, open } = await company(page);
  // The flag lets the tour appear and is kept per business, under the first five characters of its
  // key. It must be set before the page opens.
  await page.evaluate((key) => localStorage.setItem(`show-intro-opening-balance-${key.slice(0, 5)}`, '1'), key);
  await open('opening-balance');
  await expect(page.locator('.lg-tour')).toBeVisible();
  await expect(tile(page, 'Bank')).toHaveClass(/driver-active-element/);
  await button(page.locator('.lg-tour'), 'Close').click();

  // 10 dollars at 100 rials make 1,000.
  await newRow(page, 'Bank');
  await pick(page, 'Dollars');
  await enter(page, '10');
  await save(page, 'Bank', '1,000');

  // Two drills at their purchase cost of 500 make 1,000.
  await newRow(page, 'Inventory');
  await pick(page, 'Drill');
  await pick(page, 'Central');
  await enter(page, '2');
  await button(top(page), '#').click();
  const serials = page.getByRole('dialog', { name: 'Enter serial numbers' });
  // Whoever has deleted a number scans on.
  await page.keyboard.type('SN-0\n');
  await button(serials, 'Delete').click();
  await page.keyboard.type('SN-1\n');
  await expect(serials.getByRole('listitem')).toHaveText('SN-1');
  await button(serials, 'OK').click();
  await expect(button(page, '#')).toBeFocused();
  await save(page, 'Inventory', '1,000');

  // A cheque that lacks its bank holds the save back, and is not given up without a question.
  await newRow(page, 'Notes receivable');
  await pick(page, 'Customer');
  // The empty text leaves the bank out, which the refusal below has to name.
  await enter(page, '77', '', '300');
  await page.keyboard.press('F8');
  await expect(page.getByText(/row 1 is incomplete/)).toContainText('Bank');
  await button(top(page), 'Back').click();
  await button(page, 'No').click();
  await top(page).locator('tbody').getByRole('gridcell').nth(6).click();
  await enter(page, 'Melli');
  await save(page, 'Notes receivable', '300');

  await newRow(page, 'Other liabilities');
  await enter(page, 'تسهیلات بلندمدت بانکی', 'Loan', '', '400');
  await save(page, 'Other liabilities', '400');
  // The capital is what remains: 1,000 + 1,000 + 300 - 400 = 1,900.
  await expect(tile(page, 'Capital')).toContainText('1,900');

  await open('exchange');
  await button(page, 'Exchange rates').click();
  // At 150 rials the 10 dollars are worth 1,500 instead of 1,000, so the gain is 500.
  await top(page).getByRole('textbox').fill('150');
  await button(top(page), 'Save').click();
  await expect(page.getByText('Saved.')).toBeVisible();
  await button(top(page), 'Back').click();
  await expect(page.getByRole('row', { name: /Dollars/ })).toContainText('500');
  await page
    .getByRole('row', { name: /Dollars/ })
    .getByRole('checkbox')
    .click();
  await button(page, 'Create for selected').click();
  await expect(top(page)).toContainText('سود تسعیر ارز');
  await button(top(page), 'Back').click();
  // The gain is booked by now, so a second run finds nothing left to revalue.
  await button(page, 'Create for all').click();
  await expect(page.getByText(/No document was created/)).toBeVisible();

  // Opened before the year is closed, so that this tab still takes it for an open one.
  const other = await page.context().newPage();
  await other.goto(`/app/${year}/banks`);
  await expect(button(other, 'New')).toBeVisible();

  await open('close-financial-year');
  const divided = page.getByRole('group', { name: 'Divide the profit' }).getByRole('textbox', { name: 'Amount' });
  // Tax takes 20% of the profit of 500, which is 100, and leaves 400 to divide. The 9,000 typed is
  // more than that and goes back to 400.
  await page.getByRole('group', { name: 'Tax' }).getByRole('textbox', { name: 'Percent' }).fill('20');
  await divided.focus();
  await expect(divided).toHaveValue('400');
  await divided.fill('9000');
  await button(page, 'Close fiscal year').click();
  await expect(divided).toHaveValue('400');
  await button(page, 'Yes').click();
  await button(page, 'OK').click();
  await expect(page).toHaveURL(`/app/${key}y2/dashboard`);

  // Another tab hears of it with the first page that it opens a minute later.
  await other.evaluate(() => {
    // The old function is kept under its own name, since a new one that called `Date.now` would
    // call itself without end.
    const { now } = Date;
    Date.now = () => now() + 60_000;
  });
  // The shifted clock lives in the loaded page, and a full reload would lose it.
  await follow(other, `/app/${year}/sales`);
  await expect(other.getByRole('status').filter({ hasText: 'This fiscal year is closed.' })).toBeVisible();
  await other.close();

  await page.goto(`/app/${key}y2/opening-balance`);
  // Carried over at the new rate, not at the 1,000 that was typed.
  await expect(tile(page, 'Bank')).toContainText('1,500');
  await expect(tile(page, 'Other')).toContainText('400');
  await tile(page, 'Inventory').click();
  // The goods carried over can't be edited here, yet their list can still be exported and their
  // serial numbers seen.
  await expect(button(top(page), 'Save')).toBeHidden();
  // Listening starts before the click, or the download could begin unnoticed.
  const download = page.waitForEvent('download');
  await button(top(page), /Excel/).click();
  expect((await download).suggestedFilename()).toBe('Opening balance - Inventory.xlsx');
  await button(top(page), '#').click();
  await expect(top(page)).toContainText('SN-1');

  await page.goto(`/app/${year}/close-financial-year`);
  await expect(page.getByText('This fiscal year is closed and cannot be changed.')).toBeVisible();
  await expect(button(page, 'Close fiscal year')).toBeHidden();
});

test('money in rials settles an old sale in dollars once all of it has come, and one that was paid meanwhile is asked about', async ({
  page,
}) => {
  const { key, year, post } = await company(page);
  // By id the contacts come in the order `company` saved them: the owner first, then the customer.
  const [other, contact] = (await post('contact/list', { sort: [{ selector: 'id' }] })).data;
  const cash = await post('cash/save', { name: 'Till', currency: 'IRR' });
  const [category] = await call(page, 'category/list/2', undefined, year);
  const product = await post('product/save', { name: 'Repair', category, productType: 2 });
  const items = [{ product, quantity: 1, unitPrice: 10 }];
  const dateTime = '2026-04-01T00:00:00';
  // The sale of 10 dollars at this rate is worth 1,000 rials.
  const money = { currency: 'USD', currencyRate: 100 };
  const sale = await post('sales/saveApproved', { id: 0, dateTime, contact, items, ...money });
  const { id: inRials } = await post('sales/saveApproved', { id: 0, dateTime, contact: other, items });
  // The year is closed with both sales unpaid, so what is received for them belongs to the next
  // one.
  await post('closeFinancialYear/close', {
    newYearName: '1406',
    newYearStartDate: '2027-03-21T00:00:00',
    newYearEndDate: '2028-03-19T00:00:00',
    useInventorySystem: true,
    inventoryMethod: 0,
    tax: 0,
    profitDivision: 0,
    accountType: -1,
    createContactBalanceDocument: false,
  });
  const question = page.getByText('Does this settle “Sales invoice 1” of the earlier year?');
  // The rounds depend on each other: 400 of 1,000 leaves 600 and raises no question, then the 600
  // settles the rest and does.
  for (const [asked, paid, isWhole] of [
    ['1,000', '400', false],
    ['600', '600', true],
  ] as const) {
    await page.goto(`/app/${year}/sales-view/${sale.id}`);
    await button(page, 'Invoice receipt').click();
    await page.getByRole('combobox', { name: 'Currency' }).click();
    await page.getByRole('option', { name: /^IRR/ }).click();
    const amount = page.getByRole('textbox', { name: 'Amount' });
    await expect(amount).toHaveValue(asked);
    await amount.fill(paid);
    await button(page, 'Cash desk').click();
    await page.keyboard.press('F8');
    // Without waiting for the save, the check that no question appears could pass too early.
    await expect(page.getByText('Saved.')).toBeVisible();
    await expect(question).toBeVisible({ visible: isWhole });
  }

  await page.goto(`/app/${year}/sales-view/${inRials}`);
  await button(page, 'Invoice receipt').click();
  await button(page, 'Cash desk').click();
  // While the form still holds the full 10, another receipt pays 4 of it. Saving the form must
  // then notice the change.
  const part = {
    transactions: [{ type: ReceiptTransactionType.Cash, cash, amount: 4 }],
    items: [{ contact: other, amount: 4 }],
  };
  const received = { id: 0, dateTime: '2027-03-21T00:00:00', receiptType2: ReceiptType.Receive, ...part };
  await call(page, 'receipt/save', received, `${key}y2`);
  await page.keyboard.press('F8');
  await expect(page.getByText('paid or corrected meanwhile')).toBeVisible();
});

test.describe('on a phone', () => {
  // Playwright refuses a default browser type inside a group, as it would need another worker, so
  // it is taken out of the device.
  const { defaultBrowserType, ...phone } = devices['Pixel 7'];
  test.use(phone);

  test('a stored cheque is changed in its form and stays the same cheque', async ({ page }) => {
    const { year, open, post } = await company(page);
    const [payer] = (await post('contact/list', {})).data;
    const check = { number: '77', date: '2026-06-01T00:00:00', amount: 300, payer, payerBank: 'Melli', sayyad: '1234' };
    const stored = await post('openingBalance/update', {
      itemType: 6,
      items: [{ balance: 300, currencyRate: 1, check }],
    });
    await open('opening-balance');
    await tile(page, 'Notes receivable').tap();
    await page.getByText('Melli').tap();
    await page.getByRole('textbox', { name: 'Number' }).fill('78');
    await button(page, 'OK').tap();
    await tapNext(button(page, 'Save'));
    await expect(page.getByText('Melli')).toBeHidden();
    // One cheque in the list, with the old id and the number 78, shows that it was changed and not
    // replaced. The `sayyad`, which the test never touches, must survive the form.
    expect(await call(page, 'receivedCheck/list2', undefined, year)).toMatchObject([
      { id: stored.transactions[0].check.id, number: '78', sayyad: '1234' },
    ]);
  });
});
