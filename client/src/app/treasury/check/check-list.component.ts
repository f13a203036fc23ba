/*
 * Draws a cheque list for the CheckList that is passed in as its page. The page holds the data,
 * the open tab and the commands, while this class adds the reference to the inner list and the
 * choice of row layout. Control also runs the other way: the page finds this component through a
 * view query and uses its inner list to reload, refresh and clear the selection. CheckList is
 * imported only as a type, because its own module imports this component as a value.
 */
import { Component, Input, ViewChild } from '@angular/core';
import { DocumentsViewFragmentComponent } from '@app/documents/document/documents-view-fragment.component';
import { CheckStatus } from '@common/enums';
import { LocalDatePipe } from '@core/localization/pipes';
import type { Check } from '@core/models/check';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import { TabsComponent } from '@kit/layers/tabs.component';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { DueDateAverageComponent } from '../due-date/due-date-average.component';
import { ReceiptsViewFragmentComponent } from '../receipt/receipts-view-fragment.component';
import type { CheckList } from './check-list';
import { CheckStatusComponent } from './check-status.component';
import { CheckStepComponent } from './check-step.component';
import { PaidCheckListViewComponent } from './paid-check-list-view.component';
import { ReceivedCheckListViewComponent } from './received-check-list-view.component';

/** The details that a received cheque's row shows on the tab of a state; the numbers are those of the row's `type`. */
const details: Partial<Record<CheckStatus, number>> = {
  [CheckStatus.Deposited]: 2,
  [CheckStatus.Cleared]: 3,
  [CheckStatus.Refunded]: 4,
};

/** The view of a list of cheques, with all that opens over it. */
@Component({
  selector: 'app-check-list',
  imports: [
    ActionSheetComponent,
    AdaptiveFragmentContainerComponent,
    ButtonComponent,
    CardLinkComponent,
    CellTemplateDirective,
    CheckStatusComponent,
    CheckStepComponent,
    DocumentsViewFragmentComponent,
    DueDateAverageComponent,
    LocalDatePipe,
    ObjectListComplexComponent,
    PaidCheckListViewComponent,
    ReceiptsViewFragmentComponent,
    ReceivedCheckListViewComponent,
    TabsComponent,
  ],
  templateUrl: './check-list.component.html',
  styles: `
    :host {
      display: contents;
    }
    .overdue {
      color: var(--lg-red);
      font-weight: 600;
    }
  `,
})
export class CheckListComponent {
  @Input({ required: true }) page!: CheckList;
  /**
   * Public because CheckList works on the grid through it; it is undefined until the view has been
   * created.
   */
  @ViewChild(ObjectListComplexComponent) readonly objectList!: ObjectListComplexComponent<Check>;

  /**
   * Picks the row layout by side and tab. The same state can differ between the sides: Cleared
   * gives 2 for paid cheques but 3 for received ones. States without details of their own give 0.
   */
  protected get rowType(): number {
    // A tab that mixes states has no tabStatus; it counts as Normal and so gets the plain row, 0.
    const { tabStatus = CheckStatus.Normal, config } = this.page;
    if (config.paid) return tabStatus === CheckStatus.Cleared ? 2 : 0;
    return details[tabStatus] ?? 0;
  }
}
