import type { ActivatedRouteSnapshot } from '@angular/router';

/**
 * Whether two addresses of a route are one page: about the same record, and with the same in their query. The frame
 * around a page doesn't follow the query, nor does a page the bank's row in it, which goes once it is booked.
 */
export function isSamePage(one: ActivatedRouteSnapshot, other: ActivatedRouteSnapshot): boolean {
  return aboutOf(one) === aboutOf(other);
}

function aboutOf({ pathFromRoot, firstChild, queryParams }: ActivatedRouteSnapshot): string {
  const query = firstChild ? null : { ...queryParams, st_data: undefined };
  return JSON.stringify([pathFromRoot.map(({ params }) => params), query]);
}
