import { catchError, config, lastValueFrom, Observable, type OperatorFunction } from 'rxjs';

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
 * A call that is sent when somebody subscribes, and once for each of them. Its error handler stands behind all
 * operators, wherever `handleError` was called, so it also hears what they raise.
 */
export class HttpRequest<T> extends Observable<T> {
  constructor(
    private request: Observable<any>,
    private errorHandler: ErrorHandler,
  ) {
    super((subscriber) => this.request.pipe(catchError((failure) => this.errorHandler(failure))).subscribe(subscriber));
  }

  handleError(handler: ErrorHandler): this {
    this.errorHandler = handler;
    return this;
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
    for (const operator of operators) this.request = operator(this.request);
    return this;
  }

  /** The call as a plain stream: what is piped to it stands behind the error handler. */
  asObservable(): Observable<T> {
    return new Observable((subscriber) => this.subscribe(subscriber));
  }

  /** The last value; undefined when the error handler swallowed a failure. */
  override toPromise(): Promise<any> {
    return lastValueFrom(this as Observable<T>, { defaultValue: undefined });
  }
}
