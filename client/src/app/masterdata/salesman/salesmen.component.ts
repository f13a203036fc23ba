/*
 * Sets up the list page of salesmen through one config: entityList joins the service with the
 * columns, permissions and addresses, and the shared list component shows the result. Column names
 * with dots, such as contact.displayName, reach into linked records. In the row view each salesman
 * is drawn with showDetail, so those with a journal record also show their percentages and expense
 * account.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { SalesmanService } from '@core/api/salesman.service';
import { PageUrl } from '@core/page-url';
import { Utils } from '@core/utils';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { SalesmanListViewComponent } from './salesman-list-view.component';

/** The list of those who earn a part of what they sell. */
@Component({
  selector: 'app-salesmen',
  imports: [ObjectListComplexComponent, SalesmanListViewComponent],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template #listViewItemTemplate let-salesman>
        <app-salesman-list-view showDetail [salesman]="salesman" [business]="list.business" />
      </ng-template>
    </app-object-list-complex>
  `,
})
export class SalesmenComponent {
  /**
   * Shared by both percentage columns, and placed before list because list's initializer spreads
   * it at once. The const assertion keeps dataType as the literal 'number'; without it the type
   * would widen to string.
   */
  private readonly percent = { dataType: 'number', format: Utils.getGridNumberFormat(), width: 150 } as const;
  /**
   * A field initializer runs in the injection context, so inject can be called right here.
   */
  protected readonly list = entityList(inject(SalesmanService), {
    title: 'Salesmen',
    stateKey: 'grid-salesmen',
    detailUrl: PageUrl.Salesman,
    addPermission: Permission.Salesman_Save,
    viewPermission: Permission.Salesman_View,
    deletePermission: Permission.Salesman_Delete,
    allowMultiSelect: true,
    listSearchColumns: ['code', 'name'],
    sortColumns: [
      { dataField: 'code', caption: 'Code' },
      { dataField: 'name', caption: 'Name' },
    ],
    gridColumns: [
      { dataField: 'code', caption: 'Code', width: 100 },
      { dataField: 'name', caption: 'Name', minWidth: 150 },
      { dataField: 'addJournalRecord', caption: 'Add-Journal-Record', dataType: 'boolean', width: 150 },
      { dataField: 'salesPercent', caption: 'Sales-Percent', ...this.percent },
      { dataField: 'salesReturnPercent', caption: 'Sales-Return-Percent', ...this.percent },
      { dataField: 'expenseAccount.name', caption: 'Expense-Account', width: 150 },
      { dataField: 'contact.displayName', caption: 'Contact', width: 150 },
      { dataField: 'active', caption: 'Active', dataType: 'boolean', width: 80, allowHeaderFiltering: false },
    ],
    refusals: {
      'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions',
      'salesman-Not-Found': 'salesman-Not-Found',
    },
    sort: [{ selector: 'code', desc: false }],
  });
}
