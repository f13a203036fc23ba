/*
 * Lists the papers of a sale that can be printed now and opens the print settings for the one
 * chosen. The list is computed afresh from the checkout at each use, both for the buttons and when
 * a paper is printed. A click hands its step to the checkout, which may save first, so the paper
 * is found again by its key before its popup is shown. The chosen paper, the target and the
 * popup's visibility are the state that the template's switch reads.
 */
import { Component, ElementRef, inject, Input } from '@angular/core';
import { InvoicePrintSettingComponent } from '@app/printing/options/invoice-print-setting.component';
import type { Numbered } from '@app/printing/options/print-popup';
import { WarehouseReceiptPrintSettingComponent } from '@app/printing/options/warehouse-receipt-print-setting.component';
import { ReceiptPrintSettingComponent } from '@app/treasury/receipt/receipt-print-setting.component';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { TranslatePipe } from '@core/localization/pipes';
import { afterSaves, mustWait } from '@core/saving';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { press } from '@kit/editors/early-keys';
import type { Checkout } from './checkout';

interface Printout {
  kind: 'invoice' | 'warehouse' | 'receipt';
  /** The paper's name, which it keeps when a further save replaces its record. */
  key: string;
  /**
   * The record as it stood when the list was made; a later save can put another in its place.
   */
  record: Numbered;
  title: Message;
}

/**
 * The papers that a member may print of a sale: its invoice, its warehouse receipts and its receipt, as far as they are
 * saved.
 */
export function printouts({ form, warehouseReceipts, receipts }: Checkout): Printout[] {
  // Gives a list of one or none, so that the callers can spread it. A record without an id is not
  // saved yet and is left out, as is one that the member has no right to print. With `more`, the
  // key is built from that text instead of the id: a receipt of the warehouse Main has the key
  // "warehouse - Main" whether its id is 7 or 9.
  const offer = (kind: Printout['kind'], right: Permission, name: MessageKey, record: Numbered, more = '') =>
    record.id && form.businessUser.hasPermission(right)
      ? [
          {
            kind,
            key: `${kind}${more || record.id}`,
            record,
            title: madeText(`${translator().translate(name)} # ${record.number}${more}`),
          },
        ]
      : [];
  // The order counts: the panel draws its buttons in it, and focus() takes the first.
  return [
    ...offer('invoice', Permission.SaleInvoice_Print, 'Invoice', form.invoice),
    ...warehouseReceipts.flatMap((one) =>
      offer('warehouse', Permission.WarehouseReceipt_Print, 'Warehouse-Receipt', one, ` - ${one.warehouse?.name}`),
    ),
    ...receipts.flatMap((one) => offer('receipt', Permission.Receipt_Print, 'Log-Receipt', one)),
  ];
}

@Component({
  selector: 'app-print-panel',
  host: { '(keydown.enter)': 'awaitScans($event)' },
  imports: [
    ButtonComponent,
    InvoicePrintSettingComponent,
    ReceiptPrintSettingComponent,
    TranslatePipe,
    WarehouseReceiptPrintSettingComponent,
  ],
  template: `
    @let form = checkout.form;
    <h2>{{ 'Print' | translate }}</h2>
    @for (printout of printouts(checkout); track printout.key) {
      <div class="printout">
        <lg-button icon="print" tone="default" [text]="printout.title" (click)="print(printout, false)" />
        @if (!mobile) {
          <lg-button tone="orange" [text]="pdf" (click)="print(printout, true)" />
        }
      </div>
    }
    @switch (printed?.kind) {
      @case ('invoice') {
        <app-invoice-print-setting
          [businessUser]="form.businessUser"
          [financialYear]="form.financialYear"
          [invoices]="[form.invoice]"
          [printTarget]="printTarget"
          [(visible)]="popupVisible"
        />
      }
      @case ('warehouse') {
        <app-warehouse-receipt-print-setting
          [businessUser]="form.businessUser"
          [financialYear]="form.financialYear"
          [isReceiving]="false"
          [receipts]="[printed!.record]"
          [printTarget]="printTarget"
          [(visible)]="popupVisible"
        />
      }
      @case ('receipt') {
        <app-receipt-print-setting
          [businessUser]="form.businessUser"
          [financialYear]="form.financialYear"
          [receipts]="[printed!.record]"
          [printTarget]="printTarget"
          [(visible)]="popupVisible"
        />
      }
    }
  `,
  styleUrl: './panel.scss',
  styles: `
    .printout {
      display: flex;
      justify-content: space-between;
      margin-inline: -8px;
    }
    .printout > :first-child {
      flex: 0 1 auto;
      min-width: 0;
    }
  `,
})
export class PrintPanelComponent {
  @Input({ required: true }) checkout!: Checkout;

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /**
   * A template reaches only members of its class, hence this field for the function.
   */
  protected readonly printouts = printouts;
  protected readonly pdf = madeText('(PDF)');
  /**
   * Decides which settings component exists in the template; with null there is none.
   */
  protected printed: Printout | null = null;
  protected printTarget: 'print' | 'pdf' = 'print';
  /**
   * Bound both ways: the popup sets it back to false when it closes.
   */
  protected popupVisible = false;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * Tells the counter whether an Enter would land here, so that it can lead the focus away once
   * the sale changes.
   */
  get hasKeyboard(): boolean {
    return this.element.contains(document.activeElement);
  }

  focus(): void {
    // Does nothing while no paper is offered.
    this.element.querySelector('button')?.focus();
  }

  /** Lets the user's Enter wait for what is being scanned: a paid sale then asks for more money before it is printed. */
  protected awaitScans(key: Event): void {
    // Events that a script dispatches are not trusted and pass, so an Enter that is replayed isn't
    // held back again.
    if (!key.isTrusted || !mustWait()) return;
    // Without this the browser would click the focused button at once.
    key.preventDefault();
    afterSaves(() => press(key as KeyboardEvent));
  }

  /** Prints a paper, or gives its PDF. Phones don't print: they get the file. */
  protected print({ key }: Printout, pdf: boolean): void {
    this.checkout.whenStored(() => {
      // Null when the paper is no longer among the printouts, and then no popup opens.
      this.printed = printouts(this.checkout).find((printout) => printout.key === key) ?? null;
      this.printTarget = pdf || this.mobile ? 'pdf' : 'print';
      this.popupVisible = !!this.printed;
    });
  }
}
