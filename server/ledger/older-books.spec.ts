/*
 * Checks that backups of older books are brought up to date when they are restored. Each test
 * fills a new book, takes it back in time by SQL that drops tables and columns or undoes values,
 * then backs it up, restores that backup and compares the result with what was there before or
 * with worked amounts. Where the upgrade would count as done, the test also empties doneOnce or
 * lowers `user_version`. After a restore the book is opened anew through `businesses.open`, as the
 * handle from before belongs to the replaced book.
 */
import { expect, it } from 'vitest';
import { AccountType, BackupType, DocumentType } from '../../common/enums';
import { fold } from '../../common/fold';
import { payroll } from '../../common/texts/payroll';
import { addTraders, invoiceBody, invoiceLine } from '../areas/invoices/testing';
import { addTreasury, byBank, byCheck, receiptBody } from '../areas/treasury/testing';
import { closingBody } from '../areas/year-end/testing';
import { accountOf, readChart } from '../kinds/account';
import { emptyBusiness } from '../store/business';
import { testServer, testYear } from '../testing';
import { enteredRates } from './entered-rates';
import { faults } from './faults';
import { post, roleLines } from './posting';

it.each(['fa', 'en'] as const)(
  'a backup from before there was stock gets the new tables and accounts: %s',
  async (language) => {
    const server = await testServer();
    const { businesses } = server.services;
    const key = businesses.create(server.owner.userId, emptyBusiness, testYear, language);
    const old = businesses.open(key)!;
    const placesIn = (db: typeof old) =>
      readChart(db).map(({ parentPath, name, accountType }) => `${parentPath} ${name} ${accountType}`);
    const complete = placesIn(old).sort();
    const income = accountOf(old, AccountType.OtherRevenue);
    // An entry of 5 stands on the revenue account before the book is made old, so the upgrade
    // meets an account that is in use and has to keep its id.
    const { debit, credit } = roleLines(old);
    const lines = [debit(AccountType.BankFees, 5), credit(AccountType.OtherRevenue, 5)];
    const books = { db: old, business: emptyBusiness, year: { ...testYear, number: 1 } };
    post(books, { type: DocumentType.Normal, date: testYear.startDate, description: '', lines });
    // Both payroll texts hold a name for each of the two languages, which makes four, so one
    // statement serves either run.
    old.run('DELETE FROM account WHERE name IN (?, ?, ?, ?)', ...payroll.Wages, ...payroll.EmployeesLoan);
    // Some accounts go altogether, while those with a type above IncomeSummary stay and only lose
    // it. The upgrade has to add the first and recognise the second; `placesIn` includes the type,
    // so it shows both.
    old.exec(`
    DELETE FROM account WHERE accountType IN (${AccountType.CostOfGoodsSold}, ${AccountType.InstallmentRevenue});
    UPDATE account SET accountType = 0 WHERE accountType > ${AccountType.IncomeSummary};
    ALTER TABLE journalLine DROP COLUMN moveId; DROP TABLE stockSerial; DROP TABLE stockSum; DROP TABLE stockMove`);
    await businesses.backUp(key, BackupType.Manual);

    await businesses.restore(key, businesses.backups(key)[0]);
    const db = businesses.open(key)!;
    expect(placesIn(db).sort()).toEqual(complete);
    expect(accountOf(db, AccountType.OtherRevenue)).toBe(income);
    expect(faults(db)).toEqual([]);
    await server.close();
  },
);

