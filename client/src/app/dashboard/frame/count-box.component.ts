import { Component, EventEmitter, Input, Output } from '@angular/core';
import { NumberBoxComponent } from '@kit/editors/number-box.component';

/**
 * A box for the number of entries that a tile shows. A number beyond the bounds, or none, becomes the nearest of them.
 */
@Component({
  selector: 'app-count-box',
  imports: [NumberBoxComponent],
  template: `
    <lg-number-box
      label="Count"
      format="#"
      [min]="min"
      [max]="max"
      [emptyValue]="min"
      [value]="value"
      (valueChange)="valueChange.emit($event)"
    />
  `,
})
export class CountBoxComponent {
  @Input() min = 3;
  @Input() max = 10;
  @Input() value: number | undefined;
  @Output() readonly valueChange = new EventEmitter<number>();
}
