/*
 * Runs the app over a slow, broken or outdated connection and checks what it fetches and what it
 * keeps. The first test runs in two modes; it throttles the line and counts what signing in and
 * three pages bring, resting between the steps so that one step's files are not counted with the
 * next. The others abort, hold back or replace chosen answers through routes, then look at the
 * address, the page and the typed text. A route has to stand before the step that sends its
 * request.
 */
import { expect, test } from '@playwright/test';
import { countRequests, follow, rest, useLongLine } from './long-line';
import { demoYear, openPage, signedOut, signIn, solveCaptcha } from './session';

test.use({ storageState: signedOut });

const pages = [
  ['contacts', 'app-contacts-list tr[lgRow]'],
  ['sales', 'app-invoice-fragment [role=combobox]'],
  ['report/debtors-creditors', 'app-debtors-creditors-report tr[lgRow]'],
];

for (const [way, ahead] of [
  ['with files that come ahead', true],
  ['also where each byte is paid for', false],
] as const) {
  test(`signing in, a list, an editor and a report take few requests, ${way}`, async ({ page }) => {
    // An init script runs before the page's own scripts, so it has to be added before the first
    // goto.
    if (!ahead)
      await page.addInitScript(() => Object.defineProperty(navigator, 'connection', { value: { saveData: true } }));
    await useLongLine(page);
    await solveCaptcha(page, () => page.goto('/'));
    const forDevelopers = page.locator('script[src="main.js"]');
    await expect(forDevelopers, 'A build for developers has hundreds of files.').toHaveCount(0);
    await rest(page);
    const enter = () => page.getByRole('button', { name: 'ورود', exact: true }).click();
    const counts = [await countRequests(page, enter, 'app-business-list .business')];
    const year = await demoYear(page);
    await follow(page, `/app/${year}/dashboard`);
    await expect(page.locator('app-dashboard')).toBeVisible();
    await rest(page);
    for (const [path, shown] of pages) {
      counts.push(await countRequests(page, () => follow(page, `/app/${year}/${path}`), shown));
      await rest(page);
    }
    // One waits at most for one before it: data for the sign-in, or for the page's files.
    expect(counts.filter(({ names, rounds }) => names.length > 8 || rounds > 2)).toEqual([]);
    const files = counts.map(({ names }) => names.filter((name) => name.endsWith('.js')).length);
    // With files ahead, no step may still fetch a script; with saveData at least one must. Counts
    // of [0, 3, 0, 0] give true, which fits ahead = false.
    expect(files.some((count) => count > 0)).toBe(!ahead);
  });
}

test('a reload on a broken line keeps the address, and tries it again', async ({ page }) => {
  await signIn(page);
  const again = page.getByRole('button', { name: 'تلاش دوباره' });
  await openPage(page, 'banks');
  const address = page.url();
  for (const call of ['user/GetCurrentUser', 'business/list', 'business/loadBusinessAndYears']) {
    // The route serves one request and is then gone: the reload fails, and the click on the retry
    // button reaches the server.
    await page.route(new RegExp(`/api/${call}`), (route) => route.abort(), { times: 1 });
    await page.reload();
    await again.click();
    await expect(page.locator('app-banks')).toBeVisible();
    expect(page.url()).toBe(address);
  }
});

test('whoever has gone elsewhere meanwhile is not called back by a late answer', async ({ page }) => {
  await signIn(page);
  const year = await demoYear(page);
  const business = page.locator('app-business-list .business').first();
  const late = async (call: string, work: () => Promise<unknown>) => {
    let answer = () => {};
    // The executor runs at once, so answer is already the real release function when late returns
    // it. Until it is called, the request waits in the route.
    const held = new Promise<void>((done) => (answer = done));
    await page.route(new RegExp(`/api/business/${call}`), (route) => held.then(() => route.continue()), { times: 1 });
    const asked = page.waitForRequest(new RegExp(`/api/business/${call}`));
    await work();
    await asked;
    return answer;
  };
  const open = await late('loadBusinessAndYears', () => business.getByRole('link').first().click());
  await page.goBack();
  await expect(business).toBeVisible();
  open();
  // Gives the released answer time to arrive and act; without this, the address would be checked
  // too early to prove anything.
  await rest(page);
  await expect(page).toHaveURL('/');

  await page.goto(`/business/${year.split('y')[0]}/backup`);
  const end = await late('backup', () => page.getByRole('button', { name: 'پشتیبان‌گیری' }).click());
  await follow(page, `/app/${year}/bank`);
  const name = page.getByRole('textbox', { name: /^نام/ }).first();
  await name.fill('Mellat');
  end();
  await page.getByRole('dialog').getByRole('button', { name: 'تأیید' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(name).toHaveValue('Mellat');
  await follow(page, `/app/${year}/banks`);
  await page.getByRole('dialog').getByRole('button', { name: 'بله' }).click();
  await expect(page.locator('app-banks')).toBeVisible();
});

test('a page that was opened before an update says so, and keeps what was typed', async ({ page }) => {
  await signIn(page);
  await openPage(page, 'bank');
  const name = page.getByRole('textbox', { name: /^نام/ }).first();
  await name.fill('Mellat');
  // The new version's files have other names.
  await page.route('**/*.js', (route) => route.fulfill({ status: 404 }));
  await page.route('**/', async (route) => {
    const response = await route.fetch();
    // Without a g flag just the first script's name changes, so the start page now names another
    // file than the one that is running.
    await route.fulfill({ response, body: (await response.text()).replace(/src="[^"]+\.js"/, 'src="new.js"') });
  });
  await follow(page, `/app/${await demoYear(page)}/reports`);
  await page.getByRole('dialog').getByRole('button', { name: 'بله' }).click();
  await expect(page.getByText('نسخهٔ جدیدی آماده است')).toBeVisible();
  // The Yes agreed to leave, but the next page's scripts answer 404, so the form must still stand
  // there with its text.
  await expect(name).toHaveValue('Mellat');
});
