/*
 * Browser tests of the quick sale counter. Every test first makes a business through shop, or
 * through strictShop, which builds on it, and only then opens the page, since prices, stock and
 * settings must stand before the counter reads them. A test acts with scans, keys, clicks or taps,
 * mostly waiting for the total or the focus to show that the page has caught up. Many then ask the
 * server through the same helpers what was stored, so that screen and records are checked against
 * each other.
 */
import { devices, expect, type Page, type Route, test } from '@playwright/test';
import { ReceiptTransactionType, ReceiptType } from '../common/enums';
import { call, ownBusiness } from './newcomer';
import { asPhoneShell, swipe } from './phone';
import { sentTo, signedOut, speak } from './session';

// Set at the top level, so it holds for all tests below. The phone group's own test.use adds
// device options and leaves this one as it is.
test.use({ storageState: signedOut });

/** A shop of its own: tea at 1,000 of which 20 are in stock, a repair at 500, and Sara, with whom each sale begins. */
async function shop(page: Page) {
  // The year goes into both the server calls and the page addresses, so what ask stores is what
  // the opened page shows.
  const { year } = await ownBusiness(page);
  const ask = (path: string, body?: unknown) => call(page, path, body, year);
  // Takes the first category of a type. As used below, 1 is for goods, 2 for services and 3 for
  // contacts.
  const root = async (type: number) => (await ask(`category/list/${type}`))[0];
  // The Swedish locale writes a date as year-month-day, which makes a valid timestamp with the
  // time appended. The page works it out, so the day is that of the browser's time zone.
  const today = await page.evaluate(() => `${new Date().toLocaleDateString('sv')}T00:00:00`);
  // The last eight digits of the clock in milliseconds give each shop its own number of eleven
  // digits. The sale test finds its text message by this number.
  const mobile = `091${String(Date.now()).slice(-8)}`;
  const sara = await ask('contact/save', { displayName: 'Sara', mobile, category: await root(3) });
  // The barcode must be the one that scan sends, or no scan would find this product.
  const tea = await ask('product/save', {
    name: 'Green tea',
    barcode: '6260123',
    salesPrice: 1000,
    category: await root(1),
  });
  await ask('product/save', { name: 'Repair', productType: 2, salesPrice: 500, category: await root(2) });
  // The default in the pattern is evaluated only when the list has no first entry, so a warehouse
  // is made only where the business has none.
  const [warehouse = await ask('warehouse/save', { name: 'Back room' })] = await ask('warehouse/activeList');
  if (!(await ask('cash/activeList')).length) await ask('cash/save', { name: 'Till', currency: 'IRR' });
  // Bought at 600 and sold at 1,000. The same line serves the bill and the warehouse receipt, so
  // both speak of the same 20 pieces.
  const line = { product: tea, quantity: 20, unitPrice: 600 };
  // The bill comes first because the warehouse receipt names it. The bill also stands on Sara's
  // account, so a test can't take her balance to be 0.
  const bill = await ask('bill/saveApproved', { dateTime: today, contact: sara, items: [line] });
  await ask('warehouseReceipt/quick', { dateTime: today, invoice: bill, items: [{ ...line, warehouse }] });
  await ask('setting/updateInvoiceSetting', { defaultContact: sara });
  // Makes the 20 pieces a hard limit: the test that sells 21 relies on the missing one being
  // refused.
  await ask('setting/updateWarehouseSetting', { allowNegativeQuantity: false });
  // The tests look for English texts, so the language is chosen before they open a page.
  await speak(page, 'en');
  const open = (path: string) => page.goto(`/app/${year}/${path}`);
  // Sorted by id, so records come in a fixed order. The tests compare whole arrays, which checks
  // their number and order too: an extra receipt fails the test even if the others match.
  const list = async (area: string) => (await ask(`${area}/list`, { sort: [{ selector: 'id' }] })).data;
  return { ask, open, list, today, sara, tea };
}

/** The shop with a customer who gets no more than some credit, and may pay ahead. */
async function strictShop(page: Page, contactCredit: number) {
  const made = await shop(page);
  const { ask, today, sara } = made;
  const omid = await ask('contact/save', { displayName: 'Omid', category: sara.category, contactCredit });
  // From here a sale begins with Omid instead of Sara. With a credit of 500 a sale of 2,000 is
  // stopped until he pays; with 5,000 a sale of 1,000 is saved first and paid afterwards.
  await ask('setting/updateInvoiceSetting', { defaultContact: omid, allowSaveWhenNoCredit: false });
  const [cash] = await ask('cash/activeList');
  // A receipt that names no invoice, so the amount stays on Omid's account as an advance. The item
  // and the cash transaction carry the same amount. The stored receipt is returned, because some
  // tests delete it again by its id.
  const payAhead = (amount: number) =>
    ask('receipt/save', {
      dateTime: today,
      receiptType2: ReceiptType.Receive,
      items: [{ contact: omid, amount }],
      transactions: [{ type: ReceiptTransactionType.Cash, cash, amount }],
    });
  return { ...made, omid, payAhead };
}

