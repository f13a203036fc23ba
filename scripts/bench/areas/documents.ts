/*
 * Saves a draft document with a line for each of up to 200 contacts, then goes back and forth
 * between it and the list in the browser, timing both ways. The description is what finds the
 * document in the list, so it stays in the books until the rounds are over.
 */
import { AccountType, DocumentStatus, TransactionType } from '../../../common/enums';
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { middle, tell } from '../figures';

/** From the list into a long document and back, among 1,000,000 journal lines. */
export default async function ({ call, open }: Bench): Promise<void> {
  const accounts = await call<{ id: number; accountType: AccountType }[]>('account/list');
  const account = accounts.find(({ accountType }) => accountType === AccountType.AccountsReceivable)!;
  const { data: contacts } = await call<{ data: { id: number }[] }>('contact/list', { take: 200 });
  const description = 'Two hundred lines';
  // Even places are debits and odd ones credits, all of the same amount: 200 contacts give 100 of
  // each, and both sides come to 100,000,000. An odd number of contacts would leave them unequal.
  const { id } = await call<{ id: number }>('document/save', {
    id: 0,
    dateTime: '2026-10-01T00:00:00',
    description,
    status: DocumentStatus.Draft,
    transactions: contacts.map(({ id }, place) => ({
      account: { id: account.id },
      contact: { id },
      type: place % 2 ? TransactionType.Credit : TransactionType.Debit,
      currencyAmount: 1_000_000,
    })),
  });

  const page = await open('documents');
  const [lists, documents]: number[][] = [[], []];
  for (let round = 0; round < 5; round++) {
    await page.getByRole('textbox', { name: 'شرح' }).fill(description);
    await page.getByRole('row', { name: description }).getByRole('checkbox').click();
    documents.push(await untilShown(page, () => page.keyboard.press('F2'), 'app-account-grid-cell'));
    // This starts from the document that the step before has opened, and leaves the list ready for
    // the next round.
    lists.push(await untilShown(page, () => page.keyboard.press('F10'), 'app-document-status'));
  }
  tell('the list of documents opens', middle(lists), 'ms', 100);
  tell('a document of 200 lines opens', middle(documents), 'ms', 300);
  await call('document/delete', [id]);
}
