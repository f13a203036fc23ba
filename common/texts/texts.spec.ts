import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { Texts } from './texts';

const root = join(import.meta.dirname, '../..');
const areas = new Map<string, Texts>();
for (const file of readdirSync(import.meta.dirname)) {
  const area = file.replace('.ts', '');
  if (!/^texts\b/.test(area)) areas.set(area, Object.values<Texts>(await import(/* @vite-ignore */ `./${area}.ts`))[0]);
}

/** Where a file's texts may stand: elsewhere they would not be loaded when it shows them. */
function areasFor(path: string): string[] {
  const area = /^client\/src\/app\/([\w-]+)\//.exec(path)?.[1] ?? '';
  if (!path.startsWith('client/')) return [...areas.keys()];
  // Google's way in brings the frame's texts along.
  if (area === 'signin' && !path.includes('/google/')) return ['start'];
  if (['signin', 'frame', 'account', 'businesses', 'kit'].includes(area)) return ['start', 'general', 'kit', 'frame'];
  return [...areas.keys()].filter((name) => name !== 'messages');
}

/** Texts that look like message keys and are never shown: headers, broadcasts, names of settings and refusals with a meaning of their own. */
const others =
  /^(X-|Content-|Cache-Control|Set-Cookie|Retry-After|XSRF-TOKEN|LEDGORA-|(?:Show|Hide|Start|End)-(?:Privacy|SideBar)|Privacy-Pin-Ok|Scroll-To-|(?:Open|Close)-Help-Menu|Update-Reports-Menu|Show-\w+-Notifications|Object-Access-Denied|Not-Signed-In|Non-Governmental|\w+-(?:Template|Paper-Size|Show-Date-Time)$|IranSans-|Vazirmatn-|Repetitive-Description|(?:Sales|Purchase)Return-Invoice)/;

/** The keys that a source text names: all with a hyphen, and single words where only a key can stand. */
function keysIn(code: string): Set<string> {
  const places = [
    /['"`]([A-Z]\w*(?:-\w+)+)['"`]/g,
    /'([A-Z]\w*)' *\| *translate\b/g,
    /\btranslate\(\s*'([A-Z]\w*)'/g,
    /\bnotify(?:Error|Warning|Success)\('([A-Z]\w*)'/g,
    /\b(?:caption|title|text|hint|label|objectTitle): '([A-Z]\w*)'/g,
    /[\s](?:caption|title|text|hint|label|placeholder)="([A-Z]\w*)"/g,
  ];
  return new Set(places.flatMap((place) => [...code.matchAll(place)].map((match) => match[1])));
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

it('has every text that code and templates name, where it is loaded', () => {
  const missing = [...sources]
    .filter(([path]) => path !== 'common/setting-keys.ts')
    .flatMap(([path, code]) =>
      [...keysIn(code)]
        .filter((key) => !others.test(key) && !areasFor(path).some((area) => key in areas.get(area)!))
        .map((key) => `${path}: ${key}`),
    );
  expect(missing).toEqual([]);
});

it('has no text that nothing shows', () => {
  const code = [...sources.values()].join('\n');
  const words = new Set(code.match(/[\w-]+/g));
  const all = (pattern: RegExp) => [...new Set([...code.matchAll(pattern)].map((match) => match[1]))];
  // Keys put together at run time: `Wizard-Title-${n}`, `${key}-M`, and: type + '-Name'.
  const [beginnings, ends] = [all(/`([A-Z]\w*-[\w-]*)\$\{/g), all(/(?:\}|\+ ')(-[A-Z][\w-]*)['`]/g)];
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
      expect(placeholders(persian), key).toEqual(placeholders(english));
      // Digits are Latin here and local on the screen; yeh and kaf are Persian; quotes are curly; English has no short forms.
      expect(persian + english, key).not.toMatch(/[٠-٩۰-۹يك]|\wn’t\b|['"]/);
      seen.set(key, area);
    }
  }
});
