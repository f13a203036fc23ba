import { Directive, inject, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { BarcodeLookup, Scan } from '@app/invoices/entry/barcode-lookup';
import { hearGoods } from '@app/invoices/entry/hear-goods';
import { findSheetProducts, type Refusal, type SheetProducts, tellMissing } from '@app/invoices/entry/sheet-products';
import type { ExcelMapping } from '@app/printing/excel-mapping';
import { ProductService } from '@core/api/product.service';
import { SettingService } from '@core/api/setting.service';
import { environment } from '@core/environment';
import type { Product } from '@core/models/product';
import { notifyWarning } from '@kit/layers/notify';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import { type EditedRecord, RecordEditor } from '@shared/records/record-editor';
import { filter, type Observable, switchMap } from 'rxjs';

/**
 * The base of the editors of receipts and counts. A new record begins in a panel that takes the editor's place; lines
 * are typed, scanned or imported.
 */
@Directive()
export abstract class GoodsEditor<T extends EditedRecord, Row extends object> extends RecordEditor<T> {
  /** The rows are changed in place, for the tracker of unsaved changes holds this list. */
  protected data: Row[] = [];
  protected columns: EditableColumn[] = [];
  protected showNewPanel = false;
  protected showBarcode = false;
  /** The line that the last scan has reached. */
  protected barcodeUiItem: Row | null = null;
  protected hasSpecialCharactersInBarcodes = false;
  protected readonly takesScans = !this.mobile || environment.phoneShell;
  protected abstract readonly excelMapping: ExcelMapping;
  protected abstract readonly lookup: BarcodeLookup;
  /** Puts a scanned product on a line. */
  protected abstract readonly productScanned: (scan: Scan) => void;
  @ViewChild(AdaptiveEditableGridComponent) protected readonly grid?: AdaptiveEditableGridComponent<Row>;
  protected readonly productService = inject(ProductService);
  private readonly settingService = inject(SettingService);

  constructor() {
    super();
    hearGoods({
      takes: () => !this.initializing && !this.showNewPanel && this.allowAdd,
      lookup: () => this.lookup,
      open: () => this.startBarcode(),
      scanned: (scan) => this.productScanned(scan),
    });
  }

  /** Which of a sheet's rows the editor doesn't take. */
  protected readonly refusal: Refusal = ({ shouldTrackQuantity }) =>
    shouldTrackQuantity ? null : 'Sheet-Products-Without-Stock';

  /** The units in which a sheet may count a product. */
  protected unitsOf({ mainUnit, subUnit }: Product): string[] {
    return [mainUnit, subUnit];
  }

  protected abstract get allowModify(): boolean;

  /** Whether further goods may be entered. */
  protected get allowAdd(): boolean {
    return this.allowModify;
  }

  protected abstract rowsOfSheet(found: SheetProducts): Observable<Row[]>;

  override ngOnInit(): void {
    super.ngOnInit();
    this.settingService
      .getStocktakingSetting(this.business)
      .asObservable()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((setting) => (this.hasSpecialCharactersInBarcodes = setting.hasSpecialCharactersInBarcodes));
  }

  /** A new record begins in the panel; until it is made, the record on the screen stays. */
  protected override begin(): void {
    this.showNewPanel = true;
  }

  /** The server dates the record within the year. Where that has ended, it isn't the day that people expect. */
  protected created(record: T): void {
    this.showNewPanel = false;
    this.open(record);
    const ended = this.financialYear.endedHint(this.businessUser.isAdmin());
    if (ended && !this.hint) notifyWarning(ended);
    this.renewAddress();
  }

  protected newPanelBackClick(): void {
    if (this.initializing) this.leave();
    else this.showNewPanel = false;
  }

  protected override prepare(): boolean {
    void this.grid?.grid?.saveEditData();
    return true;
  }

  protected startBarcode(): void {
    this.barcodeUiItem = null;
    this.showBarcode = true;
  }

  protected removeScanned(): void {
    this.grid?.removeFromList({ itemData: this.barcodeUiItem! });
    this.barcodeUiItem = null;
  }

  protected replaceRows(rows: Row[]): void {
    this.data.length = 0;
    for (const row of rows) this.data.push(row);
    this.grid?.refresh();
  }

  protected importExcel(): void {
    const books = [this.business, this.financialYear] as const;
    const found = findSheetProducts(this.productService, ...books, this.excelMapping, this.refusal, (one) =>
      this.unitsOf(one),
    );
    const rows = found.pipe(
      filter(tellMissing),
      switchMap((found) => this.rowsOfSheet(found)),
    );
    this.run(rows, (rows) => this.replaceRows(rows));
  }
}
