import { AccountType, DocumentStatus, DocumentType, TransactionType } from '../../common/enums';
import { accountOf } from '../ledger/accounts';
import { addDays } from '../ledger/periods';
import { type Books, type EntryLine, post } from '../ledger/posting';
import type { Cast, Demo, DemoSize, Party, Product } from './demo';
import type { Random } from './random';

interface Occurrence {
  date: string;
  description: string;
  lines: EntryLine[];
  projectId?: number;
  type?: DocumentType;
  status?: DocumentStatus;
}

const thousand = 1000;
const million = 1000 * thousand;
const vat = 0.1;
/** Trade rises before the new year and in early autumn. */
const season = [0.6, 0.9, 1, 1.05, 1, 1.15, 1.2, 1.1, 1, 1, 1.15, 1.4];

/** The pace at which the amounts below are those of one shop. */
const ofOneShop = 70;

/** Lives through the year up to today, day by day, and books what happened. */
export function addDocuments({ books, cast, random, size, today }: Demo): void {
  const occurrences = new Year(books, cast, random, size, today).tell();
  occurrences.sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0));
  for (const occurrence of occurrences) post(books, { type: DocumentType.Normal, ...occurrence });
}

const sum = (lines: EntryLine[]) => lines.reduce((total, { amount }) => total + amount, 0);

class Year {
  private readonly told: Occurrence[] = [];
  private readonly accounts = new Map<AccountType, number>();
  private readonly expenses: Map<string, number>;
  /** Goods on the shelf, and those sold since they were last ordered. */
  private readonly stock = new Map<Product, number>();
  private readonly sold = new Map<Product, number>();
  private inCashDesk = 86 * million;
  private outOfPettyCash = 0;
  private vatReceived = 0;
  private vatPaid = 0;
  private readonly shops: number;

  constructor(
    private readonly books: Books,
    private readonly cast: Cast,
    private readonly random: Random,
    private readonly pace: DemoSize,
    private readonly today: string,
  ) {
    const rows = books.db.all<{ id: number; name: string }>('SELECT id, name FROM account WHERE accountType = 0');
    this.expenses = new Map(rows.map(({ name, id }) => [name, id]));
    this.shops = Math.max(1, pace.sales / ofOneShop);
  }

  tell(): Occurrence[] {
    this.open();
    let day = this.books.year.startDate;
    let monthEnd = this.later(day, 29, 29);
    let quarterEnd = this.later(day, 92, 92);
    for (let place = 0; day <= this.today; place++, day = addDays(day, 1)) {
      const isFriday = new Date(`${day}T00:00:00Z`).getUTCDay() === 5;
      const isNewYear = day.slice(5) >= '03-21' && day.slice(5) <= '03-24';
      if (isFriday || isNewYear) continue;
      const rate = season[Math.floor(place / 30.5) % 12] / 26;
      this.times(this.pace.sales * rate, () => this.sell(day));
      this.times(this.pace.purchases * rate, () => this.buy(day));
      if (day >= monthEnd) {
        this.endOfMonth(day);
        monthEnd = this.later(monthEnd, 30, 30);
      }
      if (place % 7 === 3) this.spendPettyCash(day);
      if (day >= quarterEnd) {
        this.settleVat(day);
        quarterEnd = this.later(quarterEnd, 91, 91);
      }
    }
    return this.told.filter(({ date }) => date <= this.today && date <= this.books.year.endDate);
  }

  /** On average so many times. */
  private times(average: number, work: () => void): void {
    const count = Math.floor(average + this.random.next());
    for (let i = 0; i < count; i++) work();
  }

  private line(type: TransactionType, role: AccountType, amount: number, detailId = 0, more = {}): EntryLine {
    if (!this.accounts.has(role)) this.accounts.set(role, accountOf(this.books.db, role as never));
    return { accountId: this.accounts.get(role)!, type, amount, detailId, ...more };
  }
  private debit = (role: AccountType, amount: number, detailId?: number, more?: object) =>
    this.line(TransactionType.Debit, role, amount, detailId, more);
  private credit = (role: AccountType, amount: number, detailId?: number, more?: object) =>
    this.line(TransactionType.Credit, role, amount, detailId, more);
  private spent = (account: string, amount: number): EntryLine => ({
    accountId: this.expenses.get(account)!,
    type: TransactionType.Debit,
    amount,
  });

