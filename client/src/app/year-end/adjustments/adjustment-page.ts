import { Directive, inject, type OnInit, ViewChild } from '@angular/core';
import { TransactionType } from '@common/enums';
import type { HttpRequest } from '@core/http-request';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Document } from '@core/models/document';
import { runRequest } from '@core/run-request';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { type GridOptions, GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import type { Column, DataSource } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { YearEndPage } from '../year-end-page';

/** What `adjustment-page.html` uses. */
export const adjustmentImports = [
  AppHeaderComponent,
  ButtonComponent,
  CellTemplateDirective,
  CurrencyAmountComponent,
  DateBoxComponent,
  GridComponent,
  GridSettingsDirective,
  FirstLoadComponent,
  LocalNumberPipe,
  SelectDatePickerTypeDirective,
  TranslatePipe,
] as const;

/** Lists balances, and has the server make a document that puts them right: all of them, or those that are ticked. */
@Directive()
export abstract class AdjustmentPage<R> extends YearEndPage {
  @ViewChild(GridComponent) protected readonly grid?: GridComponent<R>;
  private readonly itemsViewService = inject(ItemsViewService);

  protected abstract readonly title: Message;
  protected abstract readonly settings: Partial<GridOptions>;
  protected abstract readonly gridColumns: Column<R>[];
  /** Whether the header offers the business's exchange rates. */
  protected readonly usesRates: boolean = false;
  protected dataSource: R[] | DataSource<R> = [];
  /** The day of the document, where the user chooses it. */
  dateTime: Date | null | undefined;
  protected readonly debit = TransactionType.Debit;
  protected readonly code: Column<R> = { dataField: 'code', caption: 'Code', width: 100, allowHeaderFiltering: false };

  /** Has the server make the document for these rows; an empty list means all. */
  protected abstract create(rows: R[]): HttpRequest<Document>;
  /** Reads the balances anew. */
  protected abstract reload(): void;

  protected moneyColumn(dataField: string, caption: Message, more: Column<R> = {}): Column<R> {
    const format = Utils.getGridCurrencyFormat(this.business);
    return { dataField, caption, dataType: 'number', width: 150, format, ...more };
  }

  protected createAll(): void {
    this.send([]);
  }

  protected async createSelected(): Promise<void> {
    const rows = await this.grid!.allSelectedRows();
    if (rows.length) this.send(rows);
    else notifyWarning('First-Check-Rows', 2000);
  }

  protected send(rows: R[]): void {
    this.loading = true;
    this.create(rows).subscribe({
      next: ({ id, closed }) => {
        this.loading = false;
        if (!id) return notifyWarning('Empty-Document');
        this.grid?.clearSelection();
        this.reload();
        if (closed) notifySuccess('Document-Saved');
        else this.itemsViewService.showDocument(id);
      },
      error: () => (this.loading = false),
    });
  }
}

/** An adjustment whose balances are all read at once. */
@Directive()
export abstract class WholeAdjustmentPage<R> extends AdjustmentPage<R> implements OnInit {
  protected abstract read(): HttpRequest<R[]>;

  ngOnInit(): void {
    this.reload();
  }

  protected reload(): void {
    runRequest(this.read(), this.setLoading, (items) => {
      this.dataSource = items;
      this.initializing = false;
    });
  }

  /** What somebody has changed since the list was read is shown before it is booked. */
  protected override send(rows: R[]): void {
    const shown = JSON.stringify(this.dataSource);
    runRequest(this.read(), this.setLoading, (items) => {
      if (JSON.stringify(items) === shown) return super.send(rows);
      this.dataSource = items;
      notifyWarning('Renewed-Meanwhile', 10_000);
    });
  }
}
