/*
 * Reads the pages of one business and financial year when it is created and shows them in a popup.
 * It opens nothing itself: a click emits the id and whether a copy is wanted, and the receiver
 * fetches the page. Deleting does happen here, after a question, and the row leaves the local list
 * before the parent is told. One loading flag covers reading and deleting, and disables the copy
 * and delete buttons meanwhile.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { PriceListPageService } from '@core/api/price-list-page.service';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { PriceListPage } from '@core/models/price-list-page';
import { Questions } from '@core/questions';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

/** Lists the business's price-list pages, to open, copy and delete. */
@Component({
  selector: 'app-price-list-pages',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container height="auto" [maxWidth]="450" maxHeight="90%" (close)="close.emit()">
      <ng-template #template>
        <app-app-header title="List" [applyTitle]="false" [loading]="loading" (backClick)="close.emit()" />
        <div class="pages">
          @for (page of pages; track page.id) {
            <div class="page">
              <button type="button" (click)="opened.emit({ id: page.id, copy: false })">
                <b>{{ page.name | localDigits }}</b>
                <span
                  >{{ 'Count' | translate }}: <b>{{ page.productCount | localDigits }}</b></span
                >
                <span>{{ page.startDate | localDate }} - {{ page.endDate | localDate }}</span>
              </button>
              <lg-button
                icon="copy"
                hint="Copy"
                [disabled]="loading"
                (click)="opened.emit({ id: page.id, copy: true })"
              />
              <lg-button icon="trash" hint="Delete" tone="danger" [disabled]="loading" (click)="deletePage(page)" />
            </div>
          } @empty {
            @if (!loading) {
              <lg-state text="Nothing-To-Display" />
            }
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .pages {
      min-height: 120px;
      overflow: auto;
    }
    .page {
      display: flex;
      align-items: center;
      padding-inline-end: var(--lg-gap);
      border-bottom: 1px solid var(--lg-line);
    }
    .page:hover {
      background: var(--lg-hover);
    }
    .page > button {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      gap: 0 12px;
      padding: var(--lg-gap) var(--lg-pad);
      outline-offset: -2px;
      text-align: start;
    }
    button > b {
      flex: 100%;
    }
    span {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
  `,
})
export class PriceListPagesComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Carries the id rather than the listed page, matching editPage of PriceListPageComponent, which
   * reads the page anew before showing it.
   */
  @Output() readonly opened = new EventEmitter<{ id: number; copy: boolean }>();
  /**
   * Emitted only after the deletion has succeeded, so that a form still showing that page can be
   * emptied.
   */
  @Output() readonly deleted = new EventEmitter<number>();
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Empty until the first answer; the template shows its "nothing" text only while loading is off,
   * so an unfinished reading isn't taken for an empty list.
   */
  protected pages: PriceListPage[] = [];
  protected loading = false;
  private readonly api = inject(PriceListPageService);
  private readonly questions = inject(Questions);
  /**
   * An arrow function, because it is handed to runRequest by itself and must still find this
   * component.
   */
  private readonly busy = (on: boolean) => (this.loading = on);

  ngOnInit(): void {
    // Waits for ngOnInit because the inputs that the request needs aren't set yet in the
    // constructor.
    this.load();
  }

  private load(): void {
    // Replaces the whole list on success; until then the earlier rows stay in view.
    runRequest(this.api.list(this.business, this.financialYear), this.busy, (pages) => (this.pages = pages));
  }

  protected deletePage({ id, name }: PriceListPage): void {
    // The request sits inside the callback, so calling deletePage alone deletes nothing. The id
    // and name were taken out of the row beforehand and don't depend on the list staying the same
    // while the question is open.
    this.questions.askDelete([name], () =>
      runRequest(
        this.api.delete(this.business, this.financialYear, id),
        this.busy,
        () => {
          // Takes out the one row without another reading. It compares ids, not objects, since a
          // reading in between would have put new objects into the list.
          this.pages = this.pages.filter((page) => page.id !== id);
          this.deleted.emit(id);
        },
        () => this.load(),
      ),
    );
  }
}
