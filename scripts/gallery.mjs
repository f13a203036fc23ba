// npm run gallery: the controls of the kit in every state, rebuilt while one writes.
import { spawn } from 'node:child_process';
import { bin, install, root } from './steps.mjs';

install();
const port = process.env.LEDGORA_GALLERY_PORT ?? '4300';
const args = ['serve', '--configuration', 'gallery', '--port', port, '--host', '127.0.0.1'];
const server = spawn(bin('ng'), args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' });
server.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
