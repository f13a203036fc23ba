import type { Browser } from '@playwright/test';
import { newPage, slowDown } from './browser';
import { middle, tell } from './figures';

const rounds = 11;
/** The button that signs in stands, and the splash before it has gone. */
export const usable = 'body:has(.main-loading-container[hidden]) app-login button[type=submit]';

/** What a stranger fetches and waits for; each time by a browser that knows nothing yet. */
export async function measureFirstPage(browser: Browser, url: string): Promise<void> {
  const { travelled, script } = await weigh(browser, url);
  tell('first page: all that travels, compressed', travelled / 1000, 'kB', 160);
  tell('first page: script', script / 1000, 'kB', 350);
  tell('first page: usable', await time(browser, url, false), 'ms', 150);
  tell('first page: usable, processor four times slower', await time(browser, url, true), 'ms', 800);
}

async function weigh(browser: Browser, url: string) {
  const page = await newPage(browser);
  const session = await page.context().newCDPSession(page);
  const scripts = new Set<string>();
  const sum = { travelled: 0, script: 0 };
  session.on('Network.responseReceived', ({ requestId, type }) => type === 'Script' && scripts.add(requestId));
  session.on('Network.dataReceived', ({ requestId, dataLength }) => {
    if (scripts.has(requestId)) sum.script += dataLength;
  });
  session.on('Network.loadingFinished', ({ encodedDataLength }) => (sum.travelled += encodedDataLength));
  await session.send('Network.enable');
  await page.goto(url, { waitUntil: 'networkidle' });
  await page.context().close();
  return sum;
}

async function time(browser: Browser, url: string, slow: boolean): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const page = await newPage(browser);
    // The tab's process and connection stand, as they do for whoever has just typed an address.
    await page.goto(`${url}/logo.svg`);
    // A new window keeps the browser itself busy for a while.
    await page.waitForTimeout(1000);
    if (slow) await slowDown(page);
    await page.addInitScript(`window.measured = untilShown(${JSON.stringify(usable)}, '', 0)`);
    await page.goto(url);
    times.push(await page.evaluate<number>('measured'));
    await page.context().close();
  }
  return middle(times);
}
