/*
 * Lists the reports in two columns and lets the member star favourites. The groups come from
 * ReportService.getReports, the stars from FavoriteReports; until the stars have been read the
 * template shows a loading sign, or after a failure an error with a button that calls load again.
 * A click on a star replaces the list here at once and hands it to FavoriteReports, which saves it
 * after a pause, so the screen doesn't wait for the server.
 */
import { Component, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import type { Permission } from '@common/permission';
import { ReportService } from '@core/api/report.service';
import { TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { ArrowsDirective } from '@kit/layers/arrows.directive';
import { StateComponent } from '@kit/layers/state.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { FavoriteReports } from './favorite-reports';

/** All reports by subject, each with the star that puts it into the navigation. */
@Component({
  selector: 'app-reports-menu',
  imports: [
    AppHeaderComponent,
    ArrowsDirective,
    ButtonComponent,
    IconComponent,
    LoadingComponent,
    RouterLink,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <app-app-header title="All-Reports" [backUrl]="pageUrl.Dashboard" />
    @if (fav) {
      <div lgArrows="a" class="columns">
        @for (groups of columns; track $index) {
          <div>
            @for (group of groups; track group.name) {
              <section>
                <h2>{{ group.name | translate }}</h2>
                @for (item of group.items; track item.id) {
                  @let allowed = businessUser.hasPermission(item.id);
                  <div class="report" [class.inactive]="!allowed">
                    <button
                      type="button"
                      [class]="reportSelected(item.id) ? 'icon-star' : 'icon-star-empty'"
                      [disabled]="!allowed"
                      [attr.aria-pressed]="reportSelected(item.id)"
                      [attr.aria-label]="('Favorite-Report' | translate) + ': ' + (item.name | translate)"
                      (click)="selectReport(item.id)"
                    >
                      <lg-icon name="star" />
                    </button>
                    @if (allowed) {
                      @let address = pageUrl.getAppUrl(financialYear, item.link);
                      <a [routerLink]="address" [attr.aria-current]="address === cameFrom || null">
                        {{ item.name | translate }}
                      </a>
                    } @else {
                      <span>{{ item.name | translate }}</span>
                    }
                  </div>
                }
              </section>
            }
          </div>
        }
      </div>
    } @else if (failed) {
      <lg-state error text="Load-Failed" role="alert">
        <lg-button look="outlined" icon="refresh" text="Try-Again" (click)="load()" />
      </lg-state>
    } @else {
      <app-loading />
    }
  `,
  styleUrl: './reports-menu.component.scss',
})
export class ReportsMenuComponent {
  private readonly session = inject(SessionService);
  private readonly favorites = inject(FavoriteReports);
  /**
   * Read once, when the component is created: the page needs a current business user and year by
   * then, and doesn't follow a later switch.
   */
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.session.getCurrentFinancialYear().value!;
  protected readonly pageUrl = PageUrl;
  private readonly reports = ReportService.getReports(this.businessUser);
  /**
   * Gives two lists, first the groups with column 1, then those with column 2. A group with
   * another number would not be shown.
   */
  protected readonly columns = [1, 2].map((place) => this.reports.filter(({ column }) => column === place));
  /** The favourites; null until they have arrived. */
  protected fav: Permission[] | null = null;
  /**
   * The template looks at fav first, so the error shows only while there is no list.
   */
  protected failed = false;
  /** The address of the page before, which may be a report. */
  protected readonly cameFrom = inject(Router)
    .currentNavigation()
    ?.previousNavigation?.finalUrl?.toString()
    .split('?')[0];

  constructor() {
    // The fields above are set by now. When a change still waits to be saved, the answer comes at
    // once and no loading sign appears.
    this.load();
  }

  reportSelected(id: Permission): boolean {
    return !!this.fav?.includes(id);
  }

  selectReport(id: Permission): void {
    // Before the favourites have arrived a change would save a list without the stored ones.
    if (!this.fav || !this.businessUser.hasPermission(id)) return;
    // Builds a new array instead of altering the old one, which FavoriteReports may still hold as
    // the stored list and sends along with the save. With A and B starred, a click on B leaves A,
    // and a click on C gives A, B, C.
    this.fav = this.reportSelected(id) ? this.fav.filter((other) => other !== id) : [...this.fav, id];
    // Passes the whole list, not the difference: a further click within the pause replaces the
    // waiting change, so the last list must be complete.
    this.favorites.change(this.businessUser.business, this.fav);
  }

  protected load(): void {
    // Cleared first, so that a new try shows the loading sign in place of the error.
    this.failed = false;
    this.favorites
      .get(this.businessUser.business)
      .subscribe({ next: (fav) => (this.fav = fav), error: () => (this.failed = true) });
  }
}
