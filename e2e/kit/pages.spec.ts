/*
 * Makes a test for each gallery page in the folder, so a new page is covered without a change
 * here. The path is relative, so the run must start in the folder that holds client.
 */
import { expect } from '@playwright/test';
import { readdirSync } from 'node:fs';
import { faults, openGallery } from '../gallery';
import { test } from './test';

const pages = readdirSync('client/src/gallery').filter((file) => file.endsWith('.page.ts'));

for (const name of pages.map((file) => file.replace('.page.ts', ''))) {
  test(`the page "${name}" is accessible and free of errors`, async ({ page }) => {
    const errors: string[] = [];
    // Listening starts before the page is opened, so that errors while it loads count too.
    page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
    for (const view of ['language=fa', 'language=en&phone=1']) {
      await openGallery(page, `${name}?${view}`);
      expect(await faults(page), view).toEqual([]);
      expect(errors, view).toEqual([]);
    }
  });
}
