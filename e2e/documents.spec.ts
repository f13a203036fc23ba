/*
 * Drives the document editor, the account tree and the aggregated documents through the browser,
 * largely by keyboard, and ends with a touch screen of phone size. Keys go to whatever has the
 * focus, so the helpers wait for a list, a field or a button to be ready before they send the next
 * one. Tests that store something give it a name of their own and find their rows again by it.
 * Setup that is not under test is posted directly to the server.
 */
import { expect, type Page, test } from '@playwright/test';
import { openPage, ownWord, post, speak } from './session';

const unique = (name: string) => `${name} ${ownWord()}`;
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** In an open cell: the first thing that the text finds, and on to the next cell. */
async function pickAccount(page: Page, text: string) {
  await page.keyboard.insertText(text);
  // Enter takes what the search has found, so it has to wait until the result is on screen.
  await expect(page.getByRole('treeitem', { name: text }).first()).toBeVisible();
  await page.keyboard.press('Enter');
}
/**
 * Waits for the focus at both ends: on arrival, so that no letter is lost to the account cell, and
 * after Enter, so that the caller's next keys land in the text box that follows.
 */
async function pickDetail(page: Page, text: string) {
  await expect(page.locator('td.edited app-detail-select input')).toBeFocused();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
  await expect(page.locator('td.edited app-repetitive-text-box input')).toBeFocused();
}
async function press(page: Page, ...keys: string[]) {
  // A key press takes one key name, so a run of digits is typed instead: '7000' becomes four
  // strokes, while 'F4' stays one key.
  for (const key of keys) await (/^\d+$/.test(key) ? page.keyboard.type(key) : page.keyboard.press(key));
}
/**
 * F8 opens a choice with the focus on the draft button. Enter alone therefore keeps a draft, and
 * Tab before Enter moves on to the button that approves.
 */
async function save(page: Page, ...keys: string[]) {
  await press(page, 'F8');
  await expect(button(page, 'Save as draft')).toBeFocused();
  await press(page, ...keys);
}

test.beforeEach(({ page }) => speak(page, 'en'));

test('a document is written by keyboard, approved, locked and copied', async ({ page }) => {
  const description = unique('Deposit');
  await openPage(page, 'document');
  await expect(page.getByLabel('Description', { exact: true })).toBeFocused();
  await page.keyboard.type(description);
  await press(page, 'Tab', 'Tab', 'Tab', 'Enter');
  await pickAccount(page, 'بانک');
  await pickDetail(page, '0001');
  await press(page, 'Enter', '7000', 'Enter', 'Enter');
  await pickAccount(page, 'حساب‌های دریافتنی');

  // What is half typed is neither dropped nor saved.
  await save(page, 'Enter');
  await expect(page.getByText('row 2 is incomplete')).toBeVisible();
  // The heading is row 0, so nth(2) is the row 2 of the message. It has an account but still lacks
  // its detail, which is filled in here.
  await page.getByRole('row').nth(2).getByRole('gridcell').nth(2).click();
  await pickDetail(page, '000001');
  await press(page, 'Enter', 'Enter', '6000', 'Enter');
  // 7000 on the first line less 6000 on the second leaves 1,000. A draft may be saved with such a
  // difference, but approving it is refused below.
  await expect(page.locator('.difference')).toContainText('1,000');
  await save(page, 'Enter');
  await expect(page.getByText('Document saved.')).toBeVisible();

  await save(page, 'Tab', 'Enter');
  await expect(page.getByText('Debit and credit are not equal.')).toBeVisible();
  await page.locator('tbody').getByRole('gridcell', { name: '6,000' }).click();
  // Typing in the clicked cell replaces the 6,000, which makes both sides 7,000 and lets the
  // approval through.
  await press(page, '7000');
  await save(page, 'Tab', 'Enter');
  await expect(page.getByText('Debit and credit are not equal.')).toHaveCount(0);
  await expect(page.getByText('Not saved')).toHaveCount(0);

  await button(page, 'Back').click();
  await expect(page).toHaveURL(/documents$/);
  await page.getByRole('textbox', { name: 'Description' }).fill(description);
  const row = page.locator('tbody tr', { hasText: description });
  await expect(row).toContainText('Approved');
  await row.getByRole('checkbox').click();
  await button(page, 'More').click();
  await button(page, 'Lock documents').click();
  await expect(row.getByRole('img', { name: 'Locked' })).toBeVisible();
  await button(page, 'Filter by lock').click();
  await button(page, 'Locked').click();
  // The click on 'Locked' takes the locked row out of the list, and the one on 'Not locked' brings
  // it back for the steps that follow.
  await expect(row).toHaveCount(0);
  await button(page, 'Not locked').click();

  await row.getByRole('checkbox').click();
  await button(page, 'More').click();
  await button(page, 'Copy').click();
  // One 7,000 is the debit and the other the credit. The same count after F4 shows that the copied
  // lines are still there.
  await expect(page.locator('tbody').getByRole('gridcell', { name: '7,000' })).toHaveCount(2);
  // From the head too, F4 adds a line: a blank document would take this one's place.
  await press(page, 'F4');
  await expect(page.locator('tbody input:focus')).toBeVisible();
  await expect(page.locator('tbody').getByRole('gridcell', { name: '7,000' })).toHaveCount(2);
  await expect(page.getByLabel('Number')).toHaveValue('');
  await page.getByLabel('Description', { exact: true }).fill('Changed');
  await press(page, 'F10');
  await expect(button(page, 'No')).toBeVisible();
});

