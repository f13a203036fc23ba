import {
  afterNextRender,
  booleanAttribute,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { type InvoiceType, ReceiptItemType, ReceiptKind, ReceiptTransactionType, ReceiptType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { CountedMoney, isRate } from '@common/money';
import { moneyWords, ownWordsOf } from '@common/own-words';
import { receiptRights } from '@common/receipt-rights';
import { CardReportService } from '@core/api/card-report.service';
import { ContactService } from '@core/api/contact.service';
import { InvoiceService } from '@core/api/invoice.service';
import { CurrencyHelper } from '@core/currency-helper';
import { DateHelper } from '@core/date-helper';
import { TranslatePipe } from '@core/localization/pipes';
import type { Permissions } from '@core/models/business-user';
import type { Check } from '@core/models/check';
import type { Contact } from '@core/models/contact';
import { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { Receipt, type ReceiptTransaction } from '@core/models/receipt';
import { Questions } from '@core/questions';
import { recordName } from '@core/record-name';
import { notifySuccess } from '@kit/layers/notify';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { RecordEditor, type RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { catchError, forkJoin, map, type Observable, of } from 'rxjs';
import { DueDateAverageComponent } from '../due-date/due-date-average.component';
import { ContactBalanceComponent } from '../fields/contact-balance.component';
import { CurrencySelectComponent } from '../fields/currency-select.component';
import { PartySelectComponent } from '../fields/party-select.component';
import { RecordHeadComponent } from '../fields/record-head.component';
import { StatementRow } from '../statement-row';
import { formerParty } from './former-party';
import { totalOf } from './half';
import { partyOf, ReceiptItemRow } from './receipt-item-row';
import { pagesOf } from './receipt-pages';
import { ReceiptPrintSettingComponent } from './receipt-print-setting.component';
import { ReceiptSides } from './receipt-sides';
import { ReceiptTransactionsComponent } from './receipt-transactions.component';
import { RpItemFragmentComponent } from './rp-item-fragment.component';
import { changeCurrency, changeParty, checksOf, copyTransactions, newTransaction, setAmount } from './transactions';

/** An invoice of a closed year, which no receipt can name. */
interface EarlierInvoice {
  id: number;
  type: InvoiceType;
  number: string;
  contactId: number;
  year: FinancialYear;
}

/**
 * The editor of all money that is received or paid. It opens the record that the address names, or the one that it is
 * given. One that belongs to an invoice has no items: it pays that invoice, in whole or in part.
 */
@Component({
  selector: 'app-rp-fragment',
  imports: [
    ButtonComponent,
    ContactBalanceComponent,
    CurrencySelectComponent,
    DueDateAverageComponent,
    PartySelectComponent,
    ReceiptPrintSettingComponent,
    ReceiptTransactionsComponent,
    RecordFrameComponent,
    RecordHeadComponent,
    RpItemFragmentComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  host: { '[attr.title]': 'null' },
  templateUrl: './rp-fragment.component.html',
  styleUrl: '../halves.scss',
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-width: 0;
      min-height: 0;
    }
    small {
      display: block;
      color: var(--lg-orange);
      font-size: var(--lg-small);
    }
  `,
})
export class RpFragmentComponent extends RecordEditor<Receipt> implements OnChanges {
  @Input() override set title(title: Message) {
    this.name = title;
  }
  override get title(): Message {
    return super.title;
  }
  @Input() payment = true;
  /** The page that Back opens; over another page there is none. */
  @Input() listUrl?: string;
  /** The type with which a new row of items begins. */
  @Input() type = ReceiptItemType.Contact;
  /** The type of the records that it edits; others are refused. */
  @Input() receiptType = ReceiptType.Pay;
  @Input() savePermissions: Permissions = [];
  @Input() viewPermissions: Permissions = [];
  @Input() printPermissions: Permissions = [];
  @Input() receipt: Receipt | null = null;
  /** Offers to delete the record, where the host follows that. */
  @Input({ transform: booleanAttribute }) allowDelete = false;
  @Output() readonly deleted = new EventEmitter<void>();
  /** Leaves the save to the host, who is given what was written and saves it with the invoice that it pays. */
  @Input({ transform: booleanAttribute }) together = false;
  @Output() readonly handedOver = new EventEmitter<Receipt>();

  @ViewChild(RpItemFragmentComponent) private readonly itemsFragment?: RpItemFragmentComponent;
  @ViewChild(ReceiptTransactionsComponent) private readonly transFragment?: ReceiptTransactionsComponent;
  protected items: ReceiptItemRow[] = [];
  protected transactions: ReceiptTransaction[] = [];
  /** Whom new cheques name, and the open ones that were given no other name. */
  protected party: Contact | null = null;
  /** The cheques whose average due date is shown. */
  protected selectedChecks: Check[] | null = null;
  protected readonly beforePrint = (goOn: () => void) => this.beforeFile(goOn);
  private name: Message = '';
  private readonly statement = inject(StatementRow);
  /** The contact whom the address names; only the first new record begins with it. */
  private contact: Contact | null = null;
  /** What that contact owes, in the currency that the address names. */
  private openBalance = 0;
  /** The amount that the address has asked for, in the record's currency. */
  private asked = 0;
  /** What the items came to when a balance was last taken over. */
  private balanceTaken = 0;
  /** While the rate of a currency is asked for, that of the one in which the amounts still stand; else 0. */
  private amountsRate = 0;
  private money = new CountedMoney();
  private readonly sides = inject(ReceiptSides);
  private readonly cards = inject(CardReportService);
  private readonly contactService = inject(ContactService);
  private readonly invoiceService = inject(InvoiceService);
  /** The closed year's invoice for which the money is, until it has been asked for. */
  private earlier: EarlierInvoice | null = this.sourceYear
    ? {
        id: Number(this.query.get('invoice')),
        type: Number(this.query.get('type')),
        number: this.query.get('number') ?? '',
        contactId: Number(this.query.get('contact')),
        year: this.sourceYear,
      }
    : null;
  private readonly questions = inject(Questions);

  ngOnChanges({ receipt }: SimpleChanges): void {
    if (receipt && this.receipt && !this.initializing && this.receipt !== this.record) this.start(this.receipt);
  }

  protected describe(): RecordEditorConfig<Receipt> {
    const { business, financialYear, kind } = this;
    return {
      ...this.sides.describe(kind, business, financialYear),
      title: this.name,
      subtitle: pagesOf(kind, this.receiptType).menuTitle ?? '',
      listUrl: this.listUrl,
      viewPermission: this.viewPermissions,
      savePermission: this.savePermissions,
      printPermission: this.printPermissions,
      currency: ({ currency, currencyRate }) =>
        this.isForeign && (!this.mobile || !isRate(currencyRate)) ? { local: true, currency, currencyRate } : null,
      create: (previous) => this.create(previous),
      copy: (receipt) => {
        Object.assign(receipt, { number: 0, dateTime: DateHelper.today() });
        // An invoice stays behind with its year. What is owed of it goes on with the contact.
        if (this.sourceYear) receipt.invoice = null;
        // The copy may be for somebody else, and gets words of its own.
        if (ownWordsOf(receipt, moneyWords(this.payment))) receipt.description = '';
        receipt.transactions = copyTransactions(receipt.transactions ?? []);
      },
      save: (receipt) => {
        const items = this.items.map(({ item }) => item.toIdObject());
        const ofStatement = !!this.statement.entry;
        const earlierInvoice = this.earlier?.id ?? 0;
        const more = { items, asksFirst: true, ofStatement, earlierInvoice };
        const sent = Object.assign(receipt.toIdObject(), more, earlierInvoice ? { openAmount: this.asked } : {});
        return this.sides.api(kind).save(business, financialYear, sent);
      },
      saved: 'Receipt-Saved',
    };
  }

  protected get kind(): ReceiptKind {
    return this.payment ? ReceiptKind.Payment : ReceiptKind.Receipt;
  }

  protected get invoiceMode(): boolean {
    return !!this.record?.invoice;
  }

  protected get formerParty(): Contact | null {
    return formerParty(this.record, this.record.invoice);
  }

  /**
   * The amount that the transactions have to cover. While a stored record is edited, what it has paid of its invoice
   * counts as open.
   */
  protected get sum(): number {
    const { id, invoice, amount, currency } = this.record;
    const ofInvoice = invoice && (id ? [invoice.toPay, amount] : [invoice.remaining]);
    return totalOf(ofInvoice ?? this.items.map(({ item }) => item.amount), currency);
  }

  protected get checks(): Check[] {
    return checksOf(this.transactions);
  }

  override get showNew(): boolean {
    return super.showNew && !this.invoiceMode && !this.receipt;
  }

  override get showDelete(): boolean {
    return this.allowDelete && this.id > 0 && this.may(receiptRights(this.kind, this.receiptType, 'Delete'));
  }

  override deleteClick(): void {
    const request = this.sides.api(this.kind).delete(this.business, this.financialYear, [this.id]);
    this.questions.askDelete([recordName(this.record, this.name)], () => this.run(request, () => this.deleted.emit()));
  }

  override get disableSave(): boolean {
    if (this.initializing || this.transactions.length === 0) return true;
    const amounts = this.transactions.map((transaction) => transaction.getActualAmount());
    return !this.invoiceMode && (this.items.length === 0 || totalOf(amounts, this.record.currency) !== this.sum);
  }

  // ------------------------------------------------------------------------------------ Opening

  protected override first(): Observable<Receipt | null> {
    if (!this.receipt) {
      return forkJoin([super.first(), this.readContact()]).pipe(
        map(([receipt, contact]) => {
          this.contact = contact;
          return receipt;
        }),
      );
    }
    // In a popup the address belongs to the page below, so it names no record of ours.
    this.action = '';
    return of(this.receipt);
  }

  private readContact(): Observable<Contact | null> {
    const { business, financialYear, query } = this;
    const contactId = Number(query.get('contact'));
    if (!contactId) return of(null);
    const currency = this.businessUser.allowContactBalances && query.get('currency');
    const asked = { contactId, currency: currency || '', dateTime: DateHelper.today() };
    const balance = currency && this.cards.getContactBalance(business, financialYear, asked).asObservable();
    return forkJoin([
      this.contactService.get(business, financialYear, contactId).asObservable(),
      balance || of(null),
    ]).pipe(
      map(([contact, found]) => {
        this.openBalance = found?.own ?? contact.balance;
        return contact;
      }),
      // The user has been told of a failure, and chooses the contact.
      catchError(() => of(null)),
    );
  }

  protected override start(receipt: Receipt | null): void {
    if (receipt && receipt.receiptType2 !== this.receiptType) this.leave();
    else super.start(receipt);
  }

  protected override initUI(): void {
    const { record } = this;
    record.currency ||= record.invoice?.currency || this.business.currency;
    this.money = new CountedMoney();
    this.asked = 0;
    record.transactions ??= [];
    if (!record.id || !this.isForeign || !isRate(record.currencyRate)) this.useTable();
    const items = record.invoice ? [] : (record.items ?? []);
    this.items = items.map((item) => new ReceiptItemRow(this.payment, item, record.receiptType2));
    if (!record.invoice && items.length === 0) this.items.push(this.firstRow());
    this.transactions = record.transactions;
    this.party = record.invoice?.contact ?? partyOf(this.items);
    this.transFragment?.forgetChecks();
  }

  override save(): void {
    if (!this.together) super.save();
    else if (this.validate() && this.prepare()) this.handedOver.emit(this.record.toIdObject());
  }

  /** The rows stay on the screen, and the focus in them: they take over what was stored, which is in their order. */
  protected override afterSave(): void {
    const { record } = this;
    this.items.forEach(({ item }, place) => Object.assign(item, record.items![place]));
    this.transactions.forEach((transaction, place) => Object.assign(transaction, record.transactions![place]));
    record.transactions = this.transactions;
    this.selects.renewBalances();
    this.statement.recorded(() => this.renewAddress());
    this.transFragment?.forgetChecks();
    const { earlier } = this;
    const theirs = this.items.filter(({ item }) => item.contact?.id === earlier?.contactId);
    const paid = theirs.reduce((all, { item }) => all + item.amount, 0);
    // A part doesn't settle it.
    if (earlier?.id && theirs.length > 0 && paid >= this.asked) this.askOfInvoice(earlier);
  }

  /** The address tells what the first new record is for. */
  protected override afterNew(): void {
    this.earlier = null;
  }

  /** Asks whether the money settles the invoice of a closed year from which the user has come: no receipt can name it. */
  private askOfInvoice({ id, type, number, year }: EarlierInvoice): void {
    const { business } = this;
    this.earlier = null;
    const { rights, title } = invoiceKinds[type];
    if (!this.may(rights.changeStatus)) return;
    const name = recordName({ number }, title);
    const change = { idList: [id], paid: true, receiptId: this.record.id };
    const settle = () => this.invoiceService.changePaidStatus(business, year, type, change);
    this.messageBox.show({
      title: this.payment ? 'Mark-As-Paid' : 'Mark-As-Received',
      text: 'Settles-Old-Invoice',
      textParams: [name],
      type: 2,
      onYes: () => settle().subscribe(() => notifySuccess('Update-Successful')),
    });
  }

  protected override edited() {
    return { items: this.items };
  }

  protected override debtors() {
    return this.items.map(({ item }) => item);
  }

  protected override get isOfToday(): boolean {
    return super.isOfToday && !this.receipt && !this.statement.entry;
  }

  protected override takesDefaultProject(): boolean {
    // Whoever hands a receipt over has said whose money it is.
    return super.takesDefaultProject() && !this.invoiceMode && !this.receipt;
  }

  private create(previous?: Receipt): Receipt {
    const receipt = new Receipt();
    const statement = this.statement.entry;
    receipt.receiptType2 = this.receiptType;
    if (!previous) receipt.currency = this.query.get('currency') ?? '';
    receipt.dateTime = statement?.dateTime ?? previous?.dateTime ?? receipt.dateTime;
    if (statement) {
      const { amount, bank, reference, description } = statement;
      const transaction = newTransaction(ReceiptTransactionType.Bank, Math.abs(amount));
      receipt.transactions = [Object.assign(transaction, { bank, reference })];
      Object.assign(receipt, { description, currency: bank?.currency ?? '' });
    }
    return receipt;
  }

  private firstRow(): ReceiptItemRow {
    const row = new ReceiptItemRow(this.payment);
    row.type = this.type;
    row.item.description = this.record.description;
    this.asked = this.askedOf(this.contact);
    row.item.amount = Math.abs(this.statement.entry?.amount ?? this.asked);
    row.item.contact = this.contact;
    this.contact = null;
    return row;
  }

  /** The amount that the address names for its contact, such as that of an old invoice, but no more than is still owed. */
  private askedOf(contact: Contact | null): number {
    const amount = (contact && Number(this.query.get('amount'))) || 0;
    if (!contact || !this.businessUser.allowContactBalances) return amount;
    return Math.min(amount, Math.max(this.payment ? -this.openBalance : this.openBalance, 0));
  }

  /** An invoice stays behind in its year: in the next one the money pays what its contact still owes. */
  protected override moveTo(year: FinancialYear): void {
    const { record } = this;
    if (record.invoice && !this.together) {
      const { id, invoiceType: type, number, contact } = record.invoice as Invoice & { invoiceType: InvoiceType };
      // A year that was deleted has taken its invoices along.
      const isClosed = year.startDate > this.financialYear.startDate;
      this.earlier = isClosed
        ? {
            id,
            type,
            number,
            contactId: contact?.id ?? 0,
            year: new FinancialYear({ ...this.financialYear }),
          }
        : null;
      this.asked = this.sum;
      const [item] = record.items!;
      item.amount = totalOf(
        this.transactions.map((transaction) => transaction.getActualAmount()),
        record.currency,
      );
      record.invoice = null;
      this.items = [new ReceiptItemRow(this.payment, item, record.receiptType2)];
    }
    super.moveTo(year);
  }

  // ------------------------------------------------------------------------------------ Editing

  /** Leads the keyboard on from a whole row: to the next one, until the money is accounted for and can be saved. */
  protected goOn(): void {
    const lead = () => (this.disableSave ? this.transFragment!.focusAdd() : this.frame.focusSave());
    afterNextRender(lead, { injector: this.injector });
  }

  /** An amount that was typed on one side is taken over on the other, and a contact by the cheques. */
  protected itemsChange(total: number): void {
    const party = partyOf(this.items);
    if (party && party.id !== this.party?.id) {
      changeParty(this.transactions, this.party, party);
      this.party = party;
    }
    // The tap that leaves a field may add a row to the other half, ahead of the next drawing of the page.
    Object.assign(this.transFragment!, { totalAmount: total, party: this.party });
    this.record.description ||= this.items.find(({ item }) => item.description)?.item.description ?? '';
    const [first, second] = this.transactions;
    if (first && !second && (first.getActualAmount() === 0 || this.coversBalance(first))) setAmount(first, total);
    if (this.takesBalance) this.balanceTaken = total;
  }

  private get takesBalance(): boolean {
    return this.items.some(({ item }) => item.isBalance);
  }

  /** Whether money was to settle a balance in place of which another one has just been taken over. A cheque stays as it is. */
  private coversBalance(transaction: ReceiptTransaction): boolean {
    return this.takesBalance && !transaction.check && transaction.amount === this.balanceTaken;
  }

  protected transChange(total: number): void {
    const [first, second] = this.items;
    if (first && !second && first.item.amount === 0) first.item.amount = total;
  }

  protected copyDescription(): void {
    for (const { item } of this.items) item.description = this.record.description;
  }

  /** Lets the rows follow that have no words of their own: they are empty, or repeat what the record said before. */
  protected updateDescription(before: string): void {
    for (const { item } of this.items) {
      if (!item.description || item.description === before) item.description = this.record.description;
    }
  }

  protected currencyChanged(currency: string): void {
    if (currency === this.record.currency) return;
    this.amountsRate ||= this.record.currencyRate;
    const rate = this.money.turn(this.record.currency, currency, this.amounts);
    changeCurrency(this.transactions, this.record.currency, currency);
    this.record.currency = currency;
    // Only what somebody has typed in a new record stays the same figure.
    if (this.record.id || this.action === 'copy') this.recount(rate);
    this.useTable();
    this.takeRate(currency);
  }

  /** Whether the record has its rate; otherwise the user is asked for it. */
  private hasRate(): boolean {
    const { currency, currencyRate } = this.record;
    return isRate(currencyRate) || this.awaitRate(currency);
  }

  override rateChanged(rate: number, currency = this.record.currency): void {
    // Another currency may have been chosen since.
    if (!isRate(rate) || currency !== this.record.currency) return;
    this.record.currencyRate = rate;
    const from = this.amountsRate || rate;
    this.amountsRate = 0;
    const [first] = this.items;
    const isAsked = !!this.asked && first?.item.amount === this.asked;
    this.asked = CurrencyHelper.exchange(this.asked, from, rate, currency);
    // What another page has handed over, such as an instalment, is worth the same in any currency.
    if (from === rate || this.record.id || !(this.receipt || isAsked)) return;
    this.recount(from, rate);
    if (isAsked) this.asked = first.item.amount;
  }

  private get amounts(): number[] {
    return [...this.items.map(({ item }) => item), ...this.transactions].map(({ amount }) => amount);
  }

  /** Counts the amounts in another money, by the rates of both. A cheque that is spent keeps its own. */
  private recount(from: number, to = 1): void {
    const { currency } = this.record;
    const counted = (amount: number) => CurrencyHelper.exchange(amount, from, to, currency);
    const amounts = this.money.typedIn(currency) ?? this.amounts.map(counted);
    this.items.forEach(({ item }, place) => (item.amount = amounts[place]));
    this.transactions.forEach((transaction, place) => {
      if (transaction.type === ReceiptTransactionType.SpendCheck) return;
      setAmount(transaction, amounts[this.items.length + place]);
    });
    this.money.show(this.amounts);
  }

  protected override prepare(): boolean {
    return this.hasRate() && (this.invoiceMode || this.itemsFragment!.validate()) && this.transFragment!.validate();
  }

  private get isForeign(): boolean {
    return this.business.supportMultiCurrency && this.record.currency !== this.business.currency;
  }

  private useTable(): void {
    const { business, record } = this;
    record.currencyRate = CurrencyHelper.rateOf(business, record.currency);
  }
}
