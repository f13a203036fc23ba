import { Component, inject, ViewChild } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { excelCommand } from '@app/printing/tables/list-commands';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { anyFilter, type LoadOptions, type Page } from '@common/filter';
import { Permission } from '@common/permission';
import { PrintFormType } from '@common/print/form-type';
import { ContactService } from '@core/api/contact.service';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { deliver } from '@core/deliver';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Contact } from '@core/models/contact';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { notifyWarning } from '@kit/layers/notify';
import { entityList, type EntityList } from '@shared/object-list/entity-list';
import { firstIds } from '@shared/object-list/first-ids';
import type { RowsCommand } from '@shared/object-list/list-commands';
import type { ListTab } from '@shared/object-list/object-list-config';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { ImportPopupComponent } from '../import/import-popup.component';
import { contactColumns } from './contact-columns';
import { ContactLinkComponent, linkKindsOf, linkTitles } from './contact-link.component';
import { ContactListViewComponent } from './contact-list-view.component';
import { ContactMergeComponent } from './contact-merge.component';

const withoutTransaction: ListTab = { text: 'Without-Transaction' };
const tabs: ListTab[] = [
  { text: 'All' },
  { text: 'Customers', filter: ['isCustomer', '=', true] },
  { text: 'Vendors', filter: ['isVendor', '=', true] },
  { text: 'Employees', filter: ['isEmployee', '=', true] },
  withoutTransaction,
];

/** The list of all with whom the business deals. */
@Component({
  selector: 'app-contacts-list',
  imports: [
    CellTemplateDirective,
    ContactLinkComponent,
    ContactListViewComponent,
    ContactMergeComponent,
    ImportPopupComponent,
    LocalDigitsPipe,
    ObjectListComplexComponent,
    RouterLink,
  ],
  template: `
    <app-object-list-complex
      [config]="list"
      [loading]="loading"
      (openClick)="$event.handled = showCard($event.params!)"
    >
      <ng-template lgCell="displayName" let-cell>
        <div class="lg-cut">
          @if (cardPage) {
            <a [routerLink]="cardPage + '/' + cell.data.id">{{ cell.data.displayName | localDigits }}</a>
          } @else {
            <b>{{ cell.data.displayName | localDigits }}</b>
          }
        </div>
      </ng-template>
      <ng-template lgCell="email" let-cell>
        @if (cell.data.email) {
          <a dir="ltr" [href]="'mailto:' + cell.data.email">{{ cell.data.email }}</a>
        }
      </ng-template>
      <ng-template #listViewItemTemplate let-contact>
        <app-contact-list-view [contact]="contact" [business]="list.business" />
      </ng-template>
    </app-object-list-complex>
    <app-contact-link [businessUser]="list.businessUser" [financialYear]="list.financialYear" />
    @if (merging) {
      <app-contact-merge
        [business]="list.business"
        [financialYear]="list.financialYear"
        [contacts]="merging"
        (merged)="merged()"
        (close)="merging = null"
      />
    }
    @if (importing) {
      <app-import-popup
        kind="contacts"
        [business]="list.business"
        [financialYear]="list.financialYear"
        (imported)="objectList.refresh()"
        (close)="importing = false"
      />
    }
  `,
  styles: `
    a,
    b {
      font-weight: 500;
    }
  `,
})
export class ContactsListComponent {
  @ViewChild(ObjectListComplexComponent) protected readonly objectList!: ObjectListComplexComponent<Contact>;
  @ViewChild(ContactLinkComponent) private readonly link!: ContactLinkComponent;
  private readonly api = inject(ContactService);
  private readonly exportService = inject(ExportService);
  private readonly router = inject(Router);
  private readonly printService = inject(PrintService);
  private readonly printSettingService = inject(PrintSettingService);
  private readonly linkKinds = linkKindsOf(inject(SessionService).getCurrentBusinessUser().value!);
  private readonly busy = (on: boolean) => (this.loading = on);
  /** The ids of the contacts without transactions, which are asked for once. */
  private withoutTransactions: number[] | null = null;
  protected loading = false;
  protected importing = false;
  protected merging: Contact[] | null = null;

