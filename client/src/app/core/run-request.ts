import type { Observable } from 'rxjs';
import type { HttpRequest } from './http-request';
import { lookAgain } from './typed-work';

/**
 * Sends a request for a screen that shows whether one is running. The user has been told of a failure, so only answers
 * are passed on; they come when the request has ended, for another may follow from them.
 */
export function runRequest<T>(
  request: HttpRequest<T> | Observable<T>,
  loading: (on: boolean) => void,
  done: (answer: T) => void = () => {},
): void {
  const answers: T[] = [];
  loading(true);
  request.subscribe({
    next: (answer) => answers.push(answer),
    error: () => loading(false),
    complete: () => {
      loading(false);
      answers.forEach((answer) => done(answer));
      lookAgain();
    },
  });
}
