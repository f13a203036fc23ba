/*
 * Builds the weighted list of random operations that are tried on a bookkeeping server: master
 * data, documents, invoices, money, stock, payroll, instalments, opening and closing. A task draws
 * records and values from the `RandomWork` it is given and returns a call, made of a path, a body
 * and at times the work of another year, or null when there is nothing to ask. Some tasks send
 * requests themselves, compare what is stored before and after, and throw when the books disagree.
 * The list fills while the module loads, and later tasks look up earlier ones in it by name.
 * `found` has to run first in a new business, because most draws need contacts, products and
 * holders of money to pick from.
 */
import {
  AccountType,
  CheckStatus,
  DetailType,
  DocumentType,
  InstallmentAgreementStatus,
  InstallmentPaymentMethod,
  InvoiceStatus,
  InvoiceType,
  MainAccountType,
  ProductType,
  ReceiptTransactionType,
  ReceiptType,
  TransactionType,
  WarehouseReceiptStatus,
  WarehouseReceiptType,
} from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { invoiceKinds, invoiceTypes } from '../../common/invoice-kinds';
import { OpeningBalanceItemType as Section, sectionOf } from '../../common/opening-balance';
import { accountOf } from '../kinds/account';
import { signedAmount } from '../ledger/faults';
import { addDays } from '../ledger/periods';
import { detailKinds } from '../ledger/rules';
import { MoveKind } from '../stock/moves';
import { amountOf } from '../store/units';
import type { Body, Call, Linked, RandomWork, Task } from './random-work';

/** What can be done in a business, each with how often it is. */
export const tasks: [name: string, weight: number, task: Task][] = [];

/** Asks for something of a record; nothing where there is none. */
const on =
  (find: (work: RandomWork) => Linked | null, ask: (record: Linked, work: RandomWork) => Call): Task =>
  (work) => {
    // The search runs first, and its null is returned as it is, so the `ask` functions may take
    // `id` from the record without a check of their own.
    const record = find(work);
    return record && ask(record, work);
  };

// ------------------------------------------------------------------------------------------------ master data

const rootOf = ({ db }: RandomWork, type: number) => db.get<Linked>('SELECT id FROM category WHERE type = ?', type);
/**
 * Shared by banks, cash desks and petty cash. Each gets a currency of its own draw, so a later
 * search for a holder in one currency can find none.
 */
const holder = (work: RandomWork): Body => ({ name: work.name(), currency: work.money().currency });

/**
 * The key is at once the path prefix and the kind given to `work.some`, so it has to fit both. The
 * values are functions, so that each save draws new values. The order counts too: `found` walks
 * the entries as they stand, and a salesman picks a contact that must have been saved by then.
 */
const masterData: Record<string, (work: RandomWork) => Body> = {
  contact: (work) => ({
    displayName: work.name(),
    category: rootOf(work, 3),
    contactCredit: work.random.one([0, 0, 5000]),
  }),
  product: (work) => {
    // Drawn once and kept, because two fields hang on it: a service gets the category root of type
    // 2, goods get that of type 1. Two separate draws could pair a service with the root for
    // goods.
    const isService = work.random.chance(20);
    return {
      name: work.name(),
      productType: isService ? ProductType.Service : ProductType.Product,
      category: rootOf(work, isService ? 2 : 1),
      purchaseCost: work.amount(),
      trackQuantity: work.random.chance(90),
      mainUnit: 'box',
      subUnit: 'piece',
      conversionFactor: work.random.one([12, 3, 1, 1000]),
    };
  },
  bank: holder,
  cash: holder,
  pettyCash: holder,
  project: (work) => ({ title: work.name() }),
  warehouse: (work) => ({ name: work.name(), isDefault: work.random.chance(30) }),
  // A salesman refers to a contact and to an expense account, which is why the entry stands after
  // the contacts.
  salesman: (work) => ({
    name: work.name(),
    salesPercent: work.random.one([0, 5, 33.3]),
    excludeDiscount: work.random.chance(50),
    excludeAdditionDeduction: work.random.chance(50),
    addJournalRecord: work.random.chance(70),
    contact: work.some('contact'),
    expenseAccount: { id: accountOf(work.db, AccountType.FreightExpense) },
  }),
};

/** What a business needs before anything else can be done in it. */
export async function found(work: RandomWork): Promise<void> {
  // Eight kinds with four records each make 32 requests, sent in the order of the keys.
  for (const [kind, body] of Object.entries(masterData)) {
    // Each save is awaited before the next body is made, so a body can refer to what was saved
    // just before it.
    for (let count = 0; count < 4; count++) await work.send([`${kind}/save`, body(work)]);
  }
  // One contact holds the full 100 percent. This comes after the loop because it needs a stored
  // contact.
  await work.send(['shareHolder/save', [{ contact: work.some('contact'), sharePercent: 100 }]]);
}

// Adds one save task per kind, so master data has eight of them with a weight of 5.6 together.
// `work.edited` gets the path to read from, a stored record that may be missing, and the newly
// drawn body.
for (const [kind, body] of Object.entries(masterData)) {
  tasks.push([
    `save ${kind}`,
    0.7,
    async (work) => [`${kind}/save`, await work.edited(`${kind}/get`, work.some(kind), body(work))],
  ]);
}

/**
 * The parent is any stored account, and the assertion on it relies on a business having accounts
 * before this runs.
 */
const account = (work: RandomWork) => ({
  name: work.name(),
  parentId: work.some('account')!.id,
  detailType: work.random.one([DetailType.Nothing, DetailType.Contact, DetailType.Product, DetailType.Account]),
});
tasks.push(
  [
    'delete master data',
    2,
    (work) => {
      // The kind is drawn before the record. When the business has none left of that kind, the
      // task gives null and nothing is sent.
      const kind = work.random.one(Object.keys(masterData));
      const record = work.some(kind);
      return record && [`${kind}/delete/${record.id}`];
    },
  ],
  [
    'merge contacts',
    0.5,
    on(
      (work) => work.some('contact'),
      ({ id }, work) => ['contact/merge', { mainContactId: id, contactsId: [work.some('contact')!.id] }],
    ),
  ],
  [
    'save account',
    1,
    async (work) => {
      // The zero id stands before the spread, so it counts only where the edited body has no id:
      // that asks for a new account, while a body that was read from the server keeps its own.
      const body = await work.edited('account/get', work.some('account'), account(work));
      return ['account/save', { id: 0, ...body }];
    },
  ],
  [
    'merge accounts',
    1,
    on(
      (work) => work.some('account', 'accountType = 0'),
      ({ id }, work) => {
        // The account to merge into must take the same kind of detail, or the details on the moved
        // lines would not fit it. The search does not leave out the account itself, and when
        // nothing matches the fallback is its own id, so an account may be asked to merge into
        // itself.
        const alike = `entryType > 0 AND detailType = (SELECT detailType FROM account WHERE id = ${id})`;
        return ['account/merge', { mainId: work.some('account', alike)?.id ?? id, accountId: id }];
      },
    ),
  ],
  [
    'delete account',
    1,
    on(
      (work) => work.some('account', 'accountType = 0'),
      ({ id }) => [`account/delete/${id}`],
    ),
  ],
  [
    'share holders',
    0.5,
    (work) => {
      // The two are drawn separately and may be the same contact. The shares are fixed, and 66.67
      // and 33.33 add up to 100.
      const [contact, other] = [work.some('contact'), work.some('contact')];
      return [
        'shareHolder/save',
        [
          { contact, sharePercent: 66.67 },
          { contact: other, sharePercent: 33.33 },
        ],
      ];
    },
  ],
);

// ------------------------------------------------------------------------------------------------ documents

