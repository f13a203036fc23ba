import {
  type AfterViewInit,
  booleanAttribute,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  type DoCheck,
  effect,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import { WarehouseSelectComponent } from '@app/warehouse/warehouse/warehouse-select.component';
import { currencyUnit } from '@common/localization/currency-name';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { numberedPieces } from '@common/quantities';
import { TranslatePipe } from '@core/localization/pipes';
import type { FinancialYear } from '@core/models/financial-year';
import { byKeys } from '@core/scanned-keys';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { EditorButton } from '@kit/editors/box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { CellInfo } from '@kit/types';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { type Subscription, takeUntil } from 'rxjs';
import {
  freeSerials,
  SerialNumberPopupFragmentComponent,
  stockKey,
} from '../entry/serial-number-popup-fragment.component';
import { buttonsAtStart } from '../lines/buttons-at-start';
import { InvoiceItemListViewComponent } from '../lines/invoice-item-list-view.component';
import { InvoiceItemQuantityHintFragmentComponent } from '../lines/invoice-item-quantity-hint-fragment.component';
import type { InvoiceItemRow } from '../lines/invoice-item-row';
import { InvoiceItemUnitPriceHintFragmentComponent } from '../lines/invoice-item-unit-price-hint-fragment.component';
import {
  amountOrPercent,
  PercentCurrencyEditableGridCellComponent,
} from '../lines/percent-currency-editable-grid-cell.component';
import { pastedPercent } from '../lines/pasted-percent';
import { PriceListEditableGridCellComponent } from '../lines/price-list-editable-grid-cell.component';
import { QuantityCellComponent } from '../lines/quantity-cell.component';
import { isSameSerial } from '../lines/same-serial';
import { FormPopupComponent } from '../popups/form-popup.component';
import { focusLeaves } from './focus-leaves';
import type { InvoiceForm } from './invoice-form';

const isCode = (scanned: string) => (serial: string) => isSameSerial(serial, byKeys(scanned));

/** The width of the window from which the counter shows all columns beside its picker. */
const roomForAll = 1224;

/** The lines of an invoice with their editors: a grid on the desktop, a list with a form for each on phones. */
@Component({
  selector: 'app-invoice-grid',
  imports: [
    AdaptiveEditableGridComponent,
    ButtonComponent,
    FormPopupComponent,
    InvoiceItemListViewComponent,
    InvoiceItemQuantityHintFragmentComponent,
    InvoiceItemUnitPriceHintFragmentComponent,
    NumberBoxComponent,
    NumericEditableGridCellComponent,
    PercentCurrencyEditableGridCellComponent,
    PriceListEditableGridCellComponent,
    ProductSelectComponent,
    QuantityCellComponent,
    SelectBoxComponent,
    SerialNumberPopupFragmentComponent,
    TextBoxComponent,
    TranslatePipe,
    WarehouseSelectComponent,
  ],
  host: { '(focusin)': 'makeRoom($event)', '(input)': 'makeRoom($event)' },
  templateUrl: './invoice-grid.component.html',
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 0;
    }
    :host ::ng-deep tbody td.line-total {
      font-weight: 600;
    }
    // A long figure has no room beside the button of its cell, which gives way.
    :host ::ng-deep lg-field.tight button {
      display: none;
    }
    .changed,
    .short {
      color: var(--lg-red);
    }
    .serials {
      display: flex;
      align-items: center;
      justify-content: space-between;
      color: var(--lg-ink-2);
    }
  `,
})
export class InvoiceGridComponent implements AfterViewInit, DoCheck {
  @Input({ required: true }) form!: InvoiceForm;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Whether the products are picked elsewhere: then lines are not added here, and have no description, discount or tax
   * to type.
   */
  @Input({ transform: booleanAttribute }) picked = false;
  @Input() showWarehouse = false;
  /** Whether a line takes more than its warehouse holds. */
  @Input() isShort: (row: InvoiceItemRow) => boolean = () => false;
  @Input() readOnly = false;
  @Input({ required: true }) stateKey!: string;
  /** Tells the line in which the keyboard is now. */
  @Output() readonly focusedRowChanged = new EventEmitter<InvoiceItemRow | null>();

  @ViewChild(AdaptiveEditableGridComponent, { static: true })
  private readonly grid!: AdaptiveEditableGridComponent<InvoiceItemRow>;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected columns: EditableColumn<InvoiceItemRow>[] = [];
  protected money = { type: 'currency', currency: '' } as { type: 'currency'; currency: string };
  /** The line whose serial numbers are being changed, with those that it had, and the one that was scanned for it. */
  protected serials: {
    row: InvoiceItemRow;
    before: string[];
    others: InvoiceItemRow[];
    pieces: number;
    scanned: string;
  } | null = null;
  @ViewChild(SerialNumberPopupFragmentComponent) private readonly serialPopup?: SerialNumberPopupFragmentComponent;
  private serialScanner?: Subscription;
  /** The line whose tax is being given as a percent. */
  protected taxed: { row: InvoiceItemRow; percent: number; shown: number | null } | null = null;
  /** The lines with the tax that they had before a percent was typed, by the edit of that cell. */
  private readonly taxBefore = new WeakMap<CellInfo, InvoiceItemRow>();
  /** The line in which the keyboard was last. */
  protected current: InvoiceItemRow | null = null;
  /** The settings and rights for which the columns were made. */
  private layout = '';
  /** The buttons in a line's editors, made once for each line. */
  private readonly buttons = new WeakMap<InvoiceItemRow, Record<'serial' | 'tax', EditorButton[]>>();
  private readonly buttonsAtStart = buttonsAtStart(inject(UiHelperService));
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly destroyRef = inject(DestroyRef);
  private readonly barcodeService = inject(BarcodeService);
  private readonly view = inject(ChangeDetectorRef);
  private readonly cache = inject(SessionService).getCache();

  protected readonly amountOrPercent = amountOrPercent;
  protected readonly isItemValid = (row: InvoiceItemRow) => !this.form.faultOf(row);
  protected readonly faultOf = (row: InvoiceItemRow) => this.form.faultOf(row);

  ngAfterViewInit(): void {
    const layout = this.grid.grid?.layout;
    // The totals stand beside this element, with their amounts under those of the lines.
    const follow = () => {
      const column = layout?.shown().find(({ options }) => options.dataField === 'totalAmount');
      const width = column && layout!.width(column);
      if (width) this.host.parentElement!.style.setProperty('--amount-width', `calc(${width} - 16px)`);
    };
    effect(follow, { injector: this.injector });
  }

  ngDoCheck(): void {
    const { invoice, showTax, allowDiscount, allowChangePrice, allowUsePriceList } = this.form;
    const rights = [allowDiscount, allowChangePrice || allowUsePriceList];
    const layout = [invoice.currency, showTax, this.showWarehouse, ...rights].join();
    if (layout === this.layout) return;
    this.money = { type: 'currency', currency: invoice.currency };
    this.layout = layout;
    this.columns = this.initColumns();
  }

  /** Shows the lines after some were added, moved or changed from outside; the given one comes into sight. */
  refresh(shown?: InvoiceItemRow): void {
    this.grid.refresh(shown);
  }

  addRow(): void {
    this.grid.add();
  }

  /** Leads the keyboard to the next line that waits for its product. */
  writeOn(): void {
    void this.grid.writeOn((row) => row.isEmpty(), 'product');
  }

  remove(row: InvoiceItemRow): void {
    this.grid.removeFromList({ itemData: row });
  }

  protected addNewItem(request: GridEditRequest<InvoiceItemRow>): void {
    if (this.readOnly) return;
    const row = request.oldParams?.clone() ?? this.form.lines.newRow();
    Object.assign(request, { params: row, handled: true });
    if (!this.mobile) this.grid.editWhenShown(row, 'product');
  }

  /** Takes a chosen product over, and adds a line: there is always one to go on typing in. */
  protected productChosen(row: InvoiceItemRow): void {
    const { lines } = this.form;
    if (this.mobile || row.isEmpty() || row !== lines.items.at(-1)) return;
    lines.addRow();
    this.refresh();
  }

  protected edited(): void {
    const { lines } = this.form;
    lines.gridEdited(this.current);
    // A line is left empty when its product went into another one, and is of use only where one types on in it.
    if (this.mobile && lines.dropEmpty()) this.refresh();
  }

  protected focused(key: unknown): void {
    const { lines } = this.form;
    this.current = lines.items.find((row) => row === key) ?? null;
    lines.lineLeft(this.current);
    this.focusedRowChanged.emit(this.current);
  }

  /** Lets the buttons of a cell give way to a figure, not to a text, that has no room beside them while it is typed. */
  protected makeRoom({ target }: Event): void {
    const input = target as HTMLInputElement;
    const field = input.closest('td.lg-num.edited lg-field');
    field?.classList.remove('tight');
    field?.classList.toggle('tight', input.scrollWidth > input.clientWidth);
  }

  protected buttonsOf(row: InvoiceItemRow) {
    let buttons = this.buttons.get(row);
    if (buttons) return buttons;
    const serial: EditorButton = {
      text: '#',
      hint: 'Serial-Number',
      skipTab: true,
      click: () => this.showSerialNumbersPopup(row),
    };
    const { form } = this;
    const tax: EditorButton = {
      // A figure that is typed there is an amount, and the button stands where its unit does.
      get text() {
        return madeText(currencyUnit(translator(), form.invoice.currency));
      },
      hint: 'Percent-Or-Amount',
      atStart: this.buttonsAtStart,
      skipTab: true,
      click: () => this.askTaxPercent(row),
    };
    buttons = { serial: [serial], tax: [tax] };
    this.buttons.set(row, buttons);
    return buttons;
  }

  /** A line that has serial numbers shows them also while the setting is off: fewer pieces must give some up. */
  protected showsSerials({ serialNumbers }: InvoiceItemRow): boolean {
    return this.form.setting.enableSerialNumber || serialNumbers.length > 0;
  }

  protected showSerialNumbersPopup(row: InvoiceItemRow): void {
    if (row.isEmpty() || !this.showsSerials(row)) return;
    this.openSerials(row);
    // One number follows the other: the scanner is heard until the focus, which comes back here, goes elsewhere.
    this.serialScanner?.unsubscribe();
    this.serialScanner = this.barcodeService
      // Without the popup, what is no number of this article may be the barcode of the next one.
      .listenWhile({
        isOpen: () => true,
        takes: (code) => !!this.serialPopup || [...row.serialNumbers, ...this.freeFor(row)].some(isCode(code)),
      })
      .pipe(takeUntil(focusLeaves(document.activeElement!, () => !!this.serials)), takeUntilDestroyed(this.destroyRef))
      .subscribe(({ code }) => this.takeSerial(row, code));
  }

  /** Answers the serial numbers in stock that a line may still take. */
  private freeFor(row: InvoiceItemRow): string[] {
    const { kind, lines } = this.form;
    const inStock: string[] = (kind.goodsLeave && this.cache[stockKey(row.product)]) || [];
    // On phones the row is a copy of its line.
    return freeSerials(inStock, row.product, [row, ...lines.items]);
  }

  /**
   * Takes a number that was scanned for a line. One that is known to be in stock needs no popup, which would take the focus
   * from under the first keys of the next.
   */
  private takeSerial(row: InvoiceItemRow, code: string): void {
    if (this.serialPopup) return this.serialPopup.take(byKeys(code));
    const serial = this.freeFor(row).find(isCode(code));
    if (!serial) return;
    if (row.serialNumbers.length > numberedPieces(row.quantity, row.piecesInUnit)) return this.openSerials(row, serial);
    this.form.lines.giveSerial(row, serial);
    this.drawSerials();
  }

  private openSerials(row: InvoiceItemRow, scanned = ''): void {
    const others = this.form.lines.items.filter(({ key }) => key !== row.key);
    const pieces = numberedPieces(row.quantity, row.piecesInUnit);
    this.serials = { row, before: [...row.serialNumbers], others, pieces, scanned };
  }

  protected serialChanged(): void {
    const { row, before } = this.serials!;
    this.serials = null;
    this.form.lines.serialChanged(row, before);
    this.drawSerials();
  }

  /** Draws the lines at once: the next scan's first key must find neither the popup nor the old text. */
  private drawSerials(): void {
    this.refresh();
    this.view.detectChanges();
  }

  /**
   * Answers "%" in the box of the tax: "9%" is a percent, not 9 of the currency. Escape takes it back, as it does with what
   * else was typed there.
   */
  protected taxKey(event: KeyboardEvent, row: InvoiceItemRow, cell: NumericEditableGridCellComponent): void {
    const edit = cell.cellInfo!;
    const before = this.taxBefore.get(edit);
    if (event.key === 'Escape' && before) {
      row.takeTax(before);
      this.taxChanged();
    }
    if (!['%', '٪'].includes(event.key)) return;
    event.preventDefault();
    if (!before) this.taxBefore.set(edit, row.clone());
    this.takeTaxPercent(row, cell.takeTyped());
    // The next digits take the place of the figure.
    cell.focus();
  }

  protected taxPasted(event: ClipboardEvent, row: InvoiceItemRow): void {
    const percent = pastedPercent(event);
    if (percent === null) return;
    event.preventDefault();
    this.takeTaxPercent(row, percent);
  }

  protected taxPercentChanged(): void {
    const { row, percent, shown } = this.taxed!;
    this.taxed = null;
    if (percent !== shown) this.takeTaxPercent(row, percent); // It was rounded, and the tax is more exact.
  }

  /** Sets a percent that was typed; where there is none, or one that can't be, the popup asks for it. */
  private takeTaxPercent(row: InvoiceItemRow, percent: number | null): void {
    if (percent === null || percent > 100) return this.askTaxPercent(row, percent);
    row.taxPercent = percent;
    this.taxChanged();
  }

  private taxChanged(): void {
    this.form.lines.calcTotals();
    this.refresh();
  }

  private askTaxPercent(row: InvoiceItemRow, typed: number | null = null): void {
    const shown = typed === null ? Math.round(100 * row.taxPercent) / 100 : null;
    this.taxed = { row, percent: typed ?? shown!, shown };
  }

  private initColumns(): EditableColumn<InvoiceItemRow>[] {
    const { form, money, picked } = this;
    /** Hides the figures of an empty line. */
    const customizeText = ({ text, data }: { text: string; data: InvoiceItemRow }) => (data.isBegun ? text : '');
    const figure = { dataType: 'number', format: money, width: 116, allowEditing: true, customizeText } as const;
    const total = `${translator().translate('Total-Amount')} (${currencyUnit(translator(), money.currency)})`;
    const columns: (EditableColumn<InvoiceItemRow> | false)[] = [
      {
        dataField: 'product',
        caption: 'Product',
        minWidth: 150,
        allowEditing: !picked,
        calculateDisplayValue: (row) => translator().convertDigits(row.product?.displayName ?? ''),
        searchColumns: ['product.name', 'product.code', 'product.productCode'],
      },
      !picked && { dataField: 'description', caption: 'Description', width: 150, allowEditing: true },
      { dataField: 'unit', caption: 'Unit', width: 80, allowEditing: true },
      this.showWarehouse && {
        dataField: 'warehouse',
        caption: 'Warehouse',
        width: 150,
        allowEditing: true,
        calculateDisplayValue: (row) => translator().convertDigits((row.product && row.warehouse?.displayName) ?? ''),
      },
      {
        dataField: 'quantity',
        caption: 'Quantity',
        ...figure,
        format: '#,##0.####',
        width: 80,
        cellTemplate: 'cellTemplate2',
      },
      {
        dataField: 'unitPrice',
        caption: 'Unit-Price',
        ...figure,
        width: 140, // The width has room for the button of price lists.
        allowEditing: form.allowChangePrice || form.allowUsePriceList,
        cellTemplate: 'cellTemplate1',
      },
      !picked &&
        !form.isWastage && {
          dataField: 'discountFormula',
          caption: 'Discount',
          ...figure,
          allowEditing: form.allowDiscount,
          calculateDisplayValue: (row) => row.discount,
        },
      !picked && form.showTax && { dataField: 'tax', caption: 'Tax', ...figure },
      {
        name: `amount ${total}`, // Browsers keep the column's place and width under this name.
        dataField: 'totalAmount',
        caption: madeText(total),
        ...figure,
        width: 140,
        fixed: true,
        fixedPosition: 'end',
        allowEditing: false,
        cssClass: 'line-total',
      },
    ];
    const shown = columns.filter((column) => column !== false);
    // In a small window the picker leaves no room for all: what the cashier checks stays in sight.
    const isLast = ({ dataField }: EditableColumn<InvoiceItemRow>) => ['unit', 'warehouse'].includes(dataField!);
    if (picked && window.innerWidth < roomForAll) shown.sort((a, b) => Number(isLast(a)) - Number(isLast(b)));
    return shown;
  }
}
