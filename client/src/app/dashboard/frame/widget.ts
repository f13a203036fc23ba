import { Directive, EventEmitter, inject, Input, type OnDestroy, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { DashboardWidgetType, WidgetSettings } from '@common/dashboard';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { ProjectService } from '@core/api/project.service';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Project } from '@core/models/project';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { Today } from '@core/today';
import { UiHelperService } from '@core/ui-helper.service';
import { EMPTY, type Observable, of, type Subscription, throwError } from 'rxjs';
import type { Period } from './periods';
import { maySeeTile } from './tile-rights';

/**
 * The base of widgets, which fill the tiles; `app-widget-frame` draws them. `S` are the settings, which the page stores
 * with the layout.
 */
@Directive()
export abstract class Widget<S extends WidgetSettings> implements OnInit {
  @Input() type!: DashboardWidgetType;
  @Input() setting!: S;
  @Output() readonly settingChanged = new EventEmitter<S>();
  @Output() readonly remove = new EventEmitter<void>();

  protected readonly sessionService = inject(SessionService);
  readonly businessUser = this.sessionService.getCurrentBusinessUser().value!;
  readonly financialYear = this.sessionService.getCurrentFinancialYear().value!;
  protected readonly business = this.businessUser.business;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /** The business and the year, with which every call begins. */
  protected readonly books = [this.business, this.financialYear] as const;
  protected readonly money = { type: 'currency', currency: this.business.currency } as const;
  protected readonly unit = currencyName(translator(), this.business.currency);

  /** The settings as the open popup has them. */
  draft!: S;
  showSettings = false;

  /** Whether somebody is changing the tile: what others do to it is shown afterwards. */
  get isEdited(): boolean {
    return this.showSettings;
  }

  /** The settings that hold where the stored ones lack them. */
  protected abstract readonly defaults: S;

  ngOnInit(): void {
    this.take(this.setting);
  }

  /** Shows other settings, also those that another page has saved. */
  take(setting: S): void {
    this.setting = { ...this.defaults, ...setting };
    this.refresh();
  }

  showSettingDialog(): void {
    this.draft = { ...this.setting };
    this.showSettings = true;
  }

  settingOk(): void {
    this.setting = { ...this.draft, ...this.chosen() };
    this.showSettings = false;
    this.settingChanged.emit(this.setting);
    this.refresh();
  }

  /** Shows the widget anew, by its settings. */
  refresh(): void {}

  /** Takes the tile away, which is back in two clicks. */
  askRemove(): void {
    this.showSettings = false;
    this.remove.emit();
  }

  /** The settings that the popup holds outside the draft, such as the ticks of a tree. */
  protected chosen(): Partial<S> {
    return {};
  }

  protected address(page: string, id?: number): string {
    return PageUrl.getAppUrl(this.financialYear, id === undefined ? page : `${page}/${id}`);
  }
}

/** A widget that shows the answer `A` of a read. The latest read wins. */
@Directive()
export abstract class ReadingWidget<S extends WidgetSettings, A> extends Widget<S> implements OnDestroy {
  state: 'loading' | 'shown' | 'denied' | 'outside' | 'failed' = 'loading';
  /** The reason for a failure, where the server has told it: a message key. */
  reason = '';
  period: Period = { start: this.financialYear.startDate, end: this.financialYear.endDate };
  /** The project that the settings name; the next is the one in their popup. */
  project: Project | null = null;
  draftProject: Project | null = null;

  /** Whether the heading offers named periods; the first of them starts the first read. */
  readonly byPeriod: boolean = false;
  /** Whether the settings offer a project. */
  readonly byProject: boolean = false;

  private readonly http = inject(HttpService);
  private readonly projectService = inject(ProjectService);
  private readonly years = this.sessionService.getFinancialYearList();
  private reading: Subscription | null = null;

  constructor() {
    super();
    // What is due is counted from today. Named periods are picked anew by their select.
    inject(Today)
      .turned.pipe(takeUntilDestroyed())
      .subscribe(() => this.byPeriod || this.refresh());
  }

  protected abstract read(): Observable<A>;
  protected abstract show(answer: A): void;

  /** The period and the project, which most reads are sent. */
  protected get scope() {
    return { ...this.period, projectId: this.setting.projectId ?? 0 };
  }

  override ngOnInit(): void {
    this.setting = { ...this.defaults, ...this.setting };
    if (!this.byPeriod) this.refresh();
    this.readProject();
  }

  override take(setting: S): void {
    super.take(setting);
    this.readProject();
  }

  private readProject(): void {
    const { projectId } = this.setting;
    this.project = null;
    if (!projectId || this.closed) return;
    this.projectService
      .get2(...this.books, { id: projectId })
      // The failure is passed over here: the widget's own read meets the same one, and tells of it.
      .handleError(() => EMPTY)
      .subscribe((project) => {
        // The settings may be open by now, and know of no project.
        if (this.draftProject === this.project) this.draftProject = project;
        this.project = project;
      });
  }

  ngOnDestroy(): void {
    this.reading?.unsubscribe();
  }

  dateRangeChange(period: Period): void {
    this.period = period;
    this.refresh();
  }

  override showSettingDialog(): void {
    this.draftProject = this.project;
    super.showSettingDialog();
  }

  override settingOk(): void {
    // All members share the tile, and to one of them its project may be closed.
    if (this.draftProject !== this.project) this.draft.projectId = this.draftProject?.id ?? 0;
    this.project = this.draftProject;
    super.settingOk();
  }

  /** Whether the member may see none of it. All members share the layout, so such a tile stays, and asks nothing. */
  private get closed(): boolean {
    return !maySeeTile(this.businessUser, this.type, this.setting);
  }

  /** Whether the days lie outside the year. Where there are no books there are no figures either, not even 0. */
  private get outside(): boolean {
    const years = this.years.value ?? [this.financialYear];
    return !years.some(({ startDate, endDate }) => startDate <= this.period.end && endDate >= this.period.start);
  }

  override refresh(): void {
    this.reading?.unsubscribe();
    this.reason = '';
    if (this.closed || this.outside) {
      this.state = this.closed ? 'denied' : 'outside';
      return;
    }
    this.state = 'loading';
    const read: Observable<A | null> = this.read();
    const request = read instanceof HttpRequest ? read.handleError((failure) => this.explain(failure)) : read;
    this.reading = request.subscribe({
      next: (answer) => {
        if (answer !== null) this.show(answer);
        this.state = answer === null ? 'denied' : 'shown';
      },
      error: () => (this.state = 'failed'),
    });
  }

  /**
   * Tells of a failure within the tile. All members share the layout: a tile whose report or project is closed to one
   * of them troubles nobody.
   */
  private explain(failure: unknown): Observable<null> {
    const { status, error } = failure instanceof HttpFailure ? failure : { status: 0, error: '' };
    // Nobody is told whether a closed project is there.
    const isClosed = error === 'Project-Not-Found' && this.businessUser.isKeptToProjects;
    if (isClosed || (status === 401 && error === 'Object-Access-Denied')) return of(null);
    if (status !== 404) return this.http.defaultErrorHandler(failure);
    this.reason = error;
    return throwError(() => failure);
  }
}
