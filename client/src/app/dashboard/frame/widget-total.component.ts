/*
 * Draws a tile's main figure: the amount in its currency, the currency's name beside it, and
 * beneath them the first and last day that it covers. The parent hands in everything, and the
 * pipes in the template format and translate it. Icon, caption and basis are left out of the
 * markup while they are empty.
 */
import { Component, Input } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { LocalCurrencyPipe, LocalDatePipe, TranslatePipe } from '@core/localization/pipes';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import type { Period } from './periods';

/** The one large figure of a tile, over the days that it covers. */
@Component({
  selector: 'app-widget-total',
  imports: [IconComponent, LocalCurrencyPipe, LocalDatePipe, TranslatePipe],
  template: `
    <div class="figure" [class]="tone">
      @if (icon) {
        <lg-icon [name]="icon" />
      }
      <b>{{ amount | localCurrency: { currency } }}</b>
      <small>{{ unit }}</small>
      @if (caption) {
        <span>{{ caption | translate }}</span>
      }
    </div>
    <small>
      {{ 'Between' | translate: (period.start | localDate: 'mediumdate') : (period.end | localDate: 'mediumdate') }}
      @if (basis) {
        · {{ basis | translate }}
      }
    </small>
  `,
  styles: `
    .figure {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      gap: 0 6px;
    }
    lg-icon {
      align-self: center;
    }
    b {
      font-size: var(--lg-figure);
      font-weight: 600;
      line-height: 32px;
    }
    small {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    span {
      margin-inline-start: auto;
      font-weight: 500;
    }
    .profit {
      color: var(--lg-green);
    }
    .loss {
      color: var(--lg-red);
    }
  `,
})
export class WidgetTotalComponent {
  @Input({ required: true }) amount = 0;
  @Input({ required: true }) currency = '';
  @Input({ required: true }) period!: Period;
  /**
   * Goes straight into the class list beside `figure`, so its values have to match the class names
   * in the styles. It does not follow from the amount: a negative one stays uncoloured unless the
   * parent passes `loss`.
   */
  @Input() tone: '' | 'profit' | 'loss' = '';
  @Input() icon: IconName | '' = '';
  /** The caption as a message key. */
  @Input() caption: Message = '';
  /** What the figure is made of, where another tile shows another one under the same name: a message key. */
  @Input() basis: Message = '';

  /**
   * A getter, so that the name follows when the parent changes the currency.
   */
  protected get unit(): string {
    return currencyName(translator(), this.currency);
  }
}
