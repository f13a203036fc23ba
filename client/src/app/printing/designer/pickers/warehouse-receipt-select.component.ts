/*
 * Offers warehouse receipts of one direction through the shared EntitySelect. The receiving input
 * decides the filter and the cache key, so the config is rebuilt whenever inputs change, before
 * the base class deals with them. Items in the list show a fuller summary than the display text of
 * a chosen one.
 */
import { Component, inject, Input, type SimpleChanges } from '@angular/core';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';

/** A select for a receipt of goods in, or of goods out. */
@Component({
  selector: 'app-warehouse-receipt-select',
  imports: [EntitySelectComponent, LocalDigitsPipe, WholeNumbersDirective],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-receipt>
        <div class="lg-cut" [lgWholeNumbers]="summaryOf(receipt) | localDigits"></div>
      </ng-template>
    </app-entity-select>
  `,
})
export class WarehouseReceiptSelectComponent extends EntitySelect<WarehouseReceipt> {
  @Input() receiving = true;

  private readonly api = inject(WarehouseReceiptService);
  /**
   * Reads receiving, which must therefore be declared above it.
   */
  config = this.describe();

  override ngOnChanges(changes: SimpleChanges): void {
    this.config = this.describe();
    super.ngOnChanges(changes);
    // A chosen receipt of goods in doesn't belong to the list of goods out, nor the other way
    // round.
    this.emptyOnChange(changes, 'receiving');
  }

  protected summaryOf({ number, warehouse, invoice, notes }: WarehouseReceipt): string {
    // Parts that are missing or empty fall out together with their dash: number 12, no warehouse,
    // no invoice and the notes 'Urgent' give '12 - Urgent'.
    return [number, warehouse?.name, invoice?.contactTitle, notes].filter(Boolean).join(' - ');
  }

  private describe(): EntitySelectConfig<WarehouseReceipt> {
    // The key ends in 1 for goods in and in 0 for goods out, which keeps the two lists apart.
    return {
      cacheKey: SelectDataSourceBuilder.WarehousesReceiptDataSource + Number(this.receiving),
      title: 'Select',
      objectTitle: 'Warehouse-Receipt',
      searchFields: ['notes', 'number', 'invoice.number', 'warehouse.name', 'warehouse.code', 'project.title'],
      filter: ['isReceiving', '=', this.receiving],
      pageSize: 10,
      loadPage: (business, year, options) => this.api.list(business, year, options),
      // Finds one receipt by its id, without the filter or the paging of the list.
      get: (business, year, id) => this.api.get(business, year, id),
      sort: [{ selector: 'number', desc: false }],
      display: ({ notes, number }) => notes || String(number),
    };
  }
}
