/*
 * Turns the stock-tracked lines of one invoice into a receipt in which each line names its own
 * warehouse, and sends it in a single request. The inputs fill `receipt` once at the start, the
 * grid edits its lines in place, and `saveClick` sends them. `receipts` is the state that all else
 * looks at: while it is null the lines can be edited and saved, and once the server has answered
 * they are fixed and can be printed or exported. Stock is read only when goods leave, as an
 * incoming invoice can't ask for too much.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { InvoiceItemQuantityHintFragmentComponent } from '@app/invoices/lines/invoice-item-quantity-hint-fragment.component';
import { WarehouseReceiptPrintSettingComponent } from '@app/printing/options/warehouse-receipt-print-setting.component';
import { refuseScans } from '@app/products/barcode/barcode.service';
import type { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { deliver } from '@core/deliver';
import { isUnanswered } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { QuickWarehouseReceipt, QuickWarehouseReceiptItem } from '@core/models/quick-warehouse-receipt';
import type { Warehouse } from '@core/models/warehouse';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { marked } from '@core/random-id';
import { runRequest } from '@core/run-request';
import { explainRefusal } from '@core/server-message-translator';
import { UiHelperService } from '@core/ui-helper.service';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { clearErrors, notifySuccess } from '@kit/layers/notify';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { finalize, tap } from 'rxjs';
import { productColumn, quantityColumn } from '../columns';
import { WarehouseStocks } from '../inventory/warehouse-stocks';
import { WarehouseLineListViewComponent } from '../line-list-view.component';
import { WarehouseReceiptFieldsComponent } from '../receipt/receipt-fields.component';
import { sheetName } from '../receipt/receipt-kind';
import { defaultWarehouse } from '../warehouse/default-warehouse';
import { WarehouseSelectComponent } from '../warehouse/warehouse-select.component';

type Line = QuickWarehouseReceiptItem;
/**
 * Builds a real instance rather than a plain object, so that class members such as `isValid` are
 * there. The copy is shallow: product and warehouse are shared with the source. Without values it
 * gives a blank line.
 */
const lineOf = (values?: Partial<Line>): Line => Object.assign(new QuickWarehouseReceiptItem(), values);

/** A popup that moves all goods of an approved invoice in one step. It is open for as long as it exists. */
@Component({
  selector: 'app-quick-warehouse-receipt',
  imports: [
    AdaptiveEditableGridComponent,
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    FieldsComponent,
    InvoiceItemQuantityHintFragmentComponent,
    NumericEditableGridCellComponent,
    TextBoxComponent,
    ValidationGroupDirective,
    WarehouseLineListViewComponent,
    WarehouseReceiptFieldsComponent,
    WarehouseReceiptPrintSettingComponent,
    WarehouseSelectComponent,
  ],
  providers: [WarehouseStocks],
  templateUrl: './quick-warehouse-receipt.component.html',
  styles: `
    .sheet {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    .body {
      flex: 1;
      overflow: auto;
    }
    app-adaptive-editable-grid {
      border-top: 1px solid var(--lg-line-2);
    }
    .short {
      color: var(--lg-red);
    }
  `,
})
export class QuickWarehouseReceiptComponent implements OnInit {
  /** The invoice with its lines. */
  @Input({ required: true }) invoice!: Invoice;
  /**
   * Decides the direction of the goods through `invoiceKinds`, and with it the title in the notes
   * and whether stock is read.
   */
  @Input({ required: true }) invoiceType!: InvoiceType;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Output() readonly closeClick = new EventEmitter<void>();
  /**
   * Tells that the goods may have moved, or the invoice may have been corrected meanwhile: a save has ended, or the first
   * warehouse was made, which takes in all that the year had before. It says whether there are receipts to show, or may be once the
   * same is sent again.
   */
  @Output() readonly tried = new EventEmitter<boolean>();

