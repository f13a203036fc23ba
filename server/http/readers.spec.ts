/*
 * Checks that long reports are answered aside from saving, and how the pool shares out its
 * readers. The first tests go through a whole test server, with two reports that are registered as
 * the file loads, before the server starts. The later ones drive the pool alone with made-up
 * readers, mostly on a fake clock, so that each start and each end can be timed. The long report
 * waits on the shared `pause`, which a test must set before it asks for that report.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { testServer, type TestServer } from '../testing';
import { type BusinessContext, calls, yearQuery } from './calls';
import { type Answered, isForReaders, longReads, type Reader, Readers } from './readers';

/** Lets the test hold a long report between its first and its last line. */
let pause: () => Promise<void>;
const names = ({ db }: BusinessContext) => db.all<{ name: string }>('SELECT name FROM bank').map(({ name }) => name);
// The same names are read on both sides of the pause, so a save that shows through makes the two
// lists differ.
yearQuery('report/testLong', null, null, async (context) => {
  const before = names(context);
  await pause();
  return [before, names(context)];
});
yearQuery('report/testWrites', null, null, ({ db }) => db.run('UPDATE business SET name = ?', 'Changed'));

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

it('shows a report the books of one moment, whatever is saved meanwhile', async () => {
  const { owner } = server;
  await owner.post('bank/save', { name: 'Before', currency: 'IRR' });
  pause = () => owner.post('bank/save', { name: 'Meanwhile', currency: 'IRR' });
  expect(await owner.post('report/testLong')).toEqual([['Before'], ['Before']]);
  pause = async () => {};
  // The second run proves that the save did take place, and that a new report sees it.
  expect((await owner.post('report/testLong'))[0]).toEqual(['Before', 'Meanwhile']);
});

it('fails aloud when a report tries to change the books', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue();
  expect(await server.owner.send('POST', 'report/testWrites')).toMatchObject({ statusCode: 500 });
  expect(String(told.mock.lastCall)).toContain('readonly');
  told.mockRestore();
  // Read through the server's own database, so an error that came after the change was written
  // would still be noticed.
  expect(server.db.get('SELECT name FROM business')).toEqual({ name: 'First' });
});

it('deletes a business that somebody reads once the report has ended', async () => {
  const { stranger, services } = server;
  let deleted: Promise<void> | undefined;
  // `void` keeps the deletion's promise from being returned, so the report goes on while the
  // deletion is under way. The test waits for it afterwards.
  pause = async () => void (deleted = services.businesses.delete(stranger.business));
  expect(await stranger.send('POST', 'report/testLong')).toMatchObject({ statusCode: 401 });
  await deleted;
  expect(services.businesses.open(stranger.business)).toBeUndefined();
});

it('has every long read that it names', () => {
  // A listed path is also reported when its call changes something or takes an upload, because
  // `isForReaders` turns those down.
  const known = calls.filter(isForReaders).map(({ path }) => path);
  expect(longReads.filter((path) => !known.includes(path))).toEqual([]);
});

/** Readers that answer when they are told to, and calls by user and business. */
function readers(most: number) {
  // Calls in the order in which readers began them. A call stays open until the test finishes it
  // or its reader is ended.
  const begun: { url: string; finish(): void }[] = [];
  const start = async (): Promise<Reader> => {
    // Set by `answer`, so that `end` can break off the latest call as the end of a real reader
    // would. `end` therefore needs a call to have begun.
    let fail: (error: Error) => void;
    return {
      answer: ({ url }) =>
        new Promise<Answered>((done, failed) => {
          fail = failed;
          begun.push({
            url,
            finish: () => done({ statusCode: 200, headers: {}, body: [Buffer.from(url)] }),
          });
        }),
      end: async () => fail(new Error('Ended')),
    };
  };
  const pool = new Readers(start, most);
  // Kept by url, so the calls of one test whose askers leave need different urls.
  const leaves: Record<string, () => void> = {};
  const ask = (url: string, userId: number, key = 'one') => {
    const context = { user: { id: userId }, business: { key } } as BusinessContext;
    const asked = { url, method: 'GET', headers: {} } as const;
    // A failure becomes its message, so a call that no test awaits can't end as an unhandled
    // rejection.
    return pool
      .answer(asked, context, (then) => (leaves[url] = then))
      .then(
        ({ body }) => String(body),
        (error: Error) => error.message,
      );
  };
  const urls = () => begun.map(({ url }) => url);
  return { pool, begun, urls, ask, leaves };
}