const lines = (work: RandomWork) => {
  // Currency, rate and amount are drawn once for the pair, so that debit and credit agree: 100 at
  // a rate of 5 gives 500 on both sides. Account and project are drawn for each side separately.
  const { currency, currencyRate } = work.money();
  const currencyAmount = work.amount();
  return [TransactionType.Debit, TransactionType.Credit].map((type) => ({
    ...work.account(),
    type,
    currency,
    currencyAmount,
    amount: currencyAmount * currencyRate,
    project: work.perhaps(work.some('project')),
  }));
};
/** Moves what is booked on an account to another, mostly to one that takes the same details. */
function movedLines(work: RandomWork) {
  // `years[0]` is the year that the tasks work in. `tidy` and `closing` read the same entry.
  const year = work.years[0].number;
  // Each row is one place, an account with a detail, and `numbers` holds as JSON the numbers of
  // the documents that book there. The fixed order matters: without it the same random draw could
  // pick another place from the same data.
  const places = work.db.all<{ accountId: number; detailId: number; detailType: DetailType; numbers: string }>(
    `SELECT accountId, detailId, detailType, json_group_array(DISTINCT number) AS numbers
     FROM journalLine JOIN account ON account.id = accountId JOIN document ON document.id = documentId
     WHERE year = ? GROUP BY 1, 2 ORDER BY 1, 2`,
    year,
  );
  // Nothing is booked in the year yet, so there is nothing to move.
  if (places.length === 0) return null;
  const { accountId, detailId, detailType, numbers } = work.random.one(places);
  // Wrapped in an object with the single key `account`, so that it can be taken apart in the same
  // way as the result of `work.account()`.
  const alike = { account: work.some('account', `entryType > 0 AND detailType = ${detailType}`) };
  const { account, ...details } = work.random.chance(80) ? alike : work.account();
  // The member that holds the detail has a different name for each kind of account, so it is taken
  // by position. An account from `alike` brings no such member, and its sub-account becomes 0.
  const [detail] = Object.values(details) as (Linked | null)[];
  // The numbers belong to the chosen place, so each document that is named has a line there. A
  // request names either the whole list or a single one of them.
  const all = JSON.parse(numbers) as number[];
  return {
    srcAccountId: accountId,
    srcSubAccountId: work.perhaps(detailId) ?? 0,
    dstAccountId: (account as Linked).id,
    dstSubAccountId: detail?.id ?? 0,
    documentNumbers: work.random.chance(30) ? all : [work.random.one(all)],
    documentReferences: [],
  };
}
/**
 * Makes both tasks. Locking takes a few drawn documents, while unlocking takes each document of
 * the year, so one unlock lifts whatever earlier locks have gathered.
 */
const lock =
  (locked: boolean): Task =>
  (work) => {
    // Three draws, where one that finds nothing adds nothing. The list therefore has between zero
    // and three ids, and the same id may be in it twice.
    const ids = [1, 2, 3].flatMap(() => work.booked('document') ?? []).map(({ id }) => id);
    const all = work.db.all<Linked>('SELECT id FROM document WHERE year = ?', work.years[0].number);
    return ['document/changeLockStatus', { idList: locked ? ids : all.map(({ id }) => id), locked }];
  };

tasks.push(
  [
    'save document',
    6,
    async (work) => {
      // One or two pairs from `lines`. As each pair is balanced in itself, the document is too,
      // however many pairs it has. A second pair that was not drawn comes as null and is replaced
      // by an empty list.
      const fresh = {
        dateTime: work.day(),
        status: work.random.whole(0, 1),
        project: work.perhaps(work.some('project')),
        transactions: [...lines(work), ...(work.perhaps(lines(work)) ?? [])],
      };
      // Edits are kept to documents marked `isManual`. The delete task below has no such condition
      // and asks for any booked document.
      const body = await work.edited('document/get', work.booked('document', 'isManual'), fresh);
      return ['document/save', { id: 0, ...body }];
    },
  ],
  [
    'delete document',
    2,
    on(
      (work) => work.booked('document'),
      ({ id }) => ['document/delete', [id]],
    ),
  ],
  [
    'move lines',
    3,
    (work) => {
      // A null from `movedLines` is passed on, and the task then sends nothing.
      const moved = movedLines(work);
      return moved && ['document/changeTransactionsAccount', moved];
    },
  ],
  ['sort documents', 0.3, () => ['document/sortDocuments', {}]],
  ['lock documents', 0.3, lock(true)],
  ['unlock documents', 0.7, lock(false)],
);

// ------------------------------------------------------------------------------------------------ invoices

const invoiceLine = (work: RandomWork) => ({
  product: work.some('product'),
  quantity: work.quantity(),
  unit: work.random.one(['', 'box', 'piece']),
  unitPrice: work.amount(),
  discount: work.random.one([0, 0, 0, 1, 0.5]),
  tax: work.random.one([0, 0, 9]),
  project: work.perhaps(work.some('project'), 10),
  serialNumbers: work.random.chance(5) ? [work.random.one(['A', 'B', 'C'])] : [],
});
/**
 * One record stands twice among the lengths, so single lines are the most frequent. The list is
 * never empty.
 */
const several = <T>(work: RandomWork, make: (work: RandomWork) => T): T[] =>
  Array.from({ length: work.random.one([1, 1, 2, 3]) }, () => make(work));

// Adds a save and a delete task for each type of invoice. `area` is the path prefix of the type
// and `ofType` the condition that keeps searches to it. Sales and bills are saved more often, with
// a weight of 8 against 3.
for (const type of invoiceTypes) {
  const { area } = invoiceKinds[type];
  const ofType = `invoiceType = ${type}`;
  tasks.push(
    [
      `save ${area}`,
      type === InvoiceType.Sales || type === InvoiceType.Bill ? 8 : 3,
      async (work) => {
        // Optional parts such as freight, other costs, salesman and project are drawn
        // independently of each other, so that their combinations turn up as well.
        const fresh = {
          dateTime: work.day(),
          contact: work.some('contact'),
          note: 'Broken',
          ...work.money(),
          items: several(work, invoiceLine),
          freight: work.random.one([0, 0, 10]),
          freightContact: work.perhaps(work.some('contact')),
          others: work.random.chance(20) ? [{ title: 'Other', amount: 7, add: work.random.chance(50) }] : [],
          salesman: work.perhaps(work.some('salesman')),
          salesmanPercent: 3,
          project: work.perhaps(work.some('project')),
        };
        const body = await work.edited(`${area}/get`, work.booked('invoice', ofType), fresh);
        // Wastage goes to `saveApproved` each time, as the first test settles the choice before
        // chance is asked. The other types go to `saveDraft` in about one of five saves.
        return [`${area}/save${type === InvoiceType.Wastage || work.random.chance(80) ? 'Approved' : 'Draft'}`, body];
      },
    ],
    [
      `delete ${area}`,
      1.5,
      on(
        (work) => work.booked('invoice', ofType),
        ({ id }) => [`${area}/delete`, [id]],
      ),
    ],
  );
}
/**
 * A piece of SQL that is joined into the conditions below. It names `status` without a table, so
 * it fits searches in which just one table has that column.
 */
const approved = `status = ${InvoiceStatus.Approved}`;
const typeOf = (work: RandomWork, { id }: Linked) =>
  work.db.get<{ invoiceType: InvoiceType }>('SELECT invoiceType FROM invoice WHERE id = ?', id)!.invoiceType;

/** Reads an invoice of any year. */
async function invoiceIn(work: RandomWork, row: Linked): Promise<Record<string, any> | null> {
  // Each type of invoice is read from a path of its own, so the type is looked up first. The row
  // must exist, since `typeOf` takes its result for granted.
  const { area } = invoiceKinds[typeOf(work, row)];
  // Sent through the work of the invoice's own year, because `work.some` may have found it in an
  // earlier one. An answer other than 200 becomes null, and the callers then give up their task.
  const { statusCode, body } = await work.inYearOf('invoice', row).send('GET', `${area}/get/${row.id}`);
  return statusCode === 200 ? JSON.parse(body) : null;
}

/** A line with another quantity, perhaps in the product's other unit, at the price that it had. */
function partOf(work: RandomWork, line: any): Body {
  // A part of 1 leaves the quantity alone, the fractions give partial returns, and 1/3 leads to
  // quantities that decimals can't hold exactly. A part of 2 asks for more than the invoice had.
  const part = work.random.one([1, 1, 1 / 2, 1 / 3, 2]);
  // How many of the other unit make up one of the line's unit: `subFactor` for a line in boxes, or
  // 1/12 for a line in pieces whose `unitFactor` is 12.
  const other = line.unit === 'piece' ? 1 / line.unitFactor : line.subFactor;
  // A missing or zero `subFactor` fails this test, so the line stays in its own unit and the price
  // is not divided by it.
  const inOther = other > 0 && work.random.chance(30);
  // Quantity is multiplied and price divided by the same number, which keeps the value: 2 boxes at
  // 120 with a `subFactor` of 12 become 24 pieces at 10, still 240. Discount and tax belong to the
  // whole line, so they follow `part` but not the unit.
  return {
    ...line,
    unit: inOther ? (line.unit === 'piece' ? 'box' : 'piece') : line.unit,
    quantity: line.quantity * part * (inOther ? other : 1),
    unitPrice: line.unitPrice / (inOther ? other : 1),
    discount: line.discount * part,
    tax: line.tax * part,
    serialNumbers: work.random.chance(80) ? line.serialNumbers : [],
  };
}

