import { Component, inject } from '@angular/core';
import { ActionType } from '@common/enums';
import { CardReportService } from '@core/api/card-report.service';
import { ActionLog } from '@core/models/action-log';
import { Today } from '@core/today';
import { ReportColumns } from '../frame/report-columns';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/** The actions to choose from. Those below 10 are not done inside a business, but for entering it. */
const actions = Object.values(ActionType).filter(
  (action): action is ActionType => action === ActionType.Login || Number(action) >= 10,
);

/** The actions of the members in all years: of all, or of the one that "id" in the address names. */
@Component({
  selector: 'app-users-log-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class UsersLogReportComponent extends ReportPage<ActionLog> {
  override end = new Date();
  override start = new Date(this.end.getFullYear() - 2, this.end.getMonth(), this.end.getDate());
  private readonly cards = inject(CardReportService);
  private changes = 0;

  constructor() {
    super();
    inject(Today).follow<'end'>(this, 'end');
  }

  protected describe(): ReportConfig<ActionLog, ActionLog[]> {
    const column = new ReportColumns<ActionLog>(this.business);
    const names = Object.fromEntries(actions.map((action) => [action, ActionLog.getLogActionName(action)]));
    return {
      title: 'Users-Log',
      filters: ['dates'],
      // The key is always new, for the log grows while it is read: the same dates are asked for again.
      key: () => ++this.changes,
      paged: () => ({
        keyColumn: 'id',
        customSort: [{ selector: 'logDateTime', desc: true }],
        loadFunction: (loadOptions) => {
          const { business, start, end } = this;
          return this.cards
            .getUserLog(business, null, { start, end, loadOptions, userId: this.query('id') })
            .toPromise();
        },
      }),
      columns: () => [
        column.date('dateTime'),
        {
          name: 'time',
          dataField: 'dateTime',
          sortField: 'logDateTime',
          caption: 'Time',
          dataType: 'date',
          format: 'HH:mm:ss',
          width: 90,
          allowFiltering: false,
          allowHeaderFiltering: false,
        },
        column.text('user', 'User', { minWidth: 150 }),
        column.named('action', 'Action', names, {
          width: 230,
          place: 'title',
          customizeText: ({ data }) => data.getActionName(),
        }),
        column.text('title', 'Title', { minWidth: 150, place: 'second' }),
        column.text('description', 'Description', { minWidth: 150 }),
      ],
      grid: { serverSide: true, key: 'id', pageSize: 10, stateKey: 'grid-user-log-v1' },
    };
  }
}
