// Measures the running server with a large business and says whether it keeps its promises. `npm run bench` calls it.
import { spawn, spawnSync } from 'node:child_process';
import { Agent, request } from 'node:http';
import { cpus, loadavg } from 'node:os';
import { AccountType, DocumentStatus, TransactionType } from '../common/enums';
import { largeData } from './demo/large';

const { folder, headers } = await largeData('.cache/large');

/**
 * Once true it stays true, so one missed goal decides the exit code while the later measurements
 * still run.
 */
let missed = false;
/**
 * With `most` false the goal is a lower bound. The exact value is compared and only the printed
 * one is rounded: 20.4 ms against a goal of 20 shows as "20 ms" and is still MISSED.
 */
function tell(name: string, value: number, unit: string, goal: number, most = true): void {
  const met = most ? value <= goal : value >= goal;
  missed ||= !met;
  const [shown, bound] = [value, goal].map((number) => `${Math.round(number).toLocaleString('en')} ${unit}`);
  console.log(
    `${met ? 'ok    ' : 'MISSED'} ${name.padEnd(58)} ${shown.padStart(12)}   goal: ${most ? '≤' : '≥'} ${bound}`,
  );
}

/**
 * Taken before the process is spawned, so the start includes launching Node and loading the
 * sources through tsx.
 */
const begun = performance.now();
/**
 * Port 0 lets the system choose a free port, which is why the address has to be read from the
 * server's output.
 */
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
  env: { ...process.env, LEDGORA_DATA: folder, LEDGORA_PORT: '0', LEDGORA_FOR_TESTS: '1' },
  stdio: ['ignore', 'pipe', 'inherit'],
});
const url = await new Promise<string>((ready) =>
  server.stdout.on('data', (text) => ready(/http:\S+/.exec(String(text))![0])),
);
tell('start', performance.now() - begun, 'ms', 1000);

// One connection that stays open, as a browser's does; `fetch` would cost as much as the server's answer.
const agent = new Agent({ keepAlive: true, maxSockets: 1 });

/**
 * Sends a GET without a body and a JSON POST with one. Whatever is not a 200 rejects with the path
 * and the server's text, so a refusal ends the run instead of being timed as a quick answer. `T`
 * is only asserted, not checked.
 */
function call<T>(path: string, body?: unknown): Promise<T> {
  return new Promise((answer, fail) => {
    const method = body === undefined ? 'GET' : 'POST';
    const type = body === undefined ? {} : { 'content-type': 'application/json' };
    // The answer is read to its end before the promise settles, which also frees the single socket
    // for the next call. Decoding in the stream keeps a Persian letter whole when two chunks
    // divide its bytes.
    const sent = request(`${url}/api/${path}`, { agent, method, headers: { ...headers, ...type } }, (response) => {
      let text = '';
      response.setEncoding('utf8');
      response.on('data', (part) => (text += part));
      response.on('end', () =>
        response.statusCode === 200
          ? answer(JSON.parse(text) as T)
          : fail(new Error(`${path}: ${response.statusCode} ${text}`)),
      );
    });
    sent.on('error', fail);
    sent.end(body === undefined ? undefined : JSON.stringify(body));
  });
}

/** The middle one of many times, the first ones left out. */
async function time(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < 40; i++) {
    const from = performance.now();
    await work();
    // Runs 0 to 14 only warm up the server, which leaves 25 times.
    if (i >= 15) times.push(performance.now() - from);
  }
  // Of 25 sorted times this takes index 12, the 13th, so a few slow runs do not move the result.
  // Without the comparator the numbers would be sorted as text, 10 before 9.
  return times.sort((a, b) => a - b)[times.length >> 1];
}

// From here on a failing call still ends the child process, which would otherwise go on running.
try {
  const page = { take: 20, requireTotalCount: true, sort: [{ selector: 'displayName' }] };
  const filters: [string, unknown][] = [
    ['a page of 100,000 contacts, by role', ['isCustomer', '=', true]],
    ['… whose name holds a word', ['displayName', 'contains', 'ابزار']],
    ['… of one category and city', [['category.name', '=', 'مشتریان'], 'and', ['city', '=', 'شیراز']]],
  ];
  for (const [name, filter] of filters)
    tell(name, await time(() => call('contact/list', { ...page, filter })), 'ms', 20);

  const scope = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const stages = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: false };
  const trialBalance = () => call('report/getTrialBalance', { ...scope, ...stages });
  tell('the trial balance over 1,000,000 journal lines', await time(trialBalance), 'ms', 15);

  const accounts = await call<{ id: number; accountType: AccountType }[]>('account/list');
  const accountOf = (role: AccountType) => ({ id: accounts.find(({ accountType }) => accountType === role)!.id });
  const { data: contacts } = await call<{ data: { id: number }[] }>('contact/list', { take: 50 });
  const line = (role: AccountType, type: TransactionType, amount: number, more = {}) => ({
    account: accountOf(role),
    type,
    currencyAmount: amount,
    ...more,
  });
  const saved: number[] = [];
  const count = 1000;
  const from = performance.now();
  for (let i = 0; i < count; i++) {
    // Goes round the contacts fetched above: with 50 of them, document 50 gets the first one
    // again.
    const contact = { id: contacts[i % contacts.length].id };
    // Each save is awaited before the next is sent, as the goal is for one client. Debit and
    // credit agree for every `i`: with 7 it is 1,100,007 against 1,000,007 + 100,000.
    const { id } = await call<{ id: number }>('document/save', {
      id: 0,
      dateTime: '2026-10-01T00:00:00',
      description: 'Service',
      status: DocumentStatus.Approved,
      transactions: [
        line(AccountType.AccountsReceivable, TransactionType.Debit, 1_100_000 + i, { contact }),
        line(AccountType.FreightRevenue, TransactionType.Credit, 1_000_000 + i),
        line(AccountType.SalesVat, TransactionType.Credit, 100_000),
      ],
    });
    saved.push(id);
  }
  // 1000 documents in 2000 ms give 500 a second, which just meets the goal.
  tell('documents saved in a second by one client', (count * 1000) / (performance.now() - from), '', 500, false);
  // `ps` gives the resident memory in kilobytes, hence the division by 1024. It is read after the
  // saves, so what they have left in memory counts too.
  const { stdout } = spawnSync('ps', ['-o', 'rss=', '-p', String(server.pid)], { encoding: 'utf8' });
  tell('memory with that business open', Number(stdout) / 1024, 'MB', 300);
  // Comes after both measurements, so that neither includes it, and takes the documents out of the
  // data folder again.
  await call('document/delete', saved);
} finally {
  agent.destroy();
  server.kill();
}
const [load] = loadavg();
// `load` is the average of the last minute. With 8 processors the notice appears above 4; it does
// not change the verdict.
if (load > cpus().length / 2) {
  console.log(
    `The machine is busy with other things (load ${load.toFixed(0)}): alone, the server is faster than this.`,
  );
}
// Setting the code instead of calling `process.exit` lets pending output be written first.
process.exitCode = missed ? 1 : 0;