/** What an invoice and its return have together left on accounts, but for those of the goods. */
const leftBy = ({ db }: RandomWork, ...records: Linked[]) =>
  db.all(
    `SELECT accountId, detailId, sum(${signedAmount}) AS units FROM journalLine AS line
       JOIN account ON account.id = accountId JOIN document ON document.id = documentId
     WHERE sourceId IN (${records.map(({ id }) => id).join()}) AND detailType <> ${DetailType.Product}
     GROUP BY 1, 2 HAVING units <> 0`,
  );

// Adds three tasks for each type of return. `returnOf` is the type of invoice that it takes back,
// and `source` is the path prefix of that type.
for (const type of [InvoiceType.SalesReturn, InvoiceType.PurchaseReturn]) {
  const { area, returnOf } = invoiceKinds[type];
  const source = invoiceKinds[returnOf!].area;
  tasks.push(
    [
      `${area} of an invoice`,
      4,
      async (work) => {
        // Searches with `work.some`, so the invoice may be of an earlier year, while the return
        // itself is saved in the current one.
        const traded = work.some('invoice', `invoiceType = ${returnOf} AND ${approved}`);
        const stored = traded && (await invoiceIn(work, traded));
        if (!stored) return null;
        // Takes out what must not be carried over unchanged: the invoice's number becomes the
        // reference of the return, and `stateMark`, which was read with the stored invoice, is
        // dropped because the return is a new record.
        const { number: reference, currency, contact, stateMark: _, ...taken } = stored;
        // In the currency of the invoice and with its contact, but with an amount drawn freely, so
        // the payment need not match what the return is worth.
        const payment = { dateTime: work.day(), transactions: [paidBy(work, currency, work.amount(), contact)] };
        const own = { id: 0, number: '', dateTime: work.day(), dueDate: null, payment: work.perhaps(payment) };
        const items = stored['items'].map((line: object) => partOf(work, line));
        // Sometimes the first line alone comes back, which leaves the other lines of the invoice
        // without a return.
        const lines = work.random.chance(70) ? items : items.slice(0, 1);
        // The order of the spreads counts. `taken` comes first, so that the zero id and the new
        // date in `own` replace those of the invoice; the other way round, the request would carry
        // the id of the invoice that is being returned.
        const body = { ...taken, currency, contact, ...own, returnOf: traded.id, reference, items: lines };
        return [`${area}/save${work.random.chance(90) ? 'Approved' : 'Draft'}`, body];
      },
    ],
    [
      `${area} of all`,
      2,
      async (work) => {
        // Returned goods have accounts of their own, wherever those that were sold have been moved.
        const goodsMoved = `documentId IN (SELECT documentId FROM movedLine JOIN account ON account.id = fromId
          WHERE detailType = ${DetailType.Product})`;
        // The test `returnOf > 0` keeps NULL out of the inner list. In SQL, `NOT IN` over a list
        // that has a NULL is true for no row, so without it no invoice would be found. Invoices
        // that already have a return are left out because a second, full one would not bring the
        // accounts to nothing.
        const isFirst = `id NOT IN (SELECT returnOf FROM invoice WHERE returnOf > 0) AND NOT ${goodsMoved}`;
        const traded = work.some('invoice', `invoiceType = ${returnOf} AND ${approved} AND ${isFirst}`);
        const stored = traded && (await invoiceIn(work, traded));
        if (!stored) return null;
        // Unlike the task above, the lines stay in `taken` untouched, so the return has exactly
        // the quantities, units and prices of the invoice.
        const { stateMark: _, number: reference, ...taken } = stored;
        const own = { id: 0, number: '', dateTime: work.day(), dueDate: null, returnOf: traded.id, reference };
        // Sent here and not handed back as a call, because the check below needs the id in the
        // answer. A refused return proves nothing, so the task ends quietly.
        const answer = await work.send([`${area}/saveApproved`, { ...taken, ...own }]);
        if (answer.statusCode !== 200) return null;
        // The signed amounts of both records are added up for each account and detail. A contact
        // booked with 500 by the invoice and with -500 by the return sums to 0 and drops out, so
        // any row that remains is a difference and raises the error.
        const left = leftBy(work, traded, JSON.parse(answer.body));
        if (left.length > 0) throw new Error(`all of invoice ${traded.id} came back, but not ${JSON.stringify(left)}`);
        return null;
      },
    ],
    [
      `correct a returned ${source}`,
      1,
      async (work) => {
        // Counts only returns that are approved themselves. A draft that names the invoice does
        // not make it a returned one.
        const returned = `id IN (SELECT returnOf FROM invoice WHERE ${approved})`;
        const traded = work.booked('invoice', `invoiceType = ${returnOf} AND ${returned}`);
        const stored = traded && (await invoiceIn(work, traded));
        if (!stored) return null;
        const items = stored['items'].map((line: object) => partOf(work, line));
        // The stored id and `stateMark` stay in the body, so this changes the invoice itself. The
        // new quantity may be smaller than what has come back already; the task sends it all the
        // same and leaves the answer to the server.
        return [`${source}/saveApproved`, { ...stored, items }];
      },
    ],
  );
}

tasks.push([
  'correct what was moved',
  2,
  async (work) => {
    // What small amounts were rounded to nothing had no place yet.
    const isSmall = 'EXISTS (SELECT 1 FROM "invoice.items" WHERE ownerId = invoice.id AND homeAmount < 100)';
    const isMoved = 'documentId IN (SELECT documentId FROM movedLine)';
    // All three conditions must hold: approved, with lines that were moved to another account, and
    // without a line whose `homeAmount` is under 100.
    const row = work.booked('invoice', `${approved} AND ${isMoved} AND NOT ${isSmall}`);
    const stored = row && (await invoiceIn(work, row));
    if (!stored) return null;
    // A function, as it is read once before and once after the save. It lists accounts and details
    // without amounts, because the amounts are meant to change. The fixed order lets the two
    // results be compared as text.
    const places = () =>
      JSON.stringify(
        work.db.all(
          'SELECT DISTINCT accountId, detailId FROM journalLine WHERE documentId = ? AND moveId = 0 AND amount > 0 ORDER BY 1, 2',
          stored['document'].id,
        ),
      );
    // Must be read before the save below, which may book the document anew.
    const before = places();
    // Quantity, discount and tax are doubled together, so a line keeps its proportions: 3 at 100
    // with 10 off become 6 at 100 with 20 off. The amounts grow while the accounts they stand on
    // should stay.
    const items = stored['items'].map((line: any) => {
      const { quantity, discount, tax } = line;
      return { ...line, quantity: quantity * 2, discount: discount * 2, tax: tax * 2 };
    });
    const { statusCode } = await work.send([
      `${invoiceKinds[typeOf(work, row)].area}/saveApproved`,
      { ...stored, items },
    ]);
    // Tested only after a save that was accepted. A moved line that falls back to its former
    // account shows up here as a different list of places.
    if (statusCode === 200 && places() !== before) throw new Error(`moved lines went from ${before} to ${places()}`);
    return null;
  },
]);
tasks.push([
  'mark as paid',
  1,
  on(
    (work) => work.some('invoice', `${approved} AND invoiceType <> ${InvoiceType.Wastage}`),
    (row, work) => {
      // The path and the name of its flag are drawn as a pair, since each path reads a flag of its
      // own. Payment stands twice and so comes up more often.
      const [name, mark] = work.random.one([
        ['changePaidStatus', 'paid'],
        ['changePaidStatus', 'paid'],
        ['changeReturnStatus', 'returned'],
      ]);
      const { area } = invoiceKinds[typeOf(work, row)];
      // The flag's name is computed, so a body looks like `{ idList: [7], returned: true }`. Its
      // value is drawn too, so marks are also taken away again.
      const marked = { idList: [row.id], [mark]: work.random.chance(50) };
      // The third element has the call sent in the year of the invoice, which need not be the
      // current one.
      return [`${area}/${name}`, marked, work.inYearOf('invoice', row)];
    },
  ),
]);

// ------------------------------------------------------------------------------------------------ treasury

