import { Component, ElementRef, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import { dialedInIran } from '@common/phone';
import { UiHelperService } from '@core/ui-helper.service';
import { IconComponent } from '@kit/icons/icon.component';
import { close, eye, 'eye-off' as eyeOff } from '@kit/icons/start-drawings';
import { firstBroken, ruleMessage } from '@kit/validation/rules';
import type { ValidationRule } from '@kit/types';
import { LiveTranslatePipe } from './live-translate.pipe';

let count = 0;

/**
 * A text box of the signed-out pages, in the look of the kit's fields but without their weight. Its value has Latin
 * digits, whatever was typed.
 */
@Component({
  selector: 'app-start-field',
  host: { '[attr.title]': 'null' },
  imports: [IconComponent, LiveTranslatePipe],
  template: `
    <div class="box" [class.invalid]="fault">
      @if (icon) {
        <lg-icon [markup]="icon" />
      }
      <input
        #input
        [type]="kind === 'password' && masked ? 'password' : 'text'"
        [name]="name"
        [attr.inputmode]="inputMode"
        [attr.autocomplete]="autocomplete"
        [attr.maxlength]="onlyDigits ? null : maxLength"
        [attr.dir]="ltr ? 'ltr' : null"
        [attr.aria-label]="title | translate"
        [attr.aria-invalid]="!!fault"
        [attr.aria-describedby]="fault ? faultId : null"
        [placeholder]="(required ? title : 'Optional-Field') | translate: (title | translate)"
        (input)="typed()"
        (blur)="left()"
      />
      @if (clearButton && value) {
        <button type="button" tabindex="-1" [attr.aria-label]="'Clear' | translate" (click)="clear()">
          <lg-icon [markup]="icons.close" />
        </button>
      }
      @if (kind === 'password') {
        <button
          type="button"
          [attr.aria-label]="'Show-Password' | translate"
          [attr.aria-pressed]="!masked"
          (click)="masked = !masked"
        >
          <lg-icon [markup]="masked ? icons.eye : icons.eyeOff" />
        </button>
      }
    </div>
    @if (fault) {
      <p [id]="faultId">{{ fault }}</p>
    }
  `,
  styleUrl: './start-field.component.scss',
})
export class StartFieldComponent {
  /** The placeholder, which is also the name for screen readers and in messages. */
  @Input({ required: true }) title: Message = '';
  @Input() name = '';
  @Input() icon = '';
  @Input() kind: 'text' | 'email' | 'tel' | 'digits' | 'password' = 'text';
  @Input() autocomplete: string | null = null;
  @Input() maxLength: number | null = null;
  @Input() rules: ValidationRule[] = [{ type: 'required' }];
  @Input() clearButton = false;
  @Output() readonly valueChange = new EventEmitter<string>();

  protected masked = true;
  protected fault = '';
  protected readonly icons = { close, eye, eyeOff };
  protected readonly faultId = `start-field-${++count}`;
  @ViewChild('input', { static: true }) private readonly input!: ElementRef<HTMLInputElement>;
  private latin = '';

  constructor() {
    inject(UiHelperService)
      .languageChanged.pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.input.nativeElement.value = this.shown(this.latin);
        if (this.fault) this.validate();
      });
  }

  get value(): string {
    return this.latin;
  }

  @Input() set value(value: string) {
    if (value === this.latin) return;
    this.latin = value;
    this.input.nativeElement.value = this.shown(value);
    this.fault = '';
  }

  protected get required(): boolean {
    return this.rules.some(({ type }) => type === 'required');
  }

  protected get onlyDigits(): boolean {
    return this.kind === 'tel' || this.kind === 'digits';
  }

  protected get ltr(): boolean {
    return this.kind !== 'text' && this.kind !== 'password';
  }

  protected get inputMode(): string | null {
    return { email: 'email', tel: 'tel', digits: 'numeric', text: null, password: null }[this.kind];
  }

  /** Shows the first broken rule; false when there is one. */
  validate(): boolean {
    const broken = firstBroken(this.rules, this.latin);
    this.fault = broken ? ruleMessage(broken, this.title) : '';
    return !broken;
  }

  focus(): void {
    this.input.nativeElement.focus();
  }

  protected typed(): void {
    const input = this.input.nativeElement;
    const text = toLatinDigits(input.value);
    const digits = text.replace(/\D/g, '');
    // Codes are cut here and not by the browser: "123 45" is longer than it is when it is pasted. A number that is too long
    // is refused, for without its last digit it would be another one.
    const code = digits.slice(0, this.maxLength ?? undefined);
    this.latin = this.kind === 'tel' ? dialedInIran(digits) : this.onlyDigits ? code : text;
    const shown = this.shown(this.latin);
    if (shown !== input.value) {
      const behindCaret = input.value.length - (input.selectionEnd ?? 0);
      input.value = shown;
      input.setSelectionRange(shown.length - behindCaret, shown.length - behindCaret);
    }
    if (this.fault) this.validate();
    this.valueChange.emit(this.latin);
  }

  /** Checks a box that is left, unless it is empty: it is not scolded while the user only passes through. */
  protected left(): void {
    if (this.latin) this.validate();
  }

  protected clear(): void {
    this.value = '';
    this.valueChange.emit('');
    this.focus();
  }

  /** The text in the box: numbers in the digits of the language; addresses and passwords as they are. */
  private shown(value: string): string {
    return this.onlyDigits ? translator().convertDigits(value) : value;
  }
}

/** Checks every box; the first with a fault gets the focus. */
export function allValid(fields: Iterable<StartFieldComponent>): boolean {
  const broken = [...fields].filter((field) => !field.validate());
  broken[0]?.focus();
  return broken.length === 0;
}
