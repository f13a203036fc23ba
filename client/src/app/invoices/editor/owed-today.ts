import type { CardReportService } from '@core/api/card-report.service';
import type { FinancialYear } from '@core/models/financial-year';
import { type Observable, of, tap } from 'rxjs';
import type { InvoiceForm } from './invoice-form';

/**
 * Gives an invoice's contact the balance at the rates of the day. Until the next revaluation the books hold foreign money
 * at old rates, but nobody owes the difference, or has it to his credit.
 */
export function readOwedToday(cards: CardReportService, form: InvoiceForm, year: FinancialYear): Observable<unknown> {
  const { business, invoice } = form;
  const { contact } = invoice;
  if (!contact || !business.supportMultiCurrency) return of(null);
  return cards
    .getContactBalance(business, year, { contactId: contact.id, currency: business.currency })
    .handleError(() => of(null))
    .asObservable()
    .pipe(tap((balance) => balance && (contact.balance = balance.own)));
}
