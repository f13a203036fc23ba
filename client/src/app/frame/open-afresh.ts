import { GuardsCheckEnd, type Router } from '@angular/router';
import { PageUrl } from '@core/page-url';
import { sameVisit } from '@core/way-back';

/**
 * Opens an address afresh. `change` sets what its screens follow, and is called only once the page that is shown has
 * agreed to go. That page opened anew stands in the browser's history once, and keeps its filters.
 */
export async function openAfresh(router: Router, ret: string, change = () => {}): Promise<void> {
  const agreed = router.events.subscribe((event) => {
    if (!(event instanceof GuardsCheckEnd && event.shouldActivate)) return;
    agreed.unsubscribe();
    change();
  });
  const extras = { queryParams: { ret }, ...(ret === router.url && { replaceUrl: true, info: sameVisit }) };
  await router.navigate([PageUrl.Refresh], extras).finally(() => agreed.unsubscribe());
}
