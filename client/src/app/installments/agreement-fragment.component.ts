import { booleanAttribute, Component, inject, Input, ViewChild } from '@angular/core';
import { FormPopupComponent } from '@app/invoices/popups/form-popup.component';
import { RpFragmentComponent } from '@app/treasury/receipt/rp-fragment.component';
import { InstallmentAgreementStatus, InstallmentPaymentMethod, InvoiceType, ReceiptType } from '@common/enums';
import {
  agreementStatusTexts,
  formulaText,
  interestShares,
  isSettledEarly,
  paymentMethodTexts,
} from '@common/installments';
import { invoiceKinds } from '@common/invoice-kinds';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { InstallmentService } from '@core/api/installment.service';
import { ReceiptService } from '@core/api/receipt.service';
import { DateHelper } from '@core/date-helper';
import type { HttpRequest } from '@core/http-request';
import {
  LocalCurrencyPipe,
  LocalDatePipe,
  LocalDigitsPipe,
  LocalNumberPipe,
  TranslatePipe,
} from '@core/localization/pipes';
import type { Installment, InstallmentAgreement } from '@core/models/installment-agreement';
import type { Invoice } from '@core/models/invoice';
import type { Receipt } from '@core/models/receipt';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifyWarning } from '@kit/layers/notify';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { RecordView, type RecordViewConfig } from '@shared/records/record-view';
import { StatusMarkComponent } from '@shared/status-mark.component';
import { concat, of, toArray } from 'rxjs';
import { allowedCommands, findStatuses, newReceipt } from './agreement-commands';
import { agreementConfig, type AgreementRights, periodText } from './agreement-config';
import { InstallmentAgreementPrintSettingComponent } from './agreement-print-setting.component';
import { InstallmentAgreementSendFragmentComponent } from './agreement-send-fragment.component';
import { InstallmentNoteComponent } from './installment-note.component';

const { Draft, InProgress, Canceled } = InstallmentAgreementStatus;

/** A command that asks for its day first; a settlement also for its amount. */
interface DayQuestion {
  title: Message;
  date: Date | null;
  /** The first day that can be chosen: nothing becomes of an agreement before its own day. */
  min: Date | null;
  max?: Date;
  amount?: number;
  /** What the day comes to. It follows the day until another amount is typed, which was agreed upon. */
  proposed?: number;
  /** What the user should know before the answer. */
  hints: Message[];
  call(date: Date, amount: number): HttpRequest<unknown>;
}

/** Shows a stored agreement, with the commands that run it. After every change it shows what the server holds. */
@Component({
  selector: 'app-installment-agreement-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    ButtonComponent,
    CardLinkComponent,
    DateBoxComponent,
    FactComponent,
    FieldsComponent,
    FormPopupComponent,
    InstallmentAgreementPrintSettingComponent,
    InstallmentAgreementSendFragmentComponent,
    InstallmentNoteComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    MenuButtonComponent,
    NumberBoxComponent,
    RecordFrameComponent,
    RpFragmentComponent,
    StatusMarkComponent,
    TranslatePipe,
  ],
  templateUrl: './agreement-fragment.component.html',
  styleUrls: ['./agreement.scss', './schedule.scss'],
})
export class InstallmentAgreementFragmentComponent extends RecordView<InstallmentAgreement> {
  @Input({ required: true }) agreementId = 0;
  @Input({ required: true }) rights!: AgreementRights;
  @Input({ transform: booleanAttribute }) popup = false;

  @ViewChild('editor') protected readonly editor?: { back(): void };
  protected interestArray: number[] = [];
  protected statusCommands: MenuItem[] = [];
  /** The commands of each instalment, in the order of the schedule. */
  protected itemCommands: MenuItem[][] = [];
  protected question: DayQuestion | null = null;
  /** The instalment and the receipt in the open receipt editor. */
  protected receiving: { item: Installment; receipt: Receipt } | null = null;
  protected sendVisible = false;
  protected readonly receiptRights = [Permission.Receipt_Save, Permission.Receipt_Contact];
  protected readonly receiptPrintRight = Permission.Receipt_Print;
  protected readonly receiptType = ReceiptType.Receive;
  protected readonly texts = { formulaText, periodText, paymentMethodTexts };