/**
 * Playwright applies exact to strings only. A regular expression has to anchor itself, as
 * /^Invoice # / does.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const total = (page: Page) => page.locator('app-invoice-totals dd').last();
/**
 * Limited to the panel because the page has another Save button. After F8 this one takes the
 * focus, so the next Enter takes the money, and tests wait for that focus before they press it.
 */
const receiveSave = (page: Page) => page.locator('app-receive-panel').getByRole('button', { name: 'Save' });

/** Scans the tea. The keys come with the times of a scanner, by which they are told from typing, however busy this computer is. */
async function scan(page: Page, times = 1): Promise<void> {
  // Playwright's own keyboard can't set the time of a key event. The DevTools protocol can, but it
  // exists only in Chromium browsers.
  const device = await page.context().newCDPSession(page);
  for (let count = 0; count < times; count++) {
    // Taken anew for each scan, in seconds as the protocol wants it, so a second scan never
    // carries the times of the first.
    const start = Date.now() / 1000;
    // Seven digits and Enter make eight keys. At a hundredth of a second apart they span 70 ms,
    // from place 0 to place 7.
    const keys = [...'6260123', 'Enter'].map((key, place) => {
      const text = key === 'Enter' ? '\r' : key;
      // For digits the character code equals the Windows key code, such as 54 for "6", and the
      // carriage return gives 13, the code of Enter. Other characters in the barcode would not all
      // fit this shortcut.
      const pressed = { key, text, windowsVirtualKeyCode: text.charCodeAt(0), timestamp: start + place / 100 };
      return device.send('Input.dispatchKeyEvent', { type: 'keyDown', ...pressed });
    });
    // The keys are sent without waiting for one another, and the next scan begins only when all
    // eight have been taken.
    await Promise.all(keys);
  }
  await device.detach();
}

for (const [tills, then] of [
  ['one', 'and the next sale for the money'],
  ['failed', 'and no sale follows where that fails'],
  ['none', 'and no sale follows unasked where there is none'],
]) {
  // Only a list that comes late but whole lets the sale be paid and the next one begin. Credit of
  // 5,000 covers the sale of 1,000, so it is saved without asking for money first.
  const comes = tills === 'one';
  test(`the money of a first sale waits for the list of tills, ${then}`, async ({ page }) => {
    const { open, list } = await strictShop(page, 5000);
    // The promise's function runs at once, so answer is the real resolver before the route can
    // need it. In the two other cases nobody waits for the promise, and calling answer changes
    // nothing.
    let answer = () => {};
    const isAnswered = new Promise<void>((done) => (answer = done));
    // Set after strictShop, which needs the real list for its own cash desk. The request is then
    // held until answer is called, met with an empty list, or broken off.
    await page.route(/\/cash\/activeList/, (route) =>
      comes ? isAnswered.then(() => route.continue()) : tills === 'none' ? route.fulfill({ json: [] }) : route.abort(),
    );
    await open('quick-invoice');
    await expect(total(page)).toHaveText('0');
    await scan(page);
    await expect(total(page)).toHaveText('1,000');
    await page.keyboard.press('F8');
    // With an empty list the panel can settle, so the test waits until Enter is sure to reach it.
    // In the other cases Enter and F4 deliberately follow while the list is still awaited or has
    // failed.
    if (tills === 'none') await expect(receiveSave(page)).toBeFocused();
    await page.keyboard.press('Enter');
    await page.keyboard.press('F4');
    answer();
    if (tills === 'failed') await expect(page.getByText('have not come from the server: Cash desk.')).toBeVisible();
    if (tills === 'none') await expect(page.getByText('Cash desk is not selected.')).toBeVisible();
    if (tills === 'none') await expect(page.getByText('Start a new record without saving?')).toBeVisible();
    // A total of 0 shows that F4 has begun a new sale; 1,000 shows that the unpaid one is still
    // there.
    await expect(total(page)).toHaveText(comes ? '0' : '1,000');
    expect(await list('receipt')).toHaveLength(comes ? 1 : 0);
  });
}

test('a counter that has waited for its next customer sells at the prices of now', async ({ page }) => {
  const { ask, open, tea } = await shop(page);
  await open('quick-invoice');
  await page.getByRole('tab', { name: 'Search' }).click();
  const article = page.getByRole('listitem').filter({ hasText: 'Green tea' });
  await expect(article).toContainText('1,000');
  // The product is read back and saved whole with only the price changed, so the save doesn't drop
  // its other fields.
  await ask('product/save', { ...(await ask(`product/get/${tea.id}`)), salesPrice: 1500 });
  // Stands for somebody coming back to the window: the counter takes the focus event as the moment
  // to read prices again. It must come after the save, or the old price would be read.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await article.click();
  await expect(total(page)).toHaveText('1,500');

  // Nor does a scan go by what an earlier one has found.
  await scan(page);
  // Two pieces at 1,500. Had the scan used the old price of 1,000, the total would be 2,500.
  await expect(total(page)).toHaveText('3,000');
  // The line goes first, so that the next scan makes a new one and the total shows its price
  // alone.
  await page.locator('app-invoice-grid').getByRole('button', { name: 'Delete' }).first().click();
  await expect(total(page)).toHaveText('0');
  await ask('product/save', { ...(await ask(`product/get/${tea.id}`)), salesPrice: 1700 });
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  // The same question within half a second counts as a second click; nobody is back so soon.
  await page.waitForTimeout(500);
  await scan(page);
  await expect(total(page)).toHaveText('1,700');
});

