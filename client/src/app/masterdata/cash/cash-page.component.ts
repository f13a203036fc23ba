/*
 * Shows a loading sign while the base class initializes, then puts the editor in its place with
 * the record, user and financial year. Cancelling in the editor closes the page.
 */
import { Component, inject } from '@angular/core';
import { CashService } from '@core/api/cash.service';
import type { Cash } from '@core/models/cash';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { CashFragmentComponent } from './cash-fragment.component';

/** Opens a cash desk by its id. */
@Component({
  selector: 'app-cash-page',
  imports: [CashFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-cash-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [cash]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class CashPageComponent extends EntityPage<Cash> {
  /**
   * Service and list address are all that the base class is given to work for cash desks.
   */
  constructor() {
    super(inject(CashService), PageUrl.Cashes);
  }
}
