import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  inject,
  Injector,
  Input,
  model,
  type OnChanges,
  type OnDestroy,
  runInInjectionContext,
  signal,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { CheckStatusComponent } from '@app/treasury/check/check-status.component';
import { CategoryType } from '@common/enums';
import { ContactCardTab } from '@common/reports/contact-card';
import type { Grid } from '@core/api/file-api';
import { ReportService } from '@core/api/report.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Contact } from '@core/models/contact';
import { ContactCard, type ContactCardTransaction } from '@core/models/contact-card';
import { allDocuments } from '@core/models/document-range';
import type { FinancialYear } from '@core/models/financial-year';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import type { Project } from '@core/models/project';
import { UiHelperService } from '@core/ui-helper.service';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { TabsComponent } from '@kit/layers/tabs.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import type { Observable, Subscription } from 'rxjs';
import type { CardTab } from '../cards/card-tab';
import { InvoicesPopupComponent, type LineOfInvoice } from '../cards/invoices-popup.component';
import { ReportGridComponent } from '../frame/report-grid.component';
import { ContactCardTabs } from './contact-card-tabs';
import { ContactSummaryComponent } from './contact-summary.component';

/** The body of a contact's card: for members, and for the contact who has a link. The host loads and prints it. */
@Component({
  selector: 'app-contact-card-fragment',
  imports: [
    CellTemplateDirective,
    CheckBoxComponent,
    CheckStatusComponent,
    ContactSummaryComponent,
    InvoicesPopupComponent,
    LocalDigitsPipe,
    NgTemplateOutlet,
    RecordLinkComponent,
    ReportGridComponent,
    SelectBoxComponent,
    TabsComponent,
    TranslatePipe,
  ],
  templateUrl: './contact-card-fragment.component.html',
  styleUrl: '../cards/card-tabs.scss',
  styles: `
    .strip {
      display: flex;
      lg-tabs {
        flex: 1;
      }
      > div {
        display: flex;
        align-items: center;
        padding-inline: var(--lg-pad);
        border-bottom: 1px solid var(--lg-line-2);
      }
    }
    .item {
      padding-inline-start: 20px;
    }
  `,
})
export class ContactCardFragmentComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) business!: Business;
  @Input() contact: Contact | null = null;
  @Input() card = new ContactCard();
  /** Whether the reader is an outsider: then nothing opens, and the other accounts are read by `readPublicAccount`. */
  @Input({ transform: booleanAttribute }) isPublic = false;
  @Input() readPublicAccount?: (accountId: number) => Observable<LedgerTransaction[]>;
  /** The year for which the card was read, for members; the project follows. */
  @Input() financialYear: FinancialYear | null = null;
  @Input() project: Project | null = null;
  @Input() startDate: Date | null = null;
  @Input() endDate: Date | null = null;

  // The open tab. This and the next member are signals, for the host's buttons stand before the tabs and follow them.
  readonly tab = model<number>(ContactCardTab.Transactions);
  /** The id of the other account that is chosen; 0 for none. */
  readonly selectedAccount = signal(0);
  filterByCurrency = '';

  protected tabs: CardTab[] = [];
  /** For each tab, whether several of its rows can be selected. */
  protected readonly multiselect: boolean[] = [];
  protected invoices: LineOfInvoice[] | null = null;
  protected readonly otherTab = ContactCardTab.Other;
  protected readonly views = inject(ItemsViewService);
  protected readonly mobile = inject(UiHelperService).isMobileVersion();

  @ViewChild(ReportGridComponent) readonly grid?: ReportGridComponent;
  private readonly injector = inject(Injector);
  private readonly reportService = inject(ReportService);
  private made?: ContactCardTabs;
  /** The chosen account's lines of the whole year. */
  private mainOtherData: LedgerTransaction[] = [];
  private reading?: Subscription;

  ngOnChanges({ card }: SimpleChanges): void {
    if (!card && this.made) return;
    this.reading?.unsubscribe();
    this.selectedAccount.set(0);
    this.filterByCurrency = '';
    this.mainOtherData = [];
    this.createTabs();
  }

  ngOnDestroy(): void {
    this.reading?.unsubscribe();
  }

  /** The filters and order of the open tab's grid. */
  getLoadOptions(): Grid {
    return this.grid?.gridOptions ?? null;
  }

  /** The table as which the open tab is printed; none for the drafts, nor before another account is chosen. */
  get printed(): { tableId: string; tab: number } | null {
    const tab = this.tab();
    if (tab === ContactCardTab.Checks) return { tableId: 'contactCardCheck', tab };
    if (tab < ContactCardTab.Other) return { tableId: `contactCard${tab}`, tab };
    const place = this.card.otherAccounts.findIndex(({ id }) => id === this.selectedAccount());
    return tab === ContactCardTab.Other && place >= 0 ? { tableId: 'ledger', tab: tab + place } : null;
  }

  protected get year(): FinancialYear | null {
    return this.isPublic ? null : this.financialYear;
  }

  protected createTabs(): void {
    const { card, filterByCurrency: currency } = this;
    const made = (this.made ??= this.tabMaker());
    const foreign = currency === this.business.currency ? '' : currency;
    this.tabs = [
      made.transactions(card, currency),
      made.details(card),
      made.products(card),
      made.other(card, this.selectedAccount() ? this.otherData(foreign) : null, foreign),
      made.checks(card),
      made.drafts(card),
    ];
  }

  protected otherAccountChange(accountId: number): void {
    this.selectedAccount.set(accountId);
    this.reading?.unsubscribe();
    const show = (lines: LedgerTransaction[]) => {
      this.mainOtherData = lines;
      this.createTabs();
    };
    show([]);
    // The user has been told of a failure.
    if (accountId) this.reading = this.readAccount(accountId).subscribe(show);
  }

  /** Opens the record behind a line. */
  protected open({ invoice, invoiceType, receipt, receiptType, installmentAgreement }: ContactCardTransaction): void {
    if (invoice) this.views.showInvoice(invoice.id, invoiceType!);
    else if (receipt) this.views.showReceipt(receipt.id, receiptType, receipt.receiptType2);
    else this.views.showInstallmentAgreement(installmentAgreement!.id, false);
  }

  private readAccount(accountId: number) {
    const { business, year, project, contact } = this;
    if (!year) return this.readPublicAccount!(accountId);
    // A closed year's last document is left out, as on the card itself.
    return this.reportService.getTransactions(business, year, {
      ...allDocuments,
      afterClosingTemporaryAccounts: true,
      start: year.startDate,
      end: year.endDate,
      projectId: project?.id ?? 0,
      accountId,
      detailId: contact!.id,
    });
  }

  private otherData(currency: string): LedgerTransaction[] {
    const lines = this.mainOtherData
      .filter((line) => !currency || line.currency === currency)
      .map((line) => new LedgerTransaction({ ...line, amount: currency ? line.currencyAmount : line.amount }));
    if (this.startDate && this.endDate) return LedgerTransaction.within(lines, this.startDate, this.endDate, 0);
    LedgerTransaction.calcBalance(lines);
    return lines;
  }

  private tabMaker(): ContactCardTabs {
    const { business, year, views } = this;
    const category = year
      ? runInInjectionContext(this.injector, () =>
          categoryColumn([CategoryType.Product, CategoryType.Service], 'product.'),
        )
      : { dataField: 'product.category.path', caption: 'Category' as const, width: 150 };
    const showInvoices = (lines: LineOfInvoice[]) => (this.invoices = lines);
    return new ContactCardTabs({ business, year, views, category, showInvoices });
  }
}
