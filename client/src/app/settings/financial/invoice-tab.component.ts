/*
 * Edits the invoice setting of the store in place and connects the business to the online payment
 * gateway. Attaching asks the server for an address, opens it in a small window and then waits for
 * a message from that window or for its closing, whichever comes first. Detaching asks the user
 * before it calls the server. Both end by reading the invoice setting again through the store,
 * which is how the new state of the connection gets here.
 */
import { Component, DestroyRef, inject, ViewChild } from '@angular/core';
import { type Subscription, filter, fromEvent, interval, merge, take } from 'rxjs';
import { isInRials } from '@common/online-payment';
import { PayPingService } from '@core/api/pay-ping.service';
import { serverAddress } from '@core/server-address';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FieldComponent } from '@kit/editors/field.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { IconComponent } from '@kit/icons/icon.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifyWarning } from '@kit/layers/notify';
import { CurrencyNamePipe } from '@kit/localization/currency-name.pipe';
import { TranslatePipe } from '@kit/localization/pipes';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ProofComponent } from '@app/account/proof.component';
import { BankSelectComponent } from '@app/masterdata/bank/bank-select.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { SettingsStore } from './settings-store';

/**
 * Pairs of a label and the property that its switch edits. The order is the layout, as the rows
 * are cut from it by position. The const assertion keeps the keys literal, so that the template
 * can index the setting with them.
 */
const switches = [
  ['Update-Sales-Price', 'updateSalesPrice'],
  ['Update-Purchase-Cost', 'updatePurchaseCost'],
  ['Allow-Negative-Quantity', 'allowNegativeQuantity'],
  ['Hide-Zero-Or-Negative-Quantity', 'hideZeroOrNegativeQuantity'],
  ['Allow-Add-Duplicate-Rows', 'allowAddDuplicateRows'],
  ['Approved-And-Draft-Invoice-Separation', 'separateDraftInvoices'],
  ['Delete-Draft-Invoice-After-Approved', 'deleteDraftInvoiceAfterApprove'],
  ['Disable-Tax-In-Invoice', 'disableTax'],
  ['Allow-Save-When-No-Credit', 'allowSaveWhenNoCredit'],
  ['Show-Low-Sales-Price-Alert', 'showLowSalesPriceAlert'],
  ['Show-Update-Sales-Price', 'showUpdateSalesPrice'],
  ['Show-Invoice-Profit', 'showProfit'],
] as const;