  private readonly service = inject(InstallmentService);
  private readonly receiptService = inject(ReceiptService);
  private readonly views = inject(ItemsViewService);
  protected readonly sales = InvoiceType.Sales;
  protected readonly seesInvoices = this.may(invoiceKinds[InvoiceType.Sales].rights.view);
  private readonly exportService = inject(ExportService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly common = agreementConfig(this.business, this.financialYear);
  private readonly books = [this.business, this.financialYear] as const;

  protected describe(): RecordViewConfig<InstallmentAgreement> {
    return {
      ...this.common,
      id: this.agreementId,
      editUrl: PageUrl.InstallmentAgreement,
      excel: ({ id, number }) => ({
        request: this.exportService.installmentAgreement(...this.books, { id }),
        name: `${number}.xlsx`,
      }),
    };
  }

  override get title(): Message {
    return this.record ? madeText(this.record.displayName) : super.title;
  }

  override get showEdit(): boolean {
    return super.showEdit && this.rights.allowEdit;
  }

  override get showPdf(): boolean {
    return this.id > 0 && this.rights.allowPrint;
  }

  protected get byCheck(): boolean {
    return this.record.paymentMethod === InstallmentPaymentMethod.Check;
  }

  protected override initUI(): void {
    const { record } = this;
    this.interestArray = interestShares(record);
    this.statusCommands = findStatuses(record).map((status) => ({
      text: agreementStatusTexts[status],
      action: () => this.changeStatus(status),
    }));
    this.itemCommands = record.items!.map((item) => {
      const may = allowedCommands(record, item, this.rights);
      return [
        { text: 'Receive', icon: 'money', disabled: !may.receive, action: () => this.receive(item) },
        { text: 'Received', icon: 'check', disabled: !may.mark, action: () => this.markReceived(item) },
        { text: 'Delete-Receipt', icon: 'trash', disabled: !may.takeBack, action: () => this.takeBack(item) },
        {
          text: 'View-Receipt',
          icon: 'eye',
          disabled: !may.view,
          action: () => this.showReceipt(item, item.receipts.at(-1)!),
        },
      ];
    });
  }

  // ------------------------------------------------------------------------------------ The agreement

  private changeStatus(status: InstallmentAgreementStatus): void {
    const { service, books, id, record } = this;
    const [date, min, agreementId] = [this.financialYear.firstDayFrom(DateHelper.today()), record.date, id];
    if (status === Draft) this.change(service.setDraft(...books, { id }));
    else if (status === InProgress && record.isDraft) this.change(service.setInProgress(...books, { id }));
    else if (status === InProgress && !record.mayReopen) notifyWarning('Agreement-Ended-In-Closed-Year');
    else if (status === InProgress)
      this.ifSure('Agreement-Runs-Again', [], () => service.setInProgress(...books, { id }));
    else if (status === Canceled)
      this.question = {
        title: 'Canceled',
        date,
        min,
        hints: this.openChecks,
        call: (date) => service.cancel(...books, { agreementId, date }),
      };
    else {
      const amount = this.settlementOn(date);
      const hints = [this.paidOnAccount ?? [], this.openChecks].flat();
      this.question = {
        title: 'Settled',
        date,
        min,
        amount,
        proposed: amount,
        hints: hints.length ? hints : ['Settlement-Amount-Hint'],
        call: (date, amount) => service.settle(...books, { agreementId, amount, date, open: record.remainingAmount }),
      };
    }
  }

  /** Names the cheques that could be cashed beside the money that an early end leaves to be received. */
  private get openChecks(): Message[] {
    const open = this.record.items!.filter(({ hasOpenCheck }) => hasOpenCheck);
    const amount = open.reduce((all, item) => all + item.amount, 0);
    const t = translator();
    return open.length
      ? [madeText(t.translate('Agreement-Has-Open-Checks', t.formatNumber(open.length), this.money(amount)))]
      : [];
  }

  /** Tells of money that has paid instalments without naming them: nobody is to ask for it again. */
  protected get paidOnAccount(): Message | null {
    const { paidOnAccount } = this.record;
    return paidOnAccount
      ? madeText(translator().translate('Installments-Paid-On-Account', this.money(paidOnAccount)))
      : null;
  }

  protected get returnNumbers(): string {
    return translator().listed(this.record.returns);
  }

  private money(amount: number): string {
    return translator().formatCurrency(amount, { currency: this.record.currency });
  }

  protected dayChanged(question: DayQuestion, date: Date | null): void {
    question.date = date;
    if (!date || question.amount === undefined || question.amount !== question.proposed) return;
    question.amount = question.proposed = this.settlementOn(date);
  }

  /** What a day comes to. Who may give no discounts can't waive what has fallen due since an earlier one. */
  private settlementOn(date: Date): number {
    const today = DateHelper.today();
    const isKept = date < today && !this.may(Permission.SaleInvoice_Discount);
    return this.record.calcSettleAmount(isKept ? today : date);
  }

  protected answer({ call, date, amount = 0 }: DayQuestion): void {
    this.change(call(date!, amount));
  }

  /** Shows an invoice. That of another year opens in its own year. */
  protected showInvoice({ id, year }: Invoice): void {
    if (!this.views.openInYear(year, `${PageUrl.SalesView}/${id}`)) this.views.showInvoice(id, this.sales);
  }

  // ------------------------------------------------------------------------------------ Its instalments

  private receive(item: Installment): void {
    this.payBy(item, (item) => {
      if (this.paidOnAccount) notifyWarning(this.paidOnAccount, 8000);
      this.receiving = { item, receipt: newReceipt(this.record, item) };
    });
  }

  /**
   * Lets an instalment be paid in some way, unless money that came beyond others pays it. Reads the agreement anew
   * first: a part may have come meanwhile, or the answer to a receipt got lost.
   */
  private payBy({ id }: Installment, ask: (item: Installment) => void): void {
    this.reread(() => {
      const item = this.find(id);
      if (item.paid) notifyWarning('Installment-Is-Paid');
      else if (this.isCovered(item)) this.offerSurplus([item], { onNo: () => ask(item) });
      else ask(item);
    });
  }

  private find(id: number): Installment {
    return this.record.items!.find((one) => one.id === id)!;
  }

  /** Shows a receipt. That of another year opens in its own year. */
  protected showReceipt(item: Installment, { id, year }: Installment['receipts'][number]): void {
    if (this.views.openInYear(year, `${PageUrl.Receive}/${id}`)) return;
    this.run(this.receiptService.get(...this.books, id), (receipt) => (this.receiving = { item, receipt }));
  }

  /** Takes over a saved receipt, also after a second save: the instalment's day follows the receipt's. */
  protected receiptSaved({ id }: Installment, receipt: Receipt): void {
    const { beyond } = this.record;
    const tell = () => this.tellSurplus(this.record.beyond > beyond);
    const paid = this.setPaid(this.find(id), true, receipt.dateTime, { receiptId: receipt.id });
    // The save has paid the instalment already, so nobody needs to know if this call fails.
    this.run(
      paid.handleError(() => of(null)),
      () => this.reread(tell),
    );
  }

  /** Reads the agreement anew: a receipt that was refused says that somebody else has received the instalment. */
  protected leaveReceipt(): void {
    this.receiving = null;
    this.reread();
  }

  /** Offers to count what stands beyond the paid instalments for those that come next, or tells that more of it has come. */
  private tellSurplus(isNew: boolean): void {
    const { beyond, items } = this.record;
    const open = items!.filter(({ paid }) => !paid);
    const end = open.findIndex((item) => !item.allowReceive || !this.isCovered(item));
    const covered = end < 0 ? open : open.slice(0, end);
    const textParams = [this.money(beyond)];
    if (covered.length) this.offerSurplus(covered, { done: () => this.tellSurplus(isNew) });
    else if (isNew && beyond > 0) this.messageBox.show({ title: 'Receive', text: 'Installment-Surplus', textParams });
  }

  private isCovered(item: Installment): boolean {
    const { record, rights } = this;
    // What came beyond all instalments of a cancelled agreement pays none of them.
    const mayPay = record.onAccount > 0 && !record.overpaid;
    return !record.isSettled && rights.allowCommands && item.asked === 0 && mayPay;
  }

  /**
   * Asks whether what stands beyond the paid instalments pays others: on the day of the latest receipt for them, or today
   * where it is the money of returned goods.
   */
  private offerSurplus(covered: Installment[], { onNo, done }: { onNo?: () => void; done?: () => void }): void {
    const { onAccount, returned, items } = this.record;
    const t = translator();
    const numbers = covered.map(({ number }) => t.formatNumber(number));
    const textParams = [this.money(onAccount), t.listed(numbers, numbers.length), numbers.length];
    const days = items!.flatMap(({ receipts, payDate }) => (receipts.length && payDate ? payDate.getTime() : []));
    const day = returned ? this.financialYear.firstDayFrom(DateHelper.today()) : new Date(Math.max(...days));
    const marks = covered.map((item) => this.setPaid(item, true, day, { surplusOf: item.id }));
    const onYes = () => this.change(marks, done);
    const text = 'Installment-Surplus-Pays-Next';
    // "No" may lead on to another question, so Escape gives no answer.
    this.messageBox.show({ title: 'Receive', text, textParams, type: 2, showCloseButton: true, onYes, onNo });
  }

  private markReceived(item: Installment): void {
    this.payBy(item, (item) => {
      const call = (day: Date) => this.setPaid(item, true, day, { open: item.asked });
      const hint = item.hasOpenCheck
        ? 'Received-Books-Nothing-Beside-Check'
        : this.record.isSettled
          ? 'Received-Books-Nothing-Once-Settled'
          : 'Received-Books-Nothing';
      const min = new Date(Math.min(this.record.date!.getTime(), item.date!.getTime()));
      const today = this.financialYear.firstDayFrom(DateHelper.today());
      const max = min > today ? min : today;
      this.question = { title: 'Received', date: null, min, max, hints: [hint, ...this.partOfMark(item)], call };
    });
  }

  /** Tells which part of an instalment a mark stands for, when money beyond others or its own receipts pay the rest. */
  private partOfMark(item: Installment): Message[] {
    const { asked, rest, received } = item;
    const bySurplus = this.record.onAccount > 0 ? rest - asked : 0;
    const text = bySurplus ? 'Mark-Beside-Surplus' : 'Mark-Beside-Receipts';
    const come = bySurplus || received;
    return come && asked ? [madeText(translator().translate(text, this.money(come), this.money(asked)))] : [];
  }

  private takeBack(item: Installment): void {
    if (item.paidByCheck) return notifyWarning('Installment-Paid-By-Check');
    const { receipt, number } = item;
    const state = isSettledEarly(this.record) ? 'Settled' : 'Unpaid';
    // A check that was cashed or passed on pays it beside the mark.
    const unmarked =
      item.allowReceive || item.hasOpenCheck ? 'Installment-Unpaid-Again' : 'Installment-Paid-Without-Mark';
    const text = receipt ? (`Installment-${state}-Without-Receipt` as const) : unmarked;
    const named = receipt ? [receipt.number, number] : [number];
    this.ifSure(text, named, () => this.setPaid(item, false, new Date(), { receiptId: receipt?.id }));
  }

  protected readonly saveNote = ({ id: installmentId, note }: Installment, before: string) =>
    this.service.updateInstallmentNote(...this.books, {
      agreementId: this.id,
      installmentId,
      note,
      stateMark: before,
    });

  private setPaid(
    item: Installment,
    paid: boolean,
    payDate: Date,
    { receiptId = 0, ...by }: { receiptId?: number; surplusOf?: number; open?: number } = {},
  ) {
    const asked = { agreementId: this.id, installmentId: item.id, receiptId, paid, payDate, ...by };
    return this.service.changeInstallmentStatus(...this.books, asked);
  }

  private ifSure(text: MessageKey, textParams: unknown[], call: () => HttpRequest<unknown>): void {
    this.messageBox.show({ title: 'Warning', text, textParams, type: 2, onYes: () => this.change(call()) });
  }

  /** Gives a command, or several in turn, and shows what became of the agreement. */
  private change(requests: HttpRequest<unknown> | HttpRequest<unknown>[], done?: () => void): void {
    this.run(concat(...[requests].flat()).pipe(toArray()), () => {
      this.question = null;
      this.reread(done);
    });
  }

  private reread(done?: () => void): void {
    this.run(this.config.load(this.id), (record) => {
      this.record = record;
      this.initUI();
      done?.();
    });
  }
}
