import { fork, type Serializable } from 'node:child_process';
import type { Socket } from 'node:net';
import { availableParallelism } from 'node:os';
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

/** Browsers open connections ahead of need. While they have asked nothing, the server would wait for them for ever. */
const unused = new Set<Socket>();
app.server.on('connection', (socket) => unused.add(socket.once('close', () => unused.delete(socket))));
app.server.on('request', ({ socket }) => unused.delete(socket));

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => {
    setInterval(() => unused.forEach((socket) => socket.destroy()), 100);
    void app.close().then(() => process.exit(0));
  });
}

/** A reader in a process of its own: it may be ended in the middle of a call, and nobody else waits for it. */
async function startReader(): Promise<Reader> {
  const file = import.meta.url.endsWith('.ts') ? './reader.ts' : './reader.js';
  const child = fork(fileURLToPath(new URL(file, import.meta.url)), [JSON.stringify(settings)], {
    serialization: 'advanced',
    // Its garbage is collected sooner than usual: a long print takes half the memory then, and no report more time.
    execArgv: [...process.execArgv, '--heap-growing-percent=50', '--max-semi-space-size=4'],
  });
  const ended = new Promise((end) => child.once('exit', end).once('error', end));
  /** The pieces of an answer come first, then its head. */
  const nextAnswer = () =>
    new Promise<Answered>((done, fail) => {
      const body: Uint8Array[] = [];
      const lost = () => fail(new Error('A reader has ended'));
      const take = (message: Serializable) => {
        if (message instanceof Uint8Array) return void body.push(message);
        child.off('exit', lost).off('error', lost).off('message', take);
        done({ ...(message as Answered), body });
      };
      child.on('exit', lost).on('error', lost).on('message', take);
    });
  await nextAnswer();
  return {
    answer: (asked) => {
      const answer = nextAnswer();
      child.send(asked);
      return answer;
    },
    end: async () => {
      child.kill('SIGKILL');
      await ended;
    },
    ended,
  };
}
