import type { Locator, Page } from '@playwright/test';

/** Pages that open from now on take themselves for the phone's shell. */
export async function asPhoneShell(page: Page): Promise<void> {
  await page.route(/\/(u|app)\//, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace('type="application/json">{', '$&"android":true,');
    await route.fulfill({ body, contentType: 'text/html' });
  });
}

/** A finger goes so far to the right. */
export function swipe(place: Locator, across: number): Promise<void> {
  return place.evaluate((target, across) => {
    const touch = (clientX: number) => new Touch({ identifier: 1, target, clientX, clientY: 0 });
    const send = (type: string, touches: Touch[], changedTouches: Touch[]) =>
      target.dispatchEvent(new TouchEvent(type, { bubbles: true, touches, changedTouches }));
    send('touchstart', [touch(200)], [touch(200)]);
    send('touchend', [], [touch(200 + across)]);
  }, across);
}
