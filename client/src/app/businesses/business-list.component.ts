/*
 * Lists the user's businesses and starts what can be done with one of them. The list is kept in
 * the session: load() hands what it fetched to the session, and the subscription made in the
 * constructor is what fills the field for the template. Joining, rejecting and quitting go through
 * run(), which loads the list afterwards. A download first fetches the years, lets the user choose
 * one, and then works through its steps in downloadYear().
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { BusinessService } from '@core/api/business.service';
import { environment } from '@core/environment';
import type { HttpRequest } from '@core/http-request';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { PopupComponent } from '@kit/layers/popup.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { StateComponent } from '@kit/layers/state.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { LoadingComponent } from '@shared/loading.component';
import { YearDownload, type DownloadStep } from './year-download';

/** The home page: the businesses in which somebody works, and those to which he or she is invited. */
@Component({
  selector: 'app-business-list',
  imports: [
    ActionSheetComponent,
    ButtonComponent,
    IconComponent,
    LoadingComponent,
    LocalDigitsPipe,
    NgTemplateOutlet,
    PopupComponent,
    ProgressComponent,
    RouterLink,
    SelectBoxComponent,
    StateComponent,
    TooltipDirective,
    TranslatePipe,
  ],
  templateUrl: './business-list.component.html',
  styleUrl: './business-list.component.scss',
})
export class BusinessListComponent {
  protected readonly pageUrl = PageUrl;
  /**
   * Written only by the subscription in the constructor, so it follows the session's list;
   * openMenu() takes a place in this array.
   */
  protected businesses: BusinessUser[] = [];
  /**
   * Stays true after a failed load, since only a successful one clears it; failed tells the two
   * cases apart.
   */
  protected initializing = true;
  protected failed = false;
  protected loading = false;
  /** Whether a business shows its logo, by its key: false once the logo has failed to load. */
  protected readonly showImage: Record<string, boolean> = {};
  /** The place in the list whose menu is open. */
  protected menuOf: number | null = null;
  protected menu: MenuItem[] = [];

  protected showSelectYear = false;
  protected years: FinancialYear[] = [];
  protected selectedYear: string | null = null;
  protected downloadVisible = false;
  protected downloadList: DownloadStep[] = [];
  /**
   * Serves as the loop variable of downloadYear() itself, so the page can show how far the
   * download has come.
   */
  protected downloadIndex = 0;
  protected downloadTitle = '';
  /**
   * Looked at after each step, so a stop takes effect when the running call has answered, and no
   * file is saved then.
   */
  protected stopDownload = false;

  private readonly businessService = inject(BusinessService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);
  private readonly yearDownload = inject(YearDownload);
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly user = this.sessionService.getCurrentCloudUser().value;
  /**
   * Drawn once for each visit: a new number makes the browser fetch a logo that may have changed,
   * while a fixed one within the visit keeps the address of the image stable.
   */
  private readonly logoVersion = Math.random();
  /**
   * Set by startDownload() before the years are offered, so downloadYear() can rely on it.
   */
  private downloaded!: Business;

  constructor() {
    if (this.user?.mobileRequired) void this.router.navigateByUrl(PageUrl.MobileRequired);
    // No business is current on this page, which is why the menu builds its addresses from the
    // business it belongs to.
    this.sessionService.setCurrentBusinessUser(null);
    this.sessionService
      .getBusinessList()
      .pipe(takeUntilDestroyed())
      .subscribe((businesses) => (this.businesses = businesses ?? []));
    this.load();
  }

  /** Loads the list at each visit: somebody may have sent an invitation. */
  protected load(): void {
    // Cleared first, so that another try after a failure starts as a fresh load.
    this.failed = false;
    this.initializing = true;
    this.businessService.getBusinesses().subscribe({
      next: (businesses) => {
        this.initializing = false;
        this.sessionService.setBusinessList(businesses);
      },
      error: () => (this.failed = true),
    });
  }

  protected imageUrl({ key }: Business): string {
    return `${environment.api}bdata/${key}/logo?d=${this.logoVersion}`;
  }

  protected loadError({ key }: Business): void {
    this.showImage[key] = false;
  }

