/*
 * Walks one business through a whole fiscal year in the browser, from registration to the opening
 * balance of the next year, and then runs a rebuild script over its database. The steps share one
 * page and one set of books, so each rests on what the earlier ones stored, and their order
 * decides cost and balances. The helpers at the top drive menus, selects, editors and popups, and
 * wait for the screen to settle before the next key. The constants hold the expected figures,
 * which the steps near the end compare with the reports and with the new year.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { codeFor, enter, newcomer, register, sentTo, signedOut } from './session';

/*
 * A year in the life of a kettle shop, in rials, by the screens alone. VAT is 10 %, goods leave in the order in which
 * they came. What the walk expects was worked out here, by hand:
 *
 *   opening       bank 5,000,000; 10 kettles at 60,000 = 600,000           capital 5,600,000: Sara 60 %, Bahram 40 %
 *   bought        20 × 70,000 = 1,400,000, less 5 % = 1,330,000            + VAT 133,000 + freight 10,000 = 1,473,000
 *                 freight is part of the cost: 1,340,000 / 20              = 67,000 a kettle
 *   Maryam        12 × 100,000 = 1,200,000, less 5 % = 1,140,000           + VAT 114,000 = 1,254,000, by cheque
 *                 cost 10 × 60,000 + 2 × 67,000                            = 734,000
 *   gives back    1 × 100,000, less 5 % = 95,000                           + VAT 9,500 = 104,500, repaid by the bank
 *                 cost 734,000 / 12 = 61,166.67                            = 61,167
 *   Ali           5 × 120,000 = 600,000                                    + VAT 60,000 = 660,000; cost 335,000
 *                 interest 660,000 × 2 % × 3 months = 39,600               3 instalments of 233,200, one paid in cash
 *   Neda          1 × 100,000                                              + VAT 10,000 = 110,000, online; cost 67,000
 *   counter       2 × 100,000 + a repair at 50,000                         + VAT 25,000 = 275,000, cash; cost 134,000
 *   Nima's pay    300,000 − insurance 21,000 − tax 9,000 = 270,000         + the shop's share of insurance 69,000
 */
const profit = {
  'فروش کالا': 2_100_000, // 1,200,000 + 600,000 + 100,000 + 200,000
  'برگشت از فروش': -100_000,
  'تخفیفات فروش': -55_000, // 60,000 − 5,000
  'بهای کالای فروش‌رفته': -1_208_833, // 734,000 − 61,167 + 335,000 + 67,000 + 134,000
  'درآمدهای عملیاتی': 50_000, // the repair
  'درآمدهای غیرعملیاتی': 39_600, // interest
  'هزینه‌های پرسنلی': -369_000, // 300,000 + 69,000
};
/**
 * The sum of the rows above: 2,100,000 − 100,000 − 55,000 = 1,945,000 of net sales, − 1,208,833 of
 * cost + 50,000 + 39,600 − 369,000 = 456,767. A changed row must be carried through to here, to
 * the assets and to the figures of the next year.
 */
const netProfit = 456_767;
/**
 * Eleven kettles are left: 10 + 20 − 12 + 1 − 5 − 1 − 2. Ten of them are from the purchase, and
 * the returned one keeps the average cost of its own sale, so the stock is not a plain multiple of
 * one price.
 */
const balances = {
  صندوق: 508_200, // 233,200 + 275,000
  بانک: 5_989_500, // 5,000,000 + 1,254,000 − 104,500 + 110,000 − 270,000
  'حساب‌های دریافتنی': 466_400, // Ali's two instalments
  'موجودی کالا': 731_167, // 10 × 67,000 + 61,167
  'مالیات بر ارزش افزودهٔ خرید': 133_000,
};
/**
 * The purchase stays unpaid through the whole walk, so the payable is still the full invoice. VAT
 * on sales is kept apart from VAT on purchases; the two are not set off against each other.
 */
