import { test as base, type Page } from '@playwright/test';

/** All tests of a worker share one window: opening a fresh one takes longer than most of them. */
export const test = base.extend<{ page: Page }, { window: Page }>({
  window: [
    async ({ browser }, use) => {
      const window = await browser.newPage({ locale: 'fa-IR', timezoneId: 'Asia/Tehran' });
      await use(window);
      await window.close();
    },
    { scope: 'worker' },
  ],
  page: async ({ window }, use) => {
    await use(window);
    await window.unrouteAll();
    window.removeAllListeners();
    await window.mouse.move(0, 0);
    await window.evaluate(() => localStorage.clear());
  },
});
