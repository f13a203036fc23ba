import {
  booleanAttribute,
  DestroyRef,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { joinFilters, type Filter, type LoadOptions, type Page, type SortItem } from '@common/filter';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import type { HttpRequest } from '@core/http-request';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { settled } from '@core/saving';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import type { SourceOptions } from '@core/source-options';
import { UiHelperService } from '@core/ui-helper.service';
import { isArrayStore } from '@kit/data/stores';
import type { CellInfo, DataSource } from '@kit/types';
import { type Subscription, tap } from 'rxjs';
import { awaitList } from './awaited-lists';
import { EntitySelectComponent } from './entity-select.component';

/** The description of an entity's select. */
export interface EntitySelectConfig<T> {
  /**
   * The key of the list, a constant of `SelectDataSourceBuilder`: selects with the same key share what they have
   * loaded. A function is asked whenever an input changes, and another answer brings another list; null, none.
   */
  cacheKey: string | (() => string | null);
  title: Message;
  objectTitle: Message;
  searchFields: string[];
  /** The field with the record's name: what begins with the typed text comes first, and its words may stand in any order. */
  mainSearchField?: string;
  /** The right that the button for a new record needs, where the select can make one. */
  savePermission?: Permission;
  display: (record: T) => string;
  /** Loads the records: all at once where they are few, or with the other function by pages. */
  load?: (business: Business, year: FinancialYear) => HttpRequest<T[]>;
  loadPage?: (business: Business, year: FinancialYear, options: LoadOptions) => Promise<Page<T>>;
  /** Loads one record by its id, where they come by pages. */
  get?: (business: Business, year: FinancialYear, id: number) => HttpRequest<T>;
  /** The number of records on a page; 30 unless told, where they come by pages. */
  pageSize?: number;
  /** A filter that holds beside the select's own, where records come by pages. */
  filter?: Filter;
  /** The order of the records, unless the select is given another. */
  sort?: SortItem[];
  /** The order of what a search finds, among records that are equally near to the text. */
  searchSort?: SortItem[];
  /** Entries that this select alone offers behind the records, where those come all at once. */
  ownEntries?: () => T[];
  /** Whether another `filter` empties the select: what was chosen may not pass it. */
  clearOnFilter?: boolean;
  /** The least width of the list in pixels. */
  dropDownWidth?: number;
}

/** What every select for a record takes and tells. */
@Directive()
export abstract class RecordSelect<T extends object> {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() label: Message = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /**
   * The filter for the records that are offered. Where they come by pages, the first select of a kind decides for all.
   */
  @Input() filter: Filter | null = null;
  @Input() value: T | null = null;
  @Output() readonly valueChange = new EventEmitter<T | null>();
  /**
   * Tells all records once for each new record of the page, where they are few enough to lie on the device: a host may
   * choose one to begin with.
   */
  @Output() readonly dataLoaded = new EventEmitter<T[] | undefined>();
}

/** The base of entity selects; each adds its configuration and its templates. */
@Directive()
export abstract class EntitySelect<T extends object> extends RecordSelect<T> implements OnInit, OnChanges {
  @Input() sort: SortItem[] | null = null;
  @Input() gridCellInfo: CellInfo | null = null;
  /** What an empty list says, such as which records the filter lets through. */
  @Input() emptyText: Message = '';

  abstract readonly config: EntitySelectConfig<T>;
  dataSource: DataSource<T> | null = null;
  @ViewChild(EntitySelectComponent) private readonly view?: EntitySelectComponent<T>;
  readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly builder = inject(SelectDataSourceBuilder);
  private readonly destroyed = inject(DestroyRef);
  private readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private key?: string | null;
  private loading?: Subscription;
  /** Whether the host has been told of the list that belongs to the key, since the record began. */
  private isTold = false;

  ngOnInit(): void {
    this.follow();
    this.builder.begun.pipe(takeUntilDestroyed(this.destroyed)).subscribe(() => (this.isTold = false));
    this.builder.outdated.pipe(takeUntilDestroyed(this.destroyed)).subscribe((key) => {
      if (key !== this.key) return;
      // Nothing is chosen from an old list that opens before the new one has come. Where it is open, its place is kept.
      if (!this.view?.isOpen) this.dataSource = null;
      this.load();
    });
  }

  ngOnChanges({ filter, value }: SimpleChanges): void {
    this.follow();
    if (!filter || filter.firstChange || this.config.loadPage) return;
    this.dataSource?.filter(this.filter);
    this.dataSource?.reload().catch(() => {}); // A list that is still missing may fail again.
    // The host learns of the next choice, unless it has made one itself.
    if (this.config.clearOnFilter && !value) this.value = null;
  }

  focus(): void {
    this.view?.focus();
  }

  /** Asks what must be known first; `goOn` opens the editor of a new record. */
  readonly beforeNew = (goOn: () => void): void => goOn();

  /** The text of a record, in the digits of the language. */
  readonly display = (record: T | null): string =>
    record ? translator().convertDigits(this.config.display(record)) : '';

  get mayAdd(): boolean {
    return this.showNewButton && this.businessUser.hasPermission(this.config.savePermission);
  }

  pick(record: T | null): void {
    this.value = record;
    this.valueChange.emit(record);
  }

  /** Empties the select when one of the inputs that shape its list changes, unless a value comes along with it. */
  protected emptyOnChange(changes: SimpleChanges, ...inputs: string[]): void {
    const changed = inputs.some((input) => changes[input] && !changes[input].firstChange);
    // The select is emptied in the next turn: the host has just drawn its value.
    if (changed && !changes['value']) queueMicrotask(() => this.pick(null));
  }

  /** Takes the list that belongs to the key, unless it has that one. */
  private follow(): void {
    const { cacheKey } = this.config;
    const key = typeof cacheKey === 'string' ? cacheKey : cacheKey();
    if (key === this.key) return;
    this.key = key;
    this.dataSource = null;
    this.isTold = false;
    this.load();
  }

  private load(): void {
    const { key } = this;
    this.loading?.unsubscribe();
    if (!key) {
      this.dataSource = SelectDataSourceBuilder.createArrayDataSource<T>([]);
      return;
    }
    this.loading = this.builder
      .createCacheDataSource<T>({ cacheKey: key, ...this.sourceOptions() })
      .pipe(tap({ complete: () => this.tellRows() }), takeUntilDestroyed(this.destroyed))
      .subscribe((source) => this.take(source));
    if (!this.dataLoaded.observed || this.isTold) return;
    const ask = () => void this.dataSource?.reload().catch(() => {});
    this.loading.add(awaitList({ name: this.label || this.config.objectTitle, element: this.element, ask }));
  }

  private sourceOptions(): SourceOptions<T> {
    const { searchFields, load, loadPage, get, pageSize, filter, sort } = this.config;
    const [{ business }, year] = [this.businessUser, this.financialYear];
    return {
      customFilter: loadPage ? joinFilters(filter, this.filter) : null,
      customSort: this.sort ?? sort ?? null,
      keyColumn: 'id',
      searchColumns: searchFields,
      enablePaging: !!loadPage,
      pageSize: pageSize ?? (loadPage ? 30 : 1000),
      byKeyFunction: get && ((id) => get(business, year, id).toPromise()),
      loadFunction: async (options) => {
        if (loadPage) return loadPage(business, year, options);
        const data: T[] = await load!(business, year).toPromise();
        return { data, totalCount: data.length };
      },
    };
  }

  private take(source: DataSource<T>): void {
    const rows = rowsOf(source);
    const own = this.config.ownEntries?.() ?? [];
    if (rows && own.length) {
      // The entries go into a list of its own, for the cached one is every select's.
      const { searchFields: searchColumns } = this.config;
      source = SelectDataSourceBuilder.createArrayDataSource([...rows, ...own], { searchColumns });
    }
    if (!this.config.loadPage) source.filter(this.filter);
    this.dataSource = source;
  }

  /** Tells the host of the list, once that has come. */
  private tellRows(): void {
    // A default that comes during a save would stand on the screen, and not in the record.
    if (!this.isTold) settled().subscribe(() => this.dataLoaded.emit(rowsOf(this.dataSource!)));
    this.isTold = true;
  }
}

/** All rows of a list that lies on the device. */
function rowsOf<T>(source: DataSource<T>): T[] | undefined {
  const store = source.store();
  return isArrayStore(store) ? store.rows : undefined;
}
