/*
 * Checks popups, popovers, menus, an action sheet, tabs and sortable rows by mouse and keys. It
 * uses Playwright's own test, so every test gets a fresh page and takes nothing over from the one
 * before. Each opens a gallery page, acts on it, and then checks the focus, a place on the screen,
 * an order or the text of the output. faults is asked while a layer is open, so that the layer is
 * part of what it sees.
 */
import { expect, test } from '@playwright/test';
import { faults, openGallery } from './gallery';

test('popups stack, keep the page out of reach and give the focus back', async ({ page }) => {
  await openGallery(page, 'popup?language=en');
  const opener = page.getByRole('button', { name: 'With a title' });
  await opener.click();
  const first = page.getByRole('dialog', { name: 'Download' });
  await first.getByRole('button', { name: 'Another one above' }).click();
  const second = page.getByRole('dialog', { name: 'Own heading' });
  await expect(second).toBeFocused();
  expect(await faults(page)).toEqual([]);

  // Through all that Tab reaches, the focus never gets below the top popup.
  for (let i = 0; i < 4; i++) {
    await page.keyboard.press('Tab');
    // closest looks at the focused element and all that holds it, so this is true for anything in
    // the page itself or in a layer made inert.
    expect(await page.evaluate(() => !!document.activeElement!.closest('[inert], app-root'))).toBe(false);
  }
  await page.keyboard.press('Escape');
  await expect(second).toBeHidden();
  // With the upper popup gone the focus belongs to the button in the lower one, not to the page.
  // The page's own button gets it back only when the last popup closes.
  await expect(first.getByRole('button', { name: 'Another one above' })).toBeFocused();
  await first.getByRole('button', { name: 'Close' }).click();
  await expect(first).toBeHidden();
  await expect(opener).toBeFocused();
});

test('a popup is moved by its title, but not out of the window', async ({ page }) => {
  await openGallery(page, 'popup?language=en');
  await page.getByRole('button', { name: 'With a title' }).click();
  const title = page.getByRole('heading', { name: 'Download' });
  const before = (await title.boundingBox())!;
  await title.hover();
  await page.mouse.down();
  await page.mouse.move(before.x + before.width / 2 + 100, before.y + 60);
  // Zero digits allow for a difference of less than half a pixel.
  expect((await title.boundingBox())!.x).toBeCloseTo(before.x + 100, 0);
  // Still the same drag, now aimed 500 pixels above the window: the title has to stay in sight, or
  // the popup could not be caught again.
  await page.mouse.move(100, -500);
  await page.mouse.up();
  expect((await title.boundingBox())!.y).toBeGreaterThanOrEqual(0);
});

test('a popover closes by its own button, a click outside, and by leaving it with Tab', async ({ page }) => {
  await openGallery(page, 'popover?language=en');
  const opener = page.getByRole('button', { name: 'By code' });
  const popover = page.getByRole('dialog', { name: 'By code' });
  await opener.click();
  await expect(popover).toBeVisible();
  expect(await faults(page)).toEqual([]);
  // The opener closes what it has opened. If this were also taken for a click outside, the popover
  // would be closed and then opened again.
  await opener.click();
  await expect(popover).toBeHidden();

  await opener.click();
  await page.getByRole('heading', { name: 'Tooltip' }).click();
  await expect(popover).toBeHidden();

  await opener.click();
  await expect(popover).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(popover.getByRole('button', { name: 'OK' })).toBeFocused();
  // The button is the last stop inside, so this Tab leaves the popover. That closes it, and the
  // focus lands on the opener.
  await page.keyboard.press('Tab');
  await expect(popover).toBeHidden();
  await expect(opener).toBeFocused();
});

test('menus open towards the reading direction and are used with the keyboard alone', async ({ page }) => {
  await openGallery(page, 'menus?language=fa');
  await page.getByRole('button', { name: 'بیشتر' }).first().focus();
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('menuitem', { name: 'ذخیره' })).toBeFocused();
  expect(await faults(page)).toEqual([]);
  await page.keyboard.press('End');
  // End has gone to the item with a menu of its own. In reading direction the left arrow leads
  // inward, and the inner menu has to lie left of the outer one.
  await page.keyboard.press('ArrowLeft');
  const inner = page.getByRole('menuitem', { name: 'تاریخ' });
  await expect(inner).toBeFocused();
  const outer = (await page.getByRole('menuitem', { name: 'ذخیره' }).boundingBox())!;
  expect((await inner.boundingBox())!.x).toBeLessThan(outer.x);
  // One Escape goes back one level. The outer menu is still open, so Home finds its first item,
  // and Enter then closes all menus.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Home');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('menu')).toHaveCount(0);
  await expect(page.locator('output')).toHaveText('Save');

  await page.getByText('Right click here').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'حذف' }).click();
  await expect(page.locator('output')).toHaveText('Delete');
});

test('on phones an action sheet lies at the foot of the window', async ({ page }) => {
  await openGallery(page, 'popover?language=en&phone=1');
  await page.getByRole('button', { name: 'Print' }).click();
  const sheet = page.getByRole('dialog', { name: 'Print' });
  expect(await faults(page)).toEqual([]);
  const { y, height } = (await sheet.boundingBox())!;
  // No gap is allowed: the top of the sheet plus its height is the height of the window.
  expect(y + height).toBe(page.viewportSize()!.height);
  await sheet.getByRole('button', { name: 'Delete' }).click();
  await expect(sheet).toBeHidden();
  await expect(page.locator('output')).toHaveText('delete');
});

test('tabs follow the arrow keys in reading direction, past hidden and disabled ones', async ({ page }) => {
  await openGallery(page, 'tabs?language=fa');
  // The four tabs are read once and without waiting. Hidden ones do not count, since a search by
  // role passes over them.
  const [first, , , last] = await page.getByRole('tablist').first().getByRole('tab').all();
  await first.focus();
  // Right is backwards here, so from the first tab the focus goes round to the last, which is
  // chosen at once without Enter.
  await page.keyboard.press('ArrowRight');
  await expect(last).toBeFocused();
  await expect(last).toHaveAttribute('aria-selected', 'true');
  await page.keyboard.press('ArrowLeft');
  await expect(first).toBeFocused();

  // A body that was shown once keeps what was typed into it.
  await page.getByRole('textbox').fill('typed');
  await page.getByRole('tab', { name: 'نشانی' }).click();
  await expect(page.getByText('Two')).toBeVisible();
  await page.getByRole('tab', { name: 'عمومی' }).click();
  await expect(page.getByRole('textbox')).toHaveValue('typed');
});

test('rows are put in order by mouse and keyboard', async ({ page }) => {
  await openGallery(page, 'lists?language=en');
  const rows = page.locator('lg-sortable-list li');
  await page.getByRole('button', { name: 'Move' }).first().focus();
  // Each key moves the row one place down, and the focus must go with it: Number passes Date and
  // then Contact.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await expect(rows).toHaveText(['Date', 'Contact', 'Number', 'Amount']);
  await rows.last().getByRole('button').hover();
  await page.mouse.down();
  // Measured after the mouse is down, so that the goal fits the list as it stands during the drag.
  const target = (await rows.first().boundingBox())!;
  await page.mouse.move(target.x + 10, target.y + 30, { steps: 5 });
  // Ending just under the top edge of the first row puts Amount before it; the other three keep
  // their order.
  await page.mouse.move(target.x + 10, target.y + 2, { steps: 5 });
  await page.mouse.up();
  await expect(rows).toHaveText(['Amount', 'Date', 'Contact', 'Number']);
});
