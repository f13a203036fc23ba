/*
 * Signs in and opens a list and a report over a delayed connection, in a new page each round. The
 * first page is timed from the start of its navigation, the sign-in from its click, and the
 * screens after it from just before their link is followed.
 */
import type { Browser } from '@playwright/test';
import { follow, rest, useLongLine } from '../../e2e/long-line';
import { solveCaptcha } from '../../e2e/session';
import type { LargeData } from '../../server/demo/large';
import { newPage, untilShown } from './browser';
import { middle, tell } from './figures';
import { usable } from './first-page';

const rounds = 5;

/** What people wait for whose line takes 100 ms to the server and back; each time with an empty cache. */
export async function measureLine(browser: Browser, url: string, { folder, year }: LargeData): Promise<void> {
  // The server was started earlier with its own copy of the environment, so this reaches only code
  // in this process.
  process.env['LEDGORA_TEST_DATA'] = folder;
  // First page, sign-in, list and report, in the order in which they are taken apart at the end.
  const times: number[][] = [[], [], [], []];
  for (let round = 0; round < rounds; round++) {
    const page = await newPage(browser, { baseURL: url });
    const fromNow = async (path: string, shown: string) => {
      // The trailing 0 keeps evaluate from waiting for the promise. It would otherwise wait for a
      // screen whose link is followed only on the next line.
      await page.evaluate(`(window.measured = untilShown(${JSON.stringify(shown)}, '', performance.now())), 0`);
      await follow(page, `/app/${year}/${path}`);
      return page.evaluate<number>('measured');
    };
    await useLongLine(page);
    // Has to be registered before the navigation. Counting from 0 means from the start of the
    // page's own clock, and the promise keeps its result however late it is read.
    await page.addInitScript(`window.measured = untilShown(${JSON.stringify(usable)}, '', 0)`);
    await solveCaptcha(page, () => page.goto('/'));
    times[0].push(await page.evaluate<number>('measured'));
    await rest(page);
    const button = page.locator('app-login button[type=submit]');
    times[1].push(await untilShown(page, () => button.click(), 'app-business-list .business'));
    // This time is dropped; the dashboard is only where the next two openings start.
    await fromNow('dashboard', 'app-dashboard');
    await rest(page);
    times[2].push(await fromNow('contacts', 'app-contacts-list tr[lgRow]'));
    times[3].push(await fromNow('report/trial-balance', 'app-trial-balance-report tr[lgRow]'));
    await page.context().close();
  }
  const [firstPage, signIn, list, report] = times.map(middle);
  tell('with 100 ms of delay: first page usable', firstPage, 'ms', 600);
  tell('… from the sign-in button to the list of businesses', signIn, 'ms', 400);
  tell('… a list, opened for the first time', list, 'ms', 350);
  tell('… a report, opened for the first time', report, 'ms', 350);
}
