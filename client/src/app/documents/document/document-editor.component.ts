import { Component } from '@angular/core';
import { DocumentStatus, DocumentType } from '@common/enums';
import { DateHelper } from '@core/date-helper';
import { CurrencyConversionTable } from '@core/models/currency-conversion-table';
import { Document } from '@core/models/document';
import type { Transaction } from '@core/models/transaction';
import { TransactionLine } from '@core/models/transaction-line';
import { PageUrl } from '@core/page-url';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifyError, notifyWarning } from '@kit/layers/notify';
import type { RecordEditorConfig } from '@shared/records/record-editor';
import { isForeign } from '../entry/entry';
import { EntryEditor, entryEditorImports } from '../entry/entry-editor';
import { documentKind } from './document-kind';

/**
 * The editor of a journal document that is written by hand. Those that the system wrote for other records are only read
 * here.
 */
@Component({
  selector: 'app-document-editor',
  imports: [entryEditorImports],
  templateUrl: '../entry/entry-editor.html',
  styleUrl: '../entry/entry.scss',
})
export class DocumentEditorComponent extends EntryEditor<Document, TransactionLine> {
  protected readonly aggregation = false;
  protected readonly stateKey = 'grid-document-v1';
  private readonly askedRates = new Set<string>();
  private readonly kind = documentKind(this.business, this.financialYear);

  protected describe(): RecordEditorConfig<Document> {
    return {
      ...this.kind,
      listUrl: PageUrl.Documents,
      saved: 'Document-Saved',
      create: (previous) => new Document(previous?.dateTime && { dateTime: previous.dateTime }),
      copy: (document) =>
        Object.assign(document, {
          number: 0,
          status: DocumentStatus.Draft,
          type: DocumentType.Normal,
          isManual: true,
          locked: false,
          dateTime: DateHelper.today(),
        }),
      currency: ({ currencyConversionTable: table }) =>
        table && this.allowModify && (!this.mobile || this.data.some((line) => line.lacksRate))
          ? { local: false, currency: '', currencyRate: 1, table }
          : null,
    };
  }

  override get allowModify(): boolean {
    return super.allowModify && this.record.isManual && !this.record.locked;
  }

  override get showHistory(): boolean {
    return super.showHistory && this.record.isManual;
  }

  protected override initUI(): void {
    if (this.record.locked) notifyWarning('Document-Is-Locked');
    if (this.business.supportMultiCurrency) this.record.currencyConversionTable ??= new CurrencyConversionTable();
    this.status = this.id ? this.record.status : null;
    super.initUI();
  }

  /** The lines go on with the table that they hold. */
  protected override afterSave(): void {
    this.status = this.record.status;
    this.record.currencyConversionTable = this.data[0]?.currencyTable ?? this.record.currencyConversionTable;
    this.selects.renewBalances();
  }

  override rateChanged(_rate: number, currency?: string): void {
    const changed = this.data.filter((line) =>
      currency ? line.currency === currency : isForeign(line, this.business),
    );
    for (const line of changed) line.updateAmount();
    this.gridEdited();
  }

  /** Asks for a currency's rate as soon as the currency is chosen, if nobody has entered the rate. */
  override gridEdited(): void {
    super.gridEdited();
    const unrated = this.data.find((line) => line.lacksRate && !this.askedRates.has(line.currency));
    if (!unrated) return;
    this.askedRates.add(unrated.currency);
    this.askRate(unrated.currency);
  }

  protected override prepare(): boolean {
    const unrated = this.data.find((line) => line.lacksRate && !line.isEmpty);
    if (unrated) this.askRate(unrated.currency);
    if (unrated || !super.prepare()) return false;
    if (this.record.status === DocumentStatus.Draft || this.record.transactions!.length) return true;
    // A draft may be empty, and stays one.
    this.record.status = this.status ?? DocumentStatus.Draft;
    notifyError('Document-Is-Empty');
    return false;
  }

  protected rowOf(source: Transaction | null): TransactionLine {
    const line = new TransactionLine(source, this.business, this.record.currencyConversionTable);
    line.currency ||= this.business.currency;
    return line;
  }

  /** The members are copied in this order: the account and the sub-account each clear what depends on them. */
  protected copyInto(target: TransactionLine, source: TransactionLine): void {
    const { account, detail, description, currencyAmount, currency, project, type } = source;
    Object.assign(target, { account, detail, description, currencyAmount, currency, project, type });
    target.updateAmount();
  }

  /** The ways to save; a document that is approved stays so. */
  protected override choices(): MenuItem[] {
    if (this.record.status === DocumentStatus.Approved) return [];
    const saveAs = (status: DocumentStatus) => () => {
      this.record.status = status;
      this.save();
    };
    return [
      { text: 'Save-Draft', icon: 'save', action: saveAs(DocumentStatus.Draft) },
      {
        text: 'Save-Approved',
        icon: 'check',
        tone: 'success',
        visible: this.businessUser.allowApproveDocument,
        action: saveAs(DocumentStatus.Approved),
      },
    ];
  }
}
