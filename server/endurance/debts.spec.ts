/*
 * Plays random trade between a business and its customers and vendor, and compares what the
 * program says is owed with sums taken straight from the records. Each seed gets its own server,
 * on which years are closed or deleted, backups restored and contacts merged amid invoices,
 * returns, payments and instalments. A trader supplies both the tasks for one contact and the
 * check of that contact's account. After every step all traders are checked, so a fault shows up
 * at the step that caused it.
 */
import { expect, it } from 'vitest';
import { InvoiceStatus, InvoiceType, ReceiptTransactionType, ReceiptType } from '../../common/enums';
import { joinFilters } from '../../common/filter';
import { invoiceKinds } from '../../common/invoice-kinds';
import { agreement, installment, isAskedFor } from '../areas/installments/agreement';
import { invoice, owedOf } from '../areas/invoices/invoice';
import { addTraders, invoiceLine } from '../areas/invoices/testing';
import { byBank, receiptBody } from '../areas/treasury/testing';
import { closingBody } from '../areas/year-end/testing';
import { owedBy } from '../ledger/owed';
import { addDays } from '../ledger/periods';
import { hashPassword } from '../signin/passwords';
import { type TestServer, testServer } from '../testing';
import { type Linked, RandomWork, type Task } from './random-work';

/** More of both finds rarer faults: SEEDS=1-50 STEPS=500 npm test -- server/endurance/debts.spec.ts */
const [first, last = first] = (process.env['SEEDS'] ?? '1').split('-').map(Number);
const steps = Number(process.env['STEPS'] ?? 100);
/**
 * SEEDS=3-5 gives 3, 4 and 5; a single number gives just that one.
 */
const seeds = Array.from({ length: last - first + 1 }, (_, place) => first + place);

const approved = `status = ${InvoiceStatus.Approved}`;
const price = 100;
/**
 * Given to every user below, because restoring a backup asks for it.
 */
const password = 'secret-1';
const total = (amounts: number[]) => amounts.reduce((all, one) => all + one, 0);

/**
 * Any query is cut off before the ending is added: /pay/abc?x=1 with paid becomes /pay/abc/paid.
 */
const follow = ({ app }: TestServer, url: string, ending: string) =>
  app.inject({ method: 'POST', url: `${url.split('?')[0]}/${ending}` });