const { Cash, PettyCash, Bank, Check, SpendCheck, Contact, Account } = ReceiptTransactionType;
/**
 * Checks that were received and have not been moved on since: the condition for one that can be
 * spent.
 */
const inHand = `status = ${CheckStatus.Normal} AND NOT paidCheck`;

/** A way in which money moved, with its amount. */
function transaction(work: RandomWork, isPayment: boolean) {
  // Banks and checks stand twice in the list, so they come up more often than the other ways.
  const type = work.random.one([Cash, PettyCash, Bank, Bank, Check, Check, SpendCheck, Contact, Account]);
  const amount = work.amount();
  const face = { number: String(work.random.whole(1, 99)), date: work.day(), amount };
  // A check that is paid out names the bank it is drawn on, one that is received names the contact
  // who gave it.
  const party = isPayment ? { payBank: work.some('bank') } : { payer: work.some('contact') };
  const spent = work.booked('check', inHand) as (Linked & { amount: number }) | null;
  // Needs both the type and a check in hand, so the check is looked up beforehand, whatever the
  // type is.
  if (type === SpendCheck && spent) {
    // A check is spent as a whole, so its stored amount replaces the one drawn above. The caller
    // adds these amounts up for its items, and the drawn one would make the two sides differ.
    const { amount } = work.db.get<{ amount: number }>('SELECT amount FROM "check" WHERE id = ?', spent.id)!;
    return { type, check: spent, amount };
  }
  // Holders of each kind are sent along whatever the type is. For an account, the members of
  // `work.account()` are spread after them and replace those of the same name. A zero id in
  // `check` asks for a new check.
  return {
    type,
    amount,
    transactionFee: work.random.one([0, 0, 3]),
    cash: work.some('cash'),
    pettyCash: work.some('pettyCash'),
    bank: work.some('bank'),
    contact: work.some('contact'),
    ...(type === Account ? work.account() : {}),
    ...(type === Check && { check: { id: 0, ...face, ...party } }),
  };
}

/**
 * What sets receipts and payments apart: path, flag, the type whose items name contacts, the type
 * whose items name accounts, and the invoices that can be settled. `pay a whole balance` reads the
 * rows by position, so receipts must stay first.
 */
const sides = [
  ['receipt', false, ReceiptType.Receive, ReceiptType.Revenue, [InvoiceType.Sales, InvoiceType.PurchaseReturn]],
  ['payment', true, ReceiptType.Pay, ReceiptType.Expense, [InvoiceType.Bill, InvoiceType.SalesReturn]],
] as const;
for (const [area, isPayment, ofContacts, ofAccounts, invoices] of sides) {
  // The flag is turned into 0 or 1, the form in which the SQL condition compares it.
  const stored = (work: RandomWork) => work.booked('receipt', `isPayment = ${Number(isPayment)}`);
  tasks.push(
    [
      `save ${area}`,
      8,
      async (work) => {
        const transactions = several(work, () => transaction(work, isPayment));
        // Uses the amounts that the transactions ended up with, including those taken over from
        // spent checks.
        const total = transactions.reduce((sum, { amount }) => sum + amount, 0);
        // Either the whole total goes to one item, or about a third goes to the first and the rest
        // to a second.
        const first = work.random.one([total, total, Math.floor(total / 3)]);
        const receiptType2 = work.random.one([ofContacts, ofContacts, ofAccounts, ReceiptType.Unknown]);
        // The type decides what an item names. The one for contacts gets a contact, and the
        // others, `Unknown` included, get an account with its detail.
        const item = (amount: number) =>
          receiptType2 === ofContacts ? { contact: work.some('contact'), amount } : { ...work.account(), amount };
        const invoice = work.booked(
          'invoice',
          `status = ${InvoiceStatus.Approved} AND invoiceType IN (${invoices.join()})`,
        );
        // Items add up to the transactions in either case: a total of 100 gives one item of 100,
        // or one of 33 and one of 67.
        const fresh = {
          dateTime: work.day(),
          ...work.money(),
          project: work.perhaps(work.some('project')),
          transactions,
          receiptType2,
          items: [first, ...(first < total ? [total - first] : [])].map(item),
          invoice: work.perhaps(invoice),
        };
        // These fields depend on each other and are named to `work.edited` as a group. Items must
        // add up to the transactions, and `receiptType2` says whether they hold contacts or
        // accounts, so new items beside old transactions would not fit.
        const together = ['transactions', 'items', 'receiptType2', 'invoice'];
        return [`${area}/save`, await work.edited(`${area}/get`, stored(work), fresh, together)];
      },
    ],
    [`delete ${area}`, 2, on(stored, ({ id }) => [`${area}/delete`, [id]])],
  );
}

tasks.push([
  'pay a whole balance',
  3,
  (work) => {
    // Takes the rows of `recordBalance` with `accountId = 0` and joins them to contacts by id.
    // Sorting by id lets the same draw find the same contact again.
    const owing = work.db.all<Linked & { balance: number }>(
      `SELECT id, balance FROM contact JOIN recordBalance ON detailId = id AND accountId = 0
       WHERE year = ? AND balance <> 0 ORDER BY id`,
      work.years[0].number,
    );
    if (owing.length === 0) return null;
    const { currency } = work.business;
    const { id, balance } = work.random.one(owing);
    // A positive balance is received and a negative one is paid out. The two commas skip the flag,
    // and the type taken is the one whose items name contacts.
    const [area, , receiptType2] = sides[balance > 0 ? 0 : 1];
    // The balance is stored in units, and `amountOf` turns it into an amount of the currency. The
    // sign is dropped because the choice between receipt and payment already expresses it.
    const amount = amountOf(Math.abs(balance), currency);
    const transactions = [{ type: Cash, cash: work.some('cash', `currency = '${currency}'`), amount }];
    return [
      `${area}/save`,
      { dateTime: work.day(), currency, receiptType2, items: [{ contact: { id }, amount }], transactions },
    ];
  },
]);

/** Money in a currency, from hand to hand or out of what stands on somebody's account. */
function paidBy(work: RandomWork, currency: string, amount: number, contact: unknown) {
  // Cash and banks are limited to the given currency, so that the amount can be used as it is.
  // Where there is no such holder, the transaction carries null.
  const ofCurrency = `currency = '${currency}'`;
  return work.random.one([
    { type: Cash, amount, cash: work.some('cash', ofCurrency) },
    { type: Bank, amount, bank: work.some('bank', ofCurrency) },
    { type: Contact, amount, contact },
  ]);
}

tasks.push([
  'pay an invoice',
  5,
  async (work) => {
    // Any year will do, and `remaining` may have either sign, so invoices that were paid too much
    // are found as well.
    const row = work.some('invoice', `${approved} AND remaining <> 0`);
    if (!row) return null;
    const { area: source, isPayment } = invoiceKinds[typeOf(work, row)];
    const stored = await invoiceIn(work, row);
    if (!stored) return null;
    const { contact, currency, currencyRate, toPay, remaining } = stored;
    // Mostly the full `toPay`, at times what remains or half. On an invoice that is partly paid,
    // the full sum goes beyond what is left.
    const amount = work.random.one([toPay, toPay, toPay, remaining, toPay / 2]);
    const area = isPayment ? 'payment' : 'receipt';
    const money = {
      dateTime: work.day(),
      currency,
      currencyRate,
      transactions: [paidBy(work, currency, amount, contact)],
    };
    // The lookup by id serves as a test: it finds the invoice only if it is among the booked
    // records of the current year, and then the receipt can name it directly.
    if (work.booked('invoice', `id = ${row.id}`)) return [`${area}/save`, { ...money, invoice: row }];
    // No receipt names an invoice of a closed year: it stands on the contact's account, and may settle the invoice.
    const receiptType2 = isPayment ? ReceiptType.Pay : ReceiptType.Receive;
    // Has to be sent first, since the mark below needs the id of the stored receipt.
    const paid = await work.send([`${area}/save`, { ...money, receiptType2, items: [{ contact, amount }] }]);
    if (paid.statusCode !== 200) return null;
    const settled = { idList: [row.id], paid: true, receiptId: JSON.parse(paid.body).id };
    // The receipt was saved in the current year, but the mark goes to the year of the invoice. In
    // the remaining draws `perhaps` gives null, and the payment stays on the contact's account
    // without settling the invoice.
    return work.perhaps([`${source}/changePaidStatus`, settled, work.inYearOf('invoice', row)], 70);
  },
]);

