/*
 * Builds the list page of money transfers for the current business and financial year. The
 * session's user, business and year are read first, then handed to the columns, links and server
 * requests, so that all of them speak of the same books. One configuration made by entityList
 * carries permissions, columns and commands, and the template adds how number, document and mobile
 * items look. Opening a row is marked as handled here and shows the transfer through the shared
 * views service, while copying leaves the page through the router.
 */
import { Component, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { projectColumn } from '@app/masterdata/project/project-column';
import { excelCommand, printCommand } from '@app/printing/tables/list-commands';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { MoneyTransferService } from '@core/api/money-transfer.service';
import { PrintService } from '@core/api/print.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { MoneyTransfer } from '@core/models/money-transfer';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import type { Column } from '@kit/types';
import { type EntityList, entityList } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { amountColumn, bankParts, filterByAny, dateColumn, numberColumn } from '../columns';
import { MoneyTransferListViewComponent } from './money-transfer-list-view.component';

/**
 * Gives the search paths of a side's possible holders: 'from' becomes fromBank.name, fromCash.name
 * and fromPettyCash.name. Both sides are spread into listSearchColumns, so a word may match the
 * name of any holder.
 */
const namesOf = (side: 'from' | 'to') => ['Bank', 'Cash', 'PettyCash'].map((kind) => `${side}${kind}.name`);

/** All that a side's cell shows. */
const partsOf = (side: 'from' | 'to') => [
  ...bankParts(`${side}Bank`),
  ...['Cash.name', 'Cash.code', 'PettyCash.name', 'PettyCash.code'].map((part) => side + part),
];

/** A side is one of three links: it is searched in all of them, and has no order. */
const sideColumn = (side: 'from' | 'to', caption: Message): Column<MoneyTransfer> => ({
  dataField: `${side}Name`,
  caption,
  width: 220,
  allowSorting: false,
  allowHeaderFiltering: false,
  calculateFilterExpression: filterByAny(partsOf(side)),
});

/** The year's transfers. */
@Component({
  selector: 'app-money-transfers-list',
  imports: [
    CellTemplateDirective,
    LocalDigitsPipe,
    MoneyTransferListViewComponent,
    ObjectListComplexComponent,
    RecordLinkComponent,
    RouterLink,
  ],
  template: `
    <app-object-list-complex [config]="list" (openClick)="$event.handled = true; views.showTransfer($event.params!.id)">
      <ng-template lgCell="number" let-cell>
        <a [routerLink]="addressOf(cell.data)">{{ cell.value | localDigits }}</a>
      </ng-template>
      <ng-template lgCell="document" let-cell>
        @if (list.businessUser.allowDocumentView) {
          <app-record-link [number]="cell.value" (click)="views.showDocument(cell.data.document.id)" />
        } @else {
          {{ cell.value | localDigits }}
        }
      </ng-template>
      <ng-template #listViewItemTemplate let-transfer>
        <app-money-transfer-list-view [moneyTransfer]="transfer" [business]="business" />
      </ng-template>
    </app-object-list-complex>
  `,
  styles: 'a { font-weight: 600; }',
})
export class MoneyTransfersListComponent {
  /**
   * Field initializers run from top to bottom, so the session has to stand before the user and
   * year that are read from it, and these before the list that uses them.
   */
  private readonly session = inject(SessionService);
  private readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly business = this.businessUser.business;
  private readonly financialYear = this.session.getCurrentFinancialYear().value!;
  /**
   * Opened rows, document links and the View command all show their record through this one
   * service.
   */
  protected readonly views = inject(ItemsViewService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly router = inject(Router);

  /**
   * Kept apart from the list so that it can be left out for users who may not transfer. It must
   * stay above the list, whose initializer spreads it into the commands.
   */
  private readonly copying: RowsCommand<MoneyTransfer> = {
    text: 'Copy',
    icon: 'copy',
    needsRows: true,
    // Only the first of the selected rows is copied. For a transfer with id 7 the address ends in
    // /7?action=copy. Without a row, addressOf would fail on taking the id, hence needsRows.
    action: ([row]) => void this.router.navigateByUrl(`${this.addressOf(row)}?action=copy`),
  };
  /**
   * Made in a field initializer, where inject is allowed. The print and export callbacks may name
   * this.list inside its own definition, because they run only after it has been assigned.
   */
  protected readonly list: EntityList<MoneyTransfer> = entityList(inject(MoneyTransferService), {
    title: 'Transfer-List',
    nameOf: (record) => recordName(record, 'Transfer'),
    stateKey: 'grid-transfers-v2',
    detailUrl: PageUrl.Transfer,
    addPermission: Permission.Transfer_Save,
    showAdd: this.businessUser.mayTransfer,
    viewPermission: Permission.Transfer_View,
    deletePermission: Permission.Transfer_Delete,
    allowMultiSelect: true,
    sort: [{ selector: 'number', desc: false }],
    listSearchColumns: ['description', 'number', 'fromAmount', ...namesOf('from'), ...namesOf('to')],
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'dateTime', caption: 'Date' },
      { dataField: 'description', caption: 'Description' },
      { dataField: 'fromAmount', caption: 'Amount' },
    ],
    gridColumns: [
      numberColumn('number', 'Number', 'number'),
      numberColumn('document.number', 'Document-Title', 'document'),
      dateColumn('dateTime', 'Date', this.business, this.financialYear),
      sideColumn('from', 'From'),
      sideColumn('to', 'To'),
      { dataField: 'description', caption: 'Description', minWidth: 200, allowHeaderFiltering: false },
      amountColumn<MoneyTransfer>('fromAmount', this.business, ({ fromCurrency }) => fromCurrency),
      projectColumn('project.title', this.business, this.financialYear),
    ],
    commands: [
      {
        text: 'View',
        icon: 'eye',
        inHeader: true,
        needsRows: true,
        // Shows the first selected row, even when several are selected. An empty selection would
        // throw here when the id is taken out.
        action: ([{ id }]) => this.views.showTransfer(id),
      },
      printCommand(Permission.Transfer_Print, 'transferList', (tableSetting, idList) => {
        // Title and load options are read when the command runs, not when the list is built, so
        // the request carries what the list holds at that moment.
        const { title, lastLoadOptions: loadOptions } = this.list;
        const asked = { title, loadOptions, tableSetting, idList };
        return this.printService.transferList(this.business, this.financialYear, asked);
      }),
      excelCommand(Permission.Transfer_View, 'transfers.xlsx', (idList) => {
        // Unlike the print, the sheet is asked for without title or table settings: load options
        // and ids are all that it takes.
        const asked = { loadOptions: this.list.lastLoadOptions, idList };
        return this.exportService.transferList(this.business, this.financialYear, asked);
      }),
      ...(this.businessUser.mayTransfer ? [this.copying] : []),
    ],
  });

  protected addressOf({ id }: MoneyTransfer): string {
    // The address is bound to the page's financial year. Both the link on the number and the copy
    // command start from it, so a change here moves both.
    return PageUrl.getAppUrl(this.financialYear, `${PageUrl.Transfer}/${id}`);
  }
}
