/*
 * Edits one transaction of a receipt or payment in place, on the object that its parent list owns.
 * Currency, permissions and the list of duplicate cheque numbers are read from the parent through
 * `part`, and changes of amount are reported back to it. Since neither a new currency nor a saved
 * cheque arrives as an event, `ngDoCheck` compares both with what it saw last. The selects hand in
 * their loaded holders through `selectDefault`, which remembers them so that a default can be
 * picked again when the currency changes.
 */
import { Component, type DoCheck, Input, type OnInit } from '@angular/core';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { bankPicture } from '@app/masterdata/bank/bank-picture';
import { contactPicture } from '@app/masterdata/contact/contact-picture';
import { iranianBanks } from '@common/banks';
import { CheckStatus, DetailType, ReceiptTransactionType } from '@common/enums';
import { type Filter, joinFilters } from '@common/filter';
import { HttpService } from '@core/http.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { Bank } from '@core/models/bank';
import type { Check } from '@core/models/check';
import type { MoneyHolder } from '@core/models/money-holder';
import type { ReceiptTransaction } from '@core/models/receipt';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import { CheckStatusComponent } from '../check/check-status.component';
import { AmountFieldComponent } from '../fields/amount-field.component';
import { CurrencySelectComponent } from '../fields/currency-select.component';
import { EnteredDirective } from '../fields/entered.directive';
import { HolderSelectComponent } from '../fields/holder-select.component';
import { defaultHolder, type HolderKind, isEmptied } from '../fields/holders';
import { openToMoney } from '../fields/item-accounts';
import { PartySelectComponent } from '../fields/party-select.component';
import type { ReceiptTransactionsComponent } from './receipt-transactions.component';
import { ReferenceNumberFragmentComponent } from './reference-number-fragment.component';
import { setAmount, type TransactionKind, transactionKinds } from './transactions';

/**
 * The detail types of an account that stand for a holder of money. Any type that isn't listed
 * gives undefined in `detailHolder`.
 */
const detailHolders: Partial<Record<DetailType, HolderKind>> = {
  [DetailType.Bank]: 'bank',
  [DetailType.Cash]: 'cash',
  [DetailType.PettyCash]: 'pettyCash',
};

