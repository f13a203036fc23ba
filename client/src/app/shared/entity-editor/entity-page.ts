import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import type { EntityApi } from '@core/api/entity-api';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UnsavedChangesTracker } from '../unsaved-changes/unsaved-changes-tracker';

/**
 * The page of one record by the id in its address; without an id it is a new one. It gives itself to its editor as
 * `formDataChange`. An opened page shows lists as they are now, so the selects' caches are emptied.
 */
export abstract class EntityPage<T> extends UnsavedChangesTracker {
  private readonly session = inject(SessionService);
  private readonly router = inject(Router);
  readonly businessUser = this.session.getCurrentBusinessUser().value!;
  readonly financialYear = this.session.getCurrentFinancialYear().value!;
  /** While the record is being read. */
  initializing = false;
  /** Null for a new one. */
  record: T | null = null;

  constructor(
    api: EntityApi<T>,
    private readonly listUrl: string,
  ) {
    super();
    inject(SelectDataSourceBuilder).resetCache();
    this.listenBeforeUnload();
    inject(DestroyRef).onDestroy(() => this.clearBeforeUnload());
    const id = Number(inject(ActivatedRoute).snapshot.paramMap.get('id'));
    if (!id) return;
    this.initializing = true;
    const request = api.get(this.businessUser.business, this.financialYear, id).asObservable();
    request.pipe(takeUntilDestroyed()).subscribe({
      next: (record) => Object.assign(this, { record, initializing: false }),
      error: () => this.close(),
    });
  }

  /** Back to the list. */
  close(): void {
    void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, this.listUrl));
  }
}
