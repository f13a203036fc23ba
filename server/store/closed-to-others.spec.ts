/*
 * Runs closeToOthers on a real temporary folder and reads the resulting modes back from the disk.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { closeToOthers } from './closed-to-others';

it('closes the books that an older version has left open, and nothing else in the folder', () => {
  const folder = mkdtempSync(join(tmpdir(), 'open-'));
  const at = (name: string) => join(folder, name);
  const files = ['accounts.db', 'accounts.db-wal', 'settings.json'];
  files.forEach((name) => writeFileSync(at(name), ''));
  mkdirSync(at('businesses'));
  // The link leads nowhere, and closeToOthers has to pass over it without throwing. chmodSync
  // would follow it and fail, so it is left out of both lists of names.
  symlinkSync(at('unplugged'), at('backups'));
  for (const name of ['businesses', ...files]) chmodSync(at(name), 0o755);
  closeToOthers(folder);
  const rights = ['businesses', ...files].map((name) => (statSync(at(name)).mode & 0o777).toString(8));
  expect(rights).toEqual(['700', '600', '600', '755']);
  rmSync(folder, { recursive: true });
});