const debts = {
  'حساب‌های پرداختنی': 1_473_000,
  'مالیات بر ارزش افزودهٔ فروش': 199_500, // 114,000 − 9,500 + 60,000 + 10,000 + 25,000
  'بیمهٔ پرداختنی': 90_000, // 21,000 + 69,000
  'مالیات حقوق پرداختنی': 9_000,
};
const assets = 7_828_267; // = debts 1,771,500 + capital 5,600,000 + profit 456,767
/** Each group at its balance: assets, cost of sales and staff against debts, capital, sales and other revenue. */
const trialBalance = 9_406_100;
/** Tax 10 % = 45,677; 300,000 are divided; 456,767 − 45,677 − 300,000 = 111,090 stay. */
const nextYear = {
  بانک: 5_989_500,
  صندوق: 508_200,
  موجودی: 731_167,
  بدهکاران: 466_400,
  'سایر دارایی‌ها': 133_000,
  بستانکاران: 1_473_000,
  'سایر بدهی‌ها': 344_177, // 199,500 + 90,000 + 9,000 + 45,677
  سرمایه: 5_600_000,
  'سود (زیان) انباشته': 111_090,
  سایر: 300_000,
};

test.use({ storageState: signedOut });

/** As the screens write it; what is taken off stands in brackets. */
const money = (amount: number) => {
  // The sign is taken off before formatting, so that the locale adds no minus of its own: −55,000
  // becomes (۵۵٬۰۰۰), with Persian digits and separators.
  const digits = Math.abs(amount).toLocaleString('fa-IR');
  return amount < 0 ? `(${digits})` : digits;
};
/** The shop's year is today's, for a few records date themselves. */
const thisYear = new Intl.DateTimeFormat('en-u-ca-persian', { year: 'numeric', timeZone: 'Asia/Tehran' })
  .format(new Date())
  .slice(0, 4);
/**
 * Takes month and day with two digits each: in the year 1404, '02/01' gives 1404/02/01. The dates
 * of the walk must lie between the first and last day that the business is created with.
 */
const day = (monthAndDay: string) => `${thisYear}/${monthAndDay}`;

/**
 * For a text the name must match in full, so a button whose longer name contains it is not hit.
 * For a regular expression Playwright ignores exact, and the pattern has to anchor itself.
 */
const button = (place: Page | Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });
const press = (place: Page | Locator, name: string | RegExp) => button(place, name).click();
const field = (place: Page | Locator, name: string) => place.getByRole('textbox', { name, exact: true });
/**
 * Popups can lie on top of each other, and the last one in the page counts as the uppermost. The
 * locator is resolved anew at each use, so after a popup closes it means the one beneath.
 */
const top = (page: Page) => page.getByRole('dialog').last();
const total = (page: Page) => page.locator('app-invoice-totals dd').last();
/**
 * Row and column count from 0, and only elements with the role gridcell count as columns. A column
 * added to or taken from a table shifts the numbers used in the steps.
 */
const cell = (place: Page | Locator, row: number, column: number) =>
  place.locator('tbody tr').nth(row).getByRole('gridcell').nth(column);

/** By the menu bar. */
async function open(page: Page, area: string, entry: string): Promise<void> {
  // The second click searches inside the opened menu only, so an entry cannot be mistaken for an
  // area of the menu bar with the same name.
  await page.getByRole('menuitem', { name: area, exact: true }).click();
  await page.getByRole('menu').getByRole('menuitem', { name: entry, exact: true }).click();
}

/** In the select that has the keyboard. */
async function pick(page: Page, name: string): Promise<void> {
  // Enter waits until the first option carries the name. Pressed sooner, it could choose from a
  // list that is not filtered yet. The caller must have put the focus into the select, as the
  // typing goes wherever the focus is.
  await page.keyboard.type(name);
  await expect(page.getByRole('listbox').getByRole('option').first()).toContainText(name);
  await page.keyboard.press('Enter');
}

/** A new business's pages explain themselves once. */
const closeTour = (page: Page) => press(page.locator('.lg-tour'), 'بستن');

