import type { UrlTree } from '@angular/router';
import { of, throwError, type Observable } from 'rxjs';
import { isUnanswered } from '../http-request';

/**
 * Leads to another page after the server has said no. A broken line says nothing about a page: the failure goes on, and
 * the address stays, to be tried again.
 */
export const unlessLost = (failure: unknown, other: UrlTree): Observable<UrlTree> =>
  isUnanswered(failure) ? throwError(() => failure) : of(other);
