/*
 * Times the debtors' and creditors' report in the browser, then one contact's card, one product's
 * card and ten monthly reports by direct calls. The yearly reports also supply the ids from which
 * measureCard picks its contact and its product, so they are fetched before it runs.
 */
import { InvoiceType } from '../../../common/enums';
import { unpackBalances } from '../../../common/reports/contact-balances';
import { type PackedRows, unpackRows } from '../../../common/reports/packed-rows';
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { time } from '../calls';
import { middle, tell } from '../figures';

const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
const month = { ...year, start: '2026-07-23T00:00:00', end: '2026-08-22T00:00:00' };

/** The cards and the reports of trade among 1,000,000 journal lines. */
export default async function ({ call, open }: Bench): Promise<void> {
  const times: number[] = [];
  for (let round = 0; round < 3; round++) {
    const page = await open('reports');
    times.push(
      await untilShown(
        page,
        () => page.getByRole('link', { name: 'بدهکاران و بستانکاران' }).last().click(),
        'app-report-grid .report-link',
      ),
    );
  }
  tell('the debtors and creditors are on the screen', middle(times), 'ms', 400);

  /** Among records with the most trade first, the card whose lines come nearest to a number. */
  async function measureCard(name: 'contact' | 'product', path: string, wanted: number, ids: number[]) {
    const ask = (id: number) => call<{ transactions: PackedRows | object[] }>(path, { ...year, [`${name}Id`]: id });
    const cards: { id: number; lines: number }[] = [];
    // The places run 0, 1, 3, 7, 15 and so on, so 1,000 ids cost ten calls, the last at place 511.
    // As the ids come with the most trade first, these few cover big and small cards alike.
    for (let place = 0; place < ids.length; place = place * 2 + 1)
      cards.push({ id: ids[place], lines: unpackRows((await ask(ids[place])).transactions).length });
    // With 1,000 wanted, cards of 1,800, 900 and 400 lines are 800, 100 and 600 away, so the one
    // of 900 is taken. An empty list of ids would leave nothing to destructure and throw.
    const [{ id, lines }] = cards.sort((a, b) => Math.abs(a.lines - wanted) - Math.abs(b.lines - wanted));
    tell(`a ${name}'s card with ${lines} lines`, await time(() => ask(id), 8), 'ms', 200);
  }
  const { data: contacts } = unpackBalances(await call('report/getDebtorsCreditors', year));
  await measureCard(
    'contact',
    'report/getContactCard',
    1000,
    contacts.sort((a, b) => b.debit - a.debit).map(({ contact }) => contact.id),
  );
  const products = await call<{ product: { id: number } }[]>('report/getTopSalesByProduct', {
    ...year,
    byAmount: false,
  });
  await measureCard(
    'product',
    'report/getProductCard',
    10_000,
    products.map(({ product }) => product.id),
  );

  const loadOptions = { take: 10, requireTotalCount: true };
  // One body serves all ten reports, so it carries the filters of each of them together.
  const asked = {
    ...month,
    productId: 0,
    contactId: 0,
    salesmanId: 0,
    sales: true,
    invoiceType: InvoiceType.Sales,
    userId: '',
    loadOptions,
  };
  const reads = [
    'DebtorsCreditors',
    'SalesByProduct',
    'InvoiceItems',
    'TaxReport',
    'InvoiceProfit',
    'InvoiceSummaryByContact',
    'InvoiceItemsBySalesman',
    'Inventory',
    'ProjectCard',
    'UserLog',
  ];
  for (const read of reads)
    tell(`a month of report/get${read}`, await time(() => call(`report/get${read}`, asked), 5), 'ms', 300);
}
