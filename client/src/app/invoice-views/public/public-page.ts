import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, type ParamMap, Router } from '@angular/router';
import { EMPTY, type Observable, catchError, combineLatest, switchMap, throwError } from 'rxjs';
import { type PublicData, PublicService } from '@core/api/public.service';
import type { HttpFailure, HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { UiHelperService } from '@core/ui-helper.service';

/** What the pages for outsiders share: the key in the address, the answer to a bad one, and the road of a payment. */
export abstract class PublicPage<T> {
  protected readonly publicService = inject(PublicService);
  private readonly http = inject(HttpService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly life = inject(DestroyRef);
  private readonly uiHelperService = inject(UiHelperService);

  protected key = '';
  /** Null until the first answer. */
  protected data: T | null = null;
  protected loading = false;
  /** What the gateway has sent the payer back with: a message or its key, or the payment's reference. */
  protected paymentError = '';
  protected paymentSuccess = '';
  protected readonly busy = (on: boolean) => (this.loading = on);

  /** Reads the record, and again whenever the address changes. */
  protected follow(read: (key: string) => HttpRequest<T>, init: (data: T, query: ParamMap) => void): void {
    combineLatest([this.route.paramMap, this.route.queryParamMap])
      .pipe(
        switchMap(([params, query]) => {
          this.key = params.get('id') ?? '';
          this.paymentError = query.get('error') || this.paymentError;
          this.paymentSuccess = query.get('success') || this.paymentSuccess;
          return this.byKey(read(this.key)).pipe(catchError(() => EMPTY));
        }),
        takeUntilDestroyed(this.life),
      )
      .subscribe((data) => init((this.data = data), this.route.snapshot.queryParamMap));
  }

  /** A key that opens nothing leads to the page that says so, without a message. */
  protected byKey<R>(request: HttpRequest<R>): Observable<R> {
    return request
      .handleError((failure: HttpFailure) => {
        if (![400, 404].includes(failure.status) || failure.error !== 'Invalid-Key')
          return this.http.defaultErrorHandler(failure);
        void this.router.navigateByUrl(PageUrl.PageNotFound);
        return throwError(() => failure);
      })
      .asObservable();
  }

  /** The page is drawn only after this, so it never shows in another language. */
  protected speak({ language, business }: PublicData): void {
    if (language !== this.uiHelperService.getLanguage()) this.uiHelperService.setLanguage(language);
    this.uiHelperService.setCalendar(business.calendar);
    this.uiHelperService.setCurrency(business.currency);
  }

  protected addressOf(page: string, key = this.key): string {
    return `${PageUrl.getPublicAppUrl(page)}/${encodeURIComponent(key)}`;
  }

  /** Sends the whole window to the gateway. */
  protected pay(start: HttpRequest<{ url?: string }>): void {
    runRequest(
      start,
      this.busy,
      ({ url }) => url && location.assign(new URL(url, new URL(HttpService.apiUrl, location.href))),
    );
  }
}
