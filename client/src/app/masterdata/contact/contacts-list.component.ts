import { Component, inject, ViewChild } from '@angular/core';
import { RouterLink } from '@angular/router';
import { CategoryType } from '@common/enums';
import { anyFilter, type Filter, type LoadOptions, type Page } from '@common/filter';
import { Permission } from '@common/permission';
import { provinces } from '@common/provinces';
import { CategoryService } from '@core/api/category.service';
import { ContactService } from '@core/api/contact.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Contact } from '@core/models/contact';
import { builtPages } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { notifyWarning } from '@kit/layers/notify';
import { TabsComponent } from '@kit/layers/tabs.component';
import type { Column, Lookup } from '@kit/types';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { finalize, type Observable } from 'rxjs';
import { ContactListViewComponent } from './contact-list-view.component';

/** So many ids go into one request. */
const maxIds = 2000;

const roles: (Filter | null)[] = [
  null,
  ['isCustomer', '=', true],
  ['isVendor', '=', true],
  ['isEmployee', '=', true],
  null,
];
const withoutTransactionTab = 4;

/** A contact's state is the id of its province, as text. */
const states: Lookup = {
  dataSource: provinces.map(({ id, name }) => ({ id: String(id), name })),
  valueExpr: 'id',
  displayExpr: 'name',
};

/** Everybody with whom the business deals. */
@Component({
  selector: 'app-contacts-list',
  imports: [
    ButtonComponent,
    CellTemplateDirective,
    ContactListViewComponent,
    LocalDigitsPipe,
    ObjectListComplexComponent,
    RouterLink,
    TabsComponent,
  ],
  template: `
    <app-object-list-complex [config]="list" [loading]="loading">
      <ng-template #moreHeaderTemplate>
        <lg-button icon="tips" text="Duplicate-Codes" [disabled]="loading" (click)="showDuplicateCodes()" />
      </ng-template>
      <ng-template #beforeTemplate>
        <lg-tabs [items]="tabs" [selectedIndex]="headerTab" (selectedIndexChange)="tabSelected($event)" />
      </ng-template>
      <ng-template lgCell="displayName" let-cell>
        @if (cardPage) {
          <a [routerLink]="cardPage + '/' + cell.data.id">{{ cell.data.displayName | localDigits }}</a>
        } @else {
          <b>{{ cell.data.displayName | localDigits }}</b>
        }
      </ng-template>
      <ng-template lgCell="email" let-cell>
        <a dir="ltr" [href]="'mailto:' + cell.data.email">{{ cell.data.email }}</a>
      </ng-template>
      <ng-template #listViewItemTemplate let-contact>
        <app-contact-list-view [contact]="contact" [business]="list.business" />
      </ng-template>
    </app-object-list-complex>
  `,
  styles: `
    a,
    b {
      font-weight: 500;
    }
  `,
})
export class ContactsListComponent {
  @ViewChild(ObjectListComplexComponent) private readonly objectList!: ObjectListComplexComponent<Contact>;
  private readonly api = inject(ContactService);
  /** Read by the list at every load. */
  private readonly tabFilter: (Filter | 'or')[] = [];
  /** Their ids, asked for once. */
  private withoutTransactions: number[] | null = null;
  protected readonly tabs = ['All', 'Customers', 'Vendors', 'Employees', 'Without-Transaction'].map((text) => ({
    text,
  }));
  protected headerTab = 0;
  protected loading = false;

