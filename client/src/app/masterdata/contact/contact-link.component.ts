/*
 * Opens as a popup for one contact, asks the server for a statement or payment link, and sends
 * that link by mail or SMS. A host calls open(), which fills the mail and SMS forms; createLink()
 * then sets the link, which both ways of sending use. The popup stands open as long as contact is
 * set, and a finished sending clears it. Making and sending share one loading flag. Both inputs
 * must be there before open(), since the requests are made for their business and year.
 */
import { Component, inject, Input } from '@angular/core';
import { type NumberFormat, translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { mayLinkStatements } from '@common/rights';
import { CardReportService } from '@core/api/card-report.service';
import { ContactService } from '@core/api/contact.service';
import { ReceiptService } from '@core/api/receipt.service';
import { SmsService, toNumbers } from '@core/api/sms.service';
import { scopeOfBalance } from '@core/balance-scope';
import type { HttpRequest } from '@core/http-request';
import { CurrencyNamePipe } from '@kit/localization/currency-name.pipe';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import type { Project } from '@core/models/project';
import type { SmsAccountStatus } from '@core/models/sms';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { notifySuccess } from '@kit/layers/notify';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { apartFromForm, ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CopyBoxComponent } from '@shared/copy-box.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { type Mail, MailFormComponent } from '@shared/sending/mail-form.component';
import { type Sms, SmsFormComponent } from '@shared/sending/sms-form.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';
import { ProjectSelectComponent } from '../project/project-select.component';
import { readOwedToday } from './owed-today';

export type LinkKind = 'card' | 'payment';
export const linkTitles: Record<LinkKind, MessageKey> = { card: 'Contact-Card-Link', payment: 'Online-Payment-Link' };

/** The links that a member may make. */
export const linkKindsOf = (member: BusinessUser): LinkKind[] => [
  ...(mayLinkStatements(member) ? ['card' as const] : []),
  ...(member.hasPermission(Permission.Contact_Card_Link) ? ['payment' as const] : []),
];

/**
 * Makes a link to a contact's statement or payment page, and sends it. It stays in its page, so that days, project and
 * way of sending are still there for the next contact.
 */
@Component({
  selector: 'app-contact-link',
  providers: [apartFromForm],
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CheckBoxComponent,
    CopyBoxComponent,
    CurrencyNamePipe,
    LocalCurrencyPipe,
    MailFormComponent,
    NumberBoxComponent,
    ProjectSelectComponent,
    SmsFormComponent,
    TabDirective,
    TabPanelComponent,
    TranslatePipe,
    TypedPopupDirective,
    ValidationGroupDirective,
  ],
  templateUrl: './contact-link.component.html',
  styles: `
    form,
    .body {
      display: grid;
      gap: var(--lg-gap);
      padding: var(--lg-pad);
    }
    form > lg-button {
      margin-top: var(--lg-gap);
    }
  `,
})
export class ContactLinkComponent {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;

  /** The contact; null while the popup is closed. */
  protected contact: Contact | null = null;
  /** The same with what is owed at the rates of the day; null until that is known. */
  protected debtor: Contact | null = null;
  protected kind: LinkKind = 'card';
  protected amount = 0;
  protected project: Project | null = null;
  protected validFor = 30;
  protected showOtherAccounts = false;
  /** The link; empty until it is made. */
  protected link = '';
  protected tab = 1;
  protected mail!: Mail;
  protected sms!: Sms;
  /** What somebody types to send the link, whose text stands there by itself. */
  protected readonly typed = {
    // JSON.stringify() takes this array instead of the object. While the SMS text equals the link
    // the third entry is true, both before a link is made and after, so making one does not look
    // like typing. An edited text stands there itself. It needs mail and sms, which open() sets.
    toJSON: () => [this.mail, this.sms.phone, this.sms.text === this.link || this.sms.text],
  };
  protected smsStatus: SmsAccountStatus | null = null;
  protected loading = false;
  protected money!: NumberFormat;
  protected readonly titles = linkTitles;
  protected readonly balanceScope = scopeOfBalance();
  private readonly cards = inject(CardReportService);
  private readonly contactService = inject(ContactService);
  private readonly receiptService = inject(ReceiptService);
  private readonly smsService = inject(SmsService);
  /**
   * Handed to runRequest() to keep loading up to date; send() refuses to start while it is true.
   */
  private readonly busy = (on: boolean) => (this.loading = on);

