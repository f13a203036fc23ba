/*
 * Types journal lines into the editable grid, on a desktop and on a phone, and checks cells, sums,
 * focus, scrolling and column widths. The desktop tests move a single focus from cell to cell, so
 * each key acts where the one before it has led and their order cannot be changed. Enter opens the
 * editor of a cell, F8 ends the typing and Escape takes it back.
 */
import { expect, type Page } from '@playwright/test';
import { openGallery } from '../gallery';
import { test } from './test';

/**
 * Sends the keys strictly one after another, each to whatever has the focus by then.
 */
const press = async (page: Page, ...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};

test('a journal document is typed by keyboard alone', async ({ page }) => {
  await openGallery(page, 'journal-lines?language=en');
  const rows = page.getByRole('grid').locator('tbody').getByRole('row');
  const cell = (row: number, column: number) => rows.nth(row).getByRole('gridcell').nth(column);
  const sums = page.locator('output');
  // The handle keeps the array alive in the page, where the listener goes on filling it. It notes
  // each function key that gets as far as the document; the empty list at the end shows that the
  // grid kept them all to itself.
  const keysForThePage = await page.evaluateHandle(() => {
    const keys: string[] = [];
    document.addEventListener('keydown', ({ key }) => /^F\d/.test(key) && keys.push(key));
    return keys;
  });

  // A new line at the end: account, contact, description, amount.
  await cell(0, 1).focus();
  // F4 adds the tenth line, Control+ArrowDown goes to the last line, and Enter opens its account.
  await press(page, 'F4', 'Control+ArrowDown', 'Enter');
  await page.keyboard.type('دریافت');
  await press(page, 'Tab');
  await expect(cell(9, 1)).toHaveText('حساب‌های دریافتنی');
  await page.keyboard.type('1002');
  await press(page, 'Enter');
  await page.keyboard.type('Order 12');
  await press(page, 'Enter');
  await page.keyboard.type('2500');
  await press(page, 'F8');
  await expect(rows.nth(9)).toHaveText(/10.*1002 - .*Order 12.*2,500/s);
  // The new line adds its 2,500 to a debit of 17,500,000.
  await expect(sums).toHaveText('Debit 17,502,500 · Credit 31,250,000 · 1');

  // An amount on the other side takes the first one away; Escape takes back what is being typed.
  await press(page, 'Enter', 'Tab');
  await page.keyboard.type('700');
  await press(page, 'F8');
  // The debit is back at 17,500,000 because the 700 on the credit side has removed the 2,500.
  await expect(sums).toHaveText('Debit 17,500,000 · Credit 31,250,700 · 2');
  await expect(page.locator('tfoot')).toHaveText(/17,500,000\s*31,250,700/);
  await press(page, 'Enter');
  await page.keyboard.type('9');
  await press(page, 'Escape');
  await expect(cell(9, 5)).toHaveText('700');

  // The eleventh line shows on a second page, without an editor; the tenth moves to the top.
  await press(page, 'F4');
  // Ten lines fill a page, so the eleventh stands alone on the second.
  await expect(rows).toHaveCount(1);
  await expect(cell(0, 5)).toBeFocused();
  await press(page, 'PageUp');
  await expect(rows).toHaveCount(10);
  await press(page, 'Control+ArrowDown', 'Home', 'Enter');
  await expect(page.getByRole('textbox', { name: 'Row number' })).toBeFocused();
  // Typing 1 as the row number moves the line itself to the first place.
  await page.keyboard.type('1');
  await press(page, 'Enter');
  await expect(rows.first()).toHaveText(/^\s*1\s.*Order 12/s);
  expect(await keysForThePage.jsonValue()).toEqual([]);
});

test('the cell with the focus is never hidden by the head, the foot or a fixed column', async ({ page }) => {
  await openGallery(page, 'journal-lines?language=fa');
  // Small enough that both directions have to scroll.
  await page.addStyleTag({ content: 'lg-grid { width: 600px; height: 180px; }' });
  await page.locator('tbody td').nth(1).focus();
  // Asks what lies on top at two opposite corners, 3 pixels inside the cell. A head, foot or fixed
  // column over it would be found instead, and a point outside the window finds nothing; both
  // count as hidden.
  const inSight = () => {
    const cell = document.activeElement!.closest('td')!;
    const { left, top, right, bottom } = cell.getBoundingClientRect();
    const corners = [document.elementFromPoint(left + 3, top + 3), document.elementFromPoint(right - 3, bottom - 3)];
    return corners.every((corner) => cell.contains(corner));
  };
  // The ways follow one another from where the last one ended. Enter opens an editor, so the five
  // Tabs go from editor to editor.
  const way = { ArrowDown: 7, ArrowUp: 7, ArrowLeft: 4, ArrowRight: 4, Enter: 1, Tab: 5 };
  for (const [key, times] of Object.entries(way)) {
    for (let time = 1; time <= times; time++) {
      await press(page, key);
      expect(await page.evaluate(inSight), `${key} ${time}`).toBe(true);
    }
  }

  // A click finds its cell, though the one that was edited lies out of sight.
  for (const column of [1, 5]) {
    const cell = page.locator('tbody tr').nth(1).getByRole('gridcell').nth(column);
    await cell.click();
    await expect(cell.locator('input')).toBeFocused();
  }
});

