/*
 * Sets up the list of receipts: its tabs, columns, permissions and commands go as one
 * configuration to entityList, and the template supplies the cells that need links. Opening a row
 * shows the receipt through ItemsViewService, while the link on its number leads to the editor.
 * Printing takes two paths. Printing chosen receipts stores them in this component, which brings
 * up the print settings, whereas printing or exporting the list itself sends the last load options
 * to a service.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { WarehouseReceiptPrintSettingComponent } from '@app/printing/options/warehouse-receipt-print-setting.component';
import { excelCommand, printCommand } from '@app/printing/tables/list-commands';
import { type InvoiceType, WarehouseReceiptType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { warehouseReceiptNames } from '@common/warehouse-receipt-types';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { type EntityList, entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { numberAndDateColumns } from '../columns';
import { WarehouseReceiptListViewComponent } from './warehouse-receipt-list-view.component';

/** The year's warehouse receipts: what came in, and what went out or to another warehouse. */
@Component({
  selector: 'app-warehouse-receipts-list',
  imports: [
    CardLinkComponent,
    CellTemplateDirective,
    LocalDigitsPipe,
    ObjectListComplexComponent,
    RecordLinkComponent,
    RouterLink,
    WarehouseReceiptListViewComponent,
    WarehouseReceiptPrintSettingComponent,
  ],
  template: `
    <app-object-list-complex
      [config]="list"
      (openClick)="$event.handled = true; views.showWarehouseReceipt($event.params!.id)"
    >
      <ng-template lgCell="number" let-cell>
        <a tabindex="-1" [routerLink]="editorOf(cell.data)">{{ cell.text }}</a>
      </ng-template>
      <ng-template lgCell="invoice" let-cell>
        @if (showsInvoice(cell.data)) {
          <app-record-link [number]="cell.value" (click)="showInvoice(cell.data)" />
        } @else {
          {{ cell.value | localDigits }}
        }
      </ng-template>
      <ng-template lgCell="contact" let-cell>
        <app-card-link of="contact" class="quiet" [recordId]="cell.data.invoice?.contact?.id" [text]="cell.value" />
      </ng-template>
      <ng-template #listViewItemTemplate let-receipt>
        <app-warehouse-receipt-list-view [receipt]="receipt" [business]="list.business" />
      </ng-template>
    </app-object-list-complex>
    @if (receipts.length) {
      <app-warehouse-receipt-print-setting
        [businessUser]="list.businessUser"
        [financialYear]="list.financialYear"
        [isReceiving]="receipts[0].isReceiving"
        [receipts]="receipts"
        [(visible)]="printPopupVisible"
        [(loading)]="list.loading"
      />
    }
  `,
  styles: 'a { font-weight: 600; }',
})
export class WarehouseReceiptsListComponent {
  /**
   * Protected because the template opens receipts through it; the two services below are used only
   * by the commands.
   */
  protected readonly views = inject(ItemsViewService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  /** The receipts that are being printed. */
  protected receipts: WarehouseReceipt[] = [];
  /**
   * Bound in both directions, so the print settings can write it back when they close. The
   * receipts stay set after that, and the settings component stays in place with them.
   */
  protected printPopupVisible = false;

  /**
   * The inject call in here works because field initializers run in an injection context; moved
   * into a later callback it would throw. The callbacks read this.list only when a command runs,
   * and by then the field is assigned.
   */
  protected readonly list: EntityList<WarehouseReceipt> = entityList<WarehouseReceipt>(
    inject(WarehouseReceiptService),
    {
      title: 'Warehouses-Receipts',
      // Takes the record itself, so the name can be made for whichever receipt the list is asking
      // about.
      nameOf: (record) => recordName(record, 'Warehouse-Receipt'),
      detailUrl: PageUrl.WarehouseReceipt,
      stateKey: 'grid-warehouse-receipts-v2',
      addPermission: Permission.WarehouseReceipt_Save,
      viewPermission: Permission.WarehouseReceipt_View,
      deletePermission: Permission.WarehouseReceipt_Delete,
      allowMultiSelect: true,
      tabs: [
        // A transfer comes in where it arrives, and goes out where it begins.
        { text: 'In', filter: [['isReceiving', '=', true], 'or', ['receiptType', '=', WarehouseReceiptType.Transfer]] },
        { text: 'Out', filter: ['isReceiving', '=', false] },
      ],
      sort: [{ selector: 'number', desc: true }],
      listSearchColumns: ['number', 'notes', 'warehouse.name', 'invoice.number', 'invoice.contactTitle'],
      sortColumns: [
        { dataField: 'number', caption: 'Number' },
        { dataField: 'dateTime', caption: 'Date' },
        { dataField: 'warehouse.name', caption: 'Warehouse' },
        { dataField: 'notes', caption: 'Note' },
      ],
      gridColumns: [
        ...numberAndDateColumns({ cellTemplate: 'number' }),
        {
          dataField: 'receiptType',
          caption: 'Type',
          dataType: 'number',
          alignment: 'start',
          width: 160,
          allowHeaderFiltering: false,
          lookup: {
            dataSource: Object.entries(warehouseReceiptNames).map(([id, key]) => ({
              id: Number(id),
              name: translator().translate(key),
            })),
            valueExpr: 'id',
            displayExpr: 'name',
          },
        },
        { dataField: 'warehouse.name', caption: 'Warehouse', width: 130 },
        { dataField: 'destinationWarehouse.name', caption: 'Destination-Warehouse', width: 130 },
        { dataField: 'invoice.number', caption: 'Invoice', width: 90, cellTemplate: 'invoice' },
        { dataField: 'invoice.contactTitle', caption: 'Contact', width: 190, cellTemplate: 'contact' },
        { dataField: 'notes', caption: 'Note', minWidth: 150 },
        { dataField: 'project.title', caption: 'Project', width: 130 },
      ],
      commands: [
        {
          text: 'View',
          icon: 'eye',
          inHeader: true,
          needsRows: true,
          // Takes the first of the chosen rows and ignores the rest. An empty selection would fail
          // at this destructuring, which is why the command sets needsRows.
          action: ([{ id }]) => this.views.showWarehouseReceipt(id),
        },
        {
          text: 'Print-Warehouse-Receipt',
          icon: 'print',
          permission: Permission.WarehouseReceipt_Print,
          needsRows: true,
          most: 50,
          // Both fields are needed: a filled receipts array makes the template create the print
          // settings, and the flag makes them visible. The limit of 50 above belongs to this
          // command only; the list commands below set none here.
          action: (receipts) => Object.assign(this, { receipts, printPopupVisible: true }),
        },
        printCommand(Permission.WarehouseReceipt_Print, 'warehouseReceiptList', (tableSetting, idList) => {
          // Read at the moment of the command, so the print follows the tab and the load options
          // then in force, not those from when the page was opened.
          const { business, financialYear, tab, lastLoadOptions: loadOptions } = this.list;
          // The title is the text of the open tab, 'In' or 'Out'. The assertion on tab relies on
          // the tabs configured above.
          const asked = { title: tab!.text, loadOptions, tableSetting, idList };
          // The ids go along with the load options, so the service receives both the chosen rows
          // and the query behind the list.
          return this.printService.warehouseReceiptList(business, financialYear, asked);
        }),
        excelCommand(Permission.WarehouseReceipt_View, 'warehouse-receipts.xlsx', (idList) => {
          // The load options are taken from the list's last load, as for the print above, so both
          // start from the same query.
          const { business, financialYear, lastLoadOptions: loadOptions } = this.list;
          // Unlike the print, the export passes neither a title nor a table setting.
          return this.exportService.warehouseReceiptList(business, financialYear, { loadOptions, idList });
        }),
      ],
    },
  );

  /**
   * Builds the address within the list's financial year, so the editor opens in the same year as
   * the list. A receipt with id 7 gives the receipt page's path followed by /7.
   */
  protected editorOf({ id }: WarehouseReceipt): string {
    return PageUrl.getAppUrl(this.list.financialYear, `${PageUrl.WarehouseReceipt}/${id}`);
  }

  /**
   * Decides between a link and plain text for the invoice number. The right to view is looked up
   * by the type of the invoice, so one list can hold both for the same user.
   */
  protected showsInvoice(receipt: WarehouseReceipt): boolean {
    const type = receipt.findInvoiceType();
    // The order of the checks matters. A type of -1 has no entry in invoiceKinds, and reading its
    // rights would throw, so it must be ruled out before the lookup.
    return !!receipt.invoice && type !== -1 && this.list.businessUser.hasPermission(invoiceKinds[type].rights.view);
  }

  /**
   * May be called only for a receipt that showsInvoice accepts, as the template does.
   */
  protected showInvoice(receipt: WarehouseReceipt): void {
    // The assertion and the cast rest on that check: without it, the invoice could be missing, or
    // -1 could be passed on as a type.
    this.views.showInvoice(receipt.invoice!.id, receipt.findInvoiceType() as InvoiceType);
  }
}
