/*
 * Offers a menu that reads lines from a workbook or writes them to one, while the host supplies
 * and consumes the data. For reading, the chosen file is sent to the export service, the answer
 * fills the host's mapping, and a popup lets the user correct which column belongs to which field.
 * Confirming passes through up to two questions, about doubts and about small numbers, before the
 * host is told to take the rows and the mapping is cleared. For writing, the host fills a request
 * object during an event, and the file made from it is delivered.
 */
import { Component, ElementRef, EventEmitter, inject, Input, OnDestroy, Output, ViewChild } from '@angular/core';
import type { ExcelMapping } from '@app/printing/excel-mapping';
import { translator } from '@common/localization/translator';
import type { ExcelFormat } from '@common/print/excel-file';
import { ExportService } from '@core/api/export.service';
import { deliver } from '@core/deliver';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { runRequest } from '@core/run-request';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearLongWarnings, notifyWarning } from '@kit/layers/notify';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { tap } from 'rxjs';
import { agreedTo } from './sheet-products';

/** Asks the host what to write into a workbook; nothing is written unless it sets `handled`. */
export class ExcelExportRequest {
  /**
   * Must be set before the host's handler returns, because `exportExcel` looks at it right after
   * emitting.
   */
  handled = false;
  /** The titles of the columns, as message keys. */
  columns: string[] = [];
  format: ExcelFormat[] = [];
  rows: unknown[][] = [];
}

/**
 * Reads the lines of an editor from a workbook, whose columns the user matches to the host's fields; it also writes
 * them to one.
 */
