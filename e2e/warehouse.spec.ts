/*
 * Walks a browser through receipts, transfers and stock counts of a warehouse. Each test makes a
 * business of its own, fills it through server calls, and only then works the pages by keyboard,
 * pointer or touch. Most start from `stocked`, whose `receive` brings the goods in when the
 * receipt itself isn't what is tested. What was saved is judged by the server's answer, which
 * `answerTo` catches, and the rest by what the screen shows.
 */
import { devices, expect, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { tapNext } from './phone';
import { signedOut, speak } from './session';

// Replaces the stored session that the desktop project loads, since `ownBusiness` is to start each
// test with a business of its own.
test.use({ storageState: signedOut });

/** A business of its own with two warehouses, and a purchase of 5 boxes of nails and 4 of screws that has not come yet. */
async function stocked(page: Page) {
  const { year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  const root = async (type: number) => (await ask(`category/list/${type}`))[0];
  // Ten pieces make a box, so the 5 boxes of nails can also be counted as 50 pieces, on which the
  // unit checks below rest.
  const like = { category: await root(1), mainUnit: 'box', subUnit: 'piece', conversionFactor: 10, salesPrice: 70 };
  const nails = await ask('product/save', { ...like, name: 'Nails', barcode: '111' });
  const screws = await ask('product/save', { ...like, name: 'Screws', barcode: '222' });
  const contact = await ask('contact/save', { displayName: 'Ironworks', category: await root(3) });
  const central = await ask('warehouse/save', { name: 'Central', isDefault: true });
  await ask('warehouse/save', { name: 'Shop' });
  // The place in the list pairs a quantity with its product: 5 with nails, 4 with screws.
  const items = [5, 4].map((quantity, place) => ({ product: [nails, screws][place], quantity, unitPrice: 100 }));
  const dateTime = '2026-03-22T00:00:00';
  const bill = await ask('bill/saveApproved', { contact, dateTime, items });
  // The buttons and fields are looked up by English names, so the language must be set before a
  // page is opened.
  await speak(page, 'en');
  return {
    ask,
    bill,
    open: (path: string) => page.goto(`/app/${year}/${path}`),
    // Brings the whole purchase into Central by one server call. The lines are those of the bill,
    // each with its warehouse added.
    receive: () =>
      ask('warehouseReceipt/quick', {
        dateTime,
        invoice: bill,
        items: items.map((line) => ({ ...line, warehouse: central })),
      }),
  };
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
/**
 * `hasText` matches any part of the row's text, so a name must occur in one row alone; two matches
 * would make a click fail.
 */
const row = (page: Page, name: string) => page.locator('tbody tr', { hasText: name });
/**
 * Columns count from 0.
 */
const cell = (page: Page, name: string, column: number) => row(page, name).locator('td').nth(column);

async function choose(page: Page, box: string, option: RegExp): Promise<void> {
  await page.getByRole('combobox', { name: box, exact: true }).click();
  await page.getByRole('option', { name: option }).click();
}

/** Answers what the server said. */
async function answerTo(page: Page, path: string, work: () => Promise<unknown>) {
  // Listening begins before the work does, or a quick answer could pass unheard. The star lets the
  // address carry a query.
  const [answer] = await Promise.all([page.waitForResponse(`**/${path}*`), work()]);
  // A refusal comes back as plain text, so a test can match its words just as it matches the
  // fields of a success.
  return answer.ok() ? answer.json() : answer.text();
}

async function scan(page: Page, keys: string): Promise<void> {
  await press(page, 'Barcode');
  // Keys go to whatever has the focus, so typing has to wait for the box. The status shows that a
  // scan was taken up, and the dialog must be gone before the next step uses the page.
  await expect(page.getByRole('textbox', { name: 'Barcode' }).last()).toBeFocused();
  await page.keyboard.type(keys);
  await expect(page.getByRole('dialog').getByRole('status')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toBeHidden();
}

test('a purchase comes in two parts, and goods move on to the shop', async ({ page }) => {
  const { ask, bill, open } = await stocked(page);
  const { keyboard } = page;
  const save = () => answerTo(page, 'warehouseReceipt/save', () => keyboard.press('F8'));
  await open(`warehouse-receipt?invoiceId=${bill.id}&invoiceType=${bill.invoiceType}`);
  await expect(page.getByRole('combobox', { name: 'Warehouse' })).toHaveAccessibleDescription(/Central/);
  await press(page, 'OK');
  // The line offers 5 boxes. In pieces that reads 50, and the 25 typed over it is saved as 2.5
  // boxes, because the answer counts in the main unit.
  await cell(page, 'Nails', 3).click();
  await choose(page, 'Unit', /piece/);
  await expect(page.getByRole('textbox', { name: 'Quantity' }).last()).toHaveValue('50');
  await keyboard.type('25');
  expect(await save()).toMatchObject({ number: 1, items: [{ quantity: 2.5 }, { quantity: 4 }] });

  await keyboard.press('F4');
  await page.getByRole('radio', { name: 'Purchase invoice' }).click();
  await choose(page, 'Purchase invoice', /Ironworks/);
  await press(page, 'OK');
  // Of 5 boxes 2.5 have come, so the second receipt offers the other 2.5. The screws came whole
  // the first time.
  await expect(cell(page, 'Nails', 4)).toHaveText('2.5');
  expect(await save()).toMatchObject({ invoice: { warehouseReceiptStatus: 2 } });

  // Without this setting the 9 screws asked for below, with 4 in stock, would not have to be
  // refused.
  await ask('setting/updateWarehouseSetting', { allowNegativeQuantity: false });
  await keyboard.press('F4');
  await page.getByRole('radio', { name: 'Transfer' }).click();
  await choose(page, 'Destination warehouse', /Shop/);
  await press(page, 'OK');
  // This is the third row. The nails scanned later come before the screws in what is sent, so the
  // screws are the second item there but row 3 on the screen.
  await page.locator('tbody tr').nth(2).locator('td').nth(1).click();
  await keyboard.type('Scr');
  await expect(page.getByRole('option')).toHaveText([/Screws.*4 box/]);
  await keyboard.press('Enter');
  await cell(page, 'Screws', 4).click();
  await keyboard.type('9\n');
  await scan(page, '111\n111\n');
  // The refusal names the row on the screen, though an empty one above it was not sent.
  await save();
  await expect(page.locator('.lg-notice.error')).toContainText(/these lines.*:\s*3\s*$/);
  // One box is within the 4 in stock, so the same form now saves: 2 nails from the two scans, then
  // 1 of screws.
  await cell(page, 'Screws', 4).click();
  await keyboard.type('1');
  expect(await save()).toMatchObject({ items: [{ quantity: 2 }, { quantity: 1 }] });

  await keyboard.press('F10');
  await page.getByRole('tab', { name: 'Out' }).click();
  await row(page, 'Transfer').getByRole('checkbox').click();
  await press(page, 'View');
  await expect(page.getByRole('dialog')).toContainText(/Destination warehouse\s*0002 - Shop/);
  await open('all-inventory');
  // Moving 2 of the 5 boxes leaves 3 in Central and 2 in the shop, still 5 together.
  await expect(row(page, 'Nails')).toHaveText(/5\s*3\s*2\s*5\s*$/);
  // The two receipts of 2.5 add up to the 5 bought, so nails have no difference to show.
  await page.getByRole('tab', { name: 'Quantity differences' }).click();
  await expect(row(page, 'Nails')).toBeHidden();
});

test('an invoice is received at once from its view', async ({ page }) => {
  const { bill, open } = await stocked(page);
  await open(`bill-view/${bill.id}`);
  await press(page, 'Quick incoming receipt');
  const popup = page.getByRole('dialog');
  // Only the line of the screws is sent elsewhere; the nails keep the default warehouse.
  await popup.locator('tbody tr', { hasText: 'Screws' }).getByText('Central').click();
  await page.keyboard.type('Shop');
  await page.getByRole('option', { name: /Shop/ }).click();
  // Two warehouses make two receipts, so the answer is a list with one for each.
  expect(await answerTo(page, 'warehouseReceipt/quick', () => page.keyboard.press('F8'))).toMatchObject([
    { warehouse: { name: 'Central' }, items: [{ quantity: 5 }] },
    { warehouse: { name: 'Shop' }, items: [{ quantity: 4 }] },
  ]);
  await page.keyboard.press('F10');
  await expect(page.getByRole('button', { name: 'Quick incoming receipt' })).toBeHidden();
});

test('the first warehouse, made while an invoice is received, has its goods already', async ({ page }) => {
  // `stocked` won't do here, as it makes warehouses and this test needs a business that has none.
  const { year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  const product = await ask('product/save', { name: 'Nails', category: (await ask('category/list/1'))[0] });
  const contact = await ask('contact/save', { displayName: 'Ironworks', category: (await ask('category/list/3'))[0] });
  const items = [{ product, quantity: 5, unitPrice: 100 }];
  const bill = await ask('bill/saveApproved', { contact, dateTime: '2026-03-22T00:00:00', items });
  await speak(page, 'en');
  await page.goto(`/app/${year}/bill-view/${bill.id}`);
  await press(page, 'Quick incoming receipt');
  await press(page, 'New');
  await page.getByRole('textbox', { name: 'Name' }).fill('Central');
  await page.keyboard.press('F8');
  // Both the form of the new warehouse and the receipt's popup must be gone after a single F8.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Quick incoming receipt' })).toBeHidden();
});

test('a warehouse is counted by typing and scanning, finished, and reopened', async ({ page }) => {
  const { ask, bill, open, receive } = await stocked(page);
  const { keyboard } = page;
  // The column of the final count. The one before it takes an earlier count, and the one after it
  // shows the difference: 7 counted less 4 in stock is 3.
  const final = 10;
  await receive();
  await open('stock-taking');
  await choose(page, 'Warehouse', /Central/);
  await press(page, 'OK');
  // Passing through a count, or emptying it, leaves it not counted.
  await cell(page, 'Screws', final).click();
  await keyboard.type('7\n');
  await expect(cell(page, 'Screws', final + 1)).toHaveText('3');
  await cell(page, 'Screws', final).click();
  await keyboard.press('Backspace');
  await keyboard.press('Enter');
  await cell(page, 'Nails', final - 1).click();
  await keyboard.press('Enter');
  // The scanner is heard wherever the focus is.
  await page.getByText('In progress').click();
  await keyboard.type('111\n');
  await expect(page.getByRole('dialog').getByRole('status')).toBeVisible();
  await keyboard.press('Escape');
  // Two more scans after the single one above make 3 boxes of nails, the final quantity expected
  // at the end.
  await scan(page, '111\n111\n');
  // The warning names nails alone, as the count of the screws was emptied. Cancelling keeps the
  // rows for the steps that follow.
  await press(page, 'Delete rows');
  await page.getByText('All rows', { exact: true }).click();
  await expect(page.getByRole('dialog')).toContainText('were counted: Nails.');
  await press(page, 'Cancel');
  // Two boxes were sold and carried off without a receipt: they aren't lost. The screws were never seen.
  await ask('sales/saveApproved', { ...bill, id: 0, number: '', items: [{ ...bill.items[0], quantity: 2 }] });
  // Goes as far as the first answer. That one is a question about the sale without a receipt, so a
  // second Yes has to send the request again.
  const finish = async () => {
    await keyboard.press('F8');
    await press(page, 'Finish stock count');
    await expect(page.getByRole('dialog')).toContainText('not counted: Screws.');
    return answerTo(page, 'stockTaking/finish', () => press(page, 'Yes'));
  };
  expect(await finish()).toMatch(/^Asks-First-.*without a warehouse receipt: Nails/);
  // A quantity of -1 means not counted, which differs from a count of 0. The debit of 200 equals
  // the 2 missing boxes at their price of 100.
  expect(await answerTo(page, 'stockTaking/finish', () => press(page, 'Yes'))).toMatchObject({
    items: [{ quantity3: -1, finalQuantity: 3 }, { finalQuantity: -1 }],
    document: { debit: 200 },
  });
  await expect(page.getByRole('button', { name: 'Barcode' })).toBeHidden();

  await open('warehouse-inventory');
  // Received 5, gone 2, left 3, worth 3 × 100 = 300.
  await expect(row(page, 'Nails')).toHaveText(/5\s*2\s*3\s*300\s/);
  // In pieces the quantities grow tenfold and the prices shrink to a tenth, 100 to 10 and 70 to 7,
  // while the value stays 300.
  await page.getByRole('switch', { name: 'Second unit' }).click();
  // Its prices are those of a piece, too.
  await expect(row(page, 'Nails')).toHaveText(/piece.*50\s*20\s*30\s*300\s*10\s*7\s/);
  // The filter goes by the unit on the screen: once pieces are shown, "box" no longer finds the
  // nails.
  const filter = page.getByRole('textbox', { name: 'Filter: Unit' });
  await filter.fill('box');
  await expect(row(page, 'Nails')).toBeHidden();
  await filter.fill('piece');
  await expect(row(page, 'Nails')).toBeVisible();

  await open('stock-takings');
  await row(page, 'Finished').getByRole('link').click();
  await press(page, 'Reopen');
  await press(page, 'Yes');
  await expect(page.getByRole('button', { name: 'Barcode' })).toBeVisible();
});

test('a count of what is scanned alone misses no piece while the server still answers', async ({ page }) => {
  const { open, receive } = await stocked(page);
  const { keyboard } = page;
  await receive();
  await open('stock-taking');
  await choose(page, 'Warehouse', /Central/);
  await press(page, 'OK');
  // With the rows gone, each product has to come back through its scan, which is when the server
  // is asked for its quantity.
  await press(page, 'Delete rows');
  await page.getByText('All rows', { exact: true }).click();
  // Each answer is held back 400 ms while a code is typed about every 100 ms, so further scans
  // arrive before the first is answered. All six must count: four of nails and two of screws.
  await page.route('**/stockTaking/getInitialQuantity*', async (route) => {
    await page.waitForTimeout(400);
    await route.continue();
  });
  await press(page, 'Barcode');
  await expect(page.getByRole('textbox', { name: 'Barcode' }).last()).toBeFocused();
  for (const code of ['111', '111', '222', '111', '222', '111']) {
    await keyboard.type(`${code}\n`);
    await page.waitForTimeout(100);
  }
  await expect(cell(page, 'Nails', 10)).toHaveText('4');
  await expect(cell(page, 'Screws', 10)).toHaveText('2');
});

test.describe('on a phone', () => {
  const { viewport, hasTouch, isMobile } = devices['Pixel 7'];
  test.use({ viewport, hasTouch, isMobile });

  test('a count is made in the form of its line', async ({ page }) => {
    const { open, receive } = await stocked(page);
    await receive();
    await open('stock-taking');
    await page.getByRole('combobox', { name: 'Warehouse' }).tap();
    await page.getByText('0001 - Central').tap();
    await press(page, 'OK');
    await page.getByText('000001 - Nails').tap();
    await tapNext(page.getByRole('textbox', { name: 'Final quantity' }));
    const keypad = page.getByRole('dialog', { name: 'Quantity' });
    // The quantity is entered on the keypad that opens over the form, and its OK is sought inside
    // it because the form has an OK too.
    for (const name of ['4', 'OK']) await keypad.getByRole('button', { name, exact: true }).tap();
    await expect(keypad).toBeHidden();
    await press(page, 'OK');
    await expect(page.locator('app-warehouse-line-list-view')).toHaveText([/Final quantity: 4 box/, /Not counted/]);
    await press(page, 'Save');
    // The first Save leads to a second button of that name, and the last one is what sends the
    // count.
    const save = () => page.getByRole('button', { name: 'Save', exact: true }).last().tap();
    expect(await answerTo(page, 'stockTaking/save', save)).toMatchObject({
      items: [{ quantity1: -1, finalQuantity: 4 }, { finalQuantity: -1 }],
    });
  });
});
