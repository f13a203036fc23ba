import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { IconComponent } from '@kit/icons/icon.component';
import { alert } from '@kit/icons/start-drawings';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { LiveTranslatePipe } from './live-translate.pipe';

/**
 * The page to which the payment into a wallet returns. It doesn't say that money has come, for anybody can open its
 * address: the wallet shows that.
 */
@Component({
  selector: 'app-payment-result',
  imports: [CenterPagePanelComponent, IconComponent, LiveTranslatePipe, RouterLink],
  template: `
    <app-center-page-panel>
      <div class="start-form">
        @if (failed) {
          <lg-icon [markup]="alert" />
        }
        <h1 role="status">{{ (failed ? 'Online-Payment-Error' : 'Wallet-Shows-Payments') | translate }}</h1>
        <a routerLink="/">{{ 'Home' | translate }}</a>
      </div>
    </app-center-page-panel>
  `,
  styles: `
    .start-form {
      --lg-icon: 48px;
      text-align: center;
      lg-icon {
        color: var(--lg-red);
      }
    }
  `,
})
export class PaymentResultComponent {
  protected readonly alert = alert;
  protected readonly failed = inject(ActivatedRoute).snapshot.paramMap.get('result') !== 'success';
}
