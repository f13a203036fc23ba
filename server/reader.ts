import { openReader } from './app';
import type { Asked } from './http/readers';
import type { Settings } from './settings';

const mostMemory = 150 * 1024 * 1024;
const pieceSize = 256 * 1024;
const send = (message: object) => new Promise((sent) => process.send!(message, sent));

// The process of one reader: `main.ts` starts it and sends it one call after the other. The pieces of an answer come first, then its head.
const reader = await openReader({ settings: JSON.parse(process.argv[2]) as Settings });
process.on('message', async (asked: Asked) => {
  const { body, ...head } = await reader.answer(asked);
  for (const part of body) {
    for (let at = 0; at < part.length; at += pieceSize) await send(part.subarray(at, at + pieceSize));
  }
  // Its own memory: the resident size counts the books' file, which any reader of it maps.
  const { heapTotal, external } = process.memoryUsage();
  await send({ ...head, spent: heapTotal + external > mostMemory });
});
// Ctrl+C reaches every process of the terminal; this one ends with the server.
process.on('SIGINT', () => null);
process.on('disconnect', () => process.exit());
void send({ ready: true });
