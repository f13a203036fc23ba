/*
 * Opens one record of each listed kind in the demo year and checks its history, files and notes.
 * For each kind the first record is fetched through the API, a file and a note are added on its
 * first screen, and the counts on the buttons are then checked on all its screens. Projects come
 * up twice, as their history is on another screen than their files.
 */
import { expect, test } from '@playwright/test';
import { ReceiptType } from '../common/enums';
import { call } from './newcomer';
import { demoYear, ownWord, speak } from './session';

// What every screen of a record offers beside the record itself: who did what to it, its files and its notes.

/** The call that lists the records of a kind, and the screens of one: files and notes are added on the first. */
const records: Record<string, string[]> = {
  'contact/list': ['contact/', 'report/contact-card/'],
  'product/list': ['product/', 'report/product-card/'],
  'GET bank/list': ['bank/', 'report/bank-transactions?id='],
  'GET cash/list': ['cash/', 'report/cash-transactions?id='],
  'GET pettyCash/list': ['petty-cash/', 'report/petty-cash-transactions?id='],
  'GET warehouse/list': ['warehouse/'],
  'GET project/list': ['report/project-card/'],
  'salesman/list': ['salesman/'],
  'document/list': ['document/'],
  'documentAggregation/list': ['document-aggregation/'],
  'moneyTransfer/list': ['transfer/'],
  'receipt/list': ['receive/'],
  'payment/list': ['pay/'],
  'sales/list': ['sales/', 'sales-view/'],
  'bill/list': ['bill/', 'bill-view/'],
  'salesReturn/list': ['sales-return/', 'sales-return-view/'],
  'purchaseReturn/list': ['purchase-return/', 'purchase-return-view/'],
  'wastage/list': ['wastage/', 'wastage-view/'],
  'warehouseReceipt/list': ['warehouse-receipt/'],
  'stockTaking/list': ['stock-taking/'],
  'installment/list': ['installment-agreement/', 'installment-agreement-view/'],
  'salary/list': ['salary?id='],
};
/** Only these records of a list open on the screen. */
const filters: Record<string, unknown> = {
  'document/list': ['isManual', '=', true],
  'receipt/list': ['receiptType2', '=', ReceiptType.Receive],
  'payment/list': ['receiptType2', '=', ReceiptType.Pay],
};
/**
 * Tested against the first screen of a kind: "report/project-card/" and "salary?id=" match and
 * skip the history.
 */
const withoutHistory = /^(report|salary)/;

test('records show their history, and their files and notes on each of their screens', async ({ page }) => {
  // Twenty minutes, since all the kinds are gone through in one test.
  test.setTimeout(1_200_000);
  await speak(page, 'en');
  const year = await demoYear(page);
  const open = (path: string) => page.goto(`/app/${year}/${path}`);
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  const showHistory = async () => {
    await button('History').click();
    const dialog = page.getByRole('dialog').filter({ has: page.getByRole('heading', { name: 'History' }) });
    await expect(dialog.getByRole('article').last()).toContainText('Save');
    await page.keyboard.press('F10');
    // The dialog must be gone before the next button is pressed, as it could cover it.
    await expect(dialog).toHaveCount(0);
  };

  for (const [list, [first, ...others]] of Object.entries(records)) {
    await test.step(first, async () => {
      const options = { take: 1, filter: filters[list] ?? null };
      // "GET bank/list" becomes the path "bank/list" without a body, while "sales/list" is sent
      // with the options.
      const answer = await call(page, list.replace('GET ', ''), list.startsWith('GET') ? undefined : options, year);
      // Some lists come wrapped in `data`, others as a bare array. An empty list would fail right
      // here, so the demo year needs a record of each kind.
      const [{ id }] = answer.data ?? answer;
      await open(`${first}${id}`);
      if (!withoutHistory.test(first)) await showHistory();

      await button('Attachments').click();
      // A word of its own tells this file and note from any left by earlier runs.
      const word = ownWord();
      const file = { name: `${word}.txt`, mimeType: 'text/plain', buffer: Buffer.from(first) };
      await page.locator('#dropzone-external input').setInputFiles(file);
      await expect(button(`Show ${file.name}`)).toBeVisible();
      await page.keyboard.press('Escape');
      await button('Notes').click();
      await page.getByRole('dialog').getByRole('textbox').fill(word);
      await page.keyboard.press('F8');
      await expect(page.getByRole('dialog').getByRole('article').filter({ hasText: word })).toBeVisible();
      await page.keyboard.press('F10');
      // The empty string stands for the first screen, which is still open and isn't loaded again.
      // The others are opened anew and have to fetch their counts.
      for (const other of ['', ...others]) {
        if (other) await open(`${other}${id}`);
        // An earlier try may have left some too.
        await expect(button(/^Attachments \d/)).toBeVisible();
        await expect(button(/^Notes \d/)).toBeVisible();
      }
    });
  }
  // A project has its files and notes on its card alone.
  const [project] = await call(page, 'project/list', undefined, year);
  await open(`project/${project.id}`);
  await showHistory();
});
