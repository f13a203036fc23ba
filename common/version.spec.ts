/*
 * Checks that package.json and the client's start page carry the same version string that the code
 * exports.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { version } from './version';

it('is the one that the package and the splash name', () => {
  expect(JSON.parse(readFileSync('package.json', 'utf8')).version).toBe(version);
  expect(readFileSync('client/src/index.html', 'utf8')).toContain(`>${version}<`);
});