/** The guide's editors ask each time whether there is another one. */
async function saveAnd(page: Page, another: 'بله' | 'خیر'): Promise<void> {
  await page.keyboard.press('F8');
  await press(page, another);
}

/** A new invoice with kettles; the price and the VAT come with them. */
async function writeInvoice(page: Page, contact: string, date: string, ...cells: string[]): Promise<void> {
  // The wait for focus matters because pick types into whatever has the keyboard. Later the focus
  // moves to the description, which is why enter gets one entry more than the cells; these then
  // begin with quantity, price and discount, as in 20, 70000 and 5.
  await expect(page.getByRole('combobox', { name: /^(مشتری|تأمین‌کننده)/ })).toBeFocused();
  await pick(page, contact);
  await field(page, 'تاریخ').fill(date);
  await cell(page, 0, 1).click();
  await pick(page, 'کتری');
  await expect(page.getByRole('textbox', { name: 'شرح' })).toBeFocused();
  await enter(page, '', ...cells);
}

/**
 * Compares the total before saving, so a wrong price, discount or VAT fails at its own invoice and
 * not only in the statements. The address with a number at its end shows that the invoice is
 * stored, and the commands that follow start from that page.
 */
async function approve(page: Page, amount: number): Promise<void> {
  await expect(total(page)).toHaveText(money(amount));
  await page.keyboard.press('F8');
  await press(page, 'تأییدشده');
  await expect(page).toHaveURL(/-view\/\d+$/);
}

/** Only a stored record can be printed. */
async function save(page: Page, place: Page | Locator): Promise<void> {
  await page.keyboard.press('F8');
  await expect(place.getByRole('button', { name: 'PDF' })).toBeVisible();
}

/** Saves the popup and goes back to the page beneath it. */
async function saveAndClose(page: Page): Promise<void> {
  await save(page, top(page));
  await press(top(page), 'بازگشت');
  await expect(page.getByRole('dialog')).toBeHidden();
}

/** Money that comes in or goes out, by the one cash desk or bank. */
async function addMoney(page: Page, command: 'افزودن دریافت' | 'افزودن پرداخت', holder: string): Promise<void> {
  // The row that appears is named after the holder chosen. Its default cash desk or bank arrives a
  // moment later, and saving before that would leave the row without one. This relies on the guide
  // step, which marks both as default.
  await press(page, command);
  await press(top(page), holder);
  const row = page.getByRole('group', { name: holder, exact: true });
  await expect(row.getByRole('combobox')).toBeFocused();
  // The default one comes with the list.
  await expect(row.locator('.lg-choice-label')).toBeVisible();
}

async function expectRows(page: Page, rows: Record<string, number>): Promise<void> {
  // The name is matched as part of the row's text, account and amount together, so the right
  // amount beside another account does not pass. Exactly one row may match, since Playwright
  // refuses an expectation on several elements.
  for (const [account, amount] of Object.entries(rows)) {
    await expect(page.getByRole('row', { name: `${account} ${money(amount)}` })).toBeVisible();
  }
}

async function openReport(page: Page, name: string): Promise<void> {
  await open(page, 'گزارش‌ها', 'همهٔ گزارش‌ها');
  await page.getByRole('link', { name, exact: true }).click();
}

async function printed(page: Page, confirm: () => Promise<unknown>) {
  // The wait for the download begins together with the confirmation; begun afterwards, it could
  // miss a quick file. Reading as latin1 maps each byte to one character, so the PDF signature at
  // the start can be compared as text.
  await page.locator('[data-command*=PDF i]').click();
  const [file] = await Promise.all([page.waitForEvent('download'), confirm()]);
  expect(readFileSync(await file.path(), 'latin1')).toMatch(/^%PDF/);
  return file.suggestedFilename();
}

