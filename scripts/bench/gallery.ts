/*
 * Times how fast the gallery's controls answer: typing in an editable grid, turning its pages and
 * opening a select. The rounds of a measurement share one page, so each starts from the state the
 * one before left, and the pauses and clean-up between them stay outside the timed part. What is
 * told is the middle of the rounds.
 */
import type { Browser } from '@playwright/test';
import { resolve } from 'node:path';
import { openGallery } from '../../e2e/gallery';
import { newPage, slowDown, untilShown } from './browser';
import { middle, tell } from './figures';

const rounds = 15;
const focused = 'td:focus, td :focus';

/** What the hands feel in the controls, on an old processor. */
export async function measureGallery(browser: Browser): Promise<void> {
  const lines = await open(browser, 'journal-lines?language=fa&rows=200');
  // As many lines at once as the pager offers.
  await lines.getByRole('button', { name: '۵۰', exact: true }).click();
  // Rows count from 0. The rounds below reach down to index 14 * 3 + 1 = 43, so the fiftieth row
  // has to be there first.
  const cells = (row: number) => lines.locator('tbody tr').nth(row).getByRole('gridcell');
  await cells(49).first().waitFor();

  // Of the keys with which lines are typed, the slowest counts.
  const keys = {
    'a letter opens the cell': 'a',
    'the next letter': 'b',
    'to the next cell': 'Tab',
    'a digit': '5',
    'an amount ends': 'Enter',
    'the cell closes': 'Escape',
    'a digit opens the cell': '7',
  };
  // One list for each key, in the order of the keys above, so that a key's place also finds its
  // times.
  const times: number[][] = Object.keys(keys).map(() => []);
  const lineEnds: number[] = [];
  for (let round = 0; round < rounds; round++) {
    await cells(round * 3 + 1)
      .nth(3)
      .focus();
    // The order matters, as each key acts on what the one before left. The last digit leaves a
    // cell open, which the Enter after this loop then ends.
    for (const [place, key] of Object.values(keys).entries()) {
      times[place].push(await untilShown(lines, () => lines.keyboard.press(key), focused));
      await lines.waitForTimeout(150);
    }
    lineEnds.push(await untilShown(lines, () => lines.keyboard.press('Enter'), 'td [role=combobox]:focus'));
    await lines.keyboard.press('Escape');
  }
  // With middles of 20, 31 and 45 ms, 45 is told, so a slow key cannot hide behind quick ones.
  tell('a key in a cell of an editable grid of 200 lines, slowed 4x', Math.max(...times.map(middle)), 'ms', 50);
  tell('from the end of a line into the select of the next, slowed 4x', middle(lineEnds), 'ms', 50);

  const turns: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // 200 rows make four pages of 50. Starting with the second and coming to the first last, no
    // click asks for the page already shown.
    const number = '۲۳۴۱'[round % 4];
    const button = lines.locator('lg-pager nav').getByRole('button').getByText(number, { exact: true });
    turns.push(await untilShown(lines, () => button.click(), `lg-pager nav [aria-current]`, number));
    await lines.waitForTimeout(150);
  }
  tell('another page of 50 rows in a loaded grid, slowed 4x', middle(turns), 'ms', 100);
  await lines.context().close();

  const selects = await open(browser, 'selects?language=fa');
  const box = selects.getByRole('combobox').nth(2);
  const openings: number[] = [];
  for (let round = 0; round < rounds; round++) {
    await box.focus();
    openings.push(await untilShown(selects, () => selects.keyboard.press('ArrowDown'), '[role=option]'));
    await selects.keyboard.press('Escape');
    await selects.waitForTimeout(150);
  }
  tell('a select over 320 rows opens, slowed 4x', middle(openings), 'ms', 100);
  await selects.context().close();
}

/** Opens a page of the gallery in the form in which users get the controls. */
async function open(browser: Browser, address: string) {
  const page = await newPage(browser);
  await openGallery(page, address, resolve('dist/bench'));
  // Slowed only once the gallery is open, so that loading it does not take four times as long. The
  // caller closes the context.
  await slowDown(page);
  return page;
}
