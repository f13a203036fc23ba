/*
 * Fills a new warehouse by transfers from the first one listed, times a page of its inventory, and
 * then counts stock in it through the browser. The stock taking made at the start supplies the
 * products and the date of the transfers, and is later saved with 2,000 lines for countByScanner.
 * What was made is removed at the end, the warehouse last because the count and the transfers
 * belong to it.
 */
import { WarehouseReceiptType } from '../../../common/enums';
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { time } from '../calls';
import { middle, tell } from '../figures';

type Named = { id: number };

/** A warehouse of its own that holds all 20,000 products, and a count of 2,000 of them. */
export default async function (bench: Bench): Promise<void> {
  const { call } = bench;
  const [central] = await call<Named[]>('warehouse/activeList');
  const filled = await call<Named>('warehouse/save', { name: 'Filled for the bench' });
  const count = await call<Named & { dateTime: string; items: { product: Named }[] }>('stockTaking/create', {
    warehouseId: filled.id,
  });
  const lines = count.items.map(({ product }) => ({ product: { id: product.id }, quantity: 1 }));
  const transfers: number[] = [];
  // 20,000 lines go in four transfers, beginning at 0, 5,000, 10,000 and 15,000.
  for (let first = 0; first < lines.length; first += 5000) {
    const head = { dateTime: count.dateTime, receiptType: WarehouseReceiptType.Transfer };
    const transfer = {
      ...head,
      warehouse: central,
      destinationWarehouse: filled,
      items: lines.slice(first, first + 5000),
    };
    transfers.push((await call<Named>('warehouseReceipt/save', transfer)).id);
  }
  const page = { take: 20, requireTotalCount: true, sort: [{ selector: 'product.code' }] };
  tell(
    "a page of a warehouse's inventory",
    await time(() => call(`warehouse/inventoryList/${filled.id}`, page)),
    'ms',
    30,
  );

  await call('stockTaking/save', { id: count.id, notes: 'Two thousand lines', items: lines.slice(0, 2000) });
  // The first product is among the 2,000 lines just saved, so its barcode finds a line that is
  // there.
  await countByScanner(bench, count.items[0].product as Named & { barcode: string });
  // This needs a DELETE, while the calls that connect makes are a GET or a POST.
  await fetch(`${bench.url}/api/stockTaking/delete/${count.id}`, { method: 'DELETE', headers: bench.data.headers });
  await call('warehouseReceipt/delete', transfers);
  await fetch(`${bench.url}/api/warehouse/delete/${filled.id}`, { method: 'DELETE', headers: bench.data.headers });
}

async function countByScanner({ open }: Bench, { barcode }: { barcode: string }): Promise<void> {
  const page = await open('stock-takings');
  const link = page.getByRole('row', { name: 'Two thousand lines' }).getByRole('link').first();
  const openings: number[] = [];
  for (let round = 0; round < 5; round++) {
    // The first round starts on the list already; the later ones must go back to it from the
    // count.
    if (round > 0) await page.keyboard.press('F10');
    openings.push(await untilShown(page, () => link.click(), 'app-card-link'));
  }
  tell('a stock taking of 2,000 lines opens', middle(openings), 'ms', 500);

  await page.getByRole('button', { name: 'بارکد', exact: true }).click();
  await page.getByRole('dialog').locator('input:focus').waitFor();
  const scans: number[] = [];
  // One unit was transferred and one is already counted, so the difference starts at 0 and each
  // scan adds 1: the third is seen when it shows ۳.
  for (const found of '۱۲۳۴۵۶۷') {
    // The barcode is typed before the clock starts, so only what Enter sets off is measured.
    await page.keyboard.type(barcode);
    // The popup keeps the key to itself, so the time can't begin with it.
    await page.evaluate(`(window.measured = untilShown('.difference', '${found}', performance.now())), 0`);
    await page.keyboard.press('Enter');
    scans.push(await page.evaluate<number>('measured'));
  }
  tell('a scan counts in it', middle(scans), 'ms', 50);
  // Or the next page would be asked about what is not saved.
  await page.evaluate('window.onbeforeunload = null');
}
