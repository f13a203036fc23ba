import { inject, Injectable } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import { dataSource } from '@kit/data/data-source';
import { arrayStore } from '@kit/data/stores';
import type { ArrayStore, DataSource } from '@kit/types';
import { Observable, Subject } from 'rxjs';
import { CacheDataSource } from './cache-data-source';
import { SessionService } from './session.service';
import { createCustomStore, type SourceOptions } from './source-options';

/** Makes the data sources of lists, and those of selects, which share what they have loaded. */
@Injectable({ providedIn: 'root' })
export class SelectDataSourceBuilder {
  static readonly ContactsDataSource = 'contacts';
  static readonly ShareHoldersDataSource = 'share-holders';
  static readonly AccountsDataSource = 'account';
  static readonly ProductsDataSource = 'products';
  static readonly BanksDataSource = 'banks';
  static readonly CashesDataSource = 'cashes';
  static readonly PettyCashesDataSource = 'pettyCashes';
  static readonly WarehousesDataSource = 'warehouses';
  static readonly ProjectsDataSource = 'projects';
  static readonly WarehouseProductsDataSource = 'warehouseProducts';
  /** The beginning of a key; the invoice's type follows. */
  static readonly InvoiceDataSource = 'invoice';
  static readonly CheckDataSource = 'checks';
  static readonly SalesmenDataSource = 'salesmen';
  /** The beginning of a key; 1 follows for goods received, 0 for goods issued. */
  static readonly WarehousesReceiptDataSource = 'warehouse-receipt';
  static readonly DocumentDataSource = 'documents';
  static readonly InstallmentAgreementDataSource = 'installment-agreements';
  /** The beginning of a key; "-" and the receipt's type follow, twice. */
  static readonly ReceiptDataSource = 'receipts';

  /** Tells the key of a list that is out of date: the selects that show it ask for it again. */
  readonly outdated = new Subject<string>();
  /** Tells that a new record begins on an open page, and takes its defaults from the lists as they are by now. */
  readonly begun = new Subject<void>();
  private readonly caches = new Map<string, CacheDataSource<any>>();
  /** The keys of renewed lists that were too long for the device. */
  private readonly long = new Set<string>();

  constructor() {
    inject(SessionService).yearOpened.subscribe(() => this.resetCache());
  }

  static readonly createCustomStore = createCustomStore;

  static createCustomDataSource<T>(options: SourceOptions<T>): DataSource<T> {
    return dataSource({
      store: this.createCustomStore(options),
      paginate: options.enablePaging ?? false,
      pageSize: options.pageSize,
      requireTotalCount: true,
      searchExpr: options.searchColumns,
    });
  }

  static createArrayStore<T>(rows: T[], keyColumn?: string): ArrayStore<T> {
    return arrayStore(rows, keyColumn);
  }

  static createArrayDataSource<T>(rows: T[], options: Omit<SourceOptions<T>, 'loadFunction'> = {}): DataSource<T> {
    return dataSource({
      store: this.createArrayStore(rows, options.keyColumn),
      paginate: options.enablePaging ?? false,
      pageSize: options.pageSize,
      searchExpr: options.searchColumns,
    });
  }

  /**
   * A data source for a select. Who comes first under a key decides what is loaded; the others share it until the
   * caches are emptied. Where the list can't be loaded, one comes first that tries again whenever it is opened.
   */
  createCacheDataSource<T>(options: SourceOptions<T> & { cacheKey: string }): Observable<DataSource<T>> {
    const { cacheKey: key } = options;
    const cache: CacheDataSource<T> = this.caches.get(key) ?? new CacheDataSource(options, this.long.has(key));
    this.caches.set(key, cache);
    return new Observable((select) => {
      const ask = async () => {
        const source = await cache.getDataSource();
        select.next(source);
        select.complete();
        return source;
      };
      const loadFunction = async (wanted: LoadOptions) => (await ask()).store().load(wanted);
      ask().catch(() => select.next(SelectDataSourceBuilder.createCustomDataSource({ ...options, loadFunction })));
    });
  }

  /** Shows a new record in all selects of a key. */
  addToCachedArrayStore(cacheKey: string, row: unknown): void {
    this.caches.get(cacheKey)?.addNewItem(row);
  }

  /**
   * Loads lists with balances anew, for pages that stay open after they have booked: contacts and holders have other
   * balances now.
   */
  renewBalances(): void {
    const { ContactsDataSource, ShareHoldersDataSource, BanksDataSource, CashesDataSource, PettyCashesDataSource } =
      SelectDataSourceBuilder;
    this.renew([ContactsDataSource, ShareHoldersDataSource, BanksDataSource, CashesDataSource, PettyCashesDataSource]);
  }

  /** What an invoice takes over from the records that it names: their prices, price lists and percents. */
  renewTerms(): void {
    const { ContactsDataSource, ProductsDataSource, SalesmenDataSource } = SelectDataSourceBuilder;
    this.renew([ContactsDataSource, ProductsDataSource, SalesmenDataSource]);
  }

  /** Loads lists anew, for a new record on an open page. */
  renew(keys = [...this.caches.keys()]): void {
    for (const key of keys) {
      if (this.caches.get(key)?.isLong) this.long.add(key);
      this.caches.delete(key);
      this.outdated.next(key);
    }
  }

  /** Forgets the lists. Pages that open call it, for their selects' lists may have changed elsewhere. */
  resetCache(): void {
    for (const cache of this.caches.values()) cache.dispose();
    this.caches.clear();
    this.long.clear();
  }
}
