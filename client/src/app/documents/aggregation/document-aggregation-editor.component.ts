/*
 * Adapts the shared entry editor to aggregated documents: it supplies the record's configuration
 * and the row type, and takes its template from the entry folder. Stored lines become rows through
 * rowOf, and copyInto fills one row from another.
 */
import { Component } from '@angular/core';
import { DocumentAggregation } from '@core/models/document-aggregation';
import type { Transaction } from '@core/models/transaction';
import { PageUrl } from '@core/page-url';
import type { RecordEditorConfig } from '@shared/records/record-editor';
import { EntryEditor, entryEditorImports } from '../entry/entry-editor';
import { aggregationKind } from './aggregation-kind';
import { DocumentAggregationRow } from './document-aggregation-row';

/** An aggregated document. Its sides may differ: it may stand for a part of the accounts. */
@Component({
  selector: 'app-document-aggregation-editor',
  imports: [entryEditorImports],
  templateUrl: '../entry/entry-editor.html',
  styleUrl: '../entry/entry.scss',
})
export class DocumentAggregationEditorComponent extends EntryEditor<DocumentAggregation, DocumentAggregationRow> {
  protected readonly aggregation = true;
  protected readonly stateKey = 'grid-document-aggregation-v1';
  private readonly kind = aggregationKind(this.business, this.financialYear);

  protected describe(): RecordEditorConfig<DocumentAggregation> {
    return {
      ...this.kind,
      listUrl: PageUrl.DocumentAggregations,
      saved: 'Document-Saved',
      // A new document takes over the date of the previous one, if there is one with a date, and
      // nothing else from it.
      create: (previous) => new DocumentAggregation(previous?.dateTime && { dateTime: previous.dateTime }),
    };
  }

  /**
   * An empty list counts as all empty too, so saving is also disabled without rows. Debit and
   * credit are not compared here.
   */
  override get disableSave(): boolean {
    return this.data.every((row) => row.isEmpty);
  }

  protected rowOf(line: Transaction | null): DocumentAggregationRow {
    return new DocumentAggregationRow(line);
  }

  /**
   * The target keeps its own transactionId and the account on which it was made. An account with
   * EntryType.None is therefore valid in the copy only if the target itself came from that
   * account.
   */
  protected copyInto(
    target: DocumentAggregationRow,
    { account, description, amount, type }: DocumentAggregationRow,
  ): void {
    Object.assign(target, { account, description, amount, type });
  }
}
