// What start, test and bench share: installing, building, finding a browser and a free port.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = resolve(dirname(fileURLToPath(import.meta.url)), '..');
export const windows = process.platform === 'win32';
export const bin = (name) => join(root, 'node_modules', '.bin', windows ? `${name}.cmd` : name);

/** A hash of the files' texts; of folders, all files below them. */
function fingerprint(paths) {
  const hash = createHash('sha1');
  const add = (path) => {
    if (!existsSync(path)) return;
    if (statSync(path).isDirectory()) {
      for (const name of readdirSync(path).sort()) add(join(path, name));
    } else {
      hash.update(path.slice(root.length)).update(readFileSync(path));
    }
  };
  paths.forEach((path) => add(join(root, path)));
  return hash.digest('hex');
}

const isStamped = (file, now) => existsSync(join(root, file)) && readFileSync(join(root, file), 'utf8') === now;

/** Runs the work only when the sources have changed since it last succeeded. */
function whenChanged(stamp, sources, work) {
  const now = fingerprint(sources);
  if (isStamped(stamp, now)) return;
  work();
  mkdirSync(dirname(join(root, stamp)), { recursive: true });
  writeFileSync(join(root, stamp), now);
}

function runOrExit(command, args, message) {
  const { status } = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell: windows });
  if (status !== 0) {
    console.error(message);
    process.exit(1);
  }
}

export function install() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19) || (major === 22 && minor < 12)) {
    console.error(`Ledgora needs Node.js 20.19, 22.12 or newer; this is ${process.versions.node}.`);
    process.exit(1);
  }
  const [packages, before] = ['node_modules', '.cache/packages'].map((name) => join(root, name));
  const putBack = () => {
    if (!existsSync(before)) return;
    rmSync(packages, { recursive: true, force: true });
    renameSync(before, packages);
  };
  // An installation that was broken off has left the earlier packages aside.
  putBack();
  whenChanged('node_modules/.installed', ['package-lock.json'], () => {
    console.log('Installing packages …');
    // The command deletes the earlier packages before it fetches the new ones, so they are put aside.
    mkdirSync(dirname(before), { recursive: true });
    if (existsSync(packages)) renameSync(packages, before);
    const args = ['ci', '--ignore-scripts', '--no-audit', '--no-fund'];
    if (spawnSync('npm', args, { cwd: root, stdio: 'inherit', shell: windows }).status !== 0) {
      rmSync(packages, { recursive: true, force: true });
      putBack();
      console.error('The packages could not be installed. Check the internet connection.');
      if (existsSync(packages))
        console.error('To work until then, put the files of the earlier version back: its packages are here.');
      process.exit(1);
    }
    // The stamp goes first: what is left when this breaks off must not pass for installed.
    for (const left of [join(before, '.installed'), before]) rmSync(left, { recursive: true, force: true });
  });
}

/** Takes an earlier build away together with its stamp: what breaks off now must not pass for it later. */
function clear(folder) {
  for (const name of [`.${folder}`, folder]) rmSync(join(root, 'dist', name), { recursive: true, force: true });
}

const tools = ['steps', 'pack', 'join', 'groups'].map((name) => `scripts/${name}.mjs`);
const clientSources = ['client', 'common', 'angular.json', 'tsconfig.json', 'package-lock.json', ...tools];

export const isClientBuilt = () => isStamped('dist/.client', fingerprint(clientSources));

/** Builds the client, or another configuration of it, into dist/. */
export function build(configuration = 'production') {
  const folder = configuration === 'production' ? 'client' : configuration;
  whenChanged(`dist/.${folder}`, clientSources, () => {
    console.log('Building the client …');
    clear(folder);
    runOrExit(bin('ng'), ['build', '--configuration', configuration], 'The client could not be built.');
    runOrExit(process.execPath, ['scripts/pack.mjs', join('dist', folder)], 'The client could not be packed.');
  });
}

/** Joins the server's files: reading and translating hundreds of them would take most of each start. */
export function buildServer() {
  whenChanged('dist/.server', ['server', 'common', 'package-lock.json', 'scripts/steps.mjs'], () => {
    clear('server');
    // The server loads every file that it finds in `areas/`: here it finds one that has them all, in the same order.
    const areas = readdirSync(join(root, 'server/areas'), { recursive: true })
      .filter((name) => /(?<!\.spec|testing)\.ts$/.test(name))
      .sort();
    const all = join(root, 'dist/areas.ts');
    mkdirSync(dirname(all), { recursive: true });
    writeFileSync(all, areas.map((name) => `import '../server/areas/${name.replaceAll('\\', '/')}';\n`).join(''));
    const files = ['main=server/main.ts', 'reader=server/reader.ts', 'areas/all=dist/areas.ts'];
    const form = ['--bundle', '--splitting', '--format=esm', '--platform=node', '--packages=external'];
    const args = [...files, ...form, '--outdir=dist/server', '--log-level=warning'];
    runOrExit(bin('esbuild'), args, 'The server could not be built.');
  });
  return join(root, 'dist/server/main.js');
}

export function freePort() {
  return new Promise((found) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address();
      server.close(() => found(port));
    });
  });
}

function onPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file));
}

/**
 * A Chromium for the browser tests: the setting LEDGORA_CHROMIUM, one on the PATH, for root on Debian the system's
 * package, or the browser runner's own download, for which it answers undefined.
 */
export function findBrowser() {
  // The one without windows comes first: it needs half the processor time.
  const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const found = () => process.env.LEDGORA_CHROMIUM || onPath(names);
  if (found()) return found();
  console.log('Fetching a browser for the tests …');
  const quiet = { cwd: root, stdio: 'ignore', shell: windows };
  if (process.getuid?.() === 0 && onPath(['apt-get'])) {
    spawnSync('apt-get', ['update'], quiet);
    for (const name of names.slice(0, 2)) {
      spawnSync('apt-get', ['install', '-y', '--no-install-recommends', name], quiet);
      if (found()) return found();
    }
  }
  if (spawnSync(bin('playwright'), ['install', 'chromium'], quiet).status === 0) return undefined;
  console.error('The browser tests need Chromium: install it, or name its file in LEDGORA_CHROMIUM.');
  process.exit(1);
}

/** Runs a command to its end, keeping its output; prints it when it fails. */
export function run(title, command, args, env = {}) {
  const started = Date.now();
  return new Promise((done) => {
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, FORCE_COLOR: '0', NO_COLOR: '1', ...env },
      shell: windows,
    });
    let output = '';
    child.stdout.on('data', (data) => (output += data));
    child.stderr.on('data', (data) => (output += data));
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(0);
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${title} (${seconds} s)`);
      if (code !== 0) console.log(output);
      done({ ok: code === 0, output });
    });
  });
}
