import { inject, Injectable } from '@angular/core';
import type { Permission } from '@common/permission';
import { ReportService } from '@core/api/report.service';
import type { Business } from '@core/models/business';
import { SessionService } from '@core/session.service';
import { watchWork } from '@core/typed-work';
import { type Observable, of, tap } from 'rxjs';

interface Change {
  business: Business;
  reports: Permission[];
  timer: number;
}

/** The milliseconds before a change is saved: a burst of clicks on stars costs one call. */
const saveDelay = 4000;

/** The member's favourite reports. A change that waits to be saved outlives the page on which it was made. */
@Injectable({ providedIn: 'root' })
export class FavoriteReports {
  private readonly reportService = inject(ReportService);
  private readonly session = inject(SessionService);
  /** The changes that wait to be saved, by the business's key. */
  private readonly waiting = new Map<string, Change>();
  /** The lists as the server knows them from this page, by the business's key. */
  private readonly stored = new Map<string, Permission[]>();

  constructor() {
    // The pause is cut short when the page is closed or loaded anew.
    addEventListener('pagehide', () => {
      for (const { business, reports, timer } of this.waiting.values()) {
        clearTimeout(timer);
        this.reportService.leaveFavorite(business, reports, this.before(business));
      }
      this.waiting.clear();
    });
    const saveNow = () => Promise.all([...this.waiting.values()].map((change) => this.save(change).toPromise()));
    watchWork({ savesItself: true, hasChangedDiscardTime: () => false, saveNow });
  }

  /** Reads the favourites. Who comes back before the save finds the stars as they were left. */
  get(business: Business): Observable<Permission[]> {
    const waiting = this.waiting.get(business.key);
    if (waiting) return of(waiting.reports);
    const read = this.reportService.getFavorite(business, null);
    return read.pipe(tap((reports) => this.stored.set(business.key, reports)));
  }

  private before({ key }: Business): Permission[] {
    return this.stored.get(key) ?? [];
  }

  change(business: Business, reports: Permission[]): void {
    clearTimeout(this.waiting.get(business.key)?.timer);
    const change = { business, reports, timer: window.setTimeout(() => this.save(change).subscribe(), saveDelay) };
    this.waiting.set(business.key, change);
    this.session.getMessageBroadCast().next(`Update-Reports-Menu${JSON.stringify(reports)}`);
  }

  /** Saves a change. The user is told of a failure, and the screens keep what the member chose. */
  private save({ business, reports, timer }: Change) {
    clearTimeout(timer);
    this.waiting.delete(business.key);
    const save = this.reportService.setFavorite(business, reports, this.before(business));
    return save.pipe(tap(() => this.stored.set(business.key, reports)));
  }
}
