/*
 * Configures the shared object list for journal documents and supplies the templates of its
 * special cells and list items. Business and year are taken from the session once, and the
 * columns, tabs and commands are built from them while the component is being constructed. The
 * print and export commands come back to `list` when they run, for the tab and load options of
 * that moment. Opening a row, clicking its number and the View command all end in
 * `views.showDocument`, while printing whole documents goes through `printed` and the settings
 * popup.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { projectColumn } from '@app/masterdata/project/project-column';
import { DocumentPrintSettingComponent } from '@app/printing/options/document-print-setting.component';
import { excelCommand, printCommand } from '@app/printing/tables/list-commands';
import { DocumentStatus, DocumentType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { DocumentService } from '@core/api/document.service';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { Document } from '@core/models/document';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { IconComponent } from '@kit/icons/icon.component';
import type { Column } from '@kit/types';
import { type EntityList, entityList } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import type { Entry } from '../entry/entry';
import { entryList, entryListColumns, printDocumentsCommand, sortCommands } from '../entry/entry-list';
import { DocumentListViewComponent } from './document-list-view.component';
import { DocumentStatusComponent } from './document-status.component';
import { LockFilterComponent } from './lock-filter.component';

/** The year's journal documents: those written by hand, and those that the system wrote for other records. */
@Component({
  selector: 'app-document-list',
  imports: [
    CellTemplateDirective,
    DocumentListViewComponent,
    DocumentPrintSettingComponent,
    DocumentStatusComponent,
    IconComponent,
    LockFilterComponent,
    ObjectListComplexComponent,
    RecordLinkComponent,
    TranslatePipe,
  ],
  template: `
    <app-object-list-complex [config]="list" (openClick)="$event.handled = true; views.showDocument($event.params!.id)">
      <ng-template lgCell="lockFilter" let-grid><app-lock-filter [grid]="grid" /></ng-template>
      <ng-template lgCell="locked" let-cell>
        @if (cell.data.locked) {
          <lg-icon name="lock" aria-hidden="false" [attr.aria-label]="'Locked' | translate" />
        }
      </ng-template>
      <ng-template lgCell="number" let-cell>
        <app-record-link [number]="cell.data.number" (click)="views.showDocument(cell.data.id)" />
      </ng-template>
      <ng-template lgCell="status" let-cell><app-document-status [status]="cell.data.status" /></ng-template>
      <ng-template #listViewItemTemplate let-document>
        <app-document-list-view [document]="document" [business]="business" />
      </ng-template>
    </app-object-list-complex>
    @if (printed.length) {
      <app-document-print-setting
        [businessUser]="list.businessUser"
        [financialYear]="year"
        [documents]="printed"
        [(visible)]="printPopupVisible"
        [(loading)]="list.loading"
      />
    }
  `,
  styles: `
    lg-icon {
      --lg-icon: 16px;
      color: var(--lg-purple);
      vertical-align: middle;
    }
  `,
})
export class DocumentListComponent {
  protected readonly views = inject(ItemsViewService);
  private readonly service = inject(DocumentService);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);
  /**
   * The session must already hold a business user and a financial year when this component is
   * created. Both are read once, and `columns()` and `commands()` use them while `list` is
   * initialised, so these fields have to stay above it.
   */
  protected readonly business = this.session.getCurrentBusinessUser().value!.business;
  protected readonly year = this.session.getCurrentFinancialYear().value!;
  /**
   * The documents chosen for printing. The template creates the print settings only once there are
   * some, and the popup's closing changes just the visible flag, so the component then stays in
   * place with the last choice.
   */
  protected printed: Entry[] = [];
  protected printPopupVisible = false;

  /**
   * The shared defaults of `entryList()` are spread first so that the settings below win over
   * them. Both `this.columns()` and `this.commands()` run during this initialiser, when
   * `this.list` is still undefined; code in them may read `list` only from a callback that runs
   * later.
   */
  protected readonly list: EntityList<Document> = entityList(this.service, {
    ...entryList(),
    title: 'Documents-List',
    nameOf: (record) => recordName(record, 'Document-Title'),
    detailUrl: PageUrl.Document,
    stateKey: 'grid-documents-v1',
    addPermission: Permission.Document_Save,
    viewPermission: Permission.Document_View,
    deletePermission: Permission.Document_Delete,
    tabs: [
      { text: 'All' },
      { text: 'Draft', filter: ['status', '=', DocumentStatus.Draft] },
      { text: 'Approved', filter: ['status', '=', DocumentStatus.Approved] },
      { text: 'Manual', filter: ['isManual', '=', true] },
      { text: 'Automatic', filter: ['isManual', '=', false] },
    ],
    gridColumns: this.columns(),
    commands: this.commands(),
  });

  /**
   * Builds the grid's columns in their initial order: the lock, the columns shared with other
   * entry lists, then status, project and origin. The `cellTemplate` and `filterTemplate` names
   * must match the `lgCell` names in the template above.
   */
  private columns(): Column<Document>[] {
    // The lookup needs a readable name for each stored status. Indexing the enum by its value
    // gives the member's name, which serves as the translation key: the value of
    // `DocumentStatus.Draft` leads to 'Draft'. A new status would have to be added here as well as
    // to the tabs.
    const statuses = [DocumentStatus.Draft, DocumentStatus.Approved].map((id) => ({
      id,
      name: translator().translate(DocumentStatus[id]),
    }));
    return [
      {
        dataField: 'locked',
        dataType: 'boolean',
        width: 40,
        alignment: 'center',
        cellTemplate: 'locked',
        filterTemplate: 'lockFilter',
        allowHeaderFiltering: false,
        allowReordering: false,
        allowResizing: false,
      },
      ...entryListColumns(this.business, this.year),
      {
        dataField: 'status',
        caption: 'Status',
        width: 118,
        cellTemplate: 'status',
        lookup: { dataSource: statuses, valueExpr: 'id', displayExpr: 'name' },
        allowHeaderFiltering: false,
      },
      projectColumn('project.title', this.business, this.year),
      { dataField: 'isManual', caption: 'Manual', dataType: 'boolean', width: 80, allowHeaderFiltering: false },
    ];
  }

  /**
   * Builds the row and header commands in the order of the menu. It must be called while the
   * component is being constructed, because it calls `inject`, which works only in an injection
   * context.
   */
  private commands(): RowsCommand<Document>[] {
    const { business, year, service } = this;
    const [printService, exportService] = [inject(PrintService), inject(ExportService)];
    // Makes the part that locking and unlocking share. The wanted state is sent along with the
    // ids, not a toggle, so a selection of locked and unlocked rows is asked to end up in one
    // state.
    const lock = (locked: boolean) => ({
      permission: Permission.Document_Lock,
      needsRows: true,
      // Takes all the selected rows in a single request, unlike the view and copy commands, which
      // use the first row alone.
      call: (rows: Document[]) =>
        service.changeLockStatus(business, year, { idList: rows.map(({ id }) => id), locked }),
    });
    return [
      {
        text: 'View-Source-Record',
        icon: 'search',
        tone: 'orange',
        inHeader: true,
        needsRows: true,
        // A document written by hand has no source record to fetch, so the command suits automatic
        // ones only. The document's own view makes the same distinction before it asks for the
        // source.
        suits: ({ isManual }) => !isManual,
        action: ([{ id }], loading) =>
          runRequest(service.getReferenceObject(business, year, { id }), loading, (source) =>
            this.views.showSource(source),
          ),
      },
      { text: 'View', icon: 'eye', inHeader: true, needsRows: true, action: ([{ id }]) => this.views.showDocument(id) },
      {
        text: 'Copy',
        icon: 'copy',
        permission: Permission.Document_Save,
        needsRows: true,
        // The lines of a revaluation have no amount in their own currency, which no document written by hand may lack.
        suits: ({ type }) => type !== DocumentType.Exchange,
        // Copying is left to the editor: the address carries the id of the original and
        // `action=copy`. For id 42 the path ends in `/42?action=copy`. The pattern takes the first
        // row and would throw on an empty selection, hence `needsRows`.
        action: ([{ id }]) =>
          this.router.navigateByUrl(PageUrl.getAppUrl(year, `${PageUrl.Document}/${id}?action=copy`)),
      },
      ...sortCommands(Permission.Document_Save, () => service.sortDocuments(business, year)),
      { text: 'Lock-Documents', icon: 'lock', separator: true, ...lock(true) },
      { text: 'Unlock-Documents', icon: 'unlock', ...lock(false) },
      printCommand(Permission.Document_Print, 'documentList', (tableSetting, idList) => {
        // Read when the command runs, not when it is built, so the printed list follows the tab
        // and load options that the user has at that time.
        const { tab, lastLoadOptions: loadOptions } = this.list;
        // The title names the tab only when it narrows the list. On 'Draft' it is 'Draft'; on
        // 'All', which has no filter, it stays empty, as it does when there is no tab.
        const title = tab?.filter ? tab.text : '';
        return printService.documentList(business, year, { title, loadOptions, tableSetting, idList });
      }),
      printDocumentsCommand(Permission.Document_Print, (printed) =>
        Object.assign(this, { printed, printPopupVisible: true }),
      ),
      excelCommand(Permission.Document_View, 'documents.xlsx', (idList) =>
        exportService.documents(business, year, { loadOptions: this.list.lastLoadOptions, idList }),
      ),
    ];
  }
}
