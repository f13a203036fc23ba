import { Component, inject, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';

/** A text that leads to the card of a product or contact, for who may see it; for all others it is plain. */
@Component({
  selector: 'app-card-link',
  imports: [LocalDigitsPipe, RouterLink],
  template: `
    @if (address; as address) {
      <a [attr.tabindex]="inGrid ? -1 : null" [target]="newTab ? '_blank' : undefined" [routerLink]="address">{{
        text | localDigits
      }}</a>
    } @else {
      {{ text | localDigits }}
    }
  `,
})
export class CardLinkComponent {
  @Input({ required: true }) of!: 'product' | 'contact';
  @Input({ required: true }) recordId: number | undefined;
  @Input({ required: true }) text: string | undefined;
  /** The card opens in a new tab, so that the page with its typed work stays. */
  @Input() newTab = true;
  /** Takes the link out of the order of Tab: a grid leads the keyboard to its links itself. */
  @Input() inGrid = true;
  private readonly session = inject(SessionService);

  protected get address(): string | null {
    const { allowProductCard, allowContactCard } = this.session.getCurrentBusinessUser().value!;
    const [page, allowed] =
      this.of === 'product' ? [PageUrl.RptProductCard, allowProductCard] : [PageUrl.RptContactCard, allowContactCard];
    if (!allowed || !this.recordId) return null;
    return PageUrl.getAppUrl(this.session.getCurrentFinancialYear().value!, `${page}/${this.recordId}`);
  }
}
