import { NgTemplateOutlet } from '@angular/common';
import { Component, HostListener, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type Event,
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
  RouterLink,
  RouterOutlet,
} from '@angular/router';
import { AutoLogout } from '@app/account/auto-logout';
import { WalletDetailFragmentComponent } from '@app/businesses/wallet/wallet-detail-fragment.component';
import { CloudUserService } from '@core/api/cloud-user.service';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { CloudUser } from '@core/models/cloud-user';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { Today } from '@core/today';
import { hasUnsavedWork, saveNow } from '@core/typed-work';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { ArrowsDirective } from '@kit/layers/arrows.directive';
import { Layers } from '@kit/layers/layers';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { PopoverComponent } from '@kit/layers/popover.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { FinancialYearSelectComponent } from '@shared/financial-year-select.component';
import { mayLeave } from '@shared/unsaved-changes/unsaved-changes.guard';
import { defer, filter, finalize, of, switchMap } from 'rxjs';
import { FrameLanguageComponent } from './frame-language.component';
import { openAfresh } from './open-afresh';
import { PrivacyCoverComponent } from './privacy-cover.component';

const isOver = (event: Event) =>
  [NavigationEnd, NavigationCancel, NavigationError, NavigationSkipped].some((kind) => event instanceof kind);

/** The frame around every signed-in page: the toolbar with what belongs to the person, and the status bar. */
@Component({
  selector: 'app-home',
  imports: [
    ArrowsDirective,
    ButtonComponent,
    FinancialYearSelectComponent,
    FrameLanguageComponent,
    IconComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    NgTemplateOutlet,
    PopoverComponent,
    PrivacyCoverComponent,
    ProgressComponent,
    RouterLink,
    RouterOutlet,
    TooltipDirective,
    TranslatePipe,
    WalletDetailFragmentComponent,
  ],
  templateUrl: './home.component.html',
  styleUrl: './home.component.scss',
})
export class HomeComponent {
  protected readonly pageUrl = PageUrl;
  /** A transparent picture, beneath which the letter shows. */
  protected readonly emptyImage = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  protected currentBusinessUser: BusinessUser | null = null;
  protected businesses: BusinessUser[] = [];
  protected user: CloudUser | null = null;
  protected loading = false;
  /** Whether a page is on its way. */
  protected navigating = false;
  protected readonly today = inject(Today);

  protected businessListPopupVisible = false;
  protected helpPopupVisible = false;
  protected walletPopupVisible = false;
  protected userAccountPopupVisible = false;
  /** Whether there is a button for the drawer, which the frame of an open business asks for. */
  protected showToggleDrawer = false;
  protected showPrivacy = false;

