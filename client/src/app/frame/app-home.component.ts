import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, ElementRef, inject, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  NavigationEnd,
  NavigationSkipped,
  NavigationStart,
  ResolveStart,
  Router,
  RouterLink,
  RouterOutlet,
} from '@angular/router';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import type { Permission } from '@common/permission';
import { ReportService } from '@core/api/report.service';
import { CurrentBusiness } from '@core/current-business';
import { TranslatePipe } from '@core/localization/pipes';
import type { CloudUser } from '@core/models/cloud-user';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { Today } from '@core/today';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { LayerDirective } from '@kit/layers/layer.directive';
import { MenuBarComponent } from '@kit/layers/menu-bar.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { FinancialYearSelectComponent } from '@shared/financial-year-select.component';
import { EMPTY, filter, fromEvent, merge, skip, switchMap, tap } from 'rxjs';
import { FrameLanguageComponent } from './frame-language.component';
import { createNavigationLinks, findPage, type NavigationItem } from './navigation';
import { openAfresh } from './open-afresh';
import { PrivacyCoverComponent } from './privacy-cover.component';
import { drawerAfterSwipe } from './swipe';

/** The frame of an open business: its navigation beside or above the page. */
@Component({
  selector: 'app-app-home',
  imports: [
    ButtonComponent,
    FinancialYearSelectComponent,
    FrameLanguageComponent,
    IconComponent,
    LayerDirective,
    MenuBarComponent,
    NgTemplateOutlet,
    PrivacyCoverComponent,
    RouterLink,
    RouterOutlet,
    TooltipDirective,
    TranslatePipe,
  ],
  templateUrl: './app-home.component.html',
  styleUrl: './app-home.component.scss',
})
export class AppHomeComponent {
  protected navigationItems: NavigationItem[] = [];
  protected menuItems: MenuItem[] = [];
  /** The page shown, as its address without the business's part. */
  protected path = '';
  protected open: boolean;
  protected showSidebar = true;
  protected privacy: boolean;
  protected readonly mobile: boolean;
  protected readonly showDrawer: boolean;

