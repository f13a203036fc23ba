/*
 * Edits the dates and name of one financial year and offers its deletion. The boxes write straight
 * into the year data that SettingsStore holds, so what is typed is in the store at once, while
 * saving is not done here. Three things limit the dates: the end of the year before, the earliest
 * and latest document, and, where there are no documents, the other date. Deletion goes through
 * two questions before it reaches the store.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { LocalizationManager } from '@core/localization/localization-manager';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { FieldComponent } from '@kit/editors/field.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { addDays } from '@kit/range-selector/date-scale';
import { yearName } from '@app/businesses/basis-choices';
import { SettingsStore } from './settings-store';

/** The year's days and name, and the way back to the year before. */
@Component({
  selector: 'app-year-tab',
  imports: [
    ButtonComponent,
    DateBoxComponent,
    FieldComponent,
    SelectDatePickerTypeDirective,
    SwitchComponent,
    TextBoxComponent,
  ],
  template: `
    <!-- Date boxes are built for one calendar. No document may fall outside the year. -->
    @for (calendar of [localization.calendar]; track calendar) {
      <div class="row">
        <lg-date-box
          label="Start-Date"
          required
          showClearButton
          appSelectDatePickerType
          [min]="firstStart"
          [max]="store.documents.min ?? data.endDate"
          [(value)]="data.startDate"
        />
        <lg-date-box
          label="End-Date"
          required
          showClearButton
          appSelectDatePickerType
          [min]="store.documents.max ?? data.startDate"
          [(value)]="data.endDate"
          (valueChange)="endDateChanged($event)"
        />
        <lg-text-box label="Financial-Year-Name" required [maxLength]="40" [(value)]="data.name" />
      </div>
    }
    @if (!store.year.firstYear) {
      <div class="row">
        <lg-field label="Allow-Edit-Opening-Balance"><lg-switch [(value)]="data.allowEditOpeningBalance" /></lg-field>
      </div>
      @if (!store.year.closed && store.businessUser.owner) {
        <div class="row">
          <div>
            <lg-button
              icon="trash"
              text="Delete-Fiscal-Year"
              tone="danger"
              look="outlined"
              [disabled]="store.loading"
              (click)="deleteYear()"
            />
          </div>
        </div>
      }
    }
  `,
  styleUrl: '../settings.scss',
})
export class YearTabComponent {
  protected readonly store = inject(SettingsStore);
  /**
   * The store's own object, not a copy. It is fetched once, when the component is built, and must
   * stay below the store field because initializers run from top to bottom.
   */
  protected readonly data = this.store.yearData;
  protected readonly localization = LocalizationManager.instance;
  /** The newest year is the first of them all. */
  private readonly before = inject(SessionService)
    .getFinancialYearList()
    .value?.find(({ startDate }) => startDate < this.store.year.startDate);
  /**
   * The first day that the year before leaves free: if that one ends on 31 December 2022, this is
   * 1 January 2023. It is null for a year with none before it.
   */
  protected readonly firstStart = this.before ? addDays(this.before.endDate, 1) : null;
  private readonly messageBox = inject(MessageBoxService);
  private readonly life = inject(DestroyRef);

  /**
   * Keeps the name in step with the end date. A cleared box sends null, and the name then stays as
   * it was.
   */
  protected endDateChanged(endDate: Date | null): void {
    if (endDate) this.data.name = yearName(endDate, this.data.name);
  }

  /** Deletes the year. It asks twice, with a pause in which a double click can't answer both. */
  protected deleteYear(): void {
    const ask = (text: Message, onYes: () => void) =>
      this.messageBox.show({ title: 'Delete-Fiscal-Year', text, type: 2, onYes });
    // The second question is put off by a timer that nobody cancels, so the component may be gone
    // when it fires. In that case the left side is true and nothing is asked.
    const askAgain = () => this.life.destroyed || ask('Delete-Fiscal-Year-Message2', () => this.store.deleteYear());
    // With a yes at 0 ms, a second click at 200 ms finds no second box, as that opens after 1000
    // ms.
    ask('Delete-Fiscal-Year-Message1', () => setTimeout(askAgain, 1000));
  }
}
