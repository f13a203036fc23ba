/*
 * Plays the company's money through the year. Opening debts and invoices first put their payments
 * into a diary by day; a walk through the working days then carries out what has come due, and
 * that work may enter more, such as clearing a cheque or collecting a debt again. Petty cash slips
 * and the month's fixed payments are added on the way. The running cash and petty cash totals
 * decide what is moved between accounts at the end of each month. Work dated after the last day
 * walked is never carried out, which leaves some invoices and cheques open.
 */
import { AccountType, InvoiceType, ReceiptKind, ReceiptTransactionType, ReceiptType } from '../../common/enums';
import { paidSteps, receivedSteps, takeStep } from '../areas/treasury/check-steps';
import type { BookScope } from '../areas/treasury/money-lines';
import { moneyTransfer } from '../areas/treasury/money-transfer';
import { receipt } from '../areas/treasury/receipt';
import { storeReceipt } from '../areas/treasury/receipt-save';
import { accountOf } from '../kinds/account';
import { addDays } from '../ledger/periods';
import { type Demo, million, type Party, thousand, type Traded } from './demo';
import { pettySlip, recentDays } from './documents';

const { Receipt, Payment } = ReceiptKind;
const { Cash, PettyCash, Bank, Check, SpendCheck } = ReceiptTransactionType;

/** What becomes of one received cheque after another. */
const fates = 'deposit clear deposit spend deposit refund deposit clear deposit keep spend deposit'.split(' ');
const payerBanks = ['ملی', 'ملت', 'تجارت', 'سامان', 'پاسارگاد', 'پارسیان', 'سپه'];
const branches = ['مرکزی', 'بازار', 'ونک', 'آزادی', 'پاسداران'];

/** Receives, pays and moves the company's money through the year up to today, day by day. */
export function addTreasury(demo: Demo): void {
  const treasury = new Treasury(demo);
  const { invoices, opening } = demo.cast;
  const { startDate } = demo.books.year;
  // This only fills the diary; nothing is stored until the walk below reaches the day.
  opening.debtors.forEach(({ party, amount }) => treasury.collect(startDate, party, amount));
  opening.creditors.forEach(({ party, amount }) => treasury.repay(startDate, party, amount));
  invoices.forEach((invoice) => treasury.settle(invoice));

  let month = 0;
  for (const { date, place } of demo.workingDays()) {
    treasury.doAllUpTo(date);
    // Kept out of the last few days, as recentDays sets them.
    if (place % 7 === 3 && date <= addDays(demo.today, -recentDays)) treasury.spendPettyCash(date);
    // Due at places 29, 59, 89 and so on. With >= a month's end is still caught when the walk
    // skips that very place. The month is raised before the call, so the first one is 1.
    if (place >= 29 + 30 * month) treasury.endMonth(date, ++month);
  }
}

type Step = Parameters<typeof takeStep>[1];
/** What a record is for, as its editor sends that. */
type Purpose = Record<string, unknown>;

class Treasury {
  private readonly scope: BookScope;
  /** What is to be done, by its day. It is given the day on which the shop gets to it. */
  private readonly diary = new Map<string, ((date: string) => void)[]>();
  /**
   * The next day to work through; those before it are finished, and work entered for them would
   * never run.
   */
  private done: string;
  /** Received cheques that wait to be passed on. */
  private readonly toSpend: { id: number; amount: number }[] = [];
  /**
   * Counts the cheques taken in, to give each its fate in turn.
   */
  private received = 0;
  private written = 0;
  /**
   * Kept in step with the cash sales here, so that the month's end knows how much can go to the
   * bank.
   */
  private inCashDesk: number;
  /**
   * Spent since the last top-up.
   */
  private outOfPettyCash = 0;

  constructor(private readonly demo: Demo) {
    this.scope = demo.books;
    this.done = demo.books.year.startDate;
    this.inCashDesk = demo.cast.opening.cash;
  }

  /**
   * Work is dated with the day being walked, not the day it was entered for: if the shop was
   * closed on its day, it is done on the next one that is open. The loop also passes through the
   * closed days, so nothing on them is missed.
   */
  doAllUpTo(date: string): void {
    for (; this.done <= date; this.done = addDays(this.done, 1)) {
      // The list may grow meanwhile.
      for (const work of this.diary.get(this.done) ?? []) work(date);
      this.diary.delete(this.done);
    }
  }