  private favReports: Permission[] = [];
  private readAt = Date.now();
  private readonly current = inject(CurrentBusiness);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly router = inject(Router);
  private readonly selects = inject(SelectDataSourceBuilder);
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);
  // The business and the year; the guard before this frame has opened both.
  private readonly businessUser = this.sessionService.getCurrentBusinessUser().value!;
  private readonly financialYear = this.sessionService.getCurrentFinancialYear().value!;

  constructor() {
    inject(BarcodeService); // From now on it keeps scanned codes out of figures.
    const { sessionService, uiHelperService, businessUser } = this;
    this.mobile = uiHelperService.isMobileVersion();
    this.showDrawer = this.mobile || uiHelperService.getShowDrawer();
    this.open = !this.mobile;
    this.privacy = uiHelperService.isInPrivacyMode();
    // The calendar is set before the first page is built, which writes dates and amounts by it.
    uiHelperService.setCalendar(businessUser.business.calendar);
    uiHelperService.setCurrency(businessUser.business.currency);

    this.path = this.currentPath();
    inject(ReportService)
      .getFavorite(businessUser.business, null)
      .subscribe({ next: (reports) => this.setFavorites(reports), error: () => this.createNavigations() });
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // The drawer closes at once: the page's code may take seconds to come. A step back closes nothing but the drawer.
      if (event instanceof NavigationStart && this.mobile && event.navigationTrigger !== 'popstate') this.open = false;
      // Somebody may have changed the calendar. A page keeps the one in which its dates were typed. By now it may be of
      // another business.
      const next = event instanceof ResolveStart && sessionService.getCurrentBusinessUser().value;
      if (next) uiHelperService.setCalendar(next.business.calendar);
      // Who chooses the page that is open wants it new: the counter's next sale, a list without the old filter.
      if (event instanceof NavigationSkipped && this.menuFocus())
        void this.router.navigate([PageUrl.Refresh], { queryParams: { ret: this.router.url }, replaceUrl: true });
      if (!(event instanceof NavigationEnd)) return;
      const before = this.path;
      this.path = this.currentPath();
      // A filter in the address leaves the group that the user has opened.
      if (this.path !== before) this.turnToPage();
      this.createMenuItems();
    });
    this.followOthers();
    uiHelperService.showDrawerChanged.pipe(takeUntilDestroyed()).subscribe(() => {
      const chosen = uiHelperService.getShowDrawer();
      uiHelperService.keepShowDrawer(this.showDrawer);
      void openAfresh(this.router, this.router.url, () => uiHelperService.keepShowDrawer(chosen));
    });
    uiHelperService.drawerStateChanged.pipe(takeUntilDestroyed()).subscribe(() => (this.open = !this.open));
    sessionService
      .getMessageBroadCast()
      .pipe(takeUntilDestroyed())
      .subscribe((message) => this.hear(message ?? ''));
    const tell = (...messages: string[]) => {
      for (const message of messages) sessionService.getMessageBroadCast().next(message);
    };
    const started = setTimeout(() => tell('show_toggle_drawer', 'Show-Privacy'));
    // The app may stay open for weeks.
    inject(Today)
      .turned.pipe(takeUntilDestroyed())
      .subscribe(() => tell('Show-Business-Notifications'));
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(started);
      tell('hide_toggle_drawer', 'Hide-Privacy');
    });
    if (this.mobile) this.followSwipes(inject(NgZone), inject(DestroyRef));
  }

  /** The user's PIN matters here: with one, the outer frame covers the page. */
  protected get user(): CloudUser | null {
    return this.sessionService.getCurrentCloudUser().value;
  }

  protected address(page: string): string {
    return PageUrl.getAppUrl(this.financialYear, page);
  }

  protected isExpanded(id: number): boolean {
    return !!this.navigationItems.find((item) => item.id === id)?.expanded;
  }

  /** Answers a click on an entry. One group is open at a time. */
  protected itemClicked(item: NavigationItem): void {
    const expanded = !item.expanded;
    for (const other of this.navigationItems) other.expanded = false;
    item.expanded = expanded;
  }

  protected setShowDrawer(show: boolean): void {
    this.uiHelperService.setShowDrawer(show);
  }

  protected badges(item: NavigationItem): NonNullable<MenuItem['badges']> {
    const badges: (NonNullable<MenuItem['badges']>[0] | false | undefined)[] = [
      item.isNew && { text: 'Feature-New-badge', tone: 'success', hint: 'Feature-New' },
      item.updated && { text: 'Feature-Updated-badge', tone: 'blue', hint: 'Feature-Updated' },
      item.experimental && {
        text: 'Feature-Experimental-badge',
        tone: 'orange',
        hint: 'Feature-Experimental',
      },
    ];
    return badges.filter((badge) => !!badge);
  }

  /**
   * Takes over what others have changed: at most once a minute when a page opens or is used, and when the user comes back
   * from another window, in which he may have changed it himself. An invoice that is open then goes on with the new prices,
   * and with the customer's new price list.
   */
  private followOthers(): void {
    const isDue = () => Date.now() - this.readAt >= 60_000;
    const opened = this.router.events.pipe(filter((event) => event instanceof NavigationEnd && isDue()));
    // Ahead of the field that is used: it opens its list by the same key.
    const ahead = { capture: true };
    const used = merge(fromEvent(document, 'keydown', ahead), fromEvent(document, 'pointerdown', ahead)).pipe(
      filter(isDue),
    );
    const returned = merge(fromEvent(document, 'visibilitychange'), fromEvent(window, 'focus'), used).pipe(
      // One return may be told by all three.
      filter(() => !document.hidden && Date.now() - this.readAt > 100),
    );
    // At once, for a record may be picked sooner than an answer comes. A page that opens reads its lists itself.
    const offered = returned.pipe(tap(() => this.selects.renewTerms()));
    merge(opened, offered)
      .pipe(
        takeUntilDestroyed(),
        switchMap(() => {
          this.readAt = Date.now();
          return this.current.renew().handleError(() => EMPTY);
        }),
      )
      .subscribe();
    this.sessionService
      .getFinancialYearList()
      .pipe(takeUntilDestroyed(), skip(1))
      .subscribe(() => this.renewNavigations());
    // An editor may go on in the year after its own, and the menus with it.
    this.sessionService
      .getCurrentFinancialYear()
      .pipe(takeUntilDestroyed(), skip(1))
      .subscribe(() => this.createMenuItems());
  }

  /** Builds the navigation anew if it offers other pages by now; else the group that the user has opened stays open. */
  private renewNavigations(): void {
    const pages = (items: NavigationItem[]) => String(items.map(({ title }) => title));
    if (pages(this.links(this.mobile)) !== pages(this.navigationItems)) this.createNavigations();
  }

  private setFavorites(reports: Permission[]): void {
    this.favReports = reports;
    this.createNavigations();
  }

  private createNavigations(): void {
    this.navigationItems = this.links(this.mobile);
    this.openGroup();
    this.createMenuItems();
  }

  /** Leaves the keyboard to the page that has come: no page takes it from the menu in which it was chosen. */
  private turnToPage(): void {
    this.openGroup();
    this.menuFocus()?.blur();
  }

  /** The entry of the menu in which the keyboard is. */
  private menuFocus(): HTMLElement | null {
    const { activeElement } = document;
    return activeElement?.closest('.menu-bar, .navigation-tree') ? (activeElement as HTMLElement) : null;
  }

  /** Opens the group of the page that is shown. */
  private openGroup(): void {
    const shown = findPage(this.navigationItems, this.path);
    for (const item of this.navigationItems) item.expanded = item.id === shown?.pid;
  }

  /** Makes the menus of the menu bar, which offers what the desktop does. */
  private createMenuItems(): void {
    if (this.showDrawer) return;
    const links = this.links(false);
    const shown = findPage(links, this.path);
    const entry = (item: NavigationItem, before?: NavigationItem): MenuItem => ({
      text: item.title,
      badges: this.badges(item),
      separator: before?.separator,
      heading: item.heading,
      link: item.link && this.address(item.link),
      current: !!shown && (shown.pid || shown.id) === item.id,
    });
    this.menuItems = links
      .filter(({ pid }) => !pid)
      .map((group) => {
        const items = links.filter(({ pid }) => pid === group.id);
        return { ...entry(group), ...(items.length && { items: items.map((item, i) => entry(item, items[i - 1])) }) };
      });
  }

  private links(mobile: boolean): NavigationItem[] {
    const { businessUser, financialYear, favReports, uiHelperService } = this;
    const phoneShell = mobile && uiHelperService.isPhoneShell();
    return createNavigationLinks(businessUser, financialYear, mobile, phoneShell, favReports, uiHelperService.isIran());
  }

  private currentPath(): string {
    return this.router.url.split(/[?#]/)[0].slice(this.address('').length);
  }

  private hear(message: string): void {
    const reports = /^Update-Reports-Menu(.*)/.exec(message)?.[1];
    if (reports) this.setFavorites(JSON.parse(reports));
    if (message === 'Hide-SideBar') this.showSidebar = false;
    if (message === 'Start-Privacy') this.privacy = true;
    if (message === 'End-Privacy') this.privacy = false;
    if (message === 'Scroll-To-End' || message === 'Scroll-To-Start') {
      const page = this.element.querySelector('.lg-page-outlet + *');
      page?.scrollTo({ top: message === 'Scroll-To-End' ? page.scrollHeight : 0 });
    }
  }

  private followSwipes(zone: NgZone, destroyRef: DestroyRef): void {
    const width = window.innerWidth;
    let start: Touch | null = null;
    const begin = ({ touches }: TouchEvent) => (start = touches.length === 1 ? touches[0] : null);
    const end = ({ changedTouches: [last] }: TouchEvent) => {
      if (!start || this.privacy) return;
      const travel = { x: last.clientX - start.clientX, y: last.clientY - start.clientY };
      const open = drawerAfterSwipe(this.open, start.clientX, travel, width, this.uiHelperService.isRtl());
      if (open !== this.open) zone.run(() => (this.open = open));
    };
    zone.runOutsideAngular(() => {
      document.addEventListener('touchstart', begin, { passive: true });
      document.addEventListener('touchend', end, { passive: true });
    });
    destroyRef.onDestroy(() => {
      document.removeEventListener('touchstart', begin);
      document.removeEventListener('touchend', end);
    });
  }
}
