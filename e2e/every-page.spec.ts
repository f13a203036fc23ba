import { expect, test, type Page } from '@playwright/test';
import { readdirSync, readFileSync } from 'node:fs';
import { ProductType, ReceiptType } from '../common/enums';
import { cutFigures } from './cut-figures';
import { faults } from './gallery';
import { call, ownBusiness } from './newcomer';
import { demoYear, signedOut, speak } from './session';

// Every address inside a business is opened; one without a page would show that it is not found.

const [, inside] = readFileSync('client/src/app/core/page-url.ts', 'utf8').split(/\/\/ Inside a business(.*)/s);
/** Views are opened only with their records. */
const addresses = [...inside.matchAll(/static readonly \w+ = '(.+)(?<!-view)';/g)].map(([, address]) => address);
const keys = readdirSync('common/texts').flatMap((file) =>
  [...readFileSync(`common/texts/${file}`, 'utf8').matchAll(/^ {2}'(\w+(?:-\w+)+)':/gm)].map(([, key]) => key),
);

/** The pages that show a stored record, by the call that lists such records and the kind among them. */
const records: [list: string, kind: object | null, ...paths: string[]][] = [
  ['contact/list', null, 'contact', 'report/contact-card'],
  ['product/list', ['productType', '=', ProductType.Product], 'product', 'report/product-card'],
  ['product/list', ['productType', '=', ProductType.Service], 'service'],
  ['salesman/list', null, 'salesman'],
  ['GET project/list', null, 'project', 'report/project-card'],
  ['GET bank/list', null, 'bank'],
  ['GET cash/list', null, 'cash'],
  ['GET pettyCash/list', null, 'petty-cash'],
  ['GET warehouse/list', null, 'warehouse'],
  ['document/list', null, 'document'],
  ['documentAggregation/list', null, 'document-aggregation'],
  ['moneyTransfer/list', null, 'transfer'],
  ['receipt/list', ['receiptType2', '=', ReceiptType.Receive], 'receive'],
  ['receipt/list', ['receiptType2', '=', ReceiptType.Revenue], 'revenue'],
  ['receipt/list', ['receiptType2', '=', ReceiptType.Unknown], 'receive-other'],
  ['payment/list', ['receiptType2', '=', ReceiptType.Pay], 'pay'],
  ['payment/list', ['receiptType2', '=', ReceiptType.Expense], 'expense'],
  ['payment/list', ['receiptType2', '=', ReceiptType.Unknown], 'pay-other'],
  ['sales/list', null, 'sales', 'sales-view'],
  ['bill/list', null, 'bill', 'bill-view'],
  ['salesReturn/list', null, 'sales-return', 'sales-return-view'],
  ['purchaseReturn/list', null, 'purchase-return', 'purchase-return-view'],
  ['wastage/list', null, 'wastage', 'wastage-view'],
  ['warehouseReceipt/list', null, 'warehouse-receipt'],
  ['stockTaking/list', null, 'stock-taking'],
  ['installment/list', null, 'installment-agreement', 'installment-agreement-view'],
];

async function storedPages(page: Page, year: string): Promise<string[]> {
  const pages: string[] = [];
  for (const [list, filter, ...paths] of records) {
    const asked = list.startsWith('GET') ? undefined : { take: 1, filter };
    const answer = await call(page, list.replace('GET ', ''), asked, year);
    const [first] = answer.data ?? answer;
    expect.soft(first, `the demo company has something for ${paths[0]}`).toBeDefined();
    if (first) pages.push(...paths.map((path) => `${path}/${first.id}`));
  }
  return pages;
}

/** Answers how to go to an address inside the running app, as its links do, and to wait until the page is at rest. */
function travel(page: Page): { rest(): Promise<void>; go(address: string): Promise<void> } {
  let running = 0;
  page
    .on('request', () => running++)
    .on('requestfinished', () => running--)
    .on('requestfailed', () => running--);
  async function rest(): Promise<void> {
    for (let calm = 0; calm < 3; calm = running > 0 ? 0 : calm + 1) {
      await page.evaluate(() => new Promise((drawn) => setTimeout(() => requestAnimationFrame(drawn), 50)));
    }
  }
  async function go(address: string): Promise<void> {
    await page.evaluate(
      (to) => (history.pushState(null, '', to), dispatchEvent(new PopStateEvent('popstate'))),
      address,
    );
    await rest();
  }
  return { rest, go };
}

