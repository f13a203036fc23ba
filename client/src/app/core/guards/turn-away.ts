import type { Router, UrlTree } from '@angular/router';
import { notifyWarning } from '@kit/layers/notify';
import { PageUrl } from '../page-url';

/**
 * The answer of a guard where a member may not enter. It says why. Who follows a link stays on the page; an address that
 * is opened from outside has no page to stay on.
 */
export function turnAway(router: Router): UrlTree | false {
  notifyWarning('Unauthorized-Access');
  return router.url.startsWith(`${PageUrl.AppHome}/`) ? false : router.parseUrl(PageUrl.Home);
}
