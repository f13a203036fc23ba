/*
 * Holds the rows of labels together with the choices that apply to all of them: price list,
 * barcode template and label settings. The rows get the component itself as their page and read
 * those choices from it whenever they work out a price or a code. The constructor loads price
 * lists and templates, and may replace the first choices with what it finds. Printing first looks
 * for rows whose barcode would be read wrongly, asks if there are any, then stores the settings
 * and sends the rows that have a product.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { PrintService } from '@core/api/print.service';
import { SettingService } from '@core/api/setting.service';
import { deliver } from '@core/deliver';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { LoadingComponent } from '@shared/loading.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { refuseScans } from '../barcode/barcode.service';
import { type PriceChoice, priceChoices } from '../prices/price-choices';
import { currencyFormat } from '../product/product-columns';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { ProductSelectComponent } from '../product/product-select.component';
import { BarcodeTemplatesComponent } from './barcode-templates.component';
import { LabelSettings } from './label-settings';
import { LabelSettingsComponent } from './label-settings.component';
import { QuantityBarcodeItem } from './quantity-barcode-item';

/**
 * Prints labels for goods sold by weight or measure: their barcodes carry a quantity and a price, which invoices read
 * back.
 */
@Component({
  selector: 'app-quantity-barcode-print',
  imports: [
    AdaptiveEditableGridComponent,
    AppHeaderComponent,
    BarcodeTemplatesComponent,
    LabelSettingsComponent,
    LoadingComponent,
    LocalDigitsPipe,
    LocalNumberPipe,
    NumericEditableGridCellComponent,
    ProductSelectComponent,
    SelectBoxComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  templateUrl: './quantity-barcode-print.component.html',
  styles: `
    .page {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
      overflow: auto;
    }
    app-adaptive-editable-grid {
      flex: 1 0 320px;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
  `,
})
export class QuantityBarcodePrintComponent {
  @ViewChild(AdaptiveEditableGridComponent) protected readonly grid?: AdaptiveEditableGridComponent;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  protected readonly financialYear = inject(SessionService).getCurrentFinancialYear().value!;
  protected readonly business = this.businessUser.business;
  protected readonly backUrl = PageUrl.Dashboard;
  protected readonly settings = new LabelSettings('quantityBarcodeSetting', this.business);
  protected choices = priceChoices(this.business);
  /**
   * This and the next two fields are public because the rows take the component as their page, and
   * a protected member would not fit that type.
   */
  choice = this.choices[0];
  barcodeTemplate = '';
  barcodeTemplates: string[] = [];
  // On a phone, a row is added with what stands in it.
  protected readonly items = Array.from({ length: this.mobile ? 0 : 10 }, () => new QuantityBarcodeItem(this));
  /**
   * Used both for the request and for noticing unsaved work. Rows without a product are left out:
   * blank rows are no work to lose, and they have no product to turn into an id.
   */
  private readonly typed = {
    toJSON: () => this.items.filter(({ product }) => product).map((item) => item.toObjectId()),
  };
  /**
   * Stands before the columns, which copy this format when they are described.
   */
  protected money = currencyFormat(this.choice.currency);
  protected columns = this.describeColumns();
  protected initializing = true;
  protected loading = false;
  private readonly printService = inject(PrintService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly tracker = new UnsavedChangesTracker();

  protected readonly isEmpty = ({ product }: QuantityBarcodeItem) => !product;
  /**
   * A row without a product passes, as it has no barcode that could be misread.
   */
  protected readonly isItemValid = ({ misread }: QuantityBarcodeItem) => !misread.length;
  protected readonly faultOf = ({ misread }: QuantityBarcodeItem) => {
    const t = translator();
    return t.translate('Barcode-Misread', misread.map((field) => t.translate(field)).join(' - '));
  };

  constructor() {
    refuseScans();
    inject(SelectDataSourceBuilder).resetCache();
    // Taken while no row has a product, so what is entered from here on differs from it.
    this.tracker.resetSnapshot(this.typed);
    const request = inject(SettingService).getProductSetting(this.business);
    runRequest(
      request,
      (on) => (this.initializing = on),
      ({ priceList, barcodeTemplates }) => {
        // The whole list becomes the choices and its first entry the choice.
        [this.choice] = this.choices = priceChoices(this.business, priceList);
        this.barcodeTemplates = barcodeTemplates;
        // The remembered template wins over the first of the list, but only if the business still
        // has it. With A and B in the list, a remembered C leads to no template rather than to A.
        // An empty list also ends with none.
        const wanted = this.settings.setting.barcodeTemplate || barcodeTemplates[0];
        this.barcodeTemplate = barcodeTemplates.includes(wanted) ? wanted : '';
      },
    );
  }

  /** Whether price lists are loaded: only for those who may see them in invoices. */
  protected get loadPriceList(): boolean {
    // A single choice means there is nothing to pick from, whatever the permission.
    return this.choices.length > 1 && this.businessUser.hasPermission(Permission.SaleInvoice_Show_Price_List);
  }

  protected addNewItem(request: GridEditRequest<QuantityBarcodeItem>): void {
    const item = new QuantityBarcodeItem(this);
    // The answer is written into the request itself, where the grid finds the new row; the row is
    // not put into the items here.
    Object.assign(request, { params: item, handled: true });
    // On a phone the product editor is not opened from here.
    if (!this.mobile) this.grid?.editWhenShown(item, 'product');
  }

  protected updatePriceList(choice: PriceChoice): void {
    // Set first, because the format and the rows' prices below are both taken from it.
    this.choice = choice;
    this.money = currencyFormat(choice.currency);
    // Described anew, since the old columns still hold the former currency's format.
    this.columns = this.describeColumns();
    // Replaces the unit price of every row with a product, also one that was typed by hand.
    for (const item of this.items) item.refreshUnitPrice();
  }

  protected print(): void {
    // Row numbers counted from 1, blank rows included, so that they match the places in the grid:
    // faults in the second and fifth row are shown as 2 - 5.
    const wrong = this.items.flatMap((item, place) => (this.isItemValid(item) ? [] : [place + 1]));
    if (!wrong.length) return this.printAll();
    const textParams = [wrong.join(' - ')];
    const text = 'Barcodes-Misread-Are-You-Sure';
    // A misread is a warning, not a bar: after a yes all rows with a product are printed, the
    // faulty ones too.
    this.messageBox.show({ title: 'Warning', text, textParams, type: 2, onYes: () => this.printAll() });
  }

  private printAll(): void {
    // The template lives on the component while the page is open. It has to be copied into the
    // settings before forPrint, which stores and sends them, or the former template would be kept
    // and sent.
    this.settings.setting.barcodeTemplate = this.barcodeTemplate;
    const asked = { setting: this.settings.forPrint(), items: this.typed.toJSON() };
    const request = this.printService.quantityBarcode(this.business, this.financialYear, asked);
    // From here on the rows as sent are the baseline, so leaving the page does not count them as
    // unsaved until something changes again.
    this.tracker.resetSnapshot(this.typed);
    deliver(request, { target: 'open', name: 'barcodes.pdf', loading: (on) => (this.loading = on) });
  }

  /**
   * Needs the money format to be set. The barcode column is not made editable, because a row works
   * its code out from its other values and has no setter for it.
   */
  private describeColumns(): EditableColumn<QuantityBarcodeItem>[] {
    const figure = { dataType: 'number', allowEditing: true } as const;
    return [
      {
        dataField: 'product',
        caption: 'Product',
        minWidth: 150,
        allowEditing: true,
        // The field holds a whole product, so the cell needs a text to show; a blank row gives
        // undefined.
        calculateDisplayValue: ({ product }) => product?.displayName,
        searchColumns: ['product.name', 'product.code', 'product.productCode'],
      },
      { dataField: 'unit', caption: 'Unit', width: 150, allowEditing: true },
      { ...figure, dataField: 'quantity', caption: 'Quantity2', format: '#,##0.####', width: 100 },
      { ...figure, dataField: 'unitPrice', caption: 'Unit-Price', format: this.money, width: 150 },
      { ...figure, dataField: 'count', caption: 'Count', format: '#,##0', width: 100 },
      { dataField: 'barcode', caption: 'Barcode', width: 300 },
    ];
  }
}
