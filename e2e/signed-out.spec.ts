/*
 * Walks through sign-in, registration, password reset, language choice and the install hint in a
 * browser that starts from the signedOut state. Steps that bring up a captcha are handed to
 * solveCaptcha as functions, so the helper decides when they run. The fields of the sign-in form
 * are expected to be filled in afterwards, which is why several tests go on with nothing but Enter
 * or a click. The newcomer test is one long chain: the person registered first is the one whose
 * password is reset and who signs in at the end.
 */
import { expect, test } from '@playwright/test';
import { codeFor, newcomer, register, signedOut, solveCaptcha } from './session';

test.use({ storageState: signedOut });

test('a wrong password asks for a new captcha; the right one leads to the businesses', async ({ page }) => {
  await solveCaptcha(page, () => page.goto('/'));
  const password = page.getByRole('textbox', { name: 'رمز عبور' });
  // The form already holds a working password here. It is read before being overwritten, as the
  // second attempt needs it and the test has no other copy.
  const right = await password.inputValue();
  await password.fill('wrong');
  await solveCaptcha(page, () => page.getByRole('button', { name: 'ورود', exact: true }).click());
  await expect(page.getByText('ایمیل، موبایل یا رمز عبور درست نیست.')).toBeVisible();
  await password.fill(right);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/');
});

test('whoever has signed in on a broken line goes on without another code', async ({ page }) => {
  const screens = '**/*.js';
  await solveCaptcha(page, async () => {
    await page.goto('/u/login');
    // Scripts are blocked only once the login page itself has loaded. Blocked earlier, the form
    // would never appear; blocked now, what fails is the code fetched after signing in.
    await page.route(screens, (screen) => screen.abort());
  });
  await page.keyboard.press('Enter');
  await expect(page.getByText('ارتباط با سرور برقرار نشد')).toBeVisible();
  await page.unroute(screens);
  // This click is not wrapped in solveCaptcha: the sign-in has already succeeded, so a second try
  // must get through without a new challenge.
  await page.getByRole('button', { name: 'ورود', exact: true }).click();
  await expect(page).toHaveURL('/');
});

test('a newcomer registers, signs out and gets back a forgotten password', async ({ page }) => {
  const person = newcomer();
  await solveCaptcha(page, () => page.goto('/u/register?from=fair'));
  // Submitting the untouched form first shows that an empty name is refused with a message.
  await page.getByRole('button', { name: 'ثبت‌نام' }).click();
  await expect(page.getByText('نام را وارد کنید.')).toBeVisible();
  // The number as a phone's contact list writes it.
  const typed = { ...person, phone: `+98${person.phone.slice(1)}` };
  // Listening starts together with the typing. If register were awaited first, the request could
  // be over before anyone waited for it, and the test would hang until its timeout.
  const [sent] = await Promise.all([page.waitForRequest('**/user/register*'), register(page, typed)]);
  // The number was typed with +98 in place of its first character, yet the request has to carry
  // person.phone as it was. For example, 09121234567 is typed as +989121234567 and sent as
  // 09121234567 again. The query string of the address the visitor came by goes along.
  expect(sent.postDataJSON()).toMatchObject({ queryString: '?from=fair', phone: person.phone });
  await expect(page).toHaveURL('/confirm-account');

  // Dropping the cookies stands in for signing out; local storage is left as it is.
  await page.context().clearCookies();
  await solveCaptcha(page, () => page.goto('/u/forgot-password'));
  await page.getByRole('textbox', { name: 'ایمیل یا موبایل' }).fill(person.email);
  await page.getByRole('button', { name: 'ارسال کد' }).click();
  await expect(page.getByRole('timer')).toBeVisible();
  // Phones load a page anew whose user was in the messages.
  await solveCaptcha(page, () => page.reload());
  // The code was asked for before the reload, so finding this field also shows that the page came
  // back to the same step.
  await page.getByRole('textbox', { name: 'کد', exact: true }).fill(codeFor(person.email));
  await page.getByRole('textbox', { name: 'رمز عبور جدید' }).fill('second-pass-2');
  await page.getByRole('textbox', { name: 'تکرار رمز عبور' }).fill('second-pass-2');
  // Another language keeps the step, what was typed and the captcha.
  await page.getByRole('radio', { name: 'English' }).click();
  // The label is now English while the value must be the one typed under the Persian label.
  await expect(page.getByRole('textbox', { name: 'Code', exact: true })).toHaveValue(codeFor(person.email));
  await page.getByRole('radio', { name: 'فارسی' }).click();
  await page.getByRole('button', { name: 'تأیید' }).click();
  await solveCaptcha(page, () => page.getByRole('link', { name: 'ورود' }).click());
  await page.getByRole('textbox', { name: 'ایمیل یا موبایل' }).fill(person.email);
  await page.getByRole('textbox', { name: 'رمز عبور' }).fill('second-pass-2');
  await page.getByRole('button', { name: 'ورود', exact: true }).click();
  // Only leaving the login address is checked, because the page a new account lands on is not this
  // test's concern.
  await expect(page).not.toHaveURL(/login/);
});

test('the language changes at once, and the browser keeps it', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('textbox', { name: 'ایمیل یا موبایل' }).fill('sara@example.com');
  // The force option skips the checks for visibility and for being covered, which a radio styled
  // through its label may not pass.
  await page.getByRole('radio', { name: 'English' }).check({ force: true });
  // Found by its name attribute, since the label has just changed language.
  await expect(page.locator('[name=username] input')).toHaveValue('sara@example.com');
  await expect(page.getByRole('heading', { name: 'Sign in to your account' })).toBeVisible();
  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('dir', 'ltr');
});

test('what needs a sign-in leads to the login page, and is opened after it', async ({ page }) => {
  await solveCaptcha(page, () => page.goto('/profile'));
  await expect(page).toHaveURL('/u/login');
  await page.getByRole('button', { name: 'ورود', exact: true }).click();
  await expect(page).toHaveURL('/profile');
});

test('a visitor with an iPhone reads once how to install the app, until it is put away', async ({ page }) => {
  const guide = page.getByText('Add to Home Screen');
  await solveCaptcha(page, () => page.goto('/?request-web-app'));
  await expect(guide).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/');
  // The hint is picked by the text inside it, so another complementary region on the page cannot
  // be closed by mistake.
  await page.getByRole('complementary').filter({ has: guide }).getByRole('button').click();
  await expect(guide).toBeHidden();
  await page.goto('/?request-web-app');
  // Waiting for a heading comes first: on a page that is still empty the hint would count as
  // hidden, and the next check would prove nothing.
  await expect(page.getByRole('heading').first()).toBeVisible();
  await expect(guide).toBeHidden();
});
