import { type HttpRequest, isOvertaken, isUnanswered } from '@core/http-request';
import { clearErrors, notifyError } from '@kit/layers/notify';
import { type Observable, tap } from 'rxjs';

/** Shows in a list what has become of the failed calls for its rows. */
export class CallOutcome {
  /** Whether the popup that is open has had no answer. */
  private isAwaited = false;

  constructor(
    /** Reads the rows again; `wasLost` says that they alone tell whether a call was done. */
    private readonly readAgain: (wasLost: boolean) => void,
    private readonly isPopupOpen = () => false,
  ) {}

  follow<T>(request: HttpRequest<T>): Observable<T> {
    // Behind the usual handler, whose notice is replaced.
    return request.asObservable().pipe(
      tap({
        next: () => (this.isAwaited = false),
        error: (failure) => (request.changes || isOvertaken(failure)) && this.show(failure),
      }),
    );
  }

  show(failure: unknown): void {
    if (isOvertaken(failure)) this.readAgain(false);
    if (!isUnanswered(failure)) return;
    // The same can be asked for once more as long as its popup is open.
    this.isAwaited = this.isPopupOpen();
    if (!this.isAwaited) this.leaveToList();
  }

  popupClosed(): void {
    if (this.isAwaited) this.leaveToList();
    this.isAwaited = false;
  }

  private leaveToList(): void {
    clearErrors();
    notifyError('List-Tells-Outcome');
    this.readAgain(true);
  }
}
