/*
 * Checks charts through their hints and legend and, as a canvas has no elements inside, through
 * its picture.
 */
import { expect, type Locator } from '@playwright/test';
import { openGallery } from '../gallery';
import { test } from './test';

/**
 * The picture as text, so two states can be compared for equality.
 */
const painted = (canvas: Locator) => canvas.evaluate((element: HTMLCanvasElement) => element.toDataURL());

test("a slice's hint tells its amount and share, and takes no name for markup", async ({ page }) => {
  await openGallery(page, 'charts?language=en');
  const ring = page.locator('lg-pie-chart canvas').first();
  const { width, height } = (await ring.boundingBox())!;
  // The point lies down and to the left, about 0.39 of the shorter side from the middle, where the
  // ring is at any size.
  const reach = Math.min(width, height) * 0.4;
  await ring.hover({ position: { x: width / 2 - reach * 0.5, y: height / 2 + reach * 0.85 } });
  await expect(page.locator('[role=tooltip] div')).toHaveText(['<b>اجاره</b>', '819,000,000', '21%']);
});

test('the legend hides a series, dragging zooms in and a double click out', async ({ page }) => {
  await openGallery(page, 'charts?language=fa');
  const chart = page.locator('lg-chart').first();
  const canvas = chart.locator('canvas');
  await expect(chart.getByRole('rowheader').first()).toHaveText('فروردین ۱۴۰۴');
  const whole = await painted(canvas);
  await chart.getByRole('button').first().click();
  await expect.poll(() => painted(canvas)).not.toBe(whole);
  await chart.getByRole('button').first().click();
  await expect.poll(() => painted(canvas)).toBe(whole);

  await canvas.dragTo(canvas, { sourcePosition: { x: 300, y: 20 }, targetPosition: { x: 700, y: 20 }, steps: 4 });
  // Takes the pointer off the chart, so that no hint is part of the compared picture.
  await page.mouse.move(0, 0);
  await expect.poll(() => painted(canvas)).not.toBe(whole);
  await canvas.dblclick({ position: { x: 20, y: 4 } });
  await page.mouse.move(0, 0);
  await expect.poll(() => painted(canvas)).toBe(whole);
});
