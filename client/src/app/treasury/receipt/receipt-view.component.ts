/*
 * Shows one stored receipt or payment for reading, with its items and its transactions in two
 * readonly halves. The shared record view takes its settings from describe(), which must do with
 * the type that the caller named. Once the record is there, initUI() puts the settings right by
 * the record's own type and prepares what the template shows. The print popup and the average of
 * due dates work on that same record.
 */
import { Component, inject, Input } from '@angular/core';
import { ReceiptKind, ReceiptType } from '@common/enums';
import { receiptRights } from '@common/receipt-rights';
import { LocalDatePipe } from '@core/localization/pipes';
import type { Check } from '@core/models/check';
import type { Receipt } from '@core/models/receipt';
import { ButtonComponent } from '@kit/buttons/button.component';
import { documentRow } from '@shared/currency-table/currency-row';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordView, type RecordViewConfig } from '@shared/records/record-view';
import { RecordViewComponent } from '@shared/records/record-view.component';
import { DueDateAverageComponent } from '../due-date/due-date-average.component';
import { ReceiptItemRow } from './receipt-item-row';
import { pagesOf } from './receipt-pages';
import { ReceiptPrintSettingComponent } from './receipt-print-setting.component';
import { ReceiptSides } from './receipt-sides';
import { ReceiptTransactionsComponent } from './receipt-transactions.component';
import { RpItemFragmentComponent } from './rp-item-fragment.component';
import { checksOf } from './transactions';

/** A receipt or payment, to be read. */
@Component({
  selector: 'app-receipt-view',
  imports: [
    ButtonComponent,
    DueDateAverageComponent,
    FactComponent,
    FieldsComponent,
    LocalDatePipe,
    ReceiptPrintSettingComponent,
    ReceiptTransactionsComponent,
    RecordViewComponent,
    RpItemFragmentComponent,
  ],
  template: `
    <app-record-view [view]="this">
      <ng-template #buttons>
        @if (selectedChecks.length > 1) {
          <lg-button
            icon="chart"
            tone="blue"
            hint="Average-Due-Date"
            [disabled]="loading"
            (click)="averageDueDateVisible = true"
          />
        }
      </ng-template>
      <ng-template #body>
        <app-fields [hidden]="collapsed">
          <app-fact label="Number" [value]="record.number" />
          <app-fact label="Date" [value]="record.dateTime | localDate" />
          <app-fact label="Document-Title" [value]="record.document?.number" />
          <app-fact label="Invoice" [value]="record.invoice?.number" />
          <app-fact label="Project" [value]="record.project?.title" />
          <app-fact label="Currency-Rate" [value]="rate" />
          <app-fact style="--span: 3" label="Description" [value]="record.description" />
        </app-fields>
        <div class="halves">
          <app-rp-item-fragment
            readonly
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [payment]="isPayment"
            [currency]="record.currency"
            [items]="items"
            [receipt]="record"
          />
          <app-rp-transaction-fragment
            readonly
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [payment]="isPayment"
            [currency]="record.currency"
            [transactions]="record.transactions ?? []"
            [receipt]="record"
          />
        </div>
      </ng-template>
    </app-record-view>
    @if (averageDueDateVisible) {
      <app-due-date-average
        [checks]="selectedChecks"
        [businessUser]="businessUser"
        (closeClick)="averageDueDateVisible = false"
      />
    }
    @if (id) {
      <app-receipt-print-setting
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [printTarget]="printTarget"
        [receipts]="[record]"
        [receiptType]="receiptType"
        [receiptType2]="record.receiptType2"
        [(visible)]="printPopupVisible"
        [(loading)]="loading"
      />
    }
  `,
  styleUrl: '../halves.scss',
  styles: '.halves { border-top: 1px solid var(--lg-line-2); }',
})
export class ReceiptViewComponent extends RecordView<Receipt> {
  @Input() receiptId = 0;
  /**
   * Must be right from the start, since it decides which service loads the record. Unlike the
   * type, it is not corrected afterwards.
   */
  @Input() receiptType = ReceiptKind.Receipt;
  /**
   * Only provisional: the type found in the loaded record replaces it in the settings, the item
   * rows and the printing.
   */
  @Input() receiptType2 = ReceiptType.Receive;

  protected items: ReceiptItemRow[] = [];
  /**
   * Stays empty for a record in the currency of the business.
   */
  protected rate = '';
  /**
   * The button for the average appears only with two or more of these, as a single cheque has
   * nothing to be averaged with.
   */
  protected selectedChecks: Check[] = [];
  protected averageDueDateVisible = false;
  private readonly sides = inject(ReceiptSides);

  /**
   * Gives the settings in force while the record loads. What comes from the side holds for good;
   * the title, the editor's address and the rights from ofType() may be replaced in initUI().
   */
  protected describe(): RecordViewConfig<Receipt> {
    return {
      ...this.sides.describe(this.receiptType, this.business, this.financialYear),
      ...this.ofType(this.receiptType2),
      id: this.receiptId,
      editInNewWindow: true,
    };
  }

  protected get isPayment(): boolean {
    return this.receiptType === ReceiptKind.Payment;
  }

  /**
   * Needs the loaded record, and derives everything afresh from it, so that nothing of an earlier
   * record lingers when it runs again.
   */
  protected override initUI(): void {
    const { items, transactions, receiptType2, currency, currencyRate } = this.record;
    const isForeign = currency !== this.business.currency;
    // With a business in IRR, a record in USD shows the text of its rate, while one in IRR shows
    // nothing.
    this.rate = isForeign ? documentRow(this.business, currency, currencyRate).text : '';
    // Callers that know only the side have guessed the type, which decides on the rights.
    Object.assign(this.config, this.ofType(receiptType2));
    // The type has to be the record's own and not the input, because a row classes its item by it:
    // a contact's receivable is a contact row in a Receive record but an account row in one of
    // type Unknown.
    this.items = (items ?? []).map((item) => new ReceiptItemRow(this.isPayment, item, receiptType2));
    this.selectedChecks = checksOf(transactions ?? []);
  }

  /**
   * Called first with the type from the caller and again with that of the record, so it returns
   * just the settings that depend on the type. A type that the side lacks still finds pages: a
   * payment with the default type Receive gets those of Pay. The rights are asked for with the
   * type as given.
   */
  private ofType(type: ReceiptType) {
    const kind = this.receiptType;
    const { title, editUrl } = pagesOf(kind, type);
    return {
      title,
      editUrl,
      viewPermission: receiptRights(kind, type, 'View'),
      savePermission: receiptRights(kind, type, 'Save'),
      printPermission: receiptRights(kind, type, 'Print'),
    };
  }
}