  private readonly autoLogout = inject(AutoLogout);
  private readonly cloudUserService = inject(CloudUserService);
  private readonly layers = inject(Layers);
  private readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);
  protected privacy = this.uiHelperService.isInPrivacyMode();
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly demo = this.uiHelperService.isDemoVersion();
  protected readonly helpLinks = [
    { title: 'Help', icon: 'help', address: PageUrl.LedgoraHelp },
    { title: 'Contact-Us', icon: 'phone', address: PageUrl.LedgoraContactUs },
    { title: 'Tutorials', icon: 'tips', address: PageUrl.LedgoraTutorials },
  ].filter(({ address }) => address);

  constructor() {
    const { sessionService } = this;
    sessionService
      .getCurrentCloudUser()
      .pipe(takeUntilDestroyed())
      .subscribe((user) => (this.user = user));
    sessionService
      .getCurrentBusinessUser()
      .pipe(takeUntilDestroyed())
      .subscribe((businessUser) => {
        this.currentBusinessUser = businessUser;
        // A business has a calendar of its own; outside, dates go with the language.
        const usual = this.uiHelperService.isRtl() ? 'Persian' : 'Gregorian';
        this.uiHelperService.setCalendar(businessUser?.business.calendar ?? usual);
      });
    // A date is written anew only if it is another one.
    this.uiHelperService.calendarChanged
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.today.date = new Date(this.today.date)));
    sessionService
      .getBusinessList()
      .pipe(takeUntilDestroyed())
      .subscribe((businesses) => (this.businesses = businesses ?? []));
    sessionService
      .getMessageBroadCast()
      .pipe(takeUntilDestroyed())
      .subscribe((message) => this.hear(message));
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationStart) this.navigating = true;
      if (isOver(event)) this.navigating = false;
    });
  }

  protected get showYearSelect(): boolean {
    return !this.mobile && this.showPrivacy;
  }

  /** On phones the year stands in the menu; only one that is closed is named above the pages too. */
  protected get closedYear(): boolean {
    return !!this.sessionService.getCurrentFinancialYear().value?.closed;
  }

  /** In a business on a phone, help and wallet stand below the account: the toolbar has room for the business's name. */
  protected get compact(): boolean {
    return this.mobile && !!this.currentBusinessUser;
  }

  protected get hasHelp(): boolean {
    return this.helpLinks.length > 0 || !!this.guided;
  }

  /**
   * Whether pages are covered. Only the PIN ends the privacy mode; until then all are, the profile with its settings
   * too.
   */
  protected get locked(): boolean {
    return this.privacy && !!this.user?.privacyPinRequired;
  }

  /** The business that is shown the guide. It leads through the pages, so it waits until they are uncovered. */
  protected get guided(): Business | null {
    return this.privacy ? null : (this.currentBusinessUser?.business ?? null);
  }

  toggleDrawer(): void {
    this.uiHelperService.drawerStateChanged.next();
  }

  applyPrivacy(privacy: boolean): void {
    if (this.locked) return;
    this.setPrivacy(privacy);
  }

  /** Covers the page when another tab is covered; each is uncovered by itself. */
  @HostListener('window:storage')
  protected followOtherTabs(): void {
    if (!this.privacy && this.uiHelperService.isInPrivacyMode()) this.setPrivacy(true);
  }

  refresh(): void {
    void openAfresh(this.router, this.router.url);
  }

  /** Closes the lists of links in the next turn: until then the browser may need the link, for a new tab. */
  protected closeLists(): void {
    setTimeout(() => (this.businessListPopupVisible = this.helpPopupVisible = false));
  }

  createBusiness(): void {
    this.businessListPopupVisible = false;
    void this.router.navigateByUrl(PageUrl.NewBusiness);
  }

  showWizard(business: Business): void {
    this.helpPopupVisible = false;
    const year = this.sessionService.getCurrentFinancialYear().value;
    // On the owner's pages no year is open, so the business is opened anew.
    const ret = year ? PageUrl.getAppUrl(year, PageUrl.Dashboard) : `${PageUrl.StartBusiness}/${business.key}`;
    void openAfresh(this.router, ret, () => this.uiHelperService.showWizard(business));
  }

  profile(): void {
    this.userAccountPopupVisible = false;
    void this.router.navigateByUrl(PageUrl.Profile);
  }

  logout(): void {
    this.leave(PageUrl.Login);
  }

  /** Leads from the demo account to one's own. */
  registerClicked(): void {
    this.leave(PageUrl.Register);
  }

  /**
   * Leaves for an address by loading the page anew, so that nothing of the user stays in its memory. What saves itself
   * does so first, and then comes the question about unsaved work: who stays is still signed in, and can save it. While
   * pages are covered nobody can, so the work waits until its user has signed in again: he or she may have forgotten the
   * PIN.
   */
  private leave(address: string): void {
    if (this.loading) return;
    this.loading = true;
    let workWaits = false;
    defer(saveNow)
      .pipe(
        switchMap(() => {
          workWaits = this.locked && hasUnsavedWork(true);
          return workWaits ? of(true) : mayLeave(this.messageBox, undefined, { endsSession: true });
        }),
        filter((leave) => leave),
        switchMap(() => this.cloudUserService.logout().asObservable()),
        finalize(() => (this.loading = false)),
      )
      .subscribe(() => {
        if (workWaits) {
          this.userAccountPopupVisible = false;
          return this.autoLogout.cover();
        }
        window.onbeforeunload = null; // The question has been answered.
        location.assign(address);
      });
  }

  private hear(message: string | null): void {
    if (message === 'show_toggle_drawer') this.showToggleDrawer = this.mobile || this.uiHelperService.getShowDrawer();
    if (message === 'hide_toggle_drawer') this.showToggleDrawer = false;
    if (message === 'Show-Privacy') this.showPrivacy = true;
    if (message === 'Hide-Privacy') this.showPrivacy = false;
    if (message === 'Open-Help-Menu') this.helpPopupVisible = true;
    if (message === 'Close-Help-Menu') this.helpPopupVisible = false;
    if (message === 'Privacy-Pin-Ok') this.setPrivacy(false);
  }

  private setPrivacy(privacy: boolean): void {
    this.privacy = privacy;
    this.uiHelperService.setPrivacyMode(privacy);
    this.layers.cover(privacy);
    this.sessionService.getMessageBroadCast().next(privacy ? 'Start-Privacy' : 'End-Privacy');
  }
}
