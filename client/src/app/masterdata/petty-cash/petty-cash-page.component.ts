/*
 * Shows a loading sign until the base class has finished initializing, and only then creates the
 * editor, which so begins with the loaded record. The page itself is handed to the editor as
 * `formDataChange`, and cancelling closes the page.
 */
import { Component, inject } from '@angular/core';
import { PettyCashService } from '@core/api/petty-cash.service';
import type { PettyCash } from '@core/models/petty-cash';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { PettyCashFragmentComponent } from './petty-cash-fragment.component';

/** Opens a petty cash by its id. */
@Component({
  selector: 'app-petty-cash-page',
  imports: [PettyCashFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-petty-cash-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [pettyCash]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class PettyCashPageComponent extends EntityPage<PettyCash> {
  /**
   * Passes the base the service for petty cashes and the address of their list.
   */
  constructor() {
    super(inject(PettyCashService), PageUrl.PettyCashes);
  }
}
