/*
 * Asks for the counts of what is due in a business and year, and turns those above zero into links
 * on a strip that also tells of an ended year. `remind` runs once the inputs are set and again
 * whenever `Today` reports a turn, which brings back what `close` had hidden. The two parts are
 * hidden differently: the links by emptying their list, the year's hint by `isClosed`. `dueLinks`
 * keeps no state and builds the whole list anew from each answer.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, Input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Params, RouterLink } from '@angular/router';
import { translator } from '@common/localization/translator';
import { NotificationService } from '@core/api/notification.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { type AppNotifications, AppNotificationsSetting } from '@core/models/notification';
import { PageUrl } from '@core/page-url';
import { endReminders, remindsToday } from '@core/reminders';
import { SessionService } from '@core/session.service';
import { Today } from '@core/today';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';

/**
 * The template tracks links by `text`, so no two kinds may share a message key.
 */
interface DueLink {
  count: number;
  /** The text as a message key, which takes the count, and the names of the years where they are earlier ones. */
  text: Message;
  /**
   * Left out for links within the current year; the translation then gets only the count.
   */
  years?: string;
  /**
   * Path and query are kept apart because the router link takes them separately. For earlier years
   * the path is the refresh page, and the real target stands in the query's `ret`.
   */
  address: string;
  query: Params;
}

/** The links to what is due, one for each kind. */
function dueLinks(due: AppNotifications, year: FinancialYear, years: FinancialYear[]): DueLink[] {
  // An answer without settings gets the default numbers of days, so that the queries below can be
  // built.
  const days = due.setting ?? new AppNotificationsSetting();
  const link = (count: number, text: Message, page: string, query: Params) => ({
    count,
    text,
    query,
    address: PageUrl.getAppUrl(year, page),
  });
  // The latest of the earlier years comes first. Filtering makes a new array, so sorting does not
  // disturb the caller's list, and the strict comparison leaves out the current year itself.
  const earlier = years
    .filter(({ startDate }) => startDate < year.startDate)
    .sort((a, b) => +b.startDate - +a.startDate);
  // A list shows one year: the oldest debts come first. It is opened by way of the page that builds the frame anew.
  const ofEarlierYear = (kind: 'Sales' | 'Bill'): DueLink => {
    // The answer names years by number, while the list is searched by key.
    const toldKeys = due[`preYear${kind}InvoicesYears`].map((number) => year.keyOf(number));
    // Reversed to begin with the oldest. With 2024 open, `earlier` is 2023, 2022, 2021; if 2023
    // and 2021 are told, the filter gives 2023, 2021 and this becomes 2021, 2023, so the link
    // opens 2021 and names both. The filter's copy is reversed, which keeps `earlier` in order for
    // the second call.
    const told = earlier.filter(({ key }) => toldKeys.includes(key)).reverse();
    // Never empty, for `from[0]` is used below: where no told year is in the list, the latest
    // earlier year stands in, and without any earlier year the current one does.
    const from = told.length ? told : [earlier[0] ?? year];
    return {
      count: due[`preYear${kind}InvoicesCount`],
      text: `Earlier-${kind}-Notification`,
      years: translator().listed(from.map(({ name }) => name)),
      address: PageUrl.Refresh,
      query: { ret: PageUrl.getAppUrl(from[0], `${PageUrl[`${kind}List`]}?status=unpaid`) },
    };
  };
  // Invoice lists take their number of days under another parameter name than the lists of checks
  // and installments. With 7 days for sales invoices, that link's query is `due-date-range=7`.
  const [invoices, others] = ['due-date-range', 'date-range'];
  return [
    link(due.salesInvoicesCount, 'Sales-Notification', PageUrl.SalesList, { [invoices]: days.salesInvoiceDays }),
    link(due.billInvoicesCount, 'Bill-Notification', PageUrl.BillList, { [invoices]: days.billInvoiceDays }),
    link(due.receivedChecksCount, 'Received-Check-Notification', PageUrl.ReceivedChecksList, {
      [others]: days.receivedCheckDays,
    }),
    link(due.paidChecksCount, 'Paid-Check-Notification', PageUrl.PaidChecksList, { [others]: days.paidCheckDays }),
    link(due.installmentsCount, 'Installment-Notification', PageUrl.RptInstallmentRoute, {
      [others]: days.installmentDays,
    }),
    link(due.productsCount, 'Product-ROP-Notification', PageUrl.RptInventory, { type: 4 }),
    ofEarlierYear('Sales'),
    ofEarlierYear('Bill'),
  ].filter(({ count }) => count > 0);
}

/**
 * Reminds of what is due, each day until that is closed, and of a year that has ended until the year is closed.
 * The reminders come late, so they stand at the lower edge of the work area, where they move nothing.
 */
