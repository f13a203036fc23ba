import { type ChildProcess, spawn } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { AccountType, DocumentStatus, TransactionType } from '../../common/enums';
import { buildApp } from '../app';
import { yearAround } from '../demo/account';
import { openServices } from '../services';
import { readSettings } from '../settings';
import { openBook } from '../store/book';
import { emptyBusiness } from '../store/business';
import type { Database } from '../store/database';
import { accountOf } from './accounts';
import { rebuildSums } from './sums';

/** So many books side by side, each with a server that dies so many times under so many clients. */
const [books, deaths, clients] = [3, 2, 4];
const year = yearAround(new Date());
let folder: string;
let file: string;
let headers: Record<string, string>;
let accounts: { fees: number; vat: number };

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'ledgora-killed-'));
  const first = join(folder, '0');
  const settings = { ...readSettings({ LEDGORA_DATA: first }), clientFolder: '' };
  const services = openServices(settings);
  const app = await buildApp(settings, services);
  const sql = `INSERT INTO user (email, emailConfirmed, name, createdAt) VALUES ('a@b.example', 1, 'A', '') RETURNING id`;
  const { id } = services.accounts.get<{ id: number }>(sql)!;
  const key = services.businesses.create(id, emptyBusiness, year, 'en');
  const authorization = `basic ${services.sessions.create(id)}`;
  headers = { authorization, 'ledgora-business-key': `${key}y1`, 'content-type': 'application/json' };
  const db = services.businesses.open(key)!;
  accounts = { fees: accountOf(db, AccountType.BankFees), vat: accountOf(db, AccountType.SalesVat) };
  file = join('businesses', `${key}.db`);
  await app.close();
  for (let book = 1; book < books; book++) cpSync(first, join(folder, String(book)), { recursive: true });
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** Starts the server as people do; answers it with its address. */
async function start(dataFolder: string): Promise<{ server: ChildProcess; url: string }> {
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, LEDGORA_DATA: dataFolder, LEDGORA_PORT: '0', LEDGORA_FOR_TESTS: '1' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const url = await new Promise<string>((ready) =>
    server.stdout!.on('data', (text) => ready(/http:\S+/.exec(String(text))![0])),
  );
  return { server, url };
}

/** The amounts of the documents whose saves were confirmed, by id. */
type Confirmed = Map<number, number>;

/** Writes, changes and deletes documents until the server is gone. */
async function work(url: string, confirmed: Confirmed): Promise<void> {
  const post = async (path: string, body: unknown) => {
    const answer = await fetch(`${url}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    if (!answer.ok) throw new Error(`${path}: ${await answer.text()}`);
    return (await answer.json()) as { id: number };
  };
  const document = (id: number, amount: number) => ({
    id,
    dateTime: `${year.startDate}T00:00:00`,
    status: DocumentStatus.Approved,
    transactions: [accounts.fees, accounts.vat].map((account, place) => ({
      account: { id: account },
      type: place ? TransactionType.Credit : TransactionType.Debit,
      currencyAmount: amount,
    })),
  });
  try {
    for (let amount = 1; ; amount++) {
      const { id } = await post('document/save', document(0, amount));
      confirmed.set(id, amount);
      if (amount % 3 === 0) {
        confirmed.delete(id); // either amount will do until the answer comes
        await post('document/save', document(id, amount * 10));
        confirmed.set(id, amount * 10);
      } else if (amount % 5 === 0) {
        confirmed.delete(id);
        await post('document/delete', [id]);
      }
    }
  } catch (error) {
    // The server was killed: fetch says so in a TypeError. Everything else is a fault.
    if (!(error instanceof TypeError)) throw error;
  }
}

function check(db: Database, confirmed: Confirmed): void {
  expect(db.get('PRAGMA integrity_check')).toEqual({ integrity_check: 'ok' });
  expect(rebuildSums(db)).toBe(0);
  const halves = db.all(
    `SELECT document.id FROM document LEFT JOIN journalLine AS line ON line.documentId = document.id
     GROUP BY document.id HAVING count(line.id) <> 2 OR sum(iif(line.type = 0, amount, -amount)) <> 0
       OR max(amount) <> document.debit OR NOT EXISTS (SELECT 1 FROM actionLog WHERE recordId = document.id)`,
  );
  expect(halves).toEqual([]);
  const stored = new Map(
    db.all<{ id: number; debit: number }>('SELECT id, debit FROM document').map(({ id, debit }) => [id, debit]),
  );
  for (const [id, amount] of confirmed) expect(stored.get(id)).toBe(amount);
}

it('a server killed in the middle of saves leaves a book that balances and all that it confirmed', async () => {
  const live = async (_: unknown, book: number) => {
    const dataFolder = join(folder, String(book));
    const confirmed: Confirmed = new Map();
    for (let death = 0; death < deaths; death++) {
      const { server, url } = await start(dataFolder);
      const before = confirmed.size;
      const working = Promise.all(Array.from({ length: clients }, () => work(url, confirmed)));
      await vi.waitUntil(() => confirmed.size > before, { timeout: 30_000, interval: 1 });
      await new Promise((later) => setTimeout(later, 13 * book + 51 * death));
      server.kill('SIGKILL');
      await working;
      const db = openBook(join(dataFolder, file));
      check(db, confirmed);
      db.close();
    }
  };
  await Promise.all(Array.from({ length: books }, live));
}, 120_000);