test('a column that a slip of the keys has widened goes back once that is put right', async ({ page }) => {
  await openGallery(page, 'journal-lines?language=fa');
  const cell = page.locator('tbody tr').nth(1).getByRole('gridcell').nth(4);
  const width = () => cell.evaluate((element) => element.getBoundingClientRect().width);
  const before = await width();
  // The constant type keeps text and flag apart; without it, each would be text or boolean.
  for (const [typed, widened] of [
    ['6260123456789012', true],
    ['5000', false],
  ] as const) {
    await cell.click();
    await page.keyboard.press('Control+a');
    await page.keyboard.type(typed);
    await press(page, 'Enter');
    await expect.poll(async () => (await width()) > before).toBe(widened);
  }
});

test('a long document turns its pages whole, also the rows out of sight', async ({ page }) => {
  await openGallery(page, 'journal-lines?language=en&rows=200');
  await page.getByRole('button', { name: '50', exact: true }).click();
  await expect(page.locator('tbody tr')).toHaveCount(50);
  // 200 lines at 50 a page make four pages. The last row shows 1,250,000 for each line so far:
  // 125,000,000 on page 2. It must be filled in even while out of sight.
  for (const number of [2, 4, 1]) {
    await page.getByRole('button', { name: `Page ${number}` }).click();
    await expect(page.locator('tbody tr').first()).toBeInViewport();
    const last = page.locator('tbody tr').last();
    await expect(last).not.toBeInViewport();
    await expect(last).toContainText((number * 50 * 1_250_000).toLocaleString('en'));
  }
});

test('keys that come faster than frames find each editor with the value of its cell', async ({ page }) => {
  await openGallery(page, 'journal-lines?language=en');
  await page.locator('tbody tr').nth(1).getByRole('gridcell').nth(3).focus();
  // All keys are sent within one call in the page, so no frame is drawn between them. The box is
  // looked up anew each time, as the focus moves on.
  const shown = await page.evaluate(() => {
    const press = (key: string, shiftKey = false) =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true }));
    const box = () => document.activeElement as HTMLInputElement;
    press('Enter');
    box().value = 'taken back';
    press('Escape');
    press('Enter');
    const description = box().value;
    press('Tab', true);
    return [description, box().closest('td')!.innerText.trim()];
  });
  // The description is empty again, without the text that Escape took back, and Shift+Tab finds
  // the contact of the same line.
  expect(shown).toEqual(['', '1002 - نیما احمدی']);
});

test('a journal document is typed on a phone', async ({ browser }) => {
  const context = await browser.newContext({ hasTouch: true, isMobile: true, viewport: { width: 390, height: 800 } });
  const page = await context.newPage();
  await openGallery(page, 'journal-lines?language=en&phone=1');
  const lines = page.getByRole('listitem');
  await page.getByRole('button', { name: 'Add' }).tap();
  await page.getByRole('button', { name: 'OK' }).tap();
  await expect(page.getByRole('alert').first()).toHaveText('Account is not selected.');

  await page.getByRole('combobox', { name: 'Account' }).tap();
  await page.getByRole('list', { name: 'Select account' }).getByText('درآمد فروش').tap();
  await page.getByRole('textbox', { name: 'Debit' }).tap();
  const keypad = page.getByRole('dialog', { name: 'Debit' });
  // 7, 5 and 000 make 75000, the 0 makes 750000, and deleting one digit leads back to 75,000.
  for (const key of ['7', '5', '000', '0', 'Delete the last digit', 'OK'])
    await keypad.getByRole('button', { name: key, exact: true }).tap();
  await expect(page.getByRole('textbox', { name: 'Debit' })).toHaveValue('75,000');
  await page.getByRole('button', { name: 'OK' }).tap();
  await expect(lines).toHaveCount(10);
  await expect(lines.last()).toContainText('75,000');

  // What is changed in the form and not confirmed leaves the line alone.
  await lines.last().tap();
  await page.getByRole('textbox', { name: 'Description' }).fill('x');
  await page.getByRole('button', { name: 'Back' }).last().tap();
  await page.getByRole('button', { name: 'Yes' }).tap();
  await page.getByRole('textbox', { name: 'Search' }).fill('درآمد');
  await expect(lines).toHaveCount(3);
  // The test has opened this context itself, so it also closes it.
  await context.close();
});
