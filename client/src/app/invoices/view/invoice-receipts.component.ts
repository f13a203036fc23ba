/*
 * Draws one row for each transaction of each receipt, and below them what the invoice has been
 * paid by other means. Receipts and invoice come from the parent, and nothing is loaded here. From
 * their difference the class works out the amount that the listed receipts do not explain. If
 * there is no such amount, no receipt and nothing paid from the contact's account, a single row
 * with a text stands in for the list. Viewing a receipt is left to the parent through an event.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { CheckStatusComponent } from '@app/treasury/check/check-status.component';
import { formerParty } from '@app/treasury/receipt/former-party';
import { currencyPrecision } from '@common/localization/currency-precision';
import { sum } from '@common/money';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Invoice } from '@core/models/invoice';
import type { Receipt } from '@core/models/receipt';
import { ButtonComponent } from '@kit/buttons/button.component';

/** Lists the receipts or payments of an invoice, with a line for each way in which money moved. */
@Component({
  selector: 'app-invoice-receipts',
  imports: [ButtonComponent, CheckStatusComponent, LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe],
  template: `
    <h2>{{ (isPayment ? 'Pay-List' : 'Receive-List') | translate }}</h2>
    <ul>
      @for (receipt of receipts; track $index) {
        @for (line of receipt.transactions; track $index) {
          <li>
            <span class="date">{{ receipt.dateTime | localDate }}</span>
            <span class="way">
              <bdi>{{ line.getDisplayName() | localDigits }}</bdi>
              @if (!isPublic && formerParty(receipt, invoice); as former) {
                <span>{{ 'Booked-On' | translate: former.displayName }}</span>
              }
              @if (line.check) {
                <app-check-status [check]="line.check" />
              }
              @if (line.reference) {
                <span>
                  {{ 'Reference' | translate }}: <b>{{ line.reference | localDigits }}</b>
                </span>
              }
            </span>
            @if (!isPublic) {
              <lg-button text="View" tone="blue" (click)="showReceipt.emit(receipt)" />
            }
            <span class="lg-num">{{ line.amount | localCurrency: { currency: receipt.currency } }}</span>
          </li>
        }
      }
      @if (invoice?.paidSince; as since) {
        <li class="none">
          <span>{{ 'On-Contact-Account' | translate }}</span>
          <span class="lg-num">{{ since | localCurrency: { currency: invoice!.currency } }}</span>
        </li>
      }
      @if (rest > 0) {
        <li class="none">
          <span>{{ (isPayment ? 'Closed-Payments' : 'Closed-Receipts') | translate }}</span>
          <span class="lg-num">{{ rest | localCurrency: { currency: invoice!.currency } }}</span>
        </li>
      } @else if (!receipts.length && !invoice?.paidSince) {
        <li class="none">
          <span>{{ emptyText | translate }}</span>
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
      container-type: inline-size;
    }
    h2 {
      margin: 0;
      padding: 4px var(--lg-pad);
      border-top: 1px solid var(--lg-line-2);
      border-bottom: 1px solid var(--lg-line);
      background: var(--lg-sunken);
      font-size: var(--lg-text);
      font-weight: 600;
    }
    ul {
      margin: 0;
      padding: 0;
    }
    li {
      display: grid;
      grid-template: 'date way view amount' / 96px 1fr auto minmax(var(--amount-width), auto);
      column-gap: var(--lg-gap);
      align-items: center;
      min-height: var(--lg-control);
      padding-inline: var(--lg-pad);
      border-bottom: 1px solid var(--lg-line);
    }
    .none {
      color: var(--lg-ink-2);
    }
    .none :first-child {
      grid-column: date / way;
    }
    .way {
      display: flex;
      flex-wrap: wrap;
      grid-area: way;
      column-gap: 24px;
    }
    lg-button {
      grid-area: view;
      justify-self: end;
    }
    .lg-num {
      grid-area: amount;
    }
    b {
      font-weight: 600;
    }
    @container (width < 480px) {
      li {
        grid-template: 'date amount' 'way view' / 1fr minmax(var(--amount-width), auto);
        padding-block: 8px;
      }
      .way {
        color: var(--lg-ink-2);
        font-size: var(--lg-small);
      }
    }
  `,
})
export class InvoiceReceiptsComponent {
  /** The invoice, if the list is to name what it was paid by receipts that the reader may not see: of a closed bank, say. */
  @Input() invoice: Invoice | null = null;
  /**
   * A receipt with two transactions takes two rows, with the same date and with buttons that emit
   * the same receipt. One without transactions gets no row, yet it counts as present, so the empty
   * text stays away.
   */
  @Input({ required: true }) receipts: Receipt[] = [];
  /**
   * Chooses the wording only, of the heading and the closing rows; amounts are treated alike for
   * receipts and payments.
   */
  @Input() isPayment = false;
  /**
   * Hides the button that opens a receipt and the note that names a former party.
   */
  @Input() isPublic = false;
  @Output() readonly showReceipt = new EventEmitter<Receipt>();

  /**
   * Held as a field because the template cannot call an imported function directly.
   */
  protected readonly formerParty = formerParty;

  /** An invoice may be marked as settled without a receipt. */
  protected get emptyText(): Message {
    // Read when the list would otherwise be blank. An invoice that is paid but still awaits
    // instalments falls through to the second line, as does a missing invoice, and both get the
    // 'No-' text.
    if (this.invoice?.paid && !this.invoice.awaitsInstallments) return this.isPayment ? 'Paid' : 'Received';
    return this.isPayment ? 'No-Payments' : 'No-Receipts';
  }

  /**
   * What the invoice counts as paid beyond the listed receipts: 1000 paid with receipts of 600 and
   * 300 leaves 100, which gets a row of its own. Zero or less shows no such row.
   */
  protected get rest(): number {
    // Without an invoice there is nothing to compare with. The zero also keeps the template from
    // the row that reads `invoice!.currency`.
    if (!this.invoice) return 0;
    const { paidAmount, currency } = this.invoice;
    // `sum` is given the precision of the currency, since plain subtraction can leave a trace: 0.8
    // - 0.7 - 0.1 comes to about 8e-17 in floating point, which would already pass the test `rest
    // > 0`. The whole `amount` of each receipt is taken off, not its single transactions.
    return sum([paidAmount, ...this.receipts.map(({ amount }) => -amount)], currencyPrecision(currency));
  }
}
