/*
 * Wraps the receipt editor in an adaptive container and passes its events on to the parent. The
 * kind of the invoice settles the title, the permissions and whether the editor works as a
 * payment. A close request from the container goes to the editor first, and the parent hears of it
 * only when the editor itself emits `close`.
 */
import { booleanAttribute, Component, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { RpFragmentComponent } from '@app/treasury/receipt/rp-fragment.component';
import type { InvoiceKind } from '@common/invoice-kinds';
import { Permission } from '@common/permission';
import type { Receipt } from '@core/models/receipt';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { receiptPermissions, receiptTitle } from './invoice-receipt';

/** The editor of an invoice's receipt or payment, over the invoice. */
@Component({
  selector: 'app-invoice-receipt-popup',
  imports: [AdaptiveFragmentContainerComponent, RpFragmentComponent],
  template: `
    <app-adaptive-fragment-container [maxWidth]="900" (close)="editor?.back()">
      <ng-template #template>
        <app-rp-fragment
          [receipt]="receipt"
          [title]="receiptTitle(kind)"
          [payment]="kind.isPayment"
          [receiptType]="receipt.receiptType2"
          [savePermissions]="receiptPermissions(kind)"
          [viewPermissions]="receiptPermissions(kind)"
          [printPermissions]="kind.isPayment ? permission.Payment_Print : permission.Receipt_Print"
          [resetCache]="resetCache"
          [allowDelete]="allowDelete"
          [together]="together"
          (handedOver)="handedOver.emit($event)"
          (deleted)="deleted.emit()"
          (saved)="saved.emit($event)"
          (close)="close.emit()"
        />
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    app-rp-fragment {
      height: 100%;
    }
  `,
})
export class InvoiceReceiptPopupComponent {
  @Input({ required: true }) receipt!: Receipt;
  /**
   * `isPayment` picks between the payment and receipt rights, for printing here and for viewing in
   * `receiptPermissions`.
   */
  @Input({ required: true }) kind!: InvoiceKind;
  /** Whether selects read their records anew; off over a screen whose selects are in use. */
  @Input() resetCache = true;
  /**
   * With `booleanAttribute` the bare attribute in a template, `allowDelete` without a value,
   * counts as true.
   */
  @Input({ transform: booleanAttribute }) allowDelete = false;
  /** Whether the money is saved with its invoice. */
  @Input({ transform: booleanAttribute }) together = false;
  @Output() readonly handedOver = new EventEmitter<Receipt>();
  /** Tells of a save, after which the editor stays open. */
  @Output() readonly saved = new EventEmitter<Receipt>();
  @Output() readonly deleted = new EventEmitter<void>();
  /**
   * Comes from the editor alone. The container's own close event calls `back()` instead, so the
   * editor can have its say before the popup goes.
   */
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Undefined until the container has rendered the template; a close request that comes earlier
   * does nothing, because of the `?.` in the template.
   */
  @ViewChild(RpFragmentComponent) protected readonly editor?: RpFragmentComponent;
  /**
   * This and the two fields below make imported names reachable from the template.
   */
  protected readonly permission = Permission;
  protected readonly receiptTitle = receiptTitle;
  protected readonly receiptPermissions = receiptPermissions;
}
