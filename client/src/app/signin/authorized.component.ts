import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { CloudUserService } from '@core/api/cloud-user.service';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { returnAddress } from './return-address';

/** Follows every sign-in: forgets what the session holds of an earlier user, then goes on. */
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
    const goOn = (address: string) => void router.navigateByUrl(address, { replaceUrl: true });
    inject(CloudUserService)
      .getCurrentUser()
      .subscribe({
        next: (user) => {
          sessionService.setCurrentCloudUser(user);
          // Who was on the way to a page goes there; all others see to their account first.
          goOn(user.confirmed || address !== PageUrl.Home ? address : PageUrl.ConfirmAccount);
        },
        error: () => goOn(address), // the guards there decide
      });
  }
}
