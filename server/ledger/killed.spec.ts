import { type ChildProcess, spawn } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { addTraders, invoiceBody, invoiceLine } from '../areas/invoices/testing';
import { addTreasury, byBank, byCheck, bySpending, day, receiptBody } from '../areas/treasury/testing';
import { openBook } from '../store/book';
import { testServer } from '../testing';
import { faults } from './faults';

/** The test keeps so many books side by side, each with a server that dies so many times under so many clients. */
const [books, deaths, clients] = [2, 2, 4];
let folder: string;
let file: string;
let headers: Record<string, string>;
let cast: Awaited<ReturnType<typeof addTraders>> & Awaited<ReturnType<typeof addTreasury>> & { warehouse: any };

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'ledgora-killed-'));
  const server = await testServer({ dataFolder: join(folder, '0') });
  const { owner } = server;
  const warehouse = await owner.post('warehouse/save', { name: 'Central' });
  cast = { ...(await addTreasury(server)), ...(await addTraders(owner)), warehouse };
  headers = { ...owner.headers, 'content-type': 'application/json' };
  file = join('businesses', `${owner.business}.db`);
  await server.close();
  for (let book = 1; book < books; book++) cpSync(join(folder, '0'), join(folder, String(book)), { recursive: true });
});
// The readers of a killed server outlive it for a moment, in which they may still open its files.
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 20 }));

/** Starts the server as people do; answers it with a way to call it. */
async function start(dataFolder: string) {
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, LEDGORA_DATA: dataFolder, LEDGORA_PORT: '0', LEDGORA_FOR_TESTS: '1' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const url = await new Promise<string>((ready) =>
    server.stdout.on('data', (text) => {
      // It may tell of its work besides.
      const [address] = /http:\S+/.exec(String(text)) ?? [];
      if (address) ready(address);
    }),
  );
  const call: Caller = async (path, body) => {
    const request = body === undefined ? { headers } : { method: 'POST', headers, body: JSON.stringify(body) };
    const answer = await fetch(`${url}/api/${path}`, request);
    if (!answer.ok) throw new Error(`${path}: ${await answer.text()}`);
    return answer.json();
  };
  return { server, call };
}
type Caller = (path: string, body?: unknown) => Promise<any>;

async function kill(server: ChildProcess): Promise<void> {
  const ended = new Promise((end) => server.once('exit', end));
  server.kill('SIGKILL');
  await ended;
}

/** What the server has confirmed, by the path that reads it. */
type Confirmed = Map<string, unknown>;
const told = ({ number, dateTime, amount, totalAmount, status }: any) => [
  number,
  dateTime,
  amount,
  totalAmount,
  status,
];

/** Buys, sells and is paid, by cheques that go on their way, until the server is gone. */
async function work(call: Caller, confirmed: Confirmed): Promise<void> {
  const { vendor, customer, goods, bank, warehouse } = cast;
  const save = async (path: string, body: object, area = path.split('/')[0]) => {
    const record = await call(path, body);
    confirmed.set(`${area}/get/${record.id}`, told(record));
    return record;
  };
  /** Until the answer comes, the record may be either way. */
  const change = (area: string, id: number) => confirmed.delete(`${area}/get/${id}`);
  try {
    for (let price = 100; ; price++) {
      const bill = await save('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 3, price)]));
      const { id: invoiceId, invoiceType } = bill;
      await save(
        'warehouseReceipt/save',
        await call('warehouseReceipt/create', { warehouseId: warehouse.id, invoiceId, invoiceType }),
      );
      const sale = await save('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 2, price * 2)]));
      const payment = { dateTime: day, invoice: sale, transactions: [byCheck(price, { payer: customer })] };
      const [{ check }] = (await save('receipt/save', payment)).transactions;
      if (price % 2) {
        await save('payment/save', receiptBody('payment', vendor, price, [bySpending(check)]));
      } else {
        for (const step of ['deposit', 'clearDeposit']) {
          change('receivedCheck', check.id);
          await save(`receivedCheck/${step}`, { checkId: check.id, dateTime: day, bank });
        }
      }
      const spare = await save('receipt/save', receiptBody('receipt', customer, price, [byBank(bank, price)]));
      change('receipt', spare.id);
      if (price % 3) await call('receipt/delete', [spare.id]);
      else await save('receipt/save', receiptBody('receipt', vendor, 1, [byBank(bank, 1)], { id: spare.id }));
    }
  } catch (error) {
    // The server was killed: fetch says so in a TypeError. Everything else is a fault.
    if (!(error instanceof TypeError)) throw error;
  }
}

it('a server killed in the middle of trading leaves sound books and all that it confirmed', async () => {
  const live = async (_: unknown, book: number) => {
    const dataFolder = join(folder, String(book));
    const confirmed: Confirmed = new Map();
    for (let death = 0; death <= deaths; death++) {
      const { server, call } = await start(dataFolder);
      for (const [path, record] of confirmed) expect(told(await call(path)), path).toEqual(record);
      const before = confirmed.size;
      // After the last death nobody works any more: the server is only asked what is left.
      const working = death < deaths ? Array.from({ length: clients }, () => work(call, confirmed)) : [];
      if (death < deaths) await vi.waitUntil(() => confirmed.size > before + 4, { timeout: 30_000, interval: 1 });
      await new Promise((later) => setTimeout(later, 13 * book + 51 * death));
      await kill(server);
      await Promise.all(working);

      const db = openBook(join(dataFolder, file));
      expect(db.get('PRAGMA integrity_check')).toEqual({ integrity_check: 'ok' });
      expect(db.all('PRAGMA foreign_key_check')).toEqual([]);
      expect(faults(db)).toEqual([]);
      const unlogged = 'SELECT id FROM invoice WHERE id NOT IN (SELECT recordId FROM actionLog)';
      expect(db.all(unlogged)).toEqual([]);
      db.close();
    }
  };
  await Promise.all(Array.from({ length: books }, live));
}, 600_000); // Six servers start from their sources, which takes minutes on a busy machine.
