/*
 * Offers receipts or payments of one type through the shared EntitySelect. Two inputs shape the
 * config: type picks the service and type2 the filter. As both can change, the config is built
 * anew on each change of inputs, before the base class handles that change.
 */
import { Component, inject, Input, type SimpleChanges } from '@angular/core';
import { ReceiptListViewComponent } from '@app/treasury/receipt/receipt-list-view.component';
import { ReceiptKind, ReceiptType } from '@common/enums';
import { madeText } from '@common/localization/message';
import { PaymentService } from '@core/api/payment.service';
import { ReceiptService } from '@core/api/receipt.service';
import type { Receipt } from '@core/models/receipt';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';

/** A select for a receipt or payment of one type. */
@Component({
  selector: 'app-receipt-select',
  imports: [EntitySelectComponent, ReceiptListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-receipt>
        <app-receipt-list-view [receipt]="receipt" [business]="businessUser.business" />
      </ng-template>
    </app-entity-select>
  `,
})
export class ReceiptSelectComponent extends EntitySelect<Receipt> {
  @Input() type = ReceiptKind.Receipt;
  @Input() type2 = ReceiptType.Receive;

  private readonly receiptService = inject(ReceiptService);
  private readonly paymentService = inject(PaymentService);
  /**
   * Built here with the default inputs, so type and type2 must be declared above it.
   */
  config = this.describe();

  override ngOnChanges(changes: SimpleChanges): void {
    // Comes before the base class's own handling, which would otherwise run with the config of the
    // former type.
    this.config = this.describe();
    super.ngOnChanges(changes);
    // A receipt chosen under one type isn't among those of another.
    this.emptyOnChange(changes, 'type', 'type2');
  }

  private describe(): EntitySelectConfig<Receipt> {
    const { type, type2 } = this;
    // The functions below keep this value, so switching between receipts and payments takes a new
    // config.
    const paid = type === ReceiptKind.Payment;
    // The key holds both inputs because each changes the list; without one of them, different
    // lists would share a key. The title of a known type is the name that ReceiptType has for its
    // value.
    return {
      cacheKey: `${SelectDataSourceBuilder.ReceiptDataSource}-${type}-${type2}`,
      title: 'Select',
      objectTitle:
        type2 === ReceiptType.Unknown ? (paid ? 'Pay-Other' : 'Receive-Other') : madeText(ReceiptType[type2]),
      searchFields: ['description', 'number', 'project.title'],
      filter: ['receiptType2', '=', type2],
      pageSize: 10,
      loadPage: (business, year, options) =>
        (paid ? this.paymentService : this.receiptService).list(business, year, options),
      sort: [{ selector: 'number', desc: false }],
      display: ({ description, number }) => description || String(number),
    };
  }
}
