/*
 * Checks how contacts are found, sorted, opened, kept and given shares, with a mouse, by keyboard
 * and on a phone. Most tests share one company that already has records, so newCustomers adds two
 * contacts under a word of their own, and the lists are narrowed to that word before anything is
 * compared. The shares have to add up for a whole business, so that test makes a new one.
 */
import { devices, expect, type Page, test } from '@playwright/test';
import { call, ownBusiness } from './newcomer';
import { hold } from './phone';
import { openPage, ownWord, post, signedOut, speak } from './session';

/** Two customers without transactions, and the word that only their names have. */
async function newCustomers(page: Page): Promise<[string, string, string]> {
  // A contact needs a category, so the one of any existing contact is borrowed.
  const [{ category }] = (await post(page, 'contact/list', { take: 1 })).data;
  const word = ownWord();
  // The names differ in the last letter alone, so x comes before y when sorted by name, and the
  // shared word finds both.
  const names = [`مهرداد ${word}x`, `مهرداد ${word}y`];
  // Saved one after the other, so that the second gets the later code. The sorting by code on the
  // phone rests on this.
  for (const displayName of names) {
    await post(page, 'contact/save', { displayName, isCustomer: true, category: { id: category.id } });
  }
  return [names[0], names[1], word];
}

test('contacts are sought by the words of their name, sorted, and narrowed by role', async ({ page }) => {
  const [first, second, word] = await newCustomers(page);
  await openPage(page, 'contacts');
  const names = page.locator('td a[href*=contact-card]');
  const filter = page.getByRole('textbox', { name: /نام نمایشی/ });
  // The words go in back to front. The first name fits both customers, but the word ending in x
  // fits just one.
  await filter.fill(first.split(' ').reverse().join(' '));
  await expect(names).toHaveText([first]);

  await filter.fill(word);
  const head = page.getByRole('columnheader', { name: 'نام نمایشی' });
  // The first press sorts upwards, the second downwards.
  await head.click();
  await expect(names).toHaveText([first, second]);
  await head.click();
  await expect(names).toHaveText([second, first]);

  await page.getByRole('tab', { name: 'تأمین‌کنندگان' }).click();
  // Both were saved as customers only, so the suppliers' tab has neither.
  await expect(names).toHaveCount(0);
  await page.getByRole('tab', { name: 'بدون گردش' }).click();
  // The filter and the downward order have outlived two changes of tab.
  await expect(names).toHaveText([second, first]);
});

test('a list stands as it was left when one comes back from a record or a card, or reads it anew', async ({ page }) => {
  const [first, second, word] = await newCustomers(page);
  await openPage(page, 'contacts');
  const names = page.locator('td a[href*=contact-card]');
  const filter = page.getByRole('textbox', { name: /نام نمایشی/ });
  await page.getByRole('tab', { name: 'مشتریان' }).click();
  await filter.fill(word);
  await expect(names).toHaveText([first, second]);
  // The first arrow leads from the filter into the list, the next one to the second row.
  await filter.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  // The row with the keyboard is meant, though none is ticked.
  await page.keyboard.press('F2');
  await expect(page.getByRole('combobox', { name: 'نام نمایشی' })).toHaveValue(second);
  await page.keyboard.press('F10');
  // The tab and the filter must both be as they were. Without the filter, other customers would
  // stand in the list too.
  await expect(names).toHaveText([first, second]);
  await expect(page.getByRole('tab', { name: 'مشتریان' })).toHaveAttribute('aria-selected', 'true');

  await names.first().click();
  await expect(page).toHaveURL(/contact-card/);
  await page.keyboard.press('F10');
  await expect(names).toHaveText([first, second]);

  // The business is read once the list has gone.
  const read = page.waitForResponse('**/business/loadBusinessAndYears*');
  await page.getByRole('button', { name: 'به‌روزرسانی' }).click();
  // The names are compared after the answer, or the old list, still on the screen, could pass for
  // the new one.
  await read;
  await expect(names).toHaveText([first, second]);
});