test('there is always a line to go on typing in', async ({ page }) => {
  await openPage(page, 'document');
  await page.getByLabel('Description', { exact: true }).press('Enter');
  await expect(page.getByRole('row').nth(1).getByRole('combobox')).toBeFocused();
  await press(page, 'Escape');
  await page.getByRole('row').nth(5).getByRole('gridcell').nth(1).click();
  // The text ends in one letter too many. Without it, it is the inner part of 'درآمد اجاره', so
  // the search also has to find names by their middle.
  await page.keyboard.insertText('آمد اجارهه');
  await press(page, 'Enter'); // finds nothing, so the slip can be mended
  await press(page, 'Backspace', 'Enter');
  await expect(page.getByRole('row').nth(5)).toContainText('درآمد اجاره');

  // A saved description is picked from its window, and the keyboard goes on in the line.
  const saved = unique('Rent');
  await press(page, 'Alt+ArrowDown');
  await page.getByRole('dialog').getByRole('textbox').fill(saved);
  await press(page, 'Enter');
  await button(page, saved).click();
  await press(page, 'Enter', '500', 'Enter', 'Enter');
  await expect(page.getByRole('row').nth(5)).toContainText(saved);
  await expect(page.getByRole('row').nth(5)).toContainText('500');
  await expect(page.getByRole('row').nth(6).getByRole('combobox')).toBeFocused();
  await page.keyboard.insertText('اجارهه');
  // Leaving the cell with a text that matches no account must not pass silently: the message
  // repeats what was typed.
  await press(page, 'Tab');
  await expect(page.getByText('Nothing has been chosen from the list for “اجارهه” yet.')).toBeVisible();
});

test('the account that the arrow keys have reached is taken, whatever leads on from the list', async ({ page }) => {
  await openPage(page, 'document');
  const cell = (row: number) => page.getByRole('row').nth(row).getByRole('gridcell').nth(1);
  // Each entry holds a row, a way to leave the list and the place where the focus must end up.
  // Taking the account may not swallow the Tab or the click that caused it.
  for (const [row, leadOn, next] of [
    [1, () => page.keyboard.press('Tab'), page.getByRole('combobox', { name: 'Contact' })],
    [2, () => page.getByLabel('Description', { exact: true }).click(), page.getByLabel('Description', { exact: true })],
  ] as const) {
    await cell(row).click();
    await page.keyboard.insertText('حساب');
    const accounts = page.getByRole('treeitem', { name: 'حساب‌های' });
    await expect(accounts.first()).toBeVisible();
    const name = 'حساب‌های پرداختنی';
    const target = page.getByRole('treeitem', { name });
    // The focus itself moves through the tree, so the arrow is pressed until the wanted item is
    // the page's active element.
    while (!(await target.evaluate((node) => node === document.activeElement))) await press(page, 'ArrowDown');
    await leadOn();
    await expect(cell(row)).toContainText(name);
    await expect(next).toBeFocused();
  }
});

test('the arrow down leads on from the account that Enter would take, which is in sight', async ({ page }) => {
  await page.setViewportSize({ width: 1093, height: 512 });
  await openPage(page, 'document');
  const cell = page.getByRole('row').nth(1).getByRole('gridcell').nth(1);
  await cell.click();
  await page.keyboard.insertText('ه');
  const marked = page.getByRole('treeitem', { selected: true });
  await expect(marked).toBeInViewport();
  // A trial click checks that the cell could be clicked without doing it, and fails if something
  // covers the spot.
  await cell.click({ trial: true }); // The list leaves free what is being typed.
  await expect(marked).not.toBeFocused();
  await press(page, 'Backspace');
  await page.keyboard.insertText('حساب');
  await expect(marked).toHaveText('حساب‌های دریافتنی');
  // A single arrow step reaches the account after the marked one; starting from the top of the
  // list instead could end on another.
  await press(page, 'ArrowDown', 'Enter');
  await expect(page.getByRole('row').nth(1)).toContainText('حساب‌های پرداختنی');
});

