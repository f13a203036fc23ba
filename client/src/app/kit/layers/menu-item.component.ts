import { Component, Input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { toneClasses } from '@kit/buttons/tones';
import { TranslatePipe } from '@kit/localization/pipes';
import type { MenuItem } from './menu-item';
import { TooltipDirective } from './tooltip.directive';

/** The content of a menu's entry: mark, icon, text, badge and the sign of an inner menu. */
@Component({
  selector: 'lg-menu-item',
  imports: [MatIcon, TooltipDirective, TranslatePipe],
  template: `
    @if (item.checked !== undefined) {
      <mat-icon class="tick" [class.off]="!item.checked" svgIcon="check" />
    }
    @if (item.icon) {
      <mat-icon [svgIcon]="item.icon" />
    }
    <span>{{ item.text | translate }}</span>
    @for (badge of item.badges; track badge) {
      <span class="lg-badge" [class]="toneClasses[badge.tone]" [lgTooltip]="badge.hint | translate">{{
        badge.text | translate
      }}</span>
    }
    @if (item.items && arrow) {
      <mat-icon class="arrow mat-icon-rtl-mirror" svgIcon="chevronright" />
    }
  `,
  host: { '[class]': 'item.tone ? toneClasses[item.tone] : ""' },
  styles: `
    :host {
      display: flex;
      flex: auto;
      align-items: center;
      gap: 10px;
      color: var(--lg-tone, inherit);
    }
    .off {
      visibility: hidden;
    }
    .arrow {
      margin-inline-start: auto;
    }
  `,
})
export class MenuItemComponent {
  @Input({ required: true }) item!: MenuItem;
  @Input() arrow = true;
  protected readonly toneClasses = toneClasses;
}
