import type { HttpFailure } from '@core/http-request';
import { catchError, EMPTY, type Observable } from 'rxjs';

/** What the server may want first: a code that goes to the confirmed addresses, or the password. */
type Proof = 'Change-Email-Phone-Hint' | 'Change-Needs-Password';

/** Opens the window for what the server wants first, in place of telling the user so. */
export const whenRefused = <T>(open: Record<Proof, () => void>) =>
  catchError<T, Observable<never>>((failure: HttpFailure) => {
    if (!Object.hasOwn(open, failure.error)) throw failure;
    open[failure.error as Proof]();
    return EMPTY;
  });
