/*
 * Turns the path of the current route into the inputs of the shared list of receipts: title,
 * address of the editor, filter and the rights for each action. Everything is worked out once on
 * creation, from the entry found for the path, so that entry has to be the first field.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ReceiptKind, ReceiptType } from '@common/enums';
import type { Filter } from '@common/filter';
import { type ReceiptAction, receiptRights } from '@common/receipt-rights';
import { pagesAt } from './receipt-pages';
import { ReceiptsFragmentComponent } from './receipts-fragment.component';

/** The list of the type of receipt or payment that its address stands for. */
@Component({
  selector: 'app-receipt-list-page',
  imports: [ReceiptsFragmentComponent],
  template: `
    <app-receipts-fragment
      [title]="title"
      [isPayment]="isPayment"
      [receiptType2]="pages.type"
      [detailUrl]="pages.editUrl"
      [filter]="filter"
      [addPermissions]="addPermissions"
      [viewPermissions]="viewPermissions"
      [deletePermissions]="deletePermissions"
      [printPermissions]="printPermissions"
    />
  `,
})
export class ReceiptListPageComponent {
  protected readonly pages = pagesAt(inject(ActivatedRoute).routeConfig!.path!);
  protected readonly title: MessageKey = `${this.pages.title}-List`;
  protected readonly isPayment = this.pages.kind === ReceiptKind.Payment;
  protected readonly addPermissions = this.rights('Save');
  protected readonly viewPermissions = this.rights('View');
  protected readonly deletePermissions = this.rights('Delete');
  /**
   * Holds the rights to view followed by those to print, unlike on the editor's page, which passes
   * the print rights alone.
   */
  protected readonly printPermissions = [...this.viewPermissions, ...this.rights('Print')];
  /**
   * Lists of revenue and expense leave out receipts that are linked to an invoice; for the other
   * types the receipt type alone decides.
   */
  protected readonly filter: Filter = [ReceiptType.Revenue, ReceiptType.Expense].includes(this.pages.type)
    ? [['receiptType2', '=', this.pages.type], 'and', ['invoice', '=', null]]
    : ['receiptType2', '=', this.pages.type];

  /**
   * Can be called from the field initialisers above because methods exist before them, but it
   * reads the pages, which must be set by then.
   */
  private rights(action: ReceiptAction) {
    return receiptRights(this.pages.kind, this.pages.type, action);
  }
}