/** The settings for how invoices are entered and shown, and how customers pay them online. */
@Component({
  selector: 'app-invoice-tab',
  imports: [
    BankSelectComponent,
    ButtonComponent,
    ContactSelectComponent,
    CurrencyNamePipe,
    FieldComponent,
    IconComponent,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    ProofComponent,
    SelectBoxComponent,
    SwitchComponent,
    TranslatePipe,
  ],
  template: `
    @for (row of rows; track $index) {
      <div class="row">
        @for (item of row; track item) {
          @if (item[1] !== 'deleteDraftInvoiceAfterApprove' || setting.separateDraftInvoices) {
            <lg-field [label]="item[0]"><lg-switch [(value)]="setting[item[1]]" /></lg-field>
          }
        }
      </div>
    }
    <div class="row">
      <app-contact-select
        label="Default-Contact"
        showClearButton
        [businessUser]="store.businessUser"
        [financialYear]="store.year"
        [(value)]="setting.defaultContact"
      />
      <lg-field label="Enable-Serial-Number"><lg-switch [(value)]="setting.enableSerialNumber" /></lg-field>
      <lg-select-box
        label="Serial-Number-Place"
        appLocalizeSelectBox
        [items]="serialNumberPlaces"
        [(value)]="setting.serialNumberPlace"
      />
    </div>
    <div class="row">
      <lg-field label="Salesman-Required"><lg-switch [(value)]="setting.salesmanRequired" /></lg-field>
    </div>
    <div class="row">
      <lg-field label="Enable-Online-Invoice"><lg-switch [(value)]="setting.enableOnlineInvoice" /></lg-field>
      @if (setting.enableOnlineInvoice) {
        <lg-number-box label="Online-Invoice-Credit" readOnly format="#,##0" [value]="setting.onlineInvoiceCredit" />
        <app-bank-select
          label="Bank"
          required
          [businessUser]="store.businessUser"
          [financialYear]="store.year"
          [(value)]="setting.onlineInvoiceBank"
        />
        @if (setting.onlineInvoiceBank; as bank) {
          @if (isInRials(bank.currency)) {
            <p class="wide hint">{{ 'Online-Invoice-Currency' | translate: (bank.currency | currencyName) }}</p>
          } @else {
            <b class="wide red" role="status">{{ 'Online-Invoice-Needs-Rials' | translate }}</b>
          }
        }
        <div class="wide buttons">
          @if (setting.payPingAttached) {
            @if (setting.onlineInvoiceCredit) {
              <span class="said green"><lg-icon name="link" />{{ 'PayPing-Is-Attached' | translate }}</span>
            } @else {
              <span class="said red" role="status">{{ 'Online-Invoice-Credit-Used-Up' | translate }}</span>
            }
            <lg-button
              text="PayPing-Detach"
              tone="danger"
              look="outlined"
              [disabled]="store.loading"
              (click)="detach()"
            />
          } @else {
            <span class="said red"><lg-icon name="link" />{{ 'PayPing-Is-Detached' | translate }}</span>
            <lg-button
              text="PayPing-Attach"
              tone="success"
              look="outlined"
              [disabled]="store.loading"
              (click)="attach()"
            />
          }
        </div>
        <p class="wide hint" [innerHTML]="'Online-Invoice-Info' | translate"></p>
      }
    </div>
    <app-proof />
  `,
  styleUrl: '../settings.scss',
})
export class InvoiceTabComponent {
  protected readonly store = inject(SettingsStore);
  /**
   * Shared with the store, so the switches and boxes write straight into what the store saves.
   */
  protected readonly setting = this.store.invoiceSetting;
  /**
   * Cuts the switches into rows of three: 3 gives slice(3, 6), the fourth to the sixth. The starts
   * are fixed, so a thirteenth switch would show up only with a further start of 12.
   */
  protected readonly rows = [0, 3, 6, 9].map((first) => switches.slice(first, first + 3));
  protected readonly serialNumberPlaces = ['Description', 'Note'];
  /**
   * Made a member so that the template can call it; the bank's currency decides between the hint
   * and the red notice.
   */
  protected readonly isInRials = isInRials;
  /**
   * Filled in once the view exists, which is early enough because it is used only after a click.
   */
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly payPingService = inject(PayPingService);
  private readonly messageBox = inject(MessageBoxService);
  /**
   * At most one watch runs at a time, and it is empty until a gateway window has been opened.
   */
  private watching?: Subscription;

  constructor() {
    // Changing the tab destroys this component while the gateway may still be open; without this
    // the interval would go on and reload the setting for a tab that is gone.
    inject(DestroyRef).onDestroy(() => this.watching?.unsubscribe());
  }

  /**
   * Takes the whole way from the click to the watched window. It hands itself to whenRefused, so a
   * repeat asks for a new address instead of using the old request again.
   */
  protected attach(): void {
    const { store } = this;
    // Has to be absolute, origin included, because the gateway's window comes back to it from
    // another site. The page at this address posts the message that is awaited below.
    const returnUrl = location.origin + PageUrl.getAppUrlByBusiness(store.business, PageUrl.PayPing);
    const asked = this.payPingService.getAttachUrl(store.business, { returnUrl });
    store.run(asked.pipe(this.proof.whenRefused(() => this.attach())), ({ url }) => {
      const gateway = window.open(serverAddress(url), '_blank', 'height=600, width=600');
      if (!gateway) return notifyWarning('Gateway-Window-Blocked');
      // A foreign window doesn't tell of its end: our last page in it does, or it is found closed.
      const told = fromEvent<MessageEvent>(window, 'message').pipe(filter(({ source }) => source === gateway));
      // Covers a window that the user closes before our last page is reached. The closed property
      // can be read even while a foreign site is shown, so looking every half second is enough.
      const closed = interval(500).pipe(filter(() => gateway.closed));
      // A second click on attach opens another window; its watch replaces the earlier one, so that
      // two don't run side by side.
      this.watching?.unsubscribe();
      // The first signal ends both sources. Our last page sends its message and the window may be
      // closed afterwards, yet the setting is read only once, and the interval stops with it.
      this.watching = merge(told, closed)
        .pipe(take(1))
        .subscribe(() => store.reloadInvoiceSetting());
    });
  }

  protected detach(): void {
    const { store } = this;
    // Only prepared here: the request goes out when the question is answered with yes. The reload
    // waits for the result of the detaching, since reading earlier could still show the old
    // connection.
    const onYes = () => store.run(this.payPingService.detach(store.business), () => store.reloadInvoiceSetting());
    this.messageBox.show({ title: 'PayPing-Detach', text: 'PayPing-Detach-Are-You-Sure', type: 2, onYes });
  }
}
