/*
 * Attaches files and notes to a bank account, once in Persian on a wide screen and once in English
 * on a phone with touch. Before each test the language is set, a new account is saved through the
 * API and its screen opened, so the tests start without files or notes. Buttons and messages are
 * found by the application's own texts, in the language of the run.
 */
import { expect, test, type Page } from '@playwright/test';
import { unzipSync } from 'fflate';
import { readFileSync } from 'node:fs';
import { general } from '../common/texts/general';
import { start } from '../common/texts/start';
import { openPage, post, speak } from './session';

const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/**
 * If both hold the same key, the text from `general` wins, being spread last.
 */
const texts = { ...start, ...general };

for (const language of ['fa', 'en'] as const) {
  const phone = language === 'en';
  // A text is a pair, Persian at 0 and English at 1. English runs only on the phone, so `phone`
  // picks the language as well.
  const text = (key: keyof typeof texts) => texts[key][phone ? 1 : 0];

  test.describe(phone ? 'in English on a phone' : 'in Persian', () => {
    if (phone) test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

    let bank: { id: number };
    test.beforeEach(async ({ page }) => {
      await speak(page, language);
      bank = await post(page, 'bank/save', { name: `Melli ${language}`, currency: 'IRR' });
      await openPage(page, `bank/${bank.id}`);
    });
    // Bound to the start of the name only, so a button whose text is followed by more, such as a
    // count, is still found. The text becomes part of a pattern, where characters with a special
    // meaning would act as such.
    const button = (page: Page, key: keyof typeof texts) =>
      page.getByRole('button', { name: new RegExp(`^${text(key)}`) });

    test('files are attached to a bank account, looked at, packed into one zip and deleted', async ({ page }) => {
      // The id of the account makes the names unique, which matters in the archive, opened apart
      // from this account.
      const [receipt, letter] = [`رسید ${bank.id}.png`, `letter ${bank.id}.txt`];
      await button(page, 'Archive').click();
      const files = [
        { name: receipt, mimeType: 'image/png', buffer: picture },
        { name: letter, mimeType: 'text/plain', buffer: Buffer.from('first') },
      ];
      await page.locator('#dropzone-external input').setInputFiles(files);
      await expect(page.getByRole('button', { name: letter })).toBeVisible();
      await page.getByRole('button', { name: receipt }).click();
      const seen = page.getByRole('img', { name: receipt });
      // The first number of the matrix is the horizontal scale: 1 as opened, 1.2 after one step of
      // zooming.
      await expect(seen).toHaveCSS('transform', /^matrix\(1, /);
      await page.getByRole('button', { name: text('Zoom-In') }).click();
      await expect(seen).toHaveCSS('transform', /^matrix\(1.2, /);
      await page.getByRole('button', { name: text('Next-File') }).click();
      // Phones show pictures and PDFs only.
      if (phone) await expect(page.getByRole('dialog').getByRole('button', { name: letter })).toBeVisible();
      else await expect(page.frameLocator('iframe').getByText('first')).toBeVisible();

      await openPage(page, 'archive');
      // On a phone the tree of folders is inside a combobox that has to be opened first.
      if (phone) await page.getByRole('combobox', { name: text('Archive') }).click();
      await page.getByRole('treeitem', { name: text('Bank'), exact: true }).click();
      for (const name of [receipt, letter]) await page.getByRole('row', { name }).getByRole('checkbox').first().check();
      // Waiting starts together with the click, as the download may begin before the click has
      // returned.
      const [download] = await Promise.all([page.waitForEvent('download'), button(page, 'Download').click()]);
      expect(download.suggestedFilename()).toMatch(/\.zip$/);
      const packed = unzipSync(readFileSync(await download.path()));
      // Compares names and order, so the Persian name must come through the packing intact.
      expect(Object.keys(packed)).toEqual([receipt, letter]);

      await button(page, 'Delete').click();
      await page.getByRole('button', { name: text('Yes') }).click();
      await expect(page.getByRole('row', { name: letter })).toHaveCount(0);
    });

    test('a note is written on a bank account, made private and deleted', async ({ page }) => {
      await button(page, 'Memo').click();
      const notes = page.locator('.lg-layer').first();
      await notes.getByRole('textbox').fill('Ask for the new card');
      await page.keyboard.press('F8');
      await expect(notes.getByText('Ask for the new card')).toBeVisible();
      await notes.getByRole('switch').click();
      // Awaited before requests are intercepted, so that the first change isn't among those that
      // lose their answer.
      await expect(notes.getByText(text('Private'))).toBeVisible();
      // It is public again, though the answer is lost and nothing can be read for a while.
      await page.route('**/api/note/**', (route) => route.fetch().then(() => route.abort()), { times: 2 });
      await notes.getByRole('switch').click();
      await expect(page.locator('.lg-notice.error').first()).toBeVisible();
      await expect(notes.getByText(text('Public'))).toBeVisible();
      // From here answers must arrive again, or the deletion couldn't be seen to succeed.
      await page.unroute('**/api/note/**');
      await notes.getByRole('button', { name: text('Delete') }).click();
      await page.getByRole('button', { name: text('Yes') }).click();
      await expect(notes.getByText(text('No-Notes'))).toBeVisible();
    });
  });
}