  private later(date: string, from: number, to: number, work: (date: string) => void): void {
    const day = addDays(date, this.demo.random.whole(from, to));
    if (!this.diary.has(day)) this.diary.set(day, []);
    this.diary.get(day)!.push(work);
  }

  private save(kind: ReceiptKind, dateTime: string, purpose: Purpose, ...transactions: object[]): number {
    return storeReceipt(this.scope, kind, { dateTime, ...purpose, transactions });
  }

  /**
   * Relies on the cheque being the first transaction of its receipt, so whoever saves one must put
   * it before any bank line.
   */
  private checkOf(receiptId: number) {
    return receipt.get(this.scope, receiptId).transactions[0].check!;
  }

  /**
   * An undefined id falls back to the main bank, which lets a caller give a fee alone.
   */
  private byBank(amount: number, id = this.demo.cast.bank, transactionFee = 0) {
    return { type: Bank, bank: { id }, amount, transactionFee, reference: this.demo.random.digits(8) };
  }

  private intoBank(amount: number) {
    const { random, cast } = this.demo;
    return this.byBank(amount, random.chance(88) ? cast.bank : cast.secondBank);
  }

  private step(step: Step, checkId: number, dateTime: string, more = {}): void {
    takeStep(this.scope, step, { checkId, dateTime, ...more });
  }

  // ------------------------------------------------------------------------------------ Customers and vendors

  /** A debt that no invoice of the year stands for. */
  collect(since: string, contact: Party, amount: number): void {
    const purpose = { receiptType2: ReceiptType.Receive, items: [{ contact, amount }] };
    // The bank line is made when the work runs, so its random draws happen on that day and not on
    // entry.
    this.later(since, 5, 60, (date) => this.save(Receipt, date, purpose, this.intoBank(amount)));
  }

  repay(since: string, contact: Party, amount: number): void {
    const purpose = { receiptType2: ReceiptType.Pay, items: [{ contact, amount }] };
    this.later(since, 10, 60, (date) => this.save(Payment, date, purpose, this.byBank(amount)));
  }

  settle(traded: Traded): void {
    // Sales and bills have ways of their own below. For returns the money flows the other way: a
    // sales return is paid out, any other kind is received.
    const { id, type, date, total, projectId } = traded;
    const purpose = { invoice: { id }, project: projectId ? { id: projectId } : null };
    if (type === InvoiceType.Sales) this.settleSale(traded, purpose);
    else if (type === InvoiceType.Bill) this.settleBill(traded, purpose);
    else {
      const kind = type === InvoiceType.SalesReturn ? Payment : Receipt;
      this.later(date, 10, 30, (day) => this.save(kind, day, purpose, this.byBank(total)));
    }
  }

  /**
   * The tests run in order and a failed chance falls through to the next. A sale of 50 million may
   * be paid in cash, else by cheque, else by bank. At the end 8 in 100 of those left get no
   * payment at all and stay open.
   */
  private settleSale({ date, contact, total }: Traded, purpose: Purpose): void {
    const { random, cast } = this.demo;
    const byBank = (from: number, to: number, amount: number) =>
      this.later(date, from, to, (day) => this.save(Receipt, day, purpose, this.intoBank(amount)));
    if (total < 60 * million && random.chance(50)) {
      this.later(date, 0, 0, (day) => {
        this.inCashDesk += total;
        this.save(Receipt, day, purpose, { type: Cash, cash: { id: cast.cash }, amount: total });
      });
    } else if (total > 40 * million && random.chance(18 / Math.sqrt(this.demo.shops))) {
      this.later(date, 0, 5, (day) => this.receiveCheck(day, contact, total, purpose));
    } else if (total > 100 * million && random.chance(12)) {
      // The first half is cut to whole millions and the second takes what is left: 125 million is
      // paid as 62 and 63.
      const first = Math.floor(total / 2 / million) * million;
      byBank(0, 5, first);
      byBank(25, 50, total - first);
    } else if (random.chance(92)) byBank(5, 40, total);
  }