test('a year in the life of a business', async ({ page, browser }) => {
  // Triples the time limit, since the whole year is one test. The steps cannot run singly: each
  // needs the records of those before it.
  test.slow();
  const owner = newcomer();

  await test.step('register and confirm both addresses', async () => {
    await register(page, owner);
    // One locator serves both codes, as it is resolved at each use. The code is fetched only after
    // its box has appeared, and the text that confirms the email is awaited before the second code
    // is asked for.
    const code = page.getByRole('textbox', { name: 'کد' });
    await press(page, 'ارسال ایمیل تأیید');
    await expect(code).toBeVisible();
    await code.fill(codeFor(owner.email));
    await expect(page.getByText('ایمیل تأیید شد')).toBeVisible();
    await press(page, 'ارسال کد تأیید');
    await expect(code).toBeVisible();
    await code.fill(codeFor(owner.phone));
  });

  await test.step('create the business', async () => {
    await press(page, 'کسب‌وکار جدید');
    await field(page, 'نام کسب‌وکار').fill('کتری‌فروشی سارا');
    await press(page, 'بعدی');
    await expect(field(page, 'نام حقوقی')).toHaveValue('کتری‌فروشی سارا');
    await press(page, 'بعدی');
    await page.getByRole('switch', { name: 'استفاده از انبار' }).click();
    // Day 29 of the last month exists in every Persian year, day 30 in leap years only, so this
    // end works whichever year the test runs in.
    await field(page, 'تاریخ شروع').fill(day('01/01'));
    await field(page, 'تاریخ پایان').fill(day('12/29'));
    await page.keyboard.press('Tab');
    await press(page, 'ایجاد کسب‌وکار');
    await press(page, 'تأیید');
    await press(page, 'شروع کنیم');
  });
  // The address of the first year ends its key with y1. What stands before it names the business
  // and is used three times later: in the customer's email address, in the address of the second
  // year and in the name of the database file.
  const key = /\/app\/(\w+)y1\//.exec(page.url())![1];

  await test.step('the guide leads to people, share holders, goods, bank and cash desk', async () => {
    await press(page, 'ثبت شخص');
    await closeTour(page);
    const people = {
      'سارا رضایی': 'سهامدار',
      'بهرام کریمی': 'سهامدار',
      'پخش لاله': 'تأمین‌کننده',
      'مریم احمدی': 'مشتری',
      'علی مرادی': 'مشتری',
      'ندا صالحی': 'مشتری',
      'نیما راد': 'کارمند',
    };
    for (const [name, kind] of Object.entries(people)) {
      // The next editor is ready only when its name box is empty. Without this wait the name could
      // land in the editor of the person just saved. The last person answers that there is no
      // other one, which ends the round.
      await expect(page.getByRole('combobox', { name: 'نام نمایشی' })).toHaveValue('');
      await page.getByRole('combobox', { name: 'نام نمایشی' }).fill(name);
      await page.getByRole('checkbox', { name: kind }).check();
      await saveAnd(page, name === 'نیما راد' ? 'خیر' : 'بله');
    }

    await press(page, 'ثبت سهامداران');
    await closeTour(page);
    await cell(page, 0, 1).click();
    await pick(page, 'سارا رضایی');
    await enter(page, '60');
    await press(page, 'افزودن ردیف');
    await cell(page, 1, 1).click();
    await pick(page, 'بهرام کریمی');
    await enter(page, '40');
    await page.keyboard.press('F8');

    for (const [command, name, price] of [
      ['ثبت کالا', 'کتری', '100000'],
      ['ثبت خدمت', 'تعمیر', '50000'],
    ]) {
      await page.getByRole('tab', { name: 'کالاها' }).click();
      await press(page, command);
      await closeTour(page);
      await page.getByRole('textbox', { name: /^نام (کالا|خدمت)/ }).fill(name);
      await field(page, 'قیمت فروش').fill(price);
      await saveAnd(page, 'خیر');
    }
    for (const [command, name] of [
      ['ثبت حساب بانکی', 'بانک ملت'],
      ['ثبت صندوق', 'صندوق مغازه'],
    ]) {
      await page.getByRole('tab', { name: 'خزانه' }).click();
      await press(page, command);
      await closeTour(page);
      await page.getByRole('combobox', { name: 'نام', exact: true }).fill(name);
      // Later receipts and payments never choose a bank or cash desk themselves; they take the
      // default that is set here.
      await page.getByRole('switch', { name: 'پیش‌فرض' }).click();
      await saveAnd(page, 'خیر');
    }
  });

  await test.step('opening balance, with the warehouse made on the way', async () => {
    await press(page, 'ثبت ماندهٔ افتتاحیه');
    await closeTour(page);
    const openTile = async (name: string) => {
      // A tile is named by its title and amount, so the pattern asks for the title followed by a
      // Persian digit and leaves the amount open. The check of the heading makes sure that the
      // right popup is on top before anything is typed.
      await press(page.locator('.panel'), new RegExp(`^${name} [۰-۹]`));
      await expect(top(page).getByRole('heading')).toContainText(name);
    };
    await openTile('بانک');
    await page.keyboard.press('F4');
    await cell(top(page), 0, 2).click();
    await pick(page, 'بانک ملت');
    await enter(page, '5000000');
    await page.keyboard.press('F8');
    await expect(page.getByRole('dialog')).toBeHidden();

    await openTile('موجودی');
    await page.keyboard.press('F4');
    await cell(top(page), 0, 2).click();
    await pick(page, 'کتری');
    await press(cell(top(page), 0, 6), 'جدید');
    await expect(field(top(page), 'نام')).toBeFocused();
    await page.keyboard.type('انبار مرکزی');
    await page.keyboard.press('F8');
    // The keyboard goes on in the next cell, as after a warehouse from the list.
    await expect(cell(top(page), 0, 7).locator('input')).toBeFocused();
    await enter(page, '10', '60000');
    await page.keyboard.press('F8');
    await expect(page.getByRole('dialog')).toBeHidden();
    // Nobody enters the capital: it follows from bank and stock, 5,000,000 + 600,000 = 5,600,000,
    // divided by the shares of 60 and 40. The list of two patterns also demands exactly two rows,
    // in this order.
    await openTile('سرمایه');
    await expect(top(page).locator('tbody tr')).toHaveText([
      new RegExp(`سارا رضایی.*${money(3_360_000)}`, 's'),
      new RegExp(`بهرام کریمی.*${money(2_240_000)}`, 's'),
    ]);
    await page.keyboard.press('Escape');
    await press(page, 'بازگشت');
    await press(page, 'بستن');
    await closeTour(page);
  });

  await test.step('keep the stock’s value perpetually, and let customers pay online', async () => {
    // This comes before the first purchase, because the cost of sales and the stock expected at
    // the end go by the method chosen here.
    await open(page, 'تنظیمات', 'تنظیمات مالی');
    await page.getByRole('combobox', { name: 'روش ثبت موجودی' }).click();
    await page.getByRole('option', { name: 'دائمی' }).click();
    // The page begins anew, for much of it follows these settings.
    await Promise.all([page.waitForResponse('**/setting/getInvoiceSetting*'), page.keyboard.press('F8')]);
    await page.getByRole('tab', { name: 'فاکتور' }).click();
    await page.getByRole('switch', { name: 'پرداخت آنلاین فاکتور' }).click();
    await page.getByRole('combobox', { name: 'بانک' }).click();
    await pick(page, 'بانک ملت');
    await page.keyboard.press('F8');
    // The popup is awaited together with the click that opens it, or its event could be missed.
    // Consent is given in that window, while the result shows on the settings page.
    const [gateway] = await Promise.all([page.waitForEvent('popup'), press(page, 'اتصال به پی‌پینگ')]);
    await press(gateway, 'اجازه می‌دهم');
    await expect(page.getByText('به پی‌پینگ متصل است')).toBeVisible();
  });

  await test.step('buy, and receive the goods', async () => {
    await open(page, 'خرید', 'فاکتور خرید جدید');
    await writeInvoice(page, 'پخش لاله', day('02/01'), '20', '70000', '5');
    await press(page, 'هزینهٔ حمل');
    await expect(field(page, 'مبلغ')).toBeFocused();
    await page.keyboard.type('10000\n', { delay: 110 });
    await approve(page, 1_473_000);
    // The goods must be in before the first sale: it takes 12 kettles, of which the opening stock
    // covers only 10, so 2 come from this receipt at 67,000 each.
    await press(page, 'رسید ورود سریع');
    await field(top(page), 'تاریخ').fill(day('02/03'));
    await saveAndClose(page);
  });

  await test.step('sell, take a cheque, deposit and clear it', async () => {
    await open(page, 'فروش', 'فاکتور فروش جدید');
    await writeInvoice(page, 'مریم احمدی', day('03/01'), '12', '', '5');
    await approve(page, 1_254_000);
    await press(page, 'دریافت فاکتور');
    await field(top(page), 'تاریخ').fill(day('03/02'));
    await press(page, 'افزودن دریافت');
    await press(top(page), 'چک');
    const check = page.getByRole('group', { name: 'چک', exact: true });
    await check.getByLabel('شماره').fill('555');
    await check.getByLabel('سررسید').fill(day('04/15'));
    await saveAndClose(page);

    await open(page, 'خزانه', 'چک‌های دریافتی');
    const row = page.getByRole('row', { name: /555|۵۵۵/ });
    // Opens the operations of the cheque and fills in the date, but leaves the confirmation to the
    // caller, since a deposit needs a bank as well.
    const step = async (command: string, date: string) => {
      await row.getByRole('gridcell').nth(3).click();
      await press(page, 'عملیات');
      await press(top(page), command);
      await field(top(page), 'تاریخ').fill(date);
    };
    await step('واگذاری چک به بانک', day('04/10'));
    await top(page).getByRole('combobox', { name: 'بانک واگذاری' }).click();
    await pick(page, 'بانک ملت');
    await press(top(page), 'تأیید');
    // The cheque must show as being in collection before it can be cleared; going on sooner would
    // open the operations of its former state.
    await expect(row).toContainText('در جریان وصول');
    await step('وصول چک', day('04/15'));
    await press(top(page), 'تأیید');
    await expect(row).toContainText('وصول‌شده');
  });

  await test.step('take a kettle back and repay it', async () => {
    await open(page, 'فروش', 'فاکتورهای فروش');
    // Finds the invoice by its customer, which works while she has only one. The counter sale to
    // her comes later for that reason, and the print step looks for the amount instead.
    await page.getByRole('row', { name: 'مریم احمدی' }).getByRole('link').first().click();
    await press(page, 'بیشتر');
    await press(page, 'فاکتور برگشت');
    await field(page, 'تاریخ').fill(day('04/20'));
    // The return starts from the rows of the invoice, so only the quantity is changed, from 12 to
    // 1; price and discount stay, which gives 95,000 + 9,500.
    await cell(page, 0, 4).click();
    await enter(page, '1');
    await approve(page, 104_500);
    await press(page, 'پرداخت فاکتور');
    await field(top(page), 'تاریخ').fill(day('04/21'));
    await addMoney(page, 'افزودن پرداخت', 'بانک');
    await saveAndClose(page);
  });

  await test.step('sell by instalments, and receive the first', async () => {
    await open(page, 'فروش', 'فاکتور فروش جدید');
    await writeInvoice(page, 'علی مرادی', day('05/01'), '5', '120000');
    await approve(page, 660_000);
    await open(page, 'فروش', 'قرارداد اقساط');
    await page.getByRole('combobox', { name: 'فاکتور' }).click();
    await pick(page, 'علی مرادی');
    await page.keyboard.press('Escape');
    // The next field is filled without a key or click, which would wait for the two keys.
    await expect(page.getByRole('listbox')).toBeHidden();
    await field(page, 'تاریخ').fill(day('05/02'));
    await page.getByRole('combobox', { name: 'روش محاسبه' }).click();
    await page.getByRole('option', { name: 'سود ساده بر کل وام' }).click();
    await field(page, 'تعداد اقساط').fill('3');
    // 24 % a year is 2 % a month: 660,000 × 2 % × 3 = 39,600. With the interest the contract comes
    // to 699,600, or 233,200 for each of the 3 instalments.
    await field(page, 'نرخ سود سالانه').fill('24');
    await page.keyboard.press('Tab');
    await expect(field(page, 'سود اقساط')).toHaveValue(money(39_600));
    await page.keyboard.press('F8');
    await press(page, 'تغییر وضعیت');
    await page.getByRole('menuitem', { name: 'در جریان' }).click();
    // Row 0 holds the headings, so row 1 is the first instalment. The locator is used again below
    // to see its status change.
    const first = page.getByRole('table', { name: 'اقساط' }).getByRole('row').nth(1);
    await press(first, 'عملیات');
    await page.getByRole('menuitem', { name: 'دریافت', exact: true }).click();
    await field(top(page), 'تاریخ').fill(day('06/02'));
    await addMoney(page, 'افزودن دریافت', 'صندوق');
    await saveAndClose(page);
    await expect(first).toContainText(new RegExp(`${money(233_200)}.*پرداخت‌شده`, 's'));
  });

  await test.step('salaries', async () => {
    await open(page, 'حسابداری', 'سند حقوق');
    await field(page, 'تاریخ').fill(day('06/31'));
    await field(page, 'شرح').fill('حقوق شهریور');
    await cell(page, 0, 1).click();
    await pick(page, 'نیما راد');
    await enter(page, '', '300000');
    // The column is looked up by its heading, so columns added before it do no harm. The heading
    // must be spelled as on the screen, and headings and cells must stand in the same order.
    const heads = await page.getByRole('columnheader').allInnerTexts();
    await cell(page, 0, heads.indexOf('بیمهٔ سهم کارفرما')).click();
    await enter(page, '69000', '21000', '', '9000');
    await page.keyboard.press('F8');
    await expect(top(page).getByRole('row', { name: money(270_000) })).toContainText('نیما راد');
    await page.keyboard.press('Escape');

    await open(page, 'خزانه', 'پرداخت');
    await field(page, 'تاریخ').fill(day('07/02'));
    await page.getByRole('group', { name: 'ردیف ۱' }).getByRole('combobox').click();
    await pick(page, 'نیما راد');
    // Picks the open salary by its amount, 300,000 − 21,000 − 9,000. The pattern is left open at
    // the end because the button's name may go on after the figure.
    await press(page, new RegExp(`^${money(270_000)}`));
    await addMoney(page, 'افزودن پرداخت', 'بانک');
    await save(page, page);
  });

  await test.step('an outsider pays online', async () => {
    await open(page, 'فروش', 'فاکتور فروش جدید');
    await writeInvoice(page, 'ندا صالحی', day('07/10'), '1');
    await approve(page, 110_000);
    await press(page, 'ارسال');
    await press(page, 'پرداخت آنلاین');
    // The key makes the address belong to this business alone, so a message from another run
    // cannot be taken for this one. The mail may arrive after the click, hence the polling.
    const email = `neda-${key}@ledgora.example`;
    await field(top(page), 'ایمیل').fill(email);
    await press(top(page), 'ارسال');
    await expect.poll(() => sentTo(email)).toContain('/public/');

    // A context of its own shares no session with the owner, so the customer has nothing but the
    // link from the message. The size is that of a phone.
    const neda = await browser.newContext({ storageState: signedOut, viewport: { width: 390, height: 800 } });
    const phone = await neda.newPage();
    await phone.goto(/http\S+/.exec(sentTo(email))![0]);
    await press(phone, 'پرداخت فاکتور');
    await press(phone, 'پرداخت');
    await expect(phone.getByRole('heading', { name: 'پرداخت انجام شد' })).toBeVisible();
    await neda.close();
  });

  await test.step('a quick sale at the counter', async () => {
    await open(page, 'فروش', 'فروش سریع');
    await page.getByRole('combobox', { name: 'مشتری' }).click();
    await pick(page, 'مریم احمدی');
    await press(page, 'بیشتر');
    await field(page, 'تاریخ').fill(day('08/01'));
    await page.getByRole('tab', { name: 'جست‌وجو' }).click();
    // Two clicks on the kettle make a quantity of 2. With the repair that is 250,000 before VAT.
    for (const name of ['کتری', 'کتری', 'تعمیر']) {
      await page.getByRole('tabpanel').getByRole('listitem').filter({ hasText: name }).click();
    }
    await expect(total(page)).toHaveText(money(275_000));
    await page.keyboard.press('F8');
    await press(page.locator('app-receive-panel'), 'ذخیره');
    await expect(button(page, /^دریافت # /)).toBeVisible();
  });

  await test.step('read the statements, print an invoice and a ledger', async () => {
    await openReport(page, 'تراز آزمایشی');
    await expect(page.getByRole('row', { name: /^جمع/ })).toContainText(money(trialBalance));
    await openReport(page, 'صورت سود و زیان');
    await expectRows(page, profit);
    await expect(page.locator('app-statement-total')).toHaveText(new RegExp(`سود خالص.*${money(netProfit)}`));
    await openReport(page, 'ترازنامه');
    await expectRows(page, { ...balances, ...debts, 'سود و زیان': netProfit });
    // Both sides of the balance sheet must show the same sum, and there must be exactly two
    // totals.
    await expect(page.locator('app-statement-total')).toHaveText(Array(2).fill(new RegExp(money(assets))));

    await openReport(page, 'دفتر کل');
    await page.getByRole('combobox', { name: 'حساب' }).fill('بانک');
    await page.getByRole('treeitem', { name: 'بانک', exact: true }).click();
    await expect(page.locator('tbody tr').last()).toContainText(money(balances.بانک));
    expect(await printed(page, () => press(top(page), 'خروجی PDF'))).toBe('ledger.pdf');
    await open(page, 'فروش', 'فاکتورهای فروش');
    await page
      .getByRole('row', { name: money(1_254_000) })
      .getByRole('link')
      .first()
      .click();
    expect(await printed(page, () => press(top(page), 'تأیید'))).toBe('1 - مریم احمدی.pdf');
  });

  await test.step('close the year, and begin the new one with what is left', async () => {
    await open(page, 'حسابداری', 'بستن سال مالی');
    await field(page.getByRole('group', { name: 'مالیات' }), 'درصد').fill('10');
    const division = field(page.getByRole('group', { name: 'تقسیم سود' }), 'مبلغ');
    await division.focus();
    // On focus the field offers all that can be divided: 456,767 less the tax of 45,677. Typing
    // 300,000 over it leaves 111,090 as retained earnings.
    await expect(division).toHaveValue(money(411_090));
    await division.fill('300000');
    await field(page, 'تاریخ پایان').fill(`${Number(thisYear) + 1}/12/29`);
    await press(page, 'بستن سال مالی');
    await press(page, 'بله');
    await press(page, 'تأیید');
    // Closing leads into the new year, which keeps the key of the business and counts up the
    // number after y.
    await expect(page).toHaveURL(`/app/${key}y2/dashboard`);
    await open(page, 'حسابداری', 'ماندهٔ افتتاحیه');
    for (const [name, amount] of Object.entries(nextYear)) {
      await expect(page.getByRole('button', { name: `${name} ${money(amount)}` })).toBeVisible();
    }
    await expect(page.getByRole('group', { name: 'ماندهٔ افتتاحیه' })).toContainText(money(assets));
  });

  await test.step('the books are sound', async () => {
    const file = `${process.env['LEDGORA_TEST_DATA']}/businesses/${key}.db`;
    // Runs the script in a process of its own, with the same Node. A failing exit code throws
    // here; otherwise its output must say that the stored sums were right.
    const told = execFileSync(process.execPath, ['--import', 'tsx', 'server/rebuild.ts', file]);
    expect(String(told)).toContain('all sums were right');
  });
});
