/*
 * Offers the types of bills, asks the bank about a bill by its number and fills a payment form
 * from the answer. Control runs from show() through billInquiry() to startPay(), and the payment
 * itself goes out through the order function. A member without the right to inquire, or a host
 * that sets onlyShowPay, gets the form directly, with no kind chosen. What belongs to one type of
 * bill, its history and its paying account, is kept on its Kind object and so outlives a switch to
 * another type. The change tracker takes a new snapshot whenever the form is opened, filled or
 * left.
 */
import { Component, Input, type OnInit } from '@angular/core';
import type { BillHistoryItem } from '@common/calls/banking';
import { DetailType, MainAccountType, ReceiptKind, ReceiptType } from '@common/enums';
import type { Filter } from '@common/filter';
import { billTitles, type BillType, billTypes } from '@common/open-banking';
import { Permission } from '@common/permission';
import { receiptRights } from '@common/receipt-rights';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import type { Bank } from '@core/models/bank';
import type { BillInquiryResult } from '@core/models/open-banking';
import type { Project } from '@core/models/project';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { FieldComponent } from '@kit/editors/field.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { IconName } from '@kit/icons/icon.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { FactComponent } from '@shared/records/fact.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { BankScreen } from '../bank-screen';
import { SendMoneyComponent } from '../send-money.component';
import { TileComponent } from '../tile.component';
import { BillHistoryFragmentComponent } from './bill-history-fragment.component';
import { billNote } from './bill-note';

/**
 * Typed as a full Record, so a new bill type won't compile until it has an icon here.
 */
const icons: Record<BillType, IconName> = {
  abfa: 'water',
  tavanir: 'power',
  gas: 'gas',
  phone: 'phone',
  mobile: 'mobile',
  rahvar: 'car',
};

/** A type of bill with what the server remembers of it; no history until that was asked for. */
interface Kind {
  type: BillType;
  title: Message;
  label: Message;
  icon: IconName;
  history?: BillHistoryItem[];
  account?: Account | null;
}

