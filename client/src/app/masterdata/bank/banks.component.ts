/*
 * Lists bank accounts by giving the shared list a configuration and a template for one item. The
 * item takes business, user and financial year from the same `list` object that drives the list,
 * so both work in the same books. Transactions are offered in the items except on mobile.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { BankService } from '@core/api/bank.service';
import { PageUrl } from '@core/page-url';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { BankListViewComponent } from './bank-list-view.component';

/** The list of all bank accounts of the business. */
@Component({
  selector: 'app-banks',
  imports: [BankListViewComponent, ObjectListComplexComponent],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template #listViewItemTemplate let-bank>
        <app-bank-list-view
          [bank]="bank"
          [business]="list.business"
          [businessUser]="list.businessUser"
          [financialYear]="list.financialYear"
          [showTransactions]="!list.mobile"
        />
      </ng-template>
    </app-object-list-complex>
  `,
})
export class BanksComponent {
  /**
   * Made in a field initializer, where `inject` is allowed. `refusals` pairs the key of a refusal
   * with the key of the text for it: "Unable-To-Delete" becomes the text that names transactions
   * as the reason, while "Bank-Not-Found" keeps its own.
   */
  protected readonly list = entityList(inject(BankService), {
    title: 'Banks',
    detailUrl: PageUrl.Bank,
    addPermission: Permission.Bank_Save,
    viewPermission: Permission.Bank_View,
    deletePermission: Permission.Bank_Delete,
    alwaysShowList: true,
    listSearchColumns: ['name'],
    refusals: { 'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions', 'Bank-Not-Found': 'Bank-Not-Found' },
  });
}
