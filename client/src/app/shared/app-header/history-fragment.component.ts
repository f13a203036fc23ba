import { Component, EventEmitter, inject, Injector, Input, type OnInit, Output, type Type } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { BankService } from '@core/api/bank.service';
import { CashService } from '@core/api/cash.service';
import { ContactService } from '@core/api/contact.service';
import { DocumentService } from '@core/api/document.service';
import type { EntityApi } from '@core/api/entity-api';
import { PettyCashService } from '@core/api/petty-cash.service';
import { ProductService } from '@core/api/product.service';
import { ProjectService } from '@core/api/project.service';
import { SalesmanService } from '@core/api/salesman.service';
import { WarehouseService } from '@core/api/warehouse.service';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { ActionLog } from '@core/models/action-log';
import { SessionService } from '@core/session.service';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { StateComponent } from '@kit/layers/state.component';
import { switchMap } from 'rxjs';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { AppHeaderComponent } from './app-header.component';

/** Whose history is asked for each type of record. */
const services: Record<string, Type<EntityApi<unknown>>> = {
  Contact: ContactService,
  Product: ProductService,
  Bank: BankService,
  Cash: CashService,
  PettyCash: PettyCashService,
  Document: DocumentService,
  Warehouse: WarehouseService,
  Project: ProjectService,
  Salesman: SalesmanService,
};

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
  private readonly injector = inject(Injector);
  private readonly sessionService = inject(SessionService);

  ngOnInit(): void {
    const service = services[this.objectType];
    if (!service) {
      queueMicrotask(() => this.close.emit());
      return;
    }
    this.sessionService
      .context()
      .pipe(
        switchMap(({ businessUser, financialYear }) =>
          this.injector.get(service).history(businessUser.business, financialYear, this.objectId),
        ),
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
