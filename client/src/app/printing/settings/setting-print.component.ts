/*
 * Lets the user edit the print settings of the business on a page of tabs. The tabs are data: each
 * names the members of the PrintSetting record that it edits, and one template draws them all. The
 * controls write straight into the loaded record, which save() sends back as it stands. A snapshot
 * taken after each load and each successful save is what tells the header whether there are
 * changes.
 */
import { Component, inject } from '@angular/core';
import { madeText } from '@common/localization/message';
import { paperSizes } from '@common/print/paper';
import { SettingService } from '@core/api/setting.service';
import type { Business } from '@core/models/business';
import type { PrintSetting } from '@core/models/print-setting';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { FieldComponent } from '@kit/editors/field.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifySuccess } from '@kit/layers/notify';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { MarginsFragmentComponent } from '@shared/margins-fragment.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { SignatureFragmentComponent } from './signature-fragment.component';

/**
 * Gives the names of the members whose type fits T. Each name maps to itself or to never, and
 * indexing with keyof joins the results into a union from which never vanishes. Member<boolean>
 * thus includes showDateTime but not documentTitle, so a switch can't be tied to a text by
 * mistake.
 */
type Member<T> = { [Name in keyof PrintSetting]: PrintSetting[Name] extends T ? Name : never }[keyof PrintSetting];
type Labelled<T> = { label: Message; member: Member<T> };

/** The members of the record that one tab edits. */
interface Tab {
  text: Message;
  titles: Labelled<string>[];
  /**
   * Left out where a tab offers no choice of paper, and the template then draws no box for it. A
   * cleared box gives null, which the template turns into a string before storing it, since the
   * member holds text.
   */
  paper?: Member<string>;
  switches: Labelled<boolean>[];
  /**
   * The members behind the signatures, margins and footer, which come together or not at all.
   * Turning signed off only disables the caption boxes, and the captions stay in the record.
   */
  page?: { signed: Member<boolean>; signatures: Member<string[]>; margins: Member<string>; footer: Member<string> };
}

type Kind = 'document' | 'receipt' | 'payment' | 'invoice' | 'draftInvoice' | 'warehouseReceipt' | 'stockTaking';
/**
 * Changes the first letter only, so draftInvoice becomes DraftInvoice. toUpperCase() returns a
 * plain string, and the cast restores the exact type that the compiler needs to check names such
 * as showDraftInvoiceSignatures against the record.
 */
const capital = <T extends Kind>(kind: T) => (kind[0].toUpperCase() + kind.slice(1)) as Capitalize<T>;

/**
 * Builds the names from the kind: receipt gives showReceiptSignatures, receiptSignatures,
 * receiptMargins and receiptFooter. A new kind compiles only if the record has all four members
 * with fitting types.
 */
const pageOf = (kind: Kind): Tab['page'] => ({
  signed: `show${capital(kind)}Signatures`,
  signatures: `${kind}Signatures`,
  margins: `${kind}Margins`,
  footer: `${kind}Footer`,
});

/**
 * A tab with one title and the page parts. Warehouse receipts are excluded because they have two
 * titles, for goods in and goods out, and their tab is written out below.
 */
const titled = (text: Message, kind: Exclude<Kind, 'warehouseReceipt'>): Tab => ({
  text,
  titles: [{ label: 'Title', member: `${kind}Title` }],
  switches: [],
  page: pageOf(kind),
});

/**
 * Adds the paper and the date switch to a titled tab. The spread has to come first, or its empty
 * list of switches would replace the one given here. Further switches follow the date switch in
 * the order in which they are passed.
 */
const full = (
  text: Message,
  kind: 'document' | 'receipt' | 'payment' | 'stockTaking',
  ...more: Tab['switches']
): Tab => ({
  ...titled(text, kind),
  paper: `${kind}PaperSize`,
  switches: [{ label: 'Show-Date-Time', member: `show${capital(kind)}DateTime` }, ...more],
});

/**
 * The order here is the order of the tabs on the page. The last one has neither paper nor page, so
 * its template shows nothing but switches for settings that belong to no single kind of print.
 */
const tabs: Tab[] = [
  full('Document-Title', 'document'),
  full('Log-Receipt', 'receipt', { label: 'Show-Contact-Balance', member: 'showContactBalanceInReceipt' }),
  full('Log-Payment', 'payment', { label: 'Show-Contact-Balance', member: 'showContactBalanceInPayment' }),
  titled('Sales-Invoice', 'invoice'),
  titled('Draft-Invoice', 'draftInvoice'),
  {
    text: 'Warehouse-Receipt',
    titles: [
      { label: 'Title-Goods-In', member: 'warehouseReceiptInTitle' },
      { label: 'Title-Goods-Out', member: 'warehouseReceiptOutTitle' },
    ],
    switches: [],
    page: pageOf('warehouseReceipt'),
  },
  full('Stock-Taking', 'stockTaking'),
  {
    text: 'Other',
    titles: [],
    switches: [
      { label: 'Show-Date-Time', member: 'showDateTime' },
      { label: 'Show-Fiscal-Year', member: 'showFinancialYear' },
      { label: madeText('Complex Script'), member: 'complexScript' },
    ],
  },
];

