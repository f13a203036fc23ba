import { inject } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanDeactivateFn,
  Router,
  type RouterStateSnapshot,
  type Routes,
} from '@angular/router';
import { isSamePage } from '@core/same-page';
import { settled } from '@core/saving';
import { hasUnsavedWork } from '@core/typed-work';
import { WayBack } from '@core/way-back';
import { Layers } from '@kit/layers/layers';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors } from '@kit/layers/notify';
import { catchError, defer, Observable, of, switchMap } from 'rxjs';

/** Asks whether typed work may be given up, and answers once. */
export function askToLeave(messageBox: MessageBoxService): Observable<boolean> {
  return new Observable((asked) => {
    let leave = false;
    messageBox.show({
      title: 'Warning',
      text: 'Leave-Are-You-Sure',
      type: 2,
      onYes: () => {
        leave = true;
        clearErrors(); // They speak of the work that is given up.
      },
      onClose: () => {
        asked.next(leave);
        asked.complete();
      },
    });
  });
}

/**
 * Whether what is on the screen may go: nothing is unsaved, once a running save has ended, or the user says so. Where the
 * session ends, nothing can be saved by itself afterwards.
 */
export const mayLeave = (
  messageBox: MessageBoxService,
  ask = askToLeave,
  { endsSession = false } = {},
): Observable<boolean> => settled().pipe(switchMap(() => (hasUnsavedWork(endsSession) ? ask(messageBox) : of(true))));

/**
 * Fetches the page that comes. The router does so only after it has asked the old one, into which somebody may type until
 * then. What fails here fails there again, and is told.
 */
function fetchNext(next?: RouterStateSnapshot): Observable<unknown> {
  let route = next?.root;
  while (route?.firstChild) route = route.firstChild;
  const load = route?.routeConfig?.loadComponent;
  return load ? defer(async () => load()).pipe(catchError(() => of(null))) : of(null);
}

/**
 * Asks before a page is left. The browser's Back first closes what lies on top. A page is left when
 * nothing on it, or over it, is unsaved, or when the user says so.
 */
export const leaveGuard: CanDeactivateFn<unknown> = (_component, _route, _state, next?: RouterStateSnapshot) => {
  const messageBox = inject(MessageBoxService);
  const way = inject(WayBack);
  if (way.isAgreed) return true;
  const isStep = inject(Router).currentNavigation()?.trigger === 'popstate';
  if (isStep && !way.goes && inject(Layers).goBack()) return false;
  const leaves = () => mayLeave(messageBox, isStep ? (box) => way.stepAfter(askToLeave(box), next?.url) : askToLeave);
  const comes = () => fetchNext(next).pipe(switchMap(leaves));
  return leaves().pipe(switchMap((left) => (left && !hasUnsavedWork() ? comes() : of(left))));
};

/** Adds `leaveGuard` to pages, so that none of them is left without it, nor for the same page about something else. */
export function askingPages(routes: Routes): Routes {
  return routes.map((route) => ({
    ...route,
    ...(route.children && { children: askingPages(route.children) }),
    ...((route.component ?? route.loadComponent) && {
      canDeactivate: [leaveGuard],
      runGuardsAndResolvers: (from: ActivatedRouteSnapshot, to: ActivatedRouteSnapshot) => !isSamePage(from, to),
    }),
  }));
}
