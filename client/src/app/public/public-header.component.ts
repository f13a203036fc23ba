/*
 * Draws the business's name and the page's title between two images: the business's logo and a
 * fixed one. Until the logo has loaded, the first letter of the legal name stands in its place.
 * The logo's image is hidden rather than left out, because it must be in the page to load and fire
 * the event that reveals it. If loading fails, the letter simply stays.
 */
import { Component, Input, type OnInit } from '@angular/core';
import type { Business } from '@core/models/business';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe } from '@kit/localization/pipes';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/** The business's letterhead above a page for outsiders. */
@Component({
  selector: 'app-public-header',
  imports: [LocalDigitsPipe, WholeNumbersDirective],
  template: `
    <header>
      <img alt="" [hidden]="!hasLogo" [src]="logo" (load)="hasLogo = true" />
      @if (!hasLogo) {
        <span class="initial" aria-hidden="true">{{ business.legalName.charAt(0) }}</span>
      }
      <div>
        <h1>
          <bdi>{{ business.legalName | localDigits }}</bdi>
        </h1>
        <h2><span [lgWholeNumbers]="title | localDigits"></span></h2>
      </div>
      <img src="logo.svg" alt="" />
    </header>
  `,
  styles: `
    header {
      display: flex;
      gap: 12px;
      align-items: center;
      padding: 12px var(--lg-pad);
      border-bottom: 2px solid var(--lg-brand);
    }
    div {
      flex: 1;
      text-align: center;
    }
    h1,
    h2 {
      margin: 0;
      font-size: var(--lg-title);
      font-weight: 600;
    }
    h2 {
      color: var(--lg-ink-2);
      font-size: var(--lg-text);
    }
    .initial,
    img {
      flex: none;
      width: 36px;
      height: 36px;
      object-fit: contain;
    }
    .initial {
      display: grid;
      place-items: center;
      border-radius: 8px;
      background: var(--lg-page);
      font-weight: 600;
    }
  `,
})
export class PublicHeaderComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  /** The title, which is translated already. */
  @Input({ required: true }) title: Message = '';
  protected logo = '';
  protected hasLogo = false;

  /**
   * The inputs are set by now, which they aren't yet in a constructor. The time in the address
   * keeps the browser from showing a logo it cached earlier. It is built once and kept, as a
   * getter would give a new address at every check and load the image over and over.
   */
  ngOnInit(): void {
    this.logo = `${HttpService.apiUrl}bdata/${this.business.key}/logo?d=${Date.now()}`;
  }
}
