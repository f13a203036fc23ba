/*
 * Shows documents that are handed in, under a header with a back button, and decides what a tap on
 * one does. It fetches nothing and does not close itself: going back is only reported through
 * `closeClick`. A tap runs through `open`, which checks the user's permission and then chooses
 * between the view and the editor.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import type { BusinessUser } from '@core/models/business-user';
import type { Document } from '@core/models/document';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { ListComponent } from '@kit/list/list.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { DocumentListViewComponent } from './document-list-view.component';

/** Lists a few journal documents that the host has fetched, each leading to its view. The host gives the frame. */
@Component({
  selector: 'app-documents-view-fragment',
  imports: [AppHeaderComponent, DocumentListViewComponent, ListComponent],
  template: `
    <app-app-header title="Documents-List" [applyTitle]="false" (backClick)="closeClick.emit()" />
    <lg-list label="Documents-List" height="auto" [dataSource]="documents" (itemTap)="open($event.itemData)">
      <ng-template let-document>
        <app-document-list-view [document]="document" [business]="businessUser.business" />
      </ng-template>
    </lg-list>
  `,
  styles: `
    :host {
      display: contents;
    }
    lg-list {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class DocumentsViewFragmentComponent {
  @Input({ required: true }) businessUser!: BusinessUser;
  /**
   * Needed only for the address of the editor; the view is opened by id alone.
   */
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() documents: Document[] = [];
  /** Whether a click opens the editor in a new window, in place of the view. */
  @Input() editOnClick = false;
  @Output() readonly closeClick = new EventEmitter<void>();

  private readonly views = inject(ItemsViewService);

  protected open({ id }: Document): void {
    // Without the permission the documents are still listed, but a tap does nothing and gives no
    // message.
    if (!this.businessUser.allowDocumentView) return;
    // The new window leaves the host's page as it is. The address holds the year as well as the
    // id, since the new window starts from the address alone.
    if (this.editOnClick) window.open(PageUrl.getAppUrl(this.financialYear, `${PageUrl.Document}/${id}`), '_blank');
    else this.views.showDocument(id);
  }
}
