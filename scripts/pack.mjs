// Makes a built client ready to be sent.
import { existsSync } from 'node:fs';
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { joinScripts } from './join.mjs';

const folder = resolve(process.argv[2]);

const index = join(folder, 'index.html');
let page = await readFile(index, 'utf8');

/** Takes a file out of the build; what stands for it in the first page is made from its text. */
async function replace(tag, by) {
  const [found, name] = tag.exec(page);
  const text = await readFile(join(folder, name), 'utf8');
  page = page.replace(found, () => by(text));
  await rm(join(folder, name));
}

// The browser prepares styles and fonts while the script is on its way.
await replace(/<link rel="stylesheet" href="([^"]+)">/, (styles) => `<style>${styles}</style>`);
// The client fetches zone.js itself, behind the login page. angular.json names it all the same: only then does the
// build turn `await` into promises that zone.js can follow.
await replace(/<script src="(polyfills[^"]*)" type="module"><\/script>/, () => '');

// An optimized build brings statistics; the gallery's stays as it is, with maps to its sources.
const statistics = join(folder, 'stats.json');
if (existsSync(statistics)) {
  const [, main] = /<script src="([^"]+)" type="module">/.exec(page);
  const first = await joinScripts(folder, JSON.parse(await readFile(statistics, 'utf8')), main);
  page = page.replace(main, first).replaceAll(/<link rel="modulepreload"[^>]*>/g, '');
  await rm(statistics);
}
await writeFile(index, page);

// A compressed copy lies beside every text; the server sends it to browsers that can read it.
const files = (await readdir(folder, { recursive: true })).filter((name) => /\.(js|css|svg|json|txt)$/.test(name));
await Promise.all(
  files.map(async (name) => {
    const text = await readFile(join(folder, name));
    const compressed = await promisify(brotliCompress)(text);
    if (compressed.length < text.length) await writeFile(join(folder, `${name}.br`), compressed);
  }),
);
