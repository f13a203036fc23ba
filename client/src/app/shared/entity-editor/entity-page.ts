import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import type { EntityApi } from '@core/api/entity-api';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';

/** What a page needs that holds one record's editor. */
export interface EntityPage<T> {
  businessUser: BusinessUser;
  financialYear: FinancialYear;
  /** While the record is being read. */
  initializing: boolean;
  /** Null for a new one. */
  record: T | null;
  /** Back to the list. */
  close(): void;
}

/** The page of one record by the id in its address; without an id it is a new one. Called in the page's constructor. */
export function entityPage<T>(api: EntityApi<T>, listUrl: string): EntityPage<T> {
  const session = inject(SessionService);
  const router = inject(Router);
  const businessUser = session.getCurrentBusinessUser().value!;
  const financialYear = session.getCurrentFinancialYear().value!;
  const id = Number(inject(ActivatedRoute).snapshot.paramMap.get('id'));
  const page: EntityPage<T> = {
    businessUser,
    financialYear,
    initializing: !!id,
    record: null,
    close: () => void router.navigateByUrl(PageUrl.getAppUrl(financialYear, listUrl)),
  };
  if (id) {
    const request = api.get(businessUser.business, financialYear, id).asObservable();
    request.pipe(takeUntilDestroyed(inject(DestroyRef))).subscribe({
      next: (record) => Object.assign(page, { record, initializing: false }),
      error: page.close,
    });
  }
  return page;
}
