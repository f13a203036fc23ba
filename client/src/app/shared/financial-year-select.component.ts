/*
 * Offers the business's financial years in a menu, with a lock beside the current year if it is
 * closed. The session supplies both the current year and the list, and each change of either
 * rebuilds the menu's items. Choosing a year changes nothing in this component: it navigates to
 * the refresh page, handing over the address to go on to. The shown year and the check mark move
 * when the session reports another year.
 */
import { CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { madeText } from '@common/localization/message';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { IconComponent } from '@kit/icons/icon.component';
import { MenuComponent } from '@kit/layers/menu.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { combineLatest } from 'rxjs';

/** A select that opens another year of the business. Screens read their year once, so all of them are built anew. */
@Component({
  selector: 'app-financial-year-select',
  imports: [CdkMenuTrigger, IconComponent, LocalDigitsPipe, MenuComponent, TooltipDirective, TranslatePipe],
  template: `
    <button
      type="button"
      [cdkMenuTriggerFor]="menu"
      [attr.aria-label]="('Financial-Year-Information' | translate) + ' ' + (year?.name | localDigits)"
    >
      <span class="lg-cut">{{ year?.name | localDigits }}</span>
      @if (year?.closed) {
        <lg-icon
          name="lock"
          [attr.aria-label]="'Financial-Year-Is-Closed' | translate"
          [lgTooltip]="'Financial-Year-Is-Closed' | translate"
        />
      }
      <lg-icon name="chevrondown" />
    </button>
    <ng-template #menu><lg-menu [items]="items" /></ng-template>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    button {
      --lg-icon: 14px;
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
      max-width: 100%;
      padding: 0;
    }
    :host-context(.app-mobile) button {
      --lg-icon: 22px;
      width: 100%;
      height: var(--lg-control);
      padding: 0 14px;
      border: 1px solid var(--lg-edge);
      border-radius: var(--lg-radius);
    }
    :host-context(.toolbar) {
      flex-shrink: 0.2; // the business's name gives way first
      max-width: 40%;
      button {
        --lg-icon: 16px;
        gap: 4px;
        padding: 0 4px;
        border: 0;
        background: none;
        color: inherit;
      }
    }
  `,
})
export class FinancialYearSelectComponent {
  protected years: FinancialYear[] = [];
  protected year: FinancialYear | null = null;
  /**
   * Key of the last year the session has told of. It outlives a null year, so it can differ from
   * `year`, which is then empty.
   */
  protected key = '';
  protected items: MenuItem[] = [];
  private readonly router = inject(Router);

  constructor() {
    const sessionService = inject(SessionService);
    // Nothing arrives until both sources have given a value; from then on each new value of one
    // comes paired with the latest of the other.
    combineLatest([sessionService.getCurrentFinancialYear(), sessionService.getFinancialYearList()])
      .pipe(takeUntilDestroyed())
      .subscribe(([year, years]) => {
        this.year = year;
        // While there is no list the menu is simply empty, and `onYearChanged` finds nothing to
        // open.
        this.years = years ?? [];
        // Has to come before the items are built, since `checked` compares with it; set
        // afterwards, the mark would stay on the previous year.
        if (year) this.key = year.key;
        // `checked` is worked out once for each item, so the items are made anew instead of being
        // kept across a change of year.
        this.items = this.years.map(({ key, name }) => ({
          text: madeText(name),
          checked: key === this.key,
          // Hands over the key, not the year, so the year is looked up in the list that is current
          // at the click.
          action: () => this.onYearChanged(key),
        }));
      });
  }

  onYearChanged(key: string): void {
    const year = this.years.find((one) => one.key === key);
    // A key that has left the list is ignored, and so is the current one: with "a" open, choosing
    // "a" does nothing, while "b" navigates.
    if (!year || key === this.key) return;
    // The address is made for the chosen year, not for the one still open, and leads to its
    // dashboard whatever page the user was on.
    const ret = PageUrl.getAppUrl(year, PageUrl.Dashboard);
    void this.router.navigate([PageUrl.Refresh], { queryParams: { ret } });
  }
}