  protected readonly list: EntityList<Contact> = entityList<Contact>(this.api, {
    title: 'Contacts',
    stateKey: 'grid-contacts',
    detailUrl: PageUrl.Contact,
    addPermission: Permission.Contact_Save,
    viewPermission: Permission.Contact_Save,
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
    gridColumns: contactColumns(),
    commands: [
      excelCommand(Permission.Contact_Excel_Export, 'contacts.xlsx', () =>
        this.exportService.contacts(this.list.business, this.list.financialYear),
      ),
      {
        text: 'Excel-Import',
        icon: 'exportxlsx',
        permission: Permission.Contact_Excel_Import,
        action: () => void (this.importing = true),
      },
      ...this.linkKinds.map((kind, place): RowsCommand<Contact> => ({
        text: linkTitles[kind],
        icon: 'link',
        separator: place === 0,
        needsRows: true,
        action: ([contact]) => this.link.open(kind, contact),
      })),
      {
        text: 'Print',
        icon: 'print',
        permission: Permission.Contact_Print,
        separator: true,
        action: (rows) => this.print(rows),
      },
      {
        text: 'Merge-Transaction',
        icon: 'contacts',
        permission: Permission.Contact_Save,
        action: (rows) => this.merge(rows),
      },
      { text: 'Duplicate-Codes', icon: 'tips', separator: true, action: () => this.showDuplicateCodes() },
    ],
    extraListCommands: this.linkKinds.map((kind) => ({
      text: linkTitles[kind],
      icon: 'link',
      action: ({ itemData }) => this.link.open(kind, itemData),
    })),
    refusals: {
      'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions',
      'Can-Not-Delete-Shareholders': 'Can-Not-Delete-Shareholders',
      'Contact-Not-Found': 'Contact-Not-Found',
    },
    tabs,
    sort: [{ selector: 'code', desc: false }],
    load: (options) => this.load(options),
  });

  /** The page of the contact's card, for members who may see it. */
  protected readonly cardPage = this.list.businessUser.allowContactCard
    ? PageUrl.getAppUrl(this.list.financialYear, PageUrl.RptContactCard)
    : '';

  /** Opens the contact's card from a phone's row, which has no link. */
  protected showCard({ id }: Contact): boolean {
    if (this.cardPage) void this.router.navigateByUrl(`${this.cardPage}/${id}`);
    return !!this.cardPage;
  }

  protected merged(): void {
    this.objectList.grid?.clearSelection();
    this.objectList.refresh();
  }

  private merge(rows: Contact[]): void {
    if (rows.length) this.merging = rows;
    else notifyWarning('First-Check-Rows', 2000);
  }

  private print(rows: Contact[]): void {
    const { business, businessUser, financialYear } = this.list;
    let ids = rows.map(({ id }) => id);
    // The condition of this tab stands in no filter, and no ids would mean everybody.
    if (!ids.length && this.list.tab === withoutTransaction) {
      ids = this.withoutTransactions ?? [];
      if (!ids.length) return notifyWarning('Nothing-To-Print');
    }
    const title = this.list.tab === tabs[0] ? 'Contacts' : this.list.tab!.text;
    this.printSettingService
      .showTemplate('contactList', businessUser, financialYear, PrintFormType.Contact, ids)
      .subscribe((tableSetting) => {
        const { lastLoadOptions: loadOptions } = this.list;
        const asked = { title, loadOptions, tableSetting, idList: ids, allOfTab: !rows.length };
        const request = this.printService.contacts(business, financialYear, asked);
        deliver(request, { target: 'print', name: 'contacts.pdf', loading: this.busy });
      });
  }

  /**
   * Shows contacts with the same code among all, whatever role the tab names. They stand on a tab of their own, which
   * goes once left.
   */
  private showDuplicateCodes(): void {
    const { list } = this;
    runRequest(this.api.getDuplicateCodes(list.business, list.financialYear), this.busy, (codes) => {
      if (!codes.length) return notifyWarning('No-Duplicate-Code');
      list.tab = {
        text: 'Duplicate-Codes',
        filter: anyFilter(codes.map((code: string) => ['code', '=', code]))!,
        get visible() {
          return list.tab === this;
        },
      };
      list.tabs = [...tabs, list.tab];
      this.objectList.reload();
    });
  }

  private async load(options: LoadOptions): Promise<Page<Contact>> {
    const { business, financialYear, tab } = this.list;
    if (tab !== withoutTransaction) return this.api.list(business, financialYear, options);
    this.withoutTransactions ??= firstIds(await this.api.withoutTransactions(business, financialYear).toPromise());
    return this.api.selectiveList(business, financialYear, options, this.withoutTransactions);
  }
}
