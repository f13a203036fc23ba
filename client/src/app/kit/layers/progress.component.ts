/*
 * Draws a bar whose filled part takes its width from `value`. When that is null, Angular sets
 * neither the inline width nor `aria-valuenow`, so the 30% width of `running` applies, and its
 * move to 333% of itself carries it just past the far edge.
 */
import { Component, Input } from '@angular/core';
import { translator } from '@common/localization/translator';

/** A thin line that shows the percentage that is done, or without a value that something runs. */
@Component({
  selector: 'lg-progress',
  template: `<div [style.width.%]="value" [class.running]="value === null"></div>`,
  host: {
    role: 'progressbar',
    'aria-valuemin': '0',
    'aria-valuemax': '100',
    '[attr.aria-valuenow]': 'value',
    '[attr.aria-label]': 'label',
  },
  styles: `
    :host {
      display: block;
      height: 2px;
      overflow: hidden;
      background: var(--lg-line-2);
    }
    div {
      height: 100%;
      background: var(--lg-accent);
      transition: width 150ms;
    }
    .running {
      width: 30%;
      margin-right: auto;
      animation: run 1.2s infinite linear;
    }
    :host-context([dir='rtl']) .running {
      animation-direction: reverse;
    }
    // Moved, not laid out: the page has other work while it loads.
    @keyframes run {
      from {
        translate: -100%;
      }
      to {
        translate: 333%;
      }
    }
  `,
})
export class ProgressComponent {
  /**
   * Zero and null differ: 0 gives an empty bar, null the moving one.
   */
  @Input() value: number | null = null;
  /**
   * Translated once, when the component is created.
   */
  protected readonly label = translator().translate('Loading');
}
