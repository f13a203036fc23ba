import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, inject, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';
import { type BalanceIn, settledIn } from '@common/reports/contact-card';
import { CardReportService } from '@core/api/card-report.service';
import { scopeOfBalance } from '@core/balance-scope';
import { CurrencyHelper } from '@core/currency-helper';
import { HttpService } from '@core/http.service';
import { beforeSaves } from '@core/saving';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import { typeOn } from '@kit/editors/type-on';
import { of, type Subscription } from 'rxjs';

/** What a contact owes or is owed, in the currency of a record. Where the host takes it over, it is a button. */
@Component({
  selector: 'app-contact-balance',
  imports: [LocalCurrencyPipe, NgTemplateOutlet, TranslatePipe],
  template: `
    {{ 'Balance' | translate }}:
    @if (taken.observed) {
      <button type="button" (click)="taken.emit(balance)" (keydown)="typeOn($event)">
        <ng-container *ngTemplateOutlet="sum" />
      </button>
    } @else {
      <ng-container *ngTemplateOutlet="sum" />
    }
    <ng-template #sum>
      @if (balance !== null) {
        @let shown = balance;
        @if (balanceScope) {
          {{ balanceScope | translate }}:
        }
        <b [class.debit]="shown > 0" [class.credit]="shown < 0">
          {{ (shown < 0 ? -shown : shown) | localCurrency: { currency } }}
          @if (shown) {
            {{ (shown > 0 ? 'Debit-Short' : 'Credit-Short') | translate }}
          }
        </b>
        @if (countedIn; as counted) {
          ({{ counted | translate }})
        }
      }
    </ng-template>
  `,
  styles: `
    :host {
      display: block;
      margin-top: 2px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    button {
      padding: 0;
    }
    @media (pointer: coarse) {
      button {
        min-height: 32px;
      }
    }
    b {
      font-weight: 600;
    }
    .debit {
      color: var(--lg-debit);
    }
    .credit {
      color: var(--lg-credit);
    }
  `,
})
export class ContactBalanceComponent implements OnChanges {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) contact!: Contact;
  /** The record's currency. */
  @Input({ required: true }) currency!: string;
  /** What one unit of it is worth in the business's own. */
  @Input({ required: true }) rate!: number;
  /** The record's date, whose rates hold for what is open in other currencies. */
  @Input({ required: true }) dateTime!: Date;
  /** Whether the host has taken over the balance, and follows it. */
  @Input() isTaken = false;
  /** Takes over the balance; null while it has not come. */
  @Output() readonly taken = new EventEmitter<number | null>();

  protected readonly typeOn = typeOn;
  protected readonly balanceScope = scopeOfBalance();
  private found: BalanceIn | null = null;
  private request?: Subscription;
  private readonly cards = inject(CardReportService);
  private readonly http = inject(HttpService);

  ngOnChanges({ contact, currency, dateTime, rate }: SimpleChanges): void {
    if (rate) queueMicrotask(() => this.tellTaken());
    if (!contact && !currency && !dateTime) return;
    const { balance, id: contactId } = this.contact;
    // A stored record may name a contact whose account is hidden from the member.
    const inBooks = { own: 0, others: balance, inBooks: balance };
    this.request?.unsubscribe();
    // Dollars that a contact owes are worth more or less by now than in the books.
    this.found = this.business.supportMultiCurrency ? null : inBooks;
    if (this.found) return;
    const asked = { contactId, currency: this.currency, dateTime: this.dateTime };
    const answer = this.cards
      .getContactBalance(this.business, this.financialYear, asked)
      .handleError((failure) => (failure.status === 404 ? of(inBooks) : this.http.defaultErrorHandler(failure)));
    // A save that follows the balance waits for it.
    this.request = (this.isTaken ? beforeSaves(answer) : answer).subscribe((found) => {
      this.found = found;
      this.tellTaken();
    });
  }

  private tellTaken(): void {
    if (this.isTaken && this.found) this.taken.emit(this.balance);
  }

  /** What makes the balance another one than the statement shows, which goes by the books and by each currency. */
  protected get countedIn(): MessageKey | null {
    const { own, inBooks } = this.found!;
    const isOwn = this.currency === this.business.currency;
    if (this.balance === (isOwn ? inBooks : own)) return null;
    return isOwn ? 'At-The-Days-Rates' : 'With-Other-Currencies';
  }

  /** What the contact owes, or below zero is owed; null until it has come. */
  protected get balance(): number | null {
    return this.found && CurrencyHelper.fixAmount(settledIn(this.found, this.rate), this.currency);
  }
}
