/*
 * Shows a popup with two number boxes and reports when their form is submitted. The lower limit of
 * the second box follows the first, so with `from` at 5 a `to` of 3 is refused, and the validation
 * group then holds the submit back. Neither event carries a value, and the popup doesn't remove
 * itself: that is left to the host.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

/** Asks for a span of whole numbers between 1 and `max`. On `selectClick` the host reads `from` and `to`. */
@Component({
  selector: 'app-select-range',
  imports: [ButtonComponent, NumberBoxComponent, PopupComponent, ValidationGroupDirective],
  template: `
    <lg-popup title="SelectRange" [width]="300" (close)="close.emit()">
      <form lgValidationGroup (submit)="selectClick.emit()">
        <lg-number-box
          label="From"
          format="#"
          [emptyValue]="1"
          [min]="1"
          [max]="max"
          [rules]="[{ type: 'range', min: 1, max }]"
          [(value)]="from"
        />
        <lg-number-box
          label="Till"
          format="#"
          [emptyValue]="from"
          [min]="from"
          [max]="max"
          [rules]="[{ type: 'range', min: from, max }]"
          [(value)]="to"
        />
        <lg-button submit look="filled" tone="success" text="Select" />
      </form>
    </lg-popup>
  `,
  styles: `
    form {
      display: flex;
      flex-direction: column;
      gap: 12px;
    }
  `,
})
export class SelectRangeComponent {
  @Input({ required: true }) max = 1;
  /**
   * The boxes write to `from` and `to` directly. There is no change output for them, so the host
   * needs a reference to this component to read them.
   */
  @Input() from = 1;
  @Input() to = 1;
  @Output() readonly selectClick = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();
}
