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

/** Taps what lies now where the last tap went. Without the moment that people take to see it, it would be a double tap. */
export async function tapNext(place: Locator): Promise<void> {
  await place.page().waitForTimeout(500);
  await place.tap();
}

/** A finger rests on a place until `opened`, and is lifted then. Answers what it has pressed by that. */
export async function hold(page: Page, place: Locator, opened: () => Promise<unknown>): Promise<string[]> {
  const box = (await place.boundingBox())!;
  const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
  const device = await page.context().newCDPSession(page);
  await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await opened();
  const pressed = await page.evaluateHandle(() => {
    const seen: string[] = [];
    for (const type of ['mousedown', 'click']) addEventListener(type, () => seen.push(type), true);
    return seen;
  });
  await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  // The browser makes a click of a touch a moment later.
  await page.waitForTimeout(300);
  return pressed.jsonValue();
}
