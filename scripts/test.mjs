// npm test: every check of the project. `npm test -- types lint` runs only the named ones.
import { bin, build, findBrowser, freePort, install, run } from './steps.mjs';

const names = ['types', 'lint', 'unit', 'client', 'browser'];
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !names.includes(name));
if (unknown.length) {
  console.error(`No such check: ${unknown.join(', ')}. There are: ${names.join(', ')}.`);
  process.exit(1);
}
const has = (name) => wanted.length === 0 || wanted.includes(name);

install();
const results = [];
const check = async (...args) => results.push(await run(...args));

if (has('types') || has('browser')) build();
if (has('browser')) build('gallery');
await Promise.all([
  has('types') && check('types', bin('tsc'), ['-p', '.']),
  has('lint') && check('lint', bin('eslint'), ['--concurrency', 'auto', '--max-warnings', '0', '.']),
  has('lint') && check('format', bin('prettier'), ['--check', '--cache', '.']),
  has('unit') && check('unit and server tests', bin('vitest'), ['run']),
  has('client') && check('client tests', bin('ng'), ['test', '--no-watch']),
]);
if (has('browser')) {
  const env = { LEDGORA_PORT: String(await freePort()), LEDGORA_CHROMIUM: findBrowser() ?? '' };
  await check('browser tests', bin('playwright'), ['test'], env);
}

/** Adds up "Tests  1 failed | 45 passed (46)" of the unit runners and "  12 passed (3.2s)" of the browser runner. */
const sum = (word) =>
  results
    .flatMap(({ output }) => output.split('\n').filter((line) => /^\s*Tests\s|^\s+\d+ (passed|failed)\b/.test(line)))
    .reduce((total, line) => total + Number(new RegExp(`(\\d+) ${word}\\b`).exec(line)?.[1] ?? 0), 0);
const broken = results.filter(({ ok }) => !ok).length;
const failed = Math.max(sum('failed'), broken);
console.log(`\n${sum('passed')} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;
