/*
 * Offers a searchable list of received cheques and hands the chosen one to the host through an
 * event. The inputs are turned once, at start, into a filter on status, currency and excluded ids,
 * and the data source built from it loads pages of ten through the cheque service. The list
 * component shows those pages and reports the row that was selected, which is passed on unchanged.
 * Nothing here closes the popup or stores the choice; both are left to the host that listens to
 * the events.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { CheckStatus } from '@common/enums';
import { anyFilter, type Filter, joinFilters } from '@common/filter';
import { CurrencyHelper } from '@core/currency-helper';
import type { BusinessUser } from '@core/models/business-user';
import type { Check } from '@core/models/check';
import type { FinancialYear } from '@core/models/financial-year';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import type { DataSource } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { AdvancedListComponent } from '../../quick-invoice/picker/advanced-list.component';
import { ReceivedCheckListViewComponent } from './received-check-list-view.component';
import { ReceivedCheckService, receivedCheckSearch } from './received-check.service';

/**
 * The id alone is not enough: the cheque must still be spent. With free = [7], the status part of
 * the filter takes normal cheques and cheque 7 while it is spent, but no other spent cheque.
 */
const passedOn = (id: number): Filter => [['id', '=', id], 'and', ['status', '=', CheckStatus.Spent]];

/** A popup with the received cheques that are in hand and can pay in a currency, those due first at the top. */
@Component({
  selector: 'app-check-picker',
  imports: [
    AdaptiveFragmentContainerComponent,
    AdvancedListComponent,
    AppHeaderComponent,
    ReceivedCheckListViewComponent,
  ],
  template: `
    <app-adaptive-fragment-container [width]="520" (close)="closeClick.emit()">
      <ng-template #template>
        <div class="picker">
          <app-app-header title="Received-Checks-List" [applyTitle]="false" (backClick)="closeClick.emit()" />
          <app-advanced-list
            label="Received-Checks-List"
            [emptyText]="emptyText"
            [dataSource]="dataSource"
            [searchFields]="searchFields"
            (itemSelected)="picked.emit($event)"
          >
            <ng-template #template let-check>
              <app-received-check-list-view [check]="check" [business]="businessUser.business" />
            </ng-template>
          </app-advanced-list>
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .picker {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
  `,
})
export class CheckPickerComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) currency!: string;
  /** The ids of cheques that have been picked already. */
  @Input() without: number[] = [];
  /** The ids of cheques that a stored payment has passed on, and lets go of with its next save. */
  @Input() free: number[] = [];
  /**
   * Picking does not emit closeClick as well, so a host that wants the popup gone after one choice
   * has to remove it on this event.
   */
  @Output() readonly picked = new EventEmitter<Check>();
  @Output() readonly closeClick = new EventEmitter<void>();

  private readonly checkService = inject(ReceivedCheckService);
  protected readonly searchFields = receivedCheckSearch;
  protected dataSource!: DataSource<Check>;
  protected emptyText: Message = '';

  /**
   * Runs after the required inputs are set, which field initialisers would be too early for. The
   * filter takes the values of currency, without and free at this moment; changing them later does
   * not alter an open picker, so a host needs a new instance for a new selection.
   */
  ngOnInit(): void {
    this.emptyText = CurrencyHelper.nothingIn(this.businessUser.business, this.currency);
    this.dataSource = SelectDataSourceBuilder.createCustomDataSource<Check>({
      // Unlike the filter, the business and the year are read anew at each load.
      loadFunction: (options) => this.checkService.list(this.businessUser.business, this.financialYear, options),
      searchColumns: receivedCheckSearch,
      customFilter: joinFilters(
        anyFilter([['status', '=', CheckStatus.Normal], ...this.free.map(passedOn)]),
        ['currency', '=', this.currency],
        ...this.without.map((id): Filter => ['id', '<>', id]),
      ),
      customSort: [{ selector: 'date', desc: false }],
      enablePaging: true,
      pageSize: 10,
    });
  }
}
