import { inject, Injectable } from '@angular/core';
import type { Permission } from '@common/permission';
import { ReportService } from '@core/api/report.service';
import type { Business } from '@core/models/business';
import { SessionService } from '@core/session.service';
import { type Observable, of } from 'rxjs';

/** A burst of clicks on stars costs one call. */
const saveDelay = 4000;

/** The member's favourite reports. A change that waits to be saved outlives the page on which it was made. */
@Injectable({ providedIn: 'root' })
export class FavoriteReports {
  private readonly reportService = inject(ReportService);
  private readonly session = inject(SessionService);
  /** By the business's key. */
  private readonly waiting = new Map<string, { business: Business; reports: Permission[]; timer: number }>();

  constructor() {
    // The page is closed or loaded anew: the pause is cut short.
    addEventListener('pagehide', () => {
      for (const { business, reports, timer } of this.waiting.values()) {
        clearTimeout(timer);
        this.reportService.leaveFavorite(business, reports);
      }
      this.waiting.clear();
    });
  }

  /** Who comes back before the save finds the stars as they were left. */
  get(business: Business): Observable<Permission[]> {
    const waiting = this.waiting.get(business.key);
    return waiting ? of(waiting.reports) : this.reportService.getFavorite(business, null);
  }

  change(business: Business, reports: Permission[]): void {
    clearTimeout(this.waiting.get(business.key)?.timer);
    const timer = window.setTimeout(() => {
      this.waiting.delete(business.key);
      // A failure has been told, and the screens keep what the member chose.
      this.reportService.setFavorite(business, null, reports).subscribe({ error: () => {} });
    }, saveDelay);
    this.waiting.set(business.key, { business, reports, timer });
    this.session.getMessageBroadCast().next(`Update-Reports-Menu${JSON.stringify(reports)}`);
  }
}