it('a backup from before "آ" stood first in the alphabet, and phone numbers were compared, is sorted and searched as new books are', async () => {
  const server = await testServer();
  const { businesses } = server.services;
  const key = server.owner.business;
  const [category] = await server.owner.get('category/list/3');
  const names = ['جزء', 'ایمان', 'آرش'];
  for (const displayName of names) {
    await server.owner.post('contact/save', { displayName, mobile: '+98 912 555 44 33', category });
  }
  const [alefMadda, hamza] = ['آ', 'ء'].map(fold);
  // The swap of two letters takes three steps, with a hyphen to hold one of them. Without it, the
  // first replacement would make both letters the same, and the second could no longer tell them
  // apart. The names themselves contain no hyphen.
  const swapped = `replace(replace(replace(displayNameFolded, '${alefMadda}', '-'), '${hamza}', '${alefMadda}'), '-', '${hamza}')`;
  businesses
    .open(key)!
    .exec(`UPDATE contact SET displayNameFolded = ${swapped}, mobileFolded = mobile; PRAGMA user_version = 0`);
  await businesses.backUp(key, BackupType.Manual);
  await businesses.restore(key, businesses.backups(key)[0]);

  const db = businesses.open(key)!;
  const sorted = db.all<{ displayName: string }>('SELECT displayName FROM contact ORDER BY displayNameFolded');
  // The names were saved in the reverse of their alphabetical order, so neither the order of entry
  // nor the swapped letters could give this result.
  expect(sorted.map(({ displayName }) => displayName)).toEqual(names.toReversed());
  // The last two terms are written with a plain alef and still find the one name that starts with
  // alef madda; the shorter is just its beginning.
  for (const terms of [...names, 'ارش', 'ار'])
    expect((await server.owner.post('search/search', { terms })).count).toBe(1);
  // All three contacts share one number, so each way to write it has to find three: with 0 or +98
  // in front, with spaces or hyphens, and in Persian digits, there only as far as the seventh.
  for (const terms of ['09125554433', '0912-555-4433', '+98 912 555 4433', '۰۹۱۲ ۵۵۵'])
    expect((await server.owner.post('search/search', { terms })).count).toBe(names.length);
  await server.close();
});

it.each([
  ['cancelled', 'cancel', {}, { remainingAmount: 3600, settledFor: null }],
  ['settled', 'settle', { amount: 2500 }, { remainingAmount: 0, settledFor: 2500 }],
])('a backup with a %s agreement from before its end was kept tells the same', async (_, call, more, expected) => {
  const server = await testServer();
  const { owner, services } = server;
  const { businesses } = services;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Omid', category });
  const date = `${testYear.startDate}T00:00:00`;
  const terms = { date, contact, loan: 3000, formula: 2, annualInterestRate: 120, installmentCount: 3 };
  const items = [0, 1, 2].map((month) => ({ date: `2026-0${month + 5}-01T00:00:00` }));
  const { id } = await owner.post('installment/save', { ...terms, items });
  await owner.post('installment/setInProgress', { id });
  // The agreement ends on the date of its second instalment, 2026-06-01. When settled, 2500 closes
  // it and nothing remains; when cancelled, 3600 stays, which is 600 more than the loan.
  await owner.post(`installment/${call}`, { agreementId: id, date: items[1].date, ...more });
  const before = await owner.get(`installment/get/${id}`);
  expect(before).toMatchObject(expected);

  const db = businesses.open(owner.business)!;
  // SQLite refuses to drop a column that a trigger still uses, so these triggers have to go before
  // the columns do. Their names are read from the schema and quoted below, as they contain spaces
  // and a colon.
  const triggers = db.all<{ name: string }>(
    "SELECT name FROM sqlite_schema WHERE type = 'trigger' AND name LIKE 'returned goods: %'",
  );
  db.exec(`${triggers.map(({ name }) => `DROP TRIGGER "${name}";`).join(' ')}
    ALTER TABLE installment DROP COLUMN waived; ALTER TABLE installmentAgreement DROP COLUMN surplus;
    ALTER TABLE installmentAgreement DROP COLUMN returned; ALTER TABLE installmentAgreement DROP COLUMN settledFor;
    DELETE FROM doneOnce; PRAGMA user_version = 3`);
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);
  // `settledFor` was dropped with its column, so the upgrade has to work it out from what else the
  // book holds. Only the stateMark may differ from before.
  expect(await owner.get(`installment/get/${id}`)).toEqual({ ...before, stateMark: expect.any(String) });
  expect(faults(businesses.open(owner.business)!)).toEqual([]);
  await server.close();
});

