/*
 * Drives registration, confirmation by code, password changes, automatic sign-out and sign-in
 * through a real browser, against a server that really answers. Tests that need an account make a
 * fresh one with `newcomer` and `register`, so they don't lean on each other's data. Codes are
 * looked up with `codeFor` by the address they went to, after the page or a direct `call` has
 * asked for them. Clearing the cookies of the context stands for a session that is gone, and
 * `signIn` then starts another for the same person.
 */
import { expect, type Page, test } from '@playwright/test';
import { call } from './newcomer';
import { codeFor, newcomer, register, sentTo, signedOut, signIn, solveCaptcha } from './session';

test.use({ storageState: signedOut });

test('a newcomer confirms both addresses by codes and goes on to the businesses', async ({ page }) => {
  const person = newcomer();
  await register(page, person);
  await expect(page).toHaveURL('/confirm-account');
  // Who has confirmed nothing can't own a business, and finds the way back from the list.
  await page.goto('/new-business');
  await expect(page).toHaveURL('/confirm-account');
  await page.getByRole('link', { name: 'کسب‌وکارهای شما' }).click();
  await page.getByRole('link', { name: 'تأیید حساب کاربری' }).click();
  await page.getByRole('button', { name: 'ارسال ایمیل تأیید' }).click();
  // The sixth digit sends the code by itself, Persian or not.
  const code = page.getByRole('textbox', { name: 'کد' });
  await expect(code).toBeVisible();
  // Each digit serves as an index into the Persian digits, the unary plus turning the text into a
  // number: "407" is filled in as "۴۰۷". No click follows, so the message below also proves that
  // the code was sent by itself.
  await code.fill(codeFor(person.email).replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'[+digit]));
  await expect(page.getByText('ایمیل تأیید شد')).toBeVisible();

  await page.getByRole('button', { name: 'ارسال کد تأیید' }).click();
  // A locator is looked up again at each use, so `code` now finds the box for the phone's code.
  await expect(code).toBeVisible();
  const right = codeFor(person.phone);
  // The wrong code must differ from the right one even if that happens to be 123456; then 654321
  // is taken.
  const wrong = right === '123456' ? '654321' : '123456';
  // The wait is set up before the digits are filled in, because the last digit sends the request
  // and its answer could otherwise pass unnoticed.
  const refused = page.waitForResponse('**/api/user/VerifyPhone*');
  await code.fill(wrong);
  await refused;
  // A code refused after sending itself brings no message; only the button does. `toBeHidden`
  // passes at once while nothing is shown, so it means something only after the refusal has
  // arrived.
  await expect(page.getByText('کد درست نیست.')).toBeHidden();
  await page.getByRole('button', { name: 'تأیید کد' }).click();
  await expect(page.getByText('کد درست نیست.')).toBeVisible();
  await code.fill(right);
  await expect(page).toHaveURL('/');

  // Another number in place of the confirmed one is to be confirmed in its turn.
  await page.goto('/profile');
  await page.getByRole('button', { name: 'تغییر ایمیل' }).click();
  await page.getByRole('button', { name: 'ارسال کد تأیید' }).click();
  const changeCode = page.getByRole('dialog').getByRole('textbox');
  await expect(changeCode).toBeVisible();
  // The code is read for the number confirmed above, as the new one hasn't been typed yet.
  await changeCode.fill(codeFor(person.phone));
  await page.getByRole('button', { name: 'تأیید کد' }).click();
  // Only the phone of this second newcomer is used, as a number that differs from the first.
  // `person` keeps the old number, for which a code is read once more further down.
  await page.getByRole('textbox', { name: 'موبایل' }).fill(newcomer().phone);
  await page.keyboard.press('F8');
  await expect(page).toHaveURL('/confirm-account');

  // Who corrects it later, signed in anew, is asked for another code at once, and led on as before.
  await page.context().clearCookies();
  await signIn(page, person);
  // Waits for the sign-in to finish; opening the profile earlier could cut its request off.
  await expect(page).not.toHaveURL('/u/login');
  await page.goto('/profile');
  const { phone } = newcomer();
  await page.getByRole('textbox', { name: 'موبایل' }).fill(phone);
  await page.keyboard.press('F8');
  // This time saving brings up the request for a code, not the button for changing addresses.
  await page.getByRole('button', { name: 'ارسال کد تأیید' }).click();
  await expect(changeCode).toBeVisible();
  await changeCode.fill(codeFor(person.phone));
  await page.getByRole('button', { name: 'تأیید کد' }).click();
  // The next F8 is meant for the profile, so the dialog has to be gone first.
  await expect(changeCode).toBeHidden();
  await page.keyboard.press('F8');
  await expect(page).toHaveURL('/confirm-account');
  await page.getByRole('button', { name: 'ارسال کد تأیید' }).click();
  await expect(code).toBeVisible();
  // This code goes to the new number, while the one in the dialog went to the old.
  await code.fill(codeFor(phone));
  await expect(page.getByText('شماره عوض شد. گوشی‌ای که با این حساب وارد شده است وارد می‌ماند')).toBeVisible();
  await expect(page).toHaveURL('/');
});

/**
 * Opens the profile, fills in the form for the password and presses its button, but doesn't wait
 * for the answer. Callers must check a message or an address before they go on, and the page must
 * already be signed in.
 */
async function setPassword(page: Page, old: string, next: string): Promise<void> {
  await page.goto('/profile');
  await page.getByRole('tab', { name: 'تغییر رمز عبور' }).click();
  await page.getByRole('textbox', { name: 'رمز عبور فعلی' }).fill(old);
  await page.getByRole('textbox', { name: 'رمز عبور جدید' }).fill(next);
  await page.getByRole('textbox', { name: 'تکرار رمز عبور' }).fill(next);
  await page.getByRole('button', { name: 'تغییر رمز عبور' }).click();
}

test('a new password leads to the address that it has ended', async ({ page }) => {
  const person = newcomer();
  // Ends the session in this browser only and starts another. The last check holds the test until
  // the new session stands, since the calls after it need its cookies.
  const signInAnew = async () => {
    await page.context().clearCookies();
    await signIn(page, person);
    await expect(page).not.toHaveURL('/u/login');
  };
  await register(page, person);
  await expect(page).toHaveURL('/confirm-account');
  // Confirms by direct calls instead of the pages. They run in the session of the page, which is
  // why the address after registering is awaited first.
  await call(page, 'user/SendVerificationSms', { phone: person.phone });
  await call(page, 'user/VerifyPhone', { code: codeFor(person.phone) });
  // Who has shown no more than the password may be a thief.
  await signInAnew();
  await call(page, 'user/SendVerificationEmail', { email: person.email });
  await call(page, 'user/VerifyEmail', { code: codeFor(person.email) });
  // This sign-in comes after both confirmations, so the session that changes the password has
  // itself shown nothing but the password.
  await signInAnew();
  await setPassword(page, person.password, 'second-pass-2');
  await expect(page.getByText(`${person.email} را باید دوباره تأیید کنید`)).toBeVisible();
  await expect(page).toHaveURL('/confirm-account');
});

test('a new password signs out everywhere else', async ({ page, browser }) => {
  const person = newcomer();
  await register(page, person);
  // A second context has cookies of its own and so acts as another browser.
  const elsewhere = await browser.newContext({ storageState: signedOut });
  // Signs in without a page: the key of a captcha is fetched, the solution looked up under that
  // key, and both go back with the login. Requests of a context share its cookies, so a page
  // opened in it later is signed in as well.
  const { key } = await (await elsewhere.request.get('/api/captcha')).json();
  const data = { username: person.email, password: person.password, captcha: sentTo(key), captchaKey: key };
  expect(await elsewhere.request.post('/api/user/login', { data })).toBeOK();
  // Shows that the other session works before the change, so that its end can be put down to the
  // new password.
  expect(await elsewhere.request.get('/api/user/GetCurrentUser')).toBeOK();

  await setPassword(page, person.password, 'second-pass-2');
  await expect(page.getByText('رمز عبور تغییر کرد.')).toBeVisible();
  // The message alone wouldn't show that this browser is still signed in; a fresh load of the
  // profile does.
  await page.reload();
  await expect(page).toHaveURL('/profile');

  const left = await elsewhere.newPage();
  await left.goto('/profile');
  await expect(left).toHaveURL('/u/login');
  const why = 'رمز عبور این حساب تغییر کرده است. با رمز عبور جدید وارد شوید.';
  await expect(left.getByText(why)).toBeVisible();
  // Or this page's captcha would be taken for that of the next.
  await expect(left.locator('app-captcha img')).toHaveAttribute('src', /./);
  // `signIn` takes the password from `person`, which has to follow each change.
  person.password = 'second-pass-2';
  await signIn(left, person);
  await expect(left).toHaveURL('/profile');
  await expect(left.getByText(why)).toBeHidden();

  // The answer to the next change is lost, and with it what would keep this browser signed in.
  await page.route(
    '**/api/user/changePassword*',
    async (route) => {
      // The request reaches the server and the password changes, but the cookies that came with
      // the answer are replaced by those from before, and the page sees a broken connection. The
      // browser is left with a session that the change has ended. Taking the cookies after the
      // fetch would keep the new ones.
      const cookies = await page.context().cookies();
      await route.fetch();
      await page.context().addCookies(cookies);
      await route.abort('connectionreset');
    },
    { times: 1 },
  );
  await setPassword(page, 'second-pass-2', 'third-pass-3');
  await expect(page.getByText('پاسخی از سرور نرسید')).toBeVisible();
  // The form is still filled in, so the same change is sent again. The route served one request
  // only, and this one gets through, to be turned away for its ended session.
  await page.getByRole('button', { name: 'تغییر رمز عبور' }).click();
  await expect(page).toHaveURL('/u/login');
  await expect(page.getByText(why)).toBeVisible();
  person.password = 'third-pass-3';
  await signIn(page, person);
  await expect(page).toHaveURL('/confirm-account');
});

test('who is signed out for being away finds the typed work again', async ({ page }) => {
  const person = newcomer();
  await register(page, person);
  await page.goto('/profile');
  await page.getByRole('combobox', { name: 'خروج خودکار' }).click();
  await page.getByRole('option', { name: /۵/ }).first().click();
  // Set up before the key is pressed, and awaited before the page is left, so that the chosen time
  // is stored when the profile loads again.
  const saved = page.waitForResponse('**/api/user/saveProfile*');
  await page.keyboard.press('F8');
  await saved;
  await page.goto('/profile');
  const name = page.getByRole('textbox', { name: 'نام', exact: true });
  // Typed but not saved: the name exists only in this page.
  await name.fill('Mina');
  // The cover comes also over a line on which files get lost.
  await page.route('**/*.js', (file) => file.abort());
  // Puts the last activity 300,000 ms back, which is the five minutes chosen above, instead of
  // waiting for them. A window gets no storage event for what it writes itself, so the page has to
  // notice by its own means, hence the longer timeout below.
  await page.evaluate(() => localStorage.setItem('last-activity', String(Date.now() - 300_000)));
  const cover = page.getByRole('dialog', { name: /پس از ورود دوباره/ });
  await expect(cover).toBeVisible({ timeout: 15_000 });
  // Asked from within the page, with its cookies: the session has ended on the server too, and
  // isn't merely hidden by the cover.
  expect(await page.evaluate(async () => (await fetch('/api/user/GetCurrentUser')).status)).toBe(401);
  await page.unroute('**/*.js');
  await cover.getByRole('textbox', { name: 'ایمیل یا موبایل' }).fill(person.email);
  await cover.getByRole('textbox', { name: 'رمز عبور' }).fill(person.password);
  // The button for a new captcha is looked for inside the cover and handed over as a function, to
  // be pressed when `solveCaptcha` calls for it.
  await solveCaptcha(page, () => cover.getByRole('button', { name: 'به‌روزرسانی' }).click());
  await cover.getByRole('button', { name: 'ورود', exact: true }).click();
  await expect(cover).toBeHidden();
  // The name was not saved, so finding it shows that the page lived on under the cover and wasn't
  // loaded anew.
  await expect(name).toHaveValue('Mina');

  // The session may also end elsewhere, by a new password, say.
  await page.context().clearCookies();
  // Without cookies the save is refused, and that brings the cover back.
  await page.keyboard.press('F8');
  await expect(cover).toBeVisible();
});

test('the profile keeps a picture, a PIN of digits only, and a one-time code for signing in', async ({ page }) => {
  const person = newcomer();
  await register(page, person);
  await page.goto('/profile');
  const picture = page.getByRole('img', { name: 'پروفایل' });
  // Kept for comparison with the picture that the profile shows once it has been saved and loaded
  // again.
  const before = await picture.getAttribute('src');
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'تغییر', exact: true }).click();
  // A red dot, transparent around it.
  const buffer = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFCAYAAACNbyblAAAAHElEQVQI12P4//8/w38GIAXDIBKE0DHxgljNBAAO9TXL0Y4OHwAAAABJRU5ErkJggg==',
    'base64',
  );
  await (await chooser).setFiles({ name: 'dot.png', mimeType: 'image/png', buffer });
  // A PNG went in and a JPEG is shown, so the page converts the picture itself, before anything is
  // saved.
  await expect(picture).toHaveAttribute('src', /^data:image\/jpeg/);

  const pin = page.getByRole('textbox', { name: 'پین پنهان کردن اطلاعات' });
  // Four characters, but not four digits: a check of the length alone would let it through.
  await pin.fill('-123');
  await page.keyboard.press('F8');
  await expect(page.getByText('پین چهاررقمی را وارد کنید')).toBeVisible();
  await pin.fill('۱۲۳۴');
  // A click right behind a key takes effect in its turn, which `check` doesn't wait for.
  const oneTimeCode = page.getByRole('switch', { name: 'کد یک‌بارمصرف هنگام ورود' });
  await oneTimeCode.click();
  await expect(oneTimeCode).toBeChecked();
  await page.keyboard.press('F8');
  await expect(page.getByText('ذخیره شد.')).toBeVisible();
  // The codes need addresses that are confirmed.
  await expect(page).toHaveURL('/confirm-account');
  await page.goto('/profile');
  await expect(picture).not.toHaveAttribute('src', before!);
  // The stored PIN comes back as asterisks, not as its digits.
  await expect(pin).toHaveValue('****');

  await page.context().clearCookies();
  await signIn(page, person);
  const otp = page.getByRole('textbox', { name: 'کد یک‌بارمصرف' });
  await expect(otp).toBeFocused();
  // The step that asks for the code must outlast a reload, without the password being typed again.
  await page.reload();
  await expect(otp).toBeFocused();
  // Accepts a remaining time from ۰۱:۵۹ down to ۰۱:۰۰.
  await expect(page.getByRole('timer')).toHaveText(/^۰۱:/);
  await otp.fill(codeFor(person.phone));
  await page.getByRole('button', { name: 'تأیید' }).click();
  await expect(page).toHaveURL('/confirm-account');
});

