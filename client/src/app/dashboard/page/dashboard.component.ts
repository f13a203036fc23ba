/*
 * Reads a business's tile layout when the page is built, keeps it in `layout`, and saves it on a
 * timer, whenever the document's visibility changes and whenever the window gets focus. Saving
 * goes through the callback that `load` hands to `openLayout`, so the layout decides what to send
 * and this class decides how. Until the answer arrives `layout` is null, and the savers skip it.
 * On leaving, the layout is handed to `leaveLayout` under the same owner key with which it was
 * opened. The search and the setup guide have states of their own beside it.
 */
import { afterNextRender, Component, ElementRef, inject, Injector, NgZone, type OnDestroy } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import type { DashboardItem } from '@common/dashboard';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { StateComponent } from '@kit/layers/state.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { chosenBefore } from '@shared/object-list/list-memory';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { EMPTY, filter, fromEvent, interval, merge, tap, throwError } from 'rxjs';
import { DashboardService } from '../dashboard.service';
import { RecordSearch } from '../search/record-search';
import { SearchResultsComponent } from '../search/search-results.component';
import { SearchService } from '../search/search.service';
import { WizardFragmentComponent } from '../wizard/wizard-fragment.component';
import { type WidgetCatalogEntry, widgetCatalogue } from './catalogue';
import { type DashboardLayout, leaveLayout, openLayout, saveEvery } from './dashboard-layout';
import { DueItemsComponent } from './due-items.component';
import { TileGridComponent } from './tile-grid.component';
import { WidgetPickerComponent } from './widget-picker.component';

