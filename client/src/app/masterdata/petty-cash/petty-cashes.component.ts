/*
 * Hands the shared list a configuration and a template for its rows. Business, member and year for
 * each row are read back from `list`, so the rows follow what the list holds. The link to the
 * transactions is asked for only on wide screens, as `showTransactions` is off when `list.mobile`
 * is set.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { PettyCashService } from '@core/api/petty-cash.service';
import { PageUrl } from '@core/page-url';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { PettyCashListViewComponent } from './petty-cash-list-view.component';

/** The list of all petty cashes of the business. */
@Component({
  selector: 'app-petty-cashes',
  imports: [PettyCashListViewComponent, ObjectListComplexComponent],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template #listViewItemTemplate let-pettyCash>
        <app-petty-cash-list-view
          [pettyCash]="pettyCash"
          [business]="list.business"
          [businessUser]="list.businessUser"
          [financialYear]="list.financialYear"
          [showTransactions]="!list.mobile"
        />
      </ng-template>
    </app-object-list-complex>
  `,
})
export class PettyCashesComponent {
  /**
   * Must be made in a field initializer or constructor, because of `inject`. The refusals pair an
   * answer with the text for it: 'Unable-To-Delete' becomes the one that names transactions as the
   * cause, while 'Petty-Cash-Not-Found' is its own text.
   */
  protected readonly list = entityList(inject(PettyCashService), {
    title: 'Petty-Cashes',
    detailUrl: PageUrl.PettyCash,
    addPermission: Permission.PettyCash_Save,
    viewPermission: Permission.PettyCash_View,
    deletePermission: Permission.PettyCash_Delete,
    alwaysShowList: true,
    listSearchColumns: ['name'],
    refusals: {
      'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions',
      'Petty-Cash-Not-Found': 'Petty-Cash-Not-Found',
    },
  });
}
