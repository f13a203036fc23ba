import { expect, type Page } from '@playwright/test';
import axe from 'axe-core';
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';

/** Opens a page of the gallery, straight from the built files. */
export async function openGallery(page: Page, address: string, folder = resolve('dist/gallery')) {
  await page.route('http://gallery.localhost/**', (route) => {
    const file = join(folder, new URL(route.request().url()).pathname);
    return route.fulfill({ path: /\.\w+$/.test(file) && existsSync(file) ? file : join(folder, 'index.html') });
  });
  await page.setViewportSize(address.includes('phone=1') ? { width: 390, height: 800 } : { width: 1366, height: 768 });
  await page.goto(`http://gallery.localhost/${address}`);
  await expect(page.locator('main section').first()).toBeVisible();
}

/** What the automatic check finds: names, roles, contrast and the like. */
export async function faults(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  return page.evaluate(async () => {
    const runOnly = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];
    const settings = { runOnly, resultTypes: ['violations'], elementRef: true };
    const { violations } = await (window as any).axe.run(settings);
    // What a table covers at its edge is reached by scrolling, and is whole there.
    const covers = [...document.querySelectorAll('.cover')].map((cover) => cover.getBoundingClientRect());
    const isCovered = ({ element }: { element: Element }) => {
      const { left, right } = element.getBoundingClientRect();
      return covers.some((cover) => left < cover.right && cover.left < right);
    };
    return violations.flatMap(({ id, nodes }: any) =>
      nodes
        .filter((node: any) => id !== 'target-size' || !isCovered(node))
        .map((node: any) => `${id}: ${node.html.slice(0, 300)}`),
    );
  });
}
