/*
 * Shows the loading sign while initializing is true and only then creates the editor, which
 * therefore starts with the record at hand; its cancelClicked event calls close.
 */
import { Component, inject } from '@angular/core';
import { SalesmanService } from '@core/api/salesman.service';
import type { Salesman } from '@core/models/salesman';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { SalesmanFragmentComponent } from './salesman-fragment.component';

/** Opens a salesman by its id. */
@Component({
  selector: 'app-salesman-page',
  imports: [SalesmanFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-salesman-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [salesman]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class SalesmanPageComponent extends EntityPage<Salesman> {
  constructor() {
    // Calling inject here works because a component's constructor runs in an injection context,
    // and it does not touch this before super.
    super(inject(SalesmanService), PageUrl.Salesmen);
  }
}