test('who registers is told that the mobile lacks a digit', async ({ page }) => {
  await page.goto('/u/register');
  // Ten digits, without the leading zero, where eleven are needed.
  await page.getByRole('textbox', { name: 'موبایل' }).fill('9122222222');
  await page.getByRole('button', { name: 'ثبت‌نام' }).click();
  await expect(page.getByText('موبایل باید ۱۱ نویسه باشد.')).toBeVisible();
});

test('whoever touches nothing for the chosen minutes is signed out', async ({ page }) => {
  // Installed before the first page loads, so that the timers and dates of the application follow
  // this clock.
  await page.clock.install();
  await register(page, newcomer());
  await page.goto('/profile');
  await page.getByRole('combobox', { name: 'خروج خودکار' }).click();
  await page.getByRole('option', { name: 'پس از ۵ دقیقه' }).click();
  await page.keyboard.press('F8');
  await expect(page.getByText('ذخیره شد.')).toBeVisible();
  // Four minutes, a touch and four more make eight in all, but only four since the touch, so the
  // session holds. After the reload another 1:10 makes 5:10, past the limit of five. If the reload
  // counted as a touch, only 1:10 would have passed and the last check would fail.
  await page.clock.runFor('04:00');
  await page.mouse.move(100, 100);
  await page.clock.runFor('04:00');
  // Loading the page anew is no touch.
  await page.reload();
  await expect(page.getByRole('combobox', { name: 'خروج خودکار' })).toBeVisible();
  await page.clock.runFor('01:10');
  await expect(page).toHaveURL('/u/login');
});