// Received checks have four steps and paid ones two, as a check of one's own is not deposited. The
// step is drawn without a look at the state of the check, so a request may well ask for a step
// that does not follow from it.
for (const [area, paidCheck, steps] of [
  ['receivedCheck', 0, ['deposit', 'clear', 'clearDeposit', 'refund']],
  ['paidCheck', 1, ['clear', 'refund']],
] as const) {
  const stored = (work: RandomWork) => work.booked('check', `paidCheck = ${paidCheck}`);
  tasks.push(
    [
      `${area} step`,
      5,
      on(stored, ({ id }, work) => [
        `${area}/${work.random.one<string>(steps)}`,
        {
          checkId: id,
          dateTime: work.day(),
          bank: work.perhaps(work.some('bank'), 90),
          currencyRate: work.money().currencyRate,
          contactId: work.perhaps(work.some('contact'), 80)?.id ?? 0,
          accountId: (work.perhaps(work.account()['account'], 20) as Linked | null)?.id ?? 0,
          bankFee: work.random.one([0, 2]),
        },
      ]),
    ],
    [`${area} back`, 2, on(stored, ({ id }) => [`${area}/deleteDocuments/${id}`])],
    [`delete ${area}`, 0.5, on(stored, ({ id }) => [`${area}/delete/${id}`])],
  );
}

/**
 * Builds one half of a transfer with field names made from the side, such as `fromBank` or
 * `toCurrencyRate`.
 */
const transferSide = (work: RandomWork, side: 'from' | 'to') => {
  const kind = work.random.one(['Bank', 'Cash', 'PettyCash']);
  // The three holders are set to null first and the chosen one is written over them, so just one
  // can be filled and the order of these lines matters. For `PettyCash` on the `from` side,
  // `fromPettyCash` gets a record of the kind `pettyCash`.
  return {
    [`${side}Bank`]: null,
    [`${side}Cash`]: null,
    [`${side}PettyCash`]: null,
    [`${side}${kind}`]: work.some(kind[0].toLowerCase() + kind.slice(1)),
    [`${side}CurrencyRate`]: work.money().currencyRate,
    [`${side}TransactionFee`]: work.random.one([0, 0, 1]),
  };
};
tasks.push(
  [
    'save transfer',
    4,
    async (work) => {
      const fromAmount = work.amount();
      // Usually the same number arrives as was sent. Otherwise the second amount is drawn anew and
      // has no relation to the first.
      const toAmount = work.random.chance(70) ? fromAmount : work.amount();
      const fresh = { ...transferSide(work, 'from'), ...transferSide(work, 'to'), fromAmount, toAmount };
      const stored = work.booked('moneyTransfer');
      const body = { dateTime: work.day(), ...fresh };
      // Everything but the date is named as a group, because holders, rates and amounts of a
      // transfer describe one movement and can't be mixed with those of another.
      return ['moneyTransfer/save', await work.edited('moneyTransfer/get', stored, body, Object.keys(fresh))];
    },
  ],
  [
    'delete transfer',
    1,
    on(
      (work) => work.booked('moneyTransfer'),
      ({ id }) => ['moneyTransfer/delete', [id]],
    ),
  ],
);

// ------------------------------------------------------------------------------------------------ warehouses

const goods = (work: RandomWork) => ({ product: work.some('product'), quantity: work.quantity(), unitPrice: 1 });
tasks.push(
  [
    'save warehouse receipt',
    6,
    async (work) => {
      const invoice = work.booked('invoice', `status = ${InvoiceStatus.Approved}`);
      const warehouse = work.some('warehouse');
      // Chance is asked last, once both records are known to exist. In the other cases the task
      // goes on to a transfer between warehouses.
      if (invoice && warehouse && work.random.chance(50)) {
        const { invoiceType } = work.db.get<{ invoiceType: InvoiceType }>(
          'SELECT invoiceType FROM invoice WHERE id = ?',
          invoice.id,
        )!;
        const asked = { invoiceId: invoice.id, invoiceType, deleteOldReceipts: work.random.chance(30) };
        // The answer to this request is the body that is saved next, so the lines come from the
        // server and not from a draw.
        const created = await work.send(['warehouseReceipt/create', { warehouseId: warehouse.id, ...asked }]);
        if (created.statusCode !== 200) return null;
        const body = JSON.parse(created.body);
        // Halves the first line at times, which gives a receipt for part of the invoice.
        if (work.random.chance(30)) body.items[0].quantity /= 2;
        return ['warehouseReceipt/save', body];
      }
      // The two warehouses are drawn separately, so goods may be sent to the warehouse that they
      // are already in.
      const fresh = {
        receiptType: WarehouseReceiptType.Transfer,
        dateTime: work.day(),
        warehouse,
        destinationWarehouse: work.some('warehouse'),
        items: several(work, goods),
      };
      return [
        'warehouseReceipt/save',
        await work.edited('warehouseReceipt/get', work.booked('warehouseReceipt'), fresh),
      ];
    },
  ],
  [
    'quick receipt',
    1,
    on(
      (work) =>
        work.booked(
          'invoice',
          `status = ${InvoiceStatus.Approved} AND warehouseReceiptStatus = ${WarehouseReceiptStatus.NoReceipt}`,
        ),
      (invoice, work) => {
        // Reads the quantity in the main unit, because the lines sent below name no unit. Five
        // pieces sent as a plain 5 could be taken for five boxes.
        const sold = work.db.all<{ productId: number; mainQuantity: number }>(
          'SELECT productId, mainQuantity FROM "invoice.items" WHERE ownerId = ?',
          invoice.id,
        );
        // Each line gets its own warehouse, so one invoice can be spread over several.
        const items = sold.map(({ productId, mainQuantity: quantity }) => {
          return { product: { id: productId }, quantity, warehouse: work.some('warehouse') };
        });
        return ['warehouseReceipt/quick', { dateTime: work.day(), invoice, items }];
      },
    ),
  ],
  [
    'delete warehouse receipt',
    2,
    on(
      (work) => work.booked('warehouseReceipt'),
      ({ id }) => ['warehouseReceipt/delete', [id]],
    ),
  ],
  [
    'count',
    1,
    on(
      (work) => work.some('warehouse'),
      ({ id }) => ['stockTaking/create', { warehouseId: id }],
    ),
  ],
  [
    'finish count',
    2,
    async (work) => {
      const stored = work.booked('stockTaking');
      if (!stored) return null;
      // Read with the client itself, as the answer is needed here to build the next request.
      const answer = await work.client.send('GET', `stockTaking/get/${stored.id}`);
      if (answer.statusCode !== 200) return null;
      const counted = JSON.parse(answer.body);
      for (const line of counted.items ?? []) {
        // Mixes an unchanged quantity with one more, none, a fraction and -1, so that a count can
        // find too much, too little or no difference.
        line.finalQuantity = work.random.one([-1, line.initialQuantity, line.initialQuantity + 1, 0, 2.5]);
        // Fills in 50 where the price is missing or zero, and keeps a price that is already there.
        line.unitPrice ||= 50;
      }
      const body = { ...counted, dateTime: work.random.chance(50) ? work.day() : counted.dateTime };
      // Half of the draws send the count with the quantities from above. The others go on to a
      // count that matches the stock exactly.
      if (work.random.chance(50)) return [`stockTaking/${work.random.one(['save', 'finish', 'finish'])}`, body];
      // Who finds what lay there on that day finds no difference, whatever has moved since.
      const productIds = body.items.map(({ product }: { product: Linked }) => product.id);
      // Asks for the same products, warehouse and date that the count will be finished with.
      // Quantities of another day would bring in differences from moves in between.
      const asked = { warehouseId: body.warehouse.id, productIds, dateTime: body.dateTime };
      const held = await work.client.send('POST', 'stockTaking/getInitialQuantity', asked);
      if (held.statusCode !== 200) return null;
      // These lines replace the ones drawn above. The count found equals the stock held unless
      // that is negative: 4 gives 4 and 4, but -3 gives -3 and 0.
      const items = (JSON.parse(held.body) as { productId: number; quantity: number }[]).map(
        ({ productId, quantity }) => ({
          product: { id: productId },
          unitPrice: 50,
          initialQuantity: quantity,
          finalQuantity: Math.max(quantity, 0),
        }),
      );
      // Leaves out products with negative stock, whose count of 0 would be a real difference and
      // would rightly change the books.
      const whole = items.filter(({ initialQuantity }) => initialQuantity >= 0);
      await work.changesNothing(['stockTaking/finish', { ...body, items: whole, asksFirst: true }], 'exact count');
      return null;
    },
  ],
  [
    'count again',
    1,
    on(
      (work) => work.booked('stockTaking'),
      ({ id }) => [`stockTaking/start/${id}`, {}],
    ),
  ],
  [
    'delete count',
    0.5,
    on(
      (work) => work.booked('stockTaking'),
      ({ id }) => [`stockTaking/delete/${id}`],
    ),
  ],
);

