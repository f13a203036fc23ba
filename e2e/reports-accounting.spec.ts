/*
 * Drives the accounting reports in a browser and compares their rows with figures that the tests
 * have booked themselves. Records are saved through the API first, then a report is opened and
 * read as a user would. The first tests share the signed-in company, so they narrow the reports to
 * a project made for the test; the last one starts signed out, in a business of its own. Helpers
 * pick from boxes and check the names of downloads, and bookRent supplies two balanced documents
 * whose running totals, 700 and then 750, recur in the expectations.
 */
import { expect, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { openPage, post, signedOut, speak } from './session';
import { today, trade } from './trade';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Unlike button, a string here matches any part of a row's text, so 'Rent of 50' finds a row that
 * also holds amounts.
 */
const row = (page: Page, name: string | RegExp) => page.getByRole('row', { name });
const yearOf = (page: Page) => page.url().split('/')[4];

/**
 * Exact names matter for options such as '1' or '2', which could otherwise match part of a longer
 * one.
 */
async function choose(page: Page, label: string, text: string) {
  await page.getByRole('combobox', { name: label, exact: true }).click();
  await page.getByRole('option', { name: text, exact: true }).click();
}

async function saves(page: Page, name: string, work: () => Promise<unknown>) {
  // The wait starts before the work does, since a download that began earlier would be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), work()]);
  expect(download.suggestedFilename()).toBe(name);
}

/** A project of its own keeps the walk's figures apart: rent of 700 in the year's first month, and of 50 in its third. */
async function bookRent(page: Page) {
  // Comes first because yearOf takes the key from the address of the open page.
  await openPage(page, 'reports');
  const accounts: { id: number; name: string }[] = await call(page, 'account/list', undefined, yearOf(page));
  // The order counts: the index in this pair becomes the type of the transaction below.
  const [rent, owed] = ['اجاره', 'هزینه‌های تحقق‌یافتهٔ پرداخت‌نشده'].map((name) =>
    accounts.find((one) => one.name === name)!,
  );
  // The business is asked for with the part of the year's key that stands before its first 'y'.
  const { financialYears } = await call(page, 'business/loadBusinessAndYears', undefined, yearOf(page).split('y')[0]);
  // Reads the start as UTC and writes UTC again, so the machine's time zone cannot shift the day.
  // 864e5 is a day in milliseconds, and the slice cuts the fraction and the Z: a start of
  // 2026-03-21T00:00:00 with 5 days gives 2026-03-26T00:00:00.
  const day = (days: number) =>
    new Date(Date.parse(`${financialYears[0].startDate}Z`) + days * 864e5).toISOString().slice(0, 19);
  const project = await post(page, 'project/save', { title: `Shop ${Date.now()}${Math.random()}` });
  for (const [days, currencyAmount] of [
    [5, 700],
    [70, 50],
  ]) {
    // Rent gets type 0, the debit, and the owed account type 1, the credit. Both carry the same
    // amount, so the document balances.
    const transactions = [rent, owed].map((account, type) => ({ account, type, currencyAmount }));
    await post(page, 'document/save', {
      id: 0,
      dateTime: day(days),
      description: `Rent of ${currencyAmount}`,
      project,
      transactions,
    });
  }
  // The caller gets day too, to name dates in an address by the same count from the year's start.
  return { rent, project, day };
}

test.beforeEach(({ page }) => speak(page, 'en'));

test('from the list of reports by the trial balance down to a document, and onto paper', async ({ page }) => {
  const { project } = await bookRent(page);
  await page.getByRole('link', { name: 'Trial balance' }).click();
  await page.getByRole('combobox', { name: 'Project' }).fill(project.title);
  await page.getByRole('option', { name: project.title }).click();
  await expect(page.getByRole('combobox', { name: 'Project' })).toBeFocused();
  await choose(page, 'View', 'With turnover');
  // Debits of 700 + 50 and credits of 700 + 50 both come to 750, so four figures in the sum row
  // agree.
  await expect(row(page, /^Sum/)).toHaveText(/(750\s*){4}/);
  await choose(page, 'Columns', '2');
  await choose(page, 'Level', 'Only level 3');
  // Only the two accounts of the rent documents remain, for a single level leaves out the rows of
  // their parents.
  await expect(page.locator('tbody tr')).toHaveCount(2);

  await row(page, /^اجاره/)
    .getByRole('button', { name: 'View transactions' })
    .click();
  // The line's own 50 is followed by the running balance, 700 + 50 = 750 on the debit side.
  await expect(row(page, 'Rent of 50')).toHaveText(/50\s*750\s*Dr/);
  await row(page, 'Rent of 50').getByRole('button').click();
  // The document opens over the list of transactions, so last() takes the upper dialog, and two
  // presses of Escape are needed to get back to the report.
  await expect(page.getByRole('dialog').last().getByRole('row', { name: 'هزینه‌های تحقق‌یافتهٔ' })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');

  await saves(page, 'trial-balance.xlsx', () => button(page, 'Export to Excel').click());
  // Excel is saved straight from the page, while this button only opens a dialog whose own PDF
  // button starts the download.
  await page.getByRole('button', { name: 'PDF' }).click();
  await saves(page, 'trial-balance.pdf', () => page.getByRole('dialog').getByRole('button', { name: 'PDF' }).click());
});

test('a line of the journal leads by its document to the invoice', async ({ page }) => {
  const { contact, products } = await trade(page, 1);
  const project = await post(page, 'project/save', { title: `Site ${contact.displayName}` });
  const items = [{ product: products[0], quantity: 1, unitPrice: 500 }];
  await post(page, 'bill/saveApproved', { contact, project, dateTime: await today(page), items });
  // The project is new, so the journal's first row can come only from the invoice just saved.
  await openPage(page, `report/journal?project=${project.id}`);
  await page.locator('tbody tr').first().getByRole('button').click();
  await button(page, 'View the source record').click();
  await expect(
    page
      .getByRole('dialog')
      .last()
      .getByRole('heading', { name: /Purchase invoice/ })
      .first(),
  ).toBeVisible();
});

test('the ledger that an address names carries its project’s balance alone, and tries again after a failure', async ({
  page,
}) => {
  const { rent, project, day } = await bookRent(page);
  // Fails the first read only, so that the second try reaches the server. It has to be in place
  // before the page is opened.
  await page.route('**/report/getTransactions*', (route) => route.fulfill({ status: 500 }), { times: 1 });
  // The start on day 40 falls between the documents of day 5 and day 70: the 700 moves into the
  // beginning balance, and the 50 stays a line that raises it to 750.
  await openPage(page, `report/ledger?aid=${rent.id}&pid=${project.id}&s=${day(40)}`);
  await button(page, 'Try again').click();
  await expect(page.locator('tbody tr')).toHaveText([
    /Beginning balance\s*700\s*0\s*700\s*Dr/,
    /Rent of 50\s*50\s*750\s*Dr/,
  ]);
  // The address holds just the project's id, so the title shown here had to be looked up.
  await expect(page.getByRole('combobox', { name: 'Project' })).toHaveAccessibleDescription(project.title);
});

test('one project through journal, ledger by periods, explorer and result', async ({ page }) => {
  const { project } = await bookRent(page);
  await openPage(page, `report/journal?project=${project.id}`);
  // Two documents of two lines make four rows, the earlier document first.
  await expect(page.locator('tbody tr')).toHaveText([/700/, /700/, /Rent of 50/, /Rent of 50/]);
  await choose(page, 'View', 'By month');
  await expect(page.locator('tbody tr').first()).toHaveText(/اجاره\s*Document/);
  // From here on a new read of the journal fails, so the change of level has to work with the rows
  // already loaded.
  await page.route('**/report/journal2*', (route) => route.abort());
  await choose(page, 'Level', '1');
  // Two months with two top accounts in both, expenses and liabilities, again make four rows.
  await expect(page.locator('tbody tr')).toHaveText([/هزینه‌ها/, /بدهی‌ها/, /هزینه‌ها/, /بدهی‌ها/]);
  await page.getByRole('button', { name: 'PDF' }).click();
  await page.getByRole('switch', { name: 'Automatic' }).click();
  await expect(page.getByLabel('Number of rows')).toHaveValue('10');
  await saves(page, 'journal.pdf', () => page.getByRole('dialog').getByRole('button', { name: 'PDF' }).click());

  await openPage(page, `report/ledger-2?project=${project.id}`);
  await page.getByRole('option', { name: 'اجاره' }).press('Enter');
  // The balance is carried from one period to the next: 700, then 700 + 50.
  await expect(page.locator('tbody tr')).toHaveText([/700\s*Dr/, /750\s*Dr/]);
  await expect(page.getByRole('option', { name: 'اجاره' })).toBeFocused();

  await openPage(page, `report/explore-accounts?project=${project.id}`);
  await button(page, 'هزینه‌ها').click();
  await button(page, 'هزینه‌های اداری و عمومی').click();
  await expect(row(page, 'اجاره')).toContainText('750');
  await button(page, 'Accounts').click();
  await expect(row(page, 'بدهی‌ها')).toContainText('750');

  await openPage(page, `report/profit-loss?project=${project.id}`);
  // The project has rent and no income, so the result is a loss of the full 750.
  await expect(page.locator('app-statement-total')).toHaveText(/Net loss.*750/);
});

test('a star shows in the navigation at once, and is saved once after the page was left', async ({ page }) => {
  const saved: unknown[] = [];
  // Both calls are answered here: the test starts without stars whatever the account holds, and
  // its own stars never reach the server.
  await page.route('**/report/getFavorite*', (route) => route.fulfill({ json: [] }));
  await page.route('**/report/setFavorite*', (route) => (saved.push(route.request().postDataJSON()), route.fulfill()));
  // The page's timers must be under control before it loads, or the jump of four seconds below
  // would not move them.
  await page.clock.install();
  await openPage(page, 'reports');
  // Journal is clicked twice, on and off again, so Balance sheet alone keeps its star.
  for (const name of ['Journal', 'Balance sheet', 'Journal']) await button(page, `Favorite report: ${name}`).click();
  await page.getByRole('menuitem', { name: 'Reports', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Balance sheet' }).click();
  await expect(page.getByRole('treegrid', { name: 'Assets' })).toBeVisible();
  await page.clock.fastForward(4000);
  // The outer array counts the calls and the inner one holds what was sent: one save with one
  // report's id.
  await expect.poll(() => saved).toEqual([[expect.any(Number)]]);
});

test.describe('in books of its own', () => {
  test.use({ storageState: signedOut });

  test('a draft is found for which the two sides of a statement differ', async ({ page }) => {
    await speak(page, 'fa');
    const { year } = await ownBusiness(page);
    const accounts: { name: string }[] = await call(page, 'account/list', undefined, year);
    // A single line of 90 on the debit side, with nothing against it, is what makes the two sides
    // differ.
    const land = { account: accounts.find(({ name }) => name === 'زمین'), type: 0, currencyAmount: 90 };
    const draft = { id: 0, status: 0, dateTime: '2026-05-01T00:00:00', description: 'Half', transactions: [land] };
    await call(page, 'document/save', draft, year);
    await speak(page, 'en');
    for (const statement of ['trial-balance', 'balance-sheet']) {
      await page.goto(`/app/${year}/report/${statement}`);
      await button(page, 'Show unbalanced documents').click();
      await expect(page.getByRole('dialog')).toContainText('Half');
    }
  });
});
