import type { Page } from '@playwright/test';

/** 100 ms to the server and back, and 10 Mbit/s. */
export async function useLongLine(page: Page): Promise<void> {
  await page.addInitScript(() => performance.setResourceTimingBufferSize(2000));
  const session = await page.context().newCDPSession(page);
  const speed = 10_000_000 / 8;
  const line = { offline: false, latency: 100, downloadThroughput: speed, uploadThroughput: speed };
  await session.send('Network.emulateNetworkConditions', line);
}

/** Waits until nothing more is fetched, also of what comes ahead. */
export async function rest(page: Page): Promise<void> {
  const count = () => page.evaluate(() => performance.getEntriesByType('resource').length);
  for (let before = -1, now = await count(); now !== before; now = await count()) {
    before = now;
    await page.waitForTimeout(1000);
  }
}

/** Follows an address inside the running app, as its links do. */
export async function follow(page: Page, address: string): Promise<void> {
  await page.evaluate((to) => (history.pushState(null, '', to), dispatchEvent(new PopStateEvent('popstate'))), address);
}

/**
 * Counts what a step brings over the line until something is shown, pictures aside: files and answers, and how many of
 * them had to wait for one another.
 */
export async function countRequests(page: Page, step: () => Promise<unknown>, shown: string) {
  await page.evaluate((selector) => {
    performance.clearResourceTimings();
    const look = (done: (time: number) => void) =>
      document.querySelector(selector)?.getClientRects().length
        ? done(performance.now())
        : requestAnimationFrame(() => look(done));
    Object.assign(window, { shownAt: new Promise(look) });
  }, shown);
  await step();
  return page.evaluate(async () => {
    const time = await (window as unknown as { shownAt: Promise<number> }).shownAt;
    const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    const all = entries
      .filter((one) => one.transferSize > 0 && one.initiatorType !== 'img' && one.responseEnd <= time)
      .sort((a, b) => a.startTime - b.startTime);
    const round = new Map<PerformanceResourceTiming, number>();
    for (const one of all) {
      const before = all.filter((other) => other.responseEnd <= one.startTime);
      round.set(one, 1 + Math.max(0, ...before.map((other) => round.get(other)!)));
    }
    return { names: all.map(({ name }) => name), rounds: Math.max(0, ...round.values()) };
  });
}
