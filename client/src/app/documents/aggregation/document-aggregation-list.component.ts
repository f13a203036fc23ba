/*
 * Shows the aggregated documents of the session's current business and year in a grid, with
 * commands to view, sort, delete, print and export them. Opening a row or clicking its number
 * shows the document through the views service, and the opening event is marked as handled. The
 * create panel shares the list's loading flag and reloads the page once it has created something.
 * For printing, a command puts the chosen documents into the component's state, from which the
 * template renders the print settings.
 */
import { Component, inject } from '@angular/core';
import { projectColumn } from '@app/masterdata/project/project-column';
import { DocumentPrintSettingComponent } from '@app/printing/options/document-print-setting.component';
import { excelCommand, printCommand } from '@app/printing/tables/list-commands';
import { Permission } from '@common/permission';
import { DocumentAggregationService } from '@core/api/document-aggregation.service';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import type { DocumentAggregation } from '@core/models/document-aggregation';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { ButtonComponent } from '@kit/buttons/button.component';
import { type EntityList, entityList } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { DocumentListViewComponent } from '../document/document-list-view.component';
import type { Entry } from '../entry/entry';
import { entryList, entryListColumns, printDocumentsCommand, sortCommands } from '../entry/entry-list';
import { AggregationCreateComponent } from './aggregation-create.component';

/** The year's aggregated documents, and the way to make them. */
@Component({
  selector: 'app-document-aggregation-list',
  imports: [
    AggregationCreateComponent,
    ButtonComponent,
    CellTemplateDirective,
    DocumentListViewComponent,
    DocumentPrintSettingComponent,
    ObjectListComplexComponent,
    RecordLinkComponent,
  ],
  template: `
    <app-object-list-complex
      #page
      [config]="list"
      (openClick)="$event.handled = true; views.showDocumentAggregation($event.params!.id)"
    >
      <ng-template #buttonsHeaderTemplate>
        @if (allowSave) {
          <lg-button icon="file" text="Create" tone="success" [disabled]="list.loading" (click)="panel.startCreate()" />
        }
      </ng-template>
      <ng-template lgCell="number" let-cell>
        <app-record-link [number]="cell.data.number" (click)="views.showDocumentAggregation(cell.data.id)" />
      </ng-template>
      <ng-template #listViewItemTemplate let-document>
        <app-document-list-view aggregation [document]="document" [business]="business" />
      </ng-template>
    </app-object-list-complex>
    <app-aggregation-create #panel [(loading)]="list.loading" (created)="page.reload()" />
    @if (printed.length) {
      <app-document-print-setting
        [aggregate]="true"
        [businessUser]="list.businessUser"
        [financialYear]="year"
        [documents]="printed"
        [(visible)]="printPopupVisible"
        [(loading)]="list.loading"
      />
    }
  `,
})
export class DocumentAggregationListComponent {
  protected readonly views = inject(ItemsViewService);
  private readonly service = inject(DocumentAggregationService);
  private readonly session = inject(SessionService);
  /**
   * The user and the year are read once, during construction, and both must be set in the session
   * by then: the next fields dereference the user at once, and the list's columns and commands are
   * built for this business and year.
   */
  private readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly business = this.businessUser.business;
  protected readonly year = this.session.getCurrentFinancialYear().value!;
  protected readonly allowSave = this.businessUser.hasPermission(Permission.Document_Aggregation_Save);
  /**
   * While this is empty the template leaves the print settings out altogether. The print command
   * sets it together with printPopupVisible, so the settings appear with their documents and
   * already open.
   */
  protected printed: Entry[] = [];
  protected printPopupVisible = false;

  /**
   * The shared entry settings are spread first, so that a key given below wins over the same key
   * there. The initializer also uses service, business and year, directly or through commands(),
   * so it has to stay below those fields.
   */
  protected readonly list: EntityList<DocumentAggregation> = entityList(this.service, {
    ...entryList(),
    title: 'Document-Aggregation',
    nameOf: (record) => recordName(record, 'Document-Aggregation-Title'),
    detailUrl: PageUrl.DocumentAggregation,
    stateKey: 'grid-document-aggregations-v1',
    addPermission: Permission.Document_Aggregation_Save,
    viewPermission: Permission.Document_Aggregation_View,
    deletePermission: Permission.Document_Aggregation_Delete,
    mostDeleted: 200,
    gridColumns: [
      ...entryListColumns(this.business, this.year),
      projectColumn('project.title', this.business, this.year),
    ],
    commands: this.commands(),
  });

  /**
   * Called from the initializer of list, which has two consequences. The inject calls are allowed
   * here because construction is still going on, and this.list is not assigned yet, so it may be
   * read only inside the callbacks that run later, never while the array is being built.
   */
  private commands(): RowsCommand<DocumentAggregation>[] {
    const { business, year, service } = this;
    const [printService, exportService] = [inject(PrintService), inject(ExportService)];
    const print = Permission.Document_Aggregation_Print;
    return [
      {
        text: 'View',
        icon: 'eye',
        inHeader: true,
        needsRows: true,
        // Takes the first of the rows handed over and ignores any others; needsRows is set because
        // without a row the destructuring would fail.
        action: ([{ id }]) => this.views.showDocumentAggregation(id),
      },
      ...sortCommands(Permission.Document_Aggregation_Save, () => service.sortDocuments(business, year)),
      {
        text: 'Delete-All',
        icon: 'trash',
        tone: 'danger',
        permission: Permission.Document_Aggregation_Delete,
        // The question doesn't name a number under a filter, where the list's count would understate what goes.
        question: () =>
          this.list.lastLoadOptions.filter?.length
            ? { title: 'Delete', text: 'Delete-All-Aggregated-Are-You-Sure' }
            : {
                title: 'Delete',
                text: 'Delete-Are-You-Sure-Multiple',
                textParams: [this.list.dataSource.totalCount()],
              },
        // Gets the business and the year but neither the filter nor a selection, so what is shown
        // in the grid does not narrow the request.
        call: () => service.deleteAll(business, year),
      },
      printCommand(print, 'documentAggregationList', (tableSetting, idList) => {
        // The load options are read when the command runs, not when it is built, so the printed
        // list follows the latest filter of the grid. The Excel export below does the same.
        const asked = { title: '', loadOptions: this.list.lastLoadOptions, tableSetting, idList };
        return printService.documentAggregationList(business, year, asked);
      }),
      printDocumentsCommand(print, (printed) => Object.assign(this, { printed, printPopupVisible: true })),
      excelCommand(Permission.Document_Aggregation_View, 'documents.xlsx', (idList) =>
        exportService.documentAggregations(business, year, { loadOptions: this.list.lastLoadOptions, idList }),
      ),
    ];
  }
}
