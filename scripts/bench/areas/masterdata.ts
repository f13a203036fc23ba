/*
 * Times the work on contacts and products: opening their editors from the lists, finding a product
 * in a select, and importing a sheet of contacts. The parts run one after another, and the import
 * comes last and deletes the contacts it has added.
 */
import { writeRows } from '../../../server/print/sheet';
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { middle, tell } from '../figures';

const rounds = 7;

export default async function (bench: Bench) {
  await openEditor(bench, 'contacts', 'app-contact-fragment');
  await openEditor(bench, 'products', 'app-product-fragment');
  await searchProducts(bench);
  await importContacts(bench);
}

async function openEditor({ open }: Bench, list: string, editor: string) {
  const page = await open(list);
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // Another row each round, so an editor isn't timed on a record that it has just shown.
    await page.locator('tbody tr').nth(round).getByRole('checkbox').first().click();
    times.push(await untilShown(page, () => page.keyboard.press('F2'), editor));
    await page.keyboard.press('F10');
  }
  tell(`opening an editor from the list of ${list}`, middle(times), 'ms', 150);
}

async function searchProducts({ open }: Bench) {
  const page = await open('quantity-barcode-labels');
  await page.locator('tbody td').nth(1).click();
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // The select waits for further letters before it asks the server.
    const asked = page.waitForRequest('**/api/product/activeList*');
    await page.locator('tbody input').fill(`مدل 1234${round}`);
    // The wait for the request was set up before the letters were filled in, so even a request
    // sent at once is noticed.
    await asked;
    // The digits are typed as Latin ones and looked for as Persian ones: round 3 types 12343 and
    // waits for ۱۲۳۴۳. The string holds seven digits, one for each of the rounds; more rounds
    // would need more digits.
    const hit = `untilShown('[role=option]', '۱۲۳۴${'۰۱۲۳۴۵۶'[round]}', performance.now())`;
    times.push(await page.evaluate<number>(hit));
  }
  tell('a select finds among 20,000 products, from the request on', middle(times), 'ms', 100);
}

async function importContacts({ call, url, data }: Bench) {
  const name = 'imported for the bench';
  const rows = Array.from({ length: 10_000 }, (_, place) => ['', `${name} ${place}`]);
  const body = new FormData();
  body.append('file', new Blob([new Uint8Array(await writeRows(['Code', 'Name'], rows, false))]));
  // The sheet is already written, so the clock covers the upload and the server's work alone.
  const from = performance.now();
  const answer = await fetch(`${url}/api/import/contacts`, { method: 'POST', headers: data.headers, body });
  if (!answer.ok) throw new Error(await answer.text());
  tell('importing 10,000 contacts', performance.now() - from, 'ms', 10_000);
  // Every imported name begins with the same words, which is how the new contacts are found again.
  const added = await call<{ data: { id: number }[] }>('contact/list', { filter: ['displayName', 'startswith', name] });
  await call(
    'contact/delete',
    added.data.map(({ id }) => id),
  );
}
