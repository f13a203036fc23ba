import { expect, type Page } from '@playwright/test';
import { codeFor, newcomer, register, type Newcomer } from './session';

// For walks that begin signed out and need a business of their own.

/** Asks the server as the page does, for what has no screen on this way. */
export async function call(
  page: Page,
  path: string,
  body?: unknown,
  key = '',
  method = body ? 'POST' : 'GET',
): Promise<any> {
  const cookies = await page.context().cookies();
  const token = decodeURIComponent(cookies.find(({ name }) => name === 'XSRF-TOKEN')!.value);
  const headers = { 'X-XSRF-TOKEN': token, 'LEDGORA-BUSINESS-KEY': key };
  const answer = await page.request.fetch(`/api/${path}`, {
    method,
    headers,
    data: body,
  });
  expect(answer.status(), await answer.text()).toBe(200);
  return (await answer.text()) ? answer.json() : null;
}

/** A new account whose addresses are confirmed, at the list of businesses. */
export async function settle(page: Page, person: Newcomer): Promise<void> {
  await register(page, person);
  await expect(page.getByRole('heading', { name: 'تأیید حساب کاربری' })).toBeVisible();
  await call(page, 'user/SendVerificationEmail', { email: person.email });
  await call(page, 'user/VerifyEmail', { code: codeFor(person.email) });
  await call(page, 'user/SendVerificationSms', { phone: person.phone });
  await call(page, 'user/VerifyPhone', { code: codeFor(person.phone) });
  await page.goto('/');
}

/** A newcomer with a new business in rials, whose year is 1405. Answers the keys of both. */
export async function ownBusiness(page: Page, more = {}): Promise<{ key: string; year: string }> {
  await settle(page, newcomer());
  const empty =
    'businessLine nationalCode economicCode registrationNumber country state city postalCode phone fax address website email';
  const business = {
    ...Object.fromEntries(empty.split(' ').map((field) => [field, ''])),
    name: 'فروشگاه نو',
    legalName: 'فروشگاه نو',
    businessType: 0,
    currency: 'IRR',
    calendar: 'Persian',
    taxRate: 10,
    accountingMethod: 0,
    supportMultiCurrency: false,
    otherCurrencies: '',
    ...more,
  };
  // New records begin on today, so the year goes on when 1405 is over.
  const lastDay = Date.now() < Date.parse('2027-03-20') ? '2027-03-20' : `${new Date().getFullYear() + 1}-03-20`;
  const financialYear = {
    name: '1405',
    startDate: '2026-03-21T00:00:00',
    endDate: `${lastDay}T00:00:00`,
    useInventorySystem: true,
    inventoryMethod: 0,
  };
  const { key } = await call(page, 'business/create', { business, financialYear, defaultLanguage: 'fa' });
  return { key, year: `${key}y1` };
}

/** Invites somebody who may sign in at any time; without more, he or she has no rights. */
export async function invite(page: Page, key: string, { email }: Newcomer, more: object): Promise<void> {
  const noHours = {
    fromHour: 0,
    fromMinute: 0,
    toHour: 0,
    toMinute: 0,
    from: '2026-01-01T00:00',
    to: '2026-01-01T00:00',
  };
  const always = { enable: false, enableHour: false, enableWeekday: false, weekdays: [], enableDateRange: false };
  const loginTime = { ...noHours, ...always, editTime: -1 };
  const member = { userType: 0, permissions: [], limitations: [], salesmanCode: '', disabled: false, loginTime };
  await call(page, 'business/inviteUser', { emailOrPhone: email, ...member, ...more }, key);
}