  private open(): void {
    const { customers, vendors, shareHolders, products, bank, secondBank, cash, pettyCash } = this.cast;
    const { random, shops } = this;
    const { startDate } = this.books.year;
    const millions = (from: number, to: number) => random.whole(from, to) * million;
    for (const product of products) this.stock.set(product, Math.ceil(random.whole(4, 24) * shops));
    const debtors = customers.slice(0, 12).map((party) => ({ party, amount: millions(20, 400) }));
    const creditors = vendors.slice(0, 5).map((party) => ({ party, amount: millions(80, 600) }));

    const assets = [
      this.debit(AccountType.Bank, Math.round(4_850 * shops) * million, bank),
      this.debit(AccountType.Bank, 1_320 * million, secondBank),
      this.debit(AccountType.Cash, this.inCashDesk, cash),
      this.debit(AccountType.PettyCash, 60 * million, pettyCash),
      ...debtors.map(({ party, amount }) => this.debit(AccountType.AccountsReceivable, amount, party.id)),
      ...[...this.stock].map(([{ id, cost }, quantity]) =>
        this.debit(AccountType.Inventory, quantity * cost, id, { quantity }),
      ),
      this.spent('اثاثه و منصوبات', 680 * million),
      this.spent('وسایل نقلیه', 5_400 * million),
    ];
    const debts = creditors.map(({ party, amount }) => this.credit(AccountType.AccountsPayable, amount, party.id));
    const capital = sum(assets) - sum(debts);
    const share = Math.floor(capital / shareHolders.length);
    const shares = shareHolders.map(({ id }, place) =>
      this.credit(AccountType.OpeningCapital, place ? share : capital - share * (shareHolders.length - 1), id),
    );
    this.told.push({
      type: DocumentType.Opening,
      date: startDate,
      description: 'سند افتتاحیه',
      lines: [...assets, ...debts, ...shares],
    });
    debtors.forEach(({ party, amount }) => this.receive(this.later(startDate, 5, 60), party, amount));
    creditors.forEach(({ party, amount }) => this.pay(this.later(startDate, 10, 60), party, amount));
  }

  private sell(date: string): void {
    const { random, cast, stock, sold } = this;
    // Some come every week.
    const customer = cast.customers[Math.floor(random.next() ** 2 * cast.customers.length)];
    const goods: EntryLine[] = [];
    for (const product of this.some(cast.products)) {
      const wanted = random.whole(1, product.cost > 10 * million ? 2 : 9);
      const quantity = Math.min(wanted, stock.get(product)!);
      if (quantity === 0) continue;
      stock.set(product, stock.get(product)! - quantity);
      sold.set(product, (sold.get(product) ?? 0) + quantity);
      const more = { quantity, description: product.name };
      goods.push(this.credit(AccountType.Sales, quantity * product.price, product.id, more));
    }
    if (goods.length === 0) return;
    const tax = Math.round(sum(goods) * vat);
    const total = sum(goods) + tax;
    this.vatReceived += tax;
    this.told.push({
      date,
      description: `فروش کالا به ${customer.displayName}`,
      projectId: random.chance(20) ? random.one(cast.projects) : undefined,
      lines: [
        this.debit(AccountType.AccountsReceivable, total, customer.id),
        ...goods,
        this.credit(AccountType.SalesVat, tax),
      ],
    });
    if (total < 60 * million && random.chance(50)) {
      this.inCashDesk += total;
      this.receive(date, customer, total, this.debit(AccountType.Cash, total, cast.cash));
    } else if (random.chance(92)) {
      this.receive(this.later(date, 5, 45), customer, total);
    }
  }

  private receive(date: string, { id, displayName }: Party, amount: number, into?: EntryLine): void {
    const { bank, secondBank } = this.cast;
    into ??= this.debit(AccountType.Bank, amount, this.random.chance(85) ? bank : secondBank);
    const lines = [into, this.credit(AccountType.AccountsReceivable, amount, id)];
    this.told.push({ date, description: `دریافت از ${displayName}`, lines });
  }

  private pay(date: string, { id, displayName }: Party, amount: number): void {
    const lines = [
      this.debit(AccountType.AccountsPayable, amount, id),
      this.credit(AccountType.Bank, amount, this.cast.bank),
    ];
    this.told.push({ date, description: `پرداخت به ${displayName}`, lines });
  }