  protected createBusiness(): void {
    void this.router.navigateByUrl(PageUrl.NewBusiness);
  }

  protected joinBusiness(business: Business): void {
    this.run(this.businessService.joinBusiness(business));
  }

  protected rejectInvitation(business: Business): void {
    this.messageBox.show({
      title: 'Reject-Invitation',
      text: 'Reject-Invitation-Confirm',
      textParams: [business.name],
      type: 2,
      onYes: () => this.run(this.businessService.rejectInvitation(business)),
    });
  }

  protected startQuitBusiness(business: Business): void {
    this.messageBox.show({
      title: 'Quit-Business',
      text: 'Quit-Business-Confirm',
      textParams: [business.name],
      type: 2,
      onYes: () => this.run(this.businessService.quitBusiness(business)),
    });
  }

  /** Reads the list again also after a refusal, for it may be old. */
  private run(request: HttpRequest<unknown>): void {
    // The callback gets false once the request is over, and that is the moment to load the list.
    runRequest(request, (on) => {
      this.loading = on;
      if (!on) this.load();
    });
  }

  protected openMenu(place: number): void {
    const { business, damaged } = this.businesses[place];
    // Returns a function, so that building the menu navigates nowhere; the address is put together
    // only when the command is chosen.
    const page = (address: string) => () =>
      void this.router.navigateByUrl(PageUrl.getAppUrlByBusiness(business, address));
    // These commands need the business's file.
    const visible = !damaged;
    // Delete and Restore-Backup carry no visible flag, so they are the two commands left for a
    // damaged business. On a phone, a sound business has all but Download.
    this.menu = [
      {
        text: 'Download',
        icon: 'download',
        visible: visible && !this.mobile,
        action: () => this.startDownload(business),
      },
      { text: 'Business-Copy', icon: 'copy', visible, separator: true, action: page(PageUrl.CopyBusiness) },
      { text: 'Delete', icon: 'trash', tone: 'danger', action: page(PageUrl.DeleteBusiness) },
      { text: 'Create-Backup', icon: 'backup', visible, separator: true, action: page(PageUrl.Backup) },
      { text: 'Restore-Backup', icon: 'revert', action: page(PageUrl.RestoreBackup) },
      { text: 'Change-Ownership', icon: 'owner', visible, separator: true, action: page(PageUrl.ChangeOwnership) },
    ];
    this.menuOf = place;
  }

  /**
   * The list holds no years, so they are fetched here, and the choice of a year opens only after
   * they have arrived.
   */
  protected startDownload(business: Business): void {
    this.loading = true;
    this.businessService.loadBusinessAndYears(business).subscribe({
      next: ({ businessUser, years }) => {
        this.loading = false;
        this.downloaded = businessUser.business;
        this.years = years;
        // Proposes the first year that is not closed, otherwise the first of all, otherwise null.
        // With a closed year followed by two open ones it is the second; with closed years alone
        // it is the first.
        this.selectedYear = years.find(({ closed }) => !closed)?.key ?? years[0]?.key ?? null;
        this.showSelectYear = true;
      },
      error: () => (this.loading = false),
    });
  }

  /**
   * Loads the steps one after another, so the sheets are in the same order as the steps, and saves
   * them together at the end. A failed step leaves the loop at once, and nothing is saved.
   */
  protected async downloadYear(key: string): Promise<void> {
    // The key has to come from the years that startDownload() has just loaded; the assertion rests
    // on that.
    const year = this.years.find((one) => one.key === key)!;
    this.showSelectYear = false;
    this.stopDownload = false;
    this.downloadList = this.yearDownload.steps(this.downloaded, year);
    this.downloadVisible = true;
    try {
      const sheets = [];
      for (this.downloadIndex = 0; this.downloadIndex < this.downloadList.length; this.downloadIndex++) {
        const step = this.downloadList[this.downloadIndex];
        this.downloadTitle = step.title;
        sheets.push(await step.load());
        if (this.stopDownload) return;
      }
      await this.yearDownload.save(this.downloaded, year, sheets);
    } catch {
      // The user has been told of the failed call.
    } finally {
      // Runs after a save, a stop and a failure alike, so the progress window cannot stay open.
      this.downloadVisible = false;
    }
  }
}
