import type { Browser, BrowserContextOptions, Page } from '@playwright/test';

/** The processor of an old office computer, as Chromium's throttling counts. */
export const slowness = 4;

/** A page of its own, without anything that others have fetched. */
export async function newPage(browser: Browser, options: BrowserContextOptions = {}): Promise<Page> {
  const context = await browser.newContext({
    locale: 'fa-IR',
    timezoneId: 'Asia/Tehran',
    viewport: { width: 1366, height: 768 },
    ...options,
  });
  await context.addInitScript({ path: 'scripts/bench/stopwatch.js' });
  return context.newPage();
}

export async function slowDown(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
}

/** Milliseconds from the key or click that the work brings until the picture in which the element has the text. */
export async function untilShown(
  page: Page,
  work: () => Promise<unknown>,
  selector: string,
  text = '',
): Promise<number> {
  const wanted = [selector, text].map((value) => JSON.stringify(value));
  await page.evaluate(`(window.measured = untilShown(${wanted})), 0`);
  await work();
  return page.evaluate<number>('measured');
}
