import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  ViewEncapsulation,
} from '@angular/core';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { typeOn } from './type-on';

/** A command of the caller's own inside a box. Texts are message keys or ready texts. */
export interface EditorButton {
  icon?: IconName;
  text?: Message;
  /** The name of a button that has an icon only. */
  hint?: Message;
  tone?: ButtonTone;
  /** Whether the button stands before the text instead of after it. */
  atStart?: boolean;
  /** The key that presses it from inside the box: in a grid's cell Tab leads on to the next cell. */
  shortcut?: 'Insert' | 'Alt+ArrowDown';
  /** Whether Tab passes the button over, for commands that the keyboard reaches otherwise. */
  skipTab?: boolean;
  disabled?: boolean;
  /** Is called with the mouse's event, unless a key has pressed the button. */
  click(event?: MouseEvent): void;
}

/**
 * The frame around what is typed or chosen: the outline in every state, an icon, a unit, and the buttons: clear, the
 * caller's own, then what the editor itself adds as `lgEnd`.
 */
@Component({
  selector: 'lg-box',
  imports: [ButtonComponent, IconComponent, NgTemplateOutlet],
  template: `
    <ng-template #own let-buttons>
      @for (button of buttons; track button) {
        <lg-button
          [icon]="button.icon"
          [text]="button.text"
          [hint]="button.hint"
          [shortcut]="button.shortcut ?? ''"
          [tone]="button.tone ?? 'normal'"
          [skipTab]="button.skipTab"
          [disabled]="button.disabled"
          (click)="button.click($event)"
          (keydown)="typeOn($event)"
        />
      }
    </ng-template>
    @if (icon) {
      <lg-icon class="icon" [name]="icon" />
    }
    @if (starting.length) {
      <ng-container [ngTemplateOutlet]="own" [ngTemplateOutletContext]="{ $implicit: starting }" />
    }
    <ng-content />
    @if (unit) {
      <span class="unit">{{ unit }}</span>
    }
    @if (clearable && !readOnly && !disabled) {
      <lg-button icon="close" hint="Clear" skipTab (click)="clear.emit()" />
    }
    @if (ending.length) {
      <ng-container [ngTemplateOutlet]="own" [ngTemplateOutletContext]="{ $implicit: ending }" />
    }
    <ng-content select="[lgEnd]" />
    @if (readOnly && !ending.length) {
      <lg-icon class="lock" name="lock" />
    }
  `,
  styleUrl: './box.component.scss',
  // The styles must reach the inputs inside, which come from the editors' own templates.
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.invalid]': 'invalid',
    '[class.read-only]': 'readOnly',
    '[class.disabled]': 'disabled',
  },
})
export class BoxComponent {
  @Input() icon: IconName | '' = '';
  @Input() unit = '';
  @Input() set buttons(buttons: readonly EditorButton[]) {
    this.starting = buttons.filter((button) => button.atStart);
    this.ending = buttons.filter((button) => !button.atStart);
  }
  @Input({ transform: booleanAttribute }) clearable = false;
  @Input({ transform: booleanAttribute }) invalid = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  @Output() readonly clear = new EventEmitter<void>();

  protected readonly typeOn = typeOn;
  protected starting: readonly EditorButton[] = [];
  protected ending: readonly EditorButton[] = [];

  constructor() {
    const zone = inject(NgZone);
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    // The keys are taken ahead of the editor inside and of the grid around, which have a use for some of them.
    const press = (event: KeyboardEvent) => {
      const key = `${event.altKey ? 'Alt+' : ''}${event.key}`;
      const button = [...this.starting, ...this.ending].find(({ shortcut }) => shortcut === key);
      if (!button || button.disabled || event.repeat) return;
      event.preventDefault();
      event.stopPropagation();
      zone.run(() => button.click());
    };
    // Whoever presses beside the text goes on typing it.
    const stay = (event: MouseEvent) => {
      const pressed = (event.target as Element).closest('input, textarea, button, [tabindex], lg-box');
      if (pressed === nativeElement && nativeElement.contains(document.activeElement)) event.preventDefault();
    };
    zone.runOutsideAngular(() => {
      nativeElement.addEventListener('keydown', press, true);
      nativeElement.addEventListener('mousedown', stay);
    });
  }
}
