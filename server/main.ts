import type { FastifyInstance } from 'fastify';
import { fork, type Serializable } from 'node:child_process';
import { existsSync, mkdirSync } from 'node:fs';
import type { Socket } from 'node:net';
import { availableParallelism, networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildApp } from './app';
import { type Answered, type Reader, Readers } from './http/readers';
import { openServices } from './services';
import { isLocal, readSettings } from './settings';
import { startFault } from './start-fault';
import { closeToOthers } from './store/closed-to-others';
import { DamagedFile, Database } from './store/database';

const settings = readSettings(process.env);
const { dataFolder, host, port } = settings;
const readers = new Readers(startReader, Math.max(2, Math.min(4, availableParallelism() - 1)));
let folderLock: Database;
const app = await start().catch((error) => {
  console.error(startFault(error, settings) ?? error);
  process.exit(1);
});

async function start(): Promise<FastifyInstance> {
  const isNew = !existsSync(join(dataFolder, 'accounts.db'));
  // Nobody else on the machine reads the books, also where the folder itself is open to all.
  process.umask(0o077);
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  // The system gives the lock back whichever way this process ends.
  folderLock = new Database(join(dataFolder, 'in-use.db'));
  folderLock.exec('BEGIN EXCLUSIVE');
  closeToOthers(dataFolder);
  const services = openServices(settings);
  const app = await buildApp(settings, services, readers);
  const address = (await app.listen({ host, port })).replace(/127\.0\.0\.1|\[::\]/, addressForOthers);
  console.log(`Ledgora is ready: ${address}`);
  console.log(`Its data lies in ${dataFolder}${isNew ? ', which was made anew' : ''}.`);
  console.log(`Its mails and messages stay here: ${isLocal(settings) ? `${address}/api/outbox` : 'npm run outbox'}`);
  for (const { key, name } of services.businesses.forgotten()) {
    // People have typed the name, and no sign in it may steer the terminal.
    console.log(`The business ${JSON.stringify(name)}, whose files are named ${key}, is in nobody's list.`);
    console.log('The README says how to bring it back, under "Damaged accounts".');
  }
  return app;
}

/** The address under which colleagues find a server that listens to all. */
function addressForOthers(local: string): string {
  if (host !== '0.0.0.0' && host !== '::') return local;
  const addresses = Object.values(networkInterfaces()).flatMap((some) => some ?? []);
  return addresses.find(({ family, internal }) => family === 'IPv4' && !internal)?.address ?? local;
}

/** Browsers open connections ahead of need. While they have asked nothing, the server would wait for them for ever. */
const unused = new Set<Socket>();
app.server.on('connection', (socket) => unused.add(socket.once('close', () => unused.delete(socket))));
app.server.on('request', ({ socket }) => unused.delete(socket));

/** The milliseconds that requests have to end in, once the server shall. A slow upload would hold it up for as long as it takes. */
const timeToEnd = 5000;
let isEnding = false;

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => {
    const endAll = () => app.server.closeAllConnections();
    if (isEnding) return endAll();
    isEnding = true;
    setInterval(() => unused.forEach((socket) => socket.destroy()), 100);
    setTimeout(endAll, timeToEnd);
    void app.close().then(() => process.exit(0));
  });
}

/** A reader in a process of its own: it may be ended in the middle of a call, and nobody else waits for it. */
async function startReader(): Promise<Reader> {
  const file = import.meta.url.endsWith('.ts') ? './reader.ts' : './reader.js';
  const child = fork(fileURLToPath(new URL(file, import.meta.url)), [JSON.stringify(settings)], {
    serialization: 'advanced',
    // Its garbage is collected sooner than usual, so that a long print takes less memory. Below 96 MB that isn't worth its
    // time.
    execArgv: [...process.execArgv, '--heap-growing-percent=50', '--initial-old-space-size=96'],
  });
  const ended = new Promise((end) => child.once('exit', end).once('error', end));
  /** The pieces of an answer come first, then its head. */
  const nextAnswer = () =>
    new Promise<Answered>((done, fail) => {
      const body: Uint8Array[] = [];
      // So the system ends a process that reads a part of a mapped file which the disk can't give.
      const lost = (_code: unknown, signal?: NodeJS.Signals) =>
        fail(
          signal === 'SIGBUS' ? new DamagedFile('A part of the disk can’t be read') : new Error('A reader has ended'),
        );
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
