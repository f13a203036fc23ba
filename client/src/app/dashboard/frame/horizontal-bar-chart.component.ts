import { Component, Input } from '@angular/core';

/** A bar that shows a value's share of the greatest. Even a value of nothing shows a sliver. */
@Component({
  selector: 'app-horizontal-bar-chart',
  template: `<i [style.width.%]="percent" [style.--color]="color2"></i>`,
  styles: `
    :host {
      display: block;
      height: 30px;
      overflow: hidden;
      border-radius: 4px;
      background: var(--lg-page);
    }
    // Wide bars of a bright colour would drown the figures.
    i {
      display: block;
      height: 100%;
      border-radius: 4px;
      background: color-mix(in srgb, var(--color) 55%, var(--lg-line-2));
      forced-color-adjust: none;
    }
  `,
})
export class HorizontalBarChartComponent {
  @Input() max = 100;
  @Input() value = 30;
  @Input() color2 = 'green';

  protected get percent(): number {
    return this.max > 0 ? Math.max(1, Math.round((100 * this.value) / this.max)) : 1;
  }
}
