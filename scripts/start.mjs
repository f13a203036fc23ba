// npm start: installs what is missing, builds what has changed and starts the local server.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { build, install, isClientBuilt, root } from './steps.mjs';

const host = process.env.LEDGORA_HOST || '127.0.0.1';
const port = process.env.LEDGORA_PORT || '4200';
const address = `http://${host}:${port}`;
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

// A new build would take the files away from a server that still runs, at whichever address it was started.
const addressFile = join(root, 'dist/.address');
const last = existsSync(addressFile) ? readFileSync(addressFile, 'utf8') : address;
if (last !== address && !isClientBuilt()) {
  const page = await fetch(last, { signal: AbortSignal.timeout(2000) }).catch(() => null);
  if ((await page?.text())?.includes('Ledgora')) {
    refuse(`Ledgora still runs at ${last}, in the version from before this update. End it first.`);
  }
}

try {
  install();
  build();
  await import('./server.mjs');
  writeFileSync(addressFile, address);
} catch (error) {
  if (error.code !== 'EACCES') throw error;
  refuse(`${error.path} belongs to somebody else, perhaps since a start by sudo. Delete it, or make it yours.`);
}

function refuse(reason) {
  console.error(reason);
  process.exit(1);
}
