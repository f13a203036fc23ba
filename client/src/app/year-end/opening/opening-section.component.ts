/*
 * Shows the rows of one section in a grid, lets them be edited and saves them together. Rows are
 * edited in place in the section, and saving, exporting and the watch for unsaved changes all read
 * them from there, without the empty ones. Serial numbers are kept beside the rows and joined to
 * an item only when it is built. A save stops at the first row that is not valid; when it
 * succeeds, the record from the server goes to the parent. On closing, the parent learns whether
 * it has to read the record again.
 */
import {
  Component,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  runInInjectionContext,
  ViewChild,
} from '@angular/core';
import {
  type SerialLine,
  SerialNumberPopupFragmentComponent,
} from '@app/invoices/entry/serial-number-popup-fragment.component';
import { refuseScans } from '@app/products/barcode/barcode.service';
import { madeText } from '@common/localization/message';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { OpeningBalanceItemType } from '@common/opening-balance';
import { ExportService } from '@core/api/export.service';
import { OpeningBalanceService } from '@core/api/opening-balance.service';
import { CurrencyHelper } from '@core/currency-helper';
import { deliver } from '@core/deliver';
import { isOvertaken, isUnanswered } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { Document } from '@core/models/document';
import type { FinancialYear } from '@core/models/financial-year';
import {
  type OpeningBalance,
  OpeningBalanceItem,
  type OpeningBalanceProductItem,
  serialsOf,
} from '@core/models/opening-balance';
import type { Transaction } from '@core/models/transaction';
import { runRequest } from '@core/run-request';
import { explainRefusal } from '@core/server-message-translator';
import { UiHelperService } from '@core/ui-helper.service';
import { clearErrors, notifyError, notifyWarning } from '@kit/layers/notify';
import { AdaptiveEditableGridComponent, type RowCommand } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { ExchangeRatesService } from '@shared/currency-table/exchange-rates.service';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { tap } from 'rxjs';
import { OpeningCellComponent } from './opening-cell.component';
import { OpeningListItemComponent } from './opening-list-item.component';
import type { Section, SectionColumn } from './section';

/** The grid of one section over the page. A save sends all of its rows, and the server answers the whole record. */
@Component({
  selector: 'app-opening-section',
  imports: [
    AdaptiveEditableGridComponent,
    AdaptiveFragmentContainerComponent,
    LocalDigitsPipe,
    OpeningCellComponent,
    OpeningListItemComponent,
    SerialNumberPopupFragmentComponent,
  ],
  template: `
    <app-adaptive-fragment-container
      [label]="title"
      [maxWidth]="section.columns.length > 4 ? 1500 : 900"
      width="94%"
      (close)="close()"
    >
      <ng-template #template>
        @let free = editable && !!section.newRow;
        <app-adaptive-editable-grid
          allowExcelExport
          takesKeyboard
          [title]="mobile ? section.title.at(-1)! : title"
          [data]="section.rows"
          [columns]="columns"
          [stateKey]="section.stateKey"
          [loading]="loading"
          [allowAdd]="free"
          [allowDelete]="free"
          [allowDeleteAll]="free"
          [multiSelect]="free"
          [allowEdit]="editable"
          [allowSave]="editable"
          [validateExpr]="isValid"
          [validationErrorExpr]="section.faults"
          [lockedExpr]="section.isLocked"
          [waitsExpr]="free ? section.isEmpty : null"
          [customCommandButton]="serialCommand"
          (addRequest)="addRequest($event)"
          (saveClicked)="save()"
          (closeClicked)="close()"
          (exportToExcel)="export()"
        >
          <ng-template #cellTemplate1 let-cell
            ><bdi dir="ltr">{{ cell.value | localDigits }}</bdi></ng-template
          >
          <ng-template #editTemplate let-field>
            <app-opening-cell
              [column]="columnOf(field.template)"
              [cellInfo]="field.cellInfo"
              [businessUser]="businessUser"
              [financialYear]="financialYear"
              (serialsClick)="showSerialNumbers(field.cellInfo.data)"
            />
          </ng-template>
          <ng-template #listItemTemplate let-row>
            <app-opening-list-item [item]="section.listItem(row)" [business]="businessUser.business" />
          </ng-template>
        </app-adaptive-editable-grid>
      </ng-template>
    </app-adaptive-fragment-container>
    @if (serialLine) {
      <app-serial-number-popup-fragment
        [invoiceItem]="serialLine"
        [viewMode]="!editable"
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        (okClick)="serialChanged(serialLine)"
        (closeClick)="serialLine = null"
      />
    }
  `,
  styles: `
    app-adaptive-editable-grid {
      flex: 1;
    }
  `,
})
export class OpeningSectionComponent implements OnInit {
  /**
   * Its optional parts decide what can be done: without itemType nothing is edited, and without
   * newRow no rows are added or deleted.
   */
  @Input({ required: true }) section!: Section;
  @Input({ required: true }) document!: OpeningBalance;
  @Input({ required: true }) allowChange = false;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Output() readonly saved = new EventEmitter<OpeningBalance>();
  /** Tells also whether a save has got no answer, so that only the server knows what is stored. */
  @Output() readonly closeClick = new EventEmitter<boolean>();

