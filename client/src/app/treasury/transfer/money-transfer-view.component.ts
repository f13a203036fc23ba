/*
 * Shows a stored transfer with its two halves side by side. The inherited view gets the id from
 * `describe`, and `initUI` then hands the record to both `TransferSide` objects, from which the
 * template reads holder, amount, rate and fee. A side in the business's currency shows a bare
 * amount and no rate; one in USD gets " USD" after its amounts and a line for the rate. The fee
 * appears for a bank, even when it is zero, and for another kind only if there is one.
 */
import { Component, Input } from '@angular/core';
import { LocalCurrencyPipe, LocalDatePipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { MoneyTransfer } from '@core/models/money-transfer';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordView, type RecordViewConfig } from '@shared/records/record-view';
import { RecordViewComponent } from '@shared/records/record-view.component';
import { holderTitles } from '../fields/holders';
import { transferConfig } from './transfer-config';
import { TransferSide } from './transfer-side';

/** A transfer, to be read. */
@Component({
  selector: 'app-money-transfer-view',
  imports: [
    FactComponent,
    FieldsComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalNumberPipe,
    RecordViewComponent,
    TranslatePipe,
  ],
  template: `
    <app-record-view height="auto" [view]="this">
      <ng-template #body>
        <app-fields [hidden]="collapsed">
          <app-fact label="Number" [value]="record.number" />
          <app-fact label="Date" [value]="record.dateTime | localDate" />
          <app-fact label="Document-Title" [value]="record.document?.number" />
          <app-fact label="Project" [value]="record.project?.title" />
          <app-fact style="--span: 4" label="Description" [value]="record.description" />
        </app-fields>
        <div class="halves">
          @for (side of sides; track side) {
            @let currency = side.holder?.currency ?? business.currency;
            @let named = currency === business.currency ? '' : ' ' + currency;
            <section>
              <h2>{{ side.title | translate }}</h2>
              <app-fields columns="3">
                <app-fact style="--span: 2" [label]="titles[side.kind]" [value]="side.holder?.displayName" />
                <app-fact label="Amount" [value]="(side.amount | localCurrency: { currency }) + named" />
                <app-fact label="Reference" [value]="side.reference" />
                @if (named) {
                  <app-fact label="Currency-Rate" [value]="side.rate | localNumber" />
                }
                @if (side.kind === 'bank' || side.fee) {
                  <app-fact label="BankFees" [value]="(side.fee | localCurrency: { currency }) + named" />
                }
              </app-fields>
            </section>
          }
        </div>
      </ng-template>
    </app-record-view>
  `,
  styleUrls: ['../halves.scss', './sides.scss'],
  styles: '.halves { border-top: 1px solid var(--lg-line-2); }',
})
export class MoneyTransferViewComponent extends RecordView<MoneyTransfer> {
  @Input() transferId = 0;

  protected readonly sides = [new TransferSide('from'), new TransferSide('to')];
  /**
   * Names the holder's field after the side's kind.
   */
  protected readonly titles = holderTitles;
  private readonly common = transferConfig(this.business, this.financialYear);

  protected describe(): RecordViewConfig<MoneyTransfer> {
    // The id comes after the spread, so it wins over an entry of the same name in the shared
    // settings.
    return { ...this.common, id: this.transferId };
  }

  protected override initUI(): void {
    // Needs the record, so it can't happen where the sides are created.
    for (const side of this.sides) side.show(this.record);
  }
}