/** Looks a bill up and pays it from the connected account; or pays one that is in hand. */
@Component({
  selector: 'app-bills-fragment',
  imports: [
    AccountSelectComponent,
    BeginTypingDirective,
    BillHistoryFragmentComponent,
    ButtonComponent,
    FactComponent,
    FieldComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    ProjectSelectComponent,
    SendMoneyComponent,
    SwitchComponent,
    TextBoxComponent,
    TileComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './bills-fragment.component.html',
  styleUrl: '../banking.scss',
})
export class BillsFragmentComponent extends BankScreen implements OnInit {
  @Input({ required: true }) bank: Bank | null = null;
  @Input() onlyShowPay = false;

  /**
   * Built once for the component's life. These objects are changed in place later, so they must
   * not be made anew, or the loaded histories and chosen accounts would be lost.
   */
  protected readonly kinds = billTypes.map((type): Kind => ({ type, icon: icons[type], ...billTitles[type] }));
  /**
   * Stays null for a bill in hand; order then sends an empty type.
   */
  protected kind: Kind | null = null;
  protected param1 = '';
  protected billResult: BillInquiryResult | null = null;
  protected accessInquiry = false;
  protected accessPay = false;
  protected billPayVisible = false;
  protected billId = '';
  protected payId = '';
  protected saveDoc = true;
  protected note = '';
  protected project: Project | null = null;
  /** The account for a bill in hand, which has no kind. */
  private readonly inHand: Pick<Kind, 'account'> = {};
  /**
   * Narrows the choice to expense accounts whose detail is either nothing or an account.
   */
  protected readonly filter: Filter = [
    ['mainAccountType', '=', MainAccountType.Expenses],
    'and',
    [['detailType', '=', DetailType.Nothing], 'or', ['detailType', '=', DetailType.Account]],
  ];

  private readonly tracker = new UnsavedChangesTracker();

  /**
   * The order counts: billPayVisible is derived from the two rights above it, and the snapshot
   * comes last so that it sees the final state. With onlyShowPay set and the right to pay,
   * accessInquiry is false and the form is visible at once.
   */
  ngOnInit(): void {
    this.accessInquiry = !this.onlyShowPay && this.businessUser.hasPermission(Permission.Banking_Bill_Inquiry);
    this.accessPay = this.businessUser.hasPermission(Permission.Banking_Bill_Pay);
    this.billPayVisible = !this.accessInquiry && this.accessPay;
    this.saveDoc = this.mayRecord;
    this.startAnew();
  }

  /** Whether the paid bill can be recorded as an expense. */
  protected get mayRecord(): boolean {
    return this.businessUser.hasPermission(receiptRights(ReceiptKind.Payment, ReceiptType.Expense, 'Save'));
  }

  /** The account that pays; each kind keeps its own. */
  protected get account(): Account | null {
    return (this.kind ?? this.inHand).account ?? null;
  }

  protected set account(account: Account | null) {
    // Writes to the same object that the getter reads, so an account chosen for one kind doesn't
    // show up under another.
    (this.kind ?? this.inHand).account = account;
  }

  /** The amount, which is known only of the bill that was looked up. */
  protected get amount(): number | null {
    const bill = this.billResult;
    // Both ids are compared because the form's fields can differ from the bill that was found;
    // changing either makes the amount null again. Without a result the left side is undefined,
    // which never equals the string billId, so that case gives null too.
    return bill?.billId === this.billId && bill.payId === this.payId ? bill.amount : null;
  }

  /**
   * Opens a kind with an empty number and no earlier result. The history is fetched on the first
   * visit only; after that the list kept on the kind is used.
   */
  protected show(kind: Kind): void {
    this.kind = kind;
    this.param1 = '';
    this.back();
    if (!kind.history) this.loadBillHistory(kind);
  }

  protected billInquiry(kind: Kind): void {
    const asked = { type: kind.type, param1: this.param1, param2: '' };
    this.ask(this.api.billInquiry(this.business, this.financialYear, asked), (bill) => {
      // The answer may arrive after the member has moved to another kind, where it must not be
      // shown. The history is reloaded regardless, since it is stored on the kind that was asked
      // about.
      if (this.kind === kind) this.billResult = bill;
      this.loadBillHistory(kind);
    });
  }

  protected startPay({ type, history }: Kind, bill: BillInquiryResult): void {
    this.billPayVisible = true;
    this.billId = bill.billId;
    this.payId = bill.payId;
    // The history is present here because loadBillHistory puts an empty array on the kind before
    // its calls answer. It gives the note the name that was saved for this number.
    this.note = billNote(type, this.param1, history!, bill);
    this.startAnew();
  }

  /** Takes the form for unchanged: nothing is typed yet, or the bill has been paid. */
  protected startAnew(): void {
    // toJSON reads the fields each time the object is serialised, so this one object can also
    // yield later values to compare. While the form is hidden it gives false, and ids left in the
    // fields don't matter.
    this.tracker.resetSnapshot({ toJSON: () => this.billPayVisible && [this.billId, this.payId, this.note] });
  }

  protected back(): void {
    this.billResult = null;
    this.billPayVisible = false;
    this.startAnew();
  }

  /**
   * An arrow function in a field, so that `this` stays this component when another one calls it.
   * The account id is 0 when no document is to be saved or no account is chosen, and the project
   * id is 0 without a project. The bank must be set by the time it runs.
   */
  protected readonly order = (mark: { requestMark: string }) =>
    this.api.billPay(this.business, this.financialYear, {
      ...mark,
      type: this.kind?.type ?? '',
      bankCode: this.bank!.code,
      billId: this.billId,
      payId: this.payId,
      accountId: (this.saveDoc && this.account?.id) || 0,
      note: this.note,
      projectId: this.project?.id ?? 0,
    });

  private loadBillHistory(kind: Kind): void {
    const { api, business, financialYear } = this;
    const { type } = kind;
    // Keeps the old list on display during a reload. On the first load the empty array also marks
    // the history as asked for, so show() doesn't fetch it twice.
    kind.history ??= [];
    // Both answers go to the kind that was passed in, not to the open one, so late answers can't
    // land on another type of bill.
    api.getBillHistory(business, financialYear, { type }).subscribe((list) => (kind.history = list));
    api.getBillAccount(business, financialYear, { type }).subscribe((last) => (kind.account = last));
  }
}
