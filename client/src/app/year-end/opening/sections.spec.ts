/*
 * Checks how stored opening-balance lines become section rows, what typing into a row does to its
 * amounts, and what a save would send for it. Most tests build an opening with one helper, take a
 * section from it, change a row through its setters and compare the result with worked numbers.
 * The business and the record get different dollar rates, so an expected amount tells which rate
 * was applied. The last tests work mainly on product rows, whose price, quantity and amount depend
 * on one another.
 */
import { AccountType, DetailType, MainAccountType, TransactionType } from '@common/enums';
import '@common/localization/locale';
import { Account } from '@core/models/account';
import { Bank } from '@core/models/bank';
import { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import { Document } from '@core/models/document';
import { FinancialYear } from '@core/models/financial-year';
import { notChosen, notEntered, OpeningBalanceItem, OpeningBalanceProductItem } from '@core/models/opening-balance';
import { Product } from '@core/models/product';
import { Transaction } from '@core/models/transaction';
import { otherSection } from './account-sections';
import { checksInCollectionSection, notesPayableSection, notesReceivableSection } from './check-sections';
import { equationOf } from './equation';
import type { Opening, Section } from './section';
import { contactSection, holderSection, inventorySection } from './sections';

const { Assets, Equity } = MainAccountType;
/**
 * The worth of one dollar in rials, in the shape that both the business and the record take as
 * their table.
 */
const rate = (rate: number) => ({ items: [{ from: 'USD', to: 'IRR', rate }] });
const dollars = new Bank({ id: 5, currency: 'USD' });

/**
 * The business converts a dollar at 2 and the record at 3, so 10 dollars come to 20 or 30
 * depending on the table used. Whatever is passed in replaces the record's defaults, its rate
 * table included. Each account's id equals its role, which lets an expectation name the account by
 * role.
 */
function openingOf(record: object = {}): Opening {
  const roles = [AccountType.Bank, AccountType.Inventory, AccountType.NotesPayable];
  return {
    business: new Business({ supportMultiCurrency: true, otherCurrencies: 'USD', currencyConversionTable: rate(2) }),
    financialYear: new FinancialYear(),
    document: new Document({ transactions: [], currencyConversionTable: rate(3), ...record }),
    accounts: roles.map((accountType) => new Account({ id: accountType, accountType })),
    shareHolders: [],
  };
}

/**
 * Takes the path of a save: the section turns the row into a transaction, and the item made from
 * that is reduced to the plain object compared here.
 */
const sent = ({ business, document }: Opening, section: Section, row: object) =>
  new OpeningBalanceItem(section.lineOf!(row), business, document, section.itemType!).toSmallObject();

it('sends a foreign balance with the record’s own rate, whichever of holder and balance came first', () => {
  const opening = openingOf();
  const banks = holderSection(opening, 'Bank');
  // The balance is set while the row has no bank yet, so the currency isn't known at that moment.
  // Setting the bank must work the amount out again: 10 × 3 = 30.
  const row = Object.assign(banks.newRow!(), { balance: 10 }, { bank: dollars });
  expect(row.amount).toBe(30);
  expect(sent(opening, banks, row)).toEqual({
    balance: 10,
    amount: 30,
    currency: 'USD',
    currencyRate: 3,
    type: TransactionType.Debit,
    description: '',
    account: { id: AccountType.Bank },
    bank: { id: 5 },
  });

  // A cheque to be paid takes its currency from the bank that pays it, and its line stands on the
  // credit side.
  const notes = notesPayableSection(opening);
  expect(sent(opening, notes, Object.assign(notes.newRow!(), { payBank: dollars, amount: 4 }))).toMatchObject({
    balance: 4,
    currency: 'USD',
    currencyRate: 3,
    type: TransactionType.Credit,
    check: { currency: 'USD', payBank: { id: 5 } },
  });
});

it('values and describes a row that is typed anew like the line that it replaces', () => {
  const [bank, contact] = [{ id: 5, currency: 'USD' }, { id: 6 }];
  // Each line holds 10 dollars worth 70, a rate of 7 that appears in neither table. An amount
  // worked out at 7 can therefore only come from the stored line.
  const line = (accountType: AccountType, more: object) => ({
    account: { accountType },
    currency: 'USD',
    currencyAmount: 10,
    amount: 70,
    description: 'Carried over',
    ...more,
  });
  const product = { id: 8 };
  const transactions = [
    line(AccountType.Bank, { bank }),
    line(AccountType.AccountsReceivable, { contact }),
    line(AccountType.Inventory, { product, quantity: 2 }),
  ];
  // Without a table of its own the record falls back on the business's rate of 2.
  const opening = openingOf({ transactions, currencyConversionTable: null });
  // This is a new row, not the stored one; it is tied to the old line by the bank it names.
  const holder = Object.assign(holderSection(opening, 'Bank').newRow!(), { bank: dollars, balance: 20 });
  const debtor = { contact: new Contact(contact), currency: 'USD', balance: 20 };
  // The second object is assigned last, so a contact in it replaces the debtor's after the balance
  // was set, and the amount has to follow.
  const worth = (row: object) => Object.assign(contactSection(opening, 'Debtors').newRow!(), debtor, row).amount;
  // Bank 5 and contact 6 have stored lines, so 20 dollars are worth 20 × 7 = 140. Contact 7 has
  // none and gets the business's rate: 20 × 2 = 40.
  expect([holder.amount, worth({}), worth({ contact: new Contact({ id: 7 }) })]).toEqual([140, 140, 40]);
  const stock = inventorySection(opening);
  // The first is a row typed anew, the second a stored one; both must keep the description of
  // their line.
  const described = [sent(opening, holderSection(opening, 'Bank'), holder), sent(opening, stock, stock.rows[0])];
  expect(described).toMatchObject(Array(2).fill({ description: 'Carried over' }));
});

it.each([
  ['Bank', AccountType.Bank, { bank: { id: 5 } }, (opening: Opening) => holderSection(opening, 'Bank')],
  [
    'Debtors',
    AccountType.AccountsReceivable,
    { contact: { id: 6 } },
    (opening: Opening) => contactSection(opening, 'Debtors'),
  ],
] as const)(
  'keeps what the year before has left on the other side of %s, and lets it be typed on either',
  (_, accountType, of, sectionOf) => {
    const { Debit, Credit } = TransactionType;
    const line = { account: { accountType }, type: Credit, amount: 70, currencyAmount: 70, ...of };
    // Rows keep the order of the lines, so the first is the one on the unusual credit side and the
    // second the usual debit.
    const opening = openingOf({ transactions: [line, { ...line, type: Debit }] });
    const section: Section = sectionOf(opening);
    const [row, usual] = section.rows;
    // Builds the line afresh at each call, so it reflects whatever balance was typed last.
    const saved = () => ['balance', 'type'].map((member) => sent(opening, section, row)[member]);
    const { allowsNegative } = section.columns.find(({ dataField }) => dataField === 'balance')!;
    // The turned row may go below zero and is listed in brackets, with Persian digits; the usual
    // one may not.
    expect([allowsNegative!(row), allowsNegative!(usual), section.listItem(row)]).toMatchObject([
      true,
      false,
      { start: '(۷۰)' },
    ]);
    // In the row the balance is −70, but a line carries no sign: it is sent as 70 with the side
    // that the sign stands for. Typing 20 moves it to debit, −30 back to credit.
    expect(saved()).toEqual([70, Credit]);
    row.balance = 20;
    expect(saved()).toEqual([20, Debit]);
    row.balance = -30;
    expect(saved()).toEqual([30, Credit]);
  },
);

it('types what is owed to a dollar account in dollars, and lists it in rials', () => {
  const debts = otherSection(openingOf(), 'OtherLiabilities');
  const row = debts.newRow!();
  // Columns without a currency function add nothing, which leaves the money columns in their
  // order.
  const currencies = () => debts.columns.flatMap(({ currencyOf }) => currencyOf?.(row) ?? []);
  expect(currencies()).toEqual(['IRR', 'IRR', 'IRR']);
  row.account = new Account({ detailType: DetailType.Bank });
  Object.assign(row, { detail: dollars, credit: 10 });
  // The two typed amounts switch to the currency of the chosen detail, while the converted one
  // stays in the business's. The 10 dollars are then listed as 10 × 3 = 30 rials.
  expect(currencies()).toEqual(['USD', 'USD', 'IRR']);
  expect(debts.listItem(row)).toMatchObject({ start: '۰', end: '۳۰' });
});

it('tells in its sheets what foreign money is worth, on which side it stands', () => {
  const line = (accountType: AccountType, more: object) => ({
    account: { accountType },
    type: TransactionType.Debit,
    currency: 'USD',
    currencyAmount: 10,
    amount: 70,
    ...more,
  });
  const transactions = [
    line(AccountType.Bank, { bank: { id: 5, currency: 'USD' } }),
    line(AccountType.AccountsReceivable, { contact: { id: 6 }, type: TransactionType.Credit }),
    line(AccountType.NotesReceivable, { check: { id: 7, currency: 'USD', amount: 10, payer: { id: 6 } } }),
  ];
  // With dollars in use, balances in their own currency get the format 'N', so looking for 'C'
  // below finds the converted amount.
  const opening = openingOf({ transactions });
  const sections: Section[] = [
    holderSection(opening, 'Bank'),
    contactSection(opening, 'Debtors'),
    notesReceivableSection(opening),
  ];
  const told = sections.map(({ sheet, rows }) => sheet.find(([, , format]) => format === 'C')![1](rows[0]));
  // The debtor's line is a credit, against the side of its section, hence −70.
  expect(told).toEqual([70, -70, 70]);
});

it('keeps a stored price until a product is picked, and sends the serial numbers of the row’s product', () => {
  // Both codes occur among the serial numbers, so the result shows that they are matched by the
  // code and not by the product code.
  const product = { id: 7, code: '007', productCode: '008', purchaseCost: 50 };
  const opening = openingOf({
    transactions: [{ account: { accountType: AccountType.Inventory }, product, quantity: 4, amount: 100 }],
    serialNumbers: [
      { productCode: '007', serial: 'A' },
      { productCode: '008', serial: 'B' },
    ],
  });
  const stock = inventorySection(opening);
  const [row] = stock.rows;
  // The stored 100 stands for 4 pieces at 25, though the product's purchase cost is 50.
  expect(sent(opening, stock, row)).toMatchObject({ balance: 100, quantity: 4, serialNumbers: ['A'] });
  // Setting a product, even the same one, takes over its cost: 4 × 50 = 200.
  row.product = new Product(product);
  expect(row.amount).toBe(200);
});

it('names all that a cheque lacks, and wants a deposit bank in its currency', () => {
  const { newRow, faults } = checksInCollectionSection(openingOf());
  // The order matters, since the reasons are joined one to a line in the order in which they are
  // found.
  const lacking = [notChosen('Payer'), ...['Number', 'Amount', 'Bank'].map(notEntered), notChosen('Deposit-Bank')];
  expect(faults!(newRow!())).toBe(lacking.join('\n'));
  const check = Object.assign(newRow!(), {
    payer: new Contact(),
    number: '1',
    amount: 1,
    payerBank: 'M',
    depositBank: dollars,
  });
  // The new cheque isn't in dollars, but its deposit bank is. With the currency set to match, no
  // fault is left, which is the empty string.
  expect(faults!(check)).toBe('Currency-Differs');
  expect(faults!(Object.assign(check, { currency: 'USD' }))).toBe('');
});

it('shows no day of deposit for a cheque that was set back to open', () => {
  const lineOf = (check: object) => ({ check, account: { accountType: AccountType.ChecksInCollection } });
  const day = '2026-05-01T00:00:00';
  const transactions = [{ depositBank: dollars, depositDate: day }, { depositDate: '1000-01-01T00:00:00' }].map(lineOf);
  const { rows } = checksInCollectionSection(openingOf({ transactions }));
  // The year 1000 marks a day that isn't set and must come out as null. Months count from zero, so
  // 4 is May, and a time without a zone is read as local.
  expect(rows.map(({ depositDate }) => depositDate)).toEqual([new Date(2026, 4, 1), null]);
});

it('counts every line on one tile, by its side', () => {
  // The sign of the amount picks the side, as lines themselves hold no negative amounts.
  const line = (mainAccountType: number, accountType: number, amount: number) => ({
    account: { mainAccountType, accountType },
    type: amount > 0 ? TransactionType.Debit : TransactionType.Credit,
    amount: Math.abs(amount),
  });
  const transactions = [
    line(Assets, AccountType.Bank, 100),
    line(Assets, AccountType.General, -30),
    line(Equity, AccountType.OpeningCapital, -75),
    line(Equity, AccountType.Withdrawals, 5),
  ];
  const shown = equationOf(openingOf({ transactions })).map(({ sum, tiles }) => [
    sum,
    ...tiles.flatMap(({ title, amount }) => (amount ? `${title} ${amount}` : [])),
  ]);
  // Assets count debits as positive: 100 − 30 = 70. Equity counts credits: 75 − 5 = 70. Tiles at
  // zero are dropped by the mapping above, so liabilities show just their sum.
  expect(shown).toEqual([[70, 'Bank 100', 'OtherAssets -30'], [0], [70, 'Capital 75', 'Other -5']]);
});

it('begins with the reserve whose tile was opened', () => {
  const opening = openingOf();
  const roles = [AccountType.LegalReserve, AccountType.RetainedEarnings];
  opening.accounts = roles.map((accountType) => new Account({ accountType }));
  const [, , { tiles }] = equationOf(opening);
  const firstOf = (title: string) =>
    tiles.find((tile) => tile.title === title)!.open(opening).rows[0].account.accountType;
  // The legal reserve comes first among the accounts, so the second case proves that the order
  // follows the tile and not the list.
  expect(['LegalReserve', 'RetainedEarnings'].map(firstOf)).toEqual(roles);
});

it.each([
  [1.25, 42_134, 337_070],
  [3, 100, 333.33],
])('multiplies the price that was typed for %d pieces when there are ten', (quantity, amount, sum) => {
  // Dividing 42,134 by 1.25 gives 33,707.2, but a price of 33,707 also explains the sum, as
  // 42,133.75 rounds to it; ten then cost 337,070. For 3 pieces at 100 no whole price fits, so the
  // fraction is kept.
  const row = new OpeningBalanceProductItem(Object.assign(new Transaction(), { quantity, amount }));
  row.quantity = 10;
  expect(row.amount).toBeCloseTo(sum);
});

it('counts no goods for a stored value, and tells their price once somebody has', () => {
  // One row goes through all the steps, each building on the one before. While no price was typed,
  // the stored 7000 holds and the price follows the quantity: 7000 / 7, then 7000 / 70. A typed
  // 150 takes over, 80 × 150 = 12,000, and a price of zero brings the stored value back.
  const row = new OpeningBalanceProductItem(Object.assign(new Transaction(), { quantity: 0, amount: 7000 }));
  expect(row).toMatchObject({ quantity: 0, amount: 7000 });
  expect(Object.assign(row, { quantity: 7 })).toMatchObject({ unitPrice: 1000, amount: 7000 });
  expect(Object.assign(row, { quantity: 70 })).toMatchObject({ unitPrice: 100, amount: 7000 });
  expect(Object.assign(row, { unitPrice: 150, quantity: 80 })).toMatchObject({ unitPrice: 150, amount: 12_000 });
  expect(Object.assign(row, { unitPrice: 0, quantity: 10 })).toMatchObject({ unitPrice: 700, amount: 7000 });
});

it('values seven bottles of a dozen at the price of seven', () => {
  const product = new Product({ subUnit: 'bottle', conversionFactor: 12, purchaseCost: 1_200_000 });
  const row = Object.assign(new OpeningBalanceProductItem(), { quantity: 0.5833, product });
  // 0.5833 is 7/12 cut to four decimals, and taken literally would give 699,960. The amount is
  // that of seven whole bottles; 1.5833 likewise stands for nineteen.
  expect(row.amount).toBe(700_000);
  expect(Object.assign(row, { quantity: 1.5833 }).amount).toBe(1_900_000);
});

it('goes on in the warehouse of the last row, where the new one can show and offer it', () => {
  const placed = (active: boolean, useInventorySystem: boolean) => {
    const line = { account: { accountType: AccountType.Inventory }, product: { id: 8 }, warehouse: { id: 3, active } };
    const financialYear = new FinancialYear({ useInventorySystem });
    const { newRow } = inventorySection({ ...openingOf({ transactions: [line] }), financialYear });
    return newRow!().warehouse?.id;
  };
  // Both the inventory system and an active warehouse are needed; lacking either, the new row
  // starts without one.
  expect([placed(true, true), placed(false, true), placed(true, false)]).toEqual([3, undefined, undefined]);
});
