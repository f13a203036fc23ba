/*
 * Shows an invoice inside the shared record view, which receives this component itself as its view
 * and so drives it through the members of InvoiceScreen. The loaded record is passed down to the
 * simple view, and the print settings are added only once there is an id. A receipt clicked in the
 * body is opened through the shared views service.
 */
import { Component, inject, Input } from '@angular/core';
import { InvoicePrintSettingComponent } from '@app/printing/options/invoice-print-setting.component';
import { InvoiceType, ReceiptKind } from '@common/enums';
import type { Receipt } from '@core/models/receipt';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordViewComponent } from '@shared/records/record-view.component';
import { InvoiceScreen } from './invoice-screen';
import { InvoiceViewSimpleComponent } from './invoice-view-simple.component';

/** A read-only view of an invoice over any screen. */
@Component({
  selector: 'app-invoice-view',
  imports: [InvoicePrintSettingComponent, InvoiceViewSimpleComponent, RecordViewComponent],
  template: `
    <app-record-view [view]="this">
      <ng-template #body>
        <app-invoice-view-simple
          [invoice]="record"
          [type]="invoiceType"
          [contactTitle]="kind.contactTitle"
          [business]="business"
          [businessUser]="businessUser"
          [receipts]="receipts"
          [isPayment]="kind.isPayment"
          [collapsed]="collapsed"
          [showContactLink]="businessUser.allowContactCard"
          (showReceipt)="showReceipt($event)"
        />
      </ng-template>
    </app-record-view>
    @if (id) {
      <app-invoice-print-setting
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [type]="invoiceType"
        [printTarget]="printTarget"
        [invoices]="[record]"
        [(visible)]="printPopupVisible"
        [(loading)]="loading"
      />
    }
  `,
})
export class InvoiceViewComponent extends InvoiceScreen {
  @Input() invoiceId = 0;
  @Input() invoiceType = InvoiceType.Sales;

  private readonly views = inject(ItemsViewService);

  /**
   * Only the id and the two kinds are passed on, not the receipt itself. The direction comes from
   * the kind of invoice: where isPayment holds it opens as a payment, otherwise as a receipt.
   */
  protected showReceipt({ id, receiptType2 }: Receipt): void {
    this.views.showReceipt(id, this.kind.isPayment ? ReceiptKind.Payment : ReceiptKind.Receipt, receiptType2);
  }
}
