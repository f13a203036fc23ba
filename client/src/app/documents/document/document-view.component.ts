import { Component, inject } from '@angular/core';
import { DocumentService } from '@core/api/document.service';
import type { Document } from '@core/models/document';
import type { Transaction } from '@core/models/transaction';
import { TransactionLine } from '@core/models/transaction-line';
import { PageUrl } from '@core/page-url';
import type { RecordViewConfig } from '@shared/records/record-view';
import { EntryView, entryViewImports } from '../entry/entry-view';
import { documentKind } from './document-kind';

/** A journal document, read-only. */
@Component({
  selector: 'app-document-view',
  imports: [entryViewImports],
  templateUrl: '../entry/entry-view.html',
  styleUrl: '../entry/entry.scss',
})
export class DocumentViewComponent extends EntryView<Document> {
  protected readonly aggregation = false;
  private readonly kind = documentKind(this.business, this.financialYear);
  private readonly documentService = inject(DocumentService);

  protected describe(): RecordViewConfig<Document> {
    return { ...this.kind, id: this.documentId, editUrl: PageUrl.Document, editInNewWindow: true };
  }

  protected override initUI(): void {
    super.initUI();
    if (this.record.isManual) return;
    this.documentService
      .getReferenceObject(this.business, this.financialYear, { id: this.record.id })
      // The user has been told of a failure, and the document is there without its source.
      .subscribe((source) => (this.source = source));
  }

  protected rowOf(line: Transaction): TransactionLine {
    return new TransactionLine(line, this.business);
  }

  /** An automatic document is changed, and has its history, in the record that it was written for. */
  override get showEdit(): boolean {
    return super.showEdit && this.record.isManual;
  }

  override get showHistory(): boolean {
    return super.showHistory && this.record.isManual;
  }
}
