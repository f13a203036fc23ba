/*
 * Draws a small badge with a number and a button, and changes no quantity itself: it emits a
 * request, and the host then hands in the new count. Taps on the number pass through to what lies
 * below. The button takes its own clicks and stops them, so that taking a product off doesn't also
 * count as a click on an element around the badge.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';

/** Shows how many of a product the invoice holds, with a button that takes them off it. */
@Component({
  selector: 'app-product-count',
  imports: [IconComponent, LocalNumberPipe, TranslatePipe],
  template: `
    <b>{{ count | localNumber: '#,##0.####' }}</b>
    <button
      type="button"
      [attr.aria-label]="'Take-Off-Invoice' | translate: name"
      (click)="$event.stopPropagation(); remove.emit()"
    >
      <lg-icon name="close" />
    </button>
  `,
  styles: `
    :host {
      --lg-icon: 16px;
      --size: 28px;
      display: inline-flex;
      flex: none;
      align-items: center;
      border-radius: var(--lg-radius);
      background: var(--lg-accent);
      color: var(--lg-surface);
      pointer-events: none; // A tap on the count means the article below it.
    }
    :host-context(.app-mobile) {
      --size: 36px;
    }
    b {
      box-sizing: border-box;
      min-width: 28px;
      padding-inline: 6px;
      font-weight: 600;
      text-align: center;
    }
    button {
      display: grid;
      place-items: center;
      width: var(--size);
      height: var(--size);
      padding: 0;
      border: 0;
      border-inline-start: 1px solid var(--lg-selected);
      background: none;
      color: inherit;
      cursor: pointer;
      pointer-events: auto;
    }
  `,
})
export class ProductCountComponent {
  /**
   * May be a fraction; the pattern asks for at most four decimals and leaves out trailing zeros.
   */
  @Input({ required: true }) count!: number;
  /** The name of the product. */
  @Input({ required: true }) name!: string;
  /**
   * Carries no value, so the host must know from its own context which product is meant.
   */
  @Output() readonly remove = new EventEmitter<void>();
}
