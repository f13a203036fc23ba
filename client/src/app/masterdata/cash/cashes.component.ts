/*
 * Lists cash desks with the shared list, which gets its behaviour from `list` and the look of an
 * item from the template. Each item reads its business, user and financial year from that same
 * object. On mobile the items are told not to show transactions.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { CashService } from '@core/api/cash.service';
import { PageUrl } from '@core/page-url';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { CashListViewComponent } from './cash-list-view.component';

/** The list of all cash desks of the business. */
@Component({
  selector: 'app-cashes',
  imports: [CashListViewComponent, ObjectListComplexComponent],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template #listViewItemTemplate let-cash>
        <app-cash-list-view
          [cash]="cash"
          [business]="list.business"
          [businessUser]="list.businessUser"
          [financialYear]="list.financialYear"
          [showTransactions]="!list.mobile"
        />
      </ng-template>
    </app-object-list-complex>
  `,
})
export class CashesComponent {
  /**
   * Adding, viewing and deleting each have a permission of their own. In `refusals` the general
   * "Unable-To-Delete" is given a text that names the reason, and "Cash-Not-Found" stands for
   * itself.
   */
  protected readonly list = entityList(inject(CashService), {
    title: 'Cash-On-Hand',
    detailUrl: PageUrl.Cash,
    addPermission: Permission.Cash_Save,
    viewPermission: Permission.Cash_View,
    deletePermission: Permission.Cash_Delete,
    alwaysShowList: true,
    listSearchColumns: ['name'],
    refusals: { 'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions', 'Cash-Not-Found': 'Cash-Not-Found' },
  });
}
