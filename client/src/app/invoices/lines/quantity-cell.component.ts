/*
 * Shows and edits a quantity without keeping a copy of its own. Each change goes up through
 * valueChange, and the parent has to write it back into value, from which the next step counts.
 * Typed numbers come through the grid cell, which gets the lower limit; the buttons go through
 * step.
 */
import { booleanAttribute, Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { round } from '@common/money';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';

/** A box for the quantity of a line; on phones it stands between a minus and a plus button. */
@Component({
  selector: 'app-quantity-cell',
  imports: [ButtonComponent, NumericEditableGridCellComponent],
  host: { '[class.steps]': 'steps' },
  template: `
    @if (steps) {
      <lg-button
        look="outlined"
        icon="minus"
        hint="Decrease"
        [disabled]="min ? value <= 1 : value <= 0"
        (click)="step(-1)"
      />
    }
    <app-numeric-editable-grid-cell
      title="Quantity"
      format="#,##0.####"
      [allowNegative]="false"
      [min]="min"
      [value]="value"
      (valueChange)="valueChange.emit($event)"
    />
    @if (steps) {
      <lg-button look="outlined" icon="plus" hint="Increase" (click)="step(1)" />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    :host(.steps) {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr) auto;
      gap: var(--lg-gap);
    }
    lg-button {
      --lg-icon-button: var(--lg-control);
    }
  `,
})
export class QuantityCellComponent {
  @Input({ required: true }) value!: number;
  /**
   * The device decides unless the parent binds this input.
   */
  @Input({ transform: booleanAttribute }) steps = inject(UiHelperService).isMobileVersion();
  /**
   * With any limit but 0, minus works only above 1: 1.5 goes to 0.5, and 1 stays. With 0 it works
   * down to nothing.
   */
  @Input() min = 0.01;
  @Output() readonly valueChange = new EventEmitter<number>();

  protected step(by: number): void {
    // Rounding drops binary residue, as 1.1 - 1 gives 0.10000000000000009. A step down from 0.5
    // ends at 0 instead of -0.5.
    this.valueChange.emit(Math.max(0, round(this.value + by, 8)));
  }
}
