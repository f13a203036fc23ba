import { ApplicationRef, inject, Injectable } from '@angular/core';
import { translator } from '@common/localization/translator';
import { SettingService } from '@core/api/setting.service';
import { CurrencyHelper } from '@core/currency-helper';
import type { CurrencyConversionTable } from '@core/models/currency-conversion-table';
import { untilThere } from '@core/later-parts';
import { beforeSaves, forgetSteps } from '@core/saving';
import { SessionService } from '@core/session.service';
import { notifyError, notifyWarning } from '@kit/layers/notify';
import { showComponent } from '@kit/layers/show-component';
import { catchError, EMPTY, finalize, map, Observable, of, switchMap, take, tap } from 'rxjs';

/** The settings of the popup of exchange rates; none of them is needed for the business's own table. */
export interface CurrencySetting {
  /** Whether it shows one document's rate instead of a table. */
  local: boolean;
  currency: string;
  currencyRate: number;
  /** The record's own rates. */
  table?: CurrencyConversionTable;
  /** The currencies in which the record's lines came by several rates. */
  mixed?: string[];
  readOnly?: boolean;
}

/** Opens the exchange rates, from a header's button or because one is missing. */
@Injectable({ providedIn: 'root' })
export class ExchangeRatesService {
  private readonly app = inject(ApplicationRef);
  private readonly session = inject(SessionService);
  private readonly settings = inject(SettingService);
  private isOpen = false;

  /**
   * Reads the business's rates anew, for a colleague may have changed them. Without an answer those that are here go on,
   * and the user is told.
   */
  renew(): Observable<unknown> {
    const business = this.session.getCurrentBusinessUser().value?.business;
    if (!business?.supportMultiCurrency) return of(null);
    return this.settings
      .getCurrencyTable(business)
      .pipe(tap((table) => (business.currencyConversionTable = table)))
      .asObservable()
      .pipe(catchError(() => of(null)));
  }

  /**
   * Shows the rates. Emits the rate of the document's currency whenever they are confirmed, and ends with the popup.
   */
  show(setting: Partial<CurrencySetting>): Observable<number> {
    return this.renew().pipe(switchMap(() => this.open(setting)));
  }

  /**
   * Gives the present rate of a currency, and asks for one that nobody has entered. Who may change the business's table
   * enters it there, for all records to come; others enter it for theirs. A save that was asked for behind the choice of
   * the currency waits for a known rate, and is given up for one that is entered: it changes the sums.
   */
  ask(currency: string, own: CurrencySetting | null = null): Observable<number> {
    const businessUser = this.session.getCurrentBusinessUser().value!;
    if (currency === businessUser.business.currency) return of(1);
    const isAdmin = businessUser.isAdmin();
    const known = () => CurrencyHelper.rateOf(businessUser.business, currency, own?.table);
    return beforeSaves(this.renew()).pipe(
      switchMap((renewed) => {
        const rate = known();
        if (rate && !renewed) {
          const amount = translator().formatNumber(rate);
          notifyWarning(translator().translate('Exchange-Rate-May-Be-Old', currency, amount), 10_000);
        }
        if (rate) return of(rate);
        forgetSteps();
        if (isAdmin || own) return this.open(isAdmin ? {} : own!, currency).pipe(take(1));
        notifyError(translator().translate('Exchange-Rate-Is-Missing', currency));
        return EMPTY;
      }),
      map((rate) => known() || rate),
    );
  }

  private open(setting: Partial<CurrencySetting>, missing = ''): Observable<number> {
    if (this.isOpen) return EMPTY;
    this.isOpen = true;
    return new Observable<number>((subscriber) => {
      let remove = () => {};
      void untilThere(() => import('./currency-table-fragment.component')).then(
        ({ CurrencyTableFragmentComponent }) => {
          if (subscriber.closed) return;
          const { table: localTable, ...inputs } = setting;
          const dialog = showComponent(this.app, CurrencyTableFragmentComponent, { ...inputs, localTable, missing });
          remove = () => {
            dialog.destroy();
            dialog.location.nativeElement.remove();
          };
          dialog.instance.currencyChanged.subscribe((rate) => subscriber.next(rate));
          dialog.instance.closeClick.subscribe(() => subscriber.complete());
          document.body.append(dialog.location.nativeElement);
        },
      );
      return () => remove();
    }).pipe(finalize(() => (this.isOpen = false)));
  }
}
