import { InjectionToken } from '@angular/core';

/** Fetches a part of the program that a control needs. The app may provide another way, for broken lines. */
export const fetchPart = new InjectionToken<<T>(fetch: () => Promise<T>) => Promise<T>>('fetchPart', {
  providedIn: 'root',
  factory: () => (fetch) => fetch(),
});