/** The page on which a business opens: its tiles, or in their place the setup guide or what was searched. */
@Component({
  selector: 'app-dashboard',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    DueItemsComponent,
    LoadingComponent,
    LocalDigitsPipe,
    RouterLink,
    SearchResultsComponent,
    StateComponent,
    TextBoxComponent,
    TileGridComponent,
    TooltipDirective,
    TranslatePipe,
    WidgetPickerComponent,
    WizardFragmentComponent,
  ],
  templateUrl: './dashboard.component.html',
  styleUrl: './dashboard.component.scss',
  host: { '[class.searching]': 'search.searchMode' },
})
export class DashboardComponent extends UnsavedChangesTracker implements OnDestroy {
  readonly savesItself = true;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly dashboardService = inject(DashboardService);
  private readonly searchService = inject(SearchService);
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);

  /**
   * A current business user and a financial year must be set before this page is built: the fields
   * below read both at once, without a check for null.
   */
  protected readonly businessUser = this.sessionService.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.sessionService.getCurrentFinancialYear().value!;
  protected readonly business = this.businessUser.business;
  /**
   * An empty legal name counts as a missing one, for `||` passes over both.
   */
  protected readonly name = this.business.legalName || this.business.name;
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly widgets = widgetCatalogue(this.businessUser, this.mobile);
  /**
   * The time makes the address new for each visit, so the browser does not show a logo from its
   * cache. It is taken once, so the image is not loaded again at each change detection.
   */
  protected readonly imageUrl = `${HttpService.apiUrl}bdata/${this.business.key}/logo?d=${Date.now()}`;
  /** The page of the business's details, for those who may change them. */
  protected readonly settingsUrl = this.businessUser.isAdmin()
    ? PageUrl.getAppUrl(this.financialYear, PageUrl.SettingBusiness)
    : null;

  protected readonly search = new RecordSearch((terms) =>
    this.searchService.search(this.business, this.financialYear, terms),
  );
  private readonly soughtBefore = chosenBefore(() => this.search.searchTerm);
  protected readonly searchButtons = [
    { icon: 'search', hint: 'Search', tone: 'success', atStart: true, skipTab: true, click: () => this.search.run() },
  ] as const;

  /** The layout; null until it was read: nothing may be saved in the place of one that nobody has seen. */
  protected layout: DashboardLayout | null = null;
  /**
   * The tile grid compares its tiles with the added one by identity, so this has to be the very
   * object that the layout returned.
   */
  protected added: DashboardItem | null = null;
  protected initializing = true;
  /**
   * Read by the save callback at each save, to choose who deals with a failure.
   */
  private isLeft = false;
  protected showWizard = this.uiHelperService.shouldShowWizard(this.business);
  protected showNewWidget = false;
  protected showImage = false;

  /**
   * This has to stay in the constructor or a field: `takeUntilDestroyed()` without an argument and
   * `inject` work only in an injection context.
   */
  constructor() {
    super();
    this.sessionService.resetCache();
    this.load();
    // Takes up the search text remembered from before, or an empty one where nothing was
    // remembered.
    this.search.type(this.soughtBefore ?? '');
    this.search.run();
    // Within Angular's zone the page would never settle, and the keyboard waits for that.
    const saving = interval(saveEvery).pipe(takeUntilDestroyed());
    // An interval starts its timer on subscription, so it is the subscribing that must happen
    // outside the zone. Each save enters the zone again, so that what it changes is rendered.
    const zone = inject(NgZone);
    zone.runOutsideAngular(() => saving.subscribe(() => zone.run(() => this.layout?.save())));
    // The layout is saved and read at these events: a phone that is put away saves nothing more, and meanwhile somebody
    // may write on a note elsewhere.
    merge(fromEvent(document, 'visibilitychange'), fromEvent(window, 'focus'))
      .pipe(
        takeUntilDestroyed(),
        tap(() => this.layout?.save()),
        filter(() => !document.hidden),
      )
      .subscribe(() => this.layout?.read(this.dashboardService.get(this.business).handleError(() => EMPTY)));
  }

  ngOnDestroy(): void {
    // The flag comes first: a save that starts while the layout is being left must already pass
    // its failure on.
    this.isLeft = true;
    if (this.layout) leaveLayout(() => this.owner, this.layout);
  }

  /**
   * False as long as no layout was read, since nothing can have been changed by then.
   */
  override hasChangedDiscardTime(): boolean {
    return !!this.layout?.unsaved;
  }

  async saveNow(): Promise<void> {
    await this.layout?.saveNow();
  }

  /**
   * Joins business and user, so that two users of one business, or one user in two businesses, do
   * not share a layout: business `b1` and user 7 give `b1 7`.
   */
  private get owner(): string {
    return `${this.business.key} ${this.sessionService.getCurrentCloudUser().value?.id}`;
  }

  protected load(): void {
    runRequest(
      this.dashboardService.get(this.business),
      (on) => (this.initializing = on),
      (answer) =>
        (this.layout = openLayout(this.owner, answer, (changes) => {
          // The flag is looked up when the layout saves, not when it was opened, so one callback
          // serves both the open page and the time after it.
          const request = this.dashboardService.save(this.business, changes);
          // Whoever has left the page can do nothing there: the layout tries again by itself.
          return this.isLeft ? request.handleError((failure) => throwError(() => failure)) : request;
        })),
    );
  }

  /**
   * May be called only once the layout was read, as the assertion on `layout` takes for granted.
   */
  protected addWidget({ type, settings, rows, cols }: WidgetCatalogEntry): void {
    this.added = this.layout!.addWidget(type, settings, rows, cols);
    this.showNewWidget = false;
    // The first tile takes the place of the button by which it was added.
    afterNextRender(() => document.activeElement === document.body && this.focusAdd(), { injector: this.injector });
  }

  /**
   * Does nothing where the button is not rendered.
   */
  private focusAdd(): void {
    this.element.querySelector<HTMLElement>('[data-command=Add] button')?.focus();
  }

  /**
   * `showWizard` was read from the service only once, so it has to be cleared here as well.
   */
  protected closeWizard(): void {
    this.uiHelperService.hideWizard(this.business);
    this.showWizard = false;
  }

  /**
   * While searching, the first step back only empties the search text; the next one, outside
   * search mode, leaves for the home page.
   */
  protected back(): void {
    if (this.search.searchMode) this.search.type('');
    else void this.router.navigateByUrl(PageUrl.Home);
  }
}
