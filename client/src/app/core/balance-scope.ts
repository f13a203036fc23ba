import { inject } from '@angular/core';
import { lacksEarlierYears } from '@common/rights';
import { SessionService } from './session.service';

/** Whether a contact's balance tells the member only what this year has booked, which has to be said beside it. */
export function isOfThisYear(): boolean {
  const session = inject(SessionService);
  const [member, year] = [session.getCurrentBusinessUser().value, session.getCurrentFinancialYear().value];
  return !!year && lacksEarlierYears(member, year);
}
