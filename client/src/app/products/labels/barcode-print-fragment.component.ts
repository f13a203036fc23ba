import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import type { Page } from '@common/filter';
import { priceIn } from '@common/price-list';
import { PrintService } from '@core/api/print.service';
import { ProductService } from '@core/api/product.service';
import { SettingService } from '@core/api/setting.service';
import { deliver } from '@core/deliver';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { ProductListItem } from '@core/models/product';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { notifyWarning } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { Column, DataSource } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { type PriceChoice, priceChoices } from '../prices/price-choices';
import { currencyFormat, productColumns } from '../product/product-columns';
import { LabelSettings } from './label-settings';
import { LabelSettingsComponent } from './label-settings.component';

/** The quantity of a product for which no number was set: the server prints as many labels as there is in stock. */
const notSet = -1;

/** Prints labels for the ticked products, out of those that the host gives, or else of all that the business has. */
@Component({
  selector: 'app-barcode-print-fragment',
  imports: [
    ButtonComponent,
    CellTemplateDirective,
    GridComponent,
    GridSettingsDirective,
    LabelSettingsComponent,
    NgTemplateOutlet,
    NumberBoxComponent,
    PopupComponent,
    SelectBoxComponent,
    ValidationGroupDirective,
  ],
  templateUrl: './barcode-print-fragment.component.html',
  styles: `
    :host {
      display: contents;
    }
    .page,
    .popup {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
      overflow: auto;
    }
    .popup {
      height: 100%;
      margin-inline: calc(-1 * var(--lg-pad));
    }
    .popup > lg-button {
      align-self: center;
      margin-top: var(--lg-gap);
    }
    lg-grid {
      flex: 1 0 280px;
    }
    .count {
      --span: 2;
      display: grid;
      margin-top: 20px;
    }
    form {
      display: grid;
      gap: var(--lg-gap);
    }
  `,
})
export class BarcodePrintFragmentComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The products, each with its number of labels as its `quantity`. */
  @Input() dataSource: ProductListItem[] | null = null;
  /** Whether this is a popup. If not, it is the body of a page, which has the print button. */
  @Input() usePopup = true;
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();
  @Output() readonly closeClick = new EventEmitter<void>();

  @ViewChild(GridComponent) protected readonly grid!: GridComponent<ProductListItem>;
  protected settings!: LabelSettings;
  protected source!: DataSource<ProductListItem> | ProductListItem[];
  protected columns: Column<ProductListItem>[] = [];
  protected choices: PriceChoice[] = [];
  protected choice!: PriceChoice;
  protected countVisible = false;
  protected count = 1;
  /** The settings of the user for products, whichever page shows them. */
  private readonly edits = new Map<number, Partial<Pick<ProductListItem, 'quantity' | 'barcode'>>>();
  /** The filter of the rows that are shown. */
  private filter = '';
  /** Whether the labels of the ticked products are printed. */
  private areTickedPrinted = false;
  private readonly tracker = new UnsavedChangesTracker();
  private readonly all = productColumns();
  private readonly productService = inject(ProductService);
  private readonly settingService = inject(SettingService);
  private readonly printService = inject(PrintService);

  ngOnInit(): void {
    this.printed();
    this.settings = new LabelSettings('barcodeSetting', this.business);
    [this.choice] = priceChoices(this.business);
    this.source = this.dataSource ?? this.serverSource();
    this.columns = this.describeColumns();
    if (this.dataSource) return;
    this.settingService
      .getProductSetting(this.business)
      .subscribe(({ priceList }) => ([this.choice] = this.choices = priceChoices(this.business, priceList)));
  }

  async printBarcode(): Promise<void> {
    const setting = this.settings.forPrint();
    const rows = await this.ticked();
    if (!rows) return;
    // A product that stands in several rows is printed once, as its last row says.
    const byId = new Map(rows.map((row) => [row.id, this.dataSource ? row : this.edits.get(row.id)]));
    const productIds = [...byId.keys()].sort((a, b) => a - b);
    const quantities = productIds
      .map((id) => byId.get(id)?.quantity)
      .map((count) => (count === undefined ? notSet : Math.max(count, 0)));
    const barcodes = productIds.map((id) => byId.get(id)?.barcode ?? '');
    const asked = { setting, productIds, quantities, barcodes, priceList: this.choice.value };
    const request = this.printService.barcode(this.business, this.financialYear, asked);
    this.printed();
    deliver(request, {
      target: 'open',
      name: 'barcodes.pdf',
      loading: (on) => this.loadingChange.emit((this.loading = on)),
      done: (delivered) => (this.areTickedPrinted = delivered),
    });
  }

  protected close(): void {
    this.tracker.requestLeave(() => this.closeClick.emit());
  }

  /** Clears the settings for labels, which serve once. */
  private printed(): void {
    this.tracker.resetSnapshot({ toJSON: () => [...this.edits] });
  }

  protected async setCount(): Promise<void> {
    if (!this.dataSource) this.countVisible = false;
    const rows = await this.ticked();
    if (!rows) return;
    this.countVisible = false;
    for (const row of rows) this.edit(row, { quantity: this.count });
    if (!this.dataSource) for (const row of this.grid.rows()) Object.assign(row, this.edits.get(row.id));
  }

  protected gridUpdated(row: ProductListItem, { dataField }: Column<ProductListItem>): void {
    this.edit(row, dataField === 'barcode' ? { barcode: row.barcode } : { quantity: row.quantity });
  }

  /** Takes another price list. The server can neither sort nor filter by its prices. */
  protected updatePriceList(choice: PriceChoice): void {
    this.choice = choice;
    if (choice.value) {
      this.grid.clearFilters();
      this.grid.clearSorting();
    }
    this.columns = this.describeColumns();
  }

  private edit(row: ProductListItem, values: Partial<ProductListItem>): void {
    Object.assign(row, values);
    this.edits.set(row.id, { ...this.edits.get(row.id), ...values });
  }

  /** The ticked products; null when there are none, and the user has been told so. */
  private async ticked(): Promise<ProductListItem[] | null> {
    const rows = await this.grid.allSelectedRows();
    if (!rows.length) notifyWarning('First-Check-Rows', 3000);
    return rows.length ? rows : null;
  }

  /**
   * Takes the ticks away when the user looks for others after printing: a wider filter keeps them, so the same labels
   * would be printed again. Until then they stay, for who tries another size.
   */
  private followFilter(filter: string): void {
    if (this.areTickedPrinted && filter !== this.filter) {
      this.grid.clearSelection();
      this.areTickedPrinted = false;
    }
    this.filter = filter;
  }

  private serverSource(): DataSource<ProductListItem> {
    return SelectDataSourceBuilder.createCustomDataSource<ProductListItem>({
      enablePaging: true,
      pageSize: 10,
      customSort: [{ selector: 'code', desc: false }],
      loadFunction: async (options) => {
        this.followFilter(JSON.stringify(options.filter ?? null));
        const loaded: Page<ProductListItem> = await this.productService
          .listWithBarcodeAndPriceList(this.business, this.financialYear, options)
          .toPromise();
        for (const row of loaded.data) Object.assign(row, this.edits.get(row.id));
        return loaded;
      },
    });
  }

  private describeColumns(): Column<ProductListItem>[] {
    const { code, barcode, category, name, productCode, salesPrice, active } = this.all;
    const { value: title, currency } = this.choice;
    const format = currencyFormat(currency);
    const listed: Column<ProductListItem> = {
      calculateDisplayValue: ({ priceList }) => priceIn(priceList ?? [], { title, currency })?.price ?? 0,
      allowFiltering: false,
      allowHeaderFiltering: false,
      allowSorting: false,
    };
    return [
      code,
      { ...barcode, width: 150, allowEditing: true, editCellTemplate: 'barcode' },
      { ...category, available: !this.dataSource },
      {
        ...name,
        calculateFilterExpression: (text, operation, target) =>
          target === 'filterRow' ? Utils.createMainSearchFilter('name', text, operation) : undefined,
      },
      productCode,
      { ...salesPrice, format, ...(title && listed) },
      {
        dataField: 'quantity',
        caption: 'Quantity',
        dataType: 'number',
        format: '#,##0',
        width: 120,
        allowEditing: true,
        editCellTemplate: 'quantity',
      },
      active,
    ];
  }
}
