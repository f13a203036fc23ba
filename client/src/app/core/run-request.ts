import { finalize } from 'rxjs';
import type { HttpRequest } from './http-request';

/** Sends a request for a screen that shows whether one is running. A failure has been told, so only answers count. */
export function runRequest<T>(request: HttpRequest<T>, loading: (on: boolean) => void, done: (answer: T) => void) {
  loading(true);
  request
    .asObservable()
    .pipe(finalize(() => loading(false)))
    .subscribe({ next: done, error: () => {} });
}
