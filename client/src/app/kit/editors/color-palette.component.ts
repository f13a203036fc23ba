import {
  booleanAttribute,
  Component,
  CUSTOM_ELEMENTS_SCHEMA,
  EventEmitter,
  Input,
  OnDestroy,
  Output,
} from '@angular/core';
import 'vanilla-colorful/hex-alpha-color-picker.js';
import 'vanilla-colorful/hex-color-picker.js';

/**
 * A palette in which any colour is found by pointer or arrow keys. It stands alone in a popover, or in the list of a
 * colour box.
 */
@Component({
  selector: 'lg-color-palette',
  template: `
    @if (alpha) {
      <hex-alpha-color-picker [attr.color]="start" (color-changed)="onChange($event)" />
    } @else {
      <hex-color-picker [attr.color]="start" (color-changed)="onChange($event)" />
    }
  `,
  // The palette keeps its colours where the system forces a high contrast: else there would be nothing to pick.
  styles: ':host { forced-color-adjust: none; }',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
})
export class ColorPaletteComponent implements OnDestroy {
  @Input() set value(color: string | null | undefined) {
    this.start = toHex(color || '#000000');
  }
  /** Whether transparent colours are offered too. */
  @Input({ transform: booleanAttribute }) alpha = false;
  /** Tells the colour on which the user has come to rest, not those on the way there. */
  @Output() readonly picked = new EventEmitter<string>();

  protected start = '#000000';
  private pending: string | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;

  ngOnDestroy() {
    this.hand();
  }

  protected onChange(event: Event) {
    this.pending = (event as CustomEvent<{ value: string }>).detail.value;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.hand(), 150);
  }

  private hand() {
    clearTimeout(this.timer);
    if (this.pending) this.picked.emit(this.pending);
    this.pending = null;
  }
}

/**
 * Turns a colour as the browser understands it, such as a name or rgb(), into its hexadecimal form; black for what is
 * no colour.
 */
function toHex(color: string): string {
  if (/^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(color)) return color;
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return '#000000';
  context.fillStyle = color;
  const [r, g, b, alpha = '1'] = context.fillStyle.match(/[\d.]+/g) ?? [];
  if (context.fillStyle.startsWith('#')) return context.fillStyle;
  return `#${[r, g, b, Number(alpha) * 255].map((part) => Math.round(Number(part)).toString(16).padStart(2, '0')).join('')}`;
}
