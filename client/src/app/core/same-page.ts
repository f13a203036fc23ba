import type { ActivatedRouteSnapshot, Router } from '@angular/router';

/**
 * Whether two addresses of a route are one page: about the same record, and with the same in their query. The frame
 * around a page doesn't follow the query, nor does a page the bank's row in it, which goes once it is booked.
 */
export function isSamePage(one: ActivatedRouteSnapshot, other: ActivatedRouteSnapshot): boolean {
  return aboutOf(one) === aboutOf(other);
}

/** Lets the page on the screen count as one of another year, in which it has gone on: its old address is another page now. */
export function goOnInYear({ routerState }: Router, key: string): void {
  for (let route: ActivatedRouteSnapshot | null = routerState.snapshot.root; route; route = route.firstChild)
    if (route.params['key']) route.params = { ...route.params, key };
}

function aboutOf({ pathFromRoot, firstChild, queryParams }: ActivatedRouteSnapshot): string {
  const query = firstChild ? null : { ...queryParams, st_data: undefined };
  return JSON.stringify([pathFromRoot.map(({ params }) => params), query]);
}
