import { Component, inject } from '@angular/core';
import { CashService } from '@core/api/cash.service';
import { PageUrl } from '@core/page-url';
import { entityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { CashFragmentComponent } from './cash-fragment.component';

/** Opens a cash desk by its id. */
@Component({
  selector: 'app-cash-page',
  imports: [CashFragmentComponent, LoadingComponent],
  template: `
    @if (page.initializing) {
      <app-loading />
    } @else {
      <app-cash-fragment
        [businessUser]="page.businessUser"
        [financialYear]="page.financialYear"
        [cash]="page.record"
        (cancelClicked)="page.close()"
      />
    }
  `,
})
export class CashPageComponent {
  protected readonly page = entityPage(inject(CashService), PageUrl.Cashes);
}
