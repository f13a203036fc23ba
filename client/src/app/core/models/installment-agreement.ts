import { checkStatusTitle } from '@common/checks';
import { CheckStatus, InstallmentAgreementStatus, InstallmentPaymentMethod, InstallmentStatus } from '@common/enums';
import {
  agreementStatusTexts,
  agreementTitle,
  installmentStatus,
  installmentStatusTexts,
  restOf,
  unearnedInterest,
} from '@common/installments';
import { currencyPrecision } from '@common/localization/currency-precision';
import { translator } from '@common/localization/translator';
import { round, sum } from '@common/money';
import { DateHelper } from '../date-helper';
import { Contact } from './contact';
import { Invoice } from './invoice';
import { fill, type Json, reduce } from './model';

const { Draft, InProgress, Canceled, Settled } = InstallmentAgreementStatus;
const memoLength = 30;

/** What an instalment tells of its receipts. `year` is the number of the financial year in which they lie. */
interface ReceiptName {
  id: number;
  number: number;
  year?: number;
}

/** One instalment of an agreement. */
export class Installment {
  id = 0;
  /** The instalment's place in the schedule, from 1. */
  number = 0;
  amount = 0;
  /** The interest that nobody owes since the agreement was cancelled. */
  waived = 0;
  paid = false;
  /** The amount that the instalment's receipts have brought. */
  received = 0;
  /** What the instalment came to; until it is paid, what it still asks for. */
  asked = 0;
  /** How much of that the money on the contact's account leaves open, from 1 down to 0, where reports list it. */
  owedPart = 1;
  /** Whether the contact owes it by the agreement, and not by the invoices themselves. */
  expected = true;
  agreementStatus = InProgress;
  paymentMethod = InstallmentPaymentMethod.Online;
  checkNumber = '';
  checkSayyad = '';
  checkBank = '';
  checkBranch = '';
  /** The status of the instalment's cheque; null while it has none in the books. */
  checkStatus: CheckStatus | null = null;
  paidByCheck = false;
  note = '';
  /** The day on which the instalment is due. */
  date: Date | null = null;
  payDate: Date | null = null;
  /** The latest of the `receipts`. */
  receipt: ReceiptName | null = null;
  /** The receipts that pay the instalment or a part of it. */
  receipts: ReceiptName[] = [];

  constructor(json?: Json) {
    fill(this, json, { dates: ['date', 'payDate'] });
    this.asked = json?.['asked'] ?? this.amount;
    if (!json?.['receipts']) this.receipts = this.receipt ? [this.receipt] : [];
  }

  get status(): InstallmentStatus {
    return installmentStatus(this, DateHelper.today());
  }

  get statusText(): string {
    return installmentStatusTexts[this.status];
  }

  get shortMemo(): string {
    return this.note.length > memoLength ? `${this.note.slice(0, memoLength)} ...` : this.note || '...';
  }

  /** All that tells the instalment's cheque from others, and what has become of it. */
  get checkText(): string {
    const { checkNumber, checkBank, checkBranch, checkSayyad, checkStatus } = this;
    const state = checkStatus === null ? '' : translator().translate(checkStatusTitle(checkStatus, false));
    return [checkNumber, checkBank, checkBranch, checkSayyad, state].filter((part) => part).join(' - ');
  }

  get isOverdue(): boolean {
    return this.status === InstallmentStatus.Overdue;
  }

  /** Whether the instalment's cheque can still be cashed. */
  get hasOpenCheck(): boolean {
    return this.checkStatus === CheckStatus.Normal || this.checkStatus === CheckStatus.Deposited;
  }

  /** What is still to be received; below zero for money that came beyond the instalment. */
  get rest(): number {
    return restOf(this);
  }

  /** Whether the instalment asks for less than its rest, because money that came beyond others pays a part of it. */
  get asksForLess(): boolean {
    return !this.paid && this.asked < this.rest && this.status !== InstallmentStatus.Settled;
  }

  /** Whether a receipt can pay the instalment. A cheque pays it by itself, unless it comes back. */
  get allowReceive(): boolean {
    return this.paymentMethod !== InstallmentPaymentMethod.Check || this.checkStatus === CheckStatus.Refunded;
  }
}

