import { Component } from '@angular/core';
import { DocumentStatus, DocumentType } from '@common/enums';
import { type CurrencyRate, findRate, isSameRate, keptRates } from '@common/money';
import { CurrencyHelper } from '@core/currency-helper';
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
  /** The document's own rates, by which its lines go; null in a business with one currency. */
  private table: CurrencyConversionTable | null = null;
  /** Those with which the lines were worked out last. */
  private usedRates: readonly CurrencyRate[] = [];
  /** The currencies without a rate of the document, because its lines came by several. */
  private mixed: string[] = [];
  /** The currencies whose rate was taken or asked for. */
  private metCurrencies = new Set<string>();
  private readonly kind = documentKind(this.business, this.financialYear);

  protected describe(): RecordEditorConfig<Document> {
    return {
      ...this.kind,
      listUrl: PageUrl.Documents,
      saved: 'Document-Saved',
      create: (previous) => new Document(previous?.dateTime && { dateTime: previous.dateTime }),
      copy: (document) => {
        for (const line of document.transactions ?? []) {
          const { currency, currencyAmount } = line;
          if (isForeign(line, this.business)) {
            line.amount = CurrencyHelper.toHome(this.business, currencyAmount, currency);
          }
        }
        Object.assign(document, {
          number: 0,
          status: DocumentStatus.Draft,
          type: DocumentType.Normal,
          isManual: true,
          locked: false,
          dateTime: DateHelper.today(),
          currencyConversionTable: null,
        });
      },
      currency: ({ currencyConversionTable: table }) =>
        table && this.allowModify && (!this.mobile || this.data.some((line) => line.lacksRate))
          ? { local: false, currency: '', currencyRate: 1, table, mixed: this.mixed }
          : null,
    };
  }

  override get allowModify(): boolean {
    const mayWrite = this.status !== DocumentStatus.Approved || this.businessUser.allowApproveDocument;
    return super.allowModify && mayWrite && this.record.isManual && !this.record.locked;
  }

  override get showHistory(): boolean {
    return super.showHistory && this.record.isManual;
  }

  protected override initUI(): void {
    if (this.record.locked) notifyWarning('Document-Is-Locked');
    if (this.business.supportMultiCurrency) {
      this.table = this.record.currencyConversionTable ??= new CurrencyConversionTable();
    }
    const valued = (this.record.transactions ?? []).filter(({ amount }) => amount);
    this.metCurrencies = new Set(valued.map(({ currency }) => currency));
    const isMixed = (currency: string) => findRate(currency, this.business.currency, this.table?.items) === null;
    this.mixed = this.id ? [...this.metCurrencies].filter(isMixed) : [];
    this.status = this.id ? this.record.status : null;
    super.initUI();
    this.keepRates();
  }

  /** The lines go on with the table that they have. */
  protected override afterSave(): void {
    this.status = this.record.status;
    this.record.currencyConversionTable = this.table;
    super.afterSave();
    this.selects.renewBalances();
  }

  /** Works out the lines anew whose currency has got another rate; all others stay as they were written. */
  override rateChanged(): void {
    const old = this.usedRates;
    this.keepRates();
    const { currency: home } = this.business;
    for (const line of this.data) {
      const [was, is] = [old, this.usedRates].map((rates) => findRate(line.currency, home, rates));
      if (!isSameRate(was, is)) line.updateAmount();
    }
    this.gridEdited();
  }

  /** The document keeps the rates that its lines take from the business's table. */
  private keepRates(): void {
    if (!this.table) return;
    const { currency: home, currencyConversionTable: ofBusiness } = this.business;
    const currencies = this.data.flatMap(({ currency }) => (this.mixed.includes(currency) ? [] : currency));
    this.usedRates = keptRates(home, currencies, this.table.items, ofBusiness?.items);
    this.table.items = [...this.usedRates];
  }

  /** Takes a currency's present rate as soon as the currency is chosen, or asks for one that nobody has entered. */
  override gridEdited(): void {
    super.gridEdited();
    const line = this.data.find((one) => isForeign(one, this.business) && !this.metCurrencies.has(one.currency));
    if (!line) return;
    this.metCurrencies.add(line.currency);
    this.takeRate(line.currency);
  }

  protected override prepare(): boolean {
    const unrated = this.data.find((line) => line.lacksRate && !line.isEmpty);
    if (unrated) return this.awaitRate(unrated.currency);
    if (!super.prepare()) return false;
    this.keepRates();
    if (this.record.status === DocumentStatus.Draft || this.record.transactions!.length) return true;
    // A draft may be empty, and stays one.
    this.record.status = this.status ?? DocumentStatus.Draft;
    notifyError('Document-Is-Empty');
    return false;
  }

  protected rowOf(source: Transaction | null): TransactionLine {
    const line = new TransactionLine(source, this.business, this.table);
    line.currency ||= this.business.currency;
    return line;
  }

  /** The members are copied in this order: the account and the sub-account each clear what depends on them. */
  protected copyInto(target: TransactionLine, source: TransactionLine): void {
    const { account, detail, description, currencyAmount, currency, project, type } = source;
    Object.assign(target, { account, detail, description, currencyAmount, currency, project, type });
    target.updateAmount();
  }

  /** The ways to save; a document that is stored as approved stays so. */
  protected override choices(): MenuItem[] {
    if (this.status === DocumentStatus.Approved) return [];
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
