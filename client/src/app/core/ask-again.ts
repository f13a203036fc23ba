import { retry, throwError, timer } from 'rxjs';
import { isUnanswered } from './http-request';

/** The milliseconds in which a question without an answer is asked again, and those between two tries. */
const patience = 8000;
const pause = 1000;

/** Asks again while no answer comes, before anybody is told. */
export function askAgain<T>() {
  const since = Date.now();
  const delay = (failure: unknown) =>
    isUnanswered(failure) && Date.now() - since < patience ? timer(pause) : throwError(() => failure);
  return retry<T>({ delay });
}