test('every article counts that is tapped while the counter reads the prices of now', async ({ page }) => {
  const { ask, open } = await shop(page);
  const [category] = await ask('category/list/2');
  for (const name of ['Wash', 'Iron']) await ask('product/save', { name, productType: 2, salesPrice: 100, category });
  await open('quick-invoice');
  const picker = page.locator('app-quick-product-select-fragment');
  // The same names are looked for in two tabs, so only the visible match may be tapped.
  const article = (name: string) => picker.getByText(name, { exact: true }).filter({ visible: true });
  await page.getByRole('tab', { name: 'Category' }).click();
  // The name of this category may be in either language, whatever the page speaks.
  await picker.getByRole('button', { name: /Services|خدمات/ }).click();
  await expect(article('Wash')).toBeVisible();
  // Slows the product requests by 400 ms, longer than the four quick taps should need, so that
  // they fall into the reading of prices. It is set only after the list is shown, which therefore
  // loads at full speed.
  await page.route('**/api/product/**', async (route) => {
    await new Promise((done) => setTimeout(done, 400));
    await route.continue();
  });
  // The sums add up, as the invoice isn't emptied between the tabs: four taps at 100 make 400, and
  // four more make 800.
  for (const [tab, sum] of [
    ['Category', '400'],
    ['Search', '800'],
  ]) {
    // prettier-ignore
    await page.getByRole('tab', { name: tab }).click();
    await expect(article('Wash')).toBeVisible();
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    // Wash twice running, then Iron, then Wash again: neither a repeated article nor one that
    // returns after another may be swallowed.
    for (const name of ['Wash', 'Wash', 'Iron', 'Wash']) await article(name).click({ delay: 50 });
    await expect(total(page)).toHaveText(sum);
  }
});