test('accounts are added, merged and deleted in the tree', async ({ page }) => {
  const [kept, merged] = [unique('Kept'), unique('Merged')];
  const row = (name: string) => page.getByRole('row', { name });
  await openPage(page, 'accounts');
  for (const name of [kept, merged]) {
    // The same row is clicked before each F4, so both accounts are added from the same place.
    await page.getByRole('row').nth(1).getByRole('gridcell').nth(1).click();
    await press(page, 'F4');
    await page.getByLabel('Name').fill(name);
    await press(page, 'Enter');
    await expect(row(name)).toBeVisible();
  }

  await row(merged).click();
  await button(page, 'Merge accounts').click();
  await pickAccount(page, merged);
  await button(page, 'OK').click();
  await expect(page.getByText('cannot be merged into itself')).toBeVisible();
  // The field still holds the refused account, and inserted text would only be added to it.
  await page.getByLabel('Merge into').fill('');
  await pickAccount(page, kept);
  await button(page, 'OK').click();
  await button(page, 'Yes').click();
  await expect(row(merged)).toHaveCount(0);

  await row(kept).click();
  await button(page, 'Delete').click();
  await button(page, 'Yes').click();
  await expect(row(kept)).toHaveCount(0);
});

test('aggregated documents are made for a project, viewed, changed and deleted', async ({ page }) => {
  const title = unique('Site');
  await openPage(page, 'document-aggregations');
  const project = await post(page, 'project/save', { title, active: true });
  const { data } = await post(page, 'document/list', { take: 1, skip: 1, sort: [{ selector: 'number' }] });
  const source = await post(page, 'document/findByNumber', { number: data[0].number });
  const transactions = source.transactions.map((line: object) => ({ ...line, project: null }));
  // The copy is posted with id and number 0, so it does not name the document it was taken from.
  // The new project stands on the head alone, as the lines have theirs cleared.
  const { debit } = await post(page, 'document/save', { ...source, id: 0, number: 0, project, transactions });

  await button(page, 'Create').click();
  const panel = page.getByRole('dialog');
  await panel.getByLabel('Project').fill(title);
  await page.getByRole('option', { name: title }).click();
  await button(page, 'None').click();
  await panel.getByRole('button', { name: 'Create' }).click();
  await expect(page.getByText('Select the items you want')).toBeVisible();
  await button(page, 'Level 1').click();
  await press(page, 'F8');
  await expect(page.getByText('summed up for all projects, and again for a single one')).toBeVisible();
  await button(page, 'Yes').click();

  const row = page.getByRole('row', { name: title });
  await row.getByRole('button').click();
  // The project is new and has just this one document, so both totals in the foot must equal its
  // debit, written with separators as in 1,250,000.
  await expect(page.locator('tfoot div')).toHaveText(Array(2).fill(debit.toLocaleString('en')));
  await press(page, 'Escape');
  await row.getByRole('checkbox').click();
  await press(page, 'F2');
  await page.getByLabel('Description', { exact: true }).fill('Checked');
  await press(page, 'F8');
  await expect(page.getByText('Document saved.')).toBeVisible();

  await press(page, 'F10');
  await expect(row).toContainText('Checked');
  await row.getByRole('checkbox').click();
  await button(page, 'Delete').click();
  await button(page, 'Yes').click();
  await expect(row).toHaveCount(0);
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 800 }, hasTouch: true });

  test('a document is written, saved and fetched as a PDF', async ({ page }) => {
    const ok = () => button(page, 'OK').last().click();
    await openPage(page, 'document');
    for (const [account, side] of [
      ['حساب‌های دریافتنی', 'Debit'],
      ['درآمد اجاره', 'Credit'],
    ]) {
      await button(page, 'Add row').click();
      await page.getByRole('combobox', { name: /^Account/ }).click();
      await page.getByPlaceholder('Search').fill(account);
      await page.getByRole('treeitem', { name: account }).last().click();
      // Only the first of the two accounts is given a detail here, and its balance is awaited
      // before the amount is entered.
      if (side === 'Debit') {
        await page.locator('app-detail-select input').click();
        await page.getByText('000005').click();
        await expect(page.getByText('Balance:')).toBeVisible();
      }
      await page.getByLabel(side).click();
      // The amount is entered on buttons, one for each digit: 5, 0, 0. The first OK afterwards
      // confirms the amount, the second the row.
      for (const digit of '500') await button(page, digit).click();
      await ok();
      await expect(page.getByLabel(side).first()).toHaveValue('500');
      await ok();
    }
    await button(page, 'Save').click();
    await button(page, 'Save and approve').click();
    await expect(page.getByText('Document saved.')).toBeVisible();
    await page.getByRole('button', { name: 'PDF' }).click();
    // The wait for the download is set up before the OK that sets it off, and its result is read
    // afterwards.
    const download = page.waitForEvent('download');
    await ok();
    expect((await download).suggestedFilename()).toMatch(/^\d+\.pdf$/);
  });
});
