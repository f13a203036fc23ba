import { inject } from '@angular/core';
import { lacksEarlierYears, mayTellBalances } from '@common/rights';
import { SessionService } from './session.service';

/** What has to be said beside a contact's balance that doesn't tell the member all: which part it is. */
export function scopeOfBalance(): MessageKey | '' {
  const session = inject(SessionService);
  const [member, year] = [session.getCurrentBusinessUser().value, session.getCurrentFinancialYear().value];
  if (mayTellBalances(member)) return '';
  return year && lacksEarlierYears(member, year) ? 'Own-Projects-This-Year' : 'Own-Projects';
}
