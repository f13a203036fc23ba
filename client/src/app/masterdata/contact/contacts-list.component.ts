/*
 * Configures the contacts table and the commands on it: export, import, linking, printing, merging
 * and the search for duplicate codes. The table gets its pages through load, which treats one tab
 * apart: contacts without transactions are found by a list of ids, kept in withoutTransactions,
 * and not by a filter. Export and print reach the same ids through idsOfTab. Choosing merge fills
 * merging, which makes the template show the popup, and the popup's events clear it again and
 * reload the rows.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { printCommand, wholeExcelCommand } from '@app/printing/tables/list-commands';
import type { LoadOptions, Page } from '@common/filter';
import { Permission } from '@common/permission';
import { PrintFormType } from '@common/print/form-type';
import { ContactService } from '@core/api/contact.service';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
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
import { CardLinkComponent, cardPage } from '@shared/records/card-link.component';
import { importCommand } from '../import/import-command';
import { contactColumns } from './contact-columns';
import { ContactLinkComponent, linkKindsOf, linkTitles } from './contact-link.component';
import { ContactListViewComponent } from './contact-list-view.component';
import { ContactMergeComponent } from './contact-merge.component';

/**
 * Has a constant of its own because load and idsOfTab recognise the tab by identity; it carries no
 * filter that could select its rows.
 */
const withoutTransaction: ListTab = { text: 'Without-Transaction' };
/**
 * The place of the first entry matters, since printCommand compares the current tab with tabs[0]
 * to choose its title.
 */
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
    CardLinkComponent,
    CellTemplateDirective,
    ContactLinkComponent,
    ContactListViewComponent,
    ContactMergeComponent,
    ObjectListComplexComponent,
  ],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template lgCell="displayName" let-cell>
        <app-card-link of="contact" [recordId]="cell.data.id" [text]="cell.data.displayName" />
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
        [businessUser]="list.businessUser"
        [financialYear]="list.financialYear"
        [contacts]="merging"
        (merged)="merged()"
        (close)="merging = null"
      />
    }
  `,
})
export class ContactsListComponent {
  /**
   * Set only once the view exists, so the commands below reach it inside their callbacks and not
   * while list is being built.
   */
  @ViewChild(ObjectListComplexComponent) private readonly objectList!: ObjectListComplexComponent<Contact>;
  @ViewChild(ContactLinkComponent) private readonly link!: ContactLinkComponent;
  private readonly api = inject(ContactService);
  private readonly exportService = inject(ExportService);
  /**
   * Has to stand above linkKinds and list: field initializers run from top to bottom, and both
   * read it at once.
   */
  private readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  private readonly linkKinds = linkKindsOf(this.businessUser);
  /** The ids of the contacts without transactions, which are asked for once. */
  private withoutTransactions: number[] | null = null;
  /**
   * While this is null the merge popup doesn't exist; closing it sets null again.
   */
  protected merging: Contact[] | null = null;

  /**
   * Building this calls printCommand, which injects a service, so it has to happen during
   * construction. The callbacks read this.list only when they run, by which time it is assigned.
   */
  protected readonly list: EntityList<Contact> = entityList<Contact>(this.api, {
    title: 'Contacts',
    stateKey: 'grid-contacts',
    detailUrl: PageUrl.Contact,
    rowUrl: cardPage('contact', this.businessUser),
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
    gridColumns: contactColumns(),
    commands: [
      wholeExcelCommand(
        Permission.Contact_Excel_Export,
        'contacts.xlsx',
        (idList) => {
          // Read at the time of the export, so the file follows the options with which the table
          // was last loaded.
          const { business, financialYear, lastLoadOptions: loadOptions } = this.list;
          return this.exportService.contacts(business, financialYear, { loadOptions, idList });
        },
        () => this.idsOfTab(),
      ),
      importCommand(Permission.Contact_Excel_Import, 'contacts', () => this.objectList.refresh()),
      ...this.linkKinds.map((kind, place): RowsCommand<Contact> => ({
        text: linkTitles[kind],
        icon: 'link',
        separator: place === 0,
        needsRows: true,
        // Takes the first of the rows it is given; further ones are ignored.
        action: ([contact]) => this.link.open(kind, contact),
      })),
      { ...this.printCommand(), separator: true },
      {
        text: 'Merge-Transaction',
        icon: 'contacts',
        permission: Permission.Contact_Save,
        // Has no needsRows, because merge itself answers an empty selection with a warning.
        action: (rows) => this.merge(rows),
      },
      {
        text: 'Duplicate-Codes',
        icon: 'tips',
        separator: true,
        action: (_, loading) =>
          runRequest(this.api.getDuplicateCodes(this.list.business, this.list.financialYear), loading, (codes) =>
            this.objectList.showFound('Duplicate-Codes', 'code', codes, 'No-Duplicate-Code'),
          ),
      },
    ],
    extraListCommands: this.linkKinds.map((kind) => ({
      text: linkTitles[kind],
      icon: 'link',
      // Works on the item of its own row, whatever is ticked.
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

  protected merged(): void {
    // The ticked rows include contacts that the merge has just removed, so the selection must not
    // outlive it. The grid can be absent, hence the optional call.
    this.objectList.grid?.clearSelection();
    this.objectList.refresh();
  }

  private merge(rows: Contact[]): void {
    // An empty array must not get through: it is truthy, so the popup would open and fail at
    // reading contacts[0].
    if (rows.length) this.merging = rows;
    else notifyWarning('First-Check-Rows', 2000);
  }

  private printCommand(): RowsCommand {
    // Since inject works only in an injection context, this method can be called while the fields
    // are initialised, but not later from a click.
    const service = inject(PrintService);
    return printCommand(
      Permission.Contact_Print,
      'contactList',
      (tableSetting, idList) => {
        const { business, financialYear, tab, lastLoadOptions: loadOptions } = this.list;
        // The first tab prints under 'Contacts' instead of its own text 'All'; the vendors' tab
        // prints under 'Vendors'.
        const title = tab === tabs[0] ? 'Contacts' : tab!.text;
        // Compares by identity, not content: a copy holding the same ids would not count as the
        // whole tab. So idsOfTab has to hand out the stored array itself.
        const allOfTab = idList === this.withoutTransactions;
        return service.contacts(business, financialYear, { title, loadOptions, tableSetting, idList, allOfTab });
      },
      {
        templates: PrintFormType.Contact,
        name: 'contacts.pdf',
        allIds: () => this.idsOfTab(),
      },
    );
  }

  /** The contacts of the one tab whose condition stands in no filter. */
  private idsOfTab(): number[] | null {
    // Null on the other tabs, whose rows the load options can describe, and also here until load
    // has stored the ids.
    return this.list.tab === withoutTransaction ? this.withoutTransactions : null;
  }

  private async load(options: LoadOptions): Promise<Page<Contact>> {
    // Taken before the await, so the ids and the page are asked for with the same business and
    // year even if the list moves on meanwhile.
    const { business, financialYear, tab } = this.list;
    if (tab !== withoutTransaction) return this.api.list(business, financialYear, options);
    // Only null leads to a request. An empty array counts as an answer and is kept, and refreshing
    // the table reuses what is stored.
    this.withoutTransactions ??= firstIds(await this.api.withoutTransactions(business, financialYear).toPromise());
    // The options go along with the ids, as this tab too is loaded page by page.
    return this.api.selectiveList(business, financialYear, options, this.withoutTransactions);
  }
}