  /** Orders again what was sold, the most urgent first. */
  private buy(date: string): void {
    const { cast, sold, stock } = this;
    const urgent = [...sold].sort(([a, soldOfA], [b, soldOfB]) => soldOfB / stock.get(b)! - soldOfA / stock.get(a)!);
    const goods = urgent.slice(0, this.random.whole(3, 9)).map(([product, quantity]) => {
      sold.delete(product);
      stock.set(product, stock.get(product)! + quantity);
      const more = { quantity, description: product.name };
      return this.debit(AccountType.Purchase, quantity * product.cost, product.id, more);
    });
    if (goods.length === 0) return;
    const vendor = this.random.one(cast.vendors);
    const tax = Math.round(sum(goods) * vat);
    const total = sum(goods) + tax;
    this.vatPaid += tax;
    this.told.push({
      date,
      description: `خرید کالا از ${vendor.displayName}`,
      lines: [
        ...goods,
        this.debit(AccountType.PurchaseVat, tax),
        this.credit(AccountType.AccountsPayable, total, vendor.id),
      ],
    });
    this.pay(this.later(date, 20, 60), vendor, total);
  }

  /** A few different ones. */
  private some<T>(list: T[]): Set<T> {
    return new Set(Array.from({ length: this.random.whole(1, 5) }, () => this.random.one(list)));
  }

  private endOfMonth(date: string): void {
    const { random, cast } = this;
    const fromBank = (description: string, ...spent: EntryLine[]) => {
      this.told.push({ date, description, lines: [...spent, this.credit(AccountType.Bank, sum(spent), cast.bank)] });
    };
    fromBank(
      'حقوق و بیمهٔ کارکنان',
      this.spent('حقوق پایه', 412 * million),
      this.spent('بیمهٔ سهم کارفرما', 82_400 * thousand),
    );
    fromBank('اجارهٔ فروشگاه و انبار', this.spent('اجاره', 180 * million));
    fromBank(
      'قبض‌های ماه',
      this.spent('آب، برق و گاز', random.whole(9_000, 21_000) * thousand),
      this.spent('تلفن و اینترنت', random.whole(4_000, 7_500) * thousand),
    );
    fromBank('کرایهٔ حمل بار', this.debit(AccountType.FreightExpense, random.whole(25, 70) * million));
    fromBank('کارمزد بانکی', this.debit(AccountType.BankFees, random.whole(600, 2_400) * thousand));
    if (random.chance(40)) fromBank('تبلیغات', this.spent('تبلیغات و بازاریابی', random.whole(15, 60) * million));
    fromBank('شارژ تنخواه', this.debit(AccountType.PettyCash, this.outOfPettyCash, cast.pettyCash));
    this.outOfPettyCash = 0;
    const takings = Math.floor(this.inCashDesk / million - 50) * million;
    if (takings > 0) {
      this.inCashDesk -= takings;
      this.told.push({
        date,
        description: 'واریز وجه صندوق به بانک',
        lines: [this.debit(AccountType.Bank, takings, cast.bank), this.credit(AccountType.Cash, takings, cast.cash)],
      });
    }
  }

  /** What was collected for the tax office, less what was paid to vendors. */
  private settleVat(date: string): void {
    const due = this.vatReceived - this.vatPaid;
    if (due <= 0) return;
    this.told.push({
      date,
      description: 'پرداخت مالیات بر ارزش افزودهٔ فصل',
      lines: [
        this.debit(AccountType.SalesVat, this.vatReceived),
        this.credit(AccountType.PurchaseVat, this.vatPaid),
        this.credit(AccountType.Bank, due, this.cast.bank),
      ],
    });
    this.vatReceived = this.vatPaid = 0;
  }

  private spendPettyCash(date: string): void {
    const [account, description] = this.random.one([
      ['پذیرایی و آبدارخانه', 'خرید اقلام پذیرایی'],
      ['ملزومات و نوشت‌افزار', 'خرید نوشت‌افزار'],
      ['ایاب و ذهاب کارکنان', 'کرایهٔ آژانس'],
      ['تعمیر و نگهداری', 'تعمیر قفسهٔ انبار'],
    ]);
    const amount = this.random.whole(1_500, 9_500) * thousand;
    this.outOfPettyCash += amount;
    this.told.push({
      date,
      description,
      // The latest slips wait for the accountant.
      status: date > addDays(this.today, -15) ? DocumentStatus.Draft : DocumentStatus.Approved,
      lines: [this.spent(account, amount), this.credit(AccountType.PettyCash, amount, this.cast.pettyCash)],
    });
  }

  private later(date: string, from: number, to: number): string {
    return addDays(date, this.random.whole(from, to));
  }
}
