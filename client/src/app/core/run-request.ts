import { type Observable, tap } from 'rxjs';
import { HttpRequest, isOvertaken } from './http-request';
import { afterSaves, followSave, isFormOpen } from './saving';
import { lookAgain } from './typed-work';

/**
 * Sends a request for a screen that shows whether one is running. The user has been told of a failure, so only answers
 * are passed on; they come when the request has ended, for another may follow from them. A form is locked while it is
 * sent: what is typed meanwhile would be lost. Where somebody else was quicker, `readAgain` shows what is there by now.
 */
export function runRequest<T>(
  request: HttpRequest<T> | Observable<T>,
  loading: (on: boolean) => void,
  done: (answer: T) => void = () => {},
  readAgain = () => {},
): void {
  const answers: T[] = [];
  const isSave = request instanceof HttpRequest && request.changes && isFormOpen();
  loading(true);
  (isSave ? followSave(request) : request).subscribe({
    next: (answer) => answers.push(answer),
    error: (failure) => {
      loading(false);
      if (isOvertaken(failure)) readAgain();
    },
    complete: () => {
      loading(false);
      answers.forEach((answer) => done(answer));
      lookAgain();
    },
  });
}

/**
 * Fetches what the form on the screen needs for a value that was typed or picked. What is pressed right behind it waits
 * for the answer: a form that shows as loading would let it get lost.
 */
export function fetchInTurn<T>(
  request: Observable<T>,
  take: (answer: T) => void,
  asked?: Parameters<typeof afterSaves>[1],
): void {
  afterSaves(() => request.pipe(tap({ next: take, complete: lookAgain })), asked);
}
