/*
 * Draws a money holder as a panel with its picture, code and name, a mark on the default one, and
 * its balance. The balance and the link to its report appear only for a user with the report
 * permission named in the view's config. What is common to the rows comes from view, what differs
 * from holder. The currency is written out only where it isn't the business's own.
 */
import { Component, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { MoneyHolder } from '@core/models/money-holder';
import { PageUrl } from '@core/page-url';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import type { HolderListView } from './holder-list-view';

/** The view of a money holder's row; a further line about it stands inside. */
@Component({
  selector: 'app-holder-list-view',
  imports: [CurrencyAmountComponent, LocalDigitsPipe, RouterLink, TranslatePipe],
  template: `
    <div class="panel" [class]="view.config.panelClass" [class.compact]="view.compact">
      <img class="logo-icon" [src]="apiUrl + view.picture" [alt]="holder.name" />
      <div class="names">
        <h3>
          {{ holder.code | localDigits }} - {{ holder.name | localDigits }}
          @if (holder.isDefault) {
            <span class="default">{{ 'Default' | translate }}</span>
          }
        </h3>
        <ng-content />
      </div>
      @if (view.businessUser.hasPermission(view.config.reportPermission)) {
        <div class="money lg-figures">
          <div dir="ltr">
            @if (holder.currency !== view.businessUser.business.currency) {
              <small>{{ holder.currency }}</small>
            }
            <app-currency-amount
              positiveClass="balance positive"
              negativeClass="balance negative"
              [amount]="holder.currencyBalance"
              [currency]="holder.currency"
            />
          </div>
          @if (reportAddress; as address) {
            <a [routerLink]="address" [queryParams]="{ id: holder.id }">{{ view.config.reportText | translate }}</a>
          }
        </div>
      }
    </div>
  `,
  styleUrl: './holder-list-view.component.scss',
})
export class HolderListViewComponent {
  @Input({ required: true }) view!: HolderListView;
  @Input({ required: true }) holder!: MoneyHolder;
  /**
   * Goes straight before view.picture in the template, with no separator added between them.
   */
  protected readonly apiUrl = HttpService.apiUrl;

  /**
   * Null takes away only the link; the balance beside it stays.
   */
  protected get reportAddress(): string | null {
    const { showTransactions, financialYear, config } = this.view;
    // The address can't be built without a financial year, so a missing one hides the link just as
    // showTransactions being off does.
    if (!showTransactions || !financialYear) return null;
    // Names the report alone; the template adds the holder's id as a query parameter.
    return PageUrl.getAppUrl(financialYear, config.reportUrl);
  }
}
