// npm start: installs what is missing, builds what has changed and starts the local server.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { build, install, isClientBuilt, root } from './steps.mjs';

const { LEDGORA_HOST: host = '127.0.0.1', LEDGORA_PORT: port = '4200' } = process.env;
const address = `http://${host}:${port}`;
// A port that there can't be is left for the server to refuse.
const isTaken = await new Promise((told) => {
  const socket = connect({ host, port: Number(port) & 0xffff });
  socket.once('connect', () => told(true)).once('error', () => told(false));
  socket.once('connect', () => socket.destroy());
});
if (isTaken) {
  refuse(
    `Ledgora already runs at ${address}, or another program uses this address.`,
    'or name another port in LEDGORA_PORT',
  );
}

// A new build would take the files away from a server that still runs, at whichever address it was started.
const addressFile = join(root, 'dist/.address');
const last = existsSync(addressFile) ? readFileSync(addressFile, 'utf8') : address;
const answer =
  last === address || isClientBuilt()
    ? ''
    : await fetch(last).then(
        (page) => page.text(),
        () => '',
      );
if (answer.includes('Ledgora')) refuse(`Ledgora still runs at ${last}, in the version from before this update.`);

install();
build();
await import('./server.mjs');
writeFileSync(addressFile, address);

function refuse(reason, orElse) {
  console.error(reason);
  console.error(orElse ? `End it first, ${orElse}.` : 'End it first.');
  process.exit(1);
}
