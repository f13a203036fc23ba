/*
 * Checks that amounts which people moved to other accounts in a sale's document stay there when
 * the sale is saved again, whatever became of the accounts in between. `sell` fills the shared
 * `accounts` and `sale` before each test; `move` shifts what stands on an account, `save` books
 * the sale anew and `booked` tells where its amounts are. The customer owes 1080: 1000 for the
 * service, 50 for freight and 30 for others.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { AccountType, BackupType, DetailType } from '../../common/enums';
import { addTraders, invoiceBody, invoiceLine } from '../areas/invoices/testing';
import { accountOf } from '../kinds/account';
import { type TestServer, testServer } from '../testing';
import { readLines } from './posting';

let server: TestServer;
let traders: Awaited<ReturnType<typeof addTraders>>;
beforeAll(async () => {
  server = await testServer();
  traders = await addTraders(server.owner);
});
afterAll(() => server.close());

/** Where an invoice books by itself, and two accounts of the business's own: one for a mistake, one to stay on. */
let accounts: Record<'customer' | 'freight' | 'others' | 'middle' | 'last', number>;
type Place = keyof typeof accounts;
let sale: any;

/**
 * The new accounts get the parent of the one whose lines they are to take. Their names carry the
 * id of the sale before, since the new one is not made yet, which tells them from those of earlier
 * tests.
 */
async function sell(detailType = DetailType.Nothing) {
  const { owner, db } = server;
  const [customer, freight, others] = [
    accountOf(db, AccountType.AccountsReceivable),
    accountOf(db, AccountType.FreightRevenue),
    accountOf(db, AccountType.OtherRevenue),
  ];
  const { parentId } = await owner.get(`account/get/${detailType === DetailType.Contact ? customer : others}`);
  const add = async (name: string) =>
    (await owner.post('account/save', { id: 0, name: `${name} ${sale?.id}`, parentId, detailType, entryType: 3 })).id;
  accounts = { customer, freight, others, middle: await add('By mistake'), last: await add('Packing') };
  const more = { freight: 50, others: [{ amount: 30, add: true }] };
  const items = [invoiceLine(traders.service, 1, 1000)];
  sale = await owner.post('sales/saveApproved', invoiceBody(traders.customer, items, more));
}
beforeEach(() => sell());

/** Moves all on the first account to the second, from there to the third and so on. */
async function move(...[from, to, ...others]: Place[]): Promise<void> {
  await server.owner.post('document/changeTransactionsAccount', {
    srcAccountId: accounts[from],
    srcSubAccountId: 0,
    dstAccountId: accounts[to],
    dstSubAccountId: 0,
    documentNumbers: [],
    documentReferences: [(await server.owner.get(`document/get/${sale.document.id}`)).reference],
  });
  if (others.length > 0) await move(to, ...others);
}
const save = async (more: object = { note: 'By phone' }) =>
  (sale = await server.owner.post('sales/saveApproved', { ...sale, ...more, stateMark: undefined }));
/**
 * Lines on accounts without a place, such as the 1000 for the service, are left out. A place
 * without lines gets no key, so the comparison also shows that nothing stayed behind.
 */
const booked = () => {
  const placeOf = new Map(Object.entries(accounts).map(([place, id]) => [id, place]));
  const amounts: Record<string, number> = {};
  for (const { accountId, amount } of readLines(server.db, sale.document.id)) {
    const place = placeOf.get(accountId);
    if (place) amounts[place] = (amounts[place] ?? 0) + amount;
  }
  return amounts;
};

const remove = () => server.owner.delete(`account/delete/${accounts.middle}`);

// The table is built before `beforeAll` runs, so it holds places and functions; ids are looked up
// only when a test is under way.
it.each<[string, Place[][], () => Promise<unknown>, object]>([
  ['is deleted', [['others', 'middle', 'last']], remove, { freight: 50, last: 30 }],
  [
    'is merged into another one of the invoice',
    [['others', 'middle', 'last']],
    () => server.owner.post('account/merge', { mainId: accounts.freight, accountId: accounts.middle }),
    { freight: 50, last: 30 },
  ],
  [
    'is deleted after it helped to swap two',
    [
      ['others', 'middle'],
      ['freight', 'others'],
      ['middle', 'freight'],
    ],
    remove,
    { freight: 30, others: 50 },
  ],
])('moved lines stay when the account in the middle %s', async (_, moves, change, expected) => {
  // In the swap, 30 goes from others through the middle to freight, and 50 from freight to others.
  // The save books by the first accounts again, so others must by then lead straight to freight.
  for (const places of moves) await move(...places);
  await change();
  await save();
  expect(booked()).toEqual({ customer: 1080, ...expected });
});

it.each<Place>(['last', 'customer'])(
  'what a customer owes stays on its account when the one in the middle takes no contacts any more: %s',
  async (place) => {
    await sell(DetailType.Contact);
    // To `customer`, the debt goes to the middle and back. Only where the line began and where it
    // ends may count: by the middle, which soon takes no contacts, the customer would be lost.
    await move('customer', 'middle', place);
    const middle = await server.owner.get(`account/get/${accounts.middle}`);
    await server.owner.post('account/save', { ...middle, detailType: DetailType.Nothing });
    await save();
    expect(booked()).toEqual({ [place]: 1080, freight: 50, others: 30 });
  },
);

it('moves on what a record books itself on the account to which others were moved', async () => {
  await save({ freight: 0 });
  await move('others', 'freight');
  await save({ freight: 50 });
  expect(booked()).toEqual({ customer: 1080, freight: 80 });
  // Two rows end at freight by now: that from others and that of freight to itself. Without the
  // second, the next save would put 50 back on freight and only 30 on the last.
  await move('freight', 'last');
  await save();
  expect(booked()).toEqual({ customer: 1080, last: 80 });
});

it('leads what older books moved from account to account to the last', async () => {
  const { owner, services, db } = server;
  await move('others', 'last');
  const { others, middle, last } = accounts;
  // The two rows form a chain, and without its mark in doneOnce the work that joins them runs
  // again on the restored book. Unjoined, others would lead to the middle, which is deleted before
  // the save.
  db.exec(`DELETE FROM movedLine; DELETE FROM doneOnce WHERE work LIKE '%moved lines%';
    INSERT INTO movedLine (documentId, fromId, fromDetailId, toId, toDetailId)
      VALUES (${sale.document.id}, ${others}, 0, ${middle}, 0), (${sale.document.id}, ${middle}, 0, ${last}, 0)`);
  const { businesses } = services;
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);
  server.db = businesses.open(owner.business)!;
  await remove();
  await save();
  expect(booked()).toEqual({ customer: 1080, freight: 50, last: 30 });
});
