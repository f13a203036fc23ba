/*
 * Lays out number, date, project and description, and writes what is entered straight into the
 * record that the editor holds, so the host shares the changes at once and no copy has to be
 * merged back. The editor also supplies the limits: the date stays between the ends of its
 * financial year, its member decides whether a project is required, and it chooses a default
 * project once the list has loaded. The whole head is hidden while the editor is collapsed; the
 * flex layout is tied to the host not being hidden, since it would otherwise override that.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import type { MoneyTransfer } from '@core/models/money-transfer';
import type { Receipt } from '@core/models/receipt';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import type { RecordEditor } from '@shared/records/record-editor';
import { RepetitiveTextBoxComponent } from '@shared/repetitive-text/repetitive-text-box.component';

/** The fields with which receipts, payments and transfers begin. What stands inside follows the description. */
@Component({
  selector: 'app-record-head',
  imports: [
    CodeTextBoxComponent,
    DateBoxComponent,
    ProjectSelectComponent,
    RepetitiveTextBoxComponent,
    SelectDatePickerTypeDirective,
  ],
  host: { '[hidden]': 'editor.collapsed' },
  template: `
    @let record = editor.record;
    <app-code-text-box
      isNumeric
      title="Number"
      maxLength="8"
      [initialValue]="editor.initialNumber"
      [(automatic)]="editor.automaticCode"
      [value]="record.number"
      (valueChange)="record.number = +$event"
    />
    <lg-date-box
      required
      appSelectDatePickerType
      label="Date"
      [min]="editor.financialYear.startDate"
      [max]="editor.financialYear.endDate"
      [(value)]="record.dateTime"
    />
    <app-project-select
      showClearButton
      label="Project"
      [required]="editor.businessUser.mustChooseProject"
      [businessUser]="editor.businessUser"
      [financialYear]="editor.financialYear"
      [(value)]="record.project"
      (dataLoaded)="editor.selectDefaultProject($event)"
    />
    <div class="description">
      <app-repetitive-text-box
        label="Description"
        maxLength="200"
        [businessUser]="editor.businessUser"
        [value]="record.description"
        (valueChange)="describe($event)"
      />
      <ng-content select="lg-button" />
    </div>
    <ng-content />
  `,
  styles: `
    :host(:not([hidden])) {
      display: flex;
      flex: none;
      flex-wrap: wrap;
      gap: 6px 12px;
      align-items: start;
      padding: var(--lg-gap) var(--lg-pad) 12px;
      border-bottom: 1px solid var(--lg-line-2);
    }
    :host > ::ng-deep * {
      flex: 1 1 156px;
      min-width: 0;
    }
    :host > app-code-text-box {
      flex: 1 1 240px;
    }
    :host > .description {
      display: flex;
      flex: 20 1 300px;
      gap: 4px;
      align-items: end;
    }
    app-repetitive-text-box {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class RecordHeadComponent {
  /**
   * The template reads the record anew from the editor at every check, so an editor that puts
   * another record in place needs no new input here. The number box gives text, which is stored as
   * a number: '12' becomes 12, and an emptied box becomes 0.
   */
  @Input({ required: true }) editor!: RecordEditor<Receipt> | RecordEditor<MoneyTransfer>;
  /** Tells of a new description, with the one before. */
  @Output() readonly descriptionChange = new EventEmitter<string>();

  protected describe(text: string): void {
    // Has to be read before the assignment below, which overwrites it in the shared record.
    const before = this.editor.record.description;
    this.editor.record.description = text;
    // Listeners run when the record already has the new text, so they can compare both: after
    // 'Rent' is changed to 'Rent May', the event carries 'Rent' and the record holds 'Rent May'.
    this.descriptionChange.emit(before);
  }
}
