import { expect, test, type Page } from '@playwright/test';
import { asPhoneShell } from './phone';
import { openPage, post, signedOut, signIn } from './session';

test.use({ storageState: signedOut, viewport: { width: 390, height: 844 }, hasTouch: true });

/** Runs in the page: a shell that writes down what it is asked to do, and is ready as soon as the page is read. */
function fakeShell(): void {
  // The same array is put on window, so later entries show there. A newly loaded document starts
  // with an empty one.
  const asked: string[] = [];
  const ledgoraShell = {
    leaveApp: () => asked.push('leave'),
    keepTextSize: () => asked.push('text size'),
    setStatusBarColor: (color: string) => asked.push(`status bar ${color}`),
    takePicture: async () => document.createElement('canvas').toDataURL('image/jpeg'),
    openFile: async (file: Blob, name: string) => asked.push(`open ${name} ${file.size > 0}`),
  };
  Object.assign(window, { asked, ledgoraShell });
  addEventListener('DOMContentLoaded', () => document.dispatchEvent(new Event('deviceready')));
}

const asked = (page: Page) => page.evaluate<string[]>('asked');
const pressBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));

test('in the phone’s shell: the back button, the camera, opening a file, the return from a payment', async ({
  page,
}) => {
  await page.addInitScript(fakeShell);
  await asPhoneShell(page);

  await page.goto('/u/login');
  await expect(page.getByRole('button', { name: 'ورود', exact: true })).toBeVisible();
  await pressBack(page);
  // The login page has nothing to go back to, so back leaves the app. toEqual also fixes the
  // order.
  expect(await asked(page)).toEqual(['text size', 'status bar #304967', 'leave']);

  await signIn(page);
  const bank = await post(page, 'bank/save', { name: 'Shell', currency: 'IRR' });
  await openPage(page, `bank/${bank.id}`);
  await page.getByRole('button', { name: /^پیوست‌ها/ }).click();
  const camera = page.getByRole('button', { name: 'دوربین' });
  await camera.click();
  await page.getByRole('button', { name: 'دانلود' }).click();
  // The file is handed over some time after the click, hence the polling; 'true' says that it was
  // not empty.
  await expect.poll(() => asked(page)).toContainEqual(expect.stringMatching(/^open photo-\d+\.jpg true$/));

  // One window at a time: first the files, then the editor.
  await pressBack(page);
  await expect(camera).toBeHidden();
  await expect(page).toHaveURL(new RegExp(`/bank/${bank.id}$`));
  await pressBack(page);
  await expect(page).toHaveURL(/\/banks$/);
  expect(await asked(page)).not.toContain('leave');

  // Given as text, since handleOpenURL is a global of the page that TypeScript does not know here.
  await page.evaluate(`handleOpenURL('ledgora://?res=success')`);
  await expect(page.getByText('کیف پول شما نشان می‌دهد')).toBeVisible();
});
