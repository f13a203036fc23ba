/*
 * Checks by text alone that every address in `core/page-url.ts` is used somewhere in the client.
 * It reads the client's TypeScript and HTML files without their specs, learns from the routes
 * files which file holds a page, and then searches the rest for `PageUrl.name` or `pageUrl.name`.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { expect, it } from 'vitest';

const app = join(import.meta.dirname, '../client/src/app');
const files = readdirSync(app, { recursive: true, encoding: 'utf8' })
  .filter((path) => /(?<!\.spec)\.(ts|html)$/.test(path))
  .map((path) => ({ path, code: readFileSync(join(app, path), 'utf8') }));

it('has a way to every page: the navigation, a link or a command of another page names it', () => {
  const routes = files.filter(({ path }) => path.endsWith('.routes.ts'));
  // A page that names only itself, to open its next record, is not reached by that.
  const ownFile = new Map(
    routes.flatMap(({ path, code }) =>
      [...code.matchAll(/PageUrl\.(\w+)[^]*?import\('(.+?)'\)/g)].map(([, page, file]) => [
        page,
        relative(app, join(app, path, '..', file)),
      ]),
    ),
  );
  const isReached = (page: string) =>
    files.some(
      ({ path, code }) =>
        !/(routes|page-url)\.ts$/.test(path) &&
        !(ownFile.has(page) && path.startsWith(ownFile.get(page)!)) &&
        new RegExp(`[pP]ageUrl\\.${page}\\b`).test(code),
    );
  const pages = files.find(({ path }) => path === 'core/page-url.ts')!.code.matchAll(/readonly (\w+) = '(.+)'/g);
  // Some pages have two names, with and without the slash.
  const reached = new Map<string, boolean>();
  // `/bank` and `bank` come under one key, so it is enough that either name is used.
  for (const [, name, address] of pages) {
    const page = address.replace(/^\//, '');
    reached.set(page, reached.get(page) || isReached(name));
  }
  // If the pattern no longer fitted how the addresses are written, no page would be found and the
  // next line would pass with an empty list.
  expect(reached.size).toBeGreaterThan(100);
  expect([...reached].filter(([, ways]) => !ways).map(([page]) => page)).toEqual([]);
});