  /**
   * Undefined until the view has been rendered, which is why the calls use `?.`: the stock may
   * arrive before the grid does.
   */
  @ViewChild(AdaptiveEditableGridComponent) private readonly grid?: AdaptiveEditableGridComponent<Line>;
  protected readonly receipt = marked(new QuickWarehouseReceipt());
  /** The receipts that the server has made; null before the save. */
  protected receipts: WarehouseReceipt[] | null = null;
  /**
   * Built while `receipts` is still null, so the columns begin editable. They don't follow
   * `receipts` by themselves; `saveClick` has to build them anew.
   */
  protected columns = this.createColumns();
  protected loading = false;
  protected collapsed = false;
  protected printTarget: 'print' | 'pdf' = 'print';
  protected printPopupVisible = false;
  protected readonly rights = Permission;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /**
   * Starts as true, so that a choice made before the list of warehouses has come isn't taken for
   * the making of the first one.
   */
  private hasWarehouses = true;
  private readonly stocks = inject(WarehouseStocks);
  private readonly service = inject(WarehouseReceiptService);
  private readonly exportService = inject(ExportService);
  private readonly http = inject(HttpService);
  private readonly tracker = new UnsavedChangesTracker();
  private readonly busy = (on: boolean) => (this.loading = on);

  constructor() {
    refuseScans();
  }

  /**
   * Runs here and not in the constructor because the inputs aren't set before. The lines must be
   * in `receipt` before the snapshot is taken and before the stock is read, since both work on
   * them.
   */
  ngOnInit(): void {
    const { invoice, receipt, financialYear: year } = this;
    const title = translator().translate(this.isReceiving ? 'Warehouse-Input-Receipt' : 'Warehouse-Output-Receipt');
    // Keeps the date within the financial year, comparing milliseconds. In a year from day 1 to
    // day 365, day 400 becomes 365, day -10 becomes 1, and day 200 stays.
    receipt.dateTime = new Date(Math.max(+year.startDate, Math.min(+receipt.dateTime, +year.endDate)));
    receipt.notes = `${title} - ${invoice.displayName(this.invoiceType)}`;
    receipt.invoice = invoice;
    receipt.project = invoice.project;
    // Lines without a product, or whose product doesn't track its quantity, are left out. Mind the
    // names: the line's `quantity` is the invoice's `mainQuantity`, while the invoice's own
    // `quantity` goes into `counted`, which the grid shows beside the unit.
    receipt.items = (invoice.items ?? [])
      .filter(({ product }) => product?.shouldTrackQuantity)
      .map(({ product, mainQuantity, unit, quantity }) =>
        lineOf({ product, quantity: mainQuantity, unit, counted: quantity }),
      );
    // Taken after the filling, so that the proposed date, notes and lines belong to the starting
    // state and not to the user's changes.
    this.tracker.resetSnapshot(receipt);
    if (this.isReceiving) return;
    this.stocks.read(this.businessUser, this.financialYear, receipt.items, () => this.grid?.refresh());
  }

  protected get isReceiving(): boolean {
    return !invoiceKinds[this.invoiceType].goodsLeave;
  }

  /**
   * The check of the length is needed because `every` is true for an empty list, and an invoice
   * without tracked goods would otherwise count as valid.
   */
  protected get isReceiptValid(): boolean {
    return this.receipt.items.length > 0 && this.receipt.items.every((line) => line.isValid);
  }

  /** The warehouse of all lines; null while they name different ones. */
  protected get commonWarehouse(): Warehouse | null {
    const [first, ...others] = this.receipt.items.map(({ warehouse }) => warehouse);
    // Compares ids, not objects. Lines with the ids 4, 4, 4 give warehouse 4, and 4, 7 give null.
    // A single line gives its own warehouse; no lines, or lines that all lack one, give null.
    return others.every((other) => other?.id === first?.id) ? (first ?? null) : null;
  }

  protected may(right: Permission): boolean {
    return this.businessUser.hasPermission(right);
  }

  /**
   * After the save no line is marked any more, because the goods that it speaks of have already
   * moved.
   */
  protected isShort(line: Line): boolean {
    return !this.receipts && this.stocks.isShort(line, this.receipt.items);
  }

