/*
 * Finds the business whose key is in the route among the known ones, loads it with its years, and
 * puts both into the session before going to the address of the chosen year. While this runs, the
 * page shows the name, once found, and a loading sign. Every failure ends in leave(), which goes
 * to the home page.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationStart, Router } from '@angular/router';
import { type BusinessAndYears, BusinessService } from '@core/api/business.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { PageUrl } from '@core/page-url';
import { remindAgain } from '@core/reminders';
import { SessionService } from '@core/session.service';
import { notifyWarning } from '@kit/layers/notify';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { LoadingComponent } from '@shared/loading.component';
import { filter, map, of, switchMap, takeUntil, tap } from 'rxjs';

/** Opens a business by its key, in its first year that is not closed. */
@Component({
  selector: 'app-open-business',
  imports: [CenterPagePanelComponent, LoadingComponent, LocalDigitsPipe],
  template: `
    <app-center-page-panel>
      <h1>{{ business?.name | localDigits }}</h1>
      <app-loading />
    </app-center-page-panel>
  `,
  styles: `
    h1 {
      margin: 0;
      font-size: var(--lg-title);
      text-align: center;
    }
  `,
})
export class OpenBusinessComponent {
  protected business: Business | null = null;
  private readonly businessService = inject(BusinessService);
  private readonly sessionService = inject(SessionService);
  private readonly router = inject(Router);

  constructor() {
    const key = inject(ActivatedRoute).snapshot.paramMap.get('key');
    this.businessService
      .knownBusinesses()
      .pipe(
        map((list) => list.find(({ business }) => business.key === key)?.business ?? null),
        tap((business) => (this.business = business)),
        switchMap((business) => (business ? this.businessService.loadBusinessAndYears(business) : of(null))),
        // Whoever goes back meanwhile has changed his mind, also while the page before is still on its way.
        takeUntil(this.router.events.pipe(filter((event) => event instanceof NavigationStart))),
        takeUntilDestroyed(),
      )
      .subscribe({ next: (loaded) => this.open(loaded), error: () => this.leave() });
  }

  private open(loaded: BusinessAndYears | null): void {
    // Null means that no known business has this key; nothing was loaded for it.
    if (!loaded) return this.leave('Business-Not-Found');
    const { businessUser, years } = loaded;
    // The order of the list decides: of a closed year followed by two open ones, the second is
    // taken. The session is not touched until both checks have passed.
    const year = years.find(({ closed }) => !closed);
    if (!year) return this.leave('No-Open-Financial-Year');

    this.sessionService.setFinancialYearList(years);
    this.sessionService.setCurrentBusinessUser(businessUser, year);
    // This navigation also ends the stream above through NavigationStart, which does no harm as
    // its value has already arrived. With replaceUrl, going back doesn't land here and open the
    // business again.
    void this.router.navigateByUrl(`${PageUrl.AppHome}/${year.key}`, { replaceUrl: true });
    this.sessionService.getMessageBroadCast().next('Show-Business-Notifications');
    // The business is set by now, since only a found one is loaded. The page change doesn't wait
    // for this call.
    this.businessService.loginToBusiness(this.business!).subscribe();
    remindAgain();
  }

  /**
   * Called without a message when the request itself fails; then no warning is raised here.
   */
  private leave(message?: Message): void {
    if (message) notifyWarning(message);
    void this.router.navigateByUrl(PageUrl.Home, { replaceUrl: true });
  }
}