// ------------------------------------------------------------------------------------------------ payroll, instalments

const salaryAccounts = [
  'employerPortionOfInsuranceAccount',
  'insurancePayableAccount',
  'payrollTaxesPayableAccount',
  'employeesLoanAccount',
  'oppositeSideAccountDebit',
  'oppositeSideAccountCredit',
];
tasks.push(
  [
    'save salary',
    2,
    async (work) => {
      // Accounts with a parent that take either no detail or a contact. A salary row names nothing
      // but a contact, so an account that wants a product or something else could not be filled.
      const plain = `parentId IS NOT NULL AND entryType > 0 AND detailType IN (${DetailType.Nothing}, ${DetailType.Contact})`;
      const [wages, fines] = [work.some('account', plain)!, work.some('account', plain)!];
      // The amounts are keyed by account id. When both draws gave the same account, the key of
      // `fines` overwrites that of `wages` and one amount is left.
      const row = () => ({
        contact: work.some('contact'),
        amounts: { [wages.id]: work.amount(), [fines.id]: work.random.one([0, 50]) },
        tax: work.random.one([0, 10]),
        loan: work.random.one([0, 20]),
        employerPortionOfInsurance: 3,
      });
      // The setting lists the same two accounts that the rows use as keys, so rows and setting are
      // also named as a group to `work.edited`.
      const fresh = {
        dateTime: work.day(),
        description: 'Wages',
        rows: several(work, row),
        setting: {
          items: [wages],
          deductions: [fines],
          ...Object.fromEntries(salaryAccounts.map((name) => [name, work.some('account', plain)])),
        },
      };
      return ['salary/save', await work.edited('salary/get', work.booked('salary'), fresh, ['rows', 'setting'])];
    },
  ],
  [
    'delete salary',
    0.5,
    on(
      (work) => work.booked('salary'),
      ({ id }) => ['salary/delete', [id]],
    ),
  ],
  [
    'save agreement',
    3,
    async (work) => {
      const sold = work.perhaps(
        work.booked('invoice', `invoiceType = ${InvoiceType.Sales} AND remaining > 0 AND NOT covered`),
        50,
      );
      // An agreement for an invoice takes over exactly what remains of it as the loan. Without
      // one, `owed` is null and the loan falls back to a drawn amount.
      const owed = sold && work.db.get<{ loan: number }>('SELECT remaining AS loan FROM invoice WHERE id = ?', sold.id);
      // Used for both `installmentCount` and the number of items, which have to agree.
      const count = work.random.whole(1, 4);
      const fresh = {
        date: work.day(),
        contact: work.some('contact'),
        invoices: sold ? [sold] : [],
        loan: owed?.loan ?? work.amount(),
        formula: work.random.whole(1, 2),
        annualInterestRate: work.random.one([0, 12, 33]),
        installmentCount: count,
        paymentMethod: work.random.one([InstallmentPaymentMethod.Online, InstallmentPaymentMethod.Check]),
        items: Array.from({ length: count }, (_, place) => ({ date: work.day(), checkNumber: `7${place}` })),
      };
      // Listed as a group because the loan comes from the invoice, the items from the count, and
      // check numbers matter together with the payment method.
      const together = ['contact', 'invoices', 'loan', 'installmentCount', 'items', 'paymentMethod'];
      const stored = work.some('installmentAgreement');
      return ['installment/save', await work.edited('installment/get', stored, fresh, together)];
    },
  ],
  [
    'run agreement',
    3,
    on(
      (work) => work.some('installmentAgreement'),
      ({ id }, work) => {
        // The step is drawn without regard to the state of the agreement. One body serves them
        // all, with the id under both names and an amount that not each step needs.
        const step = work.random.one(['setInProgress', 'setInProgress', 'setDraft', 'cancel', 'settle']);
        return [`installment/${step}`, { id, agreementId: id, date: work.day(), amount: work.amount() }];
      },
    ),
  ],
  [
    'pay instalment',
    3,
    on(
      (work) =>
        work.some(
          'installment',
          `agreementId IN (SELECT id FROM installmentAgreement WHERE status <> ${InstallmentAgreementStatus.Settled} OR ${work.random.whole(0, 1)})`,
        ),
      ({ id }, work) => {
        // The call names both the agreement and the instalment. The search above ends in `OR 0` or
        // `OR 1`: with 1 the condition is true throughout, so instalments of settled agreements
        // are tried as well.
        const { agreementId } = work.db.get<{ agreementId: number }>(
          'SELECT agreementId FROM installment WHERE id = ?',
          id,
        )!;
        // An existing receipt is named at times; otherwise the id sent is 0.
        const receipt = work.perhaps(work.booked('receipt', 'NOT isPayment'), 50);
        return [
          'installment/changeInstallmentStatus',
          {
            agreementId,
            installmentId: id,
            receiptId: receipt?.id ?? 0,
            paid: work.random.chance(70),
            payDate: work.day(),
          },
        ];
      },
    ),
  ],
  [
    'receive an instalment',
    2,
    (work) => {
      const { db, business } = work;
      const item = work.some('installment', 'NOT paid');
      if (!item) return null;
      // The contact stands on the agreement and the amount on the instalment, hence the join.
      const { contactId, amount } = db.get<{ contactId: number; amount: number }>(
        `SELECT contactId, amount FROM installment JOIN installmentAgreement AS agreed ON agreed.id = agreementId
         WHERE installment.id = ?`,
        item.id,
      )!;
      const contact = { id: contactId };
      // Half and double amounts stand for a payment in part and one beyond the instalment.
      const paid = work.random.one([amount, amount, amount / 2, amount * 2]);
      // Item and transaction get the same amount and contact, so the receipt is balanced. The
      // currency is that of the business.
      const lines = {
        items: [{ contact, amount: paid }],
        transactions: [paidBy(work, business.currency, paid, contact)],
      };
      return ['receipt/save', { dateTime: work.day(), receiptType2: ReceiptType.Receive, ...lines, installment: item }];
    },
  ],
  [
    'delete agreement',
    1,
    on(
      (work) => work.some('installmentAgreement'),
      ({ id }) => ['installment/delete', [id]],
    ),
  ],
);

// ------------------------------------------------------------------------------------------------ opened and saved

/** A receipt follows the contact of its invoice when it is saved, as people are told. */
const ofItsInvoice = `EXISTS (SELECT 1 FROM "receipt.items" AS item JOIN invoice ON invoice.id = invoiceId
  WHERE item.ownerId = receipt.id AND item.contactId = invoice.contactId)`;

/** What an editor reads and sends, for each table of records. */
const editors: [table: string, where: string, get: string, save: string][] = [
  ...invoiceTypes.flatMap((type): typeof editors => {
    const { area, isTraded } = invoiceKinds[type];
    const ofType = `invoiceType = ${type}`;
    // Only traded kinds have an entry for drafts. They go back through `saveDraft`, because
    // `saveApproved` would book them and so change what this check expects to stay.
    const drafts = isTraded ? [['invoice', `${ofType} AND NOT status`, area, `${area}/saveDraft`] as const] : [];
    return [
      ['invoice', `${ofType} AND status`, area, `${area}/saveApproved`],
      ...drafts.map((one) => [...one] as (typeof editors)[0]),
    ];
  }),
  ...['receipt', 'payment'].flatMap((area): typeof editors => {
    // Receipts are split into those without an invoice and those that share the contact of their
    // invoice. One with a different contact is left out, since saving it would change it.
    const ofArea = `isPayment = ${Number(area === 'payment')}`;
    return [
      ['receipt', `${ofArea} AND invoiceId IS NULL`, area, `${area}/save`],
      ['receipt', `${ofArea} AND ${ofItsInvoice}`, area, `${area}/save`],
    ];
  }),
  ['document', 'isManual', 'document', 'document/save'],
  ['stockTaking', 'NOT finished', 'stockTaking', 'stockTaking/save'],
  [
    'warehouseReceipt',
    `receiptType <> ${WarehouseReceiptType.OpeningBalance}`,
    'warehouseReceipt',
    'warehouseReceipt/save',
  ],
  ['moneyTransfer', '1', 'moneyTransfer', 'moneyTransfer/save'],
  ['salary', '1', 'salary', 'salary/save'],
  ['installmentAgreement', '1', 'installment', 'installment/save'],
];

