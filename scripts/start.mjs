// npm start: installs what is missing, builds what has changed and starts the local server.
import { connect } from 'node:net';
import { build, install } from './steps.mjs';

// A new build would take the files away from a server that still runs.
const { LEDGORA_HOST: host = '127.0.0.1', LEDGORA_PORT: port = '4200' } = process.env;
const isTaken = await new Promise((told) => {
  const socket = connect({ host, port: Number(port) || 0 });
  socket.once('connect', () => told(true)).once('error', () => told(false));
  socket.once('connect', () => socket.destroy());
});
if (isTaken) {
  console.error(`Ledgora already runs at http://${host}:${port}, or another program uses this address.`);
  console.error('End it first, or name another port in LEDGORA_PORT.');
  process.exit(1);
}
install();
build();
await import('./server.mjs');
