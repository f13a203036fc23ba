import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { printCommand } from '@app/printing/tables/list-commands';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { PrintService } from '@core/api/print.service';
import { StockTakingService } from '@core/api/stock-taking.service';
import type { StockTaking } from '@core/models/stock-taking';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { type EntityList, entityList, type RecordListApi } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { numberAndDateColumns } from '../columns';
import { StockTakingListViewComponent } from './stock-taking-list-view.component';
import { StockTakingStatusComponent } from './stock-taking-status.component';

/** The year's stock takings. */
@Component({
  selector: 'app-stock-takings-list',
  imports: [
    CellTemplateDirective,
    ObjectListComplexComponent,
    RouterLink,
    StockTakingListViewComponent,
    StockTakingStatusComponent,
  ],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template lgCell="number" let-cell>
        <a tabindex="-1" [routerLink]="editorOf(cell.data)">{{ cell.text }}</a>
      </ng-template>
      <ng-template lgCell="status" let-cell><app-stock-taking-status [finished]="cell.data.finished" /></ng-template>
      <ng-template #listViewItemTemplate let-stockTaking>
        <app-stock-taking-list-view [stockTaking]="stockTaking" />
      </ng-template>
    </app-object-list-complex>
  `,
  styles: 'a { font-weight: 600; }',
})
export class StockTakingsListComponent {
  private readonly service = inject(StockTakingService);
  private readonly printService = inject(PrintService);
  private readonly api: RecordListApi<StockTaking> = {
    list: (business, year, options) => this.service.list(business, year, options),
    delete: (business, year, [id]) => this.service.delete(business, year, id),
  };

  protected readonly list: EntityList<StockTaking> = entityList<StockTaking>(this.api, {
    title: 'Stock-Taking',
    nameOf: (record) => recordName(record, 'Stock-Taking'),
    detailUrl: PageUrl.StockTaking,
    stateKey: 'grid-stock-taking-v1',
    addPermission: Permission.StockTaking_Save,
    viewPermission: Permission.StockTaking_View,
    deletePermission: Permission.StockTaking_Delete,
    sort: [{ selector: 'number', desc: false }],
    listSearchColumns: ['notes', 'number', 'person', 'warehouse.name', 'warehouse.code'],
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'dateTime', caption: 'Date' },
      { dataField: 'person', caption: 'Person' },
      { dataField: 'notes', caption: 'Note' },
      { dataField: 'warehouse.name', caption: 'Warehouse' },
      { dataField: 'finished', caption: 'Finished' },
    ],
    gridColumns: [
      ...numberAndDateColumns({ cellTemplate: 'number' }),
      { dataField: 'warehouse.name', caption: 'Warehouse', width: 200 },
      { dataField: 'notes', caption: 'Note', minWidth: 200 },
      {
        dataField: 'finished',
        caption: 'Status',
        dataType: 'number',
        alignment: 'start',
        width: 150,
        cellTemplate: 'status',
        lookup: {
          dataSource: ['In-Progress', 'Finished'].map((key, id) => ({ id, name: translator().translate(key) })),
          valueExpr: 'id',
          displayExpr: 'name',
        },
        allowHeaderFiltering: false,
        allowSorting: false,
      },
      { dataField: 'project.title', caption: 'Project', width: 150 },
    ],
    commands: [
      printCommand(Permission.StockTaking_Print, 'stockTakingList', (tableSetting) => {
        const { business, financialYear, lastLoadOptions: loadOptions } = this.list;
        return this.printService.stockTakingList(business, financialYear, { loadOptions, tableSetting, idList: [] });
      }),
    ],
  });

  protected editorOf({ id }: StockTaking): string {
    return PageUrl.getAppUrl(this.list.financialYear, `${PageUrl.StockTaking}/${id}`);
  }
}
