import {
  booleanAttribute,
  DestroyRef,
  Directive,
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
import type { Filter, LoadOptions, Page, SortItem } from '@common/filter';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import type { HttpRequest } from '@core/http-request';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { UiHelperService } from '@core/ui-helper.service';
import { isArrayStore } from '@kit/data/stores';
import type { CellInfo, DataSource } from '@kit/types';
import { EntitySelectComponent } from './entity-select.component';

/** The description of an entity's select. */
export interface EntitySelectConfig<T> {
  /** A constant of `SelectDataSourceBuilder`: selects with the same key share what they have loaded. */
  cacheKey: string;
  title: string;
  objectTitle: string;
  searchFields: string[];
  mainSearchField?: string;
  /** The right that the button for a new record needs, where the select can make one. */
  savePermission?: Permission;
  display: (record: T) => string;
  /** Few records come all at once, many by pages: one of the two. */
  load?: (business: Business, year: FinancialYear) => HttpRequest<T[]>;
  loadPage?: (business: Business, year: FinancialYear, options: LoadOptions) => Promise<Page<T>>;
  /** Unless the select is given another. */
  sort?: SortItem[];
}

/** What every entity select takes and tells; each adds its configuration and its templates. */
@Directive()
export abstract class EntitySelect<T extends object> implements OnInit, OnChanges {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() label = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** Only these records are offered. Where they come by pages, the first select of a kind decides for all. */
  @Input() filter: Filter | null = null;
  @Input() sort: SortItem[] | null = null;
  @Input() gridCellInfo: CellInfo | null = null;
  @Input() value: T | null = null;
  @Output() readonly valueChange = new EventEmitter<T | null>();
  /** With all records, where they are few enough to lie on the device: a host may choose one to begin with. */
  @Output() readonly dataLoaded = new EventEmitter<T[] | undefined>();

  abstract readonly config: EntitySelectConfig<T>;
  dataSource: DataSource<T> | null = null;
  @ViewChild(EntitySelectComponent) private readonly view?: EntitySelectComponent<T>;
  readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly builder = inject(SelectDataSourceBuilder);
  private readonly destroyed = inject(DestroyRef);

  ngOnChanges({ filter }: SimpleChanges): void {
    if (!filter || filter.firstChange || this.config.loadPage) return;
    this.dataSource?.filter(this.filter);
    void this.dataSource?.reload();
    // What was chosen may not be among them any more; the host learns of the next choice.
    this.value = null;
  }

  ngOnInit(): void {
    const { cacheKey, searchFields, load, loadPage, sort } = this.config;
    const { business } = this.businessUser;
    this.builder
      .createCacheDataSource<T>({
        cacheKey,
        customFilter: loadPage ? this.filter : null,
        customSort: this.sort ?? sort ?? null,
        keyColumn: 'id',
        searchColumns: searchFields,
        enablePaging: !!loadPage,
        pageSize: loadPage ? 30 : 1000,
        loadFunction: async (options) => {
          if (loadPage) return loadPage(business, this.financialYear, options);
          const data: T[] = await load!(business, this.financialYear).toPromise();
          return { data, totalCount: data.length };
        },
      })
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({ next: (source) => this.take(source), error: () => {} });
  }

  focus(): void {
    this.view?.focus();
  }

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

  private take(source: DataSource<T>): void {
    const store = source.store();
    this.dataLoaded.emit(isArrayStore(store) ? store.rows : undefined);
    if (!this.config.loadPage) source.filter(this.filter);
    this.dataSource = source;
  }
}
