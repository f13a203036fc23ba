import { newReceipt, receiptPermissions } from '@app/invoices/view/invoice-receipt';
import { defaultHolder, type HolderKind } from '@app/treasury/fields/holders';
import { InvoiceStatus, InvoiceType, ReceiptTransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { addressOf } from '@common/phone';
import type { ReceiptService } from '@core/api/receipt.service';
import { type SmsService, toNumbers } from '@core/api/sms.service';
import type { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { type ErrorHandler, HttpFailure } from '@core/http-request';
import type { HttpService } from '@core/http.service';
import type { MoneyHolder } from '@core/models/money-holder';
import { QuickWarehouseReceipt, QuickWarehouseReceiptItem } from '@core/models/quick-warehouse-receipt';
import { type Receipt, ReceiptTransaction } from '@core/models/receipt';
import { SmsAccountStatus } from '@core/models/sms';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { marked } from '@core/random-id';
import { explainRefusal } from '@core/server-message-translator';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { type Observable, tap } from 'rxjs';
import type { QuickInvoiceForm } from './quick-invoice-form';

/** Whether nobody knows what became of a request. */
const isUnanswered = (failure: unknown) => failure instanceof HttpFailure && failure.status === 0;

const lacksGoods = (failure: unknown) =>
  failure instanceof HttpFailure && `${failure.error}`.startsWith('Not-Enough-Quantity-Warehouse-Items');

const wayKey = 'quick-invoice-receipt-transaction-type';
const ways: Record<HolderKind, ReceiptTransactionType> = {
  bank: ReceiptTransactionType.Bank,
  cash: ReceiptTransactionType.Cash,
  pettyCash: ReceiptTransactionType.PettyCash,
};

export interface CheckoutCalls {
  http: HttpService;
  warehouseReceipts: Pick<WarehouseReceiptService, 'quick' | 'delete'>;
  receipts: Pick<ReceiptService, 'save'>;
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
  /** The goods that the marked receipts move. */
  private moved = '';
  /** The receipt, prepared by each save of the invoice; it has an id once the money is recorded. */
  receipt: Receipt | null = null;
  saveReceiptVisible = false;
  /** The amount that `saveReceipt` has recorded, in one sum; 0 when the full editor has. */
  private received = 0;
  /** The receipt that was sent and not answered: the server may have stored it. */
  private unanswered: { sent: Receipt; amount: number } | null = null;
  /** The steps that have failed since the sale was last saved. */
  private readonly failed = new Set<'goods' | 'money'>();
  /** The kind of holder to which the money goes. Each kind keeps its choice, from sale to sale too. */
  way = (Object.keys(ways) as HolderKind[]).find((way) => ways[way] === Number(localStorage.getItem(wayKey))) ?? 'cash';
  readonly holders: Record<HolderKind, MoneyHolder | null> = { bank: null, cash: null, pettyCash: null };
  smsStatus = new SmsAccountStatus();
  phone = '';
  smsText = '';
  /** The number and the text that the panel was given. Others have been typed, and stay. */
  private given = { phone: '', smsText: '' };

  constructor(
    readonly form: QuickInvoiceForm,
    private readonly calls: CheckoutCalls,
    private readonly host: CheckoutHost,
  ) {
    calls.sms.status(form.business).subscribe((status) => (this.smsStatus = status));
  }

  get loading(): boolean {
    return this.host.isLoading();
  }

  get mayReceive(): boolean {
    return this.form.businessUser.hasPermission(receiptPermissions(this.form.kind));
  }

  /** A paid sale offers its money again as soon as its total is another one. */
  get offersReceipt(): boolean {
    const { invoice, lines } = this.form;
    return this.mayReceive && (this.saveReceiptVisible || lines.totals.total !== invoice.totalAmount);
  }

  /**
   * Whether the receipt is one sum. One that the full editor has made may be split or hold a cheque: only that editor
   * changes it.
   */
  get isOneSum(): boolean {
    return !this.receipt?.id || this.received > 0;
  }

  /** Whether the sale lacks a receipt that saving it again may bring: nobody goes on to the next one unasked. */
  get isUnfinished(): boolean {
    return this.failed.size > 0;
  }

  /** Begins anew, for the next sale. What was saved stays on the server. */
  reset(): void {
    this.failed.clear();
    this.warehouseReceipts = [];
    this.mark = marked({});
    this.receipt = null;
    this.received = 0;
    this.unanswered = null;
    this.saveReceiptVisible = false;
    this.phone = this.smsText = '';
    this.given = { phone: '', smsText: '' };
  }

  /** Takes a step of the panels, which all speak of the sale that is on the screen. */
  whenStored(step: () => void): void {
    this.host.whenStored(step);
  }

  invoiceSaved(): void {
    this.failed.clear();
    this.createReceipt();
    const { status, remaining } = this.form.invoice;
    // Below zero, the sale has shrunk since, and so must its receipt.
    const isOpen = remaining !== 0 || this.isPaidByAnother;
    this.saveReceiptVisible = status === InvoiceStatus.Approved && isOpen;
    this.saveWarehouseReceipt();
    this.updateSmsText();
  }

  // ------------------------------------------------------------------------------------ Goods

  private saveWarehouseReceipt(): void {
    const earlier = this.warehouseReceipts.map(({ id }) => id);
    if (!earlier.length && !this.form.warehouseEnable) return;
    // The move is prepared now: the lines may change while the earlier receipts are deleted.
    const move = this.prepareMove();
    if (!earlier.length) return move();
    if (!this.form.businessUser.hasPermission(Permission.WarehouseReceipt_Delete)) {
      if (this.goods !== this.moved) notifyWarning('Sale-Keeps-Earlier-Receipt', 10_000);
      return;
    }
    const request = this.calls.warehouseReceipts.delete(...this.books, earlier);
    request.handleError(this.explain());
    this.host.run(request, () => {
      this.warehouseReceipts = [];
      move();
    });
  }

  private get goods(): string {
    const moves = this.form.stocked.map(({ product, warehouse, mainQuantity }) => [
      product!.id,
      warehouse?.id,
      mainQuantity,
    ]);
    return JSON.stringify(moves);
  }

  private prepareMove(): () => void {
    const { invoice, stocked, lines } = this.form;
    const { goods } = this;
    const rowNumbers = stocked.map((row) => lines.items.indexOf(row) + 1);
    const receipt = Object.assign(new QuickWarehouseReceipt(), {
      ...this.mark,
      invoice,
      dateTime: invoice.dateTime,
      project: invoice.project,
      notes: `${translator().translate('Warehouse-Output-Receipt')} - ${invoice.displayName(InvoiceType.Sales)}`,
      items: stocked.map(({ product, warehouse, mainQuantity, net }) =>
        Object.assign(new QuickWarehouseReceiptItem(), { product, warehouse, quantity: mainQuantity, unitPrice: net }),
      ),
    }).toIdObject();
    return () => {
      if (!stocked.length) return;
      const request = this.calls.warehouseReceipts.quick(...this.books, receipt);
      request.handleError(this.explain((item) => rowNumbers[item]));
      this.host.run(request, (receipts) => {
        this.warehouseReceipts = receipts;
        this.mark = marked({});
        this.moved = goods;
      });
    };
  }

  /** After a broken line nobody knows what became of the receipt; saving the sale again doubles nothing. */
  private explain(rowOf?: (line: number) => number): ErrorHandler {
    return (failure) => {
      // Goods that the warehouse lacks stay where they are, however often the sale is saved.
      if (!lacksGoods(failure)) this.failed.add('goods');
      const saved = isUnanswered(failure) ? 'Sale-Saved-Receipt-Unknown' : 'Sale-Saved-Without-Receipt';
      return explainRefusal(this.calls.http, rowOf, saved)(failure);
    };
  }

  // ------------------------------------------------------------------------------------ Money

  /**
   * Selects a holder from the list of a kind, unless one has been chosen. A member's own default is never stood in for.
   */
  selectDefaultHolder(way: HolderKind, holders: MoneyHolder[] = []): void {
    const { businessUser, invoice } = this.form;
    const any = businessUser.defaults[way] ? null : holders.find(({ currency }) => currency === invoice.currency);
    this.holders[way] ??= defaultHolder(businessUser, way, holders, invoice.currency) ?? any ?? null;
  }

  /** Whether the receipt stands in the name of another customer, whom the sale had before. */
  private get isPaidByAnother(): boolean {
    const { contact } = this.form.invoice;
    return !!this.receipt?.id && !!this.receipt.items?.some((item) => item.contact && item.contact.id !== contact?.id);
  }

  /**
   * Records all that is to be paid, as the server has worked it out, into one holder. The goods may still be on their
   * way out of the warehouse.
   */
  saveReceipt(done: () => void = () => {}): void {
    // The sale may have come down to what is paid already.
    this.whenStored(() => (this.saveReceiptVisible ? this.sendReceipt(done) : done()));
  }

  private sendReceipt(done: () => void): void {
    const { way } = this;
    const amount = this.received + this.form.invoice.remaining;
    localStorage.setItem(wayKey, String(ways[way]));
    const paid = { type: ways[way], [way]: this.holders[way], amount };
    const transactions = [new ReceiptTransaction(paid).toIdObject()];
    this.unanswered = { sent: Object.assign(this.receipt!.toIdObject(), { items: [], transactions }), amount };
    this.settleReceipt(done);
  }

  /**
   * Sends the receipt that has got no answer, with its mark, until one comes: what is to be paid after a change of the
   * sale can't be told before.
   */
  settleReceipt(done: () => void): void {
    if (!this.unanswered) return done();
    const { sent, amount } = this.unanswered;
    const refused = (failure: unknown) => {
      this.failed.add('money');
      if (!isUnanswered(failure)) this.unanswered = null;
    };
    const request = this.calls.receipts.save(...this.books, sent).pipe(tap({ error: refused }));
    this.host.run(request, (receipt) => {
      this.receiptSaved(receipt, amount);
      notifySuccess('Receipt-Saved', 2000);
      done();
    });
  }

  receiptSaved(receipt: Receipt, received = 0): void {
    const { invoice } = this.form;
    this.receipt = receipt;
    this.received = received;
    this.unanswered = null;
    this.failed.delete('money');
    this.saveReceiptVisible = false;
    const payer = receipt.items?.find(({ contact }) => contact?.id === invoice.contact?.id)?.contact;
    if (payer) Object.assign(invoice.contact!, { balance: payer.balance, debit: payer.debit, credit: payer.credit });
    const { paidAmount, remaining } = receipt.invoice ?? invoice;
    this.host.preset(() => Object.assign(invoice, { paidAmount, remaining }));
  }

  private createReceipt(): void {
    const { invoice, kind } = this.form;
    const fresh = newReceipt(invoice, kind, null);
    const { description, project, openAmount } = fresh;
    const ofSale = this.isOneSum ? { description, project, dateTime: invoice.dateTime } : {};
    // One whose answer the full editor has not got may be stored: the sale's new rest is then a payment of its own.
    const receipt = this.receipt?.id ? this.receipt : fresh;
    this.receipt = marked(Object.assign(receipt, { invoice, openAmount, ...ofSale }));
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
      if (this.smsText) return send();
      // The sale has just changed, and its text is still on the way.
      this.host.run(sms.getInvoiceSmsText(...this.books, this.form.invoice.id), ({ text }) => {
        this.give({ smsText: text });
        send();
      });
    });
  }

  private updateSmsText(): void {
    const { invoice } = this.form;
    this.give({ phone: addressOf(invoice.contact?.mobile ?? ''), smsText: '' });
    if (!this.smsStatus.active) return;
    this.calls.sms.getInvoiceSmsText(...this.books, invoice.id).subscribe(({ text }) => {
      if (invoice === this.form.invoice) this.give({ smsText: text });
    });
  }

  private give(values: Partial<Checkout['given']>): void {
    for (const [name, value] of Object.entries(values) as [keyof Checkout['given'], string][]) {
      if (this[name] === this.given[name]) this[name] = value;
      this.given[name] = value;
    }
  }

  private get books() {
    return [this.form.business, this.form.financialYear] as const;
  }
}
