/*
 * Draws what an entry shows but handles no click: the button or link around it, in `lg-menu` or
 * `lg-menu-bar`, does that. The entry's tone becomes a class on the host.
 */
import { Component, Input } from '@angular/core';
import { toneClasses } from '@kit/buttons/tones';
import { IconComponent } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';
import type { MenuItem } from './menu-item';
import { TooltipDirective } from './tooltip.directive';

/** The content of a menu's entry: mark, icon, text, badge and the sign of an inner menu. */
@Component({
  selector: 'lg-menu-item',
  imports: [IconComponent, TooltipDirective, TranslatePipe],
  template: `
    @if (item.checked !== undefined) {
      <lg-icon class="tick" [class.off]="!item.checked" name="check" />
    }
    @if (item.icon) {
      <lg-icon [name]="item.icon" />
    }
    <span>{{ item.text | translate }}</span>
    @for (badge of item.badges; track badge) {
      <span class="lg-badge" [class]="toneClasses[badge.tone]" [lgTooltip]="badge.hint | translate">{{
        badge.text | translate
      }}</span>
    }
    @if (item.items && arrow) {
      <lg-icon class="arrow turns" name="chevronright" />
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
  /**
   * `checked` has three cases: undefined draws no tick, true shows it, and false draws it
   * invisible, so that it keeps its width and the texts line up.
   */
  @Input({ required: true }) item!: MenuItem;
  /**
   * Matters only for an entry with `items`; the menu bar turns it off.
   */
  @Input() arrow = true;
  protected readonly toneClasses = toneClasses;
}
