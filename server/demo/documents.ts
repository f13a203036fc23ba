import { AccountType, DocumentStatus, DocumentType, InvoiceType, TransactionType } from '../../common/enums';
import { accountOf } from '../ledger/accounts';
import { addDays } from '../ledger/periods';
import { type EntryLine, post } from '../ledger/posting';
import { type Cast, type Demo, million, type Party, thousand, type Traded } from './demo';
import type { Random } from './random';

interface Occurrence {
  date: string;
  description: string;
  lines: EntryLine[];
  status?: DocumentStatus;
}

/** Lives through the year up to today, day by day, and books by hand what happened to its money. */
export function addDocuments(demo: Demo): void {
  const occurrences = new Year(demo).tell();
  occurrences.sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0));
  for (const occurrence of occurrences) post(demo.books, { type: DocumentType.Normal, ...occurrence });
}

const sum = (lines: EntryLine[]) => lines.reduce((total, { amount }) => total + amount, 0);

class Year {
  private readonly told: Occurrence[] = [];
  private readonly accounts = new Map<AccountType, number>();
  private readonly cast: Cast;
  private readonly random: Random;
  private inCashDesk: number;
  private outOfPettyCash = 0;
  private vatReceived = 0;
  private vatPaid = 0;

  constructor(private readonly demo: Demo) {
    this.cast = demo.cast;
    this.random = demo.random;
    this.inCashDesk = demo.cast.opening.cash;
  }

  tell(): Occurrence[] {
    const { invoices, opening } = this.cast;
    const { startDate } = this.demo.books.year;
    opening.debtors.forEach(({ party, amount }) => this.receive(this.later(startDate, 5, 60), party, amount));
    opening.creditors.forEach(({ party, amount }) => this.pay(this.later(startDate, 10, 60), party, amount));
    let monthEnd = addDays(startDate, 29);
    let quarterEnd = addDays(startDate, 92);
    let next = 0;
    for (const { date, place } of this.demo.workingDays()) {
      while (invoices[next]?.date === date) this.settle(invoices[next++]);
      if (date >= monthEnd) {
        this.endOfMonth(date);
        monthEnd = addDays(monthEnd, 30);
      }
      if (place % 7 === 3) this.spendPettyCash(date);
      if (date >= quarterEnd) {
        this.settleVat(date);
        quarterEnd = addDays(quarterEnd, 91);
      }
    }
    return this.told.filter(({ date }) => date <= this.demo.today);
  }

  private line(type: TransactionType, role: AccountType, amount: number, detailId = 0, more = {}): EntryLine {
    if (!this.accounts.has(role)) this.accounts.set(role, accountOf(this.demo.books.db, role as never));
    return { accountId: this.accounts.get(role)!, type, amount, detailId, ...more };
  }
  private debit = (role: AccountType, amount: number, detailId?: number, more?: object) =>
    this.line(TransactionType.Debit, role, amount, detailId, more);
  private credit = (role: AccountType, amount: number, detailId?: number, more?: object) =>
    this.line(TransactionType.Credit, role, amount, detailId, more);
  private spent = (account: string, amount: number): EntryLine => ({
    accountId: this.demo.account(account),
    type: TransactionType.Debit,
    amount,
  });

  private settle({ type, date, contact, total, tax }: Traded): void {
    const { random, cast } = this;
    if (type === InvoiceType.Sales || type === InvoiceType.SalesReturn) {
      this.vatReceived += type === InvoiceType.Sales ? tax : -tax;
    } else {
      this.vatPaid += type === InvoiceType.Bill ? tax : -tax;
    }
    if (type === InvoiceType.Bill) this.pay(this.later(date, 20, 60), contact, total);
    if (type !== InvoiceType.Sales) return;
    if (total < 60 * million && random.chance(50)) {
      this.inCashDesk += total;
      this.receive(date, contact, total, this.debit(AccountType.Cash, total, cast.cash));
    } else if (random.chance(92)) {
      this.receive(this.later(date, 5, 45), contact, total);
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
      status: date > addDays(this.demo.today, -15) ? DocumentStatus.Draft : DocumentStatus.Approved,
      lines: [this.spent(account, amount), this.credit(AccountType.PettyCash, amount, this.cast.pettyCash)],
    });
  }

  private later(date: string, from: number, to: number): string {
    return addDays(date, this.random.whole(from, to));
  }
}
