/*
 * Adapts the shared entry view to aggregated documents, joining the common description with the id
 * to show and the page for editing, and turning each stored line into the same row type that the
 * editor uses.
 */
import { Component } from '@angular/core';
import type { DocumentAggregation } from '@core/models/document-aggregation';
import type { Transaction } from '@core/models/transaction';
import { PageUrl } from '@core/page-url';
import type { RecordViewConfig } from '@shared/records/record-view';
import { EntryView, entryViewImports } from '../entry/entry-view';
import { aggregationKind } from './aggregation-kind';
import { DocumentAggregationRow } from './document-aggregation-row';

/** An aggregated document, read-only. */
@Component({
  selector: 'app-document-aggregation-view',
  imports: [entryViewImports],
  templateUrl: '../entry/entry-view.html',
  styleUrl: '../entry/entry.scss',
})
export class DocumentAggregationViewComponent extends EntryView<DocumentAggregation> {
  protected readonly aggregation = true;
  /**
   * An initializer is the right place for this call: it may still inject services, and the base
   * class has already set the business and the year.
   */
  private readonly kind = aggregationKind(this.business, this.financialYear);

  protected describe(): RecordViewConfig<DocumentAggregation> {
    return { ...this.kind, id: this.documentId, editUrl: PageUrl.DocumentAggregation, editInNewWindow: true };
  }

  protected rowOf(line: Transaction): DocumentAggregationRow {
    return new DocumentAggregationRow(line);
  }
}
