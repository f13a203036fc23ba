/*
 * Gathers the period, dates, project, document range and accounts for an aggregation and sends
 * them to the server. startCreate loads the account tree if need be and opens the popup,
 * selectAccounts ticks rows by a rule, and create checks the form, collects the ticked ids and
 * sends the request. The ticks live in the grid and not in a field here, so both of the latter go
 * through the grid. The loading flag is shared with the parent and holds back a second request.
 */
import { Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { DocumentRangeSelectorComponent } from '@app/reports/document-range/document-range-selector.component';
import { AggregationPeriod } from '@common/aggregation-period';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { DocumentAggregationService } from '@core/api/document-aggregation.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { AggregationAccountNode } from '@core/models/document-aggregation';
import { DocumentRange } from '@core/models/document-range';
import type { Project } from '@core/models/project';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { Column } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { FieldsComponent } from '@shared/records/fields.component';

type Choice = (account: AggregationAccountNode) => boolean;
/**
 * Serves both as one of the shortcuts and as the default of selectAccounts.
 */
const isBooked: Choice = ({ docCount }) => docCount !== 0;

/** Asks which documents are summed up, and on which accounts. All but the accounts stays for the next time. */
@Component({
  selector: 'app-aggregation-create',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    DateBoxComponent,
    DocumentRangeSelectorComponent,
    FieldsComponent,
    GridComponent,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    ProjectSelectComponent,
    SelectBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './aggregation-create.component.html',
  styles: `
    .panel {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    .shortcuts {
      display: flex;
      flex-wrap: wrap;
      gap: 4px;
      padding: 4px var(--lg-gap);
      border-top: 1px solid var(--lg-line);
    }
    p {
      margin: 0;
      padding: 0 var(--lg-pad) var(--lg-gap);
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    lg-grid {
      flex: 1 1 0;
      min-height: 240px;
    }
    .booked {
      color: var(--lg-accent);
      font-weight: 600;
    }
  `,
})
export class AggregationCreateComponent {
  /**
   * Forms a two-way binding with loadingChange, so a parent that is busy itself can block create
   * as well.
   */
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();
  @Output() readonly created = new EventEmitter<void>();

  private readonly service = inject(DocumentAggregationService);
  private readonly session = inject(SessionService);
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly year = this.session.getCurrentFinancialYear().value!;

  protected createVisible = false;
  protected accounts: AggregationAccountNode[] = [];
  protected expanded: unknown[] = [];
  protected aggregationPeriod = AggregationPeriod.Month;
  /**
   * The range starts out as the whole financial year; both ends can become null once a date box is
   * emptied.
   */
  protected start: Date | null = this.year.startDate;
  protected end: Date | null = this.year.endDate;
  protected project: Project | null = null;
  protected readonly documentRange = new DocumentRange();
  /**
   * Optional, as there may be no grid rendered when a method asks for it.
   */
  @ViewChild(GridComponent) private readonly tree?: GridComponent<AggregationAccountNode>;

  protected readonly periods = [
    { id: AggregationPeriod.Day, name: 'Aggregate-Day' },
    { id: AggregationPeriod.Month, name: 'Aggregate-Month' },
    { id: AggregationPeriod.Quarter, name: 'Aggregate-Quarter' },
    { id: AggregationPeriod.Whole, name: 'Aggregate-Whole' },
  ];
  /**
   * Rules for ticking many accounts at once. For level 2, every account of level 2 is taken,
   * booked or not; one of level 1 with 3 documents is taken too, one of level 1 with none is left
   * out, and so is all of level 3 and below. The level captions are translated once, when the
   * component is made.
   */
  protected readonly selections: { text: Message; choice: Choice }[] = [
    { text: 'SelectNone', choice: () => false },
    { text: 'Account-With-Transaction', choice: isBooked },
    ...[1, 2, 3, 4, 5, 6].map((level) => ({
      text: madeText(`${translator().translate('Level')} ${level}`),
      // What was booked above the level stands for itself, or the sums wouldn't balance.
      choice: (account: AggregationAccountNode) =>
        account.level === level || (account.level < level && isBooked(account)),
    })),
  ];
  protected readonly columns: Column<AggregationAccountNode>[] = [
    { dataField: 'name', caption: 'Account', cellTemplate: 'name' },
    { dataField: 'docCount', caption: 'Documents-List', dataType: 'number', format: '#,##0', width: 110 },
  ];

  /** Opens the question. The accounts are read once. */
  startCreate(): void {
    // An empty list counts as not read yet, so the next opening asks the server again. Otherwise
    // the document counts shown are those of the first reading.
    if (this.accounts.length) this.createVisible = true;
    else {
      // The popup opens only in the callback, when the accounts and their open rows are in place.
      runRequest(this.service.getAccounts(this.businessUser.business, this.year), this.busy, (accounts) => {
        this.accounts = accounts;
        // Every id is listed, not just the roots, so the tree is unfolded down to its last level.
        this.expanded = accounts.map(({ id }) => id);
        this.createVisible = true;
      });
    }
  }

  /**
   * Hands the grid all matching rows in one go, folded ones included, since it filters the full
   * list. Without a rendered grid it does nothing.
   */
  protected selectAccounts(choice = isBooked): void {
    this.tree?.picked.set(this.accounts.filter(choice));
  }

  /**
   * Sends nothing while a request is running, while the form is invalid or while no account is
   * ticked. The popup then stays open with its entries.
   */
  protected create(form: ValidationGroupDirective): void {
    if (this.loading || !form.validate().isValid) return;
    // Filtering the full list gives the ids in the order of the accounts, not in that of the
    // ticking. The has function is passed without its object, so it must work without a this of
    // its own.
    const ids = this.accounts.filter(this.tree!.picked.has).map(({ id }) => id);
    if (!ids.length) return notifyWarning('First-Check-Rows2');
    const { businessUser, year, aggregationPeriod, documentRange, start, end, project } = this;
    // No project is sent as id 0. The assertions on the two dates rest on the validation above,
    // because the fields themselves may be null.
    const request = this.service.create(businessUser.business, year, {
      aggregationPeriod,
      accountIds: ids,
      documentRange,
      startDate: start!,
      endDate: end!,
      projectId: project?.id ?? 0,
      asksFirst: true,
      replaces: true,
    });
    // The popup is closed before the parent hears of the result. No entry is reset, which is why
    // the next opening shows the same period, dates and project.
    runRequest(request, this.busy, () => {
      this.createVisible = false;
      this.created.emit();
    });
  }

  /**
   * Sets the own flag and tells the parent in one step. The check in create therefore holds at
   * once, without waiting for the parent to bind the value back.
   */
  private readonly busy = (on: boolean) => this.loadingChange.emit((this.loading = on));
}
