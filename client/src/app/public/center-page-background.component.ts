/*
 * Gives public pages their ground and shows the states that they have in common. It keeps no state
 * of its own: the template reads everything from the `page` it is given. A page that is gone comes
 * first, then a failed load, then the loading sign. Once there is data, a later failure doesn't
 * hide it. The projected content is there in every case, so a page must hold back its own parts
 * until its data has come.
 */
import { Component, Input } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { LoadingComponent } from '@shared/loading.component';
import { PaymentOutcomeComponent } from './payment-outcome.component';
import type { PublicPage } from './public-page';

/** The ground of a page for outsiders: a white sheet in the window's middle, with none of our frame. */
@Component({
  selector: 'app-center-page-background',
  imports: [ButtonComponent, LoadingComponent, PaymentOutcomeComponent, StateComponent],
  host: { tabindex: '0' }, // The sheet can have the focus, for it scrolls, also by keys.
  template: `
    @if (page.isGone) {
      <app-payment-outcome
        note="Payment-Arrived-Link-Ended"
        [error]="page.paymentError"
        [success]="page.paymentSuccess"
      />
    } @else if (page.failed && !page.data) {
      <lg-state error text="Load-Failed" role="alert">
        <lg-button look="outlined" icon="refresh" text="Try-Again" (click)="page.tryAgain()" />
      </lg-state>
    } @else if (!page.data) {
      <app-loading />
    }
    <ng-content />
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      display: flex;
      flex-direction: column;
      overflow-y: auto;
      overflow-wrap: anywhere;
      outline: none;
      padding-inline: max(0px, (100vw - var(--sheet, 1100px)) / 2);
      background: var(--lg-page);
    }
    @media print {
      :host {
        position: static;
        display: block;
        padding: 0;
      }
    }
    app-loading,
    lg-state {
      margin: auto;
    }
    app-payment-outcome {
      flex: 1;
      background: var(--lg-surface);
    }
  `,
})
export class CenterPageBackgroundComponent {
  /**
   * A page passes itself in here with `[page]="this"`. The type asks only for data with a
   * `business`, so pages with different data fit.
   */
  @Input({ required: true }) page!: PublicPage<{ business: object }>;
}
