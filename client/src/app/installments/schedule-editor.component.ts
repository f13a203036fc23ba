/*
 * Draws an agreement's instalments as a table in which some cells can be edited. The two-way
 * bindings write straight into the items of the `form` it is given, so there is no output to
 * listen to. Changes that reach beyond one row, a new first day or a text copied to all rows, go
 * through methods of the form. Only the first instalment's day can be changed, and only while it
 * is unpaid; `editFirstDate` switches that cell between a button and a date box.
 */
import { Component, ElementRef, inject, Input, ViewChild } from '@angular/core';
import { iranianBanks } from '@common/banks';
import { InstallmentPaymentMethod } from '@common/enums';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Installment } from '@core/models/installment-agreement';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { EditorButton } from '@kit/editors/box.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import type { AgreementForm } from './agreement-form';
import { InstallmentNoteComponent } from './installment-note.component';

/** The editor of a schedule, in which the first day, the notes and the cheques are typed. */
@Component({
  selector: 'app-schedule-editor',
  imports: [
    AutocompleteComponent,
    ButtonComponent,
    DateBoxComponent,
    InstallmentNoteComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalDigitsPipe,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    @let money = { currency: form.agreement.currency };
    <div class="schedule">
      <table [attr.aria-label]="'Installments-List' | translate">
        <thead>
          <tr>
            <th>{{ 'Installment' | translate }}</th>
            <th>{{ 'Due-Date' | translate }}</th>
            <th class="lg-num">{{ 'Amount' | translate }}</th>
            <th class="lg-num">{{ 'Interest' | translate }}</th>
            @if (byCheck) {
              <th>{{ 'Check-Number' | translate }}</th>
              <th>{{ 'Sayyad' | translate }}</th>
              <th>{{ 'Bank-Of-Check' | translate }}</th>
              <th>{{ 'Branch' | translate }}</th>
            }
            <th>{{ 'Note' | translate }}</th>
          </tr>
        </thead>
        <tbody>
          @for (item of form.agreement.items; track item) {
            <tr>
              <td [attr.data-label]="'Installment' | translate">{{ item.number | localDigits }}</td>
              <td [attr.data-label]="'Due-Date' | translate" [class.wide]="$first && editFirstDate">
                @if (!$first || item.paid) {
                  {{ item.date | localDate }}
                } @else if (editFirstDate) {
                  <div class="beside">
                    <lg-date-box
                      required
                      title="Date"
                      [value]="item.date"
                      (valueChange)="redate($event)"
                      (keyup.enter)="toggleFirstDate()"
                    />
                    <lg-button icon="check" hint="OK" tone="success" (click)="toggleFirstDate()" />
                  </div>
                } @else {
                  <button
                    type="button"
                    class="plain"
                    (keydown.enter)="$event.preventDefault()"
                    (keyup.enter)="toggleFirstDate()"
                    (click)="toggleFirstDate()"
                  >
                    {{ item.date | localDate }}
                  </button>
                }
              </td>
              <td class="lg-num amount" [attr.data-label]="'Amount' | translate">
                {{ item.amount | localCurrency: money }}
              </td>
              <td class="lg-num" [attr.data-label]="'Interest' | translate">
                {{ form.interestArray[$index] | localCurrency: money }}
              </td>
              @if (byCheck) {
                <td class="typed" [attr.data-label]="'Check-Number' | translate">
                  <lg-text-box
                    ltr
                    title="Check-Number"
                    [maxLength]="50"
                    [readOnly]="item.paid"
                    [(value)]="item.checkNumber"
                  />
                  @if (isDuplicate(item)) {
                    <small class="warning" role="status">{{ 'Duplicate-Check-Number' | translate }}</small>
                  }
                </td>
                <td class="typed sayyad" [attr.data-label]="'Sayyad' | translate">
                  <lg-text-box
                    ltr
                    numeric
                    title="Sayyad"
                    [maxLength]="16"
                    [readOnly]="item.paid"
                    [(value)]="item.checkSayyad"
                  />
                </td>
                <td class="typed" [attr.data-label]="'Bank-Of-Check' | translate">
                  <lg-autocomplete
                    title="Bank-Of-Check"
                    displayExpr="name"
                    [items]="banks"
                    [maxLength]="50"
                    [buttons]="copyButton('checkBank', $index)"
                    [readOnly]="item.paid"
                    [(value)]="item.checkBank"
                  />
                </td>
                <td class="typed" [attr.data-label]="'Branch' | translate">
                  <lg-text-box
                    title="Branch"
                    [maxLength]="50"
                    [buttons]="copyButton('checkBranch', $index)"
                    [readOnly]="item.paid"
                    [(value)]="item.checkBranch"
                  />
                </td>
              }
              <td class="note wide" [attr.data-label]="'Note' | translate">
                <app-installment-note [item]="item" [readOnly]="item.paid" />
              </td>
            </tr>
          }
        </tbody>
      </table>
    </div>
  `,
  styleUrl: './schedule.scss',
})
export class ScheduleEditorComponent {
  /**
   * Owned by the parent and changed in place. Its agreement must have its items when the cheque
   * columns are drawn.
   */
  @Input({ required: true }) form!: AgreementForm;

  /**
   * Undefined while the cell shows the button, for the date box exists only when `editFirstDate`
   * is true.
   */
  @ViewChild(DateBoxComponent) private readonly firstDay?: DateBoxComponent;
  protected editFirstDate = false;
  protected readonly banks = iranianBanks;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The copy buttons made so far, by field and row, such as `checkBank0`.
   */
  private readonly buttons: Record<string, EditorButton[]> = {};

  /**
   * Read from the form each time, so the four cheque columns come and go as the payment method
   * changes.
   */
  protected get byCheck(): boolean {
    return this.form.agreement.paymentMethod === InstallmentPaymentMethod.Check;
  }

  /** Whether another instalment has the same cheque. */
  protected isDuplicate({ checkNumber, checkBank }: Installment): boolean {
    // The same number at another bank is another cheque, so both must match.
    const isSame = (other: Installment) => other.checkNumber === checkNumber && other.checkBank === checkBank;
    // The instalment finds itself too, hence more than one. If rows 2 and 3 both have number 1001
    // at the same bank, the filter finds two and both rows show the warning. Rows without a number
    // are never duplicates, or all the empty ones would warn.
    return !!checkNumber && this.form.agreement.items!.filter(isSame).length > 1;
  }

  /** Opens the box for the first day, or closes it over a day. The focus stays in the cell. */
  protected toggleFirstDate(): void {
    // When opening there is no date box yet, so there is no fault and the toggle goes on. When
    // closing, a day that doesn't pass keeps the box open and gets the focus.
    const fault = this.firstDay?.validator.validate();
    if (fault) return fault.focus();
    this.editFirstDate = !this.editFirstDate;
    // Waits until the other control has been drawn, as the flag alone doesn't change the page yet.
    // The selector fits both ways: it finds the box's input after opening and the button after
    // closing.
    setTimeout(() => this.element.querySelector<HTMLElement>('lg-date-box input, button.plain')?.focus());
  }

  /** Sets the first day. The others follow at once, so that a save with the box still open takes them along. */
  protected redate(date: Date | null): void {
    // An emptied box gives null, which is skipped: the form keeps the last day, and the required
    // box can't be closed until it has one again.
    if (date) this.form.moveFirstDate(date);
  }

  /** A button that gives all instalments the text of its box. */
  protected copyButton(field: 'checkBank' | 'checkBranch', place: number): EditorButton[] {
    // Looks up the text on the click, not when the button is made, so it copies what the box holds
    // by then, even if the items have been replaced.
    const click = () => this.form.copyToAll(field, this.form.agreement.items![place][field]);
    // The template asks for the buttons at every check for changes. Keeping each array gives the
    // box the same one every time, where a new array would count as a changed input. `skipTab` is
    // false for the first row alone, so that the Tab key needn't stop at a copy button in every
    // row.
    return (this.buttons[field + place] ??= [{ icon: 'copy', hint: 'Copy', skipTab: place > 0, click }]);
  }
}
