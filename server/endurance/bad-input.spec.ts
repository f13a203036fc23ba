import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { filterOperations } from '../../common/filter';
import { type Call, calls } from '../http/calls';
import { faults } from '../ledger/faults';
import { Database } from '../store/database';
import { testServer, type TestServer } from '../testing';
import { RandomWork } from './random-work';
import { sample } from './sample';
import { found, tasks } from './tasks';

/** More of both finds rarer faults: SEEDS=1-50 TIMES=100 npm test -- server/endurance */
const [first, last = first] = (process.env['SEEDS'] ?? '1').split('-').map(Number);
const times = Number(process.env['TIMES'] ?? 2);

let server: TestServer;
let work: RandomWork;
/** Sees whether the server has written anything. */
let watcher: Database;
beforeAll(async () => {
  // It tells who writes a client what was wrong.
  vi.spyOn(console, 'warn').mockReturnValue();
  server = await testServer();
  work = new RandomWork(server, tasks, first);
  await found(work);
  for (let step = 0; step < 200; step++) await work.step();
  watcher = new Database(server.db.file);
});
afterAll(async () => {
  watcher.close();
  await server.close();
});

const never = Symbol('left out');
const bad = [
  never,
  null,
  '',
  'x',
  '۳',
  true,
  -1,
  0,
  0.5,
  1e9,
  2 ** 53,
  -1e300,
  1e308,
  [],
  {},
  [null],
  [[]],
  { id: -1 },
  { id: 1e20 },
  { id: 'x' },
  { id: 2 ** 40 },
  '2026-02-31T00:00:00',
  '0000-00-00',
  '9999-12-31T00:00:00',
  '1000-01-01',
  'x'.repeat(30_000),
  '\u0000',
  '\ud800',
  '__proto__',
  '%',
  "'",
  '-',
  'a pit',
];
/** Too deep for whoever reads it by going down. */
const pit = `${'['.repeat(5000)}${']'.repeat(5000)}`;

const fields = [
  'id',
  'number',
  'dateTime',
  'amount',
  'name',
  'active',
  'contact',
  'contact.displayName',
  'items',
  'x.y',
];
// What lists are asked for has a grammar of its own.
const filter = ({ random }: RandomWork) => [
  random.one(fields),
  random.one([...filterOperations, 'like']),
  random.one(bad.slice(1)),
];
const sort = ({ random }: RandomWork) => [{ selector: random.one(fields), desc: random.chance(50) }];

/** The body with one of its values, however deep, or all of it, put wrong. */
function spoil(body: unknown): unknown {
  const { random } = work;
  if (typeof body !== 'object' || body === null || random.chance(4)) return random.one(bad);
  const keys = Object.keys(body);
  if (keys.length === 0) return random.one(bad);
  const key = random.one(keys);
  const value = spoil((body as Record<string, unknown>)[key]);
  if (Array.isArray(body)) return body.map((one, place) => (String(place) === key ? value : one));
  const { [key]: _, ...rest } = body as Record<string, unknown>;
  return value === never ? rest : { ...rest, [key]: value };
}

/** It would end all that follows. */
const apart = ['user/logout'];

/** Reads that leave a trace: who entered or took something along, that programs may, and a customer's link to his invoice. */
const writing = [
  'business/loginToBusiness',
  'export/contacts',
  'export/products',
  'report/getTransactions',
  'setting/getApiKey',
  'sms/getInvoiceSmsText/:id',
];

/** Sends a call something wrong; answers what is wrong with how it was taken. */
async function fault(call: Call): Promise<string | null> {
  const { owner, app, db } = server;
  const { random } = work;
  const path = call.path.replace(/:(\w+)/g, (_, name: string) =>
    name === 'business' ? owner.business : random.one(['1', '0', '-1', '1e99', 'x', '%00', '99999999999999999999']),
  );
  const usual = work.accepted.get(path) ?? (call.body && sample(work, call.body, { filter, sort }));
  const spoiled = call.method === 'POST' ? spoil(usual) : undefined;
  const payload =
    spoiled === undefined || spoiled === never ? undefined : JSON.stringify(spoiled).replace('"a pit"', pit);
  const type = payload === undefined ? {} : { 'content-type': 'application/json' };
  const version = () => watcher.get<{ data_version: number }>('PRAGMA data_version')!.data_version;
  const before = version();
  const answer = await app.inject({
    method: call.method,
    url: `/api/${path}`,
    payload,
    headers: { ...owner.inYear(work.years[0].key).headers, ...type },
  });
  const told = `${call.method} ${path} ${payload?.slice(0, 500)}: ${answer.statusCode} ${answer.body.slice(0, 100)}`;
  if (![200, 303, 400, 401, 404, 499].includes(answer.statusCode)) return told;
  const hasChanged = version() !== before;
  if (hasChanged && !call.changes && !writing.includes(call.path)) return `${told} (it should only read)`;
  if (answer.statusCode !== 200) return hasChanged || !answer.body ? `${told} (and yet it wrote something)` : null;
  const found = hasChanged && call.scope !== 'open' ? faults(db) : [];
  return found.length > 0 ? `${told}\n${found.slice(0, 5).join('\n')}` : null;
}

it('bad input of any sort is refused with a text, and leaves nothing half done', async () => {
  const found: string[] = [];
  const taken = calls.filter(({ path, options }) => options.upload === undefined && !apart.includes(path));
  expect(taken.length).toBeGreaterThan(500);
  for (let seed = first; seed <= last; seed++) {
    for (const call of taken) {
      // What took a whole record has more that can be wrong.
      const often = work.accepted.has(call.path) ? 4 * times : times;
      for (let time = 0; time < often; time++) found.push((await fault(call)) ?? '');
    }
  }
  expect(found.filter((one) => one)).toEqual([]);
});

it('a file that is not what it should be is refused with a text', async () => {
  const { owner, app, db } = server;
  const answers: string[] = [];
  for (const { path } of calls.filter(({ options }) => options.upload !== undefined)) {
    for (const content of ['', 'text', 'PK\x03\x04', '\xff\xd8\xff\xe0', '\x89PNG\r\n\x1a\n']) {
      const form = new FormData();
      form.set('type', 'Contact');
      form.set('id', String(work.some('contact')!.id));
      form.set('file', new Blob([Buffer.from(content, 'latin1')]), '../../x.xlsx');
      const request = new Request('http://x', { method: 'POST', body: form });
      // What came before may have ended the owner's first session.
      const { headers: signedIn } = owner.inYear(owner.year);
      const headers = { ...signedIn, 'content-type': request.headers.get('content-type')! };
      const payload = Buffer.from(await request.arrayBuffer());
      const { statusCode, body } = await app.inject({ method: 'POST', url: `/api/${path}`, headers, payload });
      if (![200, 400].includes(statusCode)) answers.push(`${path} ${content}: ${statusCode} ${body}`);
    }
  }
  expect(answers).toEqual([]);
  expect(faults(db)).toEqual([]);
});
