import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { toList } from '@core/api/answers';
import { BusinessService } from '@core/api/business.service';
import { HttpService } from '@core/http.service';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import { ActionLog } from '@core/models/action-log';
import { SessionService } from '@core/session.service';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { StateComponent } from '@kit/layers/state.component';
import { switchMap } from 'rxjs';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { AppHeaderComponent } from './app-header.component';

/** The area of the API that keeps the history of each type of record. */
const areas = new Map(
  Object.entries({
    Contact: 'contact',
    Product: 'product',
    Bank: 'bank',
    Cash: 'cash',
    PettyCash: 'pettyCash',
    'Sales-Invoice': 'sales',
    'Bill-Invoice': 'bill',
    'SalesReturn-Invoice': 'salesReturn',
    'PurchaseReturn-Invoice': 'purchaseReturn',
    'Wastage-Invoice': 'wastage',
    Receipt: 'receipt',
    Payment: 'payment',
    Document: 'document',
    MoneyTransfer: 'moneyTransfer',
    Warehouse: 'warehouse',
    WarehouseReceipt: 'warehouseReceipt',
    StockTaking: 'stockTaking',
    Project: 'project',
    Salesman: 'salesman',
    InstallmentAgreement: 'installment',
    DocumentAggregation: 'documentAggregation',
  }),
);

/** Who did what to a record, as the server keeps it. */
@Component({
  selector: 'app-history-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    MatIcon,
    SkeletonComponent,
    StateComponent,
  ],
  template: `
    <app-adaptive-fragment-container [width]="450" height="80%" (close)="close.emit()">
      <ng-template #template>
        <app-app-header title="History" [applyTitle]="false" (backClick)="close.emit()" />
        @if (initializing) {
          <lg-skeleton />
        } @else {
          @for (entry of history; track entry.id) {
            <article>
              <div class="action">{{ entry.getActionName() }}</div>
              <div class="who">
                <span><mat-icon svgIcon="user" /> {{ entry.user | localDigits }}</span>
                <time>{{ entry.dateTime | localDate: 'longDateShortTime' }}</time>
              </div>
            </article>
          } @empty {
            <lg-state text="Nothing-Recorded" />
          }
        }
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    article {
      padding: 10px var(--lg-pad);
      border-bottom: 1px solid var(--lg-line);
    }
    .action {
      font-weight: 500;
    }
    .who {
      display: flex;
      justify-content: space-between;
      gap: var(--lg-gap);
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .who span {
      display: inline-flex;
      align-items: center;
      gap: 4px;
    }
    mat-icon {
      width: 16px;
      height: 16px;
    }
  `,
})
export class HistoryFragmentComponent implements OnInit {
  @Input() objectType = '';
  @Input() objectId = 0;
  @Output() readonly close = new EventEmitter<void>();
  protected initializing = true;
  protected history: ActionLog[] = [];
  private readonly http = inject(HttpService);
  private readonly sessionService = inject(SessionService);

  ngOnInit(): void {
    const area = areas.get(this.objectType);
    if (!area) {
      queueMicrotask(() => this.close.emit());
      return;
    }
    this.sessionService
      .context()
      .pipe(
        switchMap(({ businessUser, financialYear }) =>
          this.http.get(
            `${area}/history/${this.objectId}`,
            BusinessService.getHeader(businessUser.business, financialYear),
          ),
        ),
        toList(ActionLog),
      )
      .subscribe({
        next: (history) => {
          this.history = history;
          this.initializing = false;
        },
        error: () => this.close.emit(),
      });
  }
}
