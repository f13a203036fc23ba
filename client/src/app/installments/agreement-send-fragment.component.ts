/*
 * Offers three ways to pass on an agreement's public link: copying, email and SMS. Choosing one
 * fetches the link and prepares both messages before the popup opens, and a sent message closes it
 * again. These calls share one loading flag, so a second is dropped while the first runs. The SMS
 * lines are read separately, whenever the choices become visible.
 */
import { Component, EventEmitter, inject, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';
import { translator } from '@common/localization/translator';
import { InstallmentService } from '@core/api/installment.service';
import { SmsService, toNumbers } from '@core/api/sms.service';
import { environment } from '@core/environment';
import type { HttpRequest } from '@core/http-request';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { InstallmentAgreement } from '@core/models/installment-agreement';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { CopyBoxComponent } from '@shared/copy-box.component';
import { type Mail, MailFormComponent } from '@shared/sending/mail-form.component';
import { type Sms, SmsFormComponent } from '@shared/sending/sms-form.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';

/**
 * Each value serves three times: as the menu text, as the popup's title and as the case that picks
 * its content.
 */
type Way = 'Permanent-Link' | 'Send-Via-Email' | 'Send-Sms';

/** Hands an agreement to its contact, as a link to its public page. */
@Component({
  selector: 'app-installment-agreement-send-fragment',
  imports: [
    ActionSheetComponent,
    CopyBoxComponent,
    MailFormComponent,
    PopupComponent,
    SmsFormComponent,
    TypedPopupDirective,
  ],
  template: `
    @if (visible) {
      <lg-action-sheet [items]="choices" [target]="target" (close)="visibleChange.emit(false)" />
    }
    @if (way) {
      <lg-popup
        closeOnOutsideClick
        maxWidth="90%"
        [appTypedWork]="[mail, sms]"
        [title]="way"
        [width]="400"
        (leave)="way = null"
      >
        @switch (way) {
          @case ('Permanent-Link') {
            <app-copy-box title="Permanent-Link" [text]="link" />
          }
          @case ('Send-Via-Email') {
            <app-mail-form [mail]="mail" [loading]="loading" (send)="sendMail()" />
          }
          @case ('Send-Sms') {
            <app-sms-form [sms]="sms" [loading]="loading" (send)="sendSms()" />
          }
        }
      </lg-popup>
    }
  `,
})
export class InstallmentAgreementSendFragmentComponent implements OnChanges {
  @Input({ required: true }) agreement!: InstallmentAgreement;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The button at which the ways are offered. A phone's sheet only takes its name: that of the page. */
  @Input() target = 'h1';
  /** Whether the ways are being offered. */
  @Input() visible = false;
  @Output() readonly visibleChange = new EventEmitter<boolean>();

  /**
   * Null keeps the popup closed. The template reads the link, mail and sms only while this is set,
   * so they must be filled first.
   */
  protected way: Way | null = null;
  protected loading = false;
  protected link = '';
  protected mail!: Mail;
  protected sms!: Sms;
  /**
   * The constant assertion keeps the texts as literals, without which they would be plain strings
   * and start() would not accept them as a way.
   */
  protected readonly choices: MenuItem[] = (
    [
      ['Permanent-Link', 'link'],
      ['Send-Via-Email', 'email'],
      ['Send-Sms', 'mobile'],
    ] as const
  ).map(([text, icon]) => ({ text, icon, tone: 'success', action: () => this.start(text) }));
  private smsLines: string[] = [];
  private readonly service = inject(InstallmentService);
  private readonly smsService = inject(SmsService);

  /**
   * The visible entry is absent when only other inputs changed, and its value is false on closing;
   * both end here. The lines are asked for outside run(), so this call doesn't block a choice made
   * meanwhile.
   */
  ngOnChanges({ visible }: SimpleChanges): void {
    if (!visible?.currentValue) return;
    const status = this.smsService.status(this.businessUser.business);
    status.subscribe(({ lines }) => (this.smsLines = lines));
  }

  protected sendMail(): void {
    // The link comes after the spread, so it wins over a property of that name in the mail.
    this.send(this.service.sendPublicLink(...this.books, { ...this.mail, link: this.link }), 'Email-Sent');
  }

  protected sendSms(): void {
    // The first line is the one used. The list is also empty until the status has been answered,
    // so sending before that ends in the same warning.
    const [line] = this.smsLines;
    if (!line) return notifyWarning('Sms-Panel-Inactive');
    const { text: template, phone } = this.sms;
    const asked = { ...toNumbers, template, line, phoneNumbers: [phone], invoiceIds: null };
    this.send(this.smsService.send(...this.books, asked), 'Sms-Sent');
  }

  /**
   * Builds both drafts whichever way was chosen, so each new start replaces what was typed in an
   * earlier popup.
   */
  private start(way: Way): void {
    const { id: agreementId, contact, displayName } = this.agreement;
    const { legalName, name } = this.businessUser.business;
    this.run(this.service.publicUrl(...this.books, { agreementId }), ({ url, key }) => {
      const own = `${PageUrl.getPublicAppUrl(PageUrl.PublicInstallmentAgreement)}/${key}`;
      // The address from the server is used if it isn't empty; within the phone shell the app's
      // own page is always taken, which ends in the key: for a key of "k1" the link ends in "/k1".
      this.link = url && !environment.phoneShell ? url : own;
      // The link goes in after the translation, or its digits would become local ones.
      const text = translator().translate('Installment-Agreement-SMS', displayName, '<link>', legalName || name);
      const subject = translator().convertDigits(displayName);
      this.mail = { email: contact?.email ?? '', contact: contact?.displayName ?? '', subject };
      // A missing contact or mobile number leaves the phone empty for the user to fill in.
      this.sms = { phone: contact?.mobile ?? '', text: text.replace('<link>', this.link) };
      this.way = way;
    });
  }

  /**
   * The popup closes only in the answer's callback, so the typed text stays in place while the
   * request runs.
   */
  private send(request: HttpRequest<unknown>, told: MessageKey): void {
    this.run(request, () => {
      notifySuccess(told);
      this.way = null;
    });
  }

  private run<T>(request: HttpRequest<T>, done: (answer: T) => void): void {
    // A call made while another is loading is ignored, not queued.
    if (!this.loading) runRequest(request, (on) => (this.loading = on), done);
  }

  /**
   * Read at each call, because the inputs aren't set yet when the fields are initialised.
   */
  private get books() {
    return [this.businessUser.business, this.financialYear] as const;
  }
}
