/*
 * Lays out a contact in two lines: name and balance above, then code, one phone number, category
 * and the scope of the balance below. The mobile number wins over the phone, which shows only when
 * there is no mobile. The amount comes from absoluteBalance, so the side it stands on is told by
 * the title and the colour beside it.
 */
import { Component, Input } from '@angular/core';
import { scopeOfBalance } from '@core/balance-scope';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { Contact } from '@core/models/contact';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/** One contact in a select's list: the name and, for who may see it, what is open, and below them how to tell namesakes apart. */
@Component({
  selector: 'app-contact-option',
  imports: [LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe, WholeNumbersDirective],
  template: `
    <div>
      <b class="lg-cut lg-name" [lgWholeNumbers]="contact.displayName | localDigits"></b>
      @if (businessUser.allowContactBalances) {
        <span>
          <bdi>{{ contact.absoluteBalance | localCurrency: businessUser.business }}</bdi>&ngsp;<span
            [class]="contact.balance > 0 ? 'debit' : 'credit'"
            >{{ contact.balanceTitle | translate }}</span
          >
        </span>
      }
    </div>
    <div class="below">
      <span class="facts lg-cut">
        <bdi>{{ contact.code | localDigits }}</bdi>
        @if (contact.mobile || contact.phone; as number) {
          · <bdi dir="ltr">{{ number | localDigits }}</bdi>
        }
        @if (contact.category; as category) {
          · <bdi>{{ category.path | localDigits }}</bdi>
        }
      </span>
      @if (businessUser.allowContactBalances && balanceScope) {
        <span>{{ balanceScope | translate }}</span>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding-block: 2px;
    }
    div {
      display: flex;
      gap: 12px;
      justify-content: space-between;
      white-space: nowrap;
    }
    b {
      font-weight: 500;
    }
    .facts {
      unicode-bidi: normal; // each fact has its own direction, their row that of the page
    }
    .below {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .debit {
      color: var(--lg-debit);
    }
    .credit {
      color: var(--lg-credit);
    }
  `,
})
export class ContactOptionComponent {
  /**
   * The sign of its balance picks the colour: 250 gets the debit class, while -250 and also 0 get
   * credit.
   */
  @Input({ required: true }) contact!: Contact;
  /**
   * Its allowContactBalances is checked in both lines of the template; whatever else tells of a
   * balance needs the same check.
   */
  @Input({ required: true }) businessUser!: BusinessUser;

  /**
   * Read once as the option is created; an empty value leaves the scope out.
   */
  protected readonly balanceScope = scopeOfBalance();
}
