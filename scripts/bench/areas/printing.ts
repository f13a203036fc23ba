/*
 * Times printed tables, forms, exported sheets and invoices by a template, each by itself. Then a
 * table of 20,000 rows is printed while a second connection keeps asking for something small,
 * which shows how long others wait and how much memory the server takes.
 */
import { defaultTableSetting } from '../../../common/print/table-columns';
import type { Bench } from '../area';
import { connect, time } from '../calls';
import { memoryOf, tell } from '../figures';

type Ids = { data: { id: number }[] };

/** Tables, forms, sheets and designed invoices, and how long other calls wait meanwhile. */
export default async function ({ call, url, server, data }: Bench): Promise<void> {
  const first = async (path: string, take: number) => (await call<Ids>(path, { take })).data.map(({ id }) => id);
  const setting = defaultTableSetting('documentList')!;
  const tableSetting = { ...setting, columns: setting.columns.slice(0, 8) };
  // The filter is on the document's number, so the rows are as many as the name of the figure says
  // only where the numbers run from 1 without gaps.
  const upTo = (number: number) => ({ loadOptions: { filter: ['number', '<=', number] }, tableSetting });

  tell(
    'a printed table of 1,000 rows and 8 columns',
    await time(() => call('print/documentList', upTo(1000)), 8),
    'ms',
    300,
  );
  const idList = await first('document/list', 20);
  tell('a printed form', await time(() => call('print/document', { idList: idList.slice(-1) })), 'ms', 50);
  tell('a sheet of 10,000 rows', await time(() => call('export/documents', upTo(10_000)), 4), 'ms', 1000);
  const [template] = await call<Ids['data']>('formDesigner/list', { type: 'invoice' });
  const designed = { templateId: template.id, idList: await first('sales/list', 100), labels: false };
  tell('100 invoices by a template', await time(() => call('print/template', designed), 4), 'ms', 1000);

  // A connection has a single socket, so on the same one the small call would queue behind the
  // printing and measure nothing but that.
  const other = connect(url, data.headers);
  let [printing, longest, memory] = [true, 0, 0];
  const long = call('print/documentList', upTo(20_000)).finally(() => (printing = false));
  while (printing) {
    // With one round nothing is left out, as 0.375 rounds down to 0, so each wait counts.
    longest = Math.max(longest, await time(() => other.call('bank/activeList'), 1));
    memory = Math.max(memory, memoryOf(server));
  }
  await long;
  other.close();
  tell('the longest wait of another call while 20,000 rows are printed', longest, 'ms', 500);
  tell('the most memory of the server meanwhile', Math.max(memory, memoryOf(server)), 'MB', 200);
}
