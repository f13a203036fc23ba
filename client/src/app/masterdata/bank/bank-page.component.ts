/*
 * Shows a loading sign until the base class has finished initializing, and then the editor with
 * the record. The editor is created only at that point, so it begins with the values that the page
 * holds.
 */
import { Component, inject } from '@angular/core';
import { BankService } from '@core/api/bank.service';
import type { Bank } from '@core/models/bank';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { BankFragmentComponent } from './bank-fragment.component';

/** Opens a bank account by its id. */
@Component({
  selector: 'app-bank-page',
  imports: [BankFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-bank-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [bank]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class BankPageComponent extends EntityPage<Bank> {
  /**
   * The base class gets the service for banks and the address of their list; `inject` works here
   * because the constructor runs in an injection context.
   */
  constructor() {
    super(inject(BankService), PageUrl.Banks);
  }
}
