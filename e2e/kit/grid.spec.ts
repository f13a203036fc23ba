import { expect } from '@playwright/test';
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

  await press('Control+ArrowUp', 'ArrowUp', 'ArrowUp', 'Enter');
  await expect(grid.getByRole('columnheader', { name: 'مبلغ کل' })).toHaveAttribute('aria-sort', 'ascending');

  await press('ArrowRight', 'ArrowDown');
  await page.keyboard.type('رضا');
  await expect(rows).toHaveCount(9);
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
  await page.getByRole('button', { name: 'بسته' }).click();
  await expect(cell).toHaveText('بسته');
  await expect(cell.getByRole('button')).toHaveCount(0);
  await expect(page.locator('output')).toHaveText('1');
});
