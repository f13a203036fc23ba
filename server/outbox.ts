// Shows the latest mails and messages to whoever can read the data folder, for a code that somebody waits for:
// npm run outbox
import { join } from 'node:path';
import { readSettings } from './settings';
import { Database, fileFault } from './store/database';
import { Outbox } from './store/outbox';

const { dataFolder } = readSettings(process.env);
const accounts = open(join(dataFolder, 'accounts.db'));
for (const { to, subject, text, sentAt } of new Outbox(accounts).latest(20).reverse()) {
  console.log(`\n${ageOf(sentAt)} · ${plain(to)} · ${plain(subject)}\n  ${plain(text)}`);
}
console.log(`\nThese are the latest messages of the server with the data in ${dataFolder}.`);
accounts.close();

function open(file: string): Database {
  try {
    return new Database(file, true);
  } catch (error) {
    if (fileFault(error) !== 'closed') throw error;
    console.error(`${file} isn't there, or only the server's own user may read it. LEDGORA_DATA names another folder.`);
    process.exit(1);
  }
}

/** How long ago it was: the time of day would depend on a time zone, and who reads this may be in another one. */
function ageOf(sentAt: string): string {
  const minutes = (Date.parse(sentAt) - Date.now()) / 60_000;
  const ages = new Intl.RelativeTimeFormat('en', { numeric: 'auto' });
  if (minutes > -120) return ages.format(Math.round(minutes), 'minute');
  const hours = Math.round(minutes / 60);
  return hours > -48 ? ages.format(hours, 'hour') : ages.format(Math.round(hours / 24), 'day');
}

/** Strangers have typed some of it: no sign may steer the terminal, and no line look like the head of a message. */
function plain(text = ''): string {
  return text.replace(/[^\P{Cc}\n]/gu, '').replaceAll('\n', '\n  ');
}
