/*
 * Compares the text areas in this folder with the code of the client, the server and the common
 * folder. The areas and the sources are read once, before the tests, and the tests share both.
 * Comments are stripped from the sources, so a key named only in a comment does not count as used.
 * The tests then look for texts a page lacks, texts without a use, and entries that break the
 * common form.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { Texts } from './texts';

const root = join(import.meta.dirname, '../..');
const areas = new Map<string, Texts>();
for (const file of readdirSync(import.meta.dirname)) {
  const area = file.replace('.ts', '');
  // Takes a module's first export as its texts, so an area file should export nothing else. The
  // pattern leaves out texts.ts and this spec.
  if (!/^texts\b/.test(area)) areas.set(area, Object.values<Texts>(await import(/* @vite-ignore */ `./${area}.ts`))[0]);
}

/** The texts that are there when a file of the client is shown; elsewhere it would show their keys. */
function loadedFor(path: string): string[] {
  // The first match wins, so narrower paths must stand before the wider ones that contain them.
  if (path.startsWith('signin/google/google-sign-in-landing.')) return ['start', 'newcomers', 'frame'];
  if (path.startsWith('signin/google/')) return ['start', 'frame'];
  if (/^signin\/(forgot-password|open-business|payment-result|register)\./.test(path)) return ['start', 'newcomers'];
  if (path.startsWith('signin/')) return ['start'];
  if (/^(frame|account|businesses|kit)\//.test(path)) return ['start', 'general', 'kit', 'frame'];
  return [...areas.keys()].filter((area) => area !== 'messages'); // the server's own
}

/** The code without its comments, by path. */
const sources = new Map(
  ['client/src', 'server', 'common']
    .flatMap((folder) =>
      readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((path) => join(folder, path)),
    )
    .filter((path) => /\.(ts|html)$/.test(path) && !/\.spec\.ts$|^common\/texts|^client\/src\/gallery/.test(path))
    .map((path) => [path, readFileSync(join(root, path), 'utf8').replace(/\/\*\*[^]*?\*\/|\/\/ .*/g, '')]),
);

it('gives each page of the client only texts that are loaded with it', () => {
  const app = 'client/src/app/';
  // Only a key that fills a whole quoted literal is found here. For example, 'Tax-Errors' in
  // signin/register.ts is reported, because that page has only start and newcomers.
  const missing = [...sources].flatMap(([path, code]) => {
    if (!path.startsWith(app)) return [];
    const loaded = loadedFor(path.slice(app.length));
    const named = [...areas].filter(([area]) => !loaded.includes(area)).flatMap(([, texts]) => Object.keys(texts));
    const quoted = new Set([...code.matchAll(/(['"`])([\w-]+)\1/g)].map((match) => match[2]));
    return named.filter((key) => quoted.has(key)).map((key) => `${path}: ${key}`);
  });
  expect(missing).toEqual([]);
});

it('has no text that nothing shows', () => {
  const code = [...sources.values()].join('\n');
  const words = new Set(code.match(/[\w-]+/g));
  const all = (pattern: RegExp) => [...new Set([...code.matchAll(pattern)].map((match) => match[1]))];
  // Keys put together at run time: `Wizard-Title-${n}`, `${key}-M`, and: type + '-Name'.
  const [beginnings, ends] = [all(/`([A-Z]\w*-[\w-]*)\$\{/g), all(/(?:\}|\+ ')(-[A-Z][\w-]*)['`]/g)];
  // A beginning such as Wizard-Title- clears every key that starts with it. An ending asks for
  // more: with -Name, the key Product-Name passes only if Product is also a word in the code.
  const isNamed = (key: string) =>
    words.has(key) ||
    code.includes(`'${key}'`) ||
    beginnings.some((start) => key.startsWith(start)) ||
    ends.some((end) => key.endsWith(end) && words.has(key.slice(0, -end.length)));
  expect([...areas.values()].flatMap((texts) => Object.keys(texts).filter((key) => !isNamed(key)))).toEqual([]);
});

it('has each key once, with the same placeholders in both languages, and one way of writing', () => {
  const placeholders = (text: string) => [...new Set(text.match(/\{\d+\}/g))].sort();
  const seen = new Map<string, string>();
  for (const [area, texts] of areas) {
    for (const [key, [persian, english]] of Object.entries(texts)) {
      expect(seen.get(key), `${key} stands in two files`).toBeUndefined();
      // Order and repetition may differ between the languages. Plural forms such as
      // {0|product|products} are not compared, as the pattern wants a brace right after the
      // digits.
      expect(placeholders(persian), key).toEqual(placeholders(english));
      // Digits are Latin here and local on the screen; yeh and kaf are Persian; quotes are curly; English has no short forms.
      expect(persian + english, key).not.toMatch(/[٠-٩۰-۹يك]|\wn’t\b|['"]/);
      seen.set(key, area);
    }
  }
});
