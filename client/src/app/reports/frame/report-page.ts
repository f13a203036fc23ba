import { DestroyRef, Directive, inject, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { TableSetting } from '@app/printing/tables/table-setting';
import type { LoadOptions, Page } from '@common/filter';
import { lacksEarlierYears } from '@common/rights';
import { ExportService } from '@core/api/export.service';
import type { FileRequest, Grid } from '@core/api/file-api';
import { PrintService } from '@core/api/print.service';
import { ReportService } from '@core/api/report.service';
import { deliver } from '@core/deliver';
import { HttpFailure } from '@core/http-request';
import { DocumentRange } from '@core/models/document-range';
import { Project } from '@core/models/project';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import type { SourceOptions } from '@core/source-options';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { WayBack } from '@core/way-back';
import type { GridOptions } from '@kit/grid/grid-settings.directive';
import type { TreeShape } from '@kit/grid/grid-tree';
import type { GridPlace } from '@kit/grid/grid.component';
import type { DataSource } from '@kit/types';
import { ListMemory } from '@shared/object-list/list-memory';
import { ItemsViewService } from '@shared/records/items-view.service';
import { catchError, defer, type Observable, of, type Subscription } from 'rxjs';
import type { ReportChoice } from './report-choice';
import { type ReportColumn, ReportColumns } from './report-columns';
import type { ReportGridComponent } from './report-grid.component';

/** A filter among those that a report shows. "own" is the place of the page's `#filters`. */
export type ReportFilter = 'dates' | 'documents' | 'project' | 'own' | ReportChoice;

export interface ReportConfig<Row, Answer> {
  title: Message;
  filters?: ReportFilter[];
  /** Whether it tells balances, which carry what came before the range. */
  balances?: boolean;
  /** The choice that "type" in the address sets. */
  type?: ReportChoice;
  /** Reads what must be there before the first read, such as a record that the address names. */
  prepare?(): Observable<unknown>;
  /**
   * The values on which the server's answer depends. It is asked only when these change, and not at all while this is
   * null. Left out, they are the dates, the project and the document range.
   */
  key?(): unknown;
  /** The text of the grid while the key is null. */
  choose?: MessageKey;
  read?(): Observable<Answer>;
  /**
   * Describes the rows of a grid that pages on the server, in place of `read`; a report with both answers null for the
   * other view.
   */
  paged?(): SourceOptions<Row> | null;
  /** Is called once for each answer, before its rows are derived. */
  answered?(answer: Answer): void;
  /**
   * The rows under the filters that the device applies, after every change; or the source of their pages when they are
   * too many for it. Left out, the answer is the rows.
   */
  rows?(answer: Answer): Row[] | SourceOptions<Row>;
  columns?(): ReportColumn<Row>[];
  grid?: Partial<GridOptions>;
  tree?: TreeShape;
  /** The name of the report's files, without the ending. */
  file?: string | ((ending: string) => string);
  /** The id of the printed table in `table-columns.ts`. */
  tableId?: string | (() => string);
  /** The name under which the device keeps the number of rows on a printed page; without it none is offered. */
  rowCountKey?: string;
  print?(tableSetting: TableSetting | null, gridOptions: Grid): FileRequest;
  excel?(gridOptions: Grid): FileRequest;
  /** The fields of the page in which its own filters are kept, for whoever comes back to it. */
  own?: string[];
  /** The record whose files and notes the header offers. */
  record?(): { archiveType: string; id: number; noteKey: string } | null;
}

/** What a report was set to when it was left. */
interface ReportState {
  filters: object;
  choices: number[];
  place?: ReportPlace;
}

/** Where the keyboard was in a report: in the first grid, or at one of the other places of the body. */
export interface ReportPlace {
  grid?: GridPlace;
  other: number;
}

const valueOf = (text: string | ((ending: string) => string) = '', ending = '') =>
  typeof text === 'string' ? text : text(ending);

/**
 * Goes on without a record that is gone or closed to the member: the user has been told, and the filters offer others.
 */
function goOnWithout(failure: unknown): Observable<null> {
  if (failure instanceof HttpFailure && [400, 401, 404].includes(failure.status)) return of(null);
  throw failure;
}

/** The base of all reports; `app-report` draws them. See the README. */
@Directive()
export abstract class ReportPage<Row, Answer = Row[]> implements OnInit {
  private readonly session = inject(SessionService);
  readonly businessUser = this.session.getCurrentBusinessUser().value!;
  readonly financialYear = this.session.getCurrentFinancialYear().value!;
  readonly business = this.businessUser.business;
  private readonly uiHelperService = inject(UiHelperService);
  readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly route = inject(ActivatedRoute).snapshot;
  protected readonly reportService = inject(ReportService);
  protected readonly printService = inject(PrintService);
  protected readonly exportService = inject(ExportService);
  protected readonly views = inject(ItemsViewService);
  protected readonly destroyRef = inject(DestroyRef);
  protected readonly column = new ReportColumns<Row>(this.business, this.financialYear);

  start = Utils.parseStartDateRange(this.query('date-range'), this.financialYear.startDate);
  end = Utils.parseEndDateRange(this.query('date-range'), this.financialYear.endDate);
  project = this.idInQuery('project') ? new Project({ id: this.idInQuery('project') }) : null;
  documentRange = new DocumentRange();

  /** The last answer, whole; null before the first and after a failure. */
  allData: Answer | null = null;
  dataSource: Row[] | DataSource<Row> = [];
  gridColumns: ReportColumn<Row>[] = [];
  /** The keys of a tree's open rows. */
  expanded: number[] = [];
  lastLoadOptions: LoadOptions | null = null;
  /** Whether the address has been read. Then the filters are shown, and the rest with the first answer. */
  prepared = false;
  initializing = true;
  failed = false;
  /** Whether the filters are folded: on phones more than one line of them makes way with the first read. */
  filtersFolded = false;
  /** The question before a print, while it is open. */
  printing: { tableSetting: TableSetting; pdf: boolean; gridOptions: Grid } | null = null;
  /** The rows on each printed page; 0 fills it. */
  rowCount = 0;

  /**
   * The page that Back opens. A report whose link said what it is to show, such as one record or some days, leads back to
   * where that link stood, others to all reports.
   */
  readonly backUrl: string;

  /** The place where the page was left. */
  placeLeft?: ReportPlace;
  place?: () => ReportPlace;

  private readonly memory = inject(ListMemory);
  /** What the page was set to when it was left, until it stands so again. */
  private left?: ReportState;
  private described?: ReportConfig<Row, Answer>;
  private filter: string | null = null;
  private reading?: Subscription;
  private busy = false;
  private hasAsked = false;

  constructor() {
    inject(SelectDataSourceBuilder).resetCache();
    const told = this.route.paramMap.has('id') || this.route.queryParamMap.keys.length > 0;
    this.backUrl = (told && inject(WayBack).originIn(this.financialYear)) || PageUrl.Reports;
  }

  /** The grid in a body that is a component of its own. */
  get innerGrid(): ReportGridComponent | undefined {
    return undefined;
  }

  protected abstract describe(): ReportConfig<Row, Answer>;

  get config(): ReportConfig<Row, Answer> {
    return (this.described ??= this.describe());
  }

  get loading(): boolean {
    return this.busy || (!!this.reading && !this.reading.closed);
  }

  get projectId(): number {
    return this.project?.id ?? 0;
  }

  /** The members with which every read, print and export begins. */
  protected get books() {
    return [this.business, this.financialYear] as const;
  }

  /** The members that nearly all of them are sent. */
  protected get period() {
    return { start: this.start, end: this.end, projectId: this.projectId };
  }

  /** The same members with the documents that count. */
  protected get range() {
    return { ...this.period, documentRange: this.documentRange };
  }

  get lacksEarlierYears(): boolean {
    return !!this.config.balances && lacksEarlierYears(this.businessUser, this.financialYear, this.projectId);
  }

  get mayFold(): boolean {
    return this.mobile && (this.config.filters?.length ?? 0) > 1;
  }

  /** Whether there is something to print or export. */
  get printable(): boolean {
    return this.filter !== null && !this.initializing;
  }

  /** Whether there is a printout: what is exported may have none. */
  get printsPaper(): boolean {
    return this.printable;
  }

  ngOnInit(): void {
    if (this.query('type')) this.config.type?.choose(this.idInQuery('type'));
    this.left = this.memory.recall('report');
    this.choices.forEach((choice, place) => this.left && choice.choose(this.left.choices[place]));
    this.placeLeft = this.left?.place;
    this.comeBack();
    this.destroyRef.onDestroy(this.memory.follow('report', () => this.state()));
    this.createGridColumns();
    this.updateReport();
  }

  createGridColumns(): void {
    this.gridColumns = this.config.columns?.() ?? [];
  }

  private get choices(): ReportChoice[] {
    return (this.config.filters ?? []).filter((filter) => typeof filter === 'object');
  }

  private state(): ReportState {
    const fields = ['start', 'end', 'project', 'documentRange', 'expanded', ...(this.config.own ?? [])];
    return {
      filters: Object.fromEntries(fields.map((field) => [field, this[field as keyof this]])),
      choices: this.choices.map(({ value }) => value),
      place: this.place?.(),
    };
  }

  private comeBack(): void {
    Object.assign(this, this.left?.filters);
  }

  /** Reads what has changed, after any filter, and to try again. */
  updateReport(): void {
    const { prepare, key, read, paged } = this.config;
    if (!this.prepared && prepare)
      return this.take(defer(prepare).pipe(catchError(goOnWithout)), () => {
        // What the address names has just been read, but may have been changed before the page was left.
        this.comeBack();
        this.left = undefined;
        this.prepared = true;
        this.createGridColumns();
        this.updateReport();
      });
    this.prepared = true;
    const asked = key ? key() : [this.start, this.end, this.projectId, this.documentRange];
    const filter = asked === null ? null : JSON.stringify(asked);
    if (filter !== null && filter === this.filter) return this.deriveRows();
    this.filter = filter;
    // They fold before the answer comes: rows that moved up later would do so under a finger.
    if (filter !== null && !this.hasAsked) this.filtersFolded = this.hasAsked = this.mayFold;
    if (!Array.isArray(this.dataSource)) this.dataSource = [];
    const source = filter === null ? null : paged?.();
    if (filter !== null && !source && read) return this.take(read(), (answer) => this.present(answer));
    this.reading?.unsubscribe();
    this.present(null);
    if (source) this.dataSource = this.pagedSource(source);
  }

  /** Reads anew under the same filters, as after a record was changed. */
  reload(): void {
    this.filter = null;
    this.updateReport();
  }

  /** Gives a project that the address names by its id alone its title. */
  selectProject(projects: Project[] = []): void {
    const named = this.project && !this.project.title && projects.find(({ id }) => id === this.projectId);
    // The project is set in the next turn: the select may tell its list while the page is being drawn.
    if (named) queueMicrotask(() => (this.project = named));
  }

  print(pdf: boolean, gridOptions: Grid): void {
    const { tableId, rowCountKey } = this.config;
    const tableSetting = TableSetting.load(this.uiHelperService.getLanguage(), valueOf(tableId));
    if (rowCountKey) this.rowCount = Utils.toNumber(localStorage.getItem(rowCountKey), 0);
    if (tableSetting) this.printing = { tableSetting, pdf, gridOptions };
    else this.deliver(this.config.print!(null, gridOptions), 'pdf', pdf);
  }

  runPrint(confirmed: boolean): void {
    const { tableSetting, pdf, gridOptions } = this.printing!;
    this.printing = null;
    if (!confirmed) return;
    tableSetting.save(this.uiHelperService.getLanguage());
    if (this.config.rowCountKey) localStorage.setItem(this.config.rowCountKey, String(this.rowCount));
    this.deliver(this.config.print!(tableSetting, gridOptions), 'pdf', pdf);
  }

  excel(gridOptions: Grid): void {
    this.deliver(this.config.excel!(gridOptions), 'xlsx');
  }

  protected query(name: string): string {
    return this.route.queryParamMap.get(name) ?? '';
  }

  /** An id in the address; 0 for anything but a whole number. */
  protected idInQuery(name: string): number {
    return /^-?\d{1,15}$/.test(this.query(name)) ? Number(this.query(name)) : 0;
  }

  protected address(page: string): string {
    return PageUrl.getAppUrl(this.financialYear, page);
  }

  /**
   * Makes a further call, during which the page is `loading`. The user has been told of a failure, so only answers
   * count.
   */
  protected run<A>(request: Observable<A>, done: (answer: A) => void): void {
    runRequest(request.pipe(takeUntilDestroyed(this.destroyRef)), (on) => (this.busy = on), done);
  }

  /** Hands a file to the user; the page is `loading` until it has come. */
  protected deliverAs(name: string, request: FileRequest, save = true): void {
    deliver(request, { name, target: save ? 'pdf' : 'print', loading: (on) => (this.busy = on) });
  }

  /**
   * Takes the answer of a read. A newer read ends the one before it. After a failure nothing old stands under the new
   * filters.
   */
  private take<A>(request: Observable<A>, done: (answer: A) => void): void {
    this.reading?.unsubscribe();
    this.failed = false;
    const before = this.reading;
    const subscription = request.pipe(takeUntilDestroyed(this.destroyRef)).subscribe({
      next: done,
      error: () => {
        this.filter = null;
        this.present(null);
        // The next read begins like the first: until it has answered nobody knows that there is nothing.
        this.failed = this.initializing = true;
      },
    });
    // An answer that came at once may have begun the next read already.
    if (this.reading === before) this.reading = subscription;
  }

  private present(answer: Answer | null): void {
    this.initializing = this.failed = false;
    this.allData = answer;
    if (answer === null) this.dataSource = [];
    else this.config.answered?.(answer);
    this.deriveRows();
  }

  private deriveRows(): void {
    const { allData, config } = this;
    if (allData === null) return;
    const rows = config.rows?.(allData) ?? (Array.isArray(allData) ? allData : []);
    this.dataSource = Array.isArray(rows) ? rows : this.pagedSource(rows);
  }

  private pagedSource(source: SourceOptions<Row>): DataSource<Row> {
    const loadFunction = (options: LoadOptions): Promise<Page<Row>> =>
      source.loadFunction((this.lastLoadOptions = options));
    return SelectDataSourceBuilder.createCustomDataSource({ enablePaging: true, ...source, loadFunction });
  }

  private deliver(request: FileRequest, ending: string, save = true): void {
    this.deliverAs(`${valueOf(this.config.file, ending)}.${ending}`, request, save);
  }
}