/** Unpaid sales invoices of one contact, or a loan, as a schedule of instalments. */
export class InstallmentAgreement {
  id = 0;
  number = 0;
  note = '';
  currency = '';
  invoices: Invoice[] | null = [];
  invoiceText = '';
  guarantors = '';
  invoiceAmount = 0;
  prepayment = 0;
  loan = 0;
  formula = 1;
  annualInterestRate = 0;
  installmentCount = 10;
  installmentPeriod = 30;
  installmentAmount = 0;
  interest = 0;
  totalAmount = 0;
  paidCount = 0;
  paidAmount = 0;
  remainingCount = 0;
  remainingAmount = 0;
  /** What returned goods have taken off the instalments. */
  returned = 0;
  /** What returned goods and money beyond the paid instalments have brought. */
  surplus = 0;
  paymentMethod = InstallmentPaymentMethod.Online;
  status = Draft;
  /** The numbers of the returns by which goods of the agreement came back; the lists of agreements don't tell them. */
  returns: string[] = [];
  /** What has come beyond all that a cancelled agreement and its invoices ask for; the lists don't tell it either. */
  overpaid = 0;
  /** What the money on the contact's account has paid of the open instalments, which names none of them; nor this. */
  paidOnAccount = 0;
  /** Whether a settled or cancelled agreement can run again; nor this. */
  mayReopen = true;
  /** The number of the year in which a command settled or cancelled it; 0 where its last payment did. */
  endedIn = 0;
  /** The instalments are null in the rows of a list. */
  items: Installment[] | null = [];
  date: Date | null = null;
  settledDate: Date | null = null;
  /** What an early settlement was agreed for; null where there is none. */
  settledFor: number | null = null;
  canceledDate: Date | null = null;
  contact: Contact | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['date', 'settledDate', 'canceledDate'],
      links: { contact: Contact },
      lists: { invoices: Invoice, items: Installment },
    });
  }

  toIdObject() {
    const invoices = (this.invoices ?? []).map(({ id }) => ({ id }));
    return reduce({ ...this, invoices }, { ids: ['contact'] });
  }

  /** What stands on the contact's account that nothing here asks for yet. */
  get beyond(): number {
    return Math.max(this.onAccount, this.overpaid);
  }

  get statusText(): string {
    return agreementStatusTexts[this.status] ?? '';
  }

  get displayName(): string {
    return `${translator().translate(agreementTitle(this))} ${this.number}`;
  }

  /**
   * What stands on the contact's account beyond the paid instalments. After a cancellation, money for the invoices has paid
   * these themselves.
   */
  get onAccount(): number {
    return this.isCanceled ? sum([this.surplus, -this.returned], 4) : this.surplus;
  }

  get canBeDraft(): boolean {
    return !this.items?.some(({ paid, received }) => paid || received);
  }

  get isDraft(): boolean {
    return this.status === Draft;
  }

  get isInProgress(): boolean {
    return this.status === InProgress;
  }

  get isCanceled(): boolean {
    return this.status === Canceled;
  }

  get isSettled(): boolean {
    return this.status === Settled;
  }

  /**
   * The amount that settles the agreement on a day: what the unpaid instalments ask for, those that are due later without
   * their interest.
   */
  calcSettleAmount(date: Date): number {
    const items = this.items ?? [];
    const open = items.flatMap(({ paid, asked }) => (paid ? [] : asked));
    const unearned = unearnedInterest(this, items, date).map((interest) => -interest);
    return Math.max(sum([...open, ...unearned], currencyPrecision(this.currency)), 0);
  }
}

/** An instalment with its agreement, as reports list it. */
export class InstallmentReportRow {
  installment = new Installment();
  agreement = new InstallmentAgreement();

  constructor(json?: Json) {
    fill(this, json, { parts: { installment: Installment, agreement: InstallmentAgreement } });
  }

  /** What the contact still owes of the instalment. */
  get owed(): number {
    const { asked, owedPart } = this.installment;
    return round(asked * owedPart, currencyPrecision(this.agreement.currency));
  }
}
