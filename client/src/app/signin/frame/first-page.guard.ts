import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { createNavigationLinks } from './navigation';

/** For a year's own address: the first page in the navigation, or the list of businesses without any. */
export const firstPageGuard: CanActivateFn = () => {
  const sessionService = inject(SessionService);
  const businessUser = sessionService.getCurrentBusinessUser().value!;
  const year = sessionService.getCurrentFinancialYear().value!;
  const links = createNavigationLinks(businessUser, year, false, false, [], inject(UiHelperService).isIran());
  // Nobody asked for a new record: with them a group begins, and a line follows.
  const lists = links.slice(links.findIndex(({ separator }) => separator) + 1);
  const first = [links[0], ...lists].find((item) => item?.link);
  return inject(Router).parseUrl(first ? PageUrl.getAppUrl(year, first.link!) : PageUrl.Home);
};
