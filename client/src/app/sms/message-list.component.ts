/*
 * Lists sent messages in a grid that loads its pages from the server, with commands to update
 * their status, delete them or export the list. The data source asks for the business and year of
 * SmsStore and remembers the options of each load for the export. The commands on rows first
 * collect the checked ones, then pass their request to change(), which gives it to the store along
 * with the steps that bring the grid up to date.
 */
import { Component, inject, ViewChild } from '@angular/core';
import type { SmsStatus } from '@common/enums';
import type { LoadOptions } from '@common/filter';
import { translator } from '@common/localization/translator';
import { smsStatusTitles } from '@common/sms';
import { ExportService } from '@core/api/export.service';
import { SmsService } from '@core/api/sms.service';
import { deliver } from '@core/deliver';
import type { HttpRequest } from '@core/http-request';
import { TranslatePipe } from '@core/localization/pipes';
import type { SmsMessage } from '@core/models/sms';
import { Questions } from '@core/questions';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { Utils } from '@core/utils';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { notifyWarning } from '@kit/layers/notify';
import type { Column } from '@kit/types';
import { SmsStore } from './sms-store';

/**
 * Keyed by the titles and not by the statuses, so a title without an icon and tone doesn't
 * compile. The tone is the end of a CSS variable's name: 'green' becomes var(--lg-green).
 */
const marks: Record<(typeof smsStatusTitles)[SmsStatus], { icon: IconName; tone: string }> = {
  'Sms-Delivered': { icon: 'checks', tone: 'green' },
  'Sms-Black-Listed': { icon: 'lock', tone: 'orange' },
  'Sms-Failed': { icon: 'alert', tone: 'red' },
  'Sms-Undetermined': { icon: 'help', tone: 'ink-2' },
  'Sms-On-Its-Way': { icon: 'send', tone: 'blue' },
};

/** The messages that were sent, the latest first. Its commands stand in the panel's header. */
@Component({
  selector: 'app-sms-message-list',
  imports: [CellTemplateDirective, GridComponent, GridSettingsDirective, IconComponent, TranslatePipe],
  template: `
    <lg-grid
      label="Sms-Messages"
      selection="multiple"
      [settings]="{ stateKey: 'grid-sms-messages', showPager: true, serverSide: true }"
      [dataSource]="source"
      [columns]="columns"
    >
      <ng-template lgCell="status" let-cell>
        @let mark = markOf(cell.data);
        <span [style.color]="'var(--lg-' + mark.tone + ')'"
          ><lg-icon [name]="mark.icon" />{{ mark.text | translate }}</span
        >
      </ng-template>
      <ng-template lgCell="text" let-cell>
        <bdi class="lg-lines">{{ cell.data.text }}</bdi>
      </ng-template>
    </lg-grid>
  `,
  styles: `
    :host,
    lg-grid {
      flex: 1;
      min-height: 0;
    }
    :host {
      display: flex;
      flex-direction: column;
    }
    /* Messages are read here, and have several lines. */
    bdi {
      display: block;
      padding-block: 3px;
    }
    span {
      --lg-icon: 16px;
      display: flex;
      gap: 4px;
      align-items: center;
    }
  `,
})
export class MessageListComponent {
  @ViewChild(GridComponent) private readonly grid!: GridComponent<SmsMessage>;
  /**
   * Must stand above columns, whose initialiser already reads store.business.
   */
  private readonly store = inject(SmsStore);
  private readonly smsService = inject(SmsService);
  private readonly exportService = inject(ExportService);
  private readonly questions = inject(Questions);
  /**
   * What the grid asked for last; empty until the first load.
   */
  private lastLoadOptions: LoadOptions = {};

  protected readonly source = SelectDataSourceBuilder.createCustomDataSource<SmsMessage>({
    keyColumn: 'id',
    enablePaging: true,
    pageSize: 10,
    customSort: [{ selector: 'dateTime', desc: true }],
    // Business and year are read anew at each load. The options are kept before the request is
    // made, so export() uses them even if that load fails.
    loadFunction: (options) => {
      this.lastLoadOptions = options;
      return this.smsService.messageList(this.store.business, this.store.year, options);
    },
  });
  protected readonly columns: Column<SmsMessage>[] = [
    {
      dataField: 'dateTime',
      caption: 'Date',
      dataType: 'date',
      width: 160,
      calculateDisplayValue: (row) => translator().formatDate(row.dateTime, 'shortDateShortTime'),
      headerFilter: Utils.createDateHeaderFilter(this.store.business),
      calculateFilterExpression: Utils.calcDateHeaderFilter('dateTime'),
    },
    { dataField: 'mobile', caption: 'Mobile', width: 130, allowHeaderFiltering: false },
    { dataField: 'text', caption: 'Sms-Text', minWidth: 250, cellTemplate: 'text', allowHeaderFiltering: false },
    {
      dataField: 'cost',
      caption: 'Sms-Cost',
      dataType: 'number',
      format: '#,##0',
      width: 120,
      allowHeaderFiltering: false,
    },
    { dataField: 'status', caption: 'Status', width: 140, cellTemplate: 'status', allowFiltering: false },
  ];

  /**
   * Ends once the request is handed over, without waiting for the server's answer.
   */
  async updateStatus(): Promise<void> {
    const ids = (await this.checked()).map(({ id }) => id);
    if (ids.length) this.change(this.smsService.updateStatus(this.store.business, this.store.year, ids));
  }

  async deleteSms(): Promise<void> {
    const rows = await this.checked();
    if (!rows.length) return;
    const ids = rows.map(({ id }) => id);
    const names = rows.map((message) => message.text);
    // The ids were taken before the question is asked, so checking other rows while it is open
    // doesn't change what gets deleted.
    this.questions.askDelete(names, () =>
      this.change(this.smsService.delete(this.store.business, this.store.year, ids)),
    );
  }

  /**
   * Goes by the options of the latest load and not by the checked rows, so it needs no selection.
   */
  export(): void {
    const { business, year, busy } = this.store;
    const request = this.exportService.smsMessages(business, year, { loadOptions: this.lastLoadOptions });
    deliver(request, { name: 'sms.xlsx', loading: busy });
  }

  protected markOf({ status }: SmsMessage) {
    const text = smsStatusTitles[status];
    return { text, ...marks[text] };
  }

  /**
   * Warns when no row is checked and still returns the empty list, so callers only have to stop.
   */
  private async checked(): Promise<SmsMessage[]> {
    const rows = await this.grid.allSelectedRows();
    if (!rows.length) notifyWarning('First-Check-Rows', 2000);
    return rows;
  }

  private change(request: HttpRequest<unknown>): void {
    this.store.run(request, () => {
      // Cleared before the reload, or deleted rows could stay selected and be sent again by the
      // next command.
      this.grid.clearSelection();
      void this.grid.refresh();
    });
  }
}