it('knows carried cheques again after a backup from before they named the first one', async () => {
  const { owner, db, services, close } = await testServer();
  const { businesses } = services;
  const { customer } = await addTraders(owner);
  await owner.post('shareHolder/save', [{ contact: customer, sharePercent: 100 }]);
  // Two may look the same.
  for (const number of ['7', '7', '8']) {
    const cheque = byCheck(100, { number, payer: customer, payerBank: 'Mellat' });
    await owner.post('receipt/save', receiptBody('receipt', customer, 100, [cheque]));
  }
  await owner.post('closeFinancialYear/close', closingBody());
  const firsts = (from = db) => from.all('SELECT id, firstId FROM "check" ORDER BY id');
  const before = firsts();
  // Three cheques were received and closing the year carries each into a row of its own, which
  // makes six. Were none carried, the comparison at the end would prove little.
  expect(before).toHaveLength(6);
  // With `firstId` at 0 no row tells where it came from. The two cheques numbered 7 agree in
  // amount, payer and bank as well, yet each carried one has to find the same first one as before.
  db.exec('UPDATE "check" SET firstId = 0; DELETE FROM doneOnce');
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);
  expect(firsts(businesses.open(owner.business)!)).toEqual(before);
  await close();
});

it('counts bottles in whole sixths of a pack after a backup from when a factor stayed as it was typed', async () => {
  const { db, owner, services, close } = await testServer();
  const { businesses } = services;
  const { goods, vendor } = await addTraders(owner);
  // The factor is written straight into the table to have it exactly as typed. It tells how much
  // of a pack one bottle is, so 10 packs count as 10 / 0.1667, or about 59.988 bottles, where
  // whole sixths give 60.
  db.run("UPDATE product SET mainUnit = 'bottle', subUnit = 'pack', conversionFactor = 0.1667 WHERE id = ?", goods.id);
  const line = { ...invoiceLine(goods, 10, 300), unit: 'pack' };
  const bill = await owner.post('bill/saveApproved', invoiceBody(vendor, [line]));
  const stock = async () => (await owner.get(`product/get/${goods.id}`)).quantity;
  const counted = await stock();
  expect(counted).toBeCloseTo(59.988);
  db.exec('PRAGMA user_version = 8');
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);

  // What is booked stays as it was counted, until the factor and the line are typed anew.
  const noted = await owner.post('bill/saveApproved', { ...bill, note: 'By phone' });
  expect(await stock()).toBe(counted);
  await owner.post('product/save', { id: goods.id, conversionFactor: 1 / 6 });
  // Id 0 enters the line as a new one, so it is counted by the new factor: 10 / (1/6) = 60. The
  // save before kept the line's id, and with it the old count.
  await owner.post('bill/saveApproved', { ...noted, items: [{ ...line, id: 0 }] });
  expect(await stock()).toBe(60);
  await close();
});

it('a backup from before exchange rates were kept knows those that its lines tell, and that of its table', async () => {
  const server = await testServer();
  const { businesses } = server.services;
  const { business: key } = server.owner;
  await server.owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 130 }] });
  const { debit, credit } = roleLines(server.db);
  const books = { db: server.db, business: emptyBusiness, year: { ...testYear, number: 1 } };
  // The rate is told only by the two amounts of the debit line: 500 for 5 dollars is 100, and 600
  // is 120.
  const made = [100, 100, 120].map((rate) => {
    const lines = [
      debit(AccountType.BankFees, 5 * rate, { currency: 'USD', currencyAmount: 5 }),
      credit(AccountType.OtherRevenue, 5 * rate),
    ];
    return post(books, { type: DocumentType.Normal, date: testYear.startDate, description: '', lines });
  });
  server.db.exec('DROP TABLE enteredRates');
  await businesses.backUp(key, BackupType.Manual);
  await businesses.restore(key, businesses.backups(key)[0]);

  const rateAfter = enteredRates(businesses.open(key)!);
  const rows = businesses.open(key)!.all<{ afterId: number }>('SELECT afterId FROM enteredRates ORDER BY afterId');
  // The second entry repeats the rate of 100 and gets no row. The 130 of the currency table comes
  // last, although it was set before the entries were posted.
  expect(rows.map(({ afterId }) => rateAfter(afterId, testYear.endDate, 'USD'))).toEqual([100, 120, 130]);
  expect(rows.slice(0, 2).map(({ afterId }) => afterId)).toEqual([made[0], made[2]]);
  await server.close();
});

