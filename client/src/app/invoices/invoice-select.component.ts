/*
 * Adapts the shared entity select to invoices: the base class and its component do the selecting,
 * while the config here tells them how to load, search, sort and name invoices of the current
 * type. The template hands this component to the shared one and draws each item as a compact list
 * row.
 */
import { booleanAttribute, Component, inject, Input, type SimpleChanges } from '@angular/core';
import type { InvoiceType } from '@common/enums';
import { InvoiceService } from '@core/api/invoice.service';
import type { Invoice } from '@core/models/invoice';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { InvoiceListViewComponent } from './invoice-list-view.component';

/** A select for an invoice of one type. */
@Component({
  selector: 'app-invoice-select',
  imports: [EntitySelectComponent, InvoiceListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-invoice>
        <app-invoice-list-view
          compact
          [invoice]="invoice"
          [invoiceType]="invoiceType"
          [business]="businessUser.business"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [applyWarehousePolicy]="applyWarehousePolicy"
        />
      </ng-template>
    </app-entity-select>
  `,
})
export class InvoiceSelectComponent extends EntitySelect<Invoice> {
  /** The type of invoice. Another one empties the select, and the host hears of it. */
  @Input({ required: true }) invoiceType!: InvoiceType;
  /**
   * Passed through to the rows, where it makes the amounts depend on a right of the user.
   */
  @Input({ transform: booleanAttribute }) applyWarehousePolicy = false;

  private readonly api = inject(InvoiceService);
  readonly config: EntitySelectConfig<Invoice> = {
    // The type is part of the key, so that invoices of one type are not offered from the cache of
    // another.
    cacheKey: () => SelectDataSourceBuilder.InvoiceDataSource + this.invoiceType,
    title: 'Select',
    objectTitle: 'Invoice',
    searchFields: ['number', 'contactTitle', 'totalAmount', 'reference', 'project.title'],
    dropDownWidth: 420,
    // Like the other functions of the config, this reads invoiceType when it is called. The input
    // has no value yet while the fields are being set up, so it can't be read into the config
    // directly.
    loadPage: (business, year, options) => this.api.list(business, year, this.invoiceType, options),
    get: (business, year, id) => this.api.get(business, year, this.invoiceType, id),
    sort: [{ selector: 'number', desc: false }],
    display: (invoice) => invoice.displayName(this.invoiceType),
  };

  override ngOnChanges(changes: SimpleChanges): void {
    // This hook replaces the one of the base class, which runs only because it is called here.
    super.ngOnChanges(changes);
    this.emptyOnChange(changes, 'invoiceType');
  }
}
