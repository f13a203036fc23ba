/*
 * Works the gallery's grids mostly by keys: moving, sorting, filtering, typing into cells, opening
 * tree rows and holding edits over pages. Rows and cells are found by zero-based place and looked
 * up anew at every use, so the same locator means another record once a list is sorted, filtered
 * or paged. Counts and texts are often awaited between keys, because the next key acts on the rows
 * then shown.
 */
import { expect } from '@playwright/test';
import { cutFigures } from '../cut-figures';
import { openGallery } from '../gallery';
import { test } from './test';

test('a list is read, sorted, filtered and selected by keyboard alone', async ({ page }) => {
  await openGallery(page, 'grid?language=fa');
  const grid = page.getByRole('grid').nth(1);
  const rows = grid.locator('tbody').getByRole('row');
  await expect(rows).toHaveCount(10);
  await rows.first().getByRole('gridcell').nth(2).focus();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };

  // Reading goes from right to left here, so the left arrow leads on.
  await press('ArrowDown', 'ArrowLeft');
  await expect(rows.nth(1).getByRole('gridcell').nth(3)).toBeFocused();
  await expect(rows.nth(1)).toHaveAttribute('aria-selected', 'true');

  // The filter row lies between header and body, so two steps up from the top row reach the header
  // of the fourth column, where Enter sorts.
  await press('Control+ArrowUp', 'ArrowUp', 'ArrowUp', 'Enter');
  await expect(grid.getByRole('columnheader', { name: 'مبلغ کل' })).toHaveAttribute('aria-sort', 'ascending');

  await press('ArrowRight', 'ArrowDown');
  await page.keyboard.type('رضا');
  await expect(rows).toHaveCount(9);
  // The nine rows had to be awaited first, or these keys would walk the unfiltered list.
  await press('ArrowDown', 'End', 'Control+ArrowDown');
  await expect(rows.last().getByRole('gridcell').last()).toBeFocused();
});

