/*
 * Deletes the current business after the owner-action component has obtained the password. The
 * wallet is read when the page opens, and money left in it adds a warning that it will be lost.
 */
import { Component, inject } from '@angular/core';
import { BusinessService } from '@core/api/business.service';
import { WalletService } from '@core/api/wallet.service';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { SessionService } from '@core/session.service';
import { HtmlEscapePipe } from '@kit/localization/html-escape.pipe';
import { OwnerActionComponent } from './owner-action.component';

@Component({
  selector: 'app-delete-business',
  imports: [HtmlEscapePipe, LocalCurrencyPipe, LocalDigitsPipe, OwnerActionComponent, TranslatePipe],
  template: `
    <app-owner-action
      title="Delete"
      info="Delete-Confirm"
      button="Delete-OK"
      icon="trash"
      tone="danger"
      success="Business-Deleted-Successfully"
      [infoArgument]="business.name | localDigits | htmlEscape"
      [action]="deleteBusiness"
    >
      @if (balance > 0) {
        <b role="status">{{ 'Delete-Loses-Wallet' | translate: (balance | localCurrency: { currency: 'IRT' }) }}</b>
      }
    </app-owner-action>
  `,
  styles: `
    b {
      grid-column: 1 / -1;
    }
  `,
  host: { style: 'display: flex' },
})
export class DeleteBusinessComponent {
  /** The balance of the wallet, whose money goes with the business. */
  protected balance = 0;
  private readonly businessService = inject(BusinessService);
  /**
   * The page can be built only while a business is current in the session, as the assertion shows.
   */
  protected readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;

  /**
   * The balance is 0 until the wallet answers, so the warning appears only after that, and only
   * for an amount above zero.
   */
  constructor() {
    inject(WalletService)
      .get(this.business)
      .subscribe(({ debit }) => (this.balance = debit));
  }

  protected readonly deleteBusiness = (password: string) =>
    this.businessService.deleteBusiness(this.business, { password });
}