/** One transaction: the record through which the money moved, its amount, and what its kind has besides. */
@Component({
  selector: 'app-transaction-row',
  imports: [
    AccountSelectComponent,
    AmountFieldComponent,
    AutocompleteComponent,
    ButtonComponent,
    CheckStatusComponent,
    CurrencySelectComponent,
    DateBoxComponent,
    EnteredDirective,
    HolderSelectComponent,
    PartySelectComponent,
    ReferenceNumberFragmentComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  templateUrl: './transaction-row.component.html',
  styleUrl: './half.scss',
  styles: `
    app-check-status {
      align-self: end;
      line-height: var(--lg-control);
    }
  `,
})
export class TransactionRowComponent implements DoCheck, OnInit {
  /**
   * The parent itself and not a copy of its state, so its currency and `readonly` are current at
   * each reading.
   */
  @Input({ required: true }) part!: ReceiptTransactionsComponent;
  @Input({ required: true }) transaction!: ReceiptTransaction;

  protected kind!: TransactionKind;
  protected readonly rtType = ReceiptTransactionType;
  protected accountFilter: Filter | null = null;
  protected readonly banks = iranianBanks;
  /** The holders that the select of each kind has loaded. */
  private readonly holders = new Map<HolderKind, MoneyHolder[]>();
  /**
   * Empty until the first `ngDoCheck` has run, which keeps that first run from counting as a
   * change of currency.
   */
  private seenCurrency = '';
  private seenCheck: Check | null = null;
  /** The number with which the row's cheque is stored. It is no duplicate of itself. */
  private storedNumber = '';

  ngOnInit(): void {
    // The assertion holds as long as each type has an entry in `transactionKinds`. A new type
    // without one would make `imageUrl` fail on `kind.picture`.
    this.kind = transactionKinds.find(({ type }) => type === this.transaction.type)!;
    this.accountFilter = joinFilters(['detailType', '<>', DetailType.Product], openToMoney(this.part.businessUser));
  }

  ngDoCheck(): void {
    const { check } = this.transaction;
    // Every save answers a new object for the cheque.
    if (check !== this.seenCheck) this.storedNumber = check?.id ? check.number : '';
    this.seenCheck = check;
    // Another currency has another default holder.
    const { currency } = this.part;
    // `changeCurrency` leaves null in a holder's place, or the holder chosen earlier in that
    // currency. The default fills the first case and leaves the second alone.
    if (this.seenCurrency && currency !== this.seenCurrency) {
      // `selectDefault` sets the same key again during this loop. A Map doesn't visit an existing
      // key twice, so the loop ends.
      this.holders.forEach((holders, kind) => this.selectDefault(kind, holders));
    }
    this.seenCurrency = currency;
  }

  protected get imageUrl(): string {
    const { type, bank, contact } = this.transaction;
    if (type === ReceiptTransactionType.Bank && bank) return HttpService.apiUrl + bankPicture(bank);
    if (type === ReceiptTransactionType.Contact && contact) return contactPicture(contact, this.part.business);
    // Also the picture of a bank or contact row in which nothing is chosen yet.
    return `${HttpService.apiUrl}bdata/other/${this.kind.picture}.jpg`;
  }

  /** A cheque is changed only by the record that brought it, and only while nothing has happened to it. */
  protected get locked(): boolean {
    const { type, check } = this.transaction;
    const moved = !!check && check.status !== CheckStatus.Normal;
    // A row that spends a cheque is locked from the start, whatever the cheque's status.
    return this.part.readonly || moved || type === ReceiptTransactionType.SpendCheck;
  }

  protected get removable(): boolean {
    // A row without a cheque counts as Normal. A payment's row whose cheque is Spent can therefore
    // be removed although it is locked; in a receipt, a Spent cheque is neither open to change nor
    // removable.
    const status = this.transaction.check?.status ?? CheckStatus.Normal;
    return (
      !this.part.readonly && (status === CheckStatus.Normal || (this.part.payment && status === CheckStatus.Spent))
    );
  }

  /** The kind of holder that the row's account asks for. */
  protected get detailHolder(): HolderKind | undefined {
    // Without an account the type is Nothing, which has no holder.
    return detailHolders[this.transaction.account?.detailType ?? DetailType.Nothing];
  }

  protected amountChanged(amount: number): void {
    // Writes to the cheque too, if there is one, and must come before `update`, which would
    // otherwise work with the old amount.
    setAmount(this.transaction, amount);
    this.part.update();
  }

  protected numberChanged({ number }: Check): void {
    // With a stored number of 123, typing 124 asks the parent to look for duplicates, and going
    // back to 123 asks nothing.
    if (number !== this.storedNumber) this.part.checkDuplicateNumber(number);
  }

  protected isDuplicate({ number }: Check): boolean {
    // A number for which the parent has no entry counts as no duplicate.
    return number !== this.storedNumber && !!this.part.duplicateDic.get(number);
  }

  protected selectDefault(kind: HolderKind, holders: MoneyHolder[] = []): void {
    // Remembered before the early return, so the list is there for a later change of currency even
    // if no default is picked now.
    this.holders.set(kind, holders);
    if (isEmptied(this.transaction.check ?? this.transaction)) return;
    const { businessUser, currency } = this.part;
    const holder = defaultHolder(businessUser, kind, holders, currency) as Bank | null;
    // On a row with a cheque the holder goes to the cheque's `payBank`, whatever the kind. In both
    // places `??=` spares a holder that is already chosen.
    if (this.transaction.check) this.transaction.check.payBank ??= holder;
    else this.transaction[kind] ??= holder;
  }
}