  /**
   * The grid stands inside a template and may not exist yet, so each use allows for undefined.
   */
  @ViewChild(AdaptiveEditableGridComponent) private readonly grid?: AdaptiveEditableGridComponent;
  private readonly openingBalanceService = inject(OpeningBalanceService);
  private readonly exportService = inject(ExportService);
  /**
   * Kept because refuseScans needs an injection context, and ngOnInit runs outside of one.
   */
  private readonly injector = inject(Injector);
  private readonly http = inject(HttpService);
  private readonly exchangeRates = inject(ExchangeRatesService);

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected title: Message = '';
  protected editable = false;
  protected columns: SectionColumn[] = [];
  protected loading = false;
  protected serialCommand: RowCommand<OpeningBalanceProductItem> | null = null;
  /** The product whose serial numbers are being typed. */
  protected serialLine: SerialLine | null = null;
  /**
   * This starts as the document's own array and is replaced, not changed, when numbers are typed.
   * The document therefore keeps its numbers until a save is answered.
   */
  private serialNumbers: Document['serialNumbers'] = [];
  private readonly tracker = new UnsavedChangesTracker();
  private readonly setLoading = (on: boolean) => (this.loading = on);
  /** Whether the server may hold other rows by now than those that the page has read. */
  private isOld = false;

  /** The rows as they were when the section was opened, in the form in which a save sends them. */
  private stored = new Set<string>();

  /** A row that is still as it was stored is valid, like a locked one: nobody here could put it right. */
  protected readonly isValid = (row: object) =>
    !!this.section.isLocked?.(row) || !this.section.faults?.(row) || this.stored.has(this.textOf(row));

  /**
   * The order matters: the serial numbers must be in place before the snapshot, which includes
   * them, and editable must be known before the columns are copied.
   */
  ngOnInit(): void {
    const { title, itemType, columns } = this.section;
    const titles = (['Opening-Balance', ...title] as const).map((key) => translator().translate(key));
    this.title = madeText(titles.join(' - '));
    // A section without an item type, such as the capital, can't be sent and so stays read-only
    // even for those who may change the balance.
    this.editable = this.allowChange && !!itemType;
    this.columns = columns.map((column) => ({ ...column, allowEditing: this.editable && !!column.editor }));
    this.serialNumbers = this.document.serialNumbers;
    if (itemType === OpeningBalanceItemType.Inventory) {
      runInInjectionContext(this.injector, refuseScans);
      const onClick: RowCommand['onClick'] = ({ row }) => this.showSerialNumbers(row.data);
      this.serialCommand = { hint: 'Serial-Number', text: '#', cssClass: 'lg-tone-blue', onClick };
    }
    // The tracker gets an object whose toJSON builds the items anew, so each time it is serialised
    // it shows the rows as they are then. Sections that can't be edited are left out, as they may
    // have no lineOf.
    if (this.editable) this.tracker.resetSnapshot({ toJSON: () => this.items().map((item) => item.toSmallObject()) });
    if (itemType) this.stored = new Set(this.filledRows().map((row) => this.textOf(row)));
  }

  protected columnOf(field: string): SectionColumn {
    return this.columns.find(({ dataField }) => dataField === field)!;
  }

  /** On phones the grid also asks for a row to edit in the place of another: it keeps all that no column shows. */
  protected addRequest(request: GridEditRequest): void {
    // Set when a row is to be edited in the place of an existing one; a copy of that row is then
    // made below.
    const old = request.oldParams;
    const [first] = this.columns.filter(({ allowEditing }) => allowEditing);
    // A row that is still empty takes what the next one would.
    const waiting = !this.mobile && this.section.rows.find((row) => this.section.isEmpty?.(row));
    // Asking for a row twice does not make two empty ones: the keyboard goes to the first editable
    // cell of the one that waits.
    if (waiting) return void this.grid?.writeOn((row) => row === waiting, first.dataField!);
    // The copy keeps the prototype, and with it the getters and methods of the row. It is shallow,
    // so records such as an account are shared with the old row.
    request.params = old ? Object.assign(Object.create(Object.getPrototypeOf(old)), old) : this.section.newRow?.();
    request.handled = this.editable;
    if (this.editable && request.params && !this.mobile) this.grid?.editWhenShown(request.params, first.dataField!);
  }

