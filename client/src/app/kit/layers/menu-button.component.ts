/*
 * Draws a button whose classes come from `look` and `tone`, and ties a `lg-menu` with the entries
 * to it. The CDK trigger opens and closes that menu, so the class has inputs only and keeps no
 * open state.
 */
import { CdkMenuTrigger } from '@angular/cdk/menu';
import { booleanAttribute, Component, Input } from '@angular/core';
import { type ButtonTone, toneClasses } from '@kit/buttons/tones';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { MenuComponent } from './menu.component';
import type { MenuItem } from './menu-item';
import { TooltipDirective } from './tooltip.directive';

/** A button that opens a list of commands. It looks as `lg-button` does. */
@Component({
  selector: 'lg-menu-button',
  imports: [CdkMenuTrigger, IconComponent, MenuComponent, TooltipDirective, TranslatePipe],
  template: `
    <button
      type="button"
      [class]="'lg-button ' + look + ' ' + toneClasses[tone]"
      [class.icon-only]="!text"
      [disabled]="disabled"
      [cdkMenuTriggerFor]="menu"
      [lgTooltip]="hint | translate"
      [attr.aria-label]="!text && hint ? (hint | translate) : null"
    >
      @if (icon) {
        <lg-icon [name]="icon" />
      }
      @if (text) {
        <span class="text">{{ text | translate }}</span>
      }
      @if (arrow) {
        <lg-icon name="chevrondown" />
      }
    </button>
    <ng-template #menu><lg-menu [items]="items" /></ng-template>
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      max-width: 100%;
    }
  `,
})
export class MenuButtonComponent {
  /**
   * Handed on whole: `MenuComponent` leaves out the entries with `visible: false`.
   */
  @Input({ required: true }) items: MenuItem[] = [];
  @Input() icon: IconName | '' = '';
  /**
   * Without a text the button gets the class `icon-only` and needs `hint` for a name.
   */
  @Input() text: Message | null = '';
  /**
   * Goes to the tooltip in either case. It becomes the `aria-label` only without a text, since a
   * label would replace the visible words for a screen reader.
   */
  @Input() hint: Message | null = '';
  @Input() tone: ButtonTone = 'normal';
  @Input() look: 'text' | 'outlined' | 'filled' | 'tint' = 'text';
  @Input({ transform: booleanAttribute }) disabled = false;
  /** Whether the button has the sign of a list, as those do that show what was chosen. */
  @Input({ transform: booleanAttribute }) arrow = false;
  protected readonly toneClasses = toneClasses;
}
