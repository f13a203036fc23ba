/*
 * Draws one button for each item and keeps the one whose value equals the current value pressed. A
 * click on another button stores its value and emits it, so the group works with a two-way binding
 * or with an initial value alone.
 */
import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import type { IconName } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { ButtonComponent } from './button.component';

export interface GroupButton<V = unknown> {
  /**
   * Identifies the button, both as the tracking key of the loop and in the strict comparison that
   * presses it. Values must therefore differ within a group, and objects match by reference, not
   * by content.
   */
  value: V;
  text?: Message;
  icon?: IconName;
  hint?: Message;
}

/** A few buttons side by side, of which one stays down. */
@Component({
  selector: 'lg-button-group',
  imports: [ButtonComponent, TranslatePipe],
  template: `
    <div role="group" [attr.aria-label]="(label | translate) || null">
      @for (item of items; track item.value) {
        <lg-button
          look="outlined"
          [text]="item.text ?? ''"
          [icon]="item.icon ?? ''"
          [hint]="item.hint ?? ''"
          [pressed]="item.value === value"
          [disabled]="disabled"
          (click)="choose(item)"
        />
      }
    </div>
  `,
  styles: `
    :host,
    div {
      display: inline-flex;
    }
    lg-button:not(:first-child) ::ng-deep .lg-button {
      border-inline-start: 0;
      border-start-start-radius: 0;
      border-end-start-radius: 0;
    }
    lg-button:not(:last-child) ::ng-deep .lg-button {
      border-start-end-radius: 0;
      border-end-end-radius: 0;
    }
    lg-button ::ng-deep .lg-button[aria-pressed='true']:enabled {
      background: var(--lg-selected);
      box-shadow: inset 0 -2px var(--lg-accent);
      color: var(--lg-ink);
      font-weight: 600;
    }
  `,
})
export class ButtonGroupComponent<V = unknown> {
  @Input({ required: true }) items: readonly GroupButton<V>[] = [];
  /**
   * With null, or a value no item has, no button is down.
   */
  @Input() value: V | null = null;
  /** The name of the group for screen readers: a message key. */
  @Input() label: Message = '';
  @Input({ transform: booleanAttribute }) disabled = false;
  @Output() readonly valueChange = new EventEmitter<V>();

  protected choose({ value }: GroupButton<V>) {
    // The value is assigned before it is emitted, so listeners already find the new state. With
    // 'a' down, a click on 'b' emits 'b'; a second click on 'b' emits nothing and doesn't release
    // it.
    if (value !== this.value) this.valueChange.emit((this.value = value));
  }
}
