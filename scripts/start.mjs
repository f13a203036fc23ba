// npm start: installs what is missing, builds what has changed and starts the local server.
import { chmodSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { build, install, isClientBuilt, root } from './steps.mjs';

const host = process.env.LEDGORA_HOST || '127.0.0.1';
const port = process.env.LEDGORA_PORT || '4200';
const address = `http://${host.includes(':') ? `[${host}]` : host}:${port}`;
// A port that there can't be is left for the server to refuse.
const isTaken = await new Promise((told) => {
  const socket = connect({ host, port: Number(port) & 0xffff });
  socket.once('connect', () => told(true)).once('error', () => told(false));
  socket.once('connect', () => socket.destroy());
});
if (isTaken) {
  refuse(`Ledgora already runs at ${address}, or another program uses this address.
End it first, or name another port in LEDGORA_PORT.`);
}

// A new build would take the files away from servers that still run, at whichever addresses they were started.
const addressFile = join(root, 'dist/.address');
let addresses = existsSync(addressFile) ? readFileSync(addressFile, 'utf8').split(' ') : [];
if (!isClientBuilt()) {
  for (const other of addresses) {
    const page = await fetch(other, { signal: AbortSignal.timeout(2000) }).catch(() => null);
    if ((await page?.text())?.includes('Ledgora')) {
      refuse(`Ledgora still runs at ${other}, in the version from before this update. End it first.`);
    }
  }
  addresses = [];
}

try {
  install();
  build();
  await import('./server.mjs');
} catch (error) {
  if (!['EACCES', 'EPERM', 'EROFS'].includes(error.code)) throw error;
  refuse(
    `${error.path} can't be written. If it belongs to somebody else, perhaps since a start by sudo, delete it or make it yours.`,
  );
}
try {
  writeFileSync(addressFile, [...new Set([...addresses, address])].join(' '));
  // The server's files are for its own user, but others may start the program too.
  chmodSync(addressFile, 0o644);
} catch {
  // Who may not write here builds nothing either, so the program runs without it.
}

function refuse(reason) {
  console.error(reason);
  process.exit(1);
}