  open(kind: LinkKind, contact: Contact): void {
    const { business } = this.businessUser;
    // Resets what belongs to one contact. Project, days and the choice of other accounts are left
    // as they were.
    Object.assign(this, { kind, contact, amount: 0, link: '', debtor: null });
    // The list goes on showing the books' balance.
    const debtor = new Contact(contact);
    if (kind === 'payment')
      readOwedToday(this.cards, business, this.financialYear, debtor).subscribe((isKnown) => {
        // The popup may show another contact by the time the answer comes; then it is dropped. If
        // the debt could not be found out, debtor stays null.
        if (this.contact === contact) this.debtor = isKnown ? debtor : null;
      });
    // Filled anew at each opening, so an address or number typed for the former contact is not
    // carried over.
    this.mail = {
      email: contact.email,
      contact: contact.displayName,
      subject: translator().translate(linkTitles[kind]),
    };
    this.sms = { phone: contact.mobile, text: '' };
    this.money = Utils.getGridCurrencyFormat(business);
    // The status is kept for later openings and asked for again only as long as none has arrived.
    if (this.smsStatus) return;
    this.smsService.status(business).subscribe((status) => (this.smsStatus = status));
  }

  protected createLink(): void {
    // Kind and contact are taken before the request, so that the callback can compare them with
    // what the popup shows then.
    const { kind, contact, amount, validFor: days, showOtherAccounts } = this;
    const contactId = contact!.id;
    const request: HttpRequest<{ key?: string; url?: string }> =
      kind === 'payment'
        ? this.receiptService.getOnlinePaymentKey(...this.books, {
            contactId,
            amount,
            projectId: this.project?.id ?? 0,
            days,
          })
        : this.contactService.getContactCardKey(...this.books, { contactId, days, showOtherAccounts });
    runRequest(request, this.busy, ({ key, url }) => {
      // The popup may have been opened for somebody else meanwhile.
      if (this.contact !== contact || this.kind !== kind) return;
      const page = kind === 'payment' ? PageUrl.PublicPayment : PageUrl.PublicContactCard;
      // An address given by the server is taken as it is; otherwise one is built from the public
      // page and the key. The SMS text gets the same value, which replaces anything typed there
      // before and keeps the two equal for typed.
      this.sms.text = this.link = url || `${PageUrl.getPublicAppUrl(page)}/${key}`;
    });
  }

  protected sendViaEmail(): void {
    // The link goes into a copy, so the form's own mail object stays as typed.
    const mail = { ...this.mail, link: this.link };
    const request =
      this.kind === 'payment'
        ? this.receiptService.sendPaymentLinkViaEmail(...this.books, mail)
        : this.contactService.sendContactCardLinkViaEmail(...this.books, mail);
    this.send(request, 'Email-Sent');
  }

  protected sendSms(): void {
    // The SMS goes out on the first line of the account. The status must have arrived before, for
    // it is read without a check.
    const [line] = this.smsStatus!.lines;
    const { text: template, phone } = this.sms;
    // The defaults of toNumbers come first, so the fields named after them win. The text is sent
    // as the template, to a single number.
    const asked = { ...toNumbers, template, line, phoneNumbers: [phone], invoiceIds: null };
    this.send(this.smsService.send(...this.books, asked), 'Sms-Sent');
  }

  private send(request: HttpRequest<unknown>, told: MessageKey): void {
    // A second click while a request runs would send the message twice.
    if (this.loading) return;
    runRequest(request, this.busy, () => {
      notifySuccess(told);
      // Closes the popup, and makes a late answer to createLink() fail its comparison.
      this.contact = null;
    });
  }

  private get books() {
    // As a fixed pair it can be spread into the first two parameters of the service calls,
    // business before year.
    return [this.businessUser.business, this.financialYear] as const;
  }
}
