import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { alert, success } from '@kit/icons/start-drawings';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { LiveTranslatePipe } from './live-translate.pipe';
import { StartIconComponent } from './start-icon.component';

/** The page to which an online payment returns. */
@Component({
  selector: 'app-payment-result',
  imports: [CenterPagePanelComponent, LiveTranslatePipe, RouterLink, StartIconComponent],
  template: `
    <app-center-page-panel>
      <div class="start-form" [class.failed]="!paid">
        <app-start-icon [markup]="paid ? icons.success : icons.alert" />
        <h1 role="status">{{ (paid ? 'Online-Payment-Success' : 'Online-Payment-Error') | translate }}</h1>
        <a routerLink="/">{{ 'Home' | translate }}</a>
      </div>
    </app-center-page-panel>
  `,
  styles: `
    .start-form {
      --lg-icon: 48px;
      text-align: center;
      app-start-icon {
        color: var(--lg-green);
      }
      &.failed app-start-icon {
        color: var(--lg-red);
      }
    }
  `,
})
export class PaymentResultComponent {
  protected readonly icons = { alert, success };
  protected readonly paid = inject(ActivatedRoute).snapshot.paramMap.get('result') === 'success';
}
