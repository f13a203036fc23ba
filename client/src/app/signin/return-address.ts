import type { ActivatedRouteSnapshot } from '@angular/router';
import { PageUrl } from '@core/page-url';

/**
 * The address that the query's `ret` names, for the router only. Anything but an address inside the app leads home,
 * and so does one of the pages that would lead back here for ever.
 */
export function returnAddress(route: ActivatedRouteSnapshot): string {
  const ret = route.queryParamMap.get('ret') ?? '';
  const inside = /^\/(?![/\\])/.test(ret);
  const passing = [PageUrl.Authorized, PageUrl.Refresh].some((page) => ret.split(/[?#;]/)[0] === page);
  return inside && !passing ? ret : PageUrl.Home;
}
