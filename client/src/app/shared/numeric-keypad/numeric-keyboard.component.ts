import {
  booleanAttribute,
  Component,
  EventEmitter,
  HostListener,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
} from '@angular/core';
import { type NumberFormat, translator } from '@common/localization/translator';
import { TranslatePipe } from '@core/localization/pipes';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { LayerDirective } from '@kit/layers/layer.directive';
import { type KeypadKey, KeypadNumber } from './keypad-number';

type Command = KeypadKey | 'OK';

interface Key {
  command: Command;
  /** The text on the key, or the name of its icon. */
  text: string;
  icon?: IconName;
}

const holdTime = 1000;
const repeatTime = 500;

/** The keys of a real keyboard that do the same, for narrow windows on a computer. */
const typedKeys: Partial<Record<string, Command>> = {
  '-': 'minus',
  '.': 'decimal',
  '/': 'decimal',
  '٫': 'decimal',
  Backspace: 'backspace',
  Delete: 'clear',
  Enter: 'OK',
};

/** The keypad on which phones type numbers, above everything else. There is no way out that loses what was typed. */
@Component({
  selector: 'app-numeric-keyboard',
  host: { '[attr.title]': 'null', '(scanned)': 'begin()' },
  imports: [IconComponent, LayerDirective, TranslatePipe],
  template: `
    <div
      lgLayer
      class="page"
      role="dialog"
      aria-modal="true"
      [attr.aria-label]="title || 'Amount' | translate"
      (close)="press('OK')"
      (mousedown)="touchOutside($event)"
    >
      <!-- A key that is clicked takes no focus, or Enter would press it again. -->
      <div class="pad" dir="ltr" (contextmenu)="$event.preventDefault()" (mousedown)="$event.preventDefault()">
        <output>
          <span [class.selected]="number.selected">{{ number.blank && emptyValue ? '–' : number.shown }}</span>
          <i></i>
        </output>
        @for (key of keys; track key.command) {
          <button
            type="button"
            [class]="key.command"
            [class.digit]="!key.icon && key.command !== 'minus' && key.command !== 'decimal'"
            [attr.aria-label]="key.icon || key.command === 'minus' ? (key.text | translate) : null"
            [disabled]="(key.command === 'minus' && !number.signed) || (key.command === 'decimal' && !number.decimals)"
            (pointerdown)="hold(key.command)"
            (pointerup)="release()"
            (pointerleave)="release()"
            (pointercancel)="release()"
            (click)="tap(key.command)"
          >
            @if (key.icon) {
              <lg-icon [name]="key.icon" />
            } @else {
              {{ key.text | translate }}
            }
          </button>
        }
      </div>
    </div>
  `,
  styleUrl: './numeric-keyboard.component.scss',
})
export class NumericKeyboardComponent implements OnChanges, OnDestroy {
  @Input() value: number | null | undefined;
  @Input() format: NumberFormat | null | undefined;
  @Input({ transform: booleanAttribute }) allowNegative = true;
  /** The answer while no digit stands there. */
  @Input() emptyValue = 0;
  /** The name of the number that is being typed: a message key. */
  @Input() title: Message = '';
  @Output() readonly valueChange = new EventEmitter<number>();

  protected number = new KeypadNumber(0);
  protected readonly keys: Key[] = [
    ...digits('7', '8', '9'),
    { command: 'backspace', text: 'Backspace', icon: 'backspace' },
    { command: 'clear', text: 'Clear', icon: 'close' },
    ...digits('4', '5', '6'),
    { command: 'minus', text: '-' },
    { command: 'decimal', text: translator().formats.symbols.decimal },
    ...digits('1', '2', '3'),
    { command: 'OK', text: 'OK', icon: 'check' },
    ...digits('0', '00', '000'),
  ];
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** Whether a long press has just ended: its click counts as none. */
  private held = false;

  ngOnChanges() {
    this.begin();
  }

  /** Begins with the old number, also anew, when what was typed has proved to be a scanned code. */
  protected begin(): void {
    this.number = new KeypadNumber(this.value, this.format, this.allowNegative);
  }

  ngOnDestroy() {
    this.release();
  }

  protected touchOutside(event: Event): void {
    if (event.target === event.currentTarget) this.press('OK');
  }

  protected press(command: Command): void {
    if (command !== 'OK') return this.number.press(command);
    const { blank, selected, value } = this.number;
    // A number that nobody has touched keeps the decimals, too, that have no room here.
    if (!selected) this.value = blank ? this.emptyValue : value;
    this.valueChange.emit(this.value!);
  }

  /** Repeats a key that is held down: it acts after a second, and then again and again. */
  protected hold(command: Command): void {
    this.release();
    this.held = false;
    const repeat = () => {
      this.held = true;
      this.timer = setTimeout(repeat, repeatTime);
      this.press(command);
    };
    this.timer = setTimeout(repeat, holdTime);
  }

  protected release(): void {
    clearTimeout(this.timer);
  }

  protected tap(command: Command): void {
    if (!this.held) this.press(command);
    this.held = false;
  }

  @HostListener('document:keydown', ['$event'])
  protected typed(event: KeyboardEvent): void {
    const digit = translator().convertDigits(event.key, true);
    const command = /^\d$/.test(digit) ? (digit as KeypadKey) : typedKeys[event.key];
    // Enter on a key that was reached with Tab is a click on that key.
    const onKey = event.key === 'Enter' && (event.target as Element).matches('.pad button');
    if (!command || onKey || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    event.stopPropagation();
    this.press(command);
  }
}

function digits(...texts: `${number}`[]): Key[] {
  return texts.map((text) => ({ command: text, text }));
}
