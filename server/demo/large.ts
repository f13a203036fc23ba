/*
 * Makes a data folder with a very large business and returns what a caller needs to reach it:
 * folder, year key and request headers. A note in the folder holds that answer with a hash of the
 * sources, and while the hash matches the answer is returned without building anything. Otherwise
 * the folder is wiped and filled anew through the app's own services.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildApp } from '../app';
import { openServices } from '../services';
import { readSettings } from '../settings';
import { emptyBusiness, readBusiness, readYears } from '../store/business';
import { demoAccount } from './account';
import { foundCompany } from './company';

/** A data folder in which the demo account also owns a business of a size that few have. */
export interface LargeData {
  folder: string;
  /** The key of its year. */
  year: string;
  /** What the account's calls carry. */
  headers: Record<string, string>;
}

/** About 1,000,000 journal lines in a year. */
const size = { contacts: 100_000, moreProducts: 20_000, sales: 12_200, purchases: 1_800 };

/** The large business, made when it is first asked for or when what shapes it has changed. */
export async function largeData(folder: string): Promise<LargeData> {
  const note = join(folder, 'made.json');
  // The path is relative, so this has to run from the folder that contains `server`. A change to
  // any TypeScript file under it leads to a new build.
  const version = versionOf('server');
  if (existsSync(note)) {
    const made = JSON.parse(readFileSync(note, 'utf8')) as LargeData & { version: string };
    if (made.version === version) return made;
  }
  console.log('Making a business with 100,000 contacts and 1,000,000 journal lines …');
  // Deletes everything in the folder, so it must not be one that holds other data.
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  const settings = { ...readSettings({ LEDGORA_DATA: folder }), clientFolder: '' };
  const services = openServices(settings);
  const app = await buildApp(settings, services);
  const { username } = await demoAccount(services);
  const user = services.accounts.get<{ id: number }>('SELECT id FROM user WHERE email = ?', username)!;
  const firstYear = { name: '1405', startDate: '2026-03-21', endDate: '2027-03-20' };
  const inventory = { useInventorySystem: true, inventoryMethod: 0 };
  const key = services.businesses.create(
    user.id,
    { ...emptyBusiness, name: 'بازرگانی بزرگ' },
    { ...firstYear, ...inventory },
    'fa',
  );
  const db = services.businesses.open(key)!;
  const [year] = readYears(db, key);
  // The year's last day is passed as today, so that records fill the whole year.
  foundCompany({ db, business: readBusiness(db, key), year, user }, year.endDate, size);
  const authorization = `basic ${services.sessions.create(user.id)}`;
  await app.close();
  const made: LargeData = { folder, year: year.key, headers: { authorization, 'ledgora-business-key': year.key } };
  // Written last: a run that breaks off leaves no note, and the next one starts over. The headers
  // let their bearer act as the account, hence a file that only its owner can read.
  writeFileSync(note, JSON.stringify({ ...made, version }), { mode: 0o600 });
  return made;
}

function versionOf(...folders: string[]): string {
  const hash = createHash('sha1');
  for (const folder of folders) {
    const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.ts'));
    // Sorted because the hash depends on the order in which files are fed to it.
    for (const name of files.sort()) hash.update(readFileSync(join(folder, name)));
  }
  return hash.digest('hex');
}
