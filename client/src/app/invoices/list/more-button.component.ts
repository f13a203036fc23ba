import { Component } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';

/** The "…" in a cell, which opens details of its row. Like all in a grid it is reached through its cell. */
@Component({
  selector: 'app-more-button',
  imports: [IconComponent, TooltipDirective, TranslatePipe],
  template: `
    <button
      type="button"
      tabindex="-1"
      aria-haspopup="dialog"
      [lgTooltip]="'More' | translate"
      [attr.aria-label]="'More' | translate"
    >
      <lg-icon name="more" />
    </button>
  `,
  styles: `
    :host {
      --lg-icon: 16px;
      flex: none;
    }
    button {
      display: grid;
      place-items: center;
      width: 24px;
      height: 24px;
      padding: 0;
      border: 0;
      border-radius: var(--lg-radius);
      background: none;
      color: var(--lg-ink-3);
      cursor: pointer;
    }
    button:hover {
      background: var(--lg-selected);
      color: var(--lg-accent);
    }
  `,
})
export class MoreButtonComponent {}
