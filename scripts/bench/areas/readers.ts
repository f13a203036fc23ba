import { request } from 'node:http';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { packedType } from '../../../common/packed-type';
import { Database } from '../../../server/store/database';
import type { Bench } from '../area';
import { middle, tell } from '../figures';

const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
const reports: [string, string, object][] = [
  ['the tax report', 'report/getTaxReport', year],
  ['sales by invoice', 'report/getInvoiceItems', { ...year, sales: true, productId: 0 }],
  ['invoice profit', 'report/getInvoiceProfit', { ...year, contactId: 0 }],
  ['debtors and creditors', 'report/getDebtorsCreditors', year],
];

/** Who saves waits for the disk each time when the log is full; that would be taken for a wait for somebody else. */
function emptyLog(data: Bench['data']): void {
  const db = new Database(join(data.folder, 'businesses', `${data.year.split('y')[0]}.db`));
  db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  db.close();
}

/** How much longer who saves waits while somebody else reads a whole year. */
export default async function ({ call, url, data }: Bench): Promise<void> {
  /** Takes the answer without a look at it: reading it here would hold up the clock. */
  const read = (path: string, body: object) =>
    new Promise<void>((done, fail) => {
      const headers = {
        ...data.headers,
        'content-type': 'application/json',
        'accept-encoding': 'br',
        accept: packedType,
      };
      const sent = request(`${url}/api/${path}`, { method: 'POST', headers }, (response) => {
        if (response.statusCode !== 200) fail(new Error(`${path}: ${response.statusCode}`));
        response.on('end', done).resume();
      });
      sent.on('error', fail).end(JSON.stringify(body));
    });

  const [bank] = await call<object[]>('bank/activeList');
  const save = async () => {
    // As often as a busy office saves.
    await setTimeout(100);
    const from = performance.now();
    await call('bank/save', bank);
    return performance.now() - from;
  };
  const alone: number[] = [];
  while (alone.length < 50) alone.push(await save());
  for (const [name, path, body] of reports) {
    emptyLog(data);
    let [reading, longest] = [true, 0];
    const long = read(path, body).finally(() => (reading = false));
    while (reading) longest = Math.max(longest, await save());
    await long;
    tell(`a save takes longer, at most, while somebody reads ${name}`, longest - middle(alone), 'ms', 100);
  }
}