  /** Nothing that was typed is left out of a save: a row that is not valid holds it back. */
  protected save(): void {
    // A second click while a request is running is ignored.
    if (this.loading) return;
    const { rows, itemType } = this.section;
    const filled = this.filledRows();
    const wrong = filled.find((row) => !this.isValid(row));
    if (wrong) {
      const heading = translator().translate('Row-Needs-Mending', rows.indexOf(wrong) + 1);
      // A row can only be wrong if the section has faults, hence the assertion. The trim removes
      // the line break that the last fault may leave.
      notifyError(`${heading}\n${this.section.faults!(wrong)}`.trim());
      void this.grid?.grid?.navigateToRow(this.grid.grid.rowKey(wrong));
      return this.askRate(this.section.lineOf!(wrong));
    }
    clearErrors();
    const { business } = this.businessUser;
    // The server counts only the rows that were sent, but the user sees the empty ones too. If the
    // second of three rows is empty, place 1 is the third row of the grid and is reported as 3.
    const request = this.openingBalanceService
      .update(business, this.financialYear, itemType!, this.items(), this.document)
      .handleError(explainRefusal(this.http, (place) => rows.indexOf(filled[place]) + 1));
    // Once set, this stays set, even if a later attempt fails for another reason: the page's
    // record may still be out of date.
    const sent = request.pipe(
      tap({ error: (failure) => (this.isOld ||= isUnanswered(failure) || isOvertaken(failure)) }),
    );
    runRequest(this.tracker.follow(sent), this.setLoading, (document) => this.saved.emit(document));
  }

  /** If the row lacks nothing but the rate of its currency, the user is asked for that. */
  private askRate({ currency }: Transaction): void {
    // Nothing is asked if the rate is known, for then the row lacks something else. The refresh
    // afterwards lets the grid show the row with the new rate.
    const table = this.document.currencyConversionTable!;
    if (CurrencyHelper.rateOf(this.businessUser.business, currency, table)) return;
    this.exchangeRates
      .ask(currency, { local: false, currency, currencyRate: 1, table })
      .subscribe(() => this.grid?.refresh());
  }

  /**
   * The cell being edited is written to its row first; otherwise its last change could be missing
   * when the tracker compares. The close event is sent only when the tracker lets the user leave.
   */
  protected close(): void {
    if (this.loading) return;
    void this.grid?.grid?.saveEditData();
    this.tracker.requestLeave(() => this.closeClick.emit(this.isOld));
  }

  protected export(): void {
    const { sheet } = this.section;
    // Typed rows are exported before they are saved, provided they are valid. A section without
    // faults passes before textOf is reached, which matters for the capital, as it has no lineOf.
    const rows = this.filledRows().filter(this.isValid);
    if (!rows.length) return notifyWarning('Nothing-To-Print');
    const t = translator();
    // As in the sheets of all lists, currencies bear their names.
    const named = (title: Message, cell: unknown) => (title === 'Currency' ? currencyName(t, String(cell)) : cell);
    const { business } = this.businessUser;
    // Titles, cells and formats all come from the same sheet, so they stay in step column by
    // column.
    const file = this.exportService.createExcelFile(business, this.financialYear, {
      titles: sheet.map(([title]) => t.translate(title)),
      rows: rows.map((row) => sheet.map(([title, cell]) => named(title, cell(row)))),
      formats: sheet.map(([, , format]) => format ?? ''),
      currency: business.currency,
    });
    deliver(file, { name: `${this.title}.xlsx`, loading: this.setLoading });
  }

  /**
   * A row in which no product is chosen yet opens nothing.
   */
  protected showSerialNumbers({ product }: OpeningBalanceProductItem): void {
    if (product)
      this.serialLine = { product, serialNumbers: serialsOf({ serialNumbers: this.serialNumbers }, product) };
  }

  /**
   * The typed list replaces all numbers of its product and leaves the others alone. With A:1 and
   * B:7 stored, typing 2 and 3 for A gives B:7, A:2, A:3.
   */
  protected serialChanged({ product, serialNumbers }: SerialLine): void {
    this.serialNumbers = [
      ...this.serialNumbers.filter(({ productCode }) => productCode !== product!.code),
      ...serialNumbers.map((serial) => ({ productCode: product!.code, serial })),
    ];
    this.serialLine = null;
  }

  /**
   * The order of the rows is kept, and save relies on it to find the row that the server refused.
   * Without isEmpty every row counts as filled.
   */
  private filledRows(): object[] {
    return this.section.rows.filter((row) => !this.section.isEmpty?.(row));
  }

  private itemOf(row: object, serialNumbers = this.serialNumbers): OpeningBalanceItem {
    // lineOf is called apart from its section, so it must not use this.
    const { itemType, lineOf } = this.section;
    return new OpeningBalanceItem(lineOf!(row), this.businessUser.business, { serialNumbers }, itemType!);
  }

  private items(): OpeningBalanceItem[] {
    return this.filledRows().map((row) => this.itemOf(row));
  }

  /**
   * Serial numbers are left out, so typing them does not make a row differ from its stored form.
   * The tracker still notices them, since its items include them.
   */
  private textOf(row: object): string {
    return JSON.stringify(this.itemOf(row, []).toSmallObject());
  }
}
