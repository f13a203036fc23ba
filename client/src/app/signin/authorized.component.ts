import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { returnAddress } from './return-address';

/** Follows every sign-in: forgets what the session holds of an earlier user, whom the guard has replaced, and goes on. */
@Component({ selector: 'app-authorized', template: '' })
export class AuthorizedComponent {
  constructor() {
    const sessionService = inject(SessionService);
    const router = inject(Router);
    const address = returnAddress(inject(ActivatedRoute).snapshot);
    inject(UiHelperService).showMainLoading(true);
    sessionService.setBusinessList(null);
    sessionService.setCurrentBusinessUser(null);
    sessionService.setFinancialYearList(null);
    inject(SelectDataSourceBuilder).resetCache();
    // Whoever was on the way to a page goes there; all others see to their account first, until one address is verified.
    const user = sessionService.getCurrentCloudUser().value;
    const isKnown = user?.confirmed || user?.addressConfirmed;
    const next = isKnown || address !== PageUrl.Home ? address : PageUrl.ConfirmAccount;
    void router.navigateByUrl(next, { replaceUrl: true });
  }
}
