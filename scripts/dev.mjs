// npm run dev: a build that follows every edit, in a folder of its own, and the server, which starts anew when its
// files change. `npm run dev -- client` leaves the server out.
import { spawn } from 'node:child_process';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { bin, install, root, windows } from './steps.mjs';

install();
const folder = '.cache/dev';
const form = ['--configuration', 'dev', '--watch', '--no-progress'];
const build = spawn(bin('ng'), ['build', ...form], { cwd: root, stdio: ['ignore', 'pipe', 'inherit'], shell: windows });
build.stdout.pipe(process.stdout);
build.on('exit', (code) => process.exit(code ?? 1));

let server;
function restart() {
  const env = { LEDGORA_DATA: `${folder}/data`, ...process.env, LEDGORA_CLIENT: `${folder}/client` };
  const start = () => (server = spawn(process.execPath, ['scripts/server.mjs'], { cwd: root, env, stdio: 'inherit' }));
  if (server?.exitCode === null && server.signalCode === null) server.removeAllListeners().once('exit', start).kill();
  else start();
}

// The server reads the first page when it starts, so it waits for the first build.
function startOnceBuilt(output) {
  if (!String(output).includes('generation complete')) return;
  build.stdout.off('data', startOnceBuilt);
  let pause;
  const changed = () => {
    clearTimeout(pause);
    pause = setTimeout(restart, 300);
  };
  for (const name of ['server', 'common']) watch(join(root, name), { recursive: true }, changed);
  setTimeout(restart, 300);
}
if (process.argv[2] !== 'client') build.stdout.on('data', startOnceBuilt);

process.on('exit', () => [build, server].forEach((child) => child?.kill()));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(0));
