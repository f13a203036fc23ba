/*
 * Fetches the log of one record when the component starts and lists its entries in a popup. The
 * session context supplies the business and financial year for the request header, and
 * `historyAreas` turns the object type into the first part of the path. A skeleton holds the place
 * until the answer is in; then come the entries, or a notice if there are none. The back arrow,
 * the container and a failed request all end in the same `close` event, and it is up to the parent
 * to remove the component.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { ActionType } from '@common/enums';
import { toList } from '@core/api/answers';
import { BusinessService } from '@core/api/business.service';
import { HttpService } from '@core/http.service';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import { ActionLog } from '@core/models/action-log';
import { SessionService } from '@core/session.service';
import { IconComponent } from '@kit/icons/icon.component';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { StateComponent } from '@kit/layers/state.component';
import { switchMap } from 'rxjs';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { PopupHeaderComponent } from '../popup/popup-header.component';
import { historyAreas, type HistoryType } from './history-areas';

/** Shows who did what to a record, as the server keeps it. */
@Component({
  selector: 'app-history-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    IconComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    PopupHeaderComponent,
    SkeletonComponent,
    StateComponent,
  ],
  template: `
    <app-adaptive-fragment-container [width]="450" height="80%" (close)="close.emit()">
      <ng-template #template>
        <app-popup-header title="History" (backClick)="close.emit()" />
        @if (initializing) {
          <lg-skeleton />
        } @else {
          @for (entry of history; track entry.id) {
            <article>
              <div class="action">
                {{ (entry.action === agreementStep ? entry.description : entry.getActionName()) | localDigits }}
              </div>
              <div class="who">
                <span><lg-icon name="user" /> {{ entry.user | localDigits }}</span>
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
  `,
})
export class HistoryFragmentComponent implements OnInit {
  /**
   * Serves as the key into `historyAreas` and must be set before `ngOnInit` runs; a change after
   * that does not by itself start a new request.
   */
  @Input({ required: true }) objectType!: HistoryType;
  /**
   * Goes into the path as it is, so without this input the request asks for id 0.
   */
  @Input() objectId = 0;
  @Output() readonly close = new EventEmitter<void>();
  /**
   * True from the start, so that the first rendering shows the skeleton and not the notice for an
   * empty list. Only an answer turns it off.
   */
  protected initializing = true;
  protected history: ActionLog[] = [];
  /** The steps of an agreement are one action: the description tells which it was. */
  protected readonly agreementStep = ActionType.InstallmentAgreementAction;
  private readonly http = inject(HttpService);
  private readonly sessionService = inject(SessionService);

  /**
   * Should the context emit again, `switchMap` drops the request still under way, so entries of
   * the former business or year can't replace the later ones.
   */
  ngOnInit(): void {
    this.sessionService
      .context()
      .pipe(
        switchMap(({ businessUser, financialYear }) =>
          this.http.get(
            `${historyAreas[this.objectType]}/history/${this.objectId}`,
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
        // With no log to show the popup closes; otherwise the skeleton would stay up for good.
        error: () => this.close.emit(),
      });
  }
}
