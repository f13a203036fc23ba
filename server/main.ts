import { fork } from 'node:child_process';
import { availableParallelism, constants, setPriority } from 'node:os';
import { fileURLToPath } from 'node:url';
import { buildApp } from './app';
import { type Answered, type Reader, Readers } from './http/readers';
import { openServices } from './services';
import { isLocal, readSettings } from './settings';

const settings = readSettings(process.env);
const readers = new Readers(startReader, Math.max(2, Math.min(4, availableParallelism() - 1)));
const app = await buildApp(settings, openServices(settings), readers);
const address = await app.listen({ host: settings.host, port: settings.port });
console.log(`Ledgora is ready: ${address}`);
if (isLocal(settings)) console.log(`Its mails and messages stay here: ${address}/api/outbox`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => void app.close().then(() => process.exit(0)));
}

/** A reader in a process of its own: it may be ended in the middle of a call, and nobody else waits for it. */
async function startReader(): Promise<Reader> {
  const file = import.meta.url.endsWith('.ts') ? './reader.ts' : './reader.js';
  const child = fork(fileURLToPath(new URL(file, import.meta.url)), [JSON.stringify(settings)], {
    serialization: 'advanced',
  });
  const ended = new Promise((end) => child.once('exit', end).once('error', end));
  const nextMessage = () =>
    new Promise((done, fail) => {
      const lost = () => fail(new Error('A reader has ended'));
      child.once('exit', lost).once('error', lost);
      child.once('message', (message) => {
        child.off('exit', lost).off('error', lost);
        done(message);
      });
    });
  await nextMessage();
  // Where processors are few, who saves goes first.
  setPriority(child.pid!, constants.priority.PRIORITY_BELOW_NORMAL);
  return {
    answer: (asked) => {
      const answer = nextMessage();
      child.send(asked);
      return answer as Promise<Answered>;
    },
    end: async () => {
      child.kill('SIGKILL');
      await ended;
    },
    ended,
  };
}