@Component({
  selector: 'app-due-items',
  imports: [ButtonComponent, IconComponent, NgTemplateOutlet, RouterLink, TranslatePipe],
  template: `
    @if (endedYear || links.length) {
      <aside aria-labelledby="due-items">
        <h2 id="due-items">
          @if (mobile) {
            <button type="button" [attr.aria-expanded]="open" (click)="open = !open">
              <ng-container [ngTemplateOutlet]="heading" />
              <lg-icon [name]="open ? 'chevrondown' : 'chevronup'" />
            </button>
          } @else {
            <ng-container [ngTemplateOutlet]="heading" />
          }
        </h2>
        <div class="links" [hidden]="!open">
          @if (endedYear && isAdmin) {
            <a [routerLink]="closingPage">{{ endedYear | translate }}</a>
          } @else if (endedYear) {
            <span>{{ endedYear | translate }}</span>
          }
          @for (link of links; track link.text) {
            <a [routerLink]="link.address" [queryParams]="link.query">{{
              link.text | translate: link.count : link.years
            }}</a>
          }
        </div>
        <lg-button icon="close" hint="Close" tone="danger" (click)="close()" />
      </aside>
    }
    <ng-template #heading><lg-icon name="clock" />{{ 'App-Notification-Title' | translate }}</ng-template>
  `,
  styles: `
    :host {
      position: sticky;
      z-index: 2;
      bottom: 0;
      flex: none;
      margin-top: auto;
    }
    aside {
      display: grid;
      grid-template-columns: auto 1fr auto;
      align-items: center;
      gap: 0 var(--lg-pad);
      padding-block: 2px;
      padding-inline: 30px 10px;
      border-top: 1px solid var(--lg-line);
      background: var(--lg-orange-tint);
    }
    h2,
    button {
      display: flex;
      align-items: center;
      gap: 6px;
      margin: 0;
      color: var(--lg-orange);
      font-size: inherit;
      font-weight: 600;
    }
    button {
      width: 100%;
      min-height: 44px;
      padding: 0;
    }
    .links:not([hidden]) {
      display: flex;
      flex-wrap: wrap;
      gap: 0 24px;
    }
    a {
      align-content: center;
      min-height: 28px;
    }
    :host-context(.app-mobile) {
      aside {
        padding-inline-start: var(--lg-pad);
      }
      h2 {
        grid-column: 1 / 3;
      }
      .links {
        grid-area: 2 / 1 / 3 / 4;
        flex-direction: column;
      }
      a {
        min-height: 44px;
      }
    }
  `,
})
export class DueItemsComponent implements OnInit {
  /**
   * Both inputs are needed by the first `remind`, which therefore waits for `ngOnInit` instead of
   * running in the constructor.
   */
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;

  protected links: DueLink[] = [];
  protected closingPage = '';
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /** Whether the links are shown: on a phone, where they are many lines, only after a tap. */
  protected open = !this.mobile;
  /**
   * Hides only the hint about the ended year; `remind` takes it back.
   */
  private isClosed = false;
  private readonly notificationService = inject(NotificationService);
  private readonly session = inject(SessionService);
  /**
   * The holder is kept rather than its value, so the list is read when the counts arrive. A list
   * that is still null then counts as empty.
   */
  private readonly years = this.session.getFinancialYearList();
  protected readonly isAdmin = this.session.getCurrentBusinessUser().value!.isAdmin();

  /**
   * Only subscribes here, as `takeUntilDestroyed()` needs the injection context. A page left open
   * overnight is thus reminded again without being reloaded.
   */
  constructor() {
    inject(Today)
      .turned.pipe(takeUntilDestroyed())
      .subscribe(() => this.remind());
  }

  ngOnInit(): void {
    this.remind();
  }

  /** What has to be done about a year that has ended. Somebody may do it while the page is open. */
  protected get endedYear(): MessageKey | null {
    // Evaluated at each change detection, so the hint goes as soon as the year object no longer
    // gives one.
    return this.isClosed ? null : this.financialYear.endedHint(this.isAdmin);
  }

  private remind(): void {
    // Reset before the check for today's reminders: the hint about the year returns even where the
    // links are not asked for.
    this.isClosed = false;
    this.closingPage = PageUrl.getAppUrl(this.financialYear, PageUrl.CloseFinancialYear);
    // Returning here sends no request and leaves `links` as they are.
    if (!remindsToday(this.business, this.financialYear)) return;
    this.notificationService.getAppNotifications(this.business, this.financialYear).subscribe((due) => {
      this.links = dueLinks(due, this.financialYear, this.years.value ?? []);
      if (!this.links.length) endReminders(this.financialYear);
    });
  }

  /**
   * The links are counted before they are emptied. Closing a strip that held only the year's hint
   * does not end the reminders.
   */
  protected close(): void {
    if (this.links.length) endReminders(this.business);
    this.links = [];
    this.isClosed = true;
  }
}
