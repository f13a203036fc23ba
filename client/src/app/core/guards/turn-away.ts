import type { Router, UrlTree } from '@angular/router';
import { notifyWarning } from '@kit/layers/notify';
import { PageUrl } from '../page-url';

/**
 * The answer of a guard where a member may not enter. Who follows a link stays on the page, and is told why; an address
 * that is opened from outside has no page to stay on.
 */
export function turnAway(router: Router): UrlTree | false {
  if (!router.url.startsWith(`${PageUrl.AppHome}/`)) return router.parseUrl(PageUrl.Home);
  notifyWarning('Unauthorized-Access');
  return false;
}
