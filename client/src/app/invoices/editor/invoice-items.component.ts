/*
 * Brings goods into an invoice's lines from scans, serial numbers and Excel sheets, and reprices
 * lines at cost. The lines belong to the form and the grid draws them, so most changes go through
 * one helper that alters the lines first and refreshes the grid after. Server calls whose answers
 * change the lines take one of two ways: the import reports loading to the parent, while serial
 * numbers and cost prices are fetched without it. The inputs aren't set yet when the fields and
 * the constructor run, so whatever is built there gets functions that read them later. One field
 * names the open popup, so there is at most one.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  DestroyRef,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ExcelMapping } from '@app/printing/excel-mapping';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import { CalcCogsFragmentComponent } from '@app/products/cogs/calc-cogs-fragment.component';
import { InvoiceType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { amountInWords } from '@common/localization/words';
import { InvoiceService } from '@core/api/invoice.service';
import { ProductService } from '@core/api/product.service';
import { askAgain } from '@core/ask-again';
import { environment } from '@core/environment';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { type HttpFailure, isUnanswered } from '@core/http-request';
import { fetchInTurn, runRequest } from '@core/run-request';
import { beforeSaves } from '@core/saving';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifyWarning } from '@kit/layers/notify';
import { catchError, EMPTY, map, type Observable, type Subscription, switchMap, takeUntil, throwError } from 'rxjs';
import { BarcodeEntryComponent } from '../entry/barcode-entry.component';
import { BarcodeLookup, type Scan } from '../entry/barcode-lookup';
import { hearGoods } from '../entry/hear-goods';
import { LostScans } from '../entry/lost-scans';
import { CategoryProductSelectComponent } from '../entry/category-product-select.component';
import { type ExcelExportRequest, ImportExcelButtonComponent } from '../entry/import-excel-button.component';
import {
  agreedTo,
  findSheetProducts,
  type SheetLine,
  type SheetRow,
  tellMissing,
  tellReplaced,
  tellRows,
} from '../entry/sheet-products';
import { ChargedLines, type SourceReader } from '../lines/charged-lines';
import type { InvoiceItemRow } from '../lines/invoice-item-row';
import { compareSums, exportLines, importLines, invoiceMapping, roundedRows } from '../lines/invoice-sheet';
import { InvoiceTotalsComponent } from '../lines/invoice-totals.component';
import { FormPopupComponent } from '../popups/form-popup.component';
import { InvoicePopupsComponent } from '../popups/invoice-popups.component';
import { focusLeaves } from './focus-leaves';
import type { InvoiceForm } from './invoice-form';
import { InvoiceGridComponent } from './invoice-grid.component';
import { PriceListButtonComponent } from './price-list-button.component';

type Popup = 'barcode' | 'serial' | 'category' | 'cogs';

/** The part below the head of an invoice: its lines, the tools beside them with their popups, and the totals. */
@Component({
  selector: 'app-invoice-items',
  imports: [
    BarcodeEntryComponent,
    ButtonComponent,
    CalcCogsFragmentComponent,
    CategoryProductSelectComponent,
    FormPopupComponent,
    ImportExcelButtonComponent,
    InvoiceGridComponent,
    InvoicePopupsComponent,
    InvoiceTotalsComponent,
    LocalDigitsPipe,
    MenuButtonComponent,
    NgTemplateOutlet,
    PriceListButtonComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  host: { '[class.phone]': 'mobile', '[style.--figures]': 'figures' },
  templateUrl: './invoice-items.component.html',
  styleUrl: './invoice-items.component.scss',
})
export class InvoiceItemsComponent implements DoCheck, OnInit {
  @Input({ required: true }) form!: InvoiceForm;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() set barcodeTemplates(templates: string[]) {
    // Angular sets inputs after the field initialisers have run, so the lookup exists here
    // although it is declared further down.
    this.lookup.templates = templates;
  }
  @Input({ required: true }) readSource!: SourceReader;
  @Input() readOnly = false;
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();

  @ViewChild(InvoiceGridComponent, { static: true }) readonly grid!: InvoiceGridComponent;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly inPhoneShell = environment.phoneShell;
  protected popup: Popup | null = null;
  /** The typed serial number, which stays for the next opening. */
  protected serialNumber = '';
  /** The line that the last scan has reached. */
  protected barcodeUiItem: InvoiceItemRow | null = null;
  protected selectedInvoiceItem: InvoiceItemRow | null = null;
  /**
   * Made in ngOnInit, since it depends on the kind of the form, which the constructor can't read
   * yet.
   */
  protected excelMapping!: ExcelMapping;
  private serialScanner?: Subscription;
  /**
   * Gets the serial numbers whose lookup went unanswered, and is told when one is found after all.
   */
  private readonly lostSerials = new LostScans();
  private readonly barcodeService = inject(BarcodeService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly invoices = inject(InvoiceService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly productService = inject(ProductService);

  /**
   * Both functions read the books at the time of the call, so a lookup made once goes on with the
   * current business and year.
   */
  readonly lookup = new BarcodeLookup(
    (barcode) => this.productService.findByBarCode(...this.books, { barcode }),
    (code) => this.productService.findByCode(...this.books, code),
  );
  private readonly charged = new ChargedLines(
    ({ id, contact, reference }, idList) => {
      // Needs an invoice with a contact, whose id is read unchecked.
      const asked = { id, contactId: contact!.id, reference, idList };
      const charged = this.invoices.getChargedLines(...this.books, this.form.kind.type, asked);
      // A server that can't tell lets goods come back at what they cost now.
      const untold = (failure: unknown) => (isUnanswered(failure) ? throwError(() => failure) : EMPTY);
      // The order counts: askAgain sees the raw failure, and only what it lets through is sorted
      // by catchError. An unanswered call stays a failure, while a refused one ends without a
      // value.
      return beforeSaves(charged.pipe(askAgain(), catchError(untold)));
    },
    (charge) => beforeSaves(this.readSource(charge)),
  );
  /**
   * The lines are read when a command is clicked, not when the menu is built, so lines added since
   * are included. The second command also takes prices below zero.
   */
  protected readonly costCommands: MenuItem[] = [
    { text: 'All-Rows', action: () => this.priceAtCost(this.lines.filled) },
    { text: 'No-Unit-Price', action: () => this.priceAtCost(this.lines.filled.filter((row) => row.unitPrice <= 0)) },
    { text: 'Selected-Row', action: () => this.showCogs() },
  ];

  constructor() {
    // Functions are handed over instead of values because readOnly isn't set yet here and may
    // change later.
    hearGoods({
      takes: () => !this.readOnly,
      lookup: () => this.lookup,
      open: () => this.startBarcode(),
      scanned: (scan) => this.productScanned(scan),
    });
  }

  ngOnInit(): void {
    this.excelMapping = invoiceMapping(this.form.kind.type);
  }

  ngDoCheck(): void {
    // Angular calls this at every check, so changes to the lines are followed without an event
    // that tells of them. Kinds without a returnOf and read-only invoices are left alone.
    if (this.form.kind.returnOf !== null && !this.readOnly) this.charged.follow(this.lines, () => this.grid.refresh());
  }

  protected get lines() {
    return this.form.lines;
  }

  /** The length of the longest amount: on phones the lines and the totals share one column. */
  protected get figures(): number {
    // The larger of the two is measured as formatted text, and its length reaches the styles as
    // --figures. With an amount of 950 and a total of 1200, it is the text of 1200 that counts.
    const { amount, total } = this.lines.totals;
    return translator().formatCurrency(Math.max(amount, total), { currency: this.form.invoice.currency }).length;
  }

  protected get totalInWords(): string {
    return amountInWords(translator(), this.lines.totals.total, this.form.invoice.currency);
  }

  protected get showSerial(): boolean {
    return this.form.kind.type === InvoiceType.Sales && this.form.setting.enableSerialNumber;
  }

  /** The name of a tool on the desktop; on phones it is an icon with the name as its hint. */
  protected words(name: MessageKey): Message {
    return this.mobile ? '' : name;
  }

  protected hint(name: MessageKey): Message {
    return this.mobile ? name : '';
  }

  /** Closes the popup. The changes that it has made in place count from now on. */
  protected done(): void {
    this.popup = null;
    this.lines.calcTotals();
  }

  protected toggleTax(): void {
    this.change(() => this.lines.toggleTax());
  }

  protected startBarcode(): void {
    // The popup begins without a line. Setting the quantity and removing both need one, so they
    // may be called only after a scan has reached a line.
    this.barcodeUiItem = null;
    this.popup = 'barcode';
  }

  protected readonly productScanned = (scan: Scan): void => {
    // The warning comes before the scan goes into the lines, so it is given on the lines as they
    // were. The line that took the scan is then brought into sight.
    this.form.warnOfProduct(scan);
    this.barcodeUiItem = this.lines.productScanned(scan);
    this.grid.refresh(this.barcodeUiItem);
  };

  protected setScannedQuantity(quantity: number): void {
    // The typed quantity replaces what the scans have counted and isn't added to it.
    this.barcodeUiItem!.quantity = quantity;
    this.lines.calcTotals();
  }

  protected removeScanned(): void {
    this.grid.remove(this.barcodeUiItem!);
    this.barcodeUiItem = null;
  }

  /**
   * Hears the scanner from the button for serial numbers on, in the popup that it opens and when the focus is back: one
   * number follows the other.
   */
  protected hearSerials({ currentTarget }: Event): void {
    // Undefined before the first time and true after the listening has ended, so both start a new
    // one. While one is still open a second would take each code twice.
    if (this.serialScanner?.closed === false) return;
    const leaves = focusLeaves(currentTarget as Element, () => this.popup === 'serial');
    this.serialScanner = this.barcodeService
      .listenWhile({ isOpen: () => true })
      .pipe(takeUntil(leaves), takeUntilDestroyed(this.destroyRef))
      .subscribe(({ code }) => {
        // A scanned number goes into the field for typed ones, so both take the same way from here
        // on.
        this.serialNumber = code;
        this.serialSelected();
      });
  }

  protected serialSelected(): void {
    const serial = this.serialNumber.trim();
    if (!serial) return;
    // The lookup answers with a function that makes the change, not with the product. So a serial
    // number and a barcode can travel in one stream, and nothing touches the lines before the
    // answer is taken. The product's own serial number goes before the typed text.
    const add = (product: Product) => () =>
      this.change(() => this.lines.addSerial(product, product.serialNumber ?? serial));
    const scanned = (product: Product) => () => this.productScanned({ product });
    // A barcode may be scanned right behind the serial numbers.
    const findElse = (failure: HttpFailure) => {
      // Without an answer nobody knows whether the number exists, so it is kept as lost and no
      // barcode is looked up.
      if (isUnanswered(failure)) return (this.lostSerials.add(serial), EMPTY);
      // If no barcode fits either, the failure that is passed on is that of the serial number,
      // which the user asked for.
      const untold = () => throwError(() => failure);
      return this.productService
        .findByBarCode(...this.books, { barcode: serial })
        .handleError(untold)
        .pipe(map(scanned));
    };
    // map stands before catchError because findElse already answers with a function, which must
    // not be wrapped once more.
    const request = this.productService
      .findBySerialNumber(...this.books, { serialNumber: serial })
      .pipe(askAgain(), map(add), catchError(findElse));
    const take = (enter: () => void) => {
      this.lostSerials.found(serial);
      // Another popup may have been opened while the answer was on its way, and that one stays.
      if (this.popup === 'serial') this.popup = null;
      enter();
    };
    // The next number may be scanned while this one's product is on its way.
    fetchInTurn(request, take, { leadsOn: false });
  }

  protected importExcel(): void {
    // What is out of use may stay where it stands already.
    const held = new Set(this.lines.filled.map(({ product }) => product!.id));
    const refusal = ({ id, active }: Product, { quantity }: SheetRow) => {
      // The quantity is checked first: an inactive product with quantity 0 is reported for its
      // quantity. Null means that the row is taken.
      if (!quantity) return 'Sheet-Rows-Without-Quantity';
      return active || held.has(id) ? null : 'Sheet-Products-Inactive';
    };
    const unitsOf = (product: Product) => this.lines.unitsOf(product);
    // This chain only finds, compares and asks. The lines stay as they are until the found rows
    // come through to the callback of run below.
    const sheet = findSheetProducts(this.productService, ...this.books, this.excelMapping, refusal, unitsOf).pipe(
      switchMap((found) => {
        const { doubts, rightSum } = compareSums(this.lines, found);
        // A row without besideGoods counts as Infinity and so stays in the report. With a rightSum
        // of 500, a row with 400 or 500 is dropped from it and one with 700 stays.
        const leftOut = found.leftOut.filter(({ besideGoods = Infinity }) => besideGoods > rightSum);
        // Ending empty here means that no question is asked and nothing is imported.
        if (!tellMissing({ ...found, leftOut })) return EMPTY;
        const replaced = tellReplaced(this.lines.filled, found.lines);
        return agreedTo(this.messageBox, [...replaced, ...doubts]).pipe(map(() => found));
      }),
    );
    this.run(sheet, (found) => {
      const { rules } = this.form;
      // The import must come first, as its result names the rows to report. Rounded prices are
      // reported only where prices may be changed.
      const { refused, taxed } = importLines(this.lines, found.lines, this.form);
      const rounded = this.form.allowChangePrice ? roundedRows(found.lines, this.lines.invoice.currency) : [];
      const names = (lines: SheetLine[]) => lines.map(({ product }) => product.displayName);
      tellRows('Sheet-Prices-Kept', names(refused));
      tellRows('Sheet-Taxes-Unusual', names(taxed));
      tellRows('Sheet-Prices-Rounded', names(rounded));
      if (!this.lines.rules)
        tellRows(
          'Sheet-Rules-Unused',
          rules.map(({ title }) => title),
        );
    });
  }

  protected queryExportInfo(request: ExcelExportRequest): void {
    exportLines(this.lines, request);
  }

  protected setLoading(loading: boolean): void {
    // The own field is set along with the event, so this view needn't wait for the parent to bind
    // the value back.
    this.loadingChange.emit((this.loading = loading));
  }

  private showCogs(): void {
    const row = this.selectedInvoiceItem;
    // The selected line may have been removed since, or may still have no product; in both cases
    // the user is asked to select one.
    if (row?.product && this.lines.items.includes(row)) this.popup = 'cogs';
    else notifyWarning('First-Select-Row', 2000);
  }

  private priceAtCost(rows: InvoiceItemRow[]): void {
    if (!rows.length) return;
    // The two lists belong together by position: lines with products 4 and 9 and main quantities
    // 12 and 3 give [4, 9] and [12, 3]. Each line handed in must have a product.
    const asked = {
      idList: rows.map(({ product }) => product!.id),
      quantityList: rows.map((row) => row.mainQuantity),
    };
    // The answer is applied to the very lines that were asked about, whatever is selected by then.
    fetchInTurn(this.productService.getCogsResult(...this.books, asked), (results) =>
      this.change(() => this.lines.priceAtCost(rows, results)),
    );
  }

  private get books() {
    // The fixed pair lets the calls above spread it as their first two arguments; a plain array
    // type would not compile there.
    return [this.form.business, this.financialYear] as const;
  }

  private change(change: () => void): void {
    // The grid is drawn after the change, never before. Totals aren't calculated here, so a change
    // that affects them has to see to that itself.
    change();
    this.grid.refresh();
  }

  /** Makes a call whose answer changes the lines. */
  private run<T>(request: Observable<T>, change: (answer: T) => void): void {
    runRequest(
      request,
      (on) => this.setLoading(on),
      (answer) => this.change(() => change(answer)),
    );
  }
}
