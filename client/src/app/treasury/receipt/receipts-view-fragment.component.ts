/*
 * Shows a short list of receipts and payments and leads from a tapped row to its record. The
 * host's links become rows as soon as they are assigned, and the template draws each with a word
 * for its direction and a summary of its receipt. A tap hands the row back to the code, which
 * chooses between two ways of opening it. Closing is only reported to the host.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { ReceiptKind } from '@common/enums';
import { TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { ListComponent } from '@kit/list/list.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import type { ReceiptLink } from '../check/check-api';
import { ReceiptListViewComponent } from './receipt-list-view.component';
import { pagesOf } from './receipt-pages';

/** A few receipts and payments that the host has fetched, each leading to its view. The host gives the frame. */
@Component({
  selector: 'app-receipts-view-fragment',
  imports: [AppHeaderComponent, ListComponent, ReceiptListViewComponent, TranslatePipe],
  template: `
    <app-app-header title="Receipts-List" [applyTitle]="false" (backClick)="closeClick.emit()" />
    <lg-list label="Receipts-List" height="auto" [dataSource]="rows" (itemTap)="open($event.itemData)">
      <ng-template let-link>
        <div class="link">
          <b>{{ (link.isPayment ? 'Pay' : 'Receive') | translate }}</b>
          <app-receipt-list-view [receipt]="link.receipt" [business]="businessUser.business" />
        </div>
      </ng-template>
    </lg-list>
  `,
  styles: `
    :host {
      display: contents;
    }
    lg-list {
      flex: 1;
      min-height: 0;
    }
    .link {
      display: grid;
      flex: 1;
      grid-template-columns: 64px 1fr;
      align-items: center;
    }
    b {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 600;
    }
  `,
})
export class ReceiptsViewFragmentComponent {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input() financialYear?: FinancialYear;
  /**
   * The setter runs when the host binds another array, so links pushed into the same one later
   * don't appear.
   */
  @Input({ required: true }) set receipts(links: ReceiptLink[]) {
    // Each row is a shallow copy, which leaves the host's links as they were. The id is written
    // last, so the receipt's own id wins over one in the link.
    this.rows = links.map((link) => ({ ...link, id: link.receipt.id }));
  }
  @Output() readonly closeClick = new EventEmitter<void>();

  protected rows: (ReceiptLink & { id: number })[] = [];
  private readonly views = inject(ItemsViewService);

  /** Shows a receipt. That of another year, whose cheque was carried over, opens in its own year. */
  protected open({ receipt: { id, receiptType2 }, isPayment, year }: ReceiptLink): void {
    const kind = isPayment ? ReceiptKind.Payment : ReceiptKind.Receipt;
    // A true answer means that the other way has taken over, and showing the receipt here as well
    // would open it twice. The path ends in the id: receipt 7 gives the edit page's address
    // followed by "/7".
    if (this.views.openInYear(year, `${pagesOf(kind, receiptType2).editUrl}/${id}`)) return;
    this.views.showReceipt(id, kind, receiptType2);
  }
}
