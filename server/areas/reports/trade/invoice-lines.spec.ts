/*
 * Checks that the answer and the export of purchase lines show the price as it was entered.
 */
import { expect, it } from 'vitest';
import { unpackRows } from '../../../../common/reports/packed-rows';
import { exported } from '../../../print/testing';
import { testServer } from '../../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../../invoices/testing';

it('names the price of each line, whatever rounding has made of its amount', async () => {
  const { owner } = await testServer();
  const { vendor, goods } = await addTraders(owner);
  // 0.333 of 4,567,890 is 1,521,107.37. Divided back from 1,521,107, the price would come out near
  // 4,567,888.9, so a derived price fails the test.
  const lines = [0.333, 0.35].map((quantity) => invoiceLine(goods, quantity, 4_567_890));
  await owner.post('bill/saveApproved', invoiceBody(vendor, lines));
  const asked = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0, productId: 0 };
  const rows = unpackRows<{ unitPrice: number }>(
    await owner.post('report/getInvoiceItems', { ...asked, sales: false }),
  );
  expect(rows.map(({ unitPrice }) => unitPrice)).toEqual([4_567_890, 4_567_890]);
  const [heads, ...cells] = await exported(owner, 'export/purchaseByInvoice', asked);
  // The last row holds the sums, and unit prices have none.
  expect(cells.map((row) => row[heads.indexOf('Unit price (rials)')])).toEqual([4_567_890, 4_567_890, null]);
});
