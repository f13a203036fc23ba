/*
 * Collects receiver, amount and note of a transfer and turns them into one of three bank requests,
 * depending on the type. Picking a contact's account or one of the business's own replaces the
 * whole Destination, whose texts may then be edited; picking an invoice fills amount and note.
 * order() reads the fields when it is called and adds the caller's request mark. The tracker
 * watches receiver, amount and note for unsaved changes.
 */
import { Component, Input } from '@angular/core';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import type { Filter } from '@common/filter';
import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import { HttpService } from '@core/http.service';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Bank } from '@core/models/bank';
import type { Invoice } from '@core/models/invoice';
import type { Project } from '@core/models/project';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { FieldComponent } from '@kit/editors/field.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { FactComponent } from '@shared/records/fact.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { InvoiceSelectComponent } from '@app/invoices/invoice-select.component';
import { bankPicture } from '@app/masterdata/bank/bank-picture';
import { contactPicture } from '@app/masterdata/contact/contact-picture';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { AmountFieldComponent } from '@app/treasury/fields/amount-field.component';
import { BankAccountSelectComponent } from '../bank-account-select.component';
import { BankScreen } from '../bank-screen';
import { SendMoneyComponent } from '../send-money.component';
import { type ContactAccount, ContactAccountSelectComponent } from './contact-account-select.component';
import { Destination } from './destination';

/** Sends money from the connected account: within its bank to an account number, or to an IBAN by paya or satna. */
@Component({
  selector: 'app-bank-transfer',
  imports: [
    AmountFieldComponent,
    BankAccountSelectComponent,
    BeginTypingDirective,
    ButtonComponent,
    ContactAccountSelectComponent,
    FactComponent,
    FieldComponent,
    InvoiceSelectComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    ProjectSelectComponent,
    RadioGroupComponent,
    SendMoneyComponent,
    SwitchComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './bank-transfer.component.html',
  styleUrl: '../banking.scss',
  styles: `
    .beside {
      display: grid;
      grid-auto-columns: minmax(0, 1fr);
      grid-auto-flow: column;
      align-items: start;
      gap: 12px;
    }
    :host-context(.app-mobile) .beside {
      grid-auto-flow: row;
    }
  `,
})
export class BankTransferComponent extends BankScreen {
  @Input({ required: true }) bank!: Bank;
  @Input({ required: true }) type!: 'intra' | 'paya' | 'satna';
  @Input({ required: true }) heading: Message = '';

  protected readonly payTypes = ['Transfer-To-Contact', 'Transfer-To-Bank'];
  protected payType = this.payTypes[0];
  protected to = new Destination();
  protected amount = 0;
  protected note = '';
  protected saveDoc = false;
  protected project: Project | null = null;
  protected selectInvoiceVisible = false;
  protected readonly billType = InvoiceType.Bill;
  /**
   * Offers approved invoices with something left to pay, in the two currencies that
   * invoiceSelected() can convert.
   */
  protected readonly unpaid: Filter = [
    [['currency', '=', 'IRR'], 'or', ['currency', '=', 'IRT']],
    'and',
    ['status', '=', InvoiceStatus.Approved],
    'and',
    ['remaining', '>', 0],
  ];

  /** The rules for the lengths of texts: a pick may fill a box with more than can be typed into it. */
  protected readonly atMost = Object.fromEntries(
    [15, 30, 100].map((max): [number, ValidationRule[]] => [max, [{ type: 'stringLength', max }]]),
  );

  /**
   * May be read only after a pick: without a contact it relies on a bank being there.
   */
  protected get picture(): string {
    const { contact, bank } = this.to;
    return contact ? contactPicture(contact, this.business) : HttpService.apiUrl + bankPicture(bank!);
  }

  /**
   * Contact and account are set together by Destination.ofContact(), so a contact implies an
   * account. With neither contact nor bank the text is empty.
   */
  protected get picked(): string {
    const { contact, account, bank } = this.to;
    return contact ? `${contact.getDisplayName()} - ${account!.displayName}` : (bank?.displayName ?? '');
  }

  private readonly tracker = new UnsavedChangesTracker();

  constructor() {
    super();
    // The fields have their initial values by now, so the empty form becomes the state that
    // changes are measured against.
    this.sent();
  }

  /** Takes the form for unchanged: its order has gone out, or it is empty. */
  protected sent(): void {
    // A function rather than a fixed list, because picks and clearForm() put a new object into
    // `to`; each call sees the present one.
    this.tracker.resetSnapshot({ toJSON: () => [this.to, this.amount, this.note] });
  }

  /**
   * Drops the receiver with its texts and its invoice. Amount, note and project stay as they are.
   */
  protected clearForm(): void {
    this.to = new Destination();
  }

  /**
   * Starts from a new Destination, so that no invoice or text of the former receiver is left over.
   */
  protected contactSelected({ contact, account }: ContactAccount): void {
    this.to = Destination.ofContact(contact, account);
  }

  /**
   * The account belongs to the business itself, hence its own phone. The name fields stay empty,
   * for ofBank() fills only the account number, the IBAN and the phone.
   */
  protected bankSelected(bank: Bank): void {
    this.to = Destination.ofBank(bank, this.business.phone);
  }

  protected invoiceSelected(invoice: Invoice | null): void {
    this.to.invoice = invoice;
    // Taking the invoice back leaves amount and note, which may have been edited since.
    if (!invoice) return;
    // The amount is in IRR, and one IRT is ten of them: an invoice with 250,000 IRT to pay gives
    // 2,500,000.
    this.amount = invoice.toPay * (invoice.currency === 'IRT' ? 10 : 1);
    this.note = toLatinDigits(`${translator().translate('Money-Paid')} - ${invoice.displayName(this.billType)}`);
  }

  /**
   * An arrow function, so that it keeps `this` when it is handed on as a value. It returns null
   * instead of a request when the order can't be made.
   */
  protected readonly order = (mark: { requestMark: string }) => {
    const { api, business, financialYear, to, note, amount, saveDoc } = this;
    // A document needs the other side of the booking, which only a picked contact or bank
    // provides; an account that was merely typed in has none.
    if (saveDoc && !to.contact && !to.bank) {
      notifyWarning('Select-Bank-Contact');
      return null;
    }
    // An id of 0 says that nothing was chosen. The ids tell whom the payment is booked for, while
    // the money goes to the texts below, which may have been edited after the pick.
    const order = {
      ...mark,
      bankCode: this.bank.code,
      dstBankId: to.bank?.id ?? 0,
      dstContactId: to.contact?.id ?? 0,
      note,
      amount,
      projectId: this.project?.id ?? 0,
      saveDoc,
      invoiceId: to.invoice?.id ?? 0,
    };
    // Each type sends its own part of the receiver: intra the account number, paya the IBAN with
    // one name, satna the IBAN with first name, last name and phone.
    const { accountNumber, iban, name, firstName, lastName, phone } = to;
    if (this.type === 'intra') return api.transfer(business, financialYear, { ...order, accountNumber });
    if (this.type === 'paya') return api.paya(business, financialYear, { ...order, iban, name });
    return api.satna(business, financialYear, { ...order, iban, firstName, lastName, phone });
  };
}