/** The page for the titles, signatures, margins and footers of what the business prints. */
@Component({
  selector: 'app-setting-print',
  imports: [
    AppHeaderComponent,
    FieldComponent,
    FirstLoadComponent,
    LocalizeSelectBoxDirective,
    MarginsFragmentComponent,
    SelectBoxComponent,
    SignatureFragmentComponent,
    SwitchComponent,
    TabDirective,
    TabPanelComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <app-app-header
      title="Print-Settings"
      showSave
      [backUrl]="dashboard"
      [loading]="loading"
      [disableSave]="!setting"
      [changed]="hasChanged()"
      (saveClick)="save()"
    />
    <lg-tab-panel>
      @for (tab of tabs; track tab) {
        <ng-template [lgTab]="tab.text">
          @if (setting) {
            <div class="form">
              @for (title of tab.titles; track title) {
                <lg-text-box [label]="title.label" [maxLength]="100" [(value)]="setting[title.member]" />
              }
              @if (tab.paper; as paper) {
                <lg-select-box
                  label="Paper-Kind"
                  placeholder="A4-Portrait"
                  appLocalizeSelectBox
                  showClearButton
                  [items]="paperSizes"
                  [value]="setting[paper] || null"
                  (valueChange)="setting[paper] = $event ?? ''"
                />
              }
              @for (one of tab.switches; track one) {
                <lg-field [label]="one.label"><lg-switch [(value)]="setting[one.member]" /></lg-field>
              }
              @if (tab.page; as page) {
                <section>
                  <lg-field label="Show-Signatures"><lg-switch [(value)]="setting[page.signed]" /></lg-field>
                  <h2>{{ 'Signatures' | translate }}</h2>
                  <app-signature-fragment [signatures]="setting[page.signatures]" [disabled]="!setting[page.signed]" />
                </section>
                <section>
                  <h2>{{ 'Margins' | translate }}</h2>
                  <app-margins-fragment [(margins)]="setting[page.margins]" />
                </section>
                <section>
                  <lg-text-area label="Footer" [height]="100" [maxLength]="1000" [(value)]="setting[page.footer]" />
                </section>
              }
            </div>
          } @else {
            <app-first-load [failed]="!loading" (again)="load()" />
          }
        </ng-template>
      }
    </lg-tab-panel>
  `,
  styles: `
    .form {
      display: grid;
      grid-template-columns: repeat(3, minmax(0, 1fr));
      gap: 12px;
      max-width: 960px;
      padding: var(--lg-pad);
    }
    :host-context(.app-mobile) .form {
      grid-template-columns: minmax(0, 1fr);
    }
    section {
      display: grid;
      grid-column: 1 / -1;
      gap: var(--lg-gap);
      padding-top: 12px;
      border-top: 1px solid var(--lg-line);
    }
    h2 {
      margin: 0;
      font: inherit;
      font-weight: 600;
    }
  `,
})
export class SettingPrintComponent extends UnsavedChangesTracker {
  /**
   * Null until the first load succeeds. Until then the header disables saving, and the tabs show
   * the first-load view, which offers to load again once loading has ended. Afterwards it is both
   * the state of the form and the body of the save request.
   */
  protected setting: PrintSetting | null = null;
  protected loading = false;
  protected readonly tabs = tabs;
  /**
   * A separate array, so that nothing done to the list of the select box can reach the shared one.
   */
  protected readonly paperSizes = [...paperSizes];
  protected readonly dashboard = PageUrl.Dashboard;
  private readonly settingService = inject(SettingService);
  /**
   * Set from the session context before load() uses it. save() can't run sooner, because it
   * returns while setting is null.
   */
  private business!: Business;

  constructor() {
    super();
    // The business is stored before load(), which reads it. The fields are initialised right after
    // super(), so settingService and setLoading are ready even if context() emits during the
    // subscription.
    inject(SessionService)
      .context()
      .subscribe(({ businessUser }) => {
        this.business = businessUser.business;
        this.load();
      });
  }

  protected load(): void {
    runRequest(this.settingService.getPrintSetting(this.business), this.setLoading, (setting) => {
      this.setting = setting;
      // The snapshot is taken from the record just received, so a fresh page counts as unchanged.
      this.resetSnapshot(setting);
    });
  }

  protected save(): void {
    // Without the record a save would wipe what the business has set.
    if (this.loading || !this.setting) return;
    const request = this.settingService.updatePrintSetting(this.business, this.setting);
    runRequest(this.follow(request), this.setLoading, () => {
      // Runs only when the request succeeds. After a failed save the old snapshot stays, and the
      // edits still count as unsaved.
      this.resetSnapshot(this.setting);
      notifySuccess('Save-Successful', 2000);
    });
  }

  /**
   * An arrow function in a field keeps its this when runRequest calls it as a bare function. A
   * normal method passed the same way would lose it.
   */
  private readonly setLoading = (on: boolean) => (this.loading = on);
}