test('lines are typed in by keyboard alone', async ({ page }) => {
  await openGallery(page, 'editable-grid?language=en');
  const rows = page.getByRole('grid').locator('tbody').getByRole('row');
  const cell = (row: number, column: number) => rows.nth(row).getByRole('gridcell').nth(column);
  await cell(1, 3).focus();
  // A letter that is no figure opens the cell and leaves its value alone.
  const quantity = (await cell(1, 3).innerText()).trim();
  await page.keyboard.type('x');
  await expect(cell(1, 3).getByRole('textbox')).toHaveValue(quantity);
  await page.keyboard.press('Escape');
  // Typing a figure replaces the old quantity. With 12 the amount comes to 8,220,000, or 685,000
  // each; Tab has led on to the price, and 100 there makes 12 × 100 = 1,200.
  await page.keyboard.type('12');
  await page.keyboard.press('Tab');
  await expect(cell(1, 5)).toHaveText('8,220,000');
  await page.keyboard.type('100');
  await page.keyboard.press('Enter');
  await expect(cell(1, 5)).toHaveText('1,200');
  // The third line is locked: the fourth is next.
  await expect(rows.nth(3).getByRole('textbox', { name: 'Product' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(cell(3, 1)).toBeFocused();
});

test('what an editor opens belongs to it: the edit goes on', async ({ page }) => {
  await openGallery(page, 'editable-grid?language=fa');
  const cell = page.getByRole('grid').locator('tbody').getByRole('row').nth(4).getByRole('gridcell').nth(2);
  await cell.click();
  await cell.getByRole('button').click();
  // The button is sought in the whole page, as it need not lie inside the cell. Clicking it must
  // not end the edit all the same.
  await page.getByRole('button', { name: 'بسته' }).click();
  await expect(cell).toHaveText('بسته');
  await expect(page.locator('output')).toHaveText('1');
  // What was picked counts, and stays when first the list is closed and then the editor.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(cell.getByRole('button')).toHaveCount(0);
  await expect(cell).toHaveText('بسته');
});

test('a tree list opens by keys and by its filter, and adds up its top rows', async ({ page }) => {
  await openGallery(page, 'tree-list?language=en');
  const tree = page.getByRole('treegrid').first();
  const rows = tree.locator('tbody').getByRole('row');
  await expect(rows).toHaveCount(4);
  // A string has to match the whole cell, the regular expression only a part of it.
  await expect(tree.locator('tfoot td')).toHaveText(['Sum', '123,456,789,012,246', /4,025,990/, '119,430,798,997,246']);
  await rows.nth(1).getByRole('gridcell').first().click();
  // Opening the second row adds two rows, 4 to 6. After it is closed again, Enter on the first row
  // closes that one and takes two away, 4 to 2.
  await page.keyboard.press('ArrowRight');
  await expect(rows).toHaveCount(6);
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  await expect(rows).toHaveCount(2);
  await expect(page.locator('output')).toHaveText('');

  await tree.getByRole('textbox', { name: 'Account' }).fill('بانک');
  await expect(rows).toHaveText([/دارایی‌ها/, /جاری/, /بانک/]);
  await expect(page.locator('output')).toHaveText('2 1');
});

test('a column grows until its amounts and its total are whole', async ({ page }) => {
  await openGallery(page, 'tree-list?language=fa');
  await expect(page.locator('tfoot')).toContainText('۱۲۳');
  // The total was awaited first, because a foot still empty has no figure that could be cut. The
  // column may need several rounds to grow, hence the poll.
  await expect.poll(() => cutFigures(page)).toEqual([]);
  expect((await page.locator('tfoot td').nth(1).boundingBox())!.width).toBeGreaterThan(150);
});

test('edits wait over the pages of a server until they are saved or dropped', async ({ page }) => {
  await openGallery(page, 'batch?language=en');
  const price = (row: number) => page.locator('tbody').getByRole('row').nth(row).getByRole('gridcell').nth(2);
  const type = async (text: string) => {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  };
  await price(4).click();
  await type('7000');
  // Enter has led on to the next page.
  await expect(price(0).getByRole('textbox')).toHaveValue('750,000');
  // The 5 is answered with a tooltip that names 1000, yet it is kept and counted: with the 7000 on
  // the page before, that makes two changed.
  await type('5');
  await expect(price(0)).toHaveAttribute('data-tooltip', /1000|1,000/);
  await page.getByRole('button', { name: 'Page 1' }).click();
  await expect(price(4)).toHaveText('7,000');
  await expect(page.locator('output')).toContainText('2 changed');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(price(4)).toHaveText('625,000');

  await price(0).click();
  await type('9000');
  await page.getByRole('button', { name: 'Save' }).click();
  // Ticking goes beyond the rows of this page: all 24 records count.
  await page.getByRole('checkbox', { name: 'Select all' }).click();
  await expect(page.locator('output')).toHaveText('0 changed, 24 ticked');
  await expect(price(0)).toHaveText('9,000');
});

test('Enter and leaving the box filter without a pause', async ({ page }) => {
  await openGallery(page, 'batch?language=en');
  const box = page.getByRole('textbox', { name: 'Filter: Name' });
  // The first round filters by Enter down to 8 records, the second by Tab and finds 24 again. The
  // braces in the script keep its constant local, so the second round can wrap the timer once
  // more.
  for (const [text, key, total] of [
    ['drill', 'Enter', 'of 8'],
    ['', 'Tab', 'of 24'],
  ]) {
    // The pause after typing never ends here.
    await page.evaluate('{ const real = setTimeout; window.setTimeout = (f, ms) => ms === 250 ? 0 : real(f, ms) }');
    // Only timers of exactly 250 ms are swallowed. If the pause after typing changes, that number
    // must follow, or the pause alone could filter and the key would prove nothing.
    await box.fill(text);
    await box.press(key);
    await expect(page.locator('lg-pager')).toContainText(total);
  }
});
