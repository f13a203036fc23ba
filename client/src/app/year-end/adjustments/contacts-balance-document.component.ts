/*
 * Offers the contacts of the current business and year in a paged grid and has a document made
 * that settles the balances of the chosen ones. The rows are not held here: the grid calls the
 * data source, which passes its paging and sorting options on to ContactService. Creating sends
 * the ids of the rows together with the date of the page. The flow around these steps comes from
 * AdjustmentPage.
 */
import { Component, inject } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { CategoryType } from '@common/enums';
import { ContactService } from '@core/api/contact.service';
import { DateHelper } from '@core/date-helper';
import type { Contact } from '@core/models/contact';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { Today } from '@core/today';
import type { Column } from '@kit/types';
import { staysInSight } from '@kit/grid/column-options';
import { adjustmentImports, AdjustmentPage } from './adjustment-page';

/** Sets off what contacts owe against what they are owed. */
@Component({
  selector: 'app-contacts-balance-document',
  imports: [adjustmentImports],
  templateUrl: './adjustment-page.html',
  styleUrl: './adjustment-page.scss',
})
export class ContactsBalanceDocumentComponent extends AdjustmentPage<Contact> {
  private readonly contactService = inject(ContactService);

  /**
   * Nothing is read ahead of the grid here; the rows come through loadFunction once the grid asks
   * for them.
   */
  override initializing = false;
  protected readonly title = 'Contacts-Balance-Document';
  /**
   * Starts from today as the financial year allows it; create() later sends whatever date stands
   * here by then.
   */
  override dateTime = this.financialYear.firstDayFrom(DateHelper.today());
  protected readonly settings = { stateKey: 'grid-contacts-balance', showPager: true, serverSide: true };
  /**
   * Business and year are read inside the functions, so each call uses the values of that moment.
   */
  protected override dataSource = SelectDataSourceBuilder.createCustomDataSource<Contact>({
    keyColumn: 'id',
    enablePaging: true,
    pageSize: 15,
    customSort: [{ selector: 'code', desc: false }],
    loadFunction: (options) => this.contactService.list(this.business, this.financialYear, options),
    // The grid can ask for a single row by its id, for one that is not on the loaded page.
    byKeyFunction: (id) => this.contactService.get(this.business, this.financialYear, id).toPromise(),
  });
  protected readonly gridColumns: Column<Contact>[] = [
    this.code,
    categoryColumn([CategoryType.Contact]),
    { dataField: 'displayName', caption: 'Display-Name', minWidth: 150 },
    { dataField: 'country', caption: 'Country', width: 100 },
    { dataField: 'city', caption: 'City', width: 100 },
    { dataField: 'mobile', caption: 'Mobile', width: 110 },
    { dataField: 'phone', caption: 'Phone', width: 110 },
    this.moneyColumn('debit', 'Debit', { cellTemplate: 'signed' }),
    this.moneyColumn('credit', 'Credit', { cellTemplate: 'signed' }),
    this.moneyColumn('balance', 'Balance', { cellTemplate: 'signed', ...staysInSight }),
    { dataField: 'active', caption: 'Active', dataType: 'boolean', width: 80, allowHeaderFiltering: false },
  ];

  constructor() {
    super();
    // Runs after the field initialisers, so dateTime has its first value before Today is tied to
    // it.
    inject(Today).follow<'dateTime'>(this, 'dateTime');
  }

  protected reload(): void {
    // Refreshing makes the grid load through the data source again. Without a grid nothing
    // happens, and the promise is deliberately not awaited.
    void this.grid?.refresh();
  }

  protected create(rows: Contact[]) {
    const ids = rows.map(({ id }) => id);
    return this.contactService.createBalanceDocument(this.business, this.financialYear, { ids, date: this.dateTime });
  }
}
