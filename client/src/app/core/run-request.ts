import { type Observable, finalize } from 'rxjs';
import { HttpRequest } from './http-request';

/** Sends a request for a screen that shows whether one is running. A failure has been told, so only answers count. */
export function runRequest<T>(
  request: HttpRequest<T> | Observable<T>,
  loading: (on: boolean) => void,
  done: (answer: T) => void,
) {
  loading(true);
  const answers: Observable<T> = request instanceof HttpRequest ? request.asObservable() : request;
  answers.pipe(finalize(() => loading(false))).subscribe({ next: done, error: () => {} });
}
