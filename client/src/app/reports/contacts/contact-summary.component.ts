import { Component, EventEmitter, inject, Input, type OnChanges, Output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { bankPicture } from '@app/masterdata/bank/bank-picture';
import { contactPicture } from '@app/masterdata/contact/contact-picture';
import { TransactionType } from '@common/enums';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { openAmountText } from '@common/reports/contact-card';
import { HttpService } from '@core/http.service';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { Bank } from '@core/models/bank';
import type { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import type { ContactCard, ContactCardCurrencyBalance } from '@core/models/contact-card';
import type { FinancialYear } from '@core/models/financial-year';
import { mayOpen } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopoverDirective } from '@kit/layers/popover.directive';

/** Tells who the contact is, how the account stands, and what is unpaid. */
@Component({
  selector: 'app-contact-summary',
  imports: [ButtonComponent, LocalCurrencyPipe, LocalDigitsPipe, PopoverDirective, RouterLink, TranslatePipe],
  templateUrl: './contact-summary.component.html',
  styleUrls: ['../cards/card-summary.scss', './contact-summary.component.scss'],
})
export class ContactSummaryComponent implements OnChanges {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) contact: Contact | null = null;
  @Input({ required: true }) card!: ContactCard;
  /** The year; null for outsiders, who get no links, and are not told their credit. */
  @Input() financialYear: FinancialYear | null = null;
  /** The project to which the card is narrowed; 0 for none. */
  @Input() projectId = 0;
  /** The currency to which the lines are narrowed. */
  @Input() filterByCurrency = '';
  /** Tells that a balance was clicked: its currency, or none for the one balance of all. */
  @Output() readonly filterByCurrencyChange = new EventEmitter<string>();

  /** Whether there is a balance for each currency in place of one for all. */
  protected byCurrency = false;
  protected balances: ContactCardCurrencyBalance[] = [];
  protected filteredBalances: ContactCardCurrencyBalance[] = [];
  /** A line may end behind each part of a text. */
  protected details: { label: string; parts: string[]; ltr: boolean }[] = [];
  protected unpaid: { title: string; list: string | null; open: string; overdue: string }[] = [];
  protected picture = '';
  protected readonly rtl = inject(UiHelperService).isRtl();
  protected readonly debit = TransactionType.Debit;
  private readonly session = inject(SessionService);

  ngOnChanges(): void {
    this.balances = this.card.getBalances(this.business);
    this.createFilteredBalances();
    this.details = this.contact ? detailsOf(this.contact) : [];
    this.unpaid = [
      ...this.unpaidOf('Sales-Invoice', 'sales', PageUrl.SalesList),
      ...this.unpaidOf('Bill-Invoice', 'bill', PageUrl.BillList),
    ];
    // The stored picture is shown to members only.
    this.picture = contactPicture((this.financialYear && this.contact) || new Contact(), this.business);
  }

  /** What is open in the currency to which the lines are narrowed, where they don't tell it. */
  protected get open(): string {
    const open = this.card.stillOpen.find(({ currency }) => currency === this.filterByCurrency);
    return open ? openAmountText(translator(), open) : '';
  }

  protected get balanceModeVisible(): boolean {
    return this.balances.some(({ currency }) => currency !== this.business.currency);
  }

  protected createFilteredBalances(): void {
    const { balance, balanceType: type } = this.card;
    this.filteredBalances =
      this.byCurrency && this.balanceModeVisible
        ? this.balances
        : [{ balance, type, currency: this.business.currency }];
  }

  protected applyCurrencyFilter({ currency }: ContactCardCurrencyBalance): void {
    this.filterByCurrencyChange.emit(this.filteredBalances === this.balances ? currency : '');
  }

  protected nameOf(currency: string): string {
    return currencyName(translator(), currency);
  }

  protected bankImageUrl(name: string): string {
    return HttpService.apiUrl + bankPicture(new Bank({ name }));
  }

  private unpaidOf(title: string, kind: 'sales' | 'bill', list: string) {
    const { card, financialYear } = this;
    const t = translator();
    const text = (of: 'sales' | 'bill' | 'dueDateSales' | 'dueDateBill') => {
      const count = card[`${of}InvoiceCount`];
      const sum = t.formatCurrency(card[`${of}InvoiceSum`], this.business);
      return count ? `${t.formatNumber(count)} ${t.translate('Invoice(s)', count)} - ${sum}` : '';
    };
    const open = text(kind);
    const address = financialYear ? PageUrl.getAppUrl(financialYear, list) : '';
    const isOpen = address && mayOpen(this.session.getCurrentBusinessUser().value, address);
    const overdue = text(kind === 'sales' ? 'dueDateSales' : 'dueDateBill');
    return open ? [{ title, list: isOpen ? address : null, open, overdue }] : [];
  }
}

/** The known details of the contact. */
function detailsOf(contact: Contact) {
  const given = (label: string, text: string, ltr = true) => (text ? [{ label, text, ltr }] : []);
  return [
    ...given('Company', contact.company, false),
    ...given('Name', contact.realPersonName, false),
    ...given('Phone', contact.getPhones()),
    ...given('Fax', contact.fax),
    ...given('Mobile', contact.mobile),
    ...given('Website', contact.website),
    ...given('Email', contact.email),
    ...given('Address', `${contact.address}\n${contact.getCityStateCountry()}`.trim(), false),
    ...given('Postal-Code', contact.postalCode),
    ...given('National-Code', contact.nationalCode),
    ...given('Economic-Code', contact.economicCode),
    ...given('Registration-Number', contact.registrationNumber),
  ].map(({ text, ...detail }) => {
    const isAddress = /^(Website|Email)$/.test(detail.label);
    return { ...detail, parts: isAddress ? text.split(/(?=[@./])/) : [translator().convertDigits(text)] };
  });
}
