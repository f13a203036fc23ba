import { Component, inject } from '@angular/core';
import { BankService } from '@core/api/bank.service';
import { PageUrl } from '@core/page-url';
import { entityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { BankFragmentComponent } from './bank-fragment.component';

/** Opens a bank account by its id. */
@Component({
  selector: 'app-bank-page',
  imports: [BankFragmentComponent, LoadingComponent],
  template: `
    @if (page.initializing) {
      <app-loading />
    } @else {
      <app-bank-fragment
        [businessUser]="page.businessUser"
        [financialYear]="page.financialYear"
        [bank]="page.record"
        (cancelClicked)="page.close()"
      />
    }
  `,
})
export class BankPageComponent {
  protected readonly page = entityPage(inject(BankService), PageUrl.Banks);
}
