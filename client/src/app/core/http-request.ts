import { catchError, config, lastValueFrom, Observable, type OperatorFunction, throwError } from 'rxjs';

/** The failure of a call: an answer that says no, or no answer at all (status 0). */
export class HttpFailure extends Error {
  constructor(
    readonly status: number,
    /** The answer's body: a message key or a sentence. */
    readonly error: string,
  ) {
    super(`${status} ${error}`);
  }
}

/** Whether a call has had no answer: nobody knows what became of it. */
export const isUnanswered = (failure: unknown): boolean => failure instanceof HttpFailure && failure.status === 0;

/** Whether a new password has signed the user out. */
export const isPasswordNew = ({ error }: HttpFailure): boolean =>
  error === ('Password-Was-Changed' satisfies MessageKey);

/** The user was asked about a call and said no. */
export class Declined extends Error {}

/**
 * Whether somebody else may have been quicker: the server refuses what the screen offers, or the user was told that a
 * record has changed, and said no. The screen then reads it again.
 */
export const isOvertaken = (failure: unknown): boolean =>
  failure instanceof Declined || (failure instanceof HttpFailure && [400, 404].includes(failure.status));

// Whoever subscribes need not hear of a failure: the user has been told already, or has said no. All else is a fault.
config.onUnhandledError = (error) => {
  if (!(error instanceof HttpFailure || error instanceof Declined)) throw error;
};

/** Takes a failure and gives the stream that stands in for the answer. */
export type ErrorHandler = (failure: any) => Observable<any>;

/**
 * A call that is sent when somebody subscribes, and once for each of them. Its usual error handler stands behind all
 * operators, so it also hears what they raise.
 */
export class HttpRequest<T> extends Observable<T> {
  constructor(
    private readonly answer: Observable<any>,
    private readonly usualHandler: ErrorHandler,
    /** Whether the call may change something on the server. */
    readonly changes = false,
  ) {
    super((subscriber) => answer.pipe(catchError((failure) => usualHandler(failure))).subscribe(subscriber));
  }

  /** Handles a failure in place of the usual handler. What is piped next takes what the handler gives for an answer. */
  handleError(handler: ErrorHandler): HttpRequest<T> {
    const answer = this.answer.pipe(catchError((failure) => handler(failure)));
    return new HttpRequest(answer, (failure) => throwError(() => failure), this.changes);
  }

  /** Tells of a failure in another way. Unlike one that is handled, it is still open to what is piped next. */
  toldBy(handler: ErrorHandler): HttpRequest<T> {
    return new HttpRequest(this.answer, handler, this.changes);
  }

  override pipe(): HttpRequest<T>;
  override pipe<A>(a: OperatorFunction<T, A>): HttpRequest<A>;
  override pipe<A, B>(a: OperatorFunction<T, A>, b: OperatorFunction<A, B>): HttpRequest<B>;
  override pipe<A, B, C>(
    a: OperatorFunction<T, A>,
    b: OperatorFunction<A, B>,
    c: OperatorFunction<B, C>,
  ): HttpRequest<C>;
  override pipe(...operators: OperatorFunction<any, any>[]): HttpRequest<any>;
  override pipe(...operators: OperatorFunction<any, any>[]): HttpRequest<any> {
    const answer = operators.reduce((stream, operator) => operator(stream), this.answer);
    return new HttpRequest(answer, this.usualHandler, this.changes);
  }

  /** The call with its error handler: what is piped next stands behind that. */
  asObservable(): Observable<T> {
    return this.handleError(this.usualHandler);
  }

  /** The last value; undefined when the error handler swallowed a failure. */
  override toPromise(): Promise<any> {
    return lastValueFrom(this as Observable<T>, { defaultValue: undefined });
  }
}
