import { ApplicationRef, createComponent, inject, Injectable } from '@angular/core';
import { translator } from '@common/localization/translator';
import { CurrencyHelper } from '@core/currency-helper';
import type { CurrencyConversionTable } from '@core/models/currency-conversion-table';
import { SessionService } from '@core/session.service';
import { notifyError } from '@kit/layers/notify';
import { EMPTY, finalize, map, Observable, take } from 'rxjs';

/** The settings of the popup of exchange rates; none of them is needed for the business's own table. */
export interface CurrencySetting {
  /** Whether it shows one document's rate instead of a table. */
  local: boolean;
  currency: string;
  currencyRate: number;
  /** The record's own rates. */
  table?: CurrencyConversionTable;
  readOnly?: boolean;
}

/** Opens the exchange rates, from a header's button or because one is missing. */
@Injectable({ providedIn: 'root' })
export class ExchangeRatesService {
  private readonly app = inject(ApplicationRef);
  private readonly session = inject(SessionService);
  private asking = false;

  /**
   * Shows the rates. Emits the rate of the document's currency whenever they are confirmed, and ends with the popup.
   */
  show(setting: Partial<CurrencySetting>, missing = ''): Observable<number> {
    return new Observable((subscriber) => {
      let remove = () => {};
      void import('./currency-table-fragment.component').then(({ CurrencyTableFragmentComponent }) => {
        if (subscriber.closed) return;
        const dialog = createComponent(CurrencyTableFragmentComponent, { environmentInjector: this.app.injector });
        const { table: localTable, ...inputs } = setting;
        for (const [name, value] of Object.entries({ ...inputs, localTable, missing })) dialog.setInput(name, value);
        remove = () => {
          dialog.destroy();
          dialog.location.nativeElement.remove();
        };
        dialog.instance.currencyChanged.subscribe((rate) => subscriber.next(rate));
        dialog.instance.closeClick.subscribe(() => subscriber.complete());
        this.app.attachView(dialog.hostView);
        document.body.append(dialog.location.nativeElement);
      });
      return () => remove();
    });
  }

  /**
   * Asks for a rate that nobody has entered, and emits once it is there. Who may change the business's table enters it
   * there, for all records to come; others enter it for theirs.
   */
  ask(currency: string, own: CurrencySetting | null = null): Observable<number> {
    const businessUser = this.session.getCurrentBusinessUser().value!;
    const isAdmin = businessUser.isAdmin();
    if (this.asking) return EMPTY;
    if (!isAdmin && !own) {
      notifyError(translator().translate('Exchange-Rate-Is-Missing', currency));
      return EMPTY;
    }
    this.asking = true;
    return this.show(isAdmin ? {} : own!, currency).pipe(
      take(1),
      map((rate) => (isAdmin ? CurrencyHelper.rateOf(businessUser.business, currency) : rate)),
      finalize(() => (this.asking = false)),
    );
  }
}
