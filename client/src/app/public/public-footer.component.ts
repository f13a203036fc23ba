/*
 * Draws the business's contact details as labelled rows, taken from the one business it is given.
 * Only the legal name has a row in every case; each of the others goes when its value is empty.
 * The address and the phone numbers are put together by getters, and both ask for the current
 * language, so they follow a change of it.
 */
import { Component, Input } from '@angular/core';
import { addressLine } from '@common/address-line';
import { translator } from '@common/localization/translator';
import type { Business } from '@core/models/business';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';

/** Tells how the business is reached, below a page for outsiders. */
@Component({
  selector: 'app-public-footer',
  imports: [LocalDigitsPipe, TranslatePipe],
  template: `
    <footer>
      <div>
        <b
          ><bdi>{{ business.legalName | localDigits }}</bdi></b
        >
      </div>
      @if (address; as address) {
        <div>
          {{ 'Address' | translate }}:
          <b
            ><bdi>{{ address | localDigits }}</bdi></b
          >
        </div>
      }
      @if (phones; as phones) {
        <div>
          {{ 'Phone' | translate }}: <b>{{ phones | localDigits }}</b>
        </div>
      }
      @if (business.email) {
        <div>
          {{ 'Email' | translate }}: <b dir="ltr">{{ business.email }}</b>
        </div>
      }
      @if (business.website) {
        <div>
          {{ 'Website' | translate }}: <b dir="ltr">{{ business.website }}</b>
        </div>
      }
    </footer>
  `,
  styles: `
    footer {
      padding: 12px var(--lg-pad);
      background: var(--lg-page);
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    b {
      font-weight: 600;
      unicode-bidi: isolate;
    }
  `,
})
export class PublicFooterComponent {
  @Input({ required: true }) business!: Business;

  /**
   * An empty line hides the whole row, as the template tests the result before drawing the label.
   */
  protected get address(): string {
    const { country, state, city, address } = this.business;
    return addressLine(this.persian, country, state, city, address);
  }

  /**
   * Empty numbers are dropped before joining, so a phone without a fax gives just the phone, with
   * no separator left over. With neither, the result is '' and the row goes. Persian text gets its
   * own comma.
   */
  protected get phones(): string {
    const { phone, fax } = this.business;
    return [phone, fax].filter((number) => number).join(this.persian ? '، ' : ', ');
  }

  private get persian(): boolean {
    return translator().language === 'fa';
  }
}
