import { Component, inject } from '@angular/core';
import { PettyCashService } from '@core/api/petty-cash.service';
import { PageUrl } from '@core/page-url';
import { entityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { PettyCashFragmentComponent } from './petty-cash-fragment.component';

/** Opens a petty cash by its id. */
@Component({
  selector: 'app-petty-cash-page',
  imports: [PettyCashFragmentComponent, LoadingComponent],
  template: `
    @if (page.initializing) {
      <app-loading />
    } @else {
      <app-petty-cash-fragment
        [businessUser]="page.businessUser"
        [financialYear]="page.financialYear"
        [pettyCash]="page.record"
        (cancelClicked)="page.close()"
      />
    }
  `,
})
export class PettyCashPageComponent {
  protected readonly page = entityPage(inject(PettyCashService), PageUrl.PettyCashes);
}