it('starts readers for who waits, leaves one to others, and goes on when one is free', async () => {
  // This comes before the first call, for the pool sets its timers as soon as it is asked.
  vi.useFakeTimers();
  const { begun, urls, ask } = readers(3);
  const answers = ['a', 'b', 'c'].map((url) => ask(url, 1));
  void ask('other', 2);
  void ask('late', 2);
  await vi.advanceTimersByTimeAsync(10);
  // The first reader is started without delay; a further one only after calls have waited for 100
  // ms.
  expect(urls()).toEqual(['a']);
  await vi.advanceTimersByTimeAsync(1000);
  // With three readers one user may hold 3 - 1 = 2. After "a" and "b" the call "c" is passed over,
  // and "other" gets the third.
  expect(urls()).toEqual(['a', 'b', 'other']);
  begun[0].finish();
  expect(await answers[0]).toBe('a');
  // User 1 is down to one reader, so "c" may begin, and it came before "late".
  expect(urls()).toEqual(['a', 'b', 'other', 'c']);
  vi.useRealTimers();
});

it('ends a call whose asker has gone, whether it waits or runs', async () => {
  vi.useFakeTimers();
  const { urls, ask, leaves } = readers(2);
  const running = ask('running', 1);
  const waiting = ask('waiting', 1);
  void ask('next', 1);
  await vi.advanceTimersByTimeAsync(200);
  leaves['waiting']();
  leaves['running']();
  await Promise.all([running, waiting]);
  // With two readers a user may hold one, so "next" still waits: the abandoned call keeps its
  // reader for another 1000 ms.
  expect(urls()).toEqual(['running']);
  await vi.advanceTimersByTimeAsync(2000);
  // The reader of "running" has been ended by now, and a new one took "next". "waiting" had left
  // the queue and never began.
  expect(urls()).toEqual(['running', 'next']);
  vi.useRealTimers();
});

it('begins a call anew when the file that it reads is replaced', async () => {
  vi.useFakeTimers();
  const { pool, begun, urls, ask } = readers(2);
  const print = ask('print', 1);
  await vi.advanceTimersByTimeAsync(10);
  await pool.leave('one');
  await vi.advanceTimersByTimeAsync(1000);
  // The broken-off call went back into the queue and began in a second reader. Its asker still
  // holds the first promise, which `begun[1]` settles.
  expect(urls()).toEqual(['print', 'print']);
  begun[1].finish();
  expect(await print).toBe('print');
  vi.useRealTimers();
});

it('lets a reader that has grown large serve until the next one is there', async () => {
  const ended: number[] = [];
  let started = 0;
  let goOn!: () => void;
  const start = async (): Promise<Reader> => {
    const number = ++started;
    // Every reader after the first is held back until `goOn` is called, which each such start sets
    // anew.
    if (number > 1) await new Promise<void>((done) => (goOn = done));
    return {
      answer: async () => ({ statusCode: 200, headers: {}, body: [Buffer.from(`${number}`)], spent: true }),
      end: async () => void ended.push(number),
    };
  };
  const pool = new Readers(start, 2);
  const context = { user: { id: 1 }, business: { key: 'one' } } as BusinessContext;
  const ask = async () =>
    String((await pool.answer({ url: '', method: 'GET', headers: {} }, context, () => null)).body);
  // The first answer already sets off the start of reader 2. As that is held back, reader 1 takes
  // the second call too.
  expect([await ask(), await ask()]).toEqual(['1', '1']);
  goOn();
  await vi.waitFor(() => expect(ended).toEqual([1]));
  expect(await ask()).toBe('2');
  // Reader 2 was spent as well, so a third start is pending here. Closing ends the readers that
  // are there and doesn't wait for it.
  await pool.close();
});
