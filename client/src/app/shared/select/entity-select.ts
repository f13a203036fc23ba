import {
  booleanAttribute,
  Directive,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import type { Filter, LoadOptions, Page, SortItem } from '@common/filter';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import type { HttpRequest } from '@core/http-request';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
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
  /** The right that the button for a new record needs. */
  savePermission: Permission;
  display: (record: T) => string;
  /** Few records come all at once, many by pages. */
  load: (business: Business, year: FinancialYear) => HttpRequest<T[]>;
  loadPage?: (business: Business, year: FinancialYear, options: LoadOptions) => Promise<Page<T>>;
  /** Unless the select is given another. */
  sort?: SortItem[];
}

/** What every entity select takes and tells; each adds its configuration and its templates. */
@Directive()
export abstract class EntitySelect<T extends object> implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() label = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  @Input() filter: Filter | null = null;
  @Input() sort: SortItem[] | null = null;
  @Input() gridCellInfo: CellInfo | null = null;
  @Input() value: T | null = null;
  @Output() readonly valueChange = new EventEmitter<T | null>();

  abstract readonly config: EntitySelectConfig<T>;
  dataSource: DataSource<T> | null = null;
  @ViewChild(EntitySelectComponent) private readonly view?: EntitySelectComponent<T>;
  private readonly builder = inject(SelectDataSourceBuilder);

  ngOnInit(): void {
    const { cacheKey, searchFields, load, loadPage, sort } = this.config;
    const { business } = this.businessUser;
    this.builder
      .createCacheDataSource<T>({
        cacheKey,
        customFilter: this.filter,
        customSort: this.sort ?? sort ?? null,
        keyColumn: 'id',
        searchColumns: searchFields,
        enablePaging: !!loadPage,
        pageSize: loadPage ? 30 : 1000,
        loadFunction: async (options) => {
          if (loadPage) return loadPage(business, this.financialYear, options);
          const data: T[] = await load(business, this.financialYear).toPromise();
          return { data, totalCount: data.length };
        },
      })
      .subscribe({ next: (source) => (this.dataSource = source), error: () => {} });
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
}
