/*
 * Asks for the contacts with the leading balances on one side of the books and lists them under a
 * total. The saved setting picks the side and the number of rows: read turns it into a request,
 * show keeps the answer in items and total, and the template draws from these two together with
 * the setting. The settings form writes to draft, while read and the body look at setting alone.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { contactPicture } from '@app/masterdata/contact/contact-picture';
import type { WidgetSettings } from '@common/dashboard';
import { LocalCurrencyPipe, LocalDigitsPipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { IconComponent } from '@kit/icons/icon.component';
import { StateComponent } from '@kit/layers/state.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { CountBoxComponent } from '../frame/count-box.component';
import { CountedTotalComponent } from '../frame/counted-total.component';
import type { CountedTotal } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { type LeadingContacts, WidgetReads } from './widget-reads.service';

/**
 * The body and the form test type against 1 alone, so any other value gives the heading Creditors
 * and the red tone. The form itself writes only 1 or 2.
 */
interface Settings extends WidgetSettings {
  /** The side: 1 for debtors, 2 for creditors. */
  type: number;
  /**
   * How many contacts to ask for, at most 100 by the count box. The count inside total is another
   * figure, which comes with the answer.
   */
  count: number;
}

/** Lists those who owe the business most, or whom it owes most. */
@Component({
  selector: 'app-debtors-creditors-widget',
  imports: [
    CountBoxComponent,
    CountedTotalComponent,
    IconComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    RouterLink,
    SelectBoxComponent,
    StateComponent,
    WholeNumbersDirective,
    WidgetFrameComponent,
  ],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.type === 1 ? 'Debtors' : 'Creditors'">
      <ng-template #body>
        @let tone = setting.type === 1 ? 'green' : 'red';
        @if (total.sum >= 0) {
          <app-counted-total [class]="tone" [total]="total" />
        }
        @for (item of items; track item.contact.id) {
          @let contact = item.contact;
          <div class="row">
            <img loading="lazy" [src]="contactPicture(contact, business)" [alt]="contact.displayName" />
            <div class="text">
              <div class="name">
                <a class="text lg-cut" [routerLink]="businessUser.allowContactCard ? address(card, contact.id) : null">
                  {{ contact.code | localDigits }} - <b [lgWholeNumbers]="contact.displayName | localDigits"></b>
                </a>
              </div>
              <div class="name">
                <div class="text facts">
                  <bdi class="lg-cut" [lgWholeNumbers]="contact.category?.path | localDigits"></bdi>
                </div>
                <span class="lg-figures" [class]="tone">{{ item.balance | localCurrency: money }}</span>
              </div>
              <div class="facts">
                @if (contact.mobile) {
                  <span
                    ><lg-icon name="mobile" /><bdi dir="ltr">{{ contact.mobile | localDigits }}</bdi></span
                  >
                }
                @if (contact.phone) {
                  <span
                    ><lg-icon name="phone" /><bdi dir="ltr">{{ contact.phone | localDigits }}</bdi></span
                  >
                }
              </div>
            </div>
          </div>
        } @empty {
          <lg-state text="Nothing-To-Display" />
        }
      </ng-template>
      <ng-template #settings>
        <lg-select-box
          label="Type"
          appLocalizeSelectBox
          [items]="['Debtors', 'Creditors']"
          [value]="draft.type === 1 ? 'Debtors' : 'Creditors'"
          (valueChange)="draft.type = $event === 'Creditors' ? 2 : 1"
        />
        <app-count-box [max]="100" [(value)]="draft.count" />
      </ng-template>
    </app-widget-frame>
  `,
  styleUrl: './rows.scss',
  styles: `
    b {
      font-weight: 500;
    }
  `,
})
export class DebtorsCreditorsWidgetComponent extends ReadingWidget<Settings, LeadingContacts> {
  protected readonly defaults = { type: 1, count: 10 };
  /**
   * A template reaches only the members of its class, so the imported function is held here to be
   * called for each row.
   */
  protected readonly contactPicture = contactPicture;
  protected readonly card = PageUrl.RptContactCard;

  protected items: LeadingContacts['list'] = [];
  /**
   * Has no first value, unlike items: the body reads total.sum without a check and would throw if
   * it were drawn before show has run.
   */
  protected total!: CountedTotal;
  private readonly reads = inject(WidgetReads);

  /**
   * Takes both values from the setting at the moment of the call, so a changed side or count shows
   * only after another read.
   */
  protected read() {
    const { type, count } = this.setting;
    return this.reads.getDebtorsCreditorsSummary(...this.books, { type, count });
  }

  /**
   * Sets the rows and the total from the same answer, so they belong together. The sum isn't added
   * up from the rows but taken as it comes, in the currency of the business. The template leaves
   * the total out when the sum is below zero: with a sum of -500 the rows still stand there, but
   * without a head.
   */
  protected show({ list, sum, count }: LeadingContacts): void {
    this.items = list;
    this.total = { currency: this.business.currency, sum, count };
  }
}