  protected readonly list = entityList(this.api, {
    title: 'Contacts',
    stateKey: 'grid-contacts',
    detailUrl: PageUrl.Contact,
    showAdd: builtPages.has(PageUrl.Contact),
    showEdit: builtPages.has(PageUrl.Contact),
    addPermission: Permission.Contact_Save,
    deletePermission: Permission.Contact_Save,
    allowMultiSelect: true,
    mainSearchField: 'displayName',
    listSearchColumns: ['displayName', 'code', 'category.name', 'mobile', 'phone', 'email'],
    sortColumns: [
      { dataField: 'code', caption: 'Code' },
      { dataField: 'category.name', caption: 'Category' },
      { dataField: 'displayName', caption: 'Display-Name' },
      { dataField: 'active', caption: 'Active' },
    ],
    gridColumns: [
      { dataField: 'code', caption: 'Code', width: 100, allowHeaderFiltering: false },
      { ...this.categoryColumn(), caption: 'Category', width: 150 },
      { dataField: 'displayName', caption: 'Display-Name', minWidth: 150, cellTemplate: 'displayName' },
      { dataField: 'company', caption: 'Company', width: 100 },
      { dataField: 'country', caption: 'Country', width: 100 },
      { dataField: 'state', caption: 'State', width: 100, lookup: states },
      { dataField: 'city', caption: 'City', width: 100 },
      { dataField: 'mobile', caption: 'Mobile', width: 115 },
      { dataField: 'phone', caption: 'Phone', width: 115 },
      { dataField: 'email', caption: 'Email', width: 170, cellTemplate: 'email' },
      { dataField: 'nationalCode', caption: 'National-Code', width: 100 },
      { dataField: 'economicCode', caption: 'Economic-Code', width: 100 },
      { dataField: 'registrationNumber', caption: 'Registration-Number', width: 100 },
      { dataField: 'active', caption: 'Active', dataType: 'boolean', width: 80, allowHeaderFiltering: false },
      { dataField: 'birthDate', caption: 'BirthDate', dataType: 'date', width: 100, allowHeaderFiltering: false },
      {
        dataField: 'membershipDate',
        caption: 'MembershipDate',
        dataType: 'date',
        width: 100,
        allowHeaderFiltering: false,
      },
    ],
    refusals: {
      'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions',
      'Can-Not-Delete-Shareholders': 'Can-Not-Delete-Shareholders',
      'Contact-Not-Found': 'Contact-Not-Found',
    },
    filter: this.tabFilter as Filter,
    sort: [{ selector: 'code', desc: false }],
    load: (options) => this.load(options),
  });

  /** Where the contact's card can be seen. */
  protected readonly cardPage =
    this.list.businessUser.allowContactCard && builtPages.has(PageUrl.RptContactCard)
      ? PageUrl.getAppUrl(this.list.financialYear, PageUrl.RptContactCard)
      : '';

  protected tabSelected(tab: number): void {
    this.headerTab = tab;
    this.narrow(roles[tab] ? [roles[tab]] : []);
    if (tab === withoutTransactionTab && !this.withoutTransactions) this.findWithoutTransactions();
    else this.objectList.reload();
  }

  /** Among all contacts, whatever role the tab names. */
  protected showDuplicateCodes(): void {
    const { business, financialYear } = this.list;
    this.run(this.api.getDuplicateCodes(business, financialYear), (codes) => {
      if (!codes.length) notifyWarning('No-Duplicate-Code');
      this.narrow(codes.map((code: string) => ['code', '=', code]));
    });
  }

  private findWithoutTransactions(): void {
    const { business, financialYear } = this.list;
    this.run(this.api.withoutTransactions(business, financialYear), (ids) => {
      if (ids.length > maxIds) notifyWarning('More-Than-2000-Parameters');
      this.withoutTransactions = ids.slice(0, maxIds);
    });
  }

  /** Asks the server for what the list is then narrowed by. */
  private run<T>(request: Observable<T>, take: (answer: T) => void): void {
    this.loading = true;
    request.pipe(finalize(() => (this.loading = false))).subscribe({
      next: (answer) => {
        take(answer);
        this.objectList.reload();
      },
      error: () => {},
    });
  }

  private narrow(anyOf: Filter[]): void {
    this.tabFilter.splice(0, Infinity, ...((anyFilter(anyOf) ?? []) as Filter[]));
  }

  private load(options: LoadOptions): Promise<Page<Contact>> {
    const { business, financialYear } = this.list;
    return this.headerTab === withoutTransactionTab
      ? this.api.selectiveList(business, financialYear, options, this.withoutTransactions ?? [])
      : this.api.list(business, financialYear, options);
  }

  private categoryColumn(): Column<Contact> {
    const session = inject(SessionService);
    const { headerFilter, calcFilterExpression } = Utils.categoryHeaderFilter(
      [CategoryType.Contact],
      'category.id',
      inject(CategoryService),
      session.getCurrentBusinessUser().value!.business,
      session.getCurrentFinancialYear().value!,
    );
    return {
      dataField: 'category.name',
      calculateDisplayValue: ({ category }) => category?.path,
      headerFilter,
      calculateFilterExpression: calcFilterExpression,
    };
  }
}
