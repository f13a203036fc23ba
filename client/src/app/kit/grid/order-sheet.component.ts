import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopupComponent } from '../layers/popup.component';

/**
 * A sheet with the columns by which a list can be sorted. It stays open, so that a second tap turns the order round.
 */
@Component({
  selector: 'lg-order-sheet',
  imports: [ButtonComponent, PopupComponent],
  template: `
    <lg-popup title="Order-By" width="300px" closeOnOutsideClick (close)="close.emit()">
      @for (item of items; track item.text) {
        <lg-button
          [text]="item.text"
          [icon]="item.order ? (item.order === 'asc' ? 'arrowup' : 'arrowdown') : null"
          (click)="pick.emit($index)"
        />
      }
    </lg-popup>
  `,
  styles: `
    lg-button {
      display: block;
    }
  `,
})
export class OrderSheetComponent {
  @Input({ required: true }) items: { text: Message; order: 'asc' | 'desc' | null }[] = [];
  /** Tells the place of the chosen column. */
  @Output() readonly pick = new EventEmitter<number>();
  @Output() readonly close = new EventEmitter<void>();
}
