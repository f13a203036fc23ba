import type { CardReportService } from '@core/api/card-report.service';
import type { Business } from '@core/models/business';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import { map, type Observable, of } from 'rxjs';

/**
 * Gives a contact the balance at the rates of the day. Until the next revaluation the books hold foreign money at old rates,
 * but nobody owes the difference, or has it to his credit. Answers false where it couldn't be read.
 */
export function readOwedToday(
  cards: CardReportService,
  business: Business,
  year: FinancialYear,
  contact: Contact | null,
): Observable<boolean> {
  if (!contact || !business.supportMultiCurrency) return of(true);
  return cards
    .getContactBalance(business, year, { contactId: contact.id, currency: business.currency })
    .handleError(() => of(null))
    .asObservable()
    .pipe(
      map((balance) => {
        if (balance) Object.assign(contact, { balance: balance.own, isAtRates: balance.own !== balance.inBooks });
        return !!balance;
      }),
    );
}
