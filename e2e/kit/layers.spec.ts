/*
 * Checks whatever opens above the page, and also tabs and sortable rows, by mouse, keys and
 * finger. The tests of a worker share one window, so each begins by opening its own gallery page.
 * The usual path is to open a layer, ask for faults while it is open, close it, and then see where
 * the focus went or what the page's output says. In Persian pages the left arrow leads on and the
 * right arrow back.
 */
import { expect } from '@playwright/test';
import { faults, openGallery } from '../gallery';
import { swipe } from '../phone';
import { test } from './test';

test('popups stack, keep the page out of reach and give the focus back', async ({ page }) => {
  await openGallery(page, 'popup?language=en');
  const opener = page.getByRole('button', { name: 'With a title' });
  await opener.click();
  const first = page.getByRole('dialog', { name: 'Download' });
  // The first popup gives the focus to its text box, while the second takes it itself.
  await expect(first.getByRole('textbox')).toBeFocused();
  await first.getByRole('button', { name: 'Another one above' }).click();
  const second = page.getByRole('dialog', { name: 'Own heading' });
  await expect(second).toBeFocused();
  expect(await faults(page)).toEqual([]);

  // Through all that Tab reaches, the focus never gets below the top popup.
  for (let i = 0; i < 4; i++) {
    await page.keyboard.press('Tab');
    // Popups lie outside app-root, and whatever is under the top one is inert, so closest finds
    // nothing as long as the focus stays in the top popup.
    expect(await page.evaluate(() => !!document.activeElement!.closest('[inert], app-root'))).toBe(false);
  }
  // Escape closes the top popup alone. Each popup gives the focus back to the button that opened
  // it, first in the popup below, then on the page.
  await page.keyboard.press('Escape');
  await expect(second).toBeHidden();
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
  // hover has put the mouse on the middle of the title, so going to that middle plus 100 shifts
  // the title by 100.
  await page.mouse.move(before.x + before.width / 2 + 100, before.y + 60);
  expect((await title.boundingBox())!.x).toBeCloseTo(before.x + 100, 0);
  // The button is still held, so this drags the popup on, far above the window, and it must stop
  // at the edge.
  await page.mouse.move(100, -500);
  await page.mouse.up();
  expect((await title.boundingBox())!.y).toBeGreaterThanOrEqual(0);
});

test('a popup opened from code shows what it is given and tells when it has gone', async ({ page }) => {
  await openGallery(page, 'popup?language=en');
  // The popup is opened anew for each button, and either way of closing has to end in the same
  // report.
  for (const way of ['Done', 'Close']) {
    await page.getByRole('button', { name: 'From code' }).click();
    const popup = page.getByRole('dialog', { name: 'Information' });
    await expect(popup.getByText('Opened for you')).toBeVisible();
    await popup.getByRole('button', { name: way }).click();
    await expect(popup).toBeHidden();
    await expect(page.locator('output')).toHaveText('closed');
  }
});

test('notices can be read and closed while a question is open', async ({ page }) => {
  await openGallery(page, 'messages?language=en');
  // The notices are raised before the question, so that they are already there when it takes the
  // focus.
  for (const name of ['Success', 'Warning', 'Long']) await page.getByRole('button', { name }).click();
  await page.getByRole('button', { name: 'Type 2' }).click();
  await expect(page.getByRole('dialog', { name: 'Delete' })).toBeFocused();
  expect(await faults(page)).toEqual([]);
  // A notice stays within reach of the mouse while a question is open.
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();
  await expect(page.getByText('Row 1: no account.')).toBeHidden();
});

