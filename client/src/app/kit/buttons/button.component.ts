import { booleanAttribute, Component, ElementRef, inject, Input } from '@angular/core';
import { isolate } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { type ButtonTone, toneClasses } from './tones';

export type { ButtonTone } from './tones';

/** A button for a command. Listen to its `(click)`; it is silent while disabled. */
@Component({
  selector: 'lg-button',
  imports: [IconComponent, TooltipDirective],
  template: `
    <button
      [type]="submit ? 'submit' : 'button'"
      [class]="'lg-button ' + look + ' ' + toneClass"
      [class.icon-only]="!text"
      [disabled]="disabled"
      [lgTooltip]="tooltip"
      [attr.tabindex]="skipTab ? -1 : null"
      [attr.aria-label]="name"
      [attr.aria-keyshortcuts]="shortcut || null"
      [attr.aria-pressed]="pressed"
      [attr.aria-expanded]="expanded"
      [attr.aria-haspopup]="popup"
    >
      @if (icon) {
        <lg-icon [name]="icon" />
      }
      @if (text) {
        <span class="text">{{ translate(text) }}</span>
      }
      <ng-content />
      @if (badge) {
        <span class="badge">{{ digits('' + badge) }}</span>
      }
    </button>
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      max-width: 100%;
    }
  `,
})
export class ButtonComponent {
  @Input() icon: IconName | '' | null = '';
  /** A message key or a ready text, as all texts here. */
  @Input() text: Message | null = '';
  /** The hint that shows on hover; it names a button that has an icon only. */
  @Input() hint: Message | null = '';
  /** The key that does the same as the button, such as "F8": the hint tells it. */
  @Input() shortcut = '';
  @Input() tone: ButtonTone = 'normal';
  /**
   * The button's look: filled for the answer that completes a screen, outlined for the alternatives, tint for a list's
   * main command.
   */
  @Input() look: 'text' | 'outlined' | 'filled' | 'tint' = 'text';
  @Input({ transform: booleanAttribute }) disabled = false;
  /** Whether the button sends the form around it. */
  @Input({ transform: booleanAttribute }) submit = false;
  /** Whether Tab passes the button over: for one inside a box, whose command has a key there. */
  @Input({ transform: booleanAttribute }) skipTab = false;
  /** A number at the corner, for what hangs on a record. */
  @Input() badge: number | null = null;
  /** The name for screen readers, where text and hint don't name the button. */
  @Input('aria-label') ariaLabel: Message | null = '';
  /** Whether the button is down, for buttons that stay down. */
  @Input() pressed: boolean | null = null;
  /** Whether the part is open that the button shows and hides. */
  @Input() expanded: boolean | null = null;
  @Input() popup: 'menu' | 'dialog' | 'listbox' | null = null;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    // Some browsers let clicks on the icon of a disabled button through. A bin hears a double-click once: by the second
    // click the next row has moved under the pointer.
    const guard = (event: MouseEvent) =>
      (this.disabled || (this.icon === 'trash' && event.detail > 1)) && event.stopImmediatePropagation();
    this.host.addEventListener('click', guard, true);
  }

  protected translate(text: Message) {
    return translator().translate(text);
  }

  protected readonly digits = (text: string) => translator().convertDigits(text);

  protected get toneClass() {
    return toneClasses[this.tone];
  }

  protected get tooltip() {
    const hint = this.hint ? this.translate(this.hint) : '';
    const { leftToRight, end } = isolate;
    const keys = this.shortcut.replace('ArrowDown', '↓').replace(/.*\+.*/, `${leftToRight}$&${end}`);
    return hint && keys ? `${hint} (${keys})` : hint;
  }

  protected get name() {
    const name = this.ariaLabel || (this.text ? '' : this.hint);
    if (!name) return null;
    return this.badge ? this.digits(`${this.translate(name)} ${this.badge}`) : this.translate(name);
  }

  focus() {
    this.host.querySelector('button')?.focus();
  }
}