@Component({
  selector: 'app-import-excel-button',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    LocalDigitsPipe,
    MenuButtonComponent,
    SelectBoxComponent,
    TranslatePipe,
  ],
  template: `
    <lg-menu-button icon="exportxlsx" text="Excel" [items]="commands" [disabled]="loading" [style.width]="width" />
    <input
      #picker
      type="file"
      hidden
      accept="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"
      (change)="upload(picker)"
    />
    @if (mappingVisible) {
      <app-adaptive-fragment-container height="auto" [width]="450" (close)="mappingVisible = false">
        <ng-template #template>
          <app-app-header
            title="Columns-Mapping"
            showOK
            [applyTitle]="false"
            [disableOK]="!mapping.isValid()"
            (okClick)="ok()"
            (backClick)="mappingVisible = false"
          />
          <div class="mapping">
            <b>{{ 'Grid-Column' | translate }}</b>
            <b>{{ 'Excel-Column' | translate }}</b>
            @for (item of mapping.items; track item) {
              <span>
                {{ item.title }}
                @if (item.required) {
                  <i aria-hidden="true">*</i>
                }
              </span>
              <lg-select-box
                valueExpr="value"
                displayExpr="text"
                [title]="item.title | localDigits"
                [items]="dataItems"
                [showClearButton]="!item.required"
                [value]="item.columnIndex < 0 ? null : item.columnIndex"
                (valueChange)="item.columnIndex = $event ?? -1"
              />
            }
          </div>
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
  styles: `
    :host {
      display: inline-grid;
    }
    .mapping {
      display: grid;
      grid-template-columns: 2fr minmax(0, 3fr);
      gap: var(--lg-gap) 0;
      align-items: center;
      padding: var(--lg-pad);
    }
    b {
      padding-bottom: 4px;
      border-bottom: 1px solid var(--lg-line);
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 600;
    }
    i {
      color: var(--lg-red);
      font-style: normal;
    }
  `,
})
export class ImportExcelButtonComponent implements OnDestroy {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Shared with the host: this component fills and clears it, and the host reads it when
   * `imported` fires.
   */
  @Input({ required: true }) mapping!: ExcelMapping;
  /** The currency of the host's amounts; the business's unless said. */
  @Input() currency = '';
  /**
   * Set by the host, but also by `busy` during reading and writing; the menu button is disabled
   * meanwhile.
   */
  @Input() loading = false;
  @Input() width = '';
  /** Tells that the mapping is confirmed. The host reads its rows at once: afterwards it is cleared. */
  @Output() readonly imported = new EventEmitter<void>();
  @Output() readonly loadingChange = new EventEmitter<boolean>();
  @Output() readonly queryExportInfo = new EventEmitter<ExcelExportRequest>();

  @ViewChild('picker') private readonly picker!: ElementRef<HTMLInputElement>;
  protected mappingVisible = false;
  /**
   * The values are column indexes that start at 0, so a field without a column is marked by -1 and
   * shown as null.
   */
  protected dataItems: { value: number; text: string }[] = [];
  /**
   * The actions are arrows because `picker` is not there yet when this field is made, only once
   * the view exists.
   */
  protected readonly commands: MenuItem[] = [
    { text: 'ImportFromExcel', icon: 'upload', action: () => this.picker.nativeElement.click() },
    { text: 'ExportToExcel', icon: 'download', action: () => this.exportExcel() },
  ];
  private readonly exportService = inject(ExportService);
  private readonly messageBox = inject(MessageBoxService);
  /**
   * An arrow in a field, so it can be handed over as a callback and keep its `this`.
   */
  private readonly busy = (on: boolean) => this.loadingChange.emit((this.loading = on));

  /**
   * A warning about a sheet could otherwise outlast the editor it speaks of.
   */
  ngOnDestroy(): void {
    clearLongWarnings();
  }

  protected upload(picker: HTMLInputElement): void {
    // Taken before the value is emptied, since that empties the list of files as well.
    const file = picker.files?.[0];
    picker.value = ''; // Else the same file could not be picked again.
    if (!file) return;
    clearLongWarnings();
    const read = this.exportService.readExcelFile(this.businessUser.business, this.financialYear, file);
    // A failed read clears the mapping, so no columns of an earlier sheet remain in it.
    runRequest(read.pipe(tap({ error: () => this.mapping.clear() })), this.busy, (sheet) => {
      // Hidden rows are told in addition to the other warnings. Of those, other sheets go first:
      // with no rows and two other sheets, only the sheets are mentioned, as the products may be
      // there.
      if (sheet.hiddenRows) notifyWarning(translator().translate('Sheet-Has-Hidden-Rows', sheet.hiddenRows), 10_000);
      if (sheet.otherSheets)
        notifyWarning(translator().translate('Workbook-Has-Other-Sheets', sheet.otherSheets), 10_000);
      else if (!sheet.rowCount) notifyWarning('No-Product-In-Sheet');
      // Without rows there is nothing to match, so the popup stays closed and the mapping is not
      // touched.
      if (!sheet.rowCount) return;
      this.mapping.file = sheet;
      this.mapping.currency = this.currency || translator().currency;
      // Takes no arguments, so the file and the currency have to be in the mapping before it runs.
      this.mapping.findColumns();
      const { columns, hiddenColumns } = this.mapping.file;
      // With three columns and `hiddenColumns` of [1], the values are 0, 1 and 2, and only the
      // second text says that its column is hidden.
      this.dataItems = columns.map((_, value) => {
        const name = this.mapping.nameOf(value);
        return { value, text: hiddenColumns?.includes(value) ? translator().translate('Hidden-Column', name) : name };
      });
      this.mappingVisible = true;
    });
  }

  /**
   * The rows are not taken here: that waits until `agreedTo` emits, and then for the question
   * about shares.
   */
  protected ok(): void {
    agreedTo(this.messageBox, this.mapping.doubts()).subscribe(() => this.askOfShares());
  }

  /**
   * Both answers take the rows; they differ only in how the listed columns are read. Without such
   * columns nothing is asked.
   */
  private askOfShares(): void {
    const shares = this.mapping.bareShares();
    if (!shares.length) return this.take();
    const textParams = [translator().listed(shares.map(({ title }) => title))];
    const onYes = () => {
      // Has to come before `take`, in which the host reads the rows.
      for (const share of shares) this.mapping.readAsShare(share);
      this.take();
    };
    const onNo = () => this.take();
    this.messageBox.show({ title: 'Warning', text: 'Sheet-Has-Small-Numbers', textParams, type: 3, onYes, onNo });
  }

  /**
   * The emitter calls its listeners synchronously, so they are done before the mapping is cleared.
   * A listener that reads the rows after an await would find them gone.
   */
  private take(): void {
    this.imported.emit();
    this.mappingVisible = false;
    this.mapping.clear();
  }

  private exportExcel(): void {
    const request = new ExcelExportRequest();
    this.queryExportInfo.emit(request);
    // Without a host that answers, no file is made.
    if (!request.handled) return;
    const titles = request.columns.map((key) => translator().translate(key));
    const { rows, format: formats } = request;
    const { business } = this.businessUser;
    const sheet = { titles, rows, formats, currency: this.currency || business.currency };
    const file = this.exportService.createExcelFile(business, this.financialYear, sheet);
    deliver(file, { name: 'workbook.xlsx', loading: this.busy });
  }
}
