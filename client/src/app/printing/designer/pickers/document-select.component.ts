/*
 * Describes to the shared EntitySelect how journal documents are loaded, searched, sorted and
 * shown. The base class gets all this through config, and the template hands the component itself
 * to the inner select, adding only the look of an item.
 */
import { Component, inject } from '@angular/core';
import { DocumentListViewComponent } from '@app/documents/document/document-list-view.component';
import { DocumentService } from '@core/api/document.service';
import type { Document } from '@core/models/document';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';

/** A select for one of the year's journal documents. */
@Component({
  selector: 'app-document-select',
  imports: [DocumentListViewComponent, EntitySelectComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-document>
        <app-document-list-view [document]="document" [business]="businessUser.business" />
      </ng-template>
    </app-entity-select>
  `,
})
export class DocumentSelectComponent extends EntitySelect<Document> {
  private readonly api = inject(DocumentService);
  /**
   * Fixed for the life of the component, since no input changes which documents are offered.
   */
  readonly config: EntitySelectConfig<Document> = {
    cacheKey: SelectDataSourceBuilder.DocumentDataSource,
    title: 'Select',
    objectTitle: 'Document-Title',
    searchFields: ['description', 'number', 'reference', 'project.title'],
    pageSize: 10,
    // Reads the service only when a page is asked for; business and year come from the caller.
    loadPage: (business, year, options) => this.api.list(business, year, options),
    sort: [{ selector: 'number', desc: false }],
    // A document without a description is shown by its number: an empty description and number 12
    // give '12'.
    display: ({ description, number }) => description || String(number),
  };
}