/** Who only buys from the business, or only sells to it; and what is owed of that, on his own side. */
function trader(work: RandomWork, contact: Linked, buys: boolean) {
  // The same tasks serve both sides: a buyer has sales and pays by receipts, a seller has bills
  // and is paid by payments. Amounts are positive when owed in the usual direction of that trade.
  const [type, returnType] = buys
    ? [InvoiceType.Sales, InvoiceType.SalesReturn]
    : [InvoiceType.Bill, InvoiceType.PurchaseReturn];
  const [paid, paidBack] = buys ? ['receipt', 'payment'] : ['payment', 'receipt'];
  const [area, returns] = [type, returnType].map((one) => invoiceKinds[one].area);
  const own = (one: InvoiceType) => `contactId = ${contact.id} AND ${approved} AND invoiceType = ${one}`;
  // Built anew at each use, because closing or deleting a year and restoring a backup happen
  // between steps.
  const scope = () => ({ db: work.db, business: work.business, year: work.years[0], member: null });
  // The year is left out because the invoice may belong to an earlier one.
  const read = ({ id }: Linked) => invoice.get({ ...scope(), year: null }, id);
  const all = (one: InvoiceType) => work.db.all<Linked>(`SELECT id FROM invoice WHERE ${own(one)}`).map(read);
  // SQLite's total gives 0 where there are no rows; sum would give null.
  const figure = (sql: string) =>
    work.db.get<{ figure: number }>(`SELECT total(amount) AS figure FROM (${sql})`)!.figure;

  /** By the records alone: what was traded and hasn't come back, less what was paid. */
  const owed = () => {
    // For a buyer a receipt lowers the debt and a payment raises it; for a seller it is the other
    // way round. Transactions take the opposite sign, so paying 100 from the contact's own account
    // gives -100 and +100 and leaves the debt as it was.
    const moved = (lines: string, sign: number) =>
      `SELECT iif(isPayment = ${Number(buys)}, ${sign}, ${-sign}) * line.amount FROM "receipt.${lines}" AS line
       JOIN receipt ON receipt.id = ownerId WHERE line.contactId = ${contact.id}`;
    // A sale of 500, a return of 100 and a receipt of 300 leave 100.
    return figure(
      `SELECT totalAmount AS amount FROM invoice WHERE ${own(type)}
       UNION ALL SELECT -totalAmount FROM invoice WHERE ${own(returnType)}
       UNION ALL ${moved('items', 1)} UNION ALL ${moved('transactions', -1)}`,
    );
  };
  /** What invoices and instalments ask for, and what of that is said to be owed beside the money on account. */
  const claims = () => [
    ...all(type).map((one) => ({ asked: one.toPay, owed: owedOf(scope(), one) })),
    ...installment
      .all(scope(), joinFilters(isAskedFor, ['agreement.contact.id', '=', contact.id]))
      .map(({ id, asked }) => ({
        asked,
        owed: asked * installment.briefs(scope(), [id], ['owedPart']).get(id)!.owedPart,
      })),
  ];
  // A return that asks for less than nothing counts as 0, so it cannot lower what the others give
  // back.
  const toGiveBack = () => total(all(returnType).map(({ toPay }) => Math.max(toPay, 0)));
  // Money paid without being tied to an invoice: if invoices ask for 500, nothing has to be given
  // back and 300 is owed, 200 lies on account.
  const onAccount = () => total(claims().map(({ asked }) => asked)) - toGiveBack() - owed();
  // Serves as the message of a failed check, listing the invoices and payments that led to the
  // wrong figure.
  const records = () =>
    work.db
      .all(
        `SELECT id, year, invoiceType, totalAmount AS amount, returnOf AS named FROM invoice WHERE contactId = ?1
         UNION ALL SELECT receipt.id, year, iif(isPayment, 'payment', 'receipt'), item.amount, invoiceId
           FROM "receipt.items" AS item JOIN receipt ON receipt.id = ownerId WHERE item.contactId = ?1
         ORDER BY id`,
        contact.id,
      )
      .map((row) => `\n${JSON.stringify(row)}`)
      .join('');
  const check = () => {
    const found = claims();
    const told = records();
    // The ledger counts from the side of the business, so a seller's debt has its sign turned.
    expect(owedBy(scope(), contact.id), told).toBeCloseTo(buys ? owed() : -owed());
    const asked = total(found.map((one) => one.owed));
    // Money that went again after it had paid is owed, but asked for by no invoice.
    const most = total(found.map((one) => one.asked));
    // What is owed must be claimed as far as invoices and instalments can ask for it: with 500
    // owed and 300 asked for, at least 300. Where the trader has paid too much, the floor is 0.
    expect(asked, told).toBeGreaterThanOrEqual(Math.max(Math.min(owed(), most), 0));
    // What has to be given back may be set off against other invoices.
    expect(asked, told).toBeLessThanOrEqual(Math.max(owed() + toGiveBack(), 0));
  };

  // Without a row the money goes on account. From the account, the contact stands on both sides
  // and no bank is touched.
  const money = (call: string, amount: number, row: Linked | null, fromAccount = false): [string, object] => {
    const by = fromAccount
      ? { type: ReceiptTransactionType.Contact, contact }
      : { type: ReceiptTransactionType.Bank, bank: work.some('bank') };
    const receiptType2 = call === 'receipt' ? ReceiptType.Receive : ReceiptType.Pay;
    const lines = { items: [{ contact, amount }], transactions: [{ ...by, amount }] };
    return [`${call}/save`, { dateTime: work.day(), receiptType2, invoice: row, ...lines }];
  };
  // One line at a fixed price of 100, so pieces can be counted back from totals. What is passed as
  // more comes last and wins over the values made here.
  const trade = (least: number, most: number, more = {}) => {
    const items = [invoiceLine(work.some('product')!, work.random.whole(least, most), price)];
    return { dateTime: work.day(), contact, items, ...more };
  };
  // Returns worth 300 in total are 3 pieces.
  const piecesBack = ({ id }: Linked) =>
    figure(`SELECT totalAmount AS amount FROM invoice WHERE returnOf = ${id}`) / price;

  const { server } = work;
  /** Where customers have been sent to pay, and may come back from late. */
  const onTheirWay: string[] = [];
  // A task answers with the call to send, or with null where no record fits or it has already sent
  // its calls itself. Online payment and instalments get 0 for sellers.
  const tasks: [string, number, Task][] = [
    [area, 3, () => [`${area}/saveApproved`, trade(1, 9)]],
    [
      `correct ${area}`,
      1,
      () => {
        const row = work.booked('invoice', own(type));
        // A corrected invoice keeps more pieces than have come back from it: after 2 returned it
        // gets 3 to 8.
        const least = row ? piecesBack(row) + 1 : 0;
        return row && [`${area}/saveApproved`, trade(least, least + 5, row)];
      },
    ],
    [
      returns,
      3,
      () => {
        const row = work.some('invoice', own(type));
        // No more can come back than is left: of 5 pieces with 2 returned, at most 3.
        const left = row ? read(row).totalAmount / price - piecesBack(row) : 0;
        return left > 0 ? [`${returns}/saveApproved`, trade(1, left, { returnOf: row!.id })] : null;
      },
    ],
    [
      `${paid} for one`,
      3,
      () => {
        const row = work.booked('invoice', own(type));
        // Either the whole sum or a fixed 100, so that part payments occur too.
        const amount = row ? work.random.one([read(row).toPay, price]) : 0;
        // The account is used only if it holds enough, and then half of the time.
        return row && money(paid, amount, row, amount <= onAccount() && work.random.chance(50));
      },
    ],
    [`${paid} on account`, 2, () => money(paid, work.random.whole(1, 9) * price, null)],
    [
      `${paid} for an old one`,
      2,
      async () => {
        // Invoices of closed years that nobody has marked as paid. Their payment is entered in the
        // present year and names them as the earlier invoice.
        const row = work.some('invoice', `${own(type)} AND year < ${work.years[0].number} AND NOT paid`);
        const left = row && owedOf(scope(), read(row));
        if (!left) return null;
        const amount = work.random.one([left, price]);
        const [call, body] = money(paid, amount, null);
        const answer = await work.send([call, { ...body, earlierInvoice: row.id }]);
        // The invoice is marked as paid only once the payment was accepted and covers all that was
        // left; 100 towards 300 leaves it open.
        if (answer.statusCode !== 200 || amount < left) return null;
        const settled = { idList: [row!.id], paid: true, receiptId: JSON.parse(answer.body).id };
        // Sent in the year of the invoice, not in the present one where the money was entered.
        return [`${area}/changePaidStatus`, settled, work.inYearOf('invoice', row!)];
      },
    ],
    [
      'begin to pay online',
      buys ? 1 : 0,
      async () => {
        const row = work.some('invoice', own(type));
        const link = { id: row?.id, enablePayment: true };
        const made = row && (await work.inYearOf('invoice', row).send('POST', `${area}/getPermanentLinkKey`, link));
        const { link: key } = made?.statusCode === 200 ? JSON.parse(made.body) : {};
        if (!key) return null;
        const payload = { key, amount: null, callbackUrl: `http://localhost/public/invoice/${key}` };
        // Sent without the owner's headers, as a customer who has only the link would do.
        const begun = await server.app.inject({ method: 'POST', url: '/api/public/startInvoicePayment', payload });
        if (begun.statusCode === 200) onTheirWay.push(begun.json().url);
        return null;
      },
    ],
    [
      'pay online',
      buys ? 1 : 0,
      async () => {
        // Takes the first or second of those waiting, so customers may return out of order, and
        // after other steps have changed the invoice. With a single one waiting, the second place
        // gives nothing and it waits on.
        const [url] = onTheirWay.splice(work.random.whole(0, 1), 1);
        if (url) await follow(server, url, 'paid');
        return null;
      },
    ],
    [
      'agreement',
      buys ? 1 : 0,
      async () => {
        const row = work.booked('invoice', `${own(type)} AND NOT covered`);
        const loan = row ? read(row).toPay : 0;
        const items = [1, 2].map(() => ({ date: work.day() }));
        // Without interest the instalments add up to the loan, so the sums taken from invoices
        // still hold.
        const terms = { loan, formula: 2, annualInterestRate: 0, installmentCount: 2, items };
        const body = { id: 0, date: work.day(), contact, invoices: [row], ...terms };
        const answer = loan > 0 && (await work.send(['installment/save', body]));
        // Takes two calls: the agreement is saved here, and the step itself then sets it in
        // progress. If saving is refused or nothing is left to lend, there is no second call.
        return answer && answer.statusCode === 200
          ? ['installment/setInProgress', { id: JSON.parse(answer.body).id }]
          : null;
      },
    ],
    [
      'instalment',
      buys ? 2 : 0,
      () => {
        const row = work.some(
          'installment',
          `NOT paid AND agreementId IN (SELECT id FROM installmentAgreement WHERE contactId = ${contact.id})`,
        );
        if (!row) return null;
        const { asked } = installment.get(scope(), row.id);
        // The full sum stands twice in the list, so it is paid two times out of three and 100
        // otherwise.
        const [call, body] = money('receipt', work.random.one([asked, asked, price]), null);
        return [call, { ...body, installment: row }];
      },
    ],
    [
      'end an agreement',
      buys ? 0.5 : 0,
      () => {
        const row = work.some('installmentAgreement', `contactId = ${contact.id}`);
        if (!row) return null;
        const amount = agreement.get(scope(), row.id).remainingAmount;
        const step = work.random.one(['cancel', 'setDraft', 'settle']);
        // One body carries what any of the three endings may ask for, as the step is drawn at
        // random.
        return [`installment/${step}`, { id: row.id, agreementId: row.id, date: work.day(), amount }];
      },
    ],
    [
      'mark',
      0.5,
      () => {
        const one = work.random.one([type, returnType]);
        const row = work.some('invoice', own(one));
        // The mark may contradict what was really paid. The sums taken from the records take no
        // notice of it, so the debt has to stay the same.
        const marked = { idList: [row?.id], paid: work.random.chance(50) };
        return row && [`${invoiceKinds[one].area}/changePaidStatus`, marked, work.inYearOf('invoice', row)];
      },
    ],
    [
      `${paidBack} for a return`,
      2,
      () => {
        const row = work.booked('invoice', own(returnType));
        return row && money(paidBack, read(row).toPay, row, work.random.chance(30));
      },
    ],
    ...([type, returnType] as const).map((one): [string, number, Task] => [
      `delete ${invoiceKinds[one].area}`,
      0.5,
      () => {
        const row = work.booked('invoice', own(one));
        return row && [`${invoiceKinds[one].area}/delete`, [row.id]];
      },
    ]),
    [
      `delete ${paid}`,
      1,
      () => {
        // The condition names no contact, so the money of another trader may be deleted as well.
        const row = work.booked('receipt', `isPayment = ${Number(!buys)}`);
        return row && [`${paid}/delete`, [row.id]];
      },
    ],
  ];
  return { tasks, check };
}