test('a contact with transactions is kept', async ({ page }) => {
  await speak(page, 'en');
  await openPage(page, 'contacts');
  // This contact is expected to have transactions, so the deletion must be refused and the shared
  // records stay as they are.
  const row = page.getByRole('row', { name: /000013/ });
  await row.getByRole('checkbox').first().click();
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText(/used in documents/)).toBeVisible();
  await expect(row).toBeVisible();
});

test.describe('in a new business', () => {
  test.use({ storageState: signedOut });

  test('shares are given to contacts until they are the whole', async ({ page }) => {
    const { year } = await ownBusiness(page);
    const [owner, partner] = ['مهرداد پارسا', 'نازنین کیا'];
    const [category] = await call(page, 'category/list/3', undefined, year);
    for (const displayName of [owner, partner]) await call(page, 'contact/save', { displayName, category }, year);
    await page.goto(`/app/${year}/share-holders`);
    const save = page.getByRole('button', { name: 'ذخیره' });
    // The last row group is the body of the table. Its cells are counted through all rows, so
    // number 1 is the second cell of the first row.
    const cells = page.getByRole('rowgroup').last().getByRole('gridcell');
    const give = async (share: string, name: string) => {
      // The keyboard goes from the person to the share by itself, and each wait makes sure that
      // the typing lands in the right box.
      await expect(page.getByRole('combobox', { name: 'شخص' })).toBeFocused();
      await page.keyboard.type(name);
      await expect(page.getByRole('option')).toHaveCount(1);
      await page.keyboard.press('Enter');
      await expect(page.getByRole('textbox', { name: 'درصد', exact: true })).toBeFocused();
      await page.keyboard.type(share);
      await page.keyboard.press('Enter');
    };
    await cells.nth(1).click();
    // Persian digits and a name with its words turned round have to be understood as well.
    await give('۶۰', owner.split(' ').reverse().join(' '));
    await expect(cells.nth(1)).toContainText(owner);
    // At 60 percent the shares are not yet the whole. The 40 of the partner make it 100, and F8
    // may save.
    await expect(save).toBeDisabled();

    await page.keyboard.press('F4');
    await give('۴۰', partner);
    await page.keyboard.press('F8');
    await expect(page.getByText('سهامداران ذخیره شد.')).toBeVisible();
    await page.reload();
    await expect(cells.nth(1)).toContainText(owner);
  });
});

test.describe('on a phone', () => {
  // Just these three are taken, because the device also names a default browser, which Playwright
  // doesn't let a describe block change.
  const { viewport, hasTouch, isMobile } = devices['Pixel 7'];
  test.use({ viewport, hasTouch, isMobile });

  test('contacts are sought and sorted, and the order is kept', async ({ page }) => {
    const [first, second, word] = await newCustomers(page);
    await openPage(page, 'contacts');
    const items = page.getByRole('listitem');
    const search = page.getByPlaceholder('جست‌وجو');
    await search.fill(first.split(' ').reverse().join(' '));
    await expect(items).toHaveCount(1);

    await page.getByRole('button', { name: 'ترتیب بر پایهٔ' }).click();
    const byCode = page.getByRole('button', { name: 'کد', exact: true });
    await byCode.click();
    // The second press turns the order by code downwards, so the customer saved last comes first.
    await byCode.click();
    await page.reload();
    // The order is kept through the reload, but the search is typed again.
    await search.fill(word);
    // An item shows more than the name, hence patterns instead of whole texts.
    await expect(items).toHaveText([new RegExp(second), new RegExp(first)]);
  });

  test('a held contact opens, and the finger presses nothing there when it is lifted', async ({ page }) => {
    await openPage(page, 'contacts');
    const contact = page.getByRole('listitem').nth(2);
    const opened = () => page.getByRole('heading', { name: 'مشخصات شخص' }).waitFor();
    // The helper waits until the contact has opened under the finger, and answers what was pressed
    // there. An empty list means that lifting it did nothing.
    expect(await hold(page, contact, opened)).toEqual([]);
  });
});