test('signing out takes the books from the other tabs too, and covers typed work', async ({ page, context }) => {
  await register(page, newcomer());
  // Tabs of one context share cookies and storage, as those of one browser do. One tab is left as
  // loaded, the other gets a name that isn't saved.
  const [shown, typedIn] = [await context.newPage(), await context.newPage()];
  for (const tab of [shown, typedIn]) await tab.goto('/profile');
  await typedIn.getByRole('textbox', { name: 'نام', exact: true }).fill('Mina');
  await expect(shown.getByRole('textbox', { name: 'نام', exact: true })).toBeVisible();
  await page.goto('/');
  await page.locator('#user-account').click();
  await page.getByRole('button', { name: 'خروج از حساب' }).click();
  // With nothing typed the tab can leave for the login page; the other stays where it is, under
  // the cover, so its text isn't lost.
  await expect(shown).toHaveURL('/u/login');
  await expect(typedIn.getByRole('dialog', { name: /پس از ورود دوباره/ })).toBeVisible();
});

test('a Google account signs in, only at this browser’s own wish, and is asked for a phone number', async ({
  page,
}) => {
  const { email, phone } = newcomer();
  // Builds the address to which the sign-in returns, with the state and the token behind the hash.
  const landing = (state: string) => `/google-sign-in#state=${state}&id_token=test:${email}:Sara`;
  // Runs before the scripts of each page that loads, so "asked" is the stored state on both
  // landings. The first brings "other" and is refused, the second matches.
  await page.addInitScript(() => sessionStorage.setItem('google-sign-in-state', 'asked'));
  await page.goto(landing('other'));
  await expect(page.getByRole('alert')).toHaveText('ورود با گوگل انجام نشد. راه دیگری را انتخاب کنید.');
  // The two landings differ only behind the hash, and going straight from one to the other
  // wouldn't load the page again.
  await page.goto('about:blank');
  await page.goto(landing('asked'));

  await expect(page).toHaveURL('/mobile-required', { timeout: 20_000 });
  // Drops the first digit, which leaves ten of eleven.
  await page.getByRole('textbox', { name: 'موبایل' }).fill(phone.slice(1));
  await page.getByRole('button', { name: 'تأیید' }).click();
  await expect(page.getByText('موبایل باید ۱۱ نویسه باشد.')).toBeVisible();
  await page.getByRole('textbox', { name: 'موبایل' }).fill(phone);
  await page.getByRole('button', { name: 'تأیید' }).click();
  const code = page.getByRole('textbox', { name: 'کد' });
  await expect(code).toBeVisible();
  await code.fill(codeFor(phone));
  await expect(page).toHaveURL('/');
});
