/*
 * Edits a receipt on top of `GoodsEditor`, with `data` as the working rows and `record` as the
 * receipt they belong to. `initUI` makes the rows from the record's items, the grid, scanner and
 * sheet import change only the rows, and `prepare` writes them back before a save. A receipt for
 * an invoice has its lines from that invoice, so lines can be added only to a transfer. Without a
 * stored receipt `first` yields null, and the editor begins with the choice of what the new one
 * serves.
 */
import { Component, inject } from '@angular/core';
import { BarcodeEntryComponent } from '@app/invoices/entry/barcode-entry.component';
import { BarcodeLookup, type Scan } from '@app/invoices/entry/barcode-lookup';
import { ImportExcelButtonComponent } from '@app/invoices/entry/import-excel-button.component';
import {
  agreedTo,
  type Refusal,
  type SheetLine,
  type SheetProducts,
  tellReplaced,
} from '@app/invoices/entry/sheet-products';
import { WarehouseReceiptPrintSettingComponent } from '@app/printing/options/warehouse-receipt-print-setting.component';
import { InvoiceType, WarehouseReceiptType } from '@common/enums';
import { anyFilter, type Page } from '@common/filter';
import { translator } from '@common/localization/translator';
import { warehouseReceiptNames } from '@common/warehouse-receipt-types';
import { InvoiceService } from '@core/api/invoice.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { WarehouseService } from '@core/api/warehouse.service';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { WarehouseInventoryItem } from '@core/models/inventory';
import type { Invoice } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SplitButtonComponent } from '@kit/buttons/split-button.component';
import { FieldComponent } from '@kit/editors/field.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { FieldsComponent } from '@shared/records/fields.component';
import type { RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { from, map, type Observable, of, switchMap, tap } from 'rxjs';
import { GoodsEditor } from '../goods-editor';
import { WarehouseProductSelectComponent } from '../inventory/warehouse-product-select.component';
import { WarehouseLineListViewComponent } from '../line-list-view.component';
import { WarehouseSelectComponent } from '../warehouse/warehouse-select.component';
import { NewReceiptPanelComponent } from './new-receipt-panel.component';
import { WarehouseReceiptFieldsComponent } from './receipt-fields.component';
import { receiptKind } from './receipt-kind';
import * as lines from './receipt-lines';
import { WarehouseReceiptItemRow as Row } from './warehouse-receipt-item-row';

/** A new transfer begins with so many empty lines on the desktop. */
const firstLines = 3;

/** The editor of a warehouse receipt: goods that come or go for an invoice, or move to another warehouse. */
@Component({
  selector: 'app-warehouse-receipt-fragment',
  imports: [
    AdaptiveEditableGridComponent,
    BarcodeEntryComponent,
    ButtonComponent,
    CardLinkComponent,
    CodeTextBoxComponent,
    FieldComponent,
    FieldsComponent,
    ImportExcelButtonComponent,
    LocalNumberPipe,
    NewReceiptPanelComponent,
    NumericEditableGridCellComponent,
    RecordFrameComponent,
    SelectBoxComponent,
    SplitButtonComponent,
    TextBoxComponent,
    TranslatePipe,
    WarehouseLineListViewComponent,
    WarehouseProductSelectComponent,
    WarehouseReceiptFieldsComponent,
    WarehouseReceiptPrintSettingComponent,
    WarehouseSelectComponent,
    WholeNumbersDirective,
  ],
  templateUrl: './warehouse-receipt-fragment.component.html',
  styleUrl: '../warehouse.scss',
})
export class WarehouseReceiptFragmentComponent extends GoodsEditor<WarehouseReceipt, Row> {
  /** The invoice that the address names. */
  protected asked: { invoice: Invoice; type: InvoiceType } | null = null;
  /**
   * Set by `initUI`, since a barcode is looked up in the warehouse of the record.
   */
  protected lookup!: BarcodeLookup;
  protected readonly excelMapping = lines.receiptMapping();
  protected readonly addChoices: MenuItem[] = [5, 10, 20].map((count) => ({
    text: translator().translate('Add-n-Row', count),
    action: () => this.addRow(count),
  }));
  /** A line that is still empty is no fault. */
  protected readonly isValid = (row: Row) => row.isValid || !row.product;
  /**
   * Functions of the module, held as members because the template can't reach them otherwise.
   */
  protected readonly notEnoughQuantity = lines.notEnoughQuantity;
  protected readonly factsOf = lines.factsOf;
  protected readonly totalQuantity = lines.totalQuantity;
  protected readonly exportRows = lines.exportRows;
  /**
   * Null accepts the row of a sheet. The product is judged first, so a product without stock gets
   * that message even if its quantity is wrong too. Quantities such as 0, -2 or "abc" are refused,
   * the last because NaN is not greater than 0; 2.5 passes.
   */
  protected override readonly refusal: Refusal = ({ shouldTrackQuantity }, { quantity }) => {
    if (!shouldTrackQuantity) return 'Sheet-Products-Without-Stock';
    return Number(quantity) > 0 ? null : 'Sheet-Rows-Without-Quantity';
  };
  /** A stored line keeps the name that its unit had. */
  protected override unitsOf(product: Product): string[] {
    // Looks at all rows of the product, as the same product may stand in several lines with
    // different units.
    const held = this.data.filter((row) => row.product?.id === product.id);
    return [...super.unitsOf(product), ...held.flatMap(({ units }) => units)];
  }

  /**
   * The stock must be in the products before the rows are made from them. `data` is read only when
   * the stock has arrived, so edits made meanwhile count. The rows are handed on once `agreedTo`
   * answers; nothing here writes them into `data`.
   */
  protected readonly rowsOfSheet = ({ lines: found }: SheetProducts) =>
    this.withStock(found).pipe(
      map(() => lines.importedRows(this.data, found)),
      switchMap((rows) => agreedTo(this.messageBox, tellReplaced(this.data, rows)).pipe(map(() => rows))),
    );
  /**
   * Made in a field initializer because `receiptKind` injects services, which works only during
   * construction.
   */
  private readonly kind = receiptKind(this.business, this.financialYear);
  private readonly invoiceService = inject(InvoiceService);
  private readonly warehouseService = inject(WarehouseService);
  private readonly receiptService = inject(WarehouseReceiptService);
  private readonly caches = inject(SelectDataSourceBuilder);

  protected describe(): RecordEditorConfig<WarehouseReceipt> {
    return {
      ...this.kind,
      listUrl: PageUrl.WarehouseReceipts,
      saved: 'Warehouse-Receipt-Saved',
      create: () => new WarehouseReceipt(),
    };
  }

  protected get isTransfer(): boolean {
    return lines.isTransfer(this.record);
  }

  /** An opening receipt can't be changed here, for it follows the opening balance. */
  protected get allowModify(): boolean {
    return this.record.receiptType !== WarehouseReceiptType.OpeningBalance && this.maySave;
  }

  protected override get allowAdd(): boolean {
    // The lines of an invoice's receipt are given by the invoice; only a transfer is free in what
    // it moves.
    return this.allowModify && this.isTransfer;
  }

  override get showSave(): boolean {
    return super.showSave && this.allowModify;
  }

  /**
   * Held in a field so that `addLine` returns the same function at each read, instead of a new one
   * at every change detection.
   */
  private readonly writeOn = () => void this.grid?.writeOn((row) => !row.product, 'product');

  override get addLine() {
    return this.showSave && this.allowAdd ? this.writeOn : null;
  }

  protected override get heading(): Message {
    // Must come first, because the lines below read the record.
    if (this.initializing) return this.config.title;
    return this.record.isReceiving ? 'Warehouse-Input-Receipt' : 'Warehouse-Output-Receipt';
  }

  /** Says what the receipt serves. */
  protected get origin(): string {
    const { receiptType, invoice } = this.record;
    // A transfer has no invoice; `trim` then removes the space that would be left at the end.
    return `${translator().translate(warehouseReceiptNames[receiptType])} ${invoice?.number ?? ''}`.trim();
  }

  protected override first(): Observable<WarehouseReceipt | null> {
    // A missing parameter becomes NaN. `Number(null)` would give 0, which could pass for a type.
    const [id, type] = ['invoiceId', 'invoiceType'].map((name) => Number(this.query.get(name) ?? NaN));
    // Both parameters must make sense: an id of 0 or NaN, or a type that the enum doesn't know,
    // falls back to the stored receipt of the route, or to null for a new one.
    if (!id || !(type in InvoiceType)) return this.routeId ? super.first() : of(null);
    return this.invoiceService
      .get(this.business, this.financialYear, type, id)
      .asObservable()
      .pipe(map((invoice) => ((this.asked = { invoice, type }), null)));
  }

  /** The lists of the selects are outdated after a save: an invoice has got its goods, a warehouse has less. */
  protected override begin(): void {
    // Comes before the base class begins, so that what it loads no longer meets the old lists.
    this.caches.resetCache();
    super.begin();
  }

  protected override initUI(): void {
    const { business, financialYear, record } = this;
    // The invoice from the address has served its purpose once there is a record.
    this.asked = null;
    this.data = lines.rowsOf(record);
    // Empty rows are harmless: `isValid` lets them pass, `edited` ignores them and `prepare` drops
    // them. A phone starts without them.
    if (!this.mobile && !this.data.length) this.data = Array.from({ length: firstLines }, () => new Row());
    this.columns = lines.lineColumns(record, this.allowModify);
    // Made anew for each record. The warehouse is read at each scan, not when the lookup is made.
    this.lookup = new BarcodeLookup((barcode) =>
      this.warehouseService.findProductByBarcode(business, financialYear, {
        warehouseId: record.warehouse!.id,
        barcode,
      }),
    );
  }

  /** An invoice's receipt has the invoice's project. */
  protected override takesDefaultProject(): boolean {
    return super.takesDefaultProject() && this.isTransfer;
  }

  protected override edited() {
    // Leaves out rows in which nothing was entered, so that the empty lines of a new transfer
    // don't look like a change. A row with nothing but a unit counts as empty too.
    return { items: this.data.filter((row) => row.product || row.quantity || row.reference || row.notes) };
  }

  /** A line without a quantity is one that this receipt doesn't move. */
  protected override prepare(): boolean {
    super.prepare();
    // The only place here that turns the rows back into items; until then `record.items` doesn't
    // show what was edited.
    this.record.items = this.rowsToSend(this.data, (row) => !row.isValid).map((row) => row.createReceiptItem());
    return true;
  }

  protected override get staysBehind(): MessageKey | null {
    return this.record.invoice && 'Year-Closed-Goods-Delivered';
  }

  /** Shows what the invoice still asks for, when a colleague has delivered or corrected it meanwhile. */
  protected override renewBalances(): Observable<unknown> {
    const { id, invoice, warehouse } = this.record;
    const invoiceType = this.record.findInvoiceType();
    // A stored receipt, a transfer, or a type without an invoice, for which `findInvoiceType`
    // gives -1, has no open quantity to ask for.
    if (id || !invoice || invoiceType === -1) return super.renewBalances();
    // The same question that the start panel asks, but without `deleteOldReceipts`. From the
    // answer only the required quantities are taken; what the user has entered stays.
    const asked = { warehouseId: warehouse!.id, invoiceId: invoice.id, invoiceNumber: null, invoiceType };
    const take = ({ items }: WarehouseReceipt) => {
      const open = new Map(items!.map((item) => [item.product!.id, new Row(item)]));
      for (const row of this.data) {
        const now = open.get(row.product?.id ?? 0);
        // The fresh row takes the unit of the edited one before `required` is read, so that both
        // figures are in the same unit.
        if (now) now.unit = row.unit;
        // A product that the invoice no longer asks for gets 0. On an outgoing receipt with stock
        // at hand, a row of 5 is then marked as too much: 5 - min(available, 0) is above the
        // tolerance.
        row.required = now?.required ?? 0;
      }
      this.grid?.refresh();
    };
    return this.receiptService.create(this.business, this.financialYear, asked).pipe(tap(take));
  }

  /** Lets a sheet's products tell what the warehouse holds of them, as those do that are picked or scanned. */
  private withStock(found: SheetLine[]): Observable<unknown> {
    const filter = anyFilter(found.map(({ product }) => ['product.id', '=', product.id]));
    const { business, financialYear, record } = this;
    const read = this.warehouseService.inventoryList(business, financialYear, record.warehouse!.id, { filter });
    const take = ({ data }: Page<WarehouseInventoryItem>) => {
      const held = new Map(data.map(({ product, quantity }) => [product.id, quantity]));
      // Written into the sheet's products themselves, which `importedRows` then gives to the rows.
      // A product that the warehouse doesn't list gets 0 instead of keeping an older figure.
      for (const { product } of found) product.quantity = held.get(product.id) ?? 0;
    };
    return from(read).pipe(tap(take));
  }

  protected addNewRow(request: GridEditRequest<Row>): void {
    // An existing row is edited as a copy, so that the one in `data` stays untouched until the
    // edit is taken over.
    const row = request.oldParams?.copy() ?? new Row();
    Object.assign(request, { params: row, handled: this.allowModify });
    // Among several new lines the first one is edited.
    if (!this.mobile && this.data.every(({ product }) => product)) this.grid?.editWhenShown(row, 'product');
  }

  protected addRow(count = 1): void {
    // Goes through the grid instead of pushing into `data`, so that the grid handles each new line
    // as one that the user has added.
    for (let added = 0; added < count; added++) this.grid!.add();
  }

  /**
   * Counts one more on the line of the scanned product; without a line of its own, the product takes the first empty
   * one.
   */
  protected readonly productScanned = ({ product }: Scan): void => {
    let row = this.data.find((line) => line.product?.id === product.id);
    // Adds one in the unit that the row already has.
    if (row) row.quantity++;
    else {
      row = this.data.find((line) => !line.product) ?? new Row();
      // No quantity is set here; assigning the product changes it by itself. A row that is reused
      // keeps its reference and notes.
      row.product = product;
      // An empty row that was found is already in the list; only a new one has to be added.
      if (!this.data.includes(row)) this.data.push(row);
    }
    this.barcodeUiItem = row;
    this.grid?.refresh(row);
  };
}
