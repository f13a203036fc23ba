/*
 * Shows the payrolls it is given and reports what somebody wants done with one of them. It loads
 * and changes nothing itself: opening, copying and deleting go out as events, and the parent gives
 * back a new list. Cards emit their own payroll directly. The grid works by selection instead, so
 * its buttons, Enter and the double click all pass through `withChosen`. Which of the two is shown
 * is settled once, when the list opens.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { Permission } from '@common/permission';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { SalaryDocument } from '@core/models/salary-document';
import { Questions } from '@core/questions';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { StateComponent } from '@kit/layers/state.component';
import type { Column } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';

/**
 * Three payrolls are still cards; a fourth makes it a grid.
 */
const mostCards = 3;

/** The list of the year's payrolls, over the payroll page: a few as cards, more in a grid. */
@Component({
  selector: 'app-salary-list',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    GridComponent,
    GridSettingsDirective,
    LocalDatePipe,
    LocalDigitsPipe,
    RecordLinkComponent,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container
      height="auto"
      maxHeight="90%"
      [maxWidth]="asGrid ? 800 : 450"
      (close)="close.emit()"
    >
      <ng-template #template>
        <app-app-header
          title="List"
          subtitle="Salary-Document"
          [applyTitle]="false"
          [loading]="loading"
          [showOK]="asGrid"
          [showDelete]="asGrid && allowDelete"
          (okClick)="withChosen(open)"
          (deleteClick)="withChosen(remove)"
          (backClick)="close.emit()"
        >
          <ng-template #buttonsTemplate>
            @if (asGrid) {
              <lg-button icon="copy" hint="Copy" tone="default" [disabled]="loading" (click)="withChosen(duplicate)" />
            }
          </ng-template>
        </app-app-header>
        @if (asGrid) {
          <lg-grid
            label="Payroll-List"
            selection="single"
            [dataSource]="salaries"
            [columns]="columns"
            [settings]="{ stateKey: 'grid-salary-list', showPager: true }"
            (keydown.enter)="openRow($event)"
            (dblclick)="openRow($event)"
          >
            <ng-template lgCell="document" let-cell>
              @if (businessUser.allowDocumentView) {
                <app-record-link [number]="cell.value" (click)="views.showDocument(cell.data.document.id)" />
              } @else {
                {{ cell.text }}
              }
            </ng-template>
          </lg-grid>
        } @else {
          <div class="cards">
            @for (salary of salaries; track salary.id) {
              <div class="card">
                <button type="button" [disabled]="loading" (click)="open.emit(salary)">
                  <small>
                    <span>{{ 'Document-Title' | translate }} {{ salary.document?.number | localDigits }}</span>
                    <span>{{ salary.dateTime | localDate }}</span>
                  </small>
                  {{ salary.description | localDigits }}
                </button>
                <lg-button
                  icon="copy"
                  text="Copy"
                  tone="default"
                  [disabled]="loading"
                  (click)="duplicate.emit(salary)"
                />
                @if (allowDelete) {
                  <lg-button
                    icon="trash"
                    text="Delete"
                    tone="danger"
                    [disabled]="loading"
                    (click)="remove.emit(salary)"
                  />
                }
              </div>
            } @empty {
              <lg-state text="Nothing-To-Display" [detail]="afterOthers ? 'Salary-Copy-Of-Last-Year' : ''" />
            }
          </div>
        }
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .cards {
      overflow: auto;
    }
    .card {
      padding: var(--lg-gap);
      border-bottom: 1px solid var(--lg-line);
    }
    .card > button {
      width: 100%;
      padding: var(--lg-gap);
      font-weight: 500;
      text-align: start;
    }
    .card > button:hover {
      background: var(--lg-hover);
    }
    small {
      display: flex;
      justify-content: space-between;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 400;
    }
  `,
})
export class SalaryListComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  /**
   * Replaced by the parent after a deletion, while this component may stay open. What is selected
   * in the grid can therefore be older than the list.
   */
  @Input({ required: true }) salaries: SalaryDocument[] = [];
  /** Whether there is a year before this one, from which a payroll can be copied. */
  @Input() afterOthers = false;
  /**
   * Disables the commands while the parent is at work, so that a second one is not sent meanwhile.
   * `openRow` has to check it by itself, as keys and clicks on the grid do not pass through a
   * button.
   */
  @Input() loading = false;
  /**
   * Emitted with an entry of the list, which the parent uses for its id and loads anew.
   */
  @Output() readonly open = new EventEmitter<SalaryDocument>();
  @Output() readonly duplicate = new EventEmitter<SalaryDocument>();
  /**
   * Emitted without a question; asking is left to the parent.
   */
  @Output() readonly remove = new EventEmitter<SalaryDocument>();
  @Output() readonly close = new EventEmitter<void>();

  /**
   * There only while `asGrid` is true; among the cards it is undefined.
   */
  @ViewChild(GridComponent) private readonly grid?: GridComponent<SalaryDocument>;
  protected asGrid = false;
  protected readonly views = inject(ItemsViewService);
  /**
   * The `document` template draws the number as a link for users who may see documents, and as
   * plain text for others.
   */
  protected readonly columns: Column[] = [
    { dataField: 'dateTime', caption: 'Date', dataType: 'date', width: 120 },
    { dataField: 'description', caption: 'Description' },
    {
      dataField: 'document.number',
      caption: 'Document-Title',
      dataType: 'number',
      format: '0',
      width: 100,
      cellTemplate: 'document',
    },
  ];
  private readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly questions = inject(Questions);

  ngOnInit(): void {
    // Needs the inputs, which are not set yet in the constructor. It is not worked out again: if
    // one of four payrolls is deleted, the remaining three stay in the grid instead of jumping to
    // cards. Phones show cards for any number.
    this.asGrid = !this.mobile && this.salaries.length > mostCards;
  }

  /**
   * Hides the delete commands of both views, the button in the header and the one on the cards.
   */
  protected get allowDelete(): boolean {
    return this.businessUser.hasPermission(Permission.Salary_Delete);
  }

  /** Opens the payroll on which somebody has pressed Enter or clicked twice, beside the link to its document. */
  protected openRow(event: Event): void {
    // The innermost element that was hit, such as a text inside a cell, hence the search upwards
    // with `closest`.
    const place = event.target as Element;
    // Three things rule an event out: it came from outside the body cells, such as a heading; it
    // hit a link or button, which has its own action; or something else has dealt with it and
    // prevented its default.
    const isRow = place.closest('tbody td') && !place.closest('a, button') && !event.defaultPrevented;
    // Opens the selected payroll, not the one found under the event. It counts on the grid having
    // selected the row by then.
    if (isRow && !this.loading) this.withChosen(this.open);
  }

  /**
   * Takes the emitter itself, so that one method serves opening, copying and deleting. It may only
   * be called while the grid is shown, for it reads the grid without a check.
   */
  protected withChosen(command: EventEmitter<SalaryDocument>): void {
    // Rows that are no longer in the list are dropped, so a payroll just deleted cannot be opened
    // or copied through a selection that has outlived it.
    const rows = this.questions.needSelection(this.grid!.selectedRows().filter((row) => this.salaries.includes(row)));
    // The grid selects single rows, so the first one is the whole choice. Without a selection
    // nothing is emitted.
    if (rows) command.emit(rows[0]);
  }
}