  /**
   * Overwrites the warehouse of every line, also one that was picked for a single line. Null is
   * ignored, so emptying the common field leaves the lines as they are.
   */
  protected setWarehouse(warehouse: Warehouse | null): void {
    if (!warehouse) return;
    for (const line of this.receipt.items) line.warehouse = warehouse;
    this.grid?.refresh();
  }

  /** Lets the host look for the goods after the first warehouse was made, for all or in a line. */
  protected warehouseChosen(): void {
    // False, because making a warehouse yields no receipts to show. The flag is set right after,
    // so that further choices don't emit again.
    if (!this.hasWarehouses) this.tried.emit(false);
    this.hasWarehouses = true;
  }

  protected selectDefaultWarehouse(warehouses?: Warehouse[]): void {
    // Only a list that is really empty means that there is no warehouse. An undefined list counts
    // as having some, so that it doesn't lead to a false alarm in `warehouseChosen`.
    this.hasWarehouses = warehouses?.length !== 0;
    this.tracker.preset(() => this.setWarehouse(defaultWarehouse(this.businessUser, warehouses)));
  }

  /** A phone edits a copy of the line. */
  protected addNewRow(request: GridEditRequest<Line>): void {
    request.params = lineOf(request.oldParams);
    request.handled = !this.receipts;
  }

  protected saveClick(): void {
    // Comes before the check, so that a value still open in a cell can count as part of its line.
    void this.grid?.grid?.saveEditData();
    // A second click during the request, or after receipts have been made, must not move the goods
    // twice.
    if (this.loading || this.receipts || !this.isReceiptValid) return;
    clearErrors();
    const sent = { ...this.receipt.toIdObject(), asksFirst: true };
    const request = this.service.quick(this.businessUser.business, this.financialYear, sent);
    // Tells a request without an answer from a refused one: the server may have carried it out all
    // the same.
    let isLost = false;
    const told = request.handleError(explainRefusal(this.http)).pipe(
      tap({ error: (failure) => (isLost = isUnanswered(failure)) }),
      finalize(() => this.tried.emit(isLost || !!this.receipts)),
    );
    runRequest(this.tracker.follow(told), this.busy, (receipts) => {
      this.receipts = receipts;
      // `allowEditing` was fixed when the columns were made, so only new ones lock the cells.
      this.columns = this.createColumns();
      this.tracker.resetSnapshot();
      notifySuccess('Warehouse-Receipt-Saved', 2000);
    });
  }

  protected print(pdf: boolean): void {
    this.printTarget = pdf ? 'pdf' : 'print';
    this.printPopupVisible = true;
  }

  /**
   * May be called only after a save, as it counts on `receipts`. Each receipt is a request and a
   * file of its own; number 12 with the notes "North" gives "12 - North.xlsx".
   */
  protected excel(): void {
    for (const { id, number, notes } of this.receipts!) {
      const request = this.exportService.warehouseReceiptSingle(this.businessUser.business, this.financialYear, { id });
      deliver(request, { name: sheetName({ number, notes }), loading: this.busy });
    }
  }

  /**
   * The host is told to close only when the tracker calls back, so unsaved changes can hold the
   * popup open.
   */
  protected close(): void {
    this.tracker.requestLeave(() => this.closeClick.emit());
  }

  private createColumns(): EditableColumn[] {
    const allowEditing = !this.receipts;
    return [
      productColumn(),
      { dataField: 'unit', caption: 'Unit', width: 80 },
      // The editor of this column only reads, and tells what is in stock.
      quantityColumn('counted', 'Quantity', { allowEditing, cellTemplate: 'cellTemplate1' }),
      {
        dataField: 'warehouse',
        caption: 'Warehouse',
        width: 200,
        allowEditing,
        // The field holds the whole warehouse, so the cell needs its name; a line without a
        // warehouse shows nothing.
        calculateDisplayValue: ({ warehouse }) => warehouse?.displayName,
      },
      { dataField: 'notes', caption: 'Note', width: 200, allowEditing },
      { dataField: 'reference', caption: 'Reference', width: 100, allowEditing },
    ];
  }
}
