/*
 * Joins a command button and a menu button into one control. Both halves get the same tone, look
 * and disabled state, while the items go to the menu alone. A click on the main half is sent on as
 * `buttonClick`, and the styles take away the border and round corners where the halves meet.
 */
import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import type { IconName } from '@kit/icons/icon.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { ButtonComponent, type ButtonTone } from './button.component';

/** A button for a command, with an arrow beside it that lists its variants. */
@Component({
  selector: 'lg-split-button',
  imports: [ButtonComponent, MenuButtonComponent],
  template: `
    <lg-button
      [icon]="icon"
      [text]="text"
      [hint]="hint"
      [shortcut]="shortcut"
      [tone]="tone"
      [look]="look"
      [disabled]="disabled"
      (click)="buttonClick.emit()"
    />
    <lg-menu-button icon="chevrondown" hint="More" [items]="items" [tone]="tone" [look]="look" [disabled]="disabled" />
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      max-width: 100%;
    }
    lg-button {
      flex: auto;
      min-width: 0;
    }
    lg-button ::ng-deep .lg-button {
      border-inline-end: 0;
      border-start-end-radius: 0;
      border-end-end-radius: 0;
    }
    lg-menu-button ::ng-deep .lg-button.icon-only {
      height: var(--lg-control);
      padding: 0;
      border-start-start-radius: 0;
      border-end-start-radius: 0;
      &:is(.filled, .tint) {
        border-inline-start-color: var(--lg-surface);
      }
    }
  `,
})
export class SplitButtonComponent {
  @Input({ required: true }) items: MenuItem[] = [];
  @Input() icon: IconName | '' = '';
  @Input() text: Message = '';
  /**
   * Belongs to the main half, and names it when there is no text; the arrow has its own hint,
   * "More".
   */
  @Input() hint: Message = '';
  /**
   * Only told to the user through the main half; no key is listened for here.
   */
  @Input() shortcut = '';
  @Input() tone: ButtonTone = 'normal';
  /**
   * Borrowed from the button's own input, so a look added there is accepted here too.
   */
  @Input() look: ButtonComponent['look'] = 'text';
  @Input({ transform: booleanAttribute }) disabled = false;
  /** The main part was pressed; `(click)` would hear the arrow too. */
  @Output() readonly buttonClick = new EventEmitter<void>();
}
