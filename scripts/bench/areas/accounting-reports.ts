/*
 * Times the journal through server calls, and the statements and a ledger as they appear in the
 * browser. Each figure goes to `tell` with its goal in milliseconds; those from the screen are the
 * middle of five rounds, so one slow round doesn't decide them.
 */
import { join } from 'node:path';
import { Database } from '../../../server/store/database';
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { time } from '../calls';
import { middle, tell } from '../figures';

/** The account whose number of lines comes nearest. */
function accountNear(data: Bench['data'], lines: number) {
  // The file is named by what stands before the first "y" of the year: `abcy2` is found in
  // `abc.db`.
  const db = new Database(join(data.folder, 'businesses', `${data.year.split('y')[0]}.db`));
  const found = db.get<{ name: string; lines: number }>(
    `SELECT name, (SELECT count(*) FROM journalLine WHERE accountId = account.id) AS lines
     FROM account ORDER BY abs(lines - ?) LIMIT 1`,
    lines,
  )!;
  db.close();
  return found;
}

/** Statements, journal and ledger over 1,000,000 journal lines. */
export default async function ({ call, open, data }: Bench): Promise<void> {
  // The span is wide so that the dates leave no line out.
  const year = { start: '2000-01-01T00:00:00', end: '2100-01-01T00:00:00', projectId: 0 };
  for (const skip of [0, 500_000]) {
    const page = () => call('report/journal1', { ...year, loadOptions: { skip, take: 10 } });
    tell(`a page of the journal after ${skip} lines`, await time(page), 'ms', 30);
  }

  const page = await open('reports');
  const statements = {
    'trial balance': 'تراز آزمایشی',
    'balance sheet': 'ترازنامه',
    'profit and loss': 'صورت سود و زیان',
  };
  for (const [report, name] of Object.entries(statements)) {
    const times: number[] = [];
    for (let round = 0; round < 5; round++) {
      times.push(await untilShown(page, () => page.getByRole('link', { name }).click(), 'td.report-amount'));
      await page.goBack();
    }
    tell(`the ${report} is on the screen`, middle(times), 'ms', 100);
  }

  const { name, lines } = accountNear(data, 10_000);
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    // Each round opens the report afresh, and the account is found before the clock starts, so
    // only the ledger is timed.
    await open('report/ledger');
    await page.getByRole('combobox', { name: 'حساب', exact: true }).fill(name);
    const account = page.getByRole('treeitem', { name, exact: true });
    await account.waitFor();
    times.push(await untilShown(page, () => account.click(), 'td.report-amount'));
  }
  tell(`a ledger of ${lines} lines is on the screen`, middle(times), 'ms', 200);
}
