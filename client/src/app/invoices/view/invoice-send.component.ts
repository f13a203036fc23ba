/*
 * Offers four choices in an action sheet and, once one is picked, opens a popup for the link, the
 * mail or the text message. Each choice first runs a request, for the link or for the message
 * text, and its answer goes to open(), which fills both forms and shows the popup. The forms then
 * hand over to sendMail() or sendSms(), which share send(). The loading state belongs to the
 * parent: requests report it through loadingChange, and it returns as the loading input.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import type { InvoiceType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { InvoiceService } from '@core/api/invoice.service';
import { SmsService, toNumbers } from '@core/api/sms.service';
import type { HttpRequest } from '@core/http-request';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { SmsAccountStatus } from '@core/models/sms';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { UiHelperService } from '@core/ui-helper.service';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifySuccess } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { type Tab, TabsComponent } from '@kit/layers/tabs.component';
import { CopyBoxComponent } from '@shared/copy-box.component';
import { type Mail, MailFormComponent } from '@shared/sending/mail-form.component';
import { type Sms, SmsFormComponent } from '@shared/sending/sms-form.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';

/** The ways to send, in the order of the tabs. */
enum Way {
  Link,
  Mail,
  Sms,
}

/** Sends an invoice by link, mail or text message; the link through which it is paid goes any of the three ways. */
@Component({
  selector: 'app-invoice-send',
  imports: [
    ActionSheetComponent,
    CopyBoxComponent,
    MailFormComponent,
    PopupComponent,
    SmsFormComponent,
    TabsComponent,
    TranslatePipe,
    TypedPopupDirective,
  ],
  template: `
    @if (visible) {
      <lg-action-sheet [items]="choices" [target]="target" (close)="visibleChange.emit(false)" />
    }
    @if (way !== null) {
      <lg-popup
        closeOnOutsideClick
        [appTypedWork]="[mail, sms]"
        [title]="forPayment ? 'Online-Payment' : tabs[way].text"
        [width]="mobile ? '90%' : forPayment ? 420 : 400"
        (leave)="way = null"
      >
        @if (forPayment) {
          <lg-tabs [items]="tabs" [selectedIndex]="way" (selectedIndexChange)="way = $event" />
        }
        @if (way === ways.Link) {
          <app-copy-box title="Permanent-Link" [text]="link" />
        } @else if (way === ways.Mail) {
          <app-mail-form [mail]="mail" [loading]="loading" (send)="sendMail()" />
        } @else if (smsStatus.active) {
          <app-sms-form [sms]="sms" [loading]="loading" (send)="sendSms()" />
        } @else {
          {{ 'Sms-Panel-Inactive' | translate }}
        }
      </lg-popup>
    }
  `,
  styles: `
    lg-tabs {
      margin: calc(-1 * var(--lg-pad)) calc(-1 * var(--lg-pad)) var(--lg-pad);
    }
  `,
})
export class InvoiceSendComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) invoice!: Invoice;
  @Input({ required: true }) type!: InvoiceType;
  /** The id of the button at which the ways are offered. */
  @Input({ required: true }) target!: string;
  @Input() onlinePaymentEnable = false;
  /** Whether the ways are being offered. */
  @Input() visible = false;
  @Output() readonly visibleChange = new EventEmitter<boolean>();
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();

  /** The way whose popup is open; null for none. */
  protected way: Way | null = null;
  protected forPayment = false;
  protected link = '';
  /**
   * Like sms, this is unset until open() has run. The template reads both only while way is not
   * null, so way must never be set before they are.
   */
  protected mail!: Mail;
  protected sms!: Sms;
  protected smsStatus = new SmsAccountStatus();
  protected readonly ways = Way;
  /**
   * The values of Way index this array, both for the popup's title and for the selected tab:
   * Way.Sms is 2, so tabs[2] gives 'Send-Sms'. Reordering one without the other shows the wrong
   * form under a tab.
   */
  protected readonly tabs: Tab[] = [{ text: 'Permanent-Link' }, { text: 'Send-Via-Email' }, { text: 'Send-Sms' }];
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly items: MenuItem[] = [
    { text: 'Permanent-Link', icon: 'link', tone: 'success', action: () => this.startWithLink(Way.Link) },
    { text: 'Send-Via-Email', icon: 'email', tone: 'success', action: () => this.startWithLink(Way.Mail) },
    { text: 'Send-Sms', icon: 'mobile', tone: 'success', action: () => this.startSms() },
    { text: 'Online-Payment', icon: 'dollar', tone: 'default', action: () => this.startWithLink(Way.Mail, true) },
  ];
  private readonly invoiceService = inject(InvoiceService);
  private readonly smsService = inject(SmsService);
  /**
   * Handed to runRequest as its progress callback. It only emits, so loading changes here once the
   * parent writes the value back.
   */
  private readonly busy = (on: boolean) => this.loadingChange.emit(on);

  ngOnInit(): void {
    // Asked once, when the component starts. Until the answer replaces the default status, choices
    // and the popup work with that default.
    this.smsService.status(this.business).subscribe((status) => (this.smsStatus = status));
  }

  protected get choices(): MenuItem[] {
    // Picks the third and fourth items by position, so these two must keep their places in the
    // list. The same item objects are updated at each read, which lets a late SMS status or a
    // changed onlinePaymentEnable take effect.
    const [, , sms, payment] = this.items;
    sms.disabled = !this.smsStatus.active;
    payment.disabled = !this.onlinePaymentEnable;
    return this.items;
  }

  protected sendMail(): void {
    const { email, contact, subject } = this.mail;
    const mail = { email, contact, subject, link: this.link, id: this.invoice.id };
    this.send(this.invoiceService.sendInvoiceViaEmail(...this.books, this.type, mail), 'Email-Sent');
  }

  protected sendSms(): void {
    const { text, phone } = this.sms;
    const [line] = this.smsStatus.lines;
    // The spread comes first, so the fields after it win over any of the same name in toNumbers.
    // The account's first line is used, and the text goes out as the template for this one invoice
    // and number.
    const asked = { ...toNumbers, template: text, line, phoneNumbers: [phone], invoiceIds: [this.invoice.id] };
    this.send(this.smsService.send(...this.books, asked), 'Sms-Sent');
  }

  private startWithLink(way: Way, forPayment = false): void {
    const asked = { id: this.invoice.id, enablePayment: forPayment };
    const request = this.invoiceService.getPermanentLinkKey(...this.books, this.type, asked);
    runRequest(request, this.busy, ({ url, link }) => {
      // A non-empty url is taken as it is. Otherwise the address is built from the key: a link of
      // 'abc' gives the public invoice page followed by '/abc'.
      this.link = url || `${PageUrl.getPublicAppUrl(PageUrl.PublicInvoice)}/${link}`;
      // The link also becomes the text of the message, because the payment popup has tabs: a
      // reader who moves from mail to SMS gets there without another request.
      this.open(way, forPayment, this.link);
    });
  }

  private startSms(): void {
    const request = this.smsService.getInvoiceSmsText(...this.books, this.invoice.id);
    // Leaves this.link untouched. That does no harm, since without forPayment the popup has no
    // tabs that lead to the link or the mail.
    runRequest(request, this.busy, ({ text }) => this.open(Way.Sms, false, text));
  }

  private open(way: Way, forPayment: boolean, text: string): void {
    const { contact, contactTitle } = this.invoice;
    const subject = translator().convertDigits(this.invoice.displayName(this.type));
    // Both forms are made anew at each opening, whichever way was chosen, so nothing typed earlier
    // carries over. An invoice without a contact, or a contact without these details, starts with
    // empty fields.
    this.mail = { email: contact?.email ?? '', contact: contactTitle, subject };
    this.sms = { phone: contact?.mobile ?? '', text };
    this.way = way;
    this.forPayment = forPayment;
  }

  private send(request: HttpRequest<unknown>, told: MessageKey): void {
    // Stops a second send while the parent reports a request as running; it works only if the
    // parent binds loading as well as loadingChange.
    if (this.loading) return;
    runRequest(request, this.busy, () => {
      notifySuccess(told);
      // Closing happens in the answer's callback, so the popup and what was typed in it stay until
      // the request has succeeded.
      this.way = null;
    });
  }

  private get books() {
    // The const assertion keeps this a pair of fixed types, so it can be spread into the first two
    // parameters of the service calls.
    return [this.business, this.financialYear] as const;
  }
}
