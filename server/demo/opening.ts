/*
 * Enters the balances with which the demo's year begins: banks, cash, stock, debts on both sides,
 * other assets, liabilities and equity, and cheques still open. Each section is saved as a list of
 * items, most of them built by one helper that finds the account and sets the side and the amount.
 * It needs the contacts, products, warehouses and money accounts in demo.cast, and leaves the
 * opening cash and debts there for the treasury to go on from. The cheques come last and are then
 * carried forward to today.
 */
import { AccountType, TransactionType } from '../../common/enums';
import { OpeningBalanceItemType } from '../../common/opening-balance';
import { check } from '../areas/treasury/check';
import { paidSteps, receivedSteps, takeStep } from '../areas/treasury/check-steps';
import { type Item, saveSection } from '../areas/year-end/opening-balance';
import { accountOf, type Role } from '../kinds/account';
import { addDays } from '../ledger/periods';
import { type Debt, type Demo, million } from './demo';

const { Debit, Credit } = TransactionType;
const Section = OpeningBalanceItemType;

/** What the company brings along from the year before, section by section as its accountant would enter it. */
export function addOpening(demo: Demo): void {
  const { books, cast, random, shops } = demo;
  const save = (itemType: OpeningBalanceItemType, ...items: Item[]) => saveSection(books, { itemType, items });
  // A string is looked up as an account's name, anything else as a role that the books tie to an
  // account.
  const on = (account: Role | string, type: TransactionType, balance: number, more = {}): Item => {
    const id = typeof account === 'string' ? demo.account(account) : accountOf(books.db, account);
    return { account: { id }, type, balance, currencyRate: 1, ...more };
  };
  const millions = (from: number, to: number) => random.whole(from, to) * million;
  const owing = (role: Role, type: TransactionType, debts: Debt[]) =>
    debts.map(({ party, amount }) => on(role, type, amount, { contact: party }));

  const [warehouse] = cast.warehouses;
  const goods = cast.products.map((product) => {
    // Rounded up, so that even a small shop has whole pieces of each product: a draw of 7 with
    // shops at 1.5 gives 10.5, thus 11.
    const quantity = Math.ceil(random.whole(4, 24) * shops);
    return on(AccountType.Inventory, Debit, quantity * product.cost, { product, quantity, warehouse });
  });
  const debtors = cast.customers.slice(0, 12).map((party) => ({ party, amount: millions(20, 400) }));
  const creditors = cast.vendors.slice(0, 5).map((party) => ({ party, amount: millions(80, 600) }));
  // The treasury starts its count of the cash desk from this same figure and later collects and
  // repays these very debts, so the amounts must equal those saved below.
  cast.opening = { cash: 86 * million, debtors, creditors };

  save(
    Section.Bank,
    on(AccountType.Bank, Debit, Math.round(4_850 * shops) * million, { bank: { id: cast.bank } }),
    on(AccountType.Bank, Debit, 1_320 * million, { bank: { id: cast.secondBank } }),
  );
  save(Section.Cash, on(AccountType.Cash, Debit, cast.opening.cash, { cash: { id: cast.cash } }));
  save(Section.PettyCash, on(AccountType.PettyCash, Debit, 60 * million, { pettyCash: { id: cast.pettyCash } }));
  save(Section.Inventory, ...goods);
  save(Section.AccountReceivable, ...owing(AccountType.AccountsReceivable, Debit, debtors));
  save(Section.AccountsPayable, ...owing(AccountType.AccountsPayable, Credit, creditors));
  // Accumulated depreciation stands among the assets but on the credit side, so the vehicles come
  // to 5,400 less 900, or 4,500 million net.
  save(
    Section.OtherAssets,
    on('اثاثه و منصوبات', Debit, 680 * million, { description: 'قفسه‌ها و میز پیشخوان' }),
    on('وسایل نقلیه', Debit, 5_400 * million, { description: 'وانت حمل بار' }),
    on('استهلاک انباشتهٔ وسایل نقلیه', Credit, 900 * million),
  );
  save(Section.OtherLiabilities, on('ذخیرهٔ مزایای پایان خدمت کارکنان', Credit, 540 * million));
  save(
    Section.OtherEquity,
    on(AccountType.LegalReserve, Credit, 750 * million),
    on(AccountType.RetainedEarnings, Credit, 2_490 * million),
  );
  addChecks(demo);
}

/** Those that have fallen due since are cleared; one of each side runs to the year's end. */
function addChecks({ books, cast, today }: Demo): void {
  const { year } = books;
  const bank = { id: cast.bank };
  // The days count from the start of the year: 33 falls due early in it, 355 close to its end.
  const item = (number: string, millions: number, days: number, more: object): Item => ({
    balance: millions * million,
    currencyRate: 1,
    check: { number, amount: millions * million, date: addDays(year.startDate, days), ...more },
  });
  const from = (place: number, payerBank: string) => ({
    payer: cast.customers[place],
    payerBank,
    payerBankBranch: 'مرکزی',
  });
  const to = (place: number) => ({ payBank: bank, payee: cast.vendors[place].displayName });
  // Handed to the bank six days before the year began, so this cheque enters the year as already
  // in collection.
  const deposited = { depositBank: bank, depositDate: addDays(year.startDate, -6) };
  const sections: [OpeningBalanceItemType, Item[]][] = [
    [Section.NotesReceivable, [item('418207', 240, 33, from(0, 'ملی')), item('552913', 180, 355, from(1, 'تجارت'))]],
    [Section.ChecksInCollection, [item('306644', 160, 19, { ...from(2, 'سامان'), ...deposited })]],
    [Section.NotesPayable, [item('730398', 210, 40, to(0)), item('730399', 150, 350, to(1))]],
  ];
  sections.forEach(([itemType, items]) => saveSection(books, { itemType, items }));
  // The cheques are read back because a step needs their ids, and by date so that the steps are
  // taken in order of time. No filter is given, so a cheque stored earlier by other code would be
  // cleared here too.
  for (const { id, date, paidCheck, depositBank } of check.all(books, null, [{ selector: 'date' }])) {
    // The company's own cheques are told apart first; of the received ones, a deposited cheque
    // needs a different step from one still in hand.
    const step = paidCheck ? paidSteps.clear : depositBank ? receivedSteps.clearDeposit : receivedSteps.clear;
    if (date!.slice(0, 10) <= today) takeStep(books, step, { checkId: id, dateTime: date, bank });
  }
}
