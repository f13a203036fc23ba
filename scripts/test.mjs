// npm test: every check of the project. `npm test -- types lint` runs only the named ones, and
// `npm test -- client/src/app/treasury e2e/cheques.spec.ts` only what concerns those folders and files.
import { existsSync, mkdirSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import { bin, build, findBrowser, freePort, install, root, run } from './steps.mjs';

const names = ['types', 'lint', 'unit', 'client', 'browser'];
const words = process.argv.slice(2);
const wanted = words.filter((word) => names.includes(word));
/**
 * A word that is no check counts as a path, so a misspelt check such as `lnt` is refused just
 * below, before anything is installed.
 */
const paths = words.filter((word) => !names.includes(word)).map((path) => relative(root, resolve(path)));
const unknown = paths.filter((path) => !existsSync(join(root, path)));
if (unknown.length) {
  console.error(`No such check, folder or file: ${unknown.join(', ')}. The checks are: ${names.join(', ')}.`);
  process.exit(1);
}
/**
 * Paths without the name of a check leave all checks on; `concerns` then narrows them.
 */
const has = (name) => wanted.length === 0 || wanted.includes(name);

const whole = paths.length === 0;
const filesIn = (path) =>
  statSync(join(root, path)).isDirectory()
    ? readdirSync(join(root, path), { recursive: true }).map((name) => join(path, name))
    : [path];
/**
 * The patterns below are written with slashes, which Windows paths lack.
 */
const files = paths.flatMap(filesIn).map((file) => file.replaceAll('\\', '/'));
const chosen = (pattern) => files.filter((file) => pattern.test(file));
/**
 * With `e2e/cheques.spec.ts` as the only path, `walks` finds one file and `clientTests` none, so
 * the browser tests run and the client's don't. Without paths everything is concerned, though
 * `chosen` is then empty.
 */
const concerns = (pattern) => whole || chosen(pattern).length > 0;
const unitTests = /^(common|server|scripts)\/.*\.spec\.ts$/;
const clientTests = /^client\/.*\.spec\.ts$/;
const clientCode = /^client\/src\/.*(?<!\.spec)\.ts$/;
const walks = /^e2e\/.*\.spec\.ts$/;

/** Settings for the compiler that hold only these files of the client and what they import. */
function partOfClient(name, sources) {
  // The file lies in `.cache`, so its sources need `../` before them. The name keeps the settings
  // for tests and for types apart, as both checks may run at the same time.
  const file = `.cache/tsconfig.${name}.json`;
  const include = [...sources, 'client/src/test-setup.ts', 'client/src/**/*.d.ts'].map((source) => `../${source}`);
  const compilerOptions = { outDir: 'out-tsc' };
  mkdirSync(join(root, '.cache'), { recursive: true });
  writeFileSync(
    join(root, file),
    JSON.stringify({ extends: '../client/tsconfig.spec.json', compilerOptions, include }),
  );
  return file;
}

function clientTestsOnly() {
  const tests = chosen(clientTests);
  // `client/src/app/a.spec.ts` becomes `app/a.spec.ts`.
  const included = tests.flatMap((file) => ['--include', relative('client/src', file)]);
  return ['--ts-config', partOfClient('tests', tests), ...included];
}

// This comes before the checks because their commands are run out of `node_modules`.
install();
const results = [];
/**
 * `run` answers a failure as a result instead of throwing, so one broken check doesn't keep the
 * others from ending.
 */
const check = async (...args) => results.push(await run(...args));

// LEDGORA_CLIENT names a client that is built already, such as `.cache/dev/client` of `npm run dev`.
const walk = has('browser') && concerns(walks);
// In a whole run `chosen(clientCode)` is empty and "client types" is skipped, so it is this build
// that checks the client's types. Browser tests need the build too, unless a built client is named
// or only those in `e2e/kit/` are chosen.
if ((whole && has('types')) || (walk && !process.env.LEDGORA_CLIENT && concerns(/^e2e\/(?!kit\/)/))) build();
if (walk && concerns(/^e2e\/kit\//)) build('gallery');

const where = whole ? ['.'] : paths;
const lint = ['--concurrency', whole ? 'auto' : 'off', '--max-warnings', '0', '--no-error-on-unmatched-pattern'];
// Checks that don't apply leave `false` in the list, which counts as done. The browser tests wait
// until all of these have ended.
await Promise.all([
  has('types') &&
    concerns(/^(?!client\/).*\.ts$/) &&
    check('types', bin('tsc'), ['-p', '.', '--incremental', '--tsBuildInfoFile', '.cache/types.json']),
  has('types') &&
    chosen(clientCode).length > 0 &&
    check('client types', bin('ngc'), ['-p', partOfClient('types', chosen(clientCode)), '--noEmit']),
  has('lint') && check('lint', bin('eslint'), [...lint, '--no-warn-ignored', ...where]),
  has('lint') && check('format', bin('prettier'), ['--check', '--cache', '--ignore-unknown', ...where]),
  has('unit') && concerns(unitTests) && check('unit and server tests', bin('vitest'), ['run', ...chosen(unitTests)]),
  has('client') &&
    concerns(clientTests) &&
    check('client tests', bin('ng'), ['test', '--no-watch', ...(whole ? [] : clientTestsOnly())]),
]);
if (walk) {
  const env = { LEDGORA_PORT: String(await freePort()), LEDGORA_CHROMIUM: findBrowser() ?? '' };
  await check('browser tests', bin('playwright'), ['test', ...chosen(walks)], env);
}

/** Adds up "Tests  1 failed | 45 passed (46)" of the unit runners and "  12 passed (3.2s)" of the browser runner. */
const sum = (word) =>
  results
    .flatMap(({ output }) => output.split('\n').filter((line) => /^\s*Tests\s|^\s+\d+ (passed|failed)\b/.test(line)))
    .reduce((total, line) => total + Number(new RegExp(`(\\d+) ${word}\\b`).exec(line)?.[1] ?? 0), 0);
const broken = results.filter(({ ok }) => !ok).length;
/**
 * A failed lint prints no number of failed tests, so it counts as one through `broken`. Three
 * failed tests in one check give 3 and 1, hence 3: adding the two would count that check twice.
 */
const failed = Math.max(sum('failed'), broken);
console.log(`\n${sum('passed')} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;