  /** The round part comes by cheque, the rest into the bank. */
  private receiveCheck(date: string, payer: Party, total: number, purpose: Purpose): void {
    const { random, cast } = this.demo;
    // Of 47 million, 40 come by cheque and 7 by bank. The caller sends only sales above 40
    // million, so the cheque is never for nothing.
    const amount = Math.floor(total / (10 * million)) * 10 * million;
    const days = random.whole(20, 60);
    const due = addDays(date, days);
    const face = { number: random.digits(6), sayyad: random.digits(16), date: due, amount, payer };
    const check = { ...face, payerBank: random.one(payerBanks), payerBankBranch: random.one(branches) };
    const rest = total > amount ? [this.intoBank(total - amount)] : [];
    const { id } = this.checkOf(this.save(Receipt, date, purpose, { type: Check, check }, ...rest));

    const bank = { id: cast.bank };
    const whenDue = (work: (day: string) => void) => this.later(due, 0, 2, work);
    // A fixed cycle of twelve instead of a draw, so that even a short demo shows each fate: six
    // are deposited, two cleared, two spent, one refunded and one kept.
    const fate = fates[this.received++ % fates.length];
    // Nothing is entered in the diary here; the cheque waits until a vendor's bill can use it.
    if (fate === 'spend') this.toSpend.push({ id, amount });
    if (fate === 'clear')
      whenDue((day) => this.step(receivedSteps.clear, id, day, { bank, reference: random.digits(8) }));
    if (fate === 'deposit') {
      // The latest deposit is planned twelve days before the due date, so it comes ahead of the
      // clearing: with 20 days to run, between day 3 and day 8.
      this.later(date, 3, days - 12, (day) =>
        this.step(receivedSteps.deposit, id, day, { bank, reference: random.digits(6) }),
      );
      whenDue((day) => this.step(receivedSteps.clearDeposit, id, day, { bankFee: 50 * thousand }));
    }
    if (fate === 'refund') {
      // The bounced amount is owed again, and is collected later as a plain debt without an
      // invoice.
      whenDue((day) => {
        this.step(receivedSteps.refund, id, day, { description: 'کسری موجودی' });
        this.collect(day, payer, amount);
      });
    }
    // Left in hand for a month or more past its date, so there is an overdue cheque to see in the
    // meantime.
    if (fate === 'keep') this.later(due, 30, 45, (day) => this.step(receivedSteps.clear, id, day, { bank }));
  }

  private settleBill({ date, contact, total }: Traded, purpose: Purpose): void {
    if (this.demo.random.chance(40))
      return this.later(date, 0, 3, (day) => this.writeCheck(day, contact, total, purpose));
    this.later(date, 20, 60, (day) => {
      // Looked for on the day of payment, when more cheques may have come in. Only one below the
      // total will do, so something is always left for the bank line: for 90 million and a cheque
      // of 40, that is 50. The splice takes it off the list, so it is not spent twice.
      const place = this.toSpend.findIndex(({ amount }) => amount < total);
      const [check] = place < 0 ? [] : this.toSpend.splice(place, 1);
      const spent = check ? [{ type: SpendCheck, check }] : [];
      this.save(Payment, day, purpose, ...spent, this.byBank(total - (check?.amount ?? 0), undefined, 35 * thousand));
    });
  }

  private writeCheck(date: string, payee: Party, amount: number, purpose: Purpose): void {
    const { random, cast } = this.demo;
    const due = addDays(date, random.whole(35, 70));
    // The numbers start at 730401, right after the two that the opening balance uses.
    const face = { number: String(730_400 + ++this.written), sayyad: random.digits(16), date: due, amount };
    const check = { ...face, payee: payee.displayName, payBank: { id: cast.bank } };
    const { id } = this.checkOf(this.save(Payment, date, purpose, { type: Check, check }));
    // The 5th, 17th, 29th and so on are taken back. That is planned 20 to 30 days after writing,
    // before the earliest due date at 35, and the vendor is then paid by bank.
    if (this.written % 12 !== 5) return this.later(due, 0, 6, (day) => this.step(paidSteps.clear, id, day));
    this.later(date, 20, 30, (day) => {
      this.step(paidSteps.refund, id, day, { contactId: payee.id, description: 'تعویض با حوالهٔ بانکی' });
      this.repay(day, payee, amount);
    });
  }

  // ------------------------------------------------------------------------------------ The business's own

