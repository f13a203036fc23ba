import { DatabaseSync } from '@photostructure/sqlite';
import { expect, type Page } from '@playwright/test';
import { randomInt, randomUUID } from 'node:crypto';

/** For tests that begin signed out: `test.use({ storageState: signedOut })`. All others are signed in already. */
export const signedOut = { cookies: [], origins: [] };

/** The latest text that the server has sent to somebody: a code to a phone or a mail address, digits to a captcha. */
export function sentTo(address: string): string {
  const accounts = new DatabaseSync(`${process.env['LEDGORA_TEST_DATA']}/accounts.db`, { readOnly: true });
  try {
    const latest = accounts.prepare('SELECT text FROM outbox WHERE recipient = ? ORDER BY id DESC LIMIT 1');
    return (latest.get(address) as { text: string } | undefined)?.text ?? '';
  } finally {
    accounts.close();
  }
}

/** Does something that brings a new captcha, and types its digits. */
export async function solveCaptcha(page: Page, work: () => Promise<unknown>): Promise<void> {
  const [answer] = await Promise.all([page.waitForResponse('**/api/captcha*'), work()]);
  const { key, image } = await answer.json();
  await expect(page.locator('app-captcha img')).toHaveAttribute('src', image);
  await page.getByRole('textbox', { name: /کد تصویر|Picture code/ }).fill(sentTo(key));
}

/** Signs in, as a rule with the demo account, which stands in the boxes already. */
export async function signIn(page: Page, person?: Pick<Newcomer, 'email' | 'password'>): Promise<void> {
  await solveCaptcha(page, () => page.goto('/u/login'));
  if (person) {
    await page.getByRole('textbox', { name: 'ایمیل یا موبایل' }).fill(person.email);
    await page.getByRole('textbox', { name: 'رمز عبور' }).fill(person.password);
  }
  await page.getByRole('button', { name: 'ورود', exact: true }).click();
  if (!person) await expect(page).toHaveURL('/');
}

/** Letters that nobody else has: the demo company is everybody's, also that of a walk's earlier try. */
export const ownWord = (): string =>
  randomUUID()
    .slice(0, 8)
    .replace(/\d/g, (digit) => 'ghijklmnop'[+digit]);

export interface Newcomer {
  email: string;
  phone: string;
  password: string;
}

/** An account that nobody has yet; every test makes its own. */
export function newcomer(): Newcomer {
  const number = String(randomInt(1e8, 1e9));
  return { email: `new-${number}@ledgora.example`, phone: `09${number}`, password: 'first-pass-1' };
}

/** The code that somebody was sent last. */
export const codeFor = (address: string): string => /\d{5,}/.exec(sentTo(address))![0];

export async function register(page: Page, { email, phone, password }: Newcomer): Promise<void> {
  await solveCaptcha(page, () => page.goto('/u/register'));
  const values = { نام: 'Sara', 'نام خانوادگی': 'Rezaei', موبایل: phone, ایمیل: email, 'رمز عبور': password };
  for (const [name, value] of Object.entries(values))
    await page.getByRole('textbox', { name, exact: true }).fill(value);
  await page.getByRole('textbox', { name: 'تکرار رمز عبور' }).fill(password);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'ثبت‌نام' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'تأیید' }).click();
}

/** The key of the demo company's latest year. */
export async function demoYear(page: Page): Promise<string> {
  const [{ business }] = await (await page.request.get('/api/business/list')).json();
  const headers = { 'LEDGORA-BUSINESS-KEY': business.key };
  const { financialYears } = await (await page.request.get('/api/business/loadBusinessAndYears', { headers })).json();
  return financialYears[0].key;
}

/** Opens a page of the demo company, by its `PageUrl`. */
export async function openPage(page: Page, path: string): Promise<void> {
  await page.goto(`/app/${await demoYear(page)}/${path}`);
}

/** Saves a record that a test begins with, without the screens that are not its matter. */
export async function post(page: Page, path: string, data: object): Promise<any> {
  const cookies = await page.context().cookies();
  const token = decodeURIComponent(cookies.find(({ name }) => name === 'XSRF-TOKEN')!.value);
  const headers = { 'LEDGORA-BUSINESS-KEY': await demoYear(page), 'X-XSRF-TOKEN': token };
  return (await page.request.post(`/api/${path}`, { headers, data })).json();
}

/** Before the first page is opened. */
export async function speak(page: Page, language: 'fa' | 'en'): Promise<void> {
  await page.addInitScript((chosen) => localStorage.setItem('language', chosen), language);
}

/**
 * Types into the cells of a table, from the one that has the keyboard on: Enter leads from cell to cell. It does so at a
 * person's pace, for figures that come as fast as a scanner's are a barcode.
 */
export async function enter(page: Page, ...texts: string[]): Promise<void> {
  for (const text of texts) {
    await expect(page.locator('tbody input:focus')).toBeVisible();
    await page.keyboard.type(text, { delay: 110 });
    await page.keyboard.press('Enter');
  }
}
