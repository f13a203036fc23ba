// npm run bench: how fast the system is, one line a figure with its goal. `npm run bench -- server` measures only that.
import { spawnSync } from 'node:child_process';
import { build, buildServer, findBrowser, install, root } from './steps.mjs';

install();
build();
build('bench');
buildServer();
const env = { ...process.env, LEDGORA_CHROMIUM: findBrowser() ?? '' };
const args = ['--import', 'tsx', 'scripts/bench/run.ts', ...process.argv.slice(2)];
process.exitCode = spawnSync(process.execPath, args, { cwd: root, env, stdio: 'inherit' }).status ?? 1;
