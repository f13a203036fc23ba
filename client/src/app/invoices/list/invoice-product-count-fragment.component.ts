/*
 * Fetches one list of product quantities when the fragment starts and shows it in a grid. Print,
 * PDF and Excel do not send that list. Each builds a new request from the business, the financial
 * year, the invoice ids and the load options read from the grid at that moment. The report, print
 * and export requests share the same two getters for their arguments and the same callback for the
 * loading flag, which the header shows.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { ReportService } from '@core/api/report.service';
import { deliver } from '@core/deliver';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import type { ProductCount } from '@core/models/product-count';
import { runRequest } from '@core/run-request';
import { Utils } from '@core/utils';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import type { Column } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

const fileName = 'invoice-product-quantity';

/** Shows how many of each product some invoices have together, for whoever picks or loads the goods. */
@Component({
  selector: 'app-invoice-product-count-fragment',
  imports: [AdaptiveFragmentContainerComponent, AppHeaderComponent, GridComponent, GridSettingsDirective],
  template: `
    <app-adaptive-fragment-container height="auto" [maxWidth]="1000" (close)="closeClick.emit()">
      <ng-template #template>
        <app-app-header
          flat
          title="Product-Quantity"
          showPrint
          showPdf
          showExcel
          [applyTitle]="false"
          [loading]="loading"
          (backClick)="closeClick.emit()"
          (printClick)="print(false)"
          (pdfClick)="print(true)"
          (excelClick)="excel()"
        />
        <lg-grid
          label="Product-Quantity"
          [height]="380"
          [dataSource]="list"
          [columns]="gridColumns"
          [settings]="{ stateKey: 'grid-invoice-product-quantity', showPager: true }"
        />
      </ng-template>
    </app-adaptive-fragment-container>
  `,
})
export class InvoiceProductCountFragmentComponent implements OnInit {
  @Input({ required: true }) invoices: Invoice[] = [];
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Output() readonly closeClick = new EventEmitter<void>();

  /**
   * The grid stands inside an ng-template, so this is set only once the container has rendered
   * that template. Read it in answer to a click, not in ngOnInit.
   */
  @ViewChild(GridComponent) private readonly grid!: GridComponent<ProductCount>;
  protected list: ProductCount[] = [];
  protected loading = false;
  protected readonly gridColumns: Column<ProductCount>[] = [
    { dataField: 'product.code', caption: 'Code', width: 80, allowHeaderFiltering: false },
    { dataField: 'product.category.path', caption: 'Category', width: 150 },
    {
      dataField: 'product.name',
      caption: 'Name',
      minWidth: 150,
      calculateFilterExpression: (value, operation) => Utils.createMainSearchFilter('product.name', value, operation),
    },
    { dataField: 'product.productCode', caption: 'Product-Code', width: 110 },
    { dataField: 'product.barcode', caption: 'Barcode', width: 130 },
    { dataField: 'quantity', caption: 'Quantity', dataType: 'number', format: Utils.getGridNumberFormat(), width: 100 },
    { dataField: 'product.mainUnit', caption: 'Unit', width: 100 },
  ];
  private readonly reportService = inject(ReportService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly printSettings = inject(PrintSettingService);
  /**
   * An arrow function in a field, because it is handed to runRequest and deliver as a bare
   * callback and must keep its `this`.
   */
  private readonly busy = (on: boolean) => (this.loading = on);

  /**
   * The required inputs are set by now, which they are not in the constructor. The list is loaded
   * this once: if the parent later binds other invoices, the grid keeps its rows, while print and
   * excel read the new ids.
   */
  ngOnInit(): void {
    const request = this.reportService.invoiceProductsCount(...this.books, this.idList);
    runRequest(request, this.busy, (list) => (this.list = list));
  }

  /**
   * Serves both header buttons. The request is built inside the callback, so nothing is sent until
   * the settings service emits a table setting, and the ids and grid options are those of that
   * moment. The file name ends in .pdf for printing too; only the target differs.
   */
  protected print(pdf: boolean): void {
    this.printSettings.show('invoiceProductQuantity', null, pdf).subscribe((tableSetting) => {
      const { idList } = this;
      const gridOptions = Utils.getGridLoadOptions(this.grid);
      const request = this.printService.invoiceProductQuantity(...this.books, { idList, gridOptions, tableSetting });
      deliver(request, { target: pdf ? 'pdf' : 'print', name: `${fileName}.pdf`, loading: this.busy });
    });
  }

  /**
   * Needs no table setting, so unlike print it sends its request straight away.
   */
  protected excel(): void {
    const { idList } = this;
    const gridOptions = Utils.getGridLoadOptions(this.grid);
    const request = this.exportService.invoiceProductQuantity(...this.books, { idList, gridOptions });
    deliver(request, { name: `${fileName}.xlsx`, loading: this.busy });
  }

  /**
   * `as const` makes this a tuple of fixed length. A plain array could not be spread into the
   * leading parameters of the service calls.
   */
  private get books() {
    return [this.businessUser.business, this.financialYear] as const;
  }

  /**
   * Keeps the order of the invoices: those with ids 4 and 9 give [4, 9], and no invoices give an
   * empty list.
   */
  private get idList(): number[] {
    return this.invoices.map(({ id }) => id);
  }
}