/** Goes from page to page inside the running app, as its links do, and tells what is wrong with each. */
async function walk(page: Page, year: string, paths: string[]): Promise<string[]> {
  const found: string[] = [];
  let at = 'start';
  const note = (text: string) => found.push(`${at}: ${text}`);
  // A business without a logo is told so by the picture's own address.
  const isLogo = (url: string) => url.includes('/logo?');
  page.on(
    'console',
    (line) => line.type() === 'error' && !isLogo(line.location().url) && note(line.text().slice(0, 300)),
  );
  page.on('pageerror', (error) => note(String(error)));
  page.on(
    'response',
    (answer) => answer.status() >= 400 && !isLogo(answer.url()) && note(`${answer.status()} ${answer.url()}`),
  );
  const { rest, go } = travel(page);

  await page.goto(`/app/${year}/reports`);
  await expect(page.locator('app-app-header')).toBeVisible();
  for (const path of [...paths, 'reports']) {
    const address = `/app/${year}/${path}`;
    await go(address);
    const question = page.getByRole('dialog').filter({ has: page.getByRole('button', { name: /^(بله|Yes)$/ }) });
    if (await question.first().isVisible()) {
      note(`asks: ${await question.innerText()}`);
      await question.getByRole('button').first().click();
      await rest();
    }
    // Where the last page had told something, the first step only closed that.
    if (!page.url().includes(address)) await go(address);
    at = path;
    if (await page.locator('.driver-popover').isVisible()) await page.keyboard.press('Escape');
    // The reminders lie over the tiles until they are closed, and hide half of a button.
    const reminders = page.locator('app-due-items').getByRole('button', { name: /^(بستن|Close)$/ });
    if (await reminders.isVisible()) await reminders.click();
    if (!page.url().includes(address)) note(`leads to ${page.url()}`);
    const { words, tooWide } = await page.evaluate(() => ({
      words: document.body.innerText.split(/\s+/),
      tooWide: document.documentElement.scrollWidth > innerWidth,
    }));
    if (tooWide) note('wider than the window');
    keys.filter((key) => words.includes(key)).forEach((key) => note(`bare key ${key}`));
    (await cutFigures(page)).slice(0, 3).forEach(note);
    (await faults(page)).slice(0, 3).forEach(note);
  }
  return found;
}

/**
 * The pages that show no stored data before something is typed or chosen, beside those of single records; and payroll,
 * which leads back where its data is missing.
 */
const beginEmpty = [
  ...records.flatMap(([, , ...paths]) => paths),
  'archive',
  'banking',
  'dashboard',
  'form-designer',
  'price-lists',
  'quantity-barcode-labels',
  'report/bank-transactions',
  'report/cash-transactions',
  'report/ledger',
  'report/petty-cash-transactions',
  'report/sub-account',
  'salaries',
  'salary',
  'warehouse-inventory',
];

test('a page whose data does not come says so, lets nothing be saved, and tries again', async ({ page }) => {
  test.slow();
  await speak(page, 'en');
  const year = await demoYear(page);
  await page.goto(`/app/${year}/reports`);
  await expect(page.locator('app-app-header')).toBeVisible();
  await page.route('**/api/**', (route) => route.abort());
  const { go } = travel(page);
  const silent: string[] = [];
  for (const path of addresses.filter((address) => !beginEmpty.includes(address))) {
    await go(`/app/${year}/${path}`);
    const tries = await page.getByRole('button', { name: 'Try again' }).count();
    const saves = await page.locator('[aria-keyshortcuts=F8]:not(:disabled)').count();
    if (!tries || saves) silent.push(path);
  }
  expect(silent).toEqual([]);
});

/** Several walks share the pages: a single one would outlast all others. */
const parts = [1, 2, 3];
const partOf = (pages: string[], part: number) => pages.filter((_, place) => place % parts.length === part - 1);

for (const [language, device, viewport] of [
  ['fa', 'desktop', { width: 1366, height: 768 }],
  ['en', 'phone', { width: 390, height: 800 }],
] as const) {
  test.describe(`in ${language} on a ${device}`, () => {
    test.describe.configure({ timeout: 900_000 });

    for (const part of parts) {
      test(`every page of the demo company opens, part ${part}`, async ({ page }) => {
        await speak(page, language);
        // Beside the drawer tables have the least room.
        await page.addInitScript(() => localStorage.setItem('show-drawer', '1'));
        await page.setViewportSize(viewport);
        const year = await demoYear(page);
        const pages = [...addresses, ...(await storedPages(page, year))];
        expect(await walk(page, year, partOf(pages, part))).toEqual([]);
      });

      test.describe(() => {
        test.use({ storageState: signedOut });

        test(`every page of an empty business opens, part ${part}`, async ({ page }) => {
          const { year } = await ownBusiness(page);
          await speak(page, language);
          await page.setViewportSize(viewport);
          expect(await walk(page, year, partOf(addresses, part))).toEqual([]);
        });
      });
    }
  });
}
