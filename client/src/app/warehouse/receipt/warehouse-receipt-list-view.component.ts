/*
 * Draws one receipt as a compact list entry from its inputs alone, without loading or changing
 * anything. The receipt's own notes come first, and the invoice's contact takes their place when
 * the notes are empty. Invoice, destination and project may be missing, and the template then
 * leaves their text out.
 */
import { Component, Input } from '@angular/core';
import { warehouseReceiptNames } from '@common/warehouse-receipt-types';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { WarehouseReceipt } from '@core/models/warehouse-receipt';

/** One warehouse receipt in a list. */
@Component({
  selector: 'app-warehouse-receipt-list-view',
  imports: [LocalDatePipe, LocalDigitsPipe, TranslatePipe],
  template: `
    <div class="first">
      <b>{{ receipt.number | localDigits }}</b>
      <span>{{ typeName | translate }} {{ receipt.invoice?.number | localDigits }}</span>
      <span>{{ receipt.dateTime | localDate }}</span>
    </div>
    <div class="notes">{{ receipt.notes || receipt.invoice?.contactTitle | localDigits }}</div>
    <div class="facts">
      <bdi>{{ receipt.warehouse?.displayName | localDigits }}</bdi>
      @if (receipt.destinationWarehouse; as destination) {
        <span
          >{{ 'Destination-Warehouse' | translate }}: <bdi>{{ destination.displayName | localDigits }}</bdi></span
        >
      }
      @if (receipt.project; as project) {
        <bdi>{{ project.title | localDigits }}</bdi>
      }
    </div>
  `,
  styleUrl: '../record-list-view.scss',
})
export class WarehouseReceiptListViewComponent {
  /**
   * The empty receipt lets the template read its fields without a guard before a parent has bound
   * one.
   */
  @Input() receipt = new WarehouseReceipt();
  @Input() business: Business | null = null;

  /**
   * Returns a key for the translate pipe, not finished text; a type without an entry gives an
   * empty string.
   */
  get typeName(): string {
    return warehouseReceiptNames[this.receipt.receiptType] ?? '';
  }
}