it.each(seeds)(
  'asks for what is owed, whatever was traded, returned and paid in whichever year (seed %i)',
  async (seed) => {
    const server = await testServer();
    const { owner, services } = server;
    services.accounts.run('UPDATE user SET passwordHash = ?', await hashPassword(password));
    const { customer, vendor, goods } = await addTraders(owner);
    await owner.post('product/delete', [goods.id]);
    const onlineInvoiceBank = await owner.post('bank/save', { name: 'Bank', currency: 'IRR' });
    await owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: true, onlineInvoiceBank });
    await follow(
      server,
      (await owner.post('payPing/getAttachUrl', { returnUrl: 'http://localhost:80/' })).url,
      'allow',
    );
    const [other, lender] = await Promise.all(
      ['Other', 'Lender'].map((displayName) =>
        owner.post('contact/save', { displayName, category: customer.category }),
      ),
    );
    // No year is closed with less than nothing in the bank.
    await owner.post('receipt/save', receiptBody('receipt', lender, 1e6, [byBank(onlineInvoiceBank, 1e6)]));
    const tasks: [string, number, Task][] = [
      [
        'close the year',
        0.7,
        ({ years: [{ endDate }] }) => {
          // The new year begins the day after the old one ends and lasts 365 days, so no day falls
          // between the two.
          const dates = { newYearStartDate: addDays(endDate, 1), newYearEndDate: addDays(endDate, 365) };
          return ['closeFinancialYear/close', closingBody(dates)];
        },
      ],
      ['delete the year', 0.2, () => ['financialYear/deleteYear', {}]],
      ['back up', 0.3, () => ['business/backup', {}]],
      [
        'restore a backup',
        0.2,
        async (work) => {
          const backups = await owner.get('business/backupList');
          if (backups.length === 0) return null;
          // Any backup will do, however old. The checks therefore add up the records afresh
          // instead of keeping a running balance.
          const { key: backupKey, type } = work.random.one<any>(backups);
          return ['business/restore?', { backupKey, type, password }];
        },
      ],
      ['merge contacts', 0.2, () => ['contact/merge', { mainContactId: customer.id, contactsId: [other.id] }]],
    ];
    const work = new RandomWork(server, tasks, seed);
    const traders = [trader(work, customer, true), trader(work, other, true), trader(work, vendor, false)];
    // The traders need the work, and the work needs the list, so their tasks are added to the same
    // array afterwards. This counts on the work reading that array and not a copy made earlier.
    tasks.push(...traders.flatMap((one) => one.tasks));
    for (let step = 0; step < steps; step++) {
      await work.step();
      // Everyone is checked, not just whoever the step was about, since closing a year or
      // restoring a backup touches all accounts.
      traders.forEach(({ check }) => check());
    }
    await server.close();
  },
);
