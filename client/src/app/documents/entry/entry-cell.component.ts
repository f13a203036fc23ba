/*
 * Chooses the editor for one field of an entry line by the name in `field`, and hands it the
 * line's value and the grid's `cellInfo`. The description and currency editors write back through
 * `cellInfo.setValue`; the others get `cellInfo` itself. On the desktop a field that does not
 * apply is left out, whereas on a phone the detail, currency and amount remain in the form, the
 * latter two read-only where they cannot be changed. The getters read the line afresh, so a new
 * currency changes the editors at the next check.
 */
import { Component, ElementRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { CurrencySelectComponent } from '@app/treasury/fields/currency-select.component';
import type { NumberFormat } from '@common/localization/translator';
import { scopeOfBalance } from '@core/balance-scope';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { UiHelperService } from '@core/ui-helper.service';
import { PopoverComponent } from '@kit/layers/popover.component';
import type { CellInfo } from '@kit/types';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { RepetitiveTextBoxComponent } from '@shared/repetitive-text/repetitive-text-box.component';
import { AccountSelectComponent } from '../account/account-select.component';
import { DetailSelectComponent } from '../account/detail-select.component';
import { isForeign } from './entry';

/**
 * The editor of one field of a line, in its cell or in the line's form on a phone. A cell that means nothing in its line
 * has none, so that the keyboard passes it.
 */
@Component({
  selector: 'app-entry-cell',
  imports: [
    AccountSelectComponent,
    CurrencySelectComponent,
    DetailSelectComponent,
    LocalCurrencyPipe,
    NumericEditableGridCellComponent,
    PopoverComponent,
    RepetitiveTextBoxComponent,
    TranslatePipe,
  ],
  template: `
    @let line = cellInfo.data;
    @let business = businessUser.business;
    @switch (field) {
      @case ('account') {
        <app-account-select
          required
          applyInitialFilter
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [gridCellInfo]="cellInfo"
          [value]="line.account"
          (valueChange)="accountChosen.emit()"
        />
      }
      @case ('detail') {
        @if (line.detailType || mobile) {
          <app-detail-select
            required
            showNewButton
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [account]="line.account"
            [gridCellInfo]="cellInfo"
            [value]="line.detail"
          />
        }
        @if (businessUser.allowContactBalances && !line.isEquityAccount && line.contact; as contact) {
          @let amount = contact.absoluteBalance | localCurrency: { currency: business.currency };
          @let side = contact.balance === 0 ? '' : contact.balance > 0 ? 'Debit' : 'Credit';
          @let scope = balanceScope ? (balanceScope | translate) + ': ' : '';
          @let balance = ('Balance' | translate) + ': ' + scope + amount + ' ' + (side | translate);
          @if (mobile) {
            <div class="balance" [class]="side">{{ balance }}</div>
          } @else {
            <lg-popover passive side="above" [target]="element.firstElementChild!">
              <div class="balance" [class]="side">{{ balance }}</div>
            </lg-popover>
          }
        }
      }
      @case ('description') {
        <app-repetitive-text-box
          maxLength="200"
          [businessUser]="businessUser"
          [gridCellInfo]="cellInfo"
          [value]="line.description"
          (valueChange)="cellInfo.setValue($event)"
        />
      }
      @case ('currency2') {
        @if (line.allowChangeCurrency || mobile) {
          <app-currency-select
            codeOnly
            label=""
            [codes]="business.currenciesFor(line.currency)"
            [readOnly]="!line.allowChangeCurrency"
            [value]="line.currency"
            (valueChange)="cellInfo.setValue($event || business.currency)"
          />
        }
      }
      @case ('amount') {
        @if (foreign || mobile) {
          <app-numeric-editable-grid-cell
            title="Amount"
            [cellInfo]="cellInfo"
            [format]="formatOf(business.currency)"
            [readOnly]="!foreign"
            [allowNegative]="false"
          />
        }
      }
      @default {
        <app-numeric-editable-grid-cell
          [title]="field === 'debit' ? 'Debit' : 'Credit'"
          [cellInfo]="cellInfo"
          [format]="formatOf(line.currency || business.currency)"
          [allowNegative]="false"
        />
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .balance {
      font-size: var(--lg-small);
      white-space: nowrap;
    }
    .Debit {
      color: var(--lg-debit);
    }
    .Credit {
      color: var(--lg-credit);
    }
  `,
})
export class EntryCellComponent {
  /**
   * The names 'account', 'detail', 'description', 'currency2' and 'amount' have their own editors.
   * Whatever else comes here gets the numeric one, titled 'Debit' for 'debit' and 'Credit' for any
   * other name, so a misspelt field would pass as a credit.
   */
  @Input({ required: true }) field = '';
  @Input({ required: true }) cellInfo!: CellInfo;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Carries no value: the host has to know which line this cell belongs to.
   */
  @Output() readonly accountChosen = new EventEmitter<void>();

  /**
   * The host element is laid out with `display: contents` and has no box of its own, so the
   * balance popover is placed by its first child instead.
   */
  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /**
   * Put before the contact's balance when there is one. The sign of the balance becomes a word
   * after the amount: -250 is followed by 'Credit', 250 by 'Debit', and zero by neither.
   */
  protected readonly balanceScope = scopeOfBalance();
  /**
   * Keeps one format object for each currency that this cell has shown.
   */
  private readonly formats = new Map<string, NumberFormat>();

  /**
   * Decides whether the amount in the business's currency can be typed in. With a business in EUR
   * and a line in USD, debit and credit are edited in USD and the amount in EUR; the template
   * leaves the amount out on the desktop when this is false.
   */
  protected get foreign(): boolean {
    return isForeign(this.cellInfo.data, this.businessUser.business);
  }

  /**
   * The template calls this at each change detection, so it must return the same object for the
   * same currency. A new one each time would look like a changed input to the numeric cell.
   */
  protected formatOf(currency: string): NumberFormat {
    const precision = this.businessUser.business.getCurrencyPrecision(currency);
    // The precision is fixed with the first request for a currency. A line that goes from EUR to
    // USD and back gets its first EUR object again.
    if (!this.formats.has(currency)) this.formats.set(currency, { type: 'currency', currency, precision });
    return this.formats.get(currency)!;
  }
}