it('passes over mistyped exchange rates of older books, but not for what was written at them', async () => {
  const { db, owner, services, close } = await testServer();
  const { businesses } = services;
  // 10 and 1000 are each ten times off from the 100 between them, as if a digit were missing or
  // too many; 101 is an ordinary change.
  for (const rate of [10, 100, 1000, 101]) {
    await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
  }
  const tables = db.all<{ afterId: number }>('SELECT afterId FROM enteredRates ORDER BY afterId');
  db.exec('ALTER TABLE enteredRates DROP COLUMN corrected; DELETE FROM doneOnce');
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);

  const rateAfter = enteredRates(businesses.open(owner.business)!);
  const rates = [false, true].map((isWritten) =>
    tables.map(({ afterId }) => rateAfter(afterId, testYear.endDate, 'USD', isWritten)),
  );
  // The first row leaves out the mistyped rates: 10 gives way to the 100 after it, and 1000 to
  // 101. The second asks for what was written at the time, so each rate stays as entered.
  expect(rates).toEqual([
    [100, 100, 101, 101],
    [10, 100, 1000, 101],
  ]);
  await close();
});

it('a payment of what the books held has paid all in a backup from when that was asked for', async () => {
  const server = await testServer();
  const { owner, services } = server;
  const { bank } = await addTreasury(server);
  const { customer, service } = await addTraders(owner);
  const setRate = (rate: number) =>
    owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
  const owed = async () =>
    (await owner.post('report/getContactBalance', { contactId: customer.id, currency: 'IRR' })).own;
  await setRate(100);
  const lines = [invoiceLine(service, 1, 10)];
  await owner.post('sales/saveApproved', invoiceBody(customer, lines, { currency: 'USD', currencyRate: 100 }));
  await setRate(150);
  await owner.post('receipt/save', receiptBody('receipt', customer, 1000, [byBank(bank, 1000)]));
  // The sale of 10 dollars was booked at 1000 but is worth 1500 at the new rate, so a payment of
  // 1000 leaves 500 open.
  expect(await owed()).toBe(500);

  // Without this table the book counts as one from when 1000, all that the books held, was asked
  // for and paid. The same payment then leaves nothing open.
  services.businesses.open(owner.business)!.exec('DROP TABLE paidByBooks');
  await services.businesses.backUp(owner.business, BackupType.Manual);
  await services.businesses.restore(owner.business, services.businesses.backups(owner.business)[0]);
  expect(await owed()).toBe(0);
  await server.close();
});

it('dollars that were paid as agreed before their sale became dearer stay paid in a backup of an older version', async () => {
  const server = await testServer();
  const { owner, services, db } = server;
  const { bank } = await addTreasury(server);
  const { customer, service } = await addTraders(owner);
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 100 }] });
  const inDollars = { currency: 'USD', currencyRate: 90 };
  const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 100)], inDollars));
  const receipt = await owner.post('receipt/save', receiptBody('receipt', customer, 9000, [byBank(bank, 9000)]));
  const items = [{ ...sale.items[0], unitPrice: 101 }];
  await owner.post('sales/saveApproved', { ...sale, items });

  const accountId = accountOf(db, AccountType.AccountsReceivable);
  // This is the state at the time of the payment: 100 dollars at 90 are 9000, which the receipt
  // takes away in full. The dollar added to the price since then is not in it.
  const closed = [
    { documentId: sale.document.id, accountId, currency: 'USD', ownUnits: 10_000, units: 9000 },
    { documentId: receipt.document.id, accountId, currency: 'IRR', ownUnits: -9000, units: -9000 },
  ];
  // A new book has no such table, so the test creates it in the older form and fills in the one
  // payment by hand.
  db.exec(`DROP TABLE enteredMoney;
    CREATE TABLE closedByPayment (documentId INTEGER NOT NULL, contactId INTEGER NOT NULL, payoff TEXT NOT NULL)`);
  db.run(
    'INSERT INTO closedByPayment VALUES (?, ?, ?)',
    receipt.document.id,
    customer.id,
    JSON.stringify({ accountId, paid: -9000, hasSettled: true, closed }),
  );
  await services.businesses.backUp(owner.business, BackupType.Manual);
  await services.businesses.restore(owner.business, services.businesses.backups(owner.business)[0]);
  const asked = { contactId: customer.id, currency: 'USD' };
  // Of 101 dollars, 100 stay paid at the agreed rate and 1 is owed. At the table's rate of 100,
  // the 9000 would have paid only 90 dollars and left 11.
  expect(await owner.post('report/getContactBalance', asked)).toMatchObject({ own: 1, others: 0 });
  await server.close();
});
