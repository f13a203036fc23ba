import { GuardsCheckEnd, type Router } from '@angular/router';
import { PageUrl } from '@core/page-url';

/**
 * Opens an address afresh. `change` sets what its screens follow, and is called only once the page that is shown has
 * agreed to go.
 */
export async function openAfresh(router: Router, ret: string, change: () => void): Promise<void> {
  const agreed = router.events.subscribe((event) => {
    if (!(event instanceof GuardsCheckEnd && event.shouldActivate)) return;
    agreed.unsubscribe();
    change();
  });
  await router.navigate([PageUrl.Refresh], { queryParams: { ret } }).finally(() => agreed.unsubscribe());
}