/** Opens a stored record and saves it with new words at most: nothing that is booked moves. */
async function saveAgain(work: RandomWork, [table, where, get, save]: (typeof editors)[0], words?: string) {
  const stored = work.booked(table, where);
  const answer = stored && (await work.client.send('GET', `${get}/get/${stored.id}`));
  // Covers both a missing record, where `answer` is null, and a read that was refused. Neither
  // says anything about saving.
  if (answer?.statusCode !== 200) return;
  const body = JSON.parse(answer.body) as Body;
  // Without `words` the list is empty and the body goes back exactly as it was read. Otherwise the
  // text replaces those of the four names that the body already has, and no field is added.
  const wordy = Object.keys(body).filter((name) => words && /^(reference|fromReference|notes?)$/.test(name));
  await work.changesNothing([save, { ...body, ...Object.fromEntries(wordy.map((name) => [name, words])) }], save);
}

/** Saves each section of the opening balance as it stands. Until anything else is booked, its capital is yet to be divided. */
async function saveOpeningAgain(work: RandomWork): Promise<void> {
  if (!work.booked('document', `type <> ${DocumentType.Opening}`)) return;
  // What another year began with is no section of this one.
  const { statusCode, body } = await work.newest.send('GET', 'openingBalance/get');
  if (statusCode !== 200) return;
  const { transactions, serialNumbers } = JSON.parse(body);
  // The server answers with all lines in one list but takes them section by section, so they are
  // sorted by the section of their account.
  const sections = groupBy(transactions as any[], ({ account }) => sectionOf(account));
  for (const [itemType, lines] of sections) {
    // Turns a booked line back into what an editor sends. An amount of 500 with a currency amount
    // of 100 gives a balance of 100 at a rate of 5; a currency amount of zero gets the rate 1
    // instead of a division by zero. Serial numbers come as a separate list and are matched to the
    // line by product code.
    const items = lines.map((line) => ({
      ...line,
      balance: line.currencyAmount,
      currencyRate: line.currencyAmount ? line.amount / line.currencyAmount : 1,
      serialNumbers: serialNumbers.flatMap((one: any) => (one.productCode === line.product?.code ? one.serial : [])),
    }));
    const section = { itemType, items, currencyTable: null };
    // Lines whose account belongs to no section are grouped under an empty value and are not sent.
    if (itemType) await work.changesNothing(['openingBalance/update', section], `section ${itemType}`);
  }
}

/** What changes around stored records while they stay as they are. */
const surroundings = [
  'save product',
  'save salesman',
  'save warehouse',
  'save contact',
  'save account',
  'share holders',
  'default accounts',
  'move lines',
  'rates',
  'invoice setting',
  'warehouse setting',
  'taxes',
];
tasks.push(
  [
    'opened and saved',
    6,
    async (work) => {
      // One kind of record, with no words given, so the body is sent back just as it was read.
      await saveAgain(work, work.random.one(editors));
      return null;
    },
  ],
  [
    'what was stored stays',
    1,
    async (work) => {
      // The list is read when the task runs, so it also finds tasks that are added further down.
      // They run in the order of `tasks`, not of `surroundings`. A name that matches no task is
      // passed over in silence, so renaming a task means changing it there too.
      for (const [name, , task] of tasks.filter(([name]) => surroundings.includes(name))) {
        const call = await task(work);
        if (call) await work.send(call, name);
      }
      // Comes after the changes above, as the point is that old records survive them. Each editor
      // gets one record and a new text of its own.
      for (const editor of editors) await saveAgain(work, editor, work.name());
      await saveOpeningAgain(work);
      return null;
    },
  ],
);

// ------------------------------------------------------------------------------------------------ opening, closing

const checkSections = [Section.NotesReceivable, Section.ChecksInCollection, Section.NotesPayable];

/**
 * Makes one line for a section. Sections of checks need a check with its details, while the others
 * share one general shape.
 */
function openingItem(work: RandomWork, section: Section) {
  const { currency, currencyRate } = work.money();
  const balance = work.amount();
  if (checkSections.includes(section)) {
    // Picks a check that has no source record, or else sends the id 0 for a new one.
    const stored = work.perhaps(work.booked('check', 'sourceId = 0'), 50);
    // The check's amount is the balance of the line, so that the two can't disagree.
    const face = { number: '5', date: work.day(), amount: balance, currency };
    const party = { payer: work.some('contact'), payBank: work.some('bank') };
    const deposit = { depositBank: work.some('bank'), depositDate: work.day() };
    return { balance, currencyRate, check: { id: stored?.id ?? 0, ...face, ...party, ...deposit } };
  }
  // Relies on the order of the enum: sections from `AccountsPayable` onwards are booked as credit
  // and those before it as debit. A new section has to be put on the right side of that value.
  const isDebt = section >= Section.AccountsPayable;
  // Quantity, warehouse and serial numbers are sent for each of these sections, not just for
  // goods.
  return {
    ...work.account(section),
    type: isDebt ? TransactionType.Credit : TransactionType.Debit,
    balance,
    currencyRate,
    currency,
    quantity: work.quantity(),
    warehouse: work.some('warehouse'),
    serialNumbers: work.random.chance(10) ? ['A', 'B'] : [],
  };
}

const updateSetting = (work: RandomWork): Body => {
  const { business, years } = work;
  // Sends the present settings in full, so that a caller changes just the fields it spreads over
  // them. The year's fields replace those of the same name in the business, and the tax is passed
  // under the name that the request uses.
  return { ...business, ...years[0], tax: business.taxRate };
};

