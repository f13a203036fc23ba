/*
 * Joins the shared page header to the label fragment, which does the printing. A click on the
 * header's print button calls the fragment's printBarcode, and the loading flag comes back from
 * the fragment to the header through the two-way binding.
 */
import { Component, inject } from '@angular/core';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { BarcodePrintFragmentComponent } from './barcode-print-fragment.component';

/** The page that prints labels for any of the business's products. */
@Component({
  selector: 'app-barcode-print-page',
  imports: [AppHeaderComponent, BarcodePrintFragmentComponent],
  template: `
    <app-app-header
      title="Print-Barcode"
      [backUrl]="backUrl"
      [loading]="loading"
      [showPrint]="true"
      (printClick)="labels.printBarcode()"
    />
    <app-barcode-print-fragment
      #labels
      [business]="business"
      [financialYear]="financialYear"
      [usePopup]="false"
      [(loading)]="loading"
    />
  `,
})
export class BarcodePrintPageComponent {
  /**
   * Read once, when the page is created, so the session must hold a user by then.
   */
  protected readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;
  protected readonly financialYear = inject(SessionService).getCurrentFinancialYear().value!;
  protected readonly backUrl = PageUrl.Dashboard;
  protected loading = false;
}
