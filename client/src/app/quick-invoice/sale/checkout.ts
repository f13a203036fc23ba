import {
  isOnAccount,
  isOnFormerAccount,
  newReceipt,
  onFormerAccounts,
  receiptPermissions,
} from '@app/invoices/view/invoice-receipt';
import { defaultHolder, type HolderKind, holderKindsOf } from '@app/treasury/fields/holders';
import { InvoiceStatus, InvoiceType, ReceiptTransactionType } from '@common/enums';
import { groupBy } from '@common/group-by';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { addressOf } from '@common/phone';
import { exact } from '@common/quantities';
import type { ReceiptService } from '@core/api/receipt.service';
import { type SmsService, toNumbers } from '@core/api/sms.service';
import type { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { Declined, type ErrorHandler, HttpFailure, isUnanswered } from '@core/http-request';
import type { HttpService } from '@core/http.service';
import { CurrencyHelper } from '@core/currency-helper';
import { DateHelper } from '@core/date-helper';
import type { Contact } from '@core/models/contact';
import type { MoneyHolder } from '@core/models/money-holder';
import { QuickWarehouseReceipt, QuickWarehouseReceiptItem } from '@core/models/quick-warehouse-receipt';
import { Receipt, ReceiptTransaction } from '@core/models/receipt';
import { SmsAccountStatus } from '@core/models/sms';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { marked } from '@core/random-id';
import { afterSaves, forgetSteps } from '@core/saving';
import { explainRefusal } from '@core/server-message-translator';
import { forgetSaves } from '@core/unheard-saves';
import { digits } from '@kit/editors/typed.directive';
import { clearErrors, notifySuccess, notifyWarning } from '@kit/layers/notify';
import { stillOffered } from '@shared/select/still-offered';
import { type Observable, tap } from 'rxjs';
import type { QuickInvoiceForm } from './quick-invoice-form';

const lacksGoods = (failure: unknown) =>
  failure instanceof HttpFailure && `${failure.error}`.startsWith('Not-Enough-Quantity-Warehouse-Items');

const wayKey = 'quick-invoice-receipt-transaction-type';
const types: Record<HolderKind, ReceiptTransactionType> = {
  bank: ReceiptTransactionType.Bank,
  cash: ReceiptTransactionType.Cash,
  pettyCash: ReceiptTransactionType.PettyCash,
};

/** The goods of a line of the sale, counted in their main unit. */
type Goods = Pick<QuickWarehouseReceiptItem, 'product' | 'warehouse' | 'quantity' | 'unitPrice'> & { row: number };

/** What a sale has beyond the goods that were moved for it; null if it has less of any, which no further receipt mends. */
function addedGoods(goods: Goods[], moved: Goods[]): Goods[] | null {
  const back = moved.map((one) => ({ ...one, quantity: -one.quantity }));
  const places = groupBy([...goods, ...back], ({ product, warehouse }) => `${product!.id} ${warehouse?.id}`);
  const changes = [...places.values()].map((own) => ({
    ...own[0],
    quantity: exact(own.reduce((sum, { quantity }) => sum + quantity, 0)),
  }));
  return changes.some(({ quantity }) => quantity < 0) ? null : changes.filter(({ quantity }) => quantity);
}

export interface CheckoutCalls {
  http: HttpService;
  warehouseReceipts: Pick<WarehouseReceiptService, 'quick'>;
  receipts: Pick<ReceiptService, 'getInvoiceReceipts' | 'save' | 'delete'>;
  sms: Pick<SmsService, 'status' | 'send' | 'getInvoiceSmsText'>;
}

/** The page of the checkout: it shows that a call runs, and knows what counts as an unsaved change. */
export interface CheckoutHost {
  isLoading(): boolean;
  run<A>(request: Observable<A>, done: (answer: A) => void): void;
  /** Makes a change of the invoice that is not the user's. */
  preset(change: () => void): void;
  /**
   * Takes a step once the saves that run have been answered, and with the sale as it stands on the screen: what has
   * changed since its save is saved first.
   */
  whenStored(step: () => void): void;
  /** Reads anew what the customer owes. */
  renewBalances(): Observable<unknown>;
  /** Shows the sale as it is stored by now, and then goes on. */
  renewSale(done: () => void): void;
  /** Offers the holders as they are now. */
  renewHolders(): void;
  /** Leads on to the next step once money was recorded. */
  received(): void;
}

/**
 * Takes the steps that follow a saved sale: its goods leave the warehouses, and on request its money is recorded and
 * its customer gets a text message. A step that fails leaves the others as they are. Saving the sale again replaces its
 * records.
 */
export class Checkout {
  warehouseReceipts: WarehouseReceipt[] = [];
  /** Marks the next warehouse receipts, so that a repeated call makes no second ones. */
  private mark = marked({});
  /** The goods that `warehouseReceipts` move. */
  private moved: Goods[] = [];
  /** The receipts of the sale as they were last stored, or the new one for its money. */
  receipts: Receipt[] = [];
  /** The steps that have failed, until they succeed. */
  private readonly failed = new Set<'goods' | 'money'>();
  /** Whether a change of the sale's money got no answer: nobody has read since what became of it. */
  private isUnheard = false;
  /** What somebody has taken beyond the sale, as for an older debt: it stays on the customer's account. */
  private surplus = 0;
  /** The sale as it was when its money was last looked at. */
  private seen = { paidAmount: 0, totalAmount: 0 };
  /** The kind of holder to which the money goes. Each kind keeps its choice, from sale to sale too. */
  way: HolderKind;
  /** The kinds of which the member has a holder. */
  readonly ways: HolderKind[];
  readonly holders: Record<HolderKind, MoneyHolder | null> = { bank: null, cash: null, pettyCash: null };
  smsStatus = new SmsAccountStatus();
  phone = '';
  smsText = '';
  /** The number and the text that the panel was given. What was typed in their place, or around the text, stays. */
  private given = { phone: '', smsText: '' };
  /** Whether the sale was saved since it was told in the text. */
  private isTextOld = false;
  /** The customer to whom the message goes. */
  private addressee = 0;

  constructor(
    readonly form: QuickInvoiceForm,
    private readonly calls: CheckoutCalls,
    readonly host: CheckoutHost,
  ) {
    this.ways = holderKindsOf(form.businessUser);
    this.way = this.lastWay;
    calls.sms.status(form.business).subscribe((status) => (this.smsStatus = status));
  }

  get loading(): boolean {
    return this.host.isLoading();
  }

  get mayReceive(): boolean {
    return this.form.businessUser.hasPermission(receiptPermissions(this.form.kind));
  }

  /**
   * What is still to be received for the sale as the screen shows it, or below zero to be given back for goods that came
   * back. What came off the account of a former customer goes back there, and is open again.
   */
  get rest(): number {
    const { form, surplus } = this;
    const rest = form.rest + surplus + onFormerAccounts(this.receipts, form.invoice);
    return CurrencyHelper.fixAmount(rest, form.invoice.currency);
  }

  /**
   * The receipt and the place in it where most of the sale's money came from where the next money goes, and `all` that came
   * from there. More joins it there, and money can only be given back where it came in: to the customer's account, if not
   * to the chosen holder.
   */
  private get taken() {
    const { way, holders, rest, paidAhead } = this;
    const most = (isMeant: (transaction: ReceiptTransaction) => boolean) => {
      const meant = this.receipts.flatMap((receipt) =>
        receipt.transactions!.flatMap((one, place) =>
          isMeant(one) && !isOnFormerAccount(receipt, one, this.form.invoice) ? { ...one, receipt, place } : [],
        ),
      );
      if (!meant.length) return null;
      const first = meant.reduce((most, one) => (one.amount > most.amount ? one : most));
      const alike = meant.filter((one) => one.contact?.id === first.contact?.id);
      const sum = alike.reduce((total, { amount }) => total + amount, 0);
      return { ...first, all: CurrencyHelper.fixAmount(sum, this.form.invoice.currency) };
    };
    const { contact } = this.form.invoice;
    if (paidAhead) return most((one) => isOnAccount(one) && one.contact?.id === contact?.id);
    const ofHolder = most((one) => one.type === types[way] && one[way]?.id === holders[way]?.id);
    return ofHolder ?? (rest < 0 ? most(isOnAccount) : null);
  }

  /**
   * What the customer's account pays of the rest, where nobody buys above the credit limit: who has paid ahead for that is
   * not asked for the same money again.
   */
  get paidAhead(): number {
    const { setting, invoice } = this.form;
    if (setting.allowSaveWhenNoCredit || !invoice.contact?.contactCredit) return 0;
    // The customer still owes what stands in the name of another.
    const ofOthers = this.receipts.flatMap((one) => (this.isOfAnother(one) ? one.transactions! : []));
    const open = ofOthers.reduce((sum, { amount }) => sum + amount, invoice.toPay + this.surplus);
    const credit = this.form.creditBeside(open);
    return Math.max(Math.min(credit, this.rest), 0);
  }

  /**
   * What is recorded next: what the customer has paid ahead, then what the chosen holder takes of the rest. Nobody gives
   * back more than they have taken.
   */
  get due(): number {
    if (this.paidAhead) return this.paidAhead;
    return this.taken ? Math.max(this.rest, -this.taken.all) : this.rest;
  }

  /** The part of the due amount that one receipt takes or gives back. */
  private get step(): number {
    const { due, taken } = this;
    return taken ? Math.max(due, -taken.amount) : due;
  }

  /** The customer to whose account the due amount goes back, as the sale was settled from there. */
  get creditor(): Contact | null {
    return this.due < 0 ? (this.taken?.contact ?? null) : null;
  }

  /** What the panel names: the amount, and the account that pays or gets it in place of a holder. */
  private get named(): string {
    return [this.due, this.paidAhead > 0, this.creditor?.id].join();
  }

  /** What whoever gives money back has to know: where the sale's money is, when it is not with the chosen holder. */
  get advice(): string {
    const { due, taken, creditor } = this;
    const holder = this.holders[this.way];
    if (creditor) return translator().translate('Given-Back-To-Account', creditor.displayName);
    if (due >= 0 || taken) return '';
    if (!this.hasReceipts) return translator().translate('Received-By-Colleague');
    const isCheck = ({ type }: ReceiptTransaction) => type === ReceiptTransactionType.Check;
    if (this.receipts.every(({ transactions }) => transactions!.every(isCheck))) {
      return translator().translate('Give-Back-For-Check');
    }
    return holder ? translator().translate('Give-Back-Where-Paid', holder.name) : '';
  }

  get offersReceipt(): boolean {
    const isApproved = this.form.invoice.status === InvoiceStatus.Approved;
    return this.mayReceive && isApproved && (this.rest !== 0 || this.hasOthersMoney);
  }

  /** Whether a receipt still stands in the name of the customer whom the sale had before. */
  private get hasOthersMoney(): boolean {
    return this.receipts.some((one) => this.isOfAnother(one));
  }

  get hasReceipts(): boolean {
    return this.receipts.some(({ id }) => id);
  }

  /** Whether money is with the wrong one: it is to be given back, or stands in the name of a former customer. */
  get hasWrongMoney(): boolean {
    return this.offersReceipt && (this.rest < 0 || this.hasOthersMoney);
  }

  /**
   * Whether the sale lacks a receipt that saving it again may bring, or its customer some money: nobody goes on to the
   * next one unasked.
   */
  get isUnfinished(): boolean {
    return this.failed.size > 0 || this.hasWrongMoney;
  }

  /** Begins anew, for the next sale. What was saved stays on the server. */
  reset(): void {
    this.way = this.lastWay;
    this.failed.clear();
    this.isUnheard = false;
    this.surplus = 0;
    this.seen = { paidAmount: 0, totalAmount: 0 };
    this.warehouseReceipts = [];
    this.mark = marked({});
    this.receipts = [];
    this.phone = this.smsText = '';
    this.given = { phone: '', smsText: '' };
  }

  /** Where money was taken last at this counter. */
  private get lastWay(): HolderKind {
    const last = this.ways.find((way) => types[way] === Number(localStorage.getItem(wayKey)));
    return last ?? (this.ways.includes('cash') ? 'cash' : (this.ways[0] ?? 'cash'));
  }

  /** Takes a step of the panels, which all speak of the sale that is on the screen. */
  whenStored(step: () => void): void {
    this.host.whenStored(step);
  }

  invoiceSaved(): void {
    this.failed.delete('goods');
    this.readReceipts();
    this.saveWarehouseReceipt();
    this.updateSmsText();
  }

  // ------------------------------------------------------------------------------------ Goods

  private saveWarehouseReceipt(): void {
    const earlier = this.warehouseReceipts.map(({ id }) => id);
    if (!earlier.length && !this.form.warehouseEnable) return;
    const { stocked, lines } = this.form;
    const goods = stocked.map((row) => {
      const { product, warehouse, mainQuantity, net } = row;
      return { row: lines.items.indexOf(row) + 1, product, warehouse, quantity: mainQuantity, unitPrice: net };
    });
    if (earlier.length && !this.form.businessUser.hasPermission(Permission.WarehouseReceipt_Delete)) {
      const added = addedGoods(goods, this.moved);
      if (added) this.move(goods, added);
      else notifyWarning('Sale-Keeps-Earlier-Receipt', 10_000);
      return;
    }
    this.move(goods, goods, earlier);
  }

  /**
   * Writes the receipt after which all `goods` of the sale have left the warehouses: `moving` are those still there, were it
   * not for the receipts that it replaces.
   */
  private move(goods: Goods[], moving: Goods[], replaced: number[] = []): void {
    if (!moving.length && !replaced.length) return;
    const { invoice } = this.form;
    const receipt = Object.assign(new QuickWarehouseReceipt(), {
      ...this.mark,
      invoice,
      dateTime: invoice.dateTime,
      project: invoice.project,
      notes: `${translator().translate('Warehouse-Output-Receipt')} - ${invoice.displayName(InvoiceType.Sales)}`,
      items: moving.map(({ row, ...item }) => Object.assign(new QuickWarehouseReceiptItem(), item)),
    }).toIdObject();
    const request = this.calls.warehouseReceipts
      .quick(...this.books, { ...receipt, replaced })
      .handleError(this.explain((item) => moving[item].row));
    this.host.run(request, (receipts) => {
      const kept = this.warehouseReceipts.filter(({ id }) => !replaced.includes(id));
      this.warehouseReceipts = [...kept, ...receipts];
      this.mark = marked({});
      this.moved = goods;
    });
  }

  /** After a broken line nobody knows what became of the receipt; saving the sale again doubles nothing. */
  private explain(rowOf?: (line: number) => number): ErrorHandler {
    return (failure) => {
      // Goods that the warehouse lacks stay where they are, however often the sale is saved.
      if (!lacksGoods(failure)) this.failed.add('goods');
      const known = this.warehouseReceipts.length ? 'Sale-Saved-With-Earlier-Receipt' : 'Sale-Saved-Without-Receipt';
      const saved = isUnanswered(failure) ? 'Sale-Saved-Receipt-Unknown' : known;
      return explainRefusal(this.calls.http, rowOf, saved)(failure);
    };
  }

  // ------------------------------------------------------------------------------------ Money

  /**
   * Selects a holder from the list of a kind, unless one has been chosen that is still offered. A member's own default is
   * never stood in for.
   */
  selectDefaultHolder(way: HolderKind, offered?: MoneyHolder[]): void {
    const { businessUser, invoice } = this.form;
    const holders = offered ?? [];
    const any = businessUser.defaults[way] ? null : holders.find(({ currency }) => currency === invoice.currency);
    this.holders[way] =
      stillOffered(this.holders[way], offered) ??
      defaultHolder(businessUser, way, holders, invoice.currency) ??
      any ??
      null;
  }

  /** Gives a receipt that is saved with the sale the holder that takes what is still open of it. */
  payInto(receipt: Receipt): Receipt {
    // A sale that is entered for yesterday was paid yesterday, too.
    receipt.dateTime = this.form.invoice.dateTime;
    const { way, holders } = this;
    const amount = receipt.transactions!.reduce((open, one) => open - one.amount, this.rest);
    if (amount <= 0) return receipt;
    receipt.transactions!.push(new ReceiptTransaction({ type: types[way], [way]: holders[way], amount }));
    return receipt;
  }

  /** Whether a receipt stands in the name of another customer, whom the sale had before. */
  private isOfAnother({ id, items }: Receipt): boolean {
    const { contact } = this.form.invoice;
    return !!id && !!items?.some((item) => item.contact && item.contact.id !== contact?.id);
  }

  /**
   * Reads what is stored of the sale's money: a colleague may have changed or deleted it, and a receipt that got no
   * answer may be there. A sale whose money nobody has recorded here has none to read.
   */
  readReceipts(done: () => void = () => {}): void {
    const take = (receipts: Receipt[]) => {
      this.takeReceipts(receipts);
      done();
    };
    if (!this.hasReceipts && !this.form.invoice.paidAmount && !this.failed.has('money')) return take([]);
    // Where they are gone, or closed to the member, the sale itself tells what it has got.
    const readSale = () =>
      this.renewSale(() => {
        this.host.renewBalances().subscribe();
        take([]);
      });
    if (!this.form.businessUser.hasPermission(Permission.Receipt_View)) return readSale();
    this.host.run(this.calls.receipts.getInvoiceReceipts(...this.books, { id: this.form.invoice.id }), (receipts) => {
      if (receipts.length) this.withLines(receipts.at(-1)!, () => take(receipts));
      else readSale();
    });
  }

  /** Takes a step beside the lines that a receipt was stored for: a colleague may have corrected those, too. */
  private withLines({ invoice }: Receipt, step: () => void): void {
    if (!invoice || invoice.totalAmount === this.form.invoice.totalAmount) step();
    else this.renewSale(step);
  }

  private renewSale(done: () => void): void {
    this.host.renewSale(() => {
      this.updateSmsText();
      done();
    });
  }

  /** A receipt for what is open. One that is not stored yet keeps its mark, so that a repeated one is stored once. */
  private newReceipt(unsaved = new Receipt()): Receipt {
    const { invoice, kind } = this.form;
    return marked(Object.assign(unsaved, newReceipt(invoice, kind, null), { dateTime: invoice.dateTime }));
  }

  /** Whether more money may join a receipt: what is taken today is not in the till of another day, or of a locked one. */
  private isOpen({ id, dateTime, document }: Receipt): boolean {
    return !id || (DateHelper.compare(dateTime, this.form.invoice.dateTime) === 0 && !document?.locked);
  }

  /** The receipt that takes the rest, where none has money from the same place. */
  nextReceipt(): Receipt {
    const found = this.receipts.findLast((one) => this.isOpen(one));
    if (!found) this.receipts.push(this.newReceipt());
    return found ?? this.receipts.at(-1)!;
  }

  private takeReceipts(receipts: Receipt[]): void {
    const { invoice } = this.form;
    const last = receipts.at(-1);
    const unsaved = this.receipts.find(({ id }) => !id);
    this.isUnheard = false;
    if (!last) {
      this.receipts = [this.newReceipt(unsaved)];
      return this.lookForSurplus();
    }
    // What became of it is on the screen now: nobody needs to be asked about it at the next sale.
    if (unsaved) forgetSaves([marked(unsaved).requestMark]);
    this.receipts = receipts;
    this.failed.delete('money');
    const payer = last.items?.find(({ contact }) => contact?.id === invoice.contact?.id)?.contact;
    // Who has foreign money too owes another sum than the books hold.
    if (payer && this.form.business.supportMultiCurrency) this.host.renewBalances().subscribe();
    else if (payer)
      Object.assign(invoice.contact!, { balance: payer.balance, debit: payer.debit, credit: payer.credit });
    this.host.preset(() => invoice.takeAmounts(last.invoice ?? invoice));
    this.lookForSurplus();
  }

  /**
   * The surplus changes with the sale's money only: what has been paid for goods that came back is none, nor what goes back
   * to a former customer's account.
   */
  private lookForSurplus(): void {
    const { surplus, seen } = this;
    const ofOthers = onFormerAccounts(this.receipts, this.form.invoice);
    const { paidAmount, totalAmount, remaining } = this.form.invoice;
    const cameBack = Math.max(seen.totalAmount - totalAmount, 0);
    const most = surplus + paidAmount - seen.paidAmount;
    // The middle one: it goes towards what is there beyond the sale, no further than the money has changed.
    this.surplus = [surplus, most, Math.max(-remaining - cameBack - ofOthers, 0)].sort((one, other) => one - other)[1];
    this.seen = { paidAmount, totalAmount };
  }

  /**
   * Records what is due with the chosen holder. What was paid before stays where it is. Only what the screen has named is
   * recorded: where a colleague has changed the amount, or whether the customer's account pays or gets it, the new one is
   * shown and waits for another press. The goods may still be on their way out of the warehouse.
   */
  saveReceipt(done = () => this.host.received()): void {
    const { named, paidAhead } = this;
    // Once the account has paid its part, the panel names what is left.
    const next = () => (paidAhead && this.offersReceipt ? forgetSteps() : done());
    const record = () => {
      const hasChanged = this.named !== named;
      if (hasChanged) {
        notifyWarning('Sale-Money-Changed', 10_000);
        // A second Enter that came early was not meant for the new amount.
        forgetSteps();
      }
      if (!this.offersReceipt) done();
      else if (!hasChanged) this.sendReceipt(next);
    };
    // What got no answer may be stored. Sent once more it is known again, and its money goes to the holder chosen by now.
    const read = () => (this.isUnheard ? record() : this.readReceipts(record));
    this.whenStored(paidAhead ? () => this.host.run(this.host.renewBalances(), read) : read);
  }

  /**
   * Changes one receipt after the other, until the named amount is with the chosen holder and all of them are in the name
   * of the customer.
   */
  private sendReceipt(done: () => void): void {
    const { way, paidAhead, step: due } = this;
    const taken = due < 0 || (this.taken && this.isOpen(this.taken.receipt)) ? this.taken : null;
    const left = CurrencyHelper.fixAmount(this.due - due, this.form.invoice.currency);
    const next = (saved?: Receipt) => {
      const isMoved = !saved || !this.isOfAnother(saved);
      const goesOn = left ? this.due === left : isMoved && !this.due && this.hasOthersMoney;
      if (goesOn) this.sendReceipt(done);
      else done();
    };
    const { contact } = this.form.invoice;
    const from = paidAhead
      ? { type: ReceiptTransactionType.Contact, contact }
      : { type: types[way], [way]: this.holders[way] };
    // The place of money that is given back is that of this sale alone.
    if (due > 0) localStorage.setItem(wayKey, String(types[way]));
    if (due < 0 && !taken) return this.readReceipts();
    const changed = due ? taken?.receipt : this.receipts.find((one) => this.isOfAnother(one));
    const receipt = changed ?? this.nextReceipt();
    const sent = Object.assign(receipt.toIdObject(), { items: [], asksFirst: true });
    const earlier = due ? taken && sent.transactions![taken.place] : null;
    let lostFee = 0;
    sent.transactions = sent.transactions!.filter(
      (_, place) => !isOnFormerAccount(receipt, receipt.transactions![place], this.form.invoice),
    );
    if (due) {
      const transaction = earlier ?? new ReceiptTransaction(from).toIdObject();
      transaction.amount = CurrencyHelper.fixAmount(transaction.amount + due, receipt.currency);
      const others = sent.transactions!.filter((one) => one !== earlier);
      sent.transactions = transaction.amount ? [...others, transaction] : others;
      if (!transaction.amount) lostFee = transaction.transactionFee;
    }
    if (this.failed.has('money')) clearErrors();
    const { receipts, http } = this.calls;
    const error = (failure: unknown) => this.moneyRefused(failure);
    const tellFee = () => {
      const fee = translator().formatCurrency(lostFee, { currency: receipt.currency });
      if (lostFee) notifyWarning(madeText(translator().translate('Fee-Left-Books', fee)), 20_000);
    };
    if (!sent.transactions.length) {
      const request = receipts.delete(...this.books, [receipt.id]).pipe(tap({ error }));
      return this.host.run(request, () => {
        tellFee();
        this.readReceipts(next);
      });
    }
    const request = receipts
      .save(...this.books, sent)
      .handleError(explainRefusal(http))
      .pipe(tap({ error }));
    this.host.run(request, (saved) => {
      notifySuccess('Receipt-Saved', 2000);
      tellFee();
      this.receiptSaved(saved, () => next(saved));
    });
  }

  /** Keeps in mind that money was to be recorded which has no holder yet. */
  moneyMissing(): void {
    this.failed.add('money');
  }

  /** Shows what a colleague has changed: the sale's money, or the holder that was chosen. */
  private moneyRefused(failure: unknown): void {
    this.failed.add('money');
    this.isUnheard ||= isUnanswered(failure);
    if (failure instanceof Declined) afterSaves(() => this.readReceipts());
    if (!(failure instanceof HttpFailure) || !/^Transaction-.*-Not-Found$/.test(failure.error)) return;
    this.holders[this.way] = null;
    this.host.renewHolders();
  }

  receiptSaved(receipt: Receipt, done = () => {}): void {
    this.withLines(receipt, () => {
      this.takeReceipts([...this.receipts.filter(({ id }) => id && id !== receipt.id), receipt]);
      done();
    });
  }

  // ------------------------------------------------------------------------------------ Text message

  sendSms(): void {
    const { sms } = this.calls;
    const send = () => {
      const { smsStatus, smsText, phone } = this;
      const invoiceIds = [this.form.invoice.id];
      const asked = { ...toNumbers, template: smsText, line: smsStatus.lines[0], phoneNumbers: [phone], invoiceIds };
      this.host.run(sms.send(...this.books, asked), () => notifySuccess('Sms-Sent'));
    };
    if (!this.smsStatus.active) return;
    this.whenStored(() => {
      if (!this.isTextOld) return send();
      this.host.run(sms.getInvoiceSmsText(...this.books, this.form.invoice.id), ({ text }) => {
        this.takeText(text);
        send();
      });
    });
  }

  /** Shows the number of the customer whom the sale has got. */
  contactChanged(): void {
    const { given } = this;
    const { id = 0, mobile = '' } = this.form.invoice.contact ?? {};
    // What was typed for one customer is not the next one's, unless it only goes with the given text.
    if (id !== this.addressee) {
      this.phone = given.phone;
      if (!digits.toLatin(this.smsText).includes(given.smsText)) this.smsText = given.smsText;
    }
    this.addressee = id;
    const phone = addressOf(mobile);
    if (this.phone === given.phone) this.phone = phone;
    given.phone = phone;
  }

  private updateSmsText(): void {
    const { invoice } = this.form;
    this.contactChanged();
    if (!this.smsStatus.active) return;
    this.isTextOld = true;
    this.calls.sms.getInvoiceSmsText(...this.books, invoice.id).subscribe(({ text }) => {
      if (invoice === this.form.invoice) this.takeText(text);
    });
  }

  private takeText(text: string): void {
    const { given } = this;
    const before = digits.toLatin(this.smsText);
    if (given.smsText || !before) this.smsText = before.replace(given.smsText, () => text);
    given.smsText = digits.toLatin(text); // So it comes back once somebody has typed in the box.
    this.isTextOld = false;
  }

  private get books() {
    return [this.form.business, this.form.financialYear] as const;
  }
}