tasks.push(
  [
    "take last year's goods back",
    2,
    async (work) => {
      const { db, years } = work;
      // A sold line from before the first day of the current year, so its invoice lies in an
      // earlier one.
      const sold = work.some(
        'invoice.items',
        `tradedOn < '${years[0].startDate}' AND invoiceType = ${InvoiceType.Sales}`,
      );
      if (!sold) return null;
      const { id } = db.get<Linked>('SELECT productId AS id FROM "invoice.items" WHERE id = ?', sold.id)!;
      const items = [{ product: { id }, quantity: 1, unitPrice: work.amount() }];
      // No `returnOf` is given, so the request does not say which sale the goods came from, and
      // their cost has to be found in another way.
      const body = { id: 0, dateTime: work.day(), contact: work.some('contact'), items };
      const answer = await work.send(['salesReturn/saveApproved', body]);
      if (answer.statusCode !== 200) return null;
      // Asks whether the product was ever bought at a unit cost above 1. Without such a purchase,
      // goods that come back at no cost are no error.
      const bought =
        'SELECT 1 FROM stockMove WHERE productId = ? AND warehouseId = 0 AND kind = ? AND amount / quantity > 1';
      const back = db.get<{ lastCost: number; purchaseCost: number }>(
        'SELECT lastCost, purchaseCost FROM stockMove WHERE sourceId = ? AND warehouseId = 0',
        (JSON.parse(answer.body) as Linked).id,
      );
      // Written as a negation so that a missing cost is caught along with zero: a comparison of
      // null with 0 is false as well. Without a stock move for the return there is nothing to
      // check.
      if (back && db.get(bought, id, MoveKind.Bill) && !(back.purchaseCost > 0)) {
        throw new Error(`product ${id} came back at no cost`);
      }
      return null;
    },
  ],
  [
    'opening balance',
    5,
    (work) => {
      // Draws a number between two values of the enum, which works as long as the sections in
      // between are numbered without gaps.
      const itemType = work.random.whole(Section.Bank, Section.OtherEquityOther) as Section;
      const items = several(work, () => openingItem(work, itemType));
      return ['openingBalance/update', { itemType, items: work.random.chance(10) ? [] : items, currencyTable: null }];
    },
  ],
  [
    'rates',
    1,
    (work) => {
      const { currency, otherCurrencies } = work.business;
      // Each currency of the comma-separated list gets a rate drawn for itself.
      const items = otherCurrencies.split(',').map((from) => ({ from, to: currency, rate: work.money().currencyRate }));
      return ['setting/setCurrencyTable', { items }];
    },
  ],
  [
    'default accounts',
    0.5,
    (work) => {
      const roles = [AccountType.AccountsReceivable, AccountType.AccountsPayable];
      const purposes = ['salesReceipt', 'billPayment', 'contactReceipt', 'contactPayment'];
      // Gives two fields for each of the four purposes, for example `salesReceipt` with a role and
      // `salesReceiptAccount` with an account or null.
      const chosen = purposes.flatMap((purpose) => [
        [purpose, work.random.one(roles)],
        [
          `${purpose}Account`,
          work.perhaps(work.some('account', `detailType = ${DetailType.Contact} AND entryType > 0`)),
        ],
      ]);
      return ['setting/updateAccountSettings', Object.fromEntries(chosen)];
    },
  ],
  ['taxes', 0.3, (work) => ['business/updateSetting', { ...updateSetting(work), tax: work.random.one([0, 9, 10]) }]],
  ['revaluation', 1, () => ['exchange/createExchangeDocument', { ids: [], types: [], currencies: [] }]],
  ['contacts balance', 1, (work) => ['contact/createBalanceDocument', { ids: [], date: work.day() }]],
  ['inventory balance', 1, () => ['inventory/createInventoryBalanceDocument', { ids: [] }]],
  [
    'invoice setting',
    1,
    (work) => [
      'setting/updateInvoiceSetting',
      {
        allowNegativeQuantity: work.random.chance(70),
        separateDraftInvoices: work.random.chance(30),
        deleteDraftInvoiceAfterApprove: work.random.chance(50),
        allowSaveWhenNoCredit: work.random.chance(70),
        updateSalesPrice: work.random.chance(50),
        updatePurchaseCost: work.random.chance(50),
        enableSerialNumber: true,
      },
    ],
  ],
  [
    'warehouse setting',
    0.5,
    (work) => ['setting/updateWarehouseSetting', { allowNegativeQuantity: work.random.chance(70) }],
  ],
  [
    'methods',
    0.5,
    (work) => [
      'business/updateSetting',
      {
        ...updateSetting(work),
        inventoryMethod: work.random.whole(0, 2),
        accountingMethod: work.random.whole(0, 1),
        useInventorySystem: work.random.chance(80),
      },
    ],
  ],
  [
    'first day',
    0.3,
    (work) => {
      // Takes the first day out of the year's settings, so that the shifted one can be put in its
      // place while the last day stays.
      const [{ startDate, ...year }] = work.years;
      const day = addDays(startDate, work.random.whole(-3, 3));
      return [
        'financialYear/updateSetting',
        { ...year, startDate: `${day}T00:00:00`, endDate: `${year.endDate}T00:00:00`, allowEditOpeningBalance: true },
      ];
    },
  ],
  [
    'repair',
    0.5,
    (work) => {
      const repairs = ['updateInvoiceDocument', 'updateQuantity', 'updateReceipts', 'updateInvoiceWarehouse'];
      // The same body serves each of the six repairs, with warehouse 0 where there is none.
      const name = work.random.one([...repairs, 'updateWarehouseReceipt', 'createWarehouseReceipts']);
      return [`updater/${name}`, { warehouseId: work.some('warehouse')?.id ?? 0 }];
    },
  ],
  [
    'close the year',
    0.8,
    async (work) => {
      // Has to be finished before the closing is sent. In the other draws the closing is tried on
      // the books as they are, so refusals are part of the run.
      if (work.random.chance(70)) await tidy(work);
      return ['closeFinancialYear/close', closing(work)];
    },
  ],
  ['delete the year', 0.2, () => ['financialYear/deleteYear', {}]],
);

function closing(work: RandomWork): Body {
  // The new year begins on the day after the old one ends. Adding 364 days to its first day makes
  // it 365 days long, with both ends counted.
  const start = addDays(work.years[0].endDate, 1);
  return {
    newYearName: work.name(),
    newYearStartDate: `${start}T00:00:00`,
    newYearEndDate: `${addDays(start, 364)}T00:00:00`,
    useInventorySystem: work.random.chance(80),
    inventoryMethod: work.random.whole(0, 2),
    tax: 0,
    profitDivision: 0,
    accountType: -1,
    createContactBalanceDocument: work.random.chance(50),
  };
}

/** Puts right what keeps a year from being closed, as its bookkeeper would. */
async function tidy(work: RandomWork): Promise<void> {
  const { db, years, business } = work;
  const year = years[0].number;
  // Corrections are dated on the last day of the year.
  const dateTime = `${years[0].endDate}T00:00:00`;
  // Skips the request when there are no lines.
  const write = (transactions: object[]) =>
    transactions.length > 0 && work.send(['document/save', { id: 0, dateTime, status: 1, transactions }]);
  const plain = { id: accountOf(db, AccountType.FreightExpense) };

  // Documents that don't balance are removed first, so that the sums below are taken from what
  // remains.
  const unequal = db.all<Linked>('SELECT id FROM document WHERE year = ? AND debit <> credit', year);
  // Unlocked before they are deleted, since a lock could stand in the way. Both requests go out
  // even when the list is empty.
  await work.send(['document/changeLockStatus', { idList: unequal.map(({ id }) => id), locked: false }]);
  await work.send(['document/delete', unequal.map(({ id }) => id)]);

  const apart = db.all<{ accountId: number; detailType: DetailType; detailId: number; units: number }>(
    `SELECT accountId, detailType, detailId, sum(${signedAmount}) AS units FROM journalLine AS line
       JOIN account ON account.id = accountId JOIN document ON document.id = documentId
     WHERE year = ? AND mainAccountType = ${MainAccountType.OtherAccounts} AND accountType <> ${AccountType.InventoryAdjustment}
     GROUP BY 1, 3 HAVING units <> 0`,
    year,
  );
  // Makes a balanced pair: the given line and its opposite on the freight expense account. The
  // step `1 - type` turns one side into the other, which needs debit and credit to be 0 and 1.
  const both = (line: object, currency: string, amount: number, type: TransactionType) => [
    { ...line, type, currency, currencyAmount: amount, amount },
    { account: plain, type: 1 - type, currencyAmount: amount, amount },
  ];
  for (const { accountId, detailType, detailId, units } of apart) {
    // Finds the name under which a line carries this kind of detail. An account without details
    // has no such kind, and the line then names the account alone.
    const member = detailKinds.find((kind) => kind.detailType === detailType)?.member;
    const line = { account: { id: accountId }, ...(member && { [member]: { id: detailId } }) };
    // The entry goes against what is left: 500 too much gets a credit of 500, and -500 gets a
    // debit, so the account ends at nothing.
    const side = units > 0 ? TransactionType.Credit : TransactionType.Debit;
    await write(both(line, business.currency, amountOf(Math.abs(units), business.currency), side));
  }

  for (const [table, role] of [
    ['bank', AccountType.Bank],
    ['cash', AccountType.Cash],
    ['pettyCash', AccountType.PettyCash],
  ] as const) {
    // Looks at the balance in both the home currency and the holder's own, and takes the lower:
    // -30 and -50 give 50 as missing.
    const overdrawn = db.all<Linked & { currency: string; missing: number }>(
      `SELECT id, currency, -min(balance, currencyBalance) AS missing FROM ${table} JOIN recordBalance ON detailId = id AND accountId = 0
       WHERE year = ? AND (balance < 0 OR currencyBalance < 0)`,
      year,
    );
    for (const { id, currency, missing } of overdrawn) {
      const line = { account: { id: accountOf(db, role) }, [table]: { id } };
      // Puts in one more than is missing, so a shortage of 50 is met with a debit of 51.
      await write(both(line, currency, missing + 1, TransactionType.Debit));
    }
  }

  const short = db.all<{ productId: number; quantity: number }>(
    'SELECT productId, quantity FROM stockSum WHERE year = ? AND warehouseId = 0 AND quantity < 0',
    year,
  );
  // Buys enough to end at one: a stock of -4 gives a quantity of 5.
  const items = short.map(({ productId, quantity }) => ({
    product: { id: productId },
    quantity: 1 - quantity,
    unitPrice: 5,
  }));
  if (items.length > 0) await work.send(['bill/saveApproved', { dateTime, contact: work.some('contact'), items }]);
  // Comes last because the bill above changes the stock that this document is drawn up from.
  await work.send(['inventory/createInventoryBalanceDocument', { ids: [] }]);
}