test('a sale is scanned, saved, paid and printed by keys alone; saving it again doubles nothing', async ({ page }) => {
  const { open, list, sara } = await shop(page);
  const { keyboard } = page;
  // A headless browser can't print a PDF.
  await page.addInitScript(() => (window.open = () => ({ print() {} }) as Window));
  await open('quick-invoice');
  // The keys go to whatever has the focus, so the test waits for the picker before the first scan.
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();

  // The save doesn't wait for the scans' answers.
  await scan(page, 9);
  await keyboard.press('F8');
  await expect(receiveSave(page)).toBeFocused();
  await expect(total(page)).toHaveText('9,000');
  // What the customer adds now is paid with the rest.
  await scan(page);
  // The tenth piece was scanned after F8, with the panel already open. Enter has to save it as
  // well as take the money: one receipt of 10,000, not one of 9,000.
  await keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  await expect(total(page)).toHaveText('10,000');
  expect(await list('receipt')).toMatchObject([{ amount: 10_000 }]);
  await keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Print settings' })).toBeVisible();
  // The wait begins before F8 and is awaited after it; begun later, it could miss a quick answer.
  const printed = page.waitForResponse(/\/print\//);
  await keyboard.press('F8');
  expect((await printed).headers()['content-type']).toContain('pdf');

  // More than the warehouse has: the invoice is stored, only what has gone out before stays out, and the sale goes on.
  await scan(page, 11);
  await keyboard.press('F8');
  await expect(page.getByRole('alert')).toContainText(/not have enough stock for these lines.*:\s*1\s*$/);
  // The receiving entry is the delivery from shop, the other is what the first save sent out. The
  // same pair is expected again at the end, so neither later save may add a third.
  const moved = [{ isReceiving: true }, { isReceiving: false }];
  expect(await list('warehouseReceipt')).toMatchObject(moved);
  await keyboard.press('Enter');
  await expect(receiveSave(page)).toBeHidden();
  // Still a single receipt, raised from 10,000 to 21,000: paying again corrects the stored one
  // instead of adding another.
  expect(await list('receipt')).toMatchObject([{ amount: 21_000 }]);
  await page.getByRole('tab', { name: 'Barcode' }).click();
  await expect(page.getByRole('textbox', { name: 'Barcode' })).toBeFocused();
  // Each minus in the barcode box takes one piece off, which brings 21,000 down to 19,000.
  await keyboard.type('--');
  await expect(total(page)).toHaveText('19,000');
  await keyboard.press('F8');
  await expect(receiveSave(page)).toBeFocused();
  await keyboard.press('Enter');
  await expect(receiveSave(page)).toBeHidden();
  expect(await list('sales')).toMatchObject([{ totalAmount: 19_000, paidAmount: 19_000 }]);
  expect(await list('receipt')).toMatchObject([{ amount: 19_000 }]);
  expect(await list('warehouseReceipt')).toMatchObject(moved);

  await button(page, 'Send').click();
  await expect(page.getByText('The text message was sent.')).toBeVisible();
  // The message may write its digits in Latin or in Persian.
  expect(sentTo(sara.mobile)).toMatch(/19,000|۱۹,۰۰۰/);

  await keyboard.press('F4');
  await expect(total(page)).toHaveText('0');
  // The new sale keeps the tab that was last used, so the focus goes to the barcode box and not to
  // the picker as at the start.
  await expect(page.getByRole('textbox', { name: 'Barcode' })).toBeFocused();
  await expect(page.locator('app-print-panel')).toBeHidden();
});

test('a customer without credit pays before the sale is saved, without leaving it', async ({ page }) => {
  const { ask, open, list, omid, payAhead } = await strictShop(page, 500);
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page, 2);
  await expect(total(page)).toHaveText('2,000');
  // Paid after the counter was opened, so the page can know of it only by asking again when the
  // sale is saved.
  await payAhead(700);
  await page.keyboard.press('F8');
  // The 700 leave 1,300 of the 2,000 open, more than the credit of 500, so payment is asked for
  // before anything is saved.
  await expect(page.getByRole('dialog')).toContainText('Does the customer pay now?');
  await button(page, 'Yes').click();
  // What he has paid while the sale was open counts.
  const amounts = page.getByRole('dialog').getByRole('textbox', { name: /^Amount/ });
  const proposes = async () => {
    await expect(amounts.first()).toHaveValue('700');
    await expect(amounts.last()).toHaveValue('1,300');
  };
  await proposes();
  // It still does where the sale may be stored already, for its answer was lost.
  const lose = async (route: Route) => {
    await route.fetch();
    await route.abort('connectionreset');
  };
  await page.route('**/api/sales/saveApproved*', lose, { times: 1 });
  await page.keyboard.press('F8');
  await expect(page.getByText('The server gave no answer')).toBeVisible();
  await page.keyboard.press('Escape');
  // The old dialog has to be gone before F8, or the second check of the amounts could be met by
  // the first dialog.
  await expect(amounts).toHaveCount(0);
  await page.keyboard.press('F8');
  await button(page, 'Yes').click();
  await proposes();
  await page.keyboard.press('F8');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  // One sale although it was sent twice. Its receipt holds the whole 2,000, that is the 700 from
  // the account and the 1,300 paid now, beside the earlier receipt of the advance.
  expect(await list('sales')).toMatchObject([{ totalAmount: 2000, paidAmount: 2000 }]);
  expect(await list('receipt')).toMatchObject([{ amount: 700 }, { amount: 2000 }]);
  expect(await ask(`contact/get/${omid.id}`)).toMatchObject({ balance: 0 });

  // A sale that is within the limit is settled with that money, too, before any other is asked for.
  await payAhead(700);
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page);
  await page.keyboard.press('F8');
  await expect(page.getByText('Settle 700 from the customer’s account')).toBeVisible();
  await expect(receiveSave(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Receive 300')).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  expect(await ask(`contact/get/${omid.id}`)).toMatchObject({ balance: 0 });

  // What joins the paid sale asks for its own price alone.
  await scan(page);
  await page.keyboard.press('F8');
  await button(page, 'Yes').click();
  // The check needs exactly one amount box, so it also proves that no part is proposed from the
  // account, which is at 0 by now.
  await expect(amounts).toHaveValue('1,000');
  await page.keyboard.press('F8');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  expect(await ask(`contact/get/${omid.id}`)).toMatchObject({ balance: 0 });

  // What a colleague has taken off the account since the sale was saved pays nothing.
  const { id } = await payAhead(600);
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page);
  await page.keyboard.press('F8');
  await expect(page.getByText('Settle 600 from the customer’s account')).toBeVisible();
  await expect(receiveSave(page)).toBeFocused();
  // Deleted after the panel has named the 600. Enter must then take nothing, neither the missing
  // 600 nor 1,000 unannounced: the balance shows the whole price as owed until the next Enter.
  await ask('receipt/delete', [id]);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Receive 1,000')).toBeVisible();
  expect(await ask(`contact/get/${omid.id}`)).toMatchObject({ balance: 1000 });
  await expect(receiveSave(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  expect(await ask(`contact/get/${omid.id}`)).toMatchObject({ balance: 0 });
});

test('the counter moves no money but what it has named, whatever a colleague does meanwhile', async ({ page }) => {
  const { ask, open, list, sara, omid, payAhead } = await strictShop(page, 5000);
  // Above 0 the customer owes; below 0 the shop holds money of his.
  const balance = async ({ id }: { id: number }) => (await ask(`contact/get/${id}`)).balance;
  // Leaves a stored but unpaid sale, with the focus on the panel's Save button. What a colleague
  // does in the steps that follow therefore falls between what the panel names and the Enter that
  // confirms it.
  const sell = async (times = 1) => {
    await open('quick-invoice');
    await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
    await scan(page, times);
    await page.keyboard.press('F8');
    await expect(receiveSave(page)).toBeFocused();
  };
  const changed = page.getByText('has been recorded or corrected meanwhile');

  // The whole advance is gone: nobody has paid into the till.
  const whole = await payAhead(1000);
  await sell();
  await expect(page.getByText('Settle 1,000 from the customer’s account')).toBeVisible();
  await ask('receipt/delete', [whole.id]);
  await page.keyboard.press('Enter');
  await expect(changed).toBeVisible();
  await expect(page.getByText('Receive 1,000')).toBeVisible();
  // The sale is owed in full and no receipt exists: the advance is deleted and Enter has made no
  // new one. The following Enter, after the panel has named 1,000, takes the money.
  expect([await balance(omid), await list('receipt')]).toEqual([1000, []]);
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  expect(await balance(omid)).toBe(0);

  // Another advance comes while the till takes the rest.
  await payAhead(500);
  await sell();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Receive 500')).toBeVisible();
  // The first advance is settled and the till is about to take the other 500. Now the account
  // could pay that too, so Enter must stop and name the new source first. Had it taken cash, the
  // balance would end at -500.
  await payAhead(500);
  await page.keyboard.press('Enter');
  await expect(changed).toBeVisible();
  await expect(page.getByText('Settle 500 from the customer’s account')).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  expect(await balance(omid)).toBe(0);

  // It was Sara who bought this: Omid gets his money back.
  await payAhead(1000);
  await sell();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  expect(await balance(omid)).toBe(0);
  await page.getByRole('combobox', { name: 'Customer' }).click();
  await page.getByRole('option', { name: 'Sara' }).click();
  await page.keyboard.press('F8');
  await expect(page.getByText('Receive 1,000')).toBeVisible();
  await expect(receiveSave(page)).toBeFocused();
  // Read after the sale was moved to Sara and before she pays. Only the difference counts, because
  // the bill from shop already stands on her account.
  const before = await balance(sara);
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  // Omid's 1,000 are back on his account as an advance, and Sara's payment lowers her balance by
  // 1,000.
  expect([await balance(omid), (await balance(sara)) - before]).toEqual([-1000, -1000]);
});

test('an article that a click adds or takes off after the save leaves Enter with the money', async ({ page }) => {
  const { open, list } = await shop(page);
  await open('quick-invoice');
  await page.getByRole('tab', { name: 'Search' }).click();
  await scan(page);
  await page.keyboard.press('F8');
  await expect(receiveSave(page)).toBeFocused();
  // Waits until the picker shows the stock after the save, 20 less 1, before the clicks begin.
  await expect(page.getByRole('listitem').filter({ hasText: 'Green tea' })).toContainText(/19\s/);
  await page.getByText('Repair').click();
  await expect(total(page)).toHaveText('1,500');
  await expect(receiveSave(page)).toBeFocused();
  await page.getByRole('button', { name: /^Take Repair off/ }).click();
  await expect(total(page)).toHaveText('1,000');
  await expect(receiveSave(page)).toBeFocused();
  await page.getByText('Repair').click();
  await expect(total(page)).toHaveText('1,500');
  // The second line is the Repair, as the tea was scanned first.
  await page.locator('app-invoice-grid').getByRole('button', { name: 'Delete' }).nth(1).click();
  await expect(total(page)).toHaveText('1,000');
  await expect(receiveSave(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(receiveSave(page)).toBeHidden();
  expect(await list('receipt')).toMatchObject([{ amount: 1000 }]);

  // What is added to a sale that is paid has to be paid as well.
  await expect(button(page, /^Invoice # /)).toBeFocused();
  await scan(page);
  // No F8 here: on a paid sale, Enter after a new scan saves and pays the addition.
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  // The invoice button had the focus before Enter too, so its focus doesn't prove that the payment
  // is done. The list is therefore asked until the one receipt has grown to 2,000.
  await expect.poll(() => list('receipt')).toMatchObject([{ amount: 2000 }]);
});

test('a scan counts its article while a cell is written, and leaves the cell as it was', async ({ page }) => {
  const { open } = await shop(page);
  const { keyboard } = page;
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page);
  await expect(total(page)).toHaveText('1,000');
  // More than one cell of the row may read 1, and the last of them is the quantity.
  await page.getByRole('row', { name: 'Green tea' }).getByRole('gridcell', { name: '1', exact: true }).last().click();
  // At 300 ms a key this can't pass for a scanner, whose keys come 10 ms apart.
  await keyboard.type('5', { delay: 300 });
  await scan(page);
  // The written 5 counts and the scan adds one, so 6 pieces. None of the barcode's digits may end
  // up in the open cell.
  await expect(total(page)).toHaveText('6,000');
  // The 3 replaces the quantity instead of following the digit already there, so 3 pieces are
  // left.
  await keyboard.type('3\n', { delay: 300 });
  await expect(total(page)).toHaveText('3,000');
  // The focus has gone on to the price; after Escape it is on the cell, which each key would open.
  for (const [key, amount] of [
    ['Shift', '4,000'],
    ['Escape', '5,000'],
    ['ArrowLeft', '6,000'],
  ]) {
    // Each key moves or keeps the focus in another way, and each scan after it adds exactly one
    // piece: 3 becomes 4, 5 and then 6.
    await keyboard.press(key);
    await scan(page);
    await expect(total(page)).toHaveText(amount);
  }
});

test('practised fingers are ahead of a slow line, and each sale gets its goods and its money', async ({ page }) => {
  const { open, list } = await shop(page);
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  // Each request now takes at least 200 ms. The keys below don't wait, so they run ahead into the
  // saving and paying of the sale before.
  await page.route('**/api/**', async (route) => {
    await new Promise((done) => setTimeout(done, 200));
    await route.continue();
  });
  for (const goods of [1, 3, 2]) {
    await scan(page, goods);
    for (const key of ['F8', 'Enter', 'F4']) await page.keyboard.press(key);
  }
  // The total and what is still owed of it. A pair such as [3000, 0] shows that the goods and the
  // money have reached the same sale.
  const sales = async () => (await list('sales')).map((sale: any) => [sale.totalAmount, sale.remaining]);
  const paid = [
    [1000, 0],
    [3000, 0],
    [2000, 0],
  ];

  // The next customer's first click waits for the last one's money, keys in a search for what it finds, and F8 for them.
  await page.getByRole('tab', { name: 'Search' }).click();
  for (let customer = 1; customer <= 2; customer++) {
    // Slow enough to be typing, yet quick enough to begin while the last sale is still being
    // finished.
    await page.keyboard.type('repair', { delay: 80 });
    for (const key of ['ArrowDown', 'Enter', 'F8', 'Enter', 'F4']) await page.keyboard.press(key);
    paid.push([500, 0]);
    await expect.poll(sales).toEqual(paid);
    await expect(page.getByRole('textbox', { name: 'Search' })).toBeFocused();
  }

  // A code that is typed into its box while a sale is being saved is taken there.
  await page.getByRole('tab', { name: 'Barcode' }).click();
  await scan(page);
  for (const key of ['F8', 'Enter', 'F4']) await page.keyboard.press(key);
  await page.keyboard.type('6260123\n', { delay: 60 });
  paid.push([1000, 0]);
  await expect.poll(sales).toEqual(paid);
  await expect(page.locator('app-print-panel')).toBeHidden();
  // The typed code went into the sale after the one being saved: that one holds its single scanned
  // piece, and the new one stands at 1,000.
  await expect(total(page)).toHaveText('1,000');

  // Enter after F8 means the money, though a box of the picker is filled. A sale whose receipt fails is not left for the
  // next one unasked.
  await page.locator('app-barcode-entry app-quantity-cell input').click({ clickCount: 3 });
  await page.keyboard.type('5');
  // Playwright asks the route added last first, so receipts fail while other requests are still
  // only slowed.
  await page.route('**/api/receipt/**', (route) => route.abort());
  for (const key of ['F8', 'Enter', 'F4']) await page.keyboard.press(key);
  // Declines to begin a new record, which keeps the unpaid sale on the screen.
  await button(page, 'No').click();
  // Removes the slowing and the failing alike. Errors are ignored because a handler may still be
  // waiting when its route goes.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  for (const key of ['F8', 'Enter']) await page.keyboard.press(key);
  await expect.poll(sales).toEqual([...paid, [5000, 0]]);
});

test('a counter that is left overnight begins the new day anew', async ({ page }) => {
  const { open, list, today } = await shop(page);
  // Noon is far from either end of the day, so a few hours can't shift the date. One night gives
  // 24 + 12 = 36 hours after today's midnight.
  const noonAfter = (nights: number) => new Date(Date.parse(today) + (nights * 24 + 12) * 3600 * 1000);
  // Set before the page opens, so it starts with this time. Only the clock's reading is fixed;
  // timers keep running.
  await page.clock.setFixedTime(noonAfter(0));
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  // Of an article that somebody has left there, the sale of the next day is made.
  await scan(page);
  await page.clock.setFixedTime(noonAfter(1));
  // The tea of the day before was never saved, so it joins this one: both are sold under the new
  // date for 2,000.
  await scan(page);
  await expect(total(page)).toHaveText('2,000');
  await page.keyboard.press('F8');
  await expect(page.getByText('Receive 2,000')).toBeVisible();
  // What the customer owes stays as it is: the day after has a sale of its own.
  await page.clock.setFixedTime(noonAfter(2));
  // The sale of 2,000 is saved but not paid. This scan must leave it alone and begin another,
  // hence 1,000 and not 3,000.
  await scan(page);
  await expect(total(page)).toHaveText('1,000');
  await page.keyboard.press('F8');
  await expect(page.getByText('Receive 1,000')).toBeVisible();
  const days = (await list('sales')).map((sale: any) => [sale.dateTime.slice(0, 10), sale.totalAmount]);
  const dayAfter = (nights: number) => noonAfter(nights).toLocaleDateString('sv');
  expect(days).toEqual([
    [dayAfter(1), 2000],
    [dayAfter(2), 1000],
  ]);
});

test('a rule is written, taken at the counter, and used up by the full editor’s save', async ({ page }) => {
  const { open, ask } = await shop(page);
  const { keyboard } = page;
  await open('discount-items');
  await button(page, 'New').click();
  const editor = page.getByRole('dialog');
  await editor.getByRole('textbox', { name: 'Title' }).fill('Birthday');
  await editor.getByRole('combobox', { name: 'Type' }).click();
  await page.getByRole('listbox').getByRole('option', { name: 'Contact', exact: true }).click();
  // Typed key by key, since the list of contacts is searched as the keys come.
  await editor.getByRole('combobox', { name: 'Contact' }).pressSequentially('Sara');
  await page.getByRole('option', { name: /Sara/ }).click();
  await editor.getByRole('switch', { name: 'One time' }).click();
  await editor.getByLabel('Percent').fill('10');
  await editor.getByLabel('Amount').fill('250');
  await keyboard.press('F8');
  await expect(page.getByRole('row', { name: /Birthday.*Sara/ })).toBeVisible();

  const offer = async () => {
    await button(page, 'Discount').click();
    await button(page, 'Discounts').click();
  };
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page, 3);
  await expect(total(page)).toHaveText('3,000');
  await offer();
  await expect(page.getByRole('checkbox', { name: 'Birthday' })).toBeChecked();
  await button(page, 'OK').click();
  // Ten percent of 3,000 would be 300, but the rule's amount is 250, and the total falls by only
  // that.
  await expect(total(page)).toHaveText('2,750');

  // The full editor takes over the sale as it is, unsaved and with its discount, so the total
  // stays at 2,750.
  await button(page, 'Advanced').click();
  await expect(page).toHaveURL(/sales\?action=quick/);
  await expect(total(page)).toHaveText('2,750');
  await keyboard.press('F10');
  await expect(page.getByRole('dialog')).toContainText('not saved');
  await button(page, 'No').click();
  await keyboard.press('F8');
  // Listening starts before the click. The answer has to be in before the list is read, or the
  // count could still be 0.
  const used = page.waitForResponse('**/discountItem/use*');
  await button(page, 'Approved').click();
  await used;
  expect(await ask('discountItem/list')).toMatchObject([{ useCount: 1, info: 'Sales invoice 1' }]);
  await open('sales');
  // The rule was for one time, so it is no longer offered for a new invoice.
  await offer();
  await expect(page.getByText('No discount applies to this invoice.')).toBeVisible();
});

test('folders are arranged and kept, and products found by search and category', async ({ page }) => {
  const { open } = await shop(page);
  const { keyboard } = page;
  const picker = page.locator('app-quick-product-select-fragment');
  const press = (name: string | RegExp) => picker.getByRole('button', { name, exact: true }).first().click();
  await open('quick-invoice');
  await press('New folder');
  await page.getByRole('textbox', { name: 'Folder' }).fill('Drinks');
  await keyboard.press('Enter');
  await press('Select product');
  await page.getByRole('option', { name: /Green tea/ }).click();
  await button(page, 'OK').click();
  await press('Cut');
  await picker.getByRole('checkbox', { name: /Green tea/ }).click();
  await press('OK');
  await press('Drinks');
  // Recognised by what is sent, not by its address. The folders travel as JSON inside a JSON
  // string, hence the escaped quotes. Without this wait the next opening could load the page
  // before the move is stored.
  const stored = page.waitForResponse((answer) => !!answer.request().postData()?.includes('\\"items\\":[]}"'));
  await press('Paste 1');
  await stored;

  await open('quick-invoice');
  await press('Drinks');
  await press(/Green tea/);
  // A name needs no click on the search.
  await keyboard.type('tea green');
  await expect(picker.getByRole('listitem')).toHaveCount(1);
  for (const key of ['ArrowDown', 'Enter']) await keyboard.press(key);
  await expect(total(page)).toHaveText('2,000');
  // Whoever has taken the wrong one takes it back.
  await keyboard.press('Delete');
  await expect(total(page)).toHaveText('0');
  for (const key of ['Enter', 'Enter']) await keyboard.press(key);
  await expect(total(page)).toHaveText('2,000');
  await picker.getByRole('tab', { name: 'Category' }).click();
  await press(/Services|خدمات/);
  await press(/Repair/);
  await picker.getByRole('tab', { name: 'Search' }).click();
  await press('Take Green tea off the invoice');
  // The two teas go together, which leaves the Repair at 500.
  await expect(total(page)).toHaveText('500');
});

test.describe('on a phone', () => {
  // Playwright doesn't allow the default browser type to be set within a describe group, so it is
  // taken out of the device's options.
  const { defaultBrowserType, ...phone } = devices['Pixel 7'];
  test.use(phone);

  test('a sale is tapped together, saved and paid', async ({ page }) => {
    const { open, list } = await shop(page);
    await open('quick-invoice');
    await button(page, 'Select product').tap();
    await expect(page.getByRole('tab')).toHaveCount(4);
    await page.getByRole('tab', { name: 'Search' }).tap();
    // The picker stays where it was left.
    for (const name of ['Green tea', 'Green tea']) {
      await page.getByRole('tabpanel').getByText(name).tap();
      await button(page, 'OK').tap();
      await button(page, 'Select product').tap();
    }
    await page.locator('.lg-layer').getByRole('button', { name: 'Back' }).tap();
    await expect(total(page)).toHaveText('2,000');
    await button(page, 'Save').tap();
    await expect(button(page, /^Warehouse receipt # /)).toBeVisible();
    await receiveSave(page).tap();
    await expect(button(page, /^Receipt # /)).toBeVisible();
    expect(await list('sales')).toMatchObject([{ paidAmount: 2000 }]);

    // What is added is due at once, in sight of whoever takes the money.
    await button(page, 'Select product').tap();
    await page.getByRole('tab', { name: 'Search' }).tap();
    await page.getByRole('tabpanel').getByText('Green tea').tap();
    await button(page, 'OK').tap();
    // The payment panel may show a Save button of its own, so the first one is meant.
    await button(page, 'Save').first().tap();
    const due = page.getByText('Receive 1,000');
    await expect(due).toBeInViewport({ ratio: 1 });
    // Being in the viewport doesn't show whether something lies on top. This asks which element is
    // at the text's centre: the text itself or something within it means it is visible. If no
    // element is there, it counts as covered.
    const isCovered = (text: Element) => {
      const { x, y, width, height } = text.getBoundingClientRect();
      return !text.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    };
    expect(await due.evaluate(isCovered)).toBe(false);
  });

  test('an article that is scanned into the search counts, whatever the scan before it has found', async ({ page }) => {
    const { ask, open, tea } = await shop(page);
    // This barcode contains the tea's, so a search for part of a code would find both. At 9,000 a
    // wrong hit can't be missed in the total.
    await ask('product/save', { name: 'Tea box', barcode: 'A6260123', salesPrice: 9000, category: tea.category });
    await open('quick-invoice');
    await button(page, 'Select product').tap();
    await page.getByRole('tab', { name: 'Search' }).tap();
    await page.getByRole('textbox', { name: 'Search' }).tap();
    // Leaves a search without a result behind, which the scans must not be mixed up with.
    await page.keyboard.type('999\n');
    await scan(page, 2);
    await expect(total(page)).toHaveText('2,000');
  });

  test('in the shell a finger turns through all tabs, and the back button ends only a scan', async ({ page }) => {
    const { open } = await shop(page);
    // Imitates the shell's camera. Opening a scan hands the promise's resolver to camera.sees, so
    // the test decides when a code is seen and can tell from isOpen whether the scan was stopped.
    // It has to be in place before the page is opened.
    await page.addInitScript(() => {
      const camera = { isOpen: false, sees: (_: string) => {} };
      const scanBarcode = () => new Promise((sees) => Object.assign(camera, { isOpen: true, sees }));
      const stopScan = () => (camera.isOpen = false);
      Object.assign(window, {
        camera,
        ledgoraShell: { keepTextSize() {}, setStatusBarColor() {}, scanBarcode, stopScan },
      });
      addEventListener('DOMContentLoaded', () => document.dispatchEvent(new Event('deviceready')));
    });
    await asPhoneShell(page);
    const pressBack = () => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
    await open('quick-invoice');
    await button(page, 'Select product').tap();
    await page.getByRole('tab', { name: 'Search' }).tap();
    await swipe(page.getByRole('tabpanel').getByText('Green tea'), 100);
    const chosen = page.getByRole('tab', { selected: true });
    // A swipe goes one tab back each time: from Search to Category, to Quick access and at last to
    // Barcode.
    for (const name of ['Category', 'Quick access']) {
      await expect(chosen).toHaveText(name);
      await swipe(page.getByRole('tabpanel'), 100);
    }
    await expect(chosen).toHaveText('Barcode');

    await button(page, 'Camera').tap();
    await pressBack();
    expect(await page.evaluate('camera.isOpen')).toBe(false);
    // The button can be tapped again only because the first press of back ended the scan and left
    // the picker open.
    await button(page, 'Camera').tap();
    await page.evaluate('camera.sees("6260123")');
    await expect(total(page)).toHaveText('1,000');
    // No scan is running now, so back closes the picker itself.
    await pressBack();
    await expect(chosen).toBeHidden();
  });
});

test('the menu’s entry of the counter that is open begins the next sale', async ({ page }) => {
  const { open } = await shop(page);
  await open('quick-invoice');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page);
  await page.keyboard.press('F8');
  await expect(receiveSave(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Invoice # /)).toBeFocused();
  // The counter is already the open page, so the entry has to begin a new sale without leaving it.
  await page.getByRole('menuitem', { name: 'Sales', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Quick sale' }).click();
  await expect(total(page)).toHaveText('0');
  await expect(page.locator('app-quick-product-select-fragment')).toBeFocused();
  await scan(page, 2);
  await page.keyboard.press('F8');
  // Two new pieces and nothing of the paid sale, which would have made 3,000 in all.
  await expect(page.getByText('Receive 2,000')).toBeVisible();
});
