import { booleanAttribute, Component, inject, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/** The page with the cards of products or contacts, for who may see them. */
export function cardPage(of: 'product' | 'contact', member: BusinessUser): string | undefined {
  if (of === 'product') return member.allowProductCard ? PageUrl.RptProductCard : undefined;
  return member.allowContactCard ? PageUrl.RptContactCard : undefined;
}

/**
 * A text that leads to the card of a product or contact, for who may see it; for all others it is plain. Of class
 * "quiet" it has the colour of the text around it, for rows with more important links.
 */
@Component({
  selector: 'app-card-link',
  host: { class: 'lg-cut' },
  imports: [LocalDigitsPipe, RouterLink, WholeNumbersDirective],
  template: `
    @if (address; as address) {
      <a [attr.tabindex]="inGrid ? -1 : null" [target]="newTab ? '_blank' : undefined" [routerLink]="address"
        ><span [lgWholeNumbers]="text | localDigits"></span
      ></a>
    } @else {
      <span [lgWholeNumbers]="text | localDigits"></span>
    }
  `,
  styles: `
    :host {
      display: block;
      font-weight: 500;
    }
    :host(.quiet) a {
      color: inherit;
    }
  `,
})
export class CardLinkComponent {
  @Input({ required: true }) of!: 'product' | 'contact';
  @Input({ required: true }) recordId: number | undefined;
  @Input({ required: true }) text: string | undefined;
  /** The card opens in a new tab, so that a page with typed work stays. */
  @Input({ transform: booleanAttribute }) newTab = false;
  /** Takes the link out of the order of Tab: a grid leads the keyboard to its links itself. */
  @Input() inGrid = true;
  private readonly session = inject(SessionService);

  protected get address(): string | null {
    const page = cardPage(this.of, this.session.getCurrentBusinessUser().value!);
    if (!page || !this.recordId) return null;
    return PageUrl.getAppUrl(this.session.getCurrentFinancialYear().value!, `${page}/${this.recordId}`);
  }
}
