import { Component, Input } from '@angular/core';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Product } from '@core/models/product';

/** A caption with a text, or with a quantity in the line's unit. */
export type LineFact = [caption: Message, value: string | number | null | undefined];

/** A line of a warehouse's record on a phone: its product, and some facts below. */
@Component({
  selector: 'app-warehouse-line-list-view',
  imports: [LocalDigitsPipe, LocalNumberPipe, TranslatePipe],
  template: `
    <div class="name">{{ product?.displayName | localDigits }}</div>
    <div class="facts">
      @for (fact of facts; track fact[0]) {
        @let value = fact[1];
        <span>
          {{ fact[0] | translate }}:
          @if (typeof value === 'number') {
            <b [class.short]="short && $first">
              <bdi dir="ltr">{{ value | localNumber: '#,##0.####' }}</bdi> {{ unit | localDigits }}
            </b>
          } @else if (value) {
            <b>{{ value | localDigits }}</b>
          } @else {
            <i>{{ missing | translate }}</i>
          }
        </span>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--lg-gap);
    }
    .name {
      font-weight: 500;
      overflow-wrap: anywhere;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 0 12px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    b {
      color: var(--lg-green);
      font-weight: 600;
    }
    .short {
      color: var(--lg-red);
    }
    i {
      color: var(--lg-orange);
      font-style: normal;
    }
  `,
})
export class WarehouseLineListViewComponent {
  @Input({ required: true }) product!: Product | null;
  @Input({ required: true }) facts: LineFact[] = [];
  @Input() unit: string | undefined = '';
  /** Stands in place of a value that is missing. */
  @Input() missing = '';
  /** Marks the first fact: it is more than the warehouse has. */
  @Input() short = false;
}
