// npm start: installs what is missing, builds what has changed and starts the local server.
import { spawn } from 'node:child_process';
import { build, install, root } from './steps.mjs';

install();
build();
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], { cwd: root, stdio: 'inherit' });
server.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
