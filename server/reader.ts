import { openReader } from './app';
import type { Asked } from './http/readers';
import type { Settings } from './settings';

// The process of one reader: `main.ts` starts it and sends it one call after the other.
const reader = await openReader({ settings: JSON.parse(process.argv[2]) as Settings });
process.on('message', async (asked: Asked) => process.send!(await reader.answer(asked)));
// Ctrl+C reaches every process of the terminal; this one ends with the server.
process.on('SIGINT', () => null);
process.on('disconnect', () => process.exit());
process.send!('ready');
