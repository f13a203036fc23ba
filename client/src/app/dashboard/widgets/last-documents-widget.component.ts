/*
 * Asks for one short page of journal documents, highest number first, and shows each as a button
 * that opens the document through ItemsViewService. read builds the query from the saved count,
 * and show keeps the rows of the answer for the template.
 */
import { Component, inject } from '@angular/core';
import { DocumentListViewComponent } from '@app/documents/document/document-list-view.component';
import type { WidgetSettings } from '@common/dashboard';
import type { Page } from '@common/filter';
import { DocumentService } from '@core/api/document.service';
import type { Document } from '@core/models/document';
import { StateComponent } from '@kit/layers/state.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { CountBoxComponent } from '../frame/count-box.component';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';

interface Settings extends WidgetSettings {
  count: number;
}

/** Lists the journal documents with the highest numbers. */
@Component({
  selector: 'app-last-documents-widget',
  imports: [CountBoxComponent, DocumentListViewComponent, StateComponent, WidgetFrameComponent],
  template: `
    <app-widget-frame heading="Last-Documents" [widget]="this">
      <ng-template #body>
        @for (document of documents; track document.id) {
          <button type="button" (click)="itemsViewService.showDocument(document.id)">
            <app-document-list-view [document]="document" [business]="business" />
          </button>
        } @empty {
          <lg-state text="Nothing-To-Display" />
        }
      </ng-template>
      <ng-template #settings><app-count-box [min]="5" [max]="20" [(value)]="draft.count" /></ng-template>
    </app-widget-frame>
  `,
  styles: `
    button {
      flex: none;
      padding: 0;
      border-top: 1px solid var(--lg-line);
      text-align: start;
      &:hover {
        background: var(--lg-hover);
      }
    }
  `,
})
export class LastDocumentsWidgetComponent extends ReadingWidget<Settings, Page<Document>> {
  /**
   * Lies within the 5 to 20 that the count box in the settings allows.
   */
  protected readonly defaults = { count: 10 };
  protected documents: Document[] = [];

  protected readonly itemsViewService = inject(ItemsViewService);
  private readonly documentService = inject(DocumentService);

  protected read() {
    // The descending order is what makes these the last documents, as take cuts the list after
    // sorting: with numbers 1 to 35 and a count of 10, the rows are 35 down to 26. Ascending, it
    // would be 1 to 10.
    const sort = [{ selector: 'number', desc: true }];
    return this.documentService.listObservable(...this.books, { take: this.setting.count, sort });
  }

  /**
   * Takes only the rows out of the page, in the order in which they came; nothing is sorted again
   * here.
   */
  protected show({ data }: Page<Document>): void {
    this.documents = data;
  }
}
