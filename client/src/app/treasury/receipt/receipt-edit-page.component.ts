/*
 * Turns the path of the current route into the inputs of the shared receipt editor: title, item
 * type, receipt type, list address and the rights to save, view and print. The page has no state
 * that changes; everything is worked out once, when it is created.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ReceiptKind } from '@common/enums';
import { receiptRights } from '@common/receipt-rights';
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
      [listUrl]="pages.listUrl"
    />
  `,
})
export class ReceiptEditPageComponent {
  /**
   * Stands first because the fields below read it while they are initialised. The path is the one
   * written in the route's configuration, not the address with its values filled in.
   */
  protected readonly pages = pagesAt(inject(ActivatedRoute).routeConfig!.path!);
  protected readonly payment = this.pages.kind === ReceiptKind.Payment;
  protected readonly savePermissions = receiptRights(this.pages.kind, this.pages.type, 'Save');
  protected readonly viewPermissions = receiptRights(this.pages.kind, this.pages.type, 'View');
  protected readonly printPermissions = receiptRights(this.pages.kind, this.pages.type, 'Print');
}