  spendPettyCash(date: string): void {
    const { accountId, description, amount } = pettySlip(this.demo);
    this.outOfPettyCash += amount;
    const purpose = { receiptType2: ReceiptType.Expense, description, items: [{ account: { id: accountId }, amount }] };
    this.save(Payment, date, purpose, { type: PettyCash, pettyCash: { id: this.demo.cast.pettyCash }, amount });
  }

  endMonth(date: string, month: number): void {
    const { demo } = this;
    const { random, cast } = demo;
    // A string is an account's name to look up; a number is already its id.
    const item = (account: string | number, amount: number, contact?: Party) => ({
      account: { id: typeof account === 'string' ? demo.account(account) : account },
      amount,
      contact,
    });
    const book = (
      kind: ReceiptKind,
      receiptType2: ReceiptType,
      description: string,
      items: { amount: number }[],
      bank?: number,
    ) => {
      // One bank line for the sum of the items, from the main bank unless another is given.
      const total = items.reduce((all, { amount }) => all + amount, 0);
      this.save(kind, date, { receiptType2, description, items }, this.byBank(total, bank));
    };
    const spend = (description: string, ...items: { amount: number }[]) =>
      book(Payment, ReceiptType.Expense, description, items);

    spend('اجارهٔ فروشگاه و انبار', item('اجاره', 180 * million));
    spend(
      'قبض‌های ماه',
      item('آب، برق و گاز', random.whole(9_000, 21_000) * thousand),
      item('تلفن و اینترنت', random.whole(4_000, 7_500) * thousand),
    );
    spend('کرایهٔ حمل بار', item(accountOf(demo.books.db, AccountType.FreightExpense), random.whole(25, 70) * million));
    if (random.chance(40)) spend('تبلیغات', item('تبلیغات و بازاریابی', random.whole(15, 60) * million));
    const interest = item('سود سپرده‌های بانکی', random.whole(14_000, 19_000) * thousand);
    book(Receipt, ReceiptType.Revenue, 'سود ماهانهٔ سپرده', [interest], cast.secondBank);

    const loan = 'تسهیلات کوتاه‌مدت بانکی';
    // The loan of 1,200 million arrives in the first month and is paid back by 100 million in each
    // later one.
    if (month === 1) book(Receipt, ReceiptType.Unknown, 'دریافت تسهیلات سرمایه در گردش', [item(loan, 1_200 * million)]);
    else book(Payment, ReceiptType.Unknown, 'قسط تسهیلات', [item(loan, 100 * million)], cast.secondBank);
    // Every third month each shareholder takes out 60 million.
    if (month % 3 === 0) {
      const withdrawals = accountOf(demo.books.db, AccountType.Withdrawals);
      const shares = cast.shareHolders.map((contact) => item(withdrawals, 60 * million, contact));
      book(Payment, ReceiptType.Unknown, 'برداشت شرکا', shares, cast.secondBank);
    }

    // Does nothing for an amount of 0, such as when no petty cash was spent or the desk holds too
    // little.
    const transfer = (amount: number, description: string, sides: object) =>
      amount > 0 &&
      moneyTransfer.save(this.scope, { dateTime: date, description, fromAmount: amount, toAmount: amount, ...sides });
    const [bank, secondBank] = [{ id: cast.bank }, { id: cast.secondBank }];
    // Whole millions above a float of 50 go to the bank: 86 million in the desk sends 36, 120.7
    // sends 70 and leaves 50.7. Below the float it is 0.
    const takings = Math.max(0, Math.floor(this.inCashDesk / million - 50) * million);
    // Tops up just what was spent, which brings the petty cash back to its opening balance.
    transfer(this.outOfPettyCash, 'شارژ تنخواه', { fromBank: bank, toPettyCash: { id: cast.pettyCash } });
    transfer(takings, 'واریز وجه صندوق به بانک', {
      fromCash: { id: cast.cash },
      toBank: bank,
      toReference: random.digits(8),
    });
    if (month % 2 === 0)
      transfer(200 * million, '', { fromBank: secondBank, toBank: bank, fromTransactionFee: 40 * thousand });
    // Both totals change only after the transfers have used them. Without this the next month
    // would move the same money again.
    this.inCashDesk -= takings;
    this.outOfPettyCash = 0;
  }
}
