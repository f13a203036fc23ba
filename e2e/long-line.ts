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
 * them had to wait for one another. All that is asked for is held back until nothing more comes; then it goes together.
 * So a busy machine, on which requests leave late, counts no more than a quiet one.
 */
export async function countRequests(page: Page, step: () => Promise<unknown>, shown: string) {
  const line = await page.context().newCDPSession(page);
  const held: { requestId: string; networkId: string; url: string }[] = [];
  const onTheWay = new Set<string>();
  const fromCache = new Set<string>();
  line.on('Fetch.requestPaused', ({ requestId, networkId, request, resourceType }) => {
    if (resourceType === 'Image') void line.send('Fetch.continueRequest', { requestId });
    else held.push({ requestId, networkId: networkId!, url: request.url });
  });
  line.on('Network.requestServedFromCache', ({ requestId }) => fromCache.add(requestId));
  line.on('Network.responseReceived', ({ requestId, response }) => response.fromDiskCache && fromCache.add(requestId));
  line.on('Network.loadingFinished', ({ requestId }) => onTheWay.delete(requestId));
  line.on('Network.loadingFailed', ({ requestId }) => onTheWay.delete(requestId));
  await line.send('Network.enable');
  await line.send('Fetch.enable', {});

  /** The page has nothing to do but wait for answers. */
  async function stillness(): Promise<void> {
    for (let before = -1; onTheWay.size || before !== held.length;) {
      before = held.length;
      await page.evaluate(() => new Promise((done) => setTimeout(() => requestIdleCallback(done), 100)));
    }
  }
  const rounds: (typeof held)[] = [];
  await step();
  for (await stillness(); !(await page.locator(shown).first().isVisible()); await stillness()) {
    const round = held.splice(0);
    rounds.push(round);
    round.forEach(({ networkId }) => onTheWay.add(networkId));
    await Promise.all(round.map(({ requestId }) => line.send('Fetch.continueRequest', { requestId })));
  }
  await line.detach();
  const fetched = rounds.map((round) => round.filter(({ networkId }) => !fromCache.has(networkId)));
  return {
    names: fetched.flat().map(({ url }) => url),
    rounds: fetched.filter((round) => round.length > 0).length,
  };
}
