import { Component, inject } from '@angular/core';
import { BarcodeEntryComponent } from '@app/invoices/entry/barcode-entry.component';
import { BarcodeLookup, type Scan } from '@app/invoices/entry/barcode-lookup';
import { CategoryProductSelectComponent } from '@app/invoices/entry/category-product-select.component';
import { ImportExcelButtonComponent } from '@app/invoices/entry/import-excel-button.component';
import {
  SerialNumberPopupFragmentComponent,
  stockKey,
} from '@app/invoices/entry/serial-number-popup-fragment.component';
import { type SheetProducts, tellRows } from '@app/invoices/entry/sheet-products';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { CalcCogsFragmentComponent } from '@app/products/cogs/calc-cogs-fragment.component';
import { CategoryType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { partsOf, touchedParts } from '@common/stock-count';
import { toWireDate } from '@common/wire-date';
import { PrintService } from '@core/api/print.service';
import { StockTakingService } from '@core/api/stock-taking.service';
import { environment } from '@core/environment';
import { type HttpFailure, isUnanswered } from '@core/http-request';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Product } from '@core/models/product';
import { StockTaking, StockTakingItem as Line } from '@core/models/stock-taking';
import type { Warehouse } from '@core/models/warehouse';
import { PageUrl } from '@core/page-url';
import { fetchInTurn } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { clearErrors, notifySuccess, notifyWarning } from '@kit/layers/notify';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { FieldsComponent } from '@shared/records/fields.component';
import type { RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { catchError, forkJoin, map, type Observable, of, switchMap, tap, throwError } from 'rxjs';
import { GoodsEditor } from '../goods-editor';
import { WarehouseLineListViewComponent } from '../line-list-view.component';
import { StartPanelComponent } from '../start-panel.component';
import { defaultWarehouse } from '../warehouse/default-warehouse';
import { WarehouseSelectComponent } from '../warehouse/warehouse-select.component';
import { countColumns } from './count-columns';
import * as lines from './count-lines';
import { StockTakingStatusComponent } from './stock-taking-status.component';

/** The count of one warehouse. All that is counted stays on the device until it is saved or finished. */
@Component({
  selector: 'app-stock-taking-fragment',
  imports: [
    AdaptiveEditableGridComponent,
    BarcodeEntryComponent,
    ButtonComponent,
    CalcCogsFragmentComponent,
    CardLinkComponent,
    CategoryProductSelectComponent,
    DateBoxComponent,
    FieldsComponent,
    IconComponent,
    ImportExcelButtonComponent,
    LocalNumberPipe,
    MenuButtonComponent,
    NumericEditableGridCellComponent,
    ProjectSelectComponent,
    RecordFrameComponent,
    SerialNumberPopupFragmentComponent,
    StartPanelComponent,
    StockTakingStatusComponent,
    TextBoxComponent,
    TranslatePipe,
    WarehouseLineListViewComponent,
    WarehouseSelectComponent,
  ],
  templateUrl: './stock-taking-fragment.component.html',
  styleUrl: '../warehouse.scss',
  styles: `
    app-stock-taking-status {
      align-self: end;
      height: var(--lg-control);
    }
    .difference {
      --lg-icon: 14px;
      display: inline-flex;
      align-items: center;
      font-weight: 600;
    }
    .difference:not(.cl-red) {
      color: var(--lg-green);
    }
    /* On phones the tools stand in one row above the lines, of which there are many. */
    :host-context(.app-mobile) .tools {
      flex-wrap: nowrap;
      overflow-x: auto;
      background: var(--lg-page);
      > * {
        flex: none;
      }
    }
    :host-context(.app-mobile) app-adaptive-editable-grid {
      order: 1;
    }
  `,
})
export class StockTakingFragmentComponent extends GoodsEditor<StockTaking, Line> {
  /** The warehouse that is chosen for a new count. */
  protected warehouse: Warehouse | null = null;
  protected focusedLine: Line | null = null;
  protected showSelectFromCategory = false;
  protected showCogs = false;
  /** The lines that nobody has counted, and of which nothing is there once the count is booked. */
  private gone: Line[] = [];
  /** The line whose missing serial numbers are asked for. */
  protected numbered: Line | null = null;
  protected readonly inPhoneShell = environment.phoneShell;
  protected readonly money = Utils.getGridCurrencyFormat(this.business);
  protected readonly counts = lines.counts;
  protected readonly excelMapping = lines.countMapping();
  protected readonly exportLines = lines.exportLines;
  protected readonly latestCount = lines.latestCount;
  protected readonly pricedQuantity = lines.pricedQuantity;
  protected readonly lookup = new BarcodeLookup((barcode) =>
    this.productService.findByBarCode(...this.books, { barcode }),
  );
  protected readonly deleteCommands: MenuItem[] = lines.deleteRules.map(([text, goes]) => ({
    text,
    action: () => this.deleteLines(this.data.filter(goes)),
  }));
  protected readonly costCommands: MenuItem[] = [
    { text: 'All-Rows', action: () => this.priceAtCost([...this.data]) },
    { text: 'No-Unit-Price', action: () => this.priceAtCost(this.data.filter((line) => line.unitPrice <= 0)) },
    { text: 'Selected-Rows', visible: !this.mobile, action: () => this.priceAtCost(this.grid!.grid!.selectedRows()) },
    { text: 'Cost-Of-Current-Row', visible: !this.mobile, action: () => this.openCalculator() },
  ];
  private readonly category = categoryColumn([CategoryType.Product], 'product.');
  /** Products that were picked one after the other; their stock is asked for together. */
  private picked: Product[] = [];
  /** The last day that the count had: its date may be emptied before another one is typed. */
  private lastDay!: Date;
  /** The count's parts as they were read, and as they went with saves that got no answer since. */
  private known: Map<number, string>[] = [];
  private sent = new Map<number, string>();
  private readonly service = inject(StockTakingService);
  private readonly sessionService = inject(SessionService);
  private readonly printService = inject(PrintService);

  protected describe(): RecordEditorConfig<StockTaking> {
    return {
      title: 'Stock-Taking',
      historyType: 'StockTaking',
      archiveType: 'StockTaking',
      notePrefix: 'stock-taking-',
      viewPermission: Permission.StockTaking_View,
      savePermission: Permission.StockTaking_Save,
      printPermission: Permission.StockTaking_Print,
      listUrl: PageUrl.StockTakings,
      saved: 'Save-Successful',
      create: () => new StockTaking(),
      load: (id) => this.service.get(...this.books, id),
      save: (count) => this.service.save(...this.books, this.toSent(count)),
      print: ({ id, number }) => ({
        request: this.printService.stockTaking(...this.books, { id }),
        name: `${number}.pdf`,
      }),
    };
  }

  protected get allowModify(): boolean {
    return this.maySave && !this.record.finished;
  }

  override get showSave(): boolean {
    return super.showSave && this.allowModify;
  }

  /** A count is stored before anybody has chosen a project. */
  protected override takesDefaultProject(): boolean {
    return this.businessUser.mustChooseProject && this.allowModify && !this.record.project;
  }

  protected override initUI(): void {
    this.data = this.record.items ??= [];
    this.lastDay = this.record.dateTime;
    this.known = [this.parts(this.record)];
    this.focusedLine = this.barcodeUiItem = null;
    this.columns = countColumns(this.businessUser, this.category, this.allowModify);
    this.showBarcode = false;
  }

  /** An open count goes on with the lines on the screen, so that the page and the cursor stay where they are. */
  protected override afterSave(): void {
    if (this.record.finished) return this.initUI();
    this.known = [this.parts(this.record)];
    this.takeOver(this.record);
    this.record.items = this.data;
  }

  /** Shows what others have counted, beside the lines that were changed here. */
  private takeOver(stored: StockTaking, own: object = {}): void {
    const differing = touchedParts([this.parts(stored)], this.parts({ ...stored, items: this.data }));
    const differs = Object.keys(differing).some((id) => !(id in own));
    if (!differs) return;
    const rows = lines.withOthers(this.data, stored.items!, own);
    const grid = this.grid?.grid;
    // Found anew, the rows of a filter would move away under the cursor.
    if (!grid || rows.length !== this.data.length || rows.some((row, place) => row !== this.data[place]))
      return this.replaceRows(rows);
    grid.redraw();
    grid.valuesChanged();
  }

  /** Reads what others have counted meanwhile. A failure is told by the call that follows. */
  private renewed(): Observable<unknown> {
    const stored = this.service.get(...this.books, this.id).handleError(() => of(null));
    return stored.asObservable().pipe(tap((count: StockTaking | null) => count && this.renewLines(count)));
  }

  /** Takes over what others have counted since the lines were read, as if it had been read with them. */
  private renewLines(stored: StockTaking): void {
    const own = this.touched();
    this.preset(() => this.takeOver(stored, own));
    const isOwn = ([id]: [number, string]) => id in own;
    const others = [...this.parts(this.record)].filter((part) => !isOwn(part));
    this.known = this.known.map((known) => new Map([...others, ...[...known].filter(isOwn)]));
  }

  /** The count with the parts that were changed here: others may count the rest of it at the same time. */
  private toSent(count: StockTaking) {
    this.sent = this.parts(count);
    return { ...count.toIdObject(), touched: touchedParts(this.known, this.sent) };
  }

  protected override keepTyped(failure: HttpFailure): void {
    super.keepTyped(failure);
    if (isUnanswered(failure)) this.known.push(this.sent);
    if (failure.error === 'Stock-Taking-Is-Finished') this.goOnCounting();
  }

  /** Reopens a count that was finished meanwhile. What was counted here stays, beside what others have counted. */
  private goOnCounting(): void {
    const own = this.touched();
    const { data } = this;
    // The count is read first: who knows that somebody has finished it isn't asked about that once more.
    const stored = this.service.get(...this.books, this.id).asObservable();
    const reopened = stored.pipe(switchMap(() => this.service.start(...this.books, this.id)));
    this.ask('Start-Over', 'Stock-Taking-Start-Are-You-Sure', () =>
      this.run(reopened, (count) => {
        clearErrors(); // They say that the count is finished.
        this.open(count);
        this.replaceRows(lines.withOthers(data, this.data, own));
      }),
    );
  }

  /** Goes on with what was counted in a new count of the warehouse. */
  protected override becomeNew(): void {
    const begun = this.service.create(...this.books, this.record.warehouse!.id);
    // The save that was refused has to end first.
    queueMicrotask(() =>
      this.run(begun, ({ id, number }) => {
        this.take(Object.assign(this.record, { id, number }));
        this.known = [new Map()];
        this.renewAddress();
      }),
    );
  }

  /** The parts that were changed here since they were read. */
  private touched() {
    return touchedParts(this.known, this.parts(this.record));
  }

  private parts(count: Omit<StockTaking, 'toIdObject' | 'displayName'>) {
    return partsOf({ ...count, dateTime: toWireDate(count.dateTime) });
  }

  protected override choices(): MenuItem[] {
    return [
      { text: 'Save', icon: 'save', action: () => this.save() },
      { text: 'Stock-Taking-Finish', icon: 'check', tone: 'success', action: () => this.finish() },
    ];
  }

  /** Asks what becomes of the lines that lack a count, also of those that others have counted meanwhile, and finishes. */
  private finish(): void {
    this.run(this.renewed(), () => {
      this.choose('Stock-Taking-Finish', 'Take-Last-Counts-Are-You-Sure', lines.withoutFinal(this.data), (open) => {
        open.forEach(lines.takeLastCount);
        this.grid?.refresh();
        // What is missing altogether nobody could scan. Who says yes to all questions loses no stock.
        const notSeen = lines.notSeen(this.data);
        this.choose('Stock-Taking-Finish', 'Uncounted-Lines-Stay', notSeen, (stay) => {
          this.gone = notSeen.filter((line) => !stay.includes(line));
          this.bookCount();
        });
      });
    });
  }

  /** Goes on with some lines if there are any and the user says yes to the question about them, and with none on a no. */
  private choose(title: MessageKey, text: MessageKey, some: Line[], goOn: (chosen: Line[]) => void): void {
    if (!some.length) return goOn([]);
    const names = some.map(({ product }) => product!.name);
    this.messageBox.show({
      title,
      text,
      textParams: [translator().listed(names, 5)],
      type: 3,
      onYes: () => goOn(some),
      onNo: () => goOn([]),
    });
  }

  /**
   * Lets the server book what was found. It may want to know which pieces of a line are missing, once its question is
   * answered.
   */
  protected bookCount(asksFirst = true): void {
    this.numbered = null;
    const askNumbers = (failure: HttpFailure) => {
      const [, row] = /^\w+-(\d+)-(?:Name|Too-Many)-Serial-Numbers$/.exec(failure.error) ?? [];
      // The numbers that were read before may have been sold since.
      this.sessionService.resetCache();
      if (row) this.nameMissing(this.data[Number(row)]);
      return throwError(() => failure);
    };
    this.submit((count) => {
      const sent = this.toSent(lines.withoutGone(count, this.gone));
      return this.service.finish(...this.books, { ...sent, asksFirst }).pipe(catchError(askNumbers));
    });
  }

  /** Asks for the numbers of a line's missing pieces. One that was sold meanwhile is none of them any more. */
  private nameMissing(line: Line): void {
    const asked = { productId: line.product!.id };
    this.productService.getAvailableSerialNumbers(...this.books, asked).subscribe((inStock) => {
      this.sessionService.getCache()[stockKey(line.product)] = inStock; // The popup offers them.
      line.serialNumbers = line.serialNumbers.filter((serial) => inStock.includes(serial));
      this.numbered = line;
    });
  }

  protected selectWarehouse(warehouses?: Warehouse[]): void {
    this.warehouse ??= defaultWarehouse(this.businessUser, warehouses);
  }

  protected newOkClick(): void {
    this.run(this.service.create(...this.books, this.warehouse!.id), (count) => this.created(count));
  }

  protected startOver(): void {
    this.ask('Start-Over', 'Stock-Taking-Start-Are-You-Sure', () =>
      this.run(this.service.start(...this.books, this.id), (count) => {
        this.open(count);
        notifySuccess('Stock-Taking-Started', 2000);
      }),
    );
  }

  protected updateInitialQuantity(): void {
    const now = this.renewed().pipe(switchMap(() => this.held(this.products)));
    this.ask('Update-Initial-Quantity', 'Update-Initial-Quantity-Are-You-Sure', () =>
      this.run(now, (held) => {
        const update = (some: Line[]) => {
          for (const line of some) line.initialQuantity = held.get(line.product!.id) ?? line.initialQuantity;
          this.grid?.refresh();
        };
        const moved = lines.movedSince(this.data, held);
        update(this.data.filter((line) => !moved.includes(line)));
        // Only who has counted knows whether it was so by then.
        this.choose('Update-Initial-Quantity', 'Moved-Before-Counted', moved, update);
      }),
    );
  }

  /**
   * What was expected on the old day is expected as it was on the new one; what was typed stays. A later date is that of
   * a count which went on until then.
   */
  protected dateChanged(day: Date | null): void {
    this.record.dateTime = day!;
    if (!day) return;
    const before = this.lastDay;
    this.lastDay = day;
    const onDays = () => forkJoin([this.held(this.products, before), this.held(this.products)]);
    fetchInTurn(this.renewed().pipe(switchMap(onDays)), ([old, held]) => {
      lines.followDay(day > before ? lines.unsettled(this.data) : this.data, old, held);
      this.grid?.refresh();
    });
  }

  protected addProduct(product: Product): void {
    if (!product.shouldTrackQuantity || this.picked.push(product) > 1) return;
    queueMicrotask(() => {
      const picked = this.picked.splice(0);
      fetchInTurn(this.held(picked), (held) => {
        const missing = picked.filter(({ id }) => !this.lineOf(id));
        this.replaceRows([...this.data, ...missing.map((one) => lines.newLine(one, held))]);
      });
    });
  }

  /** A phone edits a copy of the line. */
  protected editRequest(request: GridEditRequest<Line>): void {
    request.params = new Line(request.oldParams);
    request.handled = this.allowModify;
  }

  protected readonly productScanned = ({ product }: Scan): void => {
    if (!product.shouldTrackQuantity)
      return notifyWarning(translator().translate('Product-Has-No-Stock', product.name));
    const stock: Observable<lines.Held> = this.lineOf(product.id) ? of(new Map()) : this.held([product]);
    const count = (held: lines.Held) => {
      this.barcodeUiItem = lines.countPiece(this.data, product, held);
      this.grid?.refresh(this.barcodeUiItem);
    };
    // The next piece is scanned before the answer has come.
    fetchInTurn(stock, count, { leadsOn: false });
  };

  protected rowsOfSheet({ lines: found, leftOut }: SheetProducts): Observable<Line[]> {
    const { currency } = this.business;
    if (lines.lacksCounts(found)) notifyWarning('Sheet-Without-Counts', 60_000);
    const unread = leftOut.flatMap(({ products }) => products.map(({ id }) => id));
    return this.held(found.map(({ product }) => product)).pipe(
      map((held) => lines.importedLines(found, held, currency, this.data, unread)),
      tap((rows) => {
        const names = lines.recounted(this.data, rows).map(({ product }) => product!.displayName);
        tellRows('Sheet-Counts-Replaced', names);
      }),
    );
  }

  /** What somebody has counted goes only if the user agrees. */
  private deleteLines(some: Line[]): void {
    const counted = some.filter(lines.isCounted);
    this.choose('Delete-Rows', 'Counted-Lines-Go', counted, (agreed) => {
      const gone = new Set(agreed.length ? some : some.filter((line) => !counted.includes(line)));
      this.replaceRows(this.data.filter((line) => !gone.has(line)));
    });
  }

  private get products(): Product[] {
    return this.data.map(({ product }) => product!);
  }

  private lineOf(productId: number): Line | undefined {
    return this.data.find(({ product }) => product!.id === productId);
  }

  /** What the warehouse held on the count's day, or on another. */
  private held(products: Product[], dateTime = this.record.dateTime): Observable<lines.Held> {
    const productIds = products.map(({ id }) => id);
    return this.service
      .getInitialQuantity(...this.books, { warehouseId: this.record.warehouse!.id, productIds, dateTime })
      .asObservable()
      .pipe(map((stock) => new Map(stock.map(({ productId, quantity }) => [productId, quantity]))));
  }

  private priceAtCost(priced: Line[]): void {
    if (!priced.length) return;
    const asked = {
      idList: priced.map(({ product }) => product!.id),
      quantityList: priced.map(lines.pricedQuantity),
    };
    fetchInTurn(this.productService.getCogsResult(...this.books, asked), (results) => {
      lines.priceAtCost(priced, results, this.business.currency);
      this.grid?.refresh();
    });
  }

  private openCalculator(): void {
    this.showCogs = this.data.includes(this.focusedLine!);
    if (!this.showCogs) notifyWarning('First-Select-Row', 2000);
  }

  private ask(title: Message, text: Message, onYes: () => void): void {
    this.messageBox.show({ title, text, type: 2, onYes });
  }

  private get books() {
    return [this.business, this.financialYear] as const;
  }
}