test('a popover closes by its own button, a click outside, and by leaving it with Tab', async ({ page }) => {
  await openGallery(page, 'popover?language=en');
  const opener = page.getByRole('button', { name: 'By code' });
  const popover = page.getByRole('dialog', { name: 'By code' });
  await opener.click();
  await expect(popover).toBeVisible();
  expect(await faults(page)).toEqual([]);
  // A click on the opener must not also count as one outside, or the popover would close and open
  // again at once.
  await opener.click();
  await expect(popover).toBeHidden();

  await opener.click();
  await page.getByRole('heading', { name: 'Tooltip' }).click();
  await expect(popover).toBeHidden();

  await opener.click();
  await expect(popover).toBeFocused();
  // The popover itself has the focus first, then its button. The next Tab closes it and returns to
  // the opener instead of going on through the page.
  await page.keyboard.press('Tab');
  await expect(popover.getByRole('button', { name: 'OK' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(popover).toBeHidden();
  await expect(opener).toBeFocused();

  await page.getByRole('button', { name: 'On hover' }).hover();
  await expect(page.getByText('12 MB')).toBeVisible();
  await opener.hover();
  await expect(page.getByText('12 MB')).toBeHidden();

  // One that only shows something doesn't hold up Tab.
  const hinted = page.getByRole('button', { name: 'On hover' });
  await hinted.focus();
  await expect(page.getByText('12 MB')).toBeVisible();
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByRole('button', { name: 'On click' })).toBeFocused();
});

test('menus open towards the reading direction and are used with the keyboard alone', async ({ page }) => {
  await openGallery(page, 'menus?language=fa');
  await page.getByRole('button', { name: 'بیشتر' }).first().focus();
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('menuitem', { name: 'ذخیره' })).toBeFocused();
  expect(await faults(page)).toEqual([]);
  await page.keyboard.press('End');
  // The last item has a menu of its own. Reading goes from right to left, so the left arrow opens
  // it and it lies to the left, with the smaller x.
  await page.keyboard.press('ArrowLeft');
  const inner = page.getByRole('menuitem', { name: 'تاریخ' });
  await expect(inner).toBeFocused();
  const outer = (await page.getByRole('menuitem', { name: 'ذخیره' }).boundingBox())!;
  expect((await inner.boundingBox())!.x).toBeLessThan(outer.x);
  // Escape closes the inner menu alone: Home and Enter still act on the outer one and choose its
  // first item, which reports Save.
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
  // The lower edge of the sheet must fall exactly on that of the window.
  expect(y + height).toBe(page.viewportSize()!.height);
  await sheet.getByRole('button', { name: 'Delete' }).click();
  await expect(sheet).toBeHidden();
  await expect(page.locator('output')).toHaveText('delete');
});

test('tabs follow the arrow keys in reading direction, past hidden and disabled ones', async ({ page }) => {
  await openGallery(page, 'tabs?language=fa');
  // all() does not wait, so the tabs must be there once openGallery is done. A search by role
  // leaves hidden tabs out.
  const [first, , , last] = await page.getByRole('tablist').first().getByRole('tab').all();
  await first.focus();
  // The right arrow leads back, and from the first tab that means round to the last. The left
  // arrow then goes round the other way.
  await page.keyboard.press('ArrowRight');
  await expect(last).toBeFocused();
  await expect(last).toHaveAttribute('aria-selected', 'true');
  // The same tabs with too little room bring the chosen one into sight.
  await expect(page.locator('.narrow').getByRole('tab', { selected: true })).toBeInViewport({ ratio: 0.9 });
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
  // The focus has to travel with the row, or the second key would move another one. Number goes
  // from the first place to the third.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await expect(rows).toHaveText(['Date', 'Contact', 'Number', 'Amount']);
  await rows.last().getByRole('button').hover();
  await page.mouse.down();
  const target = (await rows.first().boundingBox())!;
  // The mouse comes from below in small steps, as a real drag does, and ends 2 pixels under the
  // top edge of the first row, which puts Amount before it.
  await page.mouse.move(target.x + 10, target.y + 30, { steps: 5 });
  await page.mouse.move(target.x + 10, target.y + 2, { steps: 5 });
  await page.mouse.up();
  await expect(rows).toHaveText(['Amount', 'Date', 'Contact', 'Number']);
});

test('on a phone a finger turns from tab to tab', async ({ page }) => {
  await openGallery(page, 'tabs?language=fa&phone=1');
  const chosen = page.locator('lg-tab-panel').getByRole('tab', { selected: true });
  // Without a place given, the finger goes over the body now shown, as the others are hidden.
  const turn = (across: number, place = 'div:not([hidden])') =>
    swipe(page.locator(`lg-tab-panel [role=tabpanel] ${place}`).first(), across);
  // The first two turns must change nothing: one goes the wrong way from the first tab, the other
  // starts in an input. Only the third, outside the input, leads on.
  await turn(-100);
  await turn(100, 'input');
  await expect(chosen).toHaveText('عمومی');
  await turn(100);
  await expect(chosen).toHaveText('نشانی');
});
