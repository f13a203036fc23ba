import { inject, Injectable } from '@angular/core';
import { tap } from 'rxjs';
import { type BusinessAndYears, BusinessService } from './api/business.service';
import type { HttpRequest } from './http-request';
import { SessionService } from './session.service';

/** What the open pages know of their business, its member and its years, while others change all of these. */
@Injectable({ providedIn: 'root' })
export class CurrentBusiness {
  private readonly businessService = inject(BusinessService);
  private readonly session = inject(SessionService);

  /**
   * Brings all of it up to date. The objects stay the same, for all screens ask these; so whoever edits a part of them
   * works on a copy, with the mark of what it was made from.
   */
  renew(): HttpRequest<BusinessAndYears> {
    const { session } = this;
    const businessUser = session.getCurrentBusinessUser().value!;
    const year = session.getCurrentFinancialYear().value!;
    return this.businessService.loadBusinessAndYears(businessUser.business).pipe(
      tap(({ businessUser: renewed, years }) => {
        // Another business or year may have been opened meanwhile.
        if (session.getCurrentFinancialYear().value !== year) return;
        const { business } = businessUser;
        Object.assign(business, renewed.business);
        Object.assign(businessUser, renewed, { business });
        const now = years.find(({ key }) => key === year.key);
        if (now) Object.assign(year, now);
        session.setFinancialYearList(years.map((one) => (one === now ? year : one)));
      }),
    );
  }
}
