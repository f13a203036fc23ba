import { Location } from '@angular/common';
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { BehaviorSubject, EMPTY, type Observable, catchError, combineLatest, switchMap, tap, throwError } from 'rxjs';
import { type PublicData, PublicService } from '@core/api/public.service';
import type { HttpFailure, HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { serverAddress } from '@core/server-address';
import { UiHelperService } from '@core/ui-helper.service';

const isBadKey = ({ status, error }: HttpFailure) => [400, 404].includes(status) && error === 'Invalid-Key';
const isPaidAndGone = ({ error }: HttpFailure) => error === ('Payment-Arrived-Link-Ended' satisfies MessageKey);

/** The refusals after which the page shows what holds now. */
const outdated: MessageKey[] = [
  'Account-Has-Changed',
  'Online-Payment-Not-Offered',
  'Installment-Has-Been-Paid',
  'Invoice-Amount-Has-Changed',
];
const isOutdated = ({ error }: HttpFailure) => (outdated as string[]).includes(error);

/** The base of the pages for outsiders: the key in the address, the answer to a bad one, and the road of a payment. */
export abstract class PublicPage<T extends { business: object } & Pick<PublicData, 'paymentArrived'>> {
  protected readonly publicService = inject(PublicService);
  private readonly http = inject(HttpService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly life = inject(DestroyRef);
  protected readonly uiHelperService = inject(UiHelperService);
  private readonly location = inject(Location);

  protected key = '';
  /** The record; null until the first answer. */
  data: T | null = null;
  protected loading = false;
  /** Whether the first answer didn't come. */
  failed = false;
  /** Whether the link opens nothing any more, though somebody comes back by it from the gateway. */
  isGone = false;
  /** Why the gateway has sent the payer back without a payment, or the reference of the payment that has arrived. */
  paymentError = '';
  paymentSuccess = '';
  protected readonly busy = (on: boolean) => (this.loading = on);

  private readonly attempts = new BehaviorSubject<void>(undefined);

  /** Reads the record, and again whenever the address changes or the visitor asks for it. */
  protected follow(
    read: (key: string, reference: string) => HttpRequest<T>,
    init: (data: T, query: URLSearchParams) => void,
  ): void {
    combineLatest([this.route.paramMap, this.route.queryParamMap, this.attempts])
      .pipe(
        switchMap(([params]) => {
          // Chats take a dot or an invisible mark behind a link for a part of it.
          this.key = /^[\w~-]*/.exec(params.get('id') ?? '')![0];
          const query = this.query();
          this.paymentError = query.get('error') || this.paymentError;
          this.forget('error');
          // Anybody can write a reference into the address, so only the server's word counts.
          const reference = query.get('success') ?? '';
          this.failed = this.isGone = false;
          return this.byKey(read(this.key, reference)).pipe(
            tap(({ paymentArrived }) => (this.paymentSuccess = paymentArrived === false ? '' : reference)),
            catchError((failure: HttpFailure) => {
              this.isGone = this.tellsOfPayment(failure);
              if (isPaidAndGone(failure)) this.paymentSuccess = reference;
              // The gateway takes nothing for what is gone, also from who hasn't given up.
              else if (this.isGone) this.paymentError = 'Online-Payment-Not-Offered' satisfies MessageKey;
              this.failed = !isBadKey(failure);
              return EMPTY;
            }),
          );
        }),
        takeUntilDestroyed(this.life),
      )
      .subscribe((data) => init((this.data = data), this.query()));
  }

  /** Takes what the gateway has said out of the address, so that the page doesn't tell it again when it is reloaded. */
  protected forget(parameter: 'error' | 'success'): void {
    this.putInAddress(parameter, '');
  }

  /** What the address says now. The route still has what was taken out of it or put into it. */
  private query(): URLSearchParams {
    return new URLSearchParams(this.location.path().split('?')[1]);
  }

  /** Changes a parameter of the page's address; an empty one goes. */
  protected putInAddress(parameter: string, value: string): void {
    const [path] = this.location.path().split('?');
    const parameters = this.query();
    if ((parameters.get(parameter) ?? '') === value) return;
    if (value) parameters.set(parameter, value);
    else parameters.delete(parameter);
    this.location.replaceState(path, String(parameters), this.location.getState());
  }

  tryAgain(): void {
    this.attempts.next();
  }

  /**
   * Whether the link opens nothing and the visitor comes back from the gateway: he must first read what became of his
   * money, also when what he wanted to pay for was deleted meanwhile.
   */
  private tellsOfPayment(failure: HttpFailure): boolean {
    return isPaidAndGone(failure) || (isBadKey(failure) && !!this.paymentError && !this.data);
  }

  /** Reads by the key. One that opens nothing leads to the page that says so, without a message. */
  protected byKey<R>(request: HttpRequest<R>): Observable<R> {
    return request
      .handleError((failure: HttpFailure) => {
        if (!this.tellsOfPayment(failure)) {
          if (!isBadKey(failure)) return this.http.defaultErrorHandler(failure);
          void this.router.navigateByUrl(PageUrl.PageNotFound);
        }
        return throwError(() => failure);
      })
      .asObservable();
  }

  /**
   * Sets the language of the page. It is drawn only after this, so it never shows in another one. The visitor may work
   * here in a language of their own, which stays.
   */
  protected speak({ language, business }: PublicData): void {
    if (language !== this.uiHelperService.getLanguage()) this.uiHelperService.speak(language);
    this.uiHelperService.setCalendar(business.calendar);
    this.uiHelperService.setCurrency(business.currency);
  }

  protected addressOf(page: string, key = this.key): string {
    return `${PageUrl.getPublicAppUrl(page)}/${encodeURIComponent(key)}`;
  }

  /** Sends the whole window to the gateway. */
  protected pay(start: HttpRequest<{ url?: string }>): void {
    this.toPayment(start, ({ url }) => url && location.assign(serverAddress(url)));
  }

  /** Asks for the next step of a payment. What can't be paid any more, as it was open too long, is read again. */
  protected toPayment<R>(request: HttpRequest<R>, done: (answer: R) => void): void {
    const orAgain = request.handleError((failure) => {
      if (isOutdated(failure)) this.tryAgain();
      return this.http.defaultErrorHandler(failure);
    });
    runRequest(orAgain, this.busy, done);
  }
}
