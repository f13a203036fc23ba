/*
 * Shows how the connection to the gateway ended, as told by the query parameters of its address,
 * and passes word to the window that opened it. The message goes out on each emission of the
 * parameters, and only to an opener of the same origin.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import '@common/localization/all-texts';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { TranslatePipe } from '@kit/localization/pipes';

/** The page with which the gateway's small window ends. */
@Component({
  selector: 'app-pay-ping-result',
  imports: [TranslatePipe],
  template: `
    @if (error) {
      <h1 class="red">{{ 'PayPing-Error' | translate }}</h1>
      <p>{{ error | translate }}</p>
    } @else if (success) {
      <h1 class="green">{{ 'PayPing-Connected' | translate }}</h1>
      <p>{{ 'PayPing-Success-Message' | translate }}</p>
    }
  `,
  styleUrl: '../settings.scss',
  styles: `
    :host {
      padding: 48px var(--lg-pad);
      text-align: center;
    }
    h1 {
      font-size: var(--lg-title);
      font-weight: 600;
    }
  `,
})
export class PayPingResultComponent {
  protected error = '';
  protected success = false;

  constructor() {
    // Both inject and takeUntilDestroyed need the injection context, which the constructor gives.
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((query) => {
        // A later emission without an error keeps the earlier one, and the template tests the
        // error before success.
        this.error = query.get('error') || this.error;
        this.success ||= !!query.get('success');
        // The settings that opened the window read the connection again.
        (window.opener as Window | null)?.postMessage(PageUrl.PayPing, location.origin);
      });
    const broadcast = inject(SessionService).getMessageBroadCast();
    // The timeout puts the message off until the current construction is over; the subject is
    // fetched before, as inject would fail inside the callback.
    setTimeout(() => broadcast.next('Hide-SideBar'));
  }
}
