import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { ReceiptKind } from '@common/enums';
import { receiptRights } from '@common/receipt-rights';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { pagesAt } from './receipt-pages';
import { RpFragmentComponent } from './rp-fragment.component';

/** The editor of the type of receipt or payment that its address stands for. */
@Component({
  selector: 'app-receipt-edit-page',
  imports: [RpFragmentComponent],
  template: `
    <app-rp-fragment
      [title]="pages.title"
      [payment]="payment"
      [type]="pages.itemType"
      [receiptType]="pages.type"
      [savePermissions]="savePermissions"
      [viewPermissions]="viewPermissions"
      [printPermissions]="printPermissions"
      [parentComponent]="this"
      (close)="close()"
    />
  `,
})
export class ReceiptEditPageComponent extends UnsavedChangesTracker {
  protected readonly pages = pagesAt(inject(ActivatedRoute).routeConfig!.path!);
  protected readonly payment = this.pages.kind === ReceiptKind.Payment;
  protected readonly savePermissions = receiptRights(this.pages.kind, this.pages.type, 'Save');
  protected readonly viewPermissions = receiptRights(this.pages.kind, this.pages.type, 'View');
  protected readonly printPermissions = receiptRights(this.pages.kind, this.pages.type, 'Print');
  private readonly financialYear = inject(SessionService).getCurrentFinancialYear().value!;
  private readonly router = inject(Router);

  protected close(): void {
    void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, this.pages.listUrl));
  }
}
